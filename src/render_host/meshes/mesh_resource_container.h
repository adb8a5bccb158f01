// The meshes that the engine has sent, by the ids that it was given for them.
#pragma once
#include "bindings/resources/mesh_data.h"
#include "stage/graphics/mesh.h"
#include <map>
#include <memory>

namespace render_host {

struct MeshResource {
    std::map<int, stage::Asset<stage::Mesh>> m_lodMeshes; // by level of detail, 0 is the finest; without gaps
    std::vector<engine::MeshBone> m_bones;                // none without a skin
    stage::Vector3 m_extent;
};

class MeshResourceContainer {
public:
    using Entry = std::shared_ptr<MeshResource>; // several ids may share one

    // Ids that were freed are used again first, the last one before all others.
    int Add(Entry entry);
    Entry Item(int id) const { return id >= 0 && id < Count() ? m_meshes[id] : nullptr; }
    // None frees the id.
    void SetItem(int id, Entry entry);
    int Count() const { return int(m_meshes.size()); }

private:
    std::vector<Entry> m_meshes;
    std::vector<int> m_slots; // free ones
};

MeshResourceContainer& meshResources();
// None for an id that is not in use.
std::shared_ptr<MeshResource> findMesh(int id);

} // namespace render_host
