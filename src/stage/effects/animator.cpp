/*
 * Plays one state at a time: each step moves the time on, poses the object and then makes the
 * calls that have come due. Such a call may itself play a state, so the code checks after calls
 * whether its own is still current.
 */
#include "stage/effects/animator.h"
#include "stage/core/log.h"
#include "stage/scene/copy.h"
#include <algorithm>

namespace stage {

void Animator::play(std::string_view name) {
    const auto found = std::ranges::find(states, name, &AnimationState::name);
    if (found == states.end()) return logWarning("'{0}' has no animation state '{1}'", object()->name, name);
    // A fresh copy each time, so that even the same state played anew is told apart by its
    // address.
    const auto state = std::make_shared<AnimationState>(*found);
    std::ranges::stable_sort(state->calls, {}, &AnimationCall::time);
    m_state = state;
    m_time = 0;
    m_called = 0;
    m_begun = m_ended = false;
}

bool Animator::isPlaying(std::string_view name) const {
    return m_state && !m_ended && (m_state->name == name || m_state->clip == name);
}

std::optional<AnimationClip> Animator::currentClip(int layer) const {
    if (!m_state || layer != 0) return {};
    return AnimationClip{m_state->clip, std::int32_t(std::hash<std::string>()(m_state->clip))};
}

void Animator::step(float seconds) {
    const auto state = m_state; // a call may play another, or the same anew
    if (!state || m_ended) return;
    // The first step shows time 0.
    if (m_begun) m_time += seconds;
    m_begun = true;
    if (m_time >= state->length) {
        m_ended = !state->loops || !(state->length > 0);
        if (!m_ended) {
            // Calls left from the old round come first. With length 1, a step from 0.9 by 0.3
            // makes those, then goes on at 0.2.
            call(*state, infinity);
            if (m_state != state) return;
            m_called = 0;
        }
        m_time = m_ended ? state->length : std::fmod(m_time, state->length);
    }
    if (state->pose) state->pose(*object(), m_time);
    call(*state, m_ended ? infinity : m_time);
}

void Animator::call(const AnimationState& state, float until) {
    while (&state == m_state.get() && m_called < state.calls.size() && state.calls[m_called].time <= until) {
        // Counted before it is made, as a play inside it sets the count to 0.
        const AnimationCall& next = state.calls[m_called++];
        if (object()) tell(object(), next.operation, next.argument);
    }
}

} // namespace stage
