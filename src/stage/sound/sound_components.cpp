/*
 * Turns what happens to scene objects into calls of HandleGameEvent, and keeps the list of
 * listeners that are on. While a handler is on, it looks at contacts in fixed steps and hears
 * pointer acts by subscription. An AudioSource keeps a handle to one sound, which it plays through
 * the scene's sound.
 */
#include "stage/sound/sound_components.h"
#include "stage/scene/app.h"

namespace stage {
namespace {

struct Listeners {
    std::vector<Ref<SoundListener>> on;
};

} // namespace

const std::vector<Ref<SoundListener>>& SoundListener::all() { return ofApp<Listeners>().on; }

void SoundListener::turnedOn() { ofApp<Listeners>().on.push_back(this); }
void SoundListener::turnedOff() { std::erase(ofApp<Listeners>().on, Ref(this)); }

void SoundEventHandler::onDestroy() {
    if (!App::closing()) HandleGameEvent(EmitterGameEvent::ObjectDestroy);
}

void SoundEventHandler::onFixedStep() {
    using enum EmitterGameEvent;
    // Indexed by the number of the contact change, so the order here must match that enumeration.
    constexpr EmitterGameEvent events[] = {TriggerEnter, TriggerExit, CollisionEnter, CollisionExit};
    m_contacts.look(*object(), CollisionTag, [&](Contacts::Change change) { HandleGameEvent(events[int(change)]); });
}

void SoundEventHandler::turnedOn() {
    Script::turnedOn();
    colliderPointer().acted.add({this, &SoundEventHandler::pointed});
}

void SoundEventHandler::turnedOff() {
    colliderPointer().acted.remove({this, &SoundEventHandler::pointed});
    m_contacts = {};
    Script::turnedOff();
}

void SoundEventHandler::pointed(PointerAct act, const Ref<Collider>& collider) {
    using enum EmitterGameEvent;
    constexpr EmitterGameEvent events[] = {MouseEnter, MouseExit, MouseDown, MouseUp};
    if (act != PointerAct::click && collider->object() == object()) HandleGameEvent(events[int(act)]);
}

void AudioSource::play() {
    // The old sound may fade on by itself, as m_sound keeps only the new handle. A source that is
    // off just stops.
    stop();
    if (on()) m_sound = sceneSound().playOnce(event, object());
}

bool AudioSource::isPlaying() const {
    SoundState state;
    return m_sound.state(state) == SoundResult::OK && state != SoundState::stopped;
}

void AudioSource::turnedOff() { stop(); }

} // namespace stage
