// Controls whose late step runs within the engine's late update, in step with the engine's own changes of them.
#pragma once
#include "foundation/sandbox_behaviour.h"
#include "stage/ui/input_field.h"
#include "stage/ui/scroll_view.h"

namespace ui {

template <class Control> class EnginePaced : public Control {
public:
    void onEnable() override {
        foundation::SandboxBehaviourManager::Instance().RegisterLateUpdate({this, &EnginePaced::lateUpdate});
        Control::onEnable();
    }
    void onDisable() override {
        foundation::SandboxBehaviourManager::Instance().UnregisterLateUpdate({this, &EnginePaced::lateUpdate});
        Control::onDisable();
    }
    void onLateUpdate() override {}

    DESCRIBE(EnginePaced, base(Control))

private:
    void lateUpdate() { this->lateStep(); }
};

using VorkoUIInputField = EnginePaced<stage::InputField>;
using VorkoUIScrollRect = EnginePaced<stage::ScrollView>;

} // namespace ui
