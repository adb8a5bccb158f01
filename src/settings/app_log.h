// The app's log: `Log::i("Mirel", "start")`. Any thread may write. Lines go to the engine's log once the engine is
// initialised, before that to the console, without their channel. No secret reaches either.
#pragma once
#include "stage/core/log.h"

namespace settings::Log {

class Level {
public:
    using EngineEntry = void (*)(stage::OptText channel, stage::OptText content);
    constexpr Level(EngineEntry engineEntry, stage::LogType consoleType)
        : m_engineEntry(engineEntry)
        , m_consoleType(consoleType) {}

    void operator()(std::string_view channel, std::string_view content) const;
    template <class First, class... Rest>
    void operator()(std::string_view channel, std::string_view format, const First& first, const Rest&... rest) const {
        (*this)(channel, stage::format(format, first, rest...));
    }

private:
    EngineEntry m_engineEntry;
    stage::LogType m_consoleType;
};

extern const Level d, i, w, e, a; // debug, info, warning, error, assert

inline constexpr const char* DefautChannel = "Mirel";
// One of the stage's lines.
void LogWithType(stage::LogType type, std::string_view channel, std::string_view content);

// What was logged since the last call, the newest 500 lines of it. Kept in builds for debugging alone.
struct Line {
    stage::LogType type;
    std::string channel, text;
};
std::vector<Line> takeLines();

// From here on the stage's lines come here too, until the app ends.
void takeOver();
// Whether the engine is there to take lines.
void useEngine(bool initialised);

} // namespace settings::Log
