/*
 * Checks the two directions between the client and its host. Calls go out by name to HostObject
 * tables of methods and fields, and messages come back through sendToScene(), which queues them
 * until deliverPosted() passes them to the platform's sceneMessage handler.
 */
#include "stage/core/background.h"
#include "stage/device/host_shell.h"
#include "stage/device/platform.h"
#include "stage/device/web_view.h"
#include <gmock/gmock.h>

using namespace stage;

TEST(HostShell, ClassesAnswerByName) {
    HostShell shell;
    std::vector<std::string> received;
    const auto instance = std::make_shared<HostObject>();
    // A field has to exist before it can be read or set, so an empty one is put in first.
    instance->fields["m_name"] = {};
    // The table and this variable share one object, so methods added below are found through the
    // shell as well.
    const auto channel = shell.classes["org.example.Channel"] = std::make_shared<HostObject>();
    channel->methods["getInstance"] = [&](const Value::List&) { return instance; };
    channel->methods["receive"] = [&](const Value::List& arguments) {
        received.push_back(arguments.at(0).toText());
        return Value();
    };

    const auto found = shell.find("org.example.Channel");
    found->call("receive", {"ready"});
    EXPECT_THAT(received, testing::ElementsAre("ready"));
    const auto object = found->call("getInstance").as<std::shared_ptr<HostObject>>();
    object->set("m_name", "SDK");
    // The call returned the shared object and not a copy, so the change shows here.
    EXPECT_EQ(instance->get("m_name").toText(), "SDK");

    EXPECT_THROW(shell.find("Channel"), NotFound);
    EXPECT_THROW(found->call("send"), NotFound);
    EXPECT_THROW(object->get("name"), NotFound);
    EXPECT_THROW(object->set("name", 1), NotFound);
}

TEST(HostShell, ItsMessagesArriveBetweenFramesLikeThoseOfPages) {
    // A page that greets the client as soon as it is open.
    struct Page : WebView {
        void open(int view, const std::string&, const DisplayOptions&) override {
            sendToScene("Bridge", "OnBrowserFinishedLoading", format("{0}", view));
        }
    };
    Platform phone;
    // sendToScene() has no platform argument and works on the one in use. The former one must be
    // put back before phone goes out of scope.
    Platform& former = usePlatform(phone);
    std::vector<std::string> messages;
    phone.sceneMessage = [&](const std::string& object, const std::string& operation, const std::string& text) {
        messages.push_back(format("{0}.{1} {2}", object, operation, text));
    };
    // The web view a Platform starts with sends no greeting, so no message for view 1 is expected.
    phone.webView->open(1, "https://example.org", {});
    phone.webView = std::make_shared<Page>();
    phone.webView->open(2, "https://example.org", {});
    // get() waits for the other thread, so both messages are queued, in a known order, before
    // delivery.
    background([] { sendToScene("SDK", "OnMessage", "hello"); }).get();
    EXPECT_THAT(messages, testing::IsEmpty());
    deliverPosted();
    EXPECT_THAT(messages, testing::ElementsAre("Bridge.OnBrowserFinishedLoading 2", "SDK.OnMessage hello"));
    usePlatform(former);
}
