// Sound by name, for scripts that want a call and no handles: a thin front of the stage's sound and of the music
// controller's tracks. Without the controller's manager, what asks for a track does nothing. Banks are loaded when the
// call returns.
#pragma once
#include "audio/controller/bgm_command.h"
#include "stage/sound/scene_sound.h"

namespace audio {

using stage::SoundEvent;
using stage::SoundInstance;

class FmodInterface {
public:
    using Track = BGMTrackIndex;
    using Path = const std::string&; // of an event, or its id

    // Banks, buses and groups: one that is missing is a not-found error.
    static void Load(Path bankName); // that is logged here
    static void LoadBank(Path bankName) { stage::sceneSound().loadBank(bankName); }
    static void UnloadBank(Path bankName) { stage::sceneSound().unloadBank(bankName); }
    static bool HasBankLoaded(Path bankName) { return stage::soundSystem().hasBank(bankName); }
    static stage::SoundBus GetBus(Path path) { return stage::sceneSound().bus(path); }
    static stage::SoundGroup GetVCA(Path path) { return stage::sceneSound().group(path); }
    static float getBusVolume(Path path);
    static float getVCAVolume(Path path);
    static void setBusVolume(Path path, float volume) { GetBus(path).setVolume(volume); }
    static void setVCAVolume(Path path, float volume) { GetVCA(path).setVolume(volume); }
    static void setMute(Path path, bool muted) { GetBus(path).setMuted(muted); }
    static SoundResult PauseBus(Path path, bool paused) { return GetBus(path).setPaused(paused); }
    static void StopABus(Path path) { GetBus(path).stopAll(stage::SoundStop::fadingOut); }
    static void MuteAllEvents(bool muted) { stage::sceneSound().muteAll(muted); }
    static void PauseAllEvents(bool paused) { stage::sceneSound().pauseAll(paused); }
    // Of all events.
    static SoundResult GetParameterByName(Path name, float& value) {
        return stage::soundSystem().parameter(name, value);
    }
    static SoundResult SetParameterByName(Path name, float value) {
        return stage::soundSystem().setParameter(name, value);
    }

    // Events
    static bool Exist(Path path);
    static std::string PathToGUID(Path path); // or a not-found error
    static bool EventExist(Path path) { return !PathToGUID(path).empty(); }
    static SoundEvent GetEventDescription(Path path) { return stage::sceneSound().event(path); }
    static SoundEvent preloadSampleData(Path path); // none for an unknown one; samples come with their bank
    static SoundInstance CreateInstance(Path path); // none for an unknown one, which is logged
    // None, too, for an unknown one. It plays until whoever asked for it lets go.
    static SoundInstance playEvent(Path path);
    // One action at a time hears of an end, and only once.
    static SoundInstance playEventCallback(Path path, std::function<void()> action);
    static void PlayOneShot(Path path, const stage::Vector3& place = {}) { stage::sceneSound().playOnce(path, place); }
    static void PlayOneShotAttached(Path path, const Ref<stage::SceneObject>& object) {
        stage::sceneSound().playOnce(path, object);
    }
    static void stopByPath(Path path); // lets go of all its sounds
    static void setEventInstanceParamByPath(Path path, Path name, float value);

    // Sounds
    static void AttachInstanceToGameObject(const SoundInstance& sound, const Ref<stage::SceneObject>& object) {
        stage::sceneSound().attach(sound, object);
    }
    static void DetachInstanceFromGameObject(const SoundInstance& sound) { stage::sceneSound().detach(sound); }
    static void Set3DAttributes(const SoundInstance& sound, const stage::Vector3& place) { sound.setPlace(place); }
    static bool IsPlaying(const SoundInstance& sound);
    static bool IsPlayingEventPath(const SoundInstance& sound, Path path);
    static bool IsOneShot(const SoundInstance& sound);
    static bool Is3D(const SoundInstance& sound);
    static void SetEventPause(const SoundInstance& sound, bool paused); // and all others with it
    static bool GetEventPauseState(const SoundInstance& sound);
    static SoundResult StopEventInstanceAllowFadeout(SoundInstance& sound);
    static void stopEventInstance(SoundInstance& sound); // whoever waits for its end hears nothing
    static void StopByInstnace(const SoundInstance& sound);
    static SoundResult GetPathFromEventDescription(const SoundInstance& sound, std::string& path);
    static SoundResult GetParameterDescriptionCount(const SoundInstance& sound, int& count);
    static SoundResult GetParameterByIndex(const SoundInstance& sound, int index, std::string& name, float& value);
    static SoundResult SetParameterByNameIfParameterExist(const SoundInstance& sound, Path name, float value);
    static void setEventInstanceParam(const SoundInstance& sound, Path name, float value) {
        sound.setParameter(name, value);
    }
    static float getParamFromInstance(const SoundInstance& sound, Path name);
    static std::int32_t getTimeLineFromInstance(const SoundInstance& sound);
    static void setTimeLineToInstance(const SoundInstance& sound, std::int32_t time) { sound.setPosition(time); }
    static SoundResult setInstCallback(const SoundInstance& sound, SoundInstance::Listener callback, Value data,
                                       std::uint32_t mask);

    // Objects
    // A listener without a component: those in the scene have the numbers from 0 on.
    static void SetListenerLocation(int number, const Ref<stage::SceneObject>& object);
    // Lets its emitter play what only its own player hears. That is never taken back, whatever the flag says.
    static void SetGameObjectLiteEmitterTo1P(const Ref<stage::SceneObject>& object, bool is1P);

    // The tracks of the music controller
    static void PlayBgm(Path path, Track track = Track::BGM);
    static void StopBgm(Track track = Track::BGM);
    static void SetBGMParam(Path name, float value, Track track = Track::BGM);
    static void setSavedBGMKeyData(Path key, Path data, Track track = Track::BGM);
    // On the track of the first command; at once in place of all that plays and waits there.
    static void TriggerCmd(const BGMCmcEntry& entry, bool immediately);
    static void TriggerSingleCmd(const std::shared_ptr<BGMCommand>& command, bool immediately);
    static void SetWeatherShelterParam(float value, bool immediately);
    static void PlaySnapshot(Path path, bool immediately, Track track = Track::Default);
    static void StopSnapshot(Path path, bool immediately, Track track = Track::Default);
    static void Log(Path text, bool immediately, Track track = Track::Default); // when its turn has come
    // Commands that are kept and may be sent again and again.
    static std::shared_ptr<BGMCommand>& WaitCmd();
    static std::shared_ptr<BGMCommand>& PlayBgmCmd();
    static std::int32_t getTimeLineFromBGM(Track track);
    static void setBGMTimeLine(std::int32_t time, Track track);
    static void setInstTimeLineToBGM(const SoundInstance& sound, Track track);
};

} // namespace audio
