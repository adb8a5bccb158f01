// What may stand in a field, unit by unit of UTF-16. Characters beyond U+FFFF are pairs of units.
#pragma once
#include "stage/ui/input_field.h"

namespace stage {

inline bool isFirstHalf(char16_t unit) { return unit >= 0xd800 && unit < 0xdc00; }
inline bool isSecondHalf(char16_t unit) { return unit >= 0xdc00 && unit < 0xe000; }

// What a validator has left of pairs goes.
std::u16string withoutHalves(const std::u16string& text);
// What is inserted where the content type has rules, or 0.
char16_t checkedBy(ContentType type, const std::u16string& text, int index, char16_t unit);
// As Control and a double click know it: all but blanks and signs belongs to words.
bool isInWord(char16_t unit);

} // namespace stage
