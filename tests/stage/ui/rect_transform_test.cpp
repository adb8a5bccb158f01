// Where rectangles lie.
#include "stage/graphics/camera.h"
#include "stage/scene/copy.h"
#include "stage/ui/canvas_scaler.h"
#include "support/print_maths.h"
#include "support/ui.h"

using namespace stage;

namespace {

constexpr Vector2 center{0.5f, 0.5f};

// Most tests here build small trees of rectangles and compare numbers, without drawing. Lengths
// are in pixels, and the canvas covers a screen of 200 x 100 unless a test resizes it.
class RectTransformTest : public UiTest {
protected:
    // An empty parent puts the object at the top of the scene. The reference is good for as long
    // as that object lives.
    static RectTransform& add(const Ref<SceneObject>& parent) {
        return *newObject("rect", parent)->add<RectTransform>();
    }
};

// Corner 0 is the lower left one and corner 2 the upper right one.
Vector3 corner(const RectTransform& rect, int number) { return rect.worldCorners()[number]; }

TEST_F(RectTransformTest, followsItsParent) {
    // A parent of 100 x 40, whose pivot lies in the middle of its left edge.
    RectTransform& parent = add({});
    parent.setSizeDelta({100, 40});
    parent.setPivot({0, 0.5f});
    RectTransform& rect = add(parent.object());

    struct Case {
        // These five are set; the ones below are what must come out of them.
        Vector2 anchorMin, anchorMax, pivot, position, sizeDelta;
        Rect rect;
        Vector2 localPosition, offsetMin, offsetMax;
    };
    // In the third case the size is 100 - 10 by 40 - 20. The pivot is the lower left corner, so it
    // lies 5 and 5 from the parent's corner at 0 and -20, which is 5 and -15. The upper right
    // offset is the position plus the size delta: -5 and -15.
    const Case cases[] = {
        {center, center, center, {}, {10, 20}, {-5, -10, 10, 20}, {50, 0}, {-5, -10}, {5, 10}},
        {{0, 0}, {1, 1}, center, {}, {}, {-50, -20, 100, 40}, {50, 0}, {}, {}},
        {{0, 0}, {1, 1}, {0, 0}, {5, 5}, {-10, -20}, {0, 0, 90, 20}, {5, -15}, {5, 5}, {-5, -15}},
        {{1, 0}, {1, 0.5f}, {1, 1}, {-3, 0}, {8, 0}, {-8, -20, 8, 20}, {97, 0}, {-11, 0}, {-3, 0}},
    };
    for (const Case& each : cases) {
        rect.setAnchorMin(each.anchorMin);
        rect.setAnchorMax(each.anchorMax);
        rect.setPivot(each.pivot);
        rect.setAnchoredPosition(each.position);
        rect.setSizeDelta(each.sizeDelta);
        SCOPED_TRACE(&each - cases);
        EXPECT_EQ(rect.rect(), each.rect);
        EXPECT_EQ(rect.object()->localPosition().xy(), each.localPosition);
        EXPECT_EQ(rect.offsetMin(), each.offsetMin);
        EXPECT_EQ(rect.offsetMax(), each.offsetMax);
        // The other way round, from another state
        rect.setAnchoredPosition({});
        rect.setSizeDelta({});
        // Each offset moves one corner and must leave the opposite one where it is, or the second
        // call would spoil the first.
        rect.setOffsetMax(each.offsetMax);
        rect.setOffsetMin(each.offsetMin);
        EXPECT_EQ(rect.anchoredPosition(), each.position);
        EXPECT_EQ(rect.sizeDelta(), each.sizeDelta);
    }

    // The last case spans half of the parent's height, 20 of 40, so a height of 60 is stored as 40
    // more than that. When the parent grows to 80, its half is 40 and the height becomes 80.
    rect.setSize(Axis::vertical, 60);
    EXPECT_EQ(rect.size(), Vector2(8, 60));
    parent.setSizeDelta({100, 80});
    EXPECT_EQ(rect.size(), Vector2(8, 80)) << "it grows by its part of the parent";
}

TEST_F(RectTransformTest, takesItsPlaceFromWhoeverSetsIt) {
    RectTransform& parent = add({});
    parent.setSizeDelta({100, 100});
    RectTransform& rect = add(parent.object());
    // The anchor is the parent's lower left corner, at -50 and -50 from its middle. Anchored
    // positions are therefore 50 more than local ones: 1 and 2 become 51 and 52.
    rect.setAnchor({0, 0});
    SceneObject& object = *rect.object();

    object.setLocalPosition({1, 2, 3});
    EXPECT_EQ(rect.anchoredPosition3D(), Vector3(51, 52, 3));
    object.setPosition({-50, -50, 4});
    EXPECT_EQ(rect.anchoredPosition(), Vector2());
    rect.setAnchoredPosition3D({10, 10, 5});
    EXPECT_EQ(object.position(), Vector3(-40, -40, 5));

    RectTransform& other = add({});
    other.setSizeDelta({20, 20});
    // The corner of the new parent is at -10, so the same place in the world, -40, is now -30 from
    // the anchor.
    object.setParent(other.object(), Keep::worldPlacement);
    EXPECT_EQ(rect.anchoredPosition(), Vector2(-30, -30));
    // What is kept of a rectangle is its anchored position, not its local one: -30 from a corner
    // at -50 gives -80.
    object.setParent(parent.object(), Keep::localPlacement);
    EXPECT_EQ(rect.anchoredPosition(), Vector2(-30, -30));
    EXPECT_EQ(object.localPosition(), Vector3(-80, -80, 5));

    // Another parent at the same place, but of another size
    RectTransform& wide = add({});
    wide.setSizeDelta({200, 200});
    // The corner is now at -100. Had the anchored position of -30 been kept, the object would have
    // gone to -130.
    object.setParent(wide.object(), Keep::worldPlacement);
    EXPECT_EQ(object.position(), Vector3(-80, -80, 5));

    const auto standing = newObject("standing");
    standing->setPosition({7, 8, 9});
    standing->add<Image>();
    EXPECT_EQ(standing->position(), Vector3(7, 8, 9)) << "becoming a rectangle moves nothing";
}

TEST_F(RectTransformTest, isWorkedOutAnewInCopies) {
    // The template stands outside the canvas, where there is nothing of 200 x 100 to stretch to.
    // Sizes worked out there must not be carried over into the copy, and are asked for without a
    // frame in between.
    const auto original = newTemplate("panel");
    original->add<Image>()->rect().stretch();
    const auto child = newObject("child", original.get());
    child->add<Image>()->rect().stretch();
    const auto panel = copy(original.get(), canvas->object());
    EXPECT_EQ(panel->child(0)->component<RectTransform>()->size(), Vector2(200, 100));
}

TEST_F(RectTransformTest, findsPointsOfTheScreenOnFlattenedWidgets) {
    RectTransform& rect = add(canvas->object());
    rect.setSizeDelta({10, 10});
    // A depth of 0 leaves the matrix of the object without an inverse, so points can't be taken
    // back through it as a whole. Across, 10 pixels from the middle are 5 units, because of the
    // scale of 2.
    rect.object()->setLocalScale({2, 4, 0});
    EXPECT_EQ(corner(rect, 0), Vector3(90, 30, 0));
    EXPECT_EQ(corner(rect, 2), Vector3(110, 70, 0));
    EXPECT_EQ(screenToLocal(rect, {110, 50}), Vector2(5, 0));
    EXPECT_TRUE(containsScreenPoint(rect, {91, 69}));
    EXPECT_FALSE(containsScreenPoint(rect, {91, 71}));

    const auto camera = newObject("camera")->add<Camera>();
    camera->object()->setPosition({100, 50, -10});
    EXPECT_EQ(screenToLocal(rect, {100, 50}, camera.get()), Vector2());
    // The ray now runs parallel to the rectangle and never meets its plane, so there is no point
    // to return.
    camera->object()->setRotation(Quaternion::euler(0, 90, 0));
    EXPECT_FALSE(screenToWorld(rect, {100, 50}, camera.get())) << "it looks along the plane";
}

TEST_F(RectTransformTest, findsPointsOfTheScreenOnWhatIsTurnedBelowAStretchedOne) {
    RectTransform& stretched = add(canvas->object());
    // An uneven scale above a turned child skews it, which can't be expressed as a turn and a
    // scale of the child alone.
    stretched.object()->setLocalScale({3, 1, 1});
    RectTransform& turned = add(stretched.object());
    turned.object()->setLocalRotation(Quaternion::euler(20, 50, 10));
    const auto camera = newObject("camera")->add<Camera>();
    camera->object()->setPosition({90, 60, -100});
    for (const Vector2 point : {Vector2{5, 0}, {-5, 3}, {0, -8}}) {
        // The point goes from the rectangle to the world and on to the screen, and has to come
        // back as it was.
        const Vector3 place = turned.object()->localToWorld().point({point.x, point.y, 0});
        // Without a camera, places of the world are taken as pixels of the screen.
        for (const Camera* const eye : std::initializer_list<const Camera*>{camera.get(), nullptr}) {
            const auto found = screenToLocal(turned, worldToScreen(eye, place), eye);
            ASSERT_TRUE(found);
            EXPECT_LT(distance(*found, point), 0.01f);
        }
    }
}

TEST_F(RectTransformTest, coversTheScreenAsAnOverlay) {
    SceneObject& object = *canvas->object();
    const auto scaler = object.add<CanvasScaler>();
    // Corners are in pixels and stay those of the screen; the factor shows in the size, which is
    // divided by it. With a factor of 2, a screen 400 wide is 200 units wide.
    const auto expectScreen = [&](float width, float height, float factor) {
        EXPECT_EQ(corner(canvas->rect(), 0), Vector3());
        EXPECT_EQ(corner(canvas->rect(), 2), Vector3(width, height, 0));
        EXPECT_FLOAT_EQ(canvas->scaleFactor(), factor);
        EXPECT_EQ(canvas->rect().size(), Vector2(width, height) / factor);
    };
    expectScreen(200, 100, 1);
    // An overlay belongs to the screen: position, scale, size and pivot set from outside must have
    // no effect.
    object.setPosition({5, 5, 5});
    object.setLocalScale({3, 0, 3});
    canvas->rect().setSizeDelta({1, 1});
    canvas->rect().setPivot({0, 1});
    expectScreen(200, 100, 1);

    struct Case {
        ScaleMode mode;
        ScreenMatch match;
        float weight;
        PhysicalUnit unit;
        float factor;
    };
    // The screen is 2 times as wide as the reference and 4 times as high.
    platform.screen.resize({400, 400});
    platform.screen.setDpi(254);
    // The canvas follows a new size of the screen with the next frame.
    step();
    expectScreen(400, 400, 1);
    using Values = CanvasScalerValues;
    scaler->set(&Values::referenceResolution, {200, 100});
    scaler->set(&Values::scaleFactor, 3);
    using enum ScaleMode;
    using enum ScreenMatch;
    using enum PhysicalUnit;
    // Matching the width gives 2, and halfway to the height the geometric mean of 2 and 4. To
    // expand takes the smaller factor, to shrink the larger. At 254 dots to an inch, a centimeter
    // has 254 / 2.54 = 100 and a pica, a sixth of an inch, 42.3. Mode 7 falls back to the plain
    // factor of 3.
    for (const Case& each : {Case{constantPixels, widthOrHeight, 0, points, 3},
                             {screenSize, widthOrHeight, 0, points, 2},
                             {screenSize, widthOrHeight, 0.5f, points, std::sqrt(8.f)},
                             {screenSize, expand, 0, points, 2},
                             {screenSize, shrink, 0, points, 4},
                             {physicalSize, expand, 0, centimeters, 100},
                             {physicalSize, expand, 0, picas, 254 / 6.f},
                             {ScaleMode(7), expand, 0, points, 3}}) {
        SCOPED_TRACE(each.factor);
        scaler->set(&Values::mode, each.mode);
        scaler->set(&Values::screenMatch, each.match);
        scaler->set(&Values::matchWidthOrHeight, each.weight);
        scaler->set(&Values::physicalUnit, each.unit);
        expectScreen(400, 400, each.factor);
    }
    // An inch of the canvas has as many pixels of a sprite as the sprite is made for.
    scaler->set(&Values::mode, physicalSize);
    scaler->set(&Values::physicalUnit, centimeters);
    scaler->set(&Values::defaultSpriteDpi, 100);
    EXPECT_FLOAT_EQ(canvas->referencePixelsPerUnit(), 2.54f);
    // A screen that reports 0 doesn't know its density, so the fallback counts: 508 / 2.54 = 200.
    platform.screen.setDpi(0);
    scaler->set(&Values::fallbackDpi, 508);
    expectScreen(400, 400, 200);
    platform.screen.setScale(0.5f);
    step();
    expectScreen(200, 200, 100); // fewer pixels to a centimeter
    // Without a scaler a unit is a pixel again.
    scaler->setEnabled(false);
    expectScreen(200, 200, 1);
}

} // namespace
