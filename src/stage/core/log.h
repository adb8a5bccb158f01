// The log. Any thread may write; every line passes `hideSecrets` before a handler sees it.
#pragma once
#include "stage/core/text.h"

namespace stage {

enum class LogType { error, assertion, warning, log, exception };

// Called by one thread at a time.
class LogHandler {
public:
    virtual ~LogHandler() = default;
    virtual void logFormat(LogType type, std::string_view format, std::span<const TextArgument> arguments) = 0;
    virtual void logException(std::string_view message, std::string_view trace) = 0;
};

// The handler in place; at first one that writes to the standard error stream.
LogHandler* logHandler();
// Answers the former handler, which stays callable. With none, lines are dropped. No thread writes to the former one
// any more when this returns.
LogHandler* setLogHandler(LogHandler* handler);

void writeLog(LogType type, std::string_view format, std::span<const TextArgument> arguments) noexcept;
// To a former handler, past the one in place.
void writeLogTo(LogHandler* handler, LogType type, std::string_view line) noexcept;

// A line without arguments is taken as it stands, braces and all.
inline void writeLog(LogType type, std::string_view line) noexcept {
    const TextArgument whole[] = {line};
    writeLog(type, "{0}", whole);
}
template <class... Arguments> void writeLog(LogType type, std::string_view format, const Arguments&... arguments) {
    const std::initializer_list<TextArgument> list{TextArgument(arguments)...};
    writeLog(type, format, std::span(list.begin(), list.size()));
}
template <class... Arguments> void log(std::string_view format, const Arguments&... arguments) {
    writeLog(LogType::log, format, arguments...);
}
template <class... Arguments> void logWarning(std::string_view format, const Arguments&... arguments) {
    writeLog(LogType::warning, format, arguments...);
}
template <class... Arguments> void logError(std::string_view format, const Arguments&... arguments) {
    writeLog(LogType::error, format, arguments...);
}

} // namespace stage
