#include "stage/core/log.h"
#include "stage/core/error.h"
#include "stage/core/secrets.h"
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <cxxabi.h>
#include <execinfo.h>
#include <memory>

namespace stage {
namespace {

class ConsoleHandler : public LogHandler {
public:
    void logFormat(LogType type, std::string_view format, std::span<const TextArgument> arguments) override {
        static constexpr const char* marks[] = {"error: ", "assert: ", "warning: ", "", "exception: "};
        const std::string line = marks[int(type)] + formatList(format, arguments) + '\n';
        std::fwrite(line.data(), 1, line.size(), stderr);
    }
    void logException(std::string_view message, std::string_view trace) override {
        const TextArgument arguments[] = {message, trace};
        logFormat(LogType::exception, "{0}\n{1}", arguments);
    }
};

ConsoleHandler console;
std::atomic<LogHandler*> current{&console};

std::string typeNameOf(const std::exception& exception) {
    const char* raw = typeid(exception).name();
    int status = 0;
    const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(raw, nullptr, nullptr, &status), std::free);
    return name ? name.get() : raw;
}

} // namespace

Error::Error(const std::string& message) : std::runtime_error(message), m_depth(::backtrace(m_calls, deepest)) {}

std::string Error::trace() const {
    const std::unique_ptr<char*, void (*)(void*)> lines(::backtrace_symbols(m_calls, m_depth), std::free);
    std::string trace;
    for (int i = 1; lines && i < m_depth; ++i) trace.append(lines.get()[i]).append(1, '\n'); // 0 is the constructor
    return trace;
}

void reportException(std::string_view what) noexcept {
    LogHandler* handler = logHandler();
    if (!handler) return;
    try {
        try {
            throw;
        } catch (const Error& error) {
            handler->logException(hideSecrets(format("{0}: {1}: {2}", what, typeNameOf(error), error.what())),
                                  error.trace());
        } catch (const std::exception& exception) {
            handler->logException(hideSecrets(format("{0}: {1}: {2}", what, typeNameOf(exception), exception.what())),
                                  "");
        } catch (...) { handler->logException(format("{0}: unknown exception", what), ""); }
    } catch (...) { std::fputs("an exception could not be logged\n", stderr); }
}

LogHandler* logHandler() { return current; }
LogHandler* setLogHandler(LogHandler* handler) { return current.exchange(handler); }

void writeLog(LogType type, std::string_view format, std::span<const TextArgument> arguments) noexcept {
    LogHandler* handler = logHandler();
    if (!handler) return;
    try {
        const std::string line = hideSecrets(formatList(format, arguments));
        const TextArgument whole[] = {line};
        handler->logFormat(type, "{0}", whole);
    } catch (...) { reportException("writing to the log"); }
}

} // namespace stage
