// The web pages over the game's picture, told apart by number. Pages report what happens to `InAppBrowserBridge`.
#pragma once
#include "stage/core/json.h"
#include "stage/device/web_view.h"

namespace app::InAppBrowser {

using stage::WebView;
using DisplayOptions = WebView::DisplayOptions;

// Loads a page, unless the address is empty, and shows it.
void OpenURL(const std::string& url, int webID, const DisplayOptions& options = {});
void ShowURL(const std::string& url, int webID);
void HideBrowser(int webID);
void DestroyBrowser(int webID);
bool IsInAppBrowserOpened();

// Where a view stands: over all of the screen, or over its right half. One may float, and be collapsed.
void SetFullLayout(int webID);
void SetHalfLayout(int webID);
void CollapseFloatWeb();
void ExpandFloatWeb();

// Among the pages that were shown before and after the one on top.
bool CanGoBack();
bool CanGoForward();
void GoBack();
void GoForward();
void ClearCache();

// Pages that come with the app lie below this folder. One that would lead out of it is an argument error.
void SetResourcePath(const std::string& path);
void OpenLocalFile(const std::string& fileName, int webID, const DisplayOptions& options = {});
void LoadHTML(const std::string& html, int webID, const DisplayOptions& options = {});

// Calls a function of the page; what is missing among the arguments is null. The text of it is never logged: passwords
// in it have no name by which they would be found and hidden.
void ExecuteJS(int webID, const std::string& function, const stage::Json& arguments);
std::string scriptOf(const std::string& function, const stage::Json& arguments);

} // namespace app::InAppBrowser
