// Text is UTF-8. Numbers are written and read with a point, whatever the device's locale says.
#pragma once
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

namespace stage {

// Where absent and empty differ.
using OptText = std::optional<std::string>;
// Neither absent nor empty.
inline bool hasText(const OptText& text) { return text && !text->empty(); }

// Bad bytes and lone surrogates become U+FFFD.
std::u16string toUtf16(std::string_view text);
std::string toUtf8(std::u16string_view units);
std::string toUtf8(std::u32string_view characters);
bool isUtf8(std::string_view text);
// Takes the first character off a text that is not empty.
char32_t takeCodePoint(std::string_view& rest);

enum class Case { exact, ignored };
// ASCII letters only: keys, names of enumerations, header fields.
bool sameText(std::string_view a, std::string_view b, Case letters = Case::ignored);
std::string toLower(std::string_view text);
std::string toUpper(std::string_view text);
std::string_view trimmed(std::string_view text);
// Empty pieces included: a text without the separator gives one piece.
std::vector<std::string_view> split(std::string_view text, char separator);
// With every occurrence of `old` gone for `now`.
std::string replaced(std::string_view text, std::string_view old, std::string_view now);

// Whether the regular expression matches anywhere in the text. A bad pattern is a format error.
bool found(std::string_view text, const std::string& pattern, Case letters = Case::exact);

// The whole text as a number, blanks around it allowed: none where it is no number, or does not fit.
// For int32, uint32, int64, uint64, float and double.
template <class Number> std::optional<Number> tryParse(std::string_view text);
// The same, but a text that is no number is a format error, one that does not fit an overflow.
template <class Number> Number parse(std::string_view text);

// One argument of `format`, valid during the call.
class TextArgument {
public:
    using Content = std::variant<std::monostate, bool, std::int64_t, std::uint64_t, float, double, std::string_view>;

    TextArgument(float value) : m_content(value) {}
    TextArgument(double value) : m_content(value) {}
    TextArgument(const char* text) {
        if (text) m_content = std::string_view(text);
    }
    TextArgument(std::string_view text) : m_content(text) {}
    TextArgument(const std::string& text) : m_content(std::string_view(text)) {}
    TextArgument(const OptText& text) {
        if (text) m_content = std::string_view(*text);
    }
    template <class Integer>
    requires std::is_integral_v<Integer> TextArgument(Integer value) {
        if constexpr (std::is_same_v<Integer, bool>)
            m_content = value;
        else if constexpr (std::is_signed_v<Integer>)
            m_content = std::int64_t(value);
        else
            m_content = std::uint64_t(value);
    }
    // A described enumeration gives its name, any other its number.
    template <class Enum>
    requires std::is_enum_v<Enum> TextArgument(Enum value) {
        std::string_view name;
        if constexpr (requires { nameOf(value); }) name = nameOf(value);
        if (name.empty())
            m_content = std::int64_t(value);
        else
            m_content = name;
    }

    const Content& content() const { return m_content; }

private:
    Content m_content;
};

// "{0}: {1:0.00}": places in any order, "{{" and "}}" for braces. A missing argument is a format error. Bools give True
// and False, absent values nothing, numbers their shortest text; the patterns are those of the table in text.cpp.
std::string formatList(std::string_view pattern, std::span<const TextArgument> arguments);
template <class... Arguments> std::string format(std::string_view pattern, const Arguments&... arguments) {
    const std::initializer_list<TextArgument> list{TextArgument(arguments)...};
    return formatList(pattern, {list.begin(), list.size()});
}
// One value, as `format` would write it with the pattern behind the colon.
std::string toText(const TextArgument& value, std::string_view pattern = {});

} // namespace stage
