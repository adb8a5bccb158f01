// Between the client and its web pages. What they say comes here as messages; what the client wants of them waits until
// the page has loaded, or has said that it is ready for that.
//
// Only pages of our own servers are listened to, and only they are called: a link may lead anywhere.
#pragma once
#include "stage/core/event.h"
#include "stage/core/json.h"
#include "stage/scene/script.h"
#include <map>
#include <set>

namespace app {

// A call of a page's function.
struct JSCommand {
    int webID;
    std::string name;
    stage::Json arguments;

    void Execute() const;
};

class InAppBrowserBridge : public stage::Script {
public:
    using CommandFilter = void (*)(std::vector<JSCommand>& waiting, JSCommand command); // puts it among them
    using ErrorHandler = stage::Callback<const stage::Json&>;

    // Views are registered before anything else. All below is a key-missing error for others, but for calls.
    void Register(int webID) { m_views.try_emplace(webID); }
    void Unregister(int webID) { m_views.erase(webID); }
    void SetCommandFilter(int webID, CommandFilter filter) { view(webID).commandFilter = filter; }
    void registerJsCallback(int webID, stage::Callback<int, const std::string&> listener);
    void WhenLoaded(std::function<void()> action, int webID); // once, when the next page has loaded
    void OnFectchError(ErrorHandler handler, int webID);      // gets {"URL", "ERROR"}
    void OnClosedWithError(ErrorHandler handler, int webID);  // in the place of the former one
    stage::Event<>& onBrowserClosed(int webID) { return view(webID).onBrowserClosed; }
    stage::Event<>& onAndroidBackButtonPressed(int webID) { return view(webID).onAndroidBackButtonPressed; }

    void CallFunction(int webID, const std::string& name, const stage::Json& arguments);
    void AwaitPage(int webID); // an address is opened: calls are for its page, also those that wait already
    void DropCalls(int webID) { view(webID).pendingCommands.clear(); } // the page that they were for is given up

    // From the pages: {"webID", "data"} as JSON.
    void OnBrowserJSCallback(const std::string& text);     // "function,[arguments]"
    void OnBrowserJSEventReady(const std::string& text);   // ",[{"events": [functions]}]"
    void OnBrowserStartedLoading(const std::string& text); // the address, as in the next one
    void OnBrowserFinishedLoading(const std::string& text);
    void OnBrowserFinishedLoadingWithError(const std::string& text); // "address,error"
    void OnBrowserClosed(const std::string& text);
    void OnAndroidBackButtonPressed(const std::string& text);
    void OnBrowserClosedWithError(const std::string& text);

    void onUpdate() override;

private:
    struct View {
        stage::Event<int, const std::string&> onJSCallback;
        stage::Event<const stage::Json&> onBrowserFinishedLoadingWithError;
        stage::Event<> onBrowserClosed, onAndroidBackButtonPressed;
        ErrorHandler onClosedWithError;
        std::vector<std::function<void()>> onLoadActions;
        std::vector<JSCommand> pendingCommands;
        CommandFilter commandFilter = nullptr;

        bool m_isLoaded = false;
        bool m_isReplaced = false; // while it still loaded: until the next page starts, this one may tell of itself
        std::set<std::string> mEventReadySet; // functions that a page has while it still loads
        // None before the first page. From the start of somebody else's until one of ours has finished, nobody knows
        // from which of them a message comes, and whose page hears an answer.
        std::optional<bool> isOurs;
        bool isTrusted() const { return isOurs.value_or(false); }

        void unload();
        void load();
    };
    struct WebData {
        std::int32_t webID = 0;
        std::string data;
        DESCRIBE(WebData, webID, data)
    };

    View& view(int webID);
    void hear(const char* message, const std::string& text, const std::function<void(View&, const WebData&)>& act);

    std::map<int, View> m_views;

    DESCRIBE(InAppBrowserBridge, operation(OnBrowserJSCallback), operation(OnBrowserJSEventReady),
             operation(OnBrowserStartedLoading), operation(OnBrowserFinishedLoading),
             operation(OnBrowserFinishedLoadingWithError), operation(OnBrowserClosed),
             operation(OnAndroidBackButtonPressed), operation(OnBrowserClosedWithError))
};

} // namespace app
