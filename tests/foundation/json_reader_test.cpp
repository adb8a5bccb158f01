/*
 * Writes items to a folder and reads them back, with quotes and text outside ASCII that must
 * survive the way through JSON.
 */
#include "foundation/json_reader.h"
#include "support/temporary_folder.h"
#include <gtest/gtest.h>

namespace {

using foundation::JsonReader;

TEST(JsonReader, ReadsWhatItWrote) {
    const TemporaryFolder folder;
    JsonReader::sysPath = folder.path();
    JsonReader::loadedData.items = {{"name", "\"价值\""}, {"empty", ""}};
    JsonReader::WriteJsonDateText();
    JsonReader::loadedData = {};
    JsonReader::LoadJsonDateText();
    ASSERT_EQ(JsonReader::loadedData.items.size(), 2);
    EXPECT_EQ(JsonReader::loadedData.items[0].value, "\"价值\"");

    JsonReader::sysPath += "/elsewhere";
    // Without a file to read, loading empties the data and keeps no old items.
    JsonReader::LoadJsonDateText();
    EXPECT_TRUE(JsonReader::loadedData.items.empty());
}

} // namespace
