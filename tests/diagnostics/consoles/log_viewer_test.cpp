/*
 * Opens the log viewer from the settings dialog and checks which lines reach its list. Lines are
 * written through the log, collected there and taken over by the viewer in a later frame, hence
 * the step() before each look at the list. Besides the number of lines, the length of one line and
 * of the whole list is limited.
 */
#include "app/screens/dialog_stack.h"
#include "app/screens/screens_test.h"
#include "app/screens/setting_dialog.h"
#include "diagnostics/consoles/log_viewer.h"
#include "host/sandbox_manager.h"
#include "settings/app_log.h"
#include "settings/build.h"
#include <thread>

using namespace diagnostics;
namespace Log = settings::Log;

namespace {

class LogViewerTest : public ScreensTest {
protected:
    LogViewerTest() { addLogViewer(); }
    // The flag is global and would otherwise stay on for the tests that follow.
    ~LogViewerTest() override { settings::Build::isDebug = false; }

    // As the player does.
    stage::Ref<LogViewer> open(bool isDebug) {
        settings::Build::isDebug = isDebug;
        host = stage::newObject("SandboxManager")->add<host::SandboxManager>();
        const auto settings =
            app::DialogStack::Instance().Push<app::SettingDialog>(app::DialogViewConst::SettingDialog);
        EXPECT_EQ(settings->m_showLogViewBtn->object()->active(), isDebug);
        EXPECT_FALSE(host->reporterGo && host->reporterGo->active());
        click(settings->m_showLogViewBtn);
        step();
        return host->reporterGo ? host->reporterGo->component<LogViewer>() : stage::Ref<LogViewer>();
    }

    stage::Ref<host::SandboxManager> host;
};

TEST_F(LogViewerTest, IsThereInBuildsForDebuggingAlone) {
    EXPECT_FALSE(open(false));
    Log::e("Net", "lost");
    EXPECT_TRUE(Log::takeLines().empty());
}

TEST_F(LogViewerTest, ShowsTheNewestLinesOfAllThreadsWithoutSecrets) {
    const auto viewer = open(true);
    ASSERT_TRUE(viewer);
    // Opening may have logged something itself, and the indices below count from an empty list.
    viewer->OnClearClicked();
    Log::w("Net", "slow");
    // Joining at once fixes the order: this line is written after the warning and before the next
    // frame.
    std::thread([] { Log::a("Login", "{0}", R"({"token":"abc"})"); }).join();
    step();
    std::vector<std::string> lines;
    for (const LogItem& item : viewer->m_logList->items()) lines.push_back(item.view->text());
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_EQ(lines[0], "<color=#FFAD00>[Net] slow</color>");
    EXPECT_THAT(lines[1], testing::StartsWith("<color=#FD2954>[Login] "));
    EXPECT_THAT(lines[1], testing::Not(testing::HasSubstr("abc")));

    // The million letters are cut and end in an ellipsis. The 10,000 characters after them take
    // three bytes each, 30,000 in all, and must keep their end.
    Log::i("Game", std::string(1'000'000, 'x'));
    Log::i("Game", stage::toUtf8(std::u16string(10'000, u'雪')));
    step();
    EXPECT_THAT(viewer->m_logList->items()[2].view->text(), testing::EndsWith("xx…</color>"));
    EXPECT_THAT(viewer->m_logList->items()[3].view->text(), testing::EndsWith("雪雪</color>"));
    // 500 of them would take gigabytes.
    for (int i = 1; i <= 30; ++i) Log::i("Game", "{0} {1}", i, std::string(16'000, 'x'));
    step();
    // Far fewer than 30 lines may stay, because their total length counts too. The oldest go
    // first, so number 30 is still the last.
    EXPECT_THAT(viewer->m_logList->items(), testing::SizeIs(testing::AllOf(testing::Gt(5u), testing::Lt(20u))));
    EXPECT_THAT(viewer->m_logList->items().back().content, testing::StartsWith("[Game] 30 "));
    viewer->OnClearClicked();

    host->sandboxQuitHandler({host::eEventType::kQuitGame, "game", 1});
    EXPECT_FALSE(host->reporterGo->active()) << "it would cover the page of games";
    // While hidden, the viewer takes no lines. Of the 600 waiting, the newest 500 are shown once
    // it is active again, so the first is 600 - 500 + 1 = 101.
    for (int i = 1; i <= 600; ++i) Log::i("Frame", "{0}", i);
    step();
    EXPECT_TRUE(viewer->m_logList->items().empty());
    host->reporterGo->setActive(true);
    step();
    EXPECT_EQ(viewer->m_logList->items().size(), 500u);
    EXPECT_EQ(viewer->m_logList->items().front().content, "[Frame] 101");
}

} // namespace
