/*
 * Follows which clip an animator plays and starts or ends the sound listed for it. Each update
 * compares the present clip with the last one, and only a change has an effect. Depending on the
 * entry, a change calls controllers, plays an emitter at once, or prepares a controller or emitter
 * that playSound sets off later.
 */
#include "audio/animation/anim_sfx_controler.h"

namespace audio {

using stage::SceneObject;

void AnimSFXControler::onStart() {
    if (!animator) animator = object()->componentAbove<stage::Animator>();
    if (!animator) animator = object()->root()->componentBelow<stage::Animator>();
    // The receiver is looked up only here. Without one the clip's own calls do not arrive, but
    // changes of clip are still noticed by onUpdate.
    if (const auto receiver = animator ? animator->object()->component<BGMAnimEventReceiver>() : nullptr)
        receiver->OnPlaySound.add({this, &AnimSFXControler::playSound});
}

// Of two entries for a clip the first counts. The pointer leads into sfx and holds only until that
// list is altered.
const AnimSFXControler::AnimEvent* AnimSFXControler::eventOf(const std::string& clip) const {
    const auto found = clip.empty() ? sfx.end() : std::ranges::find(sfx, clip, &AnimSFXPair::clipName);
    return found == sfx.end() ? nullptr : &found->animEvent;
}

std::string AnimSFXControler::clipNow() const {
    if (!animator) return {};
    if (Mode == AnimSFXControlMode::UseAnimationInAnimator) {
        const auto clip = animator->currentClip(LayerIndex);
        return clip ? clip->name : "";
    }
    // If several listed clips play at once, their order in sfx decides.
    for (const AnimSFXPair& pair : sfx)
        if (animator->isPlaying(pair.clipName)) return pair.clipName;
    return {};
}

void AnimSFXControler::onUpdate() {
    if (timelineOverrided) return;
    const std::string clip = clipNow();
    // An animator always shows something; what it does not name changes nothing.
    if (!clip.empty() || Mode == AnimSFXControlMode::UseAnimationInAnimations) OnAnimChange(clip);
}

void AnimSFXControler::OnAnimChange(const std::string& clip) {
    if (clip == lastClipName) return;
    const AnimEvent *const former = eventOf(lastClipName), *const event = eventOf(clip);
    AnimEventController = event && event->useAnimationEvent ? event->AnimEventBgmController : nullptr;
    // Has to be set before OnAnimChangeSFX, which names the child object after it.
    lastClipName = clip;
    // The former clip's exit comes before the new one's entry, and also when the new clip is not
    // listed.
    if (former && former->type == AnimEventType::OnChangeBGM && former->OnAnimExitBgmController)
        former->OnAnimExitBgmController->OnInvoked();
    if (!event) return;
    if (event->type == AnimEventType::OnChangeBGM && event->OnAnimEnterBgmController)
        event->OnAnimEnterBgmController->OnInvoked();
    else if (event->type == AnimEventType::OnChangeSFX)
        OnAnimChangeSFX(*event);
}

LiteEmitter& AnimSFXControler::emitterOn(const Ref<SceneObject>& object) {
    const auto present = object->component<LiteEmitter>();
    const auto emitter = present ? present : object->add<LiteEmitter>();
    // Set on an emitter that was already there too: the sound is to end when its object is
    // switched off.
    emitter->StopEvent = stage::EmitterGameEvent::ObjectDisable;
    return *emitter;
}

void AnimSFXControler::OnAnimChangeSFX(const AnimEvent& event) {
    if (!event.useAnimationEvent) {
        LiteEmitter& emitter = emitterOn(object());
        emitter.Event = event.eventPath;
        return emitter.Play();
    }
    if (waiting) {
        waiting->Stop();
        waiting->object()->setActive(false);
    }
    // A clip seen before finds its child again instead of adding another. That child may have been
    // switched off above, hence the setActive at the end.
    const auto known = object()->find(lastClipName);
    const auto child = known ? known : stage::newObject(lastClipName, object());
    waiting = &emitterOn(child);
    waiting->Event = event.eventPath;
    child->setActive(true);
}

void AnimSFXControler::playSound() {
    onUpdate(); // the call may be the first thing that is heard of a clip
    if (AnimEventController) return AnimEventController->OnInvoked();
    if (!waiting) return;
    waiting->Play();
    const auto clip = animator->currentClip(LayerIndex);
    // During a change the layer may already show another clip, whose weight would be wrong for
    // this sound.
    if (clip && clip->name == lastClipName) waiting->SetParameter("Weight", clip->weight);
}

void AnimSFXControler::onDisable() {
    const AnimEvent* const event = eventOf(lastClipName);
    if (!event) return;
    // Forgetting the clip lets it count as a change, and sound again, after the object is enabled
    // anew. The event was looked up beforehand, since an empty name finds none.
    lastClipName.clear();
    if (event->type == AnimEventType::OnChangeBGM && event->OnAnimExitBgmController)
        event->OnAnimExitBgmController->OnInvoked();
}

} // namespace audio
