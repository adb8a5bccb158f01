/*
 * Keeps meshes in a list whose positions are the ids, with a second list of freed positions to
 * fill again. Adding takes from the end of the free list before the mesh list grows, and setting
 * an empty entry puts a position there.
 */
#include "render_host/meshes/mesh_resource_container.h"
#include "bindings/render_api/classes.h"
#include "render_host/s_mirel_render_api.h"
#include "stage/scene/of_app.h"

namespace render_host {

// After ids 1 and then 0 of three are freed, the next calls return 0, 1 and 3.
int MeshResourceContainer::Add(Entry entry) {
    if (m_slots.empty()) {
        m_meshes.push_back(std::move(entry));
        return Count() - 1;
    }
    const int id = m_slots.back();
    m_slots.pop_back();
    m_meshes[id] = std::move(entry);
    return id;
}

void MeshResourceContainer::SetItem(int id, Entry entry) {
    if (id < 0 || id >= Count()) return;
    // Only a slot that held something is noted, so clearing it twice in a row does not offer its
    // id twice.
    if (!entry && m_meshes[id]) m_slots.push_back(id);
    m_meshes[id] = std::move(entry);
}

MeshResourceContainer& meshResources() {
    // The ids are known to one engine only: the next one begins with none.
    struct OfEngine {
        engine::sMirelRenderApi owner;
        MeshResourceContainer meshes;
    };
    OfEngine& own = stage::ofApp<OfEngine>();
    // The record is replaced as a whole, so the old entries go with their owner and ids start at 0
    // again.
    if (!own.owner) own = {engine::sMirelRenderApi::instance(), {}};
    return own.meshes;
}

MeshResourceContainer::Entry findMesh(int id) { return meshResources().Item(id); }

} // namespace render_host
