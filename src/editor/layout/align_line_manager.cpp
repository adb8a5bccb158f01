/*
 * Snaps the widgets that are moved or resized in the editor to the lines of the others, and draws
 * guides along them. updateAlignLines takes the bounds of the selection on the screen, findLines
 * collects the offsets to lines that are near, adsorbAlignLine applies the nearest, and drawGuides
 * works with the bounds as they are after that. What a snap changed is added to m_snapped until
 * undoSnap takes it back.
 */
#include "editor/layout/align_line_manager.h"
#include "editor/layout/ui_drag_operation.h"
#include "editor/layout/ui_editor_manager.h"
#include "settings/runtime_value.h"
#include "stage/ui/image.h"

namespace editor {

using stage::Color;
using stage::Rect;
using stage::Vector2;
using enum eAlignCheckRect;

namespace {

// isHorizonDir and placeOf count on these values of the enum: 0 to 2 for the horizontal lines from
// bottom to top, 3 to 5 for the vertical ones from left to right.
constexpr eAlignCheckRect allLines[] = {kBottom, kHorizontalMiddle, kTop, kLeft, kVerticalMiddle, kRight};

// Horizontal lines have their place on the y axis.
constexpr bool isHorizonDir(eAlignCheckRect line) { return line <= kTop; }
// The remainder by 3 gives a share of 0, 0.5 or 1: kVerticalMiddle of a rect at x 100 with width
// 40 is at 120.
float placeOf(const Rect& rect, eAlignCheckRect line) {
    const float part = float(int(line) % 3) / 2;
    return isHorizonDir(line) ? rect.y + rect.height * part : rect.x + rect.width * part;
}
std::pair<float, float> reachOf(const Rect& rect, eAlignCheckRect line) {
    return isHorizonDir(line) ? std::pair{rect.x, rect.max().x} : std::pair{rect.y, rect.max().y};
}
Rect screenRect() {
    const stage::Int2 size = settings::RuntimeValue::ScreenSize();
    return {0, 0, float(size.x), float(size.y)};
}

} // namespace

void AlignLineManager::updateAlignLines(const Widgets& widgets, bool fixControlOffset) {
    UiRenderLineManager& lines = *m_editor.lines;
    const auto& all = m_editor.curEditUiObjectChildren;
    if (all.empty()) return;
    lines.hideAlignment();
    const Rect bounds = boundsOnScreen(widgets);
    if (all.size() == 1) {
        // A lone widget has no others to compare with, so the screen's edges are all that it can
        // snap to.
        adsorbAlignLine({}, bounds, widgets);
    } else {
        for (const Widget& widget : widgets) setUiDebugColor(widget, Color::white);
        if (lines.enableDrawCheckRects) drawCompared(bounds, screenRect(), {0, 0, 1});
        if (fixControlOffset) {
            const auto found = findLines(bounds, widgets);
            adsorbAlignLine(found, bounds, widgets);
            if (lines.enableDrawSelfRects) drawCompared(bounds, bounds, {0, 1, 0});
            // Measured again, as the snap may have moved the widgets.
            drawGuides(found, boundsOnScreen(widgets));
        }
    }
    if (lines.enableAnchorLine) lines.drawAnchorLine();
}

AlignLineManager::IntersectResult AlignLineManager::findLines(const Rect& bounds, const Widgets& widgets) const {
    const auto& lines = *m_editor.lines;
    IntersectResult found;
    for (const Widget& other : m_editor.curEditUiObjectChildren) {
        if (!isSeen(other)) continue;
        const auto carries = [&](const Widget& widget) { return other->gameObject()->isWithin(*widget->gameObject()); };
        if (std::ranges::any_of(widgets, carries)) continue; // it comes along
        const Rect its = boundsOnScreen({other});
        bool aligned = false;
        for (const auto line : allLines) {
            // What the selection has to go to meet the other: 200 there and 196 here give 4. Only
            // lines of the same kind are compared.
            const float offset = placeOf(its, line) - placeOf(bounds, line);
            if (!(std::abs(offset) <= lines.collsionSize)) continue;
            const auto [start, end] = reachOf(its, line);
            found[line].push_back({offset, start, end});
            aligned = true;
        }
        setUiDebugColor(other, aligned ? Color{0, 1, 0} : Color::white);
    }
    return found;
}

// The nearest line of each direction decides; an edge of the screen only where it is nearer still.
void AlignLineManager::adsorbAlignLine(const IntersectResult& found, const Rect& bounds, const Widgets& widgets) {
    const auto& lines = *m_editor.lines;
    std::optional<float> best[2]; // across, upwards
    std::map<eAlignCheckRect, std::optional<float>> ofLine;
    for (const auto& [line, candidates] : found)
        for (const AlignRectUiInfo& each : candidates) {
            // Of 4 and -3 the latter stays; of equals the first.
            const auto take = [&](std::optional<float>& nearest) {
                if (!nearest || std::abs(each.absorbOffset) < std::abs(*nearest)) nearest = each.absorbOffset;
            };
            take(ofLine[line]);
            // Horizontal lines are met by moving up or down, so they go to index 1.
            take(best[isHorizonDir(line)]);
        }
    // With a collsionSize of 8 and a line found 5 away, an edge 3 away replaces it and one 5 away
    // does not.
    if (lines.enableScreenAbsorb) {
        const Rect screen = screenRect();
        const auto limitOf = [&](bool upwards) {
            return std::min(best[upwards] ? std::abs(*best[upwards]) : lines.collsionSize, lines.collsionSize);
        };
        const float limits[] = {limitOf(false), limitOf(true)};
        for (const auto line : {kTop, kBottom, kLeft, kRight}) {
            const float offset = placeOf(screen, line) - placeOf(bounds, line);
            if (std::abs(offset) < limits[isHorizonDir(line)]) best[isHorizonDir(line)] = offset;
        }
    }
    if (!lines.enableNormalAbsorb || (!best[0] && !best[1])) return;

    const bool resizes = m_editor.frame->IsResizing();
    const Vector2 way{best[0].value_or(0), best[1].value_or(0)};
    // In a resize each side goes its own way; those that met nothing stay.
    const auto wayOf = [&](eAlignCheckRect line) { return ofLine[line].value_or(0); };
    // With 3 for the left side and -2 for the right, the rect begins 3 further and its width
    // changes by -5, so its right side moves by -2.
    const Vector2 low{wayOf(kLeft), wayOf(kBottom)}, growth = Vector2{wayOf(kRight), wayOf(kTop)} - low;
    for (const Widget& widget : widgets) {
        stage::RectTransform& rect = rectOf(widget);
        const Vector2 place = rect.anchoredPosition(), size = rect.sizeDelta();
        if (resizes) {
            const Rect its = boundsOnScreen({widget});
            stretchOnScreen(widget, its, {its.x + low.x, its.y + low.y, its.width + growth.x, its.height + growth.y});
        } else {
            rect.setAnchoredPosition(place + rounded(inParent(rect, way)));
        }
        // The difference is recorded and not the way, since rounding may have changed it.
        m_snapped.push_back({widget, rect.anchoredPosition() - place, rect.sizeDelta() - size});
    }
}

// The list is emptied first, so that a second call changes nothing.
void AlignLineManager::undoSnap() {
    for (const auto& [widget, way, growth] : std::exchange(m_snapped, {})) {
        if (!widget || !m_editor.selection->isSelectedObject(widget)) continue; // it stays there
        stage::RectTransform& rect = rectOf(widget);
        rect.setAnchoredPosition(rect.anchoredPosition() - way);
        rect.setSizeDelta(rect.sizeDelta() - growth);
    }
}

// Each guide lies at the selection's own place and spans all that share the line: 100 to 140 here
// and 200 to 260 there give 90 to 270.
void AlignLineManager::drawGuides(const IntersectResult& found, const Rect& bounds) const {
    constexpr float beyond = 10; // pixels at both ends
    for (const auto& [line, candidates] : found) {
        auto [start, end] = reachOf(bounds, line);
        for (const AlignRectUiInfo& each : candidates) {
            start = std::min(start, each.start);
            end = std::max(end, each.end);
        }
        const float at = placeOf(bounds, line);
        start -= beyond, end += beyond;
        if (isHorizonDir(line))
            m_editor.lines->drawAlignLine({start, at}, {end, at});
        else
            m_editor.lines->drawAlignLine({at, start}, {at, end});
    }
}

// Draws the lines of from, as long as to is: over the whole screen or just over the selection.
void AlignLineManager::drawCompared(const Rect& from, const Rect& to, const Color& color) const {
    for (const auto line : allLines) {
        const float at = placeOf(from, line);
        const auto [start, end] = reachOf(to, line);
        if (isHorizonDir(line))
            m_editor.lines->drawCheckLine({start, at}, {end, at}, color);
        else
            m_editor.lines->drawCheckLine({at, start}, {at, end}, color);
    }
}

// Does nothing for an empty widget or one without an image.
void AlignLineManager::setUiDebugColor(const Widget& widget, const Color& color) const {
    if (!m_editor.lines->enableColor) return;
    if (const auto image = widget ? widget->gameObject()->component<stage::Image>() : nullptr) image->setColor(color);
}

} // namespace editor
