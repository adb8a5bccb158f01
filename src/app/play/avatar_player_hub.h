// The wardrobe: a local map in which players dress their avatar. The hub's web page opens it.
#pragma once
#include "stage/scene/script.h"

namespace app {

class AvatarPlayerHub : public stage::Script {
public:
    void onStart() override;
    static void ShowAvatarSetting();
    void OnAcceptInvite() {} // the wardrobe stays open
};

} // namespace app
