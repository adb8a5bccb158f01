/*
 * Shows a long list with few cells: only places near the view have one, and cells that leave wait
 * in m_free for reuse. reload takes count and sizes from the source, arrange lays out the
 * container and the rounds of a loop, and showCells fills the places in sight. Scrolling runs
 * wrap, then showCells; onLateUpdate rearranges when m_arranged is false or the view has a new
 * size, then snaps. Places are numbered through all rounds, so a place modulo m_count is the data
 * index.
 */
#include "stage/ui/recycling_list.h"
#include "stage/device/platform.h"
#include "stage/scene/copy.h"
#include <algorithm>
#include <limits>

namespace stage {

// Its parts

void RecyclingList::onAdded() {
    UiComponent::onAdded();
    if (m_container) { // of a copied list: its cells belong to nobody
        for (const auto& cell : m_container->object()->children()) destroy(cell);
        return;
    }
    const auto view = this->view();
    const auto object = newObject("Container", view && view->viewport ? view->viewport->object() : this->object());
    object->layer = this->object()->layer;
    object->setSiblingIndex(0); // below the bars
    m_container = object->add<RectTransform>();
}

Ref<ScrollView> RecyclingList::view() const { return object()->component<ScrollView>(); }

void RecyclingList::onEnable() {
    if (const auto view = this->view()) view->valueChanged.add({this, &RecyclingList::onScrolled});
    changed();
}

void RecyclingList::onDisable() {
    if (const auto view = this->view()) view->valueChanged.removeAll({this, &RecyclingList::onScrolled});
    // With the object inactive goOn does not glide but goes to the goal at once, so the jump is
    // not left halfway.
    if (m_going && !object()->active()) goOn(); // it takes no more steps
}

void RecyclingList::setSource(Source source) {
    clear();
    m_source = std::move(source);
}

// Places

float RecyclingList::viewLength() const {
    const auto view = this->view();
    return along((view ? view->view() : rect()).size(), m_values.direction);
}

// Measured from the start of the first cell. Equal cells of 50 with spacing 10 end at 50, 110 and
// 170.
float RecyclingList::endOf(int dataIndex) const {
    if (!m_ends.empty()) return m_ends[std::size_t(dataIndex)];
    return m_equalSize + (m_equalSize + m_values.spacing) * float(dataIndex);
}

// The spacing after the last cell belongs to it, so that the next round joins at the same gap:
// three cells of 50 with spacing 10 make 180.
float RecyclingList::round() const { return m_count == 0 ? 0 : endOf(m_count - 1) + m_values.spacing; }

// Needs a count above 0. Of three cells of 50 with spacing 10, place 4 is index 1 in round 1 and
// starts at before() + 180 + 60.
float RecyclingList::startOf(int cell) const {
    const int index = cell % m_count;
    return before() + round() * float(cell / m_count) + (index ? endOf(index - 1) + m_values.spacing : 0);
}

float RecyclingList::sizeOf(int cell) const {
    const int index = cell % m_count;
    if (m_ends.empty()) return m_equalSize;
    return endOf(index) - (index ? endOf(index - 1) + m_values.spacing : 0);
}

// The first that ends behind it. A sliver of one does not count: the view may rest a hair before its place.
int RecyclingList::cellAt(float position) const {
    constexpr float sliver = 0.05f;
    const float length = round(), within = position + sliver - before();
    if (m_count == 0 || !(length > 0)) return 0;
    const int rounds = toInt(clamp(std::floor(within / length), 0, float(m_rounds - 1)));
    const float inRound = within - length * float(rounds);
    // A position in a gap counts for the cell after it, either way: with cells of 50 and spacing
    // 10, an inRound of 55 gives floor(65 / 60) = 1.
    const int index = m_ends.empty()
                          ? toInt(std::floor((inRound + m_values.spacing) / (m_equalSize + m_values.spacing)))
                          : int(std::ranges::upper_bound(m_ends, inRound) - m_ends.begin());
    // In the gap at the end of a round the index is m_count, which means the first cell of the
    // next; after the last round the outer min holds it back.
    return std::min(rounds * m_count + std::clamp(index, 0, m_count), m_rounds * m_count - 1);
}

float RecyclingList::position() const {
    const float start = viewStart();
    // Folded into one round: with m_loop 180, a start of 400 gives 40 and one of -20 gives 160.
    return m_loop > 0 ? start - m_loop * std::floor(start / m_loop) : start;
}

float RecyclingList::viewStart() const {
    const Vector2 at = m_container->anchoredPosition();
    return m_values.direction == Axis::horizontal ? -at.x : at.y;
}

float RecyclingList::furthest() const {
    return std::max(0.0f, along(m_container->size(), m_values.direction) - viewLength());
}

void RecyclingList::setPosition(float position) {
    if (!m_arranged) arrange();
    const float now = viewStart(); // before the start, where the player pulls it beyond that
    // The lower bound gives way to a pull beyond the start: at -30, rearrange asks for -30 and
    // nothing jumps back.
    const float by = (m_loop > 0 ? nearest(position, now) : clamp(position, std::min(now, 0.0f), furthest())) - now;
    if (const auto view = this->view())
        view->scrollBy(m_values.direction, m_values.direction == Axis::horizontal ? -by : by);
    wrap();
    showCells();
    // Comes last, as onScrolled may have cleared it on the way.
    m_settled = true;
}

float RecyclingList::speed() const {
    const auto view = this->view();
    return view ? along(view->velocity(), m_values.direction) : 0;
}

void RecyclingList::setSpeed(float speed) {
    Vector2 velocity;
    along(velocity, m_values.direction) = speed;
    if (const auto view = this->view()) view->setVelocity(velocity);
}

int RecyclingList::firstIndex() const { return m_count == 0 ? -1 : cellAt(viewStart()) % m_count; }

// Loading

void RecyclingList::clear() {
    m_going.stop();
    unload();
}

void RecyclingList::unload() {
    for (const auto& cell : std::exchange(m_cells, {})) release(cell);
    m_count = 0;
    m_ends.clear();
    changed();
}

void RecyclingList::reload(float position) {
    // Asked for the present place, the list keeps its movement and its jump; another place ends
    // the jump.
    const bool stays = position == this->position();
    unload();
    // Makes the first end just the size of its cell: -10 + 10 + 50 = 50.
    float end = -m_values.spacing;
    const int count = m_source.count ? std::max(0, m_source.count()) : 0;
    m_count = count;
    for (int i = 0; i < (m_source.equal ? std::min(count, 1) : count); ++i) {
        const float size = m_source.size(i);
        // One size that is zero, negative or no number leaves the whole list empty.
        if (!(size > 0)) {
            m_count = 0;
            m_ends.clear();
            break;
        }
        if (m_source.equal)
            m_equalSize = size;
        else
            m_ends.push_back(end += m_values.spacing + size);
    }
    if (!stays) {
        m_going.stop();
        return setPosition(position);
    }
    rearrange();
    if (m_going) goOn(); // its item may lie elsewhere
}

void RecyclingList::refresh() {
    for (const auto& cell : activeCells())
        if (cell) cell->refresh();
}

void RecyclingList::arrange() {
    const auto view = this->view();
    // m_arranged stays false, so onLateUpdate tries again.
    if (!view) return;
    m_arranged = true;
    const bool across = m_values.direction == Axis::horizontal;
    view->content = m_container;
    view->horizontal = across;
    view->vertical = !across;
    if (const auto& bar = view->bar(m_values.direction)) {
        if (m_values.bar != BarNeeded::ifNeeded) {
            view->setBarVisibility(m_values.direction, BarVisibility::permanent);
            bar->object()->setActive(m_values.bar == BarNeeded::always);
        } else if (view->barVisibility(m_values.direction) == BarVisibility::permanent) {
            view->setBarVisibility(m_values.direction, BarVisibility::autoHide);
        }
    }

    m_viewSize = view->view().size();
    shift(position() - viewStart()); // into the first round, which is there whatever becomes of the others
    // A loop has a third to each side, of at least a view, before it has to go back.
    const float length = round();
    constexpr float mostRounds = 1000;
    // Rounds come in threes: with a round of 100 and a view of 250, a third needs 3 of them and
    // the loop 9.
    m_rounds = 1;
    // The limit named most keeps the number of places, m_rounds * m_count, within an int.
    if (m_values.loop && length > 0 && length < infinity)
        if (const int most = std::numeric_limits<int>::max() / 3 / m_count; most > 0)
            m_rounds = 3 * std::min(most, toInt(clamp(std::ceil(viewLength() / length), 1, mostRounds)));
    m_loop = m_rounds > 1 ? length : 0;
    view->endless = m_rounds > 1;
    // A single round drops the spacing after its last cell, which for an empty list would give a
    // negative length.
    const float whole = std::max(0.0f, length * float(m_rounds) - (m_rounds > 1 ? 0 : m_values.spacing));

    // Anchors and pivot sit at the left or upper edge, so the start stays put when the length
    // changes and viewStart can read the anchored position directly.
    m_container->setAnchorMin(across ? Vector2{0, 0} : Vector2{0, 1});
    m_container->setAnchorMax(across ? Vector2{0, 1} : Vector2{1, 1});
    m_container->setPivot(across ? Vector2{0, 0.5f} : Vector2{0.5f, 1});
    m_container->setSize(m_values.direction,
                         before() + whole + float(across ? m_values.padding.right : m_values.padding.bottom));
    m_container->setAnchoredPosition(across ? Vector2{m_container->anchoredPosition().x, 0}
                                            : Vector2{0, m_container->anchoredPosition().y});
    m_container->setSize(across ? Axis::vertical : Axis::horizontal,
                         along(view->view().size(), across ? Axis::vertical : Axis::horizontal));
    for (const auto& cell : std::exchange(m_cells, {})) release(cell); // other places
}

// Cells

Ref<RecyclingCell> RecyclingList::reuse(const Ref<SceneObject>& cellTemplate) {
    const auto free =
        std::ranges::find_if(m_free, [&](const auto& cell) { return cell && cell->m_template == cellTemplate; });
    if (free != m_free.end()) {
        const auto cell = *free;
        m_free.erase(free);
        return cell;
    }
    const auto cell = copy(cellTemplate, m_container->object())->component<RecyclingCell>();
    if (cell) cell->m_template = cellTemplate;
    return cell;
}

void RecyclingList::release(const Ref<RecyclingCell>& cell) {
    if (!cell) return;
    // Cleared before visibilityChanged is told, as showCells sets it before telling: by it a
    // listener can tell leaving from coming.
    cell->active = false;
    m_free.push_back(cell);
    visibilityChanged(cell);
    if (cell) cell->object()->setActive(false);
}

// All that the padding leaves across the list is the cell's.
void RecyclingList::put(RecyclingCell& cell) const {
    const bool across = m_values.direction == Axis::horizontal;
    const Axis other = across ? Axis::vertical : Axis::horizontal;
    const LayoutPadding& padding = m_values.padding;
    const float from = float(across ? padding.top : padding.left);
    const float until = float(across ? padding.bottom : padding.right);
    cell.rect().setFromEdge(m_values.direction, startOf(cell.cellIndex), sizeOf(cell.cellIndex));
    cell.rect().setFromEdge(other, from, along(m_container->size(), other) - from - until);
}

void RecyclingList::showCells() {
    if (m_count == 0 || !m_source.cell) return;
    if (!object()->active() && m_container->object()->childCount() == 0) return; // it may never be opened
    const float start = m_shownFrom = viewStart();
    const int first = cellAt(start - m_values.lookAheadBefore);
    const float end = start + viewLength() + m_values.lookAheadAfter;
    int last = cellAt(end);
    // cellAt takes the next cell at a gap, and that may start behind the end: with cells of 50 and
    // spacing 10, an end 50 after before() gives place 1, which starts at 60.
    if (last > first && startOf(last) >= end) --last;
    constexpr int most = 1000; // of what is too small to be seen there may be any number
    if (last - first >= most) last = first + most - 1;

    // Releasing comes before asking for new cells, so that reuse finds those that have just left
    // the view.
    std::vector<Ref<RecyclingCell>> kept;
    for (const auto& cell : std::exchange(m_cells, {}))
        if (cell && cell->cellIndex >= first && cell->cellIndex <= last)
            kept.push_back(cell);
        else
            release(cell);
    m_cells = std::move(kept);

    for (int place = first; place <= last; ++place) {
        if (std::ranges::any_of(m_cells, [&](const auto& cell) { return cell->cellIndex == place; })) continue;
        const int index = place % m_count;
        const auto cell = m_source.cell(index, place);
        if (!cell) continue;
        cell->dataIndex = index;
        cell->cellIndex = place;
        cell->active = true;
        cell->object()->setParent(m_container->object(), Keep::localPlacement);
        cell->object()->setActive(true);
        // Those that overlap lie in their order.
        const auto next = std::ranges::find_if(m_cells, [&](const auto& other) { return other->cellIndex > place; });
        cell->object()->setSiblingIndex(m_container->object()->childCount());
        if (next != m_cells.end()) cell->object()->setSiblingIndex((*next)->object()->siblingIndex());
        m_cells.insert(next, cell);
        visibilityChanged(cell);
    }
    // Kept ones too, as wrap may have given them new numbers.
    for (const auto& cell : m_cells) put(*cell);
}

// Moving

void RecyclingList::onScrolled(Vector2) {
    // Else it has only become longer or shorter, or goes another way.
    if (m_arranged && viewStart() != m_shownFrom) m_settled = false;
    // Goes first, or showCells would fill places that are about to be renumbered.
    wrap();
    showCells();
}

// With the player's finger on it, and so that nobody hears of it.
void RecyclingList::shift(float by) {
    const auto view = this->view();
    if (view && by != 0) view->shift(m_values.direction, m_values.direction == Axis::horizontal ? -by : by);
}

// Back into the middle of a loop, with all cells, so that nobody sees it.
void RecyclingList::wrap() {
    if (!(m_loop > 0)) return;
    const int items = m_rounds / 3 * m_count;
    // With 9 rounds of 100 a third is 300: a view 650 after before() gives way = 1 - 2 = -1, so it
    // goes back to 350 and each cell by 3 rounds.
    const float third = m_loop * float(m_rounds / 3), way = 1 - std::floor((viewStart() - before()) / third);
    if (way == 0) return;
    shift(third * way);
    for (const auto& cell : m_cells) cell->cellIndex = toInt(cell->cellIndex + double(way) * items);
}

// In the middle of a movement, which goes on.
void RecyclingList::rearrange() {
    const bool settled = m_settled;
    m_arranged = false;
    setPosition(position());
    // setPosition has just set it, and a list that still rolls has yet to snap.
    m_settled = settled;
}

void RecyclingList::onLateUpdate() {
    const auto view = this->view();
    if (!m_arranged || (view && view->view().size() != m_viewSize)) rearrange();
    snap();
}

void RecyclingList::snap() {
    const ListSnapping& snapping = m_values.snapping;
    const auto view = this->view();
    if (!snapping.on || m_settled || m_going || m_cells.empty() || !view || view->inHand()) return;
    if (std::abs(speed()) > snapping.speed) return;
    m_settled = true;
    const int cell = cellAt(viewStart() + viewLength() * snapping.watched);
    jumpTo(cell % m_count,
           {snapping.jumpTo, snapping.cellCenter, snapping.countsSpacing, snapping.ease, snapping.seconds});
    // After jumpTo, which clears it. By it onBeforeDrag leaves a snapping list alone.
    m_snaps = true;
}

void RecyclingList::jumpTo(int dataIndex, Jump jump) {
    // Kept, so that goOn can aim anew after a reload or finish when the object goes inactive.
    m_goal = dataIndex;
    m_jump = jump;
    m_snaps = false;
    goOn();
}

void RecyclingList::goOn() {
    if (!m_arranged) rearrange();
    if (m_count == 0) return;
    const int item = std::clamp(m_goal, 0, m_count - 1);
    const float gap = m_jump.countsSpacing ? m_values.spacing : 0;
    // Item 2 of cells of 100 with spacing 20 starts at 240 after before(). With the spacing
    // counted, both shares 0.5 and a view of 400, that is 240 - 10 + 60 - 200 = 90, which centres
    // the cell.
    const float place = startOf(item) - gap / 2 + (sizeOf(item) + gap) * m_jump.inCell - viewLength() * m_jump.inView;
    const float to = m_loop > 0 ? nearest(place, position()) : clamp(place, 0, furthest());
    constexpr float near = 1; // so close that nobody sees it move, nor expects a press to stop it
    const bool glides =
        m_jump.ease != Ease::immediate && m_jump.seconds > 0 && std::abs(to - position()) >= near && object()->active();
    if (const auto view = this->view()) view->stop();
    m_going.stop();
    if (glides)
        m_going = run(go(to));
    else
        setPosition(to);
}

// A press ends a jump of the game; where it snaps, the list then comes to rest anew.
void RecyclingList::onBeforeDrag(PointerData& data) {
    if (!m_going || m_snaps) return;
    // The press that halts the list does not count as a click as well; with m_settled false, snap
    // may act again.
    data.clicks = m_settled = false;
    m_going.stop();
}

// In real time, as the player's hand.
Routine<> RecyclingList::go(float to) {
    const float from = position(), seconds = m_jump.seconds;
    for (float time = 0; time < seconds;) {
        co_await nextFrame();
        if (const auto view = this->view(); !view || view->inHand()) {
            m_settled = false;
            co_return;
        }
        time += platform().clock.unscaledDelta;
        // goOn starts with this when a reload aims the jump anew: of 0.5 seconds, 0.2 gone leave
        // 0.3. The local seconds is a copy, so this loop does not notice.
        m_jump.seconds = seconds - time; // what is left of it
        // The last step takes the goal itself, as time may run past seconds.
        setPosition(time < seconds ? from + (to - from) * eased(m_jump.ease, time / seconds) : to);
    }
}

} // namespace stage
