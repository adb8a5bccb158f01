// Comparisons and sums for commands: each is a custom event of its name, whose answer goes to the key that the command
// names.
#pragma once
#include "audio/controller/bgm_custom_event_handler.h"

namespace audio::BGMCommandEx {

// Anew, if they were there: whoever takes one of these names takes the function from all.
void addTo(BGMCustomEventHandler& handler);

} // namespace audio::BGMCommandEx
