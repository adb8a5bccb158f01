// A game's UI on a screen of 2000 x 1000 pixels, which are its units.
#pragma once
#include "foundation/sandbox_behaviour.h"
#include "graphics/presentation/environment_manager.h"
#include "graphics/start.h"
#include "native/engine/builders/widgets.h"
#include "render_host/start.h"
#include "stage/graphics/start.h"
#include "stage/scene/scenes.h"
#include "stage/ui/start.h"
#include "support/app.h"
#include "support/log_recorder.h"
#include "support/test_engine.h"
#include "ui/sandbox/ui_runtime.h"
#include "ui/start.h"
#include <gmock/gmock.h>

class SandboxUiTest : public AppTest {
protected:
    SandboxUiTest() {
        stage::startGraphics(app);
        stage::startUi(app);
        render_host::startRenderHost(app);
        graphics::startPresentation(app);
        ui::startWidgets(app);
        graphics::addEnvironment();
        ui::addUiRuntime();
        platform.screen.resize({2000, 1000});
        step();
    }

    // A frame of the engine, and the picture after it.
    void frame() {
        foundation::SandboxBehaviourManager::Instance().Update();
        step();
    }

    int idOf(const standin::Thing& thing) const {
        return engine->get(engine->get(thing.entity, "_sRenderComponent").as<void*>(), "platformId").as<int>();
    }
    stage::Ref<ui::UiBase> widget(const standin::Thing& thing) const { return ui::UiRuntime::getControl(idOf(thing)); }
    ui::Object object(const standin::Thing& thing) const { return widget(thing)->gameObject(); }
    // Without the rest of its world.
    void release(const standin::Thing& thing) const { call.releaseObject(api, thing.guid(), idOf(thing)); }

    // Hears what is told to the engine as a whole.
    void onCall(const char* name, std::function<void(const standin::Arguments&)> hear) {
        engine->set(
            engine->get(nullptr, "ssMirelApi._instance").as<void*>(), name,
            [hear = std::move(hear)](const standin::Arguments& given) { return hear(given), standin::Value(); });
    }
    template <class T> static std::vector<T> listOf(const standin::Value& first, const standin::Value& count) {
        const auto* const from = static_cast<const T*>(first.as<void*>());
        return {from, from + count.as<int>()};
    }

    TestEngine engine;
    const standin::sMirelRenderApiCallbacks& call = engine->callbacks().sMirelRenderApi;
    void* const api = nullptr; // the caller is of no matter here
    standin::World world{engine};
};
