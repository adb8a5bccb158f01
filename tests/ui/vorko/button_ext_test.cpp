// What an extended button tells, with frames stepped by hand.
#include "audio/audio_manager.h"
#include "support/ui.h"
#include "ui/vorko/button_ext.h"
#include <gmock/gmock.h>

using namespace stage;
using testing::ElementsAre;
using testing::IsEmpty;
using ui::ButtonExt;

namespace {

// Notes the name of each event in `told`, in the order of arrival. Tests call the button's pointer
// handlers directly with `data`, let frames pass with wait, and compare what news returns, so both
// the events and their order are checked.
class ButtonExtTest : public AppTest {
protected:
    ButtonExtTest() {
        const auto tell = [this](Event<>& event, const char* name) {
            event.add([this, name] { told.push_back(name); });
        };
        tell(button->onClick, "click");
        tell(button->onLongPress, "long");
        tell(button->onDoubleClick, "double");
        tell(button->onDown, "down");
        tell(button->onUp, "up");
        tell(button->onEnter, "enter");
        tell(button->onExit, "exit");
        step();
    }
    // The body runs while all members still exist. Left to the members' own destruction, `told`
    // would go first, being declared last, and a late "up" would be written to a dead list.
    ~ButtonExtTest() override { destroy(button->object()); } // one that is held tells that, too

    // Frames of a quarter of a second, whose sums are exact.
    void wait(int frames) {
        while (frames-- > 0) app.step(0.25);
    }
    // Empties the list as well, so each check sees just what came since the one before.
    std::vector<std::string> news() { return std::exchange(told, {}); }

    Ref<ButtonExt> button = newObject("button")->add<ButtonExt>();
    PointerData data;
    std::vector<std::string> told;
};

} // namespace

TEST_F(ButtonExtTest, TellsOfLongPresses) {
    button->onPointerDown(data);
    EXPECT_THAT(news(), ElementsAre("down"));
    // Six frames are 1.5 seconds, exactly the time to wait; the seventh makes it 1.75 and brings
    // the event.
    wait(6);
    EXPECT_THAT(news(), IsEmpty()) << "exactly the time is not longer";
    wait(1);
    EXPECT_THAT(news(), ElementsAre("long"));
    // Unless onLongContinue is set, a press tells of this once, even when held five seconds more.
    wait(20);
    EXPECT_THAT(news(), IsEmpty());
    button->onPointerUp(data);
    EXPECT_THAT(news(), ElementsAre("up"));

    button->onLongContinue = true;
    // The button was released just now. Without a pause the next press could count as the second
    // of a double click.
    wait(4);
    button->onPointerDown(data);
    // Twice the seven frames that one long press takes, so two are told.
    wait(14);
    EXPECT_THAT(news(), ElementsAre("down", "long", "long"));
    button->onPointerUp(data);
    wait(20);
    EXPECT_THAT(news(), ElementsAre("up"));

    button->onLongWaitTime = -1;
    button->onPointerDown(data);
    wait(2);
    EXPECT_THAT(news(), ElementsAre("down", "long", "long", "long")) << "one a frame";
}

TEST_F(ButtonExtTest, TellsOfDoubleClicksAtTheSecondPress) {
    // The second press comes half a second after the first and makes a double click, told between
    // its own "down" and "up". The third follows 0.75 seconds later and is a plain press again.
    for (const int pause : {0, 2, 3}) { // frames
        wait(pause);
        button->onPointerDown(data);
        button->onPointerUp(data);
    }
    EXPECT_THAT(news(), ElementsAre("down", "up", "down", "double", "up", "down", "up"));
}

TEST_F(ButtonExtTest, ReactsOnlyToTheLeftAndWhileItMay) {
    std::vector<std::string> sounds;
    audio::AudioManager::playSoundEvent().add([&](const std::string& name) {
        // The sound is noted in both lists: `sounds` keeps the name asked for, and `told` shows
        // that it comes before the click.
        sounds.push_back(name);
        told.push_back("sound");
    });
    button->customEventName = "ui_click";
    button->onPointerClick(data);
    EXPECT_THAT(news(), ElementsAre("sound", "click"));
    EXPECT_THAT(sounds, ElementsAre("ui_click"));

    button->onPointerExit(data);
    EXPECT_THAT(news(), IsEmpty()) << "it never came";
    button->setInteractable(false);
    button->onPointerEnter(data);
    button->onPointerDown(data);
    button->onPointerUp(data);
    button->onPointerClick(data);
    // 2.5 seconds would be enough for a long press, had the press been accepted. While the button
    // is not interactable, only coming and going are told.
    wait(10);
    button->onPointerExit(data);
    EXPECT_THAT(news(), ElementsAre("enter", "exit"));

    button->setInteractable(true);
    data.button = PointerButton::right;
    button->onPointerDown(data);
    button->onPointerClick(data);
    EXPECT_THAT(news(), IsEmpty());
}

// Else the player's car would go on for ever.
TEST_F(ButtonExtTest, TellsThatItIsUpWhateverHasBecomeOfIt) {
    button->onPointerDown(data);
    PointerData other;
    other.id = 5;
    button->onPointerDown(other);
    button->onPointerUp(other);
    EXPECT_THAT(news(), ElementsAre("down")) << "the first finger holds it";
    // The release must be told even if the button was switched off in the middle of the press,
    // since "down" has been told already.
    button->setInteractable(false);
    button->onPointerUp(data);
    EXPECT_THAT(news(), ElementsAre("up"));

    button->setInteractable(true);
    // 0.75 seconds, so that this press is not the second of a double click.
    wait(3);
    button->onPointerDown(data);
    // Deactivating ends the press at once, with no frame between.
    button->object()->setActive(false);
    EXPECT_THAT(news(), ElementsAre("down", "up"));
    button->object()->setActive(true);
    // The finger lifts only now, but "up" was told on deactivating and must not come twice. Nor
    // may the old press go on to a long one.
    button->onPointerUp(data);
    wait(10);
    EXPECT_THAT(news(), IsEmpty());
    EXPECT_FALSE(button->IsDown());
}

TEST_F(ButtonExtTest, IsNotConfusedByAnotherThumbThatBrushesOverIt) {
    PointerData other;
    other.id = 5;
    button->onLongContinue = true;
    button->onPointerEnter(data);
    button->onPointerDown(data);
    wait(7);
    EXPECT_THAT(news(), ElementsAre("enter", "down", "long"));
    // onLongContinue would bring further long presses in the next five seconds, but not while the
    // button may not react.
    button->setInteractable(false);
    // The button counts as entered as long as one finger is over it, so a second that comes and
    // goes tells nothing; "exit" waits for the first.
    button->onPointerEnter(other);
    button->onPointerExit(other);
    wait(20);
    EXPECT_THAT(news(), IsEmpty()) << "it presses nothing now, and the first is still there";
    EXPECT_TRUE(button->IsEnter());
    button->onPointerUp(data);
    button->onPointerExit(data);
    EXPECT_THAT(news(), ElementsAre("up", "exit"));
}

using TouchedButtonExt = TouchTest;

// Goes the whole way from the platform's touches through the event system, where the tests above
// call the handlers themselves.
TEST_F(TouchedButtonExt, LetsGoWhenTheAppComesBack) {
    const auto button = image("button", {0, 0, 100, 100}, canvas->object())->object()->add<ButtonExt>();
    for (const int id : {0, 5}) { // any finger may press it then
        platform.input.touch({.position = {50, 50}, .fingerId = id});
        step();
        system->step();
        EXPECT_TRUE(button->IsDown());
        // The test reports no lifted finger. Losing the focus and getting it back must end the
        // press by itself, or the button would still belong to finger 0 and ignore finger 5 in the
        // second round.
        app.setFocused(false);
        step();
        app.setFocused(true);
        step();
        system->step();
        EXPECT_FALSE(button->IsDown());
    }
}
