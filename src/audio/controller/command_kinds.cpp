// What tracks do for the commands that do not carry themselves out: a function for each kind.
#include "audio/chats/bgm_chat_mgr.h"
#include "audio/controller/bgm_control_mgr.h"
#include "audio/controller/bgm_controller.h"
#include "audio/controller/command_scope.h"
#include "audio/fmod_interface.h"
#include "audio/tables/bgm_data_table.h"
#include "stage/core/log.h"
#include "stage/sound/scene_sound.h"

namespace audio {

using stage::SceneObject;
using stage::sceneSound;
using stage::SoundBus;
using stage::SoundInstance;
using stage::soundSystem;
using Key = ParamValueKey;
using Kind = BGMControllCommand;

namespace {

using Keys = std::initializer_list<Key>;
// The order is a rule in both lists. The first key with a value wins among keyDataKeys, and the
// place in argumentKeys is the place of an argument in fireEvent and lookUpDataTable.
constexpr Keys keyDataKeys = {Key::BGMKey, Key::LocalKey, Key::GlobalKey, Key::LuaState, Key::BGMDefault},
               argumentKeys = {Key::Key1, Key::Key2, Key::Key3, Key::Key4, Key::Key5};

// The first that has a value.
const CmdData* GetAnyKeyTypeInCmd(Keys keys, const BGMCommand& command) {
    // A key that is given without a value is passed over like a missing one, so a BGMKey without a
    // value gives way to a LocalKey that has one, and so on down the list.
    for (const Key key : keys)
        if (const CmdData* const data = command.given(key); data && !data->value.none()) return data;
    return nullptr;
}
int GetNonNullParamCount(Keys keys, const BGMCommand& command) {
    return int(std::ranges::count_if(keys, [&](Key key) { return !command.valueOf(key).none(); }));
}
std::vector<std::string> GetAllStringValueTypeInCmd(Keys keys, const BGMCommand& command) {
    std::vector<std::string> texts;
    for (const Key key : keys)
        if (const OptText text = command.textOf(key)) texts.push_back(*text);
    return texts;
}

BGMControlMgr& manager() { return *BGMControlMgr::Instance(); }

void setLocalKey(const BGMCommand& command, const OptText& key, const Value& value) {
    if (command.owner && key) command.owner->SetLocalKey(*key, value);
}
// To the key that the command names for it.
void SetReturnValue(const Value& value, const BGMCommand& command) {
    // LocalKey goes first and shuts out GlobalKey: with both given and no owner the value is
    // dropped, not stored globally. The key's name is used here, not the value found under it.
    if (const CmdData* const local = command.given(Key::LocalKey))
        setLocalKey(command, local->name, value);
    else if (const CmdData* const global = command.given(Key::GlobalKey))
        manager().SetGlobalKey(global->name, value);
}

// One or none.
Ref<BGMController> GetController(const Value& object) {
    const auto ref = object.as<Ref<stage::Referable>>();
    if (const auto scene = ref.as<SceneObject>()) return scene->component<BGMController>();
    return exactController(ref);
}

bool parseTruth(std::string_view text) {
    if (stage::sameText(text, "true")) return true;
    if (stage::sameText(text, "false")) return false;
    throw stage::FormatError(stage::format("\"{0}\" is neither true nor false", text));
}

} // namespace

// Functions of one signature, so that a table can lead from a kind to its function. BGMTrack names
// this type as a friend, which lets them work on its private queue, saved sounds and snapshots
// directly.
struct CommandKinds {
    using Perform = void (*)(BGMTrack& track, BGMCommand& command);
    // The size is known only from the definition below the type. HandleCommand needs the array's
    // end, so it has to stay behind that definition.
    static const std::pair<Kind, Perform> all[];

    // Sounds that several controllers want: only the first one's command is done, and the last one's.
    static bool wanted(const BGMCommand& command) {
        // The counts belong to the manager, so commands on different tracks share them. Three
        // commands with AddRef "rain" count 1, 2, 3 and only the first is done; three with SubRef
        // then go to 2, to 1, and the last removes the entry and is done.
        auto& counts = manager().refsCount;
        if (command.given(Key::AddRef) && ++counts[command.valueOf(Key::AddRef).as<std::string>()] > 1) return false;
        if (!command.given(Key::SubRef)) return true;
        const auto count = counts.find(command.valueOf(Key::SubRef).as<std::string>());
        if (count == counts.end()) return false;
        if (count->second > 1) return --count->second, false;
        // Erased, not left at 1, so that the next AddRef starts from nothing and is done again.
        counts.erase(count);
        return true;
    }

    // Sounds

    static void playBGM(BGMTrack& track, BGMCommand& command) {
        command.result = track.PlayBGM(&command, command.textOf(Key::Param));
    }
    static void playLastBGM(BGMTrack& track, BGMCommand& command) { command.result = track.PlayLastBGM(&command); }
    static void replayBGM(BGMTrack& track, BGMCommand& command) { command.result = track.ReplayBGM(&command); }
    static void stopBGM(BGMTrack& track, BGMCommand& command) {
        command.result = track.StopBGM(&command, command.textOf(Key::Param));
    }
    static void setBGMParam(BGMTrack& track, BGMCommand& command) {
        track.SetParameterByCmd(command, track.BGMEventInst);
    }

    // Games may play an endless sound in every frame.
    static bool isCrowded(const std::string& path) {
        constexpr std::size_t most = 32;
        stage::SoundEvent event;
        std::vector<SoundInstance> sounds;
        soundSystem().event(path, event);
        event.instances(sounds);
        return sounds.size() >= most;
    }
    static void playOneShot(BGMTrack& track, BGMCommand& command) {
        const OptText path = command.textOf(Key::Param);
        if (!path || isCrowded(*path)) return;
        const SoundInstance sound = FmodInterface::CreateInstance(*path);
        // No field keeps this sound, so nothing could release it later. FMOD lets a released
        // instance play on and frees it once it has stopped, which is why start has to follow
        // within this call.
        sound.release(); // whatever fails below
        const Value given = command.valueOf(Key::SetPosition);
        const auto offset = given.none() ? stage::Vector3() : given.as<stage::Vector3>();
        // With an owner the offset counts from the owner's object, and the sound is attached to
        // it. Without one it counts from where the command was sent, and the sound is placed
        // there.
        if (sound && command.owner)
            sceneSound().attach(sound, command.owner->object(), offset);
        else
            sound.setPlace(command.sentFrom + offset);
        track.SetParameterByCmd(command, sound);
        sound.start();
        if (!command.given(Key::CountParam)) return;
        const auto counter = command.valueOf(Key::CountParam).as<std::string>();
        float count = 0;
        soundSystem().parameter(counter, count);
        // A parameter that stood at 2 is set to 3. The result tells how this went, not how the
        // sound started, and nothing here takes the count down again.
        command.result = soundSystem().setParameter(counter, count + 1);
    }

    static void pause(BGMTrack& track, BGMCommand& command) {
        if (const OptText bus = command.textOf(Key::Param)) {
            command.result = sceneSound().bus(*bus).setPaused(true);
            manager().pausedBuses.insert(*bus);
        } else if (track.BGMEventInst) {
            command.result = track.BGMEventInst.setPaused(true);
            track.BGMEventInst.position(track.LastStopTime);
        }
    }
    static void resume(BGMTrack& track, BGMCommand& command) {
        if (const OptText bus = command.rawOf(Key::Param)) {
            command.result = sceneSound().bus(*bus).setPaused(false);
            manager().pausedBuses.erase(*bus);
            return;
        }
        if (track.BGMEventInst) command.result = track.BGMEventInst.setPaused(false);
        track.LastStopTime = 0;
    }

    static void setTimelinePosition(BGMTrack& track, BGMCommand& command) {
        std::int32_t position = 0;
        // LocalKey goes before Param. A number that getTimelinePosition left there comes back, say
        // 12500 for 12.5 seconds; with no owner or nothing saved the position is 0. It goes
        // through text, so a number and its digits as text do equally well.
        if (const OptText key = command.rawOf(Key::LocalKey)) {
            const Value saved = command.owner ? command.owner->GetLocalKey(*key) : Value();
            if (!saved.none()) position = stage::parse<std::int32_t>(saved.toText());
        } else {
            position = stage::parse<std::int32_t>(command.rawOf(Key::Param).value_or(""));
        }
        track.SetTimelinePosition(position, command.rawOf(Key::Path));
    }
    static void getTimelinePosition(BGMTrack& track, BGMCommand& command) {
        const OptText path = command.rawOf(Key::Path);
        setLocalKey(command, command.rawOf(Key::LocalKey),
                    track.GetTimelinePosition(path ? path : command.rawOf(Key::Param)));
    }

    static void attach(BGMTrack& track, BGMCommand& command) {
        if (!track.IsPlaying()) return;
        const auto chosen = command.valueOf(Key::SetObject).as<Ref<SceneObject>>();
        if (const auto object = chosen ? chosen : command.place()) sceneSound().attach(track.BGMEventInst, object);
    }
    static void detach(BGMTrack& track, BGMCommand&) {
        if (track.BGMEventInst) sceneSound().detach(track.BGMEventInst);
    }

    static OptText snapshotPath(const BGMCommand& command) {
        constexpr std::string_view start = "snapshot";
        const OptText path = command.textOf(Key::Param);
        // Only the first eight letters count, and a shorter path is compared as it is.
        // "snapshot:/Cave" passes, while "event:/Cave" is cut to "event:/C" and gives no path, so
        // both callers do nothing.
        return path && stage::sameText(std::string_view(*path).substr(0, start.size()), start) ? path : OptText();
    }
    static void startSnapshot(BGMTrack& track, BGMCommand& command) {
        const OptText path = snapshotPath(command);
        if (!path) return;
        // Makes an empty entry when the path is new. One that already has an instance starts that
        // again, so a track has at most one for each path.
        SoundInstance& snapshot = track.snapshots[*path];
        if (!snapshot) snapshot = FmodInterface::CreateInstance(*path);
        command.result = snapshot.start();
        // Takes the empty entry out again if no instance could be made. The start comes before
        // this, as snapshot refers into the map and must not be used afterwards.
        if (!snapshot) track.snapshots.erase(*path);
    }
    static void stopSnapshot(BGMTrack& track, BGMCommand& command) {
        const OptText path = snapshotPath(command);
        if (!path) return;
        // Takes the entry out of the map but keeps its instance in running until it is told to
        // fade and released. A start during the fade thus makes a new instance, and one that
        // another track started is not found here.
        if (const auto running = track.snapshots.extract(*path)) {
            command.result = running.mapped().stop(stage::SoundStop::fadingOut);
            running.mapped().release();
        }
    }

    // Sounds that are saved

    static void saveBGM(BGMTrack& track, BGMCommand& command) {
        command.result = SoundResult::OK;
        track.SaveEventFromBGMInst(command);
    }
    static void loadBGM(BGMTrack& track, BGMCommand& command) {
        command.result = SoundResult::OK;
        track.LoadEventToBGMInst(command);
    }
    static void saveParam(BGMTrack& track, BGMCommand& command) { track.SaveParamFromBGMInst(command.commandOwnerID); }
    static void loadParam(BGMTrack& track, BGMCommand& command) { track.LoadParamToBGMInst(command.commandOwnerID); }

    static void stopSavedBGM(BGMTrack& track, BGMCommand& command) {
        if (command.commandOwnerID == -1) return;
        const auto saved = track.SavedEvents.find(command.commandOwnerID);
        // A LocalKey decides even when there is no text under it: the sound that the owner saved
        // is then not tried.
        const OptText path = command.given(Key::LocalKey)       ? command.textOf(Key::LocalKey)
                             : saved != track.SavedEvents.end() ? OptText(saved->second)
                                                                : OptText();
        // StopBGM without a path stops whatever plays, so a missing or empty one must not get
        // through.
        if (hasText(path)) command.result = track.StopBGM(&command, path);
    }

    static constexpr float forgetsKey = -1; // as the command's value
    static void forgetKey(BGMTrack& track, const BGMCommand& command, const CmdData& key) {
        // Only BGMKey names lie in this track's SavedKeyData. With LocalKey or GlobalKey a value
        // of -1 changes nothing.
        if (command.value == forgetsKey && key.keyType == Key::BGMKey) track.SavedKeyData.erase(key.name);
    }
    static void playKeyDataBGM(BGMTrack& track, BGMCommand& command) {
        const CmdData* const key = GetAnyKeyTypeInCmd(keyDataKeys, command);
        if (!key) return;
        command.result = track.PlayBGM(&command, key->value.as<std::string>());
        forgetKey(track, command, *key);
    }
    static void stopKeyDataBGM(BGMTrack& track, BGMCommand& command) {
        const CmdData* const key = GetAnyKeyTypeInCmd(keyDataKeys, command);
        if (!key) return;
        const auto path = key->value.as<std::string>();
        command.result = track.StopBGM(&command, path);
        forgetKey(track, command, *key);
        // A key may be there with an empty text. With NoKeyStop whatever the track plays then
        // stops, because the second call has no path at all; the command's result stays that of
        // the first call.
        if (command.given(Key::NoKeyStop) && path.empty()) track.StopBGM(&command, {});
    }
    static void saveKeyData(BGMTrack& track, BGMCommand& command) {
        command.result = SoundResult::OK;
        const OptText path = command.rawOf(Key::BGMPath), key = command.rawOf(Key::SaveKey);
        if (!path) return;
        setLocalKey(command, command.rawOf(Key::LocalKey), *path);
        if (key) track.saveToKey(*key, *path);
    }
    static void loadKeyDataToSavedBGM(BGMTrack& track, BGMCommand& command) {
        const OptText key = command.rawOf(Key::Param);
        if (!key) return;
        command.result = SoundResult::OK;
        const auto data = track.SavedKeyData.find(*key);
        const auto saved = track.SavedParamEvents.find(command.commandOwnerID);
        // Only the path is replaced and the saved values stay, so the owner's values now belong to
        // the event under the key. No entry is made for an owner that has saved no parameters.
        if (data != track.SavedKeyData.end() && saved != track.SavedParamEvents.end())
            saved->second.path = data->second;
        if (command.value == forgetsKey) track.SavedKeyData.erase(*key);
    }

    // The queue

    static void occupy(BGMTrack& track, BGMCommand& command) {
        command.result = SoundResult::OK;
        // One that is gone would never let go.
        if (command.commandOwnerID == -1 || command.owner) track.Occupy(command.commandOwnerID);
    }
    static void release(BGMTrack& track, BGMCommand& command) {
        // Has to be asked before the release, which empties m_occupiedBy. A controller that has
        // not reserved the track gets no OK from here.
        if (track.m_occupiedBy == command.commandOwnerID) command.result = SoundResult::OK;
        track.release(command.commandOwnerID);
    }
    static void returnResult(BGMTrack& track, BGMCommand& command) {
        if (command.given(Key::Param)) track.sequenceReturnResult[command.sequenceID] = command.valueOf(Key::Param);
        track.ClearSequenceIDCMD(command.sequenceID);
    }
    static void clearOwnerCMDs(BGMTrack& track, BGMCommand& command) { track.ClearOwnerIDCmds(command.commandOwnerID); }
    static void destroyTrack(BGMTrack& track, BGMCommand&) { track.toDestroy = true; }

    // Keys and conditions

    static bool choose(const BGMCommand& command, Value& value) {
        const CmdData* const data = command.given(Key::Param);
        if (!data) return false;
        // The type of what was given decides. Keys, LuaState and texts give their value, Null
        // stands for the command's own object, and other types are refused, so the callers leave
        // their key as it was.
        switch (data->valueType) {
        case Key::LocalKey:
        case Key::GlobalKey:
        case Key::LuaState:
        case Key::String:
            value = data->value;
            return true;
        case Key::Null:
            value = command._object;
            return true;
        default:
            return false;
        }
    }
    static void setLocalKeyTo(BGMTrack&, BGMCommand& command) {
        Value value;
        if (const CmdData* const key = command.given(Key::LocalKey); key && choose(command, value))
            setLocalKey(command, key->name, value);
    }
    static void setGlobalKeyTo(BGMTrack&, BGMCommand& command) {
        Value value;
        if (const CmdData* const key = command.given(Key::GlobalKey); key && choose(command, value))
            manager().SetGlobalKey(key->name, value);
    }
    static void setGlobalCondition(BGMTrack&, BGMCommand& command) {
        const CmdData* const state = command.given(Key::Value);
        // "true" as Value sets the condition and no Value clears it. With another text such as
        // "yes" parseTruth throws before the manager is called, so the condition keeps its state.
        if (const CmdData* const condition = command.given(Key::SetCon))
            manager().SetGlobalCondition(condition->name, state && parseTruth(state->name));
    }
    template <Key key> static void setProperty(BGMTrack&, BGMCommand& command) {
        const OptText name = command.literalOf(Key::PropertyName);
        // The key that the kind stands for goes first, and Param is used when that has no value.
        // If neither has one, the property is left as it is, not emptied.
        const CmdData* const data = GetAnyKeyTypeInCmd({key, Key::Param}, command);
        if (hasText(name) && data) setField(command._object, *name, data->value);
    }
    static void log(BGMTrack&, BGMCommand& command) {
        stage::log("[BGMControlMgr]Log:{0}", command.valueOf(Key::Param).toText());
    }

    // Objects

    static void invokeObject(BGMTrack&, BGMCommand& command) {
        const OptText chosen = command.rawOf(Key::Function), name = command.rawOf(Key::Param);
        const std::string operation = chosen.value_or("OnInvoked");
        if (command._object)
            invoke(command._object, operation);
        else if (const auto object = name ? findCommanded(*name) : nullptr)
            invoke(object, operation);
    }
    static void enable(const BGMCommand& command, bool on) {
        const CmdData* const data = command.given(Key::Param);
        Ref<stage::Referable> target;
        // A text is a name to search for, another value is the object itself, and no value means
        // the command's own object. A name that finds nothing does not fall back to that one.
        if (data && data->valueType == Key::String)
            target = findCommanded(*data->stringValue);
        else if (data && !data->value.none())
            target = data->value.as<Ref<stage::Referable>>();
        else
            target = command._object;
        turn(target, on);
    }
    static void enableObject(BGMTrack&, BGMCommand& command) { enable(command, true); }
    static void disableObject(BGMTrack&, BGMCommand& command) { enable(command, false); }

    static void setClosetGameObject(BGMTrack&, BGMCommand& command) {
        const CmdData *const type = command.given(Key::ClosetType), *const level = command.given(Key::ClosetPriority);
        if (!command.given(Key::SetObject) || !command.given(Key::ClosetGOTag) || !type ||
            !command.given(Key::PrefabKey))
            return;
        ClosetType chosen{};
        // A text is turned into type and priority by getClosetTypeByStr, and ClosetPriority
        // overrides the priority only when it has a text. A type that is no text is taken as a
        // number, and then the priority comes from ClosetPriority alone.
        if (type->valueType == Key::String) {
            chosen = getClosetTypeByStr(type->stringValue);
            if (level && level->stringValue) chosen.priority = stage::parse<std::int32_t>(*level->stringValue);
        } else {
            chosen.type = ClosetGameObjectType(type->value.as<std::int32_t>());
            chosen.priority = command.valueOf(Key::ClosetPriority).as<std::int32_t>();
        }
        SetReturnValue(manager().GetClosetGO(command.textOf(Key::SetObject).value_or(""),
                                             command.textOf(Key::ClosetGOTag).value_or(""), chosen,
                                             command.textOf(Key::PrefabKey).value_or("")),
                       command);
    }
    static void removeClosetGameObject(BGMTrack&, BGMCommand& command) {
        const Value which = command.valueOf(Key::SetObject);
        // A name removes whatever is entered under it. An object removes its entry only if that
        // entry is this very object, since another one may bear the same name.
        if (which.is<std::string>())
            manager().RemoveClosetGO(which.as<std::string>());
        else if (const auto object = which.as<Ref<SceneObject>>();
                 object && manager().findClosetGO(object->name) == object)
            manager().RemoveClosetGO(object->name);
    }

    // Events, tables and actors

    static void fireEvent(BGMTrack&, BGMCommand& command) {
        const OptText event = command.literalOf(Key::Event);
        if (!hasText(event)) return;
        // The event's name is argument 0. For "IsStringEqual" with Key1 and Key2 the listener thus
        // finds them at 1 and 2; a Param would take place 1 and push both back by one.
        EventArguments arguments{*event};
        if (command.given(Key::Param)) arguments.push_back(command.valueOf(Key::Param));
        for (int i = 0; i < GetNonNullParamCount(argumentKeys, command); ++i)
            arguments.push_back(command.valueOf(argumentKeys.begin()[i]));

        const auto target = command.valueOf(Key::Target).as<Ref<BGMController>>();
        // Target goes before the command's object, which counts only if it is itself a controller.
        // With neither, the event goes to the manager's own handler, where BGMEventMgr adds its
        // listener.
        const auto controller = target ? target : command._object.as<BGMController>();
        // Not read again, but needed: handler refers into the controller, so this has to live
        // until FireEvent has returned.
        const auto kept = hold(controller); // it may end by this
        auto& handler = controller ? controller->customEventHandler : manager().customEventHandler;
        SetReturnValue(handler.FireEvent(arguments), command);
    }
    // No script and no script's table is there to answer.
    static void luaFunction(BGMTrack&, BGMCommand& command) {
        // Writes an empty value over the named key, so that an older answer is not taken for a new
        // one.
        if (hasText(command.textOf(Key::Function))) SetReturnValue({}, command);
    }
    static void loadLuatable(BGMTrack&, BGMCommand& command) {
        if (!command.valueOf(Key::Param).none()) SetReturnValue({}, command);
    }

    static void loadCSV(BGMTrack&, BGMCommand& command) {
        // lookUpDataTable finds tables under global keys only, so a table meant for it needs a
        // GlobalKey and no LocalKey here.
        SetReturnValue(BGMDataTable::LoadBGMCSV(command.textOf(Key::Param).value_or("")), command);
    }
    static void lookUpDataTable(BGMTrack&, BGMCommand& command) {
        // Key1 "Boss", Key2 "Cave" and the column "Path" become "Cave", "Boss", "Path": the keys
        // are turned round first, and the column is added behind them.
        auto keys = GetAllStringValueTypeInCmd(argumentKeys, command);
        std::ranges::reverse(keys); // tables want the last one first
        const OptText name = command.textOf(Key::Param), column = command.textOf(Key::Column);
        // Checks that the first keys are given, as many as there are texts. Key1 and Key3 give two
        // texts, but Key2 is missing, so the lookup is refused instead of running with a shifted
        // key.
        const bool complete = std::all_of(argumentKeys.begin(), argumentKeys.begin() + keys.size(),
                                          [&](Key key) { return command.given(key); });
        if (keys.empty() || !complete || !name || !column) return;
        const auto table = manager().GetGlobalKey(*name).as<std::shared_ptr<BGMDataTable>>();
        if (!table) return;
        keys.push_back(*column);
        SetReturnValue(table->LookUpDataTable(keys), command);
    }

    static Ref<BGMController> actor(const BGMCommand& command) {
        const Value chosen = command.valueOf(Key::Param);
        // A Param with a value is final: if it leads to no controller, nobody is added or removed,
        // and neither the object nor the owner steps in. The owner counts only when the command
        // has no object.
        if (!chosen.none()) return GetController(chosen);
        return command._object ? GetController(command._object) : command.owner;
    }
    static void addChatActor(BGMTrack&, BGMCommand& command) {
        if (const auto& chats = manager().ChatMgr)
            if (const auto controller = actor(command)) chats->AddActor(controller);
    }
    static void removeChatActor(BGMTrack&, BGMCommand& command) {
        if (const auto& chats = manager().ChatMgr)
            if (const auto controller = actor(command)) chats->RemoveActor(controller);
    }

    // The first of the three that is a controller.
    static BGMController& stated(const BGMCommand& command) {
        // Unlike actor, this passes over what leads to no controller: a Param that is some other
        // object gives way to the command's object, and that to the owner.
        for (const Value& object : {command.valueOf(Key::Param), Value(command._object)})
            if (const auto controller = object.none() ? nullptr : GetController(object)) return *controller;
        return *command.owner;
    }
    static void addState(BGMTrack&, BGMCommand& command) {
        if (const CmdData* const state = command.given(Key::State))
            stated(command).AddState(state->stringValue.value_or(""));
    }
    static void removeState(BGMTrack&, BGMCommand& command) {
        if (const CmdData* const state = command.given(Key::State))
            stated(command).RemoveState(state->stringValue.value_or(""));
    }
    static void addStates(BGMTrack&, BGMCommand& command) {
        if (const CmdData* const state = command.given(Key::State))
            if (const auto names = state->value.as<std::shared_ptr<BGMTest>>())
                stated(command).AddStates(names->result);
    }
};

// The others do nothing.
constinit const std::pair<Kind, CommandKinds::Perform> CommandKinds::all[] = {
    {Kind::PlayBGM, playBGM},
    {Kind::PlayLastBGM, playLastBGM},
    {Kind::SaveBGM, saveBGM},
    {Kind::LoadBGM, loadBGM},
    {Kind::StopBGM, stopBGM},
    {Kind::SetBGMParam, setBGMParam},
    {Kind::SaveParam, saveParam},
    {Kind::LoadParam, loadParam},
    {Kind::Pause, pause},
    {Kind::Resume, resume},
    {Kind::StartSnapshot, startSnapshot},
    {Kind::StopSnapshot, stopSnapshot},
    {Kind::Occupy, occupy},
    {Kind::Release, release},
    {Kind::StopSavedBGM, stopSavedBGM},
    {Kind::PlayKeyDataBGM, playKeyDataBGM},
    {Kind::SaveKeyData, saveKeyData},
    {Kind::LoadKeyDataToSavedBGM, loadKeyDataToSavedBGM},
    {Kind::ReplayBGM, replayBGM},
    {Kind::StopKeyDataBGM, stopKeyDataBGM},
    {Kind::InvokeObject, invokeObject},
    {Kind::EnableObject, enableObject},
    {Kind::DisableObject, disableObject},
    {Kind::FireEvent, fireEvent},
    {Kind::SetGlobalCondition, setGlobalCondition},
    {Kind::LuaFunction, luaFunction},
    {Kind::SetLocalKeyToProperty, setProperty<Key::LocalKey>},
    {Kind::SetGlobalKeyToProperty, setProperty<Key::GlobalKey>},
    {Kind::Return, returnResult},
    {Kind::SetLocalKey, setLocalKeyTo},
    {Kind::SetGlobalKey, setGlobalKeyTo},
    {Kind::PlayOneShot, playOneShot},
    {Kind::DestroyTrack, destroyTrack},
    {Kind::ClearOwnerCMDs, clearOwnerCMDs},
    {Kind::SetTimelinePosition, setTimelinePosition},
    {Kind::GetTimelinePosition, getTimelinePosition},
    {Kind::Log, log},
    {Kind::AttachBGMToObject, attach},
    {Kind::DeattachBGMFromObject, detach},
    {Kind::SetClosetGameObject, setClosetGameObject},
    {Kind::RemoveClosetGameObject, removeClosetGameObject},
    {Kind::AddChatActor, addChatActor},
    {Kind::RemoveChatActor, removeChatActor},
    {Kind::AddState, addState},
    {Kind::RemoveState, removeState},
    {Kind::AddStates, addStates},
    {Kind::LoadCSV, loadCSV},
    {Kind::LookUpDataTable, lookUpDataTable},
    {Kind::LoadLuatable, loadLuatable},
};

void BGMTrack::HandleCommand(BGMCommand& command) {
    // This comes before the search, so AddRef and SubRef are counted for kinds that are not in the
    // table as well. A refused command leaves without touching its result.
    if (!CommandKinds::wanted(command)) return;
    const auto found =
        std::ranges::find(CommandKinds::all, command.command, &std::pair<Kind, CommandKinds::Perform>::first);
    if (found != std::end(CommandKinds::all)) found->second(*this, command);
}

} // namespace audio
