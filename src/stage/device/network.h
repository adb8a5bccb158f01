// The kind of network that this machine has now. It may change at any time.
#pragma once
#include "stage/device/device_facts.h"

namespace stage {

// By the way out to everybody. Tests name another folder for what the system tells of itself.
Reachability reachability(const std::string& system = "");

} // namespace stage
