#include "native/engine/worlds/worlds.h"
#include "native/engine/object.h"

using namespace standin;

namespace {

constexpr struct {
    const char* name;
    void (*fill)(World&);
} worlds[] = {
    {"lighthouse", lighthouse}, {"market", market}, {"windmill", windmill}, {"greenhouse", greenhouse},
    {"festival", festival},     {"fair", fair},     {"kiosk", kiosk},
};

} // namespace

void (*standin::worldOf(const std::string& gameId))(World&) {
    for (const auto& [name, fill] : worlds)
        if (name == gameId) return fill;
    return worlds[0].fill;
}

// Their names, the first one's first; ends with a null.
extern "C" EXPORT TextArray demoWorlds() {
    static const auto names = [] {
        std::array<Text, std::size(worlds) + 1> names{};
        for (std::size_t i = 0; i < std::size(worlds); ++i) names[i] = worlds[i].name;
        return names;
    }();
    return names.data();
}
