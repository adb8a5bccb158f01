/*
 * Builds the hub's page in code and switches between its views: the list of games, the waiting
 * page, or nothing. onWake makes the waiting page and the message, while fill makes the head and
 * the list, so it has to come before greet and scrollTo. A tap on a card, the closing cross and
 * the message's button end in the events chosen, left and messageClosed; what follows from the
 * first two is decided by whoever listens. The message is switched apart from the views and can
 * lie over each of them.
 */
#include "client/demo/hub_page.h"
#include "app/screens/look.h"
#include "app/screens/text_localization.h"
#include "client/demo/game_card.h"
#include "client/demo/phone_layers.h"
#include "client/demo/shelf.h"
#include "client/demo/words.h"
#include "stage/device/platform.h"
#include "stage/scene/resources.h"
#include "stage/ui/fitters.h"
#include "stage/ui/mask.h"

namespace client {

using namespace stage;
namespace look = app::look;
using look::Weight;
using namespace hub;

namespace {

// The first tints the ground behind the games, the second is the disc behind the player's initial.
constexpr Color darker{0.4f, 0.42f, 0.45f, 1}, sun{1, 0.79f, 0.36f, 1};
constexpr float margin = 32;

} // namespace

void HubPage::onWake() {
    m_ground = addCover(object());
    m_ground->darken(darker, 1);
    m_games = filling("Games", object());
    m_waiting = filling("Waiting", object());
    // On a canvas beside the page's own and not among the objects that show switches, so it can be
    // seen while a game runs and the page is hidden.
    m_message = addCanvas("Message", layer::message, object()->parent())->object();
    addWaiting();
    addMessage();
    hide();
}

// Meant for one call: it adds a head and a view each time and does not remove earlier ones.
void HubPage::fill(const std::vector<Game>& games) {
    constexpr float head = 128;

    const auto safe = look::safe(m_games);
    const auto top = look::part("Head", safe);
    // Anchors to the upper edge and spans the width: in a safe area 1000 wide the head is 936 wide
    // and 128 high.
    place(*top->component<RectTransform>(), {0, 1}, {margin, -head}, {1, 1}, {-margin, 0});
    addHead(top);

    const auto view = m_view = look::part("View", safe)->add<ScrollView>();
    view->object()->add<RectMask>();
    view->object()->add<Image>()->setColor({1, 1, 1, 0}); // feels finger and wheel between the cards
    // Takes what the head leaves: of a safe area 2000 high, 2000 - 128 - 32 = 1840.
    place(view->rect(), {0, 0}, {margin, margin}, {1, 1}, {-margin, -head});
    view->horizontal = false;
    const auto shelf = look::part("Shelf", view->object())->add<Shelf>();
    // Held at its upper edge, so when the fitter changes its height the shelf grows downwards and
    // the first cards stay in place.
    shelf->rect().setPivot({0.5f, 1});
    place(shelf->rect(), {0, 0}, {}, {1, 1}, {}); // so it hears when the view gets another size
    shelf->object()->add<SizeFitter>()->setVertical(FitMode::preferred);
    view->content = &shelf->rect();
    for (const Game& game : games) {
        // The second argument is true for the first game alone, as the map is filled below.
        const auto card = addCard(game, m_cards.empty(), shelf->object());
        // The lambda keeps its own copy of the game, so the caller's list may go. Were an id
        // listed twice, both cards would show but card would find the later one.
        card->clicked.add([this, game] { chosen(game); });
        m_cards[game.id] = card;
    }
}

void HubPage::addHead(const Ref<SceneObject>& parent) {
    constexpr float side = 56;

    const auto title = look::label("Title", parent, 52, Weight::semiBold, white, TextAnchor::middleLeft);
    app::localize(title, [] { return say("Games"); });
    title->rect().stretch();
    const auto face = look::picture("Face", parent, side);
    face->setSprite(loadAsset<Sprite>("Textures/Ui/Circle"));
    face->setColor(sun);
    place(face->rect(), {1, 0.5f}, {-side, -side / 2}, {1, 0.5f}, {0, side / 2});
    m_initial = look::label("Initial", face->object(), 28, Weight::semiBold, dark);
    m_initial->rect().stretch();
    m_player = look::label("Name", parent, 26, Weight::regular, soft, TextAnchor::middleRight);
    // Ends 72 left of the edge: 56 for the face and 16 between them.
    place(m_player->rect(), {0.5f, 0}, {}, {1, 1}, {-side - 16, 0});
}

void HubPage::greet(const std::string& player) {
    // Called each frame by the shell, so an unchanged name must cost nothing.
    if (m_player->text() == player) return;
    m_player->setText(player);
    // Takes code points off the front until the next one starts a character of its own. "Ada"
    // leaves "da", so the initial is the first 3 - 2 = 1 byte. An emoji whose second code point
    // comes back as 0 is taken whole. The loop relies on one entry for each code point; an empty
    // name gives an empty initial.
    std::string_view rest = player;
    for (const char32_t character : m_initial->settings().font->joined(codePoints(player))) {
        if (character && rest.size() < player.size()) break; // what is 0 belongs to the emoji before it
        takeCodePoint(rest);
    }
    m_initial->setText(player.substr(0, player.size() - rest.size()));
}

void HubPage::addWaiting() {
    m_waitingCover = addCover(m_waiting);
    m_waitingCover->darken(dark, 0.75f);
    const auto safe = m_waitingTexts = look::safe(m_waiting);

    m_waitingTitle = look::label("Title", safe, 60, Weight::semiBold, white, TextAnchor::lowerLeft);
    place(m_waitingTitle->rect(), {0, 0}, {2 * margin, 140}, {1, 0}, {-margin, 300});
    const auto text = look::label("Text", safe, 28, Weight::regular, soft, TextAnchor::middleLeft);
    app::localize(text, [] { return say("Finding you a seat"); });
    text->rect().setPivot({0, 0.5f});
    // Has no width of its own: both sides lie at 64. The fitter gives it the width of its text,
    // and the pivot at the left lets it grow to the right.
    place(text->rect(), {0, 0}, {2 * margin, 80}, {0, 0}, {2 * margin, 130});
    text->object()->add<SizeFitter>()->setHorizontal(FitMode::preferred);
    for (int i = 0; i < 3; ++i) {
        const auto dot = look::picture("Dot", text->object(), 12);
        dot->setSprite(loadAsset<Sprite>("Textures/Ui/Circle"));
        // Gives 18, 40 and 62, counted from the text's right edge, so the dots follow it in
        // whatever language. They are 12 wide, which leaves gaps of 10.
        const float left = 18 + 22 * float(i);
        place(dot->rect(), {1, 0.5f}, {left, -9}, {1, 0.5f}, {left + 12, 3});
        m_dots.push_back(dot);
    }

    const auto back = look::closeButton(safe, white);
    place(*back->object()->component<RectTransform>(), {1, 1}, {-margin - 56, -margin - 56}, {1, 1},
          {-margin, -margin});
    // Just reports the wish; the waiting page stays until the owner shows another view.
    back->clicked.add([this] { left(); });
}

void HubPage::addMessage() {
    const auto card = look::dialogCard(m_message);
    m_messageTitle = look::label("Title", card, 36, Weight::semiBold);
    m_messageText = look::label("Text", card, 28, Weight::regular, look::quietInk);
    m_messageButton = look::button("Button", look::buttonRow(card), look::Emphasis::high);
    app::localize(look::labelOf(m_messageButton), [] { return say("OK"); });
    m_messageButton->clicked.add([this] { closeMessage(); });
    m_message->setActive(false);
}

void HubPage::showWaiting(const Game& game) {
    // The game is captured by value, as its name is asked for again when the language changes.
    app::localize(m_waitingTitle, [game] { return game.name(); });
    showGame(m_waitingCover, game);
    show(View::waiting);
}

// A second message takes the place of the first without messageClosed being raised for that one.
void HubPage::showMessage(std::function<std::string()> title, std::function<std::string()> text) {
    app::localize(m_messageTitle, std::move(title));
    app::localize(m_messageText, std::move(text));
    m_message->setActive(true);
    m_waitingTexts->setActive(false);
}

void HubPage::closeMessage() {
    // Without this, closing when there is no message would still raise the event.
    if (!m_message->activeSelf()) return;
    m_message->setActive(false);
    m_waitingTexts->setActive(true);
    // Last, so a listener may show the next message; raised any earlier, the lines above would
    // hide that one again.
    messageClosed();
}

Ref<Button> HubPage::card(const std::string& game) const {
    const auto found = m_cards.find(game);
    return found == m_cards.end() ? nullptr : found->second;
}

void HubPage::scrollTo(const Ref<Button>& card) {
    // Card and view are compared in the view's own coordinates, whatever the canvas's scale.
    const Matrix4 toView = m_view->object()->worldToLocal();
    const auto corners = card->rect().worldCorners();
    const float low = toView.point(corners[0]).y, high = toView.point(corners[2]).y;
    const Rect view = m_view->rect().rect();
    const float above = high - view.max().y, below = view.y - low;
    // A card whose top is at 700 in a view that ends at 600 scrolls by -100; one that reaches 50
    // below the lower edge scrolls by 50. If it sticks out at both ends, the top wins. A card that
    // is seen whole moves nothing.
    if (above > 0 || below > 0) m_view->scrollBy(Axis::vertical, above > 0 ? -above : below);
}

Ref<Button> HubPage::messageButton() const { return m_message->activeSelf() ? m_messageButton : nullptr; }

void HubPage::show(View view) {
    m_shown = view;
    m_ground->object()->setActive(view == View::games);
    m_games->setActive(view == View::games);
    m_waiting->setActive(view == View::waiting);
}

void HubPage::onUpdate() {
    if (m_shown != View::waiting) return;
    // Unscaled, so the dots go on when the game's clock is slowed or stopped.
    const double time = platform().clock.unscaledTime;
    // A wave that runs along the dots, each one radian behind the last. The opacity goes from 0.25
    // to 1 and is about 0.44 halfway through the sine; squaring keeps the dots dim for longer than
    // bright. A round takes 2π / 5, about 1.26 seconds.
    for (std::size_t i = 0; i < m_dots.size(); ++i)
        m_dots[i]->setColor(
            {1, 1, 1, 0.25f + 0.75f * std::pow(0.5f + 0.5f * float(std::sin(time * 5 - double(i))), 2.f)});
}

} // namespace client
