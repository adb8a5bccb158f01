/*
 * Drives a stage video player by the engine's component and reports back what happens to it. The
 * player's events only leave marks in m_news; once a frame, frameUpdate collects these from the
 * shown videos and sends them to the engine in one call for each kind. In the other direction,
 * onUpdate and the property handlers copy colour, address, speed, volume and resolution to the
 * player. The picture travels through a render texture that the player fills and the raw image
 * shows.
 */
#include "ui/sandbox/ui_video.h"
#include "bindings/host_api/classes.h"
#include "render_host/textures/render_texture_manager.h"
#include "stage/scene/of_app.h"

namespace ui {
namespace {

using stage::VideoPlayer;

struct Videos {
    std::vector<stage::Ref<UiVideo>> shown; // a released one leaves with the next frame
};

// Any value other than Level2, Level3 and Level4 gives 1920 by 1080.
stage::Int2 sizeOf(engine::eVideoResolution resolution) {
    using enum engine::eVideoResolution;
    return resolution == Level2   ? stage::Int2{1280, 720}
           : resolution == Level3 ? stage::Int2{640, 480}
           : resolution == Level4 ? stage::Int2{480, 360}
                                  : stage::Int2{1920, 1080};
}

} // namespace

void UiVideo::onInit() {
    m_cppComp = m_bindingObject._sUiVideoPlayerComponent();
    m_csharpComp = m_gameObject->component<VideoPlayer>();
    m_graphic = m_rawImage = m_gameObject->component<stage::RawImage>();
    if (m_cppComp) m_csharpComp->setTime(m_cppComp._time()); // where it begins
    // From here on frameUpdate finds this video; nothing else puts it into the list.
    stage::ofApp<Videos>().shown.push_back(this);

    // The listeners keep a Ref and test it before each use, so an event that arrives when the
    // widget is gone does nothing.
    const stage::Ref<UiVideo> self = this;
    const auto hear = [self](stage::Event<VideoPlayer&>& event, bool News::* mark) {
        // Drops listeners left on the player by an earlier widget of this object. Because of this,
        // a second listener for the same event, such as the one that calls updateTexture, must be
        // added after hear.
        event.clear();
        event.add([self, mark](VideoPlayer&) {
            if (self) self->m_news.*mark = true;
        });
    };
    hear(m_csharpComp->prepared, &News::prepared);
    m_csharpComp->prepared.add([self](VideoPlayer&) {
        if (self) self->updateTexture(); // before the first picture is drawn
    });
    hear(m_csharpComp->started, &News::started);
    hear(m_csharpComp->loopPointReached, &News::loopPointReached);
    m_csharpComp->failed.clear();
    m_csharpComp->failed.add([self](VideoPlayer&, const std::string& error) {
        if (self) self->m_news.error = error;
    });
}

// The next one on this object begins anew.
void UiVideo::onDestory() {
    // onInit may not have found a player, and then there is nothing to reset.
    if (!m_csharpComp) return;
    m_csharpComp->setUrl("");
    // updateTexture makes a new texture only where it finds none, so clearing this gives the next
    // widget its own.
    m_csharpComp->targetTexture = nullptr;
    m_rawImage->setTexture({});
}

// What the engine hears

void UiVideo::frameUpdate() {
    auto& videos = stage::ofApp<Videos>().shown;
    // Must come before the loop below, which uses each video and its player without a test.
    std::erase_if(videos, [](const auto& video) { return !video || !video->m_csharpComp; });
    if (videos.empty()) return;

    // Lists that are sent together run in step: times belongs to active, errorEnds to failed,
    // lengths and frameCounts to prepared. An id has to be pushed along with its values.
    std::vector<int> active, failed, errorEnds, stopped, loopPointReached, prepared, frameCounts, started;
    std::vector<float> times, lengths;
    std::string errors; // all in one
    for (const auto& video : videos) {
        const int id = video->platformId();
        const VideoPlayer& player = *video->m_csharpComp;
        // Takes the news and leaves an empty set, so each mark is reported once. What happens
        // during the calls further down is kept for the next frame.
        const News news = std::exchange(video->m_news, {});
        // A video on an inactive object sends no time, but its other news still goes out.
        if (video->m_gameObject->activeSelf()) {
            active.push_back(id);
            times.push_back(float(player.time()));
        }
        if (!news.error.empty()) {
            failed.push_back(id);
            errors += news.error;
            // The index of the message's last character, not one past it: "abc" and "de" are sent
            // as "abcde" with the ends 2 and 4.
            errorEnds.push_back(int(errors.size()) - 1);
        }
        // Reaching the end counts as a stop too, so such an id goes into both lists.
        if (news.stopped || news.loopPointReached) stopped.push_back(id);
        if (news.loopPointReached) loopPointReached.push_back(id);
        if (news.prepared) {
            prepared.push_back(id);
            lengths.push_back(float(player.length()));
            frameCounts.push_back(int(player.frameCount()));
            video->updateVolume(); // all its tracks are known now
        }
        if (news.started) started.push_back(id);
    }

    // The engine is called only after the loop, so a video that it ends or creates in reply cannot
    // change the list while it is being walked.
    const auto api = engine::ssMirelApi::_instance();
    const auto count = [](const std::vector<int>& ids) { return int(ids.size()); };
    if (!active.empty()) api.sendVideoTimeChanged(active.data(), times.data(), count(active));
    if (!failed.empty()) api.sendVideoErrorMessage(failed.data(), errors, errorEnds.data(), count(failed));
    if (!stopped.empty()) api.sendVideoStop(stopped.data(), count(stopped));
    if (!loopPointReached.empty()) api.sendVideoLoopPointReached(loopPointReached.data(), count(loopPointReached));
    if (!prepared.empty()) api.sendVideoInfo(prepared.data(), lengths.data(), frameCounts.data(), count(prepared));
    if (!started.empty()) api.sendStartedVideoPlayers(started.data(), count(started));
}

// As the engine wants it

void UiVideo::onUpdate() {
    updateUiTransform();
    if (!m_cppComp) return;
    updateColor();
    updateRaycastTarget();
    updatePlayback();
    updateVolume();
    updateTexture();
    updateUrl(); // last: the engine hears of it, and may end the video
}

void UiVideo::updateColor() { m_rawImage->setColor(faded(m_cppComp._color())); }

void UiVideo::updateRaycastTarget() { m_rawImage->setRaycastTarget(m_cppComp._raycastTarget()); }

void UiVideo::updateUrl() {
    const std::string url = m_cppComp.api_getVideoUrl().value_or("");
    // Setting the address again would disturb a running video, so an equal one is left alone and
    // the engine is not told of it.
    if (m_csharpComp->url() == url) return;
    if (m_csharpComp->isPlaying()) {
        // Stopping by hand is noted here, and the engine hears of it with the next frameUpdate.
        m_news.stopped = true;
        m_csharpComp->stop();
    }
    m_csharpComp->setUrl(url);
    // Whether the address is legal is judged by whether the player kept it: it is read back and
    // compared.
    m_cppComp.urlLegal(m_csharpComp->url() == url);
}

void UiVideo::updatePlayback() {
    m_csharpComp->isLooping = true;
    m_csharpComp->playbackSpeed = stage::clamp(m_cppComp._playSpeed(), 0, 10);
    // The engine counts its ways to fit from 1 on.
    const int last = int(stage::VideoAspect::stretch);
    // With the shift, 1 becomes the first way. A 0 would become -1 and is raised to the first, and
    // numbers past the end become stretch.
    m_csharpComp->aspectRatio = stage::VideoAspect(stage::clamp(int(m_cppComp.api_getAspectRatio()) - 1, 0, last));
}

void UiVideo::updateVolume() {
    // Before the player knows its tracks the count may be 0; track 0 is set all the same.
    // frameUpdate calls this again once the video is prepared, to reach the rest.
    for (int track = 0; track < std::max(1, m_csharpComp->soundTracks()); ++track) {
        m_csharpComp->setVolume(track, stage::clamp(m_cppComp._volume(), 0, 100));
        m_csharpComp->setMuted(track, m_cppComp._mute());
    }
}

// Each has a texture of its own, which takes no room before there is something to show.
void UiVideo::updateTexture() {
    // A reference, so the new texture is stored in the player itself.
    auto& texture = m_csharpComp->targetTexture;
    if (!texture) {
        texture = stage::makeAsset<stage::RenderTarget>(1, 1);
        render_host::makeEmpty(texture);
        m_rawImage->setTexture(texture);
    }
    // Until then the texture stays at 1 by 1. The prepared listener calls this again, and that
    // call gives it the size of the wanted resolution.
    if (!m_csharpComp->isPrepared()) return;
    const auto [width, height] = sizeOf(m_cppComp._resolution());
    stage::guard("the picture of a video", [&] { // which else stays as it is
        texture->setDescription(
            stage::RenderTarget::affordable({.width = width, .height = height}, texture->description()));
    });
}

const PropertyHandlers& UiVideo::handlers() const {
    static const auto all = UiBase::handlers().with<UiVideo>({
        {{"m_color", "m_alpha"}, &UiVideo::updateColor},
        {{"m_videoUrl"}, &UiVideo::updateUrl},
        {{"m_volume", "m_mute"}, &UiVideo::updateVolume},
        {{"m_playSpeed", "m_aspectRatio"}, &UiVideo::updatePlayback},
        {{"m_resolution"}, &UiVideo::updateTexture},
        // The player tells of these. Whoever wants another time has the engine call updateVideoTime.
        {{"m_playOnAwake", "m_loop", "m_time", "m_playState", "m_length", "m_frameCount"}, [](UiVideo&) {}},
    });
    return all;
}

} // namespace ui
