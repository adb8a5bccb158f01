// Makes distance fields of letters from their ordinary pictures.
#pragma once
#include "stage/ui/font_face.h"

namespace stage {

// So much larger the picture has to be. As this is odd, each pixel of the field has one of the picture in its middle.
inline constexpr int finerThanField = 3;

// Reaches so many pixels beyond the picture's edges, and into them.
GlyphPicture distanceField(const GlyphPicture& picture, float reach);

} // namespace stage
