// Fog over what nobody sees.
#include "../instancing/world_picture.h"
#include "graphics/sightview/sight_view_agent.h"
#include "graphics/sightview/sight_view_world.h"
#include "native/engine/builders/marks.h"
#include "settings/runtime_value.h"
#include "stage/scene/scenes.h"

using namespace stage;
using namespace standin;

namespace {

using enum ePrimitiveShape;

// From straight above, a pixel a unit.
struct SightView : WorldPicture {
    SightView() {
        graphics::addSightViewWorld();
        graphics::SightViewWorld::Instance()->SightExtraAmount = 0;
        camera->orthographic = true;
        camera->orthographicSize = side / 2;
        // Turned by 90 degrees about x, the camera looks down, and world x and z become the two
        // axes of the picture.
        camera->object()->setPlacement({0, 50, 0}, Quaternion::euler(90, 0, 0));
        sun->object()->setRotation(Quaternion::euler(90, 0, 0));
    }

    bool seen(float x, float z) {
        const Vector3 at = camera->worldToScreen({x, 0, z});
        // The floor is white and the fog black, so more than half red means that the floor shows
        // through.
        return copyOf(camera->target)->pixel(int(at.x), int(at.y)).r > 0.5f;
    }
};

TEST_F(SightView, ShowsWhatEachAgentSees) {
    World world(engine);
    world.shape(kShapeBox, "floor", Color::white).at({0, -0.5f, 0}).size({200, 1, 200});
    auto& left = world.agent("left").at({-25, 0, 0}).turned({0, 70, 0});
    auto& right = world.agent("right").at({25, 0, 0});
    world.show();
    const std::vector<Wall> walls(2, {{29, -8}, {31, 8}}); // rays to their corners go the same way
    const auto look = [&](const Thing& agent, float radius) {
        const Vector3 eye = agent.pose().place;
        see(world, agent, lookRound(eye, radius, walls), eye, radius, Color::black);
    };
    look(left, 20);
    // The wall crosses x = 30 at z = 0, five units from this agent and well within its radius of
    // 12. The left agent is more than 50 units away from it and meets nothing.
    look(right, 12);
    // Both ways of masking have to give the same picture.
    for (const bool byMesh : {true, false}) {
        for (const auto& agent : findComponents<graphics::SightViewAgent>()) agent->usingMeshMask = byMesh;
        picture();
        EXPECT_TRUE(seen(-25, 0)) << byMesh;
        for (int i = 0; i < 12; ++i) { // all round, as no ray has met anything
            const float x = std::sin(float(i) * 30 * degree), z = std::cos(float(i) * 30 * degree);
            // Just inside the radius of 20 at 17 and just outside it at 23, in steps of 30
            // degrees.
            EXPECT_TRUE(seen(-25 + 17 * x, 17 * z)) << byMesh << i;
            EXPECT_FALSE(seen(-25 + 23 * x, 23 * z)) << byMesh << i;
        }
        EXPECT_TRUE(seen(25, 9)) << byMesh;
        EXPECT_TRUE(seen(16, 0)) << byMesh;
        EXPECT_FALSE(seen(25, 15)) << byMesh;
        // Nine units from the agent, as near as (16, 0), which is seen; only the wall hides it.
        EXPECT_FALSE(seen(34, 0)) << "behind the wall " << byMesh;
    }

    // More rays than there is place for change nothing.
    Ring many;
    for (int i = 0; i < 126; ++i) {
        // These rays are one unit long, so if the ring were taken, the left agent could no longer
        // see 17 units away.
        many.angles.push_back(float(i)), many.distances.push_back(1), many.hits.push_back(true);
        many.points.push_back({}), many.directions.push_back(Vector3::forward);
    }
    see(world, left, many, {}, 20, Color::black);
    picture();
    EXPECT_TRUE(seen(-25, 17));
    EXPECT_TRUE(std::ranges::any_of(log.lines, [](auto& line) { return line.find("126 segments") != line.npos; }));

    world.release();
    picture();
    // With the world's agents released, nobody is left to see and the fog must go off as well.
    EXPECT_FALSE(graphics::SightViewWorld::Instance()->on());
}

TEST_F(SightView, EndsWithItsGame) {
    settings::runtimeValue().setRunning(true);
    engine->callbacks().ssMirelApi.updateSightVeiwSetting(nullptr, true, 20, {}, 3);
    EXPECT_TRUE(graphics::SightViewWorld::Instance()->on());
    // The engine sends no call to switch the fog off here; the end of the game alone must do it.
    settings::runtimeValue().setRunning(false);
    EXPECT_FALSE(graphics::SightViewWorld::Instance()->on());
}

} // namespace
