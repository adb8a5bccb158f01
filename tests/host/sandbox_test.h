// The first scene with a stand-in engine, its files in a folder of the test's own.
#pragma once
#include "app/shell/start.h"
#include "client/start_scene.h"
#include "host/sandbox_manager.h"
#include "host/start.h"
#include "settings/build.h"
#include "stage/scene/scenes.h"
#include "support/host_shell.h"
#include "support/log_test.h"
#include "support/temporary_folder.h"
#include "support/test_engine.h"

class SandboxTest : public LogTest {
protected:
    SandboxTest() {
        platform.facts.appVersion = settings::Build::VERSION_STRING;
        platform.facts.persistentFolder = storage;
        platform.facts.packageFolder = package;
        host::startHost(app);
        ::app::startShell(app);
    }

    // Up to its first frame.
    void startScene() {
        client::addStartScene();
        stage::loadScene(client::startScene);
        step(2);
    }
    host::SandboxManager& sandbox() const { return *host::SandboxManager::instance(); }

    // The names of the engine's entries that were called since it was asked last, but for messages to the host shell.
    std::vector<std::string> calls() {
        std::vector<std::string> names;
        for (const auto& call : engine->calls())
            if (call.name.find("registerBindingDelegate") == call.name.npos && call.name != "sendFlatbufferToNative")
                names.push_back(call.name);
        engine->forgetCalls();
        return names;
    }

    // Which the engine writes once it is initialised.
    std::string engineLog() const {
        std::string lines;
        for (const auto& call : engine->calls())
            if (stage::toLower(call.name).find("log") != call.name.npos) lines += call.text + "\n";
        return lines;
    }

    const TemporaryFolder folder;
    const std::string storage = folder / "storage", package = folder / "package";
    const TestEngine engine{TestEngine::notStarted};
    TestHostShell shell{platform, engine};
};
