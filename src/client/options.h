// The command line of ./run.
#pragma once
#include <optional>
#include <string>
#include <vector>

namespace client {

struct Options {
    bool help = false;
    std::string world{};                  // empty: as the player likes, or the first
    bool build = false;                   // a map by hand, in place of playing
    std::string tour{};                   // where its pictures go; empty for a single game
    std::string edition{};                // of the app; the official one, unless another is chosen
    std::optional<std::int32_t> frames{}; // without it the game is played for some seconds
    bool fast = false;
    bool gold = false;    // the app shows what the player has of it
    bool traced = false;  // the last picture, by the path tracer
    bool upright = false; // how the phone is held while the game runs
    bool notch = false;
    std::string tool{}; // a developer's, over the game
    std::string picture{}, sound{};
    std::vector<std::string> arguments{}; // the client's own

    // Then the user plays himself, where there is a screen.
    bool savesNothing() const {
        return tour.empty() && picture.empty() && sound.empty() && !frames && !fast && !traced;
    }
};

// An argument error, whose text is for the user, unless all of it can be done.
Options readOptions(const std::vector<std::string>& words, const std::vector<std::string>& worlds);
std::string help(const std::vector<std::string>& worlds);

} // namespace client
