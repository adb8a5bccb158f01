#include "native/engine/builders/spot_shapes.h"
#include "stage/core/random.h"
#include <gtest/gtest.h>

// Whatever cells are full, the pieces of demo maps close round them, outside out.
TEST(SpotShapes, LeaveNoGaps) {
    constexpr int size = 4;
    using Point = std::array<int, 3>;
    for (unsigned seed = 1; seed <= 30; ++seed) {
        stage::Random random(seed);
        bool full[size + 2][size + 2][size + 2] = {};
        int count = 0;
        for (int x = 1; x <= size; ++x)
            for (int y = 1; y <= size; ++y)
                for (int z = 1; z <= size; ++z) count += full[x][y][z] = random.between(0, 3) == 0;

        std::map<std::pair<Point, Point>, int> edges; // each way counts against the other
        double volume = 0;
        for (int x = 0; x <= size; ++x)
            for (int y = 0; y <= size; ++y)
                for (int z = 0; z <= size; ++z) {
                    unsigned mask = 0;
                    for (int i = 0; i < 8; ++i)
                        mask |= unsigned(full[x + (i & 1)][y + (i >> 1 & 1)][z + (i >> 2)]) << i;
                    const standin::MeshLevel piece = standin::cornerPiece(mask);
                    const auto at = [&](int vertex) {
                        const float* const place = &piece.positions[std::size_t(vertex) * 3];
                        return stage::Vector3{place[0] + float(x), place[1] + float(y), place[2] + float(z)};
                    };
                    const auto key = [](const stage::Vector3& v) {
                        return Point{int(std::lround(v.x * 1000)), int(std::lround(v.y * 1000)),
                                     int(std::lround(v.z * 1000))};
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
