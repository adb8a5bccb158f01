/*
 * Keeps the loaded banks, the lookup tables made from them and the sounds being played. Whenever
 * the banks change, refresh rebuilds the tables. A step first lets the sounds follow their voices,
 * then fades snapshots, ends surplus sounds and directs the voices, all under the mixer's lock.
 * Callbacks run after that, without the lock, and released sounds that have stopped are dropped
 * last.
 */
#include "stage/core/digest.h"
#include "stage/sound/sound_state.h"
#include <ranges>
#include <set>

namespace stage {

using enum SoundResult;

namespace {

// Leaves found untouched on a miss. InstanceState::parameter relies on that: the sound's own value
// stays when no parameter for all has the name.
template <class All, class Found> SoundResult find(const All& all, std::string_view name, Found& found) {
    const auto place = all.find(name);
    if (place == all.end()) return ERR_EVENT_NOTFOUND;
    found = Found(place->second);
    return OK;
}

} // namespace

std::string soundId(std::string_view path) {
    std::string id = "{" + md5(asBytes(path)) + "}";
    // Each offset counts the brace and the dashes already inserted, so the 32 digits fall into
    // groups of 8, 4, 4, 4 and 12.
    for (const std::size_t dash : {9, 14, 19, 24}) id.insert(dash, "-");
    return id;
}

// Banks

void SoundSystem::addBank(const std::string& name, SoundBank bank) {
    // This refreshes too, so buses and groups that only the replaced bank listed lose their state
    // and begin again at volume 1.
    removeBank(name);
    LoadedBank& loaded = m_banks[name];
    for (BankEvent& event : std::exchange(bank.events, {}))
        loaded.events.push_back(std::make_shared<EventState>(std::move(event)));
    loaded.lists = std::move(bank);
    refresh();
}

void SoundSystem::removeBank(std::string_view name) {
    const auto bank = m_banks.find(name);
    if (bank == m_banks.end()) return;
    const std::lock_guard lock(mixer.m_mutex);
    for (const auto& sound : m_instances) {
        if (std::ranges::find(bank->second.events, sound->event) == bank->second.events.end()) continue;
        // Has to come before the event is cleared, as stop reads the event of a sound that is
        // starting.
        sound->stop(SoundStop::atOnce);
        sound->event = nullptr;
        // Lets the next step drop the sound, once its callback has been told.
        sound->released = true;
        sound->voice->plays = false;
        sound->voice->event = nullptr;
    }
    for (const auto& event : bank->second.events) m_snapshots.erase(event);
    m_banks.erase(bank);
    refresh();
}

// Builds the tables anew from the banks, but takes over the former states by name. So handles stay
// valid and volumes survive while some bank still lists the name. Banks come in order of their
// names, and try_emplace keeps the first of several equal ones.
void SoundSystem::refresh() {
    const auto buses = std::exchange(m_buses, {});
    const auto groups = std::exchange(m_groups, {});
    const auto parameters = std::exchange(m_parameters, {});
    const auto former = [](const auto& all, const std::string& name, auto fresh) {
        const auto found = all.find(name);
        return found == all.end() ? fresh : found->second;
    };
    // The states are reused, so without this their bus lists would grow with each refresh.
    for (const auto& [path, group] : groups) group->buses.clear();
    m_events.clear();
    m_memory = 0;
    for (const auto& [name, bank] : m_banks) {
        for (const std::string& path : bank.lists.buses)
            m_buses.try_emplace(path, former(buses, path, std::make_shared<BusState>(path)));
        for (const BankGroup& group : bank.lists.groups) {
            auto& state = *m_groups.try_emplace(group.path, former(groups, group.path, std::make_shared<GroupState>()))
                               .first->second;
            state.buses.insert(state.buses.end(), group.buses.begin(), group.buses.end());
        }
        for (const SoundParameter& parameter : bank.lists.parameters)
            m_parameters.try_emplace(parameter.name, former(parameters, parameter.name, parameter.value));
        for (const auto& event : bank.events) {
            m_events.try_emplace(event->path, event);
            m_events.try_emplace(event->id, event);
            m_memory += event->wave.size() * sizeof event->wave[0];
        }
    }
    m_mostMemory = std::max(m_mostMemory, m_memory);
}

// What they hold

SoundResult SoundSystem::event(std::string_view pathOrId, SoundEvent& event) const {
    return find(m_events, pathOrId, event);
}
SoundResult SoundSystem::bus(std::string_view path, SoundBus& bus) const { return find(m_buses, path, bus); }
SoundResult SoundSystem::group(std::string_view path, SoundGroup& group) const { return find(m_groups, path, group); }
SoundResult SoundSystem::parameter(std::string_view name, float& value) const {
    return find(m_parameters, name, value);
}
SoundResult SoundSystem::setParameter(std::string_view name, float value) {
    const auto found = m_parameters.find(name);
    if (found == m_parameters.end()) return ERR_EVENT_NOTFOUND;
    found->second = value;
    return OK;
}

// Playing

SoundSystem::Direction SoundSystem::heardFrom(const Vector3& place) const {
    Direction nearest;
    for (const auto& [number, listener] : m_listeners) {
        const Vector3 way = place - listener.place;
        const float distance = length(way);
        // On a tie the lower number stays. Without listeners the distance remains the largest
        // float.
        if (distance < nearest.distance) nearest = {distance, dot(way, listener.rotation * Vector3::right) / distance};
    }
    return nearest;
}

bool SoundSystem::heldByBus(const InstanceState& sound) const {
    // A paused bus holds those below it as well: "bus:/a" holds "bus:/a/b", but not "bus:/ab".
    return std::ranges::any_of(
        m_buses, [&](const auto& bus) { return bus.second->paused && holds(bus.first, sound.event->bus); });
}

Vector2 SoundSystem::loudness(const InstanceState& sound, const Direction& from) const {
    const EventState& event = *sound.event;
    float gain = 1, side = 0;
    for (std::size_t i = 0; i < sound.parameters.size(); ++i) gain *= event.parameters[i].gain(sound.parameter(i));
    if (event.is3D() && from.distance > event.near) {
        // Falls in a straight line: with near 2 and far 10, a distance of 4 gives 6 / 8 = 0.75.
        // The division is reached only if far is greater than near.
        gain *= from.distance < event.far ? (event.far - from.distance) / (event.far - event.near) : 0;
        // What is near is all around. From there on one hears more and more at which side it is.
        constexpr float reach = 1; // what somebody has with him would change sides as he turns
        // With near 2, a distance of 3 gives half of the side, and 4 or more all of it.
        side = from.side * clamp(from.distance / std::max(event.near, reach) - 1, 0, 1);
    }

    const auto on = [&](std::string_view bus) { return holds(bus, event.bus); };
    for (const auto& [path, bus] : m_buses)
        if (on(path)) gain *= bus->muted ? 0 : bus->volume;
    // A group counts once, even if several of its buses hold the event.
    for (const auto& [path, group] : m_groups)
        if (std::ranges::any_of(group->buses, on)) gain *= group->volume;
    for (const auto& [bus, factor] : m_factors)
        if (on(bus)) gain *= factor;
    // NaN has no order, which would upset the sort by loudness in direct.
    if (!std::isfinite(gain)) return {};
    constexpr float shade = 0.7f; // for the ear that looks away
    // Fully at the right, side 1, the left ear gets 0.3 of the gain and the right ear all of it.
    return gain * Vector2{1 - shade * clamp(side, 0, 1), 1 - shade * clamp(-side, 0, 1)};
}

bool SoundSystem::play(InstanceState& sound) const {
    if (!sound.event || sound.state == SoundState::stopped) return false;
    if (sound.state == SoundState::starting) sound.state = SoundState::playing;
    const EventState& event = *sound.event;
    if (event.isSnapshot()) return false;
    if (sound.paused || heldByBus(sound)) {
        if (sound.state == SoundState::stopping) sound.stop(SoundStop::atOnce); // it would never fade
        return false;
    }

    const bool stopping = sound.state == SoundState::stopping;
    const Direction from = event.is3D() ? heardFrom(sound.place) : Direction();
    if (stopsBeyondFar && event.is3D() && from.distance > event.far) {
        // A loop stays in its playing state at position 0, so it begins anew once a listener is
        // near. One that is fading out ends instead.
        if (event.loops && !stopping)
            sound.moveTo(0);
        else
            sound.stop(SoundStop::atOnce);
        return false;
    }
    sound.voice->event = sound.event;
    sound.voice->fadesOut = stopping;
    sound.voice->gain = loudness(sound, from);
    return true;
}

// Tells the mixer what each of them does from now on.
void SoundSystem::direct(const Sounds& sounds, std::int64_t ramp) {
    // What nobody holds any more still fades away, whoever has ended it.
    for (const auto& voice : mixer.m_voices) voice->plays = false;
    // A living sound shares its voice, so such voices leave the list here and are added again
    // below, not twice. Voices that only the mixer holds stay while they are heard.
    std::erase_if(mixer.m_voices, [](const auto& voice) { return voice.use_count() > 1 || !voice->isHeard(); });
    for (const auto& sound : sounds) {
        Voice& voice = *sound->voice;
        voice.plays = play(*sound);
        voice.ramp = ramp;
        // Until a move is handed over here, follow keeps the sound's own position and not the
        // voice's. Clearing over lets a finished voice play again.
        if (std::exchange(sound->moved, false)) {
            voice.at = sound->at;
            voice.over = false;
        }
        if (voice.isHeard()) mixer.m_voices.push_back(sound->voice);
    }

    constexpr std::size_t mostHeard = 64; // the loudest of thousands that a game may have
    if (mixer.m_voices.size() <= mostHeard) return;
    auto loudest = mixer.m_voices;
    std::ranges::stable_sort(loudest, std::ranges::greater(),
                             [](const auto& voice) { return std::max(voice->gain.x, voice->gain.y); });
    // Of 70 voices, the 6 quietest lose their gain but stay in the list. The sort works on a copy,
    // so the mixer's order is kept.
    for (const auto& voice : loudest | std::views::drop(mostHeard)) voice->gain = {};
}

// What would make too many of a kind.
void SoundSystem::endSome(const Sounds& sounds) const {
    constexpr int mostFading = 16; // the latest: games may begin their music anew in each frame
    int fading = 0;
    // Goes from the back, so with 20 fading sounds the first 4 in the list end. A sound without an
    // event is already stopped, so its event is not read.
    for (const auto& sound : sounds | std::views::reverse)
        if (sound->state == SoundState::stopping && !sound->event->isSnapshot() && ++fading > mostFading)
            sound->stop(SoundStop::atOnce);
    std::set<const EventState*> waiting; // one of each: a game may ask for clicks for as long as their bus is paused
    for (const auto& sound : sounds | std::views::reverse) {
        if (sound->state == SoundState::stopped || sound->event->loops) continue;
        const bool waits = sound->at.position == 0 && heldByBus(*sound);
        if (waits && !waiting.insert(sound->event.get()).second) sound->stop(SoundStop::atOnce);
    }
}

// However often one of them plays, it counts once. So one that begins again while it fades goes on from there.
void SoundSystem::fadeSnapshots(std::int64_t samples) {
    const auto counts = [](const InstanceState& sound) {
        return sound.state != SoundState::stopped && sound.event && sound.event->isSnapshot();
    };
    std::map<std::shared_ptr<const EventState>, bool> playing;
    // True as soon as one sound of the event is not stopping.
    for (const auto& sound : m_instances)
        if (counts(*sound)) playing[sound->event] |= sound->state != SoundState::stopping;
    std::erase_if(m_snapshots, [&](const auto& snapshot) { return !playing.contains(snapshot.first); });

    m_factors.clear();
    for (const auto& [event, plays] : playing) {
        float& strength = m_snapshots[event];
        const std::int32_t fade = plays ? event->fadeIn : event->fadeOut;
        // The share of the fade that has passed: 100 ms of a 500 ms fade change the strength by
        // 0.2. Without a fade it changes at once.
        const float change = fade > 0 ? float(samples) / (float(fade) * soundRate / 1000) : 1;
        strength = clamp(strength + (plays ? change : -change), 0, 1);
        // At strength 0.5 a factor of 0.5 becomes 0.75, and two such snapshots on one bus make
        // 0.5625.
        for (const auto& [bus, factor] : event->factors)
            m_factors.try_emplace(bus, 1.f).first->second *= lerp(1, factor, strength);
    }
    // A stopping snapshot ends when it has faded to nothing, or when another sound of the same
    // event keeps it up.
    for (const auto& sound : m_instances)
        if (counts(*sound) && sound->state == SoundState::stopping &&
            (playing[sound->event] || m_snapshots[sound->event] == 0))
            sound->stop(SoundStop::atOnce);
}

void SoundSystem::step(double seconds) {
    const auto round = m_instances; // listeners may add and end some
    const bool asked = mixer.isAsked();
    {
        const std::lock_guard lock(mixer.m_mutex);
        const std::int64_t samples = asked ? std::exchange(mixer.m_asked, 0) : mixer.advance(seconds);
        // Comes first, as endSome needs the current positions and direct must not revive what has
        // ended.
        for (const auto& sound : round) sound->follow();
        fadeSnapshots(samples);
        endSome(round);
        // The ramp is as long as what the sink took since the last step, but at most a tenth of a
        // second.
        direct(round, asked ? std::min<std::int64_t>(samples, soundRate / 10) : 0);
        if (!asked) {
            mixer.give(samples);
            // The mixing has just moved the voices, so ends are told in this same step. With an
            // asking sink they are seen in the next one.
            for (const auto& sound : round) sound->follow();
        }
    }
    for (const auto& sound : round) {
        // Cleared before the call, so a stop made within the callback is told in the next step.
        // The lock is free by now, as a callback may unload a bank, which takes it.
        if (!std::exchange(sound->tellsStop, false)) continue;
        const auto callback = sound->callback; // it may be replaced meanwhile
        if (callback && sound->callbackMask & soundStopped)
            guard("a sound's callback", [&] { callback(SoundInstance(sound), soundStopped); });
    }
    // One that was stopped by a later sound's callback stays for another step, so that its own end
    // is told.
    std::erase_if(m_instances, [](const auto& sound) {
        return sound->released && sound->state == SoundState::stopped && !sound->tellsStop;
    });
}

} // namespace stage
