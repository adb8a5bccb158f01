// Plays an object's named states: what poses it, and which of its scripts' operations are called on the way.
#pragma once
#include "stage/core/describe.h"
#include "stage/core/value.h"
#include "stage/effects/stepped.h"

namespace stage {

// Of the scripts on the animator's object. One at the end of a state comes once, however long the last frame was.
struct AnimationCall {
    float time = 0;
    std::string operation;
    Value argument{};
};

struct AnimationState {
    std::string name;
    std::string clip{}; // what it shows; several states may show the same
    float length = 0; // in seconds
    bool loops = false;
    std::function<void(SceneObject& object, float time)> pose;
    std::vector<AnimationCall> calls{};
};

struct AnimationClip {
    std::string name;
    std::int32_t number; // the same for a name wherever it plays
    float weight = 1;
};

class Animator : public Stepped<Animator> {
public:
    std::vector<AnimationState> states;

    // From its beginning, which the next step shows. An unknown name is logged, and what plays goes on.
    void play(std::string_view state);
    // By the name of the state or of its clip. A state that has ended still holds its pose.
    bool isPlaying(std::string_view name) const;
    // What it shows; none before the first play. There is one layer, 0.
    std::optional<AnimationClip> currentClip(int layer = 0) const;

    void step(float seconds);

private:
    void call(const AnimationState& state, float until);

    std::shared_ptr<const AnimationState> m_state;
    float m_time = 0;
    std::size_t m_called = 0; // how many of its calls, in this round
    bool m_begun = false, m_ended = false;

    DESCRIBE(Animator, states)
};

} // namespace stage
