// Sound for the scene: banks by name, sounds that follow objects, and one-shots. What is asked for and missing is a
// not-found error.
#pragma once
#include "stage/scene/scene_object.h"
#include "stage/sound/sound_system.h"

namespace stage {

class SceneSound {
public:
    // From assets/banks, else from banks/ in the storage folder, or from memory. A second load of a name does nothing.
    void loadBank(const std::string& name);
    void loadBank(const std::string& name, BytesView content);
    void unloadBank(std::string_view name) { soundSystem().removeBank(name); }

    SoundEvent event(std::string_view pathOrId) const;
    SoundBus bus(std::string_view path) const;
    SoundGroup group(std::string_view path) const;

    // The sound goes where the object goes. When the object dies, it stays where it was.
    void attach(const SoundInstance& sound, const Ref<SceneObject>& object, const Vector3& offset = {});
    void detach(const SoundInstance& sound);

    // An unknown event is a warning here, and no sound.
    SoundInstance playOnce(std::string_view pathOrId, const Vector3& place = {});
    SoundInstance playOnce(std::string_view pathOrId, const Ref<SceneObject>& object);

    // As the listeners stand now; the largest number without any.
    float listenerDistance(const Vector3& place);

    void pauseAll(bool paused) { bus("bus:/").setPaused(paused); }
    void muteAll(bool muted) { bus("bus:/").setMuted(muted); }

    // Places the listeners and what is attached, then steps the sound system.
    void step(double seconds);

private:
    struct Attached {
        SoundInstance sound;
        Ref<SceneObject> object;
        Vector3 offset;

        void place() const { sound.setPlace(object->position() + object->rotation() * offset); }
    };

    void placeListeners();

    std::vector<Attached> m_attached;
    int m_listeners = 0; // components that were placed last
};

inline SceneSound& sceneSound() { return ofApp<SceneSound>(); }

} // namespace stage
