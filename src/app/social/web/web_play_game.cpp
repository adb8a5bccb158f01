/*
 * Brings the hub's web page back when a game is left or an invitation accepted, and tells it by
 * script calls which view to show. It relies on UiLogin's instance and its web wrapper.
 */
#include "app/social/web/web_play_game.h"
#include "app/social/web/navigation_bar.h"
#include "app/social/web/ui_login.h"

namespace app {

using stage::Json;

namespace {

void callHub(const std::string& function, const Json& arguments) {
    UiLogin::Instance()->webWrapper->ExcuteJS(WebBrowser::WEB_ID_1, function, arguments);
}

} // namespace

void WebPlayGame::onStart() { UiLogin::Instance()->webPlayGameListener = this; }

void WebPlayGame::OnLeaveGame() {
    NavigationBar::SetNavigationItem(NavigationBar::RecommendItem);
    UiLogin::Instance()->webWrapper->ShowPlayerHubWeb();
    NavigationBar::SetNavigation(true);
    callHub("leaveGame", Json::array());
}

void WebPlayGame::OnAcceptGameInvitation(const records::InviteMsg& invitation, const stage::OptText&) {
    // With the message view open, changeRoute is cleared before the item is switched, so that the
    // switch already finds it off.
    if (const auto bar = NavigationBar::instance(); bar && bar->IsMessageOpen()) {
        bar->changeRoute = false;
        NavigationBar::SetNavigationItem(NavigationBar::RecommendItem);
    }
    // An invitation with a room ID ends here. Without one, the page shows the games tab for a
    // homestead, or else joins by game ID.
    if (stage::hasText(invitation.roomID)) return;
    UiLogin::Instance()->webWrapper->ShowPlayerHubWeb();
    if (invitation.getInviteType() == records::InviteType::HOMESTEAD_INVITATION)
        callHub("switchTab", Json::array({NavigationBar::gamesPage}));
    else
        callHub("joinTeam", Json::array({invitation.roomGameInfo.value_or(records::RoomGameInfo()).gameID}));
}

void WebPlayGame::RegisterObserver(IPlayGameObserver*) { throw stage::NotSupported("the hub's page has no observers"); }

} // namespace app
