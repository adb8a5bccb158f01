// What the engine does beside the game.
#include "bridge/editor_object.h"
#include "bridge/sandbox_dll.h"
#include "stage/core/files.h"
#include "support/archive.h"
#include "support/temporary_folder.h"
#include "support/test_engine.h"
#include <filesystem>
#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Services, AnswerInTheNextStep) {
    const TestEngine engine;
    // Static, so that the callbacks can write to it without capturing anything. It outlives the
    // test and therefore is cleared first.
    static std::string seen;
    seen.clear();
    const auto uploaded = [](int success, int callType) {
        seen += std::to_string(success) + " for " + std::to_string(callType) + '\n';
    };
    // Set on no object, this is the answer that GetSuitListFromServer gives further down.
    engine->set(nullptr, "GetSuitListFromServer", "[7]");
    SandboxDLL::UploadSuitList("[7]", uploaded, 0);
    SandboxDLL::UploadAvatarHeadSnapshot(nullptr, 0, uploaded, 1);
    SandboxDLL::UploadAvatarBodySnapshot(nullptr, 0, uploaded, 2);
    SandboxDLL::GetSuitListFromServer(
        [](const char* list, int callType, int result) {
            seen += list + std::to_string(callType) + std::to_string(result) + '\n';
        },
        3);
    // No callback may run inside the request itself; the caller may not be ready for it yet.
    EXPECT_EQ(seen, "");
    SandboxDLL::updateSandboxes();
    // The answers come in the order of the requests. The last line is the list "[7]", then call
    // type 3, then result 1.
    EXPECT_EQ(seen, "1 for 0\n1 for 1\n1 for 2\n[7]31\n");
    // A further step repeats nothing, so each answer is delivered once.
    SandboxDLL::updateSandboxes();
    EXPECT_EQ(seen, "1 for 0\n1 for 1\n1 for 2\n[7]31\n");
}

TEST(Services, TheLogGoesToTheErrorStream) {
    const TestEngine engine(TestEngine::notStarted);
    testing::internal::CaptureStderr();
    // The percent sign must come out as it is, which it would not if the message were used as a
    // format string.
    SandboxDLL::sandboxLogError("net", "100% lost");
    SandboxDLL::sandboxLogInfo({}, "");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "error [net] 100% lost\ninfo [] \n");
    // With no log item to read, the level is negative.
    EXPECT_LT(SandboxDLL::readFrontInGameLogItemLevel(0), 0);
}

TEST(Unzip, WritesAllFilesBeforeTheEngineRuns) {
    const TestEngine engine(TestEngine::notStarted);
    const TemporaryFolder folder;
    // Long and uniform, so the packed entry is far smaller than the text that it must unfold to.
    const std::string large(300000, 'x');
    stage::writeFile(folder / "a.zip", stage::asBytes(archiveOf({{"resources/", ""},
                                                                 {"resources/maps/größe.txt", large, true},
                                                                 {"plain", "stored"},
                                                                 {"empty", "", true}})));
    // Neither new nor new/place exists yet, so unpacking has to create both. The result 0 means
    // success.
    EXPECT_EQ(SandboxDLL::unzipHelperFunc(folder / "a.zip", folder / "new/place"), 0);
    EXPECT_EQ(stage::readText(folder / "new/place/resources/maps/größe.txt"), large);
    EXPECT_EQ(stage::readText(folder / "new/place/plain"), "stored");
    EXPECT_EQ(stage::readText(folder / "new/place/empty"), "");
}

TEST(Unzip, RefusesWhatIsDamagedOrLeavesTheFolder) {
    const TestEngine engine(TestEngine::notStarted);
    const TemporaryFolder folder;
    std::string wrong = archiveOf({{"a", "content"}});
    // The content is stored unpacked, so it can be found and changed in place. It now reads
    // "kontent" and no longer matches the checksum in the archive.
    wrong[wrong.find("content")] = 'k';
    const std::string good = archiveOf({{"a", std::string(1000, 'x'), true}});
    // The first three would write to the same place outside the target: by a parent path, by a
    // parent path behind a folder, and by an absolute path. The others are damaged: a wrong
    // checksum, a missing beginning, a missing last byte, and a file with nothing in it.
    const std::string archives[] = {
        archiveOf({{"good", ""}, {"../evil", "x"}}),
        archiveOf({{"a/../../evil", "x"}}),
        archiveOf({{folder / "evil", "x"}}),
        wrong,
        good.substr(10),
        good.substr(0, good.size() - 1),
        "",
    };
    for (const std::string& archive : archives) {
        stage::writeFile(folder / "a.zip", stage::asBytes(archive));
        EXPECT_NE(SandboxDLL::unzipHelperFunc(folder / "a.zip", folder / "target"), 0);
    }
    EXPECT_NE(SandboxDLL::unzipHelperFunc(folder / "none.zip", folder / "target"), 0);
    EXPECT_FALSE(std::filesystem::exists(folder / "evil"));
    // The first archive lists a harmless entry before the bad one. That entry must not be written
    // either, so names have to be checked before unpacking starts.
    EXPECT_FALSE(std::filesystem::exists(folder / "target/good"));
}

TEST(EditorObject, ReachesItsOwnLibrary) {
    bridge::Entry takeCalls(EditorObject::library, "takeCalls");
    // Taking the calls also empties the record, so whatever was recorded earlier does not show up
    // in the comparison below.
    takeCalls.call<const char*>();
    EXPECT_EQ(EditorObject::editorLoopUpate(0.5f), 0);
    EditorObject::initChildProcess(true, "host", 80, 7);
    EXPECT_STREQ(takeCalls.call<const char*>(), "editorLoopUpate 0.5\ninitChildProcess 1 host 80 7\n");
}

} // namespace
} // namespace engine
