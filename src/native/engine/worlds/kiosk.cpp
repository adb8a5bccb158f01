// A kiosk by the sea: a sign in the world above it, and its menu card on the screen. Whoever goes for a walk on the
// beach finds the card again where he stands before the kiosk, or touches it.
#include "native/engine/builders/hand.h"
#include "native/engine/builders/people.h"
#include "native/engine/builders/plants.h"
#include "native/engine/builders/sky.h"
#include "native/engine/builders/widgets.h"
#include "native/engine/worlds/worlds.h"
#include <utility>

namespace standin {
namespace {

constexpr Color paper = rgb(0xfff8ec), ink = rgb(0x3d3a4b), sea = rgb(0x2f8f9d), coral = rgb(0xf2785c),
                sun = rgb(0xffc857), planks = rgb(0xb08a62);

using enum ePrimitiveShape;

// In world coordinates, with the deck's height of 1 as y. The player is set up towards this point,
// and its z of -0.8 also divides before from behind the kiosk in the step function below.
constexpr Vector3 counter{2.5f, 1, -0.8f};

// On a deck, from which one sees the whole bay. Answers what is on it.
Thing& stall(World& world) {
    // Both groups share this foot, so the parts use coordinates from here: y 0 is the upper side
    // of the deck and lies at 1 in the world. ground() repeats that height and must follow a
    // change.
    constexpr Vector3 foot{2.5f, 1, 0};
    auto &deck = world.group("deck").at(foot), &stall = world.group("stall").at(foot);
    const auto part = [&](ePrimitiveShape shape, Color color, Vector3 at, Vector3 size) -> Thing& {
        return world.shape(shape, "stall", color).on(stall).at(at).size(size);
    };
    for (int i = 0; i < 9; ++i)
        part(kShapeBox, planks * (0.9f + 0.05f * float(i * 3 % 4)), {0, -0.06f, -1.9f + 0.5f * float(i)},
             {5, 0.12f, 0.46f})
            .on(deck);
    for (const float x : {-2.3f, 2.3f})
        for (const float z : {-1.9f, 1.9f})
            part(kShapeCylinder, planks * 0.8f, {x, -0.6f, z}, {0.2f, 1.1f, 0.2f}).on(deck);
    // The upper sides of the steps lie at 0.2, 0.47 and 0.74 in the world. ground() has a ramp in
    // their place, so whoever moves the stairs must move the ramp too.
    for (int i = 0; i < 3; ++i)
        part(kShapeBox, planks, {-3.2f + 0.3f * float(i), -0.85f + 0.27f * float(i), 0}, {0.4f, 0.1f, 1.2f}).on(deck);
    part(kShapeBox, rgb(0xf7ede2), {0, 0.42f, 0}, {3, 0.84f, 1.2f});
    for (const float x : {-1.f, 0.f, 1.f}) part(kShapeBox, sea, {x, 0.42f, -0.6f}, {0.5f, 0.82f, 0.04f});
    part(kShapeBox, coral, {0, 0.89f, 0}, {3.3f, 0.12f, 1.5f});
    for (int i = 0; i < 5; ++i) // what is ready to drink
        part(kShapeCylinder, i % 2 ? sun : coral, {-1.1f + 0.5f * float(i), 1.09f, -0.3f}, {0.16f, 0.3f, 0.16f});
    for (const float x : {-1.4f, 1.4f}) part(kShapeCylinder, Color::white, {x, 1.9f, 0.5f}, {0.1f, 3.8f, 0.1f});
    // Seven stripes 0.5 wide and 0.5 apart close without a gap, and the odd count gives both ends
    // the same colour. The turn of -20 lowers the edge towards the customers and lifts the rear
    // one.
    for (int i = 0; i < 7; ++i)
        part(kShapeBox, i % 2 ? Color::white : sea, {-1.5f + 0.5f * float(i), 3.1f, -0.1f}, {0.5f, 0.08f, 1.8f})
            .turned({-20, 0, 0});
    // Stands behind the posts, which hide a part of it.
    auto& board = sign(world, {700, 150}).on(stall).at({0, 3.85f, 0.7f});
    picture(world, board, {0, 0, 700, 150}, ink);
    label(world, board, {0, 0, 700, 150}, "OPEN TILL LATE", 72, sun)
        .set("api_getXAlignment", eHorzionReleation::kCenter)
        .set("_fontType", eFontType::kPoppins_Semibold);
    return stall;
}

// The deck, and the stairs to it.
float ground(float x, float z) {
    const bool isDeck = x > 0 && x < 5 && std::abs(z - 0.1f) < 2.2f;
    // On the stairs the height grows evenly from 0 at x -0.9 to 1 at x 0, where it meets the deck
    // without a jump; x -0.45 gives 0.5. Beside the stairs and the deck it is 0, the level of the
    // sand.
    return isDeck ? 1 : std::abs(z) < 0.6f && x < 5 ? stage::clamp((x + 0.9f) / 0.9f, 0, 1) : 0;
}

// Its crown hangs where the trunk leans to.
void palm(World& world, const Resource& crown, Vector3 foot, float high, float lean) {
    constexpr int pieces = 7;
    // The curve of the trunk, with part from 0 at the foot to 1 at the top. The square bends it
    // more and more towards the top: with high 5.6 and lean 1.2 the middle is at {0.3, 2.8} and
    // the top at {1.2, 5.6}.
    const auto at = [&](float part) { return Vector3{lean * part * part, high * part, 0}; };
    auto& palm = world.group("palm").at(foot);
    for (int i = 0; i < pieces; ++i) {
        // Each piece is a straight cylinder between two points of the curve. It is made 8 percent
        // longer than their distance, so that the ends overlap where the direction changes and no
        // gap opens on the outer side.
        const Vector3 low = at(float(i) / pieces), way = at(float(i + 1) / pieces) - low;
        const float wide = 0.36f - 0.02f * float(i);
        world.shape(kShapeCylinder, "trunk", planks * (i % 2 ? 0.85f : 0.95f))
            .on(palm)
            .at(low + way / 2)
            .size({wide, length(way) * 1.08f, wide})
            .turned({0, 0, -std::atan2(way.x, way.y) / stage::degree});
    }
    world.instance(crown, "crown", rgb(0x7fae4e))
        .on(palm)
        .sways()
        .look("_Sway", 0.3f)
        .at(at(1))
        .size({2.6f, 2.2f, 2.6f});
    for (const float turn : {0.f, 2.1f, 4.2f})
        world.shape(kShapeSphere, "coconut", rgb(0x6b4a30))
            .on(palm)
            .at(at(0.97f) + Vector3{std::cos(turn), 0, std::sin(turn)} * 0.22f)
            .size(Vector3::one * 0.28f);
}

// The mesh of the cloth is shared, while the stripes are made anew from color at each call. The
// towel belongs to no group, so it adds foot itself and wouldn't follow if the group were moved.
void parasol(World& world, const Resource& cloth, Vector3 foot, Color color) {
    auto& parasol = world.group("parasol").at(foot);
    world.shape(kShapeCylinder, "pole", Color::white).on(parasol).at({0, 1.1f, 0}).size({0.07f, 2.3f, 0.07f});
    world.instance(cloth, "cloth", Color::white)
        .on(parasol)
        .at({0, 1.75f, 0})
        .turned({0, 0, 8})
        .look("_MainTex", world.texture(stripes(16, color, paper)));
    world.shape(kShapeBox, "towel", lerp(color, paper, 0.4f))
        .at(foot + Vector3{0.9f, 0.02f, -0.4f})
        .size({0.8f, 0.04f, 1.7f})
        .turned({0, 20, 0});
}

// Answers the boats that sail by.
std::vector<Thing*> bay(World& world, People& people) {
    // The flat sand ends at z 14, and from there the ground falls by 4 degrees. kiosk() ends the
    // player's bounds at the same z, since ground() knows nothing of the slope.
    constexpr float shore = 14, slope = 4;
    world.shape(kShapeBox, "sand", rgb(0xecd8a8)).at({0, -0.5f, shore - 59.7f}).size({300, 1, 120});
    const Vector3 down{0, -std::sin(slope * stage::degree), std::cos(slope * stage::degree)};
    // The slab is placed by its middle, which must lie half its length, 30, down the slope for its
    // near end to meet the flat sand. That one reaches 0.3 past the shore and covers the seam.
    world.shape(kShapeBox, "sand", rgb(0xecd8a8))
        .at(Vector3{0, -0.5f, shore} + down * 30)
        .size({300, 1, 60})
        .turned({slope, 0, 0});
    world.lake("sea", {500, 10, 400}, {.shallow = rgb(0x63c7c4), .deep = rgb(0x1f7396), .deepest = 5})
        .at({0, -5.25f, shore + 200});

    const auto& crown = world.mesh(fronds(13, 0.75f));
    palm(world, crown, {-1.6f, 0, 5}, 5.6f, 1.2f);
    palm(world, crown, {8.2f, 0, 6}, 6.4f, -1.3f);
    palm(world, crown, {-8.5f, 0, 9}, 6, 1.4f);
    const auto& cloth = world.mesh({{turnedShape({{0, 0.75f}, {0.8f, 0.5f}, {1.45f, 0}}, 32)}, {}});
    parasol(world, cloth, {-4.6f, 0, 3}, coral);
    parasol(world, cloth, {1, 0, 12.6f}, sun);
    parasol(world, cloth, {5.4f, 0, 12}, coral);
    parasol(world, cloth, {6.9f, 0, 1}, sea);
    for (const auto& [x, color] : {std::pair{-2.3f, coral}, {-1.7f, sun}, {-1.1f, sea}})
        world.shape(kShapeEllipsoid, "surfboard", color)
            .at({x, 0.95f, 2.2f})
            .size({0.55f, 2.2f, 0.12f})
            .turned({8, 0, x * 4});

    people.add(somebody(11)).stands({2.5f, 1, 1.1f}, {2, 0, -5}); // sells
    people.add(somebody(2)).stands({1.3f, 1, -1.4f}, {2.5f, 0, 1}).talks();
    people.add(somebody(5)).walks({{-9, 0, 13.2f}, {14, 0, 13.4f}}, 0.9f, 11);
    PersonLook child = somebody(9);
    child.isChild = child.shortSleeves = true;
    child.worn = Worn::shorts;
    people.add(child).stands({-2.8f, 0, -1.2f}, {0, 0, -9}).waves();

    std::vector<Thing*> boats;
    for (const Color sail : {paper, coral, sun}) {
        // The group gets no place here: the step function in kiosk() sets place and turn of each
        // boat at every step, by its index in this vector.
        boats.push_back(&world.group("boat"));
        world.shape(kShapeSphere, "hull", planks).on(*boats.back()).at({0, 0.2f, 0}).size({4.4f, 1.3f, 1.4f});
        world.shape(kShapeCone, "sail", sail).on(*boats.back()).at({0.2f, 3.3f, 0}).size({3, 5, 0.15f});
    }
    return boats;
}

// Where people change their clothes.
void beachHuts(World& world) {
    for (int i = 0; i < 9; ++i) {
        // Every second hut stands back by 1. The fronts stay beyond z -19, where the player's
        // bounds end, so he can't reach them.
        const Vector3 foot{-20 + 4.6f * float(i), 0, -21 - float(i % 2)};
        const Color paint = std::array{coral, sun, sea}[std::size_t(i) % 3];
        auto& hut = world.group("hut").at(foot);
        world.shape(kShapeBox, "walls", lerp(paint, paper, 0.3f)).on(hut).at({0, 1.2f, 0}).size({2.2f, 2.4f, 2.4f});
        for (const float side : {90.f, -90.f})
            world.shape(kShapeWedge, "roof", paper)
                .on(hut)
                .at({-side / 150, 2.9f, 0})
                .size({2.7f, 1, 1.25f})
                .turned({0, side, 0});
        world.shape(kShapeBox, "door", paper).on(hut).at({0, 0.95f, 1.2f}).size({0.9f, 1.9f, 0.1f});
    }
}

Thing& menuCard(World& world, const Thing& page) {
    using enum eUiFigureShape;
    // kiosk() repeats this rectangle as the resting place of the card; if the two differ, the card
    // jumps at its first slide.
    auto& card = picture(world, page, {30, 60, 760, 880}, paper);
    picture(world, card, {0, 740, 760, 140}, sea);
    label(world, card, {50, 740, 660, 140}, "Today", 76, paper)
        .set("_fontType", eFontType::kPoppins_Semibold)
        .set("api_getShadowOffset", sVector2{4, -4})
        .set("api_getShadowColor", record(ink));

    struct Dish {
        eUiFigureShape shape;
        Color color;
        const char *name, *price;
        bool soldOut = false;
    };
    // Here y counts upwards from the bottom of the card. The rows are 100 high and start at 610,
    // 485, 360 and 235, so the last one ends above the note, whose top is at 200.
    float y = 610;
    for (const auto& [shape, color, name, price, soldOut] :
         {Dish{kCircle, coral, "Peach sorbet", "3.20"}, Dish{kEquilateralTriangle, sun, "Warm waffle", "4.50"},
          Dish{kRightTriangle, sea, "Mint lemonade", "2.80", true}, Dish{kRectangular, ink, "Liquorice", "1.10"}}) {
        figure(world, card, {50, y, 100, 100}, shape, color, ink, 6);
        for (auto* const text : {&label(world, card, {190, y, 380, 100}, name, 46, ink),
                                 &label(world, card, {570, y, 140, 100}, price, 46, coral)
                                      .set("api_getXAlignment", eHorzionReleation::kRight)})
            if (soldOut)
                text->set("_decorationMode", eDecorationMode::StrakeThorugh).set("_decorationColor", record(ink));
        y -= 125;
    }
    label(world, card, {50, 30, 660, 170}, "Ask for the flavour of the day.\\nWe are closed when it rains.", 34, sea);
    return card;
}

// What is for sale, as it really looks. The sundae stands where only its own camera finds it.
Thing& window(World& world, const Thing& page) {
    auto& frame = picture(world, page, {1610, 480, 280, 590}, ink);
    // The sand ends at x 150 and the player's bounds at 24, so nobody comes by here. Cone, scoop,
    // cherry and camera must share this x to stay in one picture.
    constexpr float far = 500;
    auto& cone = world.shape(kShapeCone, "cone", rgb(0xd9a05b)).at({far, 0.6f, 0}).turned({180, 0, 0});
    cone.size({0.7f, 1.2f, 0.7f});
    auto& scoop = world.shape(kShapeSphere, "scoop", coral).at({far, 1.35f, 0}).size({0.8f, 0.8f, 0.8f});
    auto& cherry = world.shape(kShapeSphere, "cherry", rgb(0xc2263c)).at({far, 1.8f, 0}).size({0.25f, 0.25f, 0.25f});
    auto& camera = world.camera("before the sundae").at({far, 1.3f, -2.7f}).facing({far, 0.98f, 0});
    camera.set("_actived", false); // it draws nothing else
    meshView(world, frame, {10, 270, 260, 310}, camera, {&cone, &scoop, &cherry}).set("api_getIsStatic", true);

    const auto& board = world.shape(kShapeEllipsoid, "surfboard", sun).at({-30, 1, 20}).size({0.6f, 2, 0.15f});
    monitor(world, frame, {10, 10, 260, 250}, board, 2.2f)
        .set("api_getMeshRotation", sEulerDegree{0, 30, 35})
        .set("api_getMeshSize", sVector3{0.6f, 2, 0.15f});
    return frame;
}

// What slides out of the picture while the player is elsewhere.
struct Card {
    Thing& thing;
    stage::Rect place;
    Vector2 away;

    void slide(World& world, float gone) const {
        // Eases in and out: gone 0.25 gives 0.156, which moves the menu card by -125 of its -800.
        // The shift is added to the resting place and not to the last one, so no error builds up.
        const Vector2 by = away * (gone * gone * (3 - 2 * gone));
        thing.frame({place.x + by.x, place.y + by.y, place.width, place.height});
        world.changed(thing, {"m_offset"});
    }
};

} // namespace

void kiosk(World& world) {
    Thing& kiosk = stall(world);
    People people(world);
    const std::vector<Thing*> boats = bay(world, people);
    beachHuts(world);
    const Thing& screen = page(world).set("_shapedScreenAdaptation", eShapedScreenAdaptation::kCrop);
    auto& camera = world.camera().at({0, 5.2f, -9.5f}).turned({12.4f, 1.5f, 0});
    const Hand hand(world, camera);
    // The rectangles of the first and the last card must match those in menuCard() and window().
    // Card holds a reference, so the copies in the step function still move the same things.
    const std::array cards{Card{menuCard(world, screen), {30, 60, 760, 880}, {-800, 0}},
                           Card{orderPad(world, screen, hand), {810, 60, 780, 470}, {0, -540}},
                           Card{window(world, screen), {1610, 480, 280, 590}, {400, 0}}};

    PersonLook look = somebody(7);
    look.shortSleeves = true;
    look.worn = Worn::shorts;
    look.extra = Extra::cap;
    Person& player = people.add(look).stands({-1, 0, -4.5f}, counter);
    hand.leads(player, {.walls = {.things = {"stall", "palm", "surfboard", "parasol", "person", "hut"},
                                  .inside = stage::Bounds::between({-24, -1, -19}, {24, 30, 14}),
                                  .ground = ground},
                        .appears = true,
                        .joystick = false});
    fineDay(world);
    world.air.wind = {0.5f, 0, 0.2f};
    world.sun(rgb(0xfff1d6), 1.1f).turned({45, 35, 0});
    // The cards are there while he stands before the kiosk, or has touched it from where he stands.
    const auto asked = std::make_shared<bool>(false);
    hand.touches(kiosk, [asked] { *asked = true; });
    world.eachStep = [=, &world, &player, gone = 0.f, before = 0.f,
                      place = player.avatar().pose().place](float seconds) mutable {
        constexpr Vector3 front{2.5f, 0, -3};
        const float passed = seconds - std::exchange(before, seconds), was = gone;
        const Vector3 now = player.avatar().pose().place;
        // Standing means moving no faster than 0.3 units a second, measured by the way really
        // made. Equality counts, so that a step of no length without movement is standing too. As
        // soon as he walks, an earlier touch is forgotten, and only a new one or the place before
        // the kiosk brings the cards back.
        const bool stands = distance(now, std::exchange(place, now)) <= 0.3f * passed;
        *asked &= stands;
        const bool isBefore = now.z < counter.z && distance(now, front) < 7;
        // A whole slide takes half a second: a step of 0.1 seconds changes gone by 0.2. If he
        // turns round midway, the cards go back from where they are.
        gone = stage::clamp(gone + (stands && (*asked || isBefore) ? -2 : 2) * passed, 0, 1);
        if (gone != was)
            for (const Card& card : cards) card.slide(world, gone);
        // Place and turn follow from the time alone, not from the last step. The phase keeps the
        // boats from rocking together, and i * 2 % 3 gives 0, 2, 1, so they sail at z 42, 60 and
        // 51.
        for (std::size_t i = 0; i < boats.size(); ++i) {
            const float phase = float(i) * 2.3f;
            boats[i]
                ->at({-14 + 17 * float(i) + seconds * 0.5f, 0.08f * std::sin(seconds + phase),
                      42 + 9 * float(i * 2 % 3)})
                .turned({0, 0, 3 * std::sin(seconds * 0.9f + phase)});
        }
    };
}

} // namespace standin
