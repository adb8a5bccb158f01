/*
 * Builds a scene with one box before a camera and lets a debugging component trace the ray under
 * the pointer, on the processor and on the device, and then draw its tree. Each test sets the
 * component's switches, steps the app and reads the result or counts red pixels.
 */
#include "graphics/path_tracing/acceleration_structure_debug.h"
#include "graphics/volumetric_lightmap/volumetric_lightmap_resource.h"
#include "stage/graphics/pipeline.h"
#include "support/picture.h"
#include "support/print_maths.h"

using namespace PathTracing;
using namespace stage;

namespace {

class RayDebug : public PictureTest {
protected:
    RayDebug() {
        addLightmapResources();
        addSceneExtractor();
        camera->object()->setPosition({0, 0, -5});
        camera->target = makeAsset<RenderTarget>(64, 64, 24);
        place("Box", {}, Color::white);
        debug = newObject("debug")->add<AccelerationStructureDebug>();
    }
    void click(Vector2 at) {
        platform.input.movePointer(at);
        platform.input.press(Key::leftButton);
        step();
        platform.input.release(Key::leftButton);
        step(2);
    }
    int coloured() { // pixels that no light makes
        int count = 0;
        for (const Color& pixel : copyOf(camera->target)->pixels()) count += pixel.r > 0.6f && pixel.g < 0.2f;
        return count;
    }

    Ref<AccelerationStructureDebug> debug;
};

TEST_F(RayDebug, FindsWhatThePointerShowsOnEitherSide) {
    for (const bool onDevice : {false, true}) {
        debug->enableQueryGPU = onDevice;
        click({32, 32});
        // The camera is at z = -5 and the box's front at -0.5, so the ray runs 4.5 and meets a
        // side that faces back along z.
        EXPECT_NEAR(debug->result().hitT, 4.5f, 0.01f) << onDevice;
        EXPECT_NEAR(debug->result().p0.z, -0.5f, 1e-4f);
        EXPECT_NEAR(debug->result().n0.z, -1, 1e-4f);
        // A corner of the picture, beside the box; the former hit must not linger.
        click({1, 1});
        EXPECT_FALSE(debug->result().IsHit()) << onDevice;
    }
}

TEST_F(RayDebug, DrawsTheTreesLevelByLevel) {
    step();
    // What counts as red without any tree, so that only an increase proves that triangles are
    // drawn.
    const int none = coloured();
    debug->bvhShowMode = PRIMITIVE;
    for (int depth = 1; depth < 6; ++depth) { // the box's triangles lie in its leaves, in red
        debug->drawBVHDepth = depth;
        step();
        if (coloured() > none) return;
    }
    ADD_FAILURE() << "no level shows a triangle";
}

} // namespace
