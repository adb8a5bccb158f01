// Puts effects into an app.
#pragma once

namespace stage {

class App;

// Between late updates and drawing it steps, by scaled time: animators, timelines, videos, particles, trails.
void startEffects(App& app);

} // namespace stage
