// The client's own memory, without what it shares with other programs.
#pragma once
#include <cstddef>

namespace stage {

struct ProcessMemory {
    std::size_t used = 0, reserved = 0; // bytes
};
ProcessMemory processMemory(); // now

} // namespace stage
