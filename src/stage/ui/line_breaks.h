// Where the lines of a text may end, where they do, and what they take. For the source files of this folder only.
#pragma once
#include "stage/core/maths.h"
#include <algorithm>
#include <cstddef>
#include <string_view>
#include <vector>

namespace stage {

inline constexpr char32_t noCharacter = 0; // stands for markup

inline bool isBlank(char32_t character) { return character <= U' ' || character == U'\u3000'; }

// Whether a line may end between two characters.
inline bool canBreak(char32_t before, char32_t after) {
    const auto isOneOf = [](char32_t character, std::u32string_view set) { return set.find(character) != set.npos; };
    // Chinese and its neighbours are written without spaces.
    const auto standsAlone = [](char32_t character) { return character >= 0x2e80; };
    if (isBlank(after) || isOneOf(after, U"，。、；：？！）》」』】〉”’…,.;:?!)") ||
        isOneOf(before, U"（《「『【〈“‘("))
        return false;
    return isBlank(before) || standsAlone(before) || standsAlone(after);
}

// Tells every line with its first character, the one behind its last, and its width. Blanks at its end are a part of
// that only where a paragraph ends, and as far as they have room. `advance` hears which characters begin a line. True
// when a word had to be broken, as it is wider than a line may be.
template <class CharacterAt, class Advance, class EndLine>
bool breakLines(std::size_t count, CharacterAt characterAt, Advance advance, float room, bool wraps, EndLine endLine) {
    bool wordBroken = false;
    std::size_t start = 0, breakAt = 0;
    float x = 0, seen = 0, seenAtBreak = 0; // up to the last character that is no blank
    char32_t before = 0;
    const auto width = [&] { return std::max(seen, std::min(x, room)); };
    const auto goOnFrom = [&](std::size_t next) {
        start = breakAt = next;
        x = seen = 0;
        before = 0;
    };
    for (std::size_t i = 0; i < count; ++i) {
        const char32_t character = characterAt(i);
        if (character == noCharacter) continue;
        if (character == U'\n') {
            endLine(start, i + 1, width());
            goOnFrom(i + 1);
            continue;
        }
        if (before && canBreak(before, character)) {
            breakAt = i;
            seenAtBreak = seen;
        }
        const float next = x + advance(i, !before);
        if (wraps && next > room && !isBlank(character) && before) {
            const bool inWord = breakAt == start;
            wordBroken |= inWord;
            const std::size_t end = inWord ? i : breakAt;
            endLine(start, end, inWord ? x : seenAtBreak);
            goOnFrom(end);
            i = end - 1;
            continue;
        }
        x = next;
        if (!isBlank(character)) seen = x;
        before = character;
    }
    endLine(start, count, width());
    return wordBroken;
}

// Of all lines together. `toNext` tells how far the line behind one stands below it.
template <class Line, class ToNext> Vector2 sizeOf(const std::vector<Line>& lines, ToNext toNext) {
    Vector2 size;
    for (const Line& line : lines) {
        size.x = std::max(size.x, line.width);
        size.y += &line == &lines.back() ? line.height() : toNext(line);
    }
    return size;
}

} // namespace stage
