/*
 * Carries out what callers ask of sounds, events, buses and groups through handles that do not
 * keep their targets alive. Each call locks its handle, and with() turns a dead one into
 * ERR_INVALID_HANDLE or runs the action on the state found. Most only read or write a member
 * there. Creating, listing and stopping sounds also go through the instances that soundSystem()
 * holds.
 */
#include "stage/sound/sound_state.h"

namespace stage {
namespace {

using enum SoundResult;

// A code of the action's own, or OK.
template <class State, class Action> SoundResult with(const std::shared_ptr<State>& state, Action action) {
    // The action never runs on a dead handle, so the variables that a caller passes for results
    // keep their old values.
    if (!state) return ERR_INVALID_HANDLE;
    if constexpr (std::is_void_v<std::invoke_result_t<Action, State&>>) {
        action(*state);
        return OK;
    } else {
        return action(*state);
    }
}
template <class State, class T, class Member> SoundResult read(const State& state, Member member, T& value) {
    return with(state, [&](auto& found) { value = found.*member; });
}
template <class State, class T, class Member> SoundResult write(const State& state, Member member, T value) {
    return with(state, [&](auto& found) { found.*member = std::move(value); });
}

// Gives -1 for an unknown name. The functions that take an index cast it to std::size_t, where -1
// becomes the largest number and fails their range check, so callers may pass it on unchecked.
int indexOf(const EventState& event, std::string_view name) {
    const auto found = std::ranges::find(event.parameters, name, &SoundParameter::name);
    return found == event.parameters.end() ? -1 : int(found - event.parameters.begin());
}

} // namespace

// Instances

std::shared_ptr<InstanceState> SoundInstance::lock() const {
    // An instance without its event counts as dead, which is why the actions below may use
    // sound.event without asking.
    auto state = m_state.lock();
    return state && state->event ? state : nullptr;
}

SoundResult SoundInstance::start() const {
    return with(lock(), [](InstanceState& sound) {
        // Starting a sound that is under way begins it anew: back to sample 0, with the fade
        // undone. A stopped one keeps its position, so one set before the start is not lost here.
        if (sound.state != SoundState::stopped) {
            sound.moveTo(0);
            sound.at.faded = 0;
        }
        sound.state = SoundState::starting;
    });
}
SoundResult SoundInstance::stop(SoundStop how) const {
    return with(lock(), [how](InstanceState& sound) { sound.stop(how); });
}
// Only sets a mark. The handle goes on working for as long as the state exists.
SoundResult SoundInstance::release() const { return write(lock(), &InstanceState::released, true); }
SoundResult SoundInstance::state(SoundState& state) const { return read(lock(), &InstanceState::state, state); }
SoundResult SoundInstance::event(SoundEvent& event) const {
    return with(lock(), [&](InstanceState& sound) { event = SoundEvent(sound.event); });
}

SoundResult SoundInstance::setPaused(bool paused) const { return write(lock(), &InstanceState::paused, paused); }
SoundResult SoundInstance::paused(bool& paused) const { return read(lock(), &InstanceState::paused, paused); }
SoundResult SoundInstance::setPosition(std::int32_t position) const {
    return with(lock(), [position](InstanceState& sound) {
        if (position < 0) return ERR_INVALID_PARAM;
        // From milliseconds to samples: 1500 becomes 1500 * 48 = 72000. Negative positions are
        // refused before, and nothing has changed then.
        sound.moveTo(std::int64_t(position) * (soundRate / 1000));
        return OK;
    });
}
// Puts this sound where another one is. A dead leader is no error: the sound then goes back to its
// beginning.
SoundResult SoundInstance::setPosition(const SoundInstance& other) const {
    const auto leader = other.lock();
    return with(lock(), [&](InstanceState& sound) {
        if (leader)
            sound.moveTo(leader->at.position, leader->moved ? leader->inStepWith : leader->voice);
        else
            sound.moveTo(0);
    });
}
SoundResult SoundInstance::position(std::int32_t& position) const {
    // The way back from samples to milliseconds drops the rest: 72047 / 48 gives 1500.
    return with(lock(), [&](InstanceState& sound) { position = std::int32_t(sound.at.position / (soundRate / 1000)); });
}

SoundResult SoundInstance::setParameter(int index, float value) const {
    return with(lock(), [&](InstanceState& sound) {
        // The cast lets one comparison refuse negative indices as well as those past the end. The
        // value is stored as it comes, without a check against the labels or the range from 0 to
        // 1.
        if (std::size_t(index) >= sound.parameters.size()) return ERR_EVENT_NOTFOUND;
        sound.parameters[std::size_t(index)] = value;
        return OK;
    });
}
SoundResult SoundInstance::setParameter(std::string_view name, float value) const {
    return with(lock(), [&](InstanceState& sound) { return setParameter(indexOf(*sound.event, name), value); });
}
// A label stands for its place in the list: the third of three sets the value 2. The name has to
// be a parameter of this event even where the value ends up in the sound system.
SoundResult SoundInstance::setParameter(std::string_view name, std::string_view label) const {
    return with(lock(), [&](InstanceState& sound) {
        const int index = indexOf(*sound.event, name);
        if (index < 0) return ERR_EVENT_NOTFOUND;
        const auto& labels = sound.event->parameters[std::size_t(index)].labels;
        const auto found = std::ranges::find(labels, label);
        if (found == labels.end()) return ERR_EVENT_NOTFOUND;
        const auto value = float(found - labels.begin());
        // The sound system is asked first. Only when it does not take the name is the value stored
        // in this instance, so on OK the instance's own value stays as it was.
        return soundSystem().setParameter(name, value) == OK ? OK : setParameter(index, value);
    });
}
SoundResult SoundInstance::parameter(int index, float& value) const {
    return with(lock(), [&](InstanceState& sound) {
        if (std::size_t(index) >= sound.parameters.size()) return ERR_EVENT_NOTFOUND;
        // Asks the instance's parameter() and not the stored list to which setParameter() writes,
        // so the two need not agree.
        value = sound.parameter(std::size_t(index));
        return OK;
    });
}
SoundResult SoundInstance::parameter(std::string_view name, float& value) const {
    return with(lock(), [&](InstanceState& sound) { return parameter(indexOf(*sound.event, name), value); });
}

SoundResult SoundInstance::setPlace(const Vector3& place) const { return write(lock(), &InstanceState::place, place); }
SoundResult SoundInstance::place(Vector3& place) const { return read(lock(), &InstanceState::place, place); }
SoundResult SoundInstance::setListenerMask(std::uint32_t mask) const {
    return write(lock(), &InstanceState::listenerMask, mask);
}
SoundResult SoundInstance::listenerMask(std::uint32_t& mask) const {
    return read(lock(), &InstanceState::listenerMask, mask);
}
SoundResult SoundInstance::setUserData(Value data) const {
    return write(lock(), &InstanceState::userData, std::move(data));
}
SoundResult SoundInstance::userData(Value& data) const { return read(lock(), &InstanceState::userData, data); }
SoundResult SoundInstance::setCallback(Listener callback, std::uint32_t mask) const {
    // Callback and mask are replaced together, so a new callback never runs with the mask of the
    // old one.
    return with(lock(), [&](InstanceState& sound) {
        sound.callback = std::move(callback);
        sound.callbackMask = mask;
    });
}

// Events

SoundResult SoundEvent::path(std::string& path) const { return read(m_state.lock(), &EventState::path, path); }
SoundResult SoundEvent::id(std::string& id) const { return read(m_state.lock(), &EventState::id, id); }
SoundResult SoundEvent::length(std::int32_t& milliseconds) const {
    return read(m_state.lock(), &EventState::length, milliseconds);
}
SoundResult SoundEvent::is3D(bool& is) const {
    return with(m_state.lock(), [&](const EventState& event) { is = event.is3D(); });
}
SoundResult SoundEvent::isOneShot(bool& is) const {
    return with(m_state.lock(), [&](const EventState& event) { is = !event.loops; });
}
SoundResult SoundEvent::parameterCount(int& count) const {
    return with(m_state.lock(), [&](const EventState& event) { count = int(event.parameters.size()); });
}
SoundResult SoundEvent::parameter(int index, SoundParameter& parameter) const {
    return with(m_state.lock(), [&](const EventState& event) {
        if (std::size_t(index) >= event.parameters.size()) return ERR_EVENT_NOTFOUND;
        parameter = event.parameters[std::size_t(index)];
        return OK;
    });
}

// Creates a sound that belongs to the sound system's list; the handle given back only refers to
// it. It is not started here.
SoundResult SoundEvent::createInstance(SoundInstance& instance) const {
    const auto event = m_state.lock();
    return with(event, [&](const EventState&) {
        const auto sound = soundSystem().m_instances.emplace_back(std::make_shared<InstanceState>());
        sound->event = event;
        // Copies the first values in the event's order. An index found in the event's parameters
        // therefore fits the instance's list as well, and setParameter() relies on that.
        for (const SoundParameter& parameter : event->parameters) sound->parameters.push_back(parameter.value);
        instance = SoundInstance(sound);
    });
}
SoundResult SoundEvent::instances(std::vector<SoundInstance>& instances) const {
    return with(m_state.lock(), [&](const EventState& event) {
        // Empties the caller's list first, so nothing from an earlier call stays in it. Sounds are
        // matched by the identity of their event, not by its path.
        instances.clear();
        for (const auto& sound : soundSystem().m_instances)
            if (sound->event.get() == &event) instances.emplace_back(sound);
    });
}

// Buses and groups

SoundResult SoundBus::setVolume(float volume) const { return write(m_state.lock(), &BusState::volume, volume); }
SoundResult SoundBus::volume(float& volume) const { return read(m_state.lock(), &BusState::volume, volume); }
SoundResult SoundBus::setMuted(bool muted) const { return write(m_state.lock(), &BusState::muted, muted); }
SoundResult SoundBus::muted(bool& muted) const { return read(m_state.lock(), &BusState::muted, muted); }
SoundResult SoundBus::setPaused(bool paused) const { return write(m_state.lock(), &BusState::paused, paused); }
SoundResult SoundBus::paused(bool& paused) const { return read(m_state.lock(), &BusState::paused, paused); }
SoundResult SoundBus::stopAll(SoundStop how) const {
    return with(m_state.lock(), [how](BusState& bus) {
        // Instances whose event is gone are still in the list and have to be passed over before
        // their bus is read. holds() decides by path whether a sound's bus belongs to this one.
        for (const auto& sound : soundSystem().m_instances)
            if (sound->event && holds(bus.path, sound->event->bus)) sound->stop(how);
    });
}

SoundResult SoundGroup::setVolume(float volume) const { return write(m_state.lock(), &GroupState::volume, volume); }
SoundResult SoundGroup::volume(float& volume) const { return read(m_state.lock(), &GroupState::volume, volume); }

} // namespace stage
