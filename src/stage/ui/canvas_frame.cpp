#include "stage/ui/canvas_frame.h"
#include "stage/device/platform.h"
#include "stage/graphics/pipeline.h"
#include "stage/ui/canvas_picture.h"
#include "stage/ui/canvas_renderer.h"
#include "stage/ui/layout.h"
#include <algorithm>

namespace stage {
namespace {

std::vector<Ref<Canvas>> roots() {
    std::vector<Ref<Canvas>> roots;
    for (Canvas* canvas : Canvas::all())
        if (canvas->isRoot()) roots.push_back(canvas);
    return roots;
}

void showInWorld(Canvas& root) {
    const auto sorted = root.isOverlay() ? std::vector<Canvas*>() : root.picture().sorted();
    auto renderers = root.object()->components<CanvasRenderer>();
    while (renderers.size() < sorted.size()) renderers.push_back(root.object()->add<CanvasRenderer>());
    for (std::size_t i = 0; i < renderers.size(); ++i) renderers[i]->show(i < sorted.size() ? sorted[i] : nullptr);
}

} // namespace

void fitCanvases() {
    for (const auto& root : roots())
        if (root) root->fit();
}

void prepareCanvases() {
    fitCanvases();
    layOutMarked();
    const auto prepare = [](const Ref<Canvas>& root) {
        if (!root) return;
        guard([&] { return "drawing the canvas '" + root->object()->name + "'"; },
              [&] {
                  root->picture().prepare();
                  showInWorld(*root);
              });
    };
    // Twice: a letter that is new on one canvas may move those of its font on the others.
    for (int round = 0; round < 2; ++round)
        for (const auto& root : roots()) prepare(root);
}

void lookAtScreen(CommandList& list) {
    const Int2 screen = platform().screen.size();
    const float width = float(screen.x), height = float(screen.y);
    constexpr float reach = 10000; // to both sides of z 0
    list.clearDepth();
    list.setViewport({0, 0, width, height});
    list.setView(Matrix4::view({0, 0, -reach}, {}), Matrix4::orthographic(0, width, 0, height, 0, 2 * reach));
}

namespace {

using Overlays = std::vector<std::pair<Canvas*, CanvasPicture*>>;

Overlays overlays(bool phones) {
    Overlays overlays;
    for (const auto& root : roots()) {
        if (!root->isOverlay() || (root->sortingOrder() >= ofPhone) != phones) continue;
        root->picture().prepare(); // cameras may have changed something
        for (Canvas* canvas : root->picture().sorted()) overlays.emplace_back(canvas, &root->picture());
    }
    std::stable_sort(overlays.begin(), overlays.end(),
                     [](const auto& a, const auto& b) { return a.first->sortingOrder() < b.first->sortingOrder(); });
    return overlays;
}

void draw(CommandList& list, const Overlays& overlays) {
    if (overlays.empty()) return;
    lookAtScreen(list);
    for (const auto& [canvas, picture] : overlays) picture->draw(list, *canvas);
}

} // namespace

void drawOverlays(CommandList& list) { draw(list, overlays(false)); }

void drawPhone() {
    const Overlays phones = overlays(true);
    if (phones.empty()) return;
    CommandList list;
    list.setTarget(screenTarget());
    draw(list, phones);
    list.execute();
}

} // namespace stage
