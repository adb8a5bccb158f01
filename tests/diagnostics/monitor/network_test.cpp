/*
 * Checks how network traffic is put into words and laid out. The first test calls the formatting
 * functions directly and needs no window. The second feeds the engine's counters to an open
 * monitor and reads the texts and positions of the resulting rows, whose places depend on how many
 * rows the sections above them have.
 */
#include "diagnostics/monitor/network_view.h"
#include "monitor_test.h"

using namespace diagnostics;

namespace {

TEST(Network, NamesMessagesAndSizes) {
    // Sizes are split by 1024 and parts that are zero are left out: 1029 is 1K and 5. Zero and
    // negative sizes give an empty text. The single byte beyond 10M is not shown, while 1M440K864
    // keeps its bytes.
    for (const auto& [size, expected] : {std::pair(0, ""),
                                         {-5, ""},
                                         {864, "864"},
                                         {2048, "2K"},
                                         {1029, "1K5"},
                                         {1 << 20, "1M"},
                                         {(1 << 20) + 440 * 1024 + 864, "1M440K864"},
                                         {(10 << 20) + 1, "10M"}})
        EXPECT_EQ(NetworkDetailView::formatNetworkSize(size), expected) << size;
    // The first pair fixes the element type, which lets the others be written as plain braces.
    for (const auto& [type, expected] :
         {std::pair(1000, "HEADER"), {-1, "ALL"}, {0, "Total"}, {4, "World"}, {19, "MessageNotify"}, {25, "Unknown"}})
        EXPECT_EQ(NetworkDetailView::getMessageName(type), expected);
}

TEST_F(MonitorTest, TrafficIsListedInSections) {
    // 3000 bytes show as 2K952, since 2 * 1024 + 952 = 3000. In the rpc rows an id of 0 reads ALL
    // and an id of 12 is printed as it is.
    engine->set(nullptr, "getNetwrokDetailStat.send",
                records<NetworkStatCounter>(
                    {{-1, 0, 30, 3000, 200, 100}, {9, 0, 20, 2000, 150.5, 100}, {9, 12, 10, 1000, 90, 100.04}}));
    engine->set(nullptr, "getNetwrokDetailStat.receive", records<NetworkStatCounter>({}));
    engine->set(nullptr, "getNetwrokDetailStat.tenSecSend", records<NetworkStatCounter>({{-1, 0, 3, 300, 200, 100}}));
    monitor->ShowPerformanceInfo(true);
    find<stage::Toggle>("HUDPanel/RealTimeInfoPanel/Network/Details")->setOn(true);
    pass(1.1);
    const auto list = window->find("HUDPanel/NetworkDetailPanel/List/Viewport/Content");
    const auto row = [&](const char* path) { return texts(list->find(path)); };
    EXPECT_EQ(row("totalSend/Summary"), "ALL  30 2K952 200 100.0 ");
    EXPECT_EQ(texts(list->find("totalSend/detail")->child(0)), "rpc ALL 20 1K976 150.5 100.0 ");
    EXPECT_EQ(texts(list->find("totalSend/detail")->child(1)), "rpc 12 10 1000 90 100.0 ");
    // A row is 65 high. Heading, summary and the first detail come before this one, which puts it
    // at three rows down.
    EXPECT_EQ(list->find("totalSend/detail")->child(1)->localPosition(), stage::Vector3(15, -3 * 65, 0));
    EXPECT_FALSE(list->find("totalRev/Summary")->active());
    // The ten-second section has one more figure, the bytes per second: 300 / 10 = 30.0.
    EXPECT_EQ(row("tenSecSend/Summary"), "ALL  3 300 200 100.0 30.0");
    const auto down = [&](const char* from, const char* to) {
        // Positions fall towards the bottom, so the result is positive when the second object lies
        // lower.
        return list->find(from)->localPosition().y - list->find(to)->localPosition().y;
    };
    // Heading, summary and two details make four rows. A section without counters keeps its
    // heading alone.
    EXPECT_EQ(down("totalSend", "totalRev"), 4 * 65);
    EXPECT_EQ(down("totalRev", "tenSecSend"), 65);

    list->find("totalSend/ShowDetailToggle")->component<stage::Toggle>()->setOn(false);
    pass(1.1);
    EXPECT_EQ(down("totalSend", "totalRev"), 2 * 65);
    // Folding a section removes its detail rows instead of hiding them.
    EXPECT_EQ(list->find("totalSend/detail")->childCount(), 0);
}

} // namespace
