/*
 * Puts sound controllers, listeners, transforms and volumes within the engine's reach as static
 * functions, which serveRenderApi hands over together through engine::serve. A call passes
 * straight on to the audio manager, with the engine's vectors, rotations and texts converted on
 * the way. No state is kept here, so what a call changes lives in the manager.
 */
#include "audio/callbacks.h"
#include "audio/vorko_fmod_audio_manager.h"
#include "bindings/convert.h"
#include "bindings/render_api/classes.h"
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "bindings/serve.h"

namespace audio {
namespace {

// The accessor itself, not its result: the manager is asked for anew at each call, so none is
// needed while statics are set up.
const auto host = VorkoFModAudioManager::Instance;

struct sMirelRenderApi {
    static void createFmodController(engine::cGameEntity objPtr, int) { host()->createFmodController(objPtr); }
    static void removeFmodController(engine::sGuid _guid) { host()->removeFmodController(_guid); }
    // The commands come as a bare pointer and get their type only here, so a caller must pass a
    // command group and nothing else.
    static void updateFmodController(engine::cGameEntity objPtr, void* fmodCommandGroup) {
        host()->updateFmodController(objPtr, engine::sAudioCommandGroup::__CreateInstance(fmodCommandGroup));
    }
    static void createFmodListener(engine::cGameEntity objPtr) { host()->createFmodListener(objPtr); }
    static void removeFmodListener(engine::sGuid _guid) { host()->removeFmodListener(_guid); }
    static void updateAudioListenerTransform(engine::cGameEntity objPtr, engine::sVector3 position,
                                             engine::sQuaternion rotation) {
        host()->updateListenerTransform(objPtr, engine::convert(position), engine::convert(rotation));
    }
    static void updateAudioControllerTransform(engine::cGameEntity objPtr, engine::sVector3 position,
                                               engine::sQuaternion rotation) {
        host()->updateControllerTransform(objPtr, engine::convert(position), engine::convert(rotation));
    }
    static void setAudioMuteMode(bool mode) { host()->setMuteMode(mode); }
    static void setAudioVolume(float volume) { host()->setAudioVolume(volume); }
    static void setAudioVcaVolume(engine::Text vcaName, float volume) {
        host()->setAudioVcaVolume(vcaName.value_or(""), volume);
    }
};

} // namespace

void serveRenderApi() { engine::serve<sMirelRenderApi>(); }

} // namespace audio
