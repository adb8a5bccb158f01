// The engine's terrain, shown by the terrain room.
#pragma once
#include "bindings/audio_voxel_gizmo/classes.h"
#include "foundation/sandbox_behaviour.h"
#include "native/engine/builders/voxels.h"
#include "render_host/materials/render_manager.h"
#include "render_host/render_host_test.h"
#include "settings/setting.h"
#include "terrain/start.h"
#include "terrain/terrain_manager.h"
#include <map>
#include <set>

class TerrainTest : public RenderHostTest {
protected:
    using Object = stage::Ref<stage::SceneObject>;

    // The base class is built first, so `app` is there when the terrain is started in it, and a
    // test body finds both ready.
    TerrainTest() { terrain::startTerrain(app); }

    // Of `side` voxels and one more to all sides, so high and deep, too; where `stored` is 0, nothing lies in the
    // memory.
    void* entity(int side = 40, int stored = 0, std::size_t room = 0) {
        void* const made = standin::createEntity(engine, engine::kType_cTerrainObject, "hills");
        // Without a given room, the memory has a place for each voxel: a side of 40 makes 41 * 41
        // * 41 = 68921 of them. The cast comes first, so that the product is reckoned in
        // std::size_t and not in int.
        if (!room) room = std::size_t(side + 1) * (side + 1) * (side + 1);
        // The same two amounts go in twice, as bytes at eight to a voxel and as counts, and have
        // to agree.
        component = standin::addTerrain(engine, made, side, side / 2, side / 2, {room * 8, stored * 8}, {room, stored});
        // Both setters share one answer, which files the handle under the setter's name. `handle`
        // is captured by value, as the loop variable changes.
        for (const char* handle : {"setVolumeHandle", "setVolumeWaterHandle"})
            engine->set(component, handle, [this, handle](const standin::Arguments& given) {
                volumes[handle] = given[0].as<unsigned>();
                return nullptr;
            });
        return made;
    }
    // At the origin, unturned and unscaled, so that heights() reads the terrain's own heights. The
    // id is the one that release() needs later.
    Object show(void* entity, int id = 1) {
        call.createObject(api, entity, id, {}, {0, 0, 0, 1}, {1, 1, 1});
        return render_host::tryGetRenderGameObject(id);
    }
    void release(int id = 1) { call.releaseObject(api, {}, id); }

    static stage::Ref<terrain::Volume> volume(const Object& object, std::string_view name = "Terrain Volume") {
        return object->find(name)->component<terrain::Volume>();
    }
    // Holders whose mesh has no vertices are left out, so an empty result means that there is
    // nothing to draw.
    static std::vector<stage::Asset<stage::Mesh>> meshes(const Object& object) {
        std::vector<stage::Asset<stage::Mesh>> found;
        for (const auto& holder : object->componentsBelow<stage::MeshHolder>(true))
            if (holder->sharedMesh()->vertexCount() > 0) found.push_back(holder->sharedMesh());
        return found;
    }

    // At which there are vertices, in the world.
    static std::set<float> heights(const Object& object) {
        std::set<float> found;
        for (const auto& holder : object->componentsBelow<stage::MeshHolder>(true))
            for (const auto& place : holder->sharedMesh()->positions())
                found.insert(holder->object()->localToWorld().point(place).y);
        return found;
    }

    // Set by entity() and null before it; a second entity replaces the first one here.
    void* component = nullptr;
    std::map<std::string, unsigned> volumes; // that the engine was given
};
