/*
 * Plays with the terrain library through its C entries, where a status of 0 means success, and
 * checks the meshes that come out. Volume owns one handle from creation to deletion; drawn()
 * updates until the library reports that it is up to date, then walks the octree and turns
 * vertices into whole numbers of 1/256 voxel, so that corners can be compared exactly.
 * expectClosed() builds on it to find gaps.
 */
#include "native/terrain/entries.h"
#include "stage/core/maths.h"
#include "support/random_play.h"
#include <cstring>
#include <gmock/gmock.h>
#include <map>
#include <numeric>
#include <random>
#include <set>

using namespace native;

namespace {

using stage::Vector3;

// One corner of a triangle in units of 1/256 voxel: neighbours must give the very same.
using Place = std::array<int, 3>;
// Compared corner by corner, so the same triangle begun at another corner counts as different.
struct Triangle {
    Place corners[3];
    auto operator<=>(const Triangle&) const = default;
};
Vector3 vector(const Place& place) { return Vector3{float(place[0]), float(place[1]), float(place[2])} / 256; }

class Volume {
public:
    explicit Volume(int half) : m_upper{half, half, half} {
        EXPECT_EQ(tfNewEmptyTerrainVolume(-half, -half, -half, half, half, half, "a test", 1, 32, &m_handle), 0);
    }
    // Water, in memory for as many voxels.
    Volume(const Place& upper, std::vector<std::uint8_t>& memory) : m_upper(upper), m_vertexBytes(18) {
        // Voxels run from -upper to upper with both ends, so the memory holds 2 * upper + 1 of
        // them along each axis.
        const auto [x, y, z] = upper;
        EXPECT_EQ(std::int64_t(memory.size()), (2 * x + 1) * (2 * y + 1) * (2 * z + 1));
        EXPECT_EQ(tfNewTerrainWaterVolumeFromMemory(-x, -y, -z, x, y, z, memory.data(), 1, 32, &m_handle, 0), 0);
        EXPECT_EQ(tfSetLodRange(m_handle, 8, 0), 0);
    }
    ~Volume() { EXPECT_EQ(tfDeleteVolume(m_handle, 0, 1), 0); }
    operator unsigned() const { return m_handle; }

    struct Node {
        int height;
        unsigned changed;
        std::vector<Triangle> triangles; // with those of its joins
    };
    // Those that are drawn, by place.
    std::map<Place, Node> drawn(const Vector3& eye = {}) const {
        // One update may do only part of the work, so it is repeated until done; a failure ends
        // the loop too, or it could go on for ever.
        unsigned upToDate = 0, root = 0;
        int failure = 0;
        while (!upToDate && !failure) failure = tfUpdateVolume(m_handle, eye.x, eye.y, eye.z, 1, &upToDate);
        EXPECT_EQ(failure, 0);
        EXPECT_EQ(tfGetRootOctreeNode(m_handle, &root), 0);
        std::map<Place, Node> found;
        collect(root, found);
        return found;
    }

    // Each side of a triangle is a side of just one other, the other way round; but for those at the region's border.
    void expectClosed(const Vector3& eye = {}) const {
        // Counts directed sides: a side from a to b needs as many from b to a. The three corners
        // give the sides 0-1, 1-2 and 2-0.
        std::map<std::pair<Place, Place>, int> sides;
        for (const auto& [place, node] : drawn(eye))
            for (const auto& [corners] : node.triangles)
                for (int i = 0; i < 3; ++i) ++sides[{corners[i], corners[(i + 1) % 3]}];
        // Both ends must lie in the same border plane; a side that merely touches the border with
        // one end still needs its partner.
        const auto isAtBorder = [&](const Place& a, const Place& b) {
            for (int i = 0; i < 3; ++i)
                if (a[i] == b[i] && std::abs(a[i]) == m_upper[i] * 256) return true;
            return false;
        };
        for (const auto& [side, count] : sides) {
            if (isAtBorder(side.first, side.second)) continue;
            const auto back = sides.find({side.second, side.first});
            ASSERT_TRUE(back != sides.end() && back->second == count)
                << "a gap at " << vector(side.first).x << ' ' << vector(side.first).y << ' ' << vector(side.first).z;
        }
    }

private:
    void collect(unsigned handle, std::map<Place, Node>& found) const {
        TfOctreeNode node;
        ASSERT_EQ(tfGetOctreeNode(handle, &node), 0);
        for (const unsigned child : node.children)
            if (child != noOctreeNode) collect(child, found);
        // Mesh 0 is the node's own, 1 to 6 are joins, each drawn only if its bit is set: mesh 3
        // needs bit 2 of transitionCode. Those not drawn are fetched too, so that their status is
        // checked.
        for (unsigned mesh = 0; node.hasMesh && mesh < 7; ++mesh) {
            std::uint16_t vertexCount;
            unsigned indexCount;
            const void* vertices;
            const std::uint16_t* indices;
            ASSERT_EQ(tfUnifiedGetMesh(handle, mesh, &vertexCount, &vertices, &indexCount, &indices), 0);
            if (!node.renderThisNode || (mesh > 0 && !(node.transitionCode >> (mesh - 1) & 1))) continue;
            Node& drawn = found[{node.posX, node.posY, node.posZ}];
            drawn.height = node.height;
            drawn.changed = node.meshLastChanged;
            for (unsigned i = 0; i < indexCount; i += 3)
                for (Triangle& triangle = drawn.triangles.emplace_back(); Place & corner : triangle.corners) {
                    std::uint16_t at[3];
                    const auto number = std::size_t(&corner - triangle.corners);
                    // Only the first six bytes of a vertex, its three coordinates, are read; the
                    // step between vertices depends on the kind of volume.
                    std::memcpy(at, static_cast<const char*>(vertices) + indices[i + number] * m_vertexBytes, 6);
                    const auto place = [&](int at, int lower) {
                        // Stored coordinates are shifted up by 32 voxels and count in the node's
                        // own scale. With at 8448, height 1 and lower -32: 256 << 1 is 512, minus
                        // 8192 is -7680, or voxel -30.
                        return ((at - 32 * 256) << node.height) + lower * 256;
                    };
                    corner = {place(at[0], node.posX), place(at[1], node.posY), place(at[2], node.posZ)};
                }
        }
    }

    const Place m_upper; // the lower corner lies opposite
    const std::size_t m_vertexBytes = 24;
    unsigned m_handle = 0;
};

TEST(TerrainLibrary, ANewFloorIsEvenLooksUpAndCoversTheRegion) {
    const Volume ground(40);
    ASSERT_EQ(tfGenerateFloor(ground, -1, 1, 1, 0), 0);
    float area = 0;
    for (const auto& [place, leaf] : ground.drawn())
        for (const auto& [corners] : leaf.triangles) {
            const Vector3 a = vector(corners[0]), b = vector(corners[1]), c = vector(corners[2]);
            // The floor fills voxel 0 and leaves voxel 1 empty, so the surface lies halfway.
            EXPECT_EQ(a.y, 0.5f);
            const Vector3 out = cross(b - a, c - a) / 2; // of a clockwise triangle, in a left-handed world
            EXPECT_GT(out.y, 0);
            area += out.y;
        }
    // Holes or overlaps would change the sum; the region runs from -40 to 40 both ways.
    EXPECT_FLOAT_EQ(area, 80 * 80);
}

TEST(TerrainLibrary, VoxelsHoldWhatTheFloorPutThere) {
    const Volume ground(8);
    ASSERT_EQ(tfGenerateFloor(ground, -1, 1, 1, 0), 0);
    for (const auto& [height, weights] : {std::pair{-2, std::array<std::uint8_t, 8>{0, 255}}, {0, {255}}, {1, {}}}) {
        std::array<std::uint8_t, 8> found;
        ASSERT_EQ(tfGetVoxel(ground, 3, height, 0, found.data()), 0);
        EXPECT_EQ(found, weights) << height;
    }
}

// Whatever the brushes do: no gap opens, and a leaf is stamped anew exactly where its mesh may have changed.
TEST(TerrainLibrary, StrokesLeaveNoGapsAndStampTheLeavesThatTheyTouch) {
    RandomPlay random(52);
    const auto number = [&](float low, float high) { return std::uniform_real_distribution(low, high)(random.random); };
    const Volume ground(32);
    ASSERT_EQ(tfGenerateFloor(ground, -1, 1, 1, 0), 0);
    auto before = ground.drawn();
    for (int i = 0; i < 40; ++i) {
        // Up to 34 with a region that ends at 32, so that strokes at and beyond the border are
        // played as well.
        const Vector3 at{number(-34, 34), number(-8, 8), number(-34, 34)};
        const float high = number(0, 6), wide = number(0, 6), amount = number(-1, 1);
        const auto entry = random.pick(
            {tfAddOrSubtractTerrainVolume, tfGrowOrErodeTerrainVolume, tfPaintTerrainVolume, tfBulldozeTerrainVolume});
        if (i % 5 == 4)
            ASSERT_EQ(tfBlurTerrainVolume(ground, at.x, at.y, at.z, high, wide, amount), 0);
        else
            ASSERT_EQ(entry(ground, at.x, at.y, at.z, high, wide, amount, unsigned(random.below(3)),
                            unsigned(random.below(8))),
                      0);

        auto after = ground.drawn();
        const float reach = std::max(high, wide) + 4;
        for (const auto& [place, leaf] : after) {
            // A leaf that was not there before is compared with a new Node, stamped 0 and without
            // triangles.
            const bool stamped = leaf.changed != before[place].changed;
            // One way only: a stamp without a change is allowed near the stroke, a change without
            // a stamp is not.
            if (leaf.triangles != before[place].triangles) EXPECT_TRUE(stamped);
            // Distance from a leaf along one axis, negative within it: at 40 and lower 0 give
            // max(-40, 7) = 7. The largest of the three axes decides.
            const auto apart = [](float at, int lower) { return std::max(float(lower) - at, at - float(lower + 33)); };
            if (std::max({apart(at.x, place[0]), apart(at.y, place[1]), apart(at.z, place[2])}) > reach)
                EXPECT_FALSE(stamped) << "stroke " << i;
        }
        before = std::move(after);
        if (i % 10 == 9) ground.expectClosed();
    }
}

// Hills with caves and noise in them, seen from wherever.
TEST(TerrainLibrary, LevelsOfDetailMeetWithoutGaps) {
    constexpr Place upper{140, 16, 20};
    for (unsigned seed = 1; seed <= 2; ++seed) {
        RandomPlay random(seed);
        const auto number = [&](float low, float high) {
            return std::uniform_real_distribution(low, high)(random.random);
        };
        const float wide = number(0.03f, 0.3f), high = number(2, 12);
        std::vector<std::uint8_t> voxels;
        // The order is that of the memory: x runs fastest, then z, then y.
        for (int y = -upper[1]; y <= upper[1]; ++y)
            for (int z = -upper[2]; z <= upper[2]; ++z)
                for (int x = -upper[0]; x <= upper[0]; ++x) {
                    const float ground = high * std::sin(float(x) * wide) * std::cos(float(z) * wide * 0.7f);
                    const bool noise = std::abs(x + z) < 3;
                    // Density falls through 127 at the ground: one voxel below it is 187, one
                    // above it 67, and three below it clamps to 255.
                    voxels.push_back(noise ? std::uint8_t(random.below(256))
                                           : std::uint8_t(stage::clamp(127 + (ground - float(y)) * 60, 0, 255)));
                }
        const Volume hills(upper, voxels);
        const auto place = [&] { return Vector3{number(-160, 160), number(-30, 30), number(-40, 40)}; };
        for (int i = 0; i < 2; ++i) {
            const Vector3 cave = place();
            ASSERT_EQ(tfAddOrSubtractTerrainVolume(hills, cave.x, cave.y, cave.z, 9, 9, -1, 0, 0), 0);
            hills.expectClosed(place());
        }
        std::set<int> levels;
        // From one end of the long side each level from 0 to 3 has to be in use at once; otherwise
        // the search for gaps would say little about the joins.
        for (const auto& [at, node] : hills.drawn({-140, 0, 0})) levels.insert(node.height);
        EXPECT_THAT(levels, testing::ElementsAre(0, 1, 2, 3));
    }
}

TEST(TerrainLibrary, AWeakBrushDigsThroughMixedGroundAsWell) {
    using Soil = std::array<std::uint8_t, 8>;
    // Both add up to 255. A stroke of 0.01 would take 0.32 from a weight of 32, which rounding
    // each weight by itself would turn into nothing, however often it is repeated.
    for (const Soil& mixed : {Soil{255}, Soil{32, 32, 32, 32, 32, 32, 32, 31}}) {
        const Volume ground(8);
        ASSERT_EQ(tfSetVoxel(ground, 0, 0, 0, mixed.data()), 0);
        for (int i = 0; i < 100; ++i) ASSERT_EQ(tfAddOrSubtractTerrainVolume(ground, 0, 0, 0, 3, 3, -0.01f, 0, 0), 0);
        Soil left;
        ASSERT_EQ(tfGetVoxel(ground, 0, 0, 0, left.data()), 0);
        EXPECT_LT(std::accumulate(left.begin(), left.end(), 0), 127);
    }
}

TEST(TerrainLibrary, ChangesCanBeDroppedUntilTheyAreAccepted) {
    const Volume ground(20);
    ASSERT_EQ(tfGenerateFloor(ground, -1, 1, 1, 0), 0);
    const auto dig = [&](float x) {
        ASSERT_EQ(tfAddOrSubtractTerrainVolume(ground, x, 0, 0, 3, 3, -1, 0, 0), 0);
        // The update comes before accepting or dropping, so that both are tried on a volume that
        // has begun to take the change into its meshes.
        EXPECT_EQ(tfUpdateVolume(ground, 0, 0, 0, 1, std::make_unique<unsigned>().get()), 0);
    };
    const auto isThere = [&](int x) {
        std::uint8_t weights[8];
        // The first weight is the soil that the floor puts at height 0.
        return tfGetVoxel(ground, x, 0, 0, weights) == 0 && weights[0] > 0;
    };
    dig(-10);
    EXPECT_EQ(tfAcceptOverrideChunks(ground), 0);
    dig(10);
    EXPECT_FALSE(isThere(10));
    EXPECT_EQ(tfDiscardOverrideChunks(ground), 0);
    // Dropping brings back only what was dug since the last accept, so the hole at -10 stays.
    EXPECT_TRUE(isThere(10));
    EXPECT_FALSE(isThere(-10));
    ground.expectClosed();
}

TEST(TerrainLibrary, ARayMeetsTheSurfaceFromAbove) {
    const Volume ground(20);
    ASSERT_EQ(tfGenerateFloor(ground, -1, 1, 1, 0), 0);
    float x, y, z;
    unsigned hit;
    // The direction's length is the ray's reach. The surface at 0.5 is met after 299.5 / 600 of
    // it, at x = 4.99.
    ASSERT_EQ(tfPickTerrainSurface(ground, 0, 300, 0, 10, -600, 0, &x, &y, &z, &hit), 0);
    ASSERT_EQ(hit, 1u);
    EXPECT_NEAR(x, 5, 0.02f);
    EXPECT_NEAR(y, 0.5f, 0.02f);
    ASSERT_EQ(tfPickTerrainSurface(ground, 0, 300, 0, 0, -290, 0, &x, &y, &z, &hit), 0);
    EXPECT_EQ(hit, 0u) << "too short";
    ASSERT_EQ(tfPickLastEmptyVoxel(ground, 2, 10, 2, 0, -20, 0, &x, &y, &z, &hit), 0);
    EXPECT_EQ(y, 1);
}

TEST(TerrainLibrary, WhatCannotBeDoneGivesAStatusAndSaysWhy) {
    const Volume ground(4);
    unsigned result = 0;
    char memory[8]{};
    const float none = NAN;
    // The entries run in the order of the list: the root is asked for before any update of this
    // volume, and the water entry stays last since its message is read below.
    for (const int status : {
             tfUpdateVolume(987, 0, 0, 0, 1, &result),
             tfGetRootOctreeNode(ground, &result), // before the first update
             tfGetOctreeNode(noOctreeNode, std::make_unique<TfOctreeNode>().get()),
             tfUpdateVolume(ground, 0, 0, 0, 1, nullptr),
             tfDeleteVolume(0, 0, 0),
             tfNewTerrainVolumeFromMemory(0, 0, 0, 4, 4, 4, nullptr, 1, 32, &result, 0),
             tfNewTerrainVolumeFromMemory(0, 0, 0, -1, 4, 4, memory, 1, 32, &result, 0),
             tfNewTerrainVolumeFromMemory(INT_MIN, 0, 0, INT_MAX, 4, 4, memory, 1, 32, &result, 0),
             tfPaintTerrainVolume(ground, none, 0, 0, 1, 1, 1, 0, 0),
             tfPaintTerrainVolume(ground, 0, 0, 0, 1, 1, 1, 3, 0),
             tfPaintTerrainVolume(ground, 0, 0, 0, 1, 1, 1, 0, 8),
             tfGenerateWater(ground, 0),
         }) {
        EXPECT_GT(status, 0);
        EXPECT_STRNE(tfGetErrorCodeAsString(status), "unknown");
    }
    EXPECT_STREQ(tfGetLastErrorMessage(), "Ground is no water.");
    EXPECT_EQ(tfAddOrSubtractTerrainVolume(ground, 1e30f, 0, 0, 1e30f, 1e30f, 1, 0, 0), 0) << "far and wide is legal";
    EXPECT_EQ(tfSetLodRange(ground, INT_MAX, INT_MIN), 0);
    // Even an eye that is not a number must give status 0.
    EXPECT_EQ(tfUpdateVolume(ground, none, 1e30f, none, none, &result), 0);
}

} // namespace
