// A button that opens one of the tools when it is tapped three times within a second.
#pragma once
#include "foundation/sandbox_behaviour.h"
#include "settings/setting.h"
#include "stage/ui/button.h"

namespace diagnostics {

class QuickTaps : public stage::Script {
public:
    stage::Ref<stage::Button> button;

    void onStart() override;
    void onUpdate() override;
    void OnButtonClicked();

protected:
    virtual void Open() = 0;

private:
    int m_counter = 0;
    bool m_startCalc = false; // the second runs
    float m_accTime = 0;      // since its first tap

    DESCRIBE(QuickTaps, button)
};

// Beside those of the other tools, at the screen's upper edge.
stage::Ref<stage::Button> addTriggerButton(const char* label);

// For testers alone, from the engine's first frame on.
template <class Trigger> void offerTrigger(const char* label) {
    foundation::SandboxBehaviourManager::Instance().RegisterStart([label] {
        if (!settings::setting().IsDebugQuickOpen) return;
        const auto button = addTriggerButton(label);
        button->object()->template add<Trigger>()->button = button;
    });
}

} // namespace diagnostics
