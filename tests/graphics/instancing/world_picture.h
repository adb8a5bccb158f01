// Worlds of the stand-in, as pictures that can be compared.
#pragma once
#include "graphics/presentation/environment_manager.h"
#include "graphics/start.h"
#include "native/engine/builders/world.h"
#include "render_host/s_mirel_render_api.h"
#include "render_host/start.h"
#include "stage/graphics/environment.h"
#include "support/log_recorder.h"
#include "support/picture.h"
#include "support/test_engine.h"

// Starts the render host and the presentation for a test, with a fixed camera and sun, so that
// pictures from different moments can be compared pixel by pixel. A step at the end of the
// constructor lets the start settle.
class WorldPicture : public PictureTest {
protected:
    static constexpr int side = 96;

    WorldPicture() {
        render_host::startRenderHost(app);
        graphics::startPresentation(app);
        render_host::sMirelRenderApi::createMatAndMesh();
        graphics::addEnvironment();
        camera->target = stage::makeAsset<stage::RenderTarget>(side, side, 24);
        camera->clear = stage::CameraClear::color;
        camera->object()->setPosition({0, 5, -9});
        camera->object()->setRotation(stage::Quaternion::euler(25, 0, 0));
        sun->object()->setRotation(stage::Quaternion::euler(40, 50, 0));
        sun->shadows = stage::LightShadows::hard;
        step();
    }

    // Each call moves the game on by two steps, so what is compared must not move by itself.
    std::vector<stage::Color> picture() {
        step(2);
        return copyOf(camera->target)->pixels();
    }
    // The part of the pixels that differ by more than a little.
    static double difference(const std::vector<stage::Color>& a, const std::vector<stage::Color>& b) {
        // The differences of red, green and blue are added up: 0.03 in each makes 0.09 and counts,
        // 0.01 in each makes 0.03 and does not. Alpha is ignored. Both pictures need the same
        // size, and at least one pixel.
        int different = 0;
        for (std::size_t i = 0; i < a.size(); ++i)
            different += std::abs(a[i].r - b[i].r) + std::abs(a[i].g - b[i].g) + std::abs(a[i].b - b[i].b) > 0.06f;
        return double(different) / double(a.size());
    }

    TestEngine engine;
    const standin::sMirelRenderApiCallbacks& call = engine->callbacks().sMirelRenderApi;
    LogRecorder log;
};
