/*
 * Checks elements that follow things in the world, hang from them, or turn to the camera. A test
 * registers the element with `over()`, shows the world, moves the thing, then calls `world.step()`
 * and `lateUpdate()`. The place is read only after that late update, since that is when a followed
 * position reaches the element. The remaining tests replace or remove what an element depends on,
 * such as its target, the object that shows it or the main camera, and check what the element does
 * then.
 */
#include "render_host/cameras/camera_manager.h"
#include "render_host/objects/rendering_object.h"
#include "stage/graphics/camera.h"
#include "vorko_test.h"

using namespace stage;
using ui::VorkoUIManager;

namespace {

// The camera looks along z from ten units before the middle.
class VorkoFollow : public VorkoTest {
protected:
    VorkoFollow() { world.camera().at({0, 0, -10}); }

    // Where it stands on the screen, from the middle.
    static Vector2 place(const standin::Thing& plate) { return shown<RectTransform>(plate)->anchoredPosition(); }

    standin::Thing& figure = world.group("figure");
    standin::Thing& plate = world.vorkoWidget("plate", {}, {50, 20}).on(page()).over(figure, {0, 40});
};

TEST_F(VorkoFollow, KeepsElementsOverWhatMoves) {
    world.show();
    lateUpdate();
    // The plate has no canvas of its own, so it has to lie below the shared one that is found here
    // by its parent's name.
    EXPECT_EQ(shown<Canvas>(plate), nullptr);
    EXPECT_EQ(VorkoUIManager::getObject(plate.id())->parent()->name, "FollowUICanvas");
    // The figure stands on the camera's axis and projects to the middle of the screen, which
    // leaves just the offset {0, 40}.
    EXPECT_EQ(place(plate), Vector2(0, 40));
    figure.at({1, 0, 0});
    world.step();
    lateUpdate();
    EXPECT_GT(place(plate).x, 10);
    EXPECT_EQ(place(plate).y, 40);

    // The camera is at z = -10, so z = -20 lies behind it. Dividing by that negative depth would
    // turn x to the other side; the plate has to be far out on the right instead.
    figure.at({1, 0, -20});
    world.step();
    lateUpdate();
    EXPECT_GT(place(plate).x, 1000) << "out of sight, not mirrored";

    figure.at({});
    world.step();
    // With the figure in the middle again, the place equals the new offset. The change comes from
    // elsewhere and so waits for the late update.
    elsewhere([&] { call.sVorkoUIRectTransformComponent.mirel_set_followOffset(caller, plate.id(), {5, 6}); });
    lateUpdate();
    EXPECT_EQ(place(plate), Vector2(5, 6));
    // Nothing here has the id 99. Losing its target must neither hide the plate nor leave it bound
    // to the figure, which moves next.
    call.sMirelRenderApi.setVorkoUIFollowTarget(caller, plate.id(), 99);
    figure.at({1, 0, 0});
    world.step();
    lateUpdate();
    EXPECT_EQ(place(plate), Vector2(5, 6)) << "stays where it was last";
}

TEST_F(VorkoFollow, IsAsLargeOnPhonesThatDrawFewerPixels) {
    world.show();
    // Runs the late update itself, so each call measures the current state. Corners 0 and 2 are
    // opposite ones, and their distance in x is the width in pixels.
    const auto partOfScreen = [this] {
        lateUpdate();
        const auto corners = shown<RectTransform>(plate)->worldCorners();
        return (corners[2] - corners[0]).x / float(platform.screen.size().x);
    };
    const float before = partOfScreen();
    // Half the pixels must also halve the plate's width in pixels, so that its share of the screen
    // stays the same.
    platform.screen.setScale(0.5f);
    step();
    EXPECT_FLOAT_EQ(partOfScreen(), before);
    EXPECT_EQ(place(plate), Vector2(0, 40));
}

TEST_F(VorkoFollow, GoesOnWithTheOthersWhenOneHasGone) {
    auto& second = world.group("second");
    auto& last = world.vorkoWidget("last").over(second, {7, 0});
    auto& orphan = world.vorkoWidget("orphan").over(second, {});
    world.show();
    // Two followers lose something in different ways: the plate its target, the orphan its own
    // object, destroyed directly and not through the API. `last` must still be placed in the same
    // late update.
    call.sMirelRenderApi.releaseObject(caller, engine->get(figure.entity, "guid").as<sGuid>(), figure.id());
    destroy(VorkoUIManager::getObject(orphan.id()));
    lateUpdate();
    EXPECT_EQ(place(last), Vector2(7, 0));
}

// The object that shows a mesh gives way to another when its number of levels changes.
TEST_F(VorkoFollow, StaysWithAThingThatAnotherObjectShows) {
    // A triangle whose three corners are the same point is enough, as only the number of levels
    // matters here.
    standin::MeshLevel dot;
    dot.positions = {0, 0, 0}, dot.indices = {0, 0, 0}, dot.normals = {0, 0, -1};
    auto& tower = world.instance(world.mesh({{dot, dot}, {}}), "tower").levels({0.5f, 0.1f});
    auto& flag = world.vorkoWidget("flag").over(tower, {});
    auto& sign = world.vorkoWidget("sign");
    world.show();
    const auto& api = call.sMirelRenderApi;
    // Looks the object up anew on each call, because the one that shows the tower is replaced
    // during the test.
    const auto shownBy = [&] { return render_host::tryGetRenderGameObject(tower.id()); };
    api.setVorkoUIExternalParent(caller, sign.id(), tower.id());
    const auto former = shownBy(), hung = VorkoUIManager::getObject(sign.id());
    api.enableObjectLOD(caller, tower.id(), false);
    // Without a real replacement the checks below would prove nothing.
    ASSERT_FALSE(shownBy() == former);
    EXPECT_EQ(hung->parent(), shownBy());
    EXPECT_TRUE(hung->active());
    lateUpdate();
    // Measured after the replacement, so the later shift can only come from following the new
    // object.
    const float before = place(flag).x;
    tower.at({1, 0, 0});
    world.step();
    lateUpdate();
    EXPECT_GT(place(flag).x, before + 10);

    api.releaseObject(caller, tower.guid(), tower.id());
    EXPECT_FALSE(hung) << "or it would show on the next thing";
}

TEST_F(VorkoFollow, TurnsBillboardsAndWorldCanvasesToThePlayersCamera) {
    auto& sign = world.vorkoWidget("sign").with(kType_sVorkoUICanvasComponent,
                                                {{"__renderMode", eCanvasRenderMode::kWorldSpace}});
    sign.set("__billboard", true);
    world.show();
    const auto camera = Camera::main();
    EXPECT_EQ(shown<Canvas>(sign)->worldCamera(), camera);
    camera->object()->setRotation(Quaternion::euler(0, 30, 0));
    step();
    EXPECT_EQ(shown<Canvas>(sign)->object()->rotation(), camera->object()->rotation());

    camera->setEnabled(false);
    ASSERT_FALSE(Camera::main());
    render_host::CameraManager::Instance().MainCameraMayHaveChanged();
    EXPECT_EQ(shown<Canvas>(sign)->worldCamera(), camera) << "until there is another";
    // The sign is inactive while the new camera arrives, so it has to have that camera by the time
    // it is active again.
    call.sMirelRenderApi.setVorkoUIActive(caller, sign.id(), false);
    const auto next = newObject("next");
    next->tag = "MainCamera";
    next->add<Camera>();
    render_host::CameraManager::Instance().MainCameraMayHaveChanged();
    call.sMirelRenderApi.setVorkoUIActive(caller, sign.id(), true);
    EXPECT_EQ(shown<Canvas>(sign)->worldCamera(), Camera::main()) << "or it could not be pressed any more";
}

} // namespace
