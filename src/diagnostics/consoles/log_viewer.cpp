/*
 * Feeds the app's log into a log window: each update takes lines from settings::Log, makes items
 * of them and hands them to the list along with the window's filter.
 */
#include "diagnostics/consoles/log_viewer.h"
#include "diagnostics/close_with_game.h"
#include "diagnostics/look.h"
#include "settings/app_log.h"

namespace diagnostics {
namespace {

LogLevel levelOf(stage::LogType type) {
    switch (type) {
    case stage::LogType::log:
        return LogLevel::Info;
    case stage::LogType::warning:
        return LogLevel::Warning;
    // Whatever is neither a plain log nor a warning counts as an error, so each type has a level.
    default:
        return LogLevel::Error;
    }
}

} // namespace

void LogViewer::onStart() {
    closeWithGame(*this, [](LogViewer& viewer) { viewer.OnCloseClicked(); });
}

// Other threads log, too: rows are made here alone.
void LogViewer::onUpdate() {
    std::vector<LogItem> news;
    // The channel becomes part of the content, so a search finds it as well.
    for (settings::Log::Line& line : settings::Log::takeLines())
        news.push_back({levelOf(line.type), "[" + line.channel + "] " + line.text});
    m_logList->Add(std::move(news), filter());
}

void addLogViewer() {
    look::addWindow(host::SandboxManager::reporterPath, [](const auto& root) {
        const auto viewer = root->template add<LogViewer>();
        // Goes before addLogList, which needs m_window.
        buildLogWindow(*viewer, "Log of the app");
        viewer->m_logList = addLogList(viewer->m_window->object());
    });
}

} // namespace diagnostics
