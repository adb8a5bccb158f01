/*
 * Checks the CSV code in both directions: texts into records, whole or line by line, and values,
 * records or described objects back into text. Quoted cells may hold separators, quotes and line
 * breaks, and breaks are read back as a single line feed.
 */
#include "foundation/tables/csv.h"
#include <gmock/gmock.h>
#include <sstream>

namespace {

using CSVFile::Record;
using testing::ElementsAre;
using Records = std::vector<Record>;
namespace CSV = CSVFile::CSV;

TEST(Csv, ReadsWholeTexts) {
    // A quote opens a quoted run only at the start of a cell, blanks aside, and a doubled one
    // inside stands for itself. Tabs separate cells only where the text has no comma to do so. A
    // final line break adds no record, but an empty line does.
    const struct {
        const char* text;
        Records records;
    } cases[] = {
        {"", {}},
        {"a,,b,", {{"a", "", "b", ""}}},
        {R"("a,b","say ""hi""",c)", {{"a,b", "say \"hi\"", "c"}}},
        {R"("""")", {{"\""}}},
        {R"(a, "b,c", d)", {{"a", "b,c", " d"}}},
        {R"("a"b,c"d"e)", {{"ab", "c\"d\"e"}}},
        {"a\tb c\t\"d\te\"", {{"a", "b c", "d\te"}}},
        {"a\tb,c", {{"a\tb", "c"}}},
        {"a\nb\r\nc\rd\n", {{"a"}, {"b"}, {"c"}, {"d"}}},
        {"a\n\n", {{"a"}, {""}}},
        {"\"one\r\ntwo\r\n\r\n,\",x\r\ny", {{"one\ntwo\n\n,", "x"}, {"y"}}},
        {"a,\"open\nb,c\n", {{"a", "open\nb,c"}}},
        {"\xEF\xBB\xBF"
         "a,b",
         {{"a", "b"}}},
        {"，,b", {{"，", "b"}}}, // begins with the first byte of a byte-order mark
    };
    for (const auto& [text, records] : cases) {
        SCOPED_TRACE(text);
        EXPECT_EQ(CSVDataUtility::CSVReader(text).Read(), records);
    }
    // No text at all is an error, whereas an empty text has no records.
    EXPECT_THROW(CSVDataUtility::CSVReader(std::nullopt).Read(), CSVDataUtility::CSVParseException);
}

TEST(Csv, TellsAnOpenQuotedRun) {
    Record cells;
    // False says that the quote is still open; the cells are filled nevertheless.
    EXPECT_FALSE(CSV::TryParseLine("a;'b;c", cells, ';', '\''));
    EXPECT_THAT(cells, ElementsAre("a", "b;c"));
    EXPECT_TRUE(CSV::TryParseLine("a;'b;c'", cells, ';', '\''));
    EXPECT_THAT(cells, ElementsAre("a", "b;c"));
}

TEST(Csv, ReaderGoesOnFromWhereItStands) {
    std::istringstream input("name,count\na,1\nb,2\nc,3");
    // The last argument takes the first line off as headers. The loop below then starts at b,
    // because NextLine has used up a.
    CSVFile::CSVReader reader(input, ',', '"', true);
    EXPECT_THAT(reader.Headers, ElementsAre("name", "count"));
    EXPECT_EQ(reader.NextLine(), (Record{"a", "1"}));
    Records rest;
    for (const Record& record : reader) rest.push_back(record);
    EXPECT_EQ(rest, (Records{{"b", "2"}, {"c", "3"}}));
}

TEST(Csv, WritesWhatItReads) {
    const std::vector<stage::TextArgument> values{stage::OptText(), "", "a,b", "say \"hi\"", "plain", 1.5, true};
    EXPECT_EQ(CSV::Output(values), R"(,,"a,b","say ""hi""",plain,1.5,True)");
    // Quoting everything still leaves the empty cell bare.
    EXPECT_EQ(CSV::Output({"", "plain"}, ';', '\'', true), ";'plain'");
    EXPECT_THROW(CSV::Output({}), stage::ArgumentError);

    std::ostringstream output;
    CSVFile::CSVWriter writer(output);
    writer.WriteLine({"two\nlines", "x"});
    writer.WriteLine({"y\rY", " z"});
    EXPECT_EQ(CSV::LoadString(output.str()), (Records{{"two\nlines", "x"}, {"y\nY", " z"}}));
}

ENUMERATION(Culture, en, zh)
struct Entry {
    std::string key;
    stage::OptText text;
    float weight = 0.5f;
    bool checked = false;
    Culture culture = Culture::zh;
    DESCRIBE(Entry, key, text, weight, checked, culture)
};

struct Longer : Entry {
    std::int32_t more = 0;
    DESCRIBE(Longer, base(Entry), more)
};

TEST(Csv, WritesObjects) {
    // The second entry sets only key and text, so the other columns show the defaults of the
    // fields.
    const std::vector<Entry> entries{{"a,b", "text", 1, true, Culture::en}, {"c", {}}};
    EXPECT_EQ(CSV::SaveArray(entries, true), "key,text,weight,checked,culture\n"
                                             "\"a,b\",text,1,True,en\n"
                                             "c,,0.5,False,zh\n");
    EXPECT_EQ(CSV::SaveArray(std::vector<Entry>(), false), "");
    // Columns of the base come first.
    EXPECT_EQ(CSV::SaveArray(std::vector<Longer>{{{"a", {}}, 2}}, true), "key,text,weight,checked,culture,more\n"
                                                                         "a,,0.5,False,zh,2\n");
}

} // namespace
