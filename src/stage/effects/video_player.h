// Shows a video in a target texture. What it plays comes from user-made games, see `videoLocation`.
#pragma once
#include "stage/core/describe.h"
#include "stage/core/event.h"
#include "stage/effects/stepped.h"
#include "stage/effects/video_source.h"
#include "stage/graphics/render_target.h"

namespace stage {

enum class VideoAspect : std::int32_t { noScaling, fitVertically, fitHorizontally, fitInside, fitOutside, stretch };
enum class VideoOrigin : std::int32_t { clip, url };
enum class VideoSound : std::int32_t { none, source, direct, apiOnly }; // the last is for scripts, and not heard
enum class VideoClock : std::int32_t { free, own, external };

struct VideoPlayerValues {
    Asset<RenderTarget> targetTexture; // may change or be destroyed at any time
    VideoAspect aspectRatio = VideoAspect::stretch;
    bool isLooping = false;
    float playbackSpeed = 1; // 0 to 10
    bool playOnAwake = true;
    VideoOrigin source = VideoOrigin::url; // there are no clips: only an address plays

    VideoSound audioOutputMode = VideoSound::direct;
    std::int32_t controlledAudioTrackCount = 1; // so many of the sound tracks are heard

    // With an external clock it shows what belongs to this time while it plays.
    VideoClock timeReference = VideoClock::free;
    double externalReferenceTime = 0;

    // Kept for those who read them back.
    std::int32_t renderMode = 2;
    bool sendFrameReadyEvents = false, skipOnDrop = true, waitForFirstFrame = true;

    DESCRIBE(VideoPlayerValues, targetTexture, aspectRatio, isLooping, playbackSpeed, playOnAwake, source, renderMode,
             audioOutputMode, timeReference, controlledAudioTrackCount, externalReferenceTime, sendFrameReadyEvents,
             skipOnDrop, waitForFirstFrame)
};

// What a video sounds like until its next step. May be heard on any thread.
struct HeardVideo {
    struct Track {
        int number;
        float volume;
    };
    std::shared_ptr<VideoSource> source{};
    std::vector<Track> tracks{};
    float speed = 1;

    // Adds what comes next, as 48 kHz stereo. Answers the sample that follows if it plays on.
    Vector2 add(std::span<float> stereo) const;
};

class VideoPlayer : public Stepped<VideoPlayer>, public VideoPlayerValues {
public:
    VideoPlayer();

    // Raised by the step.
    Event<VideoPlayer&> prepared, started;
    Event<VideoPlayer&> loopPointReached; // at every end, whether it loops or not
    Event<VideoPlayer&, const std::string&> failed;

    const std::string& url() const { return m_url; }
    // One that must not be opened is not taken: the old one stays. Another one ends what plays.
    void setUrl(const std::string& url);

    void prepare();
    void play(); // prepares first
    void pause();
    void stop(); // forgets what was prepared
    bool isPrepared() const { return m_facts.has_value(); }
    bool isPlaying() const { return m_playing && isPrepared(); }

    // Nothing before it is prepared.
    double length() const { return m_facts ? m_facts->length : 0; }
    std::int64_t frameCount() const { return m_facts ? m_facts->frames : 0; }
    int soundTracks() const { return m_facts ? m_facts->soundTracks : 0; }
    bool canSetTime() const { return m_facts && m_facts->canSeek; }

    // A position that is set before it is prepared is taken then.
    double time() const { return m_time; }
    void setTime(double seconds);
    void setFrame(std::int64_t frame);

    // Of a sound track, from 0 to 1; both may be set before it is prepared.
    float volume(int track) const { return m_tracks[clamp(track, 0, mostTracks - 1)].volume; }
    void setVolume(int track, float volume);
    bool muted(int track) const { return m_tracks[clamp(track, 0, mostTracks - 1)].muted; }
    void setMuted(int track, bool muted);
    // What the last step has passed; or, for who hears it beside the frames, what follows that.
    enum class Hearing { passed, following };
    HeardVideo sound(float volume = 1, Hearing hearing = Hearing::passed) const;

    void step(float seconds);

protected:
    void turnedOn() override;

private:
    static constexpr int mostTracks = 64;
    struct Track {
        float volume = 1;
        bool muted = false;
    };

    double follow(double time, float seconds);
    void advance(double time);
    void rewind();
    void fitTarget();
    void draw();

    std::string m_url;
    std::shared_ptr<VideoSource> m_source;
    std::optional<VideoFacts> m_facts;
    bool m_awakes = false; // the next step looks at `playOnAwake`
    bool m_playing = false, m_tellsStart = false, m_over = false;
    double m_time = 0, m_formerTime = 0; // after the last step, and before it
    // Where it was sent before it was prepared.
    double m_startTime = 0;
    std::int64_t m_startFrame = 0;
    Int2 m_fitted; // what the source knows of the target
    Track m_tracks[mostTracks];

    const Asset<Texture> m_picture = makeAsset<Texture>(1, 1);
    // What it was drawn into last.
    Asset<RenderTarget> m_drawnInto;
    RenderTargetDescription m_drawnSize;
    VideoAspect m_drawnAspect{};

    DESCRIBE(VideoPlayer, base(VideoPlayerValues), m_url)
};

} // namespace stage
