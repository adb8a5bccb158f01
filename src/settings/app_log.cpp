#include "settings/app_log.h"
#include "bridge/sandbox_dll.h"
#include "settings/build.h"
#include "stage/core/secrets.h"
#include "stage/scene/of_app.h"
#include <atomic>
#include <deque>
#include <mutex>
#include <utility>

namespace settings::Log {

using stage::LogType;
namespace SandboxDLL = engine::SandboxDLL;

namespace {

// Of the process, like the stage's log: threads may write when no app runs.
std::atomic<bool> engineTakesLines = false;
std::atomic<bool> isTakenOver = false;
std::atomic<stage::LogHandler*> s_DefaultLogHandler = nullptr; // the former one, if any, while ours is in its place

// For the log viewer.
struct Kept {
    std::mutex lock;
    std::deque<Line> lines;
};
Kept& kept() {
    static Kept& kept = *new Kept; // threads may write when the program ends
    return kept;
}
void keep(LogType type, std::string_view channel, std::string_view content) {
    constexpr std::size_t most = 500;
    Line line{type, std::string(channel), stage::hideSecrets(content)};
    const std::lock_guard lock(kept().lock);
    if (kept().lines.size() == most) kept().lines.pop_front();
    kept().lines.push_back(std::move(line));
}

class MirelLogHandler : public stage::LogHandler {
    void logFormat(LogType type, std::string_view format, std::span<const stage::TextArgument> arguments) override {
        LogWithType(type, DefautChannel, stage::formatList(format, arguments));
    }
    void logException(std::string_view message, std::string_view trace) override {
        e(DefautChannel, "{0}\n{1}", message, trace);
    }
} handler;

struct TakenOver {
    TakenOver() {
        s_DefaultLogHandler = stage::logHandler();
        // Before ours is asked, or a line of another thread would write itself until the stack is full.
        isTakenOver = true;
        stage::setLogHandler(&handler);
    }
    ~TakenOver() {
        // Unless somebody came after us, who then has ours as his former one.
        if (stage::logHandler() == &handler) stage::setLogHandler(s_DefaultLogHandler);
        isTakenOver = false;
        takeLines(); // the next app begins with none
    }
};

} // namespace

constinit const Level d(SandboxDLL::sandboxLogDebug, LogType::log);
constinit const Level i(SandboxDLL::sandboxLogInfo, LogType::log);
constinit const Level w(SandboxDLL::sandboxLogWarning, LogType::warning);
constinit const Level e(SandboxDLL::sandboxLogError, LogType::error);
constinit const Level a(SandboxDLL::sandboxLogAssert, LogType::assertion);

void Level::operator()(std::string_view channel, std::string_view content) const {
    if (Build::isDebug) keep(m_consoleType, channel, content);
    if (engineTakesLines)
        m_engineEntry(std::string(channel), stage::hideSecrets(content));
    else if (isTakenOver)
        stage::writeLogTo(s_DefaultLogHandler, m_consoleType, content);
    else
        stage::writeLog(m_consoleType, content);
}

void LogWithType(LogType type, std::string_view channel, std::string_view content) {
    static constexpr const Level* levels[] = {&e, &a, &w, &d, &e};
    (*levels[int(type)])(channel, content);
}

std::vector<Line> takeLines() {
    const std::lock_guard lock(kept().lock);
    const std::deque<Line> lines = std::exchange(kept().lines, {});
    return {lines.begin(), lines.end()};
}

void takeOver() { stage::ofApp<TakenOver>(); }
void useEngine(bool initialised) { engineTakesLines = initialised; }

} // namespace settings::Log
