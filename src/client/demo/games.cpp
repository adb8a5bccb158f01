/*
 * Reads the demo's games from a JSON file in the asset folder, and fills a game's record with ids
 * derived from its own.
 */
#include "client/demo/games.h"
#include "client/demo/words.h"
#include "stage/core/files.h"
#include "stage/core/json.h"

namespace client {

std::string Game::name() const { return say(title); }

records::GameInfo Game::info() const {
    records::GameInfo game;
    game.id = id;
    game.name = name();
    // For the id "maze", asset and start place are both "maze-map", and the common place is
    // "maze-common".
    game.assetID = id + "-map";
    game.version = "1";
    game.archiveVersion = mapFormat;
    game.commonGamePlaces = {{{"common", id + "-common"}}};
    game.gamePlaces = {{{"start", id + "-map"}}};
    game.assetInfo = records::Asset{mapFormat};
    return game;
}

std::vector<Game> demoGames(const std::string& assetFolder) {
    return stage::Json::parse(stage::readText(assetFolder + "/demo/games.json")).as<std::vector<Game>>();
}

} // namespace client
