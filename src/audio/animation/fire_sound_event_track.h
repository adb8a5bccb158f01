// A timeline track whose clips fire custom events, each once when the time comes into it.
#pragma once
#include "stage/effects/timeline.h"

namespace audio {

class FireSoundEventClip : public stage::ClipAsset {
public:
    std::string EventName, Param;

    std::shared_ptr<stage::ClipBehaviour> makeBehaviour(const stage::Ref<stage::SceneObject>& owner) override;

private:
    friend class FireSoundEventTrack;
    double ClipStart = 0, ClipEnd = 0; // seconds; the track knows
};

class FireSoundEventTrack : public stage::TimelineTrack {
public:
    std::shared_ptr<stage::TrackMixer> makeMixer(const stage::Ref<stage::SceneObject>& owner) override;
};

} // namespace audio
