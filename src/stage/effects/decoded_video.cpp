/*
 * Plays a video from what a worker has decoded a little ahead, with all that the two share in one
 * DecodedVideo under its mutex. The player's advance says where its step leads, throws away what
 * has been passed and wakes the worker; takePicture and addSound then take what is there. The
 * worker sleeps in waitForWork until hasWork finds too little ahead, a seek, or that the video is
 * unwanted. Times run on from round to round here, so the player's side adds or takes off
 * roundStart. A wind starts everything anew at one time.
 */
#include "stage/effects/decoded_video.h"
#include "stage/core/background.h"
#include "stage/graphics/texture.h"
#include "stage/scene/of_app.h"
#include <algorithm>
#include <cmath>
#include <utility>

namespace stage {
namespace {

using Sound = DecodedVideo::Sound;

constexpr std::size_t fewestAhead = 3, mostAhead = 6; // pictures
constexpr std::size_t bytesAhead = 8 << 20;           // that many if they are small, or a step passes them
// Seconds of sound, and of pictures that come seldom. No more: while the worker waits for a server it decodes nothing.
constexpr double secondsAhead = 1;
constexpr double mostLate = 0.5;   // pictures may be so far behind a step, while time and sound go on
constexpr double leastSound = 0.2; // ahead: with less, it is decoded before pictures

// How many pictures to have ahead, whatever their times.
std::size_t enough(const std::deque<DecodedVideo::Picture>& pictures) {
    if (pictures.empty()) return fewestAhead;
    // The last picture may have been shown and emptied; the 1 then prevents a division by zero,
    // and the answer is mostAhead. Pictures of 921,600 bytes would give 9, cut to 6; those of 8 MB
    // give 1, raised to 3.
    const std::size_t each = std::max<std::size_t>(pictures.back().pixels.size(), 1);
    return std::clamp(bytesAhead / each, fewestAhead, mostAhead);
}

} // namespace

void Sound::endAt(double time) {
    // In whole pairs, so left and right never change places: from a start of 2 to a time of 2.5
    // there are 24,000 pairs. A time before the start empties it, and nothing goes beyond ten
    // seconds.
    samples.resize(std::size_t(std::clamp(round((time - start) * rate), 0., most / 2.)) * 2);
}
void Sound::drop(double before) {
    const auto pairs =
        std::min<std::int64_t>(toInt<std::int64_t>((before - start) * rate), std::int64_t(samples.size() / 2));
    if (pairs <= 0) return;
    samples.erase(samples.begin(), samples.begin() + pairs * 2);
    // The start moves by just the pairs that went, so end() stays where it was. As next counts
    // from the first pair, it has to shrink as well, and falls below 0 if that place itself was
    // dropped.
    start += double(pairs) / rate;
    next -= double(pairs);
}

double DecodedVideo::soundEnd() const {
    double end = 0;
    for (const Sound& sound : sounds) end = std::max(end, sound.end());
    return end;
}
double DecodedVideo::seenUntil() const {
    // With the last picture at 3 and sound up to 20, this gives 12: what has not come by then is
    // no longer waited for. Without this, a single picture would hold up the whole piece.
    return hasPictures ? std::max(pictures.empty() ? 0 : pictures.back().time, soundEnd() - latest) : forever;
}
double DecodedVideo::heardUntil() const {
    const double read = std::max(picturesRead, soundEnd());
    double until = forever;
    // The track that is furthest behind decides, but none counts as further behind than latest.
    // Without any tracks it is forever, so that silent videos never wait for sound.
    for (const Sound& sound : sounds) until = std::min(until, std::max(sound.end(), read - latest));
    return until;
}

bool DecodedVideo::hasWork() const {
    // These two come first, as they must wake the worker even when it is closed or has read
    // everything. The mutex has to be held here.
    if (unwanted || seek) return true;
    return !over && !closed && (needsPictures() || heardUntil() <= wanted + secondsAhead);
}
bool DecodedVideo::needsPictures() const {
    // With enough pictures, only one and a half times the last step is kept ahead: a step from 2
    // to 2.1 asks for pictures up to 2.25. With mostAhead of them, more are read only if they
    // don't pass the step's end.
    const double nextStep = pictures.size() < mostAhead ? (wanted - reached) * 1.5 : 0; // it may be longer
    return seenUntil() <= wanted + (pictures.size() < enough(pictures) ? secondsAhead : nextStep);
}
// Before the picture has arrived no time passes, so sound can't run out yet.
bool DecodedVideo::needsSoundFirst() const { return arrived && heardUntil() < wanted + leastSound; }

void DecodedVideo::wind(double time) {
    // Needs the mutex. The times given here are those of a first round, as roundStart goes back to
    // 0.
    seek = reached = wanted = time;
    pictures.clear();
    for (Sound& sound : sounds) sound = {time, {}};
    picturesRead = end = heard = roundStart = 0;
    roundEnds.clear();
    over = closed = arrived = false;
    changed.notify_all();
}
void DecodedVideo::close() {
    // Pictures already shown stay as empty entries. They tell takePicture that the player has its
    // picture, so it need not wind back for one.
    std::erase_if(pictures, [](const Picture& picture) { return !picture.pixels.empty(); });
    for (Sound& sound : sounds) sound.samples.clear();
    over = false;
    closed = true;
}
bool DecodedVideo::waitForWork() {
    std::unique_lock lock(mutex);
    changed.wait(lock, [this] { return hasWork(); });
    return !unwanted;
}

namespace {

// The player's side.
class DecodedSource : public VideoSource {
public:
    DecodedSource(const std::string& location, const std::string& folder) {
        // The worker holds its own share of the video, which therefore outlives this source if it
        // is still decoding.
        runOnWorker([video = m_video, location, folder, patience = ofApp<VideoSettings>().patience] {
            decode(*video, location, folder, patience);
        });
    }
    ~DecodedSource() override { giveUp(*m_video); }

    std::string error() override {
        const std::lock_guard lock(m_video->mutex);
        return m_video->error;
    }
    std::optional<VideoFacts> facts() override {
        const std::lock_guard lock(m_video->mutex);
        return m_video->facts;
    }

    Progress advance(double from, double to, bool loops) override {
        const std::lock_guard lock(m_video->mutex);
        DecodedVideo& video = *m_video;
        loops = loops && video.facts && video.facts->canSeek;
        if (loops && !video.loops) video.over = false; // it reads on
        video.loops = loops;
        // Must come before roundStart is added, since wind takes the round's own time. When
        // looping ends, what was decoded past the round's end is of no use, so it is read again
        // from here.
        if ((video.closed && to > from) || (!loops && !video.roundEnds.empty())) video.wind(from);
        const bool begins = !video.arrived;
        if (begins) to = from; // no time passes until the first picture is there
        from += video.roundStart;
        to += video.roundStart;
        video.reached = from;
        video.wanted = to;
        // The first picture is the one to show, so one always stays: of 1.00, 1.04 and 1.08, a
        // step to 1.05 drops only the first.
        auto& pictures = video.pictures;
        while (pictures.size() > 1 && pictures[1].time <= to) pictures.pop_front();
        for (Sound& sound : video.sounds) sound.drop(from - Sound::kept);
        video.changed.notify_all();
        if (!video.facts) return Progress::waiting;
        // Only a picture beyond the step, or the end of the video, proves that no better one is
        // still to come.
        if (video.over || video.seenUntil() > to) video.arrived = true;
        if (begins) return Progress::waiting;
        if (video.over) return to < video.end ? Progress::there : Progress::over;
        // For a step from 4 to 4.02, pictures must reach past 3.5 but sound past 4.03.
        const bool there = video.seenUntil() > from - mostLate && video.heardUntil() > to + Sound::margin;
        return there ? Progress::there : Progress::waiting;
    }

    double passEnd(double time) override {
        const std::lock_guard lock(m_video->mutex);
        double& start = m_video->roundStart;
        auto& ends = m_video->roundEnds;
        if (ends.empty() || start + time < ends.front()) return 0;
        // Gives the length of the round that is left: with a start of 10 and an end at 20, a time
        // of 10.2 gives 10. Only one round ends in each call.
        const double former = std::exchange(start, ends.front());
        ends.pop_front();
        return start - former;
    }

    bool takePicture(Texture& texture) override {
        DecodedVideo::Picture picture;
        {
            const std::lock_guard lock(m_video->mutex);
            auto& pictures = m_video->pictures;
            // Closed before its picture was shown: it is decoded again, and a later call takes it.
            if (m_video->closed && m_video->hasPictures && pictures.empty())
                m_video->wind(m_video->wanted - m_video->roundStart);
            if (pictures.empty() || pictures[0].pixels.empty() || !m_video->arrived) return false;
            // The entry keeps its time without its pixels, so seenUntil still counts it and it
            // isn't shown twice. The texture is filled after the lock is gone, so the worker
            // needn't wait for that.
            picture = std::exchange(pictures[0], {pictures[0].time, 0, 0, {}});
        }
        if (texture.width() != picture.width || texture.height() != picture.height)
            texture.reset({.width = picture.width, .height = picture.height});
        texture.setBytes(picture.pixels);
        texture.apply(Texture::LowerLevels::leave);
        return true;
    }

    void seek(double time) override {
        const std::lock_guard lock(m_video->mutex);
        m_video->wind(time);
    }

    void fit(int width, int height) override {
        const std::lock_guard lock(m_video->mutex);
        m_video->width = width;
        m_video->height = height;
    }

    void listen(int track, double from, double closeBy) override {
        const std::lock_guard lock(m_video->mutex);
        if (track < 0 || track >= int(m_video->sounds.size())) return;
        Sound& sound = m_video->sounds[track];
        const double first = round((from + m_video->roundStart - sound.start) * Sound::rate);
        // Small differences are left alone, as each jump could be heard. A closeBy of 0.05 allows
        // 2,400 pairs.
        if (std::abs(first - sound.next) > closeBy * Sound::rate) sound.next = first;
    }

    Vector2 addSound(int track, float speed, float volume, std::span<float> stereo) override {
        const std::lock_guard lock(m_video->mutex);
        if (track < 0 || track >= int(m_video->sounds.size())) return {};
        Sound& sound = m_video->sounds[track];
        Vector2 last;
        const auto next = [&] {
            const auto pair = toInt<std::int64_t>(std::floor(sound.next + 0.5));
            const bool isThere = pair >= 0 && pair < std::int64_t(sound.samples.size() / 2);
            if (!isThere && !m_video->over) return last *= 0.95f; // in a long frame it runs dry, but must not click
            return last = isThere ? volume * Vector2{sound.samples[pair * 2], sound.samples[pair * 2 + 1]} : Vector2();
        };
        for (std::size_t i = 0; i + 1 < stereo.size(); i += 2, sound.next += speed) {
            const Vector2 sample = next();
            stereo[i] += sample.x;
            stereo[i + 1] += sample.y;
        }
        // Counts only sound that was there, not the fading that fills a gap.
        const double there = std::min(sound.next, double(sound.samples.size() / 2));
        m_video->heard = std::max(m_video->heard, sound.start + there / Sound::rate);
        // The pair that would follow, without moving on to it.
        return next();
    }
    double heard() override {
        const std::lock_guard lock(m_video->mutex);
        return m_video->heard - m_video->roundStart;
    }

private:
    const std::shared_ptr<DecodedVideo> m_video = std::make_shared<DecodedVideo>();
};

} // namespace

std::unique_ptr<VideoSource> decodeVideo(const std::string& location, const std::string& folder) {
    return std::make_unique<DecodedSource>(location, folder);
}

} // namespace stage
