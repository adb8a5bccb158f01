#include "support/app.h"
#include "support/print_maths.h"
#include "ui/small_scripts.h"

using namespace stage;

namespace {

using SmallScriptsTest = AppTest;

struct Links : Component, LinkSource {};

} // namespace

TEST_F(SmallScriptsTest, ShowOneOfSeveral) {
    const auto text = newObject("text")->add<Text>();
    const auto colors = text->object()->add<ui::TextColorEnum>();
    colors->setIdx(0);
    EXPECT_EQ(text->color(), Color::white);
    colors->m_Colors = {{1, 0, 0, 1}, {0, 1, 0, 1}};
    colors->setIdx(1);
    colors->setIdx(2);
    EXPECT_EQ(colors->Idx(), 2);
    EXPECT_EQ(text->color(), Color(0, 1, 0, 1));

    const auto image = newObject("image")->add<Image>();
    const auto sprites = image->object()->add<ui::ImageEnum>();
    sprites->m_Sprites = {makeAsset<Sprite>(Texture::red())};
    sprites->setIdx(0);
    sprites->setIdx(-1);
    EXPECT_EQ(image->sprite(), sprites->m_Sprites[0]);
}

TEST_F(SmallScriptsTest, PassClicksOn) {
    const auto links = newObject("text")->add<Links>();
    const auto event = links->object()->add<ui::HyperlinkTextEvent>();
    int clicks = 0;
    event->link = "terms";
    event->linkEvent.add([&] { ++clicks; });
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
