#pragma once
#include "stage/core/log.h"
#include <vector>

// Takes the log's place for one test: each line begins with the number of its type, each exception with its message.
struct LogRecorder : stage::LogHandler {
    void logFormat(stage::LogType type, std::string_view format,
                   std::span<const stage::TextArgument> arguments) override {
        lines.push_back(std::to_string(int(type)) + " " + stage::formatList(format, arguments));
    }
    void logException(std::string_view message, std::string_view) override { lines.push_back(std::string(message)); }

    std::vector<std::string> lines;
    LogHandler* const former = stage::setLogHandler(this);
    ~LogRecorder() override { stage::setLogHandler(former); }
};
