// What crosses to the library `voxel_core`, which keeps maps made of cells ("spots"). The client and the engine share
// it, so that handles pass between them. Byte for byte as the library lays them out; pointers are good during the call.
#pragma once
#include "stage/core/error.h"
#include "stage/core/maths.h"
#include <compare>
#include <limits>

namespace kestrevan::sandbox::binding {

template <class T> struct FFiVector3 {
    T x, y, z;

    // Throws the overflow error where a component does not fit.
    static FFiVector3 from(const stage::Int3& v) {
        const auto fitting = [](std::int32_t number) {
            if (number < std::numeric_limits<T>::min() || number > std::numeric_limits<T>::max())
                throw stage::OverflowError("Value was too large or too small: " + std::to_string(number));
            return T(number);
        };
        return {fitting(v.x), fitting(v.y), fitting(v.z)};
    }
    constexpr stage::Int3 ToVector3Int() const { return {x, y, z}; }
    constexpr stage::Vector3 ToVector3() const { return {float(x), float(y), float(z)}; }
    auto operator<=>(const FFiVector3&) const = default;
};
using FFiVector3_byte = FFiVector3<std::uint8_t>;
using FFiVector3_short = FFiVector3<std::int16_t>; // where a spot or a chunk lies
using FFiVector3_int = FFiVector3<std::int32_t>;

struct ChunkTransform {
    FFiVector3_short coordinate;
    FFiVector3_byte size;
    auto operator<=>(const ChunkTransform&) const = default;
};

enum class VoxelAxis : std::uint8_t { X, Y, Z, NX, NY, NZ }; // NX is -x

// Which axis feeds x, y and z: any turn by quarters, mirrored or not.
struct MirrorOrRotation90 {
    VoxelAxis x, y, z;
    static const MirrorOrRotation90 identity;
};
inline constexpr MirrorOrRotation90 MirrorOrRotation90::identity{VoxelAxis::X, VoxelAxis::Y, VoxelAxis::Z};

struct VoxelTransform {
    stage::Vector3 position;
    MirrorOrRotation90 mirrorOrRotation90;

    // An axis that does not exist leaves its row empty.
    constexpr stage::Matrix4 toMatrix() const {
        stage::Matrix4 matrix{{position.x * 0}};
        const VoxelAxis axes[] = {mirrorOrRotation90.x, mirrorOrRotation90.y, mirrorOrRotation90.z};
        for (int row = 0; row < 3; ++row)
            if (const int axis = int(axes[row]); axis < 6) matrix(row, axis % 3) = axis < 3 ? 1 : -1;
        matrix(0, 3) = position.x;
        matrix(1, 3) = position.y;
        matrix(2, 3) = position.z;
        matrix(3, 3) = 1;
        return matrix;
    }
};

// A piece of a chunk, and where it stands.
struct MeshInfo {
    std::int32_t spotType;
    std::uint8_t prefabIndex;
    char subtypeIndex;
    std::uint8_t requireFlip; // the placement mirrors
    std::uint8_t rotationNumber;
    VoxelTransform transform;
};

struct RaycastResult {
    stage::Vector3 start_position, forward_direction;
    float max_distance;
    std::uint8_t did_impact;
    stage::Vector3 impact_position;
    FFiVector3_short impact_tile_coords;
    float impact_fraction, impact_distance;
    FFiVector3_int impact_surface_normal;
};

// A block that the library made. `free_ffi_memory` takes it back.
struct FfiMemory {
    std::uint8_t* memory;
    std::uint32_t memory_size;
};

enum class LevelFilter : std::int32_t { Off, Error, Warn, Info, Debug, Trace };
struct LogMessage {
    LevelFilter level;
    const char* message;
};

struct SimpleSpot {
    FFiVector3_short coord;
    std::int32_t spot_type;
};

enum class SpotDirection : std::int32_t { UNDEFINED = -1, NORTH, EAST, SOUTH, WEST, NUM_OF_DIRECTIONS };
enum class SpotDefinitionType : std::int32_t { CORNER, CENTER };
enum class CenterType : std::int32_t {
    GUARDRAILS,
    STAIRS,
    SUNSHADES,
    BILLBOARDS,
    ROLL_UP_DOORS,
    BUILDING_ROOF_BASE,
    BUILDING,
    ONE_SIDED_GUARDRAILS
};

// As the description of a map's types has them.
inline constexpr std::string_view centerTypeNames[] = {
    "Guardrails",  "Stairs",           "Sunshades", "Billboards",
    "RollUpDoors", "BuildingRoofBase", "Building",  "OneSidedGuardrails"};

// What only the library looks into.
struct VoxelCoreContext;
struct VoxelCoreMap;

using LogFunction = void (*)(LogMessage);
using AllocFunction = std::uint8_t* (*)(std::uint32_t bytes);
using FreeFunction = void (*)(std::uint8_t* memory, std::uint32_t bytes);
using SpotFilter = std::uint8_t (*)(SimpleSpot);

template <class T, std::size_t bytes>
inline constexpr bool isRecordOf = sizeof(T) == bytes&& std::is_trivially_copyable_v<T>&& std::is_aggregate_v<T>;
static_assert(isRecordOf<FFiVector3_byte, 3> && isRecordOf<FFiVector3_short, 6> && isRecordOf<FFiVector3_int, 12>);
static_assert(isRecordOf<ChunkTransform, 10> && isRecordOf<VoxelTransform, 16> && isRecordOf<MeshInfo, 24>);
static_assert(isRecordOf<RaycastResult, 72> && isRecordOf<FfiMemory, 16> && isRecordOf<LogMessage, 16>);
static_assert(isRecordOf<SimpleSpot, 12> && offsetof(MeshInfo, transform) == 8);
static_assert(offsetof(RaycastResult, impact_position) == 32 && offsetof(RaycastResult, impact_fraction) == 52);

} // namespace kestrevan::sandbox::binding

namespace native = kestrevan::sandbox::binding;
