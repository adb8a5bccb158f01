/*
 * Translates the engine's font types, alignments and line breaks into those of the toolkit, with a
 * default for unknown values.
 */
#include "ui/sandbox/ui_font.h"
#include "stage/scene/resources.h"

namespace ui::UiFont {

stage::Asset<stage::Font> getByType(native::eFontType type) {
    const auto path = [type] {
        switch (type) {
        case native::eFontType::kPingfangsc_Regular:
            return "Font/pingfang-regular";
        case native::eFontType::kPoppins_Semibold:
            return "Font/Poppins-SemiBold";
        case native::eFontType::kPingfangsc_Semibold:
            return "Font/pingfang-semibold";
        default:
            return "Font/Poppins-Regular";
        }
    };
    return stage::loadAsset<stage::Font>(path());
}

stage::TextAnchor getAlignment(native::eHorzionReleation horizontal, native::eVerticalReleaion vertical) {
    // Counted from 1 by the engine, row by row by the toolkit: horizontal 3 and vertical 2 give
    // column 2 and row 1, so anchor 1 * 3 + 2 = 5.
    const int column = int(horizontal) - 1, row = int(vertical) - 1;
    const bool known = column >= 0 && column < 3 && row >= 0 && row < 3;
    return known ? stage::TextAnchor(row * 3 + column) : stage::TextAnchor::middleCenter;
}

std::string withLineBreaks(const stage::OptText& text) { return stage::replaced(text.value_or(""), "\\n", "\n"); }

} // namespace ui::UiFont
