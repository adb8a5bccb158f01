#include "stage/core/log.h"
#include "stage/core/error.h"
#include "stage/core/secrets.h"
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <cxxabi.h>
#include <dlfcn.h>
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

} // namespace

Error::Error(const std::string& message) : std::runtime_error(message), m_depth(::backtrace(m_calls, deepest)) {}

// For addr2line: "client+0x42273c".
std::string Error::trace() const {
    std::string trace;
    for (int i = 1; i < m_depth; ++i) { // 0 is the constructor
        Dl_info place;
        if (!::dladdr(m_calls[i], &place) || !place.dli_fname) continue;
        const std::string_view file = place.dli_fname;
        const auto offset = static_cast<const char*>(m_calls[i]) - static_cast<const char*>(place.dli_fbase);
        trace += format("  {0}+0x{1:x}\n", file.substr(file.rfind('/') + 1), offset);
    }
    return trace;
}

std::string typeName(const std::type_info& type) {
    int status = 0;
    const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status),
                                                      std::free);
    return name ? name.get() : type.name();
}

void reportException(std::string_view what) noexcept {
    LogHandler* handler = logHandler();
    if (!handler) return;
    try {
        try {
            throw;
        } catch (const Error& error) {
            handler->logException(hideSecrets(format("{0}: {1}: {2}", what, typeName(typeid(error)), error.what())),
                                  error.trace());
        } catch (const std::exception& exception) {
            handler->logException(hideSecrets(format("{0}: {1}: {2}", what, typeName(typeid(exception)), exception.what())),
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
