// Which piece of its type stands where, and how it is turned to fit. One piece serves for all patterns that are the
// same but for a turn, and has the lowest of them for a number.
#pragma once
#include "native/voxel_core/entries.h"
#include <array>
#include <span>

namespace voxel_core {

using stage::Int3;
class SpotMap;

// Between the spots of corner types. The pattern is that of the eight spots round a point: bit x + 2y + 4z is set when
// the one on that side belongs to the type.
struct Fitting {
    std::uint8_t piece = 0;
    bool mirrored = false;
    MirrorOrRotation90 turn = MirrorOrRotation90::identity;
};
using CornerSet = std::array<Fitting, 256>; // by pattern
// "Simple20" is turned any way; all others stay upright, as those of "Complex53" do.
const CornerSet& cornerSet(std::string_view name);

// In the spots of center types. The pattern is that of the sides on which the piece goes on.
enum Side { north = 1, east = 2, south = 4, west = 8 };
// What a type needs. Railings stand in the middle of their spot. Stairs, awnings and railings on one side look north,
// those in corners north and east: stairs and awnings fall that way. One that goes on to the east alone is mirrored for
// the west. All others have one piece, whatever stands beside them.
std::span<const std::uint8_t> centerPieces(std::int32_t centerType);
MeshInfo centerPiece(const SpotMap& map, const Int3& at);

} // namespace voxel_core
