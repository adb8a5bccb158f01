/*
 * Broadcasts events to a controller and checks that it hears those from its ListEvent, and only
 * until its object is destroyed.
 */
#include "app/screens/ui_view_ctrl.h"
#include "stage/scene/scene_object.h"
#include "support/app.h"
#include <gmock/gmock.h>

namespace {

using foundation::EventUtil::EventType;

struct Purse : app::UiViewCtrl {
    std::vector<int> heard;

    std::vector<EventType> ListEvent() const override { return {EventType::kCurrencyChange, EventType::kOnQuitGame}; }
    void OnEvent(EventType type, Arguments arguments) override {
        // Only the currency event is sent with arguments here, so arguments[1] is read for it
        // alone: {1, 600} is recorded as 600, quitting as 0.
        heard.push_back(type == EventType::kCurrencyChange ? arguments[1].as<int>() : 0);
    }
};

class UiViewCtrl : public AppTest {};

TEST_F(UiViewCtrl, HearsWhatItListsWhileItIsThere) {
    const auto purse = stage::newObject("purse")->add<Purse>();
    // Keeps heard readable after the object is destroyed.
    const auto held = stage::hold(purse);
    foundation::EventUtil::Broadcast(EventType::kCurrencyChange, {1, 600});
    foundation::EventUtil::Broadcast(EventType::kOnJoinGame);
    foundation::EventUtil::Broadcast(EventType::kOnQuitGame);
    stage::destroy(purse->object());
    foundation::EventUtil::Broadcast(EventType::kOnQuitGame);
    EXPECT_THAT(held->heard, testing::ElementsAre(600, 0));
}

} // namespace
