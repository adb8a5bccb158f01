/*
 * Fires the chosen event as the typewriter shows letters, but not for letters that follow too
 * closely.
 */
#include "audio/tfmod_anim_sound_writer.h"
#include "audio/controller/bgm_control_mgr.h"
#include "settings/runtime_value.h"

namespace audio {

void TFMODAnimSoundWriter::onStart() {
    if (const auto player = object()->component<stage::TypewriterPlayer>())
        player->characterVisible.add({this, &TFMODAnimSoundWriter::OnCharacter});
}

void TFMODAnimSoundWriter::OnCharacter(char32_t) {
    const double now = stage::platform().clock.time;
    // Letters at 1.00, 1.05 and 1.10 seconds sound at the first and third. The starting value of
    // -1 lets a letter at time 0 through.
    if (!settings::runtimeValue().isRunning() || now - latestTimePlayed <= minSoundDelay) return;
    latestTimePlayed = now;
    if (const auto manager = BGMControlMgr::Instance()) manager->customEventHandler.FireEvent({characterAudioEvent});
}

} // namespace audio
