/*
 * Carries the closing of the editor and its changes of focus to the stage's app and event system.
 */
#include "host_api/ss_mirel_api.h"
#include "stage/scene/app.h"
#include "stage/ui/event_system.h"
#include "ui/sandbox/ui_runtime.h"

namespace host_api {

void ssMirelApi::ssIdeClosed(bool closed) {
    if (closed) stage::App::current().quit();
}

void ssMirelApi::updateUiFocus(int platformId, bool focus) {
    const auto widget = ui::UiRuntime::getControl(platformId);
    if (!widget) return;
    // Losing focus clears the selection only while this widget still holds it, so a late call for
    // one widget cannot unselect another.
    const auto events = stage::EventSystem::current();
    if (focus)
        events->select(widget->gameObject());
    else if (events->selected() == widget->gameObject())
        events->select(nullptr);
}

} // namespace host_api
