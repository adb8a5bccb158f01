#pragma once

namespace engine {

// Registers the callbacks of all families with the engine: each once, in the order of the lists.
struct BindingDelegatesContainer {
    static void initBindingDelegates();    // right after the engine was initialised
    static void disposeBindingDelegates(); // right after it was told to quit; in the same order
};

} // namespace engine
