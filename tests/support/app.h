// An app on a platform of the test's own, stepped by hand.
#pragma once
#include "stage/scene/app.h"
#include <gtest/gtest.h>

class AppTest : public testing::Test {
protected:
    static constexpr double frame = 0.02;

    // Frames of 0.02 seconds.
    void step(int frames = 1) {
        while (frames-- > 0) app.step(frame);
    }

    stage::Platform platform;
    stage::App app{platform};
};
