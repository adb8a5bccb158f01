/*
 * Asks the backend whether a room is still held for the player and, if it is valid, asks the
 * player whether to go back. Yes leads to rejoin(), while a refusal, a missing room or a dialog
 * that fails to open leads to idle. The room is kept in lastRoomInfo between the answer and
 * rejoin(), which reads it unchecked and so may run only after a valid answer.
 */
#include "app/play/check_team_state.h"
#include "app/backend/graph_query.h"
#include "app/play/player_hub_play_game.h"
#include "app/screens/pop_up_dialog.h"
#include "app/shell/reporter_manager.h"
#include "app/shell/ui_track.h"
#include "app/texts/localization_keys.h"
#include "app/texts/localization_manager.h"
#include "stage/device/host_shell.h"

namespace app {

using namespace records;
using enum ePlayGameStateEnum;

namespace {

constexpr const char* dialogClass = "com.tamsor.development.orvellibrary.dialog.AvatarDialogHelper";
constexpr DialogViewInfo question{.PrefabPath = DialogViewConst::PopUpDialog.PrefabPath, .UpWebView = true};

} // namespace

CheckTeamState::CheckTeamState() : PlayGameStateBehaviour(kCheckLastPlayState) { serveRequests(); }

void CheckTeamState::entered(const PlayEvent&) {
    uiStack = UiAction::ToJson({ButtonStack("rejoin"), PageStack("CheckTeamState")});
    GraphQuery::SendRequest<RoomInfo>(GraphQuery::CreateRoomInfoQuery({}),
                                      here([this](const GraphQLResult<RoomInfo>* result) {
                                          // A failed request and an answer without data both leave
                                          // this empty, which counts as no room. It also clears
                                          // the room of an earlier visit.
                                          lastRoomInfo = result ? result->data : std::nullopt;
                                          const bool isOpen = lastRoomInfo && lastRoomInfo->valid();
                                          // If the dialog could not be opened, no answer would
                                          // ever come and the state would wait forever, so that
                                          // case goes to idle too.
                                          if (!isOpen || !stage::guard("rejoining a game", [&] { showDialog(); }))
                                              transit(kIdleState, nullptr);
                                      }));
}

void CheckTeamState::showDialog() {
    log(" : last room exist:{0}", stage::toJson(*lastRoomInfo).write());
    const stage::Platform& platform = stage::platform();
    if (platform.facts.platform == stage::PlatformKind::android) {
        // The shell's dialog takes no callbacks. It gets this object's name, and its answers
        // arrive in onDialogSure and onDialogCancel.
        platform.hostShell->find(dialogClass)
            ->call("showRejoinGameDialog", {platform.hostShell->activity, object()->name, lastRoomInfo->gameName});
        return;
    }
    DialogManager::showDialog(stage::format(localized(AppLocalizationKey::KEY_REJOIN_GAME), lastRoomInfo->gameName),
                              localized(AppLocalizationKey::KEY_NETWORK_RECONNCT),
                              localized(AppLocalizationKey::KEY_CANCEL), here([this] { rejoin(); }),
                              here([this] { transit(kIdleState, nullptr); }), question);
}

// Must name the same view that showDialog() opened, or the question would outlive the state.
void CheckTeamState::left(const PlayEvent&) { DialogStack::Instance().TryPop(question); }

void CheckTeamState::onDialogSure(const OptText&) {
    // The shell may answer after the state was left; acting on it then would disturb whatever
    // state has followed.
    if (isRunning) rejoin();
}
void CheckTeamState::onDialogCancel(const OptText&) {
    if (isRunning) transit(kIdleState, nullptr);
}

void CheckTeamState::rejoin() const {
    const GameInfo game(*lastRoomInfo);
    ReporterManager::Instance()->ReportImmediate("avatar_rejoingame", {game.id, ReporterManager::roleId()});
    // Time, engine view and game are set before joining, so that they are in place when the join
    // goes on.
    stateMachine->startPlayTime = stage::platform().clock.realTime();
    stateMachine->ShowEngine(true);
    stateMachine->setGameInfo(game);
    joinRoom(PlayerHubRoomInfo(*lastRoomInfo));
}

} // namespace app
