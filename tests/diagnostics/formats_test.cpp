/*
 * Checks the short texts for sizes, rates and counts against a table, with values on both sides of
 * each change of unit.
 */
#include "diagnostics/formats.h"
#include <gtest/gtest.h>

namespace diagnostics {

TEST(Formats, AreThoseOfTheTable) {
    // Bytes change unit at half of the next one: 524287 is still 512.0KB, and one more is 0.5MB.
    // Plain numbers go by thousands and have nothing above M.
    const struct {
        std::int64_t value;
        const char *bytes, *rate, *number;
    } table[] = {
        {-1, "Unknown", "Unknown", "-1"},
        {0, "0B", "0B/s", "0"},
        {511, "511B", "511B/s", "511"},
        {512, "0.5KB", "0.5KB/s", "512"},
        {1500, "1.5KB", "1.5KB/s", "1.5k"},
        {51200, "50.0KB", "50.0KB/s", "51.2k"},
        {524287, "512.0KB", "512.0KB/s", "524.3k"},
        {524288, "0.5MB", "0.5MB/s", "524.3k"},
        {2500000, "2.4MB", "2.4MB/s", "2.5M"},
        {536870911, "512.0MB", "512.0MB/s", "536.9M"},
        {536870912, "0.50GB", "0.50GB/s", "536.9M"},
        {5'368'709'120, "5.00GB", "5.00GB/s", "5368.7M"},
    };
    for (const auto& [value, bytes, rate, number] : table) {
        EXPECT_EQ(formatBytes(value), bytes);
        EXPECT_EQ(formatRate(value), rate);
        EXPECT_EQ(formatNumber(value), number);
    }
    // A value equal to the limit stays plain; only one above it turns red.
    EXPECT_EQ(formatChecked(3.0f, 3.0f, "N2"), "3.00");
    EXPECT_EQ(formatChecked(3.01f, 3.0f, "N2"), "<color=red>3.01</color>");
    EXPECT_EQ(formatChecked(201, 200, ""), "<color=red>201</color>");
}

} // namespace diagnostics
