#include "stage/graphics/frame_draws.h"

namespace stage {

std::vector<FrameDraw>& frameDraws() {
    static std::vector<FrameDraw> draws;
    return draws;
}

void drawOnce(FrameDraw draw) { frameDraws().push_back(std::move(draw)); }

} // namespace stage
