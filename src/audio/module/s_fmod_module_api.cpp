/*
 * Plays music and sounds out of pools of reusable instances, one pool for each event id, and gives
 * callers a number in place of a handle. A pool is filled by play, find turns event and number
 * back into the sound, and OnUpdate has to be called regularly with the seconds passed, to release
 * what has been silent too long. Music is a pooled sound like the others, remembered by its event
 * id and number. Init comes first, since it loads the banks.
 */
#include "audio/module/s_fmod_module_api.h"
#include "audio/fmod_interface.h"
#include "stage/core/log.h"
#include "stage/scene/resources.h"

namespace audio {

using stage::guard;
using stage::sceneSound;
using stage::SoundInstance;

void sFModModuleApi::Init() {
    stage::log("initLoadBank==");
    // Loaded before the volumes are set, because the buses come with the master bank and the
    // strings bank lets them be found by path.
    for (const char* const bank : {"Master", "Master.strings"}) LoadBank(bank);
    SetBgmVolume(1);
    SetSoundEffectVolume(1);
    SetVoiceVolume(1);
    const auto references = stage::loadData<FmodEventReferenceManager>("ExcelToScriptableAssets/FmodEventReference");
    if (!references) return;
    // If an old path occurs twice, the later item wins.
    for (const FmodEventReferenceItem& item : references->data.fmodEventReferenceArray)
        fmodEventReferenceDictionary[item.fmodEventReferenceOldPath] = item.fmodEventReferenceNewPath;
}

// Music

void sFModModuleApi::PlayMusic(const std::string& event) {
    m_MusicId = play(event, {});
    // The id is asked for only after a successful play, because an unknown event would be an error
    // here.
    m_NowMusicGuid = m_MusicId < 0 ? "" : FmodInterface::PathToGUID(event);
}
void sFModModuleApi::StopMusic(stage::SoundStop how) { find(m_NowMusicGuid, m_MusicId).stop(how); }
void sFModModuleApi::SwitchMusic(const std::string& event, bool restart) {
    // An unknown event leaves the present music running. Ids are compared, so the same event is
    // recognised whether it was given by path or by id.
    if (!FmodInterface::Exist(event) || (!restart && FmodInterface::PathToGUID(event) == m_NowMusicGuid)) return;
    StopMusic(stage::SoundStop::fadingOut);
    PlayMusic(event);
}
void sFModModuleApi::SetMusicParameter(const std::string& name, const std::string& label) {
    if (m_NowMusicGuid.empty())
        stage::logWarning("[FModModule] SetMusicParameter : dont play music before set musicParameter.");
    else
        find(m_NowMusicGuid, m_MusicId).setParameter(name, std::string_view(label));
}

// Sounds

int sFModModuleApi::play(const std::string& event, const std::optional<stage::Vector3>& place) {
    int id = -1;
    guard("playing " + event, [&] {
        auto& pool = m_CacheEvents[FmodInterface::PathToGUID(event)];
        int next = 1; // the first number that is free, or whose sound has ended
        while (pool.contains(next) && FmodInterface::IsPlaying(pool[next].sound)) ++next;
        Pooled& pooled = pool[next];
        // A number whose sound has ended keeps its instance and starts it again. With 1 playing
        // and 2 ended, 2 is reused; with both playing, 3 gets a new instance. A number kept by a
        // caller may therefore come to mean a later sound.
        if (!pooled.sound) sceneSound().event(event).createInstance(pooled.sound);
        if (place) pooled.sound.setPlace(*place);
        pooled.sound.start();
        pooled.idle = 0;
        // Set last, so that an error in any step before it leaves the -1.
        id = next;
    });
    return id;
}

SoundInstance sFModModuleApi::find(const std::string& event, int id) const {
    if (!FmodInterface::Exist(event)) return {};
    const auto pool = m_CacheEvents.find(FmodInterface::PathToGUID(event));
    if (pool == m_CacheEvents.end()) return {};
    const auto pooled = pool->second.find(id);
    return pooled == pool->second.end() ? SoundInstance() : pooled->second.sound;
}

std::int32_t sFModModuleApi::GetBankEventCostTime(const std::string& event) const {
    std::int32_t length = 0;
    guard("the length of " + event, [&] { sceneSound().event(event).length(length); });
    return length;
}

void sFModModuleApi::OnUpdate(double seconds) {
    for (auto& [event, pool] : m_CacheEvents) {
        // Counts the seconds since the sound was last seen playing: two updates of 0.5 after its
        // end make 1.0, and playing again sets it back to 0.
        for (auto& [id, pooled] : pool)
            pooled.idle = FmodInterface::IsPlaying(pooled.sound) ? 0 : pooled.idle + seconds;
        std::erase_if(pool, [](const auto& entry) {
            const bool unused = entry.second.idle > ms_ReleaseTime;
            if (unused) entry.second.sound.release();
            return unused;
        });
    }
    // Done after the loop, since erasing a pool inside it would invalidate the iteration.
    std::erase_if(m_CacheEvents, [](const auto& event) { return event.second.empty(); });
}

void sFModModuleApi::ClearAll() {
    for (const auto& [event, pool] : m_CacheEvents)
        for (const auto& [id, pooled] : pool) {
            pooled.sound.stop(stage::SoundStop::atOnce);
            pooled.sound.release();
        }
    m_CacheEvents.clear();
    m_NowMusicGuid.clear();
    // No sound has the number 0, as play counts from 1.
    m_MusicId = 0;
}

// Loudness

float sFModModuleApi::GetBgmVolume() const {
    float volume = 0;
    guard("the music's volume", [&] { sceneSound().bus("bus:/Music").volume(volume); });
    return volume;
}
void sFModModuleApi::setVolume(const char* bus, float volume) {
    // Out of range values are brought to the nearest end: 1.5 becomes 1.
    guard("setting a volume", [&] { sceneSound().bus(bus).setVolume(stage::clamp(volume, 0, 1)); });
}
void sFModModuleApi::SetMute(bool muted) {
    guard("muting", [&] { sceneSound().muteAll(muted); });
}
bool sFModModuleApi::IsMuted() const {
    bool muted = false;
    guard("muting", [&] { sceneSound().bus("bus:/").muted(muted); });
    return muted;
}

} // namespace audio
