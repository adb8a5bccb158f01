#include "stage/effects/video_player.h"
#include "stage/graphics/command_list.h"
#include <algorithm>
#include <tuple>
#include <utility>

namespace stage {
namespace {

constexpr double uneven = 0.1; // seconds that frames may be off the sound beside them

} // namespace

VideoPlayer::VideoPlayer() { m_picture->wrap = Wrap::clamp; } // or its edges would show those on the other side

void VideoPlayer::setUrl(const std::string& url) {
    const VideoSettings& settings = ofApp<VideoSettings>();
    if (url == m_url || (!url.empty() && videoLocation(url, settings.folder).empty())) return;
    const auto start = std::pair(m_startTime, m_startFrame); // games may set it first
    stop();
    std::tie(m_startTime, m_startFrame) = start;
    m_url = url;
    m_awakes = on();
}

void VideoPlayer::turnedOn() {
    Stepped::turnedOn();
    m_awakes = true; // whoever adds it still sets it up
}

void VideoPlayer::prepare() {
    if (m_source || m_url.empty() || source != VideoOrigin::url) return;
    const VideoSettings& settings = ofApp<VideoSettings>();
    const std::string location = videoLocation(m_url, settings.folder); // a copy was given its address unasked
    if (location.empty()) return;
    m_source = settings.open(location, settings.folder);
    m_fitted = {};
    if (targetTexture && targetTexture->width() > 1) fitTarget(); // or it gets its size when the video is prepared
}

void VideoPlayer::fitTarget() {
    Int2 size;
    if (targetTexture && aspectRatio != VideoAspect::noScaling)
        size = {targetTexture->width(), targetTexture->height()};
    if (size == m_fitted) return;
    m_source->fit(size.x, size.y);
    // What is there was decoded for the old size. That shows where it stands still, and where much is missing.
    const auto grown = [&](int times) { return size.x > m_fitted.x * times || size.y > m_fitted.y * times; };
    const bool blurs = m_playing ? grown(2) : grown(1) || !size.x;
    if (blurs && m_fitted.x && canSetTime()) m_source->seek(m_time);
    m_fitted = size;
}

void VideoPlayer::play() {
    m_awakes = false;
    prepare();
    if (!m_source || m_playing) return;
    m_playing = m_tellsStart = true;
    if (m_over) rewind();
}

void VideoPlayer::pause() { m_awakes = m_playing = m_tellsStart = false; }

void VideoPlayer::stop() {
    pause();
    m_source = nullptr;
    m_picture->reset({});
    m_drawnInto = nullptr;
    m_facts.reset();
    m_time = m_formerTime = m_startTime = 0;
    m_startFrame = 0;
    m_over = false;
}

void VideoPlayer::setTime(double seconds) {
    if (!m_facts) m_startTime = seconds;
    if (!canSetTime()) return;
    m_time = m_formerTime = clamp(seconds, 0, length());
    m_over = false;
    m_source->seek(m_time);
}

void VideoPlayer::setFrame(std::int64_t frame) {
    if (!m_facts) m_startFrame = frame;
    if (m_facts && m_facts->frameRate > 0) setTime(double(frame) / m_facts->frameRate);
}

void VideoPlayer::setVolume(int track, float volume) {
    if (track >= 0 && track < mostTracks) m_tracks[track].volume = clamp(volume, 0, 1);
}
void VideoPlayer::setMuted(int track, bool muted) {
    if (track >= 0 && track < mostTracks) m_tracks[track].muted = muted;
}

Vector2 HeardVideo::add(std::span<float> stereo) const {
    Vector2 next;
    for (const Track& track : tracks) next += source->addSound(track.number, speed, track.volume, stereo);
    return next;
}

HeardVideo VideoPlayer::sound(float volume, Hearing hearing) const {
    HeardVideo heard{.source = m_source, .speed = clamp(playbackSpeed, 0, 10)};
    const bool isHeard = audioOutputMode == VideoSound::source || audioOutputMode == VideoSound::direct;
    if (!m_source || m_formerTime >= m_time || !on() || !isHeard) return heard;
    for (int i = 0; i < std::min({soundTracks(), controlledAudioTrackCount, mostTracks}); ++i) {
        if (m_tracks[i].muted) continue;
        heard.tracks.push_back({i, m_tracks[i].volume * volume});
        if (hearing == Hearing::passed)
            m_source->listen(i, m_formerTime, 0.01);
        else
            m_source->listen(i, m_time, uneven);
    }
    return heard;
}

void VideoPlayer::step(float seconds) {
    if (std::exchange(m_awakes, false) && playOnAwake) play();
    if (!m_source) return;
    if (const std::string error = m_source->error(); !error.empty()) {
        stop();
        return failed(*this, error);
    }
    if (!m_facts) {
        m_facts = m_source->facts();
        if (!m_facts) return;
        if (const auto frame = std::exchange(m_startFrame, 0); frame > 0) setFrame(frame);
        if (const double time = std::exchange(m_startTime, 0); time > 0) setTime(time);
        prepared(*this);
    }
    if (m_source) fitTarget();
    if (std::exchange(m_tellsStart, false)) started(*this);
    if (m_source) advance(m_playing ? follow(m_time + double(seconds) * clamp(playbackSpeed, 0, 10), seconds) : m_time);
    if (m_source) draw();
}

// Where the step leads that would lead to this time by itself.
double VideoPlayer::follow(double time, float seconds) {
    const double length = this->length();
    double clock = externalReferenceTime;
    if (timeReference != VideoClock::external || !std::isfinite(clock) || !canSetTime() || length <= 0) {
        // A long frame counts for less than it lasts, while the sound goes on: it must not say a piece again.
        const double heard = m_source->heard();
        return heard > time + uneven / 2 ? heard : time;
    }
    clock = isLooping ? clock - std::floor(clock / length) * length : clamp(clock, 0, length);
    const double missing = isLooping ? std::remainder(clock - time, length) : clock - time;
    // Clocks tick unevenly: a little is made up for within some frames, so that sound and pictures go on smoothly.
    constexpr double little = 0.5, aSecond = 10;
    if (std::abs(missing) < little) return std::max(time + missing * clamp(seconds * aSecond, 0, 1), m_time);
    if (m_time <= m_formerTime) return time; // it is on its way there, or has yet to begin
    setTime(clock);
    return m_time;
}

void VideoPlayer::advance(double time) {
    m_formerTime = m_time;
    const VideoSource::Progress progress =
        m_over ? VideoSource::Progress::over : m_source->advance(m_time, time, isLooping);
    if (progress == VideoSource::Progress::there) m_time = time;
    while (const double round = on() && isLooping && m_source ? m_source->passEnd(m_time) : 0) {
        m_time -= round;
        m_formerTime -= round; // below 0: this step's sound begins before the end
        loopPointReached(*this);
    }
    if (progress != VideoSource::Progress::over || !m_playing) return;
    m_over = true;
    m_time = m_time > length() ? time : length(); // sound may last longer than the file says
    if (isLooping)
        rewind();
    else
        m_playing = false;
    loopPointReached(*this);
}

void VideoPlayer::rewind() {
    if (canSetTime()) return setTime(0);
    // A stream that cannot be wound back is opened anew.
    m_source = nullptr;
    m_time = 0;
    m_over = false;
    prepare();
}

void VideoPlayer::draw() {
    if (!targetTexture) return;
    const bool isNew = m_source->takePicture(*m_picture);
    const RenderTargetDescription& target = targetTexture->description();
    if (!isNew && m_drawnInto == targetTexture && m_drawnSize == target && m_drawnAspect == aspectRatio) return;
    m_drawnInto = targetTexture;
    m_drawnSize = target;
    m_drawnAspect = aspectRatio;

    const Vector2 size{float(m_picture->width()), float(m_picture->height())};
    const Vector2 fit = Vector2{float(target.width), float(target.height)} / size;
    Vector2 scale{1, 1};
    switch (aspectRatio) {
    case VideoAspect::noScaling:
        break;
    case VideoAspect::fitVertically:
        scale = {fit.y, fit.y};
        break;
    case VideoAspect::fitHorizontally:
        scale = {fit.x, fit.x};
        break;
    case VideoAspect::fitInside:
        scale = Vector2{1, 1} * std::min(fit.x, fit.y);
        break;
    case VideoAspect::fitOutside:
        scale = Vector2{1, 1} * std::max(fit.x, fit.y);
        break;
    case VideoAspect::stretch:
        scale = fit;
        break;
    }
    const int width = toInt(round(size.x * scale.x)), height = toInt(round(size.y * scale.y));
    CommandList list;
    list.setTarget(targetTexture);
    list.clearColor(m_picture->width() > 1 ? Color::black : Color::clear); // until the first one comes
    list.blit(m_picture, targetTexture, {}, 0,
              {.x = (target.width - width) / 2, .y = (target.height - height) / 2, .width = width, .height = height});
    list.execute();
}

} // namespace stage
