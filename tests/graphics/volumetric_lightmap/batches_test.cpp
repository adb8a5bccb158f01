#include "graphics/volumetric_lightmap/volumetric_lightmap_render.h"
#include <gmock/gmock.h>

namespace {

struct Batches : PathTracing::VolumetricLightmapRender {
    using VolumetricLightmapRender::ProcessBatches;
};
using Batch = std::array<int, 3>; // the first thing, how many, and which turn
using testing::ElementsAre;

TEST(Batches, TakeEachThingOnceATurn) {
    std::vector<Batch> taken;
    const auto process = [&](int offset, int count, int turn) { taken.push_back({offset, count, turn}); };
    const auto next = [&](auto& work) {
        taken.clear();
        work.step();
        return work.progress();
    };
    auto work = Batches::ProcessBatches(process, 1000, 1, 1, 2, 300);
    EXPECT_FLOAT_EQ(next(work), 0.6f);
    EXPECT_THAT(taken, ElementsAre(Batch{0, 300, 0}, Batch{300, 300, 0}));
    EXPECT_FLOAT_EQ(next(work), 1);
    EXPECT_THAT(taken, ElementsAre(Batch{600, 300, 0}, Batch{900, 100, 0}));
    next(work);
    next(work);
    EXPECT_TRUE(work.done() && taken.empty());

    // Not a turn more than asked for, though the frame had time; and at least a batch a frame.
    auto twice = Batches::ProcessBatches(process, 10, 64, 2, 8, 0);
    next(twice);
    EXPECT_THAT(taken, ElementsAre(Batch{0, 10, 0}, Batch{0, 10, 1}));
    auto lazy = Batches::ProcessBatches(process, 10, 64, 0, 0, 0);
    for (int turn = 0; turn < 3; ++turn) {
        EXPECT_EQ(next(lazy), 1) << "it never ends";
        EXPECT_THAT(taken, ElementsAre(Batch{0, 10, turn}));
    }
}

} // namespace
