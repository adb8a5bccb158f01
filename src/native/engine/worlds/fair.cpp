// A village fair, with all that a game shows of itself before it: the player, a bag, tasks, a map, names over people,
// and a sign that stands in the world.
#include "native/engine/builders/bubble.h"
#include "native/engine/builders/festoons.h"
#include "native/engine/builders/hand.h"
#include "native/engine/builders/page_controls.h"
#include "native/engine/builders/people.h"
#include "native/engine/builders/sky.h"
#include "native/engine/worlds/worlds.h"
#include <set>
#include <utility>

namespace standin {
namespace {

using enum ePrimitiveShape;

constexpr Color night = rgb(0x22304a), cream = rgb(0xfaf0dc), red = rgb(0xd1493a), gold = rgb(0xe9b44c),
                green = rgb(0x6a994e), blue = rgb(0x3f6fa8), crust = rgb(0xb5523f);

// One drop texture serves the bag and the map. The initialiser runs when fair() builds its
// FairPages; a copy, such as those in Bag and Map, takes over the reference and draws nothing
// anew.
struct FairPages : Pages {
    const Resource& drop = world.texture(stencil([](Vector2 p) {
        // The shape is the overlap of two conditions and the result is negative inside it. Below
        // -0.2 a circle of radius 0.6 round (0, -0.2) bounds it; above, the half width shrinks in
        // a straight line from 0.6 to 0 at 0.95, 1.15 higher, which makes the tip.
        const float width = p.y < -0.2f ? 0.6f : 0.6f * (0.95f - p.y) / 1.15f;
        return std::max(std::abs(p.x) - width, p.y < -0.2f ? std::hypot(p.x, p.y + 0.2f) - 0.6f : -1);
    }));
};

void playerCard(const Pages& pages, const Thing& screen) {
    auto& panel = from({0, 1}, pages.panel("player", {322, -64}, {300, 96}, faint(night, 0.85f), 20)).on(screen);
    // The face, 66 wide, lies over the middle of this disc of 80, so that a ring of 7 stays
    // visible, filled to 0.7 of the way round.
    pages.image(pages.world.vorkoWidget("way to the next level", {-102, 0}, {80, 80}).on(panel), gold,
                Pages::sprite(pages.round), eUIImageType::kFilled, 0.7f, eUIImageFillMethod::kRadial360);
    pages.image(pages.world.vorkoWidget("face", {-102, 0}, {66, 66}).on(panel), cream, Pages::sprite(pages.round));
    pages.text("Mira", {42, 18}, {180, 30}, 24, cream).on(panel);
    // The coins share the rectangle of the name and are set to its right edge, so a much longer
    // name would run into them.
    pages.rich("<sprite=0> 48", "Poppins-SemiBold", {42, 18}, {180, 30}, 22, gold, eVorkoUITMPAlignment::kRight)
        .on(panel);
    auto& health = pages.panel("health", {42, -16}, {180, 18}, faint(Color::black, 0.5f), 9).on(panel);
    // The bar is 172 by 10 in a trough of 180 by 18, which leaves a dark rim of 4. The fill of
    // 0.65 is fixed; no code here changes it later.
    pages.image(pages.world.vorkoWidget("left of it", {}, {172, 10}).on(health), red, pages.plain(),
                eUIImageType::kFilled, 0.65f);
}

// What the player chooses here she carries in her hand.
struct Bag {
    // Builds eight slots but only six goods, so an index below six means the same good in slots,
    // goods and carried. The default initialisers have run before this body, which is why *chosen
    // can already be read here.
    Bag(const FairPages& pages, const Thing& screen) : pages(pages) {
        World& world = pages.world;
        auto& panel = from({0.5f, 0}, pages.panel("bag", {0, 64}, {612, 92}, faint(night, 0.85f), 20)).on(screen);
        // The grid sets the size and place of the slots, so they are made with none. Eight cells
        // of 64 and seven gaps of 10 take 582 of the 612 units, which leaves 15 at either end.
        panel
            .with(kType_sVorkoUIGridLayoutGroupComponent,
                  {{"__cellSize", sVector2{64, 64}}, {"__spacing", sVector2{10, 10}}})
            .with(kType_sVorkoUILayoutGroupComponent,
                  {{"__childAlignment", eLayoutGroupChildAlignment::kMiddleCenter}});
        const auto& drop =
            world.mesh({{turnedShape({{0, 1}, {0.5f, 0.2f}, {0.6f, -0.2f}, {0.4f, -0.6f}, {0, -0.75f}}, 16)}, {}});
        constexpr Color colors[] = {red, gold, green, blue, cream, crust};
        for (int i = 0; i < 8; ++i) {
            slots.push_back(&touchable(pages.panel("slot", {}, {}, shade(i == *chosen), 10)).on(panel));
            // Slots 6 and 7 stay empty. Leaving here also keeps colors[i] within its six entries.
            if (i > pie) continue;
            const Color color = colors[i];
            // The pie has its place from the start, but clear, until addPie() paints it. Odd goods
            // show a disc and even ones a drop, the same parity that picks the carried shape
            // below.
            goods.push_back(&pages.image(pages.world.vorkoWidget("goods", {}, {40, 40}).on(*slots.back()),
                                         i == pie ? Color::clear : color,
                                         Pages::sprite(i % 2 ? pages.round : pages.drop)));
            // What she carries is made once with no size, and choose() later gives size to one of
            // them. So nothing is in her hand until choose() has run, although *chosen starts at
            // 2.
            carried.push_back(&(i % 2 ? world.shape(i == pie ? kShapeCylinder : kShapeSphere, "ball", color)
                                      : world.instance(drop, "drop", color))
                                   .size({}));
        }
    }
    // Moves the highlight to one slot and gives its good a size, while the others shrink to
    // nothing. A slot at or past *filled is ignored: 5, 6 and 7 at first, 6 and 7 once the pie is
    // won. The index must not be negative, since carry() uses it unchecked.
    void choose(int good) const {
        if (good >= *filled) return;
        *chosen = good;
        for (int i = 0; i < int(slots.size()); ++i) pages.paint(*slots[i], shade(i == good));
        // The pie is asked for before the parity, because its index 5 is odd and it would
        // otherwise get the size of a ball.
        for (int i = 0; i < int(carried.size()); ++i)
            carried[i]->size(i != good  ? Vector3()
                             : i == pie ? Vector3{0.3f, 0.12f, 0.3f}
                             : i % 2    ? Vector3::one * 0.2f
                                        : Vector3::one * 0.15f);
    }
    // The limit has to rise first: choose(5) with *filled still at 5 would return without doing
    // anything.
    void addPie() const {
        *filled = pie + 1;
        pages.paint(*goods[pie], crust);
        choose(pie);
    }
    // The carried things have no parent, so the hand is given as a place in the world. It is
    // called after each step with the place of Mira's hand.
    void carry(Vector3 hand) const { carried[std::size_t(*chosen)]->at(hand); }

    static constexpr int pie = 5; // the last good, which is to be won
    static Color shade(bool isChosen) { return faint(cream, isChosen ? 0.5f : 0.15f); }

    // A copy, so that the handlers that copy the Bag do not depend on the locals of fair().
    FairPages pages;
    // These hold pointers, so copies of the Bag act on the same things. They must be filled before
    // the first copy is made, because a later push_back would not reach it.
    std::vector<Thing*> slots, carried;
    std::vector<const Thing*> goods;
    // Shared, since the click handlers, the pie handlers and the step functions each hold a copy
    // of the Bag and must see one choice. This is also what lets const methods change it. *filled
    // is both the number of goods to be had and the first index refused.
    std::shared_ptr<int> filled = std::make_shared<int>(pie), chosen = std::make_shared<int>(2);
};

// The values are indices into Tasks::rows and Tasks::lights, so their order must be that of the
// captions in the constructor. A new task also needs the count of 3 in fair() raised.
enum Task { findBaker, ringBell, winPie };
struct Tasks {
    Tasks(const Pages& pages, const Thing& screen) : pages(pages) {
        auto& panel = from({1, 0.5f}, pages.panel("tasks", {-140, 0}, {240, 190}, faint(night, 0.85f), 20)).on(screen);
        // The member called rows hides the function of that name, hence the full name. Three rows
        // of 46, two gaps of 10 and a margin of 16 above and below make the panel's height: 138 +
        // 20 + 32 = 190.
        standin::rows(panel, kType_sVorkoUIVerticalLayoutGroupComponent, {16, 16, 16, 16}, 10);
        for (const char* const task : {"Find the baker", "Ring the bell", "Win a pie"}) {
            auto& row = pages.panel("task", {}, {0, 46}, faint(cream, 0.15f), 10).on(panel);
            lights.push_back(&pages.image(pages.world.vorkoWidget("done", {-80, 0}, {22, 22}).on(row),
                                          faint(cream, 0.3f), Pages::sprite(pages.round)));
            pages.text(task, {20, 0}, {150, 30}, 16, cream).on(row);
            // The group gives the row one alpha for its panel, light and caption together; tick()
            // lowers it.
            rows.push_back(&row.with(kType_sVorkoUICanvasGroupComponent, {{"__alpha", 1}}));
        }
    }
    // Sets fixed values instead of toggling, so ticking a task twice leaves it as it was after the
    // first time.
    void tick(Task task) const {
        pages.paint(*lights[task], green);
        const auto& change = pages.world.engine().callbacks().sVorkoUICanvasGroupComponent;
        change.mirel_set_alpha(rows[task]->part, rows[task]->id(), 0.6f);
    }

    Pages pages;
    std::vector<const Thing*> rows, lights;
};

// It shows where the player is, and before she comes, where that will be.
struct Map {
    // Layers a night disc of 160, a round window of 144 that leaves a rim of 8, the painted
    // ground, and the mark on top. The ground resource is kept by reference and its id is read
    // when asked for, so it must outlive the map.
    Map(const FairPages& pages, const Thing& screen, const Resource& ground) : pages(pages) {
        World& world = pages.world;
        auto& frame = pages.image(from({1, 1}, world.vorkoWidget("map", {-100, -96}, {160, 160})).on(screen), night,
                                  Pages::sprite(pages.round));
        auto& window = pages.image(world.vorkoWidget("window", {}, {144, 144}).on(frame), Color::white,
                                   Pages::sprite(pages.round));
        // The weights count alpha alone, so the shape of the round sprite cuts the square ground,
        // whatever its colour is.
        window.with(
            kType_sVorkoUISoftMaskComponent,
            {{"__channelWeights", sColor{0, 0, 0, 1}}, {"__texture", -1}, {"__sprite", sVorkoUISprite{1, -1, {}, {}}}});
        world.vorkoWidget("ground", {}, {150, 150})
            .on(window)
            .with(kType_sVorkoUIRawImageComponent, {{"__renderTexture", -1},
                                                    {"__texture", [&ground](const Arguments&) { return ground.id; }},
                                                    {"__uvRect", sVector4{0, 0, 1, 1}},
                                                    {"__color", record(Color::white)}});
        // This is where Mira will stand, worked out by hand: (-0.5, 0.2) lies (-0.5, -8.8) from
        // the middle, and times 75 / 17 that gives about (-2, -39). Move her start and this should
        // move too.
        here = &pages.image(world.vorkoWidget("here", {-2, -39}, {16, 20}).on(window), red, Pages::sprite(pages.drop));
    }
    // Turns a pose in the world into a place and an angle on the map. World x goes right and world
    // z goes up; height is ignored.
    void point(const Pose& player) const {
        constexpr float edge = 62; // where the mark still shows whole
        const Vector3 ahead = player.turn * Vector3::forward;
        // Half of the 150 wide ground stands for `reach`, so one unit of the world is 75 / 17,
        // about 4.4, on the map.
        Vector2 way = Vector2{player.place.x - middle.x, player.place.z - middle.z} * (75 / reach);
        // Pulls a mark beyond the edge back onto the circle and leaves a nearer one alone. At z =
        // -9 the way is about 79 long and is cut to 62. The divisor is at least 62, so a player
        // right in the middle divides by no zero. With half the mark's height, 10, it just fits
        // the window's radius of 72.
        way = way * (edge / std::max(length(way), edge));
        const auto& change = pages.world.engine().callbacks().sVorkoUIRectTransformComponent;
        change.mirel_set_anchoredPosition(here->part, here->id(), {way.x, way.y});
        // The tip of the drop points up at angle 0, and a positive angle turns it to the left.
        // Facing along +x therefore gives atan2(-1, 0), which is -90 degrees, and the tip points
        // right.
        change.mirel_set_localEulerAngles(here->part, here->id(),
                                          {0, 0, std::atan2(-ahead.x, ahead.z) / stage::degree});
    }

    // fromAbove() paints with these same two values, so the ground and the mark stay in step when
    // either is changed.
    static constexpr Vector3 middle{0, 0, 9}; // of what it shows
    static constexpr float reach = 17;

    FairPages pages;
    const Thing* here;
};

// A canvas in the world, measured in its own units and scaled down: 300 by 120 times 0.0055 gives
// a board of 1.65 by 0.66.
void sign(const Pages& pages, Vector3 place) {
    auto& board = pages.canvas("sign", eCanvasRenderMode::kWorldSpace, {place.x, place.y}, {300, 120});
    // canvas() took x and y alone; the depth comes in here.
    board.set("__anchoredPosition3D", record(place)).set("__localScale", sVector3{0.0055f, 0.0055f, 0.0055f});
    board.set("__localEulerAngles", sVector3{0, -12, 0});
    auto& face = pages.panel("board", {}, {300, 120}, cream, 24).on(board);
    pages.panel("rim", {}, {284, 104}, red, 20).on(face);
    pages.text("FAIR", {}, {280, 100}, 64, cream, eUITextAlignment::kMiddleCenter).on(face);
}

// ---- What there is to ride and to buy

using Ride = std::function<void(float seconds)>;

// Builds the wheel round its hub and answers what turns it. As with the other rides, the time
// passed in is the total, and each pose is worked out from it afresh, so no error adds up.
Ride bigWheel(World& world, Vector3 hub) {
    constexpr float radius = 6.6f;
    constexpr int cars = 12;
    auto& wheel = world.group("wheel").at(hub);
    // The outline is a small rectangle that ends on its first point, so the ring is closed on
    // every side. It is turned round the upright axis and has to be tipped by 90 degrees to stand
    // as a wheel.
    const auto& rim = world.mesh({{turnedShape({{radius + 0.15f, 0.1f},
                                                {radius + 0.15f, -0.1f},
                                                {radius - 0.15f, -0.1f},
                                                {radius - 0.15f, 0.1f},
                                                {radius + 0.15f, 0.1f}},
                                               72)},
                                  {}});
    for (const float side : {-0.8f, 0.8f}) { // flat spokes: sides thinner than a pixel would flicker
        world.instance(rim, "rim", red).on(wheel).at({0, 0, side}).turned({90, 0, 0});
        // Each box reaches across the whole wheel, so six of them at steps of 30 degrees make the
        // twelve spokes, one for each car.
        for (int i = 0; i < cars / 2; ++i)
            world.shape(kShapeBox, "spokes", cream)
                .on(wheel)
                .at({0, 0, side})
                .size({0.12f, radius * 2, 0})
                .turned({0, 0, 360.f / cars * float(i)});
        // Each leg runs from the hub to a point on the ground 3.8 aside. For a hub 7.9 high it is
        // about 8.8 long, leans 25.7 degrees and has its middle halfway, at 1.9. The legs are not
        // put on the wheel, so they stand still while it turns.
        for (const float foot : {-1.f, 1.f})
            world.shape(kShapeBox, "leg", night)
                .at({hub.x + foot * 1.9f, hub.y / 2, hub.z + side * 1.6f})
                .size({0.35f, std::hypot(hub.y, 3.8f), 0.35f})
                .turned({0, 0, std::atan2(foot * 3.8f, hub.y) / stage::degree});
    }
    world.shape(kShapeCylinder, "axle", gold).on(wheel).size({1.1f, 3, 1.1f}).turned({90, 0, 0});

    const auto& tub = world.mesh({{turnedShape({{0.75f, -0.6f}, {0.7f, -1.2f}, {0.4f, -1.4f}, {0, -1.4f}}, 16)}, {}});
    const auto& roof = world.mesh({{turnedShape({{0, 0.35f}, {0.5f, 0.2f}, {0.95f, -0.1f}, {0, -0.1f}}, 16)}, {}});
    std::vector<Thing*> hanging;
    for (int i = 0; i < cars; ++i) {
        constexpr Color colors[] = {blue, gold, red, green};
        // The cars are not children of the wheel either: as children they would tip over with it.
        hanging.push_back(&world.group("car"));
        world.instance(tub, "tub", colors[i % 4]).on(*hanging.back());
        world.instance(roof, "roof", i % 2 ? cream : colors[i % 4]).on(*hanging.back());
        world.shape(kShapeCylinder, "pole", cream).on(*hanging.back()).at({0, -0.6f, 0}).size({0.1f, 1.4f, 0.1f});
    }
    // The wheel is captured by reference and the cars as copied pointers, so the things must live
    // as long as the ride does. At 9 degrees a second one round takes 40 seconds.
    return [=, &wheel](float seconds) {
        const float turn = seconds * 9;
        wheel.turned({0, 0, turn});
        for (int i = 0; i < cars; ++i) {
            // Car i is 30 degrees past the one before. The spokes lie at multiples of 30 degrees
            // too and turn by the same amount, so the cars stay at their ends.
            const float way = (turn + 360.f / cars * float(i)) * stage::degree;
            hanging[i]->at(hub + Vector3{std::cos(way), std::sin(way), 0} * radius);
        }
    };
}

Ride carousel(World& world, Vector3 place) {
    constexpr int horses = 8;
    auto& floor = world.group("carousel").at(place);
    world.shape(kShapeCylinder, "floor", rgb(0xa9713f)).on(floor).at({0, 0.2f, 0}).size({6.4f, 0.4f, 6.4f});
    world.shape(kShapeCylinder, "column", gold).on(floor).at({0, 2, 0}).size({1.3f, 4, 1.3f});
    const auto& roof = world.mesh({{turnedShape({{0, 5.6f}, {1.4f, 4.7f}, {3.6f, 3.8f}, {3.6f, 3.3f}}, 48)}, {}});
    world.instance(roof, "roof", Color::white).on(floor).look("_MainTex", world.texture(stripes(16, red, cream)));
    world.shape(kShapeSphere, "knob", gold).on(floor).at({0, 5.7f, 0}).size({0.5f, 0.5f, 0.5f});
    std::vector<Thing*> riding;
    for (int i = 0; i < horses; ++i) {
        constexpr Color coats[] = {cream, rgb(0xa8673a), rgb(0x5c4a48), rgb(0xd9b38a)};
        const float way = 2 * stage::pi * float(i) / horses;
        const Vector3 at{std::cos(way) * 2.4f, 0, std::sin(way) * 2.4f};
        world.shape(kShapeCylinder, "pole", gold).on(floor).at(at + Vector3{0, 1.9f, 0}).size({0.07f, 3.4f, 0.07f});
        // The angle sets the horse at right angles to its radius, with the head the way the floor
        // turns. At way = 0 it stands at +x and faces -z.
        auto& horse = world.group("horse").on(floor).at(at).turned({0, 180 - way / stage::degree, 0});
        // Parts lie in the horse's own space, where +z is ahead; a positive lean tips the top
        // forward.
        const auto part = [&](ePrimitiveShape shape, Color color, Vector3 at, Vector3 size, float lean = 0) {
            world.shape(shape, "part", color).on(horse).at(at).size(size).turned({lean, 0, 0});
        };
        const Color coat = coats[i % 4];
        part(kShapeSphere, coat, {0, 0, 0}, {0.45f, 0.5f, 1.1f});
        part(kShapeBox, coat, {0, 0.35f, 0.45f}, {0.2f, 0.65f, 0.26f}, 28);
        part(kShapeSphere, coat, {0, 0.62f, 0.72f}, {0.24f, 0.26f, 0.52f}, 25);
        part(kShapeSphere, std::array{red, blue, green, gold}[i % 4], {0, 0.14f, -0.02f}, {0.5f, 0.34f, 0.5f});
        part(kShapeSphere, coat * 0.6f, {0, -0.02f, -0.58f}, {0.14f, 0.5f, 0.18f}, 20);
        // One box stands for a pair of legs. The front pair leans by -30 and the hind pair by 30,
        // which spreads the feet forwards and backwards as in a gallop.
        for (const float end : {-1.f, 1.f})
            part(kShapeBox, coat, {0, -0.38f, end * 0.36f}, {0.3f, 0.5f, 0.11f}, -end * 30);
        riding.push_back(&horse);
    }
    // The floor carries the horses round, 24 degrees a second or 15 seconds a round, so here they
    // need just their fixed place on it and a new height. That swings between 1.05 and 1.55,
    // shifted by 2.4 from horse to horse so that neighbours do not rise together.
    return [=, &floor](float seconds) {
        floor.turned({0, seconds * 24, 0});
        for (int i = 0; i < horses; ++i) {
            const float way = 2 * stage::pi * float(i) / horses,
                        up = 1.3f + 0.25f * std::sin(seconds * 2 + float(i) * 2.4f);
            riding[i]->at({std::cos(way) * 2.4f, up, std::sin(way) * 2.4f});
        }
    };
}

// Answers its pies.
std::vector<Thing*> stall(World& world, const Resource& roof, Vector3 place, Color color) {
    auto& stall = world.group("stall").at(place);
    world.shape(kShapeCylinder, "counter", rgb(0x8a5a3c)).on(stall).at({0, 0.5f, 0}).size({2.6f, 1, 2.6f});
    world.shape(kShapeCylinder, "board", cream).on(stall).at({0, 1.03f, 0}).size({2.9f, 0.08f, 2.9f});
    world.instance(roof, "roof", Color::white).on(stall).look("_MainTex", world.texture(stripes(16, color, cream)));
    world.shape(kShapeCylinder, "post", cream).on(stall).at({0, 1.7f, 0}).size({0.14f, 3.4f, 0.14f});
    std::vector<Thing*> pies;
    // The pies lie on an arc from 200 to 336 degrees, the side of the stall that faces -z, where
    // the player comes from. Even ones have the crust colour and odd ones are lighter; the answers
    // in fair() call them cherry and apple by the same parity.
    for (int i = 0; i < 9; ++i) {
        const float way = 200 + 17 * float(i);
        const Vector3 at{std::cos(way * stage::degree) * 1.15f, 1.13f, std::sin(way * stage::degree) * 1.15f};
        pies.push_back(&world.shape(kShapeCylinder, "pie", i % 2 ? rgb(0xd99a4e) : crust)
                            .on(stall)
                            .at(at)
                            .size({0.3f, 0.14f, 0.3f}));
    }
    return pies;
}

// Grass, and earth where everybody walks.
Color groundAt(float x, float z) {
    // x and z count from the middle of the green, which lies at z = 13 in the world; that is why
    // 13 is added back below.
    const float rough = noise(x * 0.7f, z * 0.7f), fine = noise(x * 2.5f, z * 2.5f);
    // With d as the distance from the world's origin this is |d - 8| - 8: it is -8 at d = 8, 0 at
    // d = 0 and d = 16, and grows beyond.
    const float round = std::abs(std::hypot(x, z + 13) - 8) - 8; // past all that there is
    const Color grass = lerp(rgb(0x83a04b), rgb(0xa3b45c), rough);
    // At d = 8 the blend is at its limit and all is earth, even where `fine` is 0: (0 + 8 - 1) / 2
    // = 3.5, clamped to 1. Near d = 16 the noise decides, which frays the edge.
    return lerp(grass, rgb(0xdcc592), stage::clamp((2 * fine - round - 1) * 0.5f, 0, 1)) * (0.9f + 0.15f * fine);
}
Texture ground() {
    return drawn(512, [](float x, float y) { return groundAt(x * 30, y * 30); });
}

// The buildings, the painted map and the carousel's wall all read these. The people at the stalls
// have their places and looks written out in fair(), so they do not follow if a stall is moved.
constexpr Vector3 carouselStands{-6.2f, 0, 11.5f}, bakersStall{6.2f, 0, 8.5f}, blueStall{1.4f, 0, 14},
    greenStall{11.5f, 0, 13}, belfry{5.4f, 0, -1.4f};

// From above, as the map shows it.
Texture fromAbove() {
    return drawn(128, [](float right, float up) {
        const Vector3 at = Map::middle + Vector3{right, 0, up} * Map::reach;
        // groundAt() counts from the middle of the green, hence the 13 taken off z.
        Color color = groundAt(at.x, at.z - 13);
        // Each place is a disc of about the size of its roof, painted over the ground. The green
        // stall is darkened to stand out from the grass.
        for (const auto& [place, radius, look] : {std::tuple{carouselStands, 3.6f, red},
                                                  {bakersStall, 1.8f, gold},
                                                  {blueStall, 1.8f, blue},
                                                  {greenStall, 1.8f, green * 0.7f},
                                                  {belfry, 0.9f, night}})
            if (distance(at, place) < radius) color = look;
        return color;
    });
}

// What the player has done so far.
struct Visit {
    int coin = -1; // in which pie it is; in none before he comes
    std::set<Task> done;
    // Starts at 1 with each ring and sinks to 0 within three seconds.
    float rings = 0; // how strongly the bell swings
};

// Answers the bell.
Thing& addBell(World& world) {
    const auto& shape = world.mesh(
        {{turnedShape({{0, 0}, {0.12f, -0.03f}, {0.2f, -0.15f}, {0.24f, -0.4f}, {0.36f, -0.55f}, {0, -0.5f}}, 24)},
         {}});
    auto& frame = world.group("belfry").at(belfry);
    for (const float side : {-0.6f, 0.6f})
        world.shape(kShapeBox, "post", rgb(0x8a5a3c)).on(frame).at({side, 1.15f, 0}).size({0.14f, 2.3f, 0.14f});
    world.shape(kShapeBox, "beam", rgb(0x8a5a3c)).on(frame).at({0, 2.3f, 0}).size({1.6f, 0.16f, 0.16f});
    // The group sits just under the beam and everything in it hangs below its origin, so turning
    // the group swings the bell from its top.
    auto& bell = world.group("bell").on(frame).at({0, 2.2f, 0});
    world.instance(shape, "bell", gold).on(bell).look("_Smoothness", 0.7f);
    world.shape(kShapeSphere, "clapper", night).on(bell).at({0, -0.56f, 0}).size(Vector3::one * 0.14f);
    return bell;
}

// They and who sells them are one.
Ride balloons(World& world, const Thing& whole, Vector3 hand) {
    std::vector<Thing*> flying;
    for (int i = 0; i < 9; ++i) {
        constexpr Color colors[] = {red, gold, blue, green, rgb(0xe58fae)};
        flying.push_back(&world.shape(kShapeSphere, "balloon", colors[i % 5]).on(whole).size({0.42f, 0.52f, 0.42f}));
        flying.back()->look("_Smoothness", 0.75f);
    }
    world.shape(kShapeCylinder, "strings", cream).on(whole).at(hand + Vector3{0, 0.4f, 0}).size({0.02f, 0.9f, 0.02f});
    return [=](float seconds) {
        for (int i = 0; i < int(flying.size()); ++i) {
            // A step of 2.4 radians with a radius that grows by the square root spreads the
            // balloons evenly without rows. The first is in the middle and the ninth is 0.48 out;
            // the height falls by 0.8 of that, which rounds the bunch into a dome.
            const float way = float(i) * 2.4f, out = 0.17f * std::sqrt(float(i));
            flying[i]->at(hand + Vector3{std::cos(way) * out + 0.06f * std::sin(seconds + float(i)),
                                         1.35f - out * 0.8f + 0.03f * std::sin(seconds * 1.7f + way),
                                         std::sin(way) * out});
        }
    };
}

} // namespace

// Builds the place, then the people, then the pages, and at last the handlers that tie them
// together. Those run after this function has returned, so they hold copies of Bag, Tasks, Map,
// Hand and Bubble and refer to things by reference or pointer.
void fair(World& world) {
    // Its top is at -0.05, a little below the green at 0, so the two surfaces do not fight for the
    // same depth.
    world.shape(kShapeBox, "meadow", rgb(0x94aa54)).at({0, -0.55f, 0}).size({260, 1, 260});
    world.instance(world.mesh({{flatSquare()}, {}}), "green")
        .at({0, 0, 13})
        .size({30, 1, 30})
        .look("_MainTex", world.texture(ground()));

    auto& seller = world.group("seller");
    const Ride rides[] = {bigWheel(world, {5, 7.9f, 25}), carousel(world, carouselStands),
                          balloons(world, seller, {0.3f, 1.3f, 6.5f})};
    const auto& roof = world.mesh({{turnedShape({{0, 3.9f}, {0.7f, 3.3f}, {1.9f, 2.5f}, {1.9f, 2.25f}}, 32)}, {}});
    // The pies of this stall alone are kept; those of the other two are there to be looked at.
    const std::vector<Thing*> pies = stall(world, roof, bakersStall, gold);
    stall(world, roof, blueStall, blue);
    stall(world, roof, greenStall, green);
    auto& bell = addBell(world);
    // The crown reaches down to 0.35 of `high`, so the trunk, 2 tall, stays joined to it for
    // heights up to about 5.7.
    const auto tree = [&](float x, float z, float high, float tint) {
        world.shape(kShapeCylinder, "trunk", rgb(0x7b563c)).at({x, 1, z}).size({0.5f, 2, 0.5f});
        world.shape(kShapeSphere, "crown", lerp(rgb(0x55803f), rgb(0x8aa84c), tint))
            .at({x, high, z})
            .size({5, high * 1.3f, 5});
    };
    for (int i = 0; i < 16; ++i) { // the edge of a wood
        const float at = float(i);
        tree(-34 + 4.6f * at, 36 + 5 * noise(at * 3, 1), 3.5f + 2 * noise(at, 3), noise(at * 7, 2));
    }
    // The angle is 0 towards +z and runs from 65 to 295 degrees, so the arc passes behind the
    // start and leaves the far side to the row above.
    for (int i = 0; i < 26; ++i) { // round to where the player comes from
        const float at = float(i), way = (65 + 9.2f * at) * stage::degree;
        tree((41 + 4 * noise(at, 5)) * std::sin(way), 9 + 41 * std::cos(way), 3.5f + 2 * noise(at, 4),
             noise(at * 7, 6));
    }
    for (const auto& [from, to] : {std::pair{Vector3{-11, 4.6f, 5}, Vector3{0, 5, 9}}, {{0, 5, 9}, {11, 4.6f, 5}}}) {
        int next = 0;
        for (const Vector3& place : strung(from, to, 0.9f, 17))
            world.shape(kShapeCone, "flag", std::array{red, gold, blue, cream, green}[next++ % 5])
                .at(place)
                .size({0.42f, 0.5f, 0.04f})
                .turned({0, 0, 180});
    }

    People people(world);
    // The avatars of Anna, Otto and the baker are kept because name plates or answers are tied to
    // them further down.
    Thing& anna = people.add(somebody(5)).walks({{-1.6f, 0, 2.4f}, {2.4f, 0, 2.6f}}, 0.8f, 2).appears().avatar();
    Thing& otto = people.add(somebody(8)).walks({{2.6f, 0, 5}, {4.2f, 0, 3.4f}}, 0.7f).appears(true).avatar();
    people.add(somebody(3)).stands({0, 0, 6.5f}, {0, 0, 0}).waves().avatar().on(seller);
    PersonLook child = somebody(9);
    child.isChild = child.laughs = true;
    people.add(child).stands({-0.8f, 0, 5.4f}, {0, 0, 6.5f}).talks();
    Thing& baker = people.add(somebody(11)).stands({5.4f, 0, 6.4f}, {6.2f, 0, 8.5f}).talks().avatar();
    people.add(somebody(6)).stands({6.6f, 0, 6.3f}, {5.4f, 0, 6.4f});
    people.add(somebody(12)).stands({-3.4f, 0, 7.2f}, {-6, 0, 11}).waves();
    people.add(somebody(14)).walks({{3.4f, 0, 9}, {3.8f, 0, 17}, {8, 0, 16}}, 0.9f, 3);

    const FairPages pages{{world}};
    auto& screen = pages.screen();
    playerCard(pages, screen);
    const Bag bag(pages, screen);
    const Tasks tasks(pages, screen);
    const Map map(pages, screen, world.texture(fromAbove()));
    const auto& speech = pages
                             .speech("<b>Welcome to the <wave>fair</wave>!</b>\n"
                                     "<size=60%>Today: pies 🥧, games and <#ffd060>music</color> 🎈</size>",
                                     {110, 282}, {560, 110}, 46, cream, night)
                             .on(screen);
    for (const auto& [who, name, color] : {std::tuple{&anna, "Anna", blue}, {&otto, "Otto", red}}) {
        // An empty group at 1.6 above the feet, put on the walker, so the plate over it goes
        // along.
        const auto& top = world.group("top").on(*who).at({0, 1.6f, 0});
        auto& plate = pages.panel("plate", {}, {96, 30}, faint(color, 0.9f), 15).over(top, {0, 20});
        pages.text(name, {}, {90, 30}, 18, cream, eUITextAlignment::kMiddleCenter).on(plate);
    }
    world.shape(kShapeCylinder, "post", rgb(0x8a5a3c)).at({-3.3f, 0.25f, 2.6f}).size({0.12f, 0.5f, 0.12f});
    sign(pages, {-3.3f, 0.75f, 2.5f}); // low enough to see over it

    fineDay(world);
    world.air.around = rgb(0xaeb09c);
    world.air.fogStart = 25;
    world.air.fogEnd = 130;
    world.sun(rgb(0xffedc8), 1.25f).turned({40, 40, 0});
    // The player is Mira. She comes once he touches the fair.
    Person& mira = people.add(somebody(2)).stands({-0.5f, 0, 0.2f}, {0, 0, 6});
    const Hand hand(world, world.camera().at({0, 2.5f, -5}).facing({0.4f, 2.7f, 6}));
    // The walls are found by name, so renaming one of these things above would let her walk
    // through it. The circle of 3.3 is slightly wider than the carousel's floor, whose radius is
    // 3.2.
    hand.leads(mira, {.walls = {.things = {"stall", "column", "post", "person"},
                                .posts = {{carouselStands.x, carouselStands.z, 3.3f, 0}}, // the carousel turns
                                .inside = stage::Bounds::between({-14, -1, -9}, {14, 30, 21})},
                      .appears = true,
                      .corner = {0, 0.12f}}); // above the bag, where the phone stands upright
    // Each handler has its own copy of i and of the bag. A tap on the bag may be the first touch
    // of all, so it begins the game before it chooses.
    for (int i = 0; i < int(bag.slots.size()); ++i)
        bag.slots[i]->with(kType_sVorkoUIButtonComponent, {{"invokeClickEvent", hears([=] {
                                                                hand.begin();
                                                                bag.choose(i);
                                                            })}});
    world.bank("Fair");
    world.sound("bell", {once("ring", "event:/Fair/Bell")});

    // Shared by the handlers and the step function, since each of them copies the pointer.
    const auto visit = std::make_shared<Visit>();
    const auto finish = [=, &speech](Task task) {
        tasks.tick(task);
        // insert() reports whether the task is new, so the praise comes once, with the third
        // different task. Ringing the bell again later changes nothing here.
        if (visit->done.insert(task).second && visit->done.size() == 3)
            pages.tell(speech, "<b>Well done, <wave>Mira</wave>!</b>");
    };
    const Bubble bubble(world, hand);
    hand.touches(anna, [=, &anna] { bubble.over(anna, "The bell? On the right of the entrance"); });
    hand.touches(otto, [=, &otto] { bubble.over(otto, "The baker has red hair"); });
    hand.touches(baker, [=, &baker] {
        bubble.over(baker, "That is me! There is a coin in one of my pies");
        finish(findBaker);
    });
    // Ringing while the bell still swings sets it back to full strength instead of adding to it.
    hand.touches(bell, [=, &world] {
        visit->rings = 1;
        world.fire("ring");
        finish(ringBell);
    });
    // The pie is bound by reference from the list, because the handler shrinks that very thing; i
    // is copied to be held against the coin.
    for (int i = 0; i < int(pies.size()); ++i)
        hand.touches(*pies[i], [=, &pie = *pies[i]] {
            // Asked first, so that once the pie is won no other one is searched. Before the coin
            // is hidden it is -1, which equals no index, so no pie can win.
            if (visit->done.contains(winPie)) return bubble.over(pie, "You have won yours");
            if (i != visit->coin) return bubble.over(pie, i % 2 ? "Apple, and no coin" : "Cherry, and no coin");
            bubble.over(pie, "A gold coin! The pie is yours");
            // The pie vanishes from the board before its twin appears in the bag and in her hand.
            pie.size({});
            bag.addPie();
            finish(winPie);
        });

    // Done after the step and not in it, so that the good goes where the hand is by then.
    world.afterEachStep.push_back([=, &mira] { bag.carry(mira.hand()); });
    // `before` keeps the time of the last call, which makes the lambda mutable; the rides want the
    // total time, the bell wants the difference.
    world.eachStep = [=, &bell, &mira, before = 0.f](float seconds) mutable {
        for (const Ride& ride : rides) ride(seconds);
        // A third of the elapsed seconds is taken off and the rest is held at 0. After 1.5 seconds
        // the strength is 0.5 and the bell swings 20 degrees to either side instead of 40.
        visit->rings = std::max(0.f, visit->rings - (seconds - std::exchange(before, seconds)) / 3);
        bell.turned({0, 0, 40 * visit->rings * std::sin(seconds * 9)});
        map.point(mira.avatar().pose());
        // The map, bell and rides above run from the start. What follows runs once, in the first
        // step after the hand has begun, because the coin is no longer negative afterwards.
        if (!hand.hasBegun() || visit->coin >= 0) return;
        // The moment of the first touch picks the pie: at 12.345 seconds it is 1234 % 9 = 1, the
        // second one.
        visit->coin = int(seconds * 100) % int(pies.size());
        // Choosing again what is chosen already gives the good in her hand its size, even if no
        // slot was tapped.
        bag.choose(*bag.chosen);
    };
}

} // namespace standin
