// What the engine measures of itself.
#include "bridge/sandbox_dll.h"
#include "support/test_engine.h"
#include <cstddef>
#include <gtest/gtest.h>

namespace engine {
namespace {

static_assert(offsetof(ProfilerDataAll, softbodyNum) == 68 && offsetof(ProfilerDataAll, httpDownloadSpeed) == 100);
static_assert(offsetof(ProfilerDataAll, FlowStatsVal) == 104 && offsetof(ProfilerDataAll, textureCount) == 116);
static_assert(offsetof(ProfilerDataAll, luaTickTime) == 164 && offsetof(ProfilerDataAll, customEvents) == 192);
static_assert(offsetof(AllocatedDataInternal, m_mallocSize) == 24 &&
              offsetof(AllocatedDataInternal, m_freeCount) == 40);
static_assert(offsetof(NetworkStatCounter, max) == 16);

TEST(Figures, MoveWithTheGameUntilATestSetsThem) {
    const TestEngine engine;
    ProfilerDataAll before, now;
    SandboxDLL::getProfilerDataAll(&before);
    for (int step = 0; step < 20; ++step) SandboxDLL::updateSandboxes();
    SandboxDLL::getProfilerDataAll(&now);
    EXPECT_NE(now.frameTime, before.frameTime);
    EXPECT_GT(now.FlowStatsVal, before.FlowStatsVal);

    ProfilerDataAll set{};
    set.textureCount = 1;
    set.totalParticalEmitCount = 12;
    engine->set(nullptr, "getProfilerDataAll", set);
    FrameStatsMemoryData memory;
    SandboxDLL::getFrameMemoryStat(&memory);
    EXPECT_EQ(memory.textureCount, 1);
    EXPECT_EQ(memory.totalParticalEmitCount, 12);
}

TEST(Figures, ComeAsListsOfRecords) {
    const TestEngine engine;
    AllocatedDataInternal* labels;
    int count;
    SandboxDLL::getAllMemoryAllocateData(&labels, &count);
    ASSERT_GT(count, 1);
    EXPECT_EQ(SandboxDLL::getMemoryLabelStringWithId(labels[1].m_labelId), "Mesh");

    const NetworkStatCounter sent{9, 3, 2, 100, 60, 50};
    engine->set(nullptr, "getNetwrokDetailStat.send", sent);
    engine->set(nullptr, "getNetwrokDetailStat.receive", standin::Bytes());
    int counts[4];
    NetworkStatCounter* lists[4];
    SandboxDLL::getNetwrokDetailStat(&counts[0], &lists[0], &counts[1], &lists[1], &counts[2], &lists[2], &counts[3],
                                     &lists[3]);
    ASSERT_EQ(counts[0], 1);
    EXPECT_EQ(lists[0]->rpcId, 3);
    EXPECT_EQ(counts[1], 0);
    EXPECT_GT(counts[2], 1);
}

} // namespace
} // namespace engine
