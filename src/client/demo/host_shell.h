// The phone app around the client, which this program plays itself where there is none. It signs a player in and has a
// page of games; the client plays what is tapped there.
#pragma once
#include "client/demo/chat.h"
#include "client/demo/handset.h"
#include "client/demo/hub_page.h"
#include "client/demo/keyboard.h"
#include "client/demo/player_card.h"
#include "client/demo/wishes.h"

namespace client {

class HostShell : public stage::Script {
public:
    stage::Ref<HubPage> page;
    stage::Ref<Keyboard> keyboard;
    stage::Ref<Chat> chat;       // once somebody offers it
    stage::Ref<PlayerCard> card; // of somebody whose face was tapped
    stage::Ref<Wishes> wishes;
    stage::Ref<Handset> handset;
    std::vector<Game> games; // that are on it

    // The game that the client plays or gets ready; none while the player is in the hub.
    const std::optional<Game>& game() const { return m_game; }
    bool plays() const { return m_game && page->view() == HubPage::View::nothing; }
    void begin(std::string game) { run(beginWith(std::move(game))); } // as soon as there is the page of games

    // On a desk, with real keys beside it. Only a game may have it stand there.
    void lieOnDesk();

    // What lies on top goes, be it the phone's or the client's; in a game the client asks whether to leave it.
    void goBack();

    // The client's dialogs come by their codes.
    void showDialog(const stage::OptText& code);
    // The player changes the phone's language, as "zh_CN".
    void speak(const std::string& language);
    // Rays of light meet only meshes that stay in memory, as those of games need not.
    void keepMeshes();

    void onWake() override;
    void onUpdate() override;

private:
    void play(const Game& game);
    stage::Routine<> beginWith(std::string game);
    stage::Routine<> followMap(std::string map);
    void onReady();
    stage::Routine<> lie();
    void openHub();
    void onRunningStateChanged(bool running);
    void followTo(const stage::OptText& game);
    void showCard(const std::string& user);
    void receive(const std::string& msg, const stage::OptText& info);
    void onMessageClosed();

    std::optional<Game> m_game;
    bool m_clientWaits = false; // for the answer to a dialog
};

// Begins with the client's next frame, and outlasts its scenes. The player is the one of the command line, if that has
// one. Unless it says otherwise, the backend is sought on this machine, and the app is the official edition. Without an
// engine a not-found error.
stage::Ref<HostShell> playHostShell(const std::string& edition = {});

} // namespace client
