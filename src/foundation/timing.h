// Sequence stamps, and an action that waits on a scene object.
#pragma once
#include "stage/scene/script.h"
#include <cstdint>

namespace foundation {

struct Clock {
    inline static std::uint32_t mTimestamp = 100; // the next one
    // Never the same twice. An overflow once they are used up.
    static std::uint32_t timestamp();
};

class DelayTask : public stage::Script {
public:
    // Runs the action once after that many scaled seconds and then goes, leaving its object. A later call replaces an
    // action that still waits. Does nothing for a time that is not positive.
    void Delay(float duration, std::function<void()> action);
    // Cancels the action and destroys the object.
    void Remove();
};

} // namespace foundation
