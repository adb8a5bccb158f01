/*
 * Drives voxel maps through the flat functions of Native and checks what they tell a renderer. A
 * test edits spots with set(), takes the list of touched chunks with changed() and reads a chunk's
 * pieces with pieces(); taking the list empties it, so a second call without edits in between
 * finds nothing. Expected pieces are mostly worked out from the spots themselves, often on random
 * maps with fixed seeds, so that a failure can be repeated. Further tests cover rays, storing and
 * loading, and how bad sizes, damaged bytes and freed handles are answered.
 */
#include "stage/core/random.h"
#include "support/print_maths.h"
#include "voxel/map/native.h"
#include <gmock/gmock.h>

namespace kestrevan::sandbox::binding {
// Compares the first 23 bytes as they lie in memory; what comes after them takes no part. Floats
// are compared by their bits, so 0 and -0 count as different. The operator stands in this
// namespace so that argument-dependent lookup finds it from within the test library.
bool operator==(const MeshInfo& a, const MeshInfo& b) { return std::memcmp(&a, &b, 23) == 0; }
} // namespace kestrevan::sandbox::binding

namespace voxel {
namespace {

using stage::Vector3;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

// A type's number is its place in this list, so the enum below has to keep the same order. Corner
// types stand on the points between spots and depend on the eight spots around; center types stand
// in the spot itself.
constexpr std::string_view types = R"([{"name": "grass", "spot_definition_type": {"Corner": "Simple20"}},
    {"name": "rock", "spot_definition_type": {"Corner": "Complex53"}},
    {"name": "stairs", "spot_definition_type": {"Center": "Stairs"}},
    {"name": "fence", "spot_definition_type": {"Center": "Guardrails"}}])";
enum Type : std::int32_t { empty = -1, grass, rock, stairs, fence };

// The length goes along with the text because a string_view need not end in a zero.
Native::Map newMap(int width, int height, FFiVector3_byte chunk, std::string_view json = types) {
    return Native::new_voxel_map(std::int16_t(width), std::int16_t(height), chunk, json.data(), unsigned(json.size()));
}
// The types are handed over again on loading, and so is the chunk size, which may differ from that
// of the map that was saved.
Native::Map loaded(const stage::Bytes& bytes, FFiVector3_byte chunk = {4, 4, 4}) {
    return Native::load_voxel_map(bytes.data(), unsigned(bytes.size()), types.data(), unsigned(types.size()), chunk);
}
// Sets a single spot, passing the addresses of single values as arrays of length 1. A direction of
// -1 means none.
void set(const Native::Map& map, FFiVector3_short spot, std::int32_t type, int direction = -1, char subtype = 0) {
    const std::uint8_t letter = std::uint8_t(subtype);
    Native::set_voxel_map_spots(map, 1, &spot, &type, &direction, &letter);
}
// An invalid block stands for no results, so it becomes an empty list instead of being read.
template <class T> std::vector<T> all(const FfiMemoryHandle& block) {
    return block.IsInvalid() ? std::vector<T>() : block.ToList<T>();
}
// Asking also clears the marks, so a test has to keep the answer if it needs it twice. The chunks
// come sorted by their distance from the camera.
std::vector<FFiVector3_short> changed(const Native::Map& map, Vector3 camera = {}) {
    std::vector<FFiVector3_short> chunks;
    for (const ChunkTransform& chunk : all<ChunkTransform>(Native::get_dirty_chunk_positions_from_map(map, camera)))
        chunks.push_back(chunk.coordinate);
    return chunks;
}
std::vector<MeshInfo> pieces(const Native::Map& map, FFiVector3_short chunk = {}) {
    return all<MeshInfo>(Native::get_mesh_infos_from_chunk(map, chunk.x, chunk.y, chunk.z));
}

TEST(VoxelMaps, AnEditTellsEachChunkThatShowsItOnce) {
    const auto map = newMap(12, 8, {4, 4, 4});
    set(map, {4, 0, 1}, grass); // its pieces reach into the chunk on the left
    // With chunks of 4, the spot at x = 4 is the first of chunk 1. Its pieces stand at x = 3.5 and
    // 4.5, and the one at 3.5 belongs to chunk 0.
    EXPECT_THAT(changed(map), ElementsAre(FFiVector3_short{0, 0, 0}, FFiVector3_short{1, 0, 0}));
    EXPECT_THAT(changed(map), IsEmpty());
    EXPECT_THAT(all<std::int32_t>(Native::get_dirty_spot_types_from_chunk(map, {{1, 0, 0}, {4, 4, 4}})),
                ElementsAre(grass));

    set(map, {4, 0, 1}, stairs); // shows nothing beyond its own chunk, but what was there did
    // Chunk 0 has to be told as well, or it would go on showing the grass that is gone.
    EXPECT_EQ(changed(map).size(), 2u);
    set(map, {4, 0, 1}, stairs);
    EXPECT_THAT(changed(map), IsEmpty()) << "nothing was changed";

    set(map, {1, 1, 1}, stairs);
    set(map, {9, 1, 1}, stairs);
    // The spots at x = 1 and 9 lie in chunks 0 and 2. Moved by -20 they stand at -19 and -11, so
    // the camera at -9 is nearer to chunk 2. If the origin were left out, chunk 0 would come
    // first.
    Native::set_voxel_map_origin(map, {-20, 0, 0});
    EXPECT_THAT(changed(map, {-9, 0, 0}), ElementsAre(FFiVector3_short{2, 0, 0}, FFiVector3_short{0, 0, 0}))
        << "the nearest first";
}

// Each point shows, for each type, just the spots of it that meet there, however few pieces the type has.
TEST(VoxelMaps, FewPiecesFillAnyMap) {
    std::set<int> used[2];
    for (unsigned seed = 1; seed <= 30; ++seed) {
        stage::Random random(seed);
        constexpr std::int16_t size = 6;
        // The chunk is as large as the map, so a single call of pieces() returns the whole of it.
        const auto map = newMap(size, size, {size, size, size});
        // Counts x fastest, then y, then z: 100 becomes (4, 4, 2), as 4 + 4 * 6 + 2 * 36 = 100.
        // The types drawn are empty, grass and rock; `used` has room for just the last two.
        for (std::int16_t i = 0; i < size * size * size; ++i)
            set(map, {std::int16_t(i % size), std::int16_t(i / size % size), std::int16_t(i / size / size)},
                random.between(-1, 2));
        // Floats serve as keys here because the points lie at halves, which a float holds exactly.
        std::map<std::tuple<float, float, float, int>, int> shown; // by point and type: a bit for each spot
        for (const MeshInfo& piece : pieces(map)) {
            used[piece.spotType].insert(piece.prefabIndex);
            const stage::Matrix4 place = piece.transform.toMatrix();
            // A mirroring transform turns triangles inside out, so the flag must agree with it for
            // whoever draws the piece.
            EXPECT_EQ(piece.requireFlip, place.mirrors());
            // Rock may be turned round the vertical and mirrored, but never tipped over, as grass
            // may be.
            if (piece.spotType == rock) EXPECT_EQ(place.vector(Vector3::up), Vector3::up);
            const Vector3 at = place.point({});
            int& there = shown[{at.x, at.y, at.z, piece.spotType}];
            ASSERT_EQ(there, 0) << "two pieces in one place";
            // Bit i of the index says whether the piece is made for a spot at corner i, where bits
            // 0, 1 and 2 of i choose the upper side in x, y and z. The transform shows where that
            // corner ends up. Index 1 means corner (-1, -1, -1); after half a turn round the
            // vertical it lies at (1, -1, 1), which is bit 1 + 4 = 5.
            for (int i = 0; i < 8; ++i) {
                const Vector3 side = place.vector({i & 1 ? 1.f : -1.f, i & 2 ? 1.f : -1.f, i & 4 ? 1.f : -1.f});
                there |= (piece.prefabIndex >> i & 1) << ((side.x > 0) + 2 * (side.y > 0) + 4 * (side.z > 0));
            }
        }
        // Starts at -1 because spots at 0 also have points on their outer side, at -0.5.
        for (int x = -1; x < size; ++x)
            for (int y = -1; y < size; ++y)
                for (int z = -1; z < size; ++z)
                    for (const int type : {grass, rock}) {
                        int full = 0;
                        // Collects the same eight bits from the map itself. Spots outside the map
                        // have no type and leave their bits at 0.
                        for (int i = 0; i < 8; ++i) {
                            const stage::Int3 spot{x + (i & 1), y + (i >> 1 & 1), z + (i >> 2)};
                            full |= (Native::get_spot_type_by_spot_coord(map, FFiVector3_short::from(spot)) == type)
                                    << i;
                        }
                        // A point surrounded by one type on all eight sides shows nothing. Looking
                        // up a point that has no piece yields 0, so missing pieces are found here
                        // as well as wrong ones.
                        ASSERT_EQ((shown[{x + 0.5f, y + 0.5f, z + 0.5f, type}]), full == 255 ? 0 : full) << seed;
                    }
    }
    // The 256 ways to fill eight corners come down to 22 if turning in all directions and
    // mirroring are allowed, and to 55 if only the vertical axis is kept. Empty and full need no
    // piece, which leaves 20 and 53.
    EXPECT_EQ(used[grass].size(), 20u);
    EXPECT_EQ(used[rock].size(), 53u);
}

// The order matters: an index here is a spot's direction and also the bit of a side in goesOn().
const Vector3 ways[] = {Vector3::forward, Vector3::right, -Vector3::forward, -Vector3::right};

// The sides on which a piece goes on: 1 north, 2 east, 4 south, 8 west.
int goesOn(const MeshInfo& piece) {
    const stage::Matrix4 place = piece.transform.toMatrix();
    int sides = 0;
    // Turns each side on which the unturned piece goes on and sets the bit of the way it then
    // faces. With index 1 (north) and a piece turned to the right, forward becomes right, way 1,
    // so the result is 2. A vector that is none of the four ways would set bit 4 and match no
    // expected value.
    for (int i = 0; i < 4; ++i)
        if (piece.prefabIndex >> i & 1) sides |= 1 << (std::ranges::find(ways, place.vector(ways[i])) - ways);
    return sides;
}

// Seen from above, north first: where each piece looks, and on which sides it goes on.
TEST(VoxelMaps, StairsAndAwningsGoRoundCorners) {
    // An arrow's place in this string is its direction, and a digit's value is the set of sides.
    // "2aa8" thus reads: on to the east, twice east and west, then west.
    constexpr std::string_view arrows = "^>v<", digits = "0123456789abcdef";
    constexpr int outwards = 4 + 8, inwards = 1 + 2; // the corner pieces
    const struct {
        std::vector<std::string> looks, expected;
        // The one corner piece that may appear in the case. Where it stays 0, a corner piece of
        // either kind fails the test.
        int corners = 0;
    } cases[] = {
        {{"v"}, {"0"}},
        {{"vvvv"}, {"2aa8"}},
        {{">", ">", ">"}, {"4", "5", "1"}},
        {{"<^^>", "<..>", "<vv>"}, {"6aac", "5..5", "3aa9"}, outwards}, // round a house
        {{">^^v", "<..>", "^vv?"}, {"6aac", "5..5", "3aa9"}, outwards}, // whichever way its corners look
        {{"vvvv", ">..<", "^^^^"}, {"6aac", "5..5", "3aa9"}, inwards},  // in a yard
        {{"^vv>", ">..<", "<^^?"}, {"6aac", "5..5", "3aa9"}, inwards},
        {{"vv>"}, {"2a9"}, outwards}, // a corner begins
        {{"vv<"}, {"2ac"}, inwards},
        {{".>.", "vvv"}, {".0.", "2a8"}}, // a row goes on where another one meets it
        {{"^v^"}, {"000"}},               // back to back
        {{"v.v"}, {"0.0"}},
    };
    for (const auto& [looks, expected, corners] : cases) {
        SCOPED_TRACE(testing::PrintToString(looks));
        const auto map = newMap(4, 1, {4, 1, 4});
        // The first row is the northernmost and so has the greatest z: of three rows, row 0 lies
        // at z = 2. A dot leaves its spot empty. A question mark is not among the arrows, so
        // find() gives npos, which turns into direction -1.
        const auto eachSpot = [&](auto visit) {
            for (std::size_t row = 0; row < looks.size(); ++row)
                for (std::size_t x = 0; x < looks[row].size(); ++x)
                    if (looks[row][x] != '.')
                        visit(FFiVector3_short{std::int16_t(x), 0, std::int16_t(looks.size() - 1 - row)},
                              int(arrows.find(looks[row][x])), int(digits.find(expected[row][x])));
        };
        // The spots must all be set before the pieces are read, since a piece's shape depends on
        // its neighbours.
        eachSpot([&](auto spot, int direction, int) { set(map, spot, stairs, direction); });
        const auto shown = pieces(map);
        eachSpot([&](auto spot, int direction, int sides) {
            const auto piece = std::ranges::find(shown, spot.ToVector3(),
                                                 [](const MeshInfo& piece) { return piece.transform.position; });
            ASSERT_NE(piece, shown.end());
            const stage::Matrix4 place = piece->transform.toMatrix();
            EXPECT_EQ(goesOn(*piece), sides) << spot.x << ' ' << spot.z;
            EXPECT_EQ(piece->requireFlip, place.mirrors());
            // For a corner only its kind is compared, as it need not look where its spot was
            // turned. Other pieces must keep the given direction. That lookup has no entry for -1,
            // so a question mark may stand only where a corner is expected.
            if (piece->prefabIndex == outwards || piece->prefabIndex == inwards)
                EXPECT_EQ(piece->prefabIndex, corners);
            else
                EXPECT_EQ(place.vector(Vector3::forward), ways[direction]) << spot.x << ' ' << spot.z;
        });
    }
}

TEST(VoxelMaps, RailingsJoinAllTheirNeighbours) {
    std::set<int> used;
    for (unsigned seed = 1; seed <= 10; ++seed) {
        stage::Random random(seed);
        const auto map = newMap(8, 1, {8, 1, 8});
        for (std::int16_t i = 0; i < 64; ++i)
            set(map, {std::int16_t(i % 8), 0, std::int16_t(i / 8)}, random.between(0, 2) ? fence : stairs,
                random.between(0, 4));
        for (const MeshInfo& piece : pieces(map)) {
            if (piece.spotType != fence) continue;
            used.insert(piece.prefabIndex);
            const auto [x, y, z] = piece.transform.position;
            const auto isFence = [&](float x, float z) {
                return Native::get_spot_type_by_spot_coord(map, {std::int16_t(x), 0, std::int16_t(z)}) == fence;
            };
            // Builds the neighbours in the bit order of goesOn(). Beyond the map's edge there is
            // no fence. The fences' random directions play no part in what is expected.
            EXPECT_EQ(goesOn(piece),
                      isFence(x, z + 1) | isFence(x + 1, z) << 1 | isFence(x, z - 1) << 2 | isFence(x - 1, z) << 3);
            EXPECT_FALSE(piece.transform.toMatrix().mirrors());
        }
    }
    // Turning brings the 16 sets of neighbours down to six: none, one, two at a corner, two
    // opposite, three and four. No mirrored piece is needed for them.
    EXPECT_THAT(used, ElementsAre(0, 1, 3, 5, 7, 15));
}

TEST(VoxelMaps, ACenterTypeStandsInItsSpotAndLooksWhereItWasTurned) {
    const auto map = newMap(4, 4, {4, 4, 4});
    // Looked up by direction + 1. The first entry is for -1, which looks the same way as 0.
    const Vector3 looks[] = {{0, 0, 1}, {0, 0, 1}, {1, 0, 0}, {0, 0, -1}, {-1, 0, 0}};
    for (int direction = -1; direction < 4; ++direction) {
        set(map, {1, 2, 3}, stairs, direction, 'B');
        const auto shown = pieces(map);
        ASSERT_EQ(shown.size(), 1u);
        EXPECT_EQ(shown[0].subtypeIndex, 'B');
        const stage::Matrix4 place = shown[0].transform.toMatrix();
        EXPECT_EQ(place.point({}), Vector3({1, 2, 3}));
        EXPECT_EQ(place.vector(Vector3::forward), looks[direction + 1]);
        EXPECT_FALSE(place.mirrors());
    }
}

TEST(VoxelMaps, ADamagedDirectionIsNone) {
    const auto map = newMap(1, 1, {4, 4, 4});
    set(map, {0, 0, 0}, stairs, 2);
    stage::Bytes stored = Native::save_voxel_map(map).ToByteArray();
    for (const std::uint8_t damaged : {4, 127, 128}) {
        // In this map of one spot, the byte before the last holds the direction, so the index has
        // to follow if the stored form changes. 4 is the first number past the valid ones; 127 and
        // 128 are where a signed byte changes its sign.
        stored[stored.size() - 2] = damaged;
        const auto shown = pieces(loaded(stored));
        ASSERT_EQ(shown.size(), 1u);
        // The undamaged spot looks backwards, so looking forward shows that the direction was
        // dropped while the spot itself was kept.
        EXPECT_EQ(shown[0].transform.toMatrix().vector(Vector3::forward), Vector3::forward);
    }
}

TEST(VoxelMaps, ARayFindsTheFirstSpotAndItsFace) {
    const auto map = newMap(8, 8, {4, 4, 4});
    // Spot 2 now has its centre at x = 102 and reaches from 101.5 to 102.5, which gives the points
    // of impact below.
    Native::set_voxel_map_origin(map, {100, 0, 0});
    set(map, {2, 3, 4}, rock);
    set(map, {5, 3, 4}, grass);
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // A type of -1 accepts whatever is hit, and `invert` accepts all types but the given one. An
    // empty `hit` means that the ray finds nothing. The range of 11 just fails to reach the first
    // face, 11.5 away.
    const struct {
        Vector3 start, direction;
        float distance;
        std::int32_t type, invert;
        std::vector<FFiVector3_short> hit = {};
        Vector3 point = {}, face = {};
    } cases[] = {
        {{90, 3, 4}, {2, 0, 0}, 500, -1, 0, {{2, 3, 4}}, {101.5f, 3, 4}, {-1, 0, 0}},
        {{102, 50, 4}, {0, -1, 0}, 500, -1, 0, {{2, 3, 4}}, {102, 3.5f, 4}, {0, 1, 0}},
        {{102, 3, -3}, {0, 0, 1}, 500, -1, 0, {{2, 3, 4}}, {102, 3, 3.5f}, {0, 0, -1}},
        {{100, 1.4f, 4}, {1, 1, 0}, 500, -1, 0, {{2, 3, 4}}, {101.5f, 2.9f, 4}, {-1, 0, 0}},
        {{90, 3, 4}, {1, 0, 0}, 500, grass, 0, {{5, 3, 4}}, {104.5f, 3, 4}, {-1, 0, 0}},
        {{90, 3, 4}, {1, 0, 0}, 500, rock, 1, {{5, 3, 4}}, {104.5f, 3, 4}, {-1, 0, 0}},
        {{102, 3, 4}, {1, 0, 0}, 500, -1, 0, {{5, 3, 4}}, {104.5f, 3, 4}, {-1, 0, 0}}, // not the spot it begins in
        {{90, 3, 4}, {1, 0, 0}, 11, -1, 0},
        {{90, 3, 4}, {-1, 0, 0}, 500, -1, 0},
        {{90, 9, 4}, {1, 0, 0}, 500, -1, 0},
        {{90, 3, 4}, {}, 500, -1, 0},
        {{90, nan, 4}, {1, 0, 0}, 500, -1, 0},
        {{90, 3, 4}, {1, 0, 0}, nan, -1, 0},
        {{1e30f, 1e30f, 4}, {-1, -1, 0}, stage::infinity, -1, 0},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        RaycastResult result{};
        Native::raycast(map, &result, each.start, each.direction, each.distance, each.type, each.invert);
        ASSERT_EQ(result.did_impact, !each.hit.empty());
        if (each.hit.empty()) continue;
        EXPECT_EQ(result.impact_tile_coords, each.hit[0]);
        EXPECT_NEAR(distance(result.impact_position, each.point), 0, 1e-4);
        EXPECT_EQ(result.impact_surface_normal.ToVector3(), each.face);
        // The fraction is measured against the range, so cases with a hit need the range of 500
        // that is written here.
        EXPECT_NEAR(result.impact_fraction * 500, result.impact_distance, 1e-3);
    }
}

TEST(VoxelMaps, AStoredMapIsTakenWholeOrNotAtAll) {
    const auto map = newMap(6, 3, {4, 4, 4});
    set(map, {5, 2, 1}, stairs, 2, 'A');
    set(map, {0, 0, 0}, rock);
    const stage::Bytes bytes = Native::save_voxel_map(map).ToByteArray();
    // Cuts the stored bytes at each possible length. None of these may load, not even the one that
    // lacks just the last byte.
    for (std::size_t length = 0; length < bytes.size(); ++length)
        ASSERT_TRUE(loaded({bytes.begin(), bytes.begin() + std::ptrdiff_t(length)})->IsInvalid()) << length;
    stage::Bytes wide = bytes; // a width that the bytes don't hold
    wide[5] = 0x7f;
    EXPECT_TRUE(loaded(wide)->IsInvalid());

    const auto again = loaded(bytes, {3, 3, 3});
    EXPECT_EQ(Native::get_voxel_map_width(again), 6);
    EXPECT_EQ(Native::get_voxel_map_height(again), 3);
    // After loading, the chunks that hold something count as changed. With chunks of 3, the spot
    // at x = 5 lies in chunk 1. With the old size of 4 it does too, so the next check can compare
    // the same chunk of both maps.
    EXPECT_THAT(changed(again), ElementsAre(FFiVector3_short{0, 0, 0}, FFiVector3_short{1, 0, 0}));
    EXPECT_THAT(pieces(again, {1, 0, 0}), ElementsAre(pieces(map, {1, 0, 0})[0]));
    // The lambda captures nothing and can therefore be passed as a plain function pointer.
    EXPECT_EQ(all<SimpleSpot>(Native::get_all_spot_by_filter(
                  again, [](SimpleSpot spot) -> std::uint8_t { return spot.spot_type == stairs; }))[0]
                  .coord,
              (FFiVector3_short{5, 2, 1}));
}

TEST(VoxelMaps, WhatIsNoMapAnswersNone) {
    EXPECT_TRUE(newMap(0, 4, {4, 4, 4})->IsInvalid());
    EXPECT_TRUE(newMap(4, -1, {4, 4, 4})->IsInvalid());
    EXPECT_TRUE(newMap(4, 4, {4, 0, 4})->IsInvalid());
    // Each side fits its type, but their product, some 35 million million spots, is far beyond 32
    // bits.
    EXPECT_TRUE(newMap(32767, 32767, {4, 4, 4})->IsInvalid());
    EXPECT_TRUE(newMap(4, 4, {4, 4, 4}, "[{\"name\": ")->IsInvalid());

    auto freed = newMap(4, 4, {4, 4, 4});
    // Keeps the raw handle in a second owner, so that it can still be used after the map has been
    // freed.
    const auto handle = std::make_shared<VoxelMapHandle>(freed->get());
    freed.reset();
    const auto next = newMap(4, 4, {4, 4, 4}); // must not answer under the old handle
    set(next, {1, 1, 1}, rock);
    set(handle, {1, 1, 1}, stairs);
    EXPECT_EQ(Native::get_voxel_map_width(handle), 0);
    EXPECT_EQ(Native::get_spot_type_by_spot_coord(handle, {1, 1, 1}), -1);
    // The edit through the old handle was meant for the same spot, so finding rock here shows that
    // it didn't reach the new map.
    EXPECT_EQ(Native::get_spot_type_by_spot_coord(next, {1, 1, 1}), rock);
    EXPECT_TRUE(Native::save_voxel_map(handle).IsInvalid());
    EXPECT_THAT(pieces(handle), IsEmpty());
    RaycastResult result{};
    Native::raycast(handle, &result, {1, 9, 1}, {0, -1, 0}, 500, -1, 0);
    EXPECT_FALSE(result.did_impact);
}

TEST(VoxelMaps, TypesAreNumberedAsTheirListHasThem) {
    const auto map = newMap(4, 4, {4, 4, 4});
    EXPECT_EQ(Native::get_spot_type_by_name(map, "rock", 4), rock);
    // Five letters make it "stair". The name ends at the given length and not at its closing zero.
    EXPECT_EQ(Native::get_spot_type_by_name(map, "stairs", 5), -1);
    // Looked up by type + 1, so the first and last entries stand for -1 and 4, which are no types.
    const std::int32_t definitions[] = {-1, 0, 0, 1, 1, -1}, centers[] = {-1, -1, -1, 1, 0, -1};
    for (int type = -1; type < 5; ++type) {
        EXPECT_EQ(Native::get_spot_definition_type(map, type), definitions[type + 1]);
        EXPECT_EQ(Native::get_center_type(map, type), centers[type + 1]);
    }
    set(map, {1, 1, 1}, 4); // none of them
    set(map, {4, 1, 1}, rock);
    // Neither an unknown type nor a spot past the map's edge, x = 4 in a width of 4, may mark a
    // chunk.
    EXPECT_THAT(changed(map), IsEmpty());
}

// Whoever reads only the chunks that are told must end up with the whole map.
TEST(VoxelMaps, AfterAnyEditsOnlyToldChunksHaveChanged) {
    for (unsigned seed = 1; seed <= 60; ++seed) {
        stage::Random random(seed);
        // Gives 0 to end - 1. The calls below go one too far on purpose: x = 9, y = height, type 4
        // and direction 4 are all invalid and must do no harm.
        const auto any = [&](int end) { return std::int16_t(random.between(0, end)); };
        const FFiVector3_byte size{std::uint8_t(1 + any(5)), std::uint8_t(1 + any(5)), std::uint8_t(1 + any(5))};
        const std::int16_t height = seed % 2 ? 7 : 1; // one layer is full of stairs
        const auto map = newMap(9, height, size);
        std::map<FFiVector3_short, std::vector<MeshInfo>> seen;
        for (int frame = 0; frame < 30; ++frame) {
            // Counts down to 0 inclusive, so a frame makes one to four edits.
            for (int edits = any(4); edits >= 0; --edits)
                set(map, {any(10), any(height + 1), any(9)}, height == 1 && any(4) ? stairs : random.between(-1, 5),
                    any(5), char('A' + any(2)));
            // `seen` is refreshed only for the chunks that were told. A chunk that changed without
            // being told keeps its old pieces here and fails the comparison below.
            for (const auto& chunk : changed(map)) seen[chunk] = pieces(map, chunk);
            // Runs over spot coordinates as if they were chunks, which is enough even for chunks
            // of size 1. Chunks beyond the map are empty on both sides.
            for (std::int16_t x = 0; x < 9; ++x)
                for (std::int16_t y = 0; y < height; ++y)
                    for (std::int16_t z = 0; z < 9; ++z)
                        ASSERT_EQ(pieces(map, {x, y, z}), (seen[{x, y, z}]))
                            << seed << ": " << x << ' ' << y << ' ' << z;
        }
    }
}

} // namespace
} // namespace voxel
