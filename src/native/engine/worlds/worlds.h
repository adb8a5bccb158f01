// The demo worlds. Each is a function that fills a world, in a file of its own, and has its row in worlds.cpp.
// The game that shows it has one in assets/demo/games.json, with the world's name as its id.
#pragma once
#include "native/engine/builders/world.h"

namespace standin {

class Hand;
class Person;

struct DemoWorld {
    const char* name;
    void (*fill)(World&);
    eScreenOrientation held = eScreenOrientation::kLandscapeSensor;
};
// The world of a game: the one that is called like it, or the first.
const DemoWorld& worldOf(const std::string& gameId);
inline constexpr const char* damagedWorld = "castle"; // cannot be loaded

void lighthouse(World& world);
void market(World& world);
void windmill(World& world);
void greenhouse(World& world);
void kiosk(World& world);
Thing& orderPad(World& world, const Thing& page, const Hand& hand); // in the kiosk
void phoneWishes(World& world, const Thing& page, std::function<void(const std::string&)> say);
void takeBus(World& world, std::string game);                                      // from the lane
Person& walkers(World& world, const std::vector<Vector3>& path, const Hand& hand); // in the forest: the player
void fair(World& world);
void festival(World& world);
void regatta(World& world);
void reef(World& world);
void polarStation(World& world);
void island(World& world);
void lane(World& world);
void autumn(World& world);
void courtyard(World& world);
void hillVillage(World& world);
void mirrorHall(World& world);
void forest(World& world);
void sunroom(World& world);
void street(World& world);
void maze(World& world);

} // namespace standin
