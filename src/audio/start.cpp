#include "audio/start.h"
#include "audio/audio_manager.h"
#include "audio/callbacks.h"
#include "audio/controller/bgm_control_mgr.h"
#include "audio/controller/bgm_prefab_container.h"
#include "audio/emitters/lite_emitter.h"
#include "audio/fmod_interface.h"
#include "audio/vorko_fmod_audio_manager.h"

namespace audio {
namespace {

// What the music controller makes closest-objects from. Games name them by their keys.
stage::AssetPointer makePrefabs() {
    const auto brook = stage::newTemplate("brook");
    const auto water = brook->add<LiteEmitter>();
    water->Event = "event:/SFX/Nature/Brook";
    water->PlayEvent = stage::EmitterGameEvent::ObjectEnable;
    water->StopEvent = stage::EmitterGameEvent::ObjectDisable;

    const auto prefabs = std::make_shared<BGMPrefabContainer>();
    prefabs->KeyPrefabPreloadList = {{"brook", stage::makeAsset<stage::Template>(brook)}};
    prefabs->KeyAutoList = {{"brook", true}};
    return prefabs;
}

// Makers name a sound by its path or, if it is the app's own, without the folder; or an event that their sources hear.
void playNamed(const std::string& name) {
    if (name.empty()) return;
    for (const std::string& path : {name, "event:/SFX/UI/" + name})
        if (FmodInterface::Exist(path)) return FmodInterface::PlayOneShot(path);
    if (const auto manager = BGMControlMgr::Instance()) manager->customEventHandler.FireEvent({name});
}

} // namespace

void startAudio(stage::App&) {
    AudioManager::playSoundEvent().add(playNamed);
    stage::addAsset(typeid(BGMPrefabContainer), "Prefab_Preload", makePrefabs);
    serveRenderApi();
    serveHostApi();
    foundation::SingletonCreator::declare<VorkoFModAudioManager>();
}

} // namespace audio
