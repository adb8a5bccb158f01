/*
 * Checks that a Value gives back exactly the type put into it through as(), while toText(),
 * toNumber() and toWhole() convert. It also compares two equally seeded Random objects draw by
 * draw, to show that they repeat each other and keep to their ranges.
 */
#include "stage/core/random.h"
#include "stage/core/value.h"
#include "support/print_maths.h"
#include <gtest/gtest.h>
#include <limits>

namespace stage {
namespace {

struct Lamp : Referable {};
struct Door : Referable {};

TEST(Value, KeepsItsExactKind) {
    const Value whole = 5;
    EXPECT_TRUE(whole.is<std::int32_t>());
    EXPECT_EQ(whole.as<int>(), 5);
    // Even a lossless widening is refused, so a caller has to name the stored type or ask for a
    // conversion.
    EXPECT_THROW(whole.as<std::int64_t>(), CastError);
    EXPECT_THROW(whole.as<float>(), CastError);
    EXPECT_THROW(whole.as<std::string>(), CastError);
    EXPECT_FALSE(Value(OptText()).as<OptText>());
    EXPECT_EQ(Value("a").as<OptText>(), "a");
    EXPECT_EQ(Value(Vector3(1, 2, 3)).as<Vector3>(), Vector3(1, 2, 3));

    const auto lamp = std::make_shared<Lamp>();
    const Value ref = Ref<Lamp>(lamp.get());
    EXPECT_EQ(ref.as<Ref<Lamp>>(), Ref<Lamp>(lamp.get()));
    EXPECT_THROW(ref.as<Ref<Door>>(), CastError);
    lamp->retire();
    // Once the lamp is retired the reference counts as null, and null fits a Ref of any type. The
    // same cast threw while the lamp was alive.
    EXPECT_FALSE(ref.as<Ref<Door>>());

    const Value shared = std::make_shared<std::string>("s");
    EXPECT_EQ(*shared.as<std::shared_ptr<std::string>>(), "s");
    EXPECT_THROW(shared.as<std::shared_ptr<int>>(), CastError);
    // An empty Value likewise reads as a null pointer instead of throwing.
    EXPECT_FALSE(Value().as<std::shared_ptr<int>>());
}

TEST(Value, BecomesTextAndNumber) {
    const auto gone = std::make_shared<Lamp>();
    const Ref<Lamp> dead = gone.get();
    gone->retire();
    const struct {
        Value value;
        const char* text;
        double number;
        std::int64_t whole;
    } cases[] = {
        {{}, "", 0, 0},
        {true, "True", 1, 1},
        {0.1f, "0.1", 0.1f, 0},
        {2.5, "2.5", 2.5, 2},
        {-3.5, "-3.5", -3.5, -4},
        {"7", "7", 7, 7},
        {std::int64_t(9007199254740993), "9007199254740993", 9007199254740992., 9007199254740993},
    };
    // toWhole() rounds down, not towards zero, so -3.5 gives -4. The last case is 2^53 + 1, which
    // no double can hold: toNumber() ends in 992, while toWhole() keeps 993 because it does not go
    // through a double.
    for (const auto& [value, text, number, whole] : cases) {
        EXPECT_EQ(value.toText(), text);
        EXPECT_EQ(value.toNumber(), number) << text;
        EXPECT_EQ(value.toWhole(), whole) << text;
    }
    EXPECT_EQ(Value(dead).toText(), "null");
    EXPECT_EQ(Value(Value::List{1, "a", Vector2(1, 2)}).toText(), "[1, a, (1, 2)]");
    EXPECT_EQ(Value("1.5").toNumber(), 1.5);
    // Text is parsed as a whole number here, so a fraction is an error although the double 2.5 was
    // simply rounded down.
    EXPECT_THROW(Value("1.5").toWhole(), FormatError);
    EXPECT_THROW(Value("far").toNumber(), FormatError);
    EXPECT_THROW(Value(dead).toNumber(), CastError);
    // The largest 64-bit whole number is about 9.22e18.
    EXPECT_THROW(Value(1e19).toWhole(), OverflowError);
    EXPECT_THROW(Value(std::numeric_limits<double>::quiet_NaN()).toWhole(), OverflowError);
}

TEST(Random, KeepsItsBounds) {
    Random random(1), same(1);
    bool seen[3] = {};
    for (int i = 0; i < 1000; ++i) {
        const int whole = random.between(-1, 2);
        ASSERT_TRUE(whole >= -1 && whole < 2);
        // Both generators must be asked the same questions in the same order, or their sequences
        // drift apart.
        ASSERT_EQ(whole, same.between(-1, 2));
        // Moves -1, 0 and 1 to the places 0, 1 and 2. The upper bound 2 itself is never drawn.
        seen[whole + 1] = true;
        const float part = random.between(0.5f, 0.75f);
        ASSERT_TRUE(part >= 0.5f && part <= 0.75f);
        ASSERT_EQ(part, same.between(0.5f, 0.75f));
    }
    EXPECT_TRUE(seen[0] && seen[1] && seen[2]);
    EXPECT_EQ(random.between(4, 4), 4);
    constexpr int lowest = std::numeric_limits<int>::min(), highest = std::numeric_limits<int>::max();
    // The distance between these bounds does not fit into an int, so a plain subtraction would
    // overflow.
    EXPECT_LT(random.between(lowest, highest), highest);
}

} // namespace
} // namespace stage
