// Stands in the play-game flow's place, in both of its roles, and keeps what it was told last.
#pragma once
#include "app/play/play_game.h"

// A test fills game, room and squadPlay for the code that reads them, and looks into event and
// accepted afterwards. Single player games and observers leave no trace here.
struct RecordedFlow : app::ISandboxPlayGameListener, app::IPlayGameStateMachine {
    const std::optional<records::GameInfo>& gameInfo() const override { return game; }
    const std::optional<records::PlayerHubRoomInfo>& roomInfo() const override { return room; }
    bool isSquadPlayGame() const override { return squadPlay; }
    void OnAcceptGameInvitation(const records::InviteMsg& invitation, const stage::OptText& uiStack) override {
        // Joined without a separator, so "r1" and "[]" give "r1[]". Both must hold a value.
        accepted = *invitation.roomID + *uiStack;
    }
    void PlaySinglePlayerGame(const records::GameInfo&) override {}
    void RegisterObserver(app::IPlayGameObserver*) override {}
    void receiveEvent(const app::PlayEvent& eventData) override { event = eventData; }
    // Needs an event that was received before. If it is of another type than T, the cast throws
    // std::bad_cast and the test fails.
    template <class T> const T& got() const { return dynamic_cast<const T&>(*event); }

    std::optional<records::GameInfo> game;
    std::optional<records::PlayerHubRoomInfo> room;
    app::PlayEvent event;
    std::string accepted;
    bool squadPlay = false;
};
