// The one sound of a track.
#include "audio/controller/bgm_control_mgr.h"
#include "audio/controller/bgm_controller.h"
#include "audio/controller/bgm_track.h"
#include "audio/fmod_interface.h"
#include "stage/core/log.h"
#include "stage/sound/scene_sound.h"
#include <limits>

namespace audio {

using enum stage::SoundResult;
using stage::SceneObject;
using stage::sceneSound;
using stage::SoundEvent;
using stage::SoundInstance;
using stage::SoundState;
using stage::SoundStop;
using stage::soundSystem;
using stage::Vector3;
using Key = ParamValueKey;

// Starting

SoundResult BGMTrack::PlayBGM(const BGMCommand* command, const OptText& wanted) {
    // Refused before anything changes, so a present sound plays on.
    if (!hasText(wanted)) return ERR_EVENT_NOTFOUND;
    const std::string path = *wanted; // it may be one of those that change below
    const auto given = [&](Key key) { return command ? command->given(key) : nullptr; };
    SoundState state{};
    // The same event, playing or starting, is left alone and counts as success; it is not placed
    // anew either. Restart gets past this, and so does a sound in any other state, such as one
    // fading out.
    if (BGMEventInst.state(state) == OK && !given(Key::Restart) && stage::sameText(path, playingPath()) &&
        (state == SoundState::playing || state == SoundState::starting))
        return OK;
    // Both names change before the new sound exists, so CurrentEvent holds what was wanted even if
    // creating it fails.
    LastPlayedEvent = std::exchange(CurrentEvent, path);

    if (const CmdData* const inStep = given(Key::SyncPlay)) {
        const auto other = inStep->value.as<std::shared_ptr<BGMTrack>>();
        // Without another track the index is Self, which makes a Self track go on from its own
        // former sound.
        const SoundResult result = replaceInStep(other.get(), other ? other->trackIndex : BGMTrackIndex::Self, path);
        if (result != OK) return result;
    } else {
        // Stopping comes first because it writes the stop times that the start positions below
        // read. An event restarted with StartFromLastStop thus goes on from where it has just been
        // stopped.
        if (BGMEventInst) StopBGM(command, playingPath());
        BGMEventInst = FmodInterface::CreateInstance(path);
        if (!BGMEventInst) return ERR_EVENT_NOTFOUND;
        // Takes precedence over StartAtTimelinePosition, and uses the time kept for this event, 0
        // if there is none. The word "LastStopTime" below means the track's latest stop instead,
        // whichever event that was.
        if (given(Key::StartFromLastStop))
            BGMEventInst.setPosition(GetEventStopTime(path));
        else if (const CmdData* const start = given(Key::StartAtTimelinePosition))
            BGMEventInst.setPosition(start->stringValue == "LastStopTime"
                                         ? LastStopTime
                                         : stage::parse<std::int32_t>(start->value.toText()));
        BGMEventInst.start();
        stage::log("{0} Start 1", path);
    }
    place(command);
    return OK;
}

// Goes on where the other track is, or its own former sound.
SoundResult BGMTrack::replaceInStep(const BGMTrack* other, BGMTrackIndex index, const std::string& path) {
    // Made while the former sound is still there, since its position may be needed.
    const SoundInstance next = FmodInterface::CreateInstance(path);
    // An equal index makes this track the source, whatever track was handed in.
    if (index == trackIndex) other = this;
    next.setPosition(other ? other->BGMEventInst : SoundInstance());
    next.start();
    // If the new sound could not be made, the former one plays on when the track was to follow
    // itself, but stops when it was to follow another.
    if (BGMEventInst && (next || index != trackIndex)) StopBGM(nullptr, playingPath());
    if (!next) return ERR_EVENT_NOTFOUND;
    // Set only now, because StopBGM() empties the member.
    BGMEventInst = next;
    return OK;
}

void BGMTrack::place(const BGMCommand* command) {
    SoundEvent event;
    bool is3D = false;
    BGMEventInst.event(event);
    event.is3D(is3D);
    // The flag stays false if no event can be had, so that case is treated as a sound without a
    // place.
    if (!is3D || !command) return sceneSound().detach(BGMEventInst);

    // SetObject outranks both positions, even when its value turns out to be no object; then the
    // command's own place is used. Without it the order is SetPosByObject, SetPosition, an object,
    // and last the point the command was sent from.
    const CmdData* const chosen = command->given(Key::SetObject);
    if (!chosen) {
        if (const auto at = command->valueOf(Key::SetPosByObject).as<Ref<SceneObject>>()) {
            BGMEventInst.setPlace(at->position());
            return;
        }
        if (const Value at = command->valueOf(Key::SetPosition); !at.none()) {
            BGMEventInst.setPlace(at.as<Vector3>());
            return;
        }
    }
    Ref<SceneObject> object = chosen ? chosen->value.as<Ref<SceneObject>>() : nullptr;
    // PlayLastBGM returns to the object last attached to. If there is none, it does not ask for
    // the command's place but falls through to sentFrom.
    if (!object && command->command == BGMControllCommand::PlayLastBGM && !chosen)
        object = LastAttachedGameobject;
    else if (!object)
        object = command->place();
    if (!object) {
        BGMEventInst.setPlace(command->sentFrom);
        return;
    }
    sceneSound().attach(BGMEventInst, object);
    // Remembered only for attached sounds; those set at a fixed point leave the former object in
    // place.
    LastAttachedGameobject = object;
}

SoundResult BGMTrack::playAgain(const BGMCommand* command, const std::string& path) {
    // This may stop the former sound and so renew LastStopTime, which is why the time is compared
    // afterwards. If that sound stopped at 8000 and the new one stands at 0, the new one is moved
    // to 8000.
    const SoundResult result = PlayBGM(command, path);
    // What has begun in step with the former sound is there already, and to the sample.
    if (LastStopTime != 0 && LastStopTime != GetTimelinePosition({})) BGMEventInst.setPosition(LastStopTime);
    return result;
}

// Stopping

SoundResult BGMTrack::StopBGM(const BGMCommand* command, const OptText& path) {
    const std::string current = playingPath();
    if (const CmdData* const fade = command ? command->given(Key::FadeOut) : nullptr; fade && !current.empty()) {
        // The event carries its fade length in a parameter named after its path:
        // "event:/Music/Song" has "FadeOut_Music_Song". It is set before the stop, and only where
        // the event has it.
        const std::string name = "FadeOut_" + stage::replaced(stage::replaced(current, "event:/", ""), "/", "_");
        float former = 0;
        if (BGMEventInst.parameter(name, former) == OK)
            BGMEventInst.setParameter(name, stage::parse<float>(fade->value.as<std::string>()));
    }
    // A path limits the stop to that event; without one, whatever plays is stopped.
    if (!BGMEventInst || (hasText(path) && !stage::sameText(*path, current))) return ERR_INVALID_HANDLE;
    // Position and path have to be taken while the instance is still held.
    BGMEventInst.position(LastStopTime);
    if (!current.empty()) SetEventStopTime(current, command);
    const SoundResult result = BGMEventInst.stop(SoundStop::fadingOut);
    // The member is emptied at once, so the track can take its next sound without waiting for the
    // fade.
    std::exchange(BGMEventInst, {}).release();
    return result;
}

void BGMTrack::SetEventStopTime(const std::string& path, const BGMCommand* command) {
    // The key's presence is enough, its value is not read. LastStopTime itself keeps the real
    // position.
    const bool clears = command && CheckParamKey(command->param, Key::ClearLastStop);
    // Keys are in lower case here and in both look-ups, so the spelling of a path does not matter.
    EventStopTime[stage::toLower(path)] = clears ? 0 : LastStopTime;
}
std::int32_t BGMTrack::GetEventStopTime(const std::string& path) const {
    const auto found = EventStopTime.find(stage::toLower(path));
    return found == EventStopTime.end() ? 0 : found->second;
}

void BGMTrack::SetTimelinePosition(std::int32_t position, const OptText& path) {
    // Without a path the sound itself moves. With one, only a stop time already on record changes,
    // for a later StartFromLastStop; an unknown path is ignored.
    if (!hasText(path)) {
        BGMEventInst.setPosition(position);
    } else if (const auto found = EventStopTime.find(stage::toLower(*path)); found != EventStopTime.end()) {
        found->second = position;
    }
}
std::int32_t BGMTrack::GetTimelinePosition(const OptText& path) const {
    if (hasText(path)) return GetEventStopTime(*path);
    // The answer when there is no sound to overwrite it.
    std::int32_t position = LastStopTime;
    BGMEventInst.position(position);
    return position;
}

// What plays

std::string BGMTrack::playingPath() const {
    // No result is checked: without a sound the path simply stays empty, and the callers take that
    // as nothing playing.
    SoundEvent event;
    std::string path;
    BGMEventInst.event(event);
    event.path(path);
    return path;
}
bool BGMTrack::IsPlaying() const { return FmodInterface::IsPlaying(BGMEventInst); }
bool BGMTrack::IsOneShot() const { return FmodInterface::IsOneShot(BGMEventInst); }
// True while a sound plays that is not the one last wanted, as after a failed start in step that
// left the former sound running.
bool BGMTrack::IsDirty() const { return BGMEventInst && !CurrentEvent.empty() && playingPath() != CurrentEvent; }

// Parameters

void BGMTrack::SetBGMParam(const std::string& name, float value) {
    // The parameter shared by all sounds is tried first, and the sound's own only if that fails.
    // Without a sound neither is set.
    if (BGMEventInst && soundSystem().setParameter(name, value) != OK) BGMEventInst.setParameter(name, value);
}

void BGMTrack::SetParameterByCmd(BGMCommand& command, const SoundInstance& sound) {
    if (command.given(Key::SetParamList)) {
        const auto names = command.valueOf(Key::SetParamList).as<Value::List>();
        const auto values = command.valueOf(Key::FloatValueList).as<Value::List>();
        // Checked before the first is set, so too short a list changes nothing. Surplus values are
        // ignored.
        if (values.size() < names.size()) throw stage::IndexError("there are more parameters than values");
        for (std::size_t i = 0; i < names.size(); ++i)
            sound.setParameter(names[i].as<std::string>(), values[i].as<float>());
        return;
    }
    // SetParam wins over Param if both are there.
    const OptText chosen = command.textOf(Key::SetParam), name = chosen ? chosen : command.textOf(Key::Param);
    if (!name) return;

    float value = command.value;
    const bool forced = command.given(Key::ForceExecute);
    const OptText type = command.literalOf(Key::FMODParamType);
    if (type == "string") {
        const OptText label = command.textOf(Key::Value);
        // Labels go to the sound alone, not to the shared parameters. ForceExecute lets the call
        // go ahead without a sound, so that its result is still reported.
        if (label && (sound || (forced && hasText(label))))
            command.result = sound.setParameter(*name, std::string_view(*label));
        return;
    }
    if (type == "float_in_param") {
        const OptText literal = command.literalOf(Key::Value);
        const Value other = command.valueOf(Key::Value);
        // Literal text is parsed, anything else is taken from the resolved value. If there is
        // none, the most negative float stands in; min() would be a tiny positive number.
        value = hasText(literal) ? stage::parse<float>(*literal)
                : other.none()   ? std::numeric_limits<float>::lowest()
                                 : other.as<float>();
    }
    // ForceExecute matters here because shared parameters can be set while the track is silent.
    if (!sound && !forced) return;
    command.result = soundSystem().setParameter(*name, value);
    if (command.result != OK) command.result = sound.setParameter(*name, value);
}

// What controllers save

void BGMTrack::SaveEventFromBGMInst(const BGMCommand& command) {
    // An owner of -1 has no entry. A silent track saves nothing, so what was saved earlier
    // remains.
    if (command.commandOwnerID == -1 || !IsPlaying()) return;
    SavedEvents[command.commandOwnerID] = playingPath();
    if (command.owner && CheckParamKey(command.param, Key::LocalKey))
        command.owner->SetLocalKey(command.rawOf(Key::LocalKey).value_or(""), playingPath());
}

SoundResult BGMTrack::LoadEventToBGMInst(const BGMCommand& command) {
    if (!command.owner) return ERR_INVALID_HANDLE;
    // The controller on the command's object goes before the owner, and its keys or saved event
    // are then the ones read.
    const auto other = exactController(command._object);
    const auto& controller = other ? other : command.owner;
    OptText path;
    // With LocalKey only that key is asked, without falling back to the saved events. If no path
    // results, PlayBGM() reports the event as not found.
    if (CheckParamKey(command.param, Key::LocalKey))
        path = controller->GetLocalKey(command.rawOf(Key::LocalKey).value_or("")).as<OptText>();
    else if (const auto saved = SavedEvents.find(controller->commandOwnerID()); saved != SavedEvents.end())
        path = saved->second;
    return PlayBGM(&command, path);
}

void BGMTrack::SaveParamFromBGMInst(int commandOwnerID) {
    if (commandOwnerID == -1 || !IsPlaying()) return;
    SoundEvent event;
    int count = 0;
    BGMEventInst.event(event);
    event.parameterCount(count);
    SavedParameters& saved = SavedParamEvents[commandOwnerID];
    saved.path = playingPath();
    if (count > 0) saved.values.clear();
    // Names come from the event and values from the playing instance, matched by the same index.
    for (int i = 0; i < count; ++i) {
        stage::SoundParameter parameter;
        stage::log("{0}", event.parameter(i, parameter));
        float value = 0;
        BGMEventInst.parameter(i, value);
        saved.values.emplace_back(parameter.name, value);
    }
}

void BGMTrack::LoadParamToBGMInst(int commandOwnerID) {
    const auto saved = SavedParamEvents.find(commandOwnerID);
    // Values go back only to the event they were taken from; under another one the names might
    // mean something else.
    if (saved == SavedParamEvents.end() || !IsPlaying() || !stage::sameText(saved->second.path, playingPath())) return;
    for (const auto& [name, value] : saved->second.values) BGMEventInst.setParameter(name, value);
}

void BGMTrack::saveToKey(const std::string& key, const std::string& value) {
    // The value is kept twice, under the global key for everyone and in the track's own record.
    // The manager has to exist by now.
    BGMControlMgr::Instance()->SetGlobalKey(key, value);
    SavedKeyData[key] = value;
}

} // namespace audio
