// The client's first scene with the demo's backend, and a chat service and web pages in the test's hand.
#pragma once
#include "app/social/im_manager.h"
#include "app/social/team_invitation_message.h"
#include "app/social/web/ui_login.h"
#include "app/texts/localization_manager.h"
#include "bridge/chat_service.h"
#include "client/demo/backend.h"
#include "client/start_rooms.h"
#include "client/start_scene.h"
#include "settings/build.h"
#include "settings/runtime_value.h"
#include "stage/device/web_view.h"
#include "stage/scene/scenes.h"
#include "support/app.h"
#include "support/host_shell.h"
#include "support/temporary_folder.h"
#include <filesystem>
#include <gmock/gmock.h>

struct TestPages : stage::WebView {
    void open(int view, const std::string& address, const DisplayOptions& options) override {
        // The title is recorded only with the top bar shown, so a plain address also tells that
        // the bar was hidden.
        done("open", view, address + (options.hidesTopBar ? "" : " below " + options.pageTitle));
    }
    void show(int view) override { done("show", view); }
    void hide(int view) override { done("hide", view); }
    void close(int view) override { done("close", view); }
    void run(int view, const std::string& script) override { done("run", view, script); }
    void arrange(int view, Layout layout) override { done("half", view, layout == Layout::rightHalf ? "yes" : "no"); }
    void collapse(bool collapsed) override { done("collapse", collapsed); }
    // The page is 0 or 1 and starts at 1: one step back gives 0 and is possible, one step forward
    // gives 2 and is not.
    bool canGo(int pages) const override { return page + pages >= 0 && page + pages < 2; }
    void go(int pages) override { page += pages; }
    // The blank before the last part stays when there is no argument, so a test has to expect
    // "show 1 " with the blank at its end.
    void done(const char* what, int view, const std::string& with = "") {
        calls.push_back(stage::format("{0} {1} {2}", what, view, with));
    }
    // Reading empties the list, so the next look finds just the calls made since this one.
    std::vector<std::string> take() { return std::exchange(calls, {}); }
    // As the view of a page reports it; arrives with the next frame.
    static void say(const char* message, const std::string& data, int view) {
        // Writing the data as a JSON value escapes its quotes, so that commas, quotes and braces
        // in it stay data and do not become fields of the message.
        const auto report = stage::Json::object({{"webID", view}, {"data", data}});
        stage::sendToScene("InAppBrowserBridge", message, report.write());
    }
    std::vector<std::string> calls;
    int page = 1; // of two that were visited
};

class ClientTest : public AppTest {
protected:
    // The platform gets its facts, folders and web view before startRooms, while the members below
    // are already built when this body runs.
    ClientTest() {
        platform.screen.resize({320, 180}); // quickly drawn
        platform.facts.appVersion = settings::Build::VERSION_STRING;
        platform.facts.persistentFolder = folder / "storage";
        platform.facts.packageFolder = folder / "package";
        platform.webView = pages;
        const std::string texts = "resources/common/localization";
        // The parent folder has to exist first, because the copy creates the localization folder
        // itself but not the ones above it.
        std::filesystem::create_directories(folder / "storage/resources/common");
        std::filesystem::copy("assets/package/" + texts, folder / ("storage/" + texts),
                              std::filesystem::copy_options::recursive);
        client::startRooms(app);
    }
    // Kept out of the constructor so that a derived fixture can change settings before the scene
    // is there.
    void startScene() {
        client::addStartScene();
        stage::loadScene(client::startScene);
        step(2);
    }

    // Members are built in this order: the shell takes the engine, so the engine has to stand
    // above it.
    const TemporaryFolder folder;
    const TestEngine engine{TestEngine::notStarted};
    const TestHostShell shell{platform, engine};
    const std::shared_ptr<TestPages> pages = std::make_shared<TestPages>();
    client::Backend& backend = client::playBackend(app);
};

// With a player signed in.
class SocialTest : public ClientTest {
protected:
    // The server config is JSON text inside JSON, which is why its quotes are escaped. The init
    // message gets three frames before the login follows it.
    SocialTest() {
        startScene();
        shell.send(
            "msg_native_init",
            R"({"serverConfig":"{\"backend\":{\"apiSvr\":\"https://a.example/graphql\"},)"
            R"(\"hubGamesURL\":\"https://hub.example/home/games\",\"defaultParams\":\"v=1\"}","appLanguage":"en"})");
        step(3);
        signIn(R"({"userID":"1","name":"Player"})");
        ::app::LocalizationManager::Instance()->OnNativeSetLanguage("en");
        ::app::LocalizationManager::Instance()->OnLoadLocalization();
        // What starting and signing in have caused is dropped, so a test begins with empty lists.
        backend.requests.clear();
        pages->calls.clear();
    }

    void signIn(const char* userInfo) {
        // Doubled braces are the format's way to write one. The user info goes in as it is, so it
        // must be a JSON object and not quoted text.
        shell.send("msg_native_login", stage::format(R"({{"token":"key","userInfo":{0},"svrInfo":{{}}}})", userInfo));
        step(3);
    }
    app::TeamInvitationMessage& news() { return *app::MessageManager::Instance()->teamMessage(); }
    void tell() { news().ProcessJsonData(backend.people.news()); }
    static void run(bool running) { settings::runtimeValue().setRunning(running); }
    // What was asked, without the heartbeat.
    std::vector<std::string> asked() {
        // Heartbeats and pictures are taken out because they would disturb an exact comparison;
        // the list is emptied as it is returned.
        std::erase(backend.requests, "isOnline");
        std::erase_if(backend.requests, [](const std::string& name) { return name.ends_with(".png"); });
        return std::exchange(backend.requests, {});
    }
};
