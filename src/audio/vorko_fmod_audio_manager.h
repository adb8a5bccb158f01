// The engine's sound: it says which entities make sound and which hear, how loud all is, and what to load.
#pragma once
#include "audio/controller/bgm_custom_event_handler.h"
#include "bindings/audio_voxel_gizmo/classes.h"
#include "foundation/singleton.h"

namespace audio {

class BGMController_VORKO;

class VorkoFModAudioManager : public foundation::BehaviourSingleton<VorkoFModAudioManager>,
                              public foundation::SignletonInitOnLoadAttribute {
public:
    // An object for each entity that sounds, with a music controller, and for each that hears. One that is not known is
    // no matter; one that is there already stays as it is.
    void createFmodController(const engine::cGameEntity& entity);
    void removeFmodController(const engine::sGuid& guid);
    void updateFmodController(const engine::cGameEntity& entity, const engine::sAudioCommandGroup& group);
    stage::Ref<stage::SceneObject> findFModController(const engine::cGameEntity& entity) const;
    void updateControllerTransform(const engine::cGameEntity& entity, const stage::Vector3& position,
                                   const stage::Quaternion& rotation);
    void createFmodListener(const engine::cGameEntity& entity);
    void removeFmodListener(const engine::sGuid& guid);
    void updateListenerTransform(const engine::cGameEntity& entity, const stage::Vector3& position,
                                 const stage::Quaternion& rotation);

    // An event of the engine: for the sender alone, or for all when it has none.
    void fireEvent(const engine::sGuid& sender, const EventArguments& arguments);

    void setAudioVolume(float volume);
    void setMuteMode(bool muted);
    void setBackground(bool background); // nothing is heard there
    // Kept for banks that come later. Answers whether it is heard now.
    bool setAudioVcaVolume(const std::string& path, float volume);
    void stopAllFmodAudioEvents();
    void endGame(); // nothing of it is heard later

    // Answer the bank's number, from 1 on. A name that is loaded keeps its number, a later load gets a new one.
    int loadBankFromFile(const std::string& fileName);
    int loadBankFromMemory(const std::string& bankName, stage::BytesView content);
    void unloadBank(const std::string& bankName);

    void onFocus(bool) override { updateBackground(); }
    void onPause(bool) override { updateBackground(); }

private:
    struct Order {
        bool operator()(const engine::sGuid& a, const engine::sGuid& b) const;
    };
    using Objects = std::map<engine::sGuid, stage::Ref<stage::SceneObject>, Order>;

    struct VorkoFmodResource {
        int platformId;
        bool isOurs; // it was there before, and stays
    };

    static stage::Ref<stage::SceneObject> find(const Objects& objects, const engine::sGuid& guid);
    int load(const std::string& name, const std::function<void()>& read);
    void updateBackground();
    void updateMuteState();
    void updateVcaVolume();

    Objects m_fmodControllerTable, m_fmodListenerTable;
    std::map<std::string, VorkoFmodResource> m_fmodResourceTable; // banks by name
    std::map<std::string, float> m_fmodVcaVolume;
    int m_platformIdPool = 0;
    bool m_background = false, m_muteMode = false;
    float m_globalVolume = 1;
};

} // namespace audio
