// What the UI does in each frame.
#pragma once

namespace stage {

class CommandList;

// To screen, cameras and scalers.
void fitCanvases();
// Does so once more, works out the layouts, and makes the meshes that have changed.
void prepareCanvases();
// For what lies on the screen itself: units are pixels from the lower left corner.
void lookAtScreen(CommandList& list);
// Those that lie on the screen, by their sorting order.
void drawOverlays(CommandList& list);

} // namespace stage
