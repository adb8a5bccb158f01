#include "stage/graphics/frame_draws.h"
#include "stage/scene/of_app.h"

namespace stage {

std::vector<FrameDraw>& frameDraws() {
    struct Asked {
        std::vector<FrameDraw> draws;
    };
    return ofApp<Asked>().draws;
}

void drawOnce(FrameDraw draw) { frameDraws().push_back(std::move(draw)); }

} // namespace stage
