#include "stage/core/error.h"
#include "support/log_recorder.h"
#include <gtest/gtest.h>

namespace stage {
namespace {

TEST(Log, HidesSecretsInEveryLine) {
    LogRecorder recorder;
    logWarning("{0}?{1}=s3c", "page", "token");
    log(R"({"token":"s3c"})"); // as it stands: the braces are no places
    const bool went = guard("login", [] { throw FormatError("bad password=s3c"); });
    EXPECT_FALSE(went);
    EXPECT_EQ(recorder.lines, (std::vector<std::string>{"2 page?token=***", R"(3 {"token":"***"})",
                                                        "login: stage::FormatError: bad password=***"}));
}

TEST(Log, ReportsALineThatCannotBeWritten) {
    LogRecorder recorder;
    log("{1}", "only one");
    ASSERT_EQ(recorder.lines.size(), 1u);
    EXPECT_NE(recorder.lines[0].find("writing to the log"), std::string::npos);
}

} // namespace
} // namespace stage
