#pragma once
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "ui/sandbox/ui_runtime.h"

namespace diagnostics {

// Makes a developer's window from its template, beside the sandbox UI: what hides that leaves the windows.
template <class Manager> stage::Ref<Manager> openWindow(const std::string& path) {
    const auto window = stage::loadAsset<stage::Template>(path);
    return stage::copy(window->root.get(), ui::UiRuntime::Instance()->UiRoot)->template component<Manager>();
}

} // namespace diagnostics
