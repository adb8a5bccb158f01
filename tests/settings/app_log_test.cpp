#include "host/engine_log.h"
#include "host/log_test.h"
#include "settings/app_log.h"
#include "stage/core/error.h"
#include "stage/core/files.h"
#include "support/temporary_folder.h"
#include "support/test_engine.h"

namespace {

using namespace host;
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
    stage::LogHandler* const before = stage::setLogHandler(nullptr);
    Log::takeOver();
    writeEverything();
    EXPECT_THAT(lines, IsEmpty());
    stage::setLogHandler(before);
}

TEST_F(AppLog, CanBeReadInABrowser) {
    const TemporaryFolder folder;
    platform.facts.persistentFolder = folder.path();
    platform.clock.setWallTime(0);
    const std::string file = folder / "Logs/log.html";
    stage::writeText(file, std::string(10'000, 'x'));

    EngineLog::Init();
    EngineLog::Warning("{0}", "a <b>\tpassword=sesame\nc & d\n");
    EngineLog::Shutdown();
    const std::string time = EngineLog::TextToHtml(""), text = stage::readText(file);
    EXPECT_NE(time, "");
    EXPECT_THAT(text,
                testing::StartsWith("<?xml version=\"1.0\" encoding=\"utf-8\" standalone=\"yes\"?>\n\n<!DOCTYPE"));
    EXPECT_THAT(text, HasSubstr("<div class=\"w\">\n" + time + "a &lt;b&gt;&nbsp; &nbsp; password=***<br/>" + time +
                                "c &amp; d\n</div>\n\n----Log End----\n"));
    EXPECT_THAT(text, testing::EndsWith("</body></html>\n\n"));
}

} // namespace
