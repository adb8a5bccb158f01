#include "native/engine/worlds/worlds.h"

using namespace standin;

namespace {

constexpr struct {
    const char* name;
    void (*fill)(World&);
} worlds[] = {
    // clang-format off
    {"lighthouse", lighthouse},
    {"market", market},
    {"windmill", windmill},
    {"festival", festival},
    {"greenhouse", greenhouse},
    {"fair", fair},
    {"kiosk", kiosk},
    {"regatta", regatta},
    {"reef", reef},
    {"polar_station", polarStation},
    {"lane", lane},
    {"island", island},
    {"autumn", autumn},
    {"courtyard", courtyard},
    {"hill_village", hillVillage},
    {"mirror_hall", mirrorHall},
    {"forest", forest},
    {"sunroom", sunroom},
    {"street", street},
    {"maze", maze},
    // clang-format on
};

} // namespace

void (*standin::worldOf(const std::string& gameId))(World&) {
    for (const auto& [name, fill] : worlds)
        if (name == gameId) return fill;
    return worlds[0].fill;
}
