// What stands behind the handles of sound_system.h.
#pragma once
#include "stage/sound/sound_system.h"

namespace stage {

struct EventState : BankEvent {
    explicit EventState(BankEvent event) : BankEvent(std::move(event)) {}
    const std::string id = soundId(path);
};

struct BusState {
    const std::string path;
    float volume = 1;
    bool muted = false, paused = false;
};

struct GroupState {
    std::vector<std::string> buses;
    float volume = 1;
};

struct InstanceState {
    std::shared_ptr<const EventState> event; // none once its bank is gone
    SoundState state = SoundState::stopped;
    bool paused = false, released = false;
    bool tellsStop = false;
    // Where it was at the last step. If it has been sent elsewhere since, its voice goes there with the next one, or to
    // where the voice of another sound is then.
    Voice::Progress at;
    bool moved = false;
    std::shared_ptr<const Voice> inStepWith;
    const std::shared_ptr<Voice> voice = std::make_shared<Voice>(); // the mixer's: touch it in steps alone
    std::vector<float> parameters;

    Vector3 place;
    std::uint32_t listenerMask = ~0u;
    Value userData;
    SoundInstance::Listener callback;
    std::uint32_t callbackMask = 0;

    // What counts: a parameter of this name that is for all, else the sound's own.
    float parameter(std::size_t index) const {
        float value = parameters[index];
        soundSystem().parameter(event->parameters[index].name, value);
        return value;
    }
    void moveTo(std::int64_t position, std::shared_ptr<const Voice> other = nullptr) {
        at.position = position;
        moved = true;
        inStepWith = std::move(other);
    }
    void stop(SoundStop how) {
        if (state == SoundState::stopped) return;
        const bool isHeard = state != SoundState::starting || event->isSnapshot(); // which may have begun anew
        if (how == SoundStop::fadingOut && event->fadeOut > 0 && isHeard) {
            state = SoundState::stopping;
            return;
        }
        state = SoundState::stopped;
        moveTo(0);
        at = {};
        tellsStop = true;
    }
    // Sees what has become of its voice.
    void follow() {
        if (const auto other = std::exchange(inStepWith, nullptr)) at.position = other->at.position;
        if (moved) return;
        at = voice->at;
        if (voice->over) stop(SoundStop::atOnce);
    }
};

// The same bus, or one above it.
inline bool holds(std::string_view above, std::string_view bus) {
    return bus.starts_with(above) && (bus.size() == above.size() || above.ends_with('/') || bus[above.size()] == '/');
}

} // namespace stage
