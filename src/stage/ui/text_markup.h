// Markup in texts, such as <b>this</b>. For the source files of this folder only.
#pragma once
#include "stage/ui/font_face.h"
#include <optional>
#include <string>
#include <vector>

namespace stage {

// Something between two brackets that can be a tag: <size=20>, </b>.
struct MarkupTag {
    std::size_t begin, end; // where it stands
    std::string name{}, value{};
    bool closes = false;
};
// The first one from there on.
std::optional<MarkupTag> findTag(std::u32string_view text, std::size_t from, std::u32string_view brackets = U"<>");
// #rrggbb, #rrggbbaa or a name.
std::optional<Color> markupColor(std::string_view text);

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
