#include "stage/sound/start.h"
#include "stage/effects/video_player.h"
#include "stage/scene/app.h"
#include "stage/sound/collider_pointer.h"
#include "stage/sound/scene_sound.h"

namespace stage {
namespace {

// Where the samples are mixed, beside the frames too.
class AllVideos {
public:
    void step(const App& app) {
        std::vector<HeardVideo> videos;
        SoundBus all;
        float volume = 1;
        if (soundSystem().bus("bus:/", all) == SoundResult::OK) all.volume(volume);
        const bool silent = app.paused() || !app.focused(); // the phone may be in somebody's pocket
        const auto hearing =
            soundSystem().mixer.isAsked() ? VideoPlayer::Hearing::following : VideoPlayer::Hearing::passed;
        if (!silent && std::isfinite(volume))
            for (const Ref<VideoPlayer>& video : VideoPlayer::all()) videos.push_back(video->sound(volume, hearing));
        const std::lock_guard lock(m_mutex);
        m_videos.swap(videos);
    }

    void add(std::span<float> stereo) {
        const std::lock_guard lock(m_mutex);
        const Vector2 awaited = Vector2{stereo[0], stereo[1]} + m_next; // if all of them play on
        m_next = {};
        for (const HeardVideo& video : m_videos) m_next += video.add(stereo);
        m_click += awaited - Vector2{stereo[0], stereo[1]};
        fadeAway(m_click, stereo);
    }

private:
    std::mutex m_mutex;
    std::vector<HeardVideo> m_videos;
    Vector2 m_next, m_click;
};

} // namespace

void startSound(App& app) {
    const auto videos = std::make_shared<AllVideos>();
    soundSystem().mixer.beside.add({videos, &AllVideos::add});
    app.at(Moment::sound, [&app, videos] {
        colliderPointer().step();
        videos->step(app);
        sceneSound().step(platform().clock.unscaledDelta);
    });
}

} // namespace stage
