// A game in the hub, and the parts that it shares with the hub's other pages.
#pragma once
#include "app/screens/look.h"
#include "client/demo/cover.h"
#include "client/demo/games.h"
#include "stage/ui/button.h"

namespace client::hub {

using app::look::filling;
using app::look::place;
using stage::Color;
using stage::Ref;
using stage::SceneObject;

inline constexpr Color white = app::look::paper, soft = app::look::softPaper, dusk{0.149f, 0.157f, 0.278f, 1},
                       dark = app::look::dark;

// With its cover, its title and who plays it. Where it stands is up to its parent.
Ref<stage::Button> addCard(const Game& game, bool wide, const Ref<SceneObject>& parent);

Ref<Cover> addCover(const Ref<SceneObject>& parent);
void showGame(const Ref<Cover>& cover, const Game& game);

} // namespace client::hub
