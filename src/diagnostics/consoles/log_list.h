// Lines of a log, each a row of its own, the newest last.
#pragma once
#include "stage/ui/scroll_view.h"
#include "stage/ui/text.h"
#include <deque>
#include <set>

namespace diagnostics {

enum class LogLevel : std::int32_t { Info = 2, Warning, Error }; // the numbers are the engine's

struct LogItem {
    LogLevel level;
    std::string content;
    stage::Ref<stage::Text> view{}; // its row
};

struct LogFilter {
    std::set<LogLevel> m_levelFilter{LogLevel::Info, LogLevel::Warning, LogLevel::Error};
    std::string m_textFilter; // a pattern; one that is none is sought as it stands

    bool shows(const LogItem& item) const;
};

// Stands on a scroll view. It shows the newest row, unless the player has moved away from there: what he reads stays.
class LogList : public stage::Script {
public:
    // The oldest give way.
    static constexpr std::size_t logItemMaxSize = 500;
    static constexpr std::size_t mostLength = 160'000; // bytes of all: a letter that is shown takes half a kilobyte
    static constexpr float spacing = 4;                // between rows

    void Add(std::vector<LogItem> news, const LogFilter& filter);
    void Clear();
    void Refresh(const LogFilter& filter);
    const std::deque<LogItem>& items() const { return m_logItems; }

    void onLateUpdate() override;

private:
    std::deque<LogItem> m_logItems;
    std::size_t m_length = 0; // of all
    bool m_autoScroll = true;

    DESCRIBE(LogList)
};

} // namespace diagnostics
