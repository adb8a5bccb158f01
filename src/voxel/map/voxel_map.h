// One map of the native library `voxel_core`, and the chunks that show it. Edits wait for the end of the frame; then
// the library says which chunks have changed, and they are built anew one after the other.
#pragma once
#include "voxel/map/chunk.h"
#include "voxel/map/native.h"
#include <deque>
#include <map>

namespace stage {
class TextAsset;
}

namespace voxel {

class VoxelMap {
public:
    // An empty one, as large as said; cells are as many along z as along x.
    VoxelMap(const stage::Ref<VoxelCore>& voxelCore, std::int16_t width, std::int16_t height,
             FFiVector3_byte chunkSize);
    // As the library has stored it.
    VoxelMap(const stage::Ref<VoxelCore>& voxelCore, const stage::TextAsset& stored, FFiVector3_byte chunkSize);
    // One that belongs to the engine, below a root of its own.
    VoxelMap(const stage::Ref<VoxelCore>& voxelCore, native::VoxelCoreMap* map);

    std::int16_t width = 0, height = 0;
    // Lets go of the library's map once all is built: the engine may free it any time.
    bool autoReleaseAfterUpdateChunk = false;
    int updateChunkCountFrame = 1;

    void Update();
    int GetUpdateChunkListCount() const { return int(updateChunkList.size()); }
    // With all that shows it.
    void Dispose();

    bool IsInBounds(int x, int y, int z) const { return IsInBounds({x, y, z}); }
    bool IsInBounds(stage::Int3 coord) const;
    int GetSpotIdBySpotCoord(int x, int y, int z) const; // -1 outside
    // The normal of the face that it is put against, and the letter of a subtype. A type of -1 empties the spot.
    void EnableSpot(stage::Int3 coord, int spotType, stage::Int3 impactSurfaceNormal = {0, 1, 0}, int subtypeId = 0);
    void DisableSpot(stage::Int3 coord);

    // As the library knows it: edits of this frame do not count yet. -1 is none.
    int GetSpotTypeBySpotCoord(stage::Int3 coord) const;
    bool IsSpotEnabled(stage::Int3 coord) const { return GetSpotTypeBySpotCoord(coord) != -1; }
    int GetSpotTypeByName(const std::string& name) const;
    SpotDefinitionType GetSpotDefinitionType(int spotType) const;
    CenterType GetCenterType(int spotType) const;
    void SetOrigin(stage::Int3 origin);
    RaycastResult Raycast(stage::Vector3 startPosition, stage::Vector3 forwardDirection, float maxDistance,
                          int spotTypeLayer, bool invertLayer) const;

private:
    VoxelMap(const stage::Ref<VoxelCore>& voxelCore, Native::Map map, stage::Ref<stage::SceneObject> root);
    void UpdateSpotChanges();
    void UpdateChunks();
    void UpdateChunkMeshInfos(Chunk& chunk) const;
    void RegenerateRenderDataIfNeeded();
    SpotDirection forwardDirectionOf(int spotType, stage::Int3 impactSurfaceNormal) const;

    stage::Ref<VoxelCore> voxelCore;
    Native::Map voxelMapHandle; // none once it was let go
    stage::Ref<stage::SceneObject> voxelMapRoot;
    std::map<ChunkTransform, Chunk> chunks;
    std::deque<Chunk*> updateChunkList;
    struct HashCoord {
        std::size_t operator()(const FFiVector3_short& coord) const {
            return std::size_t(std::uint16_t(coord.x)) | std::size_t(std::uint16_t(coord.y)) << 16 |
                   std::size_t(std::uint16_t(coord.z)) << 32;
        }
    };
    Dictionary<FFiVector3_short, SpotChanges, HashCoord> spotIdToSpotChanges;
};

} // namespace voxel
