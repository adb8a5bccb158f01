// What elements show, and what cuts or fades it.
#include "render_host/textures/render_texture_manager.h"
#include "stage/ui/canvas_group.h"
#include "stage/ui/mask.h"
#include "stage/ui/soft_mask.h"
#include "ui/vorko/binding.h"
#include "ui/vorko/video_player_render_texture.h"

namespace ui {

BINDING(VorkoUIImageBinding, sVorkoUIImageComponent, stage::Image) {
    SET(color, to.setColor(value));
    SET(fillAmount, to.setFillAmount(value));
    SET(fillCenter, to.setFillCenter(value));
    SET(fillClockwise, to.setFillClockwise(value));
    SET(fillMethod, to.setFillMethod(value));
    SET(fillOrigin, to.setFillOrigin(value));
    SET(raycastTarget, to.setRaycastTarget(value));
    SET(imageType, to.setType(value));
    SET(sprite, to.setSprite(value));
    SET(useSpriteMesh, to.setUseSpriteMesh(value));
    SET(preserveAspect, to.setPreserveAspect(value));
    SET(pixelsPerUnitMultiplier, to.setPixelsPerUnitMultiplier(value));

    // A command and not a value: the image is looked up by its id when the command is called, so
    // it has no part in the steps above.
    From::setNativeSize = [](int id) {
        VorkoUIManager::getComponent<stage::Image>(id, [](stage::Image& image) { image.setNativeSize(); });
    };
}

BINDING(VorkoUIRawImageBinding, sVorkoUIRawImageComponent, stage::RawImage) {
    SET(uvRect, to.setUvRect(rectOf(value)));
    // At first a render texture comes before a picture; later the newest of both is shown.
    CHANGE(texture, to.setTexture(VorkoUITextureBinding::convert(value)));
    CHANGE(renderTexture, to.setTexture(VorkoUIRenderTextureBinding::getRenderTexture(value)));
    // One step decides for both values when the element is made: the render texture wins unless
    // its id is InvalidRenderTextureId. Two separate steps would leave the choice to whichever ran
    // last, so that a render texture nobody set could replace the picture.
    create.push_back([](const From& from, To& to) {
        const int target = from.__renderTexture();
        to.setTexture(target == render_host::RenderTextureManager::InvalidRenderTextureId
                          ? VorkoUITextureBinding::convert(from.__texture())
                          : VorkoUIRenderTextureBinding::getRenderTexture(target));
    });
    SET(color, to.setColor(value));
}

BINDING(VorkoUIMaskableGraphicBinding, sVorkoUIMaskableGraphicComponent, stage::Graphic) {
    // Graphic is the general type; the concrete one, such as an image, comes from a binding of its
    // own. So this binding takes the graphic that is found and only adds the values that graphics
    // have in common.
    target = Target::found;
    SET(maskable, to.setMaskable(value));
    SET(raycastTarget, to.setRaycastTarget(value));
}

BINDING(VorkoUICanvasGroupBinding, sVorkoUICanvasGroupComponent, stage::CanvasGroup) {
    SET(alpha, to.setAlpha(value));
    SET(interactable, to.setInteractable(value));
    SET(blocksRaycasts, to.setBlocksRaycasts(value));
    SET(ignoreParentGroups, to.setIgnoreParentGroups(value));
}

// One that is off when the element is made is never there.
BINDING(VorkoUIMaskBinding, sVorkoUIMaskComponent, stage::Mask) {
    condition = [](const From& from) { return from.__enabled(); };
    SET(showMaskGraphic, to.setShowGraphic(value));
    // Only later changes matter here, because the condition above lets no mask be made that starts
    // disabled. A mask that was made can be switched off and on again through this.
    CHANGE(enabled, to.setEnabled(value));
}

// Most values go straight into fields of the mask. The texture and its rectangle are converted
// first, because the script side describes them in its own types.
BINDING(VorkoUISoftMaskBinding, sVorkoUISoftMaskComponent, stage::SoftMask) {
    SET(source, to.source = value);
    SET(sprite, to.sprite = value);
    SET(spriteBorderMode, to.spriteBorderMode = value);
    SET(spritePixelsPerUnitMultiplier, to.spritePixelsPerUnitMultiplier = value);
    SET(texture, to.texture = VorkoUITextureBinding::convert(value));
    SET(textureUVRect, to.textureUvRect = rectOf(value));
    SET(raycastThreshold, to.raycastThreshold = value);
    SET(channelWeights, to.channelWeights = value);
    SET(invertMask, to.invertMask = value);
    SET(invertOutsides, to.invertOutsides = value);
    // The value stands for another element, so that element's RectTransform is looked up instead
    // of storing the value itself.
    LINK(separateMask, to.separateMask = UIUtils::getComponent<stage::RectTransform>(value));
}

namespace {
// The operation is a template argument, so each instance is an ordinary function that takes just
// an id. It needs no captured state and can be assigned directly to the command slots of the
// binding below. The player is looked up anew at each call, so no pointer to it is kept between
// calls.
template <void (stage::VideoPlayer::*operation)()> void command(int id) {
    VorkoUIManager::getComponent<stage::VideoPlayer>(id, [](stage::VideoPlayer& player) { (player.*operation)(); });
}
} // namespace

BINDING(VorkoUIVideoPlayerBinding, sVorkoUIVideoPlayerComponent, stage::VideoPlayer) {
    SET(aspectRatio, to.aspectRatio = value);
    SET(audioOutputMode, to.audioOutputMode = value);
    SET(controlledAudioTrackCount, to.controlledAudioTrackCount = value);
    SET(externalReferenceTime, to.externalReferenceTime = value);
    SET(isLooping, to.isLooping = value);
    SET(playbackSpeed, to.playbackSpeed = value);
    SET(playOnAwake, to.playOnAwake = value);
    SET(renderMode, to.renderMode = value.number);
    SET(sendFrameReadyEvents, to.sendFrameReadyEvents = value);
    SET(skipOnDrop, to.skipOnDrop = value);
    SET(source, to.source = value);
    SET(timeReference, to.timeReference = value);
    // A missing address becomes an empty string, because setUrl is given text in either case.
    SET(url, to.setUrl(value.value_or("")));
    SET(waitForFirstFrame, to.waitForFirstFrame = value);
    // Where it starts: one that is there already goes on.
    CHANGE(frame, to.setFrame(value));
    // Later changes of the time, like those of the frame, always move the player, even one that is
    // prepared. Only the step for making the element, below, holds back.
    CHANGE(time, to.setTime(value));
    create.push_back([](const From& from, To& to) {
        // A prepared player may already be in the middle of its video. Writing the starting frame
        // and time to it would make it jump back.
        if (to.isPrepared()) return;
        to.setFrame(from.__frame());
        to.setTime(from.__time());
    });
    // Over what the raw image was told.
    postCreate.push_back([](const From&, To& to) { to.object()->need<VideoPlayerRenderTexture>()->show(); });

    // Each of these assigns one instance of command, so a further operation without arguments
    // needs only one more line like these.
    From::prepare = command<&To::prepare>;
    From::play = command<&To::play>;
    From::stop = command<&To::stop>;
    From::pause = command<&To::pause>;
}

} // namespace ui
