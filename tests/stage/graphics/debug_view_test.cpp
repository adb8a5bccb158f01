// What is shown in place of the look of surfaces.
#include "stage/graphics/debug_view.h"
#include "support/print_maths.h"
#include "support/small_picture.h"

using namespace stage;

namespace {

struct DebugView : SmallPicture {
    // The mode is set by a free function and not held in the fixture, so it would stay on for the
    // tests that follow.
    ~DebugView() override { setDebugMode(DebugMode::none); }

    Color seen(DebugMode mode) {
        setDebugMode(mode);
        return shown();
    }
};

TEST_F(DebugView, ShowsWhatSurfacesAreMadeOf) {
    const auto box = place("Box", {}, {1, 0, 0});
    box->object()->setLocalScale({3, 3, 1});
    PropertyBlock made;
    made.set("_MainColor", Color{1, 0, 0});
    made.set("_Metallic", 0.5f);
    made.set("_Smoothness", 0.25f);
    box->setBlock(made);
    const Color look = shown();
    // Normals are shown as n * 0.5 + 0.5. The box turns its face to the camera: (0, 0, -1) in the
    // world gives blue 0, and (0, 0, 1) in view space gives blue 1.
    const std::pair<DebugMode, Color> expected[] = {
        {DebugMode::viewSpaceNormal, {0.5f, 0.5f, 1}},
        {DebugMode::worldSpaceNormal, {0.5f, 0.5f, 0}},
        {DebugMode::albedo, {1, 0, 0}},
        {DebugMode::metallic, {0.5f, 0.5f, 0.5f}},
        {DebugMode::smoothness, {0.25f, 0.25f, 0.25f}},
        {DebugMode::additionalLight, {0, 0, 0}},
        {DebugMode::ambientOcclusion, {1, 1, 1}},
    };
    for (const auto& [mode, color] : expected) {
        const Color off = seen(mode) - color;
        // The bound is for the three channels together, about 7 steps of 255.
        EXPECT_LT(std::abs(off.r) + std::abs(off.g) + std::abs(off.b), 0.03f) << int(mode);
    }
    // A mode with this number has to give exactly the ordinary look, taken before any mode was
    // set.
    EXPECT_EQ(seen(DebugMode(17)), look);

    // Through edges one sees what lies behind them, and each layer adds its light.
    const Color once = seen(DebugMode::overdraw);
    const auto behind = place("Box", {0, 0, 2}, {0, 1, 0});
    behind->object()->setLocalScale({3, 3, 1});
    EXPECT_GT(seen(DebugMode::overdraw).r, once.r);
    seen(DebugMode::wireframe);
    EXPECT_EQ(pixels()[6], Color::black); // beside the diagonal
    EXPECT_EQ(seen(DebugMode::none), look);
}

} // namespace
