/*
 * Wraps the library's C entries in functions that return values and throw on failure. Each goes
 * through `call`, which turns a missing entry or a nonzero status into an exception. The helpers
 * `ask`, `stroke`, `pick` and `open` arrange the arguments for entries of similar form, so their
 * order must match the library's exactly. Volumes and nodes are passed around as plain handles.
 */
#include "terrain/volumes/terrafel_dll.h"
#include "bridge/wrapper.h"

namespace engine::Terrafel {
inline constinit bridge::NativeLibrary library("TerrafelC");
#include "bridge/plain_entries.h"
#include "engine_api/terrain.def"
} // namespace engine::Terrafel

namespace terrain::TerrafelDLL {
namespace {

using namespace engine::Terrafel;
using stage::Vector3;

// Zero means success. For other codes the text is fetched from the library straight after the
// failed call.
void Validate(int status) {
    if (status == 0) return;
    throw TerrafelException(stage::format(
        "An exception has occured inside the Terrafel native code library.\nError code '{0}' with message "
        "\"{1}\".\nPlease see the log file '{2}' for more details.\n",
        tfGetErrorCodeAsString(status), tfGetLastErrorMessage(), tfGetLogFilePath()));
}

// An entry that cannot be found is reported as an installation problem, apart from errors the
// library itself returns. Either way the caller gets an exception and no status to check.
void call(auto entry, const auto&... arguments) {
    int status = 0;
    try {
        status = entry(arguments...);
    } catch (const stage::NotFound& missing) { throw TerrafelInstallationException(missing.what()); }
    Validate(status);
}
// Entries that put their result behind their other arguments.
template <class Result> Result ask(auto entry, const auto&... arguments) {
    // Starts from a zero value, and its address goes in as the last argument. If the call fails,
    // the exception leaves before anything is returned.
    Result result{};
    call(entry, arguments..., &result);
    return result;
}

// The centre is split into three numbers, and what differs between the entries follows at the end:
// shape and material for most, the shape alone for sculpting, nothing for blurring.
void stroke(auto entry, VolumeHandle volume, const Brush& brush, const auto&... more) {
    const auto& [x, y, z] = brush.center;
    call(entry, volume, x, y, z, brush.innerRadius, brush.outerRadius, brush.amount, more...);
}

Hit pick(auto entry, VolumeHandle volume, const Vector3& start, const Vector3& way) {
    Vector3 hit;
    // The entry receives three addresses for the hit and, added by `ask`, a last one for the found
    // flag. The position counts only if that flag is 1; otherwise the result is empty.
    const auto found =
        ask<std::uint32_t>(entry, volume, start.x, start.y, start.z, way.x, way.y, way.z, &hit.x, &hit.y, &hit.z);
    return found == 1 ? Hit(hit) : std::nullopt;
}

// Cannot use `ask`, because the address of the new handle comes before `targetBytes` when that is
// passed. `what` is the memory or the name, depending on the entry.
VolumeHandle open(auto entry, const Region& region, auto what, WritePermissions permissions, std::uint32_t baseNodeSize,
                  auto... targetBytes) {
    const auto& [lower, upper] = region;
    VolumeHandle volume = 0;
    call(entry, lower.x, lower.y, lower.z, upper.x, upper.y, upper.z, what, std::uint32_t(permissions), baseNodeSize,
         &volume, targetBytes...);
    return volume;
}

} // namespace

VolumeHandle NewTerrainVolumeFromMemory(const Region& region, void* memory, WritePermissions permissions,
                                        std::uint32_t baseNodeSize, std::uint32_t targetBytes) {
    return open(tfNewTerrainVolumeFromMemory, region, memory, permissions, baseNodeSize, targetBytes);
}
VolumeHandle NewTerrainWaterVolumeFromMemory(const Region& region, void* memory, WritePermissions permissions,
                                             std::uint32_t baseNodeSize, std::uint32_t targetBytes) {
    return open(tfNewTerrainWaterVolumeFromMemory, region, memory, permissions, baseNodeSize, targetBytes);
}
VolumeHandle NewEmptyTerrainVolume(const Region& region, const std::string& name, WritePermissions permissions,
                                   std::uint32_t baseNodeSize) {
    // The temporary text lives until the call has returned.
    return open(tfNewEmptyTerrainVolume, region, engine::Text(name), permissions, baseNodeSize);
}
VolumeHandle NewEmptyTerrainWaterVolume(const Region& region, const std::string& name, WritePermissions permissions,
                                        std::uint32_t baseNodeSize, std::uint32_t targetBytes) {
    return open(tfNewEmptyTerrainWaterVolume, region, engine::Text(name), permissions, baseNodeSize, targetBytes);
}

VolumeHandle NewTerrainVolumeFromVDB(const std::string& path, WritePermissions permissions,
                                     std::uint32_t baseNodeSize) {
    // Looked up by name in the library. Being `constinit`, it needs no initialisation on the first
    // call.
    static constinit bridge::Entry entry{library, "tfNewTerrainVolumeFromVDB"};
    // Hides the helper `open` within this function. There is no region here and the handle comes
    // last, so `ask` fits.
    const auto open = [](auto... arguments) { return entry.call<int>(arguments...); };
    return ask<VolumeHandle>(open, path.c_str(), std::uint32_t(permissions), baseNodeSize);
}
VolumeHandle NewEmptyColoredCubesVolume(const Region& region, const std::string& name, WritePermissions permissions,
                                        std::uint32_t baseNodeSize) {
    static constinit bridge::Entry entry{library, "tfNewEmptyColoredCubesVolume"};
    return open([](auto... arguments) { return entry.call<int>(arguments...); }, region, name.c_str(), permissions,
                baseNodeSize);
}

void DeleteVolume(VolumeHandle volume, bool save, bool wait) {
    call(tfDeleteVolume, volume, std::uint32_t(save), std::uint32_t(wait));
}

Region GetEnclosingRegion(VolumeHandle volume) {
    Region region;
    // Bound by reference, so the library writes into `region` itself. With a copy the returned
    // region would stay unfilled.
    auto& [lower, upper] = region;
    call(tfGetEnclosingRegion, volume, &lower.x, &lower.y, &lower.z, &upper.x, &upper.y, &upper.z);
    return region;
}
void AcceptOverrideChunks(VolumeHandle volume) { call(tfAcceptOverrideChunks, volume); }
void DiscardOverrideChunks(VolumeHandle volume) { call(tfDiscardOverrideChunks, volume); }
void GenerateFloor(VolumeHandle volume, int lowerHeight, std::uint32_t lowerMaterial, int upperHeight,
                   std::uint32_t upperMaterial) {
    call(tfGenerateFloor, volume, lowerHeight, lowerMaterial, upperHeight, upperMaterial);
}
void GenerateWater(VolumeHandle volume, int lowerHeight) { call(tfGenerateWater, volume, lowerHeight); }
// The caller must supply room for a voxel of the volume's own type; neither this nor `SetVoxel`
// can check it through a void pointer.
void GetVoxel(VolumeHandle volume, const Vector3i& at, void* voxel) {
    call(tfGetVoxel, volume, at.x, at.y, at.z, voxel);
}
void SetVoxel(VolumeHandle volume, const Vector3i& at, const void* voxel) {
    call(tfSetVoxel, volume, at.x, at.y, at.z, voxel);
}

void SetLodRange(VolumeHandle volume, int minimum, int maximum) { call(tfSetLodRange, volume, minimum, maximum); }
bool UpdateVolume(VolumeHandle volume, const Vector3& eye, float lodThreshold) {
    return ask<std::uint32_t>(tfUpdateVolume, volume, eye.x, eye.y, eye.z, lodThreshold) == 1;
}
bool HasRootOctreeNode(VolumeHandle volume) { return ask<std::uint32_t>(tfHasRootOctreeNode, volume) == 1; }
NodeHandle GetRootOctreeNode(VolumeHandle volume) { return ask<NodeHandle>(tfGetRootOctreeNode, volume); }
TfOctreeNode GetOctreeNode(NodeHandle node) { return ask<TfOctreeNode>(tfGetOctreeNode, node); }
// The library's own clock. `OctreeNode` stores these values and compares them with the change
// times in the node records, so no other clock may be mixed in.
std::uint32_t GetCurrentTime() { return ask<std::uint32_t>(tfGetCurrentTime); }
// Returns a view of the library's memory, not a copy. The vertex type is not known here, so the
// reader chooses it by volume type, as `MeshConversion::convert` does. The count has 16 bits,
// which allows at most 65535 vertices and suits the 16-bit indices.
RawMesh UnifiedGetMesh(NodeHandle node, std::uint32_t mesh) {
    std::uint16_t vertexCount = 0;
    std::uint32_t indexCount = 0;
    const void* vertices = nullptr;
    const std::uint16_t* indices = nullptr;
    call(tfUnifiedGetMesh, node, mesh, &vertexCount, &vertices, &indexCount, &indices);
    return {vertices, vertexCount, {indices, indexCount}};
}

void SculptTerrainVolume(VolumeHandle volume, const Brush& brush) {
    stroke(tfSculptTerrainVolume, volume, brush, brush.shape);
}
void AddOrSubtractTerrainVolume(VolumeHandle volume, const Brush& brush) {
    stroke(tfAddOrSubtractTerrainVolume, volume, brush, brush.shape, brush.material);
}
void GrowOrErodeTerrainVolume(VolumeHandle volume, const Brush& brush) {
    stroke(tfGrowOrErodeTerrainVolume, volume, brush, brush.shape, brush.material);
}
void PaintTerrainVolume(VolumeHandle volume, const Brush& brush) {
    stroke(tfPaintTerrainVolume, volume, brush, brush.shape, brush.material);
}
void BulldozeTerrainVolume(VolumeHandle volume, const Brush& brush) {
    stroke(tfBulldozeTerrainVolume, volume, brush, brush.shape, brush.material);
}
// Passes neither shape nor material, so those fields of the brush have no effect here.
void BlurTerrainVolume(VolumeHandle volume, const Brush& brush) { stroke(tfBlurTerrainVolume, volume, brush); }
void BlurTerrainVolumeRegion(VolumeHandle volume, const Region& region) {
    const auto& [lower, upper] = region;
    call(tfBlurTerrainVolumeRegion, volume, lower.x, lower.y, lower.z, upper.x, upper.y, upper.z);
}

// This and the three picks below differ only in the entry they call, and each gives an empty
// result when nothing is found.
Hit PickTerrainSurface(VolumeHandle volume, const Vector3& start, const Vector3& way) {
    return pick(tfPickTerrainSurface, volume, start, way);
}
Hit PickTerrainVoxel(VolumeHandle volume, const Vector3& start, const Vector3& way) {
    return pick(tfPickTerrainVoxel, volume, start, way);
}
Hit PickFirstSolidVoxel(VolumeHandle volume, const Vector3& start, const Vector3& way) {
    return pick(tfPickFirstSolidVoxel, volume, start, way);
}
Hit PickLastEmptyVoxel(VolumeHandle volume, const Vector3& start, const Vector3& way) {
    return pick(tfPickLastEmptyVoxel, volume, start, way);
}

} // namespace terrain::TerrafelDLL
