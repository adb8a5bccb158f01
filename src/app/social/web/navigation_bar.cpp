/*
 * Keeps whether the player hub's bar should be there and which item is current, and sends the
 * hub's web page to an item's route. The wish for a bar lives in one Existence for the whole app,
 * so the static methods work with no bar in the scene, while the current item and changeRoute
 * belong to a NavigationBar. SaveExistence and RestoreExistence are meant to alternate, and
 * haveVisibleBackup tells when they do not.
 */
#include "app/social/web/navigation_bar.h"
#include "app/play/player_hub_manager.h"
#include "app/social/web/player_hub_web.h"
#include "settings/setting.h"
#include "stage/core/log.h"
#include "stage/scene/of_app.h"
#include "stage/scene/scenes.h"

namespace app {
namespace {

bool oversea() { return settings::setting().isOversea(); }

void switchTab(std::string_view route) {
    // Without a wrapper the route is dropped, though press still marks the item.
    if (auto* const web = PlayerHubManager::Instance()->playerHubWebWrapper)
        web->ExcuteJS(IPlayerHubWeb::WEB_ID_1, "switchTab", stage::Json::array({route}));
}

} // namespace

stage::Ref<NavigationBar> NavigationBar::instance() { return stage::findComponent<NavigationBar>(); }
NavigationBar::Existence& NavigationBar::existence() { return stage::ofApp<Existence>(); }

// These three share the numbers 2 to 4 after the fixed 0 and 1. Oversea has community 2, personal
// 3 and friends 4; elsewhere it is friends 2, community 3 and personal 4. A change to one must
// keep them distinct.
int NavigationBar::FriendListItem() { return oversea() ? 4 : 2; }
int NavigationBar::CommunityItem() { return oversea() ? 2 : 3; }
int NavigationBar::PersonalItem() { return oversea() ? 3 : 4; }
std::string_view NavigationBar::communityHome() { return oversea() ? "/discovery?index" : "/community/home?index"; }
std::string_view NavigationBar::communityHomeV2() { return oversea() ? "/discovery" : "/community/home"; }

void NavigationBar::SaveExistence() {
    Existence& bar = existence();
    if (bar.haveVisibleBackup)
        stage::logWarning("{0}:SaveExistence,have back up, should restore state before save.{1}", "NavigationBar",
                          bar.m_savedExistence);
    bar.haveVisibleBackup = true;
    bar.m_savedExistence = bar.m_currentExistence;
}

void NavigationBar::RestoreExistence() {
    Existence& bar = existence();
    if (!bar.haveVisibleBackup)
        stage::logWarning("{0}:RestoreExistence,no back up, should save state before restore.{1}", "NavigationBar",
                          bar.m_savedExistence);
    bar.haveVisibleBackup = false;
    // Without a copy this still applies the value saved last, or false if none was ever taken.
    SetNavigation(bar.m_savedExistence);
}

void NavigationBar::press(int item, std::string_view route) {
    if (changeRoute) switchTab(route);
    m_currentState = item;
    changeRoute = true;
}

void NavigationBar::DisplayMessage(const std::string& px) {
    // The height is parsed first, so a text that is no number throws before the current item
    // changes.
    SetNavigationHeight(px);
    m_currentState = MessageItem;
    changeRoute = true;
}

void NavigationBar::showPost(const std::string& id) {
    changeRoute = false;
    SetNavigationItem(CommunityItem());
    switchTab("/community/postDetail?postId=" + id);
}

void NavigationBar::SetNavigationHeight(const std::string& heightInPx) {
    existence().height = stage::parse<std::int32_t>(heightInPx);
}

void NavigationBar::SetNavigationItemByUrl(std::string_view url) {
    // The first prefix that fits wins, and "/friend?index" fits "/friend". An address that fits
    // none is passed over.
    for (const auto& [prefix, item] : {std::pair(gamesPageV2, RecommendItem),
                                       {myPersonalHome, PersonalItem()},
                                       {friendListV2, FriendListItem()},
                                       {communityHomeV2(), CommunityItem()}})
        if (url.starts_with(prefix)) return SetNavigationItem(item);
}

QueryData NavigationBar::CreateMomentCountQuery() {
    return GraphQLOperations::CreateQuery("query interactions{interactions(read:false){pageInfo{totalCount}}}", {},
                                          "interactions");
}

void NavigationBar::onStart() {
    if (m_navigationMask) m_navigationMask->setEnabled(false);
}

} // namespace app
