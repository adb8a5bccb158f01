// A kiosk by the sea: a sign in the world above it, and its menu card on the screen.
#include "native/engine/builders/sky.h"
#include "native/engine/builders/widgets.h"
#include "native/engine/worlds/worlds.h"

namespace standin {
namespace {

constexpr Color paper = rgb(0xfff8ec), ink = rgb(0x3d3a4b), sea = rgb(0x2f8f9d), coral = rgb(0xf2785c),
                sun = rgb(0xffc857);

void stall(World& world) {
    using enum ePrimitiveShape;
    world.shape(kShapeBox, "sand", rgb(0xe8d3a2)).at({0, -0.5f, 0}).size({60, 1, 60});
    world.shape(kShapeBox, "counter", rgb(0xf7ede2)).at({2.5f, 0.6f, 0}).size({3, 1.2f, 1.2f});
    world.shape(kShapeBox, "board", coral).at({2.5f, 1.25f, 0}).size({3.3f, 0.12f, 1.5f});
    for (const float x : {1.1f, 3.9f})
        world.shape(kShapeCylinder, "post", rgb(0xffffff)).at({x, 1.9f, 0.5f}).size({0.1f, 3.8f, 0.1f});
    for (int i = 0; i < 7; ++i)
        world.shape(kShapeBox, "awning", i % 2 ? rgb(0xffffff) : sea)
            .at({1 + 0.5f * float(i), 3.1f, -0.1f})
            .turned({-20, 0, 0})
            .size({0.5f, 0.08f, 1.8f});
    // Stands behind the posts, which hide a part of it.
    auto& board = sign(world, {700, 150}).at({2.5f, 3.85f, 0.7f});
    picture(world, board, {0, 0, 700, 150}, ink);
    label(world, board, {0, 0, 700, 150}, "OPEN TILL LATE", 72, sun)
        .set("api_getXAlignment", eHorzionReleation::kCenter)
        .set("_fontType", eFontType::kPoppins_Semibold);
}

void menuCard(World& world, const Thing& page) {
    using enum eUiFigureShape;
    auto& card = picture(world, page, {60, 60, 760, 880}, paper);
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
}

// What is for sale, as it really looks. The sundae stands where only its own camera finds it.
void window(World& world, const Thing& page) {
    using enum ePrimitiveShape;
    auto& frame = picture(world, page, {1680, 470, 280, 590}, ink);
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
}

} // namespace

void kiosk(World& world) {
    stall(world);
    const Thing& screen = page(world);
    menuCard(world, screen);
    orderPad(world, screen);
    window(world, screen);
    clearSky(world, rgb(0x6ba3de), rgb(0xe4eef2));
    world.air.above = rgb(0xa9c9e8);
    world.sun(rgb(0xfff1d6), 1.1f).turned({45, 35, 0});
    world.camera().at({0, 2.6f, -9}).facing({0.3f, 2.1f, 0});
}

} // namespace standin
