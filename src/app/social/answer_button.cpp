/*
 * Passes a button's clicks on with its track, except for those that follow another too closely.
 */
#include "app/social/answer_button.h"
#include "stage/device/platform.h"
#include "stage/scene/of_app.h"

namespace app {
namespace {

// All answer buttons share one time. Refused taps renew it, too: of taps at 1.0, 1.3 and 1.6 only
// the first counts.
bool isSecondTap() {
    constexpr double secondsBetween = 0.4;
    struct LastTap {
        double time = -secondsBetween;
    };
    const double now = stage::platform().clock.realTime();
    return now - std::exchange(stage::ofApp<LastTap>().time, now) < secondsBetween;
}

} // namespace

void onAnswer(const stage::Ref<stage::Button>& button, stage::Callback<const stage::Ref<UiTrack>&> answer) {
    button->clicked.add([button, answer = std::move(answer)] {
        if (!isSecondTap()) answer(trackOf(button));
    });
}

} // namespace app
