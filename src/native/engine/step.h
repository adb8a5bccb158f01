// What the engine does in its steps. Whatever arrives is put off to the next step, so that our side may call any entry
// at any time, also from inside a callback.
#pragma once
#include "native/engine/object.h"

namespace standin {

// In the order in which a step does them, between the callbacks mirelUpdate and mirelLateUpdate.
enum class Phase { world, messages, play, services };

// Any thread may put something off. Of the phase `play` one action runs a step, of the others all that wait.
void atNextStep(Phase phase, std::function<void()> action);

// The object behind ssMirelApi; null while the engine is not initialised.
sBindingBase* hostApi();

} // namespace standin
