#include "stage/ui/scroll_view.h"
#include "stage/device/platform.h"
#include "stage/graphics/camera.h"
#include "stage/scene/placement.h"
#include "stage/ui/layout.h"

namespace stage {
namespace {

constexpr Axis axes[] = {Axis::horizontal, Axis::vertical};

// The further the content leaves its end, the less it follows the finger.
float stretched(float beyond, float length) {
    constexpr float stiffness = 0.55f;
    return length > 0 ? std::copysign((1 - 1 / (std::abs(beyond) * stiffness / length + 1)) * length, beyond) : 0;
}

// The left or the lower one, or the opposite one, from its anchor.
float edgeOf(const RectTransform& rect, Axis axis, bool atStart) {
    return along(atStart ? rect.offsetMin() : rect.offsetMax(), axis);
}
void setEdge(RectTransform& rect, Axis axis, bool atStart, float edge) {
    Vector2 offset = atStart ? rect.offsetMin() : rect.offsetMax();
    along(offset, axis) = edge;
    atStart ? rect.setOffsetMin(offset) : rect.setOffsetMax(offset);
}

} // namespace

// Where the content is

ScrollView::Extent ScrollView::extent(Axis axis) const {
    const RectTransform& view = this->view();
    const Rect room = view.rect();
    const Matrix4 toView = placementIn(*view.object(), *content->object());
    const auto corners = content->localCorners();
    float low = infinity, high = -infinity;
    for (const Vector3& corner : corners) {
        const float at = along(toView.point(corner).xy(), axis);
        low = std::min(low, at);
        high = std::max(high, at);
    }
    Extent extent{along(room.min(), axis), along(room.size(), axis), low, high - low};
    if (const float missing = extent.viewLength - extent.length; missing > 0) {
        extent.start -= missing * along(content->pivot(), axis);
        extent.length = extent.viewLength;
    }
    return extent;
}

Vector2 ScrollView::position() const {
    Vector2 position;
    if (!content) return position;
    for (const Axis axis : axes) {
        const Extent e = extent(axis);
        const float hidden = e.length - e.viewLength;
        along(position, axis) = e.overflows() ? (e.viewStart - e.start) / hidden : e.viewStart > e.start ? 1 : 0;
    }
    return position;
}

void ScrollView::setPosition(Axis axis, float position) {
    layOutMarked(); // what was added just now counts, as the line that a chat goes to
    if (!content || std::isnan(position)) return;
    const Extent e = extent(axis);
    scrollBy(axis, e.viewStart - (e.length - e.viewLength) * position - e.start);
}

void ScrollView::scrollBy(Axis axis, float by) {
    constexpr float rounding = 0.01f; // of lists that follow each other
    if (!content || std::abs(by) < rounding) return;
    along(m_velocity, axis) = 0;
    move(axis, by);
    announce();
}

void ScrollView::setPosition(Vector2 position) {
    for (const Axis axis : axes) setPosition(axis, along(position, axis));
}

void ScrollView::shift(Axis axis, float by) {
    if (!content) return;
    move(axis, by);
    along(m_contentAtPress, axis) += by;
    along(m_lastPlace, axis) += by;
    m_announced = position();
}

void ScrollView::move(Axis axis, float by) {
    if (by == 0 || !std::isfinite(by)) return; // a size may be no number for a moment: the content could not come back
    Vector2 place = content->anchoredPosition();
    along(place, axis) += by;
    content->setAnchoredPosition(place);
}

float ScrollView::wayBack(Axis axis) const {
    if (endless || movement == ScrollMovement::unrestricted) return 0;
    const Extent e = extent(axis);
    const float low = e.viewStart - e.start, high = low + e.viewLength - e.length;
    constexpr float rounding = 0.001f;
    return low < -rounding ? low : high > rounding ? high : 0;
}

// The player's hand

bool ScrollView::moves() const {
    constexpr float slow = 10;
    return dot(m_velocity, m_velocity) > slow * slow;
}

void ScrollView::onBeforeDrag(PointerData& data) {
    data.clicks &= !moves();
    stop();
}

void ScrollView::onBeginDrag(PointerData& data) {
    if (data.button != PointerButton::left || !content) return;
    const auto point = screenToLocal(view(), data.position, data.pressCamera.get());
    if (!point) return;
    m_dragging = true;
    m_pressed = *point;
    m_contentAtPress = m_lastPlace = content->anchoredPosition();
    stop();
}

void ScrollView::onDrag(PointerData& data) {
    if (data.button != PointerButton::left || !content) return;
    if (!m_dragging) return onBeginDrag(data); // it was hidden meanwhile
    const auto point = screenToLocal(view(), data.position, data.pressCamera.get());
    if (!point) return;
    // The finger's since its press: in pixels, but turned as the view is.
    const auto pressed = screenToLocal(view(), data.position - data.way, data.pressCamera.get());
    const Vector2 way = normalized(*point - pressed.value_or(*point)) * length(data.way);
    for (const Axis axis : axes) {
        if (!scrolls(axis)) continue;
        // A tap may slip across it, or where nothing can move. The content does not tell: it may stand at its end.
        const bool canMove = movement != ScrollMovement::clamped || hasMore(axis);
        data.clicks &= !canMove || std::abs(along(way, axis)) <= stillATap() / 2;
        move(axis, along(m_contentAtPress + *point - m_pressed - content->anchoredPosition(), axis));
        const float back = wayBack(axis);
        move(axis, back);
        if (movement == ScrollMovement::elastic) move(axis, -stretched(back, along(view().size(), axis)));
    }
    announce();
}

void ScrollView::onEndDrag(PointerData& data) {
    if (data.button != PointerButton::left || !std::exchange(m_dragging, false) || !content) return;
    if (!inertia)
        stop();
    else if (content->anchoredPosition() != m_lastPlace)
        takeSpeed(); // a flick may be over within a frame
}

void ScrollView::takeSpeed() {
    constexpr float haste = 10; // how fast the speed follows the finger
    const float seconds = platform().clock.unscaledDelta;
    if (!(seconds > 0)) return;
    const Vector2 place = content->anchoredPosition();
    const Vector2 now = (place - std::exchange(m_lastPlace, place)) / seconds;
    m_velocity = lerp(m_velocity, now, 1 - std::exp(-haste * seconds));
}

bool ScrollView::dragging() const {
    const auto pressed = [](const Ref<ScrollBar>& bar) { return bar && bar->isPressed(); };
    return m_dragging || pressed(m_horizontalBar) || pressed(m_verticalBar);
}

bool ScrollView::inHand() const { return dragging() || platform().clock.unscaledTime < m_wheelRests; }

float ScrollView::notch(Axis axis) const {
    if (sensitivity != ScrollViewValues().sensitivity) return sensitivity;
    const float seen = along(view().size(), axis);
    return std::min(clamp(seen / 10, 50, 100), seen / 2);
}

void ScrollView::onScroll(PointerData& data) {
    if (!content) return;
    if (!hasMore(Axis::horizontal) && !hasMore(Axis::vertical)) { // what it lies in may have
        execute(findHandler(object()->parent(), PointerEvent::scroll), PointerEvent::scroll, data);
        return;
    }
    constexpr double pause = 0.3; // between two notches of one movement
    m_wheelRests = platform().clock.unscaledTime + pause;
    // A wheel that only turns one way serves a view that only goes the other.
    const Vector2 wheel{data.scroll.x, -data.scroll.y};
    const float most = std::abs(wheel.x) > std::abs(wheel.y) ? wheel.x : wheel.y;
    for (const Axis axis : axes) {
        if (!scrolls(axis)) continue;
        move(axis, (horizontal && vertical ? along(wheel, axis) : most) * notch(axis));
        move(axis, wayBack(axis)); // no finger holds it beyond its end
    }
    announce();
}

// In each frame

void ScrollView::lateStep() {
    if (!content) return;
    if (m_dragging)
        takeSpeed();
    else if (const float seconds = platform().clock.unscaledDelta; seconds > 0) {
        // A long frame in short steps: it goes the same way however few pictures there are.
        constexpr float longest = 0.02f, most = 50;
        const int steps = toInt(clamp(std::ceil(seconds / longest), 1, most));
        for (int i = 0; i < steps; ++i)
            for (const Axis axis : axes) glide(axis, seconds / float(steps));
    }
    announce();
    showBars();
}

void ScrollView::glide(Axis axis, float seconds) {
    constexpr float atRest = 1; // units a second
    float& velocity = along(m_velocity, axis);
    const float back = wayBack(axis);
    if (back != 0 && movement == ScrollMovement::elastic && elasticity > 0) {
        // A spring that is damped just so much that it does not swing.
        const float pull = 2 / elasticity, decay = std::exp(-pull * seconds);
        const float push = velocity - pull * back;
        const float left = (-back + push * seconds) * decay;
        velocity = (velocity - pull * push * seconds) * decay;
        const bool arrived = std::abs(velocity) < atRest && std::abs(left) < 0.1f;
        move(axis, arrived ? back : left + back);
        if (arrived) velocity = 0;
        return;
    }
    if (velocity != 0) {
        velocity *= inertia ? std::pow(clamp(deceleration, 0, 1), seconds) : 0;
        if (!(std::abs(velocity) >= atRest)) velocity = 0;
        move(axis, velocity * seconds);
    }
    if (movement == ScrollMovement::unrestricted || (movement == ScrollMovement::elastic && elasticity > 0)) return;
    if (const float beyond = wayBack(axis); beyond != 0) {
        move(axis, beyond);
        velocity = 0;
    }
}

void ScrollView::announce() {
    const Vector2 now = position();
    const bool first = !m_announced;
    if (!first && m_announced->x == now.x && m_announced->y == now.y) return;
    m_announced = now;
    showBars();
    if (!first) valueChanged(now);
}

// The bars

void ScrollView::setBarVisibility(Axis axis, BarVisibility visibility) {
    if (visibility != BarVisibility::autoHideAndExpandViewport) giveBack(axis);
    if (auto& shown = choice(axis).shown; visibility == BarVisibility::permanent && shown)
        if (const bool was = *std::exchange(shown, {}); const auto& bar = this->bar(axis))
            bar->object()->setActive(was);
    (axis == Axis::horizontal ? m_horizontalVisibility : m_verticalVisibility) = visibility;
    m_chosenFor.reset();
}

void ScrollView::setBar(Axis axis, const Ref<ScrollBar>& bar) {
    const BarVisibility visibility = barVisibility(axis);
    setBarVisibility(axis, BarVisibility::permanent); // for the former one
    setBarVisibility(axis, visibility);
    listen(axis, false);
    (axis == Axis::horizontal ? m_horizontalBar : m_verticalBar) = bar;
    if (!on()) return;
    listen(axis, true);
    if (content) showBars();
}

void ScrollView::listen(Axis axis, bool on) {
    const auto& bar = this->bar(axis);
    if (!bar) return;
    const Callback<float> listener(this, axis == Axis::horizontal ? &ScrollView::onHorizontalBar
                                                                  : &ScrollView::onVerticalBar);
    bar->valueChanged.removeAll(listener);
    if (on) bar->valueChanged.add(listener);
}

void ScrollView::onHorizontalBar(float value) {
    if (!m_showingBars) setPosition(Axis::horizontal, value);
}
void ScrollView::onVerticalBar(float value) {
    if (!m_showingBars) setPosition(Axis::vertical, value);
}

void ScrollView::showBars() {
    if (on()) chooseBars(); // while it is hidden, a bar that is off says nothing about what the game wants
    m_showingBars = true;
    for (const Axis axis : axes) {
        const auto& bar = this->bar(axis);
        if (!bar) continue;
        const Extent e = extent(axis);
        // What is stretched beyond its end shortens the handle.
        const float beyond = std::abs(wayBack(axis));
        bar->setSize(e.length > 0 ? (e.viewLength - beyond) / e.length : 1);
        bar->setValue(along(position(), axis));
    }
    m_showingBars = false;
}

// As few as need be. The room of one may make the other needed, or the content shorter so that it would vanish again:
// what was chosen stays until something else changes.
void ScrollView::chooseBars() {
    const auto decides = [&](Axis axis) { return bar(axis) && barVisibility(axis) != BarVisibility::permanent; };
    const auto overflows = [&](Axis axis) { return decides(axis) && extent(axis).overflows(); };
    const auto sizes = [&] { return std::array{content->size(), view().size()}; };
    const auto &across = choice(Axis::horizontal), &upright = choice(Axis::vertical);
    const bool fits = across.needed == overflows(Axis::horizontal) && upright.needed == overflows(Axis::vertical) &&
                      !(across.needed && upright.needed);
    if (!fits && m_chosenFor != sizes()) {
        for (const Axis axis : axes) choice(axis).needed = false;
        for (bool more = true; more;) {
            for (const Axis axis : axes) makeRoom(axis);
            layOutMarked();
            more = false;
            for (const Axis axis : axes)
                if (!choice(axis).needed && overflows(axis)) choice(axis).needed = more = true;
        }
        m_chosenFor = sizes();
    }
    for (const Axis axis : axes) {
        if (!decides(axis)) continue;
        makeRoom(axis);
        BarChoice& choice = this->choice(axis);
        const auto& object = bar(axis)->object();
        if (object->activeSelf() == choice.needed) continue;
        if (!choice.shown) choice.shown = !choice.needed;
        object->setActive(choice.needed);
    }
}

// At the bar's side, the viewport ends before it or with the view.
void ScrollView::makeRoom(Axis axis) {
    const auto& bar = this->bar(axis);
    const bool isOnView =
        bar && bar->object()->isWithin(*object()) && viewport && viewport->object()->parent() == object();
    if (!isOnView || barVisibility(axis) != BarVisibility::autoHideAndExpandViewport) return giveBack(axis);

    const bool isAcross = axis == Axis::horizontal;
    const Axis side = isAcross ? Axis::vertical : Axis::horizontal;
    const Vector2 middle = bar->rect().rect().center();
    const Vector2 barAt = placementIn(*object(), *bar->object()).point({middle.x, middle.y, 0}).xy();
    const bool atStart = along(barAt, side) < along(rect().rect().center(), side);
    BarChoice& choice = this->choice(axis);
    if (choice.window != viewport || choice.atStart != atStart) {
        giveBack(axis);
        choice.window = viewport;
        choice.atStart = atStart;
        choice.edge = edgeOf(*viewport, side, atStart);
    }
    const float length = along(rect().size(), side);
    const float taken = along(bar->rect().size(), side) + (isAcross ? horizontalSpacing : verticalSpacing);
    const float room = choice.needed ? clamp(taken, 0, length) : 0;
    // Edges count from their anchors.
    const float edge = atStart ? room - along(viewport->anchorMin(), side) * length
                               : (1 - along(viewport->anchorMax(), side)) * length - room;
    constexpr float rounding = 0.01f;
    if (std::abs(edge - edgeOf(*viewport, side, atStart)) > rounding) setEdge(*viewport, side, atStart, edge);
}

void ScrollView::giveBack(Axis axis) {
    BarChoice& choice = this->choice(axis);
    const Axis side = axis == Axis::horizontal ? Axis::vertical : Axis::horizontal;
    if (const auto window = std::exchange(choice.window, {})) setEdge(*window, side, choice.atStart, choice.edge);
}

void ScrollView::onEnable() {
    for (const Axis axis : axes) listen(axis, true);
}

void ScrollView::onDisable() {
    for (const Axis axis : axes) listen(axis, false);
    m_dragging = false;
    stop();
}

} // namespace stage
