// The Vorko UI with a stand-in engine that calls it, on a screen of 400 x 200 pixels.
#pragma once
#include "graphics/start.h"
#include "host/sandbox_manager.h"
#include "native/engine/builders/world.h"
#include "render_host/start.h"
#include "stage/scene/resources.h"
#include "stage/ui/canvas.h"
#include "stage/ui/start.h"
#include "support/app.h"
#include "support/log_recorder.h"
#include "support/test_engine.h"
#include "ui/start.h"
#include "ui/vorko/vorko_ui_manager.h"
#include <gmock/gmock.h>
#include <set>
#include <thread>

using namespace native;

inline constexpr sVorkoUISprite noSprite{1, -1, {}, {}};

// On AppTest, or on PictureTest for what is looked at.
template <class Base> class VorkoOn : public Base {
protected:
    VorkoOn() {
        stage::startUi(this->app);
        render_host::startRenderHost(this->app);
        graphics::startPresentation(this->app);
        ui::startWidgets(this->app);
        this->platform.screen.resize({400, 200});
        this->step();
        ui::VorkoUIManager::Instance();
    }

    // The engine's late update, when our side may call it.
    void lateUpdate() { sandbox->sandboxLateUpdate(); }
    // As one of the engine's own threads does.
    template <class Work> static void elsewhere(Work work) { std::thread(work).join(); }
    // They come from a worker, to all who have asked in turn.
    template <class Font> void waitForFont(const std::string& path) {
        bool there = false;
        stage::loadAssetLater<Font>(path, [&](const auto&) { there = true; });
        while (!there) this->step(), std::this_thread::yield();
    }
    template <class T> static stage::Ref<T> shown(const standin::Thing& thing) {
        return ui::VorkoUIManager::getComponent<T>(thing.id());
    }
    // A canvas over the screen, for other elements to be on.
    standin::Thing& page() {
        return world.vorkoWidget("page").with(kType_sVorkoUICanvasComponent, {{"__planeDistance", 100.f}});
    }

    TestEngine engine;
    standin::Callbacks& call = engine->callbacks();
    void* const caller = nullptr; // of no matter here
    LogRecorder log;
    const stage::Ref<host::SandboxManager> sandbox = stage::newObject("sandbox")->add<host::SandboxManager>();
    standin::World world{engine};
};
using VorkoTest = VorkoOn<AppTest>;
