/*
 * Places children along a line or in cells, one axis per call. For each axis, addUp must run
 * before arrange: it stores the group's total wish in m_wishes, which layouts above read through
 * layoutWish and which lines use again to divide their room. Padding and alignment are shared by
 * both kinds, with startOf turning the size of the content into its first position.
 */
#include "stage/ui/layout_group.h"
#include <algorithm>

namespace stage {

// All

float LayoutGroup::paddingAlong(Axis axis) const {
    return axis == Axis::horizontal ? float(m_padding.left) + float(m_padding.right)
                                    : float(m_padding.top) + float(m_padding.bottom);
}

float LayoutGroup::alignmentAlong(Axis axis) const {
    // The nine anchors count row by row, so 5 gives 5 % 3 = 2 across and 5 / 3 = 1 down, which
    // halved are 1 (right edge) and 0.5 (middle). The clamp keeps other stored numbers within
    // these.
    const int place = std::clamp(int(m_childAlignment), 0, 8);
    return float(axis == Axis::horizontal ? place % 3 : place / 3) / 2;
}

float LayoutGroup::startOf(Axis axis, float size) const {
    // With a width of 200, 10 of padding on each side and content of 100, 80 are left; centred,
    // the content starts at 10 + 40 = 50. Content that is too large makes this negative and, when
    // centred, sticks out on both sides.
    const float left = along(rect().size(), axis) - paddingAlong(axis) - size;
    return float(axis == Axis::horizontal ? m_padding.left : m_padding.top) + left * alignmentAlong(axis);
}

// Lines

bool LineLayout::controls(Axis axis) const {
    return axis == Axis::horizontal ? m_values.childControlWidth : m_values.childControlHeight;
}

std::vector<LineLayout::Child> LineLayout::childrenAlong(Axis axis) const {
    const bool horizontal = axis == Axis::horizontal;
    const bool scales = horizontal ? m_values.childScaleWidth : m_values.childScaleHeight;
    const bool expands = horizontal ? m_values.childForceExpandWidth : m_values.childForceExpandHeight;
    std::vector<Child> children;
    for (const auto& rect : laidOutChildren(this->rect())) {
        const float size = along(rect->size(), axis);
        Child child{rect, scales ? along(rect->object()->localScale().xy(), axis) : 1,
                    controls(axis) ? stage::layoutWish(*rect, axis) : LayoutWish{size, size, 0}};
        // Applies to uncontrolled children too: they keep their size but get a larger room to be
        // aligned in.
        if (expands) child.wish.flexible = std::max(child.wish.flexible, 1.0f);
        // From here on wishes are in the parent's units; put divides by the scale again.
        child.wish.minimum *= child.scale;
        child.wish.preferred *= child.scale;
        child.wish.flexible *= child.scale;
        children.push_back(child);
    }
    return children;
}

void LineLayout::addUp(Axis axis) {
    const auto children = childrenAlong(axis);
    LayoutWish all{0, 0, 0};
    for (const Child& child : children)
        for (const auto value : {&LayoutWish::minimum, &LayoutWish::preferred, &LayoutWish::flexible})
            all.*value = axis == m_line ? all.*value + child.wish.*value : std::max(all.*value, child.wish.*value);
    // The test for empty matters, as size() - 1 is unsigned and would wrap around.
    const float gaps = axis == m_line && !children.empty() ? m_values.spacing * float(children.size() - 1) : 0;
    all.minimum += paddingAlong(axis) + gaps;
    all.preferred = std::max(all.minimum, all.preferred + paddingAlong(axis) + gaps);
    m_wishes[int(axis)] = all;
}

// Into a part of the line, or of what lies across it.
void LineLayout::put(const Child& child, Axis axis, float from, float room) const {
    const float own = along(child.rect->size(), axis);
    if (controls(axis))
        child.rect->setFromEdge(axis, from, child.scale > 0 ? room / child.scale : own, child.scale);
    else
        child.rect->setFromEdge(axis, from + (room - own * child.scale) * alignmentAlong(axis), own, child.scale);
}

void LineLayout::arrange(Axis axis) {
    const auto children = childrenAlong(axis);
    const float size = along(rect().size(), axis);
    if (axis != m_line) {
        const float inner = size - paddingAlong(axis);
        for (const Child& child : children) {
            // Flexible children fill the whole inner size, others stop at their preferred one.
            // Neither goes below its minimum, even if it then sticks out.
            const float most = child.wish.flexible > 0 ? std::max(inner, child.wish.minimum) : child.wish.preferred;
            const float room = clamp(inner, child.wish.minimum, most);
            put(child, axis, startOf(axis, room), room);
        }
        return;
    }
    // From the smallest to the preferred sizes all grow together; what is left then goes to those that are flexible.
    const LayoutWish& all = m_wishes[int(axis)];
    const float left = size - all.preferred, wanted = all.preferred - all.minimum;
    // Minimum 100, preferred 200 and size 150 put every child halfway between its two sizes. If
    // both sums are equal, 1 avoids a division by zero.
    const float grown = wanted > 0 ? clamp((size - all.minimum) / wanted, 0, 1) : 1;
    const float share = left > 0 && all.flexible > 0 ? left / all.flexible : 0;
    // When children fill the line or are squeezed, the full inner size goes in and the start is
    // just the padding. Only leftover room that nobody takes lets the alignment move them.
    float at = startOf(axis, share > 0 || left < 0 ? size - paddingAlong(axis) : all.preferred - paddingAlong(axis));
    for (const Child& child : children) {
        const float room = lerp(child.wish.minimum, child.wish.preferred, grown) + child.wish.flexible * share;
        put(child, axis, at, room);
        at += room + m_values.spacing;
    }
}

// Grids

float GridLayout::sizeOf(Axis axis, int cells) const {
    const float spacing = along(m_values.spacing, axis);
    // There is one gap fewer than cells: 3 cells of 100 with spacing 10 take 320. Zero cells would
    // give a negative size, so callers rule that out.
    return (along(m_values.cellSize, axis) + spacing) * float(cells) - spacing;
}

int GridLayout::cellsThatFit(Axis axis) const {
    const float spacing = along(m_values.spacing, axis), step = along(m_values.cellSize, axis) + spacing;
    constexpr float rounding = 0.001f;
    // One spacing is added because the last cell needs none behind it: (320 + 10) / 110 gives 3.
    // The small extra keeps an exact fit from being lost to rounding.
    const float room = along(rect().size(), axis) - paddingAlong(axis) + spacing + rounding;
    return step > 0 ? int(clamp(std::floor(room / step), 1, 1e6f)) : 1000000;
}

int GridLayout::cellsAlong(Axis axis, int count, Axis known) const {
    const int fixed = std::max(1, m_values.constraintCount);
    // Rounds up, so 7 children in 3 columns need 3 rows.
    const auto others = [&](int cells) { return count / cells + (count % cells ? 1 : 0); };
    if (m_values.constraint == GridConstraint::columns)
        return axis == Axis::horizontal ? std::min(fixed, count) : others(fixed);
    if (m_values.constraint == GridConstraint::rows)
        return axis == Axis::horizontal ? others(fixed) : std::min(fixed, count);
    const int fitting = std::min(cellsThatFit(known), count);
    // An empty grid has 0 fitting, which must not become a divisor.
    return axis == known ? fitting : others(std::max(1, fitting));
}

void GridLayout::addUp(Axis axis) {
    const int count = int(laidOutChildren(rect()).size());
    // Heights are added up after widths are given, so the present width can tell the number of
    // rows.
    int least = cellsAlong(axis, count, Axis::horizontal), preferred = least;
    if (m_values.constraint == GridConstraint::flexible) {
        // The width is still open: at best the grid is as wide as it is high.
        if (axis == Axis::horizontal) preferred = int(std::ceil(std::sqrt(float(count))));
        // Columns that are filled first may be shorter, too.
        if (axis == Axis::horizontal || m_values.startAxis == Axis::vertical) least = std::min(1, count);
    }
    const auto size = [&](int cells) { return paddingAlong(axis) + (cells > 0 ? sizeOf(axis, cells) : 0); };
    m_wishes[int(axis)] = {size(least), size(preferred), -1};
}

void GridLayout::arrange(Axis axis) {
    // Columns that are as high as the grid say how many there are.
    const bool byHeight = m_values.startAxis == Axis::vertical && m_values.constraint == GridConstraint::flexible;
    // The height has only now been set and decides the number of columns, so the horizontal places
    // are worked out again. That inner call cannot recurse, as its axis is horizontal.
    if (byHeight && axis == Axis::vertical) arrange(Axis::horizontal);
    const auto children = laidOutChildren(rect());
    const int count = int(children.size());
    if (count == 0) return;
    const int cells = cellsAlong(axis, count, m_values.startAxis);
    const int inLine = cellsAlong(m_values.startAxis, count, m_values.startAxis);
    const int corner = int(m_values.startCorner);
    // In the corner's number, bit 1 means right and bit 2 means lower.
    const bool backwards = axis == Axis::horizontal ? corner & 1 : corner & 2;
    const float start = startOf(axis, sizeOf(axis, cells));
    const float cell = along(m_values.cellSize, axis), step = cell + along(m_values.spacing, axis);
    for (int i = 0; i < count; ++i) {
        const int at = axis == m_values.startAxis ? i % inLine : i / inLine;
        children[std::size_t(i)]->setFromEdge(axis, start + step * float(backwards ? cells - 1 - at : at), cell);
    }
}

} // namespace stage
