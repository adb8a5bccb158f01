// What reaches the screen.
#include "stage/ui/canvas_group.h"
#include "stage/ui/canvas_scaler.h"
#include "stage/ui/mask.h"
#include "stage/ui/mesh_effect.h"
#include "stage/ui/soft_mask.h"
#include "support/picture.h"
#include "support/print_maths.h"
#include "support/ui.h"

using namespace stage;

namespace {

constexpr Color red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1}, white{1, 1, 1, 1}, black{0, 0, 0, 1};

// Units are 10 pixels each, so that the middle of each can be looked at.
class UiPictureTest : public UiOn<PictureTest> {
protected:
    UiPictureTest() {
        camera->clear = CameraClear::color;
        camera->background = black;
        canvas->object()->add<CanvasScaler>()->scaleFactor = 10;
    }

    static Ref<Image> image(const Color& color, const Rect& place, const Ref<SceneObject>& parent) {
        const auto image = UiOn::image("image", place, parent);
        image->setColor(color);
        return image;
    }
    // In the middle of a unit of the screen, after a frame.
    Color at(int x, int y) {
        const Color color = captured->pixel(x * 10 + 5, y * 10 + 5);
        return {round(color.r * 10) / 10, round(color.g * 10) / 10, round(color.b * 10) / 10, 1};
    }
    void look() {
        step();
        captured = captureScreen();
    }

    Asset<Texture> captured;
};

TEST_F(UiPictureTest, drawsInTheOrderOfTheTreeAndCutsByMasks) {
    const auto& root = canvas->object();
    const auto below = image(red, {0, 0, 4, 4}, root);
    image(green, {2, 0, 4, 4}, root);
    const auto mask = image(blue, {6, 0, 4, 4}, root);
    mask->object()->add<Mask>();
    const auto masked = image(white, {2, 2, 9, 9}, mask->object());
    const auto inner = image(green, {0, 0, 1, 1}, masked->object());
    inner->object()->add<Mask>()->setShowGraphic(false);
    image(red, {0, 0, 9, 9}, inner->object());
    const auto rectangle = image(blue, {12, 0, 2, 2}, root);
    rectangle->object()->add<RectMask>();
    image(white, {1, 0, 9, 9}, rectangle->object());
    image(red, {0, 1, 3, 1}, rectangle->object())->setMaskable(false);
    look();
    const auto expect = [&](int x, int y, const Color& color) {
        SCOPED_TRACE(testing::Message() << x << ", " << y);
        EXPECT_EQ(at(x, y), color);
    };
    expect(1, 1, red);
    expect(3, 1, green);
    expect(7, 1, blue);
    expect(8, 2, red); // cut by the inner mask
    expect(9, 3, white);
    expect(10, 2, black); // beyond the mask
    expect(12, 0, blue);
    expect(13, 0, white);
    expect(14, 0, black);
    expect(14, 1, red); // not maskable

    below->object()->setSiblingIndex(1);
    look();
    expect(3, 1, red);
    below->object()->component<RectTransform>()->setAnchoredPosition({0, 5});
    look();
    expect(3, 1, green);
    expect(3, 6, red);
}

} // namespace
