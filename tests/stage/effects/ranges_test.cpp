/*
 * Checks that value ranges, as numbers, curves or gradients, give their upper end when asked with
 * a time alone, and a blend of both ends when a second value is given.
 */
#include "stage/effects/ranges.h"
#include "support/print_maths.h"
#include <gtest/gtest.h>

using namespace stage;

namespace {

TEST(Ranges, GiveTheUpperValueUnlessAsked) {
    // At 0.5 rising gives 0.5 and flat gives 2. Times 10 they are 5 and 20, so the middle is 12.5.
    const Curve rising({{0, 0, 1, 1}, {1, 1, 1, 1}}), flat({{0, 2}});
    const struct {
        MinMaxCurve curve;
        float upper, middle;
    } curves[] = {
        {{}, 0, 0}, {3, 3, 3}, {{1, 5}, 5, 3}, {{10, rising}, 5, 5}, {{10, rising, flat}, 20, 12.5f},
    };
    for (const auto& c : curves) {
        EXPECT_FLOAT_EQ(c.curve.at(0.5f), c.upper) << int(c.curve.mode);
        EXPECT_FLOAT_EQ(c.curve.at(0.5f, 0.5f), c.middle) << int(c.curve.mode);
    }

    const Color red{1, 0, 0}, blue{0, 0, 1}, violet{0.5f, 0, 0.5f};
    const Gradient toBlue({{red, 0}, {blue, 1}}, {{1, 0}}), staysBlue({{blue, 0}}, {{1, 0}});
    MinMaxGradient random(toBlue);
    // Here the second value picks the place in the gradient: 0.5 gives violet, and without one it
    // is the end, blue.
    random.mode = MinMaxGradient::Mode::randomColor;
    const struct {
        MinMaxGradient colors;
        Color upper, middle;
    } gradients[] = {
        {{}, Color::white, Color::white},
        {red, red, red},
        {{red, blue}, blue, violet},
        {toBlue, violet, violet},
        {{toBlue, staysBlue}, blue, {0.25f, 0, 0.75f}},
        {random, blue, violet},
    };
    for (const auto& c : gradients) {
        EXPECT_EQ(c.colors.at(0.5f), c.upper) << int(c.colors.mode);
        EXPECT_EQ(c.colors.at(0.5f, 0.5f), c.middle) << int(c.colors.mode);
    }
}

} // namespace
