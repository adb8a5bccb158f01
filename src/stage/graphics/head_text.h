// Heads of shader, kernel and material files: lines of words.
#pragma once
#include "stage/core/text.h"

namespace stage {

// Up to the separator, which goes too.
inline std::string_view take(std::string_view& rest, char separator) {
    const auto end = rest.find(separator);
    const std::string_view part = trimmed(rest.substr(0, end));
    rest = end == rest.npos ? std::string_view() : trimmed(rest.substr(end + 1));
    return part;
}

// The next line of the head, without comments and blank ones; false where the head ends.
inline bool takeHeadLine(std::string_view& rest, std::string_view& line) {
    while (!rest.empty() && rest[0] != '[') {
        line = take(rest, '\n');
        if (!line.empty() && !line.starts_with("//")) return true;
    }
    return false;
}

} // namespace stage
