#include "audio/start.h"
#include "audio/callbacks.h"
#include "audio/vorko_fmod_audio_manager.h"

namespace audio {

void startAudio(stage::App&) {
    serveRenderApi();
    serveHostApi();
    foundation::SingletonCreator::declare<VorkoFModAudioManager>();
}

} // namespace audio
