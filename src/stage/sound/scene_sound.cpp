/*
 * Ties the sound system to the scene. Lookups that find nothing throw, except in playOnce, which
 * warns and returns an empty handle. Attached sounds are kept in a list with their objects. Each
 * step places the listeners, drops dead attachments, moves the rest and only then steps the sound
 * system, which computes loudness from these places.
 */
#include "stage/sound/scene_sound.h"
#include "stage/core/files.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"
#include "stage/sound/sound_components.h"

namespace stage {
namespace {

template <class Handle>
Handle wanted(SoundResult (SoundSystem::*find)(std::string_view, Handle&) const, std::string_view path) {
    Handle handle;
    if ((soundSystem().*find)(path, handle) != SoundResult::OK)
        throw NotFound("no bank has the sound " + std::string(path));
    return handle;
}

} // namespace

void SceneSound::loadBank(const std::string& name) {
    if (soundSystem().hasBank(name)) return;
    const DeviceFacts& facts = platform().facts;
    for (const std::string& root : {facts.assetFolder, facts.persistentFolder}) {
        const std::string path = below(root + "/banks", name + ".json");
        if (hasFile(path)) return loadBank(name, readFile(path));
    }
    throw BankError("There is no sound bank " + name);
}

void SceneSound::loadBank(const std::string& name, BytesView content) {
    // Asked here too, because addBank replaces a bank of the same name and so ends its sounds.
    if (!soundSystem().hasBank(name)) soundSystem().addBank(name, readBank(content));
}

SoundEvent SceneSound::event(std::string_view pathOrId) const { return wanted(&SoundSystem::event, pathOrId); }
SoundBus SceneSound::bus(std::string_view path) const { return wanted(&SoundSystem::bus, path); }
SoundGroup SceneSound::group(std::string_view path) const { return wanted(&SoundSystem::group, path); }

void SceneSound::attach(const SoundInstance& sound, const Ref<SceneObject>& object, const Vector3& offset) {
    // Keeps one entry per sound, or two objects would pull at it in turn.
    detach(sound);
    m_attached.emplace_back(sound, object, offset).place();
}

void SceneSound::detach(const SoundInstance& sound) {
    // Handles whose sounds are gone compare equal, so passing an empty one clears out all such
    // entries.
    std::erase_if(m_attached, [&](const Attached& attached) { return attached.sound == sound; });
}

SoundInstance SceneSound::playOnce(std::string_view pathOrId, const Vector3& place) {
    SoundEvent event;
    SoundInstance sound;
    if (soundSystem().event(pathOrId, event) != SoundResult::OK) {
        logWarning("There is no sound {0}.", pathOrId);
        return sound;
    }
    event.createInstance(sound);
    sound.setPlace(place);
    sound.start();
    // A released sound lives on until it has stopped. After that a step drops it and the returned
    // handle turns empty.
    sound.release();
    return sound;
}

SoundInstance SceneSound::playOnce(std::string_view pathOrId, const Ref<SceneObject>& object) {
    const SoundInstance sound = playOnce(pathOrId, object->position());
    if (sound) attach(sound, object);
    return sound;
}

void SceneSound::placeListeners() {
    int number = 0;
    for (const Ref<SoundListener>& listener : SoundListener::all())
        soundSystem().placeListener(number++, listener->object()->position(), listener->object()->rotation());
    // With three listeners before and one now, numbers 1 and 2 are removed.
    for (int gone = number; gone < m_listeners; ++gone) soundSystem().removeListener(gone);
    m_listeners = number;
}

float SceneSound::listenerDistance(const Vector3& place) {
    placeListeners();
    return soundSystem().listenerDistance(place);
}

void SceneSound::step(double seconds) {
    placeListeners();
    // Must come before the placing, which reads the object's position.
    std::erase_if(m_attached, [](const Attached& attached) { return !attached.sound || !attached.object; });
    for (const Attached& attached : m_attached) attached.place();
    soundSystem().step(seconds);
}

} // namespace stage
