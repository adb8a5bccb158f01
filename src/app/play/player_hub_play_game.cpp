/*
 * Events of the engine, the host shell and the player meet in `receiveEvent`, which filters them
 * and gives most to the preparation first and then to the current state. What leads to another
 * state goes through `transit`, which swaps the current state and tracks whether a play is open. A
 * play closes in two steps: a pending close is noted, and `onUpdate` carries it out once a message
 * has had its time. The hub's two pointers to this object hold from its waking to its end.
 */
#include "app/play/player_hub_play_game.h"
#include "app/backend/login_manager.h"
#include "app/play/mirel_play_game_manager.h"
#include "app/play/player_hub_manager.h"
#include "app/play/prepare_game_state.h"
#include "app/screens/global_gameobject.h"
#include "app/screens/play_game_panel.h"
#include "app/screens/ui_player_hub_message.h"
#include "app/shell/reporter_manager.h"
#include "app/shell/ui_track.h"
#include "app/texts/localization_manager.h"
#include "foundation/event_bus.h"
#include "host/sandbox_manager.h"
#include "settings/app_log.h"
#include "settings/setting.h"

namespace app {

using namespace records;
using enum ePlayGameStateEnum;
namespace Log = settings::Log;

namespace {

// Counted on the clock's `time`: a message shown at 10 holds a pending close back until the clock
// is past 14.
constexpr double DELAY_EXIT_DURATION = 4;

// Real time, for `startPlayTime`. `delayExit` is measured on the clock's `time` instead, so the
// two must not be compared.
double now() { return stage::platform().clock.realTime(); }

// Without him the engine finds games in the local network, and the client asks for the last one. Only a game that runs
// can begin anew.
bool isPlayersChoice(const PlayEvent& event, ePlayGameStateEnum state) {
    if (isOneOf<ReEnterGameEvent, ReloadGameEvent>(event)) return state == kRunningState;
    return isRequest(event) && !isOneOf<CheckLastPlayGameEvent, host::SandboxEventStartLANConnect>(event);
}

} // namespace

// The order matters: the states are collected before `getState` can find them, and the engine's
// events are heard only when a current state is there, since `receiveEvent` uses it without
// asking.
void PlayerHubPlayGame::onWake() {
    panel = addPlayGamePanel(GlobalGameobject::MenuCanvas()->object());
    panel->m_backButton->clicked.add({this, &PlayerHubPlayGame::OnBack});
    for (const auto& state : object()->components<PlayGameStateBehaviour>()) {
        state->stateMachine = this;
        // `emplace` keeps the first state of a kind. A second one is logged and can never become
        // current.
        if (!mStates.emplace(state->stateEnum, state.get()).second)
            Log::e(Log::DefautChannel, "PlayerHubPlayGame : duplicate state : {0}, {1}", state->stateEnum,
                   stage::typeName(typeid(*state)));
    }
    // A cast to a reference throws if the state is of another class, so a wrong set-up shows here
    // and not at the first event.
    prepareGameState = &dynamic_cast<PrepareGameState&>(*getState(kPrepareGameState));
    // Entered directly and not by `transit`, which would have to leave a state first.
    currentState = getState(kIdleState);
    currentState->OnStateEnter(nullptr);

    const auto host = host::SandboxManager::instance();
#define EVENT(code, Class, Base, handler) host->handler.add({this, &PlayerHubPlayGame::hear<host::Class>});
    // Each entry connects one handler of the host to `hear` for its event class, which drops the
    // events of other games and passes a copy of the rest to `receiveEvent`.
    SANDBOX_EVENTS(EVENT)
#undef EVENT
    const auto hub = PlayerHubManager::Instance();
    hub->playerHubPlayGameMgr = this;
    hub->playGameSM = this;
    hub->RegisterSquadInfoListener({this, &PlayerHubPlayGame::OnSquadInfoHander});
}

void PlayerHubPlayGame::onDestroy() {
    if (!PlayerHubManager::HasInstance()) return;
    PlayerHubManager::Instance()->playerHubPlayGameMgr = nullptr;
    PlayerHubManager::Instance()->playGameSM = nullptr;
}

PlayGameStateBehaviour* PlayerHubPlayGame::getState(ePlayGameStateEnum state) const {
    const auto found = mStates.find(state);
    return found == mStates.end() ? nullptr : found->second;
}

// Looks the state up before anything changes, so a missing one throws and leaves the flow as it
// was.
void PlayerHubPlayGame::transit(ePlayGameStateEnum state, const PlayEvent& event) {
    PlayGameStateBehaviour* const next = getState(state);
    if (!next) throw stage::KeyMissing(stage::format("the play-game flow has no {0}", state));
    // Any state but idle opens a play, and so does a request that leads to idle. Going idle by no
    // event or a logout closes it: a close is left pending only if a play was open until now. With
    // other events `isIdle` stays as it is, for the close that follows.
    if (state != kIdleState || isRequest(event)) {
        pendingCloseNativePlay.reset(); // it was meant for the play before
        isIdle = false;
    } else if (!event || isOneOf<LogoutEvent>(event)) { // no close follows
        // A logout the host shell sees by itself, but not that another player has taken this one's place.
        if (!std::exchange(isIdle, true) && LoginManager::Instance()->isLogging()) pendingCloseNativePlay.emplace();
    }
    // Decided anew by each request and on each return to idle; the steps between keep the answer.
    if (state == kIdleState || isRequest(event)) m_followsSquad = followsSquad(event);
    // The old state is still current during its exit, and the new one already is during its entry.
    // So a `transit` from inside an entry leaves the right state.
    currentState->OnStateExit(event);
    currentState = next;
    try {
        next->OnStateEnter(event);
    } catch (...) { // nothing would lead out of it again
        // Only if the entry had not moved on by itself before it threw. Idle is left out, as its
        // own failure would lead here again and again.
        if (currentState == next && state != kIdleState) transit(kIdleState, std::make_shared<ClosePlayEvent>());
        throw;
    }
}

// Whichever game the engine quits, it can play the next one then; and it finds games in the local network by itself.
bool PlayerHubPlayGame::isOurs(const host::SandboxEvent& event) const {
    using enum host::eEventType;
    const bool isForAll =
        event.eventType == kQuitGame || event.eventType == kStartLANConn || event.eventType == kLANConnFailed;
    // Before a game is set everything passes; afterwards only what belongs to that game.
    return isForAll || !m_gameInfo || event.isOf(*m_gameInfo);
}

void PlayerHubPlayGame::receiveEvent(const PlayEvent& event) {
    Log::i(Log::DefautChannel, "PlayerHubPlayGame : event = {0}", nameOf(event));
    if (!settings::setting().OnlyPlayer) {
        if (isOneOf<LeaveGameEvent>(event)) host::SandboxManager::instance()->QuitToPlayerHub();
        return;
    }
    // Asked before any transition, because entering a game anew counts only while the running
    // state is current.
    if (isPlayersChoice(event, currentState->stateEnum)) PlayerHubManager::Instance()->onGameChosen();
    // Only noted here: a message can still delay it, and a play begun before it is carried out
    // discards it. A later close replaces an earlier one.
    if (const auto* close = dynamic_cast<const CloseNativePlayEvent*>(event.get())) {
        pendingCloseNativePlay = *close;
        return;
    }
    // These lead to idle from every state. The current state gets them in its exit, not as an
    // event.
    if (isOneOf<CheckLastPlayGameEvent, HostShellPlayEvent, LogoutEvent>(event)) return transit(kIdleState, event);
    if (isOneOf<SquadJoinGameEvent, PlayInvitationGameEvent, PlayGameWithRoomInfoEvent>(event)) startPlayTime = now();
    // The preparation may answer with an event of its own, as it does when there is nothing to
    // leave. So `currentState` is read only after it, and may be another by then.
    prepareGameState->OnEvent(event);
    currentState->OnEvent(event);
}

void PlayerHubPlayGame::OnAcceptGameInvitation(const InviteMsg& invitation, const OptText& uiStack) {
    const auto event = std::make_shared<PlayInvitationGameEvent>();
    event->inviteList = invitation;
    event->uiStack = uiStack;
    receiveEvent(event);
}

void PlayerHubPlayGame::PlaySinglePlayerGame(const GameInfo& game) {
    startPlayTime = now();
    const auto event = std::make_shared<PlaySinglePlayerGameEvent>();
    event->gameInfo = game;
    receiveEvent(event);
}

void PlayerHubPlayGame::setGameInfo(std::optional<GameInfo> game) {
    m_gameInfo = std::move(game);
    panel->m_gameVertionText->setText(m_gameInfo ? m_gameInfo->version.value_or("") : "");
}

void PlayerHubPlayGame::setRoomInfo(std::optional<PlayerHubRoomInfo> room) {
    m_internalRoomInfo = std::move(room);
    // The squad's room is compared again at once, as the answer depends on both sides.
    OnSquadInfoHander(PlayerHubManager::Instance()->currentSquadInfo());
}

void PlayerHubPlayGame::OnSquadInfoHander(const std::optional<SquadInfo>& squad) {
    const auto playing = squad ? squad->playingGame : std::nullopt;
    // Example: the squad plays in the player's room, so this turns true; the squad moves on and it
    // stays true; the room is set to none and it turns false.
    m_isSquadPlayGame = m_internalRoomInfo && (m_isSquadPlayGame || (playing && playing->Equals(*m_internalRoomInfo)));
}

// Messages, and the view of the game

void PlayerHubPlayGame::ShowMessage(const std::string& text) {
    delayExit = stage::platform().clock.time + DELAY_EXIT_DURATION;
    m_message->ShowMessage(text);
}
void PlayerHubPlayGame::ShowMessageLocalization(const char* key) { ShowMessage(localized(key)); }

void PlayerHubPlayGame::ShowEngine(bool landscape) {
    if (Observer) Observer->ShowEngine(landscape);
}

void PlayerHubPlayGame::onUpdate() {
    // Without a message `delayExit` is 0, so the close comes with the next update.
    if (pendingCloseNativePlay && stage::platform().clock.time > delayExit) ClosePlay();
}

// Needs a pending close, which `onUpdate` has checked.
void PlayerHubPlayGame::ClosePlay() {
    Log::i(Log::DefautChannel, "PlayerHubPlayGame : ClosePlay, currentState : {0}", currentState->stateEnum);
    panel->object()->setActive(false);
    isIdle = true;
    delayExit = 0;
    // Taken out before the observer is called, so a close that arrives during the call is kept for
    // a later frame.
    const CloseNativePlayEvent close = *std::exchange(pendingCloseNativePlay, std::nullopt);
    if (!Observer) return;
    // An invitation's close goes before the way home; with neither flag the player stays at the
    // game's detail.
    if (close.closeInvitation) return Observer->CloseNativeInvitationPlayGame();
    if (close.backToHome) return Observer->CloseNativePlayGame();
    Observer->CloseNativePlayGameStayInGameDetail();
}

// The player goes back

bool PlayerHubPlayGame::OnBackClick() {
    if (isIdle) return false;
    OnBack();
    return true;
}

// The panel's button comes here directly, the back key through `OnBackClick`, which first asks
// whether a play is open.
void PlayerHubPlayGame::OnBack() {
    foundation::EventUtil::Broadcast(foundation::EventUtil::EventType::kRemoveTeleportImage);
    const auto cancel = std::make_shared<CancelEvent>();
    cancel->userGiveUp = true;
    cancel->uiStack = uiStackOf(trackOf(panel->m_backButton));
    receiveEvent(cancel);
}

// Without a game there is nothing to report. The time runs from the request: begun at 100 and
// given up at 112.5, it is 12.5 seconds.
void PlayerHubPlayGame::reportGiveUp() const {
    if (!m_gameInfo) return;
    const OptText user = ReporterManager::roleId();
    ReporterManager::Instance()->ReportImmediate(
        "Play_Giveup",
        {stage::hasText(user) ? user : "pid:null", m_gameInfo->id, stage::format("{0:.##}", now() - startPlayTime),
         std::string(nameOf(currentState->stateEnum)), prepareGameState->innerState()});
}

} // namespace app
