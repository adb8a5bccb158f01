// The words of the music controller, as games and authored data use them. Games send the numbers.
#pragma once
#include "stage/core/describe.h"

namespace audio {

// When the commands of an entry are fired.
ENUMERATION(BGMControlCommandCondition, None, ObjectStart, ObjectDestroy, TriggerEnter, TriggerExit, TriggerEnter2D,
            TriggerExit2D, CollisionEnter, CollisionExit, CollisionEnter2D, CollisionExit2D, ObjectEnable,
            ObjectDisable, MouseUpAsButton, Invoke, OnBecameInvisible, OnBecameVisible, OnInsideMaxDistance,
            OnOutsideMaxDistance, OnCustomEvent, Update)

// The tracks that all controllers share, and the controller's own.
ENUMERATION(BGMTrackIndex, Default, BGM, Environment, Weather, Voice, Other, Self)

ENUMERATION(BGMControllCommand, PlayBGM, PlayLastBGM, SaveBGM, LoadBGM, StopBGM, SetBGMParam, SaveParam, LoadParam,
            Pause, Resume, StartSnapshot, StopSnapshot, Wait, Occupy, Release, None, StopSavedBGM, PlayKeyDataBGM,
            SaveKeyData, LoadKeyDataToSavedBGM, WaitPreviousBGM, ReplayBGM, StopKeyDataBGM, InvokeObject, EnableObject,
            DisableObject, FireEvent, SetGlobalCondition, LuaFunction, SetLocalKeyToProperty, SetGlobalKeyToProperty,
            Return, SetLocalKey, SetGlobalKey, PlayOneShot, DestroyTrack, ClearOwnerCMDs, ClearOwnerCMDsImmediate,
            ClearSequenceCMDs, ClearSequenceCMDsImmediate, SetTimelinePosition, GetTimelinePosition, Log,
            AttachBGMToObject, DeattachBGMFromObject, SetClosetGameObject, RemoveClosetGameObject, AddChatActor,
            RemoveChatActor, AddState, RemoveState, AddStates, AddFunctionToEvent, RemoveFunctionToEvent, LoadCSV,
            LookUpDataTable, LoadLuatable, JumpStart, JumpEnd)

// What a command's parameters are called. Some also say of what kind a value is.
ENUMERATION(ParamValueKey, SaveKey, BGMKey, BGMDefault, BGMPath, TryUntilOK, TryCount, NoKeyStop, TrackName,
            StartFromLastStop, ClearLastStop, Condition, Param, Event, Path, Function, LocalKey, GlobalKey,
            PropertyName, Restart, FadeOut, FadeIn, SetCon, PreProcess, StartAtTimelinePosition, SyncPlay, Value,
            LuaState, String, Null, SetObject, SetPosition, GameObject, ClosetGO, State, Target, RefData, Key1, Key2,
            Key3, Key4, Key5, Column, SetPosByObject, AddRef, SubRef, CountParam, ForceExecute, FMODParamType,
            ClosetGOTag, ClosetType, ClosetPriority, PrefabKey, SetParam, SetParamList, FloatValueList, StringValueList)

// Where a closest-object stands.
ENUMERATION(ClosetGameObjectType, Closet, HighestPriority, LowestPriortiy, UsePriority, Null)

namespace SoundStatic {

// What a value begins with that is no plain text. Scripts are never there to answer.
inline constexpr std::string_view LuaStatePrefix = "ed.", LocalKeyPrefix = "local.", GlobalKeyPrefix = "global.";

// Keys that every controller has. The first argument of an event has no number behind its name, the others 1 to 5.
inline constexpr const char *BuiltinLocalKeyDistance = "local.builtinDistance",
                            *BuiltinLocalKeyControllerStates = "local.builtin_controllerStates",
                            *BuiltinLocalKeyGameObject = "local.builtin_gameObject",
                            *BuiltinLocalKeyController = "local.builtin_controller",
                            *BuiltinLocalKeyCustomEventParam = "local.CustomEventParam",
                            *CONST_SELFTRACK = "local.selfTrack";

// Keys that are always there.
inline constexpr const char *CONST_TRUE = "global.true", *CONST_FALSE = "global.false",
                            *CONST_TRACKS[] = {"global.defaultTrack", "global.bgmTrack",   "global.environmentTrack",
                                               "global.weatherTrack", "global.voiceTrack", "global.otherTrack"};

// Games may join and compare texts in each command: so long are those that commands get.
inline constexpr std::size_t longestText = 10'000;

inline constexpr float LerpRatio = 0.01f; // of emitter groups

} // namespace SoundStatic
} // namespace audio
