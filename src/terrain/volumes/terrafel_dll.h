// The terrain library as operations that answer what they found. A status other than success becomes an exception.
#pragma once
#include "engine_api/records/terrain.h"
#include "stage/core/error.h"
#include "terrain/volumes/values.h"
#include <optional>
#include <span>

namespace terrain {

// The root of what the operations below throw. VolumeData::open catches this type and logs the
// failure, and Volume::shownRegion catches it to forget a handle that no longer names a volume.
class TerrafelException : public stage::Error {
public:
    explicit TerrafelException(const std::string& message = "") : Error(message) {}
    // Keeps only the inner text, not the exception itself: "open" round "no file" reads "open: no
    // file".
    TerrafelException(const std::string& message, const std::exception& inner) : Error(message + ": " + inner.what()) {}
};
// The library, or an entry of it, is not there.
class TerrafelInstallationException : public TerrafelException {
    using TerrafelException::TerrafelException;
};

using VolumeHandle = std::uint32_t;
using NodeHandle = std::uint32_t;
using native::TfOctreeNode;

// Decides how closing a volume treats its override chunks: ReadWrite accepts them, ReadOnly
// discards them.
enum class WritePermissions : std::uint32_t { ReadOnly, ReadWrite };

// Center, radii and amount must be given by whoever makes one, since only shape and material start
// with a value, 0.
struct Brush {
    stage::Vector3 center;
    float innerRadius, outerRadius;
    float amount;
    std::uint32_t shape = 0, material = 0;
};

namespace TerrafelDLL {

// The volume data passes targetBytes in bytes, such as 64 << 20, not in megabytes.
VolumeHandle NewTerrainVolumeFromMemory(const Region& region, void* memory, WritePermissions permissions,
                                        std::uint32_t baseNodeSize, std::uint32_t targetBytes);
VolumeHandle NewTerrainWaterVolumeFromMemory(const Region& region, void* memory, WritePermissions permissions,
                                             std::uint32_t baseNodeSize, std::uint32_t targetBytes);
// Here the name is the full path of the voxel database, and unlike its water counterpart it takes
// no targetBytes.
VolumeHandle NewEmptyTerrainVolume(const Region& region, const std::string& name, WritePermissions permissions,
                                   std::uint32_t baseNodeSize);
VolumeHandle NewEmptyTerrainWaterVolume(const Region& region, const std::string& name, WritePermissions permissions,
                                        std::uint32_t baseNodeSize, std::uint32_t targetBytes);
// The library that comes with this client has none of these two.
VolumeHandle NewTerrainVolumeFromVDB(const std::string& path, WritePermissions permissions, std::uint32_t baseNodeSize);
VolumeHandle NewEmptyColoredCubesVolume(const Region& region, const std::string& name, WritePermissions permissions,
                                        std::uint32_t baseNodeSize);
// VolumeData calls this with save off, so changes must have been accepted before. The handle is
// dead afterwards.
void DeleteVolume(VolumeHandle volume, bool save, bool wait);

Region GetEnclosingRegion(VolumeHandle volume);
// Must come before DiscardOverrideChunks when changes are to be kept.
void AcceptOverrideChunks(VolumeHandle volume);
void DiscardOverrideChunks(VolumeHandle volume);
void GenerateFloor(VolumeHandle volume, int lowerHeight, std::uint32_t lowerMaterial, int upperHeight,
                   std::uint32_t upperMaterial);
void GenerateWater(VolumeHandle volume, int lowerHeight);
// Of as many bytes as a voxel of the volume has.
void GetVoxel(VolumeHandle volume, const Vector3i& at, void* voxel);
// Reads through an untyped pointer, so the caller must match it to the volume: a MaterialSet is
// eight bytes, a QuantizedColor four, a WaterVoxel one.
void SetVoxel(VolumeHandle volume, const Vector3i& at, const void* voxel);

void SetLodRange(VolumeHandle volume, int minimum, int maximum);
// The eye is counted from the volume's object, not from the world's origin. The answer is true
// when the volume is up to date.
bool UpdateVolume(VolumeHandle volume, const stage::Vector3& eye, float lodThreshold);
// Ask this before GetRootOctreeNode, as a volume may have no root yet.
bool HasRootOctreeNode(VolumeHandle volume);
NodeHandle GetRootOctreeNode(VolumeHandle volume);
TfOctreeNode GetOctreeNode(NodeHandle node);
std::uint32_t GetCurrentTime();
// Stands until the next call.
struct RawMesh {
    const void* vertices;
    std::size_t vertexCount;
    std::span<const std::uint16_t> indices;
    // The count is of vertices, not bytes, so Vertex must have exactly the layout of this volume's
    // kind.
    template <class Vertex> std::span<const Vertex> as() const {
        return {static_cast<const Vertex*>(vertices), vertexCount};
    }
};
RawMesh UnifiedGetMesh(NodeHandle node, std::uint32_t mesh);

void SculptTerrainVolume(VolumeHandle volume, const Brush& brush);
void AddOrSubtractTerrainVolume(VolumeHandle volume, const Brush& brush);
void GrowOrErodeTerrainVolume(VolumeHandle volume, const Brush& brush);
void PaintTerrainVolume(VolumeHandle volume, const Brush& brush);
void BulldozeTerrainVolume(VolumeHandle volume, const Brush& brush);
void BlurTerrainVolume(VolumeHandle volume, const Brush& brush);
void BlurTerrainVolumeRegion(VolumeHandle volume, const Region& region);

// Where the ray, as long as its direction, meets the volume first.
using Hit = std::optional<stage::Vector3>;
// The length of way limits the search: (0, -100, 0) looks 100 units down, while a normalised
// direction would look only one. No hit gives an empty optional.
Hit PickTerrainSurface(VolumeHandle volume, const stage::Vector3& start, const stage::Vector3& way);
Hit PickTerrainVoxel(VolumeHandle volume, const stage::Vector3& start, const stage::Vector3& way);
Hit PickFirstSolidVoxel(VolumeHandle volume, const stage::Vector3& start, const stage::Vector3& way);
Hit PickLastEmptyVoxel(VolumeHandle volume, const stage::Vector3& start, const stage::Vector3& way);

} // namespace TerrafelDLL

} // namespace terrain
