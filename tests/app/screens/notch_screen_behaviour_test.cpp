/*
 * Checks how the insets of a notch become the offsets of a stretched rectangle, also when the
 * object is scaled to nothing or fixed to another orientation.
 */
#include "app/screens/notch_screen_behaviour.h"
#include "stage/scene/copy.h"
#include "stage/scene/scene_object.h"
#include "support/app.h"
#include "support/print_maths.h"

namespace {

using app::NotchScreenBehaviour;
using stage::Vector2;
using ui::NotchScreenManager;

using NotchScreen = AppTest;

TEST_F(NotchScreen, ARectangleWithoutExtentIsLeftAlone) {
    const auto notch = NotchScreenManager::Instance();
    stage::sendMessage(notch->object()->name, "OnNotchSizeChanged",
                       R"({"left": 10, "top": 20, "right": 30, "bottom": 40})");
    const auto object = stage::newObject("safe");
    const auto rect = object->add<stage::RectTransform>();
    rect->stretch();
    // The insets are divided by the scale. With 2 in y the bottom becomes 40 / 2 = 20 and the top
    // -(20 / 2) = -10; with 0 in x there is nothing to divide by and the offsets stay 0.
    object->setLocalScale({0, 2, 0});
    const auto behaviour = object->add<NotchScreenBehaviour>();
    EXPECT_EQ(rect->offsetMin(), Vector2(0, 20));
    EXPECT_EQ(rect->offsetMax(), Vector2(0, -10));
    // At scale 1 the insets arrive undivided, 10 from the left and 40 from the bottom.
    object->setLocalScale({1, 1, 0});
    behaviour->OnNotchSafeInsetChanged(notch->safeInset());
    EXPECT_EQ(rect->offsetMin(), Vector2(10, 40));

    // Set to portrait, the behaviour ignores insets reported for a lying screen, so the offsets
    // from before remain.
    behaviour->m_orientation = NotchScreenManager::kPortrait;
    behaviour->OnScreenOrientationChanged({1, 2, 3, 4}, NotchScreenManager::kLandscapeLeft);
    EXPECT_EQ(rect->offsetMin(), Vector2(10, 40));
}

} // namespace
