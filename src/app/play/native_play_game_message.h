// Between the host shell and the play-game flow: checks what the player wants to play and hands it to whoever plays it,
// and tells the host shell how the flow shows and closes the game. Stands on the object that the host shell talks to.
#pragma once
#include "app/play/play_game.h"
#include "stage/scene/script.h"

namespace app {

using stage::OptText;

enum class eNativeMessage : std::int32_t;

class NativePlayGameMessage : public stage::Script, public IPlayGameObserver {
public:
    void onStart() override;

    // What cannot be played as it stands is answered with an error.
    void OnPlayEvent(const records::PlayTeamGameEvent& event);
    void OnPlayEvent(const records::SquadPlayGameEvent& event);
    void OnPlayEvent(const records::PlayHomesteadEvent& event);
    void OnPlayEvent(const records::PlayGameWithRoomInfoEvent& event);
    void OnPlayEvent(const records::SquadTickRoomInfoEvent& event);

    // The host shell calls these by name, without the engine: the same as JSON. A team game may also come as the hub's
    // web page calls it: [{"gameDetail", "privacy"}, {"uiStack"}].
    void OnPlayTeamGame(const OptText& msgInfo);
    void OnPlaySquadGame(const OptText& msgInfo);
    void OnPlayHomeStead(const OptText& msgInfo);
    void OnJoinRoom(const OptText& msgInfo);

    void CloseNativeInvitationPlayGame() override { close(); }
    void CloseNativePlayGame() override { close(); }
    void CloseNativePlayGameStayInGameDetail() override { close(); }
    void ShowEngine(bool landscape) override;

private:
    void close();

    DESCRIBE(NativePlayGameMessage, called(OnPlayTeamGame, "onNativePlayTeamGame"),
             called(OnPlaySquadGame, "onNativePlaySquad"), called(OnPlayHomeStead, "onNativePlayHomestead"),
             called(OnJoinRoom, "onNativeJoinRoom"))
};

} // namespace app
