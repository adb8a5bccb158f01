// The fonts of plain texts, by the names that games use.
#pragma once
#include "stage/scene/resources.h"
#include "stage/ui/font.h"

namespace ui {

// An unknown name gives the standard font.
struct FontManager {
    using Font = stage::Asset<stage::Font>;

    static Font Get(const std::string& name);
    // At once when it is loaded already.
    static void GetAsync(const std::string& name, std::function<void(const Font&)> callback);
};

} // namespace ui
