// What the phone itself shows over the client, from the bottom up. Its page of games lies below the client's own
// screens.
#pragma once
#include "client/global_ui.h"
#include <limits>

namespace client::layer {

enum { card = aboveGames + 999, message, question, waves, keyboard = std::numeric_limits<int>::max() - 1, notch };

} // namespace client::layer
