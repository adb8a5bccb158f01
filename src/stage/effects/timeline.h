// Timelines: tracks of clips that a director plays. What a clip does is written where it is needed; here is only the
// order in which things are made, stepped and let go.
#pragma once
#include "stage/core/describe.h"
#include "stage/effects/stepped.h"
#include <span>

namespace stage {

// What a clip does while the timeline plays. The mixer of its track drives it.
class ClipBehaviour {
public:
    virtual ~ClipBehaviour() = default;
};

class TrackMixer {
public:
    virtual ~TrackMixer() = default;
    // Once a frame, whether the time lies in a clip or not. The behaviours come in the order of the track's clips.
    virtual void step(std::span<const std::shared_ptr<ClipBehaviour>> behaviours) = 0;
    // The last call, at the end or when the director is stopped; its time still stands.
    virtual void onDestroy() {}
};

class ClipAsset {
public:
    virtual ~ClipAsset() = default;
    virtual std::shared_ptr<ClipBehaviour> makeBehaviour(const Ref<SceneObject>& owner) = 0;
};

struct TimelineClip {
    double start = 0, end = 0; // in seconds
    std::shared_ptr<ClipAsset> asset;
};

class TimelineTrack {
public:
    std::vector<TimelineClip> clips;

    virtual ~TimelineTrack() = default;
    virtual std::shared_ptr<TrackMixer> makeMixer(const Ref<SceneObject>& owner) = 0;
};

class TimelineDirector : public Stepped<TimelineDirector> {
public:
    std::vector<std::shared_ptr<TimelineTrack>> tracks; // copies share them
    double time = 0;

    // Asks each track for its mixer, then each clip for its behaviour: mixers may still write into the clips. The next
    // step shows the time as it stands. Does nothing while playing, or while switched off.
    void play();
    // Back to time 0. Switching it off stops it too.
    void stop();
    bool isPlaying() const { return !m_playing.empty(); }
    double length() const; // the end of the last clip

    void step(float seconds);

protected:
    void turnedOff() override;

private:
    struct Playing {
        std::shared_ptr<TrackMixer> mixer;
        std::vector<std::shared_ptr<ClipBehaviour>> behaviours;
    };
    std::vector<Playing> m_playing;
    bool m_begun = false;

    DESCRIBE(TimelineDirector, tracks)
};

} // namespace stage
