/*
 * Runs the steps of the app's start in a simulated host and checks them by what they leave behind:
 * lines in the log, messages to the host shell, files in the storage and broadcast events. Two
 * tests let the whole start run. The others build single flows by hand on a FlowControl, drive
 * them through Start or their callbacks and look at IsEnd. Log lines and messages pile up during a
 * test, so older ones are cleared or taken out where they could pass for new results.
 */
#include "app/downloads/file_mgr.h"
#include "app/screens/download_slider.h"
#include "app/shell/reporter_manager.h"
#include "app/start_up/download_flows.h"
#include "app/start_up/server_config_flow.h"
#include "app/start_up/start_flows.h"
#include "host/sandbox_test.h"
#include "host/streaming_assets_info.h"
#include "stage/core/object_stream.h"
#include "stage/net/http.h"
#include <regex>

namespace {

using namespace app;
using namespace host;
using namespace settings;
using app::AssetFileInfo;
using app::FileMgr;

class StartFlows : public SandboxTest {
protected:
    void setFreeSpace(std::int64_t space) {
        // The lambda holds a copy of the number, so it can answer long after this call has
        // returned. A second call replaces the answer.
        shell.type->methods["GetFreeDiskSpace"] = [=](const auto&) { return stage::Value(space); };
    }
    // What the host shell was told of the way so far: "EndFlow_end", or with the try "..._download_failed 0".
    std::vector<std::string> reports() {
        // The \W+ skips the quotes, colons and backslashes between a key and its value, as the
        // messages hold escaped JSON. The part with "times" is optional, and without it the second
        // group stays unmatched.
        static const std::regex action(R"re(action\W+(\w+)(?:.*times\W+(\d+))?)re");
        std::vector<std::string> reports;
        std::smatch found;
        // Taking the messages out leaves the record empty, so each call gives only what was told
        // since the last one. Messages without an action are passed over.
        for (const std::string& message : std::exchange(shell.told, {}))
            if (std::regex_search(message, found, action))
                reports.push_back(found[1].str() + (found[2].matched ? " " + found[2].str() : ""));
        return reports;
    }
    bool ended() const { return said("FlowControl all end; Time eclipsed : "); }
};

TEST_F(StartFlows, LeadToTheSandbox) {
    startScene();
    std::vector<std::string> steps;
    // The prefix "3 ------" is eight characters long, so the cut begins at 8. It ends before the
    // semicolon, behind which a line may carry a time that differs from run to run.
    for (const std::string& line : lines)
        if (line.starts_with("3 ------")) steps.push_back(line.substr(8, line.find(';') - 8));
    EXPECT_THAT(steps, testing::ElementsAre("StartFlow Flow end", " FlowControl all end", "EndFlow Flow begin."));
    EXPECT_THAT(reports(), testing::ElementsAre("app_open", "start_loading", "EndFlow_end"));
}

TEST_F(StartFlows, StopWhereThereIsNoRoom) {
    // 200 is just enough and 199 is not, so the limit itself still passes.
    setFreeSpace(200);
    startScene();
    EXPECT_TRUE(ended());
    // Without this, ended() would still find the line of the first start.
    lines.clear();
    setFreeSpace(199);
    startScene();
    step(5);
    EXPECT_TRUE(said("0 StartFlow : Not Enough Space; Remained:199"));
    EXPECT_TRUE(stage::findComponent<app::DownloadSlider>()->m_noSpaceWindow->object()->active());
    EXPECT_FALSE(ended());
}

TEST_F(StartFlows, LocalResourcesReplaceTheOldOnesWhenThereAreAny) {
    // The new resources are looked for beside this folder, in installed/resources, and not inside
    // it.
    platform.facts.installFolder = folder / "installed/program";
    stage::makeFolder(platform.facts.installFolder);
    stage::writeText(storage + "/resources/old.txt", "old");
    stage::writeText(storage + "/filelist.txt", "list");
    startScene();
    const auto control = stage::findComponent<FlowControl>();

    // With nothing to copy, the flow still ends, and it must not delete what the app already has.
    LocalResourceFlow without(*control);
    without.Start();
    EXPECT_TRUE(without.IsEnd());
    EXPECT_TRUE(stage::hasFile(storage + "/resources/old.txt") && stage::hasFile(storage + "/filelist.txt"));
    EXPECT_TRUE(said("0 There are no resources in "));

    stage::writeText(folder / "installed/resources/deep/new.txt", "new");
    LocalResourceFlow with(*control);
    with.Start();
    EXPECT_TRUE(with.IsEnd());
    EXPECT_EQ(stage::readText(storage + "/resources/deep/new.txt"), "new");
    // The folder is replaced and not merged, and the file list that was there goes with it.
    EXPECT_FALSE(stage::hasFile(storage + "/resources/old.txt") || stage::hasFile(storage + "/filelist.txt"));
}

TEST_F(StartFlows, TheFileListIsFetchedUntilItIsOne) {
    startScene();
    setting().Prefix = "https://assets.example.org/";
    std::vector<AssetFileInfo> list(1);
    list[0].m_fileName = list[0].m_filePath = "a.txt";
    // Only the last answer is a list. A status of 200 is not enough: the body may be garbage, an
    // object of another type or empty, and each of these has to count as a failed try.
    const stage::HttpResult answers[] = {
        {.failure = "no connection"},
        {.status = 404},
        {.status = 200, .body = {'g', 'a', 'r', 'b', 'a', 'g', 'e'}},
        {.status = 200, .body = stage::writeObject(StreamingAssetsInfo{"another kind"})},
        {.status = 200},
        {.status = 500},
        {.status = 200, .body = stage::writeObject(list)},
    };
    std::size_t asked = 0;
    // Each request gets the next answer at once, so asked is also the number of requests so far.
    platform.network = [&](const stage::HttpRequest& request, const auto& answer) {
        EXPECT_EQ(request.address, "https://assets.example.org/resource/release/android/0.43.0.254482/filelist.txt");
        answer(answers[asked++]);
    };

    DldFileListFlow flow(*stage::findComponent<FlowControl>());
    // Throws away what the start of the scene has reported.
    reports();
    flow.Start();
    EXPECT_THAT(shell.told.at(0), testing::HasSubstr(R"(time_cost\":\"\")")) << "nothing has taken any time yet";
    // Each round is one failed try, six in all, and app.step(2) lets the pause before the next one
    // pass. The sixth failure is the first beyond five retries: the file is then shown as failed,
    // yet the flow goes on asking, and the seventh answer ends it.
    for (std::size_t tries = 1; tries < std::size(answers); ++tries) {
        step();
        EXPECT_EQ(asked, tries);
        EXPECT_EQ(flow.FileDownloading, "filelist.txt");
        EXPECT_EQ(flow.FileDownloadFailed, tries > 5 ? "filelist.txt" : "");
        EXPECT_EQ(said("0 DldFileListFlow : Retried over 5 times"), tries > 5);
        app.step(2);
    }
    step();
    EXPECT_TRUE(flow.IsEnd());
    // The tries are counted from 0, so the six failures carry 0 to 5.
    EXPECT_THAT(reports(),
                testing::ElementsAre("DldFileListFlow_start", "DldFileListFlow_download_failed 0",
                                     "DldFileListFlow_download_failed 1", "DldFileListFlow_download_failed 2",
                                     "DldFileListFlow_download_failed 3", "DldFileListFlow_download_failed 4",
                                     "DldFileListFlow_download_failed 5", "DldFileListFlow_failed",
                                     "DldFileListFlow_success"));
    EXPECT_EQ(flow.FileDownloading, "");
    ASSERT_TRUE(FileMgr::Instance().ServerFileList());
    EXPECT_EQ(FileMgr::Instance().ServerFileList()->at(0).m_fileName, "a.txt");
}

TEST_F(StartFlows, ApplyAnnouncedServers) {
    using foundation::EventUtil::EventType;
    // Both events write into one text, so the order of the outcomes is checked along with them.
    std::string heard;
    foundation::EventUtil::Register(EventType::kServerConfigSuccess, [&](auto) { heard += "well;"; });
    foundation::EventUtil::Register(EventType::kServerConfigFailed,
                                    [&](auto error) { heard += error[0].toText() + ";"; });
    const auto controller = stage::newObject("servers")->add<ServerConfigController>();
    FlowControl context;
    // Within this test, step is the flow and hides the fixture's function of that name.
    ServerConfigFlow step(context);
    step.OnDownloadJsonError();
    for (const std::string& text : {step.configStr, std::string("[]"), std::string(R"({"error":"closed"})"),
                                    std::string(R"({"error":{"code":5}})")})
        foundation::EventUtil::Broadcast(EventType::kServerConfigObtained, {text});
    // Both texts are valid JSON but no object, and each is refused with a reason of its own.
    controller->OnServerConfigChoosed("null");
    controller->OnServerConfigChoosed("5");
    // An error that is a string is passed on bare, as in closed, and one that is an object as its
    // JSON text.
    EXPECT_EQ(heard, R"(timeout.;closed;{"code":5};json is null.;json not object.;)");

    step.OnLocalServerConfigList(R"({"backend":{"apiSvr":"https://a.example/graphql","plog_serverid":"7"}})");
    EXPECT_THAT(heard, testing::EndsWith(";well;"));
    // The reporter takes its server id from the plog_serverid of the applied backend.
    EXPECT_EQ(ReporterManager::Instance()->serverId, "7");
    EXPECT_THAT(shell.told.back(), testing::HasSubstr("config_get_success"));
    step.OnServerConfigSuccess({});
    step.Update();
    EXPECT_TRUE(step.IsEnd());
}

} // namespace
