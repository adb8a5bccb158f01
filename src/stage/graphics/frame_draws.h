// Draws without a scene object, for one frame.
#pragma once
#include "stage/graphics/material.h"
#include "stage/graphics/mesh.h"
#include <deque>

namespace stage {

class Camera;

struct FrameDraw {
    Asset<Mesh> mesh{}; // none: as many vertices as said, which the shader places
    int subMesh = 0;
    Asset<Material> material;
    std::vector<Matrix4> placements{1}; // an instance each
    PropertyBlock block{};              // lists in it may have an entry for each instance

    Topology topology = Topology::triangles;
    int vertices = 0;
    int times = 1;                  // each placement, told apart by the shader alone
    std::optional<Bounds> bounds{}; // of all of it; none: always drawn

    int layer = 0;
    Ref<Camera> camera{}; // none: all
    bool castsShadows = true, receivesShadows = true;
};

// Asked for up to the end of all late updates, it shows in this frame; while pictures are drawn, only in those to come.
void drawOnce(FrameDraw draw);

// Those of this frame.
std::deque<FrameDraw>& frameDraws(); // pictures point into it while more are asked for

} // namespace stage
