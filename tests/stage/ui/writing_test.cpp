// Fields as a desktop has them: under a finger or a mouse, with its keys, its clipboard and an input method.
#include "stage/scene/resources.h"
#include "stage/ui/control_factory.h"
#include "support/print_maths.h"
#include "support/ui.h"
#include <gmock/gmock.h>

using namespace stage;
using testing::ElementsAre;

namespace {

// The field lies in a scrolling list, so a drag may be meant for either of them. Touches are aimed
// at letters through the layout of the text, and keys go through the input of the platform.
class Writing : public TouchTest {
protected:
    Writing() { platform.screen.resize({400, 400}); }

    Ref<InputField> addField(const Rect& place, const Ref<SceneObject>& parent) {
        // The image gives the field an area to touch; the letters are drawn by a child that fills
        // it.
        const auto field = image("field", place, parent)->object()->add<InputField>();
        const auto part = newObject("text", field->object())->add<Text>();
        part->setSettings({.font = loadAsset<Font>("Arial.ttf"), .size = 20});
        part->rect().stretch();
        field->textPart = part;
        return field;
    }
    // Before which letter of it.
    static Vector2 before(const Ref<InputField>& field, int letter) {
        const Vector2 cursor = field->textPart->layout().characters[std::size_t(letter)].cursor;
        const Matrix4& placement = field->textPart->object()->localToWorld();
        // The cursor place is at the top left of the letter. One to the right and five down lies
        // within the line, and the matrix turns it into a point to touch.
        return placement.point({cursor.x + 1, cursor.y - 5, 0}).xy();
    }
    // Holds all keys during one frame, pressed in the given order, so modifiers come first.
    void press(std::initializer_list<Key> keys) {
        for (const Key key : keys) platform.input.press(key);
        step();
        for (const Key key : keys) platform.input.release(key);
        step(2);
    }
    // The focus is the end that moves, and may lie before the anchor.
    std::pair<int, int> selection() const { return {field->selectionAnchor(), field->selectionFocus()}; }

    const Ref<ScrollView> list = makeScrollView(canvas->object()); // 200 x 200, in the middle
    const Ref<InputField> field = addField({0, 250, 180, 40}, list->content->object());
};

TEST_F(Writing, AFieldInAListIsEditedAfterATapAndDraggedElse) {
    field->setText("some words");
    step();
    const auto wait = [this] { platform.clock.setRealTime(platform.clock.realTime() + 1); }; // no second tap
    const auto swipe = [&](Vector2 from, Vector2 to) {
        wait();
        finger(from, TouchPhase::began);
        finger(to, TouchPhase::moved);
        finger(to, TouchPhase::ended);
    };
    const float top = list->content->anchoredPosition().y;
    // Not being edited, the field leaves the drag to the list.
    swipe(before(field, 2), before(field, 2) + Vector2{0, 40});
    EXPECT_FALSE(field->editing());
    EXPECT_FALSE(platform.services.keyboard);
    EXPECT_GT(list->content->anchoredPosition().y, top);
    // Ends what is left of the movement and goes back to the top, so that the position can be
    // compared with the first one again.
    list->stop();
    list->setPosition({0, 1});
    step();

    tap(before(field, 2));
    EXPECT_TRUE(field->editing());
    EXPECT_EQ(selection(), std::pair(2, 2));
    // Now that the field is edited, the same gesture selects and the list stays where it is.
    swipe(before(field, 2), before(field, 7));
    EXPECT_EQ(selection(), std::pair(2, 7));
    EXPECT_EQ(list->content->anchoredPosition().y, top);

    // The second of several taps takes a word, the third all; one with Shift goes on from where the last one was.
    wait();
    // The word after the space covers 5 to 10, and the whole text 0 to 10.
    tap(before(field, 6));
    tap(before(field, 6));
    EXPECT_EQ(selection(), std::pair(5, 10));
    tap(before(field, 6));
    EXPECT_EQ(selection(), std::pair(0, 10));
    wait();
    tap(before(field, 5));
    wait();
    // Held during the tap, so the anchor stays at 5 and only the focus moves.
    platform.input.press(Key::leftShift);
    tap(before(field, 8));
    EXPECT_EQ(selection(), std::pair(5, 8));
}

TEST_F(Writing, KeysDoWhatTheyDoOnDesktops) {
    constexpr Key shift = Key::leftShift, control = Key::leftControl, home = Key::home, end = Key::end;
    // Selected is the space and the t, 4 to 6, with the focus at 4. Plain arrows collapse to the
    // nearer end, while Shift keeps the anchor at 6 and moves the focus. The first line ends at 8,
    // the text at 14.
    const struct {
        std::vector<Key> held;
        Key key;
        int anchor, focus; // from 6 to 4 before it
        const char* text = "one, two\nthree";
    } cases[] = {
        {{}, Key::left, 4, 4},
        {{}, Key::right, 6, 6},
        {{shift}, Key::left, 6, 3},
        {{}, home, 0, 0},
        {{}, end, 8, 8},
        {{shift}, end, 6, 8},
        {{control}, home, 0, 0},
        {{control}, end, 14, 14},
        {{control, shift}, Key::left, 6, 0},
        {{control, shift}, Key::right, 6, 8},
        {{control}, Key('a'), 0, 14},
        {{}, Key::remove, 4, 4, "one,wo\nthree"},
        {{control}, Key('x'), 4, 4, "one,wo\nthree"},
        {{control}, Key('v'), 7, 7, "one,[ä]wo\nthree"},
    };
    // Needed for the line break in the text, and for Home and End to work on one line.
    field->lineType = LineType::severalNewline;
    field->beginEdit();
    for (const auto& [held, key, anchor, focus, text] : cases) {
        SCOPED_TRACE(format("{0} with {1}", int(key), held.empty() ? 0 : int(held[0])));
        // Each case starts from the same text, selection and clipboard, since the case before may
        // have changed them.
        field->setText("one, two\nthree");
        field->setSelection(6, 4);
        // Three characters and a carriage return that is dropped: pasted at 4, they leave the
        // caret at 7. The letter ä counts once, though it has two bytes here.
        platform.services.clipboard = "[ä]\r";
        for (const Key each : held) platform.input.press(each);
        press({key});
        for (const Key each : held) platform.input.release(each);
        step();
        EXPECT_EQ(selection(), std::pair(anchor, focus));
        EXPECT_EQ(field->text(), text);
        if (key == Key('x')) EXPECT_EQ(platform.services.clipboard, " t");
    }
}

TEST_F(Writing, PastesNoWholeBooks) {
    int asked = 0;
    // Counts the calls and accepts each unit as it is.
    field->validator = [&](const std::u16string&, int, char16_t unit) { return ++asked, unit; };
    field->beginEdit();
    platform.services.clipboard = std::string(1'000'000, 'a');
    press({Key::leftControl, Key('v')});
    // Of the million letters a fair part arrives, but the rest is cut off before the validator
    // sees it.
    EXPECT_GT(field->text().size(), 1000u);
    EXPECT_LT(asked, 10'000) << "each time with all of the text";
}

TEST_F(Writing, TabGoesThroughTheFieldsThatCanBeSeen) {
    const auto next = addField({0, 200, 180, 40}, list->content->object());
    addField({0, 20, 180, 40}, list->content->object()); // further down the list, where nobody sees it
    next->setText("text");
    step();
    tap(before(field, 0));
    press({Key::tab});
    EXPECT_FALSE(field->editing());
    EXPECT_TRUE(next->editing());
    // Arriving by Tab selects the whole text, four letters.
    EXPECT_EQ(next->selectionFocus() - next->selectionAnchor(), 4);
    // From the last field in sight it goes round to the first, past the hidden one.
    press({Key::tab});
    EXPECT_TRUE(field->editing());
    press({Key::leftShift, Key::tab});
    EXPECT_TRUE(next->editing());
}

TEST_F(Writing, ShowsWhatAnInputMethodComposes) {
    const auto& keyboard = platform.services.keyboard;
    Input& input = platform.input;
    field->setText("ab");
    step();
    field->beginEdit();
    field->setCaret(1);
    step();
    // A copy, since the place is compared with a later one.
    const Rect place = keyboard->place;
    // The point for touches lies 1 to the right of the cursor, which is taken off again.
    EXPECT_NEAR(place.x, before(field, 1).x - 1, 1);
    EXPECT_GT(place.height, 15);
    // Two triangles with three indices each make a quad.
    const std::size_t quads = field->textPart->mesh().triangles.size() / 6;

    input.compose("ni");
    // The caret must not react to this key while something is being composed.
    input.press(Key::left); // among its candidates
    step();
    EXPECT_EQ(field->textPart->text(), "anib");
    // Composed letters are only shown; the text of the field changes when they are typed.
    EXPECT_EQ(field->text(), "ab");
    EXPECT_EQ(field->textPart->mesh().triangles.size() / 6, quads + 3) << "two letters and a line below them";
    EXPECT_GT(keyboard->place.x, place.x);
    EXPECT_EQ(keyboard->text, u"ab");
    input.release(Key::left);
    input.type("你");
    input.compose("");
    step();
    EXPECT_EQ(field->text(), "a你b");
    EXPECT_EQ(field->textPart->text(), "a你b");
    EXPECT_EQ(field->selectionFocus(), 2);

    // In the place of what is selected, which is there again if nothing comes of it. Of a password, only dots.
    field->setSelection(0, 2);
    field->inputType = InputType::password;
    // Three letters take the place of the two selected ones, and with the b that stays this makes
    // four dots.
    input.compose("hao");
    step();
    EXPECT_EQ(field->textPart->text(), "****");
    input.compose("");
    step();
    EXPECT_EQ(field->text(), "a你b");
    EXPECT_EQ(selection(), std::pair(0, 2));
}

} // namespace
