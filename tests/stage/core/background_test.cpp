/*
 * Runs work on other threads with background and brings results back through Task::get, co_await
 * or actions posted with toMainThread. Errors travel the same way as results, except in posted
 * actions and runOnWorker, where they go to the log. Posted actions wait until deliverPosted is
 * called.
 */
#include "stage/core/background.h"
#include "stage/core/routine.h"
#include <gmock/gmock.h>
#include <thread>

using namespace stage;

TEST(Background, GivesTheResultOrTheError) {
    const auto caller = std::this_thread::get_id();
    Task<bool> elsewhere = background([=] { return std::this_thread::get_id() != caller; });
    EXPECT_TRUE(elsewhere.get());
    EXPECT_THROW(elsewhere.get(), Error) << "a result is given once";
    auto failing = background([] { throw KeyMissing("x"); });
    EXPECT_THROW(failing.get(), KeyMissing);
}

TEST(Background, BlockedWorkHoldsUpNoOther) {
    std::atomic<int> turn = 0;
    std::vector<Task<void>> chain;
    // Started from 19 down to 0, while task i waits for turn to equal i. The first nineteen
    // therefore block until the last one runs, and a pool with fewer than twenty threads that did
    // not grow would hang here.
    for (int i = 20; i-- > 0;)
        chain.push_back(background([&turn, i] {
            // wait returns once turn differs from the value last seen, and the loop then checks
            // whether it is this task's number.
            for (int now; (now = turn) != i;) turn.wait(now);
            ++turn;
            turn.notify_all();
        }));
    for (Task<void>& task : chain) task.get();
    EXPECT_EQ(turn, 20);
}

TEST(Background, RoutinesAwaitTasks) {
    const auto sum = []() -> Routine<int> {
        const int first = co_await background([] { return 40; });
        Task<int> second = background([] { return 2; });
        co_return first + co_await second;
    };
    EXPECT_EQ(sum().runToEnd(), 42);
    const auto failing = []() -> Routine<> { co_await background([] { throw KeyMissing("x"); }); };
    EXPECT_THROW(failing().runToEnd(), KeyMissing);
}

TEST(Background, PostedActionsArriveInOrderBetweenFrames) {
    std::vector<int> order;
    background([&] {
        for (int i = 0; i < 3; ++i)
            toMainThread([&, i] {
                order.push_back(i);
                // Posted during a delivery, this waits for the next one, so 3 is missing from the
                // first result. The error thrown by action 1 does not keep action 2 from running.
                if (i == 0) toMainThread([&] { order.push_back(3); });
                if (i == 1) throw Error("goes to the log");
            });
    }).get();
    EXPECT_TRUE(order.empty());
    deliverPosted();
    EXPECT_THAT(order, testing::ElementsAre(0, 1, 2));
    deliverPosted();
    EXPECT_THAT(order, testing::ElementsAre(0, 1, 2, 3));
}

TEST(BackgroundDeathTest, TheProgramEndsThoughAWorkerWaitsForTheMainThread) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto quit = [] {
        // Static, because the worker still reads it while std::exit is running. Nothing delivers
        // the posted action, so the worker's loop never ends by itself.
        static std::atomic<bool> answered = false;
        runOnWorker([] { throw Error("goes to the log"); });
        runOnWorker([] {
            toMainThread([] { answered = true; });
            while (!answered) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        });
        std::exit(0);
    };
    EXPECT_EXIT(quit(), testing::ExitedWithCode(0), "");
}
