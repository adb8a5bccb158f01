/*
 * Checks how text is broken into lines, placed, sized and marked up. Most tests hand code points,
 * settings and a rectangle to layOut and look at the characters, pictures and lines that come
 * back. Expected places are worked out from the font's own advances, ascent and descent, so they
 * follow the font. Pictures are found by a character's index in the source text, markup included,
 * and characters has one entry more than the text.
 */
#include "stage/graphics/start.h"
#include "stage/scene/resources.h"
#include "stage/ui/rich_markup.h"
#include "stage/ui/text_layout.h"
#include "stage/ui/text_markup.h"
#include "support/app.h"
#include "support/print_maths.h"
#include <ctime>
#include <gmock/gmock.h>

using namespace stage;
using testing::ElementsAre;

namespace {

// Holds the settings that the tests change as they go; a change stays in force for the rest of
// that test.
class TextLayoutTest : public AppTest {
protected:
    TextLayoutTest() {
        addFonts();
        settings.font = loadAsset<Font>("Arial.ttf");
        settings.size = 16;
    }

    // Adds up plain advances at settings.size and knows nothing of markup or line breaks, so it is
    // the width of a single unbroken line.
    int width(std::string_view text) const {
        int sum = 0;
        for (const char32_t character : codePoints(text)) sum += settings.font->advance(character, settings.size);
        return sum;
    }
    // The text with a bar where each line ends.
    std::string lines(std::string_view text, float width) const {
        const std::u32string characters = codePoints(text);
        const TextLayout layout = layOut(characters, settings, {0, 0, width, 1000});
        std::string shown;
        // Starts at the second line, because the first begins at 0 and gets no bar.
        std::size_t line = 1;
        for (std::size_t i = 0; i < characters.size(); ++i) {
            if (line < layout.lines.size() && layout.lines[line].start == int(i)) {
                shown += '|';
                ++line;
            }
            // Everything outside ASCII becomes one '#', so a position in the result still stands
            // for one character.
            shown += char(characters[i] < 128 ? characters[i] : '#');
        }
        return shown;
    }

    TextSettings settings;
};

} // namespace

TEST_F(TextLayoutTest, BreaksLinesBetweenWordsAndBetweenChineseCharacters) {
    // The blank after "two" does not fit, yet it stays on the line and pushes no word down. One
    // pixel less, in the next check, sends "two" to a line of its own.
    EXPECT_EQ(lines("one two three", width("one two")), "one two |three");
    EXPECT_EQ(lines("one two three", width("one two") - 1), "one |two |three");
    // A word longer than a whole line first moves to a new line and is then cut where the room
    // ends.
    EXPECT_EQ(lines("a unbreakable", width("unbrea")), "a |unbrea|kable");
    // A line feed belongs to the line it ends, so the empty line in the middle still holds one
    // character.
    EXPECT_EQ(lines("a\n\nb", 1000), "a\n|\n|b");
    EXPECT_EQ(lines("中文中文", width("中文")), "##|##");
    // Two characters fill a line, which would leave the comma to begin the next; the character
    // before it goes down with it instead.
    EXPECT_EQ(lines("中文，中", width("中文")), "#|##|#") << "no line begins with a comma";
    settings.horizontal = HorizontalWrap::overflow;
    EXPECT_EQ(lines("one two three", 5), "one two three");
}

// With a rectangle of 200 x 100 whose pivot is its centre.
TEST_F(TextLayoutTest, PlacesTheBlockByItsAnchorInWholePixels) {
    const float height = settings.font->ascent(16) + settings.font->descent(16), wide = width("abc"),
                small = width("d");
    const auto placed = [&](TextAnchor anchor) {
        settings.anchor = anchor;
        // The rectangle reaches from -50 to 50 and y points up, so the first line starts at the
        // top, 50. Entry 4 is the "d" that begins the second line.
        const TextLayout layout = layOut(U"abc\nd", settings, {-100, -50, 200, 100});
        EXPECT_EQ(layout.characters.size(), 6u);
        return std::vector{layout.characters[0].cursor, layout.characters[4].cursor};
    };
    const auto half = [](float size) { return round(-size / 2); };
    EXPECT_THAT(placed(TextAnchor::upperLeft), ElementsAre(Vector2(-100, 50), Vector2(-100, 50 - height)));
    // The block is two lines high, so centred on 0 its top is at height and its second line starts
    // at 0. Each line is centred by its own width.
    EXPECT_THAT(placed(TextAnchor::middleCenter), ElementsAre(Vector2(half(wide), height), Vector2(half(small), 0)));
    EXPECT_THAT(placed(TextAnchor::lowerRight),
                ElementsAre(Vector2(100 - wide, 2 * height - 50), Vector2(100 - small, height - 50)));
    // A number that names no anchor is treated as upperLeft.
    EXPECT_THAT(placed(TextAnchor(12)), placed(TextAnchor::upperLeft));
}

TEST_F(TextLayoutTest, MarkupTakesNoRoomAndItsCharactersKeepTheirPlaces) {
    const std::u32string marked = U"a<b>b</b><size=32>c</size><color=#ff000080>d</color><color=blue>e</color>";
    const TextLayout layout = layOut(marked, settings, {0, 0, 1000, 100});
    ASSERT_EQ(layout.characters.size(), marked.size() + 1);
    ASSERT_EQ(layout.pictures.size(), marked.size());
    std::u32string shown;
    // Characters of the tags keep their entries, but with a picture of no width, so what remains
    // is the visible text.
    for (std::size_t i = 0; i < marked.size(); ++i)
        if (layout.pictures[i].place.width > 0) shown += marked[i];
    EXPECT_EQ(shown, U"abcde");
    // Searching for the letter together with the "<" behind it skips the same letter inside the
    // tags: "b<" finds the bold b, not the one in "<b>".
    EXPECT_EQ(layout.characters[marked.find(U"c<")].width, settings.font->advance('c', 32));
    EXPECT_EQ(layout.characters[marked.find(U"b<")].width, settings.font->advance('b', 16, FontStyle::bold));
    EXPECT_EQ(layout.pictures[marked.find(U"d<")].color, Color(1, 0, 0, 128 / 255.f));
    EXPECT_EQ(layout.pictures[marked.find(U"e<")].color, Color(0, 0, 1, 1));
    // The tallest character sets the height of the whole line.
    EXPECT_EQ(layout.lines[0].height, settings.font->ascent(32) + settings.font->descent(32));

    // What is no markup is text.
    for (const char* text : {"1 < 2 > 1", "<b>", "</b>", "<b></i>", "<size=x>a</size>", "<u>a</u>", "<"})
        EXPECT_EQ(measure(codePoints(text), settings, 0).x, width(text)) << text;
}

// Players write what they like.
TEST_F(TextLayoutTest, ReadsMarkupThatNothingClosesInOneGo) {
    // Neither closing tag matches an opening one, so a reader that searched all open tags for each
    // closing tag would take 50,000 times 50,000 steps.
    std::string opens, closes;
    for (int i = 0; i < 50'000; ++i) {
        opens += i % 2 ? "<b>" : "<size=9>";
        closes += i % 2 ? "</i>" : "</color>";
    }
    const std::clock_t start = std::clock(); // of this program, however busy the machine is
    // There is one entry for each character, tags that never close included.
    EXPECT_EQ(readMarkup(codePoints(opens + closes), FontStyle::normal).size(), opens.size() + closes.size());
    const RichMarkup rich = readMarkup(codePoints(opens + "<i>" + opens + closes), RichTextSettings());
    // Italic is gone at the end, so "</i>" reached the "<i>" below 50,000 tags opened after it,
    // and bold stayed open.
    EXPECT_EQ(rich.looks.back().style, RichStyle::bold);
    EXPECT_LT((std::clock() - start) / CLOCKS_PER_SEC, 20) << "seconds";
}

TEST_F(TextLayoutTest, ShowsABoxForWhatNoFontHas) {
    const auto advance = [&](char32_t character) { return settings.font->advance(character, 16); };
    const int box = advance(U'\u0e01'); // of Thai
    EXPECT_GT(box, 0);
    // The joiner between the two has no width and gets no box of its own.
    EXPECT_EQ(width("\u0e01\u200D\u0e01"), 2 * box) << "joined by what is not seen";
    EXPECT_EQ(advance(U'\ufe0f'), 0);
    const TextLayout layout = layOut(U"\u0e01", settings, {0, 0, 100, 100});
    EXPECT_GT(layout.pictures[0].place.height, 5);
}

TEST_F(TextLayoutTest, CutsOffLinesAndFindsTheLargestSizeThatFits) {
    const float height = settings.font->ascent(16) + settings.font->descent(16);
    TextLayout layout = layOut(U"ab\ncd\nef", settings, {0, 0, 100, 2 * height});
    EXPECT_EQ(layout.lines.size(), 2u);
    // Two lines of three characters, line feeds included. The "e" at index 6 is cut off: its
    // picture is empty, but its entry in characters remains.
    EXPECT_EQ(layout.visible, 6);
    EXPECT_EQ(layout.pictures[6].place.size(), Vector2());
    EXPECT_EQ(layout.characters.size(), 9u);
    settings.vertical = VerticalWrap::overflow;
    EXPECT_EQ(layOut(U"ab\ncd\nef", settings, {0, 0, 100, 2 * height}).visible, 8);

    settings.bestFit = true;
    settings.maxSize = 60;
    const std::u32string text = U"the largest size";
    const auto fits = [&](int size) {
        TextSettings fixed = settings;
        fixed.size = size;
        const Vector2 room = measure(text, fixed, 150);
        return room.x <= 150 && room.y <= 70;
    };
    // The exact size depends on the font, so it is enough that this one fits and the next does
    // not.
    const int size = layOut(text, settings, {0, 0, 150, 70}).fontSize;
    EXPECT_GT(size, 20);
    EXPECT_TRUE(fits(size));
    EXPECT_FALSE(fits(size + 1));
    // Where nothing fits, the smallest size is used all the same; with room to spare, the largest
    // one is the limit.
    EXPECT_EQ(layOut(text, settings, {0, 0, 2, 2}).fontSize, 10);
    EXPECT_EQ(layOut(text, settings, {0, 0, 5000, 5000}).fontSize, 60);
    // The smallest size is now above the largest, 60, and it wins.
    settings.minSize = 90;
    EXPECT_EQ(layOut(text, settings, {0, 0, 150, 70}).fontSize, 90) << "a range the wrong way round";
}

TEST_F(TextLayoutTest, LeavesOutBlanksThatHaveNoRoomBehindALine) {
    settings.anchor = TextAnchor::upperCenter;
    settings.maxSize = 16;
    // Exactly the room for the word without its blank. Were the blank counted, the centred line
    // would start left of 0, and best fit would go below 16.
    const auto room = float(width("letters"));
    for (const HorizontalWrap wrap : {HorizontalWrap::wrap, HorizontalWrap::overflow})
        for (const char32_t* const text : {U"letters ", U"letters \nmore"}) {
            settings.horizontal = wrap;
            settings.bestFit = false;
            EXPECT_EQ(layOut(text, settings, {0, 0, room, 100}).characters[0].cursor.x, 0);
            settings.bestFit = true;
            EXPECT_EQ(layOut(text, settings, {0, 0, room, 100}).fontSize, 16);
        }
    // A width of 0 sets no limit, so the blank at the end is measured too.
    EXPECT_EQ(measure(U"letters ", settings, 0).x, width("letters ")) << "here they have room";
}

// A display with two pixels a unit: the same places, from characters drawn twice as large.
TEST_F(TextLayoutTest, DrawsAtTheSizeOfTheRealPixels) {
    const TextLayout layout = layOut(U"ab", settings, {0, 0, 100, 50}, 2);
    EXPECT_EQ(layout.fontSize, 16);
    // The cursor is in real pixels: the top of 50 units lies at 100, and the step after "a" is its
    // advance at 32. The fontSize above stays in units.
    EXPECT_EQ(layout.characters[1].cursor, Vector2(settings.font->advance('a', 32), 100));
    EXPECT_TRUE(settings.font->glyph('a', 32));
}

TEST_F(TextLayoutTest, AlignsByWhatIsSeen) {
    settings.size = 100;
    settings.anchor = TextAnchor::upperRight;
    settings.alignByGeometry = true;
    const TextLayout layout = layOut(U"il ", settings, {0, 0, 300, 200});
    // The "l" is the last character that can be seen. Its picture must touch the right edge, with
    // neither the blank behind it nor the font's own margin in between.
    const Rect& last = layout.pictures[1].place;
    EXPECT_EQ(last.x + last.width, 300);
}

// Values that games may set.
TEST_F(TextLayoutTest, TakesAnyNumber) {
    const float wild[] = {0, -1, 1e9f, 1e30f, infinity, -infinity, NAN};
    for (const float value : wild) {
        TextSettings odd = settings;
        // A plain cast of infinity, NAN or 1e30 to int is undefined in C++, so the values go
        // through toInt.
        odd.size = odd.maxSize = toInt(value);
        odd.lineSpacing = value;
        odd.style = FontStyle(toInt(value));
        for (const bool bestFit : {false, true}) {
            odd.bestFit = bestFit;
            // What such a layout looks like is left open; it must come back with its three
            // characters and the one extra entry. The value serves as the room here and as the
            // pixel scale in the next check.
            EXPECT_EQ(layOut(U"a\nb", odd, {0, 0, value, value}).characters.size(), 4u);
            EXPECT_EQ(layOut(U"a\nb", odd, {0, 0, 100, 100}, value).characters.size(), 4u);
        }
    }
}
