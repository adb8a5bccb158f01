// How the engine's ways of setting text are those of the toolkit.
#pragma once
#include "engine_api/records.h"
#include "stage/core/text.h"
#include "stage/ui/text_layout.h"

namespace ui::UiFont {

// A type without a font of its own gives "Font/Poppins-Regular".
stage::Asset<stage::Font> getByType(native::eFontType type);
// In the middle where the engine says something else.
stage::TextAnchor getAlignment(native::eHorzionReleation horizontal, native::eVerticalReleaion vertical);
constexpr stage::FontStyle toFontStyle(native::eTextFontStyle style) {
    return style == native::eTextFontStyle::Bold ? stage::FontStyle::bold : stage::FontStyle::normal;
}
// Games write a line break as a backslash and an n.
std::string withLineBreaks(const stage::OptText& text);

} // namespace ui::UiFont
