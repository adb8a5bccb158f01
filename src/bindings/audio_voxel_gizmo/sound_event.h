// What a sound event of the engine tells its listeners.
#pragma once
#include "stage/core/value.h"

namespace engine {

class sAudioEventInstance;

// The event's name, then its parameters: int32, float, text, bool and vectors of 2 to 4 floats. Others are left out,
// and later ones move up.
std::vector<stage::Value> argumentsOf(const sAudioEventInstance& event);

} // namespace engine
