// Games mark, ask and end as they like.
#include "graphics/outline/editing_soft_outline.h"
#include "graphics/sightview/sight_view_agent.h"
#include "graphics/sightview/sight_view_world.h"
#include "instancing/world_picture.h"
#include "native/engine/builders/marks.h"
#include "quality/start.h"
#include "settings/runtime_value.h"
#include "stage/graphics/frame_stats.h"
#include "stage/scene/scenes.h"
#include "support/random_play.h"

using namespace stage;
using namespace standin;

namespace {

using enum ePrimitiveShape;

// Plays random games against the marks: outlines, picking, sight and debug views, while things are
// hidden and the camera's target is exchanged. It checks nothing on the way; the test looks at the
// memory and the log afterwards.
struct Marks : WorldPicture {
    Marks() {
        quality::startQuality(app);
        settings::runtimeValue().setRunning(true);
        graphics::addSightViewWorld();
    }

    // The seed decides each choice, so a play that fails can be repeated. What a play changes is
    // put back at its end, as the next one runs in the same fixture.
    void play(unsigned seed) {
        RandomPlay random(seed);
        // Two times in three a plain number from -10 to 9.99, otherwise one of the odd ones, so
        // widths, places and angles also get NAN, infinity and huge values.
        const auto number = [&] {
            constexpr float odd[] = {0, -1, NAN, INFINITY, 1e30f, 3.5f, 12};
            return random.below(3) ? float(random.below(2000)) / 100 - 10 : random.pick(odd);
        };
        World world(engine);
        std::vector<const Thing*> things;
        for (int i = 0; i < 12; ++i)
            things.push_back(
                &world.shape(kShapeSphere, "ball", Color::white).at({float(i % 4) * 2 - 3, 1, float(i / 4)}));
        const Thing& agent = world.agent("agent");
        world.crowd(world.mesh({{turnedShape({{0, 1}, {0.5f, 0}}, 5)}, {}}), 1, "crowd", {{{0, 0, -2}}, {{1, 0, -2}}});
        world.show();
        const auto& host = engine->callbacks().ssMirelApi;
        // The counter hides the method of the same name, hence this->step() below.
        for (int step = 0; step < 60; ++step) {
            const Thing& thing = *random.pick(things);
            switch (random.below(10)) {
            case 0:
                outline(world, thing, {1, 0, 0, 0.5f},
                        {.width = number(), .soft = random.below(2) == 0, .canBeHidden = random.below(2) == 0});
                break;
            case 1:
                call.hideSelectionOutline(nullptr, random.below(20));
                break;
            case 2:
                // Multiplied by 20 even the plain numbers reach from -200 to about 200, so many of
                // the points lie outside the picture.
                call.getSelectObjectID(nullptr, {number() * 20, number() * 20, 0}, random.below(2) == 0,
                                       random.below(6) - 1);
                call.updateIgnoredObjects(nullptr, random.below(14) - 1);
                break;
            case 3: {
                std::vector<Wall> walls{{{1, -1}, {2, number()}}, {{number(), 3}, {4, 4}}};
                const Vector3 eye{number(), 1, number()};
                see(world, agent, lookRound(eye, 8, walls), eye, number(), {0, 0, 0, 0.8f});
                break;
            }
            case 4:
                host.updateSightVeiwSetting(nullptr, random.below(2) == 0, number(), {}, number());
                break;
            case 5:
                call.showDebugView(nullptr, random.below(19) - 1);
                break;
            case 6:
                call.setObjectVisible(nullptr, thing.id(), random.below(2) == 0);
                break;
            case 7:
                // The id may be that of the thing or one of the two after it, which need not be a
                // ball.
                call.showSelectionOutline(nullptr, thing.id() + random.below(3), {}, 1, false, true, true);
                settings::runtimeValue().isSeparating = random.below(2) == 0;
                break;
            case 9:
                for (const auto& each : findComponents<graphics::SightViewAgent>())
                    each->usingMeshMask = random.below(2) == 0;
                break;
            case 8:
                // The target changes its size and samples between frames, so whatever was made for
                // the former one no longer fits.
                camera->target = makeAsset<RenderTarget>(RenderTargetDescription{
                    .width = 8 + random.below(20), .height = 9, .depthBits = 24, .samples = random.below(2) ? 4 : 1});
                camera->viewport = {random.below(2) ? 0.5f : 0, 0, 1, 1};
                break;
            }
            // On average three moves share a frame, so marks are also changed and ended before
            // they were drawn.
            if (random.below(3) == 0) this->step();
        }
        world.release();
        // Stopping the game comes after the world is released. Running is then switched on again
        // for the next play, and views and outlines are cleared so that they hold nothing of this
        // one.
        host.stopGame(nullptr);
        settings::runtimeValue().setRunning(true);
        call.showDebugView(nullptr, 0);
        call.updateIgnoredObjects(nullptr, -1);
        graphics::editingSoftOutline().Clear();
        camera->target = makeAsset<RenderTarget>(16, 16, 24);
        this->step(12); // until nobody keeps the targets of that play
    }
};

TEST_F(Marks, BearWhateverGamesDo) {
    std::size_t uses = 0;
    for (unsigned seed = 1; seed <= 8; ++seed) {
        play(seed);
        // Counted after four plays, when what is made once and kept is already there. Four more
        // may add two uses at most, so a play that leaves one behind each time is found out.
        if (seed == 4) uses = memoryUses().size();
    }
    EXPECT_LE(memoryUses().size(), uses + 2);
    // Lines with one of these two beginnings are let through, any other fails. The message is cut
    // at 300 characters.
    for (const std::string& line : log.lines)
        EXPECT_TRUE(line.starts_with("3 ") || line.starts_with("2 ")) << line.substr(0, 300);
}

} // namespace
