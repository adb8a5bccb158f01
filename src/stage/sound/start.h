// Puts sound into an app.
#pragma once

namespace stage {

class App;

// After the effects it tells what the pointer does to colliders, and steps sound by unscaled time.
void startSound(App& app);

} // namespace stage
