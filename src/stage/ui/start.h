// Puts the UI into an app: places and meshes at the end of each frame's work, overlays on the finished picture.
#pragma once

namespace stage {

class App;

void startUi(App& app);

} // namespace stage
