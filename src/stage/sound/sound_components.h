// What makes and hears sound in the scene.
#pragma once
#include "stage/core/describe.h"
#include "stage/physics/contacts.h"
#include "stage/scene/script.h"
#include "stage/sound/collider_pointer.h"
#include "stage/sound/scene_sound.h"

namespace stage {

class SoundListener : public Component {
public:
    // Those that are on, in the order in which they were switched on. The first is the main one.
    static const std::vector<Ref<SoundListener>>& all();

protected:
    void turnedOn() override;
    void turnedOff() override;
};

// Nothing here is flat: the contacts of two dimensions have numbers, but never come.
ENUMERATION(EmitterGameEvent, None, ObjectStart, ObjectDestroy, TriggerEnter, TriggerExit, TriggerEnter2D,
            TriggerExit2D, CollisionEnter, CollisionExit, CollisionEnter2D, CollisionExit2D, ObjectEnable,
            ObjectDisable, MouseEnter, MouseExit, MouseDown, MouseUp, Visible, InVisible)

// A script that needs to know only that something happened to its object.
class SoundEventHandler : public Script {
public:
    std::string CollisionTag; // of what has to touch the object; empty: anything

    virtual void HandleGameEvent(EmitterGameEvent event) = 0;

    void onStart() override { HandleGameEvent(EmitterGameEvent::ObjectStart); }
    void onFixedStep() override;
    void onDestroy() override;
    void onEnable() override { HandleGameEvent(EmitterGameEvent::ObjectEnable); }
    void onDisable() override { HandleGameEvent(EmitterGameEvent::ObjectDisable); }
    void onSeen(bool seen) override { HandleGameEvent(seen ? EmitterGameEvent::Visible : EmitterGameEvent::InVisible); }

protected:
    void turnedOn() override;
    void turnedOff() override;

private:
    void pointed(PointerAct act, const Ref<Collider>& collider);

    Contacts m_contacts;

    DESCRIBE(SoundEventHandler, CollisionTag)
};

// Plays one event, where its object is.
class AudioSource : public Component {
public:
    std::string event; // its path

    void play();
    void stop() { m_sound.stop(SoundStop::fadingOut); }
    bool isPlaying() const;

protected:
    void turnedOff() override;

private:
    SoundInstance m_sound;

    DESCRIBE(AudioSource, event)
};

} // namespace stage
