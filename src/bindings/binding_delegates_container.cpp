/*
 * Joins the registrations of four lists into one and walks it to register the callbacks with the
 * engine or to take them back.
 */
#include "bindings/binding_delegates_container.h"
#include "bridge/callback.h"

namespace engine {

// One for each list with callbacks; see bindings/collect.h.
void addVorkoUiCallbacks(std::vector<Registration>& all);
void addRenderApiCallbacks(std::vector<Registration>& all);
void addGizmoApiCallbacks(std::vector<Registration>& all);
void addHostApiCallbacks(std::vector<Registration>& all);

static const std::vector<Registration>& allCallbacks() {
    // Built on the first call and kept, so both walks see the same entries in the same order.
    static const auto list = [] {
        std::vector<Registration> all;
        addVorkoUiCallbacks(all);
        addRenderApiCallbacks(all);
        addGizmoApiCallbacks(all);
        addHostApiCallbacks(all);
        return all;
    }();
    return list;
}

void BindingDelegatesContainer::initBindingDelegates() {
    // The register entry receives the function that the engine is to call; the unregister entry
    // below takes nothing.
    for (const auto& callback : allCallbacks()) bridge::Entry(*callback.enter).call<void>(callback.function);
}

void BindingDelegatesContainer::disposeBindingDelegates() {
    for (const auto& callback : allCallbacks()) bridge::Entry(*callback.leave).call<void>();
}

} // namespace engine
