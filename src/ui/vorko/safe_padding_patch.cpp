/*
 * Combines the safe areas that the surrounding app reports into one, scales it to the screen and
 * feeds it to the elements that pad themselves. The two Receive methods store a report and make
 * SafePadding ask this class for its area from then on. Each question goes to
 * GetSafeAreaFromAppOverall, which computes again only when a report or the screen size has
 * changed. The binding at the end makes the padded elements and updates them.
 */
#include "ui/vorko/safe_padding_patch.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"
#include "stage/scene/of_app.h"
#include "stage/ui/safe_padding.h"
#include "ui/vorko/binding.h"

namespace ui {
namespace {

std::string textOf(const stage::Rect& area) {
    return stage::format("{0}, {1}, {2}, {3}", area.x, area.y, area.width, area.height);
}

// Replaces the source that SafePadding asks. Until the first report that source is left alone;
// later reports just set an equal one again. The lambda looks up the app's patch at each call and
// doesn't hold on to an instance.
void useShellsArea() {
    stage::SafePadding::safeArea() = [] { return SafePaddingPatch::ofApp().GetSafeAreaFromAppOverall(); };
}

} // namespace

SafePaddingPatch& SafePaddingPatch::ofApp() { return stage::ofApp<SafePaddingPatch>(); }

void SafePaddingPatch::ReceiveNotchSafeAreaFromApp(const stage::Rect& area, float width, float height) {
    const stage::Int2 screen = stage::platform().screen.size();
    stage::logWarning("ReceiveNotchSafeAreaFromApp: {0}, Screen width: {1}, Screen height: {2} Device width: {3}, "
                      "Device height: {4}",
                      textOf(area), screen.x, screen.y, width, height);
    // The area is stored as it came, in the units of the device size beside it. It is scaled only
    // when asked for, because the screen size may have changed by then.
    notchSafeArea = area;
    deviceWidth = width;
    deviceHeight = height;
    useShellsArea();
}

void SafePaddingPatch::ReceiveAppSafeAreaFromApp(const stage::Rect& area) {
    const stage::Int2 screen = stage::platform().screen.size();
    stage::logWarning("ReceiveAppSafeAreaFromApp: {0}, Screen width: {1}, Screen height: {2}", textOf(area), screen.x,
                      screen.y);
    // No device size comes with this report, so its scaling relies on the one from
    // ReceiveNotchSafeAreaFromApp.
    appSafeArea = area;
    useShellsArea();
}

stage::Rect SafePaddingPatch::GetSafeAreaFromAppOverall() {
    const stage::Int2 screen = stage::platform().screen.size();
    // Holds everything that the result depends on, including the screen size, so that turning the
    // screen leads to a new calculation. A further input of the calculation has to be added here
    // too, or its changes would go unnoticed.
    const Known from(screen.x, screen.y, notchSafeArea, appSafeArea, deviceWidth, deviceHeight);
    // Stores the new inputs and compares the previous ones with them in one step. If they are
    // equal, the area from the last calculation still holds.
    if (std::exchange(m_from, from) == from) return m_safeArea;
    const float scale = CalculateScale();
    const stage::Rect area = GetMinimalSafeArea();
    m_safeArea = {area.x * scale, area.y * scale, area.width * scale, area.height * scale};
    stage::log("GetSafeAreaFromAppOverall: safeArea with scale: {0}", textOf(m_safeArea));
    return m_safeArea;
}

float SafePaddingPatch::CalculateScale() const {
    float scale = 1;
    if (deviceWidth > 0 && deviceHeight > 0) {
        const stage::Int2 screen = stage::platform().screen.size();
        // Shorter sides are compared with shorter ones and longer with longer, so it doesn't
        // matter if screen and device are reported in different orientations. For a screen of 2400
        // x 1080 and a device of 400 x 900 the ratios are 2400 / 900 = 2.67 and 1080 / 400 = 2.7,
        // and the smaller one, 2.67, is used.
        const auto [shorter, longer] = std::minmax(screen.x, screen.y);
        const auto [deviceShorter, deviceLonger] = std::minmax(deviceWidth, deviceHeight);
        scale = std::min(float(longer) / deviceLonger, float(shorter) / deviceShorter);
        stage::log("use Screen.height / deviceHeight as scale, Screen.width: {0}, Screen.height: {1}", screen.x,
                   screen.y);
    } else {
        // Without a usable device size the scale stays 1 and the area is taken as it was reported.
        stage::log("deviceWidth or deviceHeight is invalid");
    }
    stage::log("SafeArea CalculateScale: scale: {0}", scale);
    return scale;
}

stage::Rect SafePaddingPatch::GetMinimalSafeArea() const {
    // An area equal to an empty Rect counts as not reported, and the other one is then used alone.
    // If both are empty, so is the result.
    if (notchSafeArea == stage::Rect()) return appSafeArea;
    if (appSafeArea == stage::Rect()) return notchSafeArea;
    // The overlap of both areas: the larger of the lower edges and the smaller of the upper ones.
    // {0, 0, 400, 860} and {0, 50, 400, 850} reach up to 860 and 900, so they share {0, 50, 400,
    // 810}.
    const float left = std::max(notchSafeArea.x, appSafeArea.x), bottom = std::max(notchSafeArea.y, appSafeArea.y);
    const float right = std::min(notchSafeArea.max().x, appSafeArea.max().x);
    const float top = std::min(notchSafeArea.max().y, appSafeArea.max().y);
    const stage::Rect common{left, bottom, right - left, top - bottom};
    stage::log("GetSafeAreaFromAppOverall: {0}", textOf(common));
    return common;
}

// Whether an element is padded is decided once.
BINDING(VorkoUISafePaddingFitter, sVorkoUISafePaddingComponent, stage::SafePadding) {
    condition = [](const From& from) {
        stage::logWarning("Mirel Safe Area: {0}", textOf(stage::platform().screen.safeArea()));
        return from.__enable();
    };
    // The condition reads this value when the element is made, so later changes of it are dropped.
    From::mirel_set_enable = engine::Ignored();
    SET(orientationType, to.orientation = value);
    SET(portraitOrDefaultPaddingsTop, to.portrait.top = value);
    SET(portraitOrDefaultPaddingsLeft, to.portrait.left = value);
    SET(portraitOrDefaultPaddingsRight, to.portrait.right = value);
    SET(portraitOrDefaultPaddingsBottom, to.portrait.bottom = value);
    SET(landscapePaddingsTop, to.landscape.top = value);
    SET(landscapePaddingsLeft, to.landscape.left = value);
    SET(landscapePaddingsRight, to.landscape.right = value);
    SET(landscapePaddingsBottom, to.landscape.bottom = value);
    SET(influence, to.influence = value);
    SET(flipPadding, to.flip = value);
    // The same step is added twice: at the end of the create steps, after the paddings above, and
    // again in postCreate, when the create steps are over.
    const Step update = [](const From&, To& to) { to.update(); };
    create.push_back(update);
    postCreate.push_back(update);
}

} // namespace ui
