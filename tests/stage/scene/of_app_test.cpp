/*
 * Checks that ofApp makes one object of each type per app, on first request, and destroys them
 * with the app in reverse order.
 */
#include "stage/scene/app.h"
#include "stage/core/error.h"
#include <gtest/gtest.h>

namespace stage {
namespace {

std::string ended;

struct Lower {
    int count = 0;
    ~Lower() { ended += "lower "; }
};
struct Upper {
    Lower& lower = ofApp<Lower>();
    ~Upper() {
        ++lower.count; // still there
        EXPECT_THROW(ofApp<Upper>(), NullReference);
        ended += "upper ";
    }
};
struct Circle {
    // Asks for itself while still being made, which has to throw instead of recursing forever.
    Circle() { ofApp<Circle>(); }
};

TEST(OfApp, EndsWithItsAppLastMadeFirst) {
    EXPECT_THROW(ofApp<Lower>(), NullReference);
    for (int i = 0; i < 2; ++i) {
        ended.clear();
        Platform platform;
        App app(platform);
        // Zero in both rounds: nothing is carried over from the previous app.
        EXPECT_EQ(ofApp<Upper>().lower.count++, 0);
        EXPECT_EQ(ofApp<Lower>().count, 1);
        EXPECT_THROW(ofApp<Circle>(), NullReference);
        EXPECT_TRUE(ended.empty());
    }
    EXPECT_EQ(ended, "upper lower ");
}

} // namespace
} // namespace stage
