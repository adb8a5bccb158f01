/*
 * Passes what players type to the engine, and gives the field the text and looks that the engine
 * wants. Listeners on the toolkit's field write into Edits, a list shared by all fields of the
 * app. Once frameUpdate is called, it takes the whole list and sends it in a single call. The
 * other way, onUpdate sets everything from the component, while handlers runs or flags only what a
 * changed property needs; onPostIncUpdate does what was flagged.
 */
#include "ui/sandbox/ui_input_field.h"
#include "bindings/host_api/classes.h"
#include "stage/scene/of_app.h"
#include "stage/scene/resources.h"
#include "stage/ui/event_system.h"
#include "ui/sandbox/control_looks.h"
#include "ui/sandbox/ui_font.h"
#include "ui/sandbox/vertical_text.h"

namespace ui {
namespace {

using engine::convert;
using stage::TextSettings;

struct Edit {
    int platformId;
    std::string text;
    bool inputBegin, inputEnd;
};
struct Edits {
    std::vector<Edit> ofFrame; // one for each field, in the order in which they were begun
};

} // namespace

void UiInputField::onInit() {
    m_inputFieldComp = m_bindingObject._sUiInputFieldComponent();
    m_graphic = m_inputImage = m_gameObject->component<stage::Image>();
    m_inputField = m_gameObject->component<stage::InputField>();
    // The listeners stay on the scene object when the widget goes, so each of them tests this
    // reference before using it.
    const stage::Ref<UiInputField> self = this;
    const auto selected = m_gameObject->component<stage::EventTrigger>();
    // The object may have served an earlier widget, whose listeners would otherwise remain beside
    // the new one.
    selected->on(stage::PointerEvent::select).clear();
    selected->on(stage::PointerEvent::select).add([self](stage::PointerData&) {
        if (self) self->onInputTextChanged(true, false);
    });
    m_inputField->valueChanged.clear();
    m_inputField->setText({}); // the last game's, while nobody listens
    m_inputField->valueChanged.add([self](const std::string&) {
        if (self) self->onInputTextChanged(false, false);
    });
    m_inputField->endEdit.clear();
    m_inputField->endEdit.add([self](const std::string&) {
        if (self) self->onInputTextChanged(false, true);
    });
}

void UiInputField::onDestory() {
    stage::EventSystem::deselect(m_gameObject); // or the next field on the object would not be told when it is selected
    // An edit that has not been sent yet is dropped, so the engine hears nothing more of a field
    // that is gone.
    std::erase_if(stage::ofApp<Edits>().ofFrame, [&](const Edit& edit) { return edit.platformId == platformId(); });
}

// Edits

void UiInputField::onInputTextChanged(bool begins, bool ends) const {
    auto& edits = stage::ofApp<Edits>().ofFrame;
    // A field that changes twice before the next frameUpdate keeps its one entry and sends only
    // the latest text.
    auto edit = std::ranges::find(edits, platformId(), &Edit::platformId);
    if (edit == edits.end()) edit = edits.insert(edit, {platformId(), {}, {}, {}});
    *edit = {platformId(), m_inputField->text(), begins, ends};
}

// All texts go as one; the engine finds each by the place of its last byte.
void UiInputField::frameUpdate() {
    // Taken out before sending, so edits that the call itself sets off go into a fresh list and
    // wait for the next one.
    const auto edits = std::exchange(stage::ofApp<Edits>().ofFrame, {});
    if (edits.empty()) return;
    std::string texts;
    std::vector<int> ids, ends;
    // Plain arrays, because std::vector<bool> packs its values and has no bool* to hand over.
    const auto begun = std::make_unique<bool[]>(edits.size()), ended = std::make_unique<bool[]>(edits.size());
    for (const Edit& edit : edits) {
        // Until the push_back below, the size of ids is the index of this edit.
        begun[ids.size()] = edit.inputBegin;
        ended[ids.size()] = edit.inputEnd;
        texts += edit.text;
        ids.push_back(edit.platformId);
        // The texts "ab", "" and "cde" are joined to "abcde" with the ends 1, 1 and 4. An empty
        // text repeats the end before it, or gives -1 if it is the first.
        ends.push_back(int(texts.size()) - 1);
    }
    engine::ssMirelApi::_instance().sendInputFieldTextChanged(ids.data(), texts, ends.data(), begun.get(), ended.get(),
                                                              int(edits.size()));
}

// As the engine wants it

std::array<stage::Ref<stage::Text>, 2> UiInputField::texts() const {
    // The order matters: updateSettings writes the tips into the second one.
    return {m_inputField->textPart, m_inputField->placeholder.as<stage::Text>()};
}

void UiInputField::onUpdate() {
    updateUiTransform();
    // Without a component there is nothing to read but the transform.
    if (!m_inputFieldComp) return;
    updateFont();
    updateText();
    refreshTextMode();
    refreshColorMode();
    // After refreshColorMode, which sets the transition that this asks for.
    updateImage();
    setFillMode(*m_inputImage, m_inputFieldComp);
    updateRaycastTarget();
}

void UiInputField::updateFont() {
    const int size = m_inputFieldComp.api_getFontSize();
    // The tips share font and size with the written text; style and colour below are for the
    // written text alone.
    for (const auto& text : texts()) {
        text->set(&TextSettings::font, UiFont::getByType(m_inputFieldComp._fontType()));
        text->set(&TextSettings::size, size);
    }
    const auto& written = m_inputField->textPart; // when its tips are seen, the field decides
    written->setEnabled(size > 0);
    written->set(&TextSettings::style, UiFont::toFontStyle(m_inputFieldComp._fontStyle()));
    stage::Color color = convert(m_inputFieldComp.api_getTextColor());
    color.a *= float(m_inputFieldComp.api_getAlpha());
    written->setColor(color);
}

void UiInputField::updateSettings() {
    m_inputField->setCharacterLimit(m_inputFieldComp._limit());
    m_inputField->readOnly = m_inputFieldComp._readOnly();
    m_inputField->setInteractable(m_inputFieldComp._interactable());
    texts()[1]->setText(UiFont::withLineBreaks(m_inputFieldComp.api_getTips()));
}

void UiInputField::updateText() {
    updateSettings(); // the limit may have changed with it
    m_inputField->setText(UiFont::withLineBreaks(m_inputFieldComp.api_getText()));
}

void UiInputField::refreshTextMode() {
    const bool columns = m_inputFieldComp._textDirection() == engine::eTextDirection::UpToDown;
    const bool wraps = m_inputFieldComp._wrap();
    for (const auto& text : texts()) {
        text->object()->component<VerticalText>()->setEnabled(columns);
        // Changed as a copy and set as a whole, so that font, size and style stay as updateFont
        // left them.
        TextSettings settings = text->settings();
        settings.anchor =
            UiFont::getAlignment(m_inputFieldComp.api_getXAlignment(), m_inputFieldComp.api_getYAlignment());
        // Rows are limited by the width and columns by the height. So with wrapping, rows wrap
        // horizontally and columns are cut vertically, while the other direction overflows;
        // without wrapping both overflow.
        settings.horizontal = wraps && !columns ? stage::HorizontalWrap::wrap : stage::HorizontalWrap::overflow;
        settings.vertical = wraps && columns ? stage::VerticalWrap::truncate : stage::VerticalWrap::overflow;
        settings.inColumns = columns;
        text->setSettings(settings);
    }
    m_inputField->refreshLabel(); // by itself it does so only while it can be touched
}

void UiInputField::refreshColorMode() {
    m_inputField->selectionColor = convert(m_inputFieldComp._selectionColor());
    const stage::Transition transition = toTransition(m_inputFieldComp._transition());
    const float opacity = float(m_inputFieldComp.api_getAlpha());
    stage::Color normal = convert(m_inputFieldComp._imageColor());
    normal.a *= opacity;

    m_inputField->setTransition(transition);
    // With a sprite swap the image itself carries the engine's colour. Otherwise it is white, and
    // for a tint the colour goes into the colours of the field below.
    m_inputImage->setColor(transition == stage::Transition::spriteSwap ? normal : stage::Color{1, 1, 1, opacity});
    if (transition == stage::Transition::tint) {
        // Starts from the present colours, so that those not named here are kept.
        stage::SelectableColors colors = m_inputField->colors();
        colors.normal = normal;
        colors.highlighted = convert(m_inputFieldComp._hoverColor());
        colors.pressed = convert(m_inputFieldComp._pressedColor());
        colors.disabled = convert(m_inputFieldComp._disabledColor());
        colors.fadeSeconds = m_inputFieldComp._fadeDuration();
        m_inputField->setColors(colors);
    } else if (transition == stage::Transition::spriteSwap) {
        m_inputField->setSprites(
            {.highlighted = picture(m_inputFieldComp.api_getHoverImageId(), m_inputFieldComp.api_getHoverImageRect()),
             .pressed = picture(m_inputFieldComp.api_getPressedImageId(), m_inputFieldComp.api_getPressedImageRect()),
             .selected = {},
             .disabled =
                 picture(m_inputFieldComp.api_getDisabledImageId(), m_inputFieldComp.api_getDisabledImageRect())});
    }
}

stage::Asset<stage::Sprite> UiInputField::picture(int textureId, const engine::sVector4& rect) const {
    // The background and the pictures for hover, pressed and disabled share one pair of borders. A
    // change of the borders therefore has to renew all four, which m_colorModeRefresh does.
    const engine::sVector2 x = m_inputFieldComp._horizontalBorder(), y = m_inputFieldComp._verticalBorder();
    return getSprite({textureId, {x.x, y.x, x.y, y.y}, {rect.x, rect.y, rect.z, rect.w}});
}

void UiInputField::updateImage() {
    const auto own = picture(m_inputFieldComp.api_getImageId(), m_inputFieldComp.api_getImageRect());
    // Where the engine has no picture to give, the field shows a built-in background instead of a
    // bare rectangle.
    m_inputImage->setSprite(own ? own
                                : stage::loadAsset<stage::Sprite>("Textures/builtin_images/InputFieldBackground"));
    // The pictures of the other states may have become available too, so they are fetched again.
    // This cannot loop, as refreshColorMode does not call updateImage.
    if (m_inputField->transition() == stage::Transition::spriteSwap) refreshColorMode();
}

void UiInputField::updateRaycastTarget() {
    UiBase::updateRaycastTarget();
    // Text and tips follow the same setting as the field, or they would still catch fingers that
    // it lets through.
    for (const auto& text : texts()) text->setRaycastTarget(m_inputFieldComp._raycastTarget());
}

void UiInputField::onPostIncUpdate() {
    if (m_textModeRefresh) refreshTextMode();
    if (m_colorModeRefresh) {
        refreshColorMode();
        updateImage();
    }
    if (m_fillModeRefresh) setFillMode(*m_inputImage, m_inputFieldComp);
}

const PropertyHandlers& UiInputField::handlers() const {
    // Entries that name a method run at once, those that name a flag wait for onPostIncUpdate. A
    // change of text, limit and four colours thus sets the text directly, but renews colours and
    // pictures together at the end.
    static const auto all = UiBase::handlers().with<UiInputField>({
        {{"m_wrap", "m_textDirection", "m_xAlignment", "m_yAlignment"}, &UiInputField::m_textModeRefresh},
        {{"m_text"}, &UiInputField::updateText},
        {{"m_tips", "m_limit", "m_readOnly", "m_interactable"}, &UiInputField::updateSettings},
        {{"m_fontType", "m_fontStyle", "m_fontSize", "m_textColor"}, &UiInputField::updateFont},
        {{"m_horizontalBorder", "m_verticalBorder", "m_image", "m_imageColor"}, &UiInputField::m_colorModeRefresh},
        {{"m_transition", "m_selectionColor", "m_hoverColor", "m_pressedColor"}, &UiInputField::m_colorModeRefresh},
        {{"m_disabledColor", "m_hoverImage", "m_pressedImage", "m_disabledImage"}, &UiInputField::m_colorModeRefresh},
        {{"m_fadeDuration", "m_alpha"}, &UiInputField::m_colorModeRefresh},
        {{"m_imageType", "m_preserveAspect", "m_fillMethod", "m_fillAmount"}, &UiInputField::m_fillModeRefresh},
        {{"m_clockwise", "m_fillOriginVertical", "m_fillOriginHorizontal"}, &UiInputField::m_fillModeRefresh},
        {{"m_fillOrigin90", "m_fillOrigin180", "m_fillOrigin360", "m_fillCenter"}, &UiInputField::m_fillModeRefresh},
    });
    return all;
}

} // namespace ui
