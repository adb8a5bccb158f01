// A small regatta in a bay. The player rigs a boat on a page with every control there is, and sails it with the
// joystick, or holds the phone like a helm.
#include "native/engine/builders/hand.h"
#include "native/engine/builders/page_controls.h"
#include "native/engine/builders/plants.h"
#include "native/engine/builders/sky.h"
#include "native/engine/worlds/worlds.h"
#include <utility>

namespace standin {
namespace {

using enum ePrimitiveShape;

constexpr Color navy = rgb(0x1d3a57), cream = rgb(0xfff6e4), red = rgb(0xe2574c), gold = rgb(0xf2b84b),
                green = rgb(0x3fa58a), blue = rgb(0x4c8fd0), wood = rgb(0x9a6a42), iron = rgb(0x4a4f57);

struct Boat {
    Thing &body, &sail, &pennant, &lantern, &top;

    void rig(float height) const {
        constexpr float boom = 0.9f;
        sail.at({0.78f, boom + height / 2, 0}).size({0, height, 0.9f + height * 0.2f});
    }
};

Boat boat(World& world, const Resource& hull, Color paint, Color cloth) {
    auto& body = world.group("boat");
    world.instance(hull, "hull", paint).on(body).at({0, 0.25f, 0}).size({3.4f, 1.8f, 1.3f});
    world.shape(kShapeCylinder, "mast", iron).on(body).at({0, 2.3f, 0}).size({0.08f, 4.2f, 0.08f});
    Boat boat{body, world.shape(kShapeWedge, "sail", cloth).on(body).turned({0, -90, 0}),
              world.shape(kShapeBox, "pennant", gold).on(body).at({0.35f, 4.25f, 0}).size({0.7f, 0.28f, 0}),
              world.shape(kShapeSphere, "lantern", rgb(0xffe2a0)).on(body).at({-1.2f, 0.9f, 0}),
              world.group("top").on(body).at({0, 4.6f, 0})};
    boat.lantern.glows(rgb(0xffd070), 1.5f).size({});
    boat.rig(2.6f);
    return boat;
}

void repaint(World& world, Thing& thing, Color color) {
    thing.look("_MainColor", color);
    world.changed(thing);
}

// What the player has chosen, and where that has brought his boat.
struct Voyage {
    Vector2 helm;
    float tilt = 0; // to the right, up to 1
    float wind = 0.5f, heading = 25;
    bool underWay = false;
    Vector3 place{0.6f, 0, 0.5f};

    void sail(float seconds, Vector2 keys, const Way& bay) {
        const Vector2 steered = helm + keys;
        heading += (steered.x + tilt) * 60 * seconds;
        const float angle = heading * stage::degree, speed = std::max(steered.y, underWay ? 0.6f : 0) * (1 + 2 * wind);
        place = bay.go(place, place + Vector3{-std::cos(angle), 0, std::sin(angle)} * (speed * seconds));
    }
};

// Where the boat is rigged. What is new stands on the board.
void yard(const Pages& pages, const Thing& screen, const Boat& own, const Thing& ownName, const Thing& news,
          const std::shared_ptr<Voyage>& voyage) {
    World& world = pages.world;
    auto& yard = from({1, 0}, pages.panel("yard", {-152, 344}, {264, 580}, faint(navy, 0.85f), 20)).on(screen);
    const auto caption = [&](const char* text, float y) { pages.text(text, {0, y}, {216, 24}, 15, cream).on(yard); };
    pages.text("Your boat", {0, 254}, {216, 40}, 24, cream).on(yard);
    inputField(pages, {0, 206}, {216, 42}, "Heron", "Name her", 10, [=, &ownName](const std::string& name) {
        pages.write(ownName, name);
    }).on(yard);

    caption("Sail", 162);
    const std::vector<ColorOption> cloths{
        {"Poppy", red}, {"Honey", gold}, {"Reed", green}, {"Sky", blue}, {"Linen", cream}};
    dropdown(pages, {0, 128}, {216, 42}, cloths, [=, &world](int chosen) {
        repaint(world, own.sail, cloths.at(std::size_t(chosen)).color);
    }).on(yard);
    slider(pages, {0, 80}, {200, 14}, gold, 0.6f, [=](float value) { own.rig(1.4f + 2 * value); }).on(yard);

    caption("Wind", 44);
    auto& winds = toggleGroup(pages).on(yard);
    float x = -74;
    for (const auto& [name, strength] : {std::pair{"Calm", 0.f}, {"Breeze", 0.5f}, {"Gale", 1.f}}) {
        toggle(pages, name, {x, 12}, {68, 34}, blue, strength == voyage->wind, &winds, [=, &news](bool on) {
            if (!on) return;
            voyage->wind = strength;
            pages.write(news, std::string("Wind: ") + name);
        }).on(yard);
        x += 74;
    }

    caption("Flag", -24);
    auto& flags = world.vorkoWidget("flags", {0, -88}, {216, 100}).on(yard);
    flags
        .with(kType_sVorkoUIGridLayoutGroupComponent, {{"__cellSize", sVector2{48, 44}}, {"__spacing", sVector2{8, 8}}})
        .with(kType_sVorkoUILayoutGroupComponent, {{"__childAlignment", eLayoutGroupChildAlignment::kUpperLeft}});
    for (const Color color : {gold, red, green, blue, cream, wood, navy, iron})
        button(pages, "", {}, {48, 44}, color, [=, &world] { repaint(world, own.pennant, color); }).on(flags);

    toggle(pages, "Lantern", {0, -176}, {216, 38}, gold, false, nullptr, [=](bool on) {
        const float size = on ? 0.4f : 0;
        own.lantern.size({size, size, size});
    }).on(yard);
    auto& sets = pages.text("Set sail", {}, {216, 54}, 20, Color::white, eUITextAlignment::kMiddleCenter);
    const auto setSail = [=, &news, &sets] {
        voyage->underWay = !voyage->underWay;
        pages.write(news, voyage->underWay ? "They are off!" : "At anchor");
        pages.write(sets, voyage->underWay ? "Drop anchor" : "Set sail");
    };
    const auto soundHorn = [=, &news] { pages.write(news, "Toot toot!"); };
    sets.on(button(pages, "", {0, -236}, {216, 54}, red, setSail, soundHorn).on(yard));
}

// Below what the phone says of other players.
void times(const Pages& pages, const Thing& screen) {
    auto& panel = from({0, 1}, pages.panel("times", {140, -322}, {240, 300}, faint(navy, 0.85f), 20)).on(screen);
    pages.text("Best times", {0, 120}, {200, 40}, 22, cream).on(panel);
    constexpr struct {
        const char *place, *who, *time;
    } rows[] = {{"🥇", "Otto 🇩🇪", "2:41"}, {"🥈", "Anna 🇸🇪", "2:44"}, {"🥉", "Pim 🇳🇱", "2:58"},
                {"4", "Noor 🇳🇱", "3:02"},  {"5", "Ida 🇩🇰", "3:10"},   {"6", "Luca 🇮🇹", "3:15"},
                {"7", "Maud 🇫🇷", "3:31"},  {"8", "Sven 🇸🇪", "4:05"}};
    constexpr float height = 36, gap = 6;
    auto& list = scrollView(pages, panel, {0, -20}, {216, 226}, std::size(rows) * (height + gap) + gap);
    standin::rows(list, kType_sVorkoUIVerticalLayoutGroupComponent, {gap, gap, gap, gap}, gap);
    for (const auto& [place, who, time] : rows) {
        const float shine = place == rows[0].place ? 0.35f : 0.12f;
        auto& row = pages.panel("row", {}, {0, height}, faint(cream, shine), 10).on(list);
        pages.text(place, {-74, 0}, {24, height}, 16, cream, eUITextAlignment::kMiddleCenter).on(row);
        pages.text(who, {-4, 0}, {100, height}, 16, cream).on(row);
        pages.text(time, {60, 0}, {50, height}, 16, gold, eUITextAlignment::kMiddleRight).on(row);
    }
}

Thing& board(const Pages& pages) {
    World& world = pages.world;
    constexpr Vector3 middle{4.4f, 4.1f, 11};
    world.shape(kShapeBox, "pier", wood).at({middle.x, 0.45f, 11}).size({7.4f, 0.2f, 1.6f});
    for (const float x : {-3.3f, -1.1f, 1.1f, 3.3f})
        for (const float z : {10.1f, 11.9f})
            world.shape(kShapeCylinder, "pile", wood * 0.8f).at({middle.x + x, 0.1f, z}).size({0.26f, 1.9f, 0.26f});
    for (const float x : {-2.3f, 2.3f})
        world.shape(kShapeCylinder, "post", cream).at({middle.x + x, 2.3f, 11.1f}).size({0.16f, 3.6f, 0.16f});
    auto& sign = pages.canvas("sign", eCanvasRenderMode::kWorldSpace, {middle.x, middle.y}, {560, 240});
    sign.set("__anchoredPosition3D", record(middle)).set("__localScale", sVector3{0.01f, 0.01f, 0.01f});
    auto& face = pages.panel("board", {}, {560, 240}, cream, 24).on(sign);
    pages.panel("rim", {}, {540, 220}, navy, 18).on(face);
    pages.text("REGATTA", {0, 42}, {520, 110}, 92, cream, eUITextAlignment::kMiddleCenter).on(face);
    return pages.text("Rig your boat", {0, -52}, {520, 60}, 56, gold, eUITextAlignment::kMiddleCenter).on(face);
}

// ---- The bay

// Sand that rises out of the sea, and dunes behind it.
Vector3 onShore(float x, float z) {
    const float inland = z - 31 - 7 * noise(x * 0.05f, 3) + 0.012f * (x - 4) * (x - 4) * (z < 60 ? -1 : 0);
    const float dunes = stage::clamp(inland / 12, 0, 1) * 5 * noise(x * 0.09f + 2, z * 0.12f);
    return {x, std::min(inland * (inland > 0 ? 0.14f : 0.5f), 1.6f) + dunes, z};
}

void shore(World& world) {
    constexpr float wide = 180, deep = 55, near = 8, cell = 2.5f;
    const auto& look = world.texture(drawn(256, [](float right, float up) {
        const float x = right * wide / 2, z = near + (up + 1) / 2 * deep, high = onShore(x, z).y;
        const float green = stage::clamp((high - 1 - 0.8f * noise(x, z)) * 2, 0, 1);
        return lerp(rgb(0xecd8a8), rgb(0x8fae62), green) * (0.94f + 0.1f * noise(x * 0.6f, z * 0.9f));
    }));
    const auto high = [](float x, float z) { return onShore(x, z).y; };
    world
        .instance(world.mesh({{relief({-wide / 2, near}, cell, int(wide / cell), int(deep / cell), high)}, {}}),
                  "shore")
        .look("_MainTex", look);

    auto& lighthouse = world.group("lighthouse").at(onShore(-15, 46));
    const auto& tower = world.mesh({{turnedShape({{0.9f, 9}, {1.5f, 0}}, 24)}, {}});
    world.instance(tower, "tower")
        .on(lighthouse)
        .look("_MainTex", world.texture(painted(1, {red, cream, red, cream, red})));
    world.shape(kShapeCylinder, "gallery", iron).on(lighthouse).at({0, 9.1f, 0}).size({2.6f, 0.25f, 2.6f});
    world.shape(kShapeCylinder, "light", gold).on(lighthouse).at({0, 9.8f, 0}).size({1.2f, 1.3f, 1.2f});
    world.shape(kShapeCone, "roof", red).on(lighthouse).at({0, 11, 0}).size({2, 1.1f, 2});
    for (const auto& [x, z, color] :
         {std::tuple{-8.f, 47.f, cream}, {14.f, 46.f, gold}, {20.f, 48.f, cream}, {27.f, 47.f, blue}}) {
        auto& house = world.group("house").at(onShore(x, z));
        world.shape(kShapeBox, "walls", color).on(house).at({0, 1.2f, 0}).size({4.4f, 3, 3});
        for (const float side : {0.f, 180.f})
            world.shape(kShapeWedge, "roof", rgb(0xb5523f))
                .on(house)
                .at({0, 3.5f, side ? 0.85f : -0.85f})
                .size({4.8f, 1.6f, 1.7f})
                .turned({0, side, 0});
        for (const float at : {-1.2f, 1.2f})
            world.shape(kShapeBox, "window", navy).on(house).at({at, 1.5f, -1.5f}).size({0.8f, 0.9f, 0.1f});
    }
    const auto& bushes = world.mesh(bush());
    for (const auto& [x, z, size] :
         {Vector3{-22, 47, 5}, {-3, 49, 6}, {1.5f, 50, 5}, {8, 49, 6.5f}, {33, 48, 6}, {-29, 48, 6}})
        leafyTree(world, bushes, onShore(x, z), size, rgb(0x7fa050));
}

// Where the course turns. Answers what the waves move.
std::vector<Thing*> buoys(World& world) {
    std::vector<Thing*> all;
    const auto& body = world.mesh(
        {{turnedShape({{0, 1.25f}, {0.09f, 1.2f}, {0.2f, 0.5f}, {0.5f, 0.3f}, {0.5f, 0}, {0.3f, -0.3f}}, 20)}, {}});
    for (const auto& [x, z, color] :
         {std::tuple{-2.4f, -1.5f, red}, {3.4f, -2.2f, gold}, {-2.f, 14.f, gold}, {9.f, 7.f, red}}) {
        all.push_back(&world.group("buoy").at({x, 0, z}));
        world.instance(body, "buoy", color).on(*all.back());
        world.shape(kShapeSphere, "knob", cream).on(*all.back()).at({0, 1.3f, 0}).size(Vector3::one * 0.26f);
    }
    return all;
}

} // namespace

void regatta(World& world) {
    world.lake("sea", {500, 10, 400}, {.shallow = rgb(0x63c7c4), .deep = rgb(0x1f7396)}).at({0, -5, 0});
    shore(world);
    const std::vector<Thing*> floating = buoys(world);
    const auto& hull = world.mesh(
        {{turnedShape({{0, 0.2f}, {0.46f, 0.2f}, {0.5f, 0.26f}, {0.42f, 0}, {0.22f, -0.2f}, {0, -0.25f}}, 28)}, {}});
    const Boat own = boat(world, hull, cream, red), otto = boat(world, hull, blue, cream),
               anna = boat(world, hull, green, gold);

    const Pages pages{world};
    auto& screen = pages.screen();
    const auto plate = [&](const Boat& boat, const char* name, Color color) -> Thing& {
        auto& plate = pages.panel("plate", {}, {110, 30}, faint(color, 0.9f), 15).over(boat.top, {0, 16});
        return pages.text(name, {}, {104, 30}, 17, Color::white, eUITextAlignment::kMiddleCenter).on(plate);
    };
    plate(otto, "Otto", blue);
    plate(anna, "Anna", green);
    auto& ownName = plate(own, "Heron", red);
    auto& news = board(pages);
    const auto voyage = std::make_shared<Voyage>();
    // Between the others, two buoys and the pier, a boat's length away. The yard hides what is farther to the right.
    const Way bay(world, {.posts = {{-4.8f, 8, 3.2f}, {5.4f, 2, 3}, {-2.4f, -1.5f, 1.6f}, {3.4f, -2.2f, 1.6f}},
                          .inside = stage::Bounds::between({-3, -1, -2}, {6, 1, 8.2f})});

    world.onHold = [=](const sGyroscope& phone) { voyage->tilt = phone.gravity.x; };

    yard(pages, screen, own, ownName, news, voyage);
    times(pages, screen);
    from({0, 0}, joystick(pages, {140, 140}, 92, Color::white, [=](Vector2 held) { voyage->helm = held; })).on(screen);

    fineDay(world);
    world.air.wind = {0.4f, 0, 0.2f};
    world.sun(rgb(0xfff1d6), 1.2f).turned({38, 40, 0});
    const Hand hand(world, world.camera().at({1.2f, 4.6f, -11}).facing({1.2f, 2, 4}));

    world.eachStep = [=, before = 0.f](float seconds) mutable {
        const auto swim = [&](const Boat& boat, Vector3 place, float heading, float phase) {
            const float waves = 0.4f + voyage->wind;
            boat.body.at(place + Vector3{0, 0.1f * waves * std::sin(seconds * 1.3f + phase), 0})
                .turned({0, heading, 4 * waves * std::sin(seconds + phase)});
        };
        voyage->sail(seconds - std::exchange(before, seconds), hand.arrows(), bay);
        swim(own, voyage->place, voyage->heading, 0);
        swim(otto, {-4.8f + std::sin(seconds / 5), 0, 8}, 10, 1);
        swim(anna, {5.4f + std::sin(seconds / 6) / 2, 0, 2}, -15, 2);
        for (std::size_t i = 0; i < floating.size(); ++i) {
            const float phase = seconds * 1.6f + float(i) * 1.9f;
            floating[i]->turned({8 * std::sin(phase), 0, 8 * std::cos(phase * 0.8f)});
        }
    };
}

} // namespace standin
