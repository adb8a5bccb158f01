// The phone app's page of games, as players see it.
#include "app/screens/start.h"
#include "client/demo/hub_page.h"
#include "client/global_ui.h"
#include "stage/effects/start.h"
#include "stage/scene/layers.h"
#include "stage/ui/event_system.h"
#include "stage/ui/input_module.h"
#include "stage/ui/start.h"
#include "support/app.h"

namespace {

// The page is made in the constructor's body and not where it is declared, as the UI has to be
// started first. games and root are ready by then.
class HubPageTest : public AppTest {
protected:
    HubPageTest() {
        stage::startUi(app);
        stage::startEffects(app);
        root->layer = stage::layerNumber("UI");
        page = newPage();
    }

    // Also makes the second page with which LooksAfterAnotherScreenAsOnAFreshStart compares the
    // first.
    stage::Ref<client::HubPage> newPage() const {
        const auto page = client::addCanvas("Hub", 2000, root)->object()->add<client::HubPage>();
        page->fill(games);
        page->greet("Mira");
        page->showGames();
        return page;
    }

    const std::vector<client::Game> games = client::demoGames(platform.facts.assetFolder);
    const stage::Ref<stage::SceneObject> root = stage::newObject("Phone");
    stage::Ref<client::HubPage> page;
};

// On phones and tablets, however they are held.
TEST_F(HubPageTest, ShowsEveryGameWhole) {
    for (const stage::Int2 size : {stage::Int2{720, 1280}, {1280, 720}, {1080, 2340}, {2340, 1080}, {768, 1024}}) {
        platform.screen.resize(size);
        step(2);
        std::vector<stage::Rect> seen;
        for (const auto& game : games) {
            SCOPED_TRACE(stage::format("{0} on {1} x {2}", game.title, size.x, size.y));
            const auto card = page->card(game.id);
            // The card's place on the screen is measured after scrolling: it need not be visible
            // at first, but it must be possible to see it whole.
            page->scrollTo(card);
            const auto corners = card->rect().worldCorners();
            const stage::Rect place{corners[0].x, corners[0].y, corners[2].x - corners[0].x,
                                    corners[2].y - corners[0].y};
            EXPECT_TRUE(place.x >= 0 && place.y >= 0 && place.max().x <= float(size.x) &&
                        place.max().y <= float(size.y));
            // The place among the other cards, which scrolling does not change. Places on the
            // screen would not do, as each was measured at another scroll position. A rect that
            // starts at -50 around a pivot at 200 starts at 150 on the shelf.
            stage::Rect onShelf = card->rect().rect();
            onShelf.x += card->object()->localPosition().x;
            onShelf.y += card->object()->localPosition().y;
            // Comparing with those seen before is enough to check every pair once.
            for (const auto& other : seen) EXPECT_FALSE(onShelf.overlaps(other));
            seen.push_back(onShelf);
            // A text that needs more height than it has would be cut off or run into its
            // neighbour.
            for (const auto& text : card->object()->componentsBelow<stage::Text>())
                EXPECT_LE(text->preferredHeight(), text->rect().size().y) << text->text();
            if (const auto tag = card->object()->find("Tag")) {
                const auto title = card->object()->find("Title");
                const auto top = title->component<stage::RectTransform>()->worldCorners()[2].y;
                // The tag lies above the title; the small margin is for rounding.
                EXPECT_LE(top, tag->component<stage::RectTransform>()->worldCorners()[0].y + 0.01f);
            }
        }
    }
}

TEST_F(HubPageTest, TheWheelScrollsBetweenTheCardsToo) {
    const auto events = stage::newObject("Events");
    const auto system = events->add<stage::EventSystem>();
    events->add<stage::InputModule>();
    platform.screen.resize({1200, 900});
    step(2);
    const auto corner = [this] { return page->card(games[1].id)->rect().worldCorners()[0].xy(); };
    const stage::Vector2 before = corner();
    // Subtracting {5, -20} goes 5 to the left and 20 up: from a corner at (300, 400) to (295,
    // 420), just beside the second card and not on it.
    platform.input.movePointer(before - stage::Vector2{5, -20});
    platform.input.turnWheel(-1);
    step();
    system->step();
    // Turning down moves the cards up.
    EXPECT_GT(corner().y, before.y);
}

TEST_F(HubPageTest, LooksAfterAnotherScreenAsOnAFreshStart) {
    for (const stage::Int2 size : {stage::Int2{720, 1280}, {720, 1600}, {720, 1100}, {1280, 720}, {1600, 720}}) {
        SCOPED_TRACE(stage::format("{0} x {1}", size.x, size.y));
        platform.screen.resize(size);
        step(2);
        // The old page has lived through all sizes so far, the fresh one knows only this one.
        // Equal cards show that nothing of an earlier layout sticks.
        const auto fresh = newPage();
        step(2);
        for (const auto& game : games)
            EXPECT_EQ(page->card(game.id)->rect().size(), fresh->card(game.id)->rect().size());
        stage::destroy(fresh->object());
    }
}

} // namespace
