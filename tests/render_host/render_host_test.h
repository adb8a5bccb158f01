// The render host with a stand-in engine that calls it.
#pragma once
#include "graphics/start.h"
#include "render_host/s_mirel_render_api.h"
#include "render_host/start.h"
#include "support/app.h"
#include "support/log_recorder.h"
#include "support/test_engine.h"
#include <gmock/gmock.h>

class RenderHostTest : public AppTest {
protected:
    RenderHostTest() {
        render_host::startRenderHost(app);
        graphics::startPresentation(app);
    }

    TestEngine engine;
    const standin::sMirelRenderApiCallbacks& call = engine->callbacks().sMirelRenderApi;
    void* const api = nullptr; // the caller is of no matter here
    LogRecorder log;
};
