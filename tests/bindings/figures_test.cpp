// What the engine measures of itself.
#include "bindings/render_api/classes.h"
#include "bindings/resources/classes.h"
#include "bridge/sandbox_dll.h"
#include "native/engine/builders/world.h"
#include "stage/core/files.h"
#include "support/temporary_folder.h"
#include "support/test_engine.h"
#include <cstddef>
#include <gtest/gtest.h>

namespace engine {
namespace {

// The engine fills these records through plain pointers, so their layout has to agree with its
// own; each offset also pins the sizes of the fields ahead of it.
static_assert(offsetof(ProfilerDataAll, softbodyNum) == 68 && offsetof(ProfilerDataAll, httpDownloadSpeed) == 100);
static_assert(offsetof(ProfilerDataAll, FlowStatsVal) == 104 && offsetof(ProfilerDataAll, textureCount) == 116);
static_assert(offsetof(ProfilerDataAll, luaTickTime) == 164 && offsetof(ProfilerDataAll, customEvents) == 192);
static_assert(offsetof(AllocatedDataInternal, m_mallocSize) == 24 &&
              offsetof(AllocatedDataInternal, m_freeCount) == 40);
// Four ints come first, so max is the fifth number, the 60 in OfATestReplaceThem.
static_assert(offsetof(NetworkStatCounter, max) == 16);

ProfilerDataAll figures() {
    ProfilerDataAll now;
    SandboxDLL::getProfilerDataAll(&now);
    return now;
}

struct Cost {
    ProfilerDataAll figures;
    std::int64_t meshBytes;
    int created; // of the messages to our side
};
// What a game costs whose boats all move.
Cost costOf(int boats) {
    const TestEngine engine;
    using Api = sMirelRenderApi;
    Api::createMesh = [](sMeshResource) { return 1; };
    Api::createMeshInstance = [](sGuid, int, int, bool, bool, sVector3, sQuaternion, sVector3) {};
    Api::batchUpdateTransforms = [](int, int*, float*, float*, float*) {};
    standin::World world(engine);
    std::vector<standin::Thing*> all;
    // world.mesh is called for each boat, so ten boats mean ten meshes and not one that is shared.
    for (int i = 0; i < boats; ++i) all.push_back(&world.instance(world.mesh({{standin::flatSquare()}, {}}), "boat"));
    // The position depends on the time, so the boats move from step to step. The list is taken by
    // reference and has to outlive the steps.
    world.eachStep = [&](float seconds) {
        for (standin::Thing* boat : all) boat->at({0, 0, seconds});
    };
    world.show();
    for (int step = 0; step < 150; ++step) {
        world.step();
        SandboxDLL::updateSandboxes();
    }

    // Taken before world.release(), while the boats are still there. The two zeros stay if no row
    // matches below.
    Cost cost{figures(), 0, 0};
    AllocatedDataInternal* labels;
    int count;
    SandboxDLL::getAllMemoryAllocateData(&labels, &count);
    for (const auto& label : std::span(labels, std::size_t(count)))
        if (SandboxDLL::getMemoryLabelStringWithId(label.m_labelId) == "Mesh")
            cost.meshBytes = std::int64_t(label.m_usage);
    int counts[4];
    NetworkStatCounter* lists[4];
    // Four pairs of a count and a list. Pair 0 is what was sent and pair 1 what was received, as
    // the names set in OfATestReplaceThem show.
    SandboxDLL::getNetwrokDetailStat(&counts[0], &lists[0], &counts[1], &lists[1], &counts[2], &lists[2], &counts[3],
                                     &lists[3]);
    constexpr int createObject = 5;
    for (const auto& row : std::span(lists[1], std::size_t(counts[1])))
        if (row.messageType == createObject) cost.created = row.count;
    world.release();
    return cost;
}

TEST(Figures, GrowWithEachThingOfTheGame) {
    const Cost few = costOf(10), more = costOf(20), most = costOf(30);
    const auto grows = [&](const char* what, auto figure) {
        EXPECT_GT(figure(more), figure(few)) << what;
        // Ten more boats must cost the same each time: with meshes 10, 20 and 30 both differences
        // are 10. What a game costs without boats cancels out.
        EXPECT_EQ(figure(most) - figure(more), figure(more) - figure(few)) << what;
    };
    grows("meshes", [](const Cost& cost) { return cost.figures.memoryMeshCount; });
    grows("memory", [](const Cost& cost) { return cost.meshBytes; });
    grows("download", [](const Cost& cost) { return cost.figures.downloadSpeed; });
    grows("messages", [](const Cost& cost) { return cost.created; });
    EXPECT_EQ(few.figures.memoryMeshCount, 10);
    EXPECT_EQ(few.figures.physicsFPS, 0) << "there are no physics";
}

TEST(Figures, AreThoseOfTheGameThatRuns) {
    const TestEngine engine;
    constexpr int playing = 9, left = 11, landscape = 12;
    // Posted events wait until there is a callback, so an empty one is enough to let them through.
    SandboxDLL::setPlayGameCallback([](int, int, const char*) {});
    const auto seen = [&](int event) { // below the middle and at the top, by what hides others
        engine->post({event, landscape, "lighthouse"});
        for (int step = 0; step < 2; ++step) SandboxDLL::updateSandboxes();
        int width = 360, height = 180;
        std::vector<float> nearness(std::size_t(width * height));
        SandboxDLL::getMaskedSOCBuffer(&width, &height, nearness.data());
        // Row 0 is the lowest. With 360 by 180 this looks at column 180 in rows 36 and 179; a
        // number above 0 means that something there can hide others.
        const auto at = [&](int row) { return nearness[std::size_t(row * width + width / 2)] > 0; };
        return std::pair(at(height / 5), at(height - 1));
    };
    EXPECT_EQ(seen(playing), std::pair(true, false)) << "an island below the sky";
    EXPECT_GT(figures().invokeScripts, 0);
    EXPECT_GT(figures().luaTickTime, 0);
    EXPECT_EQ(seen(left), std::pair(false, false));
    EXPECT_EQ(figures().invokeScripts, 0);
    EXPECT_EQ(figures().totalTextureCount, 0);
}

// Our side draws, and is asked.
TEST(Figures, OfDrawingAreOurs) {
    const TestEngine engine;
    sMirelRenderApi::fillGraphicDebug = [](sGraphicProfilerData record) {
        record.setFrameTime(0.02f);
        record.setTriangleCount(53'744);
    };
    EXPECT_EQ(figures().triangleCount, 53'744);
    // Frame time goes in as seconds and comes out as milliseconds: 0.02 * 1000 = 20, compared
    // loosely because of the float.
    EXPECT_NEAR(figures().frameTime, 20, 0.001);
}

TEST(Figures, OfATestReplaceThem) {
    const TestEngine engine;
    ProfilerDataAll set{};
    set.textureCount = 1;
    set.totalParticalEmitCount = 12;
    // One replaced record feeds getFrameMemoryStat as well, which is why both figures show up
    // there.
    engine->set(nullptr, "getProfilerDataAll", set);
    FrameStatsMemoryData memory;
    SandboxDLL::getFrameMemoryStat(&memory);
    EXPECT_EQ(memory.textureCount, 1);
    EXPECT_EQ(memory.totalParticalEmitCount, 12);

    const NetworkStatCounter sent{9, 3, 2, 100, 60, 50};
    // A single record makes a list of one, empty bytes a list of none.
    engine->set(nullptr, "getNetwrokDetailStat.send", sent);
    engine->set(nullptr, "getNetwrokDetailStat.receive", standin::Bytes());
    int counts[4];
    NetworkStatCounter* lists[4];
    SandboxDLL::getNetwrokDetailStat(&counts[0], &lists[0], &counts[1], &lists[1], &counts[2], &lists[2], &counts[3],
                                     &lists[3]);
    ASSERT_EQ(counts[0], 1);
    EXPECT_EQ(lists[0]->rpcId, 3);
    EXPECT_EQ(counts[1], 0);
}

struct RecordedFigures : testing::Test {
    // The members are declared further down but are ready before this body runs. On destruction
    // folder goes first, then engine.
    RecordedFigures() { engine->set(nullptr, "getFrameNetworkDataOutputDir", folder.path()); }

    // Of each moment in the new files.
    std::string recorded(std::string_view figure, std::string_view between = "") {
        std::string all;
        for (const std::string& file : stage::filesIn(folder.path())) {
            const std::string text = stage::readText(folder / file);
            // The first line names the columns. A figure that is missing there gives a column past
            // the end, and at() throws.
            const auto lines = stage::split(text, '\n'), names = stage::split(lines.at(0), ',');
            const auto column = std::size_t(std::ranges::find(names, figure) - names.begin());
            // Stops one short, because the newline at the end leaves an empty last piece.
            for (std::size_t i = 1; i + 1 < lines.size(); ++i)
                all.append(all.empty() ? "" : between).append(stage::split(lines[i], ',').at(column));
            // Removed once read, so that the next call sees new files alone.
            stage::removeFile(folder / file);
        }
        return all;
    }
    std::string textures() { return recorded("totalTextureCount"); }

    const TestEngine engine;
    const TemporaryFolder folder;
};

TEST_F(RecordedFigures, AreInAFile) {
    SandboxDLL::profilerBeginAnalyze();
    for (int step = 0; step < 15; ++step) {
        // The texture appears before the ninth of 15 steps: two moments are written without it and
        // the third with it, hence 001. Steps after profilerEndAnalyze add none.
        if (step == 8) engine->create(kType_sBaseTextureResource);
        SandboxDLL::updateSandboxes();
    }
    SandboxDLL::profilerEndAnalyze();
    for (int step = 0; step < 15; ++step) SandboxDLL::updateSandboxes();
    SandboxDLL::profilerExportAnalysisData();
    EXPECT_EQ(textures(), "001");
    SandboxDLL::exportFrameStatData();
    EXPECT_EQ(textures(), "1") << "without a recording, the figures of this moment";
    engine->create(kType_sBaseTextureResource);
    SandboxDLL::exportFrameStatData();
    EXPECT_EQ(textures(), "2") << "and of no earlier one";
    EXPECT_EQ(SandboxDLL::getFrameNetworkDataOutputDir(), folder.path());

    // /dev/null is no folder, so nothing can be created beneath it.
    engine->set(nullptr, "getFrameNetworkDataOutputDir", "/dev/null/figures");
    SandboxDLL::exportFrameStatData();
    EXPECT_FALSE(SandboxDLL::getFrameNetworkDataOutputDir()) << "nothing was written";
}

TEST_F(RecordedFigures, AreThoseOfOneGame) {
    SandboxDLL::setPlayGameCallback([](int, int, const char*) {});
    const auto play = [&](int steps) {
        while (steps-- > 0) SandboxDLL::updateSandboxes();
        SandboxDLL::exportFrameStatData();
        return recorded("seconds", " ");
    };
    SandboxDLL::setFrameStatsProfiler(true);
    // Sixty steps make a second: step 1 is 0.017 and step 8 is 8 / 60 = 0.133. The ninth, 0.15,
    // joins them in the next export, which keeps the earlier ones.
    EXPECT_EQ(play(8), "0.017 0.133") << "each moment once";
    EXPECT_EQ(play(1), "0.017 0.133 0.15");
    constexpr int playing = 9;
    engine->post({playing, 0, "lighthouse"});
    // 2 / 60 = 0.033: the clock and the recording both restart with the event.
    EXPECT_EQ(play(2), "0.017 0.033") << "the next game begins anew";
    SandboxDLL::setFrameStatsProfiler(false);
    engine->post({playing, 0, "lighthouse"});
    EXPECT_EQ(play(1), "0") << "without a recording, this moment alone";
}

TEST(Figures, NameTheRoomsServerInTheRoomThatThereIs) {
    const TestEngine engine;
    char version[] = "????????";
    // With 6 as the size, five characters and the closing zero fit; the byte behind them must keep
    // its question mark.
    SandboxDLL::getRoomSvrVersion(version, 6);
    EXPECT_STREQ(version, "stand");
    EXPECT_EQ(version[6], '?');
}

} // namespace
} // namespace engine
