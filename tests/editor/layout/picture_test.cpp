// A game's UI while it is edited: four moments side by side, into the folder that SCREENS names.
#include "layout_test.h"
#include "native/engine/builders/controls.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/pipeline.h"
#include <fstream>

namespace {

using stage::Color;
using stage::Key;
using stage::Vector2;
using standin::rgb;

// A wooden board with a rim of 24 pixels that is never stretched.
standin::Texture board() {
    // The rim has to equal the borders of 24 that the constructor gives to the sign, or the slices
    // would cut through it.
    constexpr int side = 96, rim = 24;
    stage::Texture pixels(side, side);
    std::vector<Color> colors;
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            const int edge = std::min({x, y, side - 1 - x, side - 1 - y});
            // Both coordinates are folded into one corner, so that one test draws four nails, 12
            // pixels in from the sides: x = 83 counts as 95 - 83 = 12. The nails lie on the rim
            // and so have to be asked for before it.
            const bool nail =
                std::hypot(float(std::min(x, side - 1 - x)) - 12, float(std::min(y, side - 1 - y)) - 12) < 5;
            colors.push_back(nail         ? rgb(0xf2d27a)
                             : edge < 3   ? rgb(0x4a2c17)
                             : edge < rim ? rgb(0x8d5a33)
                                          : rgb(0xe9cfa0));
        }
    pixels.setPixels(colors);
    return {standin::eTextureFormat::kPNG, side, side, {stage::toPng(pixels)}};
}

// A shop, on a light or on a dark ground.
class EditedShop : public LayoutTest, public testing::WithParamInterface<const char*> {
protected:
    EditedShop() {
        platform.screen.resize({width, height});
        const bool light = std::string_view(GetParam()) == "light";
        world.texture(board());
        world.camera().at({0, 3, -9});
        world.sun(Color::white, 1).turned({50, 30, 0});
        world.shape(standin::ePrimitiveShape::kShapeBox, "meadow", rgb(0x7fb069)).at({0, -0.5f, 20}).size({90, 1, 60});
        auto& ground = standin::picture(world, page, {200, 100, 1600, 800}, light ? rgb(0xf4efe6) : rgb(0x1c2430));
        const Color ink = light ? rgb(0x3a3128) : rgb(0xe8edf4), plate = light ? rgb(0xffffff) : rgb(0x2e3a4a);
        standin::label(world, ground, {60, 690, 700, 80}, "The toy shop", 56, ink);
        const char* const names[] = {"Kite", "Boat", "Train"};
        const unsigned colors[] = {0xe5604d, 0x3d8fd1, 0x4fa35b};
        for (int i = 0; i < 3; ++i) {
            // Cards of 280 begin at 60, 380 and 700, with gaps of 40; the last ends at 980, before
            // the sign at 1060.
            const float x = 60 + 320 * float(i);
            cards[i] = &standin::picture(world, ground, {x, 300, 280, 340}, plate);
            pictures[i] = &standin::picture(world, *cards[i], {30, 110, 220, 200}, rgb(colors[i]));
            standin::label(world, *cards[i], {30, 20, 220, 70}, names[i], 40, ink);
        }
        sign = &standin::picture(world, ground, {1060, 300, 460, 340}, Color::white, 1);
        sign->set("_imageType", standin::eImageType::kSliced);
        sign->set("_horizontalBorder", standin::sVector2{24, 24}).set("_verticalBorder", standin::sVector2{24, 24});
        buy = &standin::button(world, ground, {60, 80, 280, 120}, "Buy", rgb(0xe08a2e));
        // Its anchors are those of a button that grows with its shop.
        buy->set("api_getAnchorsX", standin::sVector2{0.04f, 0.4f})
            .set("api_getAnchorsY", standin::sVector2{0.1f, 0.25f});
        // With no offset and no added size the button fills the space between its anchors, in a
        // ground of 1600 x 800 from 64 to 640 and from 80 to 200, in place of the 280 x 120 above.
        buy->set("api_getOffset", standin::sVector2{}).set("_addedSize", standin::sVector2{});
        std::vector<standin::Thing*> widgets = {sign, buy};
        for (int i = 0; i < 3; ++i) widgets.insert(widgets.end(), {cards[i], pictures[i]});
        edit(page, widgets);
    }

    // A part counts from the lower left corner, so 0, 0 is that corner and 1, 1 the upper right.
    // The widget has to exist, which it does once edit() has shown the world.
    Vector2 placeOn(const standin::Thing& thing, Vector2 part = {0.5f, 0.5f}) const {
        return editor::onScreen(editor::rectOf(widget(thing)), part);
    }
    // The next one, by rows from the upper left.
    void keep() {
        frame(2);
        const auto moment = stage::captureScreen()->pixels();
        // Rows of pixels count from below, so the first two moments go into the upper half:
        // counted from 0, moment 1 goes to 1000, 500 and moment 2 to 0, 0. There is room for four;
        // a fifth would overwrite the third.
        const int left = moments % 2 * width, bottom = moments < 2 ? height : 0;
        ++moments;
        for (int y = 0; y < height; ++y)
            std::copy_n(moment.begin() + y * width, width, sheet.begin() + (bottom + y) * 2 * width + left);
    }

    static constexpr int width = 1000, height = 500;
    std::vector<Color> sheet = std::vector<Color>(4 * width * height);
    int moments = 0;
    standin::Thing *cards[3], *pictures[3], *sign, *buy;
};

TEST_P(EditedShop, Pictures) {
    const char* const folder = std::getenv("SCREENS");
    if (!folder) GTEST_SKIP();
    // 0.294 of a card's 340 units is 100: the name ends at 90 and the picture begins at 110, so
    // the click meets the card itself.
    const Vector2 free{0.5f, 0.294f}; // of a card, between its picture and its name
    click(placeOn(*cards[0], free));
    heldKey = int(Key::leftControl);
    click(placeOn(*cards[1], free));
    heldKey = 0;
    keep();

    click({500, 25}); // on nothing
    const Vector2 from = placeOn(*cards[2], free);
    click(from);
    drag(from, from + Vector2{20, -40});
    point(from + Vector2{20, -2});
    point(from + Vector2{20, 0});
    // Taken before the button is lifted, so that the card is still in the hand, with the pointer
    // back at the height where it started.
    keep();
    lift();

    click(placeOn(*sign));
    keep();

    click(placeOn(*buy));
    const stage::RectTransform& ground = *object(*buy)->parent()->component<stage::RectTransform>();
    // The upper right corner of the button's anchors, 640, 200 in the ground, and from there 6
    // pixels outwards both ways. Anchors are parts of the parent, hence its rectangle above.
    const Vector2 anchor = editor::onScreen(ground, {0.4f, 0.25f}) + Vector2{6, 6};
    drag(anchor, anchor + Vector2{2, 2});
    keep();

    stage::Texture all(2 * width, 2 * height);
    all.setPixels(sheet);
    std::ofstream(stage::format("{0}/layout_editor_{1}.png", folder, GetParam()), std::ios::binary)
        << stage::textOf(stage::toPng(all));
}

INSTANTIATE_TEST_SUITE_P(Grounds, EditedShop, testing::Values("light", "dark"));

} // namespace
