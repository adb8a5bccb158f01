/*
 * Registers handlers on the shared event bus and records their calls, to fix what happens when the
 * chain of handlers changes or breaks during a broadcast. The bus outlives a test, so handlers
 * that refer to locals have to be taken off before the end.
 */
#include "foundation/event_bus.h"
#include "support/app.h"
#include <gmock/gmock.h>

namespace {

namespace EventUtil = foundation::EventUtil;
using enum EventUtil::EventType;
using testing::ElementsAre;

class EventBus : public AppTest {};

TEST_F(EventBus, RemovesEveryRegistrationOfAHandler) {
    int calls = 0;
    const EventUtil::EventCallback handler = [&](EventUtil::Arguments) { ++calls; };
    EventUtil::Register(kCurrencyChange, handler);
    EventUtil::Register(kCurrencyChange, handler);
    EventUtil::Broadcast(kCurrencyChange);
    EXPECT_EQ(calls, 2);
    EventUtil::Remove(kCurrencyChange, handler);
    // Removing from an event that has no handlers does nothing.
    EventUtil::Remove(kOnJoinGame, handler);
    EXPECT_FALSE(EventUtil::Has(kCurrencyChange));
    EventUtil::Broadcast(kCurrencyChange);
    EXPECT_EQ(calls, 2);
}

TEST_F(EventBus, ARoundKeepsToTheChainItBeganWith) {
    std::vector<std::string> calls;
    const EventUtil::EventCallback last = [&](auto arguments) { calls.push_back("last" + arguments[0].toText()); };
    EventUtil::Register(kOnQuitGame, [&](auto) {
        calls.push_back("first");
        // The round under way still calls the old last, and only once. The newly registered one
        // waits for the next broadcast.
        EventUtil::Clear();
        EventUtil::Register(kOnQuitGame, last);
    });
    EventUtil::Register(kOnQuitGame, last);
    EventUtil::Broadcast(kOnQuitGame, {1, "text"});
    EXPECT_THAT(calls, ElementsAre("first", "last1"));
    EventUtil::Broadcast(kOnQuitGame, {2});
    EXPECT_THAT(calls, ElementsAre("first", "last1", "last2"));

    EventUtil::Clear();
    EventUtil::Register(kOnQuitGame, [](auto) { throw stage::Error("a broken handler"); });
    EventUtil::Register(kOnQuitGame, last);
    // The exception reaches the caller and ends the round, so last is not called and the count
    // stays at 3.
    EXPECT_THROW(EventUtil::Broadcast(kOnQuitGame, {3}), stage::Error);
    EXPECT_EQ(calls.size(), 3);
    EventUtil::Clear();
}

} // namespace
