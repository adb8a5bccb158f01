#include "stage/core/routine.h"

namespace stage {

void RoutineRun::resume() {
    while (!m_calls.empty()) {
        m_calls.back().resume();
        if (!m_calls.back().done()) return;
        m_calls.pop_back(); // the one that awaited it goes on
    }
}

} // namespace stage
