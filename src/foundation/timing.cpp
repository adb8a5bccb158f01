/*
 * Hands out increasing stamps from one shared counter and runs delayed actions on scene objects.
 */
#include "foundation/timing.h"
#include "stage/scene/scene_object.h"
#include <limits>

namespace foundation {

std::uint32_t Clock::timestamp() {
    if (mTimestamp == std::numeric_limits<std::uint32_t>::max())
        throw stage::OverflowError("Clock timestamper has overflowed!");
    return mTimestamp++;
}

void DelayTask::Delay(float duration, std::function<void()> action) {
    // Written as a negated comparison so that NaN is refused along with zero and negative times;
    // an action already waiting then stays.
    if (!(duration > std::numeric_limits<float>::denorm_min())) return;
    stopAll(); // a newer action takes the place of one that still waits
    after(duration, [this, action = std::move(action)] {
        action();
        stage::destroy(stage::Ref<stage::Component>(this));
    });
}

void DelayTask::Remove() { stage::destroy(object()); }

} // namespace foundation
