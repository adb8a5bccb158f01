// What the phone itself shows over the client, from the bottom up. Its page of games lies below the client's own
// screens.
#pragma once
#include "client/global_ui.h"
#include "stage/ui/canvas_frame.h"

namespace client::layer {

enum { chat = stage::ofPhone, card, message, question, waves, keyboard, notch };

} // namespace client::layer
