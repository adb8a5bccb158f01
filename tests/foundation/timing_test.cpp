/*
 * The tests drive stamps, delayed tasks and turning objects by fixed frames, so the expected
 * values follow from a count of steps.
 */
#include "foundation/rotate.h"
#include "foundation/timing.h"
#include "stage/scene/scene_object.h"
#include "support/app.h"
#include "support/print_maths.h"

namespace {

using foundation::DelayTask;

class Timing : public AppTest {};

TEST_F(Timing, StampsEndBeforeTheyRepeat) {
    EXPECT_EQ(foundation::Clock::timestamp(), 100);
    EXPECT_EQ(foundation::Clock::timestamp(), 101);
    foundation::Clock::mTimestamp = 4294967294;
    EXPECT_EQ(foundation::Clock::timestamp(), 4294967294);
    EXPECT_THROW(foundation::Clock::timestamp(), stage::OverflowError);
    EXPECT_THROW(foundation::Clock::timestamp(), stage::OverflowError);
    // The counter is shared by the whole program, so it goes back to where it stood for later
    // tests.
    foundation::Clock::mTimestamp = 100;
}

TEST_F(Timing, DelayedTasksRunOnce) {
    int runs = 0;
    const auto object = stage::newObject("invitation");
    const auto task = object->add<DelayTask>();
    task->Delay(0, [&] { runs += 10; });
    task->Delay(0.03f, [&] { runs += 10; });
    task->Delay(0.05f, [&] { ++runs; }); // takes its place
    // Two steps make 0.04 seconds, past the replaced delays of 0 and 0.03 but short of 0.05.
    step(2);
    EXPECT_EQ(runs, 0);
    step(10);
    EXPECT_EQ(runs, 1);
    EXPECT_FALSE(task);
    EXPECT_TRUE(object);

    const auto removed = object->add<DelayTask>();
    removed->Delay(0.05f, [&] { ++runs; });
    removed->Remove();
    // Remove takes the object along, while a task that has run leaves it.
    EXPECT_FALSE(object);
    step(10);
    EXPECT_EQ(runs, 1);
}

TEST_F(Timing, RotateTurnsAtAnEvenPace) {
    const auto object = stage::newObject("wheel");
    object->setRotation(stage::Quaternion::euler(10, 20, 0));
    object->add<foundation::Rotate>();
    step(10); // 0.2 seconds
    EXPECT_EQ(object->rotation(), stage::Quaternion::euler(10, 40, 0));
}

} // namespace
