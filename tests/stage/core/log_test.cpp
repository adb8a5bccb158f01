#include "stage/core/error.h"
#include "stage/core/log.h"
#include <gtest/gtest.h>
#include <vector>

namespace stage {
namespace {

struct Recorder : LogHandler {
    void logFormat(LogType type, std::string_view format, std::span<const TextArgument> arguments) override {
        lines.push_back(std::to_string(int(type)) + " " + formatList(format, arguments));
    }
    void logException(std::string_view message, std::string_view) override { lines.push_back(std::string(message)); }

    std::vector<std::string> lines;
    LogHandler* former = setLogHandler(this);
    ~Recorder() override { setLogHandler(former); }
};

TEST(Log, HidesSecretsInEveryLine) {
    Recorder recorder;
    logWarning("{0}?{1}=s3c", "page", "token");
    log(R"({"token":"s3c"})"); // as it stands: the braces are no places
    const bool went = guard("login", [] { throw FormatError("bad password=s3c"); });
    EXPECT_FALSE(went);
    EXPECT_EQ(recorder.lines, (std::vector<std::string>{"2 page?token=***", R"(3 {"token":"***"})",
                                                        "login: stage::FormatError: bad password=***"}));
}

TEST(Log, ReportsALineThatCannotBeWritten) {
    Recorder recorder;
    log("{1}", "only one");
    ASSERT_EQ(recorder.lines.size(), 1u);
    EXPECT_NE(recorder.lines[0].find("writing to the log"), std::string::npos);
}

} // namespace
} // namespace stage
