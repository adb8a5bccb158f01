// A lane at dusk: the wind goes through high grass and bushes, mist rises from the meadow, and a street lamp throws the
// shadows of a fence across the way to the last buses.
#include "native/engine/builders/hand.h"
#include "native/engine/builders/pages.h"
#include "native/engine/builders/plants.h"
#include "native/engine/builders/sky.h"
#include "native/engine/worlds/worlds.h"
#include <random>
#include <utility>

namespace standin {
namespace {

using enum ePrimitiveShape;

constexpr Color cream = rgb(0xfbf1dc), iron = rgb(0x2e3538), wood = rgb(0x8d7a66), amber = rgb(0xffb45c),
                night = rgb(0x26324a), dusk = rgb(0xe0a08a);

// At the horizon and below it high is 0, which leaves dusk, the colour of the fog, under the
// clouds. Upwards the first blend is complete at way.y 0.2 and the second at about 0.45.
Color sky(Vector3 way) {
    const float high = stage::clamp(way.y, 0, 1);
    const Color glow = lerp(dusk, rgb(0xc98499), stage::clamp(high * 5, 0, 1));
    const Color clear = lerp(glow, rgb(0x3d4a7c), stage::clamp(high * 2.2f, 0, 1));
    return lerp(clear, rgb(0x8d6a8c), clouds(way, 0.3f, 3) * 0.7f);
}

void lamp(World& world, Vector3 foot) {
    auto& lamp = world.group("lamp").at(foot);
    world.shape(kShapeCylinder, "foot", iron).on(lamp).at({0, 0.15f, 0}).size({0.3f, 0.3f, 0.3f});
    world.shape(kShapeCylinder, "post", iron).on(lamp).at({0, 1.5f, 0}).size({0.1f, 3, 0.1f});
    world.shape(kShapeSphere, "globe", rgb(0x50402a))
        .on(lamp)
        .at({0, 3.2f, 0})
        .size({0.4f, 0.44f, 0.4f})
        .glows(amber, 2.2f);
    world.shape(kShapeCone, "hat", iron).on(lamp).at({0, 3.5f, 0}).size({0.6f, 0.24f, 0.6f});
    world.light(eLightType::kPoint, "shine", amber, 34, 18)
        .on(lamp)
        .at({0, 3.2f, 0})
        .set("_shadows", eShadowType::SoftShadow)
        .set("_nearPlane", 0.4f) // past the globe
        .set("_sourceRadius", 0.4f);
}

// White lines where the bus stops.
Texture stopLines() {
    constexpr unsigned side = 128;
    std::vector<Color> colors;
    for (unsigned i = 0; i < side * side; ++i) {
        // Both run from 0 in the middle to 1 at the edge, so one quarter is drawn and mirrored,
        // and the one diagonal where x equals y becomes a cross.
        const float x = std::abs(float(i % side) / side * 2 - 1), y = std::abs(float(i / side) / side * 2 - 1);
        // The limit of 0.97 leaves a clear border. The factor 1.06 lets the side lines begin at
        // 0.85 and not at 0.9: the decal is 2.2 wide but 3.4 long, and so both pairs of lines come
        // out 0.12 to 0.13 thick.
        const bool rim = std::max(x, y) < 0.97f && std::max(x * 1.06f, y) > 0.9f, cross = std::abs(x - y) < 0.05f;
        colors.push_back({0.95f, 0.9f, 0.75f, (rim || cross) && std::max(x, y) < 0.97f ? 0.55f : 0});
    }
    return picture(side, colors);
}

// Times move up through a window and come round again.
class Timetable {
public:
    // Lays out the sign in canvas units, which unit scales by 0.01: 220 by 190 becomes 2.2 by 1.9
    // in the world. The rows are made without a place of their own and get it from scroll(), which
    // must therefore run before they are seen.
    Timetable(World& world, Vector3 place, float turn) : m_world(world), m_place(place), m_turn(turn) {
        const Pages pages{world};
        auto& sign = pages.canvas("timetable", eCanvasRenderMode::kWorldSpace, {place.x, place.y}, {wide, tall});
        sign.set("__anchoredPosition3D", record(place)).set("__localScale", sVector3{unit, unit, unit});
        sign.set("__localEulerAngles", sVector3{0, turn, 0});
        auto& board = pages.panel("board", {}, {wide, tall}, night, 12).on(sign);
        pages.text("LAST BUSES", {0, 74}, {200, 30}, 24, amber, eUITextAlignment::kMiddleCenter).on(board);
        auto& window = pages.panel("window", {0, middle}, {200, high}, rgb(0x141b2b), 8).on(board);
        window.with(kType_sVorkoUIMaskComponent, {{"__enabled", true}, {"__showMaskGraphic", true}});
        for (const auto& [time, where, game] : buses) {
            m_rows.push_back(&world.vorkoWidget("row", {}, {190, rowHeight}).on(window));
            pages.text(time, {-62, 0}, {60, rowHeight}, 20, amber).on(*m_rows.back());
            pages.text(where, {34, 0}, {122, rowHeight}, 20, cream).on(*m_rows.back());
        }
    }
    void scroll(float seconds) {
        // Kept, because chosen() works out the heights of the rows from the same time, so that the
        // row which is hit is the row which is shown.
        m_seconds = seconds;
        const auto& change = m_world.engine().callbacks().sVorkoUIRectTransformComponent;
        for (std::size_t i = 0; i < m_rows.size(); ++i)
            change.mirel_set_anchoredPosition(m_rows[i]->part, m_rows[i]->id(), {0, upOf(i)});
    }
    bool isMet(const stage::Ray& way) const {
        const Vector2 met = on(way);
        return std::abs(met.x) < wide / 2 && std::abs(met.y) < tall / 2;
    }
    // The game to which the bus goes at which somebody points, if he does.
    const char* chosen(const stage::Ray& way) const {
        const Vector2 met = on(way);
        if (std::abs(met.x) > wide / 2 || std::abs(met.y - middle) > high / 2) return nullptr;
        for (std::size_t i = 0; i < m_rows.size(); ++i)
            if (std::abs(met.y - middle - upOf(i)) <= rowHeight / 2) return buses[i].game;
        return nullptr;
    }

private:
    static constexpr struct {
        const char *time, *where, *game;
    } buses[] = {{"21:40", "Regatta", "regatta"},   {"21:55", "Hill Village", "hill_village"},
                 {"22:10", "Market", "market"},     {"22:30", "Lighthouse", "lighthouse"},
                 {"23:05", "Windmill", "windmill"}, {"23:50", "Festival", "festival"}};
    static constexpr float rowHeight = 34, all = rowHeight * std::size(buses);
    static constexpr float unit = 0.01f, wide = 220, tall = 190;
    static constexpr float middle = -16, high = 138; // of the window

    // Where on the sign it ends, from its middle.
    Vector2 on(const stage::Ray& way) const {
        // Turns the ray back by the board's own turn, about its place, so that the board lies in
        // the plane z = 0. The ray is followed to that plane and the point divided by unit: 0.5 to
        // the right of the middle becomes 50. A ray parallel to the board gives infinity or NaN,
        // which the comparisons in isMet() and chosen() turn away.
        const Quaternion back = Quaternion::euler(0, -m_turn, 0);
        const Vector3 from = back * (way.origin - m_place), ahead = back * way.direction;
        return (from - ahead * (from.z / ahead.z)).xy() / unit;
    }
    float upOf(std::size_t row) const {
        // Rises 12 units a second and comes round after 204, six rows of 34, which takes 17
        // seconds. Adding all keeps the value positive for the later rows. At second 0 row 0 is at
        // -102 and row 1 at 68. The jump from 102 to -102 stays unseen, for the window ends 69
        // from its middle and half a row is 17.
        return std::fmod(m_seconds * 12 + all - float(row) * rowHeight, all) - all / 2;
    }

    World& m_world;
    Vector3 m_place;
    float m_turn, m_seconds = 0;
    std::vector<Thing*> m_rows;
};

} // namespace

void lane(World& world) {
    constexpr float everyUnitOfTheWorld = 2;
    world.shape(kShapeBox, "meadow", rgb(0x84915a)).at({0, -0.5f, 0}).size({300, 1, 300});
    const auto& gravel = world.texture(bricks(rgb(0xc2b5a6), rgb(0xa09486), 8, 4, 4));
    // The upper side is at 0.03, a little over that of the meadow at 0, so that the two don't
    // flicker into each other.
    auto& way = world.shape(kShapeBox, "lane", Color::white).at({1.6f, -0.47f, 20}).turned({0, 4, 0});
    way.size({2.8f, 1, 70}).look("_MainTex", gravel).look("_UVSpaceType", everyUnitOfTheWorld);
    // Turned by 90 to point down, and by 4 like the lane. The box reaches 0.2 above the ground, so
    // what stands within it and must stay unpainted needs withoutDecals(), as the coat and the
    // suitcase have.
    world.decal("bus stop", world.texture(stopLines()))
        .at({0.46f, 0, 3.6f})
        .size({2.2f, 3.4f, 0.4f})
        .turned({90, 4, 0});

    // The wall with the timetable, and a bench before it.
    const auto& masonry = world.texture(bricks(rgb(0xa4614c), rgb(0xc2b2a2), 16, 8, 8));
    auto& wall = world.group("wall").at({4.1f, 0, 4.6f}).turned({0, 24, 0});
    world.shape(kShapeBox, "bricks", Color::white)
        .on(wall)
        .at({0, 1.2f, 0})
        .size({4.2f, 2.4f, 0.3f})
        .look("_MainTex", masonry)
        .look("_UVSpaceType", 1.f)
        .withoutDecals();
    world.shape(kShapeBox, "coping", rgb(0xb9aa9a)).on(wall).at({0, 2.45f, 0}).size({4.4f, 0.12f, 0.45f});
    for (const float y : {0.45f, 0.78f})
        world.shape(kShapeBox, "plank", wood)
            .on(wall)
            .at({0.9f, y, y < 0.5f ? -0.75f : -0.5f})
            .size({1.8f, 0.07f, 0.4f});
    for (const float x : {0.15f, 1.65f})
        world.shape(kShapeBox, "leg", iron).on(wall).at({x, 0.22f, -0.75f}).size({0.08f, 0.44f, 0.36f});
    // Just before the bricks: seen from the wall's group this is about {-0.75, 1.45, -0.17}, and
    // the bricks end at z -0.15. The turn equals that of the wall, so move and turn both together.
    constexpr Vector3 board{3.35f, 1.45f, 4.75f};
    constexpr float boardTurn = 24;
    const auto timetable = std::make_shared<Timetable>(world, board, boardTurn);
    lamp(world, {2.05f, 0, 4.5f});

    // Somebody waits, with a suitcase.
    auto& traveller = world.group("traveller").at({0.55f, 0, 2.3f}).turned({0, 30, 0});
    world.shape(kShapeCone, "coat", rgb(0x3f6f8a))
        .on(traveller)
        .at({0, 0.62f, 0})
        .size({0.62f, 1.24f, 0.62f})
        .withoutDecals();
    world.shape(kShapeSphere, "head", rgb(0xf0c8a4)).on(traveller).at({0, 1.3f, 0}).size({0.34f, 0.36f, 0.34f});
    world.shape(kShapeCylinder, "hat", rgb(0xb5523f)).on(traveller).at({0, 1.46f, 0}).size({0.36f, 0.12f, 0.36f});
    world.shape(kShapeBox, "suitcase", rgb(0x9a6a3c))
        .on(traveller)
        .at({-0.55f, 0.2f, 0})
        .size({0.5f, 0.4f, 0.18f})
        .withoutDecals();

    // A fence along the meadow.
    for (int i = 0; i < 34; ++i)
        world.shape(kShapeBox, "picket", cream * 0.8f)
            .at({-1.75f + float(i) * 0.024f, 0.45f, -2 + float(i) * 0.35f})
            .turned({0, 4, 0})
            .size({0.04f, 0.9f, 0.12f});
    for (const float y : {0.3f, 0.7f})
        world.shape(kShapeBox, "rail", cream * 0.7f).at({-1.3f, y, 3.8f}).turned({0, 4, 0}).size({0.04f, 0.08f, 12});

    const auto &grass = world.mesh(highGrass()), &leaves = world.mesh(bush());
    // A fixed seed gives the same meadow at each start. Grass and bushes draw from one sequence,
    // so a further call of any() changes what comes after it.
    std::minstd_rand random(3);
    const auto any = [&](float from, float to) { return std::uniform_real_distribution(from, to)(random); };
    for (int i = 0; i < 130; ++i) {
        // Thirteen rows of ten: i 37 is row 3, column 7, at z -0.35 and x -9.25. The nearest
        // column, at x -2.6, stays beyond the fence even with 0.3 added.
        const float z = -3.5f + float(i / 10) * 1.05f, x = -2.6f - float(i % 10) * 0.95f;
        const float size = any(0.85f, 1.35f);
        world.instance(grass, "grass", lerp(rgb(0xb9c66a), rgb(0xe0c884), any(0, 1)))
            .sways()
            .at({x + any(-0.3f, 0.3f), 0, z + any(-0.3f, 0.3f)})
            .turned({0, any(0, 360), 0})
            .size({size, size, size});
    }
    // Vector3 only serves as three numbers here: the second is z and the third the size.
    for (const auto& [x, z, size] : {Vector3{6.6f, 3.2f, 1.9f},
                                     {7.4f, 5.4f, 2.6f},
                                     {1.9f, 7.4f, 1.7f},
                                     {3, 9.2f, 2.3f},
                                     {-4.4f, 10.6f, 2.6f},
                                     {-7.4f, 11.6f, 3.3f},
                                     {5.2f, 12.4f, 3}})
        world.instance(leaves, "bush", lerp(rgb(0x86ad60), rgb(0xa9b65a), any(0, 1)))
            .sways()
            .at({x, 0, z})
            .turned({0, any(0, 360), 0})
            .size({size, size * 0.9f, size});

    // A house far off, where somebody is at home.
    auto& house = world.group("house").at({-6, 0, 34}).turned({0, 20, 0});
    world.shape(kShapeBox, "walls", rgb(0x8a7a7c)).on(house).at({0, 1.8f, 0}).size({7, 3.6f, 5});
    for (const float side : {0.f, 180.f})
        world.shape(kShapeWedge, "roof", rgb(0x5a4450))
            .on(house)
            .at({0, 4.6f, side ? 1.4f : -1.4f})
            .size({7.6f, 2, 2.8f})
            .turned({0, side, 0});
    for (const float x : {-2.f, 0.2f, 2.2f})
        world.shape(kShapeBox, "window", rgb(0x403020))
            .on(house)
            .at({x, 1.9f, -2.5f})
            .size({0.8f, 1.1f, 0.1f})
            .glows(amber, x < 1 ? 1.6f : 0.1f);

    world.air.sky = sky;
    world.air.above = rgb(0x8088b4);
    world.air.around = rgb(0xa08898);
    world.air.below = rgb(0x5c5654);
    world.air.fog = dusk;
    world.air.fogStart = 12;
    world.air.fogEnd = 90;
    world.air.mist = 0.1f;
    world.air.mistHeight = 0.5f;
    constexpr int autumn = 3;
    world.air.style = autumn;
    world.air.wind = {0.8f, 0, 0.35f};
    world.sun(rgb(0xff9a76), 0.6f).turned({14, 50, 0});
    // Whoever touches nothing is taken along by the last bus. Others step up to the timetable, to choose theirs, and
    // back again.
    const Vector3 from{-0.4f, 1.75f, -3.6f}, ahead{0.9f, 1.35f, 4};
    auto& camera = world.camera().at(from).facing(ahead);
    const Hand hand(world, camera);
    // The pointing handler and the step function each hold a copy of this. They share the flag, so
    // takeBus() is called once at most, whoever comes first.
    const auto leave = [&world, hasLeft = std::make_shared<bool>(false)](const char* game) {
        if (!std::exchange(*hasLeft, true)) takeBus(world, game);
    };
    struct Steps {
        bool ahead = true;
        float near = 0; // the timetable, up to 1
    };
    const auto steps = std::make_shared<Steps>();
    hand.points([=](const stage::Ray& way) {
        if (const char* const game = timetable->chosen(way)) return leave(game);
        // On the way, pointing anywhere but at a row leads on to the board. Once there, a point on
        // the board beside the rows keeps him, and one elsewhere sends him back.
        steps->ahead = steps->near < 1 || timetable->isMet(way);
    });
    world.eachStep = [=, &world, &camera, before = 0.f](float seconds) mutable {
        // One whole round of the rows: 204 units at 12 a second. It must change together with the
        // speed in upOf() or the number of buses.
        constexpr float busLeaves = 17; // all of the timetable has been seen
        timetable->scroll(seconds);
        // Taken before the return below, so that the first step after the beginning counts only
        // its own length and not the whole time waited, which would throw the camera to the board
        // at once.
        const float passed = seconds - std::exchange(before, seconds);
        if (!hand.hasBegun()) {
            if (seconds >= busLeaves && !hand.isThere()) leave("windmill");
            return;
        }
        if (const Vector2 keys = hand.arrows(); keys != Vector2()) steps->ahead = keys.y >= 0;
        const float near = steps->near = stage::clamp(steps->near + (steps->ahead ? passed : -passed), 0, 1);
        const auto screen = world.engine().get(nullptr, "screenSize").as<sVector2>();
        // A narrow screen needs more distance to show the whole width of the board: 1920 by 1080
        // stays at 2.6, while 1080 by 1920 gives 4.4. The inner max avoids a division by zero.
        // share eases the move at both ends, so near 0.25 gives 0.156.
        const float away = std::max(2.6f, 2.5f * screen.y / std::max(screen.x, 1.f)),
                    share = near * near * (3 - 2 * near);
        const Vector3 front = board - Quaternion::euler(0, boardTurn, 0) * Vector3::forward * away;
        camera.at(lerp(from, front, share)).facing(lerp(ahead, board, share));
    };
}

} // namespace standin
