// Games take place kilometres from the world's middle, too.
#include "instancing/world_picture.h"
#include "native/engine/builders/marks.h"
#include "settings/runtime_value.h"

using namespace stage;
using namespace standin;

namespace {

using enum ePrimitiveShape;

struct FarOut : WorldPicture {
    FarOut() {
        settings::runtimeValue().setRunning(true);
        sun->shadows = LightShadows::none; // their edges lie on a grid of the world
    }

    // Two that lie close together, and all that draws things once more.
    std::vector<Color> sceneAt(const Vector3& middle) {
        World world(engine);
        // The offset turns by the same 30 degrees as the thing itself, so the scene turns about
        // the middle as one body and its faces lie askew to the world's axes.
        const auto put = [&](Thing& thing, const Vector3& place, const Vector3& size) -> Thing& {
            return thing.at(middle + Quaternion::euler(0, 30, 0) * place).turned({0, 30, 0}).size(size);
        };
        put(world.shape(kShapeBox, "wall", rgb(0xe0c890)), {0, 2, 0.5f}, {6, 4, 1});
        // The wall's front is at 0.5 - 1 / 2 = 0, so this pane stands out of it by only 0.002. At
        // 20000, neighbouring floats are about 0.00195 apart, so places worked out in world
        // coordinates would make the two flicker.
        put(world.shape(kShapeBox, "pane", rgb(0x3060c0)), {-1, 3, 0}, {3, 1.5f, 0.004f});
        put(world.shape(kShapeBox, "sign without decals", rgb(0x40a050)), {1, 1, 0}, {1, 1, 0.004f}).withoutDecals();
        put(world.decal("spot", world.texture(painted(8, std::vector(64, Color{1, 0, 0})))), {1, 1, 0}, {2, 1.5f, 1});
        put(world.shape(kShapeBox, "hedge", rgb(0x50a030)), {-2, 0.5f, -1}, {1, 1, 1}).sways();
        auto& ball = put(world.shape(kShapeSphere, "ball", Color::white), {-0.5f, 0.5f, -1}, {1, 1, 1});
        auto& box = put(world.shape(kShapeBox, "box", Color::white), {2, 3, 0}, {0.5f, 0.5f, 0.1f});
        world.show();
        outline(world, ball, {1, 1, 0}, {.width = 20, .soft = false});
        outline(world, box, {1, 0, 1}, {.width = 20, .soft = true});
        camera->object()->setPosition(middle + Vector3{0, 3, -7});
        camera->object()->setRotation(Quaternion::euler(10, 0, 0));
        auto seen = picture();
        // The ball's centre goes through the camera to a pixel and back to an id, so picking has
        // to be as exact far out as drawing is.
        const Vector3 point = camera->worldToScreen(ball.pose().place);
        EXPECT_EQ(call.getSelectObjectID(nullptr, {point.x, point.y, 0}, true, 0), ball.id());
        world.release();
        return seen;
    }
};

TEST_F(FarOut, ThingsLookAsInTheMiddle) {
    const auto near = sceneAt({});
    for (const float away : {2000.f, 10000.f, 20000.f})
        EXPECT_LT(difference(near, sceneAt({away, 0, away / 2})), 0.002) << away;
}

// Of which a pixel shows less than the world's coordinates can tell apart.
TEST_F(FarOut, DecalsFromCloseByAreOfOneColor) {
    const Vector3 place{10000, 0, 3000};
    World world(engine);
    world.shape(kShapeBox, "wall", Color::white).at(place).turned({0, 30, 0}).size({2, 2, 1});
    const auto& grey = world.texture(painted(8, std::vector(64, Color{0.4f, 0.4f, 0.4f})));
    world.decal("spot", grey).at(place).turned({0, 30, 0}).size({2, 2, 2});
    world.show();
    const Quaternion turn = Quaternion::euler(0, 30, 0);
    // The camera is 1 from the wall's centre and so 0.5 from its front, where 10 degrees show a
    // strip only about 0.087 high.
    camera->fieldOfView = 10;
    camera->object()->setPlacement(place + turn * Vector3{0, 0, -1}, turn);
    const auto seen = picture();
    // Without this a decal that is missing altogether would pass, as a bare wall is of one color
    // too.
    EXPECT_LT(seen[0].r, 0.8f) << "the wall is white";
    // The first pixel, repeated to the picture's size, is what every other pixel must equal
    // exactly.
    EXPECT_EQ(difference(seen, std::vector(seen.size(), seen[0])), 0);
    world.release();
}

} // namespace
