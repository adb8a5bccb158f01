/*
 * Fills a stage::Image from the engine's image component, and keeps a SoftMask on the object while
 * the component asks for one. A full update sets everything in a row. An incremental one clears
 * three flags, lets the handlers raise them or set simple properties at once, and then does each
 * flagged job a single time in onPostIncUpdate, however many properties asked for it.
 */
#include "ui/sandbox/ui_image.h"
#include "stage/ui/soft_mask.h"
#include "ui/sandbox/control_looks.h"

namespace ui {

void UiImage::onInit() {
    m_graphic = m_img = m_gameObject->component<stage::Image>();
    m_img->setSprite({}); // until its own is loaded
    m_imageComp = m_bindingObject._sUiImageComponent();
    updateSoftMask();
}

void UiImage::onUpdate() {
    updateUiTransform();
    updateImageComp();
    updateRaycastTarget();
}

void UiImage::updateImageComp() {
    refreshImageInfo();
    setFillMode(*m_img, m_imageComp);
    updateSoftMask();
}

void UiImage::refreshImageInfo() {
    // Set even while the picture is not ready, so that a new colour or alpha shows on the former
    // one.
    m_img->setColor(faded(m_imageComp._imageColor()));
    // A picture that is still being loaded comes with `updateImage`; the former one stays until then.
    if (m_imageComp.api_getPlatformId() == -1 || m_imageComp.image_ready()) updateImage();
}

void UiImage::updateImage() {
    m_img->setColor(faded(m_imageComp._imageColor()));
    m_img->setSprite(getSprite(m_imageComp.api_getPlatformId(), m_imageComp._atlasRect()));
}

stage::Asset<stage::Sprite> UiImage::getSprite(int textureId, const engine::sVector4& rect) const {
    // The two borders are interleaved: horizontal (1, 2) and vertical (3, 4) give {1, 3, 2, 4}.
    const engine::sVector2 x = m_imageComp._horizontalBorder(), y = m_imageComp._verticalBorder();
    return UiBase::getSprite({textureId, {x.x, y.x, x.y, y.y}, {rect.x, rect.y, rect.z, rect.w}});
}

void UiImage::updateSoftMask() {
    const bool masks = m_imageComp.api_getEnableMask();
    auto mask = m_gameObject->component<stage::SoftMask>();
    if (masks) {
        // Added only if there is none, as this runs with each full update and would otherwise pile
        // up masks.
        if (!mask) mask = m_gameObject->add<stage::SoftMask>();
        mask->invertMask = mask->invertOutsides = m_imageComp.api_getInvertMask();
    } else {
        stage::destroy(mask);
    }
    // Without a mask the image is enabled; with one, only if the component wants the mask's own
    // picture shown.
    m_img->setEnabled(!masks || m_imageComp.api_getShowMaskGraphic());
}

void UiImage::onPostIncUpdate() {
    if (m_imageInfoRefresh) refreshImageInfo();
    if (m_fillOriginRefresh) m_img->setFillOrigin(m_imageComp.api_getFillOrigin());
    if (m_maskRefresh) updateSoftMask();
}

const PropertyHandlers& UiImage::handlers() const {
    using stage::Image;
    // Entries with a flag wait for onPostIncUpdate, those with a lambda act at once. The last
    // entry does nothing: no code here reads these two properties.
    static const auto all = UiBase::handlers().with<UiImage>({
        {{"m_horizontalBorder", "m_verticalBorder", "m_alpha", "m_imageColor"}, &UiImage::m_imageInfoRefresh},
        {{"m_textureRef", "m_textureResourceMode", "m_atlasTexture"}, &UiImage::m_imageInfoRefresh},
        {{"m_fillOriginVertical", "m_fillOriginHorizontal"}, &UiImage::m_fillOriginRefresh},
        {{"m_fillOrigin90", "m_fillOrigin180", "m_fillOrigin360"}, &UiImage::m_fillOriginRefresh},
        {{"m_enableMask", "m_showMaskGraphic", "m_invertMask", "m_averageColorReciprocal"}, &UiImage::m_maskRefresh},
        {{"m_imageType"}, [](UiImage& w) { w.m_img->setType(stage::ImageType(w.m_imageComp._imageType())); }},
        {{"m_preserveAspect"}, [](UiImage& w) { w.m_img->setPreserveAspect(w.m_imageComp._preserveAspect()); }},
        {{"m_fillMethod"}, [](UiImage& w) { w.m_img->setFillMethod(stage::FillMethod(w.m_imageComp._fillMethod())); }},
        {{"m_fillAmount"}, [](UiImage& w) { w.m_img->setFillAmount(w.m_imageComp._fillAmount()); }},
        {{"m_clockwise"}, [](UiImage& w) { w.m_img->setFillClockwise(w.m_imageComp._clockwise()); }},
        {{"m_fillCenter"}, [](UiImage& w) { w.m_img->setFillCenter(w.m_imageComp._fillCenter()); }},
        {{"m_imagePriSize", "m_averageColor"}, [](UiImage&) {}},
    });
    return all;
}

} // namespace ui
