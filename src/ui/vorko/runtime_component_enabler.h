// In the desktop editor, some components work only while the game runs.
#pragma once
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/scene/scene_object.h"

namespace ui {

class RuntimeComponentEnabler : public stage::Component {
public:
    // Does nothing outside the editor.
    static void Add(stage::Component& component) {
        if (!settings::setting().IsElectronEditor) return;
        const auto enabler = component.object()->add<RuntimeComponentEnabler>();
        enabler->m_component = &component;
        enabler->follow(settings::runtimeValue().isRunning());
        settings::runtimeValue().OnRunningStateChanged.add({enabler, &RuntimeComponentEnabler::follow});
    }
    void onDestroy() override {
        settings::runtimeValue().OnRunningStateChanged.remove({this, &RuntimeComponentEnabler::follow});
    }

private:
    void follow(bool running) {
        if (m_component) m_component->setEnabled(running);
    }

    stage::Ref<stage::Component> m_component;
};

} // namespace ui
