/*
 * Passes log lines and exceptions to one replaceable handler, and gives errors the trace of their
 * calls. A line is formatted by `writeLog`, then `writeLogTo` hides its secrets and calls the
 * handler. Both `current` and the calls to handlers are guarded by `inUse`, which has to be
 * recursive because these functions nest. What throws on the way ends in `reportException`, and
 * what throws there leaves only a fixed line on the standard error stream.
 */
#include "stage/core/log.h"
#include "stage/core/error.h"
#include "stage/core/secrets.h"
#include <cstdio>
#include <cstdlib>
#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <memory>
#include <mutex>
#include <utility>

namespace stage {
namespace {

class ConsoleHandler : public LogHandler {
public:
    void logFormat(LogType type, std::string_view format, std::span<const TextArgument> arguments) override {
        // In the order of `LogType`, whose number is the index; plain lines have no mark.
        static constexpr const char* marks[] = {"error: ", "assert: ", "warning: ", "", "exception: "};
        write(marks[int(type)] + formatList(format, arguments) + '\n');
    }
    void logException(std::string_view message, std::string_view trace) override {
        write(format("exception: {0}\n{1}", message, trace));
    }

private:
    static void write(const std::string& lines) { std::fwrite(lines.data(), 1, lines.size(), stderr); }
};

ConsoleHandler console;
LogHandler* current = &console;
// Held while a handler works: it is called by one thread at a time, and by none once it is replaced. It may log itself.
std::recursive_mutex inUse;

} // namespace

// Keeps bare addresses from the place where the error is made; `trace` looks up their files only
// when asked.
Error::Error(const std::string& message) : std::runtime_error(message), m_depth(::backtrace(m_calls, deepest)) {}

// For addr2line: "client+0x42273c".
std::string Error::trace() const {
    std::string trace;
    for (int i = 1; i < m_depth; ++i) { // 0 is the constructor
        Dl_info place;
        if (!::dladdr(m_calls[i], &place) || !place.dli_fname) continue;
        const std::string_view file = place.dli_fname;
        // Relative to where the file was loaded, since that can change from run to run: 0x7f001a3c
        // in a file loaded at 0x7f000000 gives 0x1a3c.
        const auto offset = static_cast<const char*>(m_calls[i]) - static_cast<const char*>(place.dli_fbase);
        trace += format("  {0}+0x{1:x}\n", file.substr(file.rfind('/') + 1), offset);
    }
    return trace;
}

std::string typeName(const std::type_info& type) {
    int status = 0;
    // The demangled name is allocated with malloc, hence `free`. When demangling fails it is null
    // and the raw name serves.
    const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status),
                                                      std::free);
    return name ? name.get() : type.name();
}

void reportException(std::string_view what) noexcept {
    const std::lock_guard lock(inUse);
    if (!current) return;
    const auto report = [&](const std::string& message, const std::string& trace) {
        current->logException(hideSecrets(format("{0}: {1}", what, message)), trace);
    };
    try {
        try {
            // Throws the exception being handled once more to learn its type, so this function may
            // only be called from a catch block; elsewhere the program would end. `Error` is
            // caught before its base, or its trace would be lost.
            throw;
        } catch (const Error& error) {
            report(format("{0}: {1}", typeName(typeid(error)), error.what()), error.trace());
        } catch (const std::exception& error) {
            report(format("{0}: {1}", typeName(typeid(error)), error.what()), {});
        } catch (...) { report("unknown exception", {}); }
    } catch (...) { std::fputs("an exception could not be logged\n", stderr); }
}

LogHandler* logHandler() {
    const std::lock_guard lock(inUse);
    return current;
}

LogHandler* setLogHandler(LogHandler* handler) {
    // Waits until another thread's handler call is over. The former handler is not deleted here.
    const std::lock_guard lock(inUse);
    return std::exchange(current, handler);
}

void writeLog(LogType type, std::string_view format, std::span<const TextArgument> arguments) noexcept {
    const std::lock_guard lock(inUse);
    if (!current) return;
    try {
        writeLogTo(current, type, formatList(format, arguments));
    } catch (...) { reportException("writing to the log"); }
}

void writeLogTo(LogHandler* handler, LogType type, std::string_view line) noexcept {
    const std::lock_guard lock(inUse);
    if (!handler) return;
    try {
        const std::string shown = hideSecrets(line);
        const TextArgument whole[] = {shown};
        // The finished line goes in as an argument, so braces in it are not read as places to
        // fill.
        handler->logFormat(type, "{0}", whole);
    } catch (...) { reportException("writing to the log"); }
}

} // namespace stage
