// Shows a canvas in the world, or before a camera, among all else that is there. The UI adds them to the object of the
// root: one for each canvas that is sorted on its own.
#pragma once
#include "stage/graphics/renderer.h"

namespace stage {

class Canvas;

class CanvasRenderer : public Renderer {
public:
    // None draws nothing.
    void show(const Ref<Canvas>& canvas);

    Bounds bounds() const override;
    void draw(DrawQueue& queue) const override;
    Vector3 sortPoint() const override;

private:
    Ref<Canvas> m_canvas;
};

} // namespace stage
