#include "stage/core/text.h"
#include "stage/core/error.h"
#include <algorithm>
#include <charconv>
#include <cmath>

namespace stage {
namespace {

constexpr char32_t replacement = 0xFFFD;

// ASCII only, and the same in every locale.
char lower(char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; }
char upper(char c) { return c >= 'a' && c <= 'z' ? char(c - 32) : c; }
bool isDigit(char c) { return c >= '0' && c <= '9'; }

void appendUtf8(std::string& text, char32_t code) {
    if (code < 0x80) {
        text += char(code);
        return;
    }
    const int more = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
    text += char((0xFF00 >> (more + 1) & 0xFF) | code >> 6 * more);
    for (int i = more; i-- > 0;) text += char(0x80 | (code >> 6 * i & 0x3F));
}

// A number by its shortest decimal digits: 0.DIGITS times ten to the power of `point`. Rounding these digits, and not
// the binary value, gives what the reader of the plain number expects: 0.125 becomes 0.13 and 1.005 becomes 1.01.
struct Decimal {
    std::string digits; // without zeros at either end; none for 0
    int point = 0;
    bool negative = false;

    Decimal(std::string_view scientific) {
        const std::size_t exponent = scientific.find('e');
        for (const char c : scientific.substr(0, exponent)) {
            if (c == '-') negative = true;
            if (isDigit(c)) digits += c;
        }
        if (exponent == scientific.npos)
            point = int(digits.size());
        else
            point = parse<std::int32_t>(scientific.substr(exponent + 1)) + 1;
        dropZeros();
    }

    void dropZeros() {
        digits.erase(digits.find_last_not_of('0') + 1);
        if (digits.empty()) point = 0;
    }

    void round(int decimals) {
        const int kept = point + decimals;
        if (kept >= int(digits.size())) return;
        const bool up = kept >= 0 && digits[kept] >= '5';
        digits.resize(std::max(kept, 0));
        if (up) {
            while (!digits.empty() && digits.back() == '9') digits.pop_back();
            if (digits.empty()) {
                digits = "1";
                ++point;
            } else {
                ++digits.back();
            }
        }
        dropZeros();
    }

    char digit(int index) const { return index >= 0 && index < int(digits.size()) ? digits[index] : '0'; }
};

struct Shape {
    int whole = 1;            // digits before the point, at least
    int fewest = 0, most = 0; // decimals
    bool grouped = false, percent = false;
};

std::string shaped(Decimal number, const Shape& shape) {
    if (shape.percent && !number.digits.empty()) number.point += 2;
    number.round(shape.most);
    std::string text;
    if (number.negative && !number.digits.empty()) text += '-';
    for (int left = std::max(number.point, shape.whole); left-- > 0;) {
        text += number.digit(number.point - 1 - left);
        if (shape.grouped && left > 0 && left % 3 == 0) text += ',';
    }
    const int decimals = std::max(shape.fewest, int(number.digits.size()) - number.point);
    if (decimals > 0) text += '.';
    for (int i = 0; i < decimals; ++i) text += number.digit(number.point + i);
    if (shape.percent) text += '%';
    return text;
}

std::string shortest(const Decimal& number) {
    if (number.point >= -3 && number.point <= 15) return shaped(number, {.most = 99});
    std::string text = number.negative ? "-" : "";
    text += number.digits[0];
    if (number.digits.size() > 1) text.append(1, '.').append(number.digits, 1);
    const int exponent = number.point - 1;
    text.append(exponent < 0 ? "E-" : "E+");
    if (std::abs(exponent) < 10) text += '0';
    return text + std::to_string(std::abs(exponent));
}

[[noreturn]] void badPattern(std::string_view pattern) {
    throw FormatError("not a pattern for a number: " + std::string(pattern));
}

// The patterns for numbers:
//   F1 f1      decimals, 2 when not said       0.5
//   N0         the same with thousands marked  1,235
//   P          percent                         12.50%
//   0.0 #000   a zero is a digit that is always written, # one that is written when it counts
//   .##
// and for whole numbers x8: hexadecimal, at least so many digits.
Shape shapeOf(std::string_view pattern) {
    Shape shape;
    const char kind = upper(pattern[0]);
    if (kind == 'F' || kind == 'N' || kind == 'P') {
        shape.most = 2;
        if (pattern.size() > 1) {
            const auto decimals = tryParse<std::uint32_t>(pattern.substr(1));
            if (!decimals || *decimals > 99) badPattern(pattern);
            shape.most = int(*decimals);
        }
        shape.fewest = shape.most;
        shape.grouped = kind != 'F';
        shape.percent = kind == 'P';
        return shape;
    }
    if (pattern.find_first_not_of("0#.") != pattern.npos) badPattern(pattern);
    const std::size_t point = std::min(pattern.find('.'), pattern.size());
    const std::string_view whole = pattern.substr(0, point);
    const std::string_view decimals = pattern.substr(std::min(point + 1, pattern.size()));
    if (decimals.find('.') != decimals.npos) badPattern(pattern);
    shape.whole = int(whole.size() - std::min(whole.find('0'), whole.size()));
    shape.fewest = int(decimals.rfind('0') + 1);
    shape.most = int(decimals.size());
    return shape;
}

template <class Integer> std::string hexadecimal(Integer value, std::string_view pattern) {
    const auto width = pattern.size() > 1 ? tryParse<std::uint32_t>(pattern.substr(1)) : 1;
    if (!width || *width > 99) badPattern(pattern);
    char digits[16];
    // A negative number of 32 bits is written with 32 bits.
    const std::uint64_t bits = std::int64_t(value) < 0 && std::int64_t(value) >= INT32_MIN && std::is_signed_v<Integer>
                                   ? std::uint32_t(value)
                                   : std::uint64_t(value);
    char* const end = std::to_chars(digits, std::end(digits), bits, 16).ptr;
    std::string text(std::max<std::ptrdiff_t>(0, *width - (end - digits)), '0');
    text.append(digits, end);
    return pattern[0] == 'X' ? toUpper(text) : text;
}

template <class Number> std::string numberText(Number value, std::string_view pattern) {
    char buffer[32];
    if constexpr (std::is_floating_point_v<Number>) {
        if (std::isnan(value)) return "NaN";
        if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
        const auto end = std::to_chars(buffer, std::end(buffer), value, std::chars_format::scientific).ptr;
        const Decimal number({buffer, end});
        return pattern.empty() ? shortest(number) : shaped(number, shapeOf(pattern));
    } else {
        if (!pattern.empty() && lower(pattern[0]) == 'x') return hexadecimal(value, pattern);
        const std::string_view plain(buffer, std::to_chars(buffer, std::end(buffer), value).ptr);
        return pattern.empty() ? std::string(plain) : shaped(Decimal(plain), shapeOf(pattern));
    }
}

// Of a number that its type cannot hold: too near 0, not too far from it.
bool isTiny(std::string_view text) {
    const std::size_t exponent = text.find_first_of("eE");
    if (exponent != text.npos) return text.substr(exponent + 1).starts_with('-');
    return text.find_first_of("123456789") > text.find('.');
}

template <class Number> std::errc read(std::string_view text, Number& number) {
    text = trimmed(text);
    if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if constexpr (std::is_floating_point_v<Number>)
        if (error == std::errc::result_out_of_range && isTiny(text)) number = 0, error = {};
    return end == text.data() + text.size() ? error : std::errc::invalid_argument;
}

} // namespace

char32_t takeCodePoint(std::string_view& rest) {
    const unsigned char lead = rest[0];
    rest.remove_prefix(1);
    if (lead < 0x80) return lead;
    const int more = lead < 0xC2 ? 0 : lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : lead < 0xF5 ? 3 : 0;
    if (more == 0) return replacement;
    char32_t code = lead & 0x3F >> more;
    for (int i = 0; i < more; ++i) {
        if (rest.empty() || (rest[0] & 0xC0) != 0x80) return replacement;
        code = code << 6 | (rest[0] & 0x3F);
        // The second byte already tells a needlessly long form, half of a surrogate pair and a code that is too high.
        if (i == 0 && more == 2 && (code < 0x20 || code >> 5 == 0x1B)) return replacement;
        if (i == 0 && more == 3 && (code < 0x10 || code > 0x10F)) return replacement;
        rest.remove_prefix(1);
    }
    return code;
}

bool isUtf8(std::string_view text) {
    while (!text.empty()) {
        const bool isReplacement = text.starts_with("\uFFFD");
        if (takeCodePoint(text) == replacement && !isReplacement) return false;
    }
    return true;
}

std::u16string toUtf16(std::string_view text) {
    std::u16string units;
    units.reserve(text.size());
    while (!text.empty()) {
        const char32_t code = takeCodePoint(text);
        if (code < 0x10000) {
            units += char16_t(code);
        } else {
            units += char16_t(0xD7C0 + (code >> 10));
            units += char16_t(0xDC00 + (code & 0x3FF));
        }
    }
    return units;
}

std::string toUtf8(std::u16string_view units) {
    std::string text;
    text.reserve(units.size());
    for (std::size_t i = 0; i < units.size(); ++i) {
        char32_t code = units[i];
        if (code >> 11 == 0x1B) {
            const bool pair = code < 0xDC00 && i + 1 < units.size() && units[i + 1] >> 10 == 0x37;
            code = pair ? 0x10000 + ((code & 0x3FF) << 10) + (units[++i] & 0x3FF) : replacement;
        }
        appendUtf8(text, code);
    }
    return text;
}

std::string toUtf8(std::u32string_view characters) {
    std::string text;
    for (const char32_t character : characters) appendUtf8(text, character);
    return text;
}

bool sameText(std::string_view a, std::string_view b, Case letters) {
    if (letters == Case::exact) return a == b;
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return lower(x) == lower(y); });
}

std::string toLower(std::string_view text) {
    std::string result(text);
    for (char& c : result) c = lower(c);
    return result;
}

std::string toUpper(std::string_view text) {
    std::string result(text);
    for (char& c : result) c = upper(c);
    return result;
}

std::string_view trimmed(std::string_view text) {
    static constexpr std::string_view blanks[] = {" ",  "\t", "\r",    "\n",
                                                  "\f", "\v", "\u3000"}; // the last is full-width
    const auto cut = [&](auto isThere, auto remove) {
        const auto* blank = std::find_if(std::begin(blanks), std::end(blanks), isThere);
        if (blank == std::end(blanks)) return false;
        remove(blank->size());
        return true;
    };
    while (cut([&](auto blank) { return text.starts_with(blank); }, [&](auto size) { text.remove_prefix(size); })) {}
    while (cut([&](auto blank) { return text.ends_with(blank); }, [&](auto size) { text.remove_suffix(size); })) {}
    return text;
}

std::vector<std::string_view> split(std::string_view text, char separator) {
    std::vector<std::string_view> pieces;
    for (std::size_t end; (end = text.find(separator)) != text.npos; text.remove_prefix(end + 1))
        pieces.push_back(text.substr(0, end));
    pieces.push_back(text);
    return pieces;
}

std::string replaced(std::string_view text, std::string_view old, std::string_view now) {
    std::string result;
    for (std::size_t at; !old.empty() && (at = text.find(old)) != text.npos; text.remove_prefix(at + old.size()))
        result.append(text.substr(0, at)).append(now);
    return result.append(text);
}

template <class Number> std::optional<Number> tryParse(std::string_view text) {
    Number number{};
    return read(text, number) == std::errc() ? std::optional(number) : std::nullopt;
}

template <class Number> Number parse(std::string_view text) {
    Number number{};
    const std::errc error = read(text, number);
    if (error == std::errc()) return number;
    if (error == std::errc::result_out_of_range) throw OverflowError("too large a number: " + std::string(text));
    throw FormatError("not a number: '" + std::string(text) + "'");
}

#define STAGE_NUMBER(Number)                                                                                           \
    template std::optional<Number> tryParse(std::string_view);                                                         \
    template Number parse(std::string_view);
STAGE_NUMBER(std::int32_t)
STAGE_NUMBER(std::uint32_t)
STAGE_NUMBER(std::int64_t)
STAGE_NUMBER(std::uint64_t)
STAGE_NUMBER(float)
STAGE_NUMBER(double)
#undef STAGE_NUMBER

std::string toText(const TextArgument& value, std::string_view pattern) {
    return std::visit(
        [&](const auto& content) -> std::string {
            using Content = std::decay_t<decltype(content)>;
            if constexpr (std::is_same_v<Content, std::monostate>)
                return {};
            else if constexpr (std::is_same_v<Content, bool>)
                return content ? "True" : "False";
            else if constexpr (std::is_same_v<Content, std::string_view>)
                return std::string(content);
            else
                return numberText(content, pattern);
        },
        value.content());
}

std::string formatList(std::string_view pattern, std::span<const TextArgument> arguments) {
    const auto fail = [&](const char* what) { throw FormatError(what + std::string(pattern)); };
    std::string text;
    for (std::size_t at = 0; at < pattern.size();) {
        const std::size_t brace = std::min(pattern.find_first_of("{}", at), pattern.size());
        text.append(pattern, at, brace - at);
        if (brace == pattern.size()) break;
        if (brace + 1 < pattern.size() && pattern[brace + 1] == pattern[brace]) {
            text += pattern[brace];
            at = brace + 2;
            continue;
        }
        const std::size_t end = pattern.find('}', brace + 1);
        if (pattern[brace] == '}' || end == pattern.npos) fail("single brace in: ");
        const std::string_view place = pattern.substr(brace + 1, end - brace - 1);
        const std::size_t colon = std::min(place.find(':'), place.size());
        const auto index = tryParse<std::uint32_t>(place.substr(0, colon));
        if (!index) fail("place without number in: ");
        if (*index >= arguments.size()) fail("argument missing for: ");
        text += toText(arguments[*index], place.substr(std::min(colon + 1, place.size())));
        at = end + 1;
    }
    return text;
}

} // namespace stage
