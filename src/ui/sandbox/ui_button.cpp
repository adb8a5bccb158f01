/*
 * Shows the engine's button through a toolkit button, a label and a picture. The picture is either
 * the image of the button's object or, with margins, a child object. showIn switches between the
 * two and keeps m_img, m_graphic and the button's target on the same image, so the other methods
 * need not ask which one it is. The toolkit colours the picture by state, while the label's colour
 * is worked out here whenever the state changes. Work on the show area has to come before work on
 * the image, and refreshBtnImage after both.
 */
#include "ui/sandbox/ui_button.h"
#include "stage/ui/event_system.h"
#include "ui/sandbox/control_looks.h"
#include "ui/sandbox/ui_font.h"

namespace ui {

using engine::convert;
using stage::Color;
using stage::TextSettings;

// The base goes first, because m_img is handed to the button below.
void UiButton::onInit() {
    UiImage::onInit();
    m_btnComp = m_bindingObject._sUiButtonComponent();
    m_text = m_gameObject->componentBelow<stage::Text>(true);
    m_button = m_gameObject->component<stage::Button>();
    m_button->setTargetGraphic(m_img);
    // The object may have served another widget before, whose listeners would still be called.
    m_button->clicked.clear();
    // A click would leave the button selected; dropping the selection lets it return to its normal
    // look.
    m_button->clicked.add([] {
        if (const auto events = stage::EventSystem::current()) events->select({});
    });

    m_button->stateChanged.clear();
    // The button tints only its target graphic, so the label has to follow presses and hovering by
    // this call.
    m_button->stateChanged.add({this, &UiButton::refreshTextColor});
}

void UiButton::onDestory() {
    // The label may hang below the show area and would be destroyed with it.
    if (m_text) m_text->object()->setParent(m_gameObject, stage::Keep::localPlacement);
    if (m_showArea) stage::destroy(m_showArea->object());
}

void UiButton::onUpdate() {
    updateUiTransform();
    // May put another image into m_img, which updateImageComp then fills. refreshBtnImage comes
    // later still, because it copies the sprite and type from there.
    refreshShowArea();
    updateImageComp();
    m_button->setInteractable(m_btnComp._clickable());
    updateText();
    refreshBtnImage();
    updateRaycastTarget();
}

// The label

void UiButton::updateText() {
    const int size = m_btnComp.api_getTextSize();
    // A size of 0 hides the label; its other values are set all the same.
    m_text->setEnabled(size > 0);
    m_text->setText(UiFont::withLineBreaks(m_btnComp.api_getText()));
    m_text->set(&TextSettings::size, size);
    m_text->set(&TextSettings::font, UiFont::getByType(m_btnComp._fontType()));
    m_text->set(&TextSettings::style, UiFont::toFontStyle(m_btnComp._fontStyle()));
    m_text->set(&TextSettings::anchor,
                UiFont::getAlignment(m_btnComp.api_getXAlignment(), m_btnComp.api_getYAlignment()));
    refreshTextColor();
}

void UiButton::refreshTextColor() {
    // The first match wins: disabled, then pressed, then hovered. A button that is held down under
    // the pointer thus gets the pressed colour. Without colour transitions the state does not
    // matter.
    const auto wanted = [this] {
        if (m_btnComp._transition() != engine::eUITransition::kColor) return m_btnComp.api_getTextColor();
        if (!m_button->interactable()) return m_btnComp.api_getTextDisabledColor();
        if (m_button->isPressed()) return m_btnComp.api_getTextPressedColor();
        return m_button->isEntered() ? m_btnComp.api_getTextHoverColor() : m_btnComp.api_getTextColor();
    };
    Color color = convert(wanted());
    color.a *= float(m_btnComp.api_getAlpha());
    m_text->setColor(color);
}

// The picture

void UiButton::updateImage() {
    UiImage::updateImage();
    // With margins, the button's own image holds a copy of the sprite, which has to be taken
    // again.
    refreshBtnImage();
}

void UiButton::refreshBtnImage() {
    const Color normal = faded(m_btnComp._imageColor());
    const float opacity = std::min(float(m_btnComp.api_getAlpha()), 1.f);
    const stage::Transition transition = toTransition(m_btnComp._transition());
    // A button that touches do not reach shows no states, so its picture keeps the normal colour.
    const bool tints = transition == stage::Transition::tint && m_btnComp._raycastTarget();

    stage::SelectableColors colors = m_button->colors();
    // The button's tint is multiplied with the colour of the image, so the normal colour goes into
    // one of them and the other is white. In both, an alpha of 0.5 would come out as 0.25.
    colors.normal = colors.selected = tints ? normal : Color::white;
    colors.highlighted = convert(m_btnComp._hoverColor()) * opacity;
    colors.pressed = convert(m_btnComp._pressedColor()) * opacity;
    colors.disabled = convert(m_btnComp._disabledColor()) * opacity;
    colors.fadeSeconds = m_btnComp._fadeDuration();
    // Tinting is switched off altogether when it is not wanted, or the disabled colour would still
    // reach the picture.
    m_button->setTransition(transition == stage::Transition::tint && !tints ? stage::Transition::none : transition);
    m_button->setColors(colors);
    if (transition == stage::Transition::spriteSwap)
        m_button->setSprites(
            {.highlighted = getSprite(m_btnComp.api_getHoverImageId(), m_btnComp._hoverAtlasRect()),
             .pressed = getSprite(m_btnComp.api_getPressedImageId(), m_btnComp._pressedAtlasRect()),
             .selected = {},
             .disabled = getSprite(m_btnComp.api_getDisabledImageId(), m_btnComp._disabledAtlasRect())});
    // Without a picture it is there all the same, and cannot be seen.
    const bool hasPicture = m_btnComp.api_getTextureRefId() != -1;
    // With an alpha of 0 the image stays unseen under whatever tint the button multiplies it with.
    m_img->setColor(!hasPicture ? Color{0, 0, 0, 0} : tints ? Color::white : normal);
    // Without margins m_img is the button's own image, and the lines below would hide the picture
    // itself.
    if (!m_showArea) return;
    // Unseen, the button's own image takes the touches, and gives a mask its shape.
    const auto own = m_gameObject->component<stage::Image>();
    own->setColor({0, 0, 0, 0});
    own->setEnabled(true);
    own->setSprite(m_img->sprite());
    own->setType(m_img->type());
}

// With margins the picture is an object of its own.
void UiButton::refreshShowArea() {
    const bool shows = m_btnComp._enableShowArea();
    if (shows && !m_showArea) {
        m_showArea = stage::newObject("ShowArea", m_gameObject)->add<stage::Image>();
        // Puts the picture behind the other children of the button.
        m_showArea->object()->setSiblingIndex(0);
        m_showArea->rect().stretch();
        // Touches are left to the button's own image, so the margins belong to the button as well.
        m_showArea->setRaycastTarget(false);
        showIn(m_showArea);
    } else if (!shows && m_showArea) {
        // Has to come before the object is destroyed: sprite and material are read from it, and
        // the label is moved out of it.
        showIn(m_gameObject->component<stage::Image>());
        stage::destroy(m_showArea->object());
    }
    if (!m_showArea) return;
    // The upper right offsets point inwards when negative. Margins of 10 at the sides and 5 above
    // and below turn a button of 200 by 100 into a picture of 180 by 90.
    m_showArea->rect().setOffsetMin({m_btnComp._showAreaLeftMargin(), m_btnComp._showAreaBottomMargin()});
    m_showArea->rect().setOffsetMax({-m_btnComp._showAreaRightMargin(), -m_btnComp._showAreaTopMargin()});
}

void UiButton::showIn(const stage::Ref<stage::Image>& image) {
    // Sprite and material are taken from the former image, so both lines must precede the change
    // of m_img.
    image->setSprite(m_img->sprite());
    image->setMaterial(m_img->material());
    // The material methods of UiBase work on m_graphic, which therefore has to move along.
    m_graphic = m_img = image;
    m_button->setTargetGraphic(image);
    m_text->object()->setParent(image->object(), stage::Keep::localPlacement);
    m_text->object()->setSiblingIndex(0); // below what a game has put onto the button
}

// Works on the object's own image and not on m_img, which may be the show area. The label is kept
// out, or it would catch touches that are meant for the button.
void UiButton::updateRaycastTarget() {
    m_text->setRaycastTarget(false);
    m_gameObject->component<stage::Image>()->setRaycastTarget(m_btnComp._raycastTarget());
}

// Changes

void UiButton::onPreIncUpdate() {
    UiImage::onPreIncUpdate();
    // Marks from the last call would otherwise bring their work on again.
    m_btnImageRefresh = m_showAreaRefresh = false;
}

void UiButton::onPostIncUpdate() {
    if (m_showAreaRefresh) {
        refreshShowArea();
        updateImageComp(); // it may be another object now
    }
    UiImage::onPostIncUpdate();
    // Comes last, since it copies what the steps above have put into m_img.
    if (m_btnImageRefresh || m_imageInfoRefresh || m_showAreaRefresh) refreshBtnImage();
}

const PropertyHandlers& UiButton::handlers() const {
    // Entries that name a bool only mark work for onPostIncUpdate; the others act at once. The
    // image type counts as a change of the show area, because that path also fills the image again
    // and copies its type to the button's own. The raycast target refreshes the picture too, as
    // tinting depends on it.
    static const auto all = UiImage::handlers().with<UiButton>({
        {{"m_alpha"}, [](UiButton& w) { w.m_imageInfoRefresh = true, w.refreshTextColor(); }},
        {{"m_transition"}, [](UiButton& w) { w.m_btnImageRefresh = true, w.refreshTextColor(); }},
        {{"m_hoverColor", "m_pressedColor", "m_disabledColor", "m_fadeDuration"}, &UiButton::m_btnImageRefresh},
        {{"m_hoverImage", "m_hoverTextureResourceMode", "m_hoverAtlasTexture"}, &UiButton::m_btnImageRefresh},
        {{"m_pressedImage", "m_pressedTextureResourceMode", "m_pressedAtlasTexture"}, &UiButton::m_btnImageRefresh},
        {{"m_disabledImage", "m_disabledTextureResourceMode", "m_disabledAtlasTexture"}, &UiButton::m_btnImageRefresh},
        {{"m_enableShowArea", "m_showAreaLeftMargin", "m_showAreaBottomMargin"}, &UiButton::m_showAreaRefresh},
        {{"m_showAreaRightMargin", "m_showAreaTopMargin", "m_imageType"}, &UiButton::m_showAreaRefresh},
        {{"m_clickable"},
         [](UiButton& w) { w.m_button->setInteractable(w.m_btnComp._clickable()), w.refreshTextColor(); }},
        {{"m_text", "m_textSize", "m_fontType", "m_fontStyle", "m_xAlignment", "m_yAlignment"}, &UiButton::updateText},
        {{"m_textColor", "m_textHoverColor", "m_textPressedColor", "m_textDisabledColor"}, &UiButton::refreshTextColor},
        {{"m_raycastTarget"}, [](UiButton& w) { w.updateRaycastTarget(), w.refreshBtnImage(); }},
    });
    return all;
}

} // namespace ui
