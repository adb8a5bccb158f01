/*
 * Plots a curve twice, once from its keys and once from samples of it, in two boxes one above the
 * other for comparison by eye. Draw computes the points of both and replaces the lines made in
 * OnInitialize. When the game closes, it is called with nothing, which empties both.
 */
#include "editor/marks/debug_curve_renderer.h"
#include "diagnostics/close_with_game.h"
#include "stage/ui/canvas.h"

namespace editor {

using stage::Vector2;

float CppCurve::Evaluate(float time) const {
    // Finds the first sample not earlier than the given time. Further down times[next - 1] < time
    // <= times[next] therefore holds, and the division is never by 0, even with duplicate times.
    // Times 0 and 2 with values 10 and 20 give 12.5 at 0.5. Both lists must be equally long.
    const auto next = std::size_t(std::ranges::lower_bound(times, time) - times.begin());
    if (values.empty()) return 0;
    if (next == 0) return values.front();
    if (next == times.size()) return values.back();
    return stage::lerp(values[next - 1], values[next], (time - times[next - 1]) / (times[next] - times[next - 1]));
}

void DebugCurveRenderer::OnInitialize() {
    object()->add<stage::Canvas>();
    mirelLine = addLine("MirelCurve", {1, 0, 0});
    cppLine = addLine("CppCurve", {0, 1, 0});
    diagnostics::closeWithGame(*this, [](DebugCurveRenderer& curves) { curves.Draw({}, {}); });
}

stage::Ref<stage::LineGraphic> DebugCurveRenderer::addLine(const char* name, const stage::Color& color) const {
    const auto line = stage::newObject(name, object())->add<stage::LineGraphic>();
    line->rect().stretch();
    line->rect().setPivot({0, 0}); // its points count from the screen's corner
    line->setColor(color);
    line->setThickness(5);
    line->setRaycastTarget(false);
    return line;
}

namespace {

// Fills the box from the lowest to the highest value, at the times of the keys and 20 steps a stretch.
std::vector<Vector2> plot(const stage::Rect& box, const std::vector<stage::CurveKey>& keys, auto valueAt) {
    if (keys.empty()) return {};
    // The steps are spread evenly over the whole time, not over each stretch. Keys at 0, 1 and 10
    // give 40 steps of 0.25, of which 4 fall into the first stretch. A single key gives one point
    // in the middle of the box.
    const int steps = 20 * int(keys.size() - 1);
    const float start = keys.front().time, span = keys.back().time - start;
    std::vector<Vector2> points;
    for (int i = 0; i <= steps; ++i) {
        const float part = steps ? float(i) / float(steps) : 0;
        points.push_back({part, valueAt(start + span * part)});
    }
    // Each plot is scaled to its own range, so equal heights in the two boxes need not be equal
    // values. A flat curve runs at half height.
    const auto [low, high] = std::ranges::minmax(points, {}, &Vector2::y);
    for (Vector2& point : points)
        point = {box.x + box.width * (span > 0 ? point.x : 0.5f),
                 box.y + box.height * (high.y > low.y ? (point.y - low.y) / (high.y - low.y) : 0.5f)};
    return points;
}

} // namespace

void DebugCurveRenderer::Draw(CppCurve samples, const std::vector<stage::CurveKey>& keys) {
    const stage::Curve curve(keys);
    // Both plots take their times from the same keys, so points above one another belong to the
    // same moment.
    mirelLine->setPoints(plot({20, 20, 400, 200}, curve.keys(), [&](float time) { return curve.at(time); }));
    cppLine->setPoints(plot({20, 240, 400, 200}, curve.keys(), [&](float time) { return samples.Evaluate(time); }));
}

} // namespace editor
