/*
 * Carries the client's calls to functions of web pages and hands the pages' messages to listeners,
 * with one View of state per registered number. Messages enter through hear, which parses them and
 * finds the view; the loading messages then set isOurs and m_isLoaded, which decide whether
 * CallFunction runs a call at once or keeps it. Kept calls leave through load, when a page has
 * finished, or through onUpdate, when a loading page has named their function as ready. AwaitPage
 * belongs before the opening of a new address, so that late reports of the former page are passed
 * over.
 */
#include "app/social/web/in_app_browser_bridge.h"
#include "app/shell/session.h"
#include "app/social/web/in_app_browser.h"
#include "stage/core/log.h"
#include "stage/net/address.h"

namespace app {

using stage::Json;

namespace {

// Whether the page lies on one of the servers that the host shell has named.
bool isOurs(const std::string& address) {
    const auto& config = session().serverConfig();
    if (!config) return false;
    // Scheme and authority are compared whole and in lower case, so the same host under another
    // scheme is another server.
    const auto serverOf = [](const std::string& address) {
        try {
            return stage::toLower(stage::schemeAndAuthority(address));
        } catch (const stage::FormatError&) { return std::string(); }
    };
    const std::string server = serverOf(address);
    // Addresses that cannot be parsed become empty text, also those from the configuration, so
    // without this line two of them would count as the same server.
    if (server.empty()) return false;
    std::vector<OptText> ours{config->hubGamesURL, config->socialURL, config->settingURL, config->personalURL,
                              config->loginUrl};
    if (const auto* pages = config->webConfig()) ours.insert(ours.end(), {pages->domain, pages->domainCompatible});
    return std::ranges::any_of(ours, [&](const OptText& page) { return serverOf(page.value_or("")) == server; });
}

} // namespace

void JSCommand::Execute() const { InAppBrowser::ExecuteJS(webID, name, arguments); }

InAppBrowserBridge::View& InAppBrowserBridge::view(int webID) {
    const auto found = m_views.find(webID);
    if (found == m_views.end()) throw stage::KeyMissing(stage::format("there is no web view {0}", webID));
    return found->second;
}

void InAppBrowserBridge::registerJsCallback(int webID, stage::Callback<int, const std::string&> listener) {
    view(webID).onJSCallback.add(std::move(listener));
}
void InAppBrowserBridge::WhenLoaded(std::function<void()> action, int webID) {
    view(webID).onLoadActions.push_back(std::move(action));
}
void InAppBrowserBridge::OnFectchError(ErrorHandler handler, int webID) {
    view(webID).onBrowserFinishedLoadingWithError.add(std::move(handler));
}
void InAppBrowserBridge::OnClosedWithError(ErrorHandler handler, int webID) {
    view(webID).onClosedWithError = std::move(handler);
}

// To the pages

void InAppBrowserBridge::CallFunction(int webID, const std::string& name, const Json& arguments) {
    const auto found = m_views.find(webID);
    if (found == m_views.end()) return;
    View& view = found->second;
    JSCommand command{webID, name, arguments};
    if (view.m_isLoaded && view.isTrusted())
        command.Execute();
    else if (view.commandFilter)
        view.commandFilter(view.pendingCommands, std::move(command));
    else
        view.pendingCommands.push_back(std::move(command));
}

void InAppBrowserBridge::AwaitPage(int webID) {
    View& former = view(webID);
    // isOurs is tested for having a value, not for being true: a page that has started but not
    // finished counts, whoever's it is. This must be read before unload clears m_isLoaded.
    former.m_isReplaced = former.isOurs && !former.m_isLoaded;
    former.unload();
}

void InAppBrowserBridge::onUpdate() {
    for (auto& [webID, view] : m_views) {
        if (view.m_isLoaded || !view.isTrusted()) continue;
        // Ready calls are first taken out and then run, so that the waiting list is not being
        // changed while a call runs. With "a" ready and a, b, a waiting, both calls of a run in
        // their order and b stays.
        std::vector<JSCommand> ready;
        std::erase_if(view.pendingCommands, [&](const JSCommand& command) {
            const bool isReady = view.mEventReadySet.contains(command.name);
            if (isReady) ready.push_back(command);
            return isReady;
        });
        for (const JSCommand& command : ready) command.Execute();
    }
}

void InAppBrowserBridge::View::unload() {
    m_isLoaded = false;
    mEventReadySet.clear();
}

// An action that fails leaves all of them, and the calls, for the next page.
void InAppBrowserBridge::View::load() {
    // Set before the actions run, so that a CallFunction made by one of them goes out at once,
    // ahead of the calls that have waited.
    m_isLoaded = true;
    const auto actions = onLoadActions; // they may ask for more, of the next page
    for (const auto& action : actions) action();
    // Only the actions that were copied are removed: if two ran and one of them added a third, the
    // first two go and the third stays for the next load.
    onLoadActions.erase(onLoadActions.begin(), onLoadActions.begin() + std::ptrdiff_t(actions.size()));
    for (const JSCommand& command : std::exchange(pendingCommands, {})) command.Execute();
}

// From the pages

void InAppBrowserBridge::hear(const char* message, const std::string& text,
                              const std::function<void(View&, const WebData&)>& act) {
    // What fails in here, be it the parsing, an unregistered number or a listener, ends as a
    // warning, and the message is given up.
    const bool understood = stage::guard(message, [&] {
        const auto data = Json::parse(text).as<WebData>();
        act(view(data.webID), data);
    });
    if (!understood) stage::logWarning("InAppBrowser: {0} exception.", message);
}

void InAppBrowserBridge::OnBrowserJSCallback(const std::string& text) {
    stage::log("InAppBrowser: JS Message: {0}", text);
    hear("OnBrowserJSCallback", text, [](View& view, const WebData& data) {
        if (view.isTrusted()) return view.onJSCallback(data.webID, data.data);
        stage::logWarning("InAppBrowser: a page of somebody else's is not listened to.");
    });
}

void InAppBrowserBridge::OnBrowserJSEventReady(const std::string& text) {
    stage::log("InAppBrowser: JSEventReady:{0}", text);
    hear("OnBrowserJSEventReady", text, [](View& view, const WebData& data) {
        // What stands before the first comma is ignored. In ",[{"events":["a","b"]}]" the comma is
        // at 0, the rest is parsed, and a and b are taken from the first element. Waiting calls of
        // them go out with the next onUpdate.
        const std::size_t comma = data.data.find(',');
        if (comma == data.data.npos || !view.isTrusted() || view.m_isReplaced) return;
        const std::string arguments = data.data.substr(comma + 1);
        stage::log("InAppBrowserBridge: OnJsEventReady args={0}", arguments);
        const Json declared = Json::parse(arguments);
        for (const Json& function : declared[0]["events"].items())
            view.mEventReadySet.insert(function.as<std::string>());
    });
}

void InAppBrowserBridge::OnBrowserStartedLoading(const std::string& text) {
    stage::log("InAppBrowser: StartedLoading {0}", text);
    hear("OnBrowserStartedLoading", text, [](View& view, const WebData& data) {
        view.m_isReplaced = false;
        // A start can take trust away but not give it back: no value and an address of ours gives
        // true, while false and an address of ours stays false until a page has finished.
        view.isOurs = isOurs(data.data) && view.isOurs.value_or(true);
        if (!view.isTrusted()) view.unload();
    });
}

void InAppBrowserBridge::OnBrowserFinishedLoading(const std::string& text) {
    stage::log("InAppBrowser: FinishedLoading {0}", text);
    hear("OnBrowserFinishedLoading", text, [](View& view, const WebData& data) {
        // The end of a replaced page is swallowed once, or the calls meant for the new page would
        // be run in the old one.
        if (std::exchange(view.m_isReplaced, false)) return;
        // Here the address alone decides, whatever the value was before, so this is where false
        // can become true again.
        view.isOurs = isOurs(data.data);
        if (view.isTrusted())
            view.load();
        else
            view.unload();
    });
}

void InAppBrowserBridge::OnBrowserFinishedLoadingWithError(const std::string& text) {
    stage::log("InAppBrowser: FinishedLoading With Error {0}", text);
    hear("OnBrowserFinishedLoadingWithError", text, [](View& view, const WebData& data) {
        Json error = Json::object();
        // Without a comma the object stays empty, and listeners still hear of the error. Parts
        // after the second are left out: "a,b,c" gives URL a and ERROR b.
        if (const auto parts = stage::split(data.data, ','); parts.size() > 1) {
            stage::log("URL:{0}", parts[0]);
            stage::log("ERROR:{0}", parts[1]);
            error.set("URL", parts[0]).set("ERROR", parts[1]);
        }
        // Unloaded before the listeners are told, so that a call which they make waits for the
        // next page.
        view.unload();
        view.onBrowserFinishedLoadingWithError(error);
    });
}

void InAppBrowserBridge::OnBrowserClosed(const std::string& text) {
    stage::log("InAppBrowser: Closed {0}", text);
    hear("OnBrowserClosed", text, [](View& view, const WebData&) {
        // Without a value the next start is judged by its address alone. Waiting calls and load
        // actions outlive the closing.
        view.isOurs.reset();
        view.unload();
        view.onBrowserClosed();
    });
}
void InAppBrowserBridge::OnAndroidBackButtonPressed(const std::string& text) {
    stage::log("InAppBrowser: Android back button pressed");
    hear("OnAndroidBackButtonPressed", text, [](View& view, const WebData&) { view.onAndroidBackButtonPressed(); });
}
void InAppBrowserBridge::OnBrowserClosedWithError(const std::string& text) {
    stage::log("InAppBrowser: OnBrowserClosed. param={0}", text);
    hear("OnBrowserClosedWithError", text, [](View& view, const WebData&) { view.onClosedWithError(nullptr); });
}

} // namespace app
