// Web pages over the picture, told apart by a number. This one has no pages: nothing happens, and every question is
// answered no. A page speaks to the client through `sendToScene`.
#pragma once
#include <string>

namespace stage {

class WebView {
public:
    struct EdgeInsets {
        int top = 0, left = 0, right = 0, bottom = 0;

        EdgeInsets() = default;
        EdgeInsets(int top, int bottom, int left, int right) : top(top), left(left), right(right), bottom(bottom) {}
        EdgeInsets(int horizontal, int vertical) : EdgeInsets(vertical, vertical, horizontal, horizontal) {}
    };
    // How a page is shown. Colours and sizes are texts that the platform understands; without one it takes its own.
    struct DisplayOptions {
        EdgeInsets insets;
        std::string pageTitle, backButtonText, barBackgroundColor, textColor, browserBackgroundColor,
            loadingIndicatorColor, historyButtonsFontSize, titleFontSize, titleLeftRightPadding, backButtonFontSize,
            backButtonLeftRightMargin, historyButtonsSpacing;
        bool displayURLAsPageTitle = true, hidesTopBar = true, hidesHistoryButtons = true, hidesDefaultSpinner = false;
        bool androidBackButtonCustomBehaviour = true; // the page's view tells of the key, and does nothing itself
        bool pinchAndZoomEnabled = false, shouldUseWideViewPort = false, setLoadWithOverviewMode = false;
        bool shouldStickToPortrait = false, shouldStickToLandscape = false;
        bool shouldUsePlaybackCategory = false, mixedContentCompatibilityMode = false,
             webContentsDebuggingEnabled = false;
    };
    enum class Layout { wholeScreen, rightHalf };

    virtual ~WebView() = default;

    virtual void open(int /*view*/, const std::string& /*address*/, const DisplayOptions& /*options*/) {}
    virtual void show(int /*view*/) {}
    virtual void hide(int /*view*/) {}
    virtual void close(int /*view*/) {}
    virtual void run(int /*view*/, const std::string& /*script*/) {}
    virtual bool isOpen(int /*view*/) const { return false; }
    virtual void arrange(int /*view*/, Layout /*layout*/) {}
    virtual void collapse(bool /*collapsed*/) {} // the one that floats

    // Of the page on top: so many pages forward, or back below 0.
    virtual bool canGo(int /*pages*/) const { return false; }
    virtual void go(int /*pages*/) {}
    virtual void clearCache() {}
};

} // namespace stage
