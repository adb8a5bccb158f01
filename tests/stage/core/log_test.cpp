/*
 * Sends secrets through each way of logging and checks that only a masked form reaches the
 * handler. A second case swaps the handler while another thread is inside it. There
 * `setLogHandler` has to wait, since the caller may destroy the old handler right afterwards.
 */
#include "stage/core/background.h"
#include "support/log_recorder.h"
#include <gmock/gmock.h>
#include <thread>

namespace stage {
namespace {

TEST(Log, HidesSecretsInEveryForm) {
    LogRecorder recorder;
    const std::string query = "token=s3c";
    log(query);
    log("token={0}", "s3c");
    logWarning("{0}{1}", "--password=", "s3c");
    logError("{1}: {0}", "s3c", "Authorization: Bearer");
    writeLog(LogType::assertion, R"({"token":"s3c"})"); // as it stands: the braces are no places
    // There is no argument for place 1. The line must still come out, and masked.
    log("token=s3c {1}", "cannot be written");
    // Makes a function that throws the given value. The 1 is no `std::exception`, so it carries no
    // message.
    const auto fail = [](auto error) { return [=] { throw error; }; };
    guard("login", fail(FormatError("token=s3c")));
    guard("login", fail(std::invalid_argument("token=s3c")));
    guard("login token=s3c", fail(1));
    guard([&] { return "login " + query; }, fail(1));
    for (const std::string& line : recorder.lines) {
        EXPECT_THAT(line, testing::HasSubstr("***"));
        EXPECT_THAT(line, testing::Not(testing::HasSubstr("s3c")));
    }
    // Six direct lines and four from `guard`: nothing was swallowed to hide the secret.
    EXPECT_EQ(recorder.lines.size(), 10u);
}

TEST(Log, IsDoneWithAHandlerThatIsReplaced) {
    struct Slow : LogHandler {
        std::atomic<bool> entered = false, left = false;
        void logFormat(LogType, std::string_view, std::span<const TextArgument>) override {
            entered = true;
            // Keeps the call open for a while, so that a swap that doesn't wait would find `left`
            // still false.
            for (int i = 0; i < 1000; ++i) std::this_thread::yield();
            left = true;
        }
        void logException(std::string_view, std::string_view) override {}
    } slow;
    LogHandler* const former = setLogHandler(&slow);
    auto writer = background([] { log("line"); });
    while (!slow.entered) std::this_thread::yield();
    setLogHandler(former);
    EXPECT_TRUE(slow.left);
    writer.get();
}

} // namespace
} // namespace stage
