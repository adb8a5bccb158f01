// Makes what the engine knows of voxel maps and of terrain, for tests and demo worlds.
#pragma once
#include "native/engine/builders/entity.h"
#include "native/engine/builders/list.h"
#include <memory>

namespace standin {

struct VoxelMeshConfig {
    Text spotMeshName;
    std::vector<int> meshes;      // ids that our side gave
    std::vector<void*> materials; // material sets of the engine
};

inline void* createVoxelSpotDefinition(Control& engine, int spotType, eVoxelSpotDefinitionType type,
                                       const std::vector<VoxelMeshConfig>& content) {
    void* const definition = engine.create(kType_sVoxelSpotDefinition);
    std::vector<Value> configs;
    for (const auto& [name, meshes, materials] : content) {
        void* const config = engine.create(kType_sVoxelMeshConfig, definition);
        engine.set(config, "spotMeshName", name);
        setList(engine, config, "meshesCount", "getMesh", std::vector<Value>(meshes.begin(), meshes.end()));
        setList(engine, config, "materialsCount", "getMaterial",
                std::vector<Value>(materials.begin(), materials.end()));
        configs.push_back(config);
    }
    engine.set(definition, "spotTypeId", spotType);
    engine.set(definition, "spotDefinitionType", type);
    setList(engine, definition, "meshConfigCount", "getMeshConfig", std::move(configs));
    return definition;
}

// The memory of a terrain's volume, and how much of it holds stored data.
struct VolumeMemory {
    std::size_t capacity;
    int stored = 0;
};

// What an entity's terrain answers. Its memory stays in place while it lives. What our side writes is what it then
// reads.
inline void describeTerrain(Control& engine, void* terrain, int size, int height, int depth, VolumeMemory ground,
                            VolumeMemory water) {
    const auto writable = [&](std::string getter, std::string setter, Value value) {
        engine.set(terrain, getter, value);
        engine.set(terrain, setter, [&engine, terrain, getter](const Arguments& arguments) {
            engine.set(terrain, getter, arguments[0]);
            return nullptr;
        });
    };
    writable("size", "setSize", size);
    writable("height", "setHeight", height);
    writable("depth", "setDepth", depth);
    writable("syncCollisionAfterCreation", "setSyncCollisionAfterCreation", false);

    const auto memory = [&](std::string address, std::string stored, VolumeMemory volume) {
        engine.set(terrain, stored, volume.stored);
        engine.set(terrain, address, [block = std::make_shared<Bytes>(volume.capacity)](const Arguments&) {
            return static_cast<void*>(block->data());
        });
    };
    engine.set(terrain, heldBytes, ground.capacity + water.capacity);
    memory("memoryDataBase", "memoryDataSize", ground);
    memory("waterMemoryDataBase", "waterMemoryDataSize", water);
}

inline void* addTerrain(Control& engine, void* entity, int size, int height, int depth, VolumeMemory ground,
                        VolumeMemory water) {
    void* const terrain = addComponent(engine, entity, kType_sTerrainComponent);
    describeTerrain(engine, terrain, size, height, depth, ground, water);
    return terrain;
}

} // namespace standin
