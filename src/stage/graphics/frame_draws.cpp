/*
 * Gathers draws in a deque that the app holds; appending leaves pointers to earlier entries valid.
 */
#include "stage/graphics/frame_draws.h"
#include "stage/scene/of_app.h"

namespace stage {

std::deque<FrameDraw>& frameDraws() {
    struct Asked {
        std::deque<FrameDraw> draws;
    };
    return ofApp<Asked>().draws;
}

void drawOnce(FrameDraw draw) { frameDraws().push_back(std::move(draw)); }

} // namespace stage
