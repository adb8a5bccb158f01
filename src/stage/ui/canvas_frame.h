// What the UI does in each frame.
#pragma once

namespace stage {

class CommandList;

// Gives all canvases their place and makes the meshes that have changed.
void prepareCanvases();
// Those that lie on the screen, by their sorting order.
void drawOverlays(CommandList& list);

} // namespace stage
