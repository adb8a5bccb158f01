// The fonts of texts, by the names that games use.
#pragma once
#include "stage/scene/resources.h"
#include "stage/ui/font.h"
#include "stage/ui/sprite.h"

namespace ui {

// An unknown name gives the standard font. Rich texts know the names of plain ones, too.
struct FontManager {
    using Font = stage::Asset<stage::Font>;
    using TMPFont = stage::Asset<stage::FieldFont>; // of rich texts; none when the standard one is missing too
    using SpriteAsset = stage::Asset<stage::Sprite>;

    static Font Get(const std::string& name);
    // At once when it is loaded already.
    static void GetAsync(const std::string& name, std::function<void(const Font&)> callback);
    static TMPFont GetTMPFont(const std::string& name);
    static void GetTMPFontAsync(const std::string& name, std::function<void(const TMPFont&)> callback);
    // Pictures that stand among letters; none for an unknown name.
    static SpriteAsset GetTMPFontSpriteAsset(const std::string& name);
    // Of texts whose game names none: coin, key, heart ... TMPFont/Sprites/Standard.svg has the numbers of all.
    static constexpr const char* StandardSprites = "Standard";
};

} // namespace ui
