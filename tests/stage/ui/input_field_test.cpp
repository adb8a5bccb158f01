/*
 * Writes into an input field by way of the platform's keyboard, with single calls standing in for
 * pointers, and looks at what the field keeps, shows and tells. Letters go into the input and
 * reach the field with the next step, so what is typed at once belongs to one frame. Places in the
 * text count UTF-16 units, which is why an emoji takes two or more. The text of the field and the
 * label it shows are checked apart, since the label may be just the part that has room.
 */
#include "stage/scene/resources.h"
#include "stage/ui/canvas.h"
#include "stage/ui/canvas_scaler.h"
#include "stage/ui/event_system.h"
#include "stage/ui/input_field.h"
#include "stage/ui/start.h"
#include "support/app.h"
#include "support/print_maths.h"
#include <gmock/gmock.h>

using namespace stage;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class InputFieldTest : public AppTest {
protected:
    InputFieldTest() {
        startUi(app);
        const auto part = newObject("text", field->object())->add<Text>();
        part->setSettings({.font = loadAsset<Font>("Arial.ttf"), .size = 20, .vertical = VerticalWrap::overflow});
        part->rect().setSizeDelta({400, 40});
        field->textPart = part;
        // Changes and ends go into one list, so that their order is checked too.
        field->valueChanged.add([this](const std::string& text) { events.push_back(text); });
        field->endEdit.add([this](const std::string& text) { events.push_back("end " + text); });
    }
    ~InputFieldTest() override { destroy(canvas); } // it writes into the events below
    void type(const std::string& text) {
        platform.input.type(text);
        step();
    }
    // Press and release fall before the same step, so the field has to notice a key that is
    // already up again.
    void press(Key key) {
        platform.input.press(key);
        platform.input.release(key);
        step(2);
    }
    std::vector<std::string> take() { return std::exchange(events, {}); }
    // What is on show, which may be stars or only a part of the text.
    std::string label() const { return field->textPart->text(); }

    Ref<SceneObject> canvas = newObject("canvas");
    // Made after the canvas, which it needs as a parent. The order of these two members therefore
    // matters.
    Ref<InputField> field = [this] {
        canvas->add<Canvas>();
        return newObject("field", canvas)->add<InputField>();
    }();
    std::vector<std::string> events;
};

} // namespace

// The validator makes small letters large, refuses digits, and writes down what it is asked.
TEST_F(InputFieldTest, AsksItsValidatorForEachUnit) {
    std::vector<std::string> asked;
    field->validator = [&](const std::u16string& text, int index, char16_t unit) -> char16_t {
        // The text so far, the place and the unit that is asked about, parted by dots.
        asked.push_back(format("{0}.{1}.{2}", toUtf8(text), index, toUtf8({&unit, 1})));
        return unit >= '0' && unit <= '9' ? 0 : unit >= 'a' && unit <= 'z' ? unit - 32 : unit;
    };
    field->contentType = ContentType::integer; // says nothing beside a validator
    field->setCharacterLimit(3);
    field->setText("a1bcd");
    // The limit cuts the text before the validator sees it: of a1bcd only a1b is asked about, and
    // the c does not fill the place of the refused digit.
    EXPECT_THAT(std::exchange(asked, {}), ElementsAre(".0.a", "A.1.1", "A.1.b"));
    EXPECT_THAT(take(), ElementsAre("AB"));
    field->setText("AB");
    // Setting the text it already has tells nobody.
    EXPECT_THAT(take(), IsEmpty());

    field->beginEdit();
    field->setCaret(1);
    type("x2yz");
    // The X makes three units, which is the limit, so nobody is asked about the rest.
    EXPECT_THAT(std::exchange(asked, {}), ElementsAre("AB.1.x")) << "then it is full";
    EXPECT_THAT(take(), ElementsAre("AXB"));
    // Selected backwards, so the caret is at 1, in front of what will be replaced.
    field->setSelection(3, 1);
    type("2y");
    // The refused digit leaves the selection alone. The next unit is still checked against the
    // whole old text, at the start of the selection.
    EXPECT_THAT(asked, ElementsAre("AXB.1.2", "AXB.1.y"));
    EXPECT_EQ(field->text(), "AY");
    EXPECT_EQ(field->selectionFocus(), 2);
}

TEST_F(InputFieldTest, EndsAnEditOnce) {
    const auto system = newObject("events")->add<EventSystem>();
    // Typed while no field is being edited, and it must not turn up in the field later.
    type("nobody listens");
    system->select(field->object());
    EXPECT_TRUE(field->editing());
    type("ab\n");
    // In a field of one line a line feed ends the edit. The letters of the frame are told first,
    // as one change.
    EXPECT_THAT(take(), ElementsAre("ab", "end ab"));
    EXPECT_FALSE(system->selected()) << "else games get no keys";
    type("c");
    EXPECT_THAT(take(), IsEmpty());

    field->lineType = LineType::severalNewline;
    system->select(field->object());
    // Here the line feed is part of the text, and only losing the selection ends the edit.
    type("\nc");
    system->select(nullptr);
    EXPECT_THAT(take(), ElementsAre("ab\nc", "end ab\nc"));
    field->setInteractable(false);
    // It may be selected when it is not interactable, but that must not begin an edit.
    system->select(field->object());
    EXPECT_FALSE(field->editing());
    field->object()->setActive(false);
    EXPECT_FALSE(system->selected()) << "else games get no keys";
}

// As in a chat: whoever is told begins the next line, and a long frame has several.
TEST_F(InputFieldTest, TellsOfEachReturn) {
    std::vector<std::string> lines;
    field->submitted.add([&](const std::string& text) {
        lines.push_back(text);
        // This happens in the middle of a frame's letters. Those behind the line feed have to go
        // into the edit that begins here, not get lost with the old one.
        field->setText("");
        field->beginEdit();
    });
    field->beginEdit();
    type("one\ntwo\n\nth");
    type("ree");
    step(2);
    // Four pieces in one frame: three end with a line feed, the empty one included, and th waits
    // for the ree of the next frame.
    EXPECT_THAT(lines, ElementsAre("one", "two", ""));
    EXPECT_EQ(field->text(), "three");
    EXPECT_TRUE(field->editing());
    field->finishEdit();
    EXPECT_EQ(lines.size(), 3u) << "not by Return";
}

TEST_F(InputFieldTest, EditsAtTheCaret) {
    field->setText("a😀b");
    field->beginEdit();
    // From the end to before the b, so that the backspace meets the emoji.
    press(Key::left);
    type("\b");
    EXPECT_EQ(field->text(), "ab") << "a pair of units is one character";
    // Shift stays down, so the next key selects the b, and the first letter typed then replaces
    // it.
    platform.input.press(Key::leftShift);
    press(Key::right);
    type("cd");
    platform.input.release(Key::leftShift);
    EXPECT_EQ(field->text(), "acd");
    press(Key::left);
    press(Key::remove);
    EXPECT_EQ(field->text(), "ac");

    platform.services.clipboard = "x\ny";
    // Held until the end of the test, which makes commands of the letter keys below.
    platform.input.press(Key::leftControl);
    press(Key('v'));
    EXPECT_EQ(field->text(), "acxy") << "one line takes no line feed";
    press(Key('a'));
    press(Key('x'));
    EXPECT_EQ(field->text(), "");
    EXPECT_EQ(platform.services.clipboard, "acxy");
    // Neither pasting nor typing may change it from here on.
    field->readOnly = true;
    press(Key('v'));
    type("z");
    EXPECT_EQ(field->text(), "");
}

// Each step is a frame's letters. An emoji takes two units, and comes whole or not at all.
TEST_F(InputFieldTest, KeepsItsCaretAmongWholeCharacters) {
    // With a limit of 5 and four letters, one unit is left: the emoji needs two and stays out, and
    // the x behind it still fits. With a limit of 6 the emoji fits and the x does not. The flag
    // takes four units, so behind Tom it is too long for 5 and goes as a whole. A limit of 0 is
    // none.
    struct {
        int limit;
        const char* before;
        int caret;
        std::vector<std::string> written;
        const char* after;
    } const cases[] =
        {
            {5, "abcd", 4, {"😀", "x"}, "abcdx"}, {5, "abcd", 4, {"😀x"}, "abcdx"},
            {5, "abcd", 1, {"😀", "x"}, "axbcd"}, {6, "abcd", 1, {"😀", "x"}, "a😀bcd"},
            {0, "a😀b", 2, {"x"}, "a😀xb"},  // a game has put the caret into the middle
            {0, "ab", 1, {"!", "x"}, "axb"}, // which the validator makes half a character
            {5, "", 0, {"Tom🇩🇪", "x"}, "Tomx"},   {0, "", 0, {"a1️⃣b"}, "ab"}, // which it refuses a part of
        };
    // Turns the exclamation mark into the first half of a pair, which must not get into the text
    // alone, and refuses the sign that makes a keycap of a digit, so that the digit has to go with
    // it.
    field->validator = [](const auto&, int, char16_t unit) {
        return unit == u'!' ? u'\xd83d' : unit == u'\x20e3' ? u'\0' : unit;
    };
    for (const auto& [limit, before, caret, written, after] : cases) {
        field->setCharacterLimit(limit);
        field->setText(before);
        field->beginEdit();
        field->setCaret(caret);
        for (const std::string& letters : written) type(letters);
        EXPECT_EQ(field->text(), after);
        field->finishEdit();
    }
}

TEST_F(InputFieldTest, TakesAnEmojiOfSeveralCharactersAsOne) {
    field->beginEdit();
    for (const char* const emoji : {"👍🏽", "👨‍👩‍👧", "🇩🇪", "❤️", "1️⃣", "🏴󠁧󠁢󠁥󠁮󠁧󠁿"}) {
        SCOPED_TRACE(emoji);
        // The place behind the emoji, with the a before it. The hand with its skin tone has 2 + 2
        // units, which makes 5.
        const int end = 1 + int(toUtf16(emoji).size());
        const std::string text = std::string("a") + emoji + "b";
        const auto caretAfter = [&](Key key) {
            press(key);
            return field->selectionFocus();
        };
        field->setText("");
        type(text);
        EXPECT_EQ(field->text(), text);
        field->setCaret(1);
        EXPECT_EQ(caretAfter(Key::right), end);
        EXPECT_EQ(caretAfter(Key::left), 1);
        press(Key::remove);
        EXPECT_EQ(field->text(), "ab");
        field->setText(text);
        field->setCaret(2); // a game has put it into the middle
        // From the middle, too, the whole emoji goes and not just the half before the caret.
        type("\b");
        EXPECT_EQ(field->text(), "ab");
        // One unit less than the a and the emoji need, so the emoji has to go entirely and leaves
        // the a alone.
        field->setCharacterLimit(end - 1);
        field->setText(text);
        EXPECT_EQ(field->text(), "a");
        field->setCharacterLimit(0);
    }
    std::string endless = "😀";
    // One emoji with joiners that never lead to another. Looking for where it ends must not start
    // over for each unit.
    for (int i = 0; i < 50'000; ++i) endless += "\u200d";
    field->setCharacterLimit(30'000);
    field->setText(endless);
    EXPECT_LE(toUtf16(field->text()).size(), 30'000u) << "which takes no minutes";
    field->setCharacterLimit(0);
    // One that is written before another does not mix with it on the way.
    field->setText("👧");
    field->setCaret(0);
    // Up to the last joiner, these characters would make a family with the girl that is already
    // there. What is typed must be kept apart from her until it is complete.
    type("👨‍👩‍👦");
    EXPECT_EQ(field->text(), "👨‍👩‍👦👧");
}

TEST_F(InputFieldTest, KeepsItsCaretAtTheEndOfATextThatAGameChanges) {
    // Sets the text from within the notice of its change. That comes to rest because the second
    // time round the result is the same text, which is not told again.
    field->valueChanged.add([this](const std::string& text) {
        std::string digits = text;
        std::erase(digits, ',');
        // Commas go in from behind, so that the places before them stay right: with seven digits
        // at 4 and then at 1.
        for (int i = int(digits.size()) - 3; i > 0; i -= 3) digits.insert(std::size_t(i), 1, ',');
        field->setText(digits);
    });
    field->beginEdit();
    for (const char* const digit : {"1", "2", "3", "4", "5", "6", "7"}) type(digit);
    // The text grows by commas while it is typed. A caret that kept its number would fall behind,
    // and the next digit would land before the last.
    EXPECT_EQ(field->text(), "1,234,567");
    field->setCaret(1);
    field->setText("1234567");
    EXPECT_EQ(field->selectionFocus(), 1) << "elsewhere it stays where it was";
}

TEST_F(InputFieldTest, ChecksWhatItsContentTypeSays) {
    // A minus counts only in front, a decimal has one point and an address one @. A name loses its
    // first blank, the second of two and its digits, and its words begin with capitals. A type
    // that does not exist refuses nothing.
    struct {
        ContentType type;
        const char *written, *kept;
    } const cases[] = {
        {ContentType::standard, "a 1", "a 1"},
        {ContentType::integer, "-1-2.3a", "-123"},
        {ContentType::decimal, "-1.5.2", "-1.52"},
        {ContentType::alphanumeric, "a_1é", "a1"},
        {ContentType::name, " ann  o'neil 3", "Ann O'neil "},
        {ContentType::email, "a b@c@d.e", "ab@cd.e"},
        {ContentType::pin, "1a2", "12"},
        {ContentType(77), "a 1", "a 1"},
    };
    for (const auto& [type, written, kept] : cases) {
        field->contentType = type;
        field->setText("");
        field->setText(written);
        EXPECT_EQ(field->text(), kept);
    }
}

TEST_F(InputFieldTest, ShowsWhatMayBeSeen) {
    const auto placeholder = newObject("placeholder", field->object())->add<Text>();
    field->placeholder = placeholder;
    step();
    EXPECT_TRUE(placeholder->enabled());
    field->setText("<b>x</b>");
    // The placeholder shows only while the field is empty.
    EXPECT_FALSE(placeholder->enabled());
    EXPECT_EQ(field->textPart->mesh().vertices[0].position.y == field->textPart->mesh().vertices[3].position.y, false)
        << "markup is text";
    field->contentType = ContentType::password;
    step();
    // A star for each of the eight characters, those of the markup included.
    EXPECT_EQ(label(), "********");

    // Of a long line, the part with the caret.
    field->contentType = ContentType::standard;
    std::string text;
    for (int i = 0; i < 100; ++i) text += std::to_string(i) + ' ';
    field->setText(text);
    // Nobody is editing, so the beginning is shown, however long the text is.
    EXPECT_TRUE(label().starts_with("0 1 2") && label().size() < text.size()) << label();
    field->beginEdit();
    // Beginning an edit puts the caret at the end, and the part that is shown moves there.
    EXPECT_TRUE(label().ends_with("98 99 ") && label().size() < text.size()) << label();
    field->setCaret(0);
    step();
    EXPECT_TRUE(label().starts_with("0 1 2"));
    const std::size_t letters = field->textPart->layout().pictures.size();
    // Each letter's picture is two triangles, six indices, and the caret is one picture more while
    // the edit lasts.
    EXPECT_EQ(field->textPart->mesh().triangles.size(), (letters + 1) * 6) << "with a caret";
    field->finishEdit();
    EXPECT_EQ(field->textPart->mesh().triangles.size(), letters * 6);
}

TEST_F(InputFieldTest, ScrollsItsLinesWithTheCaret) {
    field->lineType = LineType::severalNewline;
    // Lines beyond the height have to be left out, else all of them would show and nothing would
    // scroll.
    field->textPart->set(&TextSettings::vertical, VerticalWrap::truncate);
    const float line = float(field->textPart->layout().lines[0].height);
    field->textPart->rect().setSizeDelta({400, 2 * line});
    field->setText("a\nb\nc\nd");
    EXPECT_EQ(label(), "a\nb");
    field->beginEdit();
    EXPECT_EQ(label(), "c\nd");
    type("\n");
    // The new line is empty, but the caret is in it, so it takes up one of the two that have room.
    EXPECT_EQ(label(), "d\n");
    field->setCaret(2);
    step();
    // The caret is before the b. The view moves up only until that line is its first.
    EXPECT_EQ(label(), "b\nc");
    // There are just two units before the caret, the a and its line feed. The third backspace
    // finds nothing.
    type("\b\b\b");
    EXPECT_EQ(label(), "b\nc") << "nothing is left above";
}

TEST_F(InputFieldTest, PutsTheCaretWhereItIsTapped) {
    const auto part = field->textPart;
    part->set(&TextSettings::vertical, VerticalWrap::truncate);
    part->rect().setSizeDelta({100, 2 * float(part->layout().lines[0].height)});
    constexpr int end = -1; // behind the last letter that is seen
    // Behind the last letter seen means 15 for the words, as two lines hold "more words than", and
    // 8 for the signs before the emoji. In a password the emoji counts as two, so the b is at 3
    // and the end at 4.
    struct {
        LineType lines;
        ContentType content;
        const char* text;
        int tapped, caret; // before which letter
    } const cases[] = {
        {LineType::single, ContentType::standard, "longer than there is room", 3, 3},
        {LineType::severalNewline, ContentType::standard, "more words than there is room for", 3, 3},
        {LineType::severalNewline, ContentType::standard, "more words than there is room for", end, 15},
        {LineType::severalNewline, ContentType::standard, "中文中文中文中文😀中文", end, 8},
        {LineType::severalNewline, ContentType::standard, "a\nb\nc", end, 3},
        {LineType::single, ContentType::password, "a😀b", 3, 3},
        {LineType::single, ContentType::password, "a😀b", end, 4},
    };
    for (const auto& [lines, content, text, tapped, caret] : cases) {
        field->lineType = lines;
        field->contentType = content;
        field->setText(text);
        step();
        const std::string before = label();
        const auto& letters = part->layout().characters;
        // The entry at the number of visible letters is the place behind the last of them.
        const Vector2 place = letters[std::size_t(tapped == end ? part->layout().visible : tapped)].cursor;
        PointerData finger;
        // The middle of the screen is where the text part has its origin. One unit to the right
        // and five down puts the finger into the letter's line instead of on its edge.
        finger.position = Vector2{640, 360} + place + Vector2{1, -5};
        field->onPointerDown(finger);
        field->onPointerClick(finger);
        step();
        EXPECT_EQ(field->selectionFocus(), caret) << text;
        // The tap sets the caret in what is already visible, so the text must not move under the
        // finger.
        EXPECT_EQ(label(), before);
        field->onPointerUp(finger);
        field->finishEdit();
    }
}

TEST_F(InputFieldTest, ScrollsUnderAFingerThatSelectsBeyondItsEdge) {
    const auto part = field->textPart;
    part->set(&TextSettings::vertical, VerticalWrap::truncate);
    part->rect().setSizeDelta({100, 2 * float(part->layout().lines[0].height)});
    const std::string text = "more words than there is room for";
    field->setText(text);
    for (const LineType lines : {LineType::single, LineType::severalNewline}) {
        field->lineType = lines;
        step();
        PointerData finger;
        finger.position = {640, 360};
        // Set by hand, since no event system handles this finger.
        finger.dragging = true;
        field->onPointerDown(finger);
        for (const int corner : {1, -1}) {
            // Right and below the part at first, then left and above it: sideways is what counts
            // for a single line, up and down for several.
            finger.position = Vector2{640, 360} + Vector2{60, -60} * float(corner);
            // The finger stays where it is, so only the passing frames can carry the selection on
            // to the end of the text.
            for (int i = 0; i < 40; ++i) {
                field->onDrag(finger);
                step();
            }
            EXPECT_EQ(field->selectionFocus(), corner > 0 ? int(text.size()) : 0);
        }
        field->onPointerUp(finger);
        field->finishEdit();
    }
}

TEST_F(InputFieldTest, GoesToTheNextLineThoughItIsNotShown) {
    field->lineType = LineType::severalNewline;
    field->textPart->set(&TextSettings::vertical, VerticalWrap::truncate);
    // Room for two of the four lines, so the caret has to reach lines that are not laid out yet.
    field->textPart->rect().setSizeDelta({400, 2 * float(field->textPart->layout().lines[0].height)});
    field->setText("aaaa\nbbbb\ncccc\ndddd");
    field->beginEdit();
    field->setCaret(2);
    step();
    std::vector<int> carets;
    for (const Key key : {Key::down, Key::down, Key::down, Key::down, Key::up, Key::up, Key::up, Key::up}) {
        press(key);
        carets.push_back(field->selectionFocus());
    }
    // Each line takes five units, so 2 becomes 7, 12 and 17. Down from the last line goes to its
    // end at 19, whose column of 4 then leads up to 14, 9 and 4, and up from the first line goes
    // to 0.
    EXPECT_THAT(carets, ElementsAre(7, 12, 17, 19, 14, 9, 4, 0));
}

TEST_F(InputFieldTest, KeepsItsCaretBehindBlanksThatHaveNoRoom) {
    field->lineType = LineType::severalNewline;
    field->textPart->rect().setSizeDelta({100, 40});
    field->setText("a" + std::string(50, ' '));
    field->beginEdit();
    for (const TextAnchor anchor : {TextAnchor::upperLeft, TextAnchor::upperCenter, TextAnchor::upperRight}) {
        field->textPart->set(&TextSettings::anchor, anchor);
        step();
        // The caret is drawn last, so it has the last corner. The blanks reach far beyond the
        // part, but the caret stops at its right edge, half of 100 from the middle, wherever the
        // text is anchored.
        EXPECT_EQ(field->textPart->mesh().vertices.back().position.x, 50);
    }
}

// Each of them changes what has room, while nobody writes.
TEST_F(InputFieldTest, CutsItsTextAnewWhenItsLookChanges) {
    const auto part = field->textPart;
    const float line = float(part->layout().lines[0].height);
    part->rect().setSizeDelta({100, 2 * line});
    part->set(&TextSettings::vertical, VerticalWrap::truncate);
    field->lineType = LineType::severalNewline;
    field->setText("a few words in\nseveral lines");
    const std::function<void()> changes[] = {
        [&] { part->set(&TextSettings::horizontal, HorizontalWrap::overflow); },
        [&] { part->set(&TextSettings::lineSpacing, 3); },
        [&] { part->set(&TextSettings::vertical, VerticalWrap::overflow); },
        [&] { field->lineType = LineType::single; },
        [&] { canvas->need<CanvasScaler>()->set(&CanvasScalerValues::scaleFactor, 0.2f); },
    };
    // The changes are not taken back, so each one meets the look that those before it have left.
    for (const auto& change : changes) {
        const std::string before = label();
        change();
        step();
        const std::string changed = label();
        const std::string text = field->text();
        // Emptied first, because setting the same text would change nothing. The label made anew
        // is then what the change alone should have led to.
        field->setText("");
        field->setText(text);
        EXPECT_EQ(changed, label());
        EXPECT_NE(changed, before) << "nothing was tested";
    }
}

TEST_F(InputFieldTest, TakesNoMoreThanItsLimitLeaves) {
    field->setText("abcdef");
    take();
    field->setCharacterLimit(4);
    // A lower limit cuts the text at once, and that is told like any other change.
    EXPECT_THAT(take(), ElementsAre("abcd"));
    field->setCharacterLimit(0);
    // Lifting the limit does not bring back what was cut, so there is nothing to tell.
    EXPECT_THAT(take(), IsEmpty());
}
