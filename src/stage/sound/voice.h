// One sound as the mixer plays it. The sound system says with each step what it does from then on; in between it goes
// on by itself, so that nobody hears how long a frame takes.
#pragma once
#include "stage/core/maths.h"
#include "stage/sound/bank.h"
#include <memory>
#include <optional>
#include <span>

namespace stage {

// What breaks off, jumps or begins in its middle would click: the difference to the sample that was to come goes on
// here, and fades away. After 2 ms it is next to nothing.
void fadeAway(Vector2& difference, std::span<float> stereo);

struct Voice {
    struct Progress {
        std::int64_t position = 0, faded = 0; // samples
        std::optional<Vector2> loudness{};    // so far, for the left and the right ear
    };

    // From the last step.
    std::shared_ptr<const BankEvent> event;
    bool plays = false, fadesOut = false;
    Vector2 gain;          // what becomes of the loudness,
    std::int64_t ramp = 0; // in so many samples, or however many are mixed at once

    Progress at;
    bool over = false; // it has come to its end, and starts anew only with a step

    bool isHeard() const { return plays || last != Vector2() || click != Vector2(); }
    // Without anybody who listens the samples only go by.
    void mix(std::int64_t samples, std::span<float> stereo);

private:
    void goOn(std::int64_t samples, std::span<Vector2> heard);

    // Where it goes on, the last sample, and what fades away because of a jump.
    std::int64_t next = 0;
    Vector2 last, click;
};

} // namespace stage
