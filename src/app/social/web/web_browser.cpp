/*
 * Keeps what state the client wants each page in, and carries calls between the client and its web
 * views. Waking connects each view to the bridge, which must happen before pages are used. A
 * page's message comes back as text, is split into a name and JSON, and reaches the function
 * registered for that view and name. Calls to a page go through the bridge, where a filter thins
 * out those that wait. Opening, hiding and destroying set the state first and then tell the in-app
 * browser.
 */
#include "app/social/web/web_browser.h"
#include "app/social/web/in_app_browser.h"
#include "stage/core/log.h"
#include "stage/scene/of_app.h"

namespace app {

using stage::Json;

namespace {

constexpr const char* LOG_TAG = "WEBBROWSER:";

// Of calls that say how something is, the latest is enough: the page that hears them may never come.
void mergeStates(std::vector<JSCommand>& waiting, JSCommand command) {
    const bool isOfPlayer = command.name == "speechDetected";
    constexpr std::string_view others[] = {"switchTab", "refreshAvatar", "switchTeamVoiceStatus",
                                           "switchSelfMicStatus"};
    const auto isFormer = [&](const JSCommand& former) {
        // Speech is merged for each player by the first argument, the other states by name alone.
        // If "switchTab" waits and another comes, the old one goes, whatever its arguments.
        return former.name == command.name && (!isOfPlayer || former.arguments[0] == command.arguments[0]);
    };
    if ((isOfPlayer || std::ranges::find(others, command.name) != std::end(others)) &&
        std::erase_if(waiting, isFormer) > 0)
        stage::log("WebCommandFilter: merge {0}", command.name);
    // The new command goes to the end, not to the place of the one it replaces. Waiting switchTab
    // and closeNativePlay, then a new switchTab, become closeNativePlay, switchTab. Commands that
    // are not listed all stay, in their order.
    waiting.push_back(std::move(command));
}

void ChangeLayout(const stage::Ref<stage::SceneObject>& object, stage::Vector2 min, stage::Vector2 max) {
    if (!object) return;
    const auto rect = object->component<stage::RectTransform>();
    rect->setAnchorMin(min);
    rect->setAnchorMax(max);
}

} // namespace

// The reference lets a caller switch the mode on or off. The value is held for the application and
// starts as false.
bool& WebBrowser::isDebug() {
    struct Debug {
        bool on = false;
    };
    return stage::ofApp<Debug>().on;
}

void WebBrowser::onWake() {
    m_image = object()->component<stage::Image>();
    m_inAppBrowserBridge = object()->component<InAppBrowserBridge>();
    for (int webID = 0; webID < allViews; ++webID) {
        m_inAppBrowserBridge->Register(webID);
        // Only the two pages merge calls that wait. The dialogs, 2 to 4, can call functions too,
        // but have no filter.
        if (webID < WEB_NUMBER) m_inAppBrowserBridge->SetCommandFilter(webID, mergeStates);
        m_inAppBrowserBridge->registerJsCallback(webID, {this, &WebBrowser::OnJSCallback});
    }
}

// Functions

void WebBrowser::RegisterFunction(const std::string& name, const Function& function) {
    for (int webID = 0; webID < allViews; ++webID) RegisterFunction(webID, name, function);
}
void WebBrowser::RegisterFunction(int webID, const std::string& name, Function function) {
    // An entry of the same name is overwritten, so registering again is harmless and needs no
    // removal first.
    m_inAppJSCallback[webID][name] = std::move(function);
}

void WebBrowser::OnJSCallback(int webID, const std::string& message) {
    // Only the first comma separates, since the JSON may hold more. "changeLanguage,[1,2]" gives
    // the name changeLanguage and the text [1,2]. Without a comma the whole message is the name
    // and the text to parse is empty.
    const std::size_t comma = message.find(',');
    const std::string name = message.substr(0, comma);
    stage::log("{0}:OnJSCallback={1}", LOG_TAG, name);
    const auto functions = m_inAppJSCallback.find(webID);
    if (name.empty() || functions == m_inAppJSCallback.end()) return stage::log("Web JS callback, null message.");
    const auto found = functions->second.find(name);
    if (found == functions->second.end()) return stage::log("Web JS callback, not find receiver for message={0}", name);
    const Function function = found->second; // it may register others
    // Parsing and the function run under one guard, so a failure in either ends up as a message
    // that was not understood.
    const bool understood = stage::guard("a call of a page", [&] {
        if (function) function(Json::parse(comma == message.npos ? "" : std::string_view(message).substr(comma + 1)));
    });
    if (!understood && isDebug() && m_debugAction) m_debugAction("format error: message=" + message);
}

// Views

WebBrowser::eWebState& WebBrowser::state(int webID) {
    // The array has room for the two pages only. A dialog's number, such as 2, is refused here
    // before it can index past the end.
    if (webID < 0 || webID >= WEB_NUMBER) throw stage::IndexError(stage::format("{0} is no page", webID));
    return m_webState[webID];
}

void WebBrowser::OpenURL(const std::string& url, int webID) {
    // This comes first because it also checks the number: a wrong one throws before the bridge or
    // the browser is touched.
    state(webID) = eWebState::kActive;
    // An empty address brings no new page, so there is nothing to wait for; the page is only
    // marked active again.
    if (!url.empty()) m_inAppBrowserBridge->AwaitPage(webID);
    InAppBrowser::OpenURL(url, webID);
}

void WebBrowser::turnOff(int webID, eWebState to) {
    state(webID) = to;
    if (to == eWebState::kHide)
        InAppBrowser::HideBrowser(webID);
    else
        InAppBrowser::DestroyBrowser(webID);
    if (m_image) m_image->setEnabled(false);
}
// Unlike DestroyBrowser, this leaves the calls that wait for the page in place, as the same page
// may be shown again.
void WebBrowser::HideBrowser(int webID) { turnOff(webID, eWebState::kHide); }
void WebBrowser::DestroyBrowser(int webID) {
    turnOff(webID, eWebState::kClose);
    m_inAppBrowserBridge->DropCalls(webID); // the next page there may be another player's
}
void WebBrowser::HideBrowser() {
    for (int webID = 0; webID < WEB_NUMBER; ++webID) HideBrowser(webID);
}
void WebBrowser::DestroyBrowser() {
    for (int webID = 0; webID < WEB_NUMBER; ++webID) DestroyBrowser(webID);
}

bool WebBrowser::OnBackClicked() {
    // Only the first active page hears the key, the lower number first: with both active, view 0
    // gets it and the hub does not.
    for (int webID = 0; webID < WEB_NUMBER; ++webID) {
        if (!isWebActive(webID)) continue;
        ExcuteJS(webID, "onBackPressed", Json::array({nullptr}));
        return true;
    }
    return false;
}

void WebBrowser::SetHalfLayout(const stage::Ref<stage::SceneObject>& object, int webID) {
    // The object may be absent and is then skipped; the view itself is laid out in either case.
    PinRightHalf(object);
    InAppBrowser::SetHalfLayout(webID);
}
void WebBrowser::SetFullLayout(const stage::Ref<stage::SceneObject>& object, int webID) {
    FullScreen(object);
    InAppBrowser::SetFullLayout(webID);
}
// Anchors are fractions of the parent: from 0.5 to 1 across and from 0 to 1 upwards is its right
// half, at any screen size.
void WebBrowser::PinRightHalf(const stage::Ref<stage::SceneObject>& object) { ChangeLayout(object, {0.5f, 0}, {1, 1}); }
void WebBrowser::PinLeftHalf(const stage::Ref<stage::SceneObject>& object) { ChangeLayout(object, {0, 0}, {0.5f, 1}); }
void WebBrowser::FullScreen(const stage::Ref<stage::SceneObject>& object) { ChangeLayout(object, {0, 0}, {1, 1}); }

} // namespace app
