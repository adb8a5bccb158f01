/*
 * Forwards calls to the sound system, the scene's sound or a track of the music controller, and
 * turns many answers into plain values through read, which drops the result code. Calls for a
 * track look it up through trackOf each time and hold no pointer to it afterwards. Single commands
 * all pass through TriggerSingleCmd, which either queues them or lets them override what the track
 * is doing. What must outlast a call, the waiting action and the reusable commands, lives in Kept.
 */
#include "audio/fmod_interface.h"
#include "audio/controller/bgm_control_mgr.h"
#include "audio/emitters/lite_emitter.h"
#include "stage/core/log.h"

namespace audio {

using enum SoundResult;
using stage::SoundStop;

namespace {

struct Kept {
    std::function<void()> action; // waits for a sound's end
    std::shared_ptr<BGMCommand> wait, play, shelter;
};
Kept& kept() { return stage::ofApp<Kept>(); }

// The track, or none without a manager.
std::shared_ptr<BGMTrack> trackOf(BGMTrackIndex index) {
    const auto manager = BGMControlMgr::Instance();
    return manager ? manager->GetBGMTrackInstance(index) : nullptr;
}

// With parameters that can be looked up.
std::shared_ptr<BGMCommand> prepared(BGMControllCommand kind, const std::string& param, BGMTrackIndex track) {
    const auto command = std::make_shared<BGMCmcEntry::Command>(kind, PreProcessParam(param), 0.f, track);
    command->PrepareCmdDatas();
    return command;
}
// Fills the slot on the first request only. The reference is to the slot itself, so what a caller
// changes in the command is still there at the next request.
std::shared_ptr<BGMCommand>& keptCommand(std::shared_ptr<BGMCommand>& command, BGMControllCommand kind) {
    if (!command) command = prepared(kind, "", BGMTrackIndex::BGM);
    return command;
}

template <class T, class Handle> T read(const Handle& handle, SoundResult (Handle::*member)(T&) const) {
    // Starts as zero, false or empty, which is what the caller gets if the call fails without
    // writing to it.
    T value{};
    (handle.*member)(value);
    return value;
}
SoundEvent eventOf(const SoundInstance& sound) { return read(sound, &SoundInstance::event); }

} // namespace

// Banks and buses

void FmodInterface::Load(Path bankName) {
    stage::guard("loading a sound bank", [&] { stage::sceneSound().loadBank(bankName); });
}
float FmodInterface::getBusVolume(Path path) { return read(GetBus(path), &stage::SoundBus::volume); }
float FmodInterface::getVCAVolume(Path path) { return read(GetVCA(path), &stage::SoundGroup::volume); }

// Events

bool FmodInterface::Exist(Path path) {
    // Asks the sound system directly and compares the result, so an unknown path is a plain false
    // here, whereas GetEventDescription makes it an error.
    SoundEvent event;
    return stage::soundSystem().event(path, event) == OK;
}
std::string FmodInterface::PathToGUID(Path path) { return read(GetEventDescription(path), &SoundEvent::id); }

SoundEvent FmodInterface::preloadSampleData(Path path) {
    SoundEvent event;
    stage::soundSystem().event(path, event);
    return event;
}

SoundInstance FmodInterface::CreateInstance(Path path) {
    SoundEvent event;
    SoundInstance sound;
    if (stage::soundSystem().event(path, event) != OK) stage::logError("Event Not Found : {0}", path);
    event.createInstance(sound);
    return sound;
}
SoundInstance FmodInterface::playEvent(Path path) {
    // Tested before CreateInstance, so an unknown path returns quietly and the log line there is
    // not written.
    if (!Exist(path)) return {};
    const SoundInstance sound = CreateInstance(path);
    sound.start();
    return sound;
}
SoundInstance FmodInterface::playEventCallback(Path path, std::function<void()> action) {
    // There is one slot for all sounds: a later action replaces the one that waits, and a null
    // action leaves it in place. It is stored before the start, so that it is there however soon
    // the sound ends.
    if (action) kept().action = std::move(action);
    const SoundInstance sound = playEvent(path);
    sound.setCallback(
        [](const SoundInstance&, stage::SoundNews) {
            // The slot is emptied before the action runs, so an action that plays another sound
            // with a callback can store its own without losing it afterwards.
            if (const auto heard = std::exchange(kept().action, nullptr)) heard();
            stage::log("event播放完，回调显示~");
        },
        stage::soundStopped);
    return sound;
}

void FmodInterface::stopByPath(Path path) {
    stage::log("stop{0}", path);
    std::vector<SoundInstance> sounds;
    GetEventDescription(path).instances(sounds);
    for (const SoundInstance& sound : sounds) sound.release();
}
void FmodInterface::setEventInstanceParamByPath(Path path, Path name, float value) {
    std::vector<SoundInstance> sounds;
    GetEventDescription(path).instances(sounds);
    // Reaches the sounds that exist now; one created later starts without this value.
    for (const SoundInstance& sound : sounds) {
        const SoundResult result = sound.setParameter(name, value);
        stage::log("Now paramName is {0}", name);
        stage::log("Now tell result {0}", result);
    }
}

// Sounds

bool FmodInterface::IsPlaying(const SoundInstance& sound) {
    // An empty handle is ruled out first, because read would then offer the state numbered zero,
    // whichever that is. Any state other than stopped counts as playing.
    return sound && read(sound, &SoundInstance::state) != stage::SoundState::stopped;
}
bool FmodInterface::IsPlayingEventPath(const SoundInstance& sound, Path path) {
    // Compared with the event's path, so a caller has to pass the path here and not the id.
    return IsPlaying(sound) && stage::sameText(read(eventOf(sound), &SoundEvent::path), path);
}
bool FmodInterface::IsOneShot(const SoundInstance& sound) { return read(eventOf(sound), &SoundEvent::isOneShot); }
bool FmodInterface::Is3D(const SoundInstance& sound) { return read(eventOf(sound), &SoundEvent::is3D); }

void FmodInterface::SetEventPause(const SoundInstance& sound, bool paused) {
    sound.setPaused(paused);
    PauseAllEvents(paused);
}
bool FmodInterface::GetEventPauseState(const SoundInstance& sound) { return read(sound, &SoundInstance::paused); }

SoundResult FmodInterface::StopEventInstanceAllowFadeout(SoundInstance& sound) {
    // The listener is taken off before the stop, which would otherwise be reported to it. The
    // caller's handle ends up empty, and the result is that of the stop alone.
    sound.setCallback({});
    const SoundResult result = sound.stop(SoundStop::fadingOut);
    std::exchange(sound, {}).release();
    return result;
}
// Leaves both the callback and the caller's handle as they are. LiteEmitter therefore passes its
// instance through std::exchange, which empties the member.
void FmodInterface::StopByInstnace(const SoundInstance& sound) {
    sound.stop(SoundStop::fadingOut);
    sound.release();
}
void FmodInterface::stopEventInstance(SoundInstance& sound) {
    StopEventInstanceAllowFadeout(sound);
    // Clears the shared slot, whichever sound the action was waiting for.
    kept().action = nullptr;
}

SoundResult FmodInterface::GetPathFromEventDescription(const SoundInstance& sound, std::string& path) {
    SoundEvent event;
    // The result tells whether the sound's event was found; how reading the path went is not
    // reported.
    const SoundResult result = sound.event(event);
    event.path(path);
    return result;
}
SoundResult FmodInterface::GetParameterDescriptionCount(const SoundInstance& sound, int& count) {
    return eventOf(sound).parameterCount(count);
}
SoundResult FmodInterface::GetParameterByIndex(const SoundInstance& sound, int index, std::string& name, float& value) {
    stage::SoundParameter parameter;
    // The same index serves the event for the name and the sound for the value. Only the result of
    // the value is returned.
    eventOf(sound).parameter(index, parameter);
    name = parameter.name;
    return sound.parameter(index, value);
}
SoundResult FmodInterface::SetParameterByNameIfParameterExist(const SoundInstance& sound, Path name, float value) {
    float former = 0;
    // The value is read just to learn whether the parameter exists; former is not used further.
    return sound.parameter(name, former) == OK ? sound.setParameter(name, value) : ERR_INVALID_STRING;
}
float FmodInterface::getParamFromInstance(const SoundInstance& sound, Path name) {
    // Stays 0 for an unknown parameter, which a caller can't tell from a real 0.
    float value = 0;
    sound.parameter(name, value);
    return value;
}
std::int32_t FmodInterface::getTimeLineFromInstance(const SoundInstance& sound) {
    return read(sound, &SoundInstance::position);
}
SoundResult FmodInterface::setInstCallback(const SoundInstance& sound, SoundInstance::Listener callback, Value data,
                                           std::uint32_t mask) {
    // Both checks come before any change, so a refused call leaves the sound's former data and
    // callback alone.
    if (!sound) return ERR_INVALID_HANDLE;
    if (!callback) return ERR_INVALID_PARAM;
    // The data is set before the callback, so that its first call finds it. Passing none keeps
    // what was set earlier.
    if (!data.none()) sound.setUserData(std::move(data));
    return sound.setCallback(std::move(callback), mask);
}

// Objects

void FmodInterface::SetListenerLocation(int number, const Ref<stage::SceneObject>& object) {
    stage::soundSystem().placeListener(number, object->position(), object->rotation());
}
void FmodInterface::SetGameObjectLiteEmitterTo1P(const Ref<stage::SceneObject>& object, bool) {
    if (!object) return;
    // The object must carry a LiteEmitter. A sound that already plays is not switched: the flag is
    // read at the emitter's next Play.
    object->component<LiteEmitter>()->Play1P = true;
    stage::log("{0}-------------", object->name);
}

// Tracks

void FmodInterface::PlayBgm(Path path, Track track) {
    if (const auto found = trackOf(track)) found->PlayBGM(nullptr, path);
}
void FmodInterface::StopBgm(Track track) {
    if (const auto found = trackOf(track)) found->StopBGM(nullptr, {});
}
void FmodInterface::SetBGMParam(Path name, float value, Track track) {
    if (const auto found = trackOf(track)) found->SetBGMParam(name, value);
}
void FmodInterface::setSavedBGMKeyData(Path key, Path data, Track track) {
    if (const auto found = trackOf(track)) found->saveToKey(key, data);
}

void FmodInterface::TriggerCmd(const BGMCmcEntry& entry, bool immediately) {
    if (!BGMControlMgr::Instance()) return;
    // Without a manager even an empty entry is ignored; with one it throws, since the track is
    // taken from the first command.
    if (entry.Cmds.empty()) throw stage::IndexError("there is no command to send");
    const auto track = trackOf(entry.Cmds.front()->track);
    if (immediately)
        track->OverrideBGMCmcEntry(entry);
    else
        track->EnqueueBGMCmcEntry(entry);
}
void FmodInterface::TriggerSingleCmd(const std::shared_ptr<BGMCommand>& command, bool immediately) {
    // The command must not be null, as its track is read before anything is tested.
    const auto track = trackOf(command->track);
    if (!track) return;
    if (immediately)
        track->OverrideCmd(command);
    else
        track->EnqueueCmd(command);
}

void FmodInterface::SetWeatherShelterParam(float value, bool immediately) {
    // A reference into Kept, so the command is built once, on the first call, and later calls only
    // change its value before sending it.
    auto& command = kept().shelter;
    if (!command) command = prepared(BGMControllCommand::SetBGMParam, "sheltered", Track::Weather);
    command->value = value;
    TriggerSingleCmd(command, immediately);
}
void FmodInterface::PlaySnapshot(Path path, bool immediately, Track track) {
    TriggerSingleCmd(prepared(BGMControllCommand::StartSnapshot, path, track), immediately);
}
void FmodInterface::StopSnapshot(Path path, bool immediately, Track track) {
    TriggerSingleCmd(prepared(BGMControllCommand::StopSnapshot, path, track), immediately);
}
void FmodInterface::Log(Path text, bool immediately, Track track) {
    // Without prepared parameters a wait writes its text to the log.
    TriggerSingleCmd(std::make_shared<BGMCmcEntry::Command>(BGMControllCommand::Wait, text, 0.f, track), immediately);
}

std::shared_ptr<BGMCommand>& FmodInterface::WaitCmd() { return keptCommand(kept().wait, BGMControllCommand::Wait); }
std::shared_ptr<BGMCommand>& FmodInterface::PlayBgmCmd() {
    return keptCommand(kept().play, BGMControllCommand::PlayBGM);
}

std::int32_t FmodInterface::getTimeLineFromBGM(Track track) {
    const auto found = trackOf(track);
    // The 0 for a missing track looks the same as a track at its very beginning.
    return found ? getTimeLineFromInstance(found->GetBGMEventInstance()) : 0;
}
void FmodInterface::setBGMTimeLine(std::int32_t time, Track track) {
    if (const auto found = trackOf(track)) found->GetBGMEventInstance().setPosition(time);
}
void FmodInterface::setInstTimeLineToBGM(const SoundInstance& sound, Track track) {
    const auto found = trackOf(track);
    // Hands over the track's sound itself rather than a time, or an empty one when there is no
    // track.
    sound.setPosition(found ? found->GetBGMEventInstance() : SoundInstance());
}

} // namespace audio
