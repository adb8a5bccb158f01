/*
 * Checks that the engine hears which level an object shows once that object is selected and not
 * before, and hears again when the level changes. The other, unselected rock must add no calls.
 */
#include "layout/layout_test.h"
#include "stage/graphics/camera.h"

namespace {

TEST_F(LayoutTest, TheEngineHearsWhichLevelASelectedObjectShows) {
    platform.screen.resize({200, 100});
    const standin::MeshLevel stone = standin::turnedShape({{0, 0.5f}, {0.5f, 0}, {0, -0.5f}}, 6);
    auto& mesh = world.mesh({{stone, stone}, {}});
    auto& rock = world.instance(mesh, "rock").at({0, 0, 1}).levels({0.5f, 0.1f});
    world.instance(mesh, "another").at({1, 0, 1}).levels({0.5f, 0.1f});
    world.camera();
    world.show();
    frame(20);
    EXPECT_THAT(heard("setCurrentLOD"), testing::IsEmpty());
    call.updateObjectSelectionState(api, rock.id(), true);
    frame(15);
    EXPECT_THAT(heard("setCurrentLOD"), testing::ElementsAre("setCurrentLOD 0"));
    // The mesh has levels 0 and 1, so 2 is one past the last.
    stage::Camera::main()->object()->setPosition({0, 0, -40});
    frame(15);
    EXPECT_THAT(heard("setCurrentLOD"), testing::ElementsAre("setCurrentLOD 2")) << "too far away to be seen";
}

} // namespace
