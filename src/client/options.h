// The command line of ./run.
#pragma once
#include <optional>
#include <string>
#include <vector>

namespace client {

struct Options {
    bool help = false;
    std::string world;
    std::optional<std::int32_t> frames; // without it the world is played for some seconds
    bool fast = false;
    std::string picture, sound;
    std::vector<std::string> arguments; // the client's own
};

// An argument error, whose text is for the user, unless all of it can be done.
Options readOptions(const std::vector<std::string>& words);
std::string help();

} // namespace client
