/*
 * Chooses the piece that stands at a spot, and how it is turned. For corners, a table built once
 * leads from each pattern of filled corners to a piece and the turn that makes the pattern of it.
 * For centers, centerPiece gathers the sides on which a spot is linked to neighbours of its type
 * as four bits, and turns them back until they match an entry of centerPieces.
 */
#include "native/voxel_core/pieces.h"
#include "native/voxel_core/spot_map.h"
#include <algorithm>

namespace voxel_core {

namespace {

// Corners

stage::Matrix4 matrixOf(const MirrorOrRotation90& turn) { return VoxelTransform{{}, turn}.toMatrix(); }

// The best first: as it is, then without a mirror, then upright, for pictures on walls.
std::vector<MirrorOrRotation90> allTurns(bool upright) {
    // Of the 216 triples those remain that use each axis once: 6 orders times 8 choices of sign
    // make 48, or 8 when upright.
    std::vector<MirrorOrRotation90> turns;
    for (int i = 0; i < 6 * 6 * 6; ++i) {
        const MirrorOrRotation90 turn{VoxelAxis(i / 36), VoxelAxis(i / 6 % 6), VoxelAxis(i % 6)};
        const int axes = 1 << int(turn.x) % 3 | 1 << int(turn.y) % 3 | 1 << int(turn.z) % 3;
        if (axes == 7 && (!upright || turn.y == VoxelAxis::Y)) turns.push_back(turn);
    }
    // Has to be stable, so that turns of equal rank keep the order in which they were counted.
    std::ranges::stable_sort(turns, {}, [](const MirrorOrRotation90& turn) {
        return std::pair(matrixOf(turn).mirrors(), turn.y != VoxelAxis::Y);
    });
    return turns;
}

// Bit i stands for the corner whose x, y and z are on the positive side where i has 1, 2 and 4.
// Turning moves the corner, and its new signs give the new bit: with x mirrored, pattern 1 becomes
// 2.
int turned(int pattern, const stage::Matrix4& turn) {
    int result = 0;
    for (int i = 0; i < 8; ++i) {
        const Vector3 side = turn.vector({i & 1 ? 1.f : -1.f, i & 2 ? 1.f : -1.f, i & 4 ? 1.f : -1.f});
        result |= (pattern >> i & 1) << ((side.x > 0) + 2 * (side.y > 0) + 4 * (side.z > 0));
    }
    return result;
}

// Patterns 0 and 255, with nothing or everything filled, get no piece, and a piece of 0 marks an
// entry as open. As patterns are tried upward, the least of those that turn into each other
// becomes the piece for them all. That leaves 20 pieces with all turns and 53 with the upright
// ones.
CornerSet newCornerSet(bool upright) {
    CornerSet set;
    const auto turns = allTurns(upright);
    for (int pattern = 1; pattern < 255; ++pattern) {
        if (set[pattern].piece) continue;
        for (const MirrorOrRotation90& turn : turns) {
            const stage::Matrix4 matrix = matrixOf(turn);
            Fitting& fitting = set[turned(pattern, matrix)];
            // The first turn that leads to a pattern stays, which is the best by the order of
            // allTurns.
            if (!fitting.piece) fitting = {std::uint8_t(pattern), matrix.mirrors(), turn};
        }
    }
    return set;
}

// Centers: sides count on from north, clockwise, as directions do.

constexpr Int3 ways[] = {{0, 0, 1}, {1, 0, 0}, {0, 0, -1}, {-1, 0, 0}};
constexpr MirrorOrRotation90 quarters[] = {{VoxelAxis::X, VoxelAxis::Y, VoxelAxis::Z},
                                           {VoxelAxis::Z, VoxelAxis::Y, VoxelAxis::NX},
                                           {VoxelAxis::NX, VoxelAxis::Y, VoxelAxis::NZ},
                                           {VoxelAxis::NZ, VoxelAxis::Y, VoxelAxis::X}};
// The same with the piece's left and right exchanged.
constexpr MirrorOrRotation90 mirrored(const MirrorOrRotation90& turn) {
    // The values 0 and 3, the two ends of one axis, change places; the others stay.
    const auto other = [](VoxelAxis axis) { return int(axis) % 3 ? axis : VoxelAxis(3 - int(axis)); };
    return {other(turn.x), other(turn.y), other(turn.z)};
}

constexpr int bit(int side) { return 1 << (side & 3); }
constexpr int across(int side) { return bit(side + 1) | bit(side + 3); }
// Rotates the four bits to how the piece itself sees them: east and south, 6, become north and
// east, 3, for a piece turned once.
constexpr int turnedBack(int sides, int turns) { return (sides >> turns | sides << (4 - turns)) & 15; }
// After how many turns a piece shows these sides.
int turnsOf(int sides) {
    // Takes the turns that make the least number, and the fewest of these on a tie. South and
    // west, 12, give 12, 6, 3 and 9, so 2 turns: all corners end as north and east.
    return std::ranges::min({0, 1, 2, 3}, {}, [&](int turns) { return turnedBack(sides, turns); });
}
// A spot without a direction counts as looking north.
int frontOf(const Spot& spot) { return std::max<int>(spot.direction, 0); }

// Null where the neighbour on that side is of another type.
const Spot* beside(const SpotMap& map, const Int3& at, int side) {
    const Int3 there = at + ways[side & 3];
    return map.has(there) && map[there].type == map[at].type ? &map[there] : nullptr;
}

// A row of pieces that look the same way, or its corner.
struct Row {
    int looks, goesOn; // sides
};
// Tries each pair of adjoining sides, first where both have a neighbour, then where one has. If no
// pair makes a corner, the spot is part of a straight row along its own front.
Row rowAt(const SpotMap& map, const Int3& at) {
    const int front = frontOf(map[at]);
    const auto lookOf = [&](int side) {
        const Spot* const neighbour = beside(map, at, side);
        return neighbour ? frontOf(*neighbour) : none;
    };
    // Two rows meet in a corner, whichever way its piece was turned. Where only one is there, the piece begins the
    // other.
    for (const int rows : {2, 1})
        for (int side = 0; side < 4; ++side) {
            int first = lookOf(side), second = lookOf(side + 1);
            if ((first != none) + (second != none) < rows) continue;
            if (first == none) first = front;
            if (second == none) second = front;
            // Each neighbour must look across the side it lies on, and both into the angle or both
            // out of it. If the northern one looks east and the eastern one north, the corner
            // looks north and east; with west and south it is the outer one.
            const bool meet = across(side) & bit(first) && across(side + 1) & bit(second) &&
                              (bit(first) == bit(side + 1)) == (bit(second) == bit(side));
            // A row that goes straight on past this spot has no corner here.
            const bool goOn = lookOf(side + 2) == first || lookOf(side + 3) == second;
            if (meet && !goOn) return {bit(first) | bit(second), bit(side) | bit(side + 1)};
        }
    return {bit(front), across(front)};
}

bool joins(const SpotMap& map, const Int3& at, int side) {
    if (!beside(map, at, side)) return false;
    const Row own = rowAt(map, at), other = rowAt(map, at + ways[side]);
    // Both rows must lead to each other and look the same way across the joint. What a corner
    // looks at along the joint belongs to its other arm and is left out. Side has to be 0 to 3, as
    // ways is not wrapped here.
    return own.goesOn & bit(side) && other.goesOn & bit(side + 2) && !((own.looks ^ other.looks) & across(side));
}

} // namespace

const CornerSet& cornerSet(std::string_view name) {
    // Built on the first call and kept, so the reference stays valid.
    static const CornerSet simple = newCornerSet(false), complex = newCornerSet(true);
    return name == "Simple20" ? simple : complex;
}

std::span<const std::uint8_t> centerPieces(std::int32_t centerType) {
    // Sides as they are after turning back, so each shape is listed in one position only. Static,
    // since the returned spans point into them.
    static constexpr std::uint8_t only[] = {0}, railings[] = {0,
                                                              north,
                                                              north | east,
                                                              north | south,
                                                              north | east | south,
                                                              north | east | south | west},
                                  rows[] = {0, east, east | west, north | east, south | west};
    switch (CenterType(centerType)) {
    case CenterType::GUARDRAILS:
        return railings;
    case CenterType::ONE_SIDED_GUARDRAILS:
    case CenterType::STAIRS:
    case CenterType::SUNSHADES:
        return rows;
    default:
        return only;
    }
}

MeshInfo centerPiece(const SpotMap& map, const Int3& at) {
    const Spot& spot = map[at];
    const std::int32_t type = map.types[spot.type].center;
    int turns = frontOf(spot), sides = 0;
    if (CenterType(type) == CenterType::GUARDRAILS) {
        for (int side = 0; side < 4; ++side)
            if (beside(map, at, side)) sides |= bit(side);
        // A railing with neighbours is turned by them alone; its own direction counts only when it
        // stands free.
        if (sides) turns = turnsOf(sides);
    } else if (centerPieces(type).size() > 1) {
        const Row row = rowAt(map, at);
        turns = turnsOf(row.looks);
        // A straight row looks to one side, which equals the bit of its turns; a corner looks to
        // two and never does. A corner shows both arms even if one neighbour is still absent.
        const bool isCorner = row.looks != bit(turns);
        for (int side = 0; side < 4; ++side)
            if (isCorner ? row.goesOn & bit(side) : joins(map, at, side)) sides |= bit(side);
    }
    sides = turnedBack(sides, turns);
    // Only straight rows can end up here with the west alone, as turnsOf brings a single side of a
    // railing to north.
    const bool isMirrored = sides == west; // there is one for the east
    return {spot.type,
            std::uint8_t(isMirrored ? east : sides),
            char(spot.subtype),
            isMirrored,
            std::uint8_t(turns),
            {Vector3{float(at.x), float(at.y), float(at.z)}, isMirrored ? mirrored(quarters[turns]) : quarters[turns]}};
}

} // namespace voxel_core
