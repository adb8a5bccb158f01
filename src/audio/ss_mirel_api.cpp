/*
 * Lets the engine load and unload sound banks and fire sound events. Banks and events with
 * arguments go to the audio manager, while events with only a name go to the music controller's
 * event handler.
 */
#include "audio/callbacks.h"
#include "audio/controller/bgm_control_mgr.h"
#include "audio/vorko_fmod_audio_manager.h"
#include "bindings/audio_voxel_gizmo/sound_event.h"
#include "bindings/host_api/classes.h"
#define ENGINE_LIST "engine_api/classes/host_api.def"
#include "bindings/serve.h"

namespace audio {
namespace {

// Called at each use, so no manager is needed during static setup.
const auto host = VorkoFModAudioManager::Instance;

struct ssMirelApi {
    static int loadBankFromFile(engine::Text bankName) { return host()->loadBankFromFile(bankName.value_or("")); }
    // The buffer is passed on as a view of pointer and size, without a copy made here, so both
    // must be right.
    static int loadBankFromMemory(engine::Text bankName, const unsigned char* bufferPointer, unsigned size) {
        return host()->loadBankFromMemory(bankName.value_or(""), {bufferPointer, size});
    }
    static void unloadBank(engine::Text bankName) { host()->unloadBank(bankName.value_or("")); }
    static void fireFmodEvent(engine::Text eventName) {
        BGMControlMgr::Instance()->customEventHandler.FireEvent({eventName});
    }
    static void fireFmodEventWithParam(engine::sAudioEventInstance ptr) {
        host()->fireEvent(ptr.senderId(), engine::argumentsOf(ptr));
    }
};

} // namespace

void serveHostApi() { engine::serve<ssMirelApi>(); }

} // namespace audio
