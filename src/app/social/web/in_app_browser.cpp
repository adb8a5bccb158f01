/*
 * Turns calls made with a view's number into calls of the platform's web view object, which is
 * looked up afresh each time, so the resource folder is the only state kept here. Addresses, local
 * files and HTML text take one path: each is made into an address and goes through OpenURL. Local
 * files need SetResourcePath first, as the folder is read when the file is opened. Script calls
 * are put together as text by scriptOf and then run in the view.
 */
#include "app/social/web/in_app_browser.h"
#include "app/social/web/web_browser.h"
#include "stage/core/files.h"
#include "stage/device/platform.h"
#include "stage/net/address.h"
#include "stage/scene/of_app.h"

namespace app {
namespace {

struct ResourceFolder {
    std::string path;
};

InAppBrowser::WebView& pages() { return *stage::platform().webView; }

} // namespace

void InAppBrowser::OpenURL(const std::string& url, int webID, const DisplayOptions& options) {
    if (!url.empty()) pages().open(webID, url, options);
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

void InAppBrowser::SetFullLayout(int webID) { pages().arrange(webID, WebView::Layout::wholeScreen); }
void InAppBrowser::SetHalfLayout(int webID) { pages().arrange(webID, WebView::Layout::rightHalf); }
void InAppBrowser::CollapseFloatWeb() { pages().collapse(true); }
void InAppBrowser::ExpandFloatWeb() { pages().collapse(false); }

bool InAppBrowser::CanGoBack() { return pages().canGo(-1); }
bool InAppBrowser::CanGoForward() { return pages().canGo(1); }
void InAppBrowser::GoBack() { pages().go(-1); }
void InAppBrowser::GoForward() { pages().go(1); }
void InAppBrowser::ClearCache() { pages().clearCache(); }

void InAppBrowser::SetResourcePath(const std::string& path) { stage::ofApp<ResourceFolder>().path = path; }
void InAppBrowser::OpenLocalFile(const std::string& fileName, int webID, const DisplayOptions& options) {
    // A name that is empty or made of slashes only gives npos; the minimum turns that into the
    // size, since substr throws beyond it. For "/a/b.html" the start is 1 and "a/b.html" is left.
    const std::size_t start = std::min(fileName.find_first_not_of("/\\"), fileName.size());
    OpenURL("file://" + stage::below(stage::ofApp<ResourceFolder>().path, fileName.substr(start)), webID, options);
}
void InAppBrowser::LoadHTML(const std::string& html, int webID, const DisplayOptions& options) {
    OpenURL("data:text/html;charset=utf-8," + stage::escaped(html), webID, options);
}

std::string InAppBrowser::scriptOf(const std::string& function, const stage::Json& arguments) {
    std::string script = function + "(";
    // JSON text never ends in an opening parenthesis, so that ending marks the first argument,
    // which gets no comma. The function f with 1, a missing value and "a" gives f(1, null, "a");
    for (const stage::Json& argument : arguments.items())
        script += (script.ends_with('(') ? "" : ", ") + (argument.present() ? argument : stage::Json(nullptr)).write();
    return script + ");";
}
void InAppBrowser::ExecuteJS(int webID, const std::string& function, const stage::Json& arguments) {
    pages().run(webID, scriptOf(function, arguments));
}

} // namespace app
