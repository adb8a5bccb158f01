// What takes no work: things that have stayed as they were, and what nobody would see.
#include "stage/graphics/environment.h"
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/internal/drawing.h"
#include "stage/graphics/internal/instances.h"
#include "support/print_maths.h"
#include "support/small_picture.h"

using namespace stage;

namespace {

constexpr Color red{1, 0, 0}, white = Color::white;

struct SparedWork : SmallPicture {
    FrameStats taken() {
        step(2); // in the first one, things are new
        return frameStats();
    }
};

TEST_F(SparedWork, KeepsTheGridOfLightsThatStay) {
    const auto lamp = newObject("lamp")->add<Light>();
    const auto other = newObject("other")->add<Camera>(); // which sees other lights
    other->copyFrom(*camera);
    other->order = -1;
    other->object()->setPosition({100, 0, 0});
    const auto grid = [this] {
        step();
        return Drawing::instance().aim().lights;
    };
    const auto first = grid();
    EXPECT_EQ(grid(), first);
    lamp->object()->setPosition({0, 1e-6f, 0});
    EXPECT_NE(grid(), first);
}

TEST_F(SparedWork, SendsRecordsAgainOnlyWhenTheyDiffer) {
    const auto material = flatMaterial();
    const std::vector<Matrix4> placements(3);
    InstanceRecords records(*material, {}, placements);
    // What lies on the device is marked: whatever is sent again covers that.
    const auto isSent = [&](bool areParts) {
        const float mark = 7;
        const auto at = GLintptr(records.at(0) * sizeof(Vector4));
        glNamedBufferSubData(InstanceRecords::buffer(), at, sizeof mark, &mark);
        records.write(*material, {}, placements, {}, areParts);
        float there = 0;
        glGetNamedBufferSubData(InstanceRecords::buffer(), at, sizeof there, &there);
        return there != mark;
    };
    EXPECT_FALSE(isSent(false));
    EXPECT_TRUE(isSent(true));
    EXPECT_FALSE(isSent(true));
}

} // namespace
