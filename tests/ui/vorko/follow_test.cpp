#include "graphics/presentation/camera_manager.h"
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
    EXPECT_EQ(shown<Canvas>(plate), nullptr);
    EXPECT_EQ(VorkoUIManager::getObject(plate.id())->parent()->name, "FollowUICanvas");
    EXPECT_EQ(place(plate), Vector2(0, 40));
    figure.at({1, 0, 0});
    world.step();
    lateUpdate();
    EXPECT_GT(place(plate).x, 10);
    EXPECT_EQ(place(plate).y, 40);

    figure.at({1, 0, -20});
    world.step();
    lateUpdate();
    EXPECT_GT(place(plate).x, 1000) << "out of sight, not mirrored";

    figure.at({});
    world.step();
    elsewhere([&] { call.sVorkoUIRectTransformComponent.mirel_set_followOffset(caller, plate.id(), {5, 6}); });
    lateUpdate();
    EXPECT_EQ(place(plate), Vector2(5, 6));
    call.sMirelRenderApi.setVorkoUIFollowTarget(caller, plate.id(), 99);
    figure.at({1, 0, 0});
    world.step();
    lateUpdate();
    EXPECT_EQ(place(plate), Vector2(5, 6)) << "stays where it was last";
}

TEST_F(VorkoFollow, GoesOnWithTheOthersWhenOneHasGone) {
    auto& second = world.group("second");
    auto& last = world.vorkoWidget("last").over(second, {7, 0});
    auto& orphan = world.vorkoWidget("orphan").over(second, {});
    world.show();
    call.sMirelRenderApi.releaseObject(caller, engine->get(figure.entity, "guid").as<sGuid>(), figure.id());
    destroy(VorkoUIManager::getObject(orphan.id()));
    lateUpdate();
    EXPECT_EQ(place(last), Vector2(7, 0));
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
    graphics::CameraManager::Instance().MainCameraMayHaveChanged();
    EXPECT_EQ(shown<Canvas>(sign)->worldCamera(), camera) << "until there is another";
}

} // namespace
