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
        for (std::int16_t i = 0; i < size * size * size; ++i) {
            const FFiVector3_short spot{std::int16_t(i % size), std::int16_t(i / size % size),
                                        std::int16_t(i / size / size)};
            const std::int32_t type = random.between(-2, 1), direction = -1;
            const std::uint8_t subtype = 0;
            if (type == 0) Native::set_voxel_map_spots(map, 1, &spot, &type, &direction, &subtype), ++count;
        }

        std::map<std::pair<Point, Point>, int> edges; // each way counts against the other
        double volume = 0;
        for (const MeshInfo& info : Native::get_mesh_infos_from_chunk(map, 0, 0, 0).ToList<MeshInfo>()) {
            standin::MeshLevel piece = standin::cornerPiece(info.prefabIndex);
            const stage::Matrix4 place = info.transform.toMatrix();
            if (place.mirrors()) std::ranges::reverse(piece.indices);
            const auto at = [&](int vertex) {
                const float* const own = &piece.positions[std::size_t(vertex) * 3];
                return place.point({own[0], own[1], own[2]});
            };
            const auto key = [](const stage::Vector3& v) {
                return Point{int(std::lround(v.x * 1000)), int(std::lround(v.y * 1000)), int(std::lround(v.z * 1000))};
            };
            for (std::size_t i = 0; i < piece.indices.size(); i += 3) {
                const stage::Vector3 corners[] = {at(piece.indices[i]), at(piece.indices[i + 1]),
                                                  at(piece.indices[i + 2])};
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

} // namespace voxel
