// Nothing is played. Requests begin a play here, and every play ends here.
#pragma once
#include "app/play/play_game_state.h"

namespace app {

class PlayGameIdleState : public PlayGameStateBehaviour {
public:
    PlayGameIdleState();

private:
    void entered(const PlayEvent& event) override;
    void left(const PlayEvent& event) override;
    void OnPlayGameSuccess(const std::shared_ptr<host::SandboxEventPlayGameSuccess>& event);
    void UpdatePendingState();

    // Waits until the engine has ended the preparation.
    std::shared_ptr<records::CloseNativePlayEvent> m_close;
};

} // namespace app
