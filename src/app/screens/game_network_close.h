// Tells the player why the connection to a game was lost, and lets him leave it or connect again.
#pragma once
#include "app/screens/pop_up_dialog.h"
#include "host/sandbox_events.h"

namespace app {

class IGameNetworkClose {
public:
    virtual ~IGameNetworkClose() = default;
    virtual void showDialog(host::eNetworkCloseReason reason, PopUpDialog::Action confirm,
                            PopUpDialog::Action cancel) = 0;
    virtual void DestroyDialog() = 0; // if it is open

    // Whether the room is lost too.
    static bool unrecoverableError(host::eNetworkCloseReason reason) {
        return reason < host::eNetworkCloseReason(10) || reason == host::eNetworkCloseReason::kClientPlayerSpawnFailed;
    }
};

class GameNetworkClose : public stage::Script, public IGameNetworkClose {
public:
    static std::string getMessage(host::eNetworkCloseReason reason);

    void onWake() override;
    void onStart() override;
    void onDestroy() override;
    void showDialog(host::eNetworkCloseReason reason, PopUpDialog::Action confirm, PopUpDialog::Action cancel) override;
    void DestroyDialog() override;

private:
    void OnRunningStateChanged(bool running);

    std::vector<stage::Ref<stage::SceneObject>> mDialogs;
};

} // namespace app
