// Everything that the client takes from the machine it runs on, in one record. The program fills it when it starts, a
// test fills its own.
#pragma once
#include "stage/core/clock.h"

namespace stage {

struct Platform {
    Clock clock;
};

// The record in use.
Platform& platform();
// Answers the former one.
Platform& usePlatform(Platform& platform);

} // namespace stage
