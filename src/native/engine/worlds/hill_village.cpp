// A village of cells on an island in the sky. After a while its people have built another house, and they build one
// wherever the player wants it.
#include "native/engine/builders/bubble.h"
#include "native/engine/builders/hand.h"
#include "native/engine/builders/sky.h"
#include "native/engine/builders/spot_shapes.h"
#include "native/engine/builders/spots.h"
#include "native/engine/worlds/worlds.h"
#include <utility>

namespace standin {
namespace {

using stage::Int3;
using enum SpotDirection;

// Grass tops out at layer 3 on the meadow and at layer 5 on the terrace, so things stand on layers
// 4 and 6. Two flights of stairs climb between them, on layers 4 and 5; another height would need
// other flights.
constexpr int wide = 40, high = 18, ground = 3, terrace = ground + 2, edge = 20; // the terrace begins there
constexpr Color timber = rgb(0x7a5238), iron = rgb(0x4a4f58);

struct Village {
    Spots& spots;
    int grass, rock, water, paving, stone, walls, leaves, roof, window, door, stairs, railing, fence, awning, trunk,
        lamp, flowers;

    explicit Village(World& world);
    void island() const;
    // By its lower front corner and its size, walls included; the depth is even.
    void house(Int3 at, int width, int depth, int height) const;
    void tree(Int3 at, int height) const;
};

// Sides between two pieces would glimmer through the joint.
void dropSidesBetweenCells(MeshLevel& piece) {
    std::vector<int> kept;
    // Three indices make a triangle, so their count must be a multiple of three. A triangle goes
    // when all its corners lie on the same border in x or z; one that touches a border with a mere
    // edge stays.
    for (auto corner = piece.indices.begin(); corner != piece.indices.end(); corner += 3) {
        const auto liesAt = [&](int axis, float border) {
            return std::all_of(corner, corner + 3,
                               [&](int i) { return piece.positions[std::size_t(i * 3 + axis)] == border; });
        };
        if (!liesAt(0, -0.5f) && !liesAt(0, 0.5f) && !liesAt(2, -0.5f) && !liesAt(2, 0.5f))
            kept.insert(kept.end(), corner, corner + 3);
    }
    piece.indices = std::move(kept);
}

// The pairs are height and depth. With front at -0.5 the tile ends between 0.5 and 0.75, just
// where the tile one cell farther back and one higher begins. A front of -0.05 gives the shorter
// tile of the eaves.
MeshLevel slope(float left, float right, float front) {
    MeshLevel tiles;
    addBar(tiles, left, right, {{front, front}, {0.5f, 0.5f}, {0.75f, 0.5f}, {front + 0.25f, front}});
    dropSidesBetweenCells(tiles);
    return tiles;
}
MeshLevel box(Vector3 low, Vector3 high) { return boxes({{low, high}}); }

Village::Village(World& world) : spots(standin::spots(world, wide, high)) {
    const auto& masonry = world.texture(bricks(rgb(0xb5b1a6), rgb(0x98948a), 16, 8, 8));
    const auto& slabs = world.texture(bricks(rgb(0xd2c7ae), rgb(0xb5aa92), 16, 16, 0));
    const auto& shingles = world.texture(bricks(rgb(0xc8614a), rgb(0xa64c39), 8, 8, 4));
    const SpotLook tiles{Color::white, &shingles}, flags{Color::white, &slabs}, lime{rgb(0xf5ead6)}, wood{timber},
        metal{iron}, glass{rgb(0xa9d0e0)}, light{rgb(0xffdf9a)}, paint{rgb(0xf4efe4)}, red{rgb(0xd2523f)};

    grass = spots.solid("grass", {Color::white, nullptr, "Vorko/Scene/Voxel/GrassGround"});
    rock = spots.solid("rock", {rgb(0x9a8f86)});
    water = spots.solid("water", {.shader = "Vorko/Scene/Voxel/Water", .seenThrough = true});
    paving = spots.solid("paving", flags);
    stone = spots.solid("stone", {Color::white, &masonry});
    walls = spots.solid("walls", lime);
    leaves = spots.solid("leaves", {rgb(0x6a9a4a)});

    // Rises to the north. Its ends stand out over the gable, the lowest over the wall below it. The gable reaches over
    // the rounded edges of the wall.
    MeshLevel gable;
    addBar(gable, -0.5f, 0.5f, {{-0.56f, -0.5f}, {-0.56f, 0.56f}, {0.56f, 0.56f}, {-0.5f, -0.5f}});
    std::vector<SpotVariant> slopes;
    // A middle, a left and a right end, each as a full tile and as eaves. L and M reach 0.3 out to
    // the left, R and S to the right; house() picks them by these letters.
    for (const auto& [letter, eaves, left, right] :
         {std::tuple('\0', 'E', -0.5f, 0.5f), {'L', 'M', -0.8f, 0.5f}, {'R', 'S', -0.5f, 0.8f}}) {
        slopes.push_back({letter, {{slope(left, right, -0.5f), tiles}, {gable, lime}}});
        slopes.push_back({eaves, {{slope(left, right, -0.05f), tiles}}});
    }
    roof = spots.piece("roof", CenterType::BUILDING_ROOF_BASE, std::move(slopes));

    window = spots.piece("window", CenterType::BUILDING,
                         {{0,
                           {{boxes({{{-0.5f, -0.5f, -0.56f}, {0.5f, -0.4f, -0.2f}},
                                    {{-0.5f, 0.4f, -0.5f}, {0.5f, 0.5f, -0.2f}},
                                    {{-0.5f, -0.4f, -0.5f}, {-0.4f, 0.4f, -0.2f}},
                                    {{0.4f, -0.4f, -0.5f}, {0.5f, 0.4f, -0.2f}},
                                    {{-0.04f, -0.4f, -0.46f}, {0.04f, 0.4f, -0.2f}},
                                    {{-0.4f, -0.02f, -0.46f}, {0.4f, 0.05f, -0.2f}}}),
                             wood},
                            {box({-0.4f, -0.4f, -0.36f}, {0.4f, 0.4f, -0.3f}), glass}}}});
    // Reaches up to 1.5, through the cell above its own, so house() has to empty two cells for it.
    door = spots.piece("door", CenterType::BUILDING,
                       {{0,
                         {{boxes({{{-0.42f, -0.5f, -0.38f}, {0.42f, 1.4f, -0.28f}},
                                  {{-0.5f, -0.5f, -0.52f}, {-0.4f, 1.5f, -0.2f}},
                                  {{0.4f, -0.5f, -0.52f}, {0.5f, 1.5f, -0.2f}},
                                  {{-0.4f, 1.38f, -0.52f}, {0.4f, 1.5f, -0.2f}}}),
                           wood},
                          {box({0.2f, 0.35f, -0.44f}, {0.29f, 0.44f, -0.38f}), light}}}});

    stairs =
        spots.joined("stairs", CenterType::STAIRS, [&](int sides) { return SpotParts{{stairsShape(sides), flags}}; });
    railing = spots.joined("railing", CenterType::ONE_SIDED_GUARDRAILS,
                           [&](int sides) { return SpotParts{{railingShape(sides), wood}}; });
    fence =
        spots.joined("fence", CenterType::GUARDRAILS, [&](int sides) { return SpotParts{{fenceShape(sides), paint}}; });
    awning = spots.joined("awning", CenterType::SUNSHADES, [&](int sides) {
        auto [first, second] = awningShape(sides);
        return SpotParts{{std::move(first), red}, {std::move(second), paint}};
    });
    trunk =
        spots.piece("trunk", CenterType::BILLBOARDS, {{0, {{box({-0.2f, -0.5f, -0.2f}, {0.2f, 0.5f, 0.2f}), wood}}}});
    auto [post, lantern] = lampShape();
    lamp = spots.piece("lamp", CenterType::BILLBOARDS, {{0, {{std::move(post), metal}, {std::move(lantern), light}}}});

    std::vector<SpotVariant> beds;
    for (const auto& [letter, color] : {std::pair('A', rgb(0xf3c73f)), {'B', rgb(0xe0655f)}, {'C', rgb(0xf6f0e6)}}) {
        auto [stems, blossoms] = flowersShape();
        beds.push_back({letter, {{std::move(stems), {rgb(0x5b8a3e)}}, {std::move(blossoms), {color}}}});
    }
    flowers = spots.piece("flowers", CenterType::BILLBOARDS, std::move(beds));
}

void Village::island() const {
    constexpr float middle = (wide - 1) / 2.f;
    for (int z = 0; z < wide; ++z)
        for (int x = 0; x < wide; ++x) {
            // Before the noise frays the outline this is 1 at the middle of a side and 1.41 in the
            // corners. Beyond 1.1 there is sky.
            const float out =
                std::hypot(float(x) - middle, float(z) - middle) / middle + noise(float(x) / 5, float(z) / 5) * 0.16f;
            if (out > 1.1f) continue;
            // Rock thins out towards the rim. Without the noise, 0.5 gives a depth of 5, cut to
            // layers 0 to 2; 0.9 gives layer 2 alone, and 1.0 gives none, so the grass hangs by
            // itself.
            const int depth = int((1.1f - out) * 9 + noise(float(x) / 2, float(z) / 2) * 1.6f);
            for (int y = std::max(0, ground - depth); y < ground; ++y) spots.put(rock, {x, y, z});
            spots.fill(grass, {x, ground, z}, {x, z < edge ? ground : terrace, z});
            const float chance = noise(float(x) * 7.3f, float(z) * 3.1f);
            // The kind comes from the same number: 0.875 gives 875, which leaves 2 when divided by
            // 3, so C. The constructor has to offer the letters A to C for this.
            if (chance > 0.86f)
                spots.put(flowers, {x, (z < edge ? ground : terrace) + 1, z}, NORTH,
                          char('A' + int(chance * 1000) % 3));
        }
}

void Village::house(Int3 at, int width, int depth, int height) const {
    const Int3 end = at + Int3{width - 1, height - 1, depth - 1};
    spots.fill(walls, at, end);
    spots.fill(stone, at, {end.x, at.y, end.z});
    // Runs through the full height, so the ground is the floor and the roof the ceiling. It must
    // come before the door and the windows, and after the walls are filled as a block.
    spots.clear(at + Int3{1, 0, 1}, end - Int3{1, 0, 1});
    const int middle = at.x + width / 2;
    spots.clear({middle, at.y, at.z}, {middle, at.y + 1, at.z});
    spots.put(door, {middle, at.y, at.z});
    // Every second cell, without the door and its two neighbours: a width of 7 from x = 6 gives
    // windows at 7 and 11, a width of 3 gives none.
    for (int x = at.x + 1; x < end.x; x += 2)
        if (std::abs(x - middle) > 1) spots.put(window, {x, at.y + 1, at.z});
    // The direction points from the outside in, as it does for the slopes of the roof. A depth of
    // 6 gets two windows on each side, a depth of 2 none.
    for (int z = at.z + 1; z < end.z; z += 3) {
        spots.put(window, {at.x, at.y + 1, z}, EAST);
        spots.put(window, {end.x, at.y + 1, z}, WEST);
    }

    // Row 0 is the eaves, one cell outside the walls at their top layer; each further row goes one
    // up and one in. With a depth of 6 the slopes meet in row 3, at z + 2 and z + 3. A depth of 5
    // would end at z + 1 and z + 3 and leave a gap, hence the even depth.
    for (int i = 0; i <= depth / 2; ++i)
        for (int x = at.x; x <= end.x; ++x) {
            const bool first = x == at.x, last = x == end.x;
            const char south = i ? (first ? 'L' : last ? 'R' : '\0') : first ? 'M' : last ? 'S' : 'E';
            // The slope at the back is turned round, so its left end is at the higher x and the
            // letters change places.
            const char north = i ? (first ? 'R' : last ? 'L' : '\0') : first ? 'S' : last ? 'M' : 'E';
            spots.put(roof, {x, end.y + i, at.z - 1 + i}, NORTH, south);
            spots.put(roof, {x, end.y + i, end.z + 1 - i}, SOUTH, north);
            // Closes the gable between the slopes. A depth of 6 takes four cells in row 1, two in
            // row 2 and none in row 3, where the range would run backwards.
            if (i && (first || last) && at.z + i <= end.z - i)
                spots.fill(walls, {x, end.y + i, at.z + i}, {x, end.y + i, end.z - i});
        }
    // Comes after the roof because it takes the place of a tile. At a depth of 6 the ridge is in
    // row 3 and the chimney ends in row 4, one above it.
    if (depth > 2) // a chimney
        spots.fill(stone, {end.x - 1, end.y + 1, end.z - 1}, {end.x - 1, end.y + depth / 2 + 1, end.z - 1});
}

void Village::tree(Int3 at, int height) const {
    // The middle of the crown. Leaves begin one layer below it and the trunk ends two below: a
    // height of 4 on layer 4 gives trunk on 4 to 6 and leaves on 7 to 10.
    const Int3 top = at + Int3{0, height, 0};
    spots.fill(leaves, top + Int3{-1, -1, -1}, top + Int3{1, 1, 1});
    spots.fill(leaves, top + Int3{-2, 0, -1}, top + Int3{2, 0, 1});
    spots.fill(leaves, top + Int3{-1, 0, -2}, top + Int3{1, 0, 2});
    spots.fill(leaves, top + Int3{0, 2, 0}, top + Int3{0, 2, 0});
    spots.fill(trunk, at, top - Int3{0, 2, 0});
}

// What its people build: one boathouse after the other. The plan of the next one stands where it can be.
class Building {
public:
    Building(World& world, const Village& village, const Thing& camera)
        : m_village(village)
        , m_camera(camera)
        , m_plan(addPlan(world)) {
        move(m_place);
    }

    Thing& plan() const { return m_plan; }
    // As near as it has room, but no farther away. Answers whether it has.
    bool begin(Int3 place, int farthest) {
        const auto free = roomNear(place, farthest);
        if (!free) return false;
        m_village.house(*free, width, depth, height);
        move(*free);
        // A house is due a second after it is begun. Others begun meanwhile do not put it off but
        // appear in the same show().
        m_due = std::min(m_due, m_now + 1);
        return true;
    }
    bool beginAtPlan() { return begin(m_place, 0); }

    // Expects the time since the start, not the length of a step. An old time of 0 marks the
    // beginning: the large house is laid out then, but with m_due at 3 it waits three seconds, or
    // less if the player begins a house before that.
    void step(float seconds) {
        // By themselves they begin with a large one.
        if (std::exchange(m_now, seconds) == 0) m_village.house({25, terrace + 1, 26}, 8, 6, 4);
        if (m_village.spots.isBeingBuilt()) return;
        if (seconds >= m_due) {
            m_due = stage::infinity;
            m_village.spots.show();
        } else if (m_due == stage::infinity && !m_isFull && !hasRoom(m_place)) {
            const Vector3 player = m_camera.pose().place; // who sees it best where nothing stands before it
            const auto next = roomNear({int(player.x), int(player.y), int(player.z)}, 2 * wide);
            // Remembered, so that a full village is not searched again in each step, 161 by 161
            // places. The plan then shrinks to nothing.
            m_isFull = !next;
            next ? move(*next) : void(m_plan.size({}));
        }
    }

private:
    // The depth is even, as house() needs it, and so small that the house gets neither windows nor
    // a chimney.
    static constexpr int width = 3, depth = 2, height = 3;

    static Thing& addPlan(World& world) {
        MeshLevel house;
        addBox(house, {-1.5f, 0, -1.5f}, {1.5f, 2, 1.5f});
        addBar(house, -2, 2, {{1.8f, -2}, {1.8f, 2}, {3.6f, 0}});
        return world.instance(world.mesh({{house}, {}}), "plan", rgb(0x9fdcff)).ofCells().seeThrough(0.6f);
    }
    void move(Int3 place) {
        m_place = place;
        // Cells have their middle at whole numbers. Three in x and two in z put the middle of the
        // house 1 and 0.5 farther, and its floor is half a cell lower: {22, 4, 3} becomes 23, 3.5,
        // 3.5.
        m_plan.at({float(place.x) + 1, float(place.y) - 0.5f, float(place.z) + 0.5f});
    }
    // On a meadow, with nothing before the door. The roof stands out on all sides.
    bool hasRoom(Int3 at) const {
        const Spots& spots = m_village.spots;
        const Int3 end = at + Int3{width - 1, 0, depth - 1};
        // First grass beneath the whole floor, then the floor and the row before the door, where
        // flowers may stand, then empty air one cell wider all round. The roof ends three layers
        // above the lowest; one more is asked for.
        return spots.hold({m_village.grass}, at - Int3{0, 1, 0}, end - Int3{0, 1, 0}) &&
               spots.hold({Spots::none, m_village.flowers}, at - Int3{0, 0, 1}, end) &&
               spots.hold({Spots::none}, at + Int3{-1, 1, -1}, end + Int3{1, height + 1, 1});
    }
    std::optional<Int3> roomNear(Int3 place, int farthest) const {
        std::optional<Int3> nearest;
        float least = stage::infinity;
        // A square: farthest limits x and z each, so with 5 a corner about 7 away still counts.
        for (int z = place.z - farthest; z <= place.z + farthest; ++z)
            for (int x = place.x - farthest; x <= place.x + farthest; ++x) {
                // The height follows from z and not from the place asked for, which may be a
                // camera high in the air.
                const Int3 at{x, (z < edge ? ground : terrace) + 1, z};
                const Int3 way = at - place;
                const float away = length(Vector3{float(way.x), float(way.y), float(way.z)});
                // The distance is tested first, which spares looking at the cells of places that
                // could not win. Among equally near ones the first stays, with the lowest z and
                // then the lowest x.
                if (away < least && hasRoom(at)) least = away, nearest = at;
            }
        return nearest;
    }

    // A copy, because the village in hillVillage() is gone once that returns. Its reference to the
    // spots still leads to the same cells.
    const Village m_village;
    const Thing& m_camera;
    Thing& m_plan;
    Int3 m_place{22, ground + 1, 3}; // its lower front corner
    float m_now = 0, m_due = 3;      // when they have built what they have begun
    bool m_isFull = false;
};

} // namespace

void hillVillage(World& world) {
    const Village village(world);
    Spots& spots = village.spots;
    village.island();

    // A pond.
    for (int z = 3; z <= 7; ++z) {
        const int half = z == 3 || z == 7 ? 2 : 3;
        spots.fill(village.water, {28 - half, ground, z}, {28 + half, ground, z});
        spots.clear({28 - half, ground + 1, z}, {28 + half, ground + 1, z});
    }

    // A way from the square up to the terrace.
    constexpr int way = 18;
    // Removes the flowers before the fence, the stairs and the lamps come; they partly stand in
    // this area and would be cleared with them.
    spots.clear({way - 5, ground + 1, 4}, {way + 7, ground + 1, edge - 1});
    spots.fill(village.paving, {way, ground, 3}, {way + 2, ground, edge - 1});
    spots.fill(village.paving, {way - 3, ground, 9}, {way + 5, ground, edge - 4});
    spots.fill(village.paving, {way, terrace, edge}, {way + 2, terrace, edge + 4});
    spots.clear({way, terrace + 1, edge}, {way + 2, terrace + 1, edge + 4});
    spots.fill(village.stone, {1, ground + 1, edge}, {wide - 2, ground + 1, edge});
    const auto flight = [&](Int3 from, Int3 to) { // round three sides of a landing
        spots.fill(village.stairs, from, {to.x, from.y, from.z}, SOUTH);
        spots.fill(village.stairs, from, {from.x, to.y, to.z}, WEST);
        spots.fill(village.stairs, {to.x, from.y, from.z}, to, EAST);
        // The landing fills what the stairs leave open and runs on to the last row, where it meets
        // the terrace and carries the second flight.
        spots.fill(village.paving, from + Int3{1, 0, 1}, to - Int3{1, 0, 0});
    };
    flight({way - 2, ground + 1, edge - 4}, {way + 4, ground + 1, edge - 1});
    spots.fill(village.stairs, {way, terrace, edge - 1}, {way + 2, terrace, edge - 1}, SOUTH);

    // The railing of the terrace turns in beside the way.
    for (const auto& [from, to, side] : {std::tuple(1, way - 1, EAST), {way + 3, wide - 2, WEST}}) {
        spots.fill(village.railing, {from, terrace + 1, edge}, {to, terrace + 1, edge}, SOUTH);
        // The end next to the way, 17 on the left and 21 on the right, which leaves 18 to 20 open.
        const int x = side == EAST ? to : from;
        spots.fill(village.railing, {x, terrace + 1, edge + 1}, {x, terrace + 1, edge + 3}, side);
    }

    // A garden behind a fence, and the awning of a shop.
    spots.fill(village.fence, {8, ground + 1, 5}, {14, ground + 1, 8});
    spots.clear({9, ground + 1, 6}, {13, ground + 1, 7});
    // The gate. The column before it, x = 10, gets no flowers and stays a path.
    spots.clear({10, ground + 1, 8}, {10, ground + 1, 8});
    for (int x = 9; x <= 13; ++x)
        for (const int z : {6, 7})
            if (x != 10) spots.put(village.flowers, {x, ground + 1, z}, NORTH, char('A' + (x + z) % 3));
    // Runs along the front and one side of the house put at x = 26, z = 9 below: above its door,
    // which takes layers 4 and 5, and right under its eaves on layer 7.
    spots.fill(village.awning, {25, ground + 3, 8}, {33, ground + 3, 8}, SOUTH);
    spots.fill(village.awning, {25, ground + 3, 9}, {25, ground + 3, 14}, WEST);
    for (const auto& [x, z] : {std::pair(way - 2, 15), {way + 4, 15}, {way - 1, 5}, {way + 3, 5}})
        spots.put(village.lamp, {x, ground + 1, z});

    village.house({6, ground + 1, 10}, 7, 6, 3);
    village.house({26, ground + 1, 9}, 8, 6, 4);
    village.house({7, terrace + 1, 25}, 9, 6, 4);
    for (const auto& [at, height] : {std::pair(Int3{4, ground + 1, 17}, 4),
                                     {{36, ground + 1, 15}, 4},
                                     {{19, terrace + 1, 31}, 5},
                                     {{35, terrace + 1, 24}, 4},
                                     {{24, terrace + 1, 35}, 5}})
        village.tree(at, height);

    world.air.below = rgb(0x8b8f7a); // the meadows shine back
    world.air.sky = [](Vector3 way) {
        // 1 at the horizon and 0 from a height of about 0.71 on, the same below the island as
        // above it. The square keeps the pale band narrow: a height of 0.5 gives 0.3 and then
        // 0.09.
        const float low = 1 - stage::clamp(std::abs(way.y) * 1.4f, 0, 1);
        const Color blue = stage::lerp(rgb(0x6fa9dc), rgb(0xe6f0f2), low * low);
        return stage::lerp(blue, rgb(0xffffff), clouds(way, 0.35f));
    };
    world.sun(rgb(0xfff0d2), 1.15f).turned({46, 34, 0});
    Thing& camera = world.camera().at({9, 17, -13}).facing({20, 4.5f, 17});
    const Hand hand(world, camera);
    hand.turns({.middle = {20, 4.5f, 17}, .nearest = 26, .farthest = 40, .lowest = 12}); // never in a house

    // Shared by the callbacks, which go on using it after this function has returned.
    const auto building = std::make_shared<Building>(world, village, camera);
    Thing& spot = world.group("spot");
    const Bubble bubble(world, hand);
    hand.touches(building->plan(), [=] { building->beginAtPlan(); });
    hand.points([=, &spots, &spot](const stage::Ray& way) {
        // A way into the sky meets nothing and is ignored. Otherwise one is taken off x, so that
        // the house, three wide, has its middle over the cell touched. The bubble appears when
        // there is no room within 5.
        const auto met = spots.meets(way);
        if (!met || building->begin(*met - Int3{1, 0, 0}, 5)) return;
        bubble.over(spot.at(Vector3{float(met->x), float(met->y), float(met->z)}), "No free meadow here");
    });
    world.eachStep = [=](float seconds) { building->step(seconds); };
}

} // namespace standin
