/*
 * Checks how news of a screen's notch reaches listeners and the engine. Reports come in as JSON
 * messages from the platform or as a message from the engine, and both end in one stored size with
 * a flag that says whether it is new. Reading the flag clears it, so the order of the expectations
 * matters.
 */
#include "protocol/messages.h"
#include "stage/scene/copy.h"
#include "support/app.h"
#include "support/log_recorder.h"
#include "support/print_maths.h"
#include "ui/notch_screen_manager.h"

namespace {

using stage::Vector2;
using ui::NotchSafeInset;
using ui::NotchScreenManager;

class Notch : public AppTest {
protected:
    LogRecorder log;
    const stage::Ref<NotchScreenManager> notch = NotchScreenManager::Instance();

    // Sent by the name of the object, so the message finds its method without a direct call.
    void report(const char* json) { stage::sendMessage(notch->object()->name, "OnNotchSizeChanged", json); }
};

TEST_F(Notch, ReportsAreNewsOnce) {
    int changes = 0;
    notch->onNotchSafeInsetChanged.add([&](const NotchSafeInset&) { ++changes; });
    // The second report is equal to the first and the damaged one cannot be read, so one change is
    // counted.
    for (int i = 0; i < 2; ++i) report(R"({"left": 10, "top": 20, "right": 30, "bottom": 40})");
    report("{damaged");
    EXPECT_EQ(changes, 1);
    EXPECT_TRUE(notch->ScreenNotchSizeUpdate());
    // The order is left, bottom, right, top, unlike in the report.
    EXPECT_EQ(notch->ScreenNotchSize(), stage::Vector4(10, 40, 30, 20));
    EXPECT_FALSE(notch->ScreenNotchSizeUpdate());

    report(R"({"left": 0, "top": 0, "right": 0, "bottom": 0})");
    EXPECT_EQ(changes, 2);
    EXPECT_FALSE(notch->ScreenNotchSizeUpdate());
    EXPECT_EQ(notch->SceenNotchMin(), Vector2(10, 40)) << "the engine is never told of no notch";
}

TEST_F(Notch, TheEngineTellsAllReportsOnce) {
    protocol::FlatBufferBuilder builder;
    builder.Finish(protocol::CreatesNotchSafeArea(builder, 10, 20, 30, 40));
    const auto* const area = flatbuffers::GetRoot<protocol::sNotchSafeArea>(builder.GetBufferPointer());
    for (int i = 0; i < 2; ++i) {
        notch->OnNotch(*area);
        // Here an equal size counts as new again, unlike with the platform's reports.
        EXPECT_TRUE(notch->ScreenNotchSizeUpdate()) << i;
        EXPECT_EQ(notch->ScreenNotchSize(), stage::Vector4(10, 40, 30, 20));
    }
}

TEST_F(Notch, TheScreenTurns) {
    notch->OnOrientationChanged("3");
    EXPECT_EQ(notch->orientation(), NotchScreenManager::kLandscapeRight);
    EXPECT_EQ(notch->displayRotation(), 3);
    // Neither is a known orientation, so both end in portrait; the rotation keeps the 7, as
    // "sideways" is no number.
    for (const char* odd : {"7", "sideways"}) notch->OnOrientationChanged(odd);
    EXPECT_EQ(notch->orientation(), NotchScreenManager::kPortrait);
    EXPECT_EQ(notch->displayRotation(), 7);
    const NotchSafeInset inset{10, 20, 30, 40};
    // One turn moves each value a place forward, and the first goes to the end.
    EXPECT_EQ(NotchScreenManager::turned(inset, 1), (NotchSafeInset{20, 30, 40, 10}));
}

} // namespace
