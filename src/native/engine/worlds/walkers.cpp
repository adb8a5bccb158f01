// Who is out in the forest this morning.
#include "native/engine/builders/bubble.h"
#include "native/engine/builders/hand.h"
#include "native/engine/builders/people.h"
#include "native/engine/worlds/worlds.h"

namespace standin {
namespace {

// Skin tones first, hair colours after them; the looks below and the four people at the path share
// both sets.
constexpr Color pale = rgb(0xf3cfb0), rosy = rgb(0xf0c4a0), olive = rgb(0xd9a074), brown = rgb(0x8d5a3c),
                dark = rgb(0x5f3b2a);
constexpr Color black = rgb(0x261d1b), chestnut = rgb(0x6b4226), blond = rgb(0xd0a050), red = rgb(0xa8482c),
                grey = rgb(0xcfcbc2);

// They set out in this order, and the first row becomes the player. Fields left out keep the
// defaults of PersonLook, and those given must stay in the order in which it declares them.
const PersonLook hikers[] = {
    {.skin = rosy, .hair = chestnut, .cut = Hair::bob, .top = rgb(0xd9534a), .cloth = Cloth::striped, .laughs = true},
    {.skin = brown,
     .hair = black,
     .eyes = rgb(0x5a3a24),
     .cut = Hair::curls,
     .top = rgb(0xe3a93c),
     .below = rgb(0x4d5a45),
     .extra = Extra::backpack,
     .extraColor = rgb(0x3f6f7a)},
    {.skin = olive,
     .hair = black,
     .eyes = rgb(0x4a3020),
     .cut = Hair::ponytail,
     .top = rgb(0xf2ead8),
     .trim = rgb(0xd97a5a),
     .cloth = Cloth::dotted,
     .shortSleeves = true,
     .worn = Worn::shorts,
     .below = rgb(0x4a6a8a),
     .isChild = true,
     .laughs = true},
    {.skin = pale,
     .hair = grey,
     .top = rgb(0x7a8f5a),
     .trim = rgb(0xe6dcc0),
     .cloth = Cloth::checked,
     .below = rgb(0x6a5a48),
     .extra = Extra::hat,
     .extraColor = rgb(0xd9b878),
     .isOld = true},
    {.skin = rosy,
     .hair = blond,
     .cut = Hair::longHair,
     .top = rgb(0x8a6fb0),
     .extra = Extra::scarf,
     .extraColor = rgb(0xc8552f)},
    {.skin = dark,
     .hair = black,
     .eyes = rgb(0x4a2c1c),
     .top = rgb(0x3f8f86),
     .below = rgb(0x8a7a5c),
     .extra = Extra::cap,
     .extraColor = rgb(0xd9534a)},
    {.skin = pale, .hair = red, .cut = Hair::bun, .top = rgb(0x4a8a7a), .worn = Worn::skirt, .below = rgb(0x8a4a3c)},
    {.skin = olive,
     .hair = black,
     .top = rgb(0x3f7fa8),
     .extra = Extra::backpack,
     .extraColor = rgb(0xd98a3c),
     .laughs = true},
};

} // namespace

// Needs a path of at least 13 points: places are taken by index up to 12 without a check. The
// Person it returns is the first of the hikers, walking the same round as the others.
Person& walkers(World& world, const std::vector<Vector3>& path, const Hand& hand) {
    People people(world);
    const Bubble bubble(world, hand);

    // Out on one side of the path, home on the other. The path begins behind the viewer: they pass him.
    std::vector<Vector3> round;
    // The direction at a point runs from its neighbour before to its neighbour after; at both ends
    // the point itself stands in for the missing one. Turned by a right angle on the ground it
    // gives the side: for a way of {0, 0, 1}, a positive `across` leads to +x and a negative one
    // to -x.
    const auto beside = [&](std::size_t i, float across) {
        const Vector3 way = normalized(path[std::min(i + 1, path.size() - 1)] - path[i ? i - 1 : 0]);
        return path[i] + Vector3{way.z, 0, -way.x} * across;
    };
    // The way back uses the same directions as the way out, so the changed sign alone puts it on
    // the other side. Its index is tested before it is lowered, which lets the unsigned count end
    // at 0. With the first point added again the round is closed: 13 points of path give 27.
    for (std::size_t i = 0; i < path.size(); ++i) round.push_back(beside(i, 0.62f));
    for (std::size_t i = path.size(); i-- > 0;) round.push_back(beside(i, -0.4f));
    round.push_back(round.front());

    // Each hiker gets a start 10.5 further on than the one before: -1.2, 9.3, 19.8 and so on up to
    // 72.3 for the eighth.
    float from = -1.2f; // then they are well placed when the game has been played for some seconds
    Person* player = nullptr;
    for (const PersonLook& look : hikers) {
        // The child is asked for first, so a look that was both child and old would get 1.15.
        Person& hiker = people.add(look).walks(round, look.isChild ? 1.15f : look.isOld ? 0.8f : 1, from);
        if (!player) player = &hiker;
        from += 10.5f;
    }

    // Two have met; their child has seen the viewer.
    const Vector3 near = beside(10, 1.15f), far = beside(11, 2.15f);
    // The pair stands 1.15 and more to the side, clear of the hikers who go out at 0.62. Each is
    // given a point close to the other.
    Person& first = people
                        .add({.skin = brown,
                              .hair = black,
                              .eyes = rgb(0x4a2c1c),
                              .cut = Hair::bun,
                              .top = rgb(0xc8603a),
                              .worn = Worn::skirt,
                              .below = rgb(0x3d5a66)})
                        .stands(near, far + Vector3{0.3f, 0, -1.2f})
                        .talks();
    Person& second =
        people
            .add({.skin = rosy, .hair = chestnut, .top = rgb(0xe9dfc6), .trim = rgb(0x4f7fa0), .cloth = Cloth::checked})
            .stands(far + Vector3{0.1f, 0, 0.7f}, near + Vector3{0, 0, -0.6f});
    // On the other side of the path, beyond the hikers who come home at 0.4.
    Person& child = people
                        .add({.skin = olive,
                              .hair = black,
                              .eyes = rgb(0x4a2c1c),
                              .cut = Hair::ponytail,
                              .top = rgb(0xf0c24a),
                              .worn = Worn::shorts,
                              .below = rgb(0x5a6a9a),
                              .isChild = true,
                              .laughs = true})
                        .stands(beside(9, -1.15f), path[4])
                        .waves();

    // One rests on a trunk and watches them go by.
    const Vector3 seat = beside(12, -1.1f);
    // The roll by 90 degrees lays the cylinder down. It is 0.4 thick with its middle at 0.19, so
    // it sinks 0.01 into the ground and its top lies at 0.39, where the old one sits. Change these
    // numbers together.
    world.shape(ePrimitiveShape::kShapeCylinder, "trunk", rgb(0x7d6450))
        .at(seat + Vector3{0, 0.19f, 0})
        .turned({0, 75, 90})
        .size({0.4f, 1.7f, 0.4f}); // too high to step over
    Person& old = people
                      .add({.skin = pale,
                            .hair = grey,
                            .cut = Hair::bun,
                            .top = rgb(0x8a5f8f),
                            .below = rgb(0x4d4a5a),
                            .extra = Extra::scarf,
                            .extraColor = rgb(0xe0a04a),
                            .isOld = true,
                            .laughs = true})
                      .sits(seat + Vector3{0, 0.39f, 0}, path[9]);

    // The closures hold copies of the pointer, the words and the bubble, since the locals are gone
    // when somebody is touched later. The words may stay bare pointers because they are literals.
    for (const auto& [person, words] : {std::pair{&first, "An owl, in broad daylight!"},
                                        {&second, "She always sees more than I do"},
                                        {&child, "I have found nine mushrooms!"},
                                        {&old, "Sit down, the forest has time"}})
        hand.touches(person->avatar(), [=] { bubble.over(person->avatar(), words); });
    // Set as long as the table of hikers has a row.
    return *player;
}

} // namespace standin
