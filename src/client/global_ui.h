// The canvases on which the app shows its own screens, above everything that a game shows.
#pragma once

namespace client {

void addGlobalUi();

} // namespace client
