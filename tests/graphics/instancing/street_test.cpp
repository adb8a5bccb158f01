// One street, drawn in four ways.
#include "graphics/instancing/static_batch_data.h"
#include "native/engine/builders/merged.h"
#include "stage/graphics/frame_stats.h"
#include "world_picture.h"

using namespace stage;
using namespace standin;

namespace {

using enum ePrimitiveShape;

class Street : public WorldPicture {
protected:
    // Houses of painted and of built walls, with roofs, in all colours; one is the mirror image of its neighbour.
    static std::vector<const Thing*> build(World& world) {
        std::vector<const Thing*> things;
        const auto add = [&](Thing& thing) -> Thing& { return things.push_back(&thing), thing; };
        const auto &brick = world.texture(bricks(rgb(0xa4614c), rgb(0xc2b2a2), 16, 8, 8, true)),
                   &tiles = world.texture(bricks(rgb(0x4c7fa4), rgb(0xe2e2d2), 8, 8, 0, true));
        constexpr float ofItsSize = 1, ofTheWorld = 2;
        add(world.shape(kShapeBox, "way", rgb(0xb0a890)).at({0, -0.5f, 0}).size({14, 1, 14}))
            .look("_MainTex", tiles)
            .look("_UVSpaceType", ofTheWorld);
        for (int i = 0; i < 5; ++i) {
            const float x = float(i) * 2.2f - 4.4f;
            const Vector3 size{i % 2 ? -1.6f : 1.6f, 1.4f + 0.2f * float(i), 1.8f};
            Thing& walls = add(world.shape(kShapeBox, "walls", fromHsv({float(i) / 5, 0.3f, 1})));
            walls.at({x, size.y / 2, 1}).size(size).turned({0, float(i * 7), 0});
            if (i < 3) walls.look("_MainTex", i ? brick : tiles).look("_UVSpaceType", ofItsSize);
            add(world.shape(kShapeWedge, "roof", rgb(0x9a4b3c)))
                .at({x, size.y + 0.4f, 1})
                .size({size.x * 1.2f, 0.8f, 2})
                .turned({0, float(i * 7), 0});
            add(world.shape(kShapeSphere, "tree", rgb(0x5c8a4a))).at({x + 1, 0.6f, -1.5f}).size({0.7f, 1.2f, 0.7f});
        }
        return things;
    }

    struct Seen {
        std::vector<Color> picture;
        int draws;
    };
    Seen seen(const std::function<void(World&)>& fill) {
        World world(engine);
        fill(world);
        world.show();
        step(5); // merged things come one a frame
        Seen seen{picture(), int(frameStats().all.batches)};
        world.release();
        return seen;
    }
};

TEST_F(Street, LooksTheSameHoweverItIsDrawn) {
    BakedScenery kept;
    const Seen nothing = seen([](World&) {}), single = seen([](World& world) { build(world); }),
               byEngine = seen([](World& world) { mergedByEngine(world, build(world)); }),
               byUs = seen([&](World& world) { mergedByUs(world, build(world), kept); }),
               again = seen([&](World& world) {
                   for (const Thing* const thing : build(world)) const_cast<Thing*>(thing)->at({0, -100, 0});
                   rebuilt(world, kept);
               });
    EXPECT_GT(difference(nothing.picture, single.picture), 0.5);
    EXPECT_EQ(kept.sources.size(), 16u);
    for (const auto& [name, other] : {std::pair{"by the engine", &byEngine}, {"by us", &byUs}, {"rebuilt", &again}}) {
        EXPECT_LT(difference(single.picture, other->picture), 0.01) << name;
        EXPECT_LT(other->draws, single.draws / 2) << name;
    }
}

} // namespace
