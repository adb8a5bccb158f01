// Everything that the client takes from the machine it runs on, in one record. The program fills it when it starts, a
// test fills its own.
#pragma once
#include "stage/core/clock.h"
#include "stage/device/device_facts.h"
#include "stage/device/input.h"
#include "stage/device/screen.h"
#include "stage/device/services.h"
#include <functional>

namespace stage {

struct HostShell;
struct HttpRequest;
struct HttpResult;
class WebView;

struct Platform {
    Platform();

    Clock clock;
    Input input;
    Screen screen;
    DeviceFacts facts;
    Services services;
    std::shared_ptr<HostShell> hostShell; // never null, like the web view
    std::shared_ptr<WebView> webView;
    // Answers HTTP requests in place of the network, at once or later.
    std::function<void(const HttpRequest&, std::function<void(const HttpResult&)> answer)> network;
    // Takes what `sendToScene` sends.
    std::function<void(const std::string& object, const std::string& operation, const std::string& text)> sceneMessage;

    // Begins a frame: from here on all of it stands still until the next one.
    void advance(double seconds);
};

// The record in use.
Platform& platform();
// Answers the former one.
Platform& usePlatform(Platform& platform);

} // namespace stage
