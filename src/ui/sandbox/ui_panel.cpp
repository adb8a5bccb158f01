/*
 * Scrolls a panel's contents along one axis and keeps the place in step between player and engine.
 * UiPanel lays out and dresses the scroll view from the engine's component, while UiPanelImpl
 * tells the engine of drags and watches the motion that follows them; ScrollBarDragEvent hands it
 * the drags on a bar. Places reached by the player gather as percentages in PendingScrollValues,
 * and frameUpdate sends them together. As long as a panel's value waits there, a refresh does not
 * move its contents.
 */
#include "ui/sandbox/ui_panel.h"
#include "bindings/host_api/classes.h"
#include "stage/device/platform.h"
#include "stage/scene/resources.h"
#include "stage/ui/event_system.h"
#include "stage/ui/mask.h"
#include "ui/sandbox/ui_runtime.h"

namespace ui {
namespace {

using engine::convert;
using engine::eScrollBarShowType;
using stage::Axis;
using stage::Vector2;

constexpr Axis axes[] = {Axis::horizontal, Axis::vertical};

// Keyed by panel, so a later place in the same frame replaces the earlier one and the engine gets
// one value for each panel.
struct PendingScrollValues {
    std::map<int, float> percent; // by the panel's id
};

} // namespace

// The widget

void UiPanel::onInit() {
    m_panelComp = m_bindingObject._sUiPanelComponent();
    m_graphic = m_gameObject->component<stage::Image>();
    m_scrollRect = m_gameObject->component<stage::ScrollView>();
    m_panelObject = m_scrollRect->content->object()->child(0);
    // Slot 0 takes the horizontal bar and slot 1 the vertical one, matching the lookups by
    // std::size_t(axis). Both bars must exist, as showBar uses them without a test.
    for (const auto& child : m_gameObject->children())
        if (const auto bar = child->component<stage::ScrollBar>())
            m_bars[bar->direction() == stage::Direction::leftToRight ? 0 : 1] = bar;
    m_panelImpl = m_gameObject->component<UiPanelImpl>();
    m_panelImpl->setControl(this);
    m_scrollRect->content->setAnchoredPosition({});
}

// Otherwise the next frameUpdate would report a place for a panel that is gone.
void UiPanel::onDestory() { stage::ofApp<PendingScrollValues>().percent.erase(platformId()); }

void UiPanel::onUpdate() {
    updateUiTransform();
    updateRaycastTarget();
    updateMovement();
    updateCutting();
    refreshScrollBar();
    refreshScrollImg();
}

void UiPanel::updateCutting() {
    m_scrollRect->view().object()->component<stage::RectMask>()->setEnabled(m_panelComp.api_getEnableCutting());
}

void UiPanel::updateRaycastTarget() {
    // While the contents move, the panel's image takes presses even if the engine has switched
    // that off; the bars keep to the engine's setting.
    const bool target = m_panelComp._raycastTarget();
    m_graphic->setRaycastTarget(target || m_scrollRect->moves()); // a press stops it
    for (const auto& bar : m_bars)
        for (const auto& image : bar->object()->componentsBelow<stage::Image>(true)) image->setRaycastTarget(target);
}

// Scrolling

std::optional<Axis> UiPanel::axis() const {
    const auto type = m_panelComp.api_getScroll();
    if (type == engine::eScrollBarType::Horizontal) return Axis::horizontal;
    if (type == engine::eScrollBarType::Vertical) return Axis::vertical;
    // No axis means that the panel does not scroll, whatever its range.
    return {};
}

float UiPanel::hidden(Axis axis) const {
    // The length that does not fit: a range of 500 in a panel 200 high leaves 300. It is zero or
    // less when everything fits, so callers test it before they divide by it in scrolled().
    return m_panelComp.api_getScrollRange() - along(convert(m_panelComp._finalSize()), axis);
}

float UiPanel::scrolled(Axis axis) const {
    const Vector2 place = m_scrollRect->content->anchoredPosition();
    // Contents move left (negative x) or up (positive y) as they are scrolled. With 300 hidden, an
    // x of -75 gives 0.25; the clamp catches places beyond either end.
    return stage::clamp((axis == Axis::horizontal ? -place.x : place.y) / hidden(axis), 0, 1);
}

void UiPanel::updateScrollValue() {
    if (const auto axis = this->axis(); axis && hidden(*axis) > 0)
        stage::ofApp<PendingScrollValues>().percent[platformId()] = scrolled(*axis) * 100;
}

void UiPanel::frameUpdate() {
    std::vector<int> ids;
    std::vector<float> values;
    // The map is emptied before the engine is called, so a place recorded during that call is kept
    // for the next frame.
    for (const auto& [id, percent] : std::exchange(stage::ofApp<PendingScrollValues>().percent, {})) {
        ids.push_back(id);
        values.push_back(percent);
    }
    if (!ids.empty()) engine::ssMirelApi::_instance().sendUiScrollViewValue(ids.data(), values.data(), int(ids.size()));
}

void UiPanel::stopScroll() {
    m_scrollRect->stop();
    // A place that has not been sent yet is dropped along with the motion.
    stage::ofApp<PendingScrollValues>().percent.erase(platformId());
}

void UiPanel::showBar(bool shown) const {
    for (const Axis each : axes) {
        // A missing axis equals neither value, so both bars are hidden then.
        const bool shows = shown && each == axis();
        const auto& bar = m_bars[std::size_t(each)];
        if (!shows && bar->isPressed()) // the engine hears of it after what it is just changing
            foundation::SandboxBehaviourManager::Instance().RegisterDisable({m_panelImpl, &UiPanelImpl::letGo});
        m_scrollRect->setBar(each, shows ? bar : nullptr);
        bar->object()->setActive(shows);
    }
}

void UiPanel::refreshScrollBar() {
    const auto axis = this->axis();
    m_scrollRect->setEnabled(axis.has_value());
    m_panelImpl->setEnabled(axis.has_value());
    m_scrollRect->horizontal = axis == Axis::horizontal;
    m_scrollRect->vertical = axis == Axis::vertical;

    const auto inner = m_panelObject->component<stage::RectTransform>();
    stage::RectTransform& content = *m_scrollRect->content;
    // Without scrolling, both layers simply fill their parents, and the anchors set here make the
    // next scrolling refresh see a changed range.
    if (!axis) {
        showBar(false);
        content.stretch();
        inner->stretch();
        return;
    }
    const Vector2 size = convert(m_panelComp._finalSize());
    Vector2 range = size;
    // Replaces the length along the axis alone: a panel of 300 by 200 with a vertical range of 500
    // gets contents of 300 by 500.
    along(range, *axis) = m_panelComp.api_getScrollRange();
    // Must be read before the anchors and the size are set below, or it would always hold.
    // Stretched contents count as changed even if their size delta happens to match.
    const bool sameRange = content.anchorMin() == content.anchorMax() && content.sizeDelta() == range;
    for (stage::RectTransform* const rect : {&content, inner.get()}) {
        // Pinned to the top left corner, so that position zero is the unscrolled state on which
        // scrolled() and updatePlace() rely.
        rect->setAnchor({0, 1});
        rect->setPivot({0, 1});
    }
    content.setSizeDelta(range);
    inner->setAnchoredPosition({});
    inner->setSizeDelta(size);
    showBar(shows(eScrollBarShowType::AlwaysShow) ||
            (shows(eScrollBarShowType::ShowWhenScrolling) && m_scrollRect->dragging()));

    // The engine does not know yet how far the player has moved it.
    if (m_scrollRect->dragging() || stage::ofApp<PendingScrollValues>().percent.contains(platformId())) return;
    // A new range starts from its beginning, and updatePlace then goes to the place the engine
    // wants. With the same range the contents stay where they are until that comparison.
    if (!sameRange) content.setAnchoredPosition({});
    updatePlace();
}

// Where the player has scrolled it, it stays, unless the engine wants another place.
void UiPanel::updatePlace() {
    const auto axis = this->axis();
    if (!axis || m_scrollRect->dragging() || hidden(*axis) <= 0) return;
    // The engine gives percent: 25 with 300 hidden becomes 0.25 and a way of 75, so x is -75 or y
    // is 75.
    const float part = stage::clamp(m_panelComp.api_getScrollScale() / 100, 0, 1);
    if (stage::approximately(scrolled(*axis), part)) return;
    const float way = part * hidden(*axis);
    m_scrollRect->content->setAnchoredPosition(*axis == Axis::horizontal ? Vector2{-way, 0} : Vector2{0, way});
    // The engine has just chosen this place, so an older one from the player must not be sent back
    // to it.
    stage::ofApp<PendingScrollValues>().percent.erase(platformId());
}

void UiPanel::refreshScrollImg() {
    const auto axis = this->axis();
    if (!axis) return;
    const auto& bar = m_bars[std::size_t(*axis)];
    const auto transition = toTransition(m_panelComp.api_getBarTransition());
    const bool hasPictures = transition == stage::Transition::spriteSwap;
    const auto picture = [](int textureId, const engine::sVector4& rect) {
        return getSprite({textureId, {}, {rect.x, rect.y, rect.z, rect.w}});
    };
    const auto dress = [&](const stage::Ref<stage::Image>& image, const engine::sColor& color, int textureId,
                           const engine::sVector4& rect) {
        // The engine's pictures count in sprite swap mode alone; with other transitions, or when a
        // picture is missing, the built-in background is coloured instead.
        const auto own = hasPictures ? picture(textureId, rect) : nullptr;
        image->setSprite(own ? own : stage::loadAsset<stage::Sprite>("Textures/builtin_images/Background"));
        image->setColor(convert(color));
    };
    dress(bar->object()->component<stage::Image>(), m_panelComp.api_getBarBackgroundColor(),
          m_panelComp.api_getBarBackgroundImageId(), m_panelComp.api_getBarBackgroundImageRect());
    dress(bar->targetGraphic().as<stage::Image>(), m_panelComp.api_getBarColor(), m_panelComp.api_getBarImageId(),
          m_panelComp.api_getBarImageRect());

    bar->setTransition(transition);
    if (hasPictures)
        bar->setSprites(
            {.highlighted = picture(m_panelComp.api_getBarHoverImageId(), m_panelComp.api_getBarHoverImageRect()),
             .pressed = picture(m_panelComp.api_getBarPressedImageId(), m_panelComp.api_getBarPressedImageRect()),
             .selected = {},
             .disabled = picture(m_panelComp.api_getBarDisabledImageId(), m_panelComp.api_getBarDisabledImageRect())});
    if (transition == stage::Transition::tint) {
        stage::SelectableColors colors = bar->colors();
        // Selected looks like normal, so a bar that is still selected after a press does not stand
        // out.
        colors.normal = colors.selected = convert(m_panelComp.api_getBarColor());
        colors.highlighted = convert(m_panelComp.api_getBarHoverColor());
        colors.pressed = convert(m_panelComp.api_getBarPressedColor());
        colors.disabled = convert(m_panelComp.api_getBarDisabledColor());
        bar->setColors(colors);
    }
    // The width is measured across the scrolling direction: for a horizontal bar it is the height.
    bar->rect().setSize(*axis == Axis::horizontal ? Axis::vertical : Axis::horizontal,
                        m_panelComp.api_getScrollBarWidth());
}

void UiPanel::onPostIncUpdate() {
    // Handlers for the look and the range merely set m_refresh, so many changes in one round lead
    // to one full update.
    if (m_refresh) onUpdate();
}

const PropertyHandlers& UiPanel::handlers() const {
    static const auto all = UiBase::handlers().with<UiPanel>({
        {{"m_scroll", "m_scrollRange", "m_showScrollBar", "m_enableScroll"}, &UiPanel::m_refresh},
        {{"m_scrollScale"}, &UiPanel::updatePlace},
        {{"m_verticalShowType", "m_horizontalShowType", "m_finalSize", "m_transition"}, &UiPanel::m_refresh},
        {{"m_barBackgroundImage", "m_barBackgroundColor", "m_barImage", "m_barColor"}, &UiPanel::m_refresh},
        {{"m_barHoverImage", "m_barHoverColor", "m_barPressedImage", "m_barPressedColor"}, &UiPanel::m_refresh},
        {{"m_barDisabledImage", "m_barDisabledColor", "m_scrollBarWidth"}, &UiPanel::m_refresh},
        {{"m_movementType"}, &UiPanel::updateMovement},
        {{"m_enableCutting"}, &UiPanel::updateCutting},
        {{"m_verticalInMiddle", "m_horizonInMiddle", "m_firstSetScroll"}, [](UiPanel&) {}},
        {{"m_scrollBarValue", "m_scrollBarInMiddle", "m_scrollViewContentSize"}, [](UiPanel&) {}},
    });
    return all;
}

// Drags

void UiPanelImpl::setControl(const stage::Ref<UiPanel>& control) {
    m_control = control;
    m_isDragging = false; // that was another game's
}

// Asked again after calls to the engine, because the widget or its component may be gone when they
// return.
bool UiPanelImpl::canTell() const { return m_control && m_control->m_panelComp; }

void UiPanelImpl::onBeginDrag(stage::PointerData& data) {
    if (!canTell()) return;
    m_isDragging = true;
    if (m_control->shows(eScrollBarShowType::ShowWhenScrolling)) m_control->showBar(true);
    m_preDragTime = stage::platform().clock.unscaledTime;
    // Kept for letGo, which has no pointer event to take the place from.
    m_finger = data.position;
    m_dragged = {};
    m_control->m_panelComp.notifyOnScrollBegin(data.position.x, data.position.y);
}

void UiPanelImpl::onDrag(stage::PointerData& data) {
    // setControl cleared the flag during a drag, so the new widget gets a begin first; this step
    // is not told as a movement.
    if (!m_isDragging) return onBeginDrag(data); // it serves another game meanwhile
    if (!canTell()) return;
    const Vector2 way = data.delta;
    m_finger = data.position;
    m_dragged += way;
    const double now = stage::platform().clock.unscaledTime, seconds = now - std::exchange(m_preDragTime, now);
    // The squared length over the time, not the usual speed: a step of (3, 4) in 0.5 seconds gives
    // 25 / 0.5 = 50. Two steps at the same time give 0 instead of a division by zero.
    const float speed = seconds > 0 ? float(dot(way, way) / seconds) : 0; // as games know it
    m_control->m_panelComp.notifyOnScroll(data.position.x, data.position.y, m_dragged.x, m_dragged.y, way.x, way.y,
                                          speed);
    // Otherwise the engine hears of the position when the player lets go.
    if (canTell() && m_control->shows(eScrollBarShowType::Hide)) m_control->updateScrollValue();
}

void UiPanelImpl::onEndDrag(stage::PointerData& data) {
    // The flag is cleared first, so if letGo and the pointer's own release both arrive, the engine
    // hears of one end.
    if (!std::exchange(m_isDragging, false) || !canTell()) return;
    if (m_control->shows(eScrollBarShowType::ShowWhenScrolling)) m_control->showBar(false);
    // Its last step was told as such: since then the finger has not moved.
    m_control->m_panelComp.notifyOnScrollEnd(data.position.x, data.position.y, m_dragged.x, m_dragged.y, 0, 0, 0);
    tellPlace();
}

void UiPanelImpl::letGo() {
    stage::PointerData data;
    // Ends a drag that is cut short, when the bar is hidden or this component is disabled, at the
    // last known place of the finger. Without a drag, onEndDrag returns at once.
    data.position = m_finger;
    onEndDrag(data);
}

void UiPanelImpl::tellPlace() const {
    if (canTell()) m_control->updateScrollValue();
}

void UiPanelImpl::SandboxUpdate() {
    if (!canTell()) return;
    const Vector2 velocity = m_control->m_scrollRect->velocity();
    // The square is enough, since it is compared with zero and nothing else.
    const float speed = dot(velocity, velocity);
    updateContentsRaycastTarget(m_control->m_scrollRect->moves());
    if (m_control->m_scrollRect->dragging()) return;
    // The former speed counts too, so that the place of rest is recorded. With speeds of 4, 1, 0,
    // 0 the value is stored in the first three frames, and the end of the animation is told once,
    // in the third.
    if (speed > 0 || lastSpeed > 0) m_control->updateScrollValue();
    if (std::exchange(lastSpeed, speed) > 0 && speed == 0) m_control->m_panelComp.notifyOnScrollAnimationEnd();
}

void UiPanelImpl::SandboxOnDisable() {
    // Forgets a motion that was cut short, or the first update after enabling could report its
    // end.
    lastSpeed = 0;
    // Gives the children their own settings back while the control is still known. The flag is
    // cleared separately below for the case that there is none.
    if (m_control) updateContentsRaycastTarget(false);
    m_wasScrolling = false;
    letGo();
}

// What moves cannot be pressed.
void UiPanelImpl::updateContentsRaycastTarget(bool scrolling) {
    // Works on a change alone, so the children are not walked each frame. Callers make sure that
    // m_control is set.
    if (std::exchange(m_wasScrolling, scrolling) == scrolling) return;
    if (canTell()) m_control->updateRaycastTarget();
    for (const auto& child : m_control->m_panelObject->children()) {
        const auto image = child->component<stage::Image>();
        const auto control = UiRuntime::getControlFromGameObject(child);
        if (image && scrolling)
            image->setRaycastTarget(false);
        else if (image && control && control->isBindingValid())
            control->updateRaycastTarget();
    }
}

// The bars

void ScrollBarDragEvent::onBeginDrag(stage::PointerData& data) {
    // The panel handles a drag on the bar like one on its contents, so the engine gets the same
    // begin, steps and end.
    if (const auto panel = object()->componentAbove<UiPanelImpl>()) panel->onBeginDrag(data);
}
void ScrollBarDragEvent::onDrag(stage::PointerData& data) {
    if (const auto panel = object()->componentAbove<UiPanelImpl>()) panel->onDrag(data);
}
void ScrollBarDragEvent::onEndDrag(stage::PointerData& data) {
    if (const auto panel = object()->componentAbove<UiPanelImpl>()) panel->onEndDrag(data);
}
void ScrollBarDragEvent::onPointerUp(stage::PointerData&) {
    // A press on the bar can move the contents without any drag, so the place is recorded here as
    // well.
    if (const auto panel = object()->componentAbove<UiPanelImpl>()) panel->tellPlace();
    // Clears the selection, so the bar does not stay selected once the pointer is up.
    if (const auto events = stage::EventSystem::current()) events->select({});
}

} // namespace ui
