// What the engine asks for with its sounds, in two families of callbacks.
#pragma once

namespace audio {

void serveRenderApi(); // sources, listeners and loudness
void serveHostApi();   // banks and events

} // namespace audio
