/*
 * Puts small interface components beside the text, image or link source they work on, drives them
 * by hand and reads the outcome from that neighbour. Indices, links and pointer clicks are passed
 * straight to the components, so no finger or laid-out text is needed. The tests that depend on
 * the screen set its size and the rectangle first and then step a frame, and read sprite and scale
 * after that.
 */
#include "stage/scene/resources.h"
#include "stage/ui/link_source.h"
#include "support/app.h"
#include "support/print_maths.h"
#include "ui/small_scripts.h"

using namespace stage;

namespace {

using SmallScriptsTest = AppTest;

// A link source with nothing else to it, so that a test can raise linkClicked for whatever id it
// likes.
struct Links : Component, LinkSource {};

} // namespace

TEST_F(SmallScriptsTest, ShowOneOfSeveral) {
    const auto text = newObject("text")->add<Text>();
    const auto colors = text->object()->add<ui::TextColorEnum>();
    // No colours have been given yet, so index 0 has nothing to pick and the text must stay white.
    colors->setIdx(0);
    EXPECT_EQ(text->color(), Color::white);
    colors->m_Colors = {{1, 0, 0, 1}, {0, 1, 0, 1}};
    colors->setIdx(1);
    // One past the end of two colours: the index is kept as 2, but the text stays green from index
    // 1.
    colors->setIdx(2);
    EXPECT_EQ(colors->Idx(), 2);
    EXPECT_EQ(text->color(), Color(0, 1, 0, 1));

    const auto image = newObject("image")->add<Image>();
    const auto sprites = image->object()->add<ui::ImageEnum>();
    sprites->m_Sprites = {makeAsset<Sprite>(Texture::red())};
    sprites->setIdx(0);
    // A negative index must likewise leave the sprite of index 0 in place.
    sprites->setIdx(-1);
    EXPECT_EQ(image->sprite(), sprites->m_Sprites[0]);
}

TEST_F(SmallScriptsTest, PassClicksOn) {
    const auto links = newObject("text")->add<Links>();
    const auto event = links->object()->add<ui::HyperlinkTextEvent>();
    int clicks = 0;
    event->link = "terms";
    event->linkEvent.add([&] { ++clicks; });
    // Ids are compared whole and with their case, so "Terms" does not count and one click of the
    // three arrives.
    for (const char* id : {"Terms", "terms", "privacy"}) links->linkClicked(id);
    EXPECT_EQ(clicks, 1);
    event->setEnabled(false);
    links->linkClicked("terms");
    EXPECT_EQ(clicks, 1);

    const auto field = links->object()->add<Text>();
    const auto copied = links->object()->add<ui::CopyTextField>();
    copied->textField = field;
    field->setText("room 7");
    PointerData data;
    copied->onPointerClick(data);
    EXPECT_EQ(platform.services.clipboard, "room 7");
}

TEST_F(SmallScriptsTest, CoverTheScreen) {
    // The widths differ, 100 standing and 200 lying, so that turn can tell by width which texture
    // is shown.
    for (const char* const path : {"standing", "lying"})
        addAsset(typeid(Texture), path, [path] {
            return path == std::string("lying") ? std::make_shared<Texture>(200, 100)
                                                : std::make_shared<Texture>(100, 200);
        });
    const auto root = newObject("background");
    const auto background = root->add<ui::UiResolutionAdaptor>();
    const auto picture = newObject("picture", root)->add<Image>();
    picture->setSprite(makeAsset<Sprite>(loadAsset<Texture>("standing")));
    background->m_image = picture;
    background->m_portrait = "standing";
    background->m_landscape = "lying";
    const auto rect = root->add<RectTransform>();
    const auto turn = [&](Int2 screen) {
        platform.screen.resize(screen);
        rect->setSizeDelta({float(screen.x), float(screen.y)});
        step();
        return picture->sprite()->texture()->width();
    };
    EXPECT_EQ(turn({400, 100}), 200);
    // The larger ratio wins, so that no edge stays bare: 400/200 is 2 and 100/100 is 1, which
    // gives 2 on both axes. Below, 100/100 is 1 and 600/200 is 3, which gives 3.
    EXPECT_EQ(picture->object()->localScale(), Vector3(2, 2, 0));
    EXPECT_EQ(turn({100, 600}), 100);
    EXPECT_EQ(picture->object()->localScale(), Vector3(3, 3, 0));
}

TEST_F(SmallScriptsTest, GiveTheConsoleHalfOfTheScreen) {
    platform.screen.resize({1000, 800});
    const auto window = newObject("console")->add<ui::UiConsoleWindow>();
    window->object()->add<RectTransform>()->setSizeDelta({250, 100});
    step();
    // Here each axis is scaled for itself: half of 1000 over 250 is 2, and half of 800 over 100 is
    // 4.
    EXPECT_EQ(window->object()->localScale(), Vector3(2, 4, 0));
    ui::UiConsoleWindow::instance()->updateLocalPosition({5, -3, 0});
    EXPECT_EQ(window->object()->localPosition(), Vector3(5, -3, 0));
}
