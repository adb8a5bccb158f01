/*
 * Follows memory figures from the engine's label records through MemoryModel to the rows of the
 * detail panel. tell() sets what the engine will answer; an update of the model or a frame of the
 * window then fetches it, and the expectations read the model's entries or the texts on screen.
 * The last test goes the other way and calls the static functions that hand out the model's own
 * figures.
 */
#include "diagnostics/monitor/memory_view.h"
#include "monitor_test.h"

using namespace diagnostics;
using testing::ElementsAre;

namespace {

constexpr std::uint64_t mega = 1 << 20;

class Memory : public MonitorTest {
protected:
    void tell(const std::vector<AllocatedDataInternal>& labels) {
        engine->set(nullptr, "getAllMemoryAllocateData", records(labels));
    }
    // The rows that show, as far as they are the engine's.
    std::vector<std::string> rows() const {
        std::vector<std::string> all;
        // The model's own labels start with u, like uTexture2D below, and the sum starts with Tot.
        // A test label that began the same way would be dropped here as well.
        for (const auto& row : window->find("HUDPanel/MemoryDetailPanel/List/Viewport/Content")->children())
            if (const std::string text = texts(row);
                row->active() && !text.starts_with('u') && !text.starts_with("Tot"))
                all.push_back(text);
        return all;
    }

    MemoryModel& model = *monitor->GetModel<MemoryModel>();
};

TEST_F(Memory, GrowsFromUpdateToUpdate) {
    engine->set(nullptr, "getMemoryLabelStringWithId", "label");
    const auto grown = [&](int updates) { return model.GetHisoryDataEntry(updates)[1]; };
    // Updates 6 to 25 are the 20 that stay. Ten back from 25 is 15, so usage grows by 2500 - 1500
    // = 1000 mega, while 99 is cut to update 6 and gives 1900. The free count falls from 15 to 5
    // and wraps to 2^32 - 10.
    for (std::uint32_t i = 1; i <= 25; ++i) {
        tell({{7, i * 100 * mega, 0, 0, i * 10, 0, 30 - i}});
        model.UpdateData();
    }
    EXPECT_EQ(model.HistoryDataEntries.size(), 20u);
    EXPECT_EQ(grown(0).Usage, 0u);
    EXPECT_EQ(grown(-3).Usage, 0u);
    EXPECT_EQ(grown(10).Usage, 1000 * mega);
    EXPECT_EQ(grown(10).AllocCount, 100u);
    EXPECT_EQ(grown(10).FreeCount, ~0u - 9) << "fewer than before";
    EXPECT_EQ(grown(99).Usage, 1900 * mega) << "since the oldest that is kept";
    // Label 8 comes at index 1 because the larger usage goes first, after the total at index 0.
    // The expected total leaves out the 1 mega of label 7.
    tell({{7, mega, 0, 0, 0, 0, 0}, {8, 900 * mega, 0, 0, 0, 0, 0}});
    model.UpdateData();
    EXPECT_EQ(grown(1).LabelId, 8);
    EXPECT_EQ(grown(1).Usage, 0u) << "a new label";
    EXPECT_EQ(model.GetHisoryDataEntry(1)[2].Usage, 0u) << "one that shrank";
    const auto total = model.CurrentDataEntry[0];
    EXPECT_EQ(total.LabelId, MemoryModel::TotalLabel);
    EXPECT_EQ(total.Usage, 900 * mega + model.MirelAllocatedInternalData[0].m_usage);
}

TEST_F(Memory, IsListedFromTheLargestLabelOn) {
    engine->set(nullptr, "getMemoryLabelStringWithId", [](const standin::Arguments& arguments) -> standin::Value {
        return arguments[0].as<int>() == 1 ? "Mesh" : arguments[0].as<int>() == 2 ? "Map" : "Small";
    });
    // 1,300,000 / 2^20 shows as 1.24, and the 7 is 5 + 2. 102400 bytes round to 0.1 and are
    // listed; with one byte less, label 3 gets no row.
    tell({{1, 3 * mega / 2, 2 * mega, 1'300'000, 5, 2, 3}, {2, 102400, 0, 0, 0, 0, 0}, {3, 102399, 0, 0, 0, 0, 0}});
    monitor->ShowPerformanceInfo(true);
    find<stage::Toggle>("HUDPanel/RealTimeInfoPanel/Memory/Details")->setOn(true);
    step();
    EXPECT_THAT(rows(), ElementsAre("Mesh 1.5 2 1.24 7 3", "Map 0.1 0 0 0 0"));

    find<stage::Toggle>("HUDPanel/MemoryDetailPanel/Bar/Growth")->setOn(true);
    const auto interval = find<stage::InputField>("HUDPanel/MemoryDetailPanel/Bar/Interval");
    // Text that is no number must not keep the following 1 from taking effect. The growth row is
    // then named Mesh:1s and shows 2 - 1.5 = 0.5 and 8 - 7 = 1.
    interval->endEdit("none");
    interval->endEdit("1");
    tell({{1, 2 * mega, 2 * mega, 1'300'000, 6, 2, 3}});
    pass(1.1);
    EXPECT_THAT(rows(), ElementsAre("Mesh 2 2 1.24 8 3", "Mesh:1s 0.5 0 0 1 0"));
}

TEST_F(Memory, OfOursIsForTheEngineToAskFor) {
    AllocatedDataInternal* data = nullptr;
    int count = 0;
    MemoryModel::getMirelAllocateData(&data, &count);
    ASSERT_EQ(count, 8);
    EXPECT_EQ(data[7].m_labelId, 1007);
    EXPECT_GT(data[0].m_usage, data[1].m_usage);
    // The array belongs to the caller and is released with std::free, as are the names below.
    std::free(data);
    for (const auto& [id, expected] : {std::pair(1004, "uTexture2D"), {5, "5"}}) {
        const char* const name = MemoryModel::getMirelAllocateLabelName(id);
        EXPECT_STREQ(name, expected);
        std::free(const_cast<char*>(name));
    }
    stage::destroy(window);
    MemoryModel::getMirelAllocateData(&data, &count);
    EXPECT_EQ(count, 0);
}

} // namespace
