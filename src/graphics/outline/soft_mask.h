// For passes whose marks on the picture end softly.
#pragma once
#include "stage/graphics/pipeline.h"

namespace graphics {

// Has a mask drawn, as large as the picture and with its depth and stencil, and blurs it: by steps so wide, in
// hundredths of the picture's height, about five to each side. The material's pass "lay" then puts over the picture
// what it makes of the blurred mask, its _MainTex, and of the sharp one, _DepthRT.
void layMask(stage::CommandList& list, const stage::CameraTurn& turn, const stage::Asset<stage::Material>& material,
             float blurSize, const std::function<void()>& drawMask);

} // namespace graphics
