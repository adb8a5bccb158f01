// What the UI does in each frame.
#pragma once
#include <limits>

namespace stage {

class CommandList;

// From this sorting order on, canvases are the phone's own, like its keyboard. They are drawn when the frame is over:
// the player sees them, and the app does not find them on its screen.
inline constexpr int ofPhone = std::numeric_limits<int>::max() - 99;

// To screen, cameras and scalers.
void fitCanvases();
// Does so once more, works out the layouts, and makes the meshes that have changed.
void prepareCanvases();
// For what lies on the screen itself: units are pixels from the lower left corner.
void lookAtScreen(CommandList& list);
// Those that lie on the screen, by their sorting order. First the app's, and then the phone's.
void drawOverlays(CommandList& list);
void drawPhone();

} // namespace stage
