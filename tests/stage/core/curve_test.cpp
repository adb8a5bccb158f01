/*
 * Evaluates curves and gradients at single times and compares them with values worked out by hand,
 * then checks that readEach gives the same for many times at once. The times include ones outside
 * the keys, infinity and NaN, which must still give a defined value.
 */
#include "stage/core/curve.h"
#include "support/print_maths.h"
#include <gtest/gtest.h>
#include <limits>

using namespace stage;

namespace {

constexpr float nan = std::numeric_limits<float>::quiet_NaN();

TEST(Curves, RunThroughTheirKeys) {
    // The keys are given in the wrong order on purpose and have to be sorted by time. Before the
    // first key and for NaN its value holds, after the last key the last one's.
    Curve curve({{2, 1, 0, 0}, {0, 0, 0, 2}});
    const struct {
        float time, value;
    } cases[] = {{-1, 0}, {0, 0}, {1, 1}, {2, 1}, {9, 1}, {infinity, 1}, {nan, 0}};
    for (const auto& c : cases) EXPECT_FLOAT_EQ(curve.at(c.time), c.value) << c.time;
    curve.loops = true;
    // The keys span 2 seconds, so -3 wraps round to 1, where the value is 1.
    EXPECT_FLOAT_EQ(curve.at(-3), 1);
    EXPECT_FALSE(std::isnan(curve.at(infinity)));
    EXPECT_EQ(Curve().at(1), 0);

    curve.loops = false;
    // A quarter of the way along, the outgoing slope 2 over 2 seconds adds 4 * 0.140625 and the
    // end value adds 0.15625, together 0.71875.
    EXPECT_FLOAT_EQ(curve.at(0.5f), 0.71875f);

    // A step by an infinite tangent, a jump by two keys at one time.
    const Curve steps({{0, 5, 0, infinity}, {1, 7, 0, 0}, {1, 8, 0, 0}, {2, 8, 0, 0}});
    // The infinite tangent holds 5 right up to the next key. At time 1 the later of the two keys
    // counts.
    EXPECT_EQ(steps.at(0.99f), 5);
    EXPECT_EQ(steps.at(1), 8);
}

TEST(Curves, FollowWeightedTangents) {
    // A third is what an unweighted tangent has.
    const CurveKey from{0, 0, 0, 3}, to{2, 1, -1, 0};
    CurveKey weighted = from;
    weighted.weightedMode = WeightedMode::out;
    weighted.outWeight = 1 / 3.0f;
    for (float time = 0; time < 2; time += 0.25f)
        EXPECT_NEAR(Curve({weighted, to}).at(time), Curve({from, to}).at(time), 1e-4f);
    // Flat tangents that reach all the way: an S, steep in the middle.
    const Curve s({{0, 0, 0, 0, WeightedMode::both, 1, 1}, {1, 1, 0, 0, WeightedMode::both, 1, 1}});
    EXPECT_NEAR(s.at(0.5f), 0.5f, 0.01f);
    // A straight line would have 0.4 here; the S is still far below it.
    EXPECT_LT(s.at(0.4f), 0.2f);
}

TEST(Gradients, BlendOrHold) {
    const std::vector<Gradient::ColorKey> colors{{{0, 0, 4}, 1}, {{1, 0, 0}, 0.5f}};
    const std::vector<Gradient::AlphaKey> alphas{{0, 0}, {1, 1}};
    // Halfway between the keys at 0.5 and 1, which are again not given in order: half of red 1 and
    // half of blue 4.
    EXPECT_EQ(Gradient(colors, alphas).at(0.75f), (Color{0.5f, 0, 2, 0.75f}));
    EXPECT_EQ(Gradient(colors, alphas).at(-1), (Color{1, 0, 0, 0}));
    const Gradient fixed(colors, alphas, Gradient::Mode::fixed);
    // Fixed mode takes the next key at or after the time, so 0.6 already has the colour of key 1.
    // Alpha is 1 for the same reason.
    EXPECT_EQ(fixed.at(0.5f), (Color{1, 0, 0, 1}));
    EXPECT_EQ(fixed.at(0.6f), (Color{0, 0, 4, 1}));
    EXPECT_EQ(Gradient().at(nan), Color::white);
}

TEST(Curves, ReadManyTimesAsOneByOne) {
    const CurveKey bent{0.4f, 2, 0, 1, WeightedMode::both, 0.5f, 0.5f};
    // Out of order, so readEach cannot rely on rising times, and with 0.4 exactly on the double
    // key. Results must come in the order given and be equal to the last bit.
    const std::vector<float> times{0.9f, 0.5f, 0.45f, 2, nan, 0.1f, 0, -1, infinity, 0.4f, 0.41f, 1, 0.3f};
    const auto same = [&](const auto& values) {
        std::size_t next = 0;
        readEach(values, times, [&](std::size_t i, const auto& value) {
            EXPECT_EQ(i, next++);
            EXPECT_EQ(value, values.at(times[i])) << times[i];
        });
        EXPECT_EQ(next, times.size());
    };
    same(Curve());
    same(Curve({{0, 1, 0, 1}}));
    Curve curve({{0, 1, 0, 1}, {0.4f, 2, 0, 0}, {0.4f, 3, 0, infinity}, {1, 5, 0, 0}});
    same(curve);
    curve.loops = true;
    same(curve);
    same(Curve({{0, 1, 0, 1}, bent, {1, 5, 0, 0}}));
    same(Gradient());
    same(Gradient({{{1, 0, 0}, 0.2f}, {{0, 1, 0}, 0.4f}}, {{0, 0.3f}, {1, 1}}));
    same(Gradient({{{1, 0, 0}, 0.2f}, {{0, 1, 0}, 0.4f}}, {}, Gradient::Mode::fixed));
}

} // namespace
