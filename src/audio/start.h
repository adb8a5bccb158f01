// Lets games be heard.
#pragma once

namespace stage {
class App;
}

namespace audio {

void startAudio(stage::App& app);

} // namespace audio
