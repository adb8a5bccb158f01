// Registers the callbacks of all families with the engine: each once, in the order of the lists.
#pragma once
#include "bridge/callback.h"

namespace engine {

struct BindingDelegatesContainer {
    static void initBindingDelegates();    // right after the engine was initialised
    static void disposeBindingDelegates(); // right after it was told to quit; in the same order
    static const std::vector<Registration>& all();
};

// One for each list with callbacks; see bindings/collect.h.
void addVorkoUiCallbacks(std::vector<Registration>& all);
void addRenderApiCallbacks(std::vector<Registration>& all);
void addGizmoApiCallbacks(std::vector<Registration>& all);
void addHostApiCallbacks(std::vector<Registration>& all);

} // namespace engine
