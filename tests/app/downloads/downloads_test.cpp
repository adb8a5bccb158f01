// Resource files on their way from a server of this machine, which answers as servers do on bad days.
#include "app/downloads/download_mgr.h"
#include "app/downloads/http_download_native.h"
#include "app/screens/download_slider.h"
#include "app/shell/reporter_manager.h"
#include "app/start_up/download_flows.h"
#include "host/sandbox_test.h"
#include "settings/setting.h"
#include "stage/core/digest.h"
#include "stage/core/object_stream.h"
#include "support/archive.h"
#include "support/loopback_server.h"
#include <filesystem>
#include <sys/mount.h>

namespace {

using namespace testing;
using ::app::AssetFileInfo;
using ::app::AssetFiles;
using ::app::DownloadMgr;
using ::app::FileMgr;
using ::app::IHttpDownload;
using ::app::ReporterManager;
using ::app::HttpDownload::DownloadMechanic;

const std::string truth = "the file", liar = "The file";
const std::string refuses = LoopbackServer::reply(500, truth), hangsUp = "", tells = LoopbackServer::reply(200, truth),
                  lies = LoopbackServer::reply(200, liar),
                  fallsSilent = "HTTP/1.1 200 x\r\nContent-Length: 8\r\n\r\nthe ",
                  cutsShort = "HTTP/1.1 200 x\r\nContent-Length: 8\r\nConnection: close\r\n\r\nthe ",
                  isShort = LoopbackServer::reply(200, "the"),
                  saysNoLength = "HTTP/1.1 200 x\r\nConnection: close\r\n\r\n" + truth,
                  neverEnds = "HTTP/1.1 200 x\r\nContent-Length: 1000000000\r\n\r\n" + std::string(100'000, 'x'),
                  asksToLogIn = LoopbackServer::reply(200, "<html>Welcome to the hotel</html>");

class Downloads : public SandboxTest {
protected:
    Downloads() {
        settings::setting().cdn = *(settings::setting().Prefix = server.address("/"));
        manager->httpDownload->timeOut = 0.5;
        stage::makeFolder(storage);
        ReporterManager::Instance()->reporter = std::make_unique<::app::DummyReporter>(); // writes to the log
    }

    // What the server says to the requests for a file, the last of it for ever.
    void serve(const std::string& path, std::vector<std::string> answers) {
        const std::lock_guard guard(lock);
        std::reverse(answers.begin(), answers.end());
        served[path] = std::move(answers);
    }
    std::vector<std::string> requests() {
        const std::lock_guard guard(lock);
        return std::exchange(asked, {});
    }
    void stepUntil(const std::function<bool()>& over, double seconds = 0.1) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        while (!over() && std::chrono::steady_clock::now() < end) app.step(seconds), std::this_thread::yield();
        EXPECT_TRUE(over());
    }
    static std::string asAnswer(const AssetFiles& list) {
        return LoopbackServer::reply(200, std::string(stage::asText(stage::writeObject(list))));
    }
    void serveList(const std::vector<AssetFiles>& lists) {
        std::vector<std::string> answers;
        for (const AssetFiles& list : lists) answers.push_back(asAnswer(list));
        serve("filelist.txt", answers);
    }
    // As if somebody always put a file where it has a folder.
    void letNoArchiveIn() {
        engine->set(nullptr, "unzipHelperFunc", [this](const standin::Arguments&) {
            stage::removeFolder(storage + "/resources");
            stage::writeText(storage + "/resources", "in the way");
            return standin::Value();
        });
    }
    void begin() {
        settings::setting().InitResourcesPolicy = settings::Setting::eInitResPolicy::kZipOnCloud;
        startScene();
    }
    // Of the app, up to its last step.
    void start() {
        begin();
        stepUntil([&] { return said("FlowControl all end"); });
    }
    // All files of the test's folder, drafts too.
    std::vector<std::string> files() const {
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.path()))
            if (entry.is_regular_file()) names.push_back(entry.path().lexically_relative(folder.path()));
        std::sort(names.begin(), names.end());
        return names;
    }
    static AssetFileInfo info(const std::string& path, const std::string& content) {
        return {.m_fileName = path.substr(path.find_last_of("\\/") + 1),
                .m_filePath = path,
                .m_md5 = stage::md5(stage::asBytes(content)),
                .m_size = std::int32_t(content.size())};
    }

    std::mutex lock;
    std::map<std::string, std::vector<std::string>> served;
    std::vector<std::string> asked;
    LoopbackServer server{[this](const std::string& request) {
        const std::string address = request.substr(4, request.find(" HTTP") - 4);
        const std::string path = address.substr(std::string("/resource/release/android/0.43.0.254482/").size());
        const std::lock_guard guard(lock);
        asked.push_back(path);
        std::vector<std::string>& answers = served[path];
        if (answers.empty()) return LoopbackServer::reply(404, "");
        const std::string answer = answers.back();
        if (answers.size() > 1) answers.pop_back();
        return answer;
    }};
    const stage::Ref<DownloadMgr> manager = DownloadMgr::Instance();
};

class Engines : public Downloads, public WithParamInterface<DownloadMechanic> {
protected:
    std::unique_ptr<IHttpDownload> makeEngine(int files) const {
        auto engine = ::app::HttpDownload::GetHttpDownload(GetParam(), files);
        engine->timeOut = 0.5;
        return engine;
    }
    // How it ended: 100 or -1.
    double fetch(IHttpDownload& engine, const ::app::FileToFetch& file) {
        const auto task = engine.StartDownLoad(file, true);
        stepUntil([&] { return engine.GetDownloadProgress(task) == 100 || engine.GetDownloadProgress(task) == -1; });
        return engine.GetDownloadProgress(task);
    }
    std::string address(const std::string& path) const {
        return server.address("/resource/release/android/0.43.0.254482/" + path);
    }
    const bool native = GetParam() == DownloadMechanic::Native;
};
INSTANTIATE_TEST_SUITE_P(Both, Engines, Values(DownloadMechanic::Native, DownloadMechanic::Coroutine));

TEST_P(Engines, TakeNothingButTheListedFile) {
    const int mostAttempts = native ? 11 : 15;
    struct Case {
        const char* name;
        std::vector<std::string> answers;
        int attempts;
        bool arrives = true;
        std::int64_t length = 8;
        std::string digest = stage::md5(stage::asBytes(truth));
    };
    const Case cases[] = {
        {"at once", {tells}, 1},
        {"refused", {refuses, hangsUp, tells}, 3},
        {"silent", {fallsSilent, tells}, 2},
        {"cut short", {cutsShort, cutsShort, cutsShort, tells}, 4},
        {"another once", {lies, tells}, 2},
        {"shorter", {isShort}, 2, false},
        {"longer", {neverEnds, asksToLogIn}, 2, false},
        {"no length", {saysNoLength}, 1},
        {"never the file", {lies}, 2, false},
        {"a digest in capitals", {tells}, 1, true, 8, "91-44-DA-26-B6-B5-8C-82-37-99-DD-4A-8A-88-4F-26"},
        {"no digest", {isShort, lies}, 2, true, 8, ""},
        {"no listed length", {fallsSilent, tells}, 2, true, -1},
        {"no room", {tells}, 0, false, std::int64_t(1) << 60},
        {"no length anywhere", {saysNoLength}, mostAttempts, false, -1},
    };
    const auto engine = makeEngine(2);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        serve("file", c.answers);
        requests();
        const std::string path = storage + "/deep/file";
        stage::writeText(path, "old");
        EXPECT_EQ(fetch(*engine, {address("file"), path, c.length, c.digest}), c.arrives ? 100 : -1);
        EXPECT_EQ(requests().size(), std::size_t(c.attempts));
        const std::string content = stage::readText(path);
        EXPECT_EQ(content, c.arrives ? c.digest.empty() ? liar : truth : "old");
        EXPECT_THAT(files(), Each(Not(HasSubstr("draft"))));
    }
    EXPECT_EQ(said("ReportImmediate:csdownload,fail," + address("file")), !native);
}

TEST_P(Engines, GiveUpTheOldFileWhereThereIsRoomForOne) {
    const std::string disk = folder / "disk", path = disk + "/file", old(600'000, 'o'), other(700'000, 'n');
    stage::makeFolder(disk);
    if (::mount("none", disk.c_str(), "tmpfs", 0, "size=1m") != 0) GTEST_SKIP() << "only root has disks to give";
    serve("file", {LoopbackServer::reply(200, other)});
    stage::writeText(path, old);
    const auto engine = makeEngine(1);
    EXPECT_EQ(fetch(*engine, {address("file"), path, 2'000'000}), -1);
    EXPECT_EQ(stage::readText(path), old) << "too large in any case";
    EXPECT_EQ(fetch(*engine, {address("file"), path, std::int64_t(other.size())}), 100);
    EXPECT_EQ(stage::readText(path), other);
    ::umount(disk.c_str());
}

TEST_P(Engines, OnlyUnpackAnArchiveThatIsThere) {
    const std::string archive(
        stage::asText(stage::readFile(stage::programFolder() + "/package/zips/resources.zip.saraw")));
    serve("more.zip", {LoopbackServer::reply(200, archive)});
    const ::app::FileToFetch file{address("more.zip"), storage + "/more.zip", std::int64_t(archive.size()),
                                  stage::md5(stage::asBytes(archive))};
    const auto engine = makeEngine(1);
    letNoArchiveIn();
    calls();
    EXPECT_EQ(fetch(*engine, file), -1);
    EXPECT_THAT(calls(), Each("unzipHelperFunc"));
    this->engine->set(nullptr, "unzipHelperFunc", {});
    EXPECT_EQ(fetch(*engine, file), 100);
    EXPECT_TRUE(stage::hasFile(storage + "/resources/common/localization/en/application.csv"));
    EXPECT_THAT(requests(), ElementsAre("more.zip"));
}

TEST_P(Engines, FetchUrgentFilesFirst) {
    for (const char* path : {"first", "later", "urgent"}) serve(path, {tells});
    const auto engine = makeEngine(1);
    std::int64_t last;
    {
        const std::lock_guard nothingIsAnswered(lock);
        for (const std::string path : {"first", "later", "urgent"}) {
            const auto task = engine->StartDownLoad({address(path), storage + "/" + path, 8}, path == "urgent");
            if (path == "later") last = task;
        }
    }
    stepUntil([&] { return engine->GetDownloadProgress(last) == 100; });
    EXPECT_EQ(requests().back(), "later");
}

TEST_P(Engines, LeaveNothingHalfDone) {
    serve("file", {fallsSilent, tells});
    const ::app::FileToFetch file{address("file"), storage + "/file", 8};
    auto engine = makeEngine(1);
    engine->timeOut = 60;
    const auto task = engine->StartDownLoad(file, false);
    stepUntil([&] { return engine->GetDownloadProgress(task) == 50; });
    engine = nullptr;
    EXPECT_THAT(files(), Not(Contains(HasSubstr("file"))));
    engine = makeEngine(1);
    EXPECT_EQ(fetch(*engine, file), 100);
    EXPECT_EQ(stage::readText(storage + "/file"), truth);
}

// Refused, silent, cut short, lied to: in the end everything is in its place, and nothing anywhere else.
TEST_F(Downloads, AStartBringsAllFiles) {
    const std::string archive(
        stage::asText(stage::readFile(stage::programFolder() + "/package/zips/resources.zip.saraw")));
    const AssetFiles list{info("common\\a.txt", truth), info("../evil.txt", truth), info("b.txt", truth),
                          info("filelist.txt", "itself"), info("resources.zip", archive)};
    const std::string listed(stage::asText(stage::writeObject(list)));
    const std::vector<std::string> badDays{refuses, fallsSilent, cutsShort, lies};
    for (const auto& [path, content] : std::map<std::string, std::string>{
             {"filelist.txt", listed}, {"common/a.txt", truth}, {"b.txt", truth}, {"resources.zip", archive}}) {
        std::vector<std::string> answers = badDays;
        answers.push_back(LoopbackServer::reply(200, content));
        serve(path, answers);
    }
    const auto screen = [] { return stage::findComponent<::app::DownloadSlider>(); };
    begin();
    step();
    EXPECT_EQ(screen()->m_downloadingSpeedText->text(), "正在检查文件");
    stepUntil([&] { return said("FlowControl all end"); });
    EXPECT_FALSE(screen());
    EXPECT_TRUE(said("the path leaves its folder: ../evil.txt"));
    EXPECT_EQ(stage::readText(storage + "/common/a.txt"), truth);
    EXPECT_TRUE(stage::hasFile(storage + "/resources/common/localization/en/application.csv"));
    EXPECT_THAT(files(), AllOf(Not(Contains(HasSubstr("evil"))), Each(Not(HasSubstr("draft")))));

    for (const bool deleted : {false, true}) {
        requests();
        lines.clear();
        if (deleted) stage::removeFolder(storage + "/resources");
        FileMgr::Instance().ReadLocalFileList();
        start();
        EXPECT_EQ(requests().size(), deleted ? 2u : 1u);
        EXPECT_TRUE(stage::hasFile(storage + "/resources/common/localization/en/application.csv"));
    }
}

TEST_F(Downloads, PathsAreTakenAsServersListThem) {
    const std::pair<const char*, const char*> paths[] = {
        // and where they are asked for
        {"/first.txt", "first.txt"},
        {"100% sure #1.txt", "100%25%20sure%20%231.txt"},
        {"al%20ready.txt", "al%20ready.txt"},
        {"灯.txt", "%E7%81%AF.txt"},
    };
    AssetFiles list;
    for (const auto& [path, asked] : paths) {
        list.push_back(info(path, truth));
        serve(asked, {tells});
    }
    serveList({list});
    const std::string draft = storage + "/deep/.draft-of-a-killed-app";
    stage::writeText(draft, "x");
    start();
    for (const auto& [path, asked] : paths) EXPECT_EQ(stage::readText(storage + "/" + path), truth) << path;
    EXPECT_FALSE(stage::hasFile(draft));
}

TEST_F(Downloads, AFileThatHasChangedMeanwhileComesWithAnotherList) {
    serveList({{info("a.txt", truth), info("gone.txt", truth)}, {info("a.txt", liar)}});
    serve("a.txt", {lies});
    start();
    EXPECT_EQ(stage::readText(storage + "/a.txt"), liar);
    EXPECT_EQ(std::ranges::count(requests(), "a.txt"), 3) << "two of them in vain";
}

TEST_F(Downloads, AnArchiveThatCannotBeUnpackedAgainCountsAsMissing) {
    const std::string archive(
        stage::asText(stage::readFile(stage::programFolder() + "/package/zips/resources.zip.saraw")));
    const AssetFileInfo file = info("resources.zip", archive);
    serveList({{file}});
    serve("resources.zip", {LoopbackServer::reply(200, archive)});
    start();
    letNoArchiveIn();
    stage::removeFolder(storage + "/resources");
    manager->run(manager->StartDownload(AssetFiles{file}, std::make_shared<DownloadMgr::ProgressTrace>()));
    stepUntil([&] { return said("下载失败 File : resources.zip"); });
    stage::removeFile(storage + "/resources");
    stage::writeText(storage + "/resources/common/first.txt", "all that there was room for");
    FileMgr::Instance().ReadLocalFileList();
    EXPECT_FALSE(FileMgr::Instance().ValidateAsset(file.m_fileName)) << "at the next start";
}

TEST_F(Downloads, WhatIsOldGivesWay) {
    const AssetFileInfo old = info("a/old.txt", truth), file = info("a", truth);
    stage::writeText(storage + "/a/old.txt", truth);
    stage::writeText(storage + "/a/of the player.txt", "mine");
    FileMgr::Instance().FileDownloadFinish({old});
    serveList({{file}});
    serve("a", {tells});
    start();
    EXPECT_EQ(stage::readText(storage + "/a/of the player.txt"), "mine") << "and he need not wait";
    stage::removeFile(storage + "/a/of the player.txt");
    lines.clear();
    start();
    EXPECT_EQ(stage::readText(storage + "/a"), truth);

    stage::writeText(storage + "/mine", "of the player");
    serveList({{info("a/deep/new.txt", truth), info("mine/new.txt", truth)}});
    serve("a/deep/new.txt", {tells});
    lines.clear();
    start();
    EXPECT_EQ(stage::readText(storage + "/a/deep/new.txt"), truth) << "and a file to a folder";
    EXPECT_EQ(stage::readText(storage + "/mine"), "of the player");
}

TEST_F(Downloads, WhatAFormerArchiveHasBroughtGivesWay) {
    const std::string archive = archiveOf({{"resources/folder/new.txt", truth}, {"resources/file", truth}});
    stage::writeText(storage + "/resources/folder", "was a file");
    stage::writeText(storage + "/resources/file/old.txt", "in a folder");
    stage::writeText(storage + "/resources/other.txt", "stays");
    serveList({{info("resources.zip", archive)}});
    serve("resources.zip", {LoopbackServer::reply(200, archive)});
    start();
    for (const char* path : {"folder/new.txt", "file"})
        EXPECT_EQ(stage::readText(storage + "/resources/" + path), truth) << path;
    EXPECT_TRUE(stage::hasFile(storage + "/resources/other.txt"));
    EXPECT_FALSE(stage::hasFolder(storage + "/resources.zip.unpacked"));
}

TEST_F(Downloads, SaysWhenTheNetworkIsAway) {
    platform.facts.reachability = stage::Reachability::none;
    const std::string list = asAnswer({info("a.txt", truth)});
    serve("filelist.txt", {refuses, list, refuses, list});
    serve("a.txt", {lies, lies, tells});
    begin();
    std::string shown; // one after the other
    stepUntil([&] {
        if (const auto screen = stage::findComponent<::app::DownloadSlider>()) {
            const bool window = screen->m_connectWeakWindow->object()->active(),
                       bar = screen->m_downloadBg->object()->active();
            const std::string now = window && !bar ? "window " : bar && !window ? "bar " : "? ";
            if (!shown.ends_with(now)) shown += now;
        }
        return said("FlowControl all end");
    });
    // The first answer may be there before the first look.
    EXPECT_THAT(shown, testing::AnyOf("bar window bar window bar ", "window bar window bar "));
    EXPECT_FALSE(platform.services.keepsScreenOn) << "it may go dark now";
}

TEST_F(Downloads, APhoneThatFillsUpSaysHowMuchIsWanted) {
    const std::string disk = storage + "/disk";
    stage::makeFolder(disk);
    if (::mount("none", disk.c_str(), "tmpfs", 0, "size=1m") != 0) GTEST_SKIP() << "only root has disks to give";
    shell.type->methods["GetFreeDiskSpace"] = [](const auto&) { return stage::Value(std::int64_t(201)); };
    AssetFileInfo large = info("disk/large", truth);
    large.m_size = 350'000'000;
    serveList({{info("a.txt", truth), large}});
    serve("a.txt", {tells});
    begin();
    const auto screen = stage::findComponent<::app::DownloadSlider>();
    stepUntil([&] { return screen->m_noSpaceWindow->object()->active(); });
    EXPECT_THAT(screen->m_noSpaceHint->text(), HasSubstr("350"));
    EXPECT_FALSE(screen->m_downloadBg->object()->active());
    EXPECT_EQ(stage::readText(storage + "/a.txt"), truth);
    requests();
    step(600);
    EXPECT_THAT(requests(), IsEmpty()) << "it goes no further";
    EXPECT_FALSE(platform.services.keepsScreenOn);
    ::umount(disk.c_str());
}

TEST_F(Downloads, ALostLineIsNoFullPhoneWhereTheHostShellDoesNotTell) {
    AssetFileInfo large = info("film", truth);
    large.m_size = 1'100'000'000;
    serveList({{large}, {info("film", truth)}}); // no test has a server for so much
    serve("film", {hangsUp, tells});
    start();
    EXPECT_EQ(stage::readText(storage + "/film"), truth);
}

TEST_F(Downloads, OnlyWhatHasArrivedIsFinished) {
    const AssetFiles list{info("good", truth), info("bad", truth)};
    FileMgr& files = FileMgr::Instance();
    files.TakeServerFileList(stage::writeObject(list));
    serve("good", {tells});
    serve("bad", {lies});
    manager->run(manager->StartBackgroundDownload());
    manager->run(manager->StartDownload(list[1])); // somebody cannot wait for that
    stepUntil([&] { return said("背景下载结束。") && said("下载失败 : "); });
    EXPECT_THAT(manager->FinishList(), ElementsAre(list[0]));
    EXPECT_EQ(files.CheckNeckFiles(), -1);

    serve("bad", {tells});
    manager->run(manager->StartDownload(list[1]));
    stepUntil([&] { return manager->FinishList().size() == 2; });
    EXPECT_EQ(files.CheckNeckFiles(), 0);
}

// The lists

TEST_F(Downloads, AFileIsValidWhenItIsHereAsListed) {
    FileMgr& files = FileMgr::Instance();
    EXPECT_EQ(stage::readText(storage + "/filelist.txt"), "");
    struct Case {
        const char* name;
        stage::OptText listed, here; // digests
        bool onDisk, valid;
    };
    const Case cases[] = {
        {"same", "ab12", "ab12", true, true},      {"dashed", "ab12", "ab-12", true, true},
        {"capitals", "ab12", "AB12", true, false}, {"old", "ab12", "cd34", true, false},
        {"lost", "ab12", "ab12", false, false},    {"never fetched", "ab12", {}, true, false},
        {"without digests", {}, {}, true, false},
    };
    AssetFiles listed, here;
    for (const Case& c : cases) {
        listed.push_back({.m_fileName = c.name, .m_filePath = c.name, .m_md5 = c.listed});
        if (c.here) here.push_back({.m_fileName = c.name, .m_filePath = c.name, .m_fileVersion = 1, .m_md5 = c.here});
        if (c.onDisk) stage::writeText(storage + "/" + c.name, "x");
    }
    here.push_back({.m_fileName = "filelist.txt"});
    EXPECT_TRUE(files.TakeServerFileList(stage::writeObject(listed)));
    files.FileDownloadFinish(here);
    files.ReadLocalFileList();
    EXPECT_EQ(files.localFiles().size(), 5u);
    for (const Case& c : cases) EXPECT_EQ(files.ValidateAsset(c.name), c.valid) << c.name;
    EXPECT_TRUE(files.ValidateAsset("unlisted"));
    EXPECT_TRUE(said("0 unlisted does not exit in Server"));
    EXPECT_FALSE(files.CheckFileVersion("same"));
    EXPECT_EQ(files.CheckNeckFiles(), 1);
    settings::setting().m_useRemoteInternalRes = false;
    EXPECT_EQ(files.CheckNeckFiles(), 0);
}

TEST_F(Downloads, AnotherProgramUnpacks) {
    const std::string program = folder / "unpack";
    stage::writeText(program, "#!/bin/sh\nprintf '%s|' \"$@\" > \"$2.seen\"; test -e \"$2\"\n");
    std::filesystem::permissions(program, std::filesystem::perms::owner_exec, std::filesystem::perm_options::add);
    const std::string archive = folder / "a\" $(b)";
    EXPECT_THROW(FileMgr::Instance().Decompress(program, archive, "out").runToEnd(), stage::Error);
    stage::writeText(archive, "x");
    for (int round = 0; round < 2; ++round) {
        stage::removeFile(archive + ".seen");
        auto work = FileMgr::Instance().Decompress(program, archive, "out");
        work.step();
        work.runToEnd();
        EXPECT_TRUE(FileMgr::Instance().getDecompressFlag());
        EXPECT_EQ(stage::readText(archive + ".seen"), "x|" + archive + "|-oout|-r|-aoa|");
    }
}

// The way there

struct Trace : ::app::DldFilesFlow {
    using DldFilesFlow::DldFilesFlow;
    AssetFiles ServerFileInfos() const override { return {}; }
    void show(std::map<AssetFileInfo, int> percents) {
        *m_progressTrace = std::move(percents);
        Update();
    }
};

TEST_F(Downloads, TheBarNeverMovesBack) {
    startScene();
    Trace flow(*stage::findComponent<::app::FlowControl>());
    const AssetFileInfo small{.m_fileName = "small", .m_size = 1000}, large{.m_fileName = "large", .m_size = 3000};
    platform.clock.setRealTime(100);
    flow.Start();
    EXPECT_TRUE(flow.IsEnd()) << "there is nothing to fetch";
    flow.Progress = 0;
    flow.show({{small, 100}, {large, 50}});
    EXPECT_FLOAT_EQ(flow.Progress, 0.625f);
    EXPECT_EQ(flow.FileDownloading, "large");
    flow.show({{small, 100}, {large, -1}});
    EXPECT_FLOAT_EQ(flow.Progress, 0.625f);
    EXPECT_EQ(flow.FileDownloadFailed, "large");
    EXPECT_EQ(flow.Tips(), "正在下载");
    platform.clock.setRealTime(102);
    flow.show({{small, 100}, {large, 50}});
    EXPECT_EQ(flow.Tips(), "正在下载(1.22 KB/s)");
    EXPECT_EQ(DownloadMgr::formatSpeed(1'000'001, "MB/s", "KB/s"), "0.95MB/s");
}

} // namespace
