// A street of an old town. Every few seconds it is drawn in another way, and a banner says in which: nobody should see
// any difference.
#include "native/engine/builders/bubble.h"
#include "native/engine/builders/festoons.h"
#include "native/engine/builders/hand.h"
#include "native/engine/builders/marks.h"
#include "native/engine/builders/merged.h"
#include "native/engine/builders/pages.h"
#include "native/engine/builders/people.h"
#include "native/engine/builders/reflections.h"
#include "native/engine/builders/sky.h"
#include "native/engine/worlds/worlds.h"
#include <utility>

namespace standin {
namespace {

using enum ePrimitiveShape;

constexpr Color plaster[] = {rgb(0xe9cfa3), rgb(0xd98e73), rgb(0xa9c0b4), rgb(0xe8dcc6), rgb(0xc9a0a0), rgb(0xf0c36d)},
                tile = rgb(0xb1573f), timber = rgb(0x5b4232), glass = rgb(0x6f8ea3), stone = rgb(0xb9b0a2),
                iron = rgb(0x30383c), leaf = rgb(0x6f9a4c);

// What never moves.
class Town {
public:
    explicit Town(World& world) : m_world(world) {}

    // Adds to the group in m_whole, so house() or ground() has to set that first. Each part is
    // also listed in m_parts, from which Ways merges the scenery: what is to be merged must be
    // made here.
    Thing& add(ePrimitiveShape shape, Vector3 place, Vector3 size, Color color) {
        Thing& thing = m_world.shape(shape, "part", color).on(*m_whole).at(place).size(size);
        m_parts.push_back(&thing);
        return thing;
    }
    // Its front looks to the street, which runs along z; `side` is -1 on the left.
    void house(float side, float z, float width, int floors, int number) {
        const float high = 1.5f * float(floors) + 0.5f, front = side * 4.2f, deep = 4, middle = front + side * deep / 2;
        // Only the first house has the cellar, so its walls begin at 2, above that room.
        const bool built = number % 3 == 0, open = number == 1;
        const float low = open ? 2 : 0;
        m_whole = &m_world.group("house");
        Thing& walls = add(kShapeBox, {middle, (low + high) / 2, z}, {deep, high - low, width},
                           built ? Color::white : plaster[number % 6]);
        if (built) walls.look("_MainTex", number % 2 ? m_red : m_yellow).look("_UVSpaceType", 1.f);
        if (open)
            cellar({middle, low / 2, z}, {deep, low, width}, side);
        else
            add(kShapeBox, {front - side * 0.03f, 0.25f, z}, {0.2f, 0.5f, width + 0.02f}, stone);
        // Two wedges, one the mirror image of the other, with the ridge along the street.
        for (const float half : {-1.f, 1.f})
            add(kShapeWedge, {middle + half * deep * 0.28f, high + 0.75f, z}, {width + 0.3f, 1.5f, half * deep * 0.56f},
                tile * (0.9f + 0.05f * float(number % 4)))
                .turned({0, 90, 0});
        add(kShapeBox, {middle + side, high + 1.3f, z + width * 0.25f}, {0.5f, 1.7f, 0.5f}, Color::white)
            .look("_MainTex", m_red)
            .look("_UVSpaceType", 1.f);
        const int columns = width > 3.4f ? 3 : 2;
        // `open` counts as 1 here, so the house with the cellar gets neither door nor windows on
        // the ground floor.
        for (int floor = open; floor < floors; ++floor)
            for (int column = 0; column < columns; ++column) {
                const float y = 1.2f + 1.5f * float(floor),
                            at = z + width * ((float(column) + 0.5f) / float(columns) - 0.5f);
                // One column of the ground floor becomes the door, another one from house to
                // house.
                if (!floor && column == number % columns) {
                    add(kShapeBox, {front, 0.8f, at}, {0.16f, 1.6f, 0.8f}, timber);
                    add(kShapeBox, {front - side * 0.15f, 0.06f, at}, {0.5f, 0.12f, 1}, stone);
                    continue;
                }
                add(kShapeBox, {front, y, at}, {0.14f, 0.95f, 0.75f}, Color::white);
                // Smaller than the frame and 0.02 nearer to the street, so it shows in front of it
                // instead of flickering in the same plane.
                add(kShapeBox, {front - side * 0.02f, y, at}, {0.14f, 0.8f, 0.6f}, glass).look("_Smoothness", 0.7f);
                for (const float edge : {-0.5f, 0.5f})
                    add(kShapeBox, {front - side * 0.03f, y, at + edge}, {0.1f, 0.95f, 0.22f},
                        plaster[(number + 3) % 6] * 0.55f);
                if (floor && (number + column) % 2)
                    add(kShapeBox, {front - side * 0.16f, y - 0.55f, at}, {0.26f, 0.16f, 0.8f}, leaf);
            }
    }
    // A wine cellar, open to the street, which has a dark red light of its own.
    void cellar(Vector3 middle, Vector3 size, float side) {
        constexpr Color paint = plaster[3];
        constexpr float thick = 0.5f; // through thinner walls the sun would shine on the floor
        // Where the middles of the end walls are, so that their outer faces end flush with the
        // house.
        const float far = (size.z - thick) / 2;
        // A house has a large wall that stands on the ground: this one reaches into the storey above.
        add(kShapeBox, middle + Vector3{side * (size.x - thick) / 2, 0.6f, 0}, {thick, size.y + 1.2f, size.z - 0.02f},
            paint);
        for (const float end : {-far, far}) add(kShapeBox, middle + Vector3{0, 0, end}, {size.x, size.y, thick}, paint);
        add(kShapeBox, middle - Vector3{0, size.y / 2, 0}, {size.x + 0.04f, 0.2f, size.z + 0.04f}, stone);
        for (int i = 0; i < 5; ++i) {
            // Three barrels below and two above, shifted by half a step of 0.9 to lie in the gaps.
            // With a radius of 0.38 the lower ones rest at 0.1, on top of the stone floor.
            const Vector3 at = middle + Vector3{side * (0.9f * float(i % 3) - 1.1f + 0.45f * float(i / 3)),
                                                0.75f * float(i / 3) - 0.52f, far - 0.75f};
            const Thing& barrel = add(kShapeCylinder, at, {0.76f, 0.9f, 0.76f}, timber * 1.4f).turned({90, 0, 0});
            // The first barrel lies nearest to the street, in the lower row, where it can be seen.
            if (!i) m_order = &barrel;
            for (const float ring : {-0.3f, 0.3f})
                add(kShapeCylinder, at + Vector3{0, 0, ring}, {0.79f, 0.07f, 0.79f}, iron).turned({90, 0, 0});
        }
        // A chain says that nobody goes in. It hangs too low to hide the barrel that is marked.
        int link = 0;
        const Vector3 hook = middle + Vector3{-side * size.x / 2, -0.45f, far - thick / 2};
        // From the inner face of one end wall to that of the other. Every second link is turned on
        // its side, as in a real chain.
        for (const Vector3& at : strung(hook, hook - Vector3{0, 0, 2 * far - thick}, 0.09f, 27))
            add(kShapeSphere, at, ++link % 2 ? Vector3{0.03f, 0.09f, 0.14f} : Vector3{0.09f, 0.03f, 0.14f}, stone);
        // It ends within the walls, and where the street begins.
        lightRoom(m_world, middle, size - Vector3{2 * thick, 0, 2 * thick}, rgb(0xb8483a), rgb(0x963a30),
                  rgb(0x4a1c1c));
    }
    // These two are not drawn while they hide the player, so each is drawn by itself.
    void lamp(Vector3 foot) {
        // Neither this nor the tree goes through add(), which keeps them out of the parts that are
        // merged. The group's name matters: passersBy() lists it among the things that stand in
        // the camera's way.
        auto& lamp = m_world.group("lamp").at(foot);
        m_world.shape(kShapeCylinder, "post", iron).on(lamp).at({0, 1.4f, 0}).size({0.1f, 2.8f, 0.1f});
        m_world.shape(kShapeBox, "light", rgb(0xffe9b0)).on(lamp).at({0, 2.95f, 0}).size({0.3f, 0.4f, 0.3f});
        m_world.shape(kShapeCone, "roof", iron).on(lamp).at({0, 3.3f, 0}).size({0.5f, 0.3f, 0.5f});
    }
    void tree(Vector3 foot, float size) {
        auto& tree = m_world.group("tree").at(foot);
        m_world.shape(kShapeCylinder, "trunk", timber)
            .on(tree)
            .at(Vector3{0, 0.9f, 0} * size)
            .size(Vector3{0.18f, 1.8f, 0.18f} * size);
        for (const auto& [x, y, z] : {Vector3{0, 2.4f, 0}, {0.4f, 2, 0.2f}, {-0.35f, 2.1f, -0.25f}})
            m_world.shape(kShapeSphere, "crown", leaf * (0.9f + 0.08f * y))
                .on(tree)
                .at(Vector3{x, y, z} * size)
                .size(Vector3::one * 1.3f * size);
    }
    void ground() {
        m_whole = &m_world.group("ground");
        // The cobbles end at height 0, the pavements at 0.08 from |x| = 2.5 on, and the grass at
        // -0.06. The feet of lamps and trees, the walks and the ground in passersBy() repeat these
        // numbers.
        add(kShapeBox, {0, -0.5f, 24}, {5, 1, 72}, Color::white).look("_MainTex", m_cobbles).look("_UVSpaceType", 2.f);
        for (const float side : {-1.f, 1.f}) add(kShapeBox, {side * 3.4f, -0.42f, 24}, {1.8f, 1, 72}, stone);
        add(kShapeBox, {0, -0.56f, 24}, {90, 1, 90}, leaf * 0.85f);
    }
    const std::vector<const Thing*>& parts() const { return m_parts; }
    // The barrel that the player is to fetch.
    const Thing& order() const { return *m_order; }

private:
    World& m_world;
    // These use m_world, so they have to be declared after it: members are initialised in the
    // order of their declaration.
    const Resource &m_red = m_world.texture(bricks(rgb(0xa65a45), rgb(0xcbb9a5), 16, 8, 8, true)),
                   &m_yellow = m_world.texture(bricks(rgb(0xc9a45f), rgb(0xe2d3b2), 16, 8, 8, true)),
                   &m_cobbles = m_world.texture(bricks(rgb(0x9a948a), rgb(0x77716a), 8, 8, 4, true));
    std::vector<const Thing*> m_parts;
    const Thing *m_whole = nullptr, *m_order = nullptr; // the first has the parts that are being added
};

// Draws it in one way after the other.
class Ways {
public:
    Ways(World& world, std::vector<const Thing*> parts) : m_engine(world.engine()), m_parts(std::move(parts)) {}
    // A copy would undo the same merge a second time.
    Ways(const Ways&) = delete;
    // The next game has a place of its own.
    ~Ways() {
        if (m_undo) m_undo();
    }

    std::string next() {
        const sGuid space{0x57, 1, 2, 3};
        // The last way is taken back before the next begins, so the town is never merged on top of
        // a merge. The exchange empties m_undo first, and the destructor then finds nothing left
        // to undo.
        if (m_undo) std::exchange(m_undo, nullptr)();
        // The order of the cases matters: the last one is given no parts, only m_kept, which the
        // one before it has passed through mergeByUs().
        switch (m_way++ % 4) {
        case 0:
            return "drawn thing by thing";
        case 1:
            m_undo = mergeByEngine(m_engine, m_parts);
            return "drawn as one, merged by the engine";
        case 2:
            m_undo = mergeByUs(m_engine, space, m_parts, m_kept);
            return "drawn as one, merged by the phone";
        default:
            m_undo = rebuild(m_engine, space, m_kept);
            return "drawn as at the last visit";
        }
    }

private:
    Control& m_engine;
    std::vector<const Thing*> m_parts;
    BakedScenery m_kept;
    Undo m_undo;
    int m_way = 0;
};

// A cloth over the street, with its name. Answers the line below that.
Thing& banner(const Pages& pages) {
    constexpr Vector3 middle{0, 4.5f, 5.2f};
    // The cloth is measured in units of its own, 3.4 / 0.007 or about 486 wide, and scaled down to
    // the world. The ropes span the rest, from its edge at 1.7 to the house fronts at 4.2.
    constexpr float wide = 3.4f, high = 1.1f, houses = 4.2f, units = 0.007f; // of the world to one of the cloth
    constexpr Vector2 size{wide / units, high / units};
    constexpr Color cloth = rgb(0xf4ead2), ink = rgb(0x26493f);
    for (const float side : {-1.f, 1.f})
        for (const float end : {-0.5f, 0.5f})
            pages.world.shape(kShapeCylinder, "rope", timber)
                .at({side * (wide / 2 + houses) / 2, middle.y + end * high, middle.z})
                .size({0.04f, houses - wide / 2, 0.04f})
                .turned({0, 0, 90});
    auto& canvas = pages.canvas("banner", eCanvasRenderMode::kWorldSpace, {middle.x, middle.y}, size);
    canvas.set("__anchoredPosition3D", record(middle)).set("__localScale", sVector3{units, units, units});
    auto& face = pages.panel("cloth", {}, size, cloth, 6).on(canvas);
    pages.text("High Street", {0, 20}, size, 80, ink, eUITextAlignment::kMiddleCenter).on(face);
    return pages.text("", {0, -50}, size, 27, rgb(0xa8503c), eUITextAlignment::kMiddleCenter).on(face);
}

// The player is the child.
void passersBy(World& world, const Hand& hand) {
    People people(world);
    // Up on one side, between trees and houses, and down on the other.
    const std::vector<Vector3> round{{-3.75f, 0.08f, -4}, {-3.75f, 0.08f, 36}, {-2.3f, 0, 37},
                                     {2.3f, 0, 37},       {3.75f, 0.08f, 36},  {3.75f, 0.08f, -4},
                                     {2.3f, 0, -5},       {-2.3f, 0, -5},      {-3.75f, 0.08f, -4}};
    for (const auto& [number, from] : {std::pair{5, 9.f}, {1, 17.f}, {9, 71.f}})
        people.add(somebody(number)).walks(round, 0.9f, from);
    // These two stand face to face: each one's second point is the other's place.
    Person& first = people.add(somebody(11)).stands({-2.2f, 0, 6.4f}, {-1.3f, 0, 6.9f}).talks();
    Person& second = people.add(somebody(12)).stands({-1.3f, 0, 6.9f}, {-2.2f, 0, 6.4f});
    // Stands in the cellar, behind the fronts at 4.2 and on its floor at 0.1.
    Person& third = people.add(somebody(7)).stands({-5, 0.1f, 3.1f}, {-2, 0, 1});
    PersonLook child = somebody(2);
    child.isChild = child.laughs = true;
    Person& player = people.add(child).walks({{0.9f, 0, 4}, {-0.6f, 0, 10}, {1.1f, 0, 17}}, 1.4f, 2);

    const auto ground = [](float x, float) { return std::abs(x) > 2.5f ? 0.08f : 0; };
    // The names are those of the groups that Town builds. The box ends at the fronts of the
    // houses, which keeps the camera in the street.
    hand.leads(player, {.walls = {.things = {"house", "lamp", "tree", "person"},
                                  .inside = stage::Bounds::between({-4.2f, -1, -1}, {4.2f, 20, 46}),
                                  .ground = ground},
                        .eyes = 1.2f});
    const Bubble bubble(world, hand);
    // The bubble and the pointer to the person are copied into each callback, as this loop and its
    // list are gone by the time somebody is touched.
    for (const auto& [person, words] : {std::pair{&first, "You should have seen that fish!"},
                                        {&second, "He tells this every day"},
                                        {&third, "The marked barrel is for the mayor"}})
        hand.touches(person->avatar(), [=] { bubble.over(person->avatar(), words); });
}

} // namespace

// The town has to be complete before Ways is made, since Ways takes a copy of the list of parts.
// After that only the step below changes how it is drawn.
void street(World& world) {
    Town town(world);
    town.ground();
    int number = 1;
    // The number runs on from the left side to the right, so just one house is number 1, the first
    // on the left.
    for (const float side : {-1.f, 1.f})
        for (float z = side < 0 ? 1.5f : 0.5f; z < 46; ++number) {
            const float width = 3 + 0.35f * float(number * 7 % 5);
            // z is the near edge, while house() wants the middle. The division leaves 1 only for a
            // remainder of 2, so there are 2 to 4 floors: number 1 has 5 % 3 / 2 = 1 more and gets
            // 3, number 4 gets 4.
            town.house(side, z + width / 2, width, 2 + number * 5 % 3 / 2 + (number % 4 == 0), number);
            // After every fifth house a gap of 1.6 is left.
            z += width + (number % 5 ? 0 : 1.6f);
        }
    for (int i = 0; i < 6; ++i) {
        // Lamp and tree change sides each time and stand on opposite ones, just inside the edge of
        // the pavement.
        town.lamp({i % 2 ? 2.75f : -2.75f, 0.08f, 3 + 7 * float(i)});
        town.tree({i % 2 ? -2.65f : 2.65f, 0.08f, 5.5f + 7 * float(i)}, 0.8f + 0.1f * float(i % 3));
    }

    const Pages pages{world};
    auto& words = banner(pages);

    fineDay(world);
    world.air.above = rgb(0x9fb4cc);
    world.air.around = rgb(0xa8a294);
    world.air.below = rgb(0x6d6252);
    world.air.fogStart = 25;
    world.air.fogEnd = 110;
    world.air.shadows = 45;
    world.sun(rgb(0xffedcb), 1.25f).turned({42, 55, 0});
    passersBy(world, Hand(world, world.camera().at({-0.5f, 2.1f, -3.6f}).facing({0.1f, 2.2f, 6})));

    // Held by a shared pointer, as it cannot be copied. The step keeps it alive, and when the step
    // goes, the destructor takes back the last merge.
    const auto ways = std::make_shared<Ways>(world, town.parts());
    world.eachStep = [&words, &world, &order = town.order(), pages, ways, until = 0.f](float seconds) mutable {
        if (seconds < until) return;
        // True at the first step only, since `until` is at least 2 afterwards; the barrel is
        // outlined once.
        if (until == 0) outline(world, order, rgb(0xffd24a));
        // Each way is shown for two seconds, so all four have had their turn after eight.
        until = seconds + 2;
        pages.write(words, ways->next());
    };
}

} // namespace standin
