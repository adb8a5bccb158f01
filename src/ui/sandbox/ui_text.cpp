/*
 * Carries what the engine wants of a text over to the stage components of its object: letters,
 * outline, shadow, size fitter, mesh modifier and columns. onInit looks these components up, and
 * the update methods read the engine's component afresh and write to them. A full update runs the
 * steps one after another. A change of single properties goes through handlers(), which applies
 * some at once and marks others for onPostIncUpdate. Both paths measure last, because text, font
 * and wrapping must be set before the size is reported back to the engine.
 */
#include "ui/sandbox/ui_text.h"
#include "ui/sandbox/ui_font.h"

namespace ui {

using engine::convert;
using stage::TextSettings;

void UiText::onInit() {
    m_graphic = m_textComp = m_gameObject->component<stage::Text>();
    m_verticalTextComp = m_gameObject->component<VerticalText>();
    m_contentSizeFitterComp = m_gameObject->component<stage::SizeFitter>();
    m_meshModifier = m_gameObject->component<TextMeshModifier>();
    m_border = m_gameObject->component<stage::Outline>();
    m_shadow = m_gameObject->components<stage::Shadow>().back(); // an outline is one, too
    m_sUiTextComp = m_bindingObject._sUiTextComponent();
}

void UiText::onUpdate() {
    updateUiTransform();
    updateText();
    updateTextColor();
    updateFont();
    updateTextMode();
    updateBorderAndShadow();
    updateMeshModifier();
    updateRaycastTarget();
    updatePreferredSize();
}

// The widget's alpha scales the colour's own: 0.8 in a widget of 0.5 gives 0.4. Text, outline and
// shadow each take their colour from here, so a change of m_alpha has to set all three anew.
stage::Color UiText::faded(const engine::sColor& color) const {
    return {color.r, color.g, color.b, color.a * float(m_uiWidgetComponent.api_getAlpha())};
}

void UiText::updateText() { m_textComp->setText(UiFont::withLineBreaks(m_sUiTextComp.api_getText())); }
void UiText::updateTextColor() { m_textComp->setColor(faded(m_sUiTextComp.api_getTextColor())); }

void UiText::updateBorderAndShadow() {
    const float size = m_sUiTextComp.api_getBorderSize();
    // A size of 0 switches the outline off. The shadow stays on as long as either part of its
    // offset differs from 0.
    m_border->setEnabled(size != 0);
    m_border->setDistance({size, size});
    m_border->setColor(faded(m_sUiTextComp.api_getBorderColor()));
    const engine::sVector2 offset = m_sUiTextComp.api_getShadowOffset();
    m_shadow->setEnabled(offset.x != 0 || offset.y != 0);
    m_shadow->setDistance(convert(offset));
    m_shadow->setColor(faded(m_sUiTextComp.api_getShadowColor()));
}

void UiText::updateFont() {
    const int size = m_sUiTextComp.api_getFontSize();
    // A size of 0 or less hides the text by switching its component off; the settings are still
    // written, and a later positive size switches it on again.
    m_textComp->setEnabled(size > 0);
    m_textComp->set(&TextSettings::size, size);
    m_textComp->set(&TextSettings::font, UiFont::getByType(m_sUiTextComp._fontType()));
    m_textComp->set(&TextSettings::style, UiFont::toFontStyle(m_sUiTextComp._textFontStyle()));
}

// Columns are not wrapped as rows are. A text that fills its area has the size with which it fits; one that sizes its
// area leaves the letters as they are.
void UiText::updateTextMode() {
    using engine::eTextAdaptType;
    const bool columns = m_sUiTextComp._textDirection() == engine::eTextDirection::UpToDown;
    const eTextAdaptType adapt = m_sUiTextComp.api_getAdaptType();
    const bool fills = adapt == eTextAdaptType::AdaptTextArea;
    // Filling the area wraps and cuts whatever the other two properties say, in columns too.
    // Otherwise m_wrap counts for rows only.
    const bool wraps = fills || (m_sUiTextComp._wrap() && !columns);
    const bool cuts = fills || m_sUiTextComp.api_getTruncate();

    // Works on a copy and hands it back whole, so size, font, style and line spacing, which other
    // methods set, are kept.
    TextSettings settings = m_textComp->settings();
    settings.anchor = UiFont::getAlignment(m_sUiTextComp.api_getXAlignment(), m_sUiTextComp.api_getYAlignment());
    settings.horizontal = wraps ? stage::HorizontalWrap::wrap : stage::HorizontalWrap::overflow;
    settings.vertical = cuts ? stage::VerticalWrap::truncate : stage::VerticalWrap::overflow;
    settings.bestFit = fills;
    settings.inColumns = columns;
    m_textComp->setSettings(settings);
    m_verticalTextComp->setEnabled(columns);

    // Only SizeToContent lets the fitter set width and height. For the other ways it is switched
    // off in both directions, so the size from the engine's transform can stand.
    const auto fit = adapt == eTextAdaptType::SizeToContent ? stage::FitMode::preferred : stage::FitMode::off;
    m_contentSizeFitterComp->setHorizontal(fit);
    m_contentSizeFitterComp->setVertical(fit);
}

void UiText::updateMeshModifier() {
    using engine::eDecorationMode;
    const eDecorationMode mode = m_sUiTextComp._decorationMode();
    // The space between lines belongs to the text's settings, while the space between letters and
    // the drawn line belong to the modifier.
    m_textComp->set(&TextSettings::lineSpacing, m_sUiTextComp._lineSpacing());
    m_meshModifier->prop_characterSpace = m_sUiTextComp._letterSpacing();
    m_meshModifier->prop_drawLine = mode != eDecorationMode::None;
    m_meshModifier->prop_lineMiddle = mode == eDecorationMode::StrakeThorugh;
    m_meshModifier->prop_lineColor = convert(m_sUiTextComp._decorationColor());
    m_meshModifier->prop_lineLengthRatio = m_sUiTextComp._decorationRatio();
    m_meshModifier->prop_lineOffset = m_sUiTextComp._decorationOffset();
    m_meshModifier->prop_lineWidth = m_sUiTextComp._decorationThickness();
    // The modifier has work only with a line to draw or a letter spacing other than 0. Negative
    // spacing counts as well.
    m_meshModifier->setEnabled(m_meshModifier->prop_drawLine || m_meshModifier->prop_characterSpace != 0);
    m_textComp->setVerticesDirty();
}

stage::Vector2 UiText::getPreferredSize() const {
    return {m_textComp->preferredWidth(), m_textComp->preferredHeight()};
}

void UiText::updatePreferredSize() {
    const stage::Vector2 size = getPreferredSize();
    if (stage::approximately(size.x, m_preferredSize.x) && stage::approximately(size.y, m_preferredSize.y)) return;
    // Stored before the engine is told, so that a further call with the same size during the
    // notification returns above.
    m_preferredSize = size;
    m_sUiTextComp.notifyTextPreferredSizeChanged(size.x, size.y);
}

// Clears the marks before the handlers run. However many properties of a group change together,
// the group's update then runs once, in onPostIncUpdate.
void UiText::onPreIncUpdate() {
    m_borderAndShadowRefresh = m_textModeRefresh = m_preferredSizeRefresh = m_meshModifierRefresh = false;
}

void UiText::onPostIncUpdate() {
    if (m_borderAndShadowRefresh) updateBorderAndShadow();
    if (m_textModeRefresh) updateTextMode();
    if (m_meshModifierRefresh) updateMeshModifier();
    // Has to follow the steps above, as wrapping and line spacing alter what is measured here.
    if (m_preferredSizeRefresh) updatePreferredSize();
}

const PropertyHandlers& UiText::handlers() const {
    // Built at the first call and shared by all texts, which is why each entry is given the widget
    // it works on.
    static const auto all = UiBase::handlers().with<UiText>({
        {{"m_text"}, [](UiText& w) { w.updateText(), w.m_preferredSizeRefresh = true; }},
        {{"m_textColor"}, &UiText::updateTextColor},
        {{"m_alpha"}, [](UiText& w) { w.updateTextColor(), w.m_borderAndShadowRefresh = true; }},
        {{"m_borderColor", "m_borderSize", "m_shadowColor", "m_shadowOffset"}, &UiText::m_borderAndShadowRefresh},
        {{"m_fontType", "m_fontSize", "m_textFontStyle"},
         [](UiText& w) { w.updateFont(), w.m_preferredSizeRefresh = true; }},
        {{"m_xAlignment", "m_yAlignment", "m_truncate", "m_textDirection"}, &UiText::m_textModeRefresh},
        // Until now it may have had the size of its text.
        {{"m_adaptType"}, [](UiText& w) { w.updateUiTransform(), w.m_textModeRefresh = true; }},
        {{"m_wrap"}, [](UiText& w) { w.m_textModeRefresh = w.m_preferredSizeRefresh = true; }},
        {{"m_letterSpacing", "m_lineSpacing", "m_decorationMode", "m_decorationOffset"},
         &UiText::m_meshModifierRefresh},
        {{"m_decorationColor", "m_decorationRatio", "m_decorationThickness"}, &UiText::m_meshModifierRefresh},
        {{"m_preferredSize", "m_version"}, [](UiText&) {}},
    });
    return all;
}

} // namespace ui
