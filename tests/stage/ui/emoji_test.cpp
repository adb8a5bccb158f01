/*
 * Checks emoji in both kinds of text, the plain and the rich one, by the colour in the middle of a
 * captured screen and by the widths of their layout. The texts share one place on a white canvas,
 * so only one of them may have letters at a time. Their letters are blue, which tells them from a
 * red heart that brings its own colours.
 */
#include "stage/graphics/render_target.h"
#include "stage/scene/resources.h"
#include "stage/ui/mesh_effect.h"
#include "stage/ui/rich_text.h"
#include "stage/ui/text.h"
#include "support/picture.h"
#include "support/ui.h"
#include <gmock/gmock.h>

using namespace stage;

namespace {

// Before white, in the middle of the screen.
class EmojiTest : public UiOn<PictureTest> {
protected:
    EmojiTest() {
        camera->clear = CameraClear::color;
        camera->background = Color::white;
        plain->setSettings({.font = loadAsset<Font>("Arial.ttf"), .size = 50, .anchor = TextAnchor::middleCenter});
        rich->setSettings({.font = loadAsset<FieldFont>("TMPFont/Vorko_UI_CN_Regular SDF"),
                           .fontSize = 50,
                           .alignment = RichAlign::center | RichAlign::middle});
        for (const Ref<Graphic> text : std::initializer_list<Ref<Graphic>>{plain, rich}) {
            text->rect().setSizeDelta({180, 80});
            text->setColor({0, 0, 1, 1});
        }
    }
    // What either kind of text shows in the middle.
    std::array<Color, 2> seen(const std::string& text) {
        std::array<Color, 2> colors;
        for (const bool isRich : {false, true}) {
            // The other text is emptied in the same frame, else both would be drawn over the pixel
            // that is read.
            plain->setText(isRich ? "" : text);
            rich->setText(isRich ? text : "");
            step();
            colors[isRich] = captureScreen()->pixel(100, 50);
        }
        return colors;
    }

    Ref<Text> plain = newObject("plain", canvas->object())->add<Text>();
    Ref<RichText> rich = newObject("rich", canvas->object())->add<RichText>();
};

} // namespace

TEST_F(EmojiTest, HaveTheirOwnColoursAndFadeWithTheText) {
    const auto isRed = [](const Color& color) { return color.r > 0.8f && color.g < 0.4f && color.b < 0.4f; };
    for (const Color& color : seen("❤️")) EXPECT_PRED1(isRed, color);
    for (const Color& color : seen("♥")) EXPECT_GT(color.b, 0.9f) << "this one is a letter";
    EXPECT_LT(seen("☺")[1].b, 0.5f) << "this one is a letter of other typefaces";
    plain->setColor({0, 0, 1, 0.5f});
    rich->setColor({0, 0, 1, 0.5f});
    for (const Color& color : seen("❤️")) {
        EXPECT_GT(color.r, 0.9f);
        // At half alpha the white behind lifts the green of the heart, which was below 0.4 when
        // opaque.
        EXPECT_NEAR(color.g, 0.75f, 0.1f);
    }
    for (const Color& color : seen("<color=#00ff0000>❤️</color>")) EXPECT_GT(color.g, 0.99f) << "nothing is seen";
}

// However many characters there are, and whatever their colour and size.
TEST_F(EmojiTest, TakeTheRoomOfOne) {
    Font& font = *plain->settings().font;
    for (const char* const emoji :
         {"😀", "👍🏽", "👨‍👩‍👧", "🇩🇪", "❤️", "1️⃣", "🏴󠁧󠁢󠁥󠁮󠁧󠁿"}) {
        int width = 0;
        // Joining keeps the length of the text and leaves zeros where characters have gone into an
        // emoji, so the sum comes to the width of one only if those zeros add nothing.
        for (const char32_t character : font.joined(codePoints(emoji))) width += font.advance(character, 50);
        EXPECT_EQ(width, font.advance(U'😀', 50)) << emoji;
        plain->setText(emoji);
        EXPECT_EQ(plain->preferredWidth(), float(width)) << emoji;
        rich->setText(emoji);
        EXPECT_NEAR(rich->preferredWidth(), float(width), 1) << emoji;
    }
    // None of these may be joined: signs without the selector that makes them emoji, a digit
    // without its keycap, a heart that asks to be text, an accent, and a selector behind a line
    // feed.
    for (const std::u32string letters : {U"★1©", U"1\ufe0f", U"❤\ufe0e", U"e\u0301", U"\n\ufe0f"})
        EXPECT_EQ(font.joined(letters), letters);
}

TEST_F(EmojiTest, AreFoundInLongTexts) {
    const Font& font = *plain->settings().font;
    std::string wall, chain;
    for (int i = 0; i < 1000; ++i) wall += "a👍🏽👨‍👩‍👧❤️";
    const std::u32string joined = font.joined(codePoints(wall));
    // Each round has four things to see: the letter, the hand, the family and the heart. 1000
    // rounds leave 4000 characters that are not zero.
    EXPECT_EQ(std::ranges::count_if(joined, [](char32_t character) { return character != 0; }), 4000);
    for (int i = 0; i < 300'000; ++i) chain += "👍🏽\u200d";
    // Three characters a round, hand, skin tone and joiner, make 900,000, and all places must
    // still be there.
    EXPECT_EQ(font.joined(codePoints(chain)).size(), 900'000u) << "which takes no minutes";
}

TEST_F(EmojiTest, CastAShadowOfItsOwnColour) {
    plain->setColor({0, 0, 0, 0});
    const auto shadow = plain->object()->add<Shadow>();
    shadow->setColor({0, 1, 0, 1});
    // The text itself is transparent, and a shadow that took its alpha would vanish with it.
    shadow->setUseGraphicAlpha(false);
    const auto expectGreen = [](const Color& color) {
        EXPECT_GT(color.g, 0.9f);
        EXPECT_LT(color.r + color.b, 0.1f);
    };
    expectGreen(seen("❤️")[0]);
    plain->object()->setActive(false);
    rich->setSpriteAsset(loadAsset<Sprite>("TMPFont/Sprites/Standard"));
    rich->setColor({0, 0, 0, 0});
    const auto another = rich->object()->add<Shadow>();
    another->setColor({0, 1, 0, 1});
    another->setUseGraphicAlpha(false);
    expectGreen(seen("<sprite=2>")[1]);
}
