/*
 * Checks how engine records turn into stage types: plain values are copied, gradients and curves
 * are rebuilt from parallel arrays of values and times, and mode numbers choose the kind. An
 * unknown mode gives an empty optional. The helpers colors and alphas build records on shared
 * arrays, which must live as long as the records, since these hold only pointers.
 */
#include "bindings/convert.h"
#include "bindings/render/classes.h"
#include "support/print_maths.h"
#include "support/test_engine.h"
#include <gtest/gtest.h>

namespace engine {
namespace {

const float zeroToOne[] = {0, 1}, oneToZero[] = {1, 0}, halves[] = {0.5f, 0.5f}, times[] = {0.25f, 0.75f};

sColorGradient colors(int mode, const float* red, int count = 2) {
    return {mode, count, red, halves, halves, zeroToOne, times};
}
sAlphaGradient alphas(int mode, float constant) { return {mode, 2, constant, oneToZero, times}; }

TEST(Convert, TakesRecordsAsTheyAre) {
    EXPECT_EQ(convert(sColor{2, -1, 0.5f, 0}), (stage::Color{2, -1, 0.5f, 0}));
    // Length 2 is kept: conversion neither normalises a rotation nor, above, clamps a colour to 0
    // to 1.
    const sQuaternion notARotation{0, 0, 0, 2};
    EXPECT_EQ(convert(notARotation).w, 2);

    const auto moved = stage::Matrix4::trs({1, 2, 3}, {});
    const sMatrix4x4 record = convert(moved);
    // The translation sits in elements 12 to 14, so x is in 12 and z in 14, while 03 stays 0.
    EXPECT_EQ(record.m_data12, 1);
    EXPECT_EQ(record.m_data14, 3);
    EXPECT_EQ(record.m_data03, 0);
    EXPECT_EQ(convert(record), moved);
}

TEST(Convert, ConstantColoursBecomeTwoEqualKeys) {
    // A constant takes the first entry of its arrays, here red 1, and puts it at both keys. The
    // count of 3 does not change the number of keys.
    const stage::Gradient constant = convert(colors(0, oneToZero, 3), alphas(0, 0.3f));
    ASSERT_EQ(constant.colors().size(), 2u);
    EXPECT_EQ(constant.colors()[1].color, (stage::Color{1, 0.5f, 0.5f}));
    EXPECT_EQ(constant.colors()[1].time, 1);
    ASSERT_EQ(constant.alphas().size(), 2u);
    EXPECT_EQ(constant.alphas()[1].alpha, 0.3f);

    // Alpha mode 5 is read as keys: the first alpha is 1 from the array and not the constant 0.3.
    const stage::Gradient gradient = convert(colors(1, zeroToOne), alphas(5, 0.3f));
    EXPECT_EQ(gradient.colors()[1].color, (stage::Color{1, 0.5f, 0.5f}));
    EXPECT_EQ(gradient.colors()[1].time, 0.75f);
    EXPECT_EQ(gradient.alphas()[0].alpha, 1);
    EXPECT_EQ(gradient.alphas()[0].time, 0.25f);
}

TEST(Convert, ModesOfTheLowerSideChooseTheKindOfGradient) {
    using enum stage::MinMaxGradient::Mode;
    const stage::Color lower{1, 0.5f, 0.5f, 0.2f}, opaque{1, 0.5f, 0.5f, 1};
    const struct {
        int colorMode, alphaMode;
        std::optional<stage::MinMaxGradient::Mode> kind;
        stage::Color lower, upper;
    } cases[] = {
        {0, 0, color, lower, lower},
        {0, 1, gradient, opaque, opaque},
        {1, 0, gradient, lower, lower},
        {3, 1, gradient, opaque, opaque},
        {2, 0, twoColors, lower, {0, 0.5f, 0.5f, 0.8f}},
        {2, 2, twoColors, lower, {0, 0.5f, 0.5f, 0.8f}},
        {3, 0, twoGradients, lower, {0, 0.5f, 0.5f, 1}},
        {0, 2, std::nullopt, {}, {}},
        {4, 0, std::nullopt, {}, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << "colour mode " << c.colorMode << ", alpha mode " << c.alphaMode);
        // The upper sides carry mode 9 and the record itself a 7, yet only the lower modes choose
        // the kind. In row {3, 0} the lower colour is red 1 with the constant alpha 0.2, and the
        // upper one is red 0 with the first key's alpha 1, not its constant 0.8.
        const auto range = convert(sColorGradientVector2{7, colors(c.colorMode, oneToZero), colors(9, zeroToOne),
                                                         alphas(c.alphaMode, 0.2f), alphas(9, 0.8f)});
        ASSERT_EQ(range.has_value(), c.kind.has_value());
        if (!range) continue;
        EXPECT_EQ(range->mode, *c.kind);
        EXPECT_EQ(range->at(0, 0), c.lower);
        EXPECT_EQ(range->at(0, 1), c.upper);
    }
    // A record that the engine left empty has no arrays to read.
    EXPECT_EQ(convert(sColorGradientVector2{})->at(0), stage::Color::clear);
}

TEST(Convert, ReadsCurvesKeyByKey) {
    const TestEngine engine;
    void* const curve = engine->create(kType_sCurve);
    EXPECT_TRUE(convert(sCurve(curve)).keys().empty());

    engine->set(curve, "keyframeSize", 2);
    // Key 1 becomes {1, 10, 0.5, 2}: four different numbers, so swapped fields would show.
    engine->set(curve, "keyframeAt", [](const standin::Arguments& arguments) {
        const float i = arguments[0].as<float>();
        return sKeyframe{i, 10 * i, 0.5f, i + 1};
    });
    const stage::Curve converted = convert(sCurve(curve));
    ASSERT_EQ(converted.keys().size(), 2u);
    const stage::CurveKey& last = converted.keys()[1];
    EXPECT_EQ(last.time, 1);
    EXPECT_EQ(last.value, 10);
    EXPECT_EQ(last.inTangent, 0.5f);
    EXPECT_EQ(last.outTangent, 2);
}

TEST(Convert, ModesOfFloatCurves) {
    using enum stage::MinMaxCurve::Mode;
    const struct {
        int given;
        std::optional<stage::MinMaxCurve::Mode> kind;
        float lower, upper;
    } cases[] = {
        {0, twoConstants, 2, 6}, {1, curve, 10, 10},      {2, curve, 10, 10},       {3, constant, 6, 6},
        {4, twoCurves, 10, 0},   {5, std::nullopt, 0, 0}, {-1, std::nullopt, 0, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.given);
        // The rows differ only in the mode. At time 1, past the last key at 0.75, the first curve
        // gives 1 scaled by 10 and the second gives 0. Mode 3 takes the second constant, 6, for
        // both ends.
        const auto range =
            convert(sMinMaxCurveVector2{c.given, 2, 6, 2, 10, zeroToOne, times, 2, 0, 0, 3, oneToZero, times});
        ASSERT_EQ(range.has_value(), c.kind.has_value());
        if (!range) continue;
        EXPECT_EQ(range->mode, *c.kind);
        EXPECT_EQ(range->at(1, 0), c.lower);
        EXPECT_EQ(range->at(1, 1), c.upper);
    }
}

} // namespace
} // namespace engine
