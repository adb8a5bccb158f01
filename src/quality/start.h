// Serves what the engine asks and says of how good the picture is.
#pragma once

namespace stage {
class App;
}

namespace quality {

void startQuality(stage::App& app);

} // namespace quality
