/*
 * Fires a named sound event when a timeline reaches a clip. The track writes each clip's start and
 * end into its asset, the asset copies them into a behaviour, and the mixer steps the behaviours
 * with the director's time. Each behaviour remembers that it has fired until its end is reached.
 */
#include "audio/animation/fire_sound_event_track.h"
#include "audio/controller/bgm_control_mgr.h"
#include "stage/core/log.h"

namespace audio {
namespace {

struct FireSoundEventBehaviour : stage::ClipBehaviour {
    std::string EventName, Param;
    double ClipStart, ClipEnd;
    bool behaviourPlayed = false; // until the time has left the clip at its end

    // For a clip from 2.0 to 3.0, time 2.1 fires, 2.5 does nothing, and 2.995 clears the flag, so
    // the next loop fires again. Jumping back from 2.5 to 2.1 does not. A clip shorter than the
    // margin never fires.
    void step(double time) {
        constexpr double nearTheEnd = 0.01f;
        if (ClipEnd - time <= nearTheEnd)
            behaviourPlayed = false;
        else if (time >= ClipStart && !std::exchange(behaviourPlayed, true))
            fire();
    }
    void fire() const {
        if (EventName.empty()) return;
        // The flag is already set by now, so an event without a manager is dropped, not tried
        // again.
        if (const auto manager = BGMControlMgr::Instance()) {
            manager->customEventHandler.FireEvent({EventName, Param});
            return;
        }
        stage::logWarning("[FMOD]: BGMControlMgr.Instance is null!");
        stage::logWarning("[FMOD]: \r\nBC does not support previewing the timeline under the editor");
    }
};

class FireSoundEventMixerBehaviour : public stage::TrackMixer {
public:
    explicit FireSoundEventMixerBehaviour(const stage::Ref<stage::SceneObject>& owner)
        : m_director(owner->component<stage::TimelineDirector>()) {}

    void step(std::span<const std::shared_ptr<stage::ClipBehaviour>> behaviours) override {
        m_clips.clear();
        for (const auto& behaviour : behaviours)
            if (const auto clip = std::dynamic_pointer_cast<FireSoundEventBehaviour>(behaviour))
                m_clips.push_back(clip);
        // Clips that fall due in the same step fire by start time; equal starts keep their given
        // order.
        std::ranges::stable_sort(m_clips, {}, [](const auto& clip) { return clip->ClipStart; });
        testAll();
    }
    // One last look at the time, for a clip reached since the last step.
    void onDestroy() override { testAll(); }

private:
    void testAll() {
        if (!m_director) return;
        // A copy, because a handler of the event might lead back into step, which refills m_clips.
        const auto clips = m_clips;
        for (const auto& clip : clips) clip->step(m_director->time);
    }

    const stage::Ref<stage::TimelineDirector> m_director;
    std::vector<std::shared_ptr<FireSoundEventBehaviour>> m_clips;
};

} // namespace

std::shared_ptr<stage::ClipBehaviour> FireSoundEventClip::makeBehaviour(const stage::Ref<stage::SceneObject>&) {
    const auto behaviour = std::make_shared<FireSoundEventBehaviour>();
    behaviour->EventName = EventName;
    behaviour->Param = Param;
    behaviour->ClipStart = ClipStart;
    behaviour->ClipEnd = ClipEnd;
    return behaviour;
}

std::shared_ptr<stage::TrackMixer> FireSoundEventTrack::makeMixer(const stage::Ref<stage::SceneObject>& owner) {
    for (const stage::TimelineClip& clip : clips)
        if (const auto asset = std::dynamic_pointer_cast<FireSoundEventClip>(clip.asset)) {
            // makeBehaviour copies these values, so they must be written before the behaviours are
            // made.
            asset->ClipStart = clip.start;
            asset->ClipEnd = clip.end;
        }
    return std::make_shared<FireSoundEventMixerBehaviour>(owner);
}

} // namespace audio
