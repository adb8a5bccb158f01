// Says how a scene holds its voxel map: how large it is, what it is drawn from, and where in the tree its content goes.
#pragma once
#include "stage/core/event.h"
#include "stage/scene/resources.h"
#include "voxel/map/records.h"
#include "voxel/only_instance.h"
#include <iosfwd>

namespace voxel {

enum class VoxelRenderMode : std::int32_t { Chunk, Instanced };

using OnVoxelEdgeLineDirty = stage::Event<>;

class VoxelMapData : public stage::SharedAsset {
public:
    stage::Asset<stage::TextAsset> voxelMapTxt; // what the native library has stored, bytes as they are
    stage::Asset<stage::Template> voxelMapPrefab;

    void SetVoxelMapTxt(stage::Asset<stage::TextAsset> text) { voxelMapTxt = std::move(text); }
    void SetVoxelMapPrefab(stage::Asset<stage::Template> prefab) { voxelMapPrefab = std::move(prefab); }
};

class levelGenerator : public OnlyInstance<levelGenerator> {
public:
    static constexpr const char* VOXEL_MAP_ROOT_NAME = "VoxelMapRoot";
    static constexpr const char* COMBINED_MESHES_ROOT_NAME = "combinedMeshesRoot";
    static constexpr const char* VOXEL_OBJECTS_ROOT_NAME = "VoxelObjectsRoot";
    static constexpr const char* voxelMapTag = "VoxelMap"; // what shows a map, down to each mesh
    static constexpr int MAX_VERTEX_COUNT = 60000;         // of one mesh of a chunk

    VoxelRenderMode renderMode = VoxelRenderMode::Chunk;
    std::int16_t width = 5, height = 10; // in cells, the width along x and z
    stage::Asset<stage::TextAsset> voxelMap;
    stage::Asset<VoxelMapData> voxelMapData;
    int chunkWidth = 6, chunkHeight = 6;
    bool loadVoxelMapOnStartUp = true;
    OnVoxelEdgeLineDirty onVoxelEdgeLineDirty;

    void onWake() override;
    void onStart() override;

    // They go with the map that is shown, and come again for the next.
    const stage::Ref<stage::SceneObject>& GetVoxelMapRoot() { return findRoots(), voxelMapRoot; }
    const stage::Ref<stage::SceneObject>& GetCombinedMeshesRoot() { return findRoots(), combinedMeshesRoot; }
    const stage::Ref<stage::SceneObject>& GetVoxelObjectsRoot() { return findRoots(), voxelObjectsRoot; }
    int GetChunkWidth() const { return chunkWidth; }
    int GetChunkHeight() const { return chunkHeight; }
    FFiVector3_byte GetChunkSize() const;
    stage::Vector3 GetChunkSizeFloat() const;

    bool IsInBounds(stage::Int3 coords) const;
    int GetSpotIdByCoords(stage::Int3 coords) const;
    int GetSpotIdByCoords(int x, int y, int z) const { return GetSpotIdByCoords({x, y, z}); }
    // Of a point where cells meet: there is one more of them along each side.
    int GetVPointIdByCoords(stage::Int3 coords) const;
    stage::Int3 GetChunkCoordBySpotCoord(stage::Int3 spotCoord) const;
    stage::Int3 GetChunkCoordByVPointCoord(stage::Int3 vpointCoord) const;

    // All voxel objects: their number, then a line each.
    void WriteVoxelObjects(std::ostream& writer);
    void SetVoxelMap() { voxelMap = voxelMapData->voxelMapTxt; }
    static void DestoryVoxelMap(); // of whatever map the scene shows

private:
    void findRoots();

    stage::Ref<stage::SceneObject> voxelMapRoot, combinedMeshesRoot, voxelObjectsRoot;
};

} // namespace voxel
