// No play is open. Every play ends here, and the next one begins from here, as soon as the engine has left the last.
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

    // What waits for the engine: the request to play next, or else the close of the last play.
    PlayEvent m_next;
    std::shared_ptr<records::CloseNativePlayEvent> m_close;
};

} // namespace app
