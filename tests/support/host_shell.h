// The phone app around the client, as far as the client sees it: records what it is told, and speaks as the phone does.
#pragma once
#include "app/screens/screen_orientation_helper.h"
#include "stage/core/json.h"
#include "stage/device/host_shell.h"
#include "stage/device/platform.h"
#include "support/message_text.h"
#include "support/test_engine.h"

class TestHostShell {
public:
    explicit TestHostShell(stage::Platform& platform) {
        sdk->fields = {{"m_gameObjectName", {}}, {"m_androidId", "android-1"}, {"m_product", ""}};
        type->methods["getInstance"] = [sdk = sdk](const auto&) { return stage::Value(sdk); };
        type->methods["receiveMessage"] = [this](const stage::Value::List& arguments) {
            told.push_back(arguments[0].toText() + " " + arguments[1].toText());
            return stage::Value();
        };
        platform.hostShell->classes["com.zestvorko.sandbox.SandboxSDK"] = type;
        const auto display = std::make_shared<stage::HostObject>();
        display->methods["getDeviceOrientation"] = [](const auto&) {
            return stage::Value(app::ScreenOrientationHelper::ROTATION_0);
        };
        platform.hostShell->classes[app::ScreenOrientationHelper::CLASS_NAME] = display;
    }
    TestHostShell(stage::Platform& platform, standin::Control& engine) : TestHostShell(platform) {
        engine.shell([this](const stage::Bytes& message) { told.push_back(messageText(message)); });
    }

    // Arrives with the next frame.
    void send(std::string_view msg, const stage::OptText& msgInfo) const {
        const auto envelope = stage::Json::object({{"msg", msg}, {"msgInfo", msgInfo}});
        stage::sendToScene(sdk->get("m_gameObjectName").toText(), "receiveNativeMessage", envelope.write());
    }

    // Texts as "msg info", buffers as `messageText` gives them.
    std::vector<std::string> told;
    const std::shared_ptr<stage::HostObject> type = std::make_shared<stage::HostObject>(),
                                             sdk = std::make_shared<stage::HostObject>();
};
