/*
 * Sends the same seven messages through Log and the stage's own log under different receivers and
 * compares what arrives. Once Log::takeOver has run, they go to the console handler or, while
 * useEngine is on, to the engine's sandbox calls. In both cases the values after roomToken and
 * password are masked.
 */
#include "settings/app_log.h"
#include "stage/core/error.h"
#include "support/log_test.h"
#include "support/test_engine.h"

namespace {

using namespace settings;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class AppLog : public LogTest {
protected:
    const TestEngine engine;
};

void writeEverything() {
    Log::d("channel", "{0}", "debug");
    // Without arguments the text is not treated as a format, so its braces survive.
    Log::i("channel", "braces {0} stay");
    Log::w("channel", "warning -roomToken 4711");
    Log::e("channel", "error");
    Log::a("channel", "assertion");
    stage::log("a stage line");
    stage::guard("a hook", [] { throw stage::Error("password=sesame"); });
}

TEST_F(AppLog, GoesToTheConsoleWithoutChannelsUntilTheEngineTakesIt) {
    Log::takeOver();
    writeEverything();
    EXPECT_THAT(lines, ElementsAre("3 debug", "3 braces {0} stay", "2 warning -roomToken ***", "0 error", "1 assertion",
                                   "3 a stage line", HasSubstr("a hook: stage::Error: password=***")));
    lines.clear();
    engine->forgetCalls();
    Log::useEngine(true);
    writeEverything();
    // Switched back before the checks, so that later messages reach the console again.
    Log::useEngine(false);
    EXPECT_THAT(lines, IsEmpty());
    std::vector<std::string> taken;
    for (const auto& call : engine->calls()) taken.push_back(call.text);
    EXPECT_THAT(taken, ElementsAre("sandboxLogDebug channel debug", "sandboxLogInfo channel braces {0} stay",
                                   "sandboxLogWarning channel warning -roomToken ***", "sandboxLogError channel error",
                                   "sandboxLogAssert channel assertion", "sandboxLogDebug Mirel a stage line",
                                   HasSubstr("sandboxLogError Mirel a hook: stage::Error: password=***\n")));
}

TEST_F(AppLog, LinesThatNobodyTakesAreDropped) {
    // The handler outlives a single test, so the former one is kept and put back at the end.
    stage::LogHandler* const before = stage::setLogHandler(nullptr);
    Log::takeOver();
    writeEverything();
    EXPECT_THAT(lines, IsEmpty());
    stage::setLogHandler(before);
}

} // namespace
