/*
 * Builds small maps through Native, reads the mesh infos of chunk 0, 0, 0 and measures the
 * geometry they lead to: prefabIndex picks a shape and transform puts it into the map. The first
 * test adds up edges and volume over random fillings, the second looks at where the vertices of a
 * ring of railings lie. Neither asks which piece was chosen for a spot.
 */
#include "native/engine/builders/spot_shapes.h"
#include "stage/core/random.h"
#include "voxel/map/native.h"
#include <gtest/gtest.h>

namespace voxel {

// Whatever cells are full, the few pieces of demo maps close round them, outside out.
TEST(SpotShapes, LeaveNoGaps) {
    constexpr std::int16_t size = 4;
    constexpr std::string_view types = R"([{"name": "rock", "spot_definition_type": {"Corner": "Simple20"}}])";
    using Point = std::array<int, 3>;
    for (unsigned seed = 1; seed <= 30; ++seed) {
        stage::Random random(seed);
        const auto map =
            Native::new_voxel_map(size, size, {size, size, size}, types.data(), std::uint32_t(types.size()));
        int count = 0;
        // i counts x fastest, then y, then z: 27 gives x 3, y 27 / 4 % 4 = 2 and z 27 / 16 = 1.
        for (std::int16_t i = 0; i < size * size * size; ++i) {
            const FFiVector3_short spot{std::int16_t(i % size), std::int16_t(i / size % size),
                                        std::int16_t(i / size / size)};
            const std::int32_t type = random.between(-2, 1), direction = -1;
            const std::uint8_t subtype = 0;
            if (type == 0) Native::set_voxel_map_spots(map, 1, &spot, &type, &direction, &subtype), ++count;
        }

        // On a closed surface, neighbours run along a shared edge in opposite ways, so each sum
        // comes back to 0; a hole or a triangle turned the wrong way leaves something over.
        std::map<std::pair<Point, Point>, int> edges; // each way counts against the other
        double volume = 0;
        for (const MeshInfo& info : Native::get_mesh_infos_from_chunk(map, 0, 0, 0).ToList<MeshInfo>()) {
            standin::MeshLevel piece = standin::cornerPiece(info.prefabIndex);
            const stage::Matrix4 place = info.transform.toMatrix();
            // Mirroring turns the outside in. Reading the list backwards undoes that: 0 1 2 3 4 5
            // becomes 5 4 3 2 1 0, the same two triangles, each wound the other way.
            if (place.mirrors()) std::ranges::reverse(piece.indices);
            const auto at = [&](int vertex) {
                const float* const own = &piece.positions[std::size_t(vertex) * 3];
                return place.point({own[0], own[1], own[2]});
            };
            // Corners that meet may differ by rounding after two transforms; whole thousandths
            // make them equal keys.
            const auto key = [](const stage::Vector3& v) {
                return Point{int(std::lround(v.x * 1000)), int(std::lround(v.y * 1000)), int(std::lround(v.z * 1000))};
            };
            for (std::size_t i = 0; i < piece.indices.size(); i += 3) {
                const stage::Vector3 corners[] = {at(piece.indices[i]), at(piece.indices[i + 1]),
                                                  at(piece.indices[i + 2])};
                // Signed volume between the triangle and the origin. Over a closed surface these
                // add up to the volume inside, but negative if it is inside out, which the edge
                // sums alone would not notice.
                volume += dot(corners[0], cross(corners[1], corners[2])) / 6;
                for (int k = 0; k < 3; ++k) {
                    const Point from = key(corners[k]), to = key(corners[(k + 1) % 3]);
                    ++edges[{from, to}];
                    --edges[{to, from}];
                }
            }
        }
        for (const auto& [edge, open] : edges) ASSERT_EQ(open, 0) << "seed " << seed;
        EXPECT_NEAR(volume, count, count * 0.1) << "seed " << seed;
    }
}

// A railing round a roof, from which one spot is taken away after the other.
TEST(SpotShapes, ARailingEndsAtAPost) {
    constexpr std::string_view types =
        R"([{"name": "railing", "spot_definition_type": {"Center": "OneSidedGuardrails"}}])";
    constexpr std::int16_t size = 8, first = 1, last = 5;
    for (int missing = 0; missing < 4 * (last - first); ++missing) {
        const auto map =
            Native::new_voxel_map(size, size, {size, size, size}, types.data(), std::uint32_t(types.size()));
        for (std::int16_t i = 0; i < 4 * (last - first); ++i) {
            // Each side owns its first corner and stops short of the next, so none of the 16 spots
            // is set twice: i = 4 is the corner x 5, z 5, and i = 5 follows at x 5, z 4.
            const std::int16_t way = i % (last - first);
            const std::int32_t side = i / (last - first), type = i == missing ? -1 : 0; // from north on
            const std::int16_t x[] = {std::int16_t(first + way), last, std::int16_t(last - way), first},
                               z[] = {last, std::int16_t(last - way), first, std::int16_t(first + way)};
            const FFiVector3_short spot{x[side], 0, z[side]};
            const std::uint8_t subtype = 0;
            Native::set_voxel_map_spots(map, 1, &spot, &type, &side, &subtype);
        }
        struct Point {
            float x, z;
            std::size_t piece;
            float to(const Point& other) const { return std::hypot(x - other.x, z - other.z); }
        };
        std::vector<Point> feet, ends; // where rails come to the border of their spot
        const auto pieces = Native::get_mesh_infos_from_chunk(map, 0, 0, 0).ToList<MeshInfo>();
        for (std::size_t piece = 0; piece < pieces.size(); ++piece) {
            const auto numbers = standin::railingShape(pieces[piece].prefabIndex).positions;
            for (std::size_t i = 0; i < numbers.size(); i += 3) {
                const stage::Vector3 own{numbers[i], numbers[i + 1], numbers[i + 2]},
                    at = pieces[piece].transform.toMatrix().point(own);
                if (own.y == -0.5f) feet.push_back({at.x, at.z, piece});
                // A cell reaches 0.5 from its middle, so a vertex beyond 0.49 lies at the border,
                // where the rail must go on or be held.
                if (std::max(std::abs(own.x), std::abs(own.z)) > 0.49f) ends.push_back({at.x, at.z, piece});
            }
        }
        ASSERT_FALSE(ends.empty());
        for (const Point& end : ends) {
            // An end is in the list itself, at distance 0, so without the check for another piece
            // it would find itself. A post must belong to the same piece.
            const auto goesOn = [&](const Point& other) { return other.piece != end.piece && end.to(other) < 0.02f; };
            const auto stands = [&](const Point& foot) { return foot.piece == end.piece && end.to(foot) < 0.2f; };
            EXPECT_TRUE(std::ranges::any_of(ends, goesOn) || std::ranges::any_of(feet, stands))
                << missing << ": " << end.x << ", " << end.z;
        }
    }
}

} // namespace voxel
