// Work for the engine that is asked for outside its frame: a backend's answer, a call of the hub page.
#pragma once
#include "foundation/sandbox_behaviour.h"
#include <functional>

namespace foundation {

// Stands in a scene. Several of them share the one queue of the app.
class MirelApiCallingManager : public SandboxBehaviour {
public:
    using Command = std::function<void()>;

    // From any thread. The command runs in the next sandbox frame, in the order of pushing; one that a command pushes
    // runs in the same frame.
    static void PushCommand(Command command);

    // A command that throws ends the round; those behind it run in the next frame.
    void SandboxUpdate() override;
};

} // namespace foundation
