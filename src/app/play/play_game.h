// The play-game flow as the rest of the client sees it. The flow puts itself into `PlayerHubManager` when it starts.
#pragma once
#include "records/play_events.h"
#include <memory>

namespace app {

// Shared: whoever hears of an event may keep it and hand it on later.
using PlayEvent = std::shared_ptr<records::EventData>;

class ISandboxPlayGameListener {
public:
    virtual ~ISandboxPlayGameListener() = default;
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
