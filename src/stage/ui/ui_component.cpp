/*
 * Ties a component to the rectangle of its object: it enters itself among the users when added and
 * takes itself out when leaving. Turning on or off marks both the canvas and the layout.
 */
#include "stage/ui/ui_component.h"
#include "stage/ui/canvas.h"
#include "stage/ui/layout.h"

namespace stage {

void UiComponent::onAdded() {
    m_rect = object()->need<RectTransform>();
    m_rect->m_users.push_back(this);
}

void UiComponent::leaving() {
    if (m_rect) std::erase(m_rect->m_users, this);
    Script::leaving();
}

void UiComponent::turnedOn() {
    Script::turnedOn();
    // There is no rectangle before onAdded has run.
    if (!m_rect) return;
    m_rect->markCanvas();
    markLayout(*m_rect);
}

void UiComponent::turnedOff() {
    Script::turnedOff();
    if (!m_rect) return;
    m_rect->markCanvas();
    markLayout(*m_rect);
}

Ref<Canvas> UiComponent::canvas() const { return Canvas::nearest(*object()); }

} // namespace stage
