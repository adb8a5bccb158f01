/*
 * Runs small coroutines and watches when their bodies execute. A routine stays suspended until
 * step() resumes it, and then runs to its next co_yield, frame wait or end. runToEnd() hands over
 * the co_return value, and whatever escapes the body is thrown out of the step that reached it.
 */
#include "stage/core/routine.h"
#include <gtest/gtest.h>
#include <string>

using namespace stage;

namespace {

Routine<int> doubled(int value, int waits) {
    for (int i = 0; i < waits; ++i) co_await nextFrame();
    co_return 2 * value;
}
Routine<> failing() {
    co_await nextFrame();
    throw FormatError("inner");
}

TEST(Routine, DoesNothingUntilStepped) {
    std::string text;
    // The string comes as a parameter because the coroutine keeps a copy of its parameters, while
    // a capture would live only as long as the lambda object.
    auto write = [](std::string* text) -> Routine<> {
        *text += "a";
        co_yield 0.5f;
        *text += "b";
    };
    Routine<> routine = write(&text);
    EXPECT_EQ(text, "");
    routine.step();
    EXPECT_EQ(text, "a");
    EXPECT_EQ(routine.progress(), 0.5f);
    EXPECT_FALSE(routine.done());
    routine.step();
    EXPECT_EQ(text, "ab");
    EXPECT_TRUE(routine.done());
}

TEST(Routine, AwaitsOthersWithTheirResultsAndErrors) {
    auto outer = [](std::string* seen) -> Routine<int> {
        int sum = co_await doubled(3, 0);
        // 6 comes without a wait and 8 after two frames, hence 14.
        sum += co_await doubled(4, 2);
        try {
            co_await failing();
        } catch (const FormatError& error) { *seen = error.what(); }
        co_return sum;
    };
    std::string seen;
    EXPECT_EQ(outer(&seen).runToEnd(), 14);
    EXPECT_EQ(seen, "inner");
    Routine<> alone = failing();
    alone.step();
    EXPECT_THROW(alone.step(), FormatError);

    auto late = [](Routine<int> begun) -> Routine<int> {
        // Without waits this step finishes the routine, and awaiting it still gives 10. With one
        // wait it is left half run, and awaiting it then is an ArgumentError.
        begun.step();
        co_return co_await std::move(begun);
    };
    EXPECT_EQ(late(doubled(5, 0)).runToEnd(), 10);
    EXPECT_THROW(late(doubled(5, 1)).runToEnd(), ArgumentError);
}

// A loop over routines that never wait must not grow the stack.
TEST(Routine, ManyTurnsWithoutWaiting) {
    auto loop = []() -> Routine<int> {
        int sum = 0;
        for (int i = 0; i < 100'000; ++i) sum += co_await doubled(1, 0);
        co_return sum;
    };
    EXPECT_EQ(loop().runToEnd(), 200'000);
}

TEST(Routine, FreedWhileWaitingInside) {
    auto outer = [](std::shared_ptr<int> held) -> Routine<> {
        co_await doubled(*held, 5);
        *held = 0;
    };
    auto held = std::make_shared<int>(7);
    {
        Routine<> routine = outer(held);
        routine.step();
        EXPECT_GT(held.use_count(), 1);
    }
    // Destroying the outer routine also frees the parameter copy it held while the inner one was
    // waiting. The 7 proves that the rest of the body never ran.
    EXPECT_EQ(held.use_count(), 1);
    EXPECT_EQ(*held, 7);
}

} // namespace
