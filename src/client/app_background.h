// The picture behind the app's own screens, from the end of one game until the next runs.
#pragma once

namespace client {

void addAppBackground();

} // namespace client
