// The demo phone's keyboard over whatever the client shows.
#include "app/screens/dialog_stack.h"
#include "app/screens/set_user_nickname.h"
#include "diagnostics/tools.h"
#include "host/host_callbacks.h"
#include "hub.h"
#include "stage/ui/event_system.h"
#include "stage/ui/input_field.h"
#include "support/random_play.h"

namespace {

using client::Keyboard;
using stage::InputField;
using stage::Ref;

// Types by tapping the keys of the phone's keyboard instead of setting the text, so the tests
// cover the way from the finger to the field.
class Written : public Hub {
protected:
    // The phone's own text box is none of the client's.
    Ref<InputField> fieldOnScreen() const {
        // A field that is not read-only counts as the client's, and the first one found wins. With
        // none, the result is an empty Ref.
        for (const auto& field : stage::findComponents<InputField>())
            if (!field->readOnly) return field;
        return {};
    }
    void write(std::u32string_view keys) {
        for (const char32_t key : keys) {
            // In a helper, ASSERT ends only write itself: the test goes on with a shorter text and
            // fails at its comparison.
            ASSERT_TRUE(keyboard().key(key)) << int(key);
            tap(&keyboard().key(key)->rect());
        }
    }
    Keyboard& keyboard() const { return *guest->phone->keyboard; }
};

TEST_F(Written, EachKindOfFieldHasAKeyboard) {
    const struct {
        const char *what, *game;
        void (*open)();
    } cases[] = {
        {"sandbox UI", "kiosk", [] {}},
        {"Vorko UI", "regatta", [] {}},
        {"dialog of the app", "windmill",
         [] { app::DialogStack::Instance().Push<app::SetUserNickname>(app::DialogViewConst::SetUserNickname); }},
        {"developer's tool", "windmill",
         [] {
             for (const auto& tool : diagnostics::tools())
                 if (tool.name == std::string("console")) tool.open();
         }},
    };
    for (const auto& [what, game, open] : cases) {
        SCOPED_TRACE(what);
        ASSERT_EQ(enter(game), "");
        host::HostCallbacks::enableRenderUpdate(false); // nobody looks
        open();
        step(2);
        const auto field = fieldOnScreen();
        ASSERT_TRUE(field);
        EXPECT_FALSE(keyboard().isShown());
        field->setText("");
        tap(&field->rect());
        ASSERT_TRUE(keyboard().isShown());
        // Seven taps leave three characters: ⇧ and ① write nothing, ⌫ takes back the c, and a, b
        // and 7 stay.
        write(U"ab⇧c⌫①7");
        EXPECT_EQ(field->text(), "ab7");
        tap(&keyboard().key(Keyboard::done)->rect());
        EXPECT_FALSE(keyboard().isShown());
        EXPECT_FALSE(field->editing());
        // Opened once more, so that leaving meets a keyboard in use.
        tap(&field->rect());
        EXPECT_TRUE(keyboard().isShown());
        leave(); // in the middle of it
        EXPECT_FALSE(keyboard().isShown());
        EXPECT_FALSE(platform.services.keyboard);
    }
}

// Of a long text, the box has what stands before the caret, too.
TEST_F(Written, ShowsWhereOneWrites) {
    ASSERT_EQ(enter("kiosk"), "");
    host::HostCallbacks::enableRenderUpdate(false);
    step(2);
    const auto field = fieldOnScreen();
    // The text below has 400 characters, a hundred numbers of three digits with a space after
    // each, and the carets reach to 300, so a limit would get in the way.
    field->setCharacterLimit(0);
    for (const std::size_t caret : {300u, 150u, 3u}) {
        std::string text;
        for (int i = 100; i < 200; ++i) text += std::to_string(i) + ' ';
        field->setText(text);
        field->editAt(int(caret));
        step(2);
        const auto boxes = keyboard().object()->componentsBelow<InputField>();
        // Looks for the three characters on either side of the caret. At 300 that is "74 175",
        // which occurs once in the text. A caret below 3 would make the unsigned subtraction wrap.
        EXPECT_NE(boxes.at(0)->textPart->text().find(text.substr(caret - 3, 6)), std::string::npos) << caret;
        field->finishEdit();
        step();
    }
}

// Wherever they go down on it, the client never hears of them.
TEST_F(Written, FingersOnItReachNothingBelow) {
    ASSERT_EQ(enter("kiosk"), "");
    host::HostCallbacks::enableRenderUpdate(false);
    step(2);
    const auto field = fieldOnScreen();
    tap(&field->rect());
    RandomPlay play(1);
    ASSERT_TRUE(keyboard().isShown());
    for (int i = 0; i < 200; ++i) {
        const stage::Vector2 place{float(play.below(320)), float(play.below(70))};
        // Phases are drawn without regard to what a finger did before, so one of the three may
        // move or end without having begun.
        platform.input.touch(
            {.position = place,
             .phase = play.pick({stage::TouchPhase::began, stage::TouchPhase::moved, stage::TouchPhase::ended}),
             .fingerId = play.below(3)});
        step();
        EXPECT_TRUE(platform.input.touches().empty());
        if (!field->editing()) tap(&field->rect()); // return was among them
    }
    // Had a touch gone through to the scene, the selection could have moved off the field.
    EXPECT_EQ(stage::EventSystem::current()->selected(), field->object());
}

} // namespace
