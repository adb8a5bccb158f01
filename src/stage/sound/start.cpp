#include "stage/sound/start.h"
#include "stage/effects/video_player.h"
#include "stage/scene/app.h"
#include "stage/sound/collider_pointer.h"
#include "stage/sound/scene_sound.h"

namespace stage {
namespace {

// Adds what is heard of all videos, and answers the sample that comes next.
Vector2 addVideos(const App& app, std::span<float> stereo) {
    if (app.paused() || !app.focused()) return {}; // the phone may be in somebody's pocket
    SoundBus all;
    float volume = 1;
    if (soundSystem().bus("bus:/", all) == SoundResult::OK) all.volume(volume);
    if (!std::isfinite(volume)) return {};
    Vector2 next;
    for (const Ref<VideoPlayer>& video : VideoPlayer::all()) next += video->addSound(stereo, volume);
    return next;
}

} // namespace

void startSound(App& app) {
    soundSystem().mixer.beside.add([&app, next = Vector2(), click = Vector2()](std::span<float> stereo) mutable {
        const Vector2 awaited = Vector2{stereo[0], stereo[1]} + next; // if all of them play on
        next = addVideos(app, stereo);
        click += awaited - Vector2{stereo[0], stereo[1]};
        fadeAway(click, stereo);
    });
    app.at(Moment::sound, [] {
        colliderPointer().step();
        sceneSound().step(platform().clock.unscaledDelta);
    });
}

} // namespace stage
