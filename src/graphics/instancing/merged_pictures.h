// The pictures of things that were merged into one mesh, whose vertices say which of them they belong to. Most lie in a
// texture array, where the shader finds them by lists. Things whose picture fits into none, or would look different
// there, are drawn apart.
#pragma once
#include "stage/graphics/renderer.h"
#include <map>

namespace render_host {
struct VRPTexture;
} // namespace render_host

namespace graphics {

class MergedPictures {
public:
    // What the mesh is made of: uv has the number of the thing in the third place.
    void setMesh(std::vector<std::uint32_t> triangles, std::span<const stage::Vector3> uv);
    // Of a property: a picture for each thing, or none. Where the shader reads the property from no array, the first
    // one is for all.
    void set(stage::PropertyBlock& block, stage::Material& material, const std::string& name,
             std::span<render_host::VRPTexture* const> pictures);
    // With a sub-mesh and a copy of the material for each picture that lies in no array.
    void show(stage::MeshRenderer& renderer, const stage::Asset<stage::Material>& material) const;

private:
    std::vector<std::uint32_t> m_triangles;
    std::vector<std::uint32_t> m_things;                                      // of the vertices
    std::map<std::string, std::vector<stage::Asset<stage::Texture>>> m_apart; // by property, for each thing
};

} // namespace graphics
