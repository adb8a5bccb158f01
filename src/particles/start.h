// Shows the effects of games.
#pragma once

namespace stage {
class App;
}

namespace particles {

void startParticles(stage::App& app);

} // namespace particles
