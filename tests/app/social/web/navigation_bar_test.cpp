/*
 * Presses the items of the navigation bar and checks which route the hub's page is told to switch
 * to, and whether the bar's own state survives being saved and restored. The bar reaches the page
 * through the wrapper set in PlayerHubManager, which a recorder replaces here. The saved state
 * belongs to the class and not to one bar, and saves and restores have to alternate.
 */
#include "app/play/player_hub_manager.h"
#include "app/social/web/navigation_bar.h"
#include "app/social/web/player_hub_web.h"
#include "settings/setting.h"
#include "support/app.h"
#include "support/log_recorder.h"
#include <gmock/gmock.h>

namespace {

using app::NavigationBar;
using testing::ElementsAre;
using testing::HasSubstr;

// Keeps page, function and arguments of each call as one text, so that the order of calls can be
// compared too.
struct Pages : app::IPlayerHubWeb {
    void ExcuteJS(int page, const std::string& function, const stage::Json& arguments) override {
        calls.push_back(stage::format("{0} {1} {2}", page, function, arguments.write()));
    }
    std::vector<std::string> calls;
};

struct Navigation : AppTest {
    Pages pages;
    stage::Ref<NavigationBar> bar = stage::newObject("bar")->add<NavigationBar>();
};

TEST_F(Navigation, OpensThePageOfAnItem) {
    bar->DisplayRecommend(); // nobody shows pages yet
    app::PlayerHubManager::Instance()->playerHubWebWrapper = &pages;
    bar->DisplayCommunity();
    // The region decides the route of the same item: /community/home before this line, /discovery
    // after it.
    settings::setting().REGION_ENV = "REGION_OVERSEA";
    bar->DisplayCommunity();
    // This holds for one item: the friend list sends no route, and the personal page right after
    // it does again.
    bar->changeRoute = false; // somebody has opened it already
    bar->DisplayFriendList();
    bar->DisplayPersonal();
    bar->DisplayPostDetail("7");
    bar->DisplayRecommend(); // mute
    EXPECT_THAT(pages.calls, ElementsAre(R"(1 switchTab ["/community/home?index"])",
                                         R"(1 switchTab ["/discovery?index"])", R"(1 switchTab ["/personalHome?self"])",
                                         R"(1 switchTab ["/community/postDetail?postId=7"])"));

    // The height comes as text. "tall" is no number and throws, and the 96 set before stays.
    bar->DisplayMessage("96");
    EXPECT_TRUE(bar->IsMessageOpen());
    EXPECT_THROW(bar->DisplayMessage("tall"), stage::FormatError);
    EXPECT_EQ(NavigationBar::existence().height, 96);
}

TEST_F(Navigation, ComesBackAsItWas) {
    LogRecorder log;
    NavigationBar::SetNavigation(true);
    // Saved as true, changed to false, restored to true; a matched pair logs nothing.
    NavigationBar::SaveExistence();
    NavigationBar::SetNavigation(false);
    NavigationBar::RestoreExistence();
    EXPECT_TRUE(NavigationBar::existence().m_currentExistence);
    EXPECT_TRUE(log.lines.empty());
    // Its backup is used up, so a second restore logs a complaint and leaves the state at True.
    // The save after it is in order again, and the one after that finds a backup still waiting.
    NavigationBar::RestoreExistence();
    NavigationBar::SaveExistence();
    NavigationBar::SaveExistence();
    EXPECT_THAT(log.lines, ElementsAre(HasSubstr("no back up, should save state before restore.True"),
                                       HasSubstr("have back up, should restore state before save.True")));
}

} // namespace
