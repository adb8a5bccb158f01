/*
 * Checks JSON in three layers: text to `Json` and back, access to the parts of a value, and
 * records filled from it through `DESCRIBE`. Most cases parse a text, convert it and compare what
 * `write` gives, so the order of keys and the form of numbers count as well. The failing cases
 * keep apart bad text, a value of the wrong kind, a number that doesn't fit and an unknown name of
 * an enumeration.
 */
#include "stage/core/json.h"
#include "stage/core/maths.h"
#include "support/print_maths.h"
#include <deque>
#include <gtest/gtest.h>
#include <limits>

namespace stage {
namespace {

TEST(JsonText, ComesBackAsItWas) {
    // These are already in the form that `write` uses: keys in their given order, the largest
    // 64-bit integer without loss, and only quotes, backslashes and control characters escaped.
    for (const char* text : {
             R"({"b":1,"a":[true,false,null,{}],"b2":{"c":[]}})",
             R"([0,-1,9223372036854775807,0.1,-2.5E-07])",
             R"("\"\\\b\f\n\r\t\u0001 / é 😀")",
         })
        EXPECT_EQ(Json::parse(text).write(), text);

    // Here the form changes but not the meaning: 1.50 loses its zero and 2e3 becomes 2000. The
    // 21-digit number exceeds 64 bits and goes on as a double with 17 digits.
    const Json json =
        Json::parse(" { \"a\" : [ 1.50 , 2e3 , 123456789012345678901 ] , \"a b\" : \"\\u00e9\\ud83d\\ude00\\/\" } ");
    EXPECT_EQ(json.write(), R"({"a":[1.5,2000,1.2345678901234568E+20],"a b":"é😀/"})");
    // The emoji lies beyond 16 bits, so in ASCII it takes two escapes, the pair it was read from.
    EXPECT_EQ(json["a b"].write({.ascii = true}), R"("\u00e9\ud83d\ude00/")");
    EXPECT_EQ(json.write({.indented = true}), "{\n    \"a\": [\n        1.5,\n        2000,\n        "
                                              "1.2345678901234568E+20\n    ],\n    \"a b\": \"é😀/\"\n}");
    // Widened to double, 0.1f would be written as 0.10000000149011612. The shortest text that
    // gives the float back is wanted.
    EXPECT_EQ(Json(0.1f).write(), "0.1");
    // JSON has no number for infinity.
    EXPECT_EQ(Json(std::numeric_limits<double>::infinity()).write(), "null");
}

TEST(JsonText, BadTextIsAFormatError) {
    for (const char* text :
         {"",   " ",  "{",  "[1,]", "[1 2]", "{\"a\"}", "{\"a\":}", "{a:1}",   "{\"a\":1,}",  "1 2",  "01",    "-",
          "1.", ".5", "1e", "+1",   "NaN",   "nul",     "\"a",      "\"\\x\"", "\"\\u12g4\"", "\"\\", "\"\n\""})
        EXPECT_THROW(Json::parse(text), FormatError) << text;
    // A million open levels would exhaust the stack of a parser that recurses without a limit, so
    // depth must end in an ordinary error.
    for (const char* step : {"[", "{\"a\":", "[{\"a\":"}) {
        std::string deep;
        for (int i = 0; i < 1'000'000; ++i) deep += step;
        EXPECT_THROW(Json::parse(deep), FormatError) << step;
    }
}

TEST(JsonValue, MissingPartsAreInvalid) {
    Json json = Json::parse(R"({"list":[1],"none":null,"twice":1,"twice":2})");
    EXPECT_EQ(json["missing"].kind(), Json::Kind::Invalid);
    // Looking into something missing gives another invalid value, so a chain needs no checks. Only
    // reading it with `as` throws.
    EXPECT_EQ(json["missing"]["more"][3].kind(), Json::Kind::Invalid);
    EXPECT_EQ(json["list"][1].kind(), Json::Kind::Invalid);
    EXPECT_EQ(json["none"].kind(), Json::Kind::Null);
    // Of two equal keys the later one counts.
    EXPECT_EQ(json["twice"].as<int>(), 2);
    EXPECT_THROW(json["missing"].as<int>(), CastError);
    EXPECT_THROW(json["list"].members(), CastError);

    json = Json::object({{"eventKey", "start"}});
    // Setting a key that exists replaces its value in place, so `eventKey` stays first.
    json.set("eventData", Json::array().add(1).add(true)).set("eventKey", "end");
    EXPECT_EQ(json.write(), R"({"eventKey":"end","eventData":[1,true]})");
}

// The gap before 3 shows that the value is written, not the position.
ENUMERATION(Mode, off, on = 3)

struct Message {
    // Not zero, so that a field left alone can be told from one set to nothing.
    std::int32_t code = 9;
    OptText msg;
    DESCRIBE(Message, code, msg)
};
struct Reply : Message {
    std::vector<Reply> parts;
    std::shared_ptr<Message> inner;
    std::optional<std::vector<std::int64_t>> times;
    std::string name = "unset";
    std::uint8_t small = 0;
    float share = 0;
    bool ok = false;
    Mode mode = Mode::off;
    Json rest;
    // The base comes first, so `code` and `msg` lead in the written text.
    DESCRIBE(Reply, base(Message), parts, inner, times, name, small, share, ok, mode, rest)
};

TEST(JsonValue, IsReadAsItsOwnKindOnly) {
    // A cast error is "-". In order: bool, whole number, float, text, absent text, list, record.
    const std::pair<Json, const char*> cases[] = {
        {Json(), "-------"}, {nullptr, "---++++"}, {true, "+------"},          {1, "-++----"},
        {"1", "---++--"},    {"", "---++--"},      {Json::array(), "-----+-"}, {Json::object(), "------+"},
    };
    for (const auto& [json, expected] : cases) {
        // The argument serves only to name the type `T`. The calls stand in braces, which run from
        // left to right and keep the columns in order.
        const auto read = [&json = json]<class T>(const T&) {
            try {
                json.as<T>();
                return '+';
            } catch (const CastError&) { return '-'; }
        };
        const std::string all{read(bool()),        read(1),         read(1.f),
                              read(std::string()), read(OptText()), read(std::vector<int>()),
                              read(Message())};
        EXPECT_EQ(all, expected) << json.write();
    }
}

TEST(JsonRecords, ComeBackAsTheyWere) {
    const char* text =
        R"({"code":1,"msg":"m","parts":[{"code":9,"msg":null,"parts":[],"inner":null,"times":null,"name":"unset",)"
        R"("small":0,"share":0,"ok":false,"mode":0,"rest":null}],"inner":{"code":2,"msg":""},)"
        R"("times":[-1,1700000000000],"name":"n","small":255,"share":0.1,"ok":true,"mode":3,"rest":{"any":[1]}})";
    EXPECT_EQ(toJson(Json::parse(text).as<Reply>()).write(), text);
}

struct Lamp {
    Vector3 place;
    std::optional<Color> light;
    std::vector<Int2> cells;
    std::deque<bool> switches;
    DESCRIBE(Lamp, place, light, cells, switches)
};

TEST(JsonRecords, NameTheElementsOfVectors) {
    const char* text = R"({"place":{"x":1,"y":-0.5,"z":0},"light":{"r":2,"g":0,"b":0,"a":1},)"
                       R"("cells":[{"x":1,"y":2}],"switches":[true,false]})";
    EXPECT_EQ(toJson(Json::parse(text).as<Lamp>()).write(), text);
    // Parts that are missing keep the default of the colour, here 0 for green and blue and 1 for
    // alpha.
    EXPECT_EQ(Json::parse(R"({"r":0.5})").as<Color>(), (Color{0.5f, 0, 0, 1}));
}

TEST(JsonRecords, TakeWhatFits) {
    // 5.0 is whole and fits an integer. `Code` is another key, else `code` would end as 1, and
    // unknown keys are passed over. Null empties the text instead of leaving "unset", and the mode
    // may come by name.
    const Reply reply =
        Json::parse(R"({"code":5.0,"Code":1,"name":null,"parts":null,"mode":"on","more":{"code":3}})").as<Reply>();
    EXPECT_EQ(reply.code, 5);
    EXPECT_EQ(reply.name, "");
    EXPECT_EQ(reply.mode, Mode::on);
    EXPECT_FALSE(reply.msg);

    // 1e-400 is too small even for a double, which is no error, unlike a number that is too large.
    const Reply unset = Json::parse(R"({"code":null,"mode":null,"share":1e-400,"ok":true})").as<Reply>();
    EXPECT_EQ(unset.code, 9) << "null leaves a number as it is";
    EXPECT_TRUE(unset.ok);

    for (const char* wrong : {R"({"code":"1"})", R"({"msg":1})", R"({"parts":{}})", R"({"inner":[]})", R"({"ok":1})",
                              R"({"share":"1"})", "[]", "1"})
        EXPECT_THROW(Json::parse(wrong).as<Reply>(), CastError) << wrong;
    // Each is just past its type or not whole: 2147483648 is one more than 32 bits hold, and 1e39
    // exceeds the largest float, about 3.4e38.
    for (const char* large :
         {R"({"code":2147483648})", R"({"code":-2147483649})", R"({"code":1.5})", R"({"code":1e30})",
          R"({"small":256})", R"({"small":-1})", R"({"share":1e39})", R"({"times":[9223372036854775808]})"})
        EXPECT_THROW(Json::parse(large).as<Reply>(), OverflowError) << large;
    // Names of an enumeration must match in case.
    EXPECT_THROW(Json::parse(R"({"mode":"ON"})").as<Reply>(), ArgumentError);
}

} // namespace
} // namespace stage
