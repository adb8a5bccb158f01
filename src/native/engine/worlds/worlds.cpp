#include "native/engine/worlds/worlds.h"

namespace standin {

void (*worldOf(const std::string& gameId))(World&) {
    static constexpr std::pair<std::string_view, void (*)(World&)> worlds[] = {
        {"windmill", windmill},
        {"greenhouse", greenhouse},
    };
    for (const auto& [name, fill] : worlds)
        if (name == gameId) return fill;
    return worlds[0].second;
}

} // namespace standin
