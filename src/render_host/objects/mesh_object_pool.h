// The objects that show meshes: plain ones, and groups of levels of detail with such an object below them for each.
// Released ones are kept by their number of levels.
#pragma once
#include "foundation/singleton.h"
#include "render_host/objects/game_object_pool.h"
#include "render_host/objects/rendering_object.h"
#include <array>

namespace render_host {

class MeshObjectPool : public foundation::BehaviourSingleton<MeshObjectPool> {
public:
    // With a level for each of the mesh, at most 8, or plain. It looks like the default material and shows nothing yet.
    Object Create(int meshId, bool enableLod);
    // Puts the mesh on it, and changes the levels as the engine wants it for the entity.
    static void updateObject(const Object& object, const engine::cGameEntity& entity, int meshId);
    void releaseObject(const Object& object);
    // For an entity whose mesh, or whose wish for levels, has changed. Another number of levels takes another object,
    // with the name, the mark, the layer and the place of the former one.
    Object switchOrUpdateMeshObject(const Object& object, const engine::cGameEntity& entity, int meshId,
                                    bool enableLod);
    // Destroys what waits in the pools.
    void ReleasePool() {
        for (GameObjectPool& pool : m_Pools) pool.ReleaseAll();
    }

private:
    static constexpr int mostLevels = 8;
    static int levelsFor(int meshId, bool enableLod);
    Object getOrCreateObjectByLod(int levels);

    std::array<GameObjectPool, mostLevels + 1> m_Pools;
};

// Takes the mesh off it and makes it look like the default material: nothing of an entity may show through on the next.
void resetMeshRenderObject(const Object& object);

} // namespace render_host
