/*
 * Takes requests to play or leave a game, queues the news that answers them, and runs the world
 * that belongs to it. Requests put events into a queue under a mutex; nextPlayEvent takes out one
 * at a time, stepGame starts, ends or steps the world accordingly, and deliver tells our side.
 * Taking and delivering are separate so that the mutex is free while our side is called, since it
 * may ask for the next game from there. Games being left have a queue of their own, which goes
 * first once its step has come.
 */
#include "native/engine/play.h"
#include "native/engine/figures.h"
#include "native/engine/object.h"
#include "native/engine/worlds/worlds.h"
#include <deque>
#include <filesystem>
#include <mutex>

using namespace standin;

namespace {

PlayGameDelegate playGameCallback;
std::unique_ptr<World> shown; // while a game runs; only the engine's own thread touches it
int places = 0;
bool worldsAreEmpty = false;

std::mutex guard; // of what follows; never held while our side is called
std::deque<PlayEvent> events;
std::deque<std::string> leaving; // games that it has not left yet; it tells of them from the step `leavesAt` on
int leavesAt = 0, stepsToLeave = 1;
std::multimap<std::string, std::vector<PlayEvent>> chosenAnswers;
std::string lastGame;  // for which our side asked
bool hasGame = false;  // from the first request or news until it is left
bool underWay = false; // it runs, or our side has asked to play it

// The codes after which nothing more of that game is to come.
bool isEnd(int code) {
    constexpr Play ends[] = {downloadFailed, loadFailed, playFailed, networkClosed, left, preloadFailed, notConnected};
    return std::ranges::find(ends, code) != std::end(ends);
}

void endGame() {
    if (!shown) return;
    shown->release();
    // Cleared before our side is told, so runningWorld already gives null during stopGame.
    shown = nullptr;
    callbacks().ssMirelApi.stopGame(hostApi());
}

void startGame(const std::string& gameId) {
    // A game that still runs is ended first, so our side gets its stopGame before the next
    // startGame.
    endGame();
    forgetTraffic();
    recordAnew();
    const auto& on = callbacks().ssMirelApi;
    on.startGame(hostApi());
    if (!hostApi()) return; // our side may have quit the engine
    shown = std::make_unique<World>(*standinControl());
    if (!worldsAreEmpty) {
        const DemoWorld& world = worldOf(gameId);
        shown->held = world.held;
        world.fill(*shown);
        // The button of the game's menu.
        on.triggerMenuButton(hostApi(), true);
        on.isShowSystemBar(hostApi(), true);
    }
    // The first game gets 1, the next 2; forgetGame begins anew.
    shown->show(++places);
}

std::string orEmpty(Text text) { return text ? text : ""; }

} // namespace

namespace standin {

void chooseAnswer(std::string request, std::vector<PlayEvent> answer) {
    std::lock_guard lock(guard);
    // A request may have several answers waiting. Equal keys keep their order of insertion, and
    // each answer serves one request.
    chosenAnswers.emplace(std::move(request), std::move(answer));
}

void answerRequest(const std::string& request, const std::string& gameId, std::vector<PlayEvent> answer) {
    std::lock_guard lock(guard);
    // A chosen answer replaces the usual one entirely and is taken out of the store.
    if (auto chosen = chosenAnswers.extract(request)) answer = std::move(chosen.mapped());
    if (!gameId.empty()) lastGame = gameId;
    hasGame = true;
    for (auto& event : answer) {
        // An event without a game belongs to the last one asked for, which is also how a request
        // with an empty id continues that game.
        if (event.gameId.empty()) event.gameId = lastGame;
        // An argument of 0 counts as not given and is replaced by the `held` of the game's world.
        if (event.code == playing && !event.argument) event.argument = int(worldOf(event.gameId).held);
        events.push_back(std::move(event));
    }
}

void playLocalGame(const std::string& request, const std::string& scenePath) {
    // The file's name without folder and extension is the game: "maps/forest.bin" gives "forest".
    answerRequest(request, std::filesystem::path(scenePath).stem(),
                  {{readingMap, 100}, {preloading, 100}, {loaded}, {playing}});
}

void leaveGame() {
    std::lock_guard lock(guard);
    if (!hasGame) return;
    // Only the first waiting game sets the step. Left in step 10 with stepsToLeave at 1, it is
    // told from step 11 on; a second one does not push that back.
    if (leaving.empty()) leavesAt = steps() + stepsToLeave;
    leaving.push_back(lastGame);
    // News of the game that has not been told yet is dropped. With hasGame false, another call
    // does nothing until there is a new request or news.
    events.clear();
    hasGame = underWay = false;
}

void leaveGamesIn(int number) {
    std::lock_guard lock(guard);
    stepsToLeave = number;
}

void leaveWorldsEmpty() { worldsAreEmpty = true; }

std::optional<PlayEvent> nextPlayEvent() {
    std::lock_guard lock(guard);
    // Without a callback the events stay queued for later.
    if (!playGameCallback) return std::nullopt;
    if (!leaving.empty() && steps() >= leavesAt) {
        // The flags stay as they are: leaveGame has already cleared them, and a new request may
        // have set them since.
        const PlayEvent event{left, 0, leaving.front()};
        leaving.pop_front();
        return event;
    }
    // Until then it can download the next one, but not load it.
    if (events.empty() || (!leaving.empty() && events.front().code > downloaded)) return std::nullopt;
    const PlayEvent event = std::move(events.front());
    events.pop_front();
    if (isEnd(event.code) && events.empty()) underWay = false; // else our side has asked again meanwhile
    // With more events waiting, the next game has already been asked for.
    if (event.code == left) hasGame = !events.empty();
    return event;
}

// The step in which a game starts or ends does not step the world as well.
void stepGame(const std::optional<PlayEvent>& event) {
    if (event && event->code == playing)
        startGame(event->gameId);
    else if (event && event->code == left)
        endGame();
    else if (shown)
        shown->step();
}

void deliver(const PlayEvent& event) {
    if (playGameCallback) playGameCallback(event.code, event.argument, event.gameId.c_str());
}

void postPlayEvent(PlayEvent event) {
    std::lock_guard lock(guard);
    if (event.code == left && !leaving.empty()) return; // it tells of that anyway
    // An end does not set the flag, but does not clear it either; that waits until nextPlayEvent
    // hands out `left`.
    hasGame = hasGame || !isEnd(event.code);
    events.push_back(std::move(event));
}

const World* runningWorld() { return shown.get(); }

void forgetGame() {
    playGameCallback = nullptr;
    // Unlike endGame, this does not call stopGame.
    shown = nullptr;
    places = 0;
    worldsAreEmpty = false;
    // The names above the mutex are not under it. leavesAt needs no reset, as the next leaveGame
    // sets it while the queue is empty.
    std::lock_guard lock(guard);
    events.clear();
    leaving.clear();
    stepsToLeave = 1;
    chosenAnswers.clear();
    lastGame.clear();
    hasGame = underWay = false;
}

} // namespace standin

extern "C" {

EXPORT void setPlayGameCallback(PlayGameDelegate playGameCall) {
    note("setPlayGameCallback", playGameCall);
    playGameCallback = playGameCall;
}

EXPORT void postLoadGame(Text gameID, Text assetID, Text commonAssetID, int singlePlayer, TextArray gamePlaceNames,
                         TextArray gamePlaceAssetIds, int gamePlaceCount) {
    note("postLoadGame", gameID, assetID, commonAssetID, singlePlayer, gamePlaceNames, gamePlaceAssetIds,
         gamePlaceCount);
    std::vector<PlayEvent> answer{{readingMap, 100}, {preloading, 100}, {loaded}};
    // Otherwise the answer ends with `loaded`, and playing takes a further request such as
    // postPlayGameInRoom.
    if (singlePlayer) answer.push_back({playing});
    if (orEmpty(gameID) == damagedWorld) answer = {{readingMap, 50}, {loadFailed}};
    answerRequest("postLoadGame", orEmpty(gameID), std::move(answer));
}

EXPORT void postPlayGameInRoom(Text _gameID, Text _assetID, Text commonAssetID, Text _homesteadOwnerID, Text _placeName,
                               Text _roomID, Text roomAddr, int roomPort, Text roomToken, int isEditor) {
    note("postPlayGameInRoom", _gameID, _assetID, commonAssetID, _homesteadOwnerID, _placeName, _roomID, roomAddr,
         roomPort, roomToken, isEditor);
    {
        // The block ends the lock before answerRequest takes the same mutex, which cannot be
        // locked twice by one thread.
        std::lock_guard lock(guard);
        // A repeated request for the game under way is noted but brings no second `playing`.
        // Leaving, or an end with nothing queued behind it, lifts this.
        if (underWay && lastGame == orEmpty(_gameID)) return;
        underWay = true;
    }
    answerRequest("postPlayGameInRoom", orEmpty(_gameID), {{connected}, {playing}});
}

EXPORT void postLANReconnectPlayGame() {
    note("postLANReconnectPlayGame");
    answerRequest("postLANReconnectPlayGame", "", {{connected}, {playing}});
}

EXPORT void launchLocalGame(Text scenePath, Text commonScenePath) {
    note("launchLocalGame", scenePath, commonScenePath);
    playLocalGame("launchLocalGame", orEmpty(scenePath));
}

EXPORT void postInitPlayerSandbox(Text mappath, int isEditor) {
    note("postInitPlayerSandbox", mappath, isEditor);
    const std::string map = std::filesystem::path(orEmpty(mappath)).stem();
    if (map.empty()) return;
    // worldOf gives a world for an unknown name too, so comparing the names shows whether this map
    // exists.
    if (worldOf(map).name == map)
        playLocalGame("postInitPlayerSandbox", map);
    else
        answerRequest("postInitPlayerSandbox", map, {{readingMap}, {loadFailed}});
}

EXPORT void cancelPlayGame() {
    note("cancelPlayGame");
    leaveGame();
}

EXPORT void triggerBackButtonLuaEvent() {
    note("triggerBackButtonLuaEvent");
    standinControl()->askToLeave();
}

} // extern "C"
