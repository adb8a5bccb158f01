// For passes whose marks on the picture end softly.
#pragma once
#include "stage/graphics/pipeline.h"

namespace graphics {

// Has a mask drawn, as large as the picture and with its depth and stencil, and blurs it. The material's pass "lay"
// then puts over the picture what it makes of the blurred mask, its _MainTex, and of the sharp one, _DepthRT. All that
// is drawn must lie in the part: only this and what is close to it is blurred and laid. Where no colours are wanted, R8
// is the cheapest format.
void layMask(stage::CommandList& list, const stage::CameraTurn& turn, const stage::Rect& part,
             stage::PixelFormat format, const stage::Asset<stage::Material>& material,
             const std::function<void()>& drawMask);

} // namespace graphics
