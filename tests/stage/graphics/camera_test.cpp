/*
 * Checks that a camera turns world points into screen points and back, and casts matching rays,
 * with and without perspective and also far from the origin.
 */
#include "stage/graphics/camera.h"
#include "stage/scene/scene_object.h"
#include "support/app.h"

using namespace stage;

namespace {

struct CameraTest : AppTest {};

TEST_F(CameraTest, findsPointsOnTheScreenAndBack) {
    platform.screen.resize({200, 100});
    const auto camera = newObject("camera")->add<Camera>();
    camera->object()->setPlacement({1, 2, 3}, Quaternion::euler(0, 90, 0));
    camera->viewport = {0.5f, 0, 0.5f, 1};
    camera->fieldOfView = 90;
    camera->orthographicSize = 10;
    const Vector3 point{11, 7, -2}; // 10 ahead, 5 above, 5 to the right
    // The viewport is the right half of the screen, 100 by 100 pixels around (150, 50). At depth
    // 10 both kinds of view reach 10 units from the middle, so 5 units make 25 pixels: 150 + 25
    // and 50 + 25.
    const Vector3 shown{175, 75, 10};
    for (const bool orthographic : {false, true}) {
        SCOPED_TRACE(orthographic);
        camera->orthographic = orthographic;
        EXPECT_LT(length(camera->worldToScreen(point) - shown), 1e-3f);
        EXPECT_LT(length(camera->screenToWorld(shown) - point), 1e-3f);
        const Ray ray = camera->screenRay({shown.x, shown.y});
        EXPECT_NEAR(ray.origin.x, 1 + camera->near, 1e-4f);
        EXPECT_LT(length(normalized(point - ray.origin) - ray.direction), 1e-3f);
    }
}

TEST_F(CameraTest, isAsExactFarFromTheWorldsMiddle) {
    const auto camera = newObject("camera")->add<Camera>();
    camera->object()->setRotation(Quaternion::euler(17, 33, 0));
    const Vector3 ahead{1.5f, -0.5f, 2};
    const Vector3 shown = camera->worldToScreen(ahead);
    const Ray ray = camera->screenRay({shown.x, shown.y});
    // Floats near 20480 are about 0.002 apart, so sums taken in world space would lose what the
    // view needs.
    const Vector3 place{20480, 64, -10240};
    camera->object()->setPosition(place);
    EXPECT_LT(length(camera->worldToScreen(place + ahead) - shown), 0.01f);
    EXPECT_LT(angle(camera->screenRay({shown.x, shown.y}).direction, ray.direction), 0.01f);
}

} // namespace
