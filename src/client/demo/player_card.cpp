/*
 * Builds the phone's card of a player once, in `onWake`, and leaves it hidden. `show` fills the
 * same parts anew for each person and then switches the canvas on; `close`, also called by a tap
 * on the veil around the card, switches it off. Whether the canvas is active is the only record of
 * whether the card is shown.
 */
#include "client/demo/player_card.h"
#include "app/screens/text_localization.h"
#include "client/demo/game_card.h"
#include "client/demo/phone_layers.h"
#include "client/demo/words.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/texture.h"
#include "stage/scene/resources.h"
#include "stage/ui/soft_mask.h"

namespace client {

using namespace stage;
using namespace hub;
namespace look = app::look;
using look::Weight;

namespace {

constexpr float width = 520, height = 452, coverHeight = 208, faceSide = 168;
constexpr Color ember{0.82f, 0.39f, 0, 1}, calm{0.78f, 0.85f, 0.97f, 1};

// Cuts off what is put into it.
Ref<SceneObject> frame(const Ref<Image>& shape) {
    // The image itself is switched off and lends its shape to the mask; the returned object is the
    // parent for what is to be cut.
    shape->setEnabled(false);
    shape->object()->add<SoftMask>();
    return shape->object();
}

Ref<Image> disc(const char* name, const Ref<SceneObject>& parent, float side) {
    const auto disc = look::picture(name, parent, side);
    disc->setSprite(loadAsset<Sprite>("Textures/Ui/Circle"));
    return disc;
}

} // namespace

void PlayerCard::onWake() {
    m_canvas = addCanvas("Player", layer::card, object())->object();
    const auto veil = filling("Beside", m_canvas);
    look::addVeil(veil);
    const auto beside = veil->add<Button>();
    beside->setTransition(Transition::none);
    beside->clicked.add([this] { close(); });

    const auto card = look::plate("Card", m_canvas, white, 32);
    card->rect().setSizeDelta({width, height});
    const auto picture = frame(look::fillPlate(filling("Picture", card->object()), white, 32));
    m_cover = addCover(picture);
    place(m_cover->rect(), {0, 1}, {0, -coverHeight}, {1, 1}, {});

    const auto ring = disc("Ring", card->object(), faceSide + 16);
    // Puts the ring's middle on the cover's lower edge: 452 / 2 - 208 = 18 above the middle of the
    // card.
    ring->rect().setAnchoredPosition({0, height / 2 - coverHeight});
    m_face = filling("Face", frame(disc("Circle", ring->object(), faceSide)))->add<RawImage>();

    // A line is 1.4 times its letter size high. The name reaches from 86 to 142 and so stays below
    // the ring, whose lowest point is at 152.
    const auto line = [&](const char* name, int size, Weight weight, const Color& color, float bottom) {
        const auto text = look::label(name, card->object(), size, weight, color);
        place(text->rect(), {0, 0}, {32, bottom}, {1, 0}, {-32, bottom + float(size) * 1.4f});
        look::shrinkToFit(text, 18);
        return text;
    };
    m_name = line("Name", 40, Weight::semiBold, look::ink, 86);
    m_game = line("Game", 28, Weight::regular, look::quietInk, 40);
    m_canvas->setActive(false);
}

void PlayerCard::show(const Person& person, BytesView face, const std::optional<Game>& game) {
    const auto picture = makeAsset<Texture>(1, 1);
    loadImage(*picture, face);
    m_face->setTexture(picture);
    m_name->setText(person.name);
    // The game is captured by value, since the text's function may be called after `show` has
    // returned.
    app::localize(m_game, [game] { return game ? format(say("Playing {0}"), game->name()) : say("Not in a game"); });
    m_game->setColor(game ? ember : look::quietInk);
    if (game) {
        showGame(m_cover, *game);
    } else {
        m_cover->show({});
        m_cover->setColor(calm);
    }
    m_canvas->setActive(true);
}

bool PlayerCard::close() {
    // Has to be read before the canvas is switched off, or the answer would always be false.
    const bool shown = isShown();
    m_canvas->setActive(false);
    return shown;
}

} // namespace client
