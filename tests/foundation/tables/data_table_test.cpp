/*
 * Checks the way from CSV text to typed entries. The first line names the fields, the second gives
 * their types, and the lines after it are rows keyed by the first column; a table matches columns
 * to described fields and reports mismatches as errors. Entries come from text given directly or,
 * through a settings file, from a CSV file or a stored asset. At the end the output of the class
 * generator is compared with the generated header that the first tests use.
 */
#include "foundation/tables/class_generator.h"
#include "foundation/tables/weapon/WeaponDataEntry.h"
#include "stage/core/files.h"
#include "support/app.h"
#include "support/print_maths.h"
#include "support/temporary_folder.h"
#include <gmock/gmock.h>

namespace {

using namespace CSVDataUtility;
using testing::ElementsAre;
using testing::HasSubstr;

using Weapon = WeaponDataEntry; // generated

TEST(DataTable, FillsEntriesFromTheirColumns) {
    WeaponDataTable table;
    table.ReadFromTextAsset(stage::readText("tests/foundation/tables/weapon/Weapon.csv"));
    ASSERT_EQ(table.dataCount(), 2);
    const Weapon& first = *table.GetEntry("a1");
    EXPECT_EQ(first.damage, 12);
    EXPECT_EQ(first.fire_rate, 0.5f);
    EXPECT_TRUE(first.scope);
    EXPECT_EQ(first.muzzle, (stage::Vector3{1, -2.5f, 0}));
    EXPECT_THAT(first.magazines, ElementsAre(1, 0, 3));
    EXPECT_EQ(first.kind, Weapon::ekind::bow);
    EXPECT_EQ(int(first.marks), 5);
    EXPECT_EQ(first.price.coins, 3);
    EXPECT_EQ(first.price.weight, 1.5f);
    ASSERT_EQ(first._2nd_parts.size(), 2);
    EXPECT_EQ(first._2nd_parts[1].coins, 3);
    EXPECT_EQ(first.other, Weapon::ekind::sword);

    const Weapon& second = *table.GetEntry("b\n2");
    EXPECT_EQ(second.internal_dataEntryIndex(), 1);
    EXPECT_TRUE(second.magazines.empty());
    EXPECT_EQ(second.other, Weapon::ekind::bow);

    using CSVDataUtility::Extension::WeaponDataTable_Extension::ContainsFlag;
    EXPECT_TRUE(ContainsFlag(first.marks, Weapon::emarks::cursed));
    EXPECT_FALSE(ContainsFlag(first.marks, Weapon::emarks::old));
}

TEST(DataTable, RunsTheCallsOfARow) {
    WeaponDataTable table;
    table.ReadFromTextAsset(stage::readText("tests/foundation/tables/weapon/Weapon.csv"));
    std::string calls;
    // The handlers are static members, shared by the entries of this class and by both call
    // columns.
    Weapon::calls_action_hit = [&](int a, float b) { calls += stage::format("hit {0} {1} ", a, b); };
    Weapon::calls_action_say = [&](const std::string& text) { calls += "say " + text + " "; };
    table.GetEntry("a1")->Invoke_calls();
    table.GetEntry("a1")->Invoke_more__calls_(); // the calls of its own column, through the same handlers
    EXPECT_EQ(calls, "hit -1 0.25 say a b say c ");
    EXPECT_THROW(table.GetEntry("b\n2")->Invoke_calls(), stage::IndexError); // its cell has no parameters
    // The handlers hold references to the local calls and outlive the test, so they are cleared
    // before it ends.
    Weapon::calls_action_hit = nullptr;
    Weapon::calls_action_say = nullptr;
}

// Describes no key field; the table takes the key from the first column.
struct Row : IDataEntry {
    int value{};
    string internal_dataEntryID() const override { return {}; }
    DESCRIBE(Row, base(IDataEntry), value)
};

TEST(DataTable, KeepsTheLaterOfTwoKeysThatDifferInBlanks) {
    DataTable<Row> table;
    table.ReadFromTextAsset("key,value\nstring key,int\na,1\nb,2\na ,3\n__Expired,4\n,5");
    // Five rows give four keys: "a " is trimmed to "a" and replaces the first row, while b,
    // "__Expired" and the empty key count too.
    EXPECT_EQ(table.dataCount(), 4);
    EXPECT_EQ(table.GetEntry("a")->value, 3);
    EXPECT_EQ(table.GetEntry("c"), nullptr);
    for (const char* never : {"__Expired", ""}) {
        EXPECT_EQ(table.GetEntry(never), nullptr);
        EXPECT_TRUE(table.ExistKey(never));
    }
    ASSERT_EQ(table.ValueArray().size(), 5);
    // The array keeps a place per row; that of the replaced row is null.
    EXPECT_EQ(table.ValueArray()[0], nullptr);
    EXPECT_EQ(table.ValueArray()[2]->value, 3);

    // Keys that are equal to the letter are an error, unlike those that differ in blanks, and a
    // failed read leaves the old content in place.
    EXPECT_THROW(table.ReadFromTextAsset("key,value\nstring key,int\na,1\na,2"), CSVParseException);
    EXPECT_EQ(table.dataCount(), 4);
    // A successful read replaces the content instead of adding to it.
    table.ReadFromTextAsset("key,value\nstring key,int\nc,5");
    EXPECT_EQ(table.GetEntry("a"), nullptr);
    ASSERT_EQ(table.ValueArray().size(), 1);
    EXPECT_EQ(table.ValueArray()[0]->value, 5);
}

struct LongerRow : Row {
    string note;
    DESCRIBE(LongerRow, base(Row), note)
};

TEST(DataTable, FillsInheritedColumnsToo) {
    DataTable<LongerRow> table;
    table.ReadFromTextAsset("key,　value　,note\nstring key,int,string\na,3,b"); // full-width blanks
    EXPECT_EQ(table.GetEntry("a")->value, 3);
    EXPECT_EQ(table.GetEntry("a")->note, "b");
}

struct Pair {
    int a{}, member_1{};
    DESCRIBE(Pair, a, member_1)
};
ENUMERATION(Side, left, right)

template <class T> struct Cell : IDataEntry {
    T value{};
    string internal_dataEntryID() const override { return {}; }
    DESCRIBE(Cell, base(IDataEntry), value)
};
// The error of reading a cell of that column type into a field of type T; "" when there is none.
template <class T> std::string errorOf(const std::string& type, const std::string& cell) {
    try {
        // Type and cell are wrapped in quotes, because the commas in "struct<int A, int>" or "1,5"
        // would otherwise split them into further columns.
        DataTable<Cell<T>>().ReadFromTextAsset("key,value\nstring key,\"" + type + "\"\nid,\"" + cell + "\"");
        return {};
    } catch (const CSVParseException& error) { return error.what(); }
}

TEST(DataTable, TellsWhatIsWrongWithACell) {
    using Pairs = std::vector<Pair>;
    using Info = Action::ActionInfo;
    // 2147483648 is one above the largest int; its OverflowError arrives wrapped in a
    // CSVParseException, like the CastError of a struct without a matching field.
    const struct {
        // Points to the errorOf of one field type, so cases for different types fit into one
        // array. The column type is independent of it, which allows the mismatches.
        std::string (*errorOf)(const std::string& type, const std::string& cell);
        const char *type, *cell, *message;
    } cases[] = {
        {errorOf<int>, "int", "1.5", "CSVDataUtility::CSVParseException: Item parse error for type: int"},
        {errorOf<int>, "int", "2147483648", ">>>csv error coord: (2,0), Unknown exception: stage::OverflowError: "},
        {errorOf<float>, "float", "1,5", "Item parse error for type: float"},
        {errorOf<bool>, "bool", "untrue", ""},
        {errorOf<bool>, "bool", "yes", "Unrecognized input for bool type: yes"},
        {errorOf<float>, "int", "1", "class: Cell, Class field type: float, Csv field type: int"},
        {errorOf<int>, "Int", "1", "Unknown data type in csv: Int"},
        {errorOf<int>, "list<int>", "1", "Unknown data type in csv: list+int"},
        {errorOf<int>, "array<int>", "1", "Cannot init reflection for array type: List+int, expected type: int"},
        {errorOf<std::vector<int>>, "array<float>", "1", "Failure when adding value to array"},
        {errorOf<Side>, "enum<left;right>", "right", ""},
        {errorOf<Side>, "enum<left;right>", "Right", "Unrecognized enum value: Right, expected: enum<left;right>"},
        {errorOf<int>, "enum<left;right>", "left", "Unrecognized enum value: left"},
        {errorOf<Pair>, "struct<int A, int>", "1", "type: struct<int A, int>, expected: 2, actual: 1"},
        {errorOf<Pair>, "struct<int A, >", "1", "Error type def when parsing struct: struct<int A, >, type:  "},
        {errorOf<Pair>, "struct<int b>", "1", "Unknown exception: stage::CastError: the record takes no int as b"},
        {errorOf<Pairs>, "array<struct<int A, int>>", "1,2,3", "expected: 2, actual: 1"},
        {errorOf<Side>, "ref< side >", "left", "Cannot find ref variable. raw:  side , simplified: side"},
        {errorOf<Info>, "action<hit<int>heal<int>>", "hit<1>，heal<1>", ""}, // a full-width comma between them
        {errorOf<Info>, "action<hit<int>>", "miss<1>", "Cannot find action: miss"},
        {errorOf<Info>, "action<hit<int; int>>", "hit<1>", "Cannot find action: hit"}, // no blanks in a declaration
        {errorOf<Info>, "action<hit<int;int>>", "hit<1>", "Wrong action param count, expected: 2, actual: 1"},
        {errorOf<Info>, "action<hit<int>>", "hit<one>", "Item parse error for type: int"},
    };
    for (const auto& [errorOf, type, cell, message] : cases) {
        SCOPED_TRACE(type + std::string(" ") + cell);
        const std::string error = errorOf(type, cell);
        // HasSubstr of an empty text matches anything, so cases without an error need a comparison
        // of their own.
        if (*message)
            EXPECT_THAT(error, HasSubstr(message));
        else
            EXPECT_EQ(error, "");
    }
}

TEST(DataTable, TellsWhatIsWrongWithATable) {
    const auto read = [](const char* text) { DataTable<Row>().ReadFromTextAsset(text); };
    EXPECT_THROW(read("key,value"), stage::IndexError);
    // The first column has to be declared "string key"; a plain "string" is not enough.
    EXPECT_THROW(read("key,value\nstring,int"), CSVParseException);
    EXPECT_THROW(read("key,value\nstring key"), CSVParseException);
    // A row without enough cells fails, while a table without rows is fine.
    EXPECT_THROW(read("key,value\nstring key,int\na"), stage::IndexError);
    EXPECT_NO_THROW(read("key,value\nstring key,int"));
}

TEST(DataTable, HasRoomForAsManyFlagsAsBits) {
    const auto declared = [](int count) {
        std::string names = "none";
        // declared(33) gives "none" and f1 to f32. f32 takes bit 31, which is -2147483648 in a
        // signed 32-bit int; a 34th name would need one bit more than there are.
        for (int i = 1; i < count; ++i) names += ";f" + std::to_string(i);
        return DataTypeFactory().GetDataType("flag<" + names + ">", "marks")->GetAdditionalInfoForWriter("marks");
    };
    EXPECT_THAT(declared(33), testing::HasSubstr("f32 = -2147483648"));
    EXPECT_THROW(declared(34), CSVParseException);
}

class PackagedTables : public AppTest {
protected:
    PackagedTables() {
        // The platform of AppTest now finds its assets in the temporary folder, whose member
        // exists before this body runs.
        platform.facts.assetFolder = assets.path();
        stage::writeText(assets / "Data/Rows.csv", "key,value,place,marks\n"
                                                   "string key,int,vector3,array<bool>\n"
                                                   "a,1,,\n"
                                                   "b,2,\"1,2,3\",\"true,false\"");
    }
    // Lets go of assets that a test loaded, so that the next one starts without these settings.
    ~PackagedTables() override { stage::dropUnused(); }
    void configure(const char* setting) {
        // Unused assets are dropped before the file changes, so that the next read takes the new
        // settings instead of loaded ones.
        stage::dropUnused();
        stage::writeText(assets / "CsvImportSetting.json", setting);
    }

    const TemporaryFolder assets;
};

struct PackagedRow : Row {
    static constexpr const char *csvFilename = "Rows", *dataTableName = "RowTable";
    string key;
    vector3 place{};
    List<bool> marks{};
    string internal_dataEntryID() const override { return key; }
    // Names IDataEntry as base and lists value itself, which puts key first; through Row the value
    // column would come first.
    DESCRIBE(PackagedRow, base(IDataEntry), key, value, place, marks)
};

TEST_F(PackagedTables, ComeFromTextOrAsset) {
    DataTable<PackagedRow> table;
    EXPECT_THROW(table.Read(), stage::NullReference); // no settings
    configure(R"({"useScriptableObject": true})");
    table.Read();
    EXPECT_EQ(table.GetEntry("b")->value, 2); // no asset yet

    DataAsset<PackagedRow> asset;
    asset.Read();
    // Changed so that the 3 below can come from nowhere but the asset.
    asset.data[1].value = 3;
    stage::writeText(assets / "DataAsset/RowTable.json", stage::toJson(asset).write());
    table.Read();
    EXPECT_EQ(table.GetEntry("b")->value, 3);
    EXPECT_EQ(table.ValueArray()[1]->key, "b");
    EXPECT_EQ(table.ValueArray()[1]->place, (stage::Vector3{1, 2, 3}));
    EXPECT_THAT(table.ValueArray()[1]->marks, ElementsAre(true, false));

    // This setting no longer asks for the asset and names a folder without the CSV file, so the
    // read fails and the table keeps its two rows.
    configure(R"({"csvFolderPath": "Assets/Resources/Elsewhere"})");
    table.Read(); // only logged
    EXPECT_EQ(table.dataCount(), 2);
}

TEST_F(PackagedTables, AreGivenTheirClasses) {
    const std::string folder = "tests/foundation/tables/weapon/", text = stage::readText(folder + "Weapon.csv");
    configure("{}");
    DataClassGenerator::Generate("Weapon", text, assets / "classes");
    EXPECT_THAT(stage::filesIn(assets / "classes", stage::Depth::tree), ElementsAre("WeaponDataEntry.h"));
    // Compares with the same header that the tests above include, so a change to the generator
    // needs that file generated anew.
    EXPECT_EQ(stage::readText(assets / "classes/WeaponDataEntry.h"), stage::readText(folder + "WeaponDataEntry.h"));

    // The rule finds "Weapon" regardless of case and renames table and entry; useScriptableObject
    // adds the asset class and its editor.
    configure(R"({"useScriptableObject": true, "additionalRules":
                  [{"csvName": "weapon", "tableName": "Arms", "entryName": "Arm"}]})");
    DataClassGenerator::Generate("Weapon", text, assets / "others");
    EXPECT_THAT(stage::filesIn(assets / "others", stage::Depth::tree),
                ElementsAre("Arm.h", "DataAsset/Arms_Asset.h", "Editor/Arms_AssetEditor.h"));
}

} // namespace
