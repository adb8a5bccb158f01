// The last second's frame rates of the game that is played, for a scene that wants to show them.
#pragma once
#include "diagnostics/fps_model.h"
#include "records/game_records.h"
#include "records/play_records.h"

namespace diagnostics {

class DisplayFPSModel : public stage::Script, public FrameRate {
public:
    DisplayFPSModel() : FrameRate(10) {}
    static stage::Ref<DisplayFPSModel> Instance(); // the one that woke last

    bool Active = false; // a game is played: this one, in this room
    std::optional<records::GameInfo> gameInfo;
    std::optional<records::PlayerHubRoomInfo> roomInfo;

    void onWake() override;
    void onStart() override;
    void onUpdate() override;

private:
    void begin();
    void end();
};

} // namespace diagnostics
