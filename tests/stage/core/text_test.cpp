/*
 * Checks how values become text and text becomes values, along with UTF-8 and UTF-16 conversion,
 * splitting, replacing and pattern search. The number tests share a fixture that switches the
 * process to a locale with a decimal comma, so code that consults the global locale would fail
 * them. Malformed input is expected to end in FormatError and numbers out of range in
 * OverflowError, while tryParse() returns nothing for either.
 */
#include "stage/core/error.h"
#include "stage/core/text.h"
#include <clocale>
#include <gtest/gtest.h>
#include <limits>
#include <locale>

namespace stage {
namespace {

enum class Colour { red, green };
// The empty name for green makes format() fall back to the number, which is why it appears as 1
// further down.
std::string_view nameOf(Colour colour) { return colour == Colour::red ? "red" : std::string_view(); }

// Everything about numbers runs under a locale whose decimal sign is a comma.
class NumbersInText : public testing::Test {
protected:
    struct Comma : std::numpunct<char> {
        char do_decimal_point() const override { return ','; }
    };
    // The locale object owns the new Comma and deletes it. A locale built from a facet has no
    // name, so making it global leaves the C library's locale alone, and that one has to be set
    // separately. Where the German locale is not installed, setlocale() changes nothing and only
    // the C++ half has the comma.
    NumbersInText() : m_former(std::locale::global(std::locale(std::locale(), new Comma))) {
        std::setlocale(LC_ALL, "de_DE.UTF-8");
    }
    ~NumbersInText() {
        // Both locales belong to the whole process, so later tests would inherit the comma if
        // either were left in place.
        std::locale::global(m_former);
        std::setlocale(LC_ALL, "C");
    }

private:
    std::locale m_former;
};

TEST_F(NumbersInText, AreWrittenByPattern) {
    const struct {
        TextArgument value;
        const char* pattern;
        const char* expected;
    } cases[] = {
        {0.5, "0", "1"},
        {0.5, "0.00", "0.50"},
        {1234.567, "0.00", "1234.57"},
        {1234.567f, "0.000", "1234.567"},
        {1.005, "0.00", "1.01"}, // the nearest double is a little less
        {-2.5, "F0", "-3"},
        {-0.04, "f1", "0.0"},
        {99.95, "F1", "100.0"},
        {0.5, ".##", ".5"},
        {1234.567, ".##", "1234.57"},
        {0.05, "N", "0.05"},
        {1234.567, "N1", "1,234.6"},
        {-1234567, "N0", "-1,234,567"},
        {999999.5, "N0", "1,000,000"},
        {123, "N0", "123"},
        {7, "#000", "007"},
        {1234, "#000", "1234"},
        {255, "x8", "000000ff"},
        {-1, "x8", "ffffffff"},
        {0xABCDEF0123u, "X", "ABCDEF0123"},
        {0.125, "P", "12.50%"},
        {1e21, "0", "1000000000000000000000"},
        {"text", "0.00", "text"},
        {0, "0.0", "0.0"},
    };
    // Halves round away from zero, and they are judged by the shortest decimal text: 1.005 gives
    // 1.01 although the stored double lies below it. A result that rounds to zero loses its sign,
    // as -0.04 does. The x8 pattern pads to eight digits and shows -1 as 32 bits, and text ignores
    // the pattern.
    for (const auto& [value, pattern, expected] : cases) EXPECT_EQ(toText(value, pattern), expected) << pattern;
    for (const char* bad : {"0.0.0", "Q", "F-1", "F1000000000", "0,0", "x-1"})
        EXPECT_THROW(toText(5, bad), FormatError) << bad;
}

TEST_F(NumbersInText, HaveAShortestText) {
    const std::pair<TextArgument, const char*> cases[] = {
        {0.1f, "0.1"},
        {0.1, "0.1"},
        {100000.0, "100000"},
        {-16777216.f, "-16777216"},
        {0.0001, "0.0001"},
        {0.000012, "1.2E-05"},
        {1e15, "1E+15"},
        {1.7976931348623157e308, "1.7976931348623157E+308"},
        {std::numeric_limits<std::uint64_t>::max(), "18446744073709551615"},
        {std::numeric_limits<std::int64_t>::min(), "-9223372036854775808"},
        {std::numeric_limits<double>::infinity(), "Infinity"},
    };
    // Each type uses just the digits it needs to be read back, so 0.1f is not widened to a double
    // first. Exponents appear at 1e15 and for 0.000012, but not yet for 0.0001.
    for (const auto& [value, expected] : cases) EXPECT_EQ(toText(value), expected);
}

TEST_F(NumbersInText, AreReadWhole) {
    EXPECT_EQ(parse<double>(" -1.5e3\n"), -1500);
    EXPECT_EQ(parse<float>("0.1"), 0.1f);
    EXPECT_EQ(parse<std::int32_t>("+7"), 7);
    EXPECT_EQ(parse<std::int32_t>("-2147483648"), std::numeric_limits<std::int32_t>::min());
    // Space around a number is accepted, as in the first check, but none within it, and nothing
    // may be left over after the digits. A fraction is not cut down to a whole number.
    for (const char* bad : {"", " ", "1,5", "1.5", "5x", "0x10", "+-5", "--5", "1 2"}) {
        EXPECT_THROW(parse<std::int32_t>(bad), FormatError) << bad;
        EXPECT_FALSE(tryParse<std::int64_t>(bad)) << bad;
    }
    // These are well formed but one too large or far too large, hence a different error from the
    // one for bad text.
    EXPECT_THROW(parse<std::int32_t>("2147483648"), OverflowError);
    EXPECT_THROW(parse<double>("1e999"), OverflowError);
    EXPECT_FALSE(tryParse<std::uint32_t>("4294967296"));
}

TEST(Text, FillsPlaces) {
    // Doubled braces stand for one, so {{{0}}} is a brace, the place and a brace. Places may
    // repeat and come in any order.
    EXPECT_EQ(format("{1}-{0:0.00}-{1} {{{0}}}", 0.5, "a"), "a-0.50-a {0.5}");
    EXPECT_EQ(format("[{0}{1}]", OptText(), static_cast<const char*>(nullptr)), "[]");
    EXPECT_EQ(format("{0} {1} {2}", true, Colour::red, Colour::green), "True red 1");
    // There is one argument, so {1} already points past the end.
    for (const char* bad : {"{1}", "{", "}", "{0", "{}", "{x}", "{-1}", "{99999999999}"})
        EXPECT_THROW(format(bad, 5), FormatError) << bad;
}

TEST(Text, ConvertsBetweenEncodings) {
    const std::pair<const char*, std::u16string> both[] = {
        {"aé中", u"aé中"}, {"😀", u"\xD83D\xDE00"}, {"\xF4\x8F\xBF\xBF", u"\xDBFF\xDFFF"}, {"\uFFFD", u"\xFFFD"}};
    for (const auto& [text, units] : both) {
        EXPECT_EQ(toUtf16(text), units);
        EXPECT_EQ(toUtf8(units), text);
        EXPECT_TRUE(isUtf8(text)) << text;
    }
    // Cut short, needlessly long, half of a pair, too high, no start.
    const std::pair<const char*, std::u16string> bad[] = {{"a\xE4\xB8", u"a\xFFFD"},
                                                          {"\xE4\xB8z", u"\xFFFDz"},
                                                          {"\xC0\x80", u"\xFFFD\xFFFD"},
                                                          {"\xE0\x80\x80", u"\xFFFD\xFFFD\xFFFD"},
                                                          {"\xED\xA0\x80", u"\xFFFD\xFFFD\xFFFD"},
                                                          {"\xF4\x90\x80\x80", u"\xFFFD\xFFFD\xFFFD\xFFFD"},
                                                          {"\xBF", u"\xFFFD"}};
    // A sequence that began properly and was cut short gives one replacement character, and the z
    // after it survives. Where the second byte already rules the sequence out, each byte gives its
    // own: E0 80 80 becomes three.
    for (const auto& [text, units] : bad) {
        EXPECT_EQ(toUtf16(text), units);
        EXPECT_FALSE(isUtf8(text)) << text;
    }
    // The halves are in the wrong order, so neither finds its partner and each becomes the three
    // bytes of U+FFFD.
    EXPECT_EQ(toUtf8(u"\xDE00\xD83D"), "\xEF\xBF\xBD\xEF\xBF\xBD");
}

TEST(Text, SplitsAndReplaces) {
    using Pieces = std::vector<std::string_view>;
    EXPECT_EQ(split("a,,b,", ','), (Pieces{"a", "", "b", ""}));
    // There is always one piece more than there are separators, so empty text gives one empty
    // piece rather than none.
    EXPECT_EQ(split("", ','), Pieces{""});
    EXPECT_EQ(replaced("Spark(Clone)(Clone)", "(Clone)", ""), "Spark");
    // The search goes on behind what was put in: the first two letters become one, the third
    // stays, and the new pair is not replaced again.
    EXPECT_EQ(replaced("aaa", "aa", "a"), "aa");
    // An empty search text would match everywhere, so it changes nothing.
    EXPECT_EQ(replaced("a", "", "b"), "a");
}

TEST(Text, FindsPatterns) {
    EXPECT_TRUE(found("app 1.24.3 beta", R"(1\.\d+\.3)"));
    EXPECT_FALSE(found("Adreno 640", "adreno"));
    EXPECT_TRUE(found("Adreno 640", "adreno", Case::ignored));
    // The dot and the brackets must each take a whole character, although each of these is three
    // bytes long.
    EXPECT_TRUE(found("你好", "^.[好]$"));
    EXPECT_TRUE(found("any", ""));
    EXPECT_THROW(found("any", "("), FormatError);
    const std::string longLine(300'000, 'a');
    EXPECT_TRUE(found(longLine + "b", "a.*b"));
    // A run of n letters can be divided into ones and twos in exponentially many ways, and without
    // a c all of them fail. The search has to give up with an error, yet still manage the long but
    // simple match above.
    EXPECT_THROW(found(longLine, "(a|aa)*c"), FormatError); // would take for ever
}

} // namespace
} // namespace stage
