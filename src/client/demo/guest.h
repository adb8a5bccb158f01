// A player at the phone, who taps a game, looks at it and leaves it with the back key.
#pragma once
#include "client/demo/host_shell.h"

namespace client {

class Guest : public stage::Script {
public:
    stage::Ref<HostShell> phone;
    bool meetsOthers = true; // on his tour; not where something lies over the game's menu

    // Each station of his way, in a few words; and what there is to see by its name, once it is drawn.
    stage::Event<const std::string&> reached, saw;

    void play(std::string game) { run(only(std::move(game))); }
    void leave() { run(goBack()); }
    void playAll() { run(tour()); } // one after the other

    bool plays() const { return phone->plays(); }
    bool isInHub() const { return phone->page->view() == HubPage::View::games && !phone->game(); }
    bool done() const { return m_done; }                     // has seen what he wanted to
    const std::string& failure() const { return m_failure; } // why no game comes; empty while one may
    void giveUp(std::string why) { m_failure = std::move(why); }

private:
    stage::Routine<> only(std::string game);
    stage::Routine<> enter(std::string game);
    stage::Routine<> stay(double seconds); // at least
    std::string refusal() const;           // the message of the phone, or that of the client
    stage::Routine<> tour();
    stage::Routine<> openHub();
    stage::Routine<> lookAtStart();
    stage::Routine<> waitFor(std::function<bool()> event);  // not for ever
    template <class T> stage::Routine<stage::Ref<T>> see(); // waits until there is one
    stage::Routine<> changeLanguage();
    stage::Routine<> chooseName();
    stage::Routine<> meetOthers(std::string game);
    stage::Routine<> lookAtMenu(std::string name);
    stage::Routine<> lookAtLobby();
    stage::Routine<> changeRoom();
    stage::Routine<> look(std::string name, double seconds);
    stage::Routine<> show(std::string name);
    stage::Routine<> layout();
    stage::Routine<> tap(stage::Ref<stage::Selectable> control);
    void tapTwice(); // in the middle of the screen
    stage::Routine<> turnPhone();
    // On the phone's keyboard, in the place of what the field has. It stays open.
    stage::Routine<> write(stage::Ref<stage::InputField> field, std::string text);
    stage::Routine<> goBack();

    bool m_done = false;
    std::string m_failure;
};

} // namespace client
