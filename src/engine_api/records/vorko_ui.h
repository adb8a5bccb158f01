// Records and enumerations of the Vorko UI.
#pragma once
#include "engine_api/records/values.h"

namespace kestrevan::sandbox::binding {

struct sVorkoUISprite {
    float __pixelsPerUnit;
    std::int32_t __texture; // below 0: no sprite
    sVector4 border, rect;
};
struct sVorkoUISpriteState {
    sVorkoUISprite disabledSprite, highlightedSprite, pressedSprite, selectedSprite;
};
struct sVorkoUIColorBlock {
    float __colorMultiplier, __fadeDuration;
    sColor normalColor, pressedColor, highlightedColor, disabledColor, selectedColor;
};

} // namespace kestrevan::sandbox::binding
