/*
 * Gives the states of the play-game flow their common life cycle and the steps they share. On
 * entry the base prepares the flags and the waiting period before it calls entered; on exit it
 * ends them before it calls left. Events in between are looked up by class among the handlers that
 * the state has registered. The helpers below end in a transit of the machine, a message to the
 * player or a request to the backend, and stateServing tells which state a request to play belongs
 * to.
 */
#include "app/play/play_game_state.h"
#include "app/play/mirel_play_game_manager.h"
#include "app/play/play_codes.h"
#include "app/play/player_hub_manager.h"
#include "app/play/player_hub_play_game.h"
#include "app/play/player_hub_request.h"
#include "app/play/prepare_game_state.h"
#include "host/sandbox_manager.h"
#include "settings/app_log.h"
#include "settings/build.h"

namespace app {

using namespace records;

namespace {

// Without its namespace.
std::string shortName(const std::type_info& type) {
    // For "app::CancelEvent" the last colon is at 4, and the name starts at 5. Without a colon
    // rfind gives npos, and npos + 1 wraps to 0, which keeps the whole name.
    const std::string name = stage::typeName(type);
    return name.substr(name.rfind(':') + 1);
}

} // namespace

std::string nameOf(const PlayEvent& event) { return event ? shortName(typeid(*event)) : "null"; }

// The lookup goes by the exact class, so a class derived from a listed one is not found and counts
// as idle. The request must not be null; isRequest tests that first. A new kind of request needs
// its entry here, and one in serveRequests if waiting states are to yield to it.
ePlayGameStateEnum stateServing(const PlayEvent& request) {
    using enum ePlayGameStateEnum;
    static const std::unordered_map<std::type_index, ePlayGameStateEnum> states = {
        {typeid(PlayTeamGameEvent), kPlayTeamGameState},
        {typeid(SquadPlayGameEvent), kPlayTeamGameState},
        {typeid(PlayHomesteadEvent), kPlayTeamGameState},
        {typeid(SquadTickRoomInfoEvent), kTickRoomInfoState},
        {typeid(TeleportEvent), kTickRoomInfoState},
        {typeid(TeleportToHomeEvent), kUserInfoState},
        {typeid(SquadJoinGameEvent), kJoinGameState},
        {typeid(PlayGameWithRoomInfoEvent), kJoinGameState},
        {typeid(PlayInvitationGameEvent), kPlayInvitationGameState},
        {typeid(PlaySinglePlayerGameEvent), kSinglePlayerGameState},
        {typeid(PlaySmapLocalEvent), kSmapLocalState},
        {typeid(PlayerHubLocalGameLocalServer), kPlayerHUBClientConnectLocalServer},
        {typeid(host::SandboxEventStartLANConnect), kLANConnectState},
        {typeid(HostShellPlayEvent), kHostShellPlayState},
        {typeid(CheckLastPlayGameEvent), kCheckLastPlayState},
    };
    const auto found = states.find(typeid(*request));
    return found == states.end() ? kIdleState : found->second;
}

bool followsSquad(const PlayEvent& request) {
    // The cast gives null for a null event as well as for another class, so both are answered with
    // false.
    const auto* accepted = dynamic_cast<const PlayInvitationGameEvent*>(request.get());
    return accepted && accepted->inviteList &&
           accepted->inviteList->inviteType == nameOf(InviteType::SQUAD_ROOM_INVITATION);
}

void PlayGameStateBehaviour::OnStateEnter(const PlayEvent& event) {
    // Flags, uiStack and period are set before entered runs, because that may wrap callbacks with
    // here or move the machine on at once.
    uiStack = event ? event->uiStack : std::nullopt;
    settings::Log::i(settings::Log::DefautChannel, "OnStateEnter : {0}, event : {1}", name(), nameOf(event));
    isCanceled = false;
    isRunning = true;
    m_stay.begin();
    entered(event);
}

void PlayGameStateBehaviour::OnStateExit(const PlayEvent& event) {
    settings::Log::i(settings::Log::DefautChannel, "OnStateExit : {0}, event : {1}", name(), nameOf(event));
    // Callbacks and routines end before left runs, so no late answer gets between. uiStack stays
    // as it is until the next entry, and giveSeatBack still uses it from left.
    isCanceled = isRunning = false;
    m_stay.end();
    stopAll();
    left(event);
}

void PlayGameStateBehaviour::OnEvent(const PlayEvent& event) {
    // The class must match exactly, and the event must not be null. Events without a handler are
    // passed over; a handler runs even while the state is not entered, though then without a log
    // line.
    const auto handler = m_handlers.find(typeid(*event));
    if (handler == m_handlers.end()) return;
    if (isRunning) log(" : OnEvent : {0}", nameOf(event));
    handler->second(event);
}

void PlayGameStateBehaviour::serveRequests() {
    // The request travels on with the transit to idle instead of going straight to its own state.
    // A state that wants to treat one of these differently registers its handler after this call,
    // which replaces the one set here.
    on<PlayTeamGameEvent, SquadPlayGameEvent, PlayHomesteadEvent, SquadTickRoomInfoEvent, SquadJoinGameEvent,
       PlayGameWithRoomInfoEvent, PlayInvitationGameEvent, TeleportToHomeEvent, PlaySinglePlayerGameEvent,
       PlaySmapLocalEvent, PlayerHubLocalGameLocalServer, host::SandboxEventStartLANConnect>(
        [this](const PlayEvent& event) { transit(ePlayGameStateEnum::kIdleState, event); });
}

void PlayGameStateBehaviour::giveSeatBack(const PlayEvent& next) const {
    // Going on to another online game does not match, and the seat is kept. The answer to
    // LeaveGame is not awaited, as the state is already on its way out.
    if (!next || isOneOf<ClosePlayEvent, CloseNativePlayEvent, PlaySinglePlayerGameEvent, PlaySmapLocalEvent,
                         PlayerHubLocalGameLocalServer, host::SandboxEventStartLANConnect>(next))
        PlayerHubRequest::LeaveGame({}, uiStack);
}

void PlayGameStateBehaviour::stopWaiting() {
    // A new period begins instead of the old one just ending: earlier callbacks are dropped, yet
    // the state stays entered and can wrap new ones.
    m_stay.begin();
    stopAll();
}

void PlayGameStateBehaviour::transit(ePlayGameStateEnum state, const PlayEvent& event) const {
    stateMachine->transit(state, event);
}

void PlayGameStateBehaviour::closePlay(bool backToHome, bool closeInvitation) const {
    const auto close = std::make_shared<CloseNativePlayEvent>();
    close->backToHome = backToHome;
    close->closeInvitation = closeInvitation;
    transit(ePlayGameStateEnum::kIdleState, close);
}

PrepareGameState& PlayGameStateBehaviour::prepareGame() const { return *stateMachine->prepareGameState; }

void PlayGameStateBehaviour::startPreparation(bool landscape, bool singlePlayer) const {
    const auto& game = stateMachine->gameInfo();
    // The machine's game must be set and valid before this call, or it throws.
    if (!game || !game->valid()) throw stage::ArgumentError("there is no game to prepare");
    // The preparation is entered directly and not by a transit, so the machine's current state
    // stays where it is.
    prepareGame().OnStateEnter(std::make_shared<PrepareGameEvent>(game, landscape, singlePlayer, uiStack));
}

void PlayGameStateBehaviour::joinRoom(const PlayerHubRoomInfo& room, const OptText& password) const {
    // The preparation comes first: if there is no valid game it throws, and the machine does not
    // move to the join.
    startPreparation(false);
    const auto join = std::make_shared<JoinGameEventData>();
    join->roomInfo = room;
    join->password = password;
    join->uiStack = uiStack;
    transit(ePlayGameStateEnum::kJoinGameState, join);
}

void PlayGameStateBehaviour::refuse(const GameInfo& game) const {
    // The game must have its assetInfo, which holds after isCompatible has said no, since a game
    // without one passes there.
    log(" : no compatible map. smap archive version is {0},app archive version is {1}", game.assetInfo->archiveVersion,
        settings::Build::SANDBOX_ARCHIVE_VERSION);
    PlayerHubManager::OnPlayIncompatibleGame(game);
    closePlay();
}

void PlayGameStateBehaviour::closeConnection() const {
    stateMachine->ShowMessageLocalization("START_GAME_FAILED");
    closePlay();
}

void PlayGameStateBehaviour::ShowErrorMessage(const GraphQLError* error, const char* defaultKey) const {
    // A text needs an error with extensions and a known text for its code. "Busy" with code 42 is
    // shown as "Busy(42)"; anything less falls back to the default key.
    const OptText text = error && error->extensions ? error->textOfCode() : std::nullopt;
    if (text)
        stateMachine->ShowMessage(stage::format("{0}({1})", text, error->extensions->errcode));
    else
        stateMachine->ShowMessageLocalization(defaultKey);
}

bool PlayGameStateBehaviour::onPhone() {
    const auto platform = stage::platform().facts.platform;
    return platform == stage::PlatformKind::android || platform == stage::PlatformKind::iOS;
}

bool PlayGameStateBehaviour::showLoadFailure() const {
    if (onPhone())
        host::SandboxManager::ShowNativeDialog(UtilErrorCode::CODE_LOADGAME_FAIL);
    else
        stateMachine->ShowMessageLocalization("START_GAME_FAILED");
    return onPhone();
}

std::string PlayGameStateBehaviour::name() const { return shortName(typeid(*this)); }

void PlayGameStateBehaviour::logLine(const std::string& line) const {
    settings::Log::i(settings::Log::DefautChannel, "{0}{1}", name(), line);
}

} // namespace app
