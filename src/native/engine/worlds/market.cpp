// A market square on a fine day, early enough for long shadows.
#include "native/engine/builders/bubble.h"
#include "native/engine/builders/festoons.h"
#include "native/engine/builders/hand.h"
#include "native/engine/builders/sky.h"
#include "native/engine/worlds/worlds.h"
#include <utility>

namespace standin {
namespace {

using enum ePrimitiveShape;

constexpr Color cream = rgb(0xfbf1dc), slate = rgb(0x5d6a80), tile = rgb(0xc0604a), wood = rgb(0x7b563c),
                stone = rgb(0xd9cbb4), glass = rgb(0x6c8ea6), leaves = rgb(0x6c9a4e);

// What the scripts of the square have to say, and when: in seconds of a day that begins anew.
constexpr float day = 12;
// The times must be below day, or a line is never said: its moment would always lie after the
// present one. The order does not matter, since each step looks at all of them.
constexpr struct {
    float time;
    int level;
    const char* line;
} diary[] = {
    {0, 2, "Market: 3 stalls and 6 guests are ready"},
    {0.2f, 2, "Clock: it is ten past two"},
    {0.8f, 2, "Stall 1: sold 4 oranges for 12 coins"},
    {1.4f, 3, "Stall 2: only 3 plums are left"},
    {1.9f, 2, "Fountain: 40 drops in the air"},
    {2.5f, 4,
     "Stall 3: no price for 'quince'\n    stall.lua:48: in function 'sell'\n    stall.lua:112: in function 'onTouch'"},
    {3.1f, 2,
     "Guest 5: looks for pears, finds them at stall 1 and buys 2 for 5 coins; she has 31 coins left and goes on "
     "to the fountain"},
    {3.6f, 3, "Flags: the wind is stronger than the line should bear (7.4 m/s)"},
    {4.2f, 2, "Stall 2: sold 1 apple for 2 coins"},
    {6.5f, 2, "Guest 2: has found no figs"},
    {9, 2, "Stall 1: sold 6 pears for 14 coins"},
};

Color sky(Vector3 way) {
    // The power below 1 keeps the pale band at the horizon narrow: at a height of 0.1 the blue
    // already has a share of 0.28. The clamp is needed, as a negative number has no power of 0.6.
    const Color blue = lerp(rgb(0xd7ebf2), rgb(0x3f86cf), std::pow(stage::clamp(way.y, 0, 1), 0.6f) * 1.1f);
    return lerp(blue, Color::white, clouds(way, 0.36f) * 0.95f);
}

// Its front looks at the square.
void house(World& world, float x, float width, float height, Color wall, Color roof) {
    // The walls are 5 deep, so the front stands at z = 12 - 2.5 = 9.5.
    auto& house = world.group("house").at({x, 0, 12});
    world.shape(kShapeBox, "walls", wall).on(house).at({0, height / 2, 0}).size({width, height, 5});
    // Two wedges back to back make the gable. Together they are 5.6 deep, 0.3 more than the walls
    // on either side.
    for (const float side : {0.f, 180.f})
        world.shape(kShapeWedge, "roof", roof)
            .on(house)
            .at({0, height + 0.9f, side ? 1.4f : -1.4f})
            .size({width + 0.3f, 1.8f, 2.8f})
            .turned({0, side, 0});
    // Rounded down: a width of 6 gives 4 columns, one of 5.4 gives 3. A house narrower than 1.5
    // gets none, and so no door either.
    const int columns = int(width / 1.5f);
    for (float y = 1.3f; y < height - 0.6f; y += 2)
        for (int i = 0; i < columns; ++i) {
            // Spreads the columns evenly about the middle: for 3 in a width of 5.4 they are at
            // -1.8, 0 and 1.8.
            const float at = (float(i) - float(columns - 1) / 2) * width / float(columns);
            // Only the lowest row, at 1.3, is below 2. With an even number of columns the door is
            // in the one right of the middle.
            if (y < 2 && i == columns / 2) {
                world.shape(kShapeBox, "door", wood).on(house).at({at, 1.05f, -2.5f}).size({0.9f, 2.1f, 0.16f});
                continue;
            }
            world.shape(kShapeBox, "frame", cream).on(house).at({at, y + 0.2f, -2.5f}).size({0.9f, 1.2f, 0.1f});
            // Sticks out 0.04 further than the frame, which would cover it otherwise.
            world.shape(kShapeBox, "window", glass).on(house).at({at, y + 0.2f, -2.54f}).size({0.68f, 0.98f, 0.1f});
        }
}

// They close the square behind whoever looks at the market: their windows are painted.
void housesBehind(World& world) {
    constexpr float everyUnitOfTheWorld = 2;
    // The picture is multiplied with the color of the wall, so white leaves that as it is. The
    // absolute values make one quarter stand for the whole window: glass, then a border 0.1 wide.
    const auto& front = world.texture(drawn(64, [](float right, float up) {
        const float x = std::abs(right), y = std::abs(up);
        return x < 0.32f && y < 0.42f ? glass : x < 0.42f && y < 0.52f ? cream * 0.9f : Color::white;
    }));
    constexpr Color walls[] = {rgb(0xe9b872), rgb(0x9fc0b0), cream, rgb(0xd98873), rgb(0xf0cf8e)};
    for (int i = 0; i < 9; ++i) {
        // Houses 6 wide stand 6.2 apart; the first, fourth and seventh are higher than the others.
        // The gaps of 0.2 disappear under roofs 6.3 wide where neighbours are equally high.
        const float x = -24 + 6.2f * float(i), high = i % 3 ? 6 : 8;
        world.shape(kShapeBox, "house", walls[i % 5])
            .at({x, high / 2, -28})
            .size({6, high, 5})
            .look("_MainTex", front)
            .look("_UVSpaceType", everyUnitOfTheWorld)
            .look("_UVParams", stage::Vector4{0.5f, 0.5f, 0, 1});
        for (const float side : {0.f, 180.f})
            world.shape(kShapeWedge, "roof", i % 2 ? slate : tile)
                .at({x, high + 0.9f, side ? -26.6f : -29.4f})
                .size({6.3f, 1.8f, 2.8f})
                .turned({0, side, 0});
    }
}

// Builds a stall about its own middle, and returns the group so that market() can make it answer a
// touch. There is room for three kinds of fruit: their crates stand at -0.85, 0 and 0.85, and a
// fourth at 1.7 would hang in the air beside the table.
Thing& stall(World& world, const Resource& cloth, Vector3 place, float turn, std::initializer_list<Color> fruits) {
    auto& stall = world.group("stall").at(place).turned({0, turn, 0});
    for (const float x : {-1.3f, 1.3f})
        for (const auto& [z, high] : {std::pair{-0.8f, 2.2f}, {0.8f, 2.58f}}) // up to the awning
            world.shape(kShapeCylinder, "post", wood).on(stall).at({x, high / 2, z}).size({0.09f, high, 0.09f});
    // A slope of 14 degrees is about 0.25 per unit. So the cloth is at 2.62 over the back posts
    // and at 2.23 over the front ones, just above their ends. Change the slope and the heights of
    // the posts together.
    world.shape(kShapeBox, "awning", Color::white)
        .on(stall)
        .at({0, 2.4f, -0.1f})
        .size({3, 0.06f, 2.3f})
        .turned({-14, 0, 0})
        .look("_MainTex", cloth);
    world.shape(kShapeBox, "table", wood).on(stall).at({0, 0.45f, -0.2f}).size({2.5f, 0.9f, 1});
    float x = -0.85f;
    for (const Color fruit : fruits) {
        world.shape(kShapeBox, "crate", stone).on(stall).at({x, 0.96f, -0.25f}).size({0.75f, 0.16f, 0.8f});
        // Three rows of three, about the middle of the crate. The fruits are wider than the steps
        // between them along x, so they lie close.
        for (int i = 0; i < 9; ++i)
            world.shape(kShapeSphere, "fruit", fruit)
                .on(stall)
                .at({x + float(i % 3 - 1) * 0.22f, 1.1f, -0.25f + float(i / 3 - 1) * 0.24f})
                .size({0.23f, 0.23f, 0.23f});
        x += 0.85f;
    }
    return stall;
}

// All measures follow from tall, and the feet are at 0. The group gets no place here: each step in
// market() sets it.
Thing& person(World& world, Color coat, float tall) {
    auto& person = world.group("person");
    world.shape(kShapeCone, "coat", coat).on(person).at({0, tall * 0.42f, 0}).size({0.75f, tall * 0.84f, 0.75f});
    world.shape(kShapeSphere, "head", rgb(0xf0c8a4)).on(person).at({0, tall * 0.86f, 0}).size({0.4f, 0.42f, 0.4f});
    return person;
}

// A star of eight points in a ring, to be painted on the ground.
Texture compass() {
    constexpr unsigned side = 256;
    std::vector<Color> colors;
    for (unsigned i = 0; i < side * side; ++i) {
        const float x = (float(i % side) + 0.5f) / side * 2 - 1, y = (float(i / side) + 0.5f) / side * 2 - 1;
        // The cosine of four times the angle has eight peaks in a circle when its sign is dropped,
        // one at every 45 degrees.
        const float away = std::hypot(x, y), ray = std::abs(std::cos(std::atan2(y, x) * 4));
        // The sixth power narrows the peaks to points: the star reaches out to 0.95 there, and to
        // 0.45 halfway between two of them.
        const bool inStar = away < 0.45f + 0.5f * std::pow(ray, 6.f), inRing = std::abs(away - 0.72f) < 0.025f;
        // The color is the same where nothing is painted and only the opacity is 0. A different
        // one would show as a fringe when the picture is smoothed.
        colors.push_back({0.62f, 0.3f, 0.24f, inStar || inRing ? 0.75f : 0});
    }
    return picture(side, colors);
}

} // namespace

// Sets everything up once. What moves later is kept as pointers in drops, flags and walkers, which
// eachStep gets as copies, since the lists themselves end with this function.
void market(World& world) {
    constexpr float everyUnitOfTheWorld = 2;
    const auto& paving = world.texture(bricks(rgb(0xe3d3b6), rgb(0xc9b797), 8, 8, 4));
    world.shape(kShapeBox, "square", Color::white)
        .at({0, -0.5f, 0})
        .size({160, 1, 160})
        .look("_MainTex", paving)
        .look("_UVSpaceType", everyUnitOfTheWorld)
        .look("_UVParams", stage::Vector4{0.4f, 0.4f, 0, 1});

    // The row leaves gaps of 0.1 between neighbours and a wider one for the tower: the third house
    // ends at -0.8, the tower goes from -0.2 to 3.4, and the fourth house begins at 4. Whoever
    // changes a width has to move the neighbours.
    house(world, -14.2f, 6, 5.4f, rgb(0xe9b872), tile);
    house(world, -8.4f, 5.4f, 6.8f, rgb(0xd98873), slate);
    house(world, -3.2f, 4.8f, 5.2f, cream, tile);
    house(world, 6.6f, 5.2f, 6, rgb(0x9fc0b0), tile);
    house(world, 12.2f, 5.8f, 7.2f, rgb(0xf0cf8e), slate);
    house(world, 18.2f, 6, 5.2f, rgb(0xd99a86), tile);
    housesBehind(world);

    auto& tower = world.group("tower").at({1.6f, 0, 13});
    world.shape(kShapeBox, "walls", stone).on(tower).at({0, 5.5f, 0}).size({3.6f, 11, 3.6f});
    world.shape(kShapeBox, "ledge", cream).on(tower).at({0, 11, 0}).size({4, 0.35f, 4});
    const auto& spire = world.mesh({{turnedShape({{0, 4.6f}, {0.35f, 3}, {1.1f, 1.4f}, {2.3f, 0}}, 4)}, {}});
    // With four parts the turned shape is a pyramid. The turn by 45 degrees brings its edges over
    // the corners of the tower.
    world.instance(spire, "spire", slate).on(tower).at({0, 11.1f, 0}).turned({0, 45, 0});
    world.shape(kShapeCylinder, "clock", cream)
        .on(tower)
        .at({0, 9, -1.85f})
        .size({2.2f, 0.15f, 2.2f})
        .turned({90, 0, 0});
    // The group sits in the middle of the clock and the hand is moved up within it. So a turn of
    // the group swings the hand about its end and not about its middle.
    auto& minutes = world.group("minutes").on(tower).at({0, 9, -1.98f});
    world.shape(kShapeBox, "hand", slate).on(minutes).at({0, 0.4f, 0}).size({0.1f, 0.85f, 0.05f});
    auto& hours = world.group("hours").on(tower).at({0, 9, -1.98f}).turned({0, 0, 60});
    world.shape(kShapeBox, "hand", slate).on(hours).at({0, 0.26f, 0}).size({0.13f, 0.55f, 0.05f});
    world.shape(kShapeBox, "gate", wood).on(tower).at({0, 1.4f, -1.8f}).size({1.6f, 2.8f, 0.16f});

    const auto& basin = world.mesh(
        {{turnedShape({{1.7f, 0.55f}, {1.75f, 0.7f}, {2, 0.7f}, {2, 0.55f}, {1.9f, 0.5f}, {1.9f, 0}}, 48)}, {}});
    const auto& bowl = world.mesh(
        {{turnedShape({{0, 1.75f}, {0.8f, 1.85f}, {0.9f, 1.8f}, {0.6f, 1.55f}, {0.2f, 1.4f}, {0.16f, 1}, {0.3f, 0.5f}},
                      40)},
         {}});
    auto& fountain = world.group("fountain").at({0.6f, 0, 3});
    world.instance(basin, "basin", stone).on(fountain);
    world.instance(bowl, "bowl", stone).on(fountain);
    // The surface is at 0.3 + 0.25 = 0.55, where the inside of the basin begins. With a radius of
    // 1.75 against 1.7, its edge is hidden in the stone.
    world.shape(kShapeCylinder, "water", rgb(0x7fc4d8))
        .on(fountain)
        .at({0, 0.3f, 0})
        .size({3.5f, 0.5f, 3.5f})
        .look("_Smoothness", 0.8f);
    // Laid flat by the quarter turn. At a width of 10 the ring has a radius of 0.72 * 5 = 3.6, so
    // it shows well outside the basin, which ends at 2.
    world.decal("compass", world.texture(compass())).at({0.6f, 0, 3}).size({10, 10, 0.1f}).turned({90, 0, 0});
    std::vector<Thing*> drops;
    for (int i = 0; i < 40; ++i)
        drops.push_back(&world.shape(kShapeSphere, "drop", rgb(0xe4f6fa)).on(fountain).size({0.1f, 0.14f, 0.1f}));

    // The result type is written out because a lambda would otherwise return a copy of the
    // resource instead of the world's own.
    const auto cloth = [&](Color color) -> const Resource& { return world.texture(stripes(8, color, cream)); };
    constexpr Color orange = rgb(0xf29a38), apple = rgb(0xd2402f), pear = rgb(0xbccb4f), plum = rgb(0x6d4a86);
    const std::pair<Thing&, const char*> stalls[] = {
        {stall(world, cloth(rgb(0xd2483c)), {-5.6f, 0, 3.5f}, 18, {orange, apple, pear}),
         "Oranges! Four for twelve coins"},
        {stall(world, cloth(rgb(0x3d7fae)), {6.6f, 0, 4.4f}, -16, {plum, orange, apple}), "Only three plums are left"},
        {stall(world, cloth(rgb(0xe0a52e)), {-9.6f, 0, 0.2f}, 40, {pear, plum, orange}),
         "Quinces? Ask me again tomorrow"}};

    for (const auto& [x, z] : {std::pair{10.6f, 6.5f}, {-11.5f, 7.5f}, {4.6f, 8.2f}}) {
        auto& tree = world.group("tree").at({x, 0, z});
        world.shape(kShapeCylinder, "trunk", wood).on(tree).at({0, 1.1f, 0}).size({0.3f, 2.2f, 0.3f});
        world.shape(kShapeSphere, "crown", leaves).on(tree).at({0, 3.2f, 0}).size({2.6f, 2.9f, 2.6f});
    }

    // A line of flags across the square.
    std::vector<Thing*> flags;
    constexpr Color colors[] = {rgb(0xd2483c), rgb(0xf2c14e), rgb(0x3d7fae), cream, leaves};
    for (const Vector3& place : strung({-10.5f, 6.4f, 6.5f}, {10.5f, 6.4f, 6.5f}, 1.2f, 25)) {
        // The cloth hangs point down, below the middle of its group, so that a turn of the group
        // in eachStep swings it from the line. The number of flags so far picks the color, and the
        // five repeat in turn.
        auto& flag = world.group("flag").at(place);
        world.shape(kShapeCone, "cloth", colors[flags.size() % 5])
            .on(flag)
            .at({0, -0.3f, 0})
            .size({0.5f, 0.6f, 0.04f})
            .turned({0, 0, 180});
        flags.push_back(&flag);
    }

    // A guest's way is an ellipse about middle, with wide and deep as its half axes along x and z.
    // The speed is in radians per second and its sign gives the direction; start is the angle at
    // time 0.
    struct Walker {
        Thing* person;
        Vector3 middle;
        float wide, deep, speed, start;
    };
    std::vector<Walker> walkers;
    constexpr Color coats[] = {rgb(0x35608f), rgb(0xc94f4f), rgb(0xe7b24a),
                               rgb(0x5c8a62), rgb(0x8a5a86), rgb(0xf0e3cc)};
    for (int i = 0; i < 6; ++i) { // round the fountain, and past the stalls
        Thing& guest = person(world, coats[i], 1.5f + 0.12f * float(i % 3));
        // Moves each guest's ellipse a little further out than the one before, and starts them 1.9
        // radians apart, so that they do not walk in a bunch.
        const float out = 0.15f * float(i), start = float(i) * 1.9f + 0.6f;
        // Odd guests get a long flat ellipse in front of the stalls, for the second 5.3 by 0.65.
        // Even ones go round the fountain, the first at 2.7 by 2.6, which clears the basin's
        // radius of 2. That first one becomes the player.
        walkers.push_back(i % 2 ? Walker{&guest, {-0.6f, 0, -2.1f}, 5 + 2 * out, 0.5f + out, 0.16f, start}
                                : Walker{&guest, {0.6f, 0, 3}, 2.7f + out, 2.6f + out, -0.13f, start});
    }

    world.air.sky = sky;
    world.air.above = rgb(0x93aed0);
    world.air.around = rgb(0xa9a698);
    world.air.below = rgb(0x8a7a62);
    world.air.fog = rgb(0xd7ebf2);
    world.air.fogStart = 40;
    world.air.fogEnd = 220;
    world.sun(rgb(0xffe3b0), 1.25f).turned({30, 52, 0});
    // The player is one of the guests.
    const Hand hand(world, world.camera().at({-2.5f, 4.4f, -14}).facing({0.6f, 4.9f, 6}));
    // The walls are found by the names that the groups got above, so a new kind of obstacle has to
    // be added here. The bounds keep the player between the two rows of houses.
    hand.leads(*walkers.front().person, {.walls = {.things = {"house", "tower", "stall", "fountain", "tree", "person"},
                                                   .inside = stage::Bounds::between({-17, -1, -20}, {21, 30, 10})}});
    const Bubble bubble(world, hand);
    // The array stalls ends with market(), but stall names the thing itself and words points to a
    // literal, so both stay valid in the function that is kept.
    for (const auto& [stall, words] : stalls)
        hand.touches(stall, [bubble, &stall, words] { bubble.over(stall, words); });

    // Starts with -1 before the first step, so that the line for time 0 is said too: a moment
    // counts if it lies after before and not after now.
    world.eachStep = [=, &minutes, &world, before = -1.f,
                      asides = std::vector<Vector3>(walkers.size())](float seconds) mutable {
        for (const auto& [time, level, line] : diary) {
            // Moves the time of the line into the present day. In a step from 24.7 to 24.9 two
            // days have passed, so 0.8 becomes 24.8 and is said, once, since the next step begins
            // at 24.9.
            const float at = time + std::floor(seconds / day) * day;
            if (before < at && at <= seconds) world.engine().logScript(0, level, line);
        }
        // Must come after the diary, which still needs the old value of before.
        const float passed = seconds - std::exchange(before, seconds);
        // Read before the loop below moves anyone, so all guests avoid the same place.
        const Vector3 player = walkers.front().person->pose().place;
        // Six degrees a second, one round in a minute.
        minutes.turned({0, 0, -seconds * 6});
        for (std::size_t i = 0; i < drops.size(); ++i) {
            // The drops share one course, each a fortieth of it behind the next, so the jet never
            // pauses. Steps of 2.4 radians, close to the golden angle, spread their directions
            // without visible spokes.
            const float time = std::fmod(seconds * 0.9f + float(i) / float(drops.size()), 1.f), way = float(i) * 2.4f;
            const float out = 0.1f + time * 1.3f;
            // A thrown drop's curve: from 1.8 up to 2.23 after a third of the course, then down to
            // 0.5, just under the water. It ends 1.4 from the middle, still inside the basin.
            drops[i]->at({out * std::cos(way), 1.8f + time * 2.6f - time * time * 3.9f, out * std::sin(way)});
        }
        for (std::size_t i = 0; i < flags.size(); ++i)
            flags[i]->turned({18 * std::sin(seconds * 2.2f + float(i) * 0.7f), 0, 0});
        for (std::size_t i = 0; i < walkers.size(); ++i) {
            const auto& [person, middle, wide, deep, speed, start] = walkers[i];
            const float at = start + seconds * speed;
            // Without its sign the sine gives a small hop at every step and never takes the feet
            // below the ground.
            const Vector3 place = middle + Vector3{wide * std::cos(at), 0.05f * std::abs(std::sin(seconds * 6 + start)),
                                                   deep * std::sin(at)};
            // The player's own entry in asides stays zero.
            if (i) { // the others go round the player
                const Quaternion way = Quaternion::look({-wide * std::sin(at), 0, deep * std::cos(at)});
                // Goes part of the way to the new detour instead of jumping there. The exponent
                // makes the pace independent of the length of a step: about 63 percent within 0.2
                // seconds.
                asides[i] = lerp(asides[i], roundOther({place, way}, player, asides[i]), 1 - std::exp(-5 * passed));
            }
            person->at(place + asides[i]);
        }
    };
}

} // namespace standin
