/*
 * Runs the benchmark on a 32 by 32 screen and expects a positive time, a known level and at least
 * 21 * 88 = 1848 draw calls.
 */
#include "graphics/draw_benchmark.h"
#include "stage/graphics/frame_stats.h"
#include "support/picture.h"

TEST_F(PictureTest, TheBenchmarkDrawsItsSceneTwentyTimesAndOnceBefore) {
    platform.screen.resize({32, 32});
    const quality::MorwentBenchmark::Finding found = graphics::DrawBenchmark::Run();
    EXPECT_GT(found.timeInMS, 0);
    EXPECT_NE(found.level, quality::QualityLevel::Unknow);
    step(); // which counts what was drawn since the last one
    EXPECT_GE(stage::frameStats().all.drawCalls, 21 * (2 * 25 + 2 * 16 + 6));
}
