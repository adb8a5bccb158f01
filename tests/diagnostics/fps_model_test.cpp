/*
 * Covers the queue that keeps recent frame rates, the model that fills it and the way models reach
 * the views of a window. The clock is set by hand before each update, so the rates follow exactly
 * from the chosen frame times. A model does its work only while it is enabled, which is why rates
 * stay 0 until then.
 */
#include "diagnostics/fps_model.h"
#include "support/app.h"
#include <gmock/gmock.h>
#include <limits>

using namespace diagnostics;
using testing::ElementsAre;
using testing::FloatNear;

namespace {

TEST(FPSQueue, KeepsTheNewestAndRepeatsTheLast) {
    FPSQueue queue(3);
    float min = 0, max = 0;
    // Taking from an empty queue must do no harm. Its limits are then the extreme values, so that
    // the first real rate replaces both.
    queue.Dequeue();
    queue.GetMinMaxFPS(min, max);
    EXPECT_EQ(min, std::numeric_limits<float>::max());
    EXPECT_EQ(max, -min);

    for (const float rate : {10, 20, 30, 40}) queue.Enqueue(rate); // the last one finds no place
    EXPECT_TRUE(queue.IsFull());
    // The array has one place more than the queue and repeats the newest rate there, so three
    // rates give four values.
    EXPECT_THAT(queue.GetArray(), ElementsAre(10, 20, 30, 30));
    EXPECT_EQ(queue.GetAverageFPS(), 15);
    queue.Dequeue();
    queue.Enqueue(50);
    EXPECT_THAT(queue.GetArray(), ElementsAre(20, 30, 50, 50));
    EXPECT_EQ(queue.Count(), 3);
    queue.GetMinMaxFPS(min, max);
    EXPECT_EQ(min, 20);
    EXPECT_EQ(max, 50);
}

class FrameRates : public AppTest {
protected:
    FrameRates() { platform.clock.setRealTime(0); }
    void run(int frames, double seconds) {
        while (frames-- > 0) {
            platform.clock.setRealTime(now += seconds);
            rates.Update();
        }
    }

    double now = 0;
    FPSModel rates;
};

TEST_F(FrameRates, AreTakenOverATenthOfASecond) {
    run(10, 0.04); // nobody looks
    EXPECT_EQ(rates.FPS, 0);
    rates.setEnable(true);
    rates.Reset();
    // Two frames make 0.08 seconds, too few for a sample. The third makes 0.12, and 3 / 0.12 is
    // 25.
    run(2, 0.04);
    EXPECT_EQ(rates.FPS, 0);
    run(1, 0.04);
    EXPECT_THAT(rates.FPS, FloatNear(25, 1e-3));
    EXPECT_EQ(rates.Min, 0); // of its first samples
    EXPECT_THAT(rates.Max, FloatNear(25, 1e-3));
    // Two frames of 0.051 seconds fill one sample, so 128 frames replace all 64 and the zeros are
    // gone from the minimum.
    run(64 * 2, 0.051);
    EXPECT_THAT(rates.Min, FloatNear(rates.FPS, 1e-2));
    EXPECT_THAT(rates.SPF(), FloatNear(0.051, 1e-4));
    rates.Reset();
    EXPECT_THAT(rates.Sample(), testing::AllOf(testing::SizeIs(65), testing::Each(0)));
}

struct Counting : IModel {
    void OnEnable() override { log += "on "; }
    void OnDisable() override { log += "off "; }
    void Init() override { log += "init "; }
    void Update() override { log += "update "; }
    std::string log;
};
struct Other : IModel {};
struct CountingView : IView<Counting> {};

TEST_F(FrameRates, ReachTheViewsOfTheirWindow) {
    Models models;
    models.make<Other, Counting>();
    const auto root = stage::newObject("window");
    const auto view = stage::newObject("view", root)->add<CountingView>();
    // An inactive view has to get its model too, since windows may hide their views at first.
    view->object()->setActive(false);
    models.initViews(*root);
    const auto counting = models.GetModel<Counting>();
    EXPECT_EQ(view->Model, counting);
    EXPECT_EQ(models.GetModel<FPSModel>(), nullptr);
    // Only a change calls the hooks. The model starts disabled, so the first call does nothing,
    // and neither does the second switching on.
    counting->setEnable(false);
    counting->setEnable(true);
    counting->setEnable(true);
    models.Update();
    counting->setEnable(false);
    EXPECT_EQ(counting->log, "init on update off ");
}

} // namespace
