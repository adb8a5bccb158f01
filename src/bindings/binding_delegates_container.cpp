#include "bindings/binding_delegates_container.h"

namespace engine {

const std::vector<Registration>& BindingDelegatesContainer::all() {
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
    for (const auto& callback : all()) bridge::Entry(*callback.enter).call<void>(callback.function);
}

void BindingDelegatesContainer::disposeBindingDelegates() {
    for (const auto& callback : all()) bridge::Entry(*callback.leave).call<void>();
}

} // namespace engine
