// The app's screens on the canvases of its first scene, with the texts that it ships and the demo's backend.
#pragma once
#include "app/backend/graph_query.h"
#include "app/screens/start.h"
#include "app/social/start.h"
#include "app/texts/localization_manager.h"
#include "client/demo/backend.h"
#include "client/global_ui.h"
#include "stage/effects/start.h"
#include "stage/ui/button.h"
#include "stage/ui/start.h"
#include "support/host_shell.h"
#include "support/picture.h"
#include "support/temporary_folder.h"

// Base must supply app, platform and step(); they are reached through this-> because Base is a
// template parameter. storage and shell are built before the constructor's body runs, so the body
// can use them.
template <class Base> class ScreensOn : public Base {
protected:
    ScreensOn() {
        this->platform.facts.persistentFolder = "assets/package";
        stage::startUi(this->app);
        stage::startEffects(this->app);
        ::app::startScreens(this->app);
        ::app::startSocial(this->app);
        client::playBackend(this->app);
        ::app::GraphQuery::setApiSvr("http://localhost:8080/graphql");
        stage::newObject("GraphQuery")->add<::app::GraphQuery>();
        client::addGlobalUi();
        ::app::LocalizationManager::staticInitLanguage("en");
        ::app::LocalizationManager::Instance()->OnLoadLocalization(); // remembers the folder
        // From here on, what is written to the persistent folder goes to the temporary one, not
        // among the shipped assets.
        this->platform.facts.persistentFolder = storage.path();
        this->step();
    }
    static void click(const stage::Ref<stage::Button>& button) { button->clicked(); }
    // The cast rounds down, so two more frames make sure that the whole time has passed.
    void wait(double seconds) { this->step(int(seconds / AppTest::frame) + 2); }

    const TemporaryFolder storage;
    const TestHostShell shell{this->platform};
};
using ScreensTest = ScreensOn<AppTest>;
