/*
 * Checks text that appears letter by letter and letters that tags set in motion. A text, its
 * animator and its player sit on one object: tests hand the player a text, step the app by chosen
 * times and compare the typed characters and the mesh. Positions in the mesh count the characters
 * of the markup, tags included. Letters not yet typed keep their four vertices but have no width.
 */
#include "stage/scene/resources.h"
#include "stage/ui/typewriter_player.h"
#include "support/print_maths.h"
#include "support/ui.h"
#include <ctime>
#include <gmock/gmock.h>

using namespace stage;

namespace {

class TypewriterTest : public UiTest {
protected:
    TypewriterTest() {
        text->setSettings({.font = loadAsset<FieldFont>("TMPFont/Vorko_UI_CN_Regular SDF")});
        text->rect().setSizeDelta({1000, 100});
        // Narrowed to a byte, so only ASCII letters can be compared in what was typed.
        player->characterVisible.add([this](char32_t character) { typed += char(character); });
    }

    std::vector<Vector2> corners(int character) const {
        const UiVertex* const vertices = &text->mesh().vertices[std::size_t(character) * 4];
        return {vertices[0].position.xy(), vertices[1].position.xy(), vertices[2].position.xy(),
                vertices[3].position.xy()};
    }
    // Compares the left edge with the right one; corners 0 and 2 lie opposite each other.
    bool visible(int character) const { return corners(character)[0].x < corners(character)[2].x; }
    // One comes every 0.1 s, and takes 0.3 s to be there.
    void typeFadingLetters() {
        TextAnimatorValues values;
        values.tagsFallbackAppearances = {"fade"};
        // Three times the pause between letters, so several letters fade at the same time.
        values.appearances.fadeDuration = 0.3f;
        animator->setValues(values);
        player->setValues({.startTypewriterMode = TypewriterStart::newText, .waitForNormalChars = 0.1f});
    }

    // Members are made in this order: the animator and the player are added to the object of the
    // text.
    const Ref<RichText> text = newObject("text", canvas->object())->add<RichText>();
    const Ref<TextAnimator> animator = text->object()->add<TextAnimator>();
    const Ref<TypewriterPlayer> player = text->object()->add<TypewriterPlayer>();
    std::string typed;
};

TEST_F(TypewriterTest, TypesWithPauses) {
    player->setValues({.startTypewriterMode = TypewriterStart::newText,
                       .waitForNormalChars = 0.1f,
                       .waitLong = 1,
                       .waitMiddle = 0.5f});
    player->showText("a<b>b</b>,c. d");
    EXPECT_FALSE(visible(0));
    // One frame of the given length; it returns all that was typed since the last clear, not just
    // what is new.
    const auto after = [&](double seconds) {
        app.step(seconds);
        return typed;
    };
    // Starting at 0.05 s puts the checks between two letters. The comma comes at 0.2 s and its
    // pause ends at 0.7 s, seen from 0.65 and 0.75 s. The point comes at 0.8 s and holds until 1.8
    // s. The space is never reported.
    EXPECT_EQ(after(0.05), "a");
    EXPECT_TRUE(visible(0));
    EXPECT_FALSE(visible(4));
    EXPECT_EQ(after(0.1), "ab");
    EXPECT_EQ(after(0.1), "ab,");
    EXPECT_EQ(after(0.4), "ab,");
    EXPECT_EQ(after(0.1), "ab,c");
    EXPECT_EQ(after(0.1), "ab,c.");
    EXPECT_EQ(after(0.9), "ab,c.");
    EXPECT_EQ(after(0.3), "ab,c.d");

    player->setValues(
        {.startTypewriterMode = TypewriterStart::newText, .waitForNormalChars = 0.1f, .waitForNewLines = false});
    typed.clear();
    player->showText("a\nb");
    after(0.05);
    // The line break takes no time, so b is due at 0.1 s and seen at 0.15 s.
    EXPECT_EQ(after(0.1), "ab");

    player->setValues({.startTypewriterMode = TypewriterStart::newText,
                       .waitForNormalChars = 0.1f,
                       .waitLong = 1,
                       .avoidMultiplePunctuactionWait = true});
    typed.clear();
    // The closing tag between the two marks must not part them: the second comes after a normal
    // pause of 0.1 s, and the long one follows it.
    player->showText("<b>?</b>!a");
    after(0.05);
    EXPECT_EQ(after(0.1), "?!");
    EXPECT_EQ(after(0.5), "?!") << "the last one waits for both";

    player->setValues({});
    player->showText("whole");
    EXPECT_TRUE(visible(4)) << "nobody would start it";
}

TEST_F(TypewriterTest, ShowsTheRestAtItsEnd) {
    typeFadingLetters();
    text->rect().setSizeDelta({1000, 50}); // one line
    text->set(&RichTextSettings::overflowMode, RichOverflow::ellipsis);
    player->showText("abcdefgh\nij");
    // The character from which the text no longer fits; the dots are drawn in its quad.
    const int dots = text->layout().end;
    app.step(0.05);
    // At 0.75 s the eight letters due from 0 to 0.7 s are there, and the dots are due next.
    for (int i = 1; i < 8; ++i) app.step(0.1);
    EXPECT_EQ(typed, "abcdefgh");
    EXPECT_FALSE(visible(dots));
    app.step(0.1);
    EXPECT_TRUE(visible(dots));
    EXPECT_EQ(text->mesh().vertices[0].color.a, 255) << "what is there does not come in again";

    text->set(&RichTextSettings::overflowMode, RichOverflow::page);
    player->showText("ab\ncd");
    for (int i = 0; i < 4; ++i) app.step(0.1);
    // Character 3 is the c on the second page. It has to be visible right away, without another
    // step.
    text->set(&RichTextSettings::pageToDisplay, 2);
    EXPECT_TRUE(visible(3));
}

TEST_F(TypewriterTest, EndsWhenAllIsShownMeanwhile) {
    typeFadingLetters();
    // The replacements are longer, shorter, and shorter even than the two letters typed so far.
    const std::function<void()> ways[] = {[&] { animator->showAll(); }, [&] { text->setText("abcdefgh, to its end"); },
                                          [&] { text->setText("abcd"); }, [&] { text->setText("a"); }};
    for (const auto& show : ways) {
        typed.clear();
        player->showText("abcdefgh");
        app.step(0.05);
        app.step(0.1);
        show();
        // These 0.4 s outlast the fade of 0.3 s, and would type four more letters if the player
        // went on.
        for (int i = 0; i < 4; ++i) app.step(0.1);
        EXPECT_EQ(typed, "ab") << text->text();
        for (int i = 0; i < int(text->text().size()); ++i)
            EXPECT_EQ(text->mesh().vertices[std::size_t(i) * 4].color.a, 255) << text->text() << ", letter " << i;
    }
}

TEST_F(TypewriterTest, TypesSpritesAmongTheLetters) {
    player->setValues({.startTypewriterMode = TypewriterStart::newText, .waitForNormalChars = 0.1f});
    text->setSpriteAsset(makeAsset<Sprite>(Texture::white()));
    player->showText("a<sprite=0><u>b</u>");
    // Sprites are drawn by a graphic of their own, the last one on the object.
    const auto sprites = text->object()->components<Graphic>().back();
    const auto width = [&] {
        const auto& corners = sprites->mesh().vertices;
        // The sprite stands at character 1, where its tag begins, so its corners are 4 to 7.
        return corners.at(6).position.x - corners.at(4).position.x;
    };
    app.step(0.05);
    EXPECT_EQ(width(), 0);
    app.step(0.1);
    EXPECT_GT(width(), 0);
}

TEST_F(TypewriterTest, WaitsForItsFont) {
    const RichTextSettings settings = text->settings();
    // Takes the font away along with all other settings; they are put back below.
    text->setSettings({});
    player->setValues({.startTypewriterMode = TypewriterStart::both});
    player->showText("ab");
    step(10);
    EXPECT_EQ(typed, "");
    text->setSettings(settings);
    // The text must not flash up between getting its font and the first typed letter.
    EXPECT_FALSE(visible(0));
    step(10);
    EXPECT_EQ(typed, "ab");
}

// Players write what they like.
TEST_F(TypewriterTest, ReadsTagsThatNothingClosesInOneGo) {
    std::u32string tags;
    for (int i = 0; i < 50'000; ++i) tags += U"<wave>";
    for (int i = 0; i < 50'000; ++i) tags += U"</shake>";
    // One entry for each character of the tags, all marked alike, so that what the reading changes
    // stands out.
    std::vector<RichLook> looks(tags.size(), {.character = U'x'});
    const std::clock_t start = std::clock(); // of this program, however busy the machine is
    animator->readMarkup(tags, looks);
    EXPECT_LT((std::clock() - start) / CLOCKS_PER_SEC, 20) << "seconds";
    // Characters of a tag that was understood are cleared to zero; those of a closing tag without
    // an opening one stay as text.
    EXPECT_EQ(looks.front().character, U'\0');
    EXPECT_EQ(looks.back().character, U'x') << "it closes nothing";
}

TEST_F(TypewriterTest, MovesLettersAsTheirTagsSay) {
    TextAnimatorValues values;
    TextPreset jump{.effectTag = "Jump", .emission = LetterEmission{}};
    // The curve is 1 throughout, so the letter is lifted by the full 5 at any time.
    jump.movementY = {true, Curve({{.time = 0, .value = 1}, {.time = 1, .value = 1}}), 0, 5};
    values.localBehaviorPresets = {jump};
    values.tagsFallbackAppearances = {"fade", "nothing"};
    values.appearances.fadeDuration = 1;
    values.appearances.offsetDuration = 1;
    values.appearances.offsetAmplitude = 8;
    animator->setValues(values);
    text->setText("a<jump>b</jump><in=offset>c");
    EXPECT_EQ(text->preferredWidth(), [&] {
        const auto plain = newObject("plain", canvas->object())->add<RichText>();
        plain->setSettings(text->settings());
        plain->setText("abc");
        return plain->preferredWidth();
    }()) << "tags take no room";

    // Places in the markup: the opening tag takes 1 to 6, the closing one 8 to 14 and the next tag
    // 15 to 25.
    constexpr int a = 0, b = 7, c = 26;
    // Without the animator the mesh shows where the letters rest.
    animator->setEnabled(false);
    const auto atRest = std::array{corners(a), corners(b), corners(c)};
    animator->setEnabled(true);
    // Half of both durations: the fade is at 128 of 255, and 4 of the offset of 8 are left.
    animator->advance(0.5f);
    // Has the mesh built anew, which must not lose the movement.
    text->setVerticesDirty();
    EXPECT_EQ(corners(a)[0], atRest[0][0]);
    EXPECT_EQ(corners(b)[0], atRest[1][0] + Vector2(0, 5));
    EXPECT_EQ(corners(c)[0], atRest[2][0] + Vector2(0, 4));
    EXPECT_NEAR(text->mesh().vertices[a].color.a, 128, 1);
    EXPECT_EQ(text->mesh().vertices[c * 4].color.a, 255) << "it has a tag of its own";
    animator->advance(0.5f);
    EXPECT_EQ(corners(c)[0], atRest[2][0]);
}

} // namespace
