// A game in the hub, and the parts that it shares with the hub's other pages.
#pragma once
#include "client/demo/cover.h"
#include "client/demo/games.h"
#include "stage/ui/button.h"

namespace client::hub {

using stage::Color;
using stage::Ref;
using stage::SceneObject;
using stage::Vector2;

inline constexpr Color white{1, 1, 1, 1}, soft{0.8f, 0.83f, 0.92f, 1}, dusk{0.149f, 0.157f, 0.278f, 1},
    dark{0.07f, 0.08f, 0.14f, 1};

// With its cover, its title and who plays it. Where it stands is up to its parent.
Ref<stage::Button> addCard(const Game& game, bool wide, const Ref<SceneObject>& parent);

Ref<Cover> addCover(const Ref<SceneObject>& parent);
void showGame(const Ref<Cover>& cover, const Game& game);

// Fills its parent.
Ref<SceneObject> filling(const char* name, const Ref<SceneObject>& parent);
// By the distances from two points of the parent, which are given as parts of its size.
void place(stage::RectTransform& rect, Vector2 lower, Vector2 fromLower, Vector2 upper, Vector2 fromUpper);

} // namespace client::hub
