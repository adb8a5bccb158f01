/*
 * Decides which UTF-16 units a field accepts and which of them form words. The checks see one unit
 * at a time, together with the text and the place where it would go. Such a check can split a
 * pair, so withoutHalves() removes what is left over.
 */
#include "stage/ui/field_text.h"
#include <algorithm>

namespace stage {
namespace {

bool isDigit(char16_t unit) { return unit >= u'0' && unit <= u'9'; }
// Setting bit 32 turns a capital into its small letter: 0x41 becomes 0x61.
bool isLetter(char16_t unit) { return (unit | 32) >= u'a' && (unit | 32) <= u'z'; }

} // namespace

std::u16string withoutHalves(const std::u16string& text) {
    std::u16string whole;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const bool pair = isFirstHalf(text[i]) && i + 1 < text.size() && isSecondHalf(text[i + 1]);
        // D83D, a, D83D, DE00 becomes a, D83D, DE00: only the first half without a partner goes.
        if (!pair && (isFirstHalf(text[i]) || isSecondHalf(text[i]))) continue;
        whole += text[i];
        if (pair) whole += text[++i];
    }
    return whole;
}

char16_t checkedBy(ContentType type, const std::u16string& text, int index, char16_t unit) {
    const auto when = [unit](bool good) { return good ? unit : u'\0'; };
    const auto has = [&](char16_t other) { return text.find(other) != text.npos; };
    constexpr std::u16string_view signs = u".!#$%&'*+-/=?^_`{|}~"; // of mail addresses
    const bool atWordStart = index == 0 || text[index - 1] == u' ';
    switch (type) {
    case ContentType::integer:
    case ContentType::decimal:
        // A minus is taken only at the very front and a point only once.
        return when(isDigit(unit) || (unit == u'-' && index == 0 && !has(u'-')) ||
                    (unit == u'.' && type == ContentType::decimal && !has(u'.')));
    case ContentType::pin:
        return when(isDigit(unit));
    case ContentType::alphanumeric:
        return when(isDigit(unit) || isLetter(unit));
    case ContentType::name:
        // Clearing bit 32 makes a capital, so "anna lee" typed unit by unit becomes "Anna Lee".
        if (isLetter(unit)) return atWordStart ? unit & ~32 : unit;
        return when(unit >= 128 || unit == u'\'' || unit == u'-' || (unit == u' ' && !atWordStart));
    case ContentType::email:
        if (unit == u'@') return when(!has(u'@'));
        return when(isDigit(unit) || isLetter(unit) || signs.find(unit) != signs.npos);
    default:
        return unit;
    }
}

bool isInWord(char16_t unit) {
    constexpr struct {
        char16_t first, last;
    } signs[] = {{0x2000, 0x206f}, {0x3000, 0x303f}, {0xff00, 0xff20}}; // beyond those of ASCII
    const auto contains = [unit](const auto& range) { return unit >= range.first && unit <= range.last; };
    // Halves of pairs count as parts of words, so no word ends inside a pair.
    return isDigit(unit) || isLetter(unit) || unit == u'_' || unit == u'\'' ||
           (unit >= 0xc0 && std::ranges::none_of(signs, contains));
}

} // namespace stage
