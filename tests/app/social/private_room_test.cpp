// The host of a private room changes it from the menu of his game.
#include "app/play/player_hub_manager.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/toast_msg_mgr.h"
#include "app/social/game_quit_menu.h"
#include "app/social/private_room_setting_dialog.h"
#include "social_test.h"
#include "support/random_play.h"

using namespace app;
using records::PrivacyType;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using enum GameQuitMenu::DisplayMode;

namespace {

// Games are driven from both ends: a message from the shell starts them and the engine's request
// ends them. Change requests are copied into changes on their way to the backend, which still
// handles them, so a test can check both what was sent and what became of the room.
class PrivateRoom : public SocialTest {
protected:
    PrivateRoom() {
        engine->leaveWorldsEmpty();
        // The former network is captured by value before the assignment replaces it. Reading
        // platform.network inside the lambda instead would make it call itself without end.
        platform.network = [this, network = platform.network](const stage::HttpRequest& request, auto answer) {
            const std::string query(stage::asText(request.body));
            // Without its first letter the word matches both convertPrivacyRoom and
            // privacyRoomSetName. A matching query has to contain "input:", or substr would throw.
            if (query.find("rivacyRoom") != query.npos) changes.push_back(query.substr(query.find("input:")));
            network(request, answer);
        };
    }

    // Real time goes along.
    void wait(double seconds) {
        constexpr double frame = 0.1;
        // The end is measured on clock.time, while the real time is pushed on by hand before each
        // step, so that both clocks advance by the same 0.1. A span that is no multiple of 0.1 is
        // rounded up to a whole step.
        for (const double end = platform.clock.time + seconds; platform.clock.time < end;) {
            platform.clock.setRealTime(platform.clock.realTime() + frame);
            app.step(frame);
        }
    }
    void enter(const std::string& game) {
        shell.send("msg_native_play_team_game",
                   stage::Json::object({{"gameInfo", stage::toJson(gameOf(game).info())}}).write());
        wait(2);
    }
    void leave() {
        engine->askToLeave();
        wait(1);
    }
    // The id must be one of the backend's games, since the result of the search is dereferenced
    // unchecked. The reference leads to the backend's own record, so a later read shows changes
    // made meanwhile.
    const client::Game& gameOf(const std::string& id) const {
        return *std::ranges::find(backend.rooms.games, id, &client::Game::id);
    }
    const client::Game& regatta() const { return gameOf("regatta"); }

    // Serves to open the menu and also to reach it again: tests push it, wait, and then expect a
    // second push to give the menu with what it has loaded.
    static stage::Ref<GameQuitMenu> menu() {
        return DialogStack::Instance().Push<GameQuitMenu>(DialogViewConst::GameQuitMenu);
    }
    // Needs a running game. The reference it returns turns false once the dialog is destroyed,
    // which is how the tests see that it has closed.
    auto dialog() {
        menu();
        wait(1.5); // until it knows the room
        GameQuitMenu::instance()->privateRoomSettingButton->clicked();
        return stage::findComponent<PrivateRoomSettingDialog>();
    }
    // Those that the player can read now.
    static std::vector<std::string> toasts() {
        std::vector<std::string> texts;
        for (const auto& toast : stage::findComponents<ToastTextTipView>()) texts.push_back(toast->m_TipText->text());
        return texts;
    }

    std::vector<std::string> changes; // that the backend was asked for
};

TEST_F(PrivateRoom, TellsOfBothChangesAndClosesItselfAlone) {
    enter("regatta");
    const auto settings = dialog();
    EXPECT_EQ(settings->m_roomNameInput->text(), "Sunday Sailors");
    settings->m_buttons[0]->clicked();
    settings->m_roomNameInput->setText("Monday \"Crew\"");
    settings->m_doneButton->clicked();
    ASSERT_TRUE(settings->m_alertDialog->active());
    // The second tap comes before any frame has passed. The list below has exactly two entries,
    // privacy before name, so a repeated tap must not send either change again.
    for (int tap = 0; tap < 2; ++tap) settings->m_alertDialogConfirmBtn->clicked();
    EXPECT_THAT(changes, ElementsAre(HasSubstr("ONLY_FRIEND"), HasSubstr("Monday")));
    step(3);
    EXPECT_FALSE(settings);
    ASSERT_TRUE(GameQuitMenu::instance());
    EXPECT_THAT(toasts(), ElementsAre("Change privacy success!", "PrivacyRoomSetName success!"));
    EXPECT_EQ(GameQuitMenu::instance()->m_currentPrivacyInfo.privacyType, PrivacyType::ONLY_FRIEND);
    // The new privacy is expected in the menu as soon as the dialog has closed, but the name is
    // looked for only after this wait.
    wait(1.5);
    EXPECT_EQ(GameQuitMenu::instance()->m_privateRoomName->text(), "Monday \"Crew\"");
}

TEST_F(PrivateRoom, AsksOnlyWhenSomethingHasChanged) {
    enter("regatta");
    // Makes one edit, leaves by the back button and returns the requests that this caused. The
    // exchange empties changes, so the next call starts from nothing; the room itself keeps what
    // earlier calls did to it, so the order of the cases below matters.
    const auto save = [this](const std::function<void(PrivateRoomSettingDialog&)>& edit) {
        const auto settings = dialog();
        edit(*settings);
        settings->m_backButton->clicked();
        // With nothing to save the back button may already have destroyed the dialog, and then
        // there is no question left to confirm.
        if (settings) settings->m_alertDialogConfirmBtn->clicked();
        step(3);
        EXPECT_FALSE(settings);
        return std::exchange(changes, {});
    };
    const auto nothing = [](auto&) {};
    const auto choose = [](int type) { return [type](auto& settings) { settings.m_buttons[type]->clicked(); }; };
    EXPECT_THAT(save(nothing), IsEmpty());
    EXPECT_THAT(save(choose(1)), IsEmpty()) << "it is so already";
    EXPECT_THAT(save(choose(2)), ElementsAre(HasSubstr(R"(toType: PASSWORD password: \"\")")));
    // No privacy button is pressed here: the request says PASSWORD because the case before left
    // the room in that state.
    EXPECT_THAT(save([](auto& settings) { settings.m_passwordInput->setText("reef"); }),
                ElementsAre(HasSubstr(R"(toType: PASSWORD password: \"reef\")")));
    EXPECT_THAT(save(nothing), IsEmpty());
    EXPECT_THAT(save([](auto& settings) {
                    settings.m_passwordInput->setText("reef");
                    settings.m_buttons[0]->clicked();
                }),
                ElementsAre(HasSubstr(R"(toType: ONLY_FRIEND password: \"\")")));
}

TEST_F(PrivateRoom, CanBeOpenedToAll) {
    enter("regatta");
    const auto settings = dialog();
    settings->m_buttons[0]->clicked();
    settings->m_normalButton->clicked();
    // Choosing the normal button replaces the choice of button 0, so ONLY_FRIEND is never sent.
    // The dialog must outlive the first confirmation, as it is used again before a frame is
    // stepped, and the second one must not repeat the request.
    for (int tap = 0; tap < 2; ++tap) {
        EXPECT_FALSE(settings->OnBackEvent()) << "the question is still there";
        settings->m_alertDialogConfirmBtn->clicked();
    }
    EXPECT_THAT(changes, ElementsAre(HasSubstr("toType: NONE")));
    step(3);
    EXPECT_EQ(regatta().privacy, "NONE");
    // Right after the change the menu shows no module, and eNoTeam follows once it has had time to
    // load.
    EXPECT_EQ(menu()->displayMode(), eNoModule);
    wait(1.5);
    EXPECT_EQ(menu()->displayMode(), eNoTeam) << "the players are back";
}

TEST_F(PrivateRoom, SaysWhatTheBackendRefuses) {
    enter("regatta");
    const auto rename = [this](const char* name) {
        const auto settings = dialog();
        settings->m_roomNameInput->setText(name);
        settings->m_backButton->clicked();
        settings->m_alertDialogConfirmBtn->clicked();
        step(3);
        EXPECT_FALSE(settings);
    };
    rename("");
    EXPECT_THAT(toasts(), ElementsAre("1003"));
    // Lets the first toast disappear, because the next check expects exactly one.
    wait(3);
    // A lost connection has no error text of its own to show, so a fixed message is expected. The
    // name in the backend stays as it was.
    backend.treat("privacyRoomSetName", {.cutOff = true});
    rename("Crew");
    EXPECT_THAT(toasts(), ElementsAre("Change privacy failed, please try again"));
    EXPECT_EQ(regatta().privateRoom, "Sunday Sailors");
}

TEST_F(PrivateRoom, LeavesTheNextGameAlone) {
    enter("regatta");
    const auto settings = dialog();
    settings->m_buttons[0]->clicked();
    settings->m_backButton->clicked();
    // The answer is still under way when the next game begins: leaving takes 1 second and entering
    // 2, so a delay of 5 ends about 2 seconds into the wait(4) below. The old room has to change,
    // but the new game must show neither a toast nor another mode.
    backend.treat("convertPrivacyRoom", {.delay = 5});
    settings->m_alertDialogConfirmBtn->clicked();
    leave();
    EXPECT_FALSE(settings);
    enter("windmill");
    menu();
    wait(4);
    EXPECT_EQ(regatta().privacy, "ONLY_FRIEND");
    EXPECT_EQ(menu()->displayMode(), eNoTeam);
    EXPECT_THAT(toasts(), IsEmpty());
}

class RandomHost : public PrivateRoom, public testing::WithParamInterface<unsigned>, protected RandomPlay {
protected:
    RandomHost() : RandomPlay(GetParam()) {}

    void act() {
        const auto settings = stage::findComponent<PrivateRoomSettingDialog>();
        // Cases 4 and up use settings without a check, so they may be drawn only while the dialog
        // exists; otherwise the draw has to stay below 4.
        switch (below(settings ? 8 : 4)) {
        case 0:
            // Two draws out of three do nothing, so that games last long enough for the other
            // actions to meet.
            if (below(3)) return;
            return settings::runtimeValue().isRunning() ? leave() : enter(below(3) ? "regatta" : "windmill");
        case 1:
            if (settings::runtimeValue().isRunning()) menu();
            return;
        case 2:
            // The button is pressed only while it is shown, as a player could.
            if (const auto menu = GameQuitMenu::instance())
                if (menu->privateRoomSettingButton->object()->active()) menu->privateRoomSettingButton->clicked();
            return;
        case 3: {
            // The longest delay is 4, which the wait(5) at the end of a round outlasts.
            constexpr client::Backend::Treatment treatments[] = {{.delay = 0.5}, {.delay = 4}, {.cutOff = true}};
            return backend.treat(below(2) ? "convertPrivacyRoom" : "privacyRoomSetName", pick(treatments));
        }
        case 4:
            return settings->m_roomNameInput->setText(std::to_string(below(3)));
        case 5:
            return settings->m_passwordInput->setText(below(2) ? "key" : "");
        default:
            return pick(settings->object()->componentsBelow<stage::Button>())->clicked();
        }
    }
};
INSTANTIATE_TEST_SUITE_P(Seeds, RandomHost, testing::Range(1u, 5u));

TEST_P(RandomHost, SeesHisRoomAsItIs) {
    for (int round = 0; round < 3; ++round) {
        for (int i = 0; i < 60; ++i) {
            act();
            wait(0.1 * below(5));
            // Whenever no game is running, the dialog must be gone too, even if an answer to it is
            // still due.
            if (!settings::runtimeValue().isRunning()) EXPECT_FALSE(stage::findComponent<PrivateRoomSettingDialog>());
        }
        backend.treatWell();
        // Later requests are answered normally again, and the late answers of this round come in
        // before the final comparison.
        wait(5);
        if (settings::runtimeValue().isRunning()) leave();
        EXPECT_FALSE(GameQuitMenu::instance());
        // A newly entered game makes the menu load the room afresh, so the checks below compare it
        // with the backend and not with leftovers of the random play.
        enter("regatta");
        menu();
        wait(2);
        EXPECT_EQ(nameOf(menu()->m_currentPrivacyInfo.privacyType), regatta().privacy);
        EXPECT_EQ(menu()->displayMode(), regatta().privacy == "NONE" ? eNoTeam : ePrivateRoom);
        EXPECT_EQ(menu()->m_privateRoomName->text(), regatta().privateRoom);
        leave();
    }
}

} // namespace
