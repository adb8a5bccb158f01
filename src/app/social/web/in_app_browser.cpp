#include "app/social/web/in_app_browser.h"
#include "app/social/web/web_browser.h"
#include "stage/core/files.h"
#include "stage/device/platform.h"
#include "stage/device/web_view.h"
#include "stage/net/address.h"
#include "stage/scene/of_app.h"

namespace app {
namespace {

struct ResourceFolder {
    std::string path;
};

stage::WebView& pages() { return *stage::platform().webView; }

} // namespace

void InAppBrowser::OpenURL(const std::string& url, int webID) {
    if (!url.empty()) pages().open(webID, url);
    pages().show(webID);
}
void InAppBrowser::ShowURL(const std::string& url, int webID) { OpenURL(url, webID); }
void InAppBrowser::HideBrowser(int webID) { pages().hide(webID); }
void InAppBrowser::DestroyBrowser(int webID) { pages().close(webID); }
bool InAppBrowser::IsInAppBrowserOpened() {
    for (int webID = 0; webID < WebBrowser::allViews; ++webID)
        if (pages().isOpen(webID)) return true;
    return false;
}

void InAppBrowser::SetResourcePath(const std::string& path) { stage::ofApp<ResourceFolder>().path = path; }
void InAppBrowser::OpenLocalFile(const std::string& fileName, int webID) {
    OpenURL("file://" + stage::below(stage::ofApp<ResourceFolder>().path, fileName), webID);
}
void InAppBrowser::LoadHTML(const std::string& html, int webID) {
    OpenURL("data:text/html;charset=utf-8," + stage::escaped(html), webID);
}

std::string InAppBrowser::scriptOf(const std::string& function, const stage::Json& arguments) {
    std::string script = function + "(";
    for (const stage::Json& argument : arguments.items())
        script += (script.ends_with('(') ? "" : ", ") + (argument.present() ? argument : stage::Json(nullptr)).write();
    return script + ");";
}
void InAppBrowser::ExecuteJS(int webID, const std::string& function, const stage::Json& arguments) {
    pages().run(webID, scriptOf(function, arguments));
}

} // namespace app
