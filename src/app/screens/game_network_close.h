// The dialog about a lost connection, as the play flow needs it.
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

} // namespace app
