/*
 * Finds the world for a game's id by comparing it with the names in a fixed table, and falls back
 * to the first row.
 */
#include "native/engine/worlds/worlds.h"

using namespace standin;

namespace {

// Moving the first row changes the fallback. A row without a third value is held in landscape.
constexpr DemoWorld worlds[] = {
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
    {"maze", maze, eScreenOrientation::kPortrait},
    // clang-format on
};

} // namespace

const DemoWorld& standin::worldOf(const std::string& gameId) {
    for (const DemoWorld& world : worlds)
        if (world.name == gameId) return world;
    return worlds[0];
}
