// Markup in texts, such as <b>this</b>. For the source files of this folder only.
#pragma once
#include "stage/ui/font_face.h"
#include <optional>
#include <string_view>
#include <vector>

namespace stage {

// How a character looks.
struct TextLook {
    int size = 0; // in units; 0: as large as the rest
    FontStyle style = FontStyle::normal;
    std::optional<Color> color{};
    bool shown = true; // markup itself is not
};

// One for each character. A tag without partner, or with a value that is none, is text like any other.
std::vector<TextLook> readMarkup(std::u32string_view text, FontStyle style);

} // namespace stage
