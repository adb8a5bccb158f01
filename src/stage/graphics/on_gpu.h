// What meshes, textures and buffers have in the graphics memory once they have been used there. For the source files of
// this folder only.
#pragma once
#include "stage/graphics/gl.h"
#include "stage/graphics/mesh.h"
#include "stage/graphics/texture.h"

namespace stage {

struct MeshOnGpu {
    GlName vertices, indices, vertexArray;
    bool current = false;
};

struct TextureOnGpu {
    GlName texture;
    bool current = false;
};

} // namespace stage
