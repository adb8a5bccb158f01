/*
 * Checks the tables read from CSV text, from loading and saving to lookups by key, and the list of
 * controller names. CsvHelper reads a row of column kinds, a row of names and then the data, while
 * BGMCSVHelper reads plain columns and keeps a file's table for later lookups. Files are written
 * to a temporary folder that goes away with the test.
 */
#include "audio/controller/bgm_controller_datas.h"
#include "audio/tables/bgm_csv_helper.h"
#include "audio/tables/csv_helper.h"
#include "stage/core/files.h"
#include "support/app.h"
#include "support/temporary_folder.h"
#include <gmock/gmock.h>

using namespace audio;
using Tables = AppTest;
using testing::ElementsAre;

TEST_F(Tables, WithKeysComeBackAsTheyWereSaved) {
    const TemporaryFolder folder;
    CsvHelper table;
    // KS marks the key columns, here two. The O column is not saved, so three of the four headers
    // come back. Mixed line ends, an empty line, a quoted comma and a missing last line end must
    // all be accepted.
    table.Load("KS,KS,O,S\r\nplace,time,note,path\nwood,night,mine,\"event:/Owl, far\"\n\nwood,day,,event:/Bird");
    EXPECT_EQ(table.find({"wood", "night"}).at("path"), "event:/Owl, far");
    table.SetValue("event:/Lark, near", "path", {"wood", "day"});
    table.Save(folder / "sounds/table.csv");

    const CsvHelper saved(folder / "sounds/table.csv");
    EXPECT_EQ(saved.headers().size(), 3);
    EXPECT_EQ(saved.rows(), 2);
    EXPECT_EQ(saved.find({"wood", "night"}).at("path"), "event:/Owl, far");
    EXPECT_EQ(saved.find({"wood", "day"}).at("path"), "event:/Lark, near");
    EXPECT_THROW(saved.find({"wood", "dawn"}), stage::KeyMissing);
    // A dictionary with one key cannot hold rows that need two, hence the error here and
    // ToDictionary2Key() below.
    EXPECT_THROW(saved.ToDictionary(), stage::CastError);
    EXPECT_THAT(saved.Keys(), ElementsAre("wood"));
    EXPECT_EQ(BGMDataTable(saved.ToDictionary2Key()).LookUpDataTable({"wood", "day", "path"}), "event:/Lark, near");
    EXPECT_TRUE(CsvHelper::GetTable(folder / "nothing.csv").empty());
}

TEST_F(Tables, ThatAreWrongSayWhy) {
    // Each text breaks one rule: a key column after a value column, a row that is too short, the
    // key 1 twice, and no key column at all.
    constexpr const char* texts[] = {"S,KS\na,b\n", "KS,S\na\n", "KS,S\na,b\n1,2\n1,3", "S\na\n1"};
    for (const char* const text : texts) EXPECT_THROW(CsvHelper().Load(text), stage::Error) << text;
    CsvHelper table;
    table.AddHeader("KS", "a");
    EXPECT_FALSE(table.AddHeader("S", "a"));
    EXPECT_THROW(table.Add({}, {"x", "y"}), stage::ArgumentError);
}

TEST_F(Tables, OfColumnsAreReadOnceInAnyEncoding) {
    const TemporaryFolder folder;
    const std::string file = folder / "plain.csv";
    stage::writeText(file, "key,sound\nowl,hoo\nlark,tirili\n");
    EXPECT_EQ(BGMCSVHelper::getRowByKey(file, "sound", "lark"), "tirili");
    // With the file gone, the next answers can come only from the table that was kept.
    stage::removeFile(file);
    EXPECT_EQ(BGMCSVHelper::getRowByKey(file, "sound", "owl"), "hoo");
    EXPECT_EQ(BGMCSVHelper::getRowByKey(file, "colour", "owl"), stage::OptText());

    const auto bytes = [](std::initializer_list<std::uint8_t> content) { return stage::Bytes(content); };
    // 0xf8 opens a sequence of five bytes, longer than today's UTF-8 allows, yet it counts as
    // utf8. A sequence cut off at the end, as after 0xc3 below, is an error.
    EXPECT_EQ(Common::GetType(bytes({0xf8, 0x80, 0x80, 0x80, 0x80})), TextEncoding::utf8);
    EXPECT_EQ(Common::GetType(bytes({0xfe, 0xff, 0, 'a'})), TextEncoding::utf16BigEndian);
    EXPECT_EQ(Common::GetType(bytes({0xff, 0xfe, 'A', 0})), TextEncoding::utf16LittleEndian);
    EXPECT_THROW(Common::GetType(bytes({'a', 0xc3})), stage::FormatError);
    stage::writeFile(file, bytes({0xff, 0xfe, 'A', 0, '\n', 0, 'b', 0}));
    // LoadCSV() reads the file anew, although getRowByKey() has kept an older table for the same
    // path.
    EXPECT_THAT(BGMCSVHelper::LoadCSV(file).columns, ElementsAre("A"));
}

TEST_F(Tables, NameTheControllers) {
    auto& names = BGMControllerDatas::Instance();
    EXPECT_THAT(names.BGMControllerNamesList(), ElementsAre("alpha", "beta", "2333"));
    EXPECT_TRUE(names.AddName("x"));
    EXPECT_FALSE(names.AddName("x"));
    // The first added name replaces the three starting names instead of joining them.
    EXPECT_THAT(names.BGMControllerNamesList(), ElementsAre("x"));
}
