#include "foundation/tables/data_table.h"
#include <gmock/gmock.h>

namespace {

using namespace CSVDataUtility;
using testing::ElementsAre;
using testing::HasSubstr;

struct Weapon : IDataEntry {
    string id;
    int damage{};
    float fire_rate{};
    bool scope{};
    vector3 muzzle;
    List<int> magazines;
    MEMBER_ENUMERATION(ekind, gun = 0, bow = 1, sword = 2)
    ekind kind{};
    MEMBER_ENUMERATION(emarks, none = 0, rare = 1, old = 2, cursed = 4)
    emarks marks{};
    struct price_struct {
        int coins{};
        float weight{};
        DESCRIBE(price_struct, coins, weight)
    };
    price_struct price;
    List<price_struct> parts;
    ekind other{};
    Action::ActionInfo calls;
    int missing = 7;

    string internal_dataEntryID() const override { return id; }
    DESCRIBE(Weapon, base(IDataEntry), id, damage, csvField(fire_rate, "fire rate"), scope, muzzle, magazines, kind,
             marks, price, parts, other, calls, missing)
};

constexpr const char* weapons =
    " id , damage,fire rate,scope,muzzle,magazines,kind,marks,price,parts,other,calls,unused\n"
    "string key,int,float,bool,vector3,array<int>,enum<gun;bow;sword;;axe>,flag<none;rare;old;cursed>,"
    "\"struct<int coins, float weight>\",\"array<struct<int coins, float weight>>\",ref<kind>,"
    "action<hit<int;float>say<string>>,int\n"
    "a1, 12 ,0.5,TRUE,\"1,-2.5\",\"1,,3\",bow,\"rare,cursed\",\"3,1.5\",\"1,2,3,4\",sword,"
    "\"hit<-1,0.25> then say<a b> hit<>\",x\n"
    "\"b\n2\",,,,,,,,\"0,0,9\",\"0,0\",1,,\n";

TEST(DataTable, FillsEntriesFromTheirColumns) {
    DataTable<Weapon> table;
    table.ReadFromTextAsset(weapons);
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
    ASSERT_EQ(first.parts.size(), 2);
    EXPECT_EQ(first.parts[1].coins, 3);
    EXPECT_EQ(first.other, Weapon::ekind::sword);
    EXPECT_THAT(first.calls.callList, ElementsAre(0, 1, 0));
    EXPECT_EQ(first.calls.Parameter<int>(0), -1);
    EXPECT_EQ(first.calls.Parameter<float>(1), 0.25f);
    EXPECT_EQ(first.calls.Parameter<std::string>(2), "a b");
    EXPECT_THROW(first.calls.Parameter<int>(3), stage::IndexError);
    EXPECT_EQ(first.missing, 7);

    const Weapon& second = *table.GetEntry("b\n2");
    EXPECT_EQ(second.internal_dataEntryIndex(), 1);
    EXPECT_TRUE(second.magazines.empty());
    EXPECT_EQ(second.other, Weapon::ekind::bow);
}

struct Row : IDataEntry {
    int value{};
    string internal_dataEntryID() const override { return {}; }
    DESCRIBE(Row, base(IDataEntry), value)
};

TEST(DataTable, KeepsTheLaterOfTwoKeysThatDifferInBlanks) {
    DataTable<Row> table;
    table.ReadFromTextAsset("key,value\nstring key,int\na,1\nb,2\na ,3\n__Expired,4");
    EXPECT_EQ(table.dataCount(), 3);
    EXPECT_EQ(table.GetEntry("a")->value, 3);
    EXPECT_EQ(table.GetEntry("c"), nullptr);
    EXPECT_EQ(table.GetEntry("__Expired"), nullptr);
    EXPECT_TRUE(table.ExistKey("__Expired"));
    ASSERT_EQ(table.ValueArray().size(), 4);
    EXPECT_EQ(table.ValueArray()[0], nullptr);
    EXPECT_EQ(table.ValueArray()[2]->value, 3);

    EXPECT_THROW(table.ReadFromTextAsset("key,value\nstring key,int\na,1\na,2"), CSVParseException);
    EXPECT_EQ(table.dataCount(), 3);
    table.ReadFromTextAsset("key,value\nstring key,int\nc,5");
    EXPECT_EQ(table.GetEntry("a"), nullptr);
    ASSERT_EQ(table.ValueArray().size(), 1);
    EXPECT_EQ(table.ValueArray()[0]->value, 5);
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
        DataTable<Cell<T>>().ReadFromTextAsset("key,value\nstring key,\"" + type + "\"\nid,\"" + cell + "\"");
        return {};
    } catch (const CSVParseException& error) { return error.what(); }
}

TEST(DataTable, TellsWhatIsWrongWithACell) {
    using Pairs = std::vector<Pair>;
    using Info = Action::ActionInfo;
    const struct {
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
        {errorOf<Info>, "action<hit<int>>", "miss<1>", "Cannot find action: miss"},
        {errorOf<Info>, "action<hit<int; int>>", "hit<1>", "Cannot find action: hit"}, // no blanks in a declaration
        {errorOf<Info>, "action<hit<int;int>>", "hit<1>", "Wrong action param count, expected: 2, actual: 1"},
        {errorOf<Info>, "action<hit<int>>", "hit<one>", "Item parse error for type: int"},
    };
    for (const auto& [errorOf, type, cell, message] : cases) {
        SCOPED_TRACE(type + std::string(" ") + cell);
        const std::string error = errorOf(type, cell);
        if (*message)
            EXPECT_THAT(error, HasSubstr(message));
        else
            EXPECT_EQ(error, "");
    }
}

TEST(DataTable, TellsWhatIsWrongWithATable) {
    const auto read = [](const char* text) { DataTable<Row>().ReadFromTextAsset(text); };
    EXPECT_THROW(read("key,value"), stage::IndexError);
    EXPECT_THROW(read("key,value\nstring,int"), CSVParseException);
    EXPECT_THROW(read("key,value\nstring key"), CSVParseException);
    EXPECT_THROW(read("key,value\nstring key,int\na"), stage::IndexError);
    EXPECT_NO_THROW(read("key,value\nstring key,int"));
}

} // namespace
