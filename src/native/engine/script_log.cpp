// What a game's scripts log, here and on the server, kept until our side reads it; and the commands to them, which only
// appear there.
#include "native/engine/object.h"
#include <deque>
#include <mutex>

using namespace standin;

namespace {

// Keeps the lines that scripts log in one queue for each terminal, from which a reader takes them
// one at a time: it asks for the level, then for the length, then fetches the text, which removes
// the line. Lines of the server wait apart in `atServer` until the command `getServerLog` moves
// them to the server's queue. One mutex guards both stores, since lines may be logged and read on
// different threads.
struct Line {
    int level;
    std::string text;
};
constexpr int server = 1, info = 2;

std::mutex guard;
std::map<int, std::deque<Line>> loggers; // by terminal
std::deque<Line> atServer;               // not asked for yet

// The front line of the terminal, or none; call it with the guard locked.
Line* front(int terminal) {
    const auto logger = loggers.find(terminal);
    return logger == loggers.end() || logger->second.empty() ? nullptr : &logger->second.front();
}

} // namespace

namespace standin {

void logScript(int terminal, int level, std::string line) {
    // Counted for each queue. When it is full, new lines are dropped and the old ones stay, until
    // reading or clearing makes room.
    constexpr std::size_t most = 100'000;
    const std::lock_guard lock(guard);
    auto& lines = terminal == server ? atServer : loggers[terminal];
    if (lines.size() < most) lines.push_back({level, std::move(line)});
}

void forgetScriptLogs() {
    const std::lock_guard lock(guard);
    loggers.clear();
    atServer.clear();
}

} // namespace standin

extern "C" {

EXPORT int createInGameLogger(int terminal) {
    note("createInGameLogger", terminal);
    const std::lock_guard lock(guard);
    // Lines may have been logged before the logger was asked for; `try_emplace` leaves such a
    // queue as it is.
    loggers.try_emplace(terminal);
    return true;
}

EXPORT int clearInGameLogger(int terminal) {
    note("clearInGameLogger", terminal);
    const std::lock_guard lock(guard);
    // Empties the queue but keeps the logger, so the level reads -1 afterwards and not -2.
    if (const auto logger = loggers.find(terminal); logger != loggers.end()) logger->second.clear();
    return true;
}

EXPORT int readFrontInGameLogItemLevel(int terminal) {
    constexpr int noLogger = -2, noLine = -1;
    const std::lock_guard lock(guard);
    if (!loggers.contains(terminal)) return noLogger;
    const Line* const line = front(terminal);
    return line ? line->level : noLine;
}

EXPORT int readInGameLogItemLen(int terminal) {
    const std::lock_guard lock(guard);
    const Line* const line = front(terminal);
    return line ? int(line->text.size()) : 0;
}

EXPORT int readInGameLogItems(int terminal, unsigned char* log, int length) {
    const std::lock_guard lock(guard);
    const Line* const line = front(terminal);
    if (!line) return false;
    // No terminating zero is written. A line longer than the buffer is cut, and its rest is lost
    // with the removal below: of 10 bytes into a buffer of 4, the last 6 are gone.
    std::memcpy(log, line->text.data(), std::min(line->text.size(), std::size_t(length)));
    loggers[terminal].pop_front();
    return true;
}

EXPORT int sendConsoleCMD(int cmdID, Text cmdLine) {
    enum { getServerLog = 1, toServer, toClient = 5 };
    note("sendConsoleCMD", cmdID, cmdLine);
    if (cmdID == toServer || cmdID == toClient)
        logScript(cmdID == toServer ? server : 0, info, std::string("> ") + (cmdLine ? cmdLine : ""));
    if (cmdID != getServerLog) return true;
    // Locked only here because `logScript` above takes the same mutex, which one thread must not
    // lock twice.
    const std::lock_guard lock(guard);
    auto& lines = loggers[server];
    lines.insert(lines.end(), atServer.begin(), atServer.end());
    atServer.clear();
    return true;
}

} // extern "C"
