// What reaches the screen.
#include "stage/graphics/pipeline_settings.h"
#include "stage/scene/resources.h"
#include "stage/ui/canvas_group.h"
#include "stage/ui/canvas_picture.h"
#include "stage/ui/canvas_scaler.h"
#include "stage/ui/mask.h"
#include "stage/ui/mesh_effect.h"
#include "stage/ui/soft_mask.h"
#include "stage/ui/text.h"
#include "stage/ui/toggle.h"
#include "support/flat_shader.h"
#include "support/picture.h"
#include "support/print_maths.h"
#include "support/ui.h"

using namespace stage;

namespace {

constexpr Color red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1}, white{1, 1, 1, 1}, black{0, 0, 0, 1};

// Units are 10 pixels each, so that the middle of each can be looked at.
class UiPictureTest : public UiOn<PictureTest> {
protected:
    // The canvas is scaled by 10, so lengths below are in units: an image at {2, 0, 4, 4} covers
    // the pixels from 20 to 60 across and from 0 to 40 up. Black is what an expectation names
    // where nothing is drawn.
    UiPictureTest() {
        camera->clear = CameraClear::color;
        camera->background = black;
        canvas->object()->add<CanvasScaler>()->set(&CanvasScalerValues::scaleFactor, 10);
    }

    // The place is measured from the lower left corner of the parent, not of the canvas: an image
    // at {2, 2, 9, 9} within a mask at {6, 0, 4, 4} begins at 8 and 2 of the screen.
    static Ref<Image> image(const Color& color, const Rect& place, const Ref<SceneObject>& parent) {
        const auto image = UiOn::image("image", place, parent);
        image->setColor(color);
        return image;
    }
    // In the middle of a unit of the screen, after a frame.
    Color at(int x, int y) {
        // Unit 3 is read at pixel 35, away from its borders, where neighbours might blend. look()
        // has to come first, as there is no picture before it.
        const Color color = captured->pixel(x * 10 + 5, y * 10 + 5);
        // Rounding to tenths lets 0.98 pass for 1, so that tests can compare with plain colours
        // for equality. Opacity is set to 1 because those colours have it.
        return {round(color.r * 10) / 10, round(color.g * 10) / 10, round(color.b * 10) / 10, 1};
    }
    // One unit of the world is one unit of the screen.
    void standInWorld(const Quaternion& turn = {}) {
        // The size is half the height of the view, which is thus 10 units high and 20 wide on a
        // screen of 200 x 100. With the camera before 10 and 5, the world from 0 to 20 and from 0
        // to 10 fills the screen, and at() keeps its meaning.
        camera->orthographic = true;
        camera->orthographicSize = 5;
        camera->object()->setPosition({10, 5, -10});
        // The mode comes first, since an overlay covers the screen whatever placement and size it
        // is given.
        canvas->setMode(CanvasMode::world);
        canvas->object()->setPlacement({10, 5, 0}, turn);
        // A depth of 0 presses what lies on the canvas into its plane.
        canvas->object()->setLocalScale({1, 1, 0});
        canvas->rect().setSizeDelta({20, 10});
    }
    // A frame is run before the capture so that changes made since the last one are in the
    // picture. What changes afterwards is not seen by at() until look() is called again.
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
    // It begins at 8 and 2 of the screen and would reach up to 17 and 11, but the mask ends at 10
    // and 4.
    const auto masked = image(white, {2, 2, 9, 9}, mask->object());
    const auto inner = image(green, {0, 0, 1, 1}, masked->object());
    // This mask cuts its child down to the one unit at 8 and 2 without showing its own green, so
    // red is expected there and white beside it.
    inner->object()->add<Mask>()->setShowGraphic(false);
    image(red, {0, 0, 9, 9}, inner->object());
    const auto rectangle = image(blue, {12, 0, 2, 2}, root);
    rectangle->object()->add<RectMask>();
    // It begins at 13 and the rectangle ends at 14, which leaves one column of white.
    image(white, {1, 0, 9, 9}, rectangle->object());
    // It covers 12 to 15 in the second row. The unit at 14 lies outside the rectangle and shows
    // that this image is let through.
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

    // Later children lie on top, so behind green in the list means before it on the screen: red
    // now wins the units 2 and 3, which both images cover.
    below->object()->setSiblingIndex(1);
    look();
    expect(3, 1, red);
    // Moved up by 5, red covers the rows 5 to 8 and has to uncover green where it was.
    below->object()->component<RectTransform>()->setAnchoredPosition({0, 5});
    look();
    expect(3, 1, green);
    expect(3, 6, red);
}

// An image is destroyed at the end of the frame that shows it, and the next one takes the same
// place in the canvas. Only the colour differs, so anything still remembered of the destroyed
// image would show up as the former colour.
TEST_F(UiPictureTest, showsWhatTakesThePlaceOfAnother) {
    // This one stays throughout, so that the canvas is not empty between two of the others.
    image(red, {0, 0, 2, 2}, canvas->object());
    Ref<Image> shown;
    // So late that the next one may get its memory, too.
    app.at(Moment::shown, [&] { destroy(shown->object()); });
    for (const Color& color : {green, blue, white}) {
        shown = image(color, {2, 0, 2, 2}, canvas->object());
        look();
        EXPECT_EQ(at(3, 1), color);
    }
}

TEST_F(UiPictureTest, showsTheCheckOfAToggleOnlyWhileItIsOn) {
    const auto& root = canvas->object();
    const auto former = image(green, {0, 0, 1, 1}, root), check = image(white, {1, 0, 1, 1}, root);
    const auto toggle = newObject("toggle", root)->add<Toggle>();
    // Without a fade, one frame is enough to see the check come or go.
    toggle->setToggleTransition(ToggleTransition::none);
    toggle->setGraphic(former);
    // The toggle is off and hides its graphic. The former one must get its visibility back when it
    // is replaced, which the green unit shows.
    toggle->setGraphic(check);
    look();
    EXPECT_EQ(at(0, 0), green);
    const auto expect = [&](const Color& color) {
        look();
        EXPECT_EQ(at(1, 0), color);
    };
    expect(black);
    toggle->setTargetGraphic(check); // which also shows whether it can be used
    expect(black);
    // From here on two things act on the check: the toggle hides or shows it, and the colours of
    // the state tint it. Neither may undo the other, so the red tint must not bring it back while
    // the toggle is off.
    toggle->setColors({.disabled = red});
    toggle->setInteractable(false);
    expect(black);
    toggle->setOn(true);
    expect(red);
    toggle->setOn(false);
    // Giving up the tint must not make the check visible either.
    toggle->setTransition(Transition::none);
    expect(black);
}

TEST_F(UiPictureTest, keepsToWholePixelsWhenItIsToldTo) {
    image(white, {2.04f, 2, 1.03f, 1}, canvas->object()); // up to 30.7
    look();
    // The middle of this pixel is at 30.5, which an edge at 30.7 covers and one at 30.3 does not.
    // Under whole pixels the left edge goes from 20.4 to 20 and the width of 10.3 is kept.
    // Rounding the right edge by itself would give 31 and leave the pixel white.
    EXPECT_EQ(captured->pixel(30, 25), white);
    canvas->setPixelPerfect(true); // up to 30.3
    look();
    EXPECT_EQ(captured->pixel(30, 25), black);
}

TEST_F(UiPictureTest, standsInTheWorldLikeAnythingElse) {
    // Turned by 60 degrees, widths are halved, so the canvas is seen from 5 to 15. Red then covers
    // 9 to 15 and green 5 to 11; both lie at 10 and 4, where green has to win.
    standInWorld(Quaternion::euler(0, 60, 0));
    // What is drawn later lies on top, though its middle is farther away.
    image(red, {8, 4, 12, 6}, canvas->object());
    image(green, {0, 0, 12, 6}, canvas->object());
    look();
    EXPECT_EQ(at(10, 4), green);
    EXPECT_EQ(at(12, 8), red);
    EXPECT_EQ(at(2, 4), black) << "it is seen from aside";

    // The box covers 8 to 12 across and stands between the camera and the canvas, so it hides the
    // canvas by its depth, not by the order of drawing.
    const auto box = place("Box", {10, 5, -5}, white);
    box->object()->setLocalScale({4, 4, 1});
    look();
    EXPECT_NE(at(10, 4), green) << "something stands before it";
    destroy(box->object());
    canvas->object()->layer = 5;
    // The camera leaves out layer 5, which the canvas was just moved to. The box had to go first,
    // or its white would be seen instead of black.
    camera->cullingMask = ~(1u << 5);
    look();
    EXPECT_EQ(at(10, 4), black);

    canvas->setMode(CanvasMode::camera);
    look();
    EXPECT_EQ(at(10, 4), green) << "without a camera it lies on the screen";
    // With a camera of its own the canvas obeys the layers again, so it vanishes until it is back
    // on layer 0.
    canvas->setWorldCamera(camera);
    look();
    EXPECT_EQ(at(10, 4), black);
    canvas->object()->layer = 0;
    // The canvas gives up its turn and fills the view at this distance from the camera: from -10
    // on, 3 further is -7.
    canvas->setPlaneDistance(3);
    look();
    EXPECT_EQ(at(0, 0), green);
    EXPECT_EQ(at(19, 9), red);
    EXPECT_EQ(canvas->object()->position(), Vector3(10, 5, -7));
}

TEST_F(UiPictureTest, cutsByMasksBeforeWhatTakesNoDecals) {
    standInWorld();
    const auto wall = place("Box", {10, 5, 5}, white);
    wall->object()->setLocalScale({20, 10, 1});
    // The second material is drawn on the same wall behind the canvas. Whatever it leaves behind
    // must not be taken for part of a mask: green would reach from 3 to 12, but the mask ends at
    // 6, and blue has to be seen at 8.
    wall->setSharedMaterials({flatMaterial(blue), makeAsset<Material>(Shader::find("Vorko/Decal/Filter"))});
    const auto mask = image(red, {2, 2, 4, 4}, canvas->object());
    mask->object()->add<Mask>();
    image(green, {1, 1, 9, 9}, mask->object());
    look();
    EXPECT_EQ(at(2, 2), red);
    EXPECT_EQ(at(4, 4), green);
    EXPECT_EQ(at(8, 4), blue) << "beyond the mask";
}

TEST_F(UiPictureTest, joinsOfALongListWhatIsOnTheScreen) {
    const auto list = newObject("list", canvas->object())->add<RectTransform>();
    // The list is a point in the lower left corner without any size, so what is on the screen
    // can't be told from its own rectangle, but from those of its children.
    list->setAnchor({});
    list->setPivot({});
    list->setSizeDelta({});
    for (int i = 0; i < 40; ++i) image(i % 2 ? red : green, {0, float(i), 1, 1}, list->object());
    const auto joined = [&] {
        look();
        // Items with a batch are those that were joined for drawing; the others are still in the
        // list of the canvas.
        return std::ranges::count_if(canvas->picture().items(), [](const CanvasItem& item) { return item.batch; });
    };
    EXPECT_EQ(joined(), 10);
    // Now the images 25 to 34 are on the screen. Number 25 is odd and red at the bottom, 34 is
    // even and green at the top. Those that just touch the border, 24 and 35, are not counted.
    list->setAnchoredPosition({0, -25});
    EXPECT_EQ(joined(), 10);
    EXPECT_EQ(at(0, 0), red);
    EXPECT_EQ(at(0, 9), green);
    // The screen is now 20 units high, but the list ends with image 39, so 15 are left, the last
    // of them in row 14.
    platform.screen.resize({100, 200});
    EXPECT_EQ(joined(), 15);
    EXPECT_EQ(at(0, 14), red);
}

TEST_F(UiPictureTest, showsWhatReachesIntoViewFromBeyond) {
    const auto& root = canvas->object();
    // Unturned it would begin at the right border of the screen. Turned, it covers 16 to 20 in the
    // lowest row.
    image(red, {20, 1, 4, 1}, root)->object()->setLocalRotation(Quaternion::euler(0, 0, 180)); // about its corner
    const auto shadow = image(red, {20, 3, 1, 1}, root)->object()->add<Shadow>();
    // The image itself is out of view, but its shadow falls 2 units to the left, on 18.
    shadow->setDistance({-2, 0});
    shadow->setColor(green);
    look();
    EXPECT_EQ(at(17, 0), red);
    EXPECT_EQ(at(18, 3), green);

    // A canvas that is smaller than what is seen of it.
    image(blue, {6, 0, 1, 1}, root);
    standInWorld();
    // The blue image is 6 units from the corner of the canvas, at 14, although the canvas ends at
    // 12. Being outside the canvas is no reason to leave it out.
    canvas->rect().setSizeDelta({4, 4}); // from 8 and 3 on
    look();
    EXPECT_EQ(at(14, 3), blue);

    // Farther away than the canvas, it stands nearer to the middle.
    camera->orthographic = false;
    canvas->setMode(CanvasMode::camera);
    canvas->setWorldCamera(camera);
    canvas->setPlaneDistance(1);
    // Without its depth it would begin at 10 + 12 = 22, beyond the 20 units of the screen. Being
    // farther away, it is drawn smaller and closer to the middle.
    image(white, {0, 0, 4, 4}, root)->object()->setLocalPosition({12, -2, 8}); // from the middle
    look();
    EXPECT_EQ(at(17, 4), white);
}

TEST_F(UiPictureTest, drawsAsDeepAsTreesGo) {
    auto deepest = image(green, {0, 0, 1, 1}, canvas->object())->object();
    const auto build = [&] {
        // The loop ends by the exception alone. The variable then still holds the last image that
        // found a place, and the tree is as deep as it can be when it is drawn.
        for (;;) deepest = image(red, {0, 0, 1, 1}, deepest)->object();
    };
    EXPECT_THROW(build(), ArgumentError);
    look();
    EXPECT_EQ(at(0, 0), red);
}

TEST_F(UiPictureTest, fadesGroupsAndShinesThroughSoftMasks) {
    const auto& root = canvas->object();
    const auto parent = image(white, {0, 0, 2, 2}, root);
    image(white, {2, 0, 2, 2}, parent->object());
    const auto group = parent->object()->add<CanvasGroup>();
    group->setAlpha(0);
    // Four pixels: hidden, whole; whole, hidden.
    const auto texture = makeAsset<Texture>(2, 2);
    // Pixels go from left to right and from the bottom up. Each covers 2 x 2 units of the mask, so
    // 11 and 1 is in a hidden one and 13 and 1 in a whole one.
    texture->setPixels(std::vector<Color>{Color::clear, white, white, Color::clear});
    texture->filter = Filter::point;
    texture->apply();
    const auto mask = image(white, {10, 0, 4, 4}, root);
    mask->setSprite(makeAsset<Sprite>(texture));
    const auto soft = mask->object()->add<SoftMask>();
    // The soft mask still takes its shape from the image, which is not drawn itself.
    mask->setEnabled(false);
    image(red, {-1, -1, 9, 9}, mask->object());
    look();
    EXPECT_EQ(at(0, 0), black);
    EXPECT_EQ(at(3, 0), black);
    EXPECT_EQ(at(11, 1), black);
    EXPECT_EQ(at(13, 1), red);
    EXPECT_EQ(at(15, 1), black);

    // The points are in pixels of the screen: 11 becomes 115. Without a threshold the whole
    // rectangle admits them, hidden parts included.
    const auto reaches = [&](int x) { return soft->admits({float(x * 10 + 5), 15}, nullptr); };
    EXPECT_TRUE(reaches(11) && reaches(13) && !reaches(15));
    soft->raycastThreshold = 0.5f;
    EXPECT_TRUE(!reaches(11) && reaches(13) && !reaches(15)) << "where it can be seen";
    // This drops the copy of the pixels in main memory, and the answers must stay the same.
    texture->apply(Texture::LowerLevels::make, CpuCopy::drop);
    EXPECT_TRUE(!reaches(11) && reaches(13)) << "also through a picture that is on the GPU alone";

    group->setAlpha(1);
    // Inside and outside are turned round separately; with both, what was red becomes black and
    // the other way round.
    soft->invertMask = soft->invertOutsides = true;
    look();
    EXPECT_EQ(at(3, 0), white);
    EXPECT_EQ(at(11, 1), red);
    EXPECT_EQ(at(13, 1), black);
    EXPECT_EQ(at(15, 1), red);
}

TEST_F(UiPictureTest, turnsSoftMasksWithWhatTheyCut) {
    const auto mask = image(white, {2, 2, 8, 4}, canvas->object());
    mask->object()->add<SoftMask>();
    mask->setEnabled(false);
    image(red, {-1, -1, 16, 12}, mask->object());
    const struct {
        float x, y;     // in degrees
        // The mask turns about its lower left corner at 2 and 2. At 60 degrees its width of 8
        // looks like 4 and ends at 6, or its height of 4 looks like 2 and ends at 4. The red image
        // is larger on each side, so it would be seen there if the mask did not turn along.
        int right, top; // the first units that are cut off
    } cases[] = {{0, 0, 10, 6}, {0, 60, 6, 6}, {60, 0, 10, 4}};
    for (const auto& [x, y, right, top] : cases) {
        SCOPED_TRACE(format("{0}, {1}", x, y));
        mask->object()->setLocalRotation(Quaternion::euler(x, y, 0));
        look();
        EXPECT_EQ(at(right - 1, top - 1), red);
        EXPECT_EQ(at(right, top - 1), black);
        EXPECT_EQ(at(right - 1, top), black);
    }
}

// Cameras leave colours multiplied with their opacity. Films do not, and may come in the place of a camera's picture.
TEST_F(UiPictureTest, showsAllPicturesInTheirFullColors) {
    const auto eye = newObject("eye")->add<Camera>();
    // Far from everything else, so that the box is all it sees.
    eye->object()->setPosition({0, 500, 0});
    eye->clear = CameraClear::color;
    eye->background = Color::clear;
    eye->target = makeAsset<RenderTarget>(8, 8, 24);
    const auto thing = PictureTest::place("Box", {0, 500, 0}, white); // it looks at one side, from inside
    const auto glass = makeAsset<Material>(Shader::find("UI/UIDefault"));
    thing->setSharedMaterial(glass);
    const auto veil = makeAsset<Texture>(1, 1);
    veil->setPixel(0, 0, {0.5f, 0.5f, 0.5f, 0.5f});
    const auto page = newObject("page", canvas->object())->add<RawImage>();
    page->rect().setSizeDelta({8, 8});
    // The middle of the screen lies on the page, so its pixel shows the given picture blended with
    // what is behind.
    const auto shown = [&](const Asset<Texture>& picture) {
        page->setTexture(picture);
        look();
        return captured->pixel(100, 50);
    };

    // Over black, a colour multiplied twice comes out too dark; over white, a wrong opacity shows
    // as well. The veil drawn directly gives the value to compare with.
    for (const Color& behind : {black, white}) {
        camera->background = behind;
        glass->set("_Color", veil->pixel(0, 0));
        eye->setEnabled(true);
        const float half = shown(veil).r;
        EXPECT_NEAR(shown(eye->target).r, half, 0.01f) << "a camera's";
        // Otherwise the camera would draw over the film in the next frame.
        eye->setEnabled(false);
        CommandList film;
        film.blit(veil, eye->target);
        film.execute();
        EXPECT_NEAR(shown(eye->target).r, half, 0.01f) << "a film's";
    }
    eye->setEnabled(true);
    glass->set("_Color", Color{0.3f, 0.6f, 0.9f});
    const Color opaque = shown(eye->target);
    // The copy is a texture that no camera draws to. For opaque colours both ways of blending must
    // agree exactly.
    EXPECT_EQ(opaque, shown(copyOf(eye->target)));
}

TEST_F(UiPictureTest, smoothEdgesLeaveSmallWritingOnSignsAsItIs) {
    standInWorld();
    const auto text = newObject("text", canvas->object())->add<Text>();
    text->setSettings(
        {.font = loadAsset<Font>("Font/Poppins-SemiBold"), .size = 32, .anchor = TextAnchor::middleCenter});
    text->setText("Rig your boat");
    text->rect().setSizeDelta({600, 100});
    text->object()->setLocalScale(Vector3::one * 0.035f); // letters of 11 pixels
    // Fresh settings are made for each picture, so that smoothing is the one difference between
    // two of the same scale.
    const auto lights = [&](bool smooth, float scale) {
        const auto settings = makeAsset<PipelineSettings>();
        settings->fxaa = smooth;
        settings->setRenderScale(scale);
        PipelineSettings::setActive(settings);
        look();
        return captured->pixels();
    };
    for (const float scale : {1.f, 0.75f, 2.f}) {
        const auto plain = lights(false, scale), smooth = lights(true, scale);
        float ink = 0, changed = 0;
        for (std::size_t i = 0; i < plain.size(); ++i) {
            ink += plain[i].r;
            changed += std::abs(plain[i].r - smooth[i].r);
        }
        // There must be writing at all, or the share that changed would mean nothing.
        EXPECT_GT(ink, 100);
        EXPECT_LT(changed / ink, 0.2f) << scale;
    }
}

} // namespace
