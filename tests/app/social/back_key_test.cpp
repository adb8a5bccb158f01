// What the phone's back key does in a game: it closes what lies on top, one thing after the other, and then asks.
#include "app/screens/dialog_stack.h"
#include "app/social/game_quit_menu.h"
#include "app/social/notifications.h"
#include "app/social/private_room_setting_dialog.h"
#include "app/social/quit_dialogs.h"
#include "social_test.h"

using namespace app;

namespace {

class BackKey : public SocialTest {
protected:
    BackKey() { run(true); }
    // Three frames let the message be handled before anything is checked; a dialog that fades out
    // needs further steps from the caller.
    void press() {
        shell.send("msg_native_on_back_press", {});
        step(3);
    }
    bool engineHeard() const {
        const auto calls = engine->calls();
        return std::ranges::count(calls, "triggerBackButtonLuaEvent", &standin::Call::name);
    }
};

TEST_F(BackKey, ClosesWhatLiesOnTop) {
    namespace Kind = DialogViewConst;
    // The menu lies below all six dialogs. It has to be there after each press, which shows that
    // one press takes one layer and not the menu with it.
    UIMenu::instance()->triggerMenu();
    for (const DialogViewInfo* const kind :
         {&Kind::SettingDialog, &Kind::FriendInvitationDialog, &Kind::SquadInvitationDialog,
          &Kind::PrivateRoomSettingDialog, &Kind::PaymentDialog, &Kind::PopUpDialog}) {
        SCOPED_TRACE(kind->PrefabPath);
        const auto dialog = DialogStack::Instance().Push(*kind);
        step(2);
        press();
        step(20); // some fade out
        // The reference turns false once its object is destroyed, so a constant can be asked again
        // after the press.
        EXPECT_FALSE(dialog);
        EXPECT_TRUE(GameQuitMenu::instance());
    }
    press();
    EXPECT_FALSE(GameQuitMenu::instance());

    const auto update = DialogStack::Instance().Push(Kind::UpdateRemindDialog);
    press();
    EXPECT_FALSE(update);

    backend.people.invite(records::InviteType::ROOM_INVITATION, "2", "market");
    tell();
    const auto invitation = stage::findComponent<NotificationDialog>();
    ASSERT_TRUE(invitation);
    // Reading the requests also empties the list, so what is found below was sent after this
    // point.
    asked();
    press();
    EXPECT_FALSE(invitation);
    EXPECT_THAT(asked(), testing::Contains("rejectInvite"));
    EXPECT_FALSE(stage::findComponent<QuitGameDialog>());
}

TEST_F(BackKey, AsksBeforeTheGameIsLeft) {
    const auto question = [] { return stage::findComponent<QuitGameDialog>(); };
    // Three presses in a row: the first brings the question, the second takes it away and leaves
    // the menu, the third closes the menu.
    press();
    EXPECT_TRUE(question());
    press();
    EXPECT_FALSE(question()) << "that is a no";
    EXPECT_TRUE(GameQuitMenu::instance()) << "where he finds all other ways";
    press();
    EXPECT_FALSE(GameQuitMenu::instance());
    EXPECT_FALSE(engineHeard());

    run(false);
    press();
    EXPECT_FALSE(question());
    EXPECT_TRUE(engineHeard()) << "on the way to a game";
}

TEST_F(BackKey, LosesNothingThatIsWritten) {
    UIMenu::instance()->triggerMenu();
    const auto room = DialogStack::Instance().Push<PrivateRoomSettingDialog>(DialogViewConst::PrivateRoomSettingDialog);
    room->m_passwordInput->setText("reef");
    // The presses take turns: the first raises the alert, the second closes it, the third raises
    // it again. The room dialog stays through all three with its text.
    for (const bool asks : {true, false, true}) {
        press();
        ASSERT_TRUE(room);
        EXPECT_EQ(room->m_alertDialog->active(), asks);
        EXPECT_EQ(room->m_passwordInput->text(), "reef");
    }
}

} // namespace
