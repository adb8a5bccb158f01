// The client with the phone around it and the backend, from the page of games on.
#pragma once
#include "app/shell/platform_channel.h"
#include "client/demo/backend.h"
#include "client/demo/guest.h"
#include "client/start_rooms.h"
#include "client/start_scene.h"
#include "settings/build.h"
#include "stage/device/host_shell.h"
#include "stage/scene/scenes.h"
#include "support/app.h"
#include "support/temporary_folder.h"
#include "support/test_engine.h"

// Members are initialized before the constructor's body, so folder, engine and backend are there
// when it runs. The body first sets the facts about the device, then starts the rooms, the guest
// with his phone and last the start scene, which gets its first frame from the test.
class Hub : public AppTest {
protected:
    Hub() {
        platform.facts.appVersion = settings::Build::VERSION_STRING;
        platform.facts.persistentFolder = folder / "storage";
        platform.facts.packageFolder = folder / "package";
        platform.screen.resize({320, 180});
        client::startRooms(app);
        guest = stage::newObject("Guest")->add<client::Guest>();
        // Otherwise the loading of the start scene would take the guest and his phone away.
        guest->object()->staysLoaded = true;
        guest->phone = client::playHostShell();
        platform.hostShell->classes.at(app::AndroidSandboxSDK::CLASS_NAME)->methods["GetFreeDiskSpace"] =
            [](const auto&) { return stage::Value(5000); }; // whatever the disk of the tests has
        client::addStartScene();
        stage::loadScene(client::startScene);
    }

    // Looks before each step and once after the last. With 2 frames there are two steps; if it is
    // still not over then, frames falls to -1 and the answer is false, while success at the last
    // look leaves 0.
    bool stepUntil(const std::function<bool()>& over, int frames = 500) {
        while (!over() && frames-- > 0) step();
        return frames >= 0;
    }
    // A message may still lie over the page; leave() asks for that separately.
    bool inHub() const { return guest->phone->page->view() == client::HubPage::View::games && !guest->phone->game(); }
    // Entering is over in either case: the game runs or a message says why not.
    bool stopped() const { return guest->plays() || guest->phone->page->messageButton(); }
    // Answers the message that the player gets; empty when the game runs.
    std::string enter(const std::string& game) {
        guest->play(game);
        // Told apart from the empty string, which means success: neither game nor message came in
        // 500 frames.
        if (!stepUntil([this] { return stopped(); })) return "nothing";
        return guest->plays() ? "" : guest->phone->page->message();
    }
    void leave() {
        guest->leave();
        EXPECT_TRUE(stepUntil([this] { return inHub() && !guest->phone->page->messageButton(); }));
    }

    void tap(const stage::Ref<stage::RectTransform>& place) {
        const auto corners = place->worldCorners();
        // Corners 0 and 2 lie opposite each other, so half of their sum is the middle. Corners are
        // in pixels, touches in pixels divided by the screen's scale.
        stage::Touch finger{.position = ((corners[0] + corners[2]) / 2).xy() / platform.screen.scale()};
        platform.input.touch(finger);
        // Pressing and lifting need steps of their own, or the press might never be seen.
        step(2);
        finger.phase = stage::TouchPhase::ended;
        platform.input.touch(finger);
        step(2);
    }

    const TemporaryFolder folder;
    const TestEngine engine{TestEngine::notStarted};
    client::Backend& backend = client::playBackend(app);
    stage::Ref<client::Guest> guest;
};
