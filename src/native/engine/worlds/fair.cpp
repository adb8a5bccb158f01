// A village fair, with all that a game shows of itself before it: the player, a bag, tasks, a map, names over people,
// and a sign that stands in the world.
#include "native/engine/builders/pages.h"
#include "native/engine/builders/sky.h"
#include "native/engine/worlds/worlds.h"

namespace standin {
namespace {

using enum ePrimitiveShape;

constexpr Color night = rgb(0x22304a), cream = rgb(0xfaf0dc), red = rgb(0xd1493a), gold = rgb(0xe9b44c),
                green = rgb(0x6a994e), blue = rgb(0x3f6fa8);

struct FairPages : Pages {
    const Resource& drop = world.texture(stencil([](Vector2 p) {
        const float width = p.y < -0.2f ? 0.6f : 0.6f * (0.95f - p.y) / 1.15f;
        return std::max(std::abs(p.x) - width, p.y < -0.2f ? std::hypot(p.x, p.y + 0.2f) - 0.6f : -1);
    }));
};

void player(const Pages& pages, const Thing& screen) {
    auto& panel = pages.panel("player", {-386, 296}, {300, 96}, faint(night, 0.85f), 20).on(screen);
    pages.image(pages.world.vorkoWidget("way to the next level", {-102, 0}, {80, 80}).on(panel), gold,
                Pages::sprite(pages.round), eUIImageType::kFilled, 0.7f, eUIImageFillMethod::kRadial360);
    pages.image(pages.world.vorkoWidget("face", {-102, 0}, {66, 66}).on(panel), cream, Pages::sprite(pages.round));
    pages.text("Mira", {42, 18}, {180, 30}, 24, cream).on(panel);
    auto& health = pages.panel("health", {42, -16}, {180, 18}, faint(Color::black, 0.5f), 9).on(panel);
    pages.image(pages.world.vorkoWidget("left of it", {}, {172, 10}).on(health), red, pages.plain(),
                eUIImageType::kFilled, 0.65f);
}

void bag(const FairPages& pages, const Thing& screen) {
    auto& panel = pages.panel("bag", {0, -296}, {612, 92}, faint(night, 0.85f), 20).on(screen);
    panel
        .with(kType_sVorkoUIGridLayoutGroupComponent,
              {{"__cellSize", sVector2{64, 64}}, {"__spacing", sVector2{10, 10}}})
        .with(kType_sVorkoUILayoutGroupComponent, {{"__childAlignment", eLayoutGroupChildAlignment::kMiddleCenter}});
    constexpr Color goods[] = {red, gold, green, blue, cream};
    for (int i = 0; i < 8; ++i) {
        auto& slot = pages.panel("slot", {}, {}, faint(cream, i == 2 ? 0.5f : 0.15f), 10).on(panel);
        if (i < 5)
            pages.image(pages.world.vorkoWidget("goods", {}, {40, 40}).on(slot), goods[i],
                        Pages::sprite(i % 2 ? pages.round : pages.drop));
    }
}

void tasks(const Pages& pages, const Thing& screen) {
    auto& panel = pages.panel("tasks", {500, 0}, {240, 190}, faint(night, 0.85f), 20).on(screen);
    rows(panel, kType_sVorkoUIVerticalLayoutGroupComponent, {16, 16, 16, 16}, 10);
    int done = 2;
    for (const char* const task : {"Find the baker", "Ring the bell", "Win a pie"}) {
        auto& row = pages.panel("task", {}, {0, 46}, faint(cream, 0.15f), 10).on(panel);
        pages.image(pages.world.vorkoWidget("done", {-80, 0}, {22, 22}).on(row), done > 0 ? green : faint(cream, 0.3f),
                    Pages::sprite(pages.round));
        pages.text(task, {20, 0}, {150, 30}, 16, cream).on(row);
        if (done-- > 0) row.with(kType_sVorkoUICanvasGroupComponent, {{"__alpha", 0.6f}});
    }
}

void map(const FairPages& pages, const Thing& screen) {
    const auto& paths = pages.world.texture(painted(4, {green, green, gold, green, green, gold, gold, gold, //
                                                        blue, gold, green, green, blue, gold, green, green}));
    auto& frame = pages.image(pages.world.vorkoWidget("map", {540, 264}, {160, 160}).on(screen), night,
                              Pages::sprite(pages.round));
    auto& window = pages.image(pages.world.vorkoWidget("window", {}, {144, 144}).on(frame), Color::white,
                               Pages::sprite(pages.round));
    window.with(
        kType_sVorkoUISoftMaskComponent,
        {{"__channelWeights", sColor{0, 0, 0, 1}}, {"__texture", -1}, {"__sprite", sVorkoUISprite{1, -1, {}, {}}}});
    pages.world.vorkoWidget("paths", {}, {150, 150})
        .on(window)
        .with(kType_sVorkoUIRawImageComponent, {{"__renderTexture", -1},
                                                {"__texture", [&paths](const Arguments&) { return paths.id; }},
                                                {"__uvRect", sVector4{0, 0, 1, 1}},
                                                {"__color", record(Color::white)}});
    pages.image(pages.world.vorkoWidget("here", {4, 8}, {16, 20}).on(window), red, Pages::sprite(pages.drop));
}

void sign(const Pages& pages, Vector3 place) {
    auto& board = pages.canvas("sign", eCanvasRenderMode::kWorldSpace, {place.x, place.y}, {300, 120});
    board.set("__anchoredPosition3D", record(place)).set("__localScale", sVector3{0.01f, 0.01f, 0.01f});
    board.set("__localEulerAngles", sVector3{0, -12, 0});
    auto& face = pages.panel("board", {}, {300, 120}, cream, 24).on(board);
    pages.panel("rim", {}, {284, 104}, red, 20).on(face);
    pages.text("FAIR", {}, {280, 100}, 64, cream, eUITextAlignment::kMiddleCenter).on(face);
}

} // namespace

void fair(World& world) {
    world.shape(kShapeBox, "green", rgb(0x94a95a)).at({0, -0.5f, 0}).size({200, 1, 200});
    for (const auto& [x, z, color] : {std::tuple{-5.f, 6.f, red}, {0.f, 8.f, blue}, {5.f, 6.f, gold}}) {
        auto& stall = world.group("stall").at({x, 0, z});
        world.shape(kShapeBox, "counter", rgb(0x8a5a3c)).on(stall).at({0, 0.5f, 0}).size({3, 1, 1.2f});
        world.shape(kShapeCone, "roof", color).on(stall).at({0, 3, 0}).size({4, 1.4f, 3});
        for (const float side : {-1.4f, 1.4f})
            world.shape(kShapeCylinder, "post", cream).on(stall).at({side, 1.3f, 0}).size({0.12f, 2.6f, 0.12f});
    }

    struct Person {
        Thing &body, &top;
    };
    const auto person = [&](Color color) -> Person {
        auto& person = world.group("person");
        world.shape(kShapeCylinder, "coat", color).on(person).at({0, 0.6f, 0}).size({0.7f, 1.2f, 0.7f});
        world.shape(kShapeSphere, "head", rgb(0xe8b890)).on(person).at({0, 1.5f, 0}).size({0.6f, 0.6f, 0.6f});
        return {person, world.group("top").on(person).at({0, 2, 0})};
    };
    const Person anna = person(blue), otto = person(red);

    const FairPages pages{{world}};
    auto& screen = pages.canvas("pages", eCanvasRenderMode::kScreenSpaceOverlay);
    player(pages, screen);
    bag(pages, screen);
    tasks(pages, screen);
    map(pages, screen);
    pages
        .speech(
            "<b>Welcome to the <wave>fair</wave>!</b>\n<size=60%>Today: pies, games and <#ffd060>music</color></size>",
            {20, 282}, {560, 110}, 46, cream, night)
        .on(screen);
    for (const auto& [who, name, color] : {std::tuple{&anna, "Anna", blue}, {&otto, "Otto", red}}) {
        auto& plate = pages.panel("plate", {}, {96, 30}, faint(color, 0.9f), 15).over(who->top, {0, 20});
        pages.text(name, {}, {90, 30}, 18, cream, eUITextAlignment::kMiddleCenter).on(plate);
    }
    world.shape(kShapeCylinder, "post", rgb(0x8a5a3c)).at({-2.4f, 1, 3.1f}).size({0.15f, 2, 0.15f});
    sign(pages, {-2.4f, 2.4f, 3});

    clearSky(world, rgb(0x6ba3de), rgb(0xe4eef2));
    world.sun(rgb(0xfff1d6), 1.1f).turned({42, 35, 0});
    world.camera().at({0, 3, -7}).facing({0, 1.8f, 3});

    world.eachStep = [&anna = anna.body, &otto = otto.body](float seconds) {
        anna.at({std::sin(seconds / 2) * 2, 0, 2}).turned({0, std::cos(seconds / 2) > 0 ? 90.f : -90.f, 0});
        otto.at({2.5f + std::sin(seconds / 3), 0, 3 + std::cos(seconds / 3)});
    };
}

} // namespace standin
