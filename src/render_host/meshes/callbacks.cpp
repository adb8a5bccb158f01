// The engine's meshes. Whoever shows one holds the mesh itself: an update fills it anew, a release destroys it.
#include "bindings/resources/classes.h"
#include "render_host/meshes/fill_mesh.h"
#include "render_host/meshes/skinned_vertices.h"
#include "render_host/s_mirel_render_api.h"
#include "settings/setting.h"
#include "stage/core/error.h"
#include <utility>

namespace render_host {

namespace {

// `id` names new levels, -1 before there is one.
void build(MeshResource& entry, const engine::sMeshResource& resource, int id) {
    engine::MeshData data = engine::readMesh(resource);
    auto& meshes = entry.m_lodMeshes;
    const int levels = int(data.levels.size());
    // Drops levels that the new data lacks: going from three to two erases level 2.
    meshes.erase(meshes.lower_bound(levels), meshes.end());
    for (int level = 0; level < levels; ++level) {
        auto& mesh = meshes[level];
        if (mesh) {
            // The mesh object and its name stay, so whoever holds it sees the new content.
            mesh->clear();
            continue;
        }
        mesh = stage::makeAsset<stage::Mesh>();
        mesh->name = std::to_string(id);
    }
    entry.m_bones = std::move(data.bones);
    if (data.placeholder) {
        // Only level 0 gets the placeholder. Further levels stay empty, and `m_extent` keeps its
        // former value.
        if (levels) fillWithPlaceholder(*meshes[0]);
        return;
    }

    const bool isCharacter = resource.characterMeshFlag(), compact = resource.runTimeCookedCharacterMeshFlag();
    // The copy is given up only under `OnlyPlayer`, and then only for resources not marked as
    // readable.
    const bool keepsCopy = !settings::setting().OnlyPlayer || resource._isPlatformReadable();
    for (auto& [level, mesh] : meshes) {
        const engine::MeshLevel& content = data.levels[level];
        compact ? fillMeshCompactly(*mesh, content) : fillMesh(*mesh, content, isCharacter);
        if (!content.skin.empty())
            for (const engine::MeshBone& bone : entry.m_bones) mesh->bindPoses.push_back(bone.bindPose);
        // Stands before `dropCopy`, while the mesh still has its copy.
        if (!content.skin.empty()) skinnedVertices().AddMesh(mesh);
        if (!keepsCopy) mesh->dropCopy();
    }
    entry.m_extent = data.extent;
}

} // namespace

// A resource whose `platformId` is already known isn't built again: the new id shares the existing
// entry, so an update through either id shows in both. A null resource gives -1.
int sMirelRenderApi::createMesh(engine::sMeshResource resource) {
    if (!resource) return -1;
    if (const auto present = findMesh(resource.platformId())) return meshResources().Add(present);
    const auto entry = std::make_shared<MeshResource>();
    build(*entry, resource, -1);
    return meshResources().Add(entry);
}

void sMirelRenderApi::updateMesh(engine::sMeshResource resource, int id) {
    if (!resource) return;
    const auto entry = findMesh(id);
    // Unlike release, unload and renaming, which ignore an unknown id, an update throws.
    if (!entry) throw stage::KeyMissing(stage::format("there is no mesh {0} to update", id));
    build(*entry, resource, id);
}

void sMirelRenderApi::releaseMesh(int id) {
    const auto entry = findMesh(id);
    if (!entry) return;
    meshResources().SetItem(id, nullptr);
    // The map is emptied before the meshes are destroyed, so that others who share the entry find
    // no destroyed meshes in it.
    for (const auto& [level, mesh] : std::exchange(entry->m_lodMeshes, {}))
        if (mesh) {
            // Taken out of the skinned vertices while the mesh still exists.
            skinnedVertices().RemoveMesh(mesh);
            mesh->destroy();
        }
}

// Lets go of the meshes without destroying them: whoever shows one keeps it. The id stays valid,
// and a later update makes new meshes.
void sMirelRenderApi::unloadMesh(int id) {
    if (const auto entry = findMesh(id)) entry->m_lodMeshes.clear();
}

void sMirelRenderApi::updateMeshDebugName(int id, engine::Text debugName) {
    const auto entry = findMesh(id);
    if (!entry || !stage::hasText(debugName)) return;
    // "tree" gives "tree_lod0", "tree_lod1" and so on. Levels that a later update adds are named
    // by number again.
    for (const auto& [level, mesh] : entry->m_lodMeshes)
        if (mesh) mesh->name = stage::format("{0}_lod{1}", debugName, level);
}

} // namespace render_host
