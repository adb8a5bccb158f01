// A second front for sound, complete in itself: one piece of music, and sounds by number that are used again. Failures
// are logged, and answer -1 or 0.
#pragma once
#include "stage/core/describe.h"
#include "stage/sound/scene_sound.h"

namespace audio {

// Where the events of older games are now.
struct FmodEventReferenceItem {
    std::int64_t fmodEventReferenceId = 0;
    std::string fmodEventReferenceOldPath, fmodEventReferenceNewPath, componentName;
    DESCRIBE(FmodEventReferenceItem, fmodEventReferenceId, fmodEventReferenceOldPath, fmodEventReferenceNewPath,
             componentName)
};
struct FmodEventReferenceManager {
    std::vector<FmodEventReferenceItem> fmodEventReferenceArray;
    DESCRIBE(FmodEventReferenceManager, fmodEventReferenceArray)
};

class sFModModuleApi {
public:
    static constexpr const char* Name = "FModModule";
    static sFModModuleApi& Instance() { return stage::ofApp<sFModModuleApi>(); }

    void Init(); // the app's own banks, as loud as they are
    void LoadBank(const std::string& bankName) { stage::sceneSound().loadBank(bankName); }

    // Events are known by their path or id.
    void PlayMusic(const std::string& event);
    void StopMusic(stage::SoundStop how);
    void SwitchMusic(const std::string& event, bool restart);
    void SetMusicParameter(const std::string& name, const std::string& label);

    void PlayOneShot(const std::string& event, const stage::Vector3& place) {
        stage::sceneSound().playOnce(event, place);
    }
    // Number the sounds of each event from 1 on.
    int Play2D(const std::string& event) { return play(event, {}); }
    int Play3D(const std::string& event, const stage::Vector3& place) { return play(event, place); }
    void Stop(const std::string& event, int id, stage::SoundStop how) { find(event, id).stop(how); }
    void SetAudioListener(const std::string& event, int id, std::uint32_t mask) {
        find(event, id).setListenerMask(mask);
    }
    void SetAudioPosition(const std::string& event, int id, const stage::Vector3& place) {
        find(event, id).setPlace(place);
    }
    std::int32_t GetBankEventCostTime(const std::string& event) const; // milliseconds

    // From 0 to 1.
    float GetBgmVolume() const;
    void SetBgmVolume(float volume) { setVolume("bus:/Music", volume); }
    void SetSoundEffectVolume(float volume) { setVolume("bus:/UI", volume); }
    void SetVoiceVolume(float volume) { setVolume("bus:/VO", volume); }
    void SetMute(bool muted);
    bool IsMuted() const;

    void OnUpdate(double seconds); // lets go of what nobody has used for long
    void ClearAll();
    void OnRestart() { ClearAll(); }
    void Shutdown() { ClearAll(); }

private:
    static constexpr double ms_ReleaseTime = 120; // seconds
    struct Pooled {
        stage::SoundInstance sound;
        double idle = 0;
    };

    int play(const std::string& event, const std::optional<stage::Vector3>& place);
    stage::SoundInstance find(const std::string& event, int id) const;
    void setVolume(const char* bus, float volume);

    std::map<std::string, std::map<int, Pooled>> m_CacheEvents; // by the event's id
    std::string m_NowMusicGuid;
    int m_MusicId = -1;
    std::map<std::string, std::string> fmodEventReferenceDictionary; // old paths and new ones
};

} // namespace audio
