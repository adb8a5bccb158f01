/*
 * Builds a game's card from a plate, a masked cover, two texts, at most one tag and a button. A
 * cover is made by addCover and filled by showGame, in this order. Texts are handed over as
 * functions, not as fixed strings, so they can be asked for again in another language.
 */
#include "client/demo/game_card.h"
#include "app/screens/text_localization.h"
#include "client/demo/words.h"
#include "stage/scene/resources.h"
#include "stage/ui/fitters.h"
#include "stage/ui/soft_mask.h"

namespace client::hub {

using namespace stage;
namespace look = app::look;
using look::Weight;

namespace {

constexpr Color coral{0.91f, 0.36f, 0.31f, 1}, sea{0.16f, 0.55f, 0.6f, 1};
constexpr float tagInset = 12, tagHeight = 30;

// The lambda keeps the bare pointer, so `text` must outlive it; both callers pass literals.
void addTag(const Ref<SceneObject>& card, const char* text, const Color& color) {
    const auto plate = look::plate("Tag", card, color, tagHeight / 2);
    plate->setRaycastTarget(false);
    const auto label = look::label("Text", plate->object(), 18, Weight::semiBold, white);
    app::localize(label, [text] { return say(text); });
    // With the pivot at its top right corner, the tag grows to the left as the fitter widens it,
    // and its right edge stays put.
    plate->rect().setPivot({1, 1});
    place(plate->rect(), {1, 1}, {-tagInset, -tagInset - tagHeight}, {1, 1}, {-tagInset, -tagInset});
    plate->object()->add<HorizontalLayout>()->setPadding({.left = 12, .right = 12});
    plate->object()->add<SizeFitter>()->setHorizontal(FitMode::preferred);
}

} // namespace

Ref<Button> addCard(const Game& game, bool wide, const Ref<SceneObject>& parent) {
    const auto card = look::plate(game.id.c_str(), parent, dusk, 24);
    const auto picture = filling("Picture", card->object());
    const auto shape = look::fillPlate(picture, white, 24);
    shape->setEnabled(false);
    picture->add<SoftMask>();
    const auto cover = addCover(picture);
    cover->setRaycastTarget(false);
    cover->darken(dark, wide ? 0.5f : 0.65f);
    showGame(cover, game);

    const auto players = look::label("Players", card->object(), 19, Weight::regular, soft, TextAnchor::lowerLeft);
    // The count is copied, so the text does not depend on `game` after this call.
    app::localize(players,
                  [count = game.players] { return count ? format(say("{0} playing"), count) : say("Be the first"); });
    place(players->rect(), {0, 0}, {18, 12}, {1, 0}, {-12, 42});
    const auto title =
        look::label("Title", card->object(), wide ? 32 : 23, Weight::semiBold, white, TextAnchor::lowerLeft);
    app::localize(title, [game] { return game.name(); });
    place(title->rect(), {0, 0}, {18, 38}, {1, 1}, {-12, -tagInset - tagHeight}); // what is long stays below the tag
    look::shrinkToFit(title, 18);
    // Full comes first: with 8 of 8 seats taken, a game with a squad gets no group tag.
    if (game.isFull())
        addTag(card->object(), "Full", coral);
    else if (!game.squad.empty())
        addTag(card->object(), "Group", sea);

    const auto button = card->object()->add<Button>();
    button->setTargetGraphic(cover);
    return button;
}

Ref<Cover> addCover(const Ref<SceneObject>& parent) {
    const auto cover = filling("Cover", parent)->add<Cover>();
    cover->setColor(dusk);
    return cover;
}

void showGame(const Ref<Cover>& cover, const Game& game) {
    const auto picture = loadAsset<Texture>("demo/covers/" + game.id);
    // Making the lower levels needs the pixels on the CPU, so it is done only while they are
    // readable.
    if (picture && picture->readable()) picture->apply(Texture::LowerLevels::make, CpuCopy::drop);
    cover->show(picture, game.focus);
    // The cover multiplies this colour into the picture, so white leaves it as it is.
    cover->setColor(cover->texture() ? white : dusk);
}

} // namespace client::hub
