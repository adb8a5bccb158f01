// A game's way to the player: each request to play is answered by events, one a step.
#pragma once
#include "native/engine/control.h"
#include <optional>

namespace standin {

// The codes of play events.
enum Play {
    downloading,
    downloadFailed,
    downloaded,
    loadFailed,
    loaded,
    readingMap,
    preloading,
    connected,
    playFailed,
    playing,
    networkClosed,
    left,
    preloadFailed,
    connecting,
    notConnected
};

// Answers a request by the usual events, or by those that a test has chosen for the request of that name. Without a
// game's id it is about the last game.
void answerRequest(const std::string& request, const std::string& gameId, std::vector<PlayEvent> usual);
void chooseAnswer(std::string request, std::vector<PlayEvent> events);
// Runs a scene from a file, without a room.
void playLocalGame(const std::string& request, const std::string& scenePath);
// Ends the game that runs, or the way to it.
void leaveGame();
void leaveGamesIn(int steps);
void leaveWorldsEmpty();

// What a step does, in this order. `nextPlayEvent` is none until our side has given a function for the events.
std::optional<PlayEvent> nextPlayEvent();
void stepGame(const std::optional<PlayEvent>& event);
void deliver(const PlayEvent& event);

void forgetGame();

class World;
const World* runningWorld(); // null while no game runs

} // namespace standin
