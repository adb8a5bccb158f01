#include "stage/sound/start.h"
#include "stage/effects/video_player.h"
#include "stage/scene/app.h"
#include "stage/sound/collider_pointer.h"
#include "stage/sound/scene_sound.h"

namespace stage {

void startSound(App& app) {
    soundSystem().mixer.beside.add([&app](std::span<float> stereo) {
        if (app.paused() || !app.focused()) return; // the phone may be in somebody's pocket
        SoundBus all;
        float volume = 1;
        if (soundSystem().bus("bus:/", all) == SoundResult::OK) all.volume(volume);
        if (!std::isfinite(volume)) return;
        for (const Ref<VideoPlayer>& video : VideoPlayer::all()) video->addSound(stereo, volume);
    });
    app.at(Moment::sound, [] {
        colliderPointer().step();
        sceneSound().step(platform().clock.unscaledDelta);
    });
}

} // namespace stage
