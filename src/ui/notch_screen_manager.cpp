/*
 * Keeps the latest notch insets and display rotation, reported as text by the host shell or as a
 * message by the engine. A new inset is stored, announced through the event and passed on as a
 * vector with a mark that it is news. Reading the vector through ScreenNotchSize clears the mark.
 */
#include "ui/notch_screen_manager.h"
#include "protocol/messages.h"
#include "stage/core/json.h"
#include "stage/core/log.h"
#include <bit>

namespace ui {

NotchScreenManager::eOrientation NotchScreenManager::ConvertToOrientation(int rotation) {
    // The rotation is the number of the bit: 1 gives 2, kLandscapeLeft, and 3 gives 8,
    // kLandscapeRight.
    return rotation > 0 && rotation < 4 ? eOrientation(1 << rotation) : kPortrait;
}

int NotchScreenManager::ConvertOrientationToRotation(eOrientation orientation) {
    const auto bits = unsigned(orientation);
    // The way back: 8 gives 3. Zero, mixed bits such as 3 and values above 8 give 0.
    return bits <= kLandscapeRight && std::has_single_bit(bits) ? std::countr_zero(bits) : 0;
}

NotchSafeInset NotchScreenManager::turned(const NotchSafeInset& inset, int rotation) {
    const std::array edges{inset.left, inset.top, inset.right, inset.bottom};
    // The edges stand in clockwise order, so a turn only shifts the index: with rotation 1 the
    // left edge takes the old top and the bottom takes the old left. As unsigned, -1 wraps round
    // and acts like 3.
    const auto edge = [&](unsigned number) { return edges[(number + unsigned(rotation)) % 4]; };
    return {edge(0), edge(1), edge(2), edge(3)};
}

void NotchScreenManager::OnNotchSizeChanged(const std::string& json) {
    stage::log("NotchScreen {0}", json);
    stage::guard("a notch report", [&] {
        const auto inset = stage::Json::parse(json).as<NotchSafeInset>();
        if (setInset(inset)) updateScreenNotch(inset);
    });
}

void NotchScreenManager::OnNotch(const protocol::sNotchSafeArea& area) {
    const NotchSafeInset inset{int(area.left()), int(area.top()), int(area.right()), int(area.bottom())};
    stage::log("NotchScreen l:{0}, t:{1}, r:{2}, b:{3}", inset.left, inset.top, inset.right, inset.bottom);
    setInset(inset);
    // Unlike the shell's report, this one raises the mark even when the inset is the same as
    // before.
    updateScreenNotch(inset);
}

bool NotchScreenManager::setInset(const NotchSafeInset& inset) {
    if (inset == mNotchSafeInset) return false;
    // Stored before the event, so listeners that call safeInset() get the new value.
    mNotchSafeInset = inset;
    onNotchSafeInsetChanged(inset);
    return true;
}

void NotchScreenManager::OnOrientationChanged(const std::string& text) {
    stage::log("NotchScreen OnOrientationChanged enter {0}", text);
    int rotation = 0;
    stage::guard("a rotation report", [&] { rotation = stage::parse<int>(text); });
    const eOrientation orientation = ConvertToOrientation(rotation);
    if (orientation == mOrientation) return;
    mOrientation = orientation;
    mRotation = rotation;
}

void NotchScreenManager::updateScreenNotch(const NotchSafeInset& inset) {
    // The order changes here: left 10, top 20, right 30, bottom 40 becomes (10, 40, 30, 20). An
    // inset of all zeros leaves the earlier size and mark as they are.
    const stage::Vector4 size{float(inset.left), float(inset.bottom), float(inset.right), float(inset.top)};
    if (size == stage::Vector4()) return;
    screenNotchSize = size;
    screenNotchSizeUpdate = true;
}

stage::Vector4 NotchScreenManager::ScreenNotchSize() {
    // The size is returned either way; without news there is only a log entry.
    if (!std::exchange(screenNotchSizeUpdate, false)) stage::log("ScreenNotchSize donot need update");
    return screenNotchSize;
}

} // namespace ui
