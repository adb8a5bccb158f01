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
    std::int64_t position = 0, faded = 0; // samples
    std::optional<Vector2> loudness;      // at the end of the last step, for the left and the right ear
    // Where the next step goes on, the last sample, and what fades away because of a jump.
    std::int64_t next = 0;
    Vector2 last, click;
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
    void stop(SoundStop how) {
        if (state == SoundState::stopped) return;
        const bool isHeard = state != SoundState::starting || event->isSnapshot(); // which may have begun anew
        if (how == SoundStop::fadingOut && event->fadeOut > 0 && isHeard) {
            state = SoundState::stopping;
            return;
        }
        state = SoundState::stopped;
        position = faded = 0;
        loudness.reset();
        tellsStop = true;
    }
};

// The same bus, or one above it.
inline bool holds(std::string_view above, std::string_view bus) {
    return bus.starts_with(above) && (bus.size() == above.size() || above.ends_with('/') || bus[above.size()] == '/');
}

} // namespace stage
