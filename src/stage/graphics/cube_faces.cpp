/*
 * Draws a sky material into one face through a square view of 90 degrees, then puts the earlier
 * view back.
 */
#include "stage/graphics/cube_faces.h"
#include "stage/graphics/internal/drawing.h"
#include "stage/graphics/internal/sky.h"

namespace stage {

void drawCubeFace(const Asset<Material>& material, const Asset<RenderTarget>& cube, int face, int level) {
    Drawing& drawing = Drawing::instance();
    const ViewConstants before = drawing.view();
    drawing.setTarget({cube, level, face}, nullptr);
    // Slices run on through several cubes, six each: slice 8 is face 2 of the second.
    drawing.setView(cubeFaceView(face % 6, {}), Matrix4::perspective(90, 1, 0.1f, 10));
    drawSky(material);
    drawing.setView(before);
}

} // namespace stage
