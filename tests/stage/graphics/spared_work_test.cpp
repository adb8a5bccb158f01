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
    // The counts come from the last frame of the step alone, so each call measures a scene that
    // has settled after whatever the test changed before it.
    FrameStats taken() {
        step(2); // in the first one, things are new
        return frameStats();
    }
};

// A decal, whose shader looks for what lies below it.
TEST_F(SparedWork, DrawsThingsOnceWhereTheirDepthIsRead) {
    environment().ambientColor = white;
    place("Box", {0, 0, 1}, white)->object()->setLocalScale({8, 8, 1});
    const auto decal = place("Box", {0, 0, 0.5f}, white);
    decal->setSharedMaterial(makeAsset<Material>(Shader::find("Vorko/Decal/Deferred")));
    decal->sharedMaterial()->set("_MainColor", red);
    // The right half of a target 8 wide is x = 4 to 7. The decal is red and so has hardly any
    // green, the box behind it is white: green is low at 5 and 6 alone if the depth is looked up
    // at the right place.
    camera->viewport = {0.5f, 0, 0.5f, 1}; // where the depth must be found, too
    for (const int samples : {1, 4}) {
        SCOPED_TRACE(samples);
        camera->target = makeAsset<RenderTarget>(
            RenderTargetDescription{.width = 8, .height = 4, .depthBits = 24, .samples = samples});
        // Box and decal make two batches when the depth drawn with the picture can be read. With 4
        // samples a third one is allowed, for drawing the depth by itself.
        EXPECT_EQ(taken().all.batches, samples == 1 ? 2 : 3) << "several samples have no depth that could be read";
        const auto seen = copyOf(camera->target);
        for (const int x : {4, 5, 6, 7}) EXPECT_EQ(seen->pixel(x, 1).g < 0.1f, x == 5 || x == 6) << x;
    }
    camera->target = makeAsset<RenderTarget>(8, 4, 24);
    decal->object()->setPosition({0, 0, -20});
    EXPECT_EQ(taken().all.batches, 1) << "behind the camera";
}

TEST_F(SparedWork, CopiesThePicturesDepthOnlyForWhoDrawsOnIt) {
    const auto settings = makeAsset<PipelineSettings>();
    settings->hdr = true; // it is drawn elsewhere first
    PipelineSettings::setActive(settings);
    platform.screen.resize({4, 4});
    camera->target = nullptr;
    // Both cameras draw to the same screen, this one later because of its higher order. With a
    // depth clear it needs nothing from the first; with no clear it needs the first one's depth,
    // which costs exactly one more change of target.
    const auto page = newObject("page")->add<Camera>();
    page->copyFrom(*camera);
    page->order = 1;
    page->clear = CameraClear::depth;
    const int without = taken().targetChanges;
    page->clear = CameraClear::nothing;
    EXPECT_EQ(taken().targetChanges, without + 1);
}

struct Shadows {
    const char* why;
    float strength;
    std::uint32_t lights; // layers
    bool any;
};

TEST_F(SparedWork, DrawsOnlyShadowsThatCanBeSeen) {
    place("Box", {}, white);
    camera->cullingMask = 1;
    const auto lamp = newObject("lamp")->add<Light>();
    lamp->object()->setPosition({0, 0, -2});
    for (const auto& [why, strength, lights, any] : std::initializer_list<Shadows>{
             {"strong ones", 1, 1, true},
             {"without strength", 0, 1, false},
             {"of a light for other things", 1, 2, false},
         })
        for (const auto& [light, other] : {std::pair(sun, lamp), std::pair(lamp, sun)}) {
            // Both lights take a turn as the one tested. The other must be switched off, since it
            // still has hard shadows from its own turn and would add to the count.
            other->shadows = LightShadows::none;
            light->shadows = LightShadows::hard;
            light->shadowStrength = strength;
            light->cullingMask = lights;
            EXPECT_EQ(taken().shadowCasters > 0, any) << why << ", " << light->object()->name;
        }
}

TEST_F(SparedWork, KeepsTheGridOfLightsThatStay) {
    const auto lamp = newObject("lamp")->add<Light>();
    const auto other = newObject("other")->add<Camera>(); // which sees other lights
    other->copyFrom(*camera);
    other->order = -1;
    other->object()->setPosition({100, 0, 0});
    const auto grid = [this] {
        step();
        // What is compared is the grid the last drawing used, and the second camera draws before
        // the first one in each frame. If they shared one grid, it would change although no light
        // has moved.
        return Drawing::instance().aim().lights;
    };
    const auto first = grid();
    EXPECT_EQ(grid(), first);
    // Even a move this small must give a new grid.
    lamp->object()->setPosition({0, 1e-6f, 0});
    EXPECT_NE(grid(), first);
}

TEST_F(SparedWork, SendsRecordsAgainOnlyWhenTheyDiffer) {
    needGl();
    const auto material = flatMaterial();
    const std::vector<Matrix4> placements(3);
    InstanceRecords records(*material, {}, placements);
    // What lies on the device is marked: whatever is sent again covers that.
    const auto isSent = [&](bool areParts) {
        // The mark must differ from what the record holds there, or a record sent again would look
        // untouched.
        const float mark = 7;
        const auto at = GLintptr(records.at(0) * sizeof(Vector4));
        glNamedBufferSubData(InstanceRecords::buffer(), at, sizeof mark, &mark);
        records.write(*material, {}, placements, {}, areParts);
        float there = 0;
        glGetNamedBufferSubData(InstanceRecords::buffer(), at, sizeof there, &there);
        return there != mark;
    };
    // Making the records has sent them already, so writing the same ones sends nothing. Changing
    // the last argument alone counts as a difference, once.
    EXPECT_FALSE(isSent(false));
    EXPECT_TRUE(isSent(true));
    EXPECT_FALSE(isSent(true));
}

} // namespace
