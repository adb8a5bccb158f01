// The vertices of skinned meshes, for whoever bends them all at once before anything is drawn. Meshes that come while
// nobody wants to are not kept.
#pragma once
#include "stage/graphics/mesh.h"
#include <unordered_map>

namespace render_host {

struct SkinnedVertices {
    struct Geometry {
        stage::Vector4 position, normal, weight;
    };

    bool wanted = false;
    std::unordered_map<stage::Asset<stage::Mesh>, std::vector<Geometry>> m_Meshes;
    bool m_IsGeometryDirty = false;

    // One that still has its copy in memory. Again when it is filled anew.
    void AddMesh(const stage::Asset<stage::Mesh>& mesh);
    void RemoveMesh(const stage::Asset<stage::Mesh>& mesh);
};
SkinnedVertices& skinnedVertices();

} // namespace render_host
