/*
 * Hands a draw queue on to the picture of the root canvas, which draws only what is sorted with
 * the canvas shown here.
 */
#include "stage/ui/canvas_renderer.h"
#include "stage/ui/canvas_picture.h"

namespace stage {

void CanvasRenderer::show(const Ref<Canvas>& canvas) {
    m_canvas = canvas;
    if (canvas) setSortingOrder(canvas->sortingOrder());
}

Bounds CanvasRenderer::bounds() const {
    return m_canvas ? m_canvas->root()->picture().bounds(*m_canvas) : Bounds{object()->position(), {}};
}

// Whatever is on it.
Vector3 CanvasRenderer::sortPoint() const { return object()->position(); }

void CanvasRenderer::draw(DrawQueue& queue) const {
    if (!m_canvas || !m_canvas->on() || queue.forShadows()) return;
    const auto root = m_canvas->root();
    // A root in camera mode appears in the queue of its world camera alone.
    if (root->mode() == CanvasMode::camera && root->worldCamera().get() != &queue.camera()) return;
    root->picture().draw(queue, *m_canvas);
}

} // namespace stage
