/*
 * Checks how the host passes player data, requests and dialogs between the app and the engine,
 * with a test engine that records the calls it gets. The fixture brings the first scene up and
 * then clears that record, so a test sees only the calls made after the start. Answers going the
 * other way are caught through events or through the shell callback.
 */
#include "app/shell/native_player_hub_monitor.h"
#include "engine_api/messages_generated.h"
#include "host/sandbox_test.h"
#include "settings/setting.h"
#include "stage/graphics/render_target.h"
#include "stage/graphics/start.h"

namespace {

using testing::ElementsAre;

class SandboxServices : public SandboxTest {
protected:
    SandboxServices() {
        stage::startGraphics(app);
        startScene();
        engine->forgetCalls();
    }
};

TEST_F(SandboxServices, TheEngineLearnsWhoPlays) {
    records::DisplayUserInfo user;
    // The 1 comes back as the last part of the login call, which shows that the user's info
    // travels along with the token.
    user.gender = 1;
    host::SandboxManager::OnTryLogin("jwt", "", user);
    EXPECT_EQ(engine.lastCall(), "login jwt none    1");
    sandbox().OnSetNickname("Ann"); // nobody listens yet
    EXPECT_EQ(engine.lastCall(), "login jwt none    1");
    sandbox().OnSandboxInited();
    sandbox().OnSetNickname({});
    EXPECT_EQ(engine.lastCall(), "setNickname ");
}

TEST_F(SandboxServices, AnswersReachWhoeverListens) {
    std::vector<std::string> heard;
    sandbox().suitListEvent.add([&](const stage::OptText& json, bool result) {
        heard.push_back(stage::format("suits {0} {1}", json, result));
    });
    sandbox().uploadAvatarResultEvent.add([&](bool success) { heard.push_back(stage::format("upload {0}", success)); });
    engine->set(nullptr, "GetSuitListFromServer", "[1]");
    sandbox().CallGetSuitList();
    // This must not raise suitListEvent: below, only the list that was asked for is heard.
    sandbox().OnUploadSuitList("[2]");
    const auto picture = stage::makeAsset<stage::RenderTarget>(4, 4);
    for (const auto& [type, entry] : {std::pair(0, "UploadAvatarHeadSnapshot"), {1, "UploadAvatarBodySnapshot"}}) {
        sandbox().onUploadSnapshot(picture, type);
        EXPECT_EQ(engine->calls().back().name, entry);
    }
    step();
    EXPECT_THAT(heard, ElementsAre("suits [1] True", "upload True"));
}

TEST_F(SandboxServices, AServerInTheLocalNetworkIsTriedWhenTheSettingsNameOne) {
    // Without an address nothing at all may be sent; the same call with one sends a single
    // message.
    app::NativePlayerHubMonitor::Instance()->onSendAddrToSandbox();
    EXPECT_THAT(engine->calls(), testing::IsEmpty());
    settings::setting().localTestServerAddr = "10.0.0.7";
    app::NativePlayerHubMonitor::Instance()->onSendAddrToSandbox();
    ASSERT_THAT(engine->calls(), testing::SizeIs(1));
    EXPECT_EQ(engine->calls()[0].name, "receiveFlatbuffer");
}

TEST_F(SandboxServices, TheHostShellShowsADialogByItsCode) {
    using namespace kestrevan::sandbox::fb::async;
    std::string code;
    engine->shell([&](const standin::Bytes& bytes) {
        const auto* const message = GetsAsyncProtocol(bytes.data())->content_as_sFlatBufferMessage();
        // A failed assertion leaves only this callback, so code stays empty and the comparison
        // after it fails as well.
        ASSERT_TRUE(message && message->type() == sMessageType::DialogMessage);
        code = message->param_as_sDialogMessage()->code()->str();
    });
    host::SandboxManager::ShowNativeDialog("20020100");
    EXPECT_EQ(code, "20020100");
}

} // namespace
