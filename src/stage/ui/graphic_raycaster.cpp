/*
 * Finds what lies under a screen point, topmost first. raycastUi asks the root canvases one by
 * one; collect goes through the items of a root's picture, drops those that the point misses or a
 * mask shuts out, and gives the rest a tuple of sort keys. One descending sort over the finds of
 * all roots settles the order. A graphic that is not in a picture's items cannot be hit.
 */
#include "stage/ui/graphic_raycaster.h"
#include "stage/graphics/camera.h"
#include "stage/ui/canvas_picture.h"
#include <algorithm>
#include <limits>
#include <tuple>

namespace stage {
namespace {

struct HitInOrder {
    PointerHit hit;
    // The higher, the nearer to the player: the raycaster's priority, then as canvases are drawn.
    std::tuple<int, int, float, int, int, int> height;
};

// Asks the parents upwards, not the graphic's own object, and the first refusal decides. A canvas
// with its own sorting ends the walk before its parent is asked, so masks above it do not count.
bool passesMasks(const Graphic& graphic, Vector2 position, const Camera* camera) {
    if (!graphic.maskable()) return true;
    for (Ref<SceneObject> at = graphic.object(); at; at = at->parent()) {
        if (const auto canvas = at->component<Canvas>(); canvas && canvas->on() && canvas->overrideSorting()) break;
        const auto rect = at->parent() ? at->parent()->component<RectTransform>() : nullptr;
        if (!rect) continue;
        for (const UiComponent* user : rect->users())
            if (user->on() && !user->admits(position, camera)) return false;
    }
    return true;
}

void collect(Canvas& root, int number, Vector2 position, std::vector<HitInOrder>& found) {
    const auto eye = root.pointerCamera();
    const Camera* const camera = eye.get();
    if (!root.isOverlay() && (!camera || camera->target || !camera->pixels().contains(position))) return;
    const auto point = screenToLocal(root.rect(), position, camera);
    if (!point) return;
    // Negated so that nearer is greater: a canvas 5 units ahead gives -5 and beats one at -10.
    const float nearness =
        camera ? -dot(root.object()->position() - eye->object()->position(), eye->object()->forward()) : 0;

    const auto& items = root.picture().items();
    const auto& sorted = root.picture().sorted();
    for (int i = 0; i < int(items.size()); ++i) {
        const auto& [graphic, state, role] = std::tie(items[i].graphic, items[i].state, items[i].role);
        if (role == CanvasRole::unmask || !graphic->raycastTarget() || !state.blocksRaycasts) continue;
        const Matrix4& placement = state.placement;
        // Bounds can be compared with the point only in the root's plane; a tilted or raised
        // graphic goes straight to the exact test.
        const bool flat = placement(2, 0) == 0 && placement(2, 1) == 0 && placement(2, 3) == 0;
        if (flat && !boundsOf(placement, graphic->rect().localCorners()).contains(*point)) continue;
        if (!containsScreenPoint(graphic->rect(), position, camera) || !passesMasks(*graphic, position, camera))
            continue;
        // The graphic's own canvas needs the raycaster: one on the root does not serve a nested
        // canvas.
        const auto canvas = graphic->canvas();
        const auto raycaster = canvas ? canvas->object()->component<GraphicRaycaster>() : nullptr;
        if (!raycaster || !raycaster->on()) continue;
        const int sheet = int(std::find(sorted.begin(), sorted.end(), state.canvas) - sorted.begin());
        found.push_back({{graphic->object(), raycaster, eye},
                         {raycaster->sortPriority(), state.canvas->sortingOrder(), nearness, number, sheet, i}});
    }
}

} // namespace

int GraphicRaycaster::sortPriority() const {
    const auto canvas = this->canvas();
    return canvas && canvas->isOverlay() ? canvas->sortedWith()->sortingOrder() : std::numeric_limits<int>::min();
}

std::vector<PointerHit> raycastUi(Vector2 position) {
    std::vector<HitInOrder> found;
    int number = 0;
    for (Canvas* canvas : std::vector(Canvas::all()))
        if (canvas->isRoot()) collect(*canvas, number++, position, found);
    // Canvas number and item index together differ for all finds, so no two are equal and the
    // order is fixed.
    std::sort(found.begin(), found.end(), [](const HitInOrder& a, const HitInOrder& b) { return a.height > b.height; });
    std::vector<PointerHit> hits;
    for (const HitInOrder& each : found) hits.push_back(each.hit);
    return hits;
}

} // namespace stage
