// The play-game flow as the rest of the client sees it. The flow puts itself into `PlayerHubManager` when it wakes.
#pragma once
#include "records/play_events.h"
#include <memory>

namespace app {

// Shared: whoever hears of an event may keep it and hand it on later.
using PlayEvent = std::shared_ptr<records::EventData>;

// Hears how the flow shows and closes the view of the game.
class IPlayGameObserver {
public:
    virtual ~IPlayGameObserver() = default;
    virtual void CloseNativeInvitationPlayGame() = 0;
    virtual void CloseNativePlayGame() = 0;                 // back to the home page
    virtual void CloseNativePlayGameStayInGameDetail() = 0; // back to the game's page
    virtual void ShowEngine(bool landscape) = 0;
};

class ISandboxPlayGameListener {
public:
    virtual ~ISandboxPlayGameListener() = default;
    virtual void OnAcceptGameInvitation(const records::InviteMsg& invitation, const stage::OptText& uiStack) = 0;
    virtual void PlaySinglePlayerGame(const records::GameInfo& game) = 0;
    virtual void RegisterObserver(IPlayGameObserver* observer) = 0; // in the place of the former one
    virtual void receiveEvent(const PlayEvent& eventData) = 0;
};

class IPlayGameStateMachine {
public:
    virtual ~IPlayGameStateMachine() = default;
    virtual const std::optional<records::GameInfo>& gameInfo() const = 0;
    virtual const std::optional<records::PlayerHubRoomInfo>& roomInfo() const = 0;
    virtual bool isSquadPlayGame() const = 0;
    virtual void receiveEvent(const PlayEvent& eventData) = 0;
};

} // namespace app
