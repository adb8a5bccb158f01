// Serves what the engine asks of a renderer.
#pragma once

namespace stage {
class App;
}

namespace render_host {

void startRenderHost(stage::App& app);

} // namespace render_host
