// The level that holds voxel maps, and maps as the engine would attach them.
#pragma once
#include "stage/graphics/renderer.h"
#include "stage/scene/scenes.h"
#include "support/app.h"
#include "support/log_recorder.h"
#include "voxel/map/mesh_stores.h"
#include "voxel/map/s_voxel_render_delegate.h"
#include "voxel/map/voxel_core.h"
#include "voxel/map/voxel_map.h"
#include "voxel/start.h"
#include <gmock/gmock.h>

// Builds a running app with a voxel level in it, then gives tests the steps to make a map, fill
// it, choose how its types look and attach it to the renderer. The constructor leaves the level in
// place after one step, so a test body starts from there. The helpers are static and work on the
// map passed in or on engine-wide stores; the fixture itself keeps no map, so a test must hold its
// own.
class VoxelTest : public AppTest {
protected:
    // The values follow the order of the entries in types, from 0 for ground to 2 for fence; keep
    // both in step.
    enum Type { ground, rock, fence, none = -1 };

    VoxelTest() {
        stage::newObject("Art");
        voxel::addVoxelLevel();
        step();
    }

    static constexpr std::string_view types = R"([{"name": "ground", "spot_definition_type": {"Corner": "Simple20"}},
        {"name": "rock", "spot_definition_type": {"Corner": "Simple20"}},
        {"name": "fence", "spot_definition_type": {"Center": "Guardrails"}}])";

    // Empty, in chunks of 8 cells.
    static voxel::Native::Map newMap(int width, int height = 8) {
        // Sizes are narrowed to 16 bits, so larger values would not survive the cast.
        return voxel::Native::new_voxel_map(std::int16_t(width), std::int16_t(height), {8, 8, 8}, types.data(),
                                            unsigned(types.size()));
    }
    static void fill(const voxel::Native::Map& map, stage::Int3 from, stage::Int3 to, int type) {
        const std::int32_t north = 0;
        const std::uint8_t subtype = 0;
        // Both corners are included: from {0,0,0} to {1,0,0} sets two spots. If to is below from
        // on some axis, nothing is set.
        for (int x = from.x; x <= to.x; ++x)
            for (int y = from.y; y <= to.y; ++y)
                for (int z = from.z; z <= to.z; ++z) {
                    const auto spot = voxel::FFiVector3_short::from({x, y, z});
                    voxel::Native::set_voxel_map_spots(map, 1, &spot, &type, &north, &subtype);
                }
    }

    // A square that looks along -x, with as many vertices more as said.
    static stage::Asset<stage::Mesh> square(int more = 0) {
        const auto mesh = stage::makeAsset<stage::Mesh>();
        std::vector<stage::Vector3> positions{{0, 0, 0}, {0, 1, 0}, {0, 1, 1}, {0, 0, 1}};
        std::vector<std::uint32_t> indices{0, 2, 1, 0, 3, 2};
        for (int i = 0; i < more; ++i) {
            positions.push_back({0, 0, 0});
            // Each extra vertex gets a triangle that uses it three times, so it has no area. With
            // more = 1 there are 5 vertices and the added indices are 4, 4, 4.
            indices.insert(indices.end(), 3, std::uint32_t(positions.size()) - 1);
        }
        mesh->setPositions(positions);
        mesh->setNormals(std::vector(positions.size(), stage::Vector3{-1, 0, 0}));
        mesh->setTriangles(indices);
        return mesh;
    }
    using Material = stage::Asset<stage::Material>;
    // Whatever stands where, the type looks like this.
    static void show(int type, const stage::Asset<stage::Mesh>& mesh, std::vector<Material> materials = {material()}) {
        voxel::MeshConfigurations looks;
        // Keys run from "0" to "255", all with the same mesh and materials.
        for (int id = 0; id < 256; ++id) looks[std::to_string(id)] = {mesh, materials};
        // Fence is the one type defined by Center, so its looks go to the other store.
        if (type == fence)
            voxel::CenterMeshes::Instance()->SetMeshConfig(type, std::move(looks));
        else
            stage::findComponent<voxel::cornerMeshes>()->SetSpotType(type, std::move(looks));
    }
    static const Material& material() {
        static const auto only = stage::makeAsset<stage::Material>();
        return only;
    }

    static void attach(const voxel::Native::Map& map) { voxel::sVoxelRenderDelegate::attachVoxelMap(map->get()); }
    static void detach() { voxel::sVoxelRenderDelegate::attachVoxelMap(nullptr); }
    static int waiting() { return voxel::sVoxelRenderDelegate::getVoxelMapUpdateChunkCount(nullptr); }
    // The combined objects that show maps.
    static std::vector<stage::Ref<stage::SceneObject>> shown() { return stage::findAllTagged("VoxelMap"); }

    // Being a member, it is constructed before the constructor body runs, so it already exists
    // while the level is added.
    LogRecorder log;
};
