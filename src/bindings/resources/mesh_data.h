// What a mesh resource of the engine holds, copied out of it.
#pragma once
#include "stage/core/maths.h"
#include "stage/core/text.h"
#include "stage/graphics/formats.h"
#include <vector>

namespace engine {

class sMeshResource;

struct MeshSkin {
    float bones[4], weights[4]; // the bones are whole numbers
};

// One level of detail. A stream has an element for each vertex, or none at all.
struct MeshLevel {
    std::vector<stage::Vector3> positions;
    std::vector<std::uint32_t> indices; // three a triangle, each names a vertex
    std::vector<stage::Vector3> normals;
    std::vector<stage::Vector2> uvs[3];
    std::vector<stage::ByteColor> colors;
    std::vector<MeshSkin> skin;
    std::vector<stage::Vector4> tangents;
};

struct MeshBone {
    stage::OptText name;
    std::int32_t parent;     // below 0 for the shown object itself
    stage::Matrix4 bindPose; // from the mesh to the bone
};

struct MeshData {
    std::vector<MeshLevel> levels; // the finest first; those behind the engine's last one are empty
    bool placeholder = false;      // the finest level has nothing to show, and nothing more was read
    std::vector<MeshBone> bones;   // none when the finest level has no skin
    stage::Vector3 extent;
};

// A level whose positions or triangles cannot be had is a format error. Any other stream may be missing.
MeshData readMesh(const sMeshResource& resource);
std::vector<MeshBone> readBones(const sMeshResource& resource);

} // namespace engine
