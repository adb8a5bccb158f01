/*
 * Sets the quality through the callbacks that the engine calls and checks that the getters, the
 * listeners and the stage agree. The constructor calls startQuality before a test uses any of
 * them.
 */
#include "quality/device_quality_mgr.h"
#include "quality/start.h"
#include "render_host/render_host_test.h"
#include "stage/core/files.h"
#include "stage/graphics/pipeline_settings.h"
#include "support/temporary_folder.h"

namespace {

using namespace quality;

struct EnginesQuality : RenderHostTest {
    EnginesQuality() { startQuality(app); }
};

TEST_F(EnginesQuality, IsSetAndHeardOf) {
    const TemporaryFolder folder;
    platform.facts.persistentFolder = folder.path();
    // The lines are model, level, time score and hardware level. They return below as 2 for
    // Medium, 2.5 and 3.
    stage::writeText(folder / "BenchmarkConfigCache", platform.facts.model + "\nMedium\n2.5\n3");
    auto& quality = DeviceQualityMgr::Instance();
    std::vector<QualityLevel> heard;
    quality.qualityChangeEvent.add([&](QualityLevel level) { heard.push_back(level); });
    EXPECT_EQ(call.getBenchmarkQualityLevel(api), -1);

    call.setQualityLevel(api, 4, true);
    EXPECT_EQ(call.getBenchmarkQualityLevel(api), 4);
    EXPECT_EQ(call.getBenchmarkSuggestQualityLevel(api), 2);
    EXPECT_EQ(call.getUserConfigQualityLevel(api), 4);
    EXPECT_EQ(call.getBenchmarkHardwareLevel(api), 3);
    EXPECT_EQ(call.getBenchmarkTimeScore(api), 2.5f);
    // -1 stands for Unknow, which falls back to the level found for the device, Medium. Listeners
    // hear the level asked for, not the one it led to.
    call.setQualityLevel(api, -1, false);
    EXPECT_EQ(call.getBenchmarkQualityLevel(api), 2);
    EXPECT_THAT(heard, testing::ElementsAre(QualityLevel::Ultra, QualityLevel::Unknow));
    call.setQualityLevel(api, 77, false); // there is none
    EXPECT_EQ(stage::qualityLevel(), 2);
}

} // namespace
