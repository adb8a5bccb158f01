/*
 * Writes one warning through the engine log and compares the finished HTML file with the exact
 * text expected.
 */
#include "host/engine_log.h"
#include "stage/core/files.h"
#include "support/app.h"
#include "support/temporary_folder.h"
#include <gmock/gmock.h>

namespace {

using namespace host;
using testing::HasSubstr;

using EngineLogFile = AppTest;

TEST_F(EngineLogFile, CanBeReadInABrowser) {
    const TemporaryFolder folder;
    platform.facts.persistentFolder = folder.path();
    platform.clock.setWallTime(0);
    const std::string file = folder / "Logs/log.html";
    // The old content must be replaced: were the log appended to these 10,000 characters, the
    // check of the file's beginning would fail.
    stage::writeText(file, std::string(10'000, 'x'));

    EngineLog::Init();
    EngineLog::Warning("{0}", "a <b>\tpassword=sesame\nc & d\n");
    EngineLog::Shutdown();
    // The clock stands at 0, so an empty text yields the same time prefix that the lines in the
    // file carry.
    const std::string time = EngineLog::TextToHtml(""), text = stage::readText(file);
    EXPECT_NE(time, "");
    EXPECT_THAT(text,
                testing::StartsWith("<?xml version=\"1.0\" encoding=\"utf-8\" standalone=\"yes\"?>\n\n<!DOCTYPE"));
    EXPECT_THAT(text, HasSubstr("<div class=\"w\">\n" + time + "a &lt;b&gt;&nbsp; &nbsp; password=***<br/>" + time +
                                "c &amp; d\n</div>\n\n----Log End----\n"));
    EXPECT_THAT(text, testing::EndsWith("</body></html>\n\n"));
}

} // namespace
