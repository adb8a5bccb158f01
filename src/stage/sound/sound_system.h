// Plays the events of the loaded banks. Every call answers a code, and what it found through its last argument. A
// handle that is empty, or whose thing is gone, answers ERR_INVALID_HANDLE and does nothing.
#pragma once
#include "stage/core/value.h"
#include "stage/scene/of_app.h"
#include "stage/sound/mixer.h"
#include <limits>
#include <map>
#include <utility>

namespace stage {

ENUMERATION(SoundResult, OK, ERR_INVALID_HANDLE = 30, ERR_INVALID_PARAM = 31, ERR_EVENT_NOTFOUND = 74,
            ERR_INVALID_STRING = 77)
// Starting lasts until the next step.
enum class SoundState : std::int32_t { playing, sustaining, stopped, starting, stopping };
enum class SoundStop { fadingOut, atOnce };

struct BusState;
struct EventState;
struct GroupState;
struct InstanceState;

// Bits for the mask of a callback.
enum SoundNews : std::uint32_t { soundStopped = 16384 };

// One sound, made stopped. It may start again whenever it has stopped, until it is released.
class SoundInstance {
public:
    using Listener = std::function<void(const SoundInstance& instance, SoundNews news)>;

    SoundInstance() = default;
    explicit SoundInstance(const std::shared_ptr<InstanceState>& state) : m_state(state) {}
    explicit operator bool() const { return bool(lock()); }
    bool operator==(const SoundInstance& other) const { return m_state.lock() == other.m_state.lock(); }

    SoundResult start() const;
    SoundResult stop(SoundStop how) const;
    // It goes once it has stopped.
    SoundResult release() const;
    SoundResult state(SoundState& state) const;
    SoundResult event(class SoundEvent& event) const;

    SoundResult setPaused(bool paused) const;
    SoundResult paused(bool& paused) const;
    // Milliseconds. One that is set before the start is where it starts.
    SoundResult setPosition(std::int32_t position) const;
    // Where the other one is, to the sample; the start if there is none.
    SoundResult setPosition(const SoundInstance& other) const;
    SoundResult position(std::int32_t& position) const;

    // By name, or by the number that the event gives it. While a bank lists the name for all, that one counts: it
    // is what is read, and what a label sets, as only events know their labels.
    SoundResult setParameter(std::string_view name, float value) const;
    SoundResult setParameter(std::string_view name, std::string_view label) const;
    SoundResult setParameter(int index, float value) const;
    SoundResult parameter(std::string_view name, float& value) const;
    SoundResult parameter(int index, float& value) const;

    SoundResult setPlace(const Vector3& place) const;
    SoundResult place(Vector3& place) const;
    SoundResult setListenerMask(std::uint32_t mask) const; // only kept
    SoundResult listenerMask(std::uint32_t& mask) const;
    SoundResult setUserData(Value data) const;
    SoundResult userData(Value& data) const;
    // Called by the step, also when the sound's bank was unloaded.
    SoundResult setCallback(Listener callback, std::uint32_t mask = ~0u) const;

private:
    std::shared_ptr<InstanceState> lock() const;

    std::weak_ptr<InstanceState> m_state;
};

// Names what the loaded banks list.
template <class State> class SoundHandle {
public:
    SoundHandle() = default;
    explicit SoundHandle(const std::shared_ptr<State>& state) : m_state(state) {}
    explicit operator bool() const { return !m_state.expired(); }

protected:
    std::weak_ptr<State> m_state;
};

// What there is to play.
class SoundEvent : public SoundHandle<const EventState> {
public:
    using SoundHandle::SoundHandle;

    SoundResult path(std::string& path) const;
    SoundResult id(std::string& id) const; // as text, see soundId
    SoundResult length(std::int32_t& milliseconds) const;
    SoundResult is3D(bool& is) const;
    SoundResult isOneShot(bool& is) const; // ends by itself
    SoundResult parameterCount(int& count) const;
    SoundResult parameter(int index, SoundParameter& parameter) const;

    SoundResult createInstance(SoundInstance& instance) const;
    SoundResult instances(std::vector<SoundInstance>& instances) const;
};

// What the sounds of one kind go through, and those of the buses below it.
class SoundBus : public SoundHandle<BusState> {
public:
    using SoundHandle::SoundHandle;

    SoundResult setVolume(float volume) const;
    SoundResult volume(float& volume) const;
    SoundResult setMuted(bool muted) const;
    SoundResult muted(bool& muted) const;
    SoundResult setPaused(bool paused) const;
    SoundResult paused(bool& paused) const;
    SoundResult stopAll(SoundStop how) const;
};

// A volume for several buses.
class SoundGroup : public SoundHandle<GroupState> {
public:
    using SoundHandle::SoundHandle;

    SoundResult setVolume(float volume) const;
    SoundResult volume(float& volume) const;
};

// 128 bits made from an event's path, as "{00000000-0000-0000-0000-000000000000}". It is taken wherever the path is.
std::string soundId(std::string_view path);

// The one of the app is `soundSystem()`.
class SoundSystem {
public:
    Mixer mixer;
    // Ends one-shots that are too far away to be heard. Others begin anew when somebody comes near.
    bool stopsBeyondFar = false;

    // Buses and groups begin at 1, and are there while a loaded bank lists them. Of two events with one path that of
    // the first bank by name is found.
    void addBank(const std::string& name, SoundBank bank);
    bool hasBank(std::string_view name) const { return m_banks.contains(name); }
    // Ends what plays from it. An unknown name is fine.
    void removeBank(std::string_view name);

    SoundResult event(std::string_view pathOrId, SoundEvent& event) const;
    SoundResult bus(std::string_view path, SoundBus& bus) const;
    SoundResult group(std::string_view path, SoundGroup& group) const;
    // Parameters for all. Events that use their names follow them.
    SoundResult setParameter(std::string_view name, float value);
    SoundResult parameter(std::string_view name, float& value) const;

    void placeListener(int number, const Vector3& place, const Quaternion& rotation = {}) {
        m_listeners[number] = {place, rotation};
    }
    void removeListener(int number) { m_listeners.erase(number); }
    // To the nearest listener; the largest number without any.
    float listenerDistance(const Vector3& place) const { return heardFrom(place).distance; }

    // Bytes of samples.
    std::size_t memory() const { return m_memory; }
    std::size_t mostMemory() const { return m_mostMemory; }

    // Whatever plays goes on by this, is mixed, and tells of its end. While the mixer's sink asks for its sound, that
    // is the clock instead: then what was changed since the last step is heard from now on, all of it at once.
    void step(double seconds);

private:
    friend class SoundEvent;
    friend class SoundBus;
    template <class T> using ByName = std::map<std::string, T, std::less<>>;
    using Sounds = std::vector<std::shared_ptr<InstanceState>>;
    struct LoadedBank {
        SoundBank lists;
        std::vector<std::shared_ptr<EventState>> events;
    };

    struct Listener {
        Vector3 place;
        Quaternion rotation;
    };
    // Where the nearest listener hears a place.
    struct Direction {
        float distance = std::numeric_limits<float>::max();
        float side = 0; // from -1, at the left, to 1
    };

    void refresh();
    void fadeSnapshots(std::int64_t samples);
    bool heldByBus(const InstanceState& sound) const;
    Direction heardFrom(const Vector3& place) const;
    // For the left and the right ear, like each sample below.
    Vector2 loudness(const InstanceState& sound, const Direction& from) const;
    // Says what its voice does from now on, and answers whether it plays.
    bool play(InstanceState& sound) const;
    void direct(const Sounds& sounds, std::int64_t ramp);
    void endSome(const Sounds& sounds) const;

    ByName<LoadedBank> m_banks;
    ByName<std::shared_ptr<EventState>> m_events; // by path and by id
    ByName<std::shared_ptr<BusState>> m_buses;
    ByName<std::shared_ptr<GroupState>> m_groups;
    ByName<float> m_parameters;
    // How far the snapshots have faded in, from 0 to 1, and what they make of the buses.
    std::map<std::shared_ptr<const EventState>, float> m_snapshots;
    ByName<float> m_factors;
    Sounds m_instances;
    std::map<int, Listener> m_listeners;
    std::size_t m_memory = 0, m_mostMemory = 0;
};

inline SoundSystem& soundSystem() { return ofApp<SoundSystem>(); }

} // namespace stage
