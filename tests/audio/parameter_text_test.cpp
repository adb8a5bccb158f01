/*
 * Feeds short texts to the parsers of command parameters and compares the results. The path runs
 * from loose text to "key value;" items, then to lookups of single values in such items, and last
 * to the parsers for conditions and closest objects. Words that fit no known state or place are
 * expected to throw stage::FormatError.
 */
#include "audio/controller/parameter_text.h"
#include <gmock/gmock.h>

using namespace audio;
using Key = ParamValueKey;

TEST(ParameterText, IsMadeRegular) {
    constexpr struct {
        const char *written, *regular;
    } table[] = {
        {"", "Param ;"},
        {"event:/Song", "Param event:/Song;"},
        {"Restart true", "Param Restart true;"}, // a single item is a value, whatever it looks like
        {"BGMPath event:/A;\r\nTrackName x", "BGMPath event:/A;TrackName x;"},
        {"event:/Song;Restart 1;", "Param event:/Song;Restart 1;"},
        {"a; b", "Param a;b;"},
        {";;", ""},
    };
    for (const auto& [written, regular] : table) EXPECT_EQ(PreProcessParam(written), regular) << written;
}

TEST(ParameterText, FindsValues) {
    constexpr struct {
        const char* text;
        Key key;
        const char* value;
    } table[] = {
        {"Value 0.5;", Key::Value, "0.5"},
        {"Value ;", Key::Value, nullptr},
        {"Value 0.5", Key::Value, nullptr},
        {"BGMPath event:/A;Path event:/B;", Key::Path, "event:/A"}, // inside a longer key
        {"SetParam x;Param y;", Key::Param, "x"},
    };
    // A null value in the table stands for "nothing found", so the comparison takes an empty
    // OptText and makes no text from a null pointer.
    for (const auto& [text, key, value] : table)
        EXPECT_EQ(GetParamValueByKey(text, key), value ? stage::OptText(value) : stage::OptText()) << text;
    EXPECT_EQ(GetTrackNameFromParam("Param event:/Music/A;Restart 1;"), "event:/Music/A");
    EXPECT_EQ(GetTrackNameFromParam("Param event:/Music/A;TrackName B;"), "B");
    // The two differ in the closing bracket they stop at: the last one here, which keeps "a(b)"
    // whole, and the first one below, which leaves "a(b".
    EXPECT_EQ(GetLuaFunctionParam("ed.volume(a(b))"), "a(b)");
    EXPECT_EQ(GetSubStringNear("ed.volume(a(b))", '(', ')'), "a(b");
    EXPECT_EQ(GetSubStringClosure(")(", '(', ')'), stage::OptText());
}

TEST(ParameterText, HasConditions) {
    // Conditions are split at '|', and one without "==" comes back with State false.
    const auto conditions = GetCMDConditions("Param x;Condition global.night == TRUE | quiet;");
    ASSERT_EQ(conditions.size(), 2);
    EXPECT_EQ(conditions[0].Condition, "global.night");
    EXPECT_TRUE(conditions[0].State);
    EXPECT_EQ(conditions[1].Condition, "quiet");
    EXPECT_FALSE(conditions[1].State);
    EXPECT_THROW(GetCMDConditions("Condition night==perhaps;"), stage::FormatError);
}

TEST(ParameterText, SaysWhereAClosestObjectStands) {
    using enum ClosetGameObjectType;
    constexpr struct {
        const char* description;
        ClosetGameObjectType type;
        // The least 32-bit number is written as -2147483647 - 1 below, because 2147483648 does not
        // fit an int before the minus is applied.
        std::int32_t priority;
    } table[] = {
        {"door", Closet, 0},
        {"door(closet)", Closet, 0},
        {"door(high)", HighestPriority, 2147483647},
        {"door(low)", LowestPriortiy, -2147483647 - 1},
        {"door(7)", UsePriority, 7},
    };
    for (const auto& [description, type, priority] : table) {
        const auto found = PrepareClosetGoCmdData(description);
        EXPECT_EQ(found.name, "door");
        EXPECT_EQ(found.type.type, type) << description;
        EXPECT_EQ(found.type.priority, priority) << description;
    }
    EXPECT_THROW(getClosetTypeByStr("near"), stage::FormatError);
}
