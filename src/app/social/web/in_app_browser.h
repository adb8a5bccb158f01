// The web pages over the game's picture, told apart by number. Pages report what happens to `InAppBrowserBridge`.
#pragma once
#include "stage/core/json.h"

namespace app::InAppBrowser {

// Loads a page, unless the address is empty, and shows it.
void OpenURL(const std::string& url, int webID);
void ShowURL(const std::string& url, int webID);
void HideBrowser(int webID);
void DestroyBrowser(int webID);
bool IsInAppBrowserOpened();

// Pages that come with the app lie below this folder. One that would lead out of it is an argument error.
void SetResourcePath(const std::string& path);
void OpenLocalFile(const std::string& fileName, int webID);
void LoadHTML(const std::string& html, int webID);

// Calls a function of the page; what is missing among the arguments is null. The text of it is never logged: passwords
// in it have no name by which they would be found and hidden.
void ExecuteJS(int webID, const std::string& function, const stage::Json& arguments);
std::string scriptOf(const std::string& function, const stage::Json& arguments);

} // namespace app::InAppBrowser
