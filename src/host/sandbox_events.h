// What the engine tells of a game on its way to the player.
#pragma once
#include "records/game_records.h"

namespace host {

// kLandscapeSensor is the sum of the two landscape values, 4 + 8.
ENUMERATION(eScreenOrientation, kPortrait = 1, kLandscapeLeft = 4, kLandscapeRight = 8, kLandscapeSensor = 12,
            kSensor = 15)
ENUMERATION(eNetworkCloseReason, kNone,
            // the server's
            kSvrUnknow, kSvrStop, kSvrHeartbeat, kSvrRecvError, kSvrReplace, kSvrKicked, kSvrAuthError,
            kSvrVersionIncompatible, kSvrRefuseAll,
            // our own
            kClientUnknow = 100, kClientCloseByPeer, kClientConnectTimeout, kClientHeartbeat, kClientRecvError,
            kClientTrafficExceed, kClientPlayerSpawnFailed, kClientUDPNetworkErr)

// The events in the order of the engine's codes, from 0 on: the code's name, the event's class with what it adds to its
// base, and the handlers of SandboxManager that hear of it.
#define SANDBOX_EVENTS(EVENT)                                                                                          \
    EVENT(kDownloadGame, SandboxEventDownloadGame, SandboxProgress, downloadGameHandler)                               \
    EVENT(kDownloadGameFailed, SandboxEventDownloadGameFailed, SandboxEvent, downloadGameFailedHandler)                \
    EVENT(kDownloadGameSuccess, SandboxEventDownloadGameSuccess, SandboxEvent, downloadGameSuccessHandler)             \
    EVENT(kLoadGameFailed, SandboxEventLoadGameFailed, SandboxEvent, loadGameFailedHandler)                            \
    EVENT(kLoadGameSuccess, SandboxEventLoadGameSuccess, SandboxEvent, loadGameSuccessHandler)                         \
    EVENT(kReadingMapProgress, SandboxEventReadingMap, SandboxProgress, readingMapHandler)                             \
    EVENT(kPreloadProgress, SandboxEventPreloadingMap, SandboxProgress, preloadingMapHandler)                          \
    EVENT(kClientConnected, SandboxEventClientConnected, SandboxEvent, clientConnetedHandler)                          \
    EVENT(kPlayGameFailed, SandboxEventPlayGameFailed, SandboxEvent, playGameFailedHandler)                            \
    EVENT(kPlayGameSuccess, SandboxEventPlayGameSuccess, SandboxOrientation, playGameSuccessHandler)                   \
    EVENT(kNetworkClose, SandboxEventNetworkClose, SandboxClosing, networkCloseHandler)                                \
    EVENT(kQuitGame, SandboxEventQuitGame, SandboxEvent, sandboxQuitHandler)                                           \
    EVENT(kPreloadFailed, SandboxEventPreloadFailed, SandboxEvent, preloadFailedHandler)                               \
    EVENT(kStartLANConn, SandboxEventStartLANConnect, SandboxEvent, startLANConnectHandler)                            \
    EVENT(kLANConnFailed, SandboxEventLANConnectionFailed, SandboxEvent, LANConnectionFailedHandler)                   \
    EVENT(kLANSendingMapProgress, SandboxEventLANSendingMap, SandboxProgress, LANSendingMapHandler)                    \
    EVENT(kLANSendingMapSuccess, SandboxEventLANSendingMapSuccess, SandboxEvent, LANSendingMapSuccessHandler)

enum class eEventType : int {
// Uses only the first column. The values follow from the position in the list: kDownloadGame is 0,
// kNetworkClose is 10. A row inserted or moved would shift all codes after it away from the
// engine's.
#define EVENT(code, Class, Base, handler) code,
    SANDBOX_EVENTS(EVENT)
#undef EVENT
};

// The base of all events. The classes derived from it differ in how they read arg0, so the three
// constructor arguments are the same for each of them.
struct SandboxEvent : records::EventData {
    SandboxEvent(eEventType eventType, stage::OptText gameID, int arg0)
        : gameID(std::move(gameID))
        , eventType(eventType)
        , arg0(arg0) {}

    // The engine tells of all games, also of one that was left for this one.
    bool isOf(const records::GameInfo& game) const { return !stage::hasText(gameID) || gameID == game.id; }

    // Absent or empty when the engine names no game; isOf then accepts the event for whatever game
    // it is asked about.
    stage::OptText gameID;
    eEventType eventType;
    // As the engine sent it. It is a percentage in SandboxProgress, a reason in SandboxClosing and
    // an orientation in SandboxOrientation; the plain events give it no meaning here.
    int arg0;
};

struct SandboxProgress : SandboxEvent {
    using SandboxEvent::SandboxEvent;
    // Handed on as it came, without being held to 0 to 100.
    int progress() const { return arg0; } // percent
};

struct SandboxClosing : SandboxEvent {
    using SandboxEvent::SandboxEvent;
    // The base is constructed first, so arg0 is already set when this is initialised, also through
    // the inherited constructor. The number is converted without a check: 1 gives kSvrUnknow, 101
    // gives kClientCloseByPeer.
    eNetworkCloseReason reason = eNetworkCloseReason(arg0);
};

// Has a constructor of its own, because the argument is checked. It keeps the parameters of the
// base, so the class made from the list can inherit it like any other.
struct SandboxOrientation : SandboxEvent {
    // Logs an argument that is no orientation and keeps the usual one.
    SandboxOrientation(eEventType eventType, stage::OptText gameID, int arg0);
    eScreenOrientation screenOrientation = eScreenOrientation::kLandscapeSensor;
};

// Makes one class for each row. The kNetworkClose row becomes SandboxEventNetworkClose, derived
// from SandboxClosing. The class does not fix its eventType: whoever creates an event has to pass
// the code that belongs to it. The list can be expanded only here, after all the bases it names
// are complete.
#define EVENT(code, Class, Base, handler)                                                                              \
    struct Class : Base {                                                                                              \
        using Base::Base;                                                                                              \
    };
SANDBOX_EVENTS(EVENT)
#undef EVENT

} // namespace host
