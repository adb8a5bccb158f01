// A maze of hedges at dusk, seen from above, for a phone that stands upright. What the player with the lantern cannot
// see lies in the dark, but treasures shine through it until she has got there. Two quick taps show all of it, and two
// more the player again.
#include "native/engine/builders/bubble.h"
#include "native/engine/builders/hand.h"
#include "native/engine/builders/marks.h"
#include "native/engine/builders/people.h"
#include "native/engine/worlds/worlds.h"
#include <random>
#include <utility>

namespace standin {
namespace {

using enum ePrimitiveShape;

constexpr Color leaves = rgb(0x4f8a4a), lawn = rgb(0x6f9a55), gravel = rgb(0xd8c7a0), wood = rgb(0x8a5a36),
                gold = rgb(0xf6c445), coat = rgb(0xc9473b);

// In units of the world: the width of a square of the plan, the height of a hedge and how far the
// player sees, which is four and a half squares.
constexpr float cell = 2, hedge = 1.7f, sight = 9;

// Hedges, and treasures in between.
constexpr std::string_view plan[] = {
    "#####################", //
    "#.....#...#.....#..T#", //
    "#.###.#.#.#.###.#.#.#", //
    "#.#T#...#...#.#...#.#", //
    "#.#.#####.###.#####.#", //
    "#.#.....#.#.......#.#", //
    "#.#####.#.#.#####.#.#", //
    "#.....#...#.#T..#...#", //
    "#####.#####.##..###.#", //
    "#T....#.......#.....#", //
    "#####################", //
};
// The length of the first line stands for all. Each line of the plan has to be as long, since the
// loops in maze() read up to columns without asking again.
constexpr int lines = int(std::size(plan)), columns = int(plan[0].size());

// Puts the middle of the plan at the origin, with the first row farthest away: column 10 is at x =
// 0 and row 0 at z = 10. Fractions are allowed, and grow() uses them for the middle of a run of
// squares.
Vector3 placeOf(float column, float row) {
    return {(column - float(columns - 1) / 2) * cell, 0, (float(lines - 1) / 2 - row) * cell};
}

// What is in them, as she finds them.
constexpr const char* finds[] = {"Ninety gold coins!", "A ring with a ruby!", "More gold, and a sandwich!",
                                 "A crown, and it fits! That was the last"};

// The walk through it, from corner to corner, and back.
constexpr Vector2 way[] = {{7, 9},  {11, 9}, {11, 5}, {17, 5}, {17, 7}, {19, 7}, {19, 9}, {15, 9}, {15, 7}, {14, 7},
                           {15, 7}, {15, 9}, {19, 9}, {19, 7}, {17, 7}, {17, 5}, {11, 5}, {11, 9}, {7, 9}};

Texture foliage() {
    constexpr unsigned side = 32;
    std::vector<Color> colors;
    // A fixed scramble of column and row instead of chance, so the leaves look the same every
    // time. The remainder over 96 goes from 0 to 1, the brightness from 0.72 to 1.
    for (unsigned i = 0; i < side * side; ++i)
        colors.push_back(Color::white * (0.72f + 0.28f * float((i * 7919u ^ i / side * 104729u) % 97) / 96));
    // The multiplication above has lowered the opacity as well.
    for (Color& color : colors) color.a = 1;
    return painted(side, std::move(colors));
}

// Refers to things of the world and owns none of them. An open of exactly 0 means not yet found,
// and both the touch and eachStep in maze() go by that.
struct Chest {
    Thing &box, &top, &band;
    float open = 0; // from 0 to 1

    // Stops at exactly 1, by which eachStep knows that there is nothing left to lift. The strip
    // round the closed chest doubles as the gold: here it becomes wide and low enough to lie
    // inside.
    void lift(float more) {
        open = std::min(open + more, 1.f);
        top.turned({115 * open, 0, 0});
        band.at({0, 0.04f, 0}).size({0.84f, 0.56f, 0.5f}); // it is full of gold
    }
};

Chest chest(World& world, Vector3 place, float turn) {
    auto& box = world.shape(kShapeBox, "chest", wood)
                    .at(place + Vector3{0, 0.3f, 0})
                    .size({1, 0.6f, 0.65f})
                    .turned({0, turn, 0});
    // The group is the hinge, at the upper back edge of the box: 0.325 is half its depth. The lid
    // is moved forward by as much, so that it swings about that edge. It is a lying cylinder,
    // whose lower half the closed box hides.
    auto& top = world.group("top").on(box).at({0, 0.3f, 0.325f});
    world.shape(kShapeCylinder, "lid", wood).on(top).at({0, 0, -0.325f}).size({0.65f, 1, 0.65f}).turned({0, 0, 90});
    return {box, top, world.shape(kShapeBox, "band", gold).on(box).at({0, 0.32f, -0.02f}).size({0.16f, 0.62f, 0.7f})};
}

} // namespace

void maze(World& world) {
    const auto& leafTexture = world.texture(foliage());
    // Here often tells how many times the picture repeats per unit: 0.2 is once in 5 units. It
    // follows the world and not the thing, so long hedges have no stretched leaves.
    const auto leafy = [&](Thing& thing, float often) {
        thing.look("_MainTex", leafTexture).look("_UVSpaceType", 2.f);
        thing.look("_UVParams", stage::Vector4{often, often, 0, 1});
    };
    leafy(world.shape(kShapeBox, "lawn", lawn).at({0, -0.55f, 0}).size({140, 1, 140}), 0.2f);
    // Its top is at 0 and that of the lawn at -0.05. At equal heights the two would flicker
    // through each other.
    leafy(world.shape(kShapeBox, "gravel", gravel).at({0, -0.5f, 0}).size({cell * columns, 1, cell * lines}), 0.7f);

    std::vector<Wall> walls;
    // Makes one box for a run of squares and notes the same rectangle in walls, for the view and
    // the blossoms. The y of a wall's corners is the z of the world. The first row, from 0 to 20,
    // reaches from -21 to 21.
    const auto grow = [&](int row, int from, int to) {
        const Vector3 middle = placeOf(float(from + to) / 2, float(row)),
                      size{cell * float(to - from + 1), hedge, cell};
        walls.push_back(
            {{middle.x - size.x / 2, middle.z - size.z / 2}, {middle.x + size.x / 2, middle.z + size.z / 2}});
        leafy(world.shape(kShapeBox, "hedge", leaves).at(middle + Vector3{0, hedge / 2, 0}).size(size), 0.4f);
    };
    const auto chests = std::make_shared<std::vector<Chest>>();
    for (int row = 0; row < lines; ++row)
        for (int column = 0; column < columns; ++column) {
            const char what = plan[row][std::size_t(column)];
            if (what == 'T') chests->push_back(chest(world, placeOf(float(column), float(row)), float(row * 40)));
            // A hedge with another one on its left belongs to a run that has been grown already.
            // Runs are joined only along a row.
            if (what != '#' || (column > 0 && plan[row][std::size_t(column - 1)] == '#')) continue;
            int end = column;
            while (end + 1 < columns && plan[row][std::size_t(end + 1)] == '#') ++end;
            grow(row, column, end);
        }

    // Blossoms on the hedges.
    std::minstd_rand random(3);
    const auto any = [&](float from, float to) { return std::uniform_real_distribution(from, to)(random); };
    std::vector<Copy> blossoms;
    // About 1.4 blossoms for a unit of area, rounded up: a single square gives 4 * 1.4 = 5.6, and
    // so six of them.
    for (const Wall& wall : walls)
        for (float size = (wall.high.x - wall.low.x) * (wall.high.y - wall.low.y) * 1.4f; size > 0; --size)
            blossoms.push_back({{any(wall.low.x, wall.high.x), hedge, any(wall.low.y, wall.high.y)},
                                0,
                                Vector3::one * any(0.1f, 0.22f),
                                any(0, 1) < 0.6f ? rgb(0xfff4e4) : rgb(0xf2a0b4)});
    world.crowd(world.mesh({{turnedShape({{0, 0.5f}, {0.9f, 0.3f}, {1, 0}, {0, -0.2f}}, 7)}, {}}), 1, "blossoms",
                blossoms);

    People people(world);
    std::vector<Vector3> walk;
    for (const Vector2 corner : way) walk.push_back(placeOf(corner.x, corner.y));
    Person& walker = people.add({.hair = rgb(0x8a4a2a), .cut = Hair::bob, .top = coat, .extra = Extra::backpack})
                         .walks(walk, 1.6f, 9);
    const Thing& player = walker.avatar();
    world.light(eLightType::kPoint, "lantern", rgb(0xffc47a), 3.5f, 9).on(player).at({0.4f, 1.5f, 0.6f});

    world.sun(rgb(0xffdcb8), 0.9f).turned({52, -38, 0});
    world.air.above = rgb(0x8c9cc8);
    world.air.around = rgb(0x7a86a8);
    world.air.below = rgb(0x4a4c58);

    // The touch changes it and each step reads it. It is shared because both functions outlive
    // maze().
    const auto fromAbove = std::make_shared<bool>(false);
    world.onTouch = [=](const sTouch& finger) {
        // Only the beginning of the second tap counts. Without the phase the later events of the
        // same touch would switch back again, and a third tap changes nothing.
        if (finger.phase == eTouchPhase::kBegan && finger.tapCount == 2) *fromAbove = !*fromAbove;
    };
    auto& camera = world.camera().set("_fieldOfView", 60);
    const Hand hand(world, camera);
    // The hand leaves the camera alone, since eachStep below sets its place and turn.
    hand.leads(walker, {.walls = {.things = {"hedge", "chest"}}, .camera = false});
    const Bubble bubble(world, hand);
    // The functions refer to elements of the vector, so no chest may be added after this: it could
    // move the others. The copy of chests in eachStep keeps the vector alive.
    for (const Chest& chest : *chests)
        hand.touches(chest.box, [=, &player, &chest] {
            if (!chest.open) bubble.over(player, "How do I get there?");
        });
    Thing& eyes = world.agent("eyes");
    // Copies walls, which is a local variable; what it takes by reference belongs to the world.
    // Both high and found have to last from step to step.
    world.eachStep = [&, chests, bubble, found = 0, walls, fromAbove, first = true, high = 0.f,
                      before = 0.f](float seconds) mutable {
        if (std::exchange(first, false)) {
            outline(world, player, Color::white);
            for (const Chest& chest : *chests) outline(world, chest.box, gold, {.soft = true});
        }
        // The eye is lower than the hedges, which are 1.7 high.
        const Vector3 at = player.pose().place, eye = at + Vector3{0, 0.9f, 0};
        eyes.at(at);
        see(world, eyes, lookRound(eye, sight, walls), eye, sight, {0.05f, 0.07f, 0.16f, 0.86f});
        // Twice the passed time, so that a lid and the flight of the camera each take half a
        // second from 0 to 1.
        const float way = 2 * (seconds - std::exchange(before, seconds));
        for (Chest& chest : *chests) {
            // The next square is 2 away, so she has to walk into the one with the chest; from
            // behind a hedge it stays closed.
            if (!chest.open && distance(at, chest.box.pose().place) < 1.5f) {
                withoutOutline(world, chest.box);
                // There are as many finds as there are treasures in the plan, four. Whoever adds a
                // T has to add a find. They come in the order of her finding, not by chest.
                bubble.over(player, finds[found++]);
                // Makes open differ from 0 at once, so the chest is not found again in the next
                // step. The line below then lifts the lid the rest of the way.
                chest.lift(0.01f);
            }
            if (chest.open && chest.open < 1) chest.lift(way);
        }
        // Moves towards either end from wherever it is, so two taps during the flight turn it
        // round without a jump.
        high = stage::clamp(high + (*fromAbove ? way : -way), 0, 1);
        // Starts and ends gently: a quarter of the time gives 0.16 of the way, half of it a half.
        const float share = high * high * (3 - 2 * high);
        // From behind and above the player to 40 over the middle. The quarter turn lays the long
        // side of the maze along an upright phone: with a view of 60 degrees about 46 units fit
        // there, and the maze has 42.
        camera.at(lerp(at + Vector3{0, 14, -6.4f}, Vector3{0, 40, 0}, share))
            .turned({stage::lerp(64, 90, share), 90 * share, 0});
    };
}

} // namespace standin
