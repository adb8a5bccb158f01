/*
 * Raises an `Event<int>` and reads the order of calls from the shared `heard` list, to which the
 * listeners append. `raise` empties that list first, so each result holds one round only. The
 * cases change the event from inside a round, take listeners out by equality, throw from a
 * listener and free the event while it is calling.
 */
#include "stage/core/event.h"
#include <gmock/gmock.h>

using namespace stage;
using testing::ElementsAre;

namespace {

struct Ear : Referable {
    explicit Ear(std::vector<int>& heard) : heard(heard) {}
    void hear(int what) { heard.push_back(what); }
    void hearTwice(int what) { heard.insert(heard.end(), {what, what}); }
    std::vector<int>& heard;
};

struct EventTest : testing::Test {
    std::vector<int> raise(int what) {
        heard.clear();
        event(what);
        return heard;
    }
    std::vector<int> heard;
    Event<int> event;
};

TEST_F(EventTest, ARoundWalksThoseItBeganWith) {
    const auto ear = std::make_shared<Ear>(heard), held = std::make_shared<Ear>(heard);
    const Callback<int> late = [this](int) { heard.push_back(100); };
    const Callback<int> removed = [this](int) { heard.push_back(200); };
    // Only the value 1 triggers the changes, so the second round, raised with 2, shows their
    // effect without repeating them.
    event.add([&](int what) {
        heard.push_back(-what);
        if (what != 1) return;
        event.add(late);
        event.remove(removed);
        ear->retire();
        held->retire();
    });
    event.add({ear.get(), &Ear::hear}); // as with `this`
    event.add({held, &Ear::hear});
    event.add(removed);
    // `ear` came as a plain pointer and is silent once retired, while `held` came as a shared
    // pointer and gives the 1. `removed` still gives 200 and `late` waits for the next round.
    EXPECT_THAT(raise(1), ElementsAre(-1, 1, 200)) << "the held one still hears";
    EXPECT_THAT(raise(2), ElementsAre(-2, 2, 100));
    EXPECT_EQ(event.listeners().size(), 3u) << "the dead one is dropped";
}

TEST_F(EventTest, TakesOutTheLastEqualOne) {
    const auto ear = std::make_shared<Ear>(heard);
    const Ref<Ear> ref = ear.get();
    const Callback<int> function = [this](int) { heard.push_back(0); };
    event.add({ref, &Ear::hear});
    event.add(function);
    event.add({ref, &Ear::hear});
    event.remove({ref, &Ear::hearTwice}); // not there
    // A second lambda with the same body is not equal to `function`, so nothing goes and the 0
    // stays in the round.
    event.remove([this](int) { heard.push_back(0); });
    EXPECT_THAT(raise(1), ElementsAre(1, 0, 1));
    // Had the first equal one gone instead, the round would be 0, 1.
    event.remove({ref, &Ear::hear});
    EXPECT_THAT(raise(1), ElementsAre(1, 0));
    ear->retire();
    event.remove({ref, &Ear::hear}); // a dead one is still told apart
    EXPECT_THAT(event.listeners(), ElementsAre(function));
    event.remove(function);
    EXPECT_TRUE(event.empty());
}

TEST_F(EventTest, AnErrorEndsTheRoundAndReachesTheRaiser) {
    event.add([](int) { throw KeyMissing("x"); });
    event.add([this](int what) { heard.push_back(what); });
    EXPECT_THROW(event(1), KeyMissing);
    EXPECT_THAT(heard, ElementsAre());
}

// An event may go with the object that raises it.
TEST_F(EventTest, AListenerMayFreeTheEvent) {
    auto own = std::make_unique<Event<int>>();
    own->add([&](int) { own = nullptr; });
    // `own` is already null when this runs, so the round must not depend on the event still being
    // there.
    own->add([this](int what) { heard.push_back(what); });
    (*own)(3);
    EXPECT_THAT(heard, ElementsAre(3));
}

} // namespace
