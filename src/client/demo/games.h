// The games of the demo: its backend has them, its hub shows them.
#pragma once
#include "records/game_records.h"

namespace client {

struct Game {
    std::string id{};                    // also of its world in the engine
    std::string title{};                 // in English
    std::int32_t players = 0, seats = 8; // who plays it already, and how many can
    float focus = 0.5f;                  // where on its cover the eye rests, from left to right
    std::int32_t mapFormat = 94;
    std::string squad{};                 // of the player, who plays it with them; empty where he comes alone
    std::string privateRoom{};           // what it is called, when the player hosts one there ...
    std::string privacy = "ONLY_INVITE"; // ... and who may enter it
    bool losesLine = false;              // soon after it has begun
    double seconds = 5;                  // that show what it is about
    double visit = 2;                    // those of a tour

    bool isFull() const { return players >= seats; }
    std::string name() const; // its title, in the player's language
    records::GameInfo info() const;
    DESCRIBE(Game, id, title, players, seats, focus, mapFormat, squad, privateRoom, privacy, losesLine, seconds, visit)
};

std::vector<Game> demoGames(const std::string& assetFolder);

} // namespace client
