/*
 * Fills 64 MiB with ones, so that its pages are really touched, and expects the process's figures
 * to rise: reserved memory by all of it, used memory by at least half.
 */
#include "stage/device/process_memory.h"
#include <gtest/gtest.h>
#include <vector>

TEST(ProcessMemory, GrowsWithWhatIsUsed) {
    const auto before = stage::processMemory();
    const std::vector<char> more(64 << 20, 1);
    const auto after = stage::processMemory();
    EXPECT_GE(after.used, before.used + more.size() / 2);
    EXPECT_GE(after.reserved, before.reserved + more.size());
}
