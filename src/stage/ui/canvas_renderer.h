// Shows a canvas in the world, or before a camera, among all else that is there. The canvas adds it by itself.
#pragma once
#include "stage/graphics/renderer.h"

namespace stage {

class CanvasRenderer : public Renderer {
public:
    Bounds bounds() const override;
    void draw(DrawQueue& queue) const override;
};

} // namespace stage
