#include "stage/ui/canvas_renderer.h"
#include "stage/ui/canvas_picture.h"

namespace stage {
namespace {

// None while it is off, or drawn on the screen.
Ref<Canvas> shown(const SceneObject& object) {
    const auto canvas = object.component<Canvas>();
    return canvas && canvas->on() && !canvas->isOverlay() ? canvas : nullptr;
}

} // namespace

Bounds CanvasRenderer::bounds() const {
    const auto canvas = shown(*object());
    return canvas ? canvas->root()->picture().bounds(*canvas) : Bounds{object()->position(), {}};
}

void CanvasRenderer::draw(DrawQueue& queue) const {
    if (const auto canvas = shown(*object()); canvas && !queue.forShadows())
        canvas->root()->picture().draw(queue, *canvas);
}

} // namespace stage
