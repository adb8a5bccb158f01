// The page of the phone app that lists the games, a card each, and what it shows until a game runs.
#pragma once
#include "client/demo/games.h"
#include "stage/core/event.h"
#include "stage/ui/button.h"
#include "stage/ui/scroll_view.h"
#include "stage/ui/text.h"
#include <map>

namespace client {

class Cover;

class HubPage : public stage::Script {
public:
    stage::Event<const Game&> chosen; // its card was tapped
    stage::Event<> left;              // the player does not want to wait any longer

    void fill(const std::vector<Game>& games);
    void greet(const std::string& player);

    enum class View { games, waiting, nothing };
    View view() const { return m_shown; }
    void showGames() { show(View::games); }
    void showWaiting(const Game& game);
    void hide() { show(View::nothing); }

    // Lies over the page, or over the game, until the player has read it. Asks for its texts in each language.
    void showMessage(std::function<std::string()> title, std::function<std::string()> text);
    const std::string& message() const { return m_messageTitle->text(); }
    void closeMessage();
    stage::Event<> messageClosed;

    // Where to tap. None of a game that is not listed.
    stage::Ref<stage::Button> card(const std::string& game) const;
    void scrollTo(const stage::Ref<stage::Button>& card); // so that all of it is seen
    stage::Ref<stage::Button> messageButton() const;      // none without a message

    void onWake() override;
    void onUpdate() override;

private:
    void addHead(const stage::Ref<stage::SceneObject>& parent);
    void addWaiting();
    void addMessage();
    void show(View view);

    View m_shown = View::nothing;
    stage::Ref<stage::SceneObject> m_games, m_waiting, m_waitingTexts, m_message;
    stage::Ref<stage::ScrollView> m_view;
    std::map<std::string, stage::Ref<stage::Button>> m_cards;
    stage::Ref<Cover> m_ground, m_waitingCover;
    stage::Ref<stage::Text> m_player, m_initial, m_waitingTitle, m_messageTitle, m_messageText;
    std::vector<stage::Ref<stage::Image>> m_dots;
    stage::Ref<stage::Button> m_messageButton;
};

} // namespace client
