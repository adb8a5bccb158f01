// The hub's short message: a banner that comes, stays for some seconds and goes.
#pragma once
#include "stage/effects/animator.h"
#include "stage/ui/text.h"

namespace app {

class UiPlayerHubMessage : public stage::Script {
public:
    stage::Ref<stage::Text> m_messageText;

    void ShowMessage(const std::string& text);
    void OnAnimationFinish();
    bool finished = false; // the banner has gone again

private:
    DESCRIBE(UiPlayerHubMessage, m_messageText, operation(OnAnimationFinish))
};

stage::Ref<UiPlayerHubMessage> addPlayerHubMessage(const stage::Ref<stage::SceneObject>& parent);

} // namespace app
