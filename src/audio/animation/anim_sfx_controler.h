// Turns the animation of a character into sound: each clip may have an event that plays with it, one that waits for the
// animation's own calls, or controllers that hear when it begins and ends.
#pragma once
#include "audio/controller/bgm_controller.h"
#include "audio/emitters/lite_emitter.h"
#include "stage/effects/animator.h"

namespace audio {

// Stands beside the animator, whose clips call `playSound`.
class BGMAnimEventReceiver : public stage::Script, public SoundScript {
public:
    stage::Event<> OnPlaySound;
    void playSound() { OnPlaySound(); }

    DESCRIBE(BGMAnimEventReceiver, operation(playSound))
};

ENUMERATION(AnimEventType, OnChangeSFX, OnAnimEventSFX, OnChangeBGM)
// What is looked at: the clip, the state, or whichever of the listed ones plays.
ENUMERATION(AnimSFXControlMode, UseAnimationInAnimator, UseAnimatorState, UseAnimationInAnimations)

class AnimSFXControler : public stage::Script {
public:
    struct AnimEvent {
        AnimEventType type = AnimEventType::OnChangeSFX;
        std::string eventPath{};
        bool useAnimationEvent = false; // it waits for the clip's calls
        Ref<BGMController> AnimEventBgmController{}, OnAnimEnterBgmController{}, OnAnimExitBgmController{};
        DESCRIBE(AnimEvent, type, eventPath, useAnimationEvent, AnimEventBgmController, OnAnimEnterBgmController,
                 OnAnimExitBgmController)
    };
    struct AnimSFXPair {
        std::string clipName;
        AnimEvent animEvent;
        DESCRIBE(AnimSFXPair, clipName, animEvent)
    };

    AnimSFXControlMode Mode = AnimSFXControlMode::UseAnimationInAnimator;
    int LayerIndex = 0;
    std::vector<AnimSFXPair> sfx;
    bool timelineOverrided = false; // nobody looks for a change
    Ref<stage::Animator> animator;  // else the first above it, or of the whole tree

    void playSound(); // a call of the clip
    void OnAnimPlay(const std::string& name) { OnAnimChange(name); }
    void OnAnimStop() { OnAnimChange(""); }

    void onStart() override;
    void onUpdate() override;
    void onDisable() override;

private:
    const AnimEvent* eventOf(const std::string& clip) const;
    std::string clipNow() const;
    void OnAnimChange(const std::string& clip);
    void OnAnimChangeSFX(const AnimEvent& event);
    LiteEmitter& emitterOn(const Ref<stage::SceneObject>& object);

    std::string lastClipName;
    Ref<BGMController> AnimEventController; // hears the calls of this clip
    Ref<LiteEmitter> waiting;               // or this one, below an object of the clip's name

    DESCRIBE(AnimSFXControler, Mode, LayerIndex, sfx, timelineOverrided, animator)
};

class AnimSFXController_VORKO : public AnimSFXControler {};

} // namespace audio
