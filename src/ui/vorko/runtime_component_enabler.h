// In the desktop editor, some components work only while the game runs.
#pragma once
#include "host/runtime_value.h"
#include "host/setting.h"
#include "stage/scene/scene_object.h"

namespace ui {

class RuntimeComponentEnabler : public stage::Component {
public:
    // Does nothing outside the editor.
    static void Add(stage::Component& component) {
        if (!host::setting().IsElectronEditor) return;
        const auto enabler = component.object()->add<RuntimeComponentEnabler>();
        enabler->m_component = &component;
        enabler->follow(host::runtimeValue().isRunning());
        host::runtimeValue().OnRunningStateChanged.add({enabler, &RuntimeComponentEnabler::follow});
    }
    void onDestroy() override {
        host::runtimeValue().OnRunningStateChanged.remove({this, &RuntimeComponentEnabler::follow});
    }

private:
    void follow(bool running) {
        if (m_component) m_component->setEnabled(running);
    }

    stage::Ref<stage::Component> m_component;
};

} // namespace ui
