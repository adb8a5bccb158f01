// Everything at once, in random order: news, answers, menus, pages and games that begin and end.
#include "app/screens/dialog_stack.h"
#include "app/social/game_quit_menu.h"
#include "app/social/message_preview.h"
#include "social_test.h"
#include "stage/scene/world.h"
#include "support/log_recorder.h"
#include "support/random_play.h"

using namespace app;

namespace {

// Each act() makes one random move without regard to the state it meets, so a dialog may be closed
// when none is open or a squad left that was never joined. The seed comes from the test parameter,
// which lets a failing run be started again alone.
class RandomNews : public SocialTest, public testing::WithParamInterface<unsigned>, protected RandomPlay {
protected:
    RandomNews() : RandomPlay(GetParam()) {}
    std::string anyone() { return std::to_string(2 + below(12)); }
    // Any button that the player could press now.
    void press() {
        // There may be no button at all, and then there is nothing to pick from.
        const auto buttons = stage::findComponents<stage::Button>();
        if (!buttons.empty()) pick(buttons)->clicked();
    }
    void page(const char* message, const std::string& data) { TestPages::say(message, data, below(5)); }

    void act() {
        client::People& people = backend.people;
        const DialogViewInfo* const dialogs[] = {
            &DialogViewConst::GameQuitMenu, &DialogViewConst::FriendInvitationDialog,
            &DialogViewConst::SquadInvitationDialog, &DialogViewConst::SettingDialog,
            &DialogViewConst::PrivateRoomSettingDialog};
        switch (below(14)) {
        case 0:
            // Begins or goes on with a game in two draws out of three and ends it in the third.
            return run(below(3) > 0);
        case 1:
            return people.invite(records::InviteType(below(4)), anyone(), "market");
        case 2:
            return people.wantInSquad(anyone(), 1 + below(6));
        case 3:
            return people.joinSquad(1 + below(6), below(2) ? "market" : "");
        case 4:
            return people.leaveSquad();
        case 5:
            return tell();
        case 6:
            return void(DialogStack::Instance().Push(*pick(dialogs)));
        case 7:
            return DialogStack::Instance().Pop();
        case 8:
            return step(below(8));
        case 9:
            return page(below(2) ? "OnBrowserStartedLoading" : "OnBrowserFinishedLoading",
                        below(3) ? "https://hub.example/home" : "https://other.example");
        case 10:
            return page("OnBrowserJSCallback", below(2) ? "muteTeamVoice,[true]" : "homeGameDetail,[{\"id\":\"7\"}]");
        case 11:
            // The numbers 0 to 32 all come with the same message, so handlers also meet content
            // that was not meant for them. game_extra is itself JSON inside a string, hence the
            // second layer of escaping.
            return IMManager::callbackHandler(
                std::uint32_t(below(33)),
                R"({"id":5,"msg_type":1,"content_type":1,"content":"x","game_extra":"{\"strID\":\"3\"}"})");
        case 12:
            return LocalizationManager::Instance()->OnNativeSetLanguage(below(2) ? "en" : "zh_CN");
        default:
            return press();
        }
    }
};
INSTANTIATE_TEST_SUITE_P(Seeds, RandomNews, testing::Range(1u, 7u));

} // namespace

TEST_P(RandomNews, EndsQuietly) {
    // Odd seeds play on Android and even ones on the desktop, three of the six each.
    platform.facts.platform = GetParam() % 2 ? stage::PlatformKind::android : stage::PlatformKind::desktop;
    UiLogin::Instance()->webWrapper->onRegisterFunction();
    LogRecorder log;
    for (int i = 0; i < 400; ++i) act();
    // Everything is wound down before the checks: the game ends, the squad is left, the dialogs
    // are closed, and 300 frames let pending answers arrive. Without them unanswered() could still
    // count requests under way.
    run(false);
    backend.people.leaveSquad();
    tell();
    DialogStack::Instance().PopAll();
    step(300);
    // Lines that begin with 2 or 3 are tolerated; a line of any other kind fails the test.
    std::erase_if(log.lines, [](const std::string& line) { return line.starts_with("2 ") || line.starts_with("3 "); });
    EXPECT_THAT(log.lines, testing::IsEmpty());
    EXPECT_FALSE(GameQuitMenu::instance());
    EXPECT_EQ(backend.unanswered(), 0u);
}
