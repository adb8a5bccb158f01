/*
 * Lays out and draws text with markup, and checks which characters are seen, where they lie and
 * what colours they get. Most tests change the shared settings and then call seen() with some
 * content, which hands both to the text and returns what is visible; positions are read from the
 * same layout afterwards. A change to the settings has no effect until they are handed over again.
 * Characters are numbered as they are written, so the letters of tags count, too. The last test
 * looks at pixels instead, with the material of the font and with sprites.
 */
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "stage/ui/button.h"
#include "stage/ui/rich_text.h"
#include "stage/ui/text_layout.h"
#include "support/picture.h"
#include "support/print_maths.h"
#include "support/ui.h"
#include <gmock/gmock.h>

using namespace stage;
using testing::ElementsAre;

namespace {

class RichTextTest : public TouchTest {
protected:
    // The text lies in the middle of the canvas, so its room goes from -50 to 50 across and from
    // -30 to 30 up. It does not have these settings yet; seen() passes them on.
    RichTextTest() {
        text = newObject("text", canvas->object())->add<RichText>();
        text->rect().setSizeDelta({100, 60});
        settings.font = loadAsset<FieldFont>("TMPFont/Vorko_UI_CN_Regular SDF");
        settings.fontSize = 10;
    }

    // What can be seen, with a stroke between lines.
    static std::string seen(RichText& text) {
        std::u32string shown;
        const RichLayout& layout = text.layout();
        int line = 0;
        for (std::size_t i = 0; i < layout.characters.size(); ++i) {
            // Characters without a line are not shown, such as those of tags and those that were
            // cut off.
            if (layout.characters[i].line < 0) continue;
            if (layout.characters[i].line != line) shown += U'|';
            line = layout.characters[i].line;
            // The character is taken from the looks, as it may differ from the written one:
            // capitals for small letters, or dots where the text was cut.
            shown += layout.looks[i].character;
        }
        return toUtf8(shown);
    }
    std::string seen(std::string_view content) {
        text->setSettings(settings);
        text->setText(std::string(content));
        return seen(*text);
    }
    // The reference points into the current layout, so read it before the text is changed again.
    const Rect& room(int character) { return text->layout().characters[character].room; }

    Ref<RichText> text;
    RichTextSettings settings;
};

TEST_F(RichTextTest, ReadsMarkup) {
    // Without wrapping, strokes can come from written breaks alone.
    settings.enableWordWrapping = false;
    const std::pair<const char*, const char*> cases[] = {
        {"a<b>b<i>c</b>d</i>e", "abcde"},
        {"1 < 2 > 0 <unknown> <color=nothing></u>", "1 < 2 > 0 <unknown> <color=nothing></u>"},
        {"<uppercase>über</uppercase> <smallcaps>Ab", "ÜBER AB"},
        {"a<br>b\\nc\nd", "a|b|c|d"},
        {"<#ff0000><size=200%><link=\"some where\">x", "x"},
    };
    for (const auto& [written, expected] : cases) EXPECT_EQ(seen(written), expected);
    EXPECT_EQ(text->layout().looks.back().color, Color(1, 0, 0, 1));
    // 200% of the size of 10.
    EXPECT_GE(room(text->layout().characters.size() - 1).height, 20);
    seen("a<b>b<i>c</b>d</i>e");
    // Number 13 is the d: the tags before it take up 3 + 3 + 4 places. Bold has ended there,
    // though italic began inside it and goes on.
    EXPECT_EQ(text->layout().looks[13].style, RichStyle::italic) << "tags may overlap";

    settings.richText = settings.parseCtrlCharacters = false;
    EXPECT_EQ(seen("<b>\\n"), "<b>\\n");
    EXPECT_EQ(text->mesh().vertices.size(), 5u * 4) << "a quad for each character";
}

TEST_F(RichTextTest, MarksWithTheColourOfAMarker) {
    text->setColor({0, 0, 1, 0.5f});
    seen("<mark>a");
    // The marker's quad comes last in the mesh. It keeps its yellow although the text is blue, and
    // takes on just the opacity: 32 is half of 64.
    const ByteColor mark = text->mesh().vertices.back().color;
    EXPECT_GT(mark.r, 250);
    EXPECT_GT(mark.g, 250);
    EXPECT_EQ(mark.b, 0);
    EXPECT_NEAR(mark.a, 32, 1) << "it fades with the letters";
}

TEST_F(RichTextTest, ShowsWhatItsRoomAllows) {
    constexpr const char* words = "several words on some lines of text";
    const std::string all = seen(words);
    EXPECT_EQ(all, "several words on |some lines of text") << "lines are as wide as the room";
    text->rect().setSizeDelta({100, 15}); // one line
    struct Case {
        RichOverflow mode;
        bool wraps;
        const char* expected;
    };
    const Case cases[] = {
        {RichOverflow::overflow, true, all.c_str()},         {RichOverflow::truncate, true, "several words on "},
        {RichOverflow::ellipsis, true, "several words on…"}, {RichOverflow::ellipsis, false, "several words on so…"},
        {RichOverflow::page, true, "some lines of text"},    {RichOverflow::linked, true, "several words on "},
    };
    // It is linked during all cases, but gets something to show in the last one. That is why
    // linked has to stay at the end: the check after the loop reads what it left over.
    const auto next = newObject("next", canvas->object())->add<RichText>();
    next->setSettings(settings);
    text->setLinkedText(next);
    // Pages count from 1, so this is the second line.
    settings.pageToDisplay = 2;
    for (const Case& c : cases) {
        SCOPED_TRACE(int(c.mode));
        settings.overflowMode = c.mode;
        settings.enableWordWrapping = c.wraps;
        EXPECT_EQ(seen(words), c.expected);
    }
    next->rect().setSizeDelta({100, 60});
    EXPECT_EQ(seen(*next), "some lines of text");

    // Everything but the font goes back to its defaults, so that the size is searched for between
    // 2 and 50. The height of the result must fit into the room of 15.
    settings = {.font = settings.font, .enableAutoSizing = true, .fontSizeMin = 2, .fontSizeMax = 50};
    seen(words);
    EXPECT_GT(text->layout().fontSize, 4);
    EXPECT_LE(text->layout().size.y, 15.1f);
    const float size = text->layout().fontSize;
    // Letters that may give up some of their width leave room for a larger size.
    settings.characterWidthAdjustment = 30;
    seen(words);
    EXPECT_GT(text->layout().fontSize, size) << "letters get narrower first";
}

TEST_F(RichTextTest, SetsPairsOfLettersCloser) {
    struct Places {
        float second, end, preferred;
    };
    const auto places = [&](const char* content, bool kerning) {
        settings.enableKerning = kerning;
        seen(content);
        // The last character is looked up by the number of characters, so tags between the two
        // letters don't matter.
        const std::size_t last = text->layout().characters.size() - 1;
        return Places{room(int(last)).x - room(0).x, room(int(last)).max().x - room(0).x, text->preferredWidth()};
    };
    const Places loose = places("To", false), close = places("To", true);
    // The pair moves together by about 0.4 at a size of 10, and the end of the text and its
    // preferred width must move by the same amount.
    EXPECT_NEAR(loose.second - close.second, 0.4f, 0.1f);
    EXPECT_NEAR(loose.end - close.end, loose.second - close.second, 0.001f);
    EXPECT_NEAR(close.preferred, close.end, 0.001f);
    // Letters of different sizes are not set closer, so the distance is the one without kerning.
    EXPECT_EQ(places("T<size=11>o", true).second, loose.second) << "these are no pair";

    // Lines that are filled and cut end where their letters do.
    settings.alignment = RichAlign::flush | RichAlign::top;
    // The line has to fill the room of 100 exactly. If the closer pairs were left out of the
    // count, it would end short of that.
    EXPECT_NEAR(places("To Ty AV To", true).end, 100, 0.01f);
    settings.overflowMode = RichOverflow::ellipsis;
    settings.enableWordWrapping = false;
    places("To Ty AV To Ty AV To Ty AV", true);
    // The end of the layout is the character that bears the dots; their right edge must be the
    // right border of the room.
    EXPECT_NEAR(room(text->layout().end).max().x, 50, 0.01f);
}

TEST_F(RichTextTest, LosesNoLineBehindABlankWithoutRoom) {
    seen("some words");
    // The room is exactly as wide as the words, so the blank behind them sticks out. It is not
    // seen and must not count as text that needs cutting.
    text->rect().setSizeDelta({text->preferredWidth(), 60});
    for (const auto mode : {RichOverflow::ellipsis, RichOverflow::truncate, RichOverflow::linked})
        for (const bool wraps : {false, true}) {
            settings.overflowMode = mode;
            settings.enableWordWrapping = wraps;
            EXPECT_EQ(seen("some words \nmore \nothers"), "some words |more |others") << int(mode) << wraps;
        }
}

TEST_F(RichTextTest, HasRoomForItsDots) {
    settings.overflowMode = RichOverflow::ellipsis;
    settings.enableWordWrapping = false;
    for (const float spacing : {0.f, 50.f})
        for (const char* const look : {"", "<b>", "<size=200%>"}) {
            settings.characterSpacing = spacing;
            for (float width = 60; width < 90; ++width) {
                text->rect().setSizeDelta({width, 60});
                EXPECT_TRUE(seen(std::string(look) + "several words on some lines").ends_with("…"));
                const float right = room(text->layout().end).max().x;
                // The room is centred on 0, so half the width is its right border. The dots may
                // not cross it, but may not stand more than 25 before it either: for a width of 60
                // they end between 5 and 30.
                EXPECT_LE(right, width / 2 + 0.1f) << look << spacing;
                EXPECT_GT(right, width / 2 - 25) << look << spacing;
            }
        }
}

TEST_F(RichTextTest, ShowsItsOwnWordsUnlessAnotherGoesOnInIt) {
    const auto next = newObject("next", canvas->object())->add<RichText>();
    next->setSettings(settings);
    next->setText("own words");
    text->rect().setSizeDelta({100, 15}); // one line
    const auto link = [&] {
        text->setLinkedText(next);
        settings.overflowMode = RichOverflow::linked;
        seen("several words on some lines");
        EXPECT_EQ(seen(*next), "some lines");
    };
    link();
    text->setLinkedText({});
    EXPECT_EQ(seen(*next), "own words");
    link();
    // The new words are kept but not shown as long as the other text goes on in this one.
    next->setText("newer words");
    EXPECT_EQ(seen(*next), "some lines");
    text->set(&RichTextSettings::overflowMode, RichOverflow::overflow);
    // The other text gives this one free when it is laid out, so that is asked for here.
    text->layout();
    EXPECT_EQ(seen(*next), "newer words");
    link();
    // A text that is destroyed while linked has to give the other one free, too.
    destroy(text->object());
    EXPECT_EQ(seen(*next), "newer words");

    const auto hidden = newObject("never shown", canvas->object());
    // The object is switched off before it gets its text, which thus has never been active when it
    // is laid out by hand and destroyed. It still has to take over the linked text and to return
    // it.
    hidden->setActive(false);
    const auto unseen = hidden->add<RichText>();
    unseen->setSettings(settings);
    unseen->setText("other words");
    unseen->setLinkedText(next);
    unseen->rebuildNow();
    EXPECT_NE(seen(*next), "newer words");
    destroy(hidden);
    EXPECT_EQ(seen(*next), "newer words");
}

TEST_F(RichTextTest, PlacesItsLines) {
    struct Case {
        RichAlign align;
        // The distances are those from the first line to the left, the right and the top, and from
        // the second line to the bottom.
        float left, right, top, bottom; // of the room that a text of two lines leaves; below 0: some
    };
    const Case cases[] = {
        {RichAlign::left | RichAlign::top, 0, -1, 0, -1},
        {RichAlign::right | RichAlign::bottom, -1, 0, -1, 0},
        {RichAlign::flush | RichAlign::bottom, 0, 0, -1, 0},
        {RichAlign::justified | RichAlign::top, 0, 0, 0, -1},
    };
    // The margins are left, top, right and bottom. They shrink the room of 100 x 60 to -49 up to
    // 47 across and -26 up to 28 in height, which are the numbers used for the gaps below.
    settings.margin = {1, 2, 3, 4};
    for (const Case& c : cases) {
        SCOPED_TRACE(int(c.align));
        settings.alignment = c.align;
        seen("Two lines of text, not more");
        const RichLayout& layout = text->layout();
        ASSERT_EQ(layout.lines.size(), 2u);
        const Rect& first = layout.lines[0];
        float right = 0; // blanks at a line's end lie beyond it
        // The first line ends where a character belongs to another line or to none.
        for (int i = 0; layout.characters[i].line == 0; ++i)
            if (layout.looks[i].character != ' ') right = room(i).max().x;
        const float gaps[] = {first.x + 49, 47 - right, 28 - first.max().y, layout.lines[1].y + 26};
        const float expected[] = {c.left, c.right, c.top, c.bottom};
        for (int i = 0; i < 4; ++i) {
            if (expected[i] < 0)
                EXPECT_GT(gaps[i], 1) << i;
            else
                EXPECT_NEAR(gaps[i], expected[i], 0.1f) << i;
        }
    }
    settings.isRightToLeftText = true;
    seen("ab");
    // The letter written first stands on the right.
    EXPECT_GT(room(0).x, room(1).x);
}

TEST_F(RichTextTest, TellsOfClickedLinksAlone) {
    const auto button = image("button", {0, 0, 200, 100}, canvas->object())->object()->add<Button>();
    // The text stays in the middle of the button, which fills the canvas, so a tap on a letter
    // always lies on the button as well.
    text->object()->setParent(button->object(), Keep::localPlacement);
    std::vector<std::string> heard;
    button->clicked.add([&] { heard.push_back("button"); });
    text->linkClicked.add([&](const std::string& link) { heard.push_back(link); });
    const auto tapAt = [&](int character) { tap(Vector2{100, 50} + room(character).center()); };

    seen("no link");
    step();
    tapAt(0);
    EXPECT_THAT(heard, ElementsAre("button"));
    seen("a <link=there>b</link>");
    step();
    // Once there is a link, the text takes the taps on its other letters, too: this one reaches
    // neither the link nor the button, and nothing is added to what was heard.
    tapAt(0);
    // Number 14 is the b, after two characters and the 12 of the tag.
    tapAt(14);
    EXPECT_THAT(heard, ElementsAre("button", "there"));
}

TEST_F(RichTextTest, IsLaidOutWhileInactive) {
    text->object()->setActive(false);
    // With no users known to the font and the text inactive, building it by hand must still bring
    // the glyph into the font.
    settings.font->users.clear();
    text->setSettings(settings);
    text->setText("好");
    text->rebuildNow();
    EXPECT_TRUE(settings.font->glyph(U'好', FieldFont::drawnSize));
}

TEST_F(RichTextTest, TakesAnyNumber) {
    using Settings = RichTextSettings;
    const auto numbers = {&Settings::fontSize,
                          &Settings::fontSizeMin,
                          &Settings::fontSizeMax,
                          &Settings::characterSpacing,
                          &Settings::wordSpacing,
                          &Settings::lineSpacing,
                          &Settings::paragraphSpacing,
                          &Settings::wordWrappingRatios,
                          &Settings::characterWidthAdjustment,
                          &Settings::lineSpacingAdjustment,
                          &Settings::mappingUvLineOffset};
    // 3e38 is just below the largest float, so doubling it already gives infinity.
    for (const float value : {std::nanf(""), infinity, -infinity, 3e38f, -1.f, 0.f})
        for (const auto number : numbers)
            for (int mode = 0; mode < 14; ++mode) {
                Settings odd = settings;
                odd.*number = value;
                odd.margin.x = mode % 3 ? 0 : value;
                odd.enableAutoSizing = mode % 2;
                odd.overflowMode = RichOverflow(mode / 2);
                // A plain cast of NaN or infinity to an integer is undefined in C++, hence the
                // function.
                odd.pageToDisplay = toInt(value);
                odd.alignment = RichAlign(toInt(value));
                text->setSettings(odd);
                text->setText("<u>one</u> <size=200%>two</size>\nthree");
                step();
                // Whatever the numbers are, the layout must come to an end and keep one entry for
                // each code point, those of tags included.
                EXPECT_EQ(text->layout().characters.size(), codePoints(text->text()).size());
            }
}

TEST_F(RichTextTest, PlacesEachLineOnItsOwn) {
    // Both need the bounds of the visible letters. Searching all characters for each line would
    // take some 20 billion steps here, which the limit of time below would show.
    settings.alignment = RichAlign::centerOfSeen | RichAlign::middleOfSeen;
    std::string lines;
    for (int i = 0; i < 100'000; ++i) lines += "a\n";
    const std::clock_t start = std::clock(); // of this program, however busy the machine is
    text->setSettings(settings);
    text->setText(lines);
    // The last break opens one more line, which is empty.
    EXPECT_EQ(text->layout().lines.size(), 100'001);
    // There are two characters to a line, so this is the a of the last full one.
    EXPECT_EQ(room(0).center().x, room(199'998).center().x);
    EXPECT_LT((std::clock() - start) / CLOCKS_PER_SEC, 20) << "seconds";
}

class RichTextPicture : public UiOn<PictureTest> {};

TEST_F(RichTextPicture, HasFaceAndOutlineFromItsMaterial) {
    camera->clear = CameraClear::color;
    camera->background = Color::black;
    const auto text = newObject("text", canvas->object())->add<RichText>();
    EXPECT_NE(text->material(), Graphic::defaultMaterial()) << "or its letters would be blocks while the font loads";
    text->rect().setSizeDelta({200, 100});
    text->setText("I");
    const auto font = loadAsset<FieldFont>("TMPFont/Vorko_UI_CN_Regular SDF");
    text->setSettings({.font = font, .fontSize = 120, .alignment = RichAlign::centerOfSeen | RichAlign::middleOfSeen});
    EXPECT_EQ(text->material(), font->material);

    // A copy is changed, since the material of the font is shared by the texts that use it.
    const auto own = text->material()->copy();
    own->set("_FaceColor", Color{0, 1, 0, 1});
    own->set("_OutlineColor", Color{1, 0, 0, 1});
    own->set("_OutlineWidth", 0.4f);
    text->setMaterial(own);
    EXPECT_EQ(copy(text->object())->component<RichText>()->material(), own);
    step();
    const auto picture = captureScreen();
    EXPECT_EQ(picture->pixel(100, 50), Color(0, 1, 0, 1));
    // From the middle of the stem this walks left to where green ends. The outline must follow at
    // once, and be over 20 pixels further on.
    int x = 100;
    while (x > 0 && picture->pixel(x, 50).g > 0.5f) --x;
    EXPECT_EQ(picture->pixel(x - 3, 50), Color(1, 0, 0, 1));
    EXPECT_EQ(picture->pixel(x - 20, 50).r, 0);

    // The widest border of the boldest letter still has its shape.
    for (const char* const width : {"_FaceDilate", "_OutlineWidth"}) own->set(width, 1.f);
    text->set(&RichTextSettings::fontStyles, RichStyle::bold);
    text->set(&RichTextSettings::fontSize, 50);
    text->setText("A");
    const Rect& place = text->layout().characters[0].place;
    step();
    // This is a pixel inside the upper left corner of the quad, counted from the middle of the
    // screen. Beside the tip of an A it has to stay empty; a border that ran into the edges of the
    // quad would reach it.
    EXPECT_EQ(captureScreen()->pixel(101 + int(place.x), 49 + int(place.max().y)).r, 0);

    // Two pictures side by side.
    const auto colors = makeAsset<Texture>(2, 1);
    colors->setPixels(std::vector{Color::white, Color{0, 0, 1, 1}});
    colors->filter = Filter::point;
    colors->apply();
    text->setSpriteAsset(makeAsset<Sprite>(colors));
    // Pictures count from 0, so this is the blue one.
    text->setText("<sprite=1>");
    step();
    EXPECT_EQ(captureScreen()->pixel(100, 50), Color(0, 0, 1, 1));
    // The tag asks for red at about half opacity, 128 of 255. Just the opacity is taken over, so
    // blue goes down to about a half.
    text->setText("<color=#ff000080><sprite=1>");
    step();
    EXPECT_NEAR(captureScreen()->pixel(100, 50).b, 0.5f, 0.25f) << "it fades with the tag, but keeps its colours";
    text->setText("<sprite=2>");
    step();
    EXPECT_EQ(captureScreen()->pixel(100, 50), Color::black) << "there is none";
}

} // namespace
