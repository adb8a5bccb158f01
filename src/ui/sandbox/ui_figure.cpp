/*
 * Shows the engine's figure component as a sprite chosen by shape, tinted with the background
 * colour and edged by a BoldOutline; onUpdate sets all of it, and handlers names the one method
 * that a changed property needs.
 */
#include "ui/sandbox/ui_figure.h"
#include "stage/scene/resources.h"

namespace ui {

using engine::convert;

void UiFigure::onInit() {
    m_boldOutline = m_gameObject->component<BoldOutline>();
    m_graphic = m_canvasImage = m_gameObject->component<stage::Image>();
    m_figureComp = m_bindingObject._sUiFigureComponent();
}

void UiFigure::onUpdate() {
    updateUiTransform();
    updateShape();
    updateFill();
    updateBorder();
    updateRaycastTarget();
}

void UiFigure::updateShape() {
    const auto shape = m_figureComp.api_getShape();
    const auto path = [shape] {
        switch (shape) {
        case engine::eUiFigureShape::kCircle:
            return "Textures/Ui/Circle";
        case engine::eUiFigureShape::kEquilateralTriangle:
            return "Textures/Ui/EquilateralTriangle";
        case engine::eUiFigureShape::kRightTriangle:
            return "Textures/Ui/RightTriangle";
        default:
            return "Textures/Ui/Square";
        }
    };
    m_canvasImage->setSprite(stage::loadAsset<stage::Sprite>(path()));
    // Cast by number, so SharpType has to keep the values of eUiFigureShape.
    m_boldOutline->setSharpType(SharpType(shape));
}

void UiFigure::updateFill() { m_canvasImage->setColor(convert(m_figureComp.api_getBgColor())); }

void UiFigure::updateBorder() {
    const float size = m_figureComp.api_getBorderSize();
    m_boldOutline->setDistance({size, size});
    m_boldOutline->setColor(convert(m_figureComp.api_getBorderColor()));
    // At an alpha of 0.001 or less the outline is switched off, which is why m_alpha stands with
    // the border in handlers.
    m_boldOutline->setEnabled(m_figureComp.api_getAlpha() > 0.001f);
}

const PropertyHandlers& UiFigure::handlers() const {
    // Built at the first call and shared by all figures, so entries may not capture a single one.
    static const auto all = UiBase::handlers().with<UiFigure>({
        {{"m_shape"}, &UiFigure::updateShape},
        {{"m_bgColor"}, &UiFigure::updateFill},
        {{"m_borderSize", "m_borderColor", "m_alpha"}, &UiFigure::updateBorder},
    });
    return all;
}

} // namespace ui
