// The web views of the client, and what their pages can ask of it: functions by name, for each view.
#pragma once
#include "app/social/web/in_app_browser_bridge.h"
#include "stage/ui/image.h"

namespace app {

class WebBrowser : public stage::Script {
public:
    // Pages, and small views over them.
    static constexpr int WEB_ID_0 = 0; // login, terms and privacy
    static constexpr int WEB_ID_1 = 1; // the hub
    static constexpr int WEB_NUMBER = 2;
    static constexpr int DIALOG_ID_0 = 2, DIALOG_ID_1 = 3, DIALOG_ID_2 = 4;
    static constexpr int allViews = 5;

    stage::Ref<InAppBrowserBridge> m_inAppBrowserBridge;
    stage::Ref<stage::Image> m_image; // behind the pages; may be absent

    // What a page asks for: {name, arguments} reaches the function of that name. Of two with one name the later counts.
    using Function = std::function<void(const stage::Json& arguments)>;
    void RegisterFunction(const std::string& name, const Function& function); // for all views
    void RegisterFunction(int webID, const std::string& name, Function function);
    std::function<void(const std::string&)> m_debugAction; // gets what cannot be understood, in debug mode
    static bool& isDebug();

    // What the client asks of a page, as soon as that can take it.
    void ExcuteJS(int webID, const std::string& function, const stage::Json& arguments) const {
        m_inAppBrowserBridge->CallFunction(webID, function, arguments);
    }

    // As the client wants them; only pages have a state. Any other number is an index error.
    MEMBER_ENUMERATION(eWebState, kClose, kActive, kHide)
    eWebState getWebState(int webID) { return state(webID); }
    bool isWebActive(int webID) { return getWebState(webID) == eWebState::kActive; }
    void OpenURL(const std::string& url, int webID);
    void ShowBrowser(const std::string& url, int webID) { OpenURL(url, webID); }
    void HideBrowser(int webID);
    void HideBrowser();
    void DestroyBrowser(int webID);
    void DestroyBrowser();
    bool OnBackClicked(); // false when no page is there to hear it

    // The view covers the right half of the screen, or all of it; so does an object that belongs to it, if any.
    static void SetHalfLayout(const stage::Ref<stage::SceneObject>& object, int webID);
    static void SetFullLayout(const stage::Ref<stage::SceneObject>& object, int webID);
    static void PinRightHalf(const stage::Ref<stage::SceneObject>& object);
    static void PinLeftHalf(const stage::Ref<stage::SceneObject>& object);
    static void FullScreen(const stage::Ref<stage::SceneObject>& object);

    void onWake() override;

private:
    eWebState& state(int webID);
    void turnOff(int webID, eWebState state);
    void OnJSCallback(int webID, const std::string& message);

    eWebState m_webState[WEB_NUMBER]{};
    std::map<int, std::map<std::string, Function, std::less<>>> m_inAppJSCallback;
};

} // namespace app
