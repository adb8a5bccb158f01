/*
 * Turns requests to play into calls of the engine, and the engine's word back into events. Posting
 * stores the game and raises a flag; performRequest takes one flag at a time and, where the engine
 * is needed, calls the matching OnPost method. Answers arrive in OnPlayGameCallback, where isNews
 * updates the state and decides whether a handler is raised. Leaving goes through leaveGame, which
 * sets m_leavesUntil: until that is cleared, requests other than a start wait, and of the game's
 * news only its end is passed on.
 */
#include "bindings/host_api/classes.h"
#include "bridge/editor_object.h"
#include "bridge/sandbox_dll.h"
#include "host/sandbox_manager.h"
#include "protocol/messages.h"
#include "settings/app_log.h"
#include "settings/setting.h"
#include "stage/device/platform.h"
#include "stage/scene/of_app.h"
#include <utility>

namespace host {

using stage::OptText;
namespace SandboxDLL = engine::SandboxDLL;

namespace {

struct Runtime {
    bool m_hasNotifyMirelRuntimeReady = false;
};

// Counted in unscaled time from leaveGame: a game left at 12.0 is given up by performRequest in
// its first run from 17.0 on, unless a quit event came before.
constexpr double secondsToLeave = 5;

// A desktop editor runs what belongs to its games in processes of their own.
void startEditorProcesses(const settings::Setting& set) {
    namespace Editor = engine::EditorObject;
    if (set.isLANClient)
        Editor::initChildProcess(false, set.localTestServerAddr, set.DebugPort, set.serverPid);
    else if (set.isLocalTest)
        Editor::initChildProcess(true, set.localTestServerAddr.value_or(""), set.DebugPort, set.serverPid);
    else
        Editor::initLocalHubServer();
    if (set.enableDualSandbox) Editor::enableDualSandbox();
}

// Once, whatever host tells it.
void tellRuntimeReady() {
    bool& told = stage::ofApp<Runtime>().m_hasNotifyMirelRuntimeReady;
    if (told) return;
    if (settings::setting().EnableEditorService) {
        engine::EditorObject::initEditorService();
        settings::setting().EditorServiceReady = true;
    }
    SandboxDLL::onMirelRuntimeReady();
    told = true;
}

} // namespace

SandboxOrientation::SandboxOrientation(eEventType eventType, OptText gameID, int arg0)
    : SandboxEvent(eventType, std::move(gameID), arg0) {
    if (nameOf(eScreenOrientation(arg0)).empty())
        settings::Log::e(settings::Log::DefautChannel, "value : {0} cannot convert to enum eScreenOrientation.", arg0);
    else
        screenOrientation = eScreenOrientation(arg0);
}

void SandboxManager::PostPrepareGame(records::GameInfo game) {
    gameInfo = std::move(game);
    m_postPrepareGame = true;
}

void SandboxManager::PostLoadGame(records::GameInfo game, bool singlePlayer) {
    gameInfo = std::move(game);
    this->singlePlayer = singlePlayer;
    m_postLoadGame = true;
}

void SandboxManager::PostPlayGame(records::GameInfo game, records::PlayerHubRoomInfo room) {
    gameInfo = std::move(game);
    roomInfo = std::move(room);
    // The two play flags exclude each other, so the last call decides. The overload without a room
    // empties roomInfo and lowers this flag with it, because OnPostPlayGame needs a room.
    m_postPlayGameWithRoom = true;
    m_postPlayGameSingle = false;
}

void SandboxManager::PostPlayGame(records::GameInfo game) {
    gameInfo = std::move(game);
    roomInfo = {};
    m_postPlayGameWithRoom = false;
    m_postPlayGameSingle = true;
}

void SandboxManager::CancelPlayGame() {
    // forgetRequests leaves a posted start alone, so it is dropped here. gameInfo and roomInfo
    // stay, unlike in QuitToPlayerHub.
    m_postStartGame = false;
    leaveGame([] { SandboxDLL::cancelPlayGame(); });
}

void SandboxManager::QuitToPlayerHub() {
    // Emptying gameInfo has to go together with the forgetting of requests in leaveGame, for the
    // OnPost methods that prepare, play and load dereference it.
    gameInfo = {};
    roomInfo = {};
    m_gameStarted = false;
    leaveGame([] { engine::ssMirelApi::_instance().quitCurrentGame(); });
}

void SandboxManager::forgetRequests() {
    m_postPrepareGame = m_postPlayGameWithRoom = m_postPlayGameSingle = m_postLoadGame = false;
    m_postLANReconnectPlayGame = isReconnect = false;
}

void SandboxManager::leaveGame(void (*tellEngine)()) {
    forgetRequests();
    // Asked again while leaving, only the requests are forgotten: the first deadline and the first
    // command to the engine stand.
    if (m_leavesUntil) return;
    m_leavesUntil = stage::platform().clock.unscaledTime + secondsToLeave;
    // Raised even when there was no game, because isNews passes a quit on only if hasGame was set.
    // Without this the made-up quit below would reach no handler.
    const bool hadGame = std::exchange(hasGame, true);
    AddAction([this, tellEngine, hadGame] {
        tellEngine();
        if (!hadGame) tellLeft(); // the engine has nothing to say of it
    });
}

// In the engine's place.
void SandboxManager::tellLeft() { OnPlayGameCallback(int(eEventType::kQuitGame), 0, {}); }

// The next game may be under way by then, or the same one once more. What names no game may be of any.
bool SandboxManager::isOfLateGame(eEventType type, const OptText& gameID) {
    const auto isIt = [&gameID](const OptText& game) {
        return !stage::hasText(game) || !stage::hasText(gameID) || game == gameID;
    };
    // With "a" late and "b" under way, a failure told of "a" is swallowed, while one of "b"
    // matches no late entry and goes on in isNews. With "a" asked for again, a quit of "a" is
    // taken for the old one and removes one entry; its success clears all matching entries and is
    // passed on.
    const auto late = std::ranges::find_if(m_lateGames, isIt);
    if (late == m_lateGames.end()) return false;
    const bool isOfNext = hasGame && isIt(m_game);
    if (isOfNext && m_leavesUntil) return false; // that is left, too: one word is enough
    if (type == eEventType::kQuitGame) return m_lateGames.erase(late), true;
    if (type == eEventType::kPlayGameSuccess && isOfNext) std::erase_if(m_lateGames, isIt); // so it has left them
    return !isOfNext;
}

bool SandboxManager::isNews(eEventType type, const OptText& gameID) {
    using enum eEventType;
    if (type == kStartLANConn || type == kLANConnFailed) return true; // these connections come and go beside the game
    if (isOfLateGame(type, gameID)) return false;
    switch (type) {
    case kQuitGame:
        if (m_justAsked) return QuitToPlayerHub(), false; // it begins what it was asked for all the same
        forgetRequests();
        m_game.reset();
        m_leavesUntil.reset();
        enableSandboxUpdate = true; // for the next, whatever this one wished
        return std::exchange(hasGame, false);
    case kDownloadGameFailed:
    case kLoadGameFailed:
    case kPlayGameFailed:
    case kNetworkClose:
    case kPreloadFailed:
        if (!hasGame) return false; // it was about the one that is left
        [[fallthrough]];
    default:
        if (m_leavesUntil) return false;
        // A game asked for without a name, as by the LAN reconnection, takes the one that an event
        // brings; isOfLateGame compares with it later.
        if (!stage::hasText(m_game)) m_game = gameID;
        return hasGame = true;
    }
}

void SandboxManager::GameStopped() {
    // Play and load requests stay posted: with m_gameStarted down they are no longer held.
    m_gameStarted = m_postStartGame = m_postPrepareGame = isPrepareMainCity = isPlayMainCity = false;
}

// The first that may go on, in this order. It finds the game and room of now, not those of the post.
void SandboxManager::performRequest() {
    // A start does not wait for the leaving. Posted while a game is started, its flag stays up, to
    // be taken after QuitToPlayerHub or dropped by GameStopped.
    if (!m_gameStarted && std::exchange(m_postStartGame, false)) return OnPostStartGame();
    if (m_leavesUntil) {
        if (stage::platform().clock.unscaledTime < *m_leavesUntil) return;
        settings::Log::w(settings::Log::DefautChannel, "The engine does not say that it has left the game.");
        // Kept before tellLeft clears the name, so that the engine's own quit, should it still
        // come, is recognised as late. The quit made up here gets past isOfLateGame because
        // m_leavesUntil is still set.
        m_lateGames.push_back(m_game);
        return tellLeft();
    }
    const bool held = m_gameStarted && waitsForStarted;
    // While held, the flag is not touched, so the request survives for a later step.
    const auto take = [held](bool& posted) { return !held && std::exchange(posted, false); };
    if (take(m_postPrepareGame)) return OnPostPrepareGame();
    if (take(m_postPlayGameWithRoom)) return OnPostPlayGame();
    if (take(m_postPlayGameSingle)) return;
    if (take(m_postLoadGame)) return OnPostLoadGame();
    if (std::exchange(m_postLANReconnectPlayGame, false)) OnPostLANReconnectPlayGame();
}

void SandboxManager::OnPostStartGame() {
    m_gameStarted = true;
    const settings::Setting& set = settings::setting();
    if (set.isDesktopEditor()) {
        stage::log("Start As Qt Editor");
        if (!m_ideManager) m_ideManager.emplace();
    }
    if (!gameInfo || !stage::hasText(gameInfo->id) || !stage::hasText(gameInfo->assetID))
        SandboxDLL::postInitPlayerSandbox(set.localTestMap.value_or(""), settings::Setting::isMirelEditor);
    if (set.isDesktopEditor()) startEditorProcesses(set);
    if (set.localRoomToken != 0) SandboxDLL::setRoomToken(set.localRoomToken);
    if (set.isLocalTest && stage::hasText(set.localClientName)) {
        SandboxDLL::setUserId(set.localUserId);
        SandboxDLL::setNickname(set.localClientName);
    }
    tellRuntimeReady();
}

void SandboxManager::OnPostPrepareGame() {
    hasBeenAsked(GameID());
    protocol::FlatBufferBuilder builder(1024);
    const auto text = [&](const OptText& text) { return protocol::writeText(builder, text); };
    // FlatBuffers does not allow a string to be written while a table is being built, so the texts
    // come first. The exchange below spends isReconnect, which thus marks a single preparation.
    const auto id = text(gameInfo->id), assetID = text(gameInfo->assetID), common = text(gameInfo->commonAssetID());
    protocol::sendToEngine(builder, protocol::CreatesAsyncPrepareGame(builder, id, assetID, common, false,
                                                                      std::exchange(isReconnect, false)));
}

void SandboxManager::OnPostPlayGame() {
    hasBeenAsked(GameID());
    SandboxDLL::postPlayGameInRoom(gameInfo->id, gameInfo->assetID, gameInfo->commonAssetID(), {}, {}, roomInfo->roomID,
                                   roomInfo->roomAddr, roomInfo->roomPort, roomInfo->roomToken, false);
}

void SandboxManager::OnPostLANReconnectPlayGame() {
    hasBeenAsked();
    SandboxDLL::postLANReconnectPlayGame();
}

void SandboxManager::OnPostLoadGame() {
    hasBeenAsked(GameID());
    loadsGame();
    std::vector<std::string> names, assetIDs;
    // The two lists run in step: a missing name or asset becomes an empty text instead of being
    // skipped, so entry i of both is the same place. Without places the count is 0.
    for (const auto& place : gameInfo->gamePlaces.value_or(std::vector<records::GamePlace>())) {
        names.push_back(place.placeName.value_or(""));
        assetIDs.push_back(place.assetID.value_or(""));
    }
    SandboxDLL::postLoadGame(gameInfo->id, gameInfo->assetID, gameInfo->commonAssetID(), singlePlayer, names, assetIDs,
                             int(names.size()));
}

void SandboxManager::OnPlayGameCallback(int result, int arg2, const OptText& gameId) {
    // isNews runs before the handler and changes the state, so whoever hears of kQuitGame already
    // finds hasGame false. A number outside SANDBOX_EVENTS matches no case and only leaves a
    // warning.
    switch (const eEventType type = eEventType(result)) {
#define EVENT(code, Class, Base, handler)                                                                              \
    case eEventType::code:                                                                                             \
        if (isNews(type, gameId)) handler(Class(type, gameId, arg2));                                                  \
        return;
        SANDBOX_EVENTS(EVENT)
#undef EVENT
    }
    settings::Log::w(settings::Log::DefautChannel,
                     "The engine tells of a play event {0}, which this client does not know.", result);
}

} // namespace host
