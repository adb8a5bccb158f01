// People in the demo worlds, who walk without end.
#include "native/engine/object.h"
#include "native/engine/worlds/worlds.h"
#include <gmock/gmock.h>
#include <set>

namespace {

using stage::Vector3;
using standin::Pose, standin::Thing, standin::World;

// Whether somebody who stands there is in it, by more than an elbow. Its corners are left out: many things are round.
bool isIn(const Thing& thing, const Pose& stands, Vector3 feet) {
    constexpr float body = 0.2f, waist = 0.6f;
    const Vector3 half = thing.size() * thing.bounds().extents;
    // The feet, raised to the waist, are taken into the thing's own frame and measured from the
    // middle of its bounds.
    const Vector3 own =
        stands.turn.inverse() * (feet + Vector3{0, waist, 0} - stands.place) - thing.size() * thing.bounds().center;
    // An ellipse widened by the body: with half sizes of 0.3 its radius is 0.5, so 0.4 along one
    // axis is in it, while 0.4 along both gives 1.13 and is not.
    return std::abs(own.y) < half.y && std::hypot(own.x / (half.x + body), own.z / (half.z + body)) < 1;
}

TEST(Walkers, GoThroughNothing) {
    standin::Control& engine = *standinControl();
    constexpr float step = 0.2f, longestRound = 110;
    for (const char* const name : {"market", "festival", "fair", "street"}) {
        engine.restart();
        engine.set(nullptr, "secondsOfFrame", step);
        World world(engine);
        standin::worldOf(name).fill(world);
        world.show();
        world.step();
        const std::vector<Thing*> people = world.called("person");
        // People and their parts are no obstacles, or each would meet itself.
        std::set<const Thing*> theirs;
        for (const Thing* const person : people)
            for (const Thing* const part : world.whole(*person)) theirs.insert(part);
        // Poses are taken once, after the first step, so the obstacles are tested where they stood
        // then.
        std::vector<std::pair<const Thing*, Pose>> things;
        for (const Thing& thing : world.things())
            if (thing.bounds().extents != Vector3() && !theirs.contains(&thing))
                things.push_back({&thing, thing.pose()});

        // Names in a set, so that a thing met in many steps is told once.
        std::set<std::string> met;
        for (float time = 0; time < longestRound; time += step) {
            // Only those who moved in this step count, so somebody who stands or sits still within
            // a thing's bounds is no failure.
            std::vector<Vector3> before;
            for (const Thing* const person : people) before.push_back(person->pose().place);
            world.step();
            for (std::size_t i = 0; i < people.size(); ++i) {
                const Vector3 feet = people[i]->pose().place;
                for (const auto& [thing, pose] : things)
                    if (feet != before[i] && isIn(*thing, pose, feet))
                        met.insert(engine.get(thing->entity, "name").as<std::string>());
            }
        }
        EXPECT_THAT(met, testing::IsEmpty()) << "in " << name;
        world.release();
    }
    engine.restart();
}

} // namespace
