#include "audio/start.h"
#include "audio/callbacks.h"
#include "audio/controller/bgm_prefab_container.h"
#include "audio/emitters/lite_emitter.h"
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

} // namespace

void startAudio(stage::App&) {
    stage::addAsset(typeid(BGMPrefabContainer), "Prefab_Preload", makePrefabs);
    serveRenderApi();
    serveHostApi();
    foundation::SingletonCreator::declare<VorkoFModAudioManager>();
}

} // namespace audio
