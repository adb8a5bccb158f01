// What fields ask of the phone: its keyboard, from the beginning of an edit to its end.
#include "stage/scene/resources.h"
#include "stage/ui/canvas_group.h"
#include "stage/ui/input_field.h"
#include "support/random_play.h"
#include "support/ui.h"
#include <gmock/gmock.h>

using namespace stage;
using testing::ElementsAre;
using Keys = Services::Keyboard::Keys;

namespace {

// Edits text fields on a simulated phone and checks which keyboard they ask for, when it comes and
// goes, and where typed text lands. addField makes a field that reports each finished edit to
// ended, and type hands characters to the platform and runs one frame. keyboard refers to the
// platform's own pointer, so a test sees what a field has asked for, and setting it to null plays
// the player who closes it. The last test mixes random events over three fields and compares
// keyboard and edits after each frame.
class PhoneKeyboard : public TouchTest {
protected:
    // A destructor's body runs while the members still stand, so an edit that is cut off here can
    // report to ended.
    ~PhoneKeyboard() override { destroy(canvas->object()); } // it writes into the events below

    Ref<InputField> addField(const char* name) {
        const auto field = newObject(name, canvas->object())->add<InputField>();
        const auto part = newObject("text", field->object())->add<Text>();
        part->setSettings({.font = loadAsset<Font>("Arial.ttf"), .size = 20, .vertical = VerticalWrap::overflow});
        field->textPart = part;
        // The listener is called after addField has returned, so it holds its own copy of the
        // name.
        field->endEdit.add(
            [this, name = std::string(name)](const std::string& text) { ended.push_back(name + " " + text); });
        return field;
    }
    void type(const char* text) {
        platform.input.type(text);
        step();
    }

    std::shared_ptr<Services::Keyboard>& keyboard = platform.services.keyboard;
    std::vector<std::string> ended;
    Ref<InputField> field = addField("field");
};

TEST_F(PhoneKeyboard, IsTheOneThatTheContentNeeds) {
    // The input type decides where the content is custom, and password input wins even over
    // autocorrected content. For pins and passwords the keyboard is given a star for each
    // character and not the text.
    struct {
        ContentType content;
        InputType input;
        LineType lines;
        bool hidesText;
        Keys keys;
        bool severalLines;
        const char16_t* text;
    } const cases[] = {
        {ContentType::standard, InputType::standard, LineType::single, false, Keys::letters, false, u"12"},
        {ContentType::name, InputType::standard, LineType::severalSubmit, true, Keys::letters, false, u"12"},
        {ContentType::standard, InputType::standard, LineType::severalNewline, false, Keys::letters, true, u"12"},
        {ContentType::autocorrected, InputType::standard, LineType::single, false, Keys::sentences, false, u"12"},
        {ContentType::custom, InputType::autocorrect, LineType::single, false, Keys::sentences, false, u"12"},
        {ContentType::email, InputType::standard, LineType::single, false, Keys::email, false, u"12"},
        {ContentType::integer, InputType::standard, LineType::single, false, Keys::integer, false, u"12"},
        {ContentType::decimal, InputType::standard, LineType::single, false, Keys::decimal, false, u"12"},
        {ContentType::pin, InputType::standard, LineType::single, false, Keys::digits, false, u"**"},
        {ContentType::password, InputType::standard, LineType::single, false, Keys::password, false, u"**"},
        {ContentType::custom, InputType::password, LineType::single, false, Keys::password, false, u"**"},
        {ContentType::autocorrected, InputType::password, LineType::single, false, Keys::password, false, u"**"},
    };
    field->setText("12");
    for (const auto& [content, input, lines, hidesText, keys, severalLines, text] : cases) {
        field->contentType = content;
        field->inputType = input;
        field->lineType = lines;
        field->hidesPhoneField = hidesText;
        // No frame lies in between, so finishEdit of the case before must have taken the keyboard
        // away at once.
        EXPECT_FALSE(keyboard);
        field->beginEdit();
        ASSERT_TRUE(keyboard);
        EXPECT_EQ(keyboard->keys, keys);
        EXPECT_EQ(keyboard->severalLines, severalLines);
        EXPECT_EQ(keyboard->showsText, !hidesText);
        EXPECT_EQ(keyboard->text, text);
        EXPECT_EQ(keyboard->caret, 2);
        field->finishEdit();
    }
}

TEST_F(PhoneKeyboard, GoesWithTheEdit) {
    // Different ways to end an edit, which have to leave the same behind: no keyboard, nothing
    // selected and the text reported.
    const std::function<void()> ends[] = {
        [&] { field->finishEdit(); },
        [&] { system->select(nullptr); },
        [&] { type("\n"); },
        [&] { field->setInteractable(false); },
        [&] { canvas->object()->need<CanvasGroup>()->setInteractable(false); },
        [&] { field->object()->setActive(false); },
        [&] { app.setPaused(true); },
        [&] { keyboard = nullptr; }, // the player has closed it
        [&] { destroy(field->object()); },
    };
    for (const auto& end : ends) {
        // Undoes what an earlier end has left, as a disabled group or a paused app would end the
        // new edit too. The frame lets this take effect before the next field is there.
        if (const auto group = canvas->object()->component<CanvasGroup>()) group->setInteractable(true);
        app.setPaused(false);
        step();
        // A fresh field for each round, since the last one may be disabled, inactive or destroyed.
        field = addField("field");
        system->select(field->object());
        ASSERT_TRUE(keyboard);
        type("a");
        EXPECT_EQ(keyboard->text, u"a");
        end();
        step();
        EXPECT_FALSE(keyboard);
        EXPECT_FALSE(system->selected()) << "a game gets no keys";
        // The exchange empties the list for the next round. A single entry shows that the end was
        // reported, and not twice.
        EXPECT_THAT(std::exchange(ended, {}), ElementsAre("field a"));
    }
}

TEST_F(PhoneKeyboard, IsNotForWhatIsOnlyRead) {
    field->readOnly = true;
    field->beginEdit();
    EXPECT_FALSE(keyboard);
    field->readOnly = false;
    // readOnly is a plain member, so the field notices the change in its next frame. The edit goes
    // on meanwhile.
    step();
    EXPECT_TRUE(keyboard);
    field->readOnly = true;
    step();
    EXPECT_FALSE(keyboard);
    EXPECT_TRUE(field->editing()) << "its text can still be copied";
}

// The listener of a form: return leads to the next field, and what was typed ahead goes there.
TEST_F(PhoneKeyboard, GoesOnToTheNextField) {
    const auto next = addField("next");
    field->endEdit.add([next](const std::string&) { next->beginEdit(); });
    field->beginEdit();
    // One frame for all of it: return ends the first edit with ab, the listener begins the next,
    // and the rest of the same input must not be lost on the way.
    type("ab\ncd");
    EXPECT_FALSE(field->editing());
    EXPECT_EQ(next->text(), "cd");
    EXPECT_EQ(system->selected(), next->object()) << "a game hears what is written there";
    ASSERT_TRUE(keyboard);
    EXPECT_EQ(keyboard->text, u"cd");
    // next is still being edited. Beginning here ends that edit and reports its text without a
    // finishEdit.
    field->beginEdit();
    type("e");
    EXPECT_EQ(field->text(), "abe");
    EXPECT_THAT(ended, ElementsAre("field ab", "next cd"));
    EXPECT_EQ(keyboard->text, u"abe");

    next->endEdit.add([this](const std::string&) { field->beginEdit(); }); // which has taken its step by then
    next->beginEdit();
    type("\nfg");
    // fg came free only after field had its turn, so it is kept until this frame.
    step();
    EXPECT_EQ(field->text(), "abefg");
}

// One box for each digit: the game leads on without ending the edit itself.
TEST_F(PhoneKeyboard, WritesForWhomItWasAskedLast) {
    const auto next = addField("next");
    field->setCharacterLimit(1);
    // Called in the middle of field's own input. Beginning next ends field, which must not take
    // away the keyboard that next has just asked for.
    field->valueChanged.add([next](const std::string&) { next->beginEdit(); });
    field->beginEdit();
    type("1");
    type("2");
    EXPECT_EQ(next->text(), "2");
    EXPECT_THAT(ended, ElementsAre("field 1"));
    field->valueChanged.clear();
}

TEST_F(PhoneKeyboard, ComesAgainForATapRightAfterItWasClosed) {
    field->beginEdit();
    keyboard = nullptr;
    PointerData finger;
    // No frame has passed since the closing, so the finger comes down on a field that still counts
    // as edited.
    field->onPointerDown(finger);
    step();
    EXPECT_TRUE(field->editing());
    EXPECT_TRUE(keyboard);
}

TEST_F(PhoneKeyboard, MovesTheCaret) {
    field->setText("ac");
    field->beginEdit();
    // The caret goes both ways. The player's move is taken over before b is written, so ac becomes
    // abc, and the new place 2 is handed back.
    keyboard->caret = 1;
    type("b");
    EXPECT_EQ(field->text(), "abc");
    EXPECT_EQ(keyboard->caret, 2);
    field->setCaret(0); // by the game
    step();
    EXPECT_EQ(keyboard->caret, 0);
    // Places outside the text are drawn to its ends: -7 puts x in front, and 1 << 30 puts y behind
    // the last letter.
    keyboard->caret = -7;
    type("x");
    keyboard->caret = 1 << 30;
    type("y");
    EXPECT_EQ(field->text(), "xabcy");
}

TEST_F(PhoneKeyboard, CaretIsSeenAtEverySize) {
    field->beginEdit();
    step();
    for (const float scale : {0.01f, 0.3f, 0.67f, 1.f, 5.f}) {
        field->object()->setLocalScale({scale, scale, 1});
        field->setCaret(0);
        // The field is empty, so the mesh holds the caret alone. Corners 0 and 2 lie across from
        // each other and give its width.
        const auto& caret = field->textPart->mesh().vertices;
        ASSERT_EQ(caret.size(), 4);
        // Multiplied by the scale this is the width outside the field, which must not fall below
        // about 2. At a scale of 0.01 the caret has to be 199 wide in the field's own measure.
        EXPECT_GE((caret[2].position.x - caret[0].position.x) * scale, 1.99f);
    }
}

class RandomWriter : public PhoneKeyboard, public testing::WithParamInterface<unsigned> {};

// Whoever edits has the keyboard, and there is none where nobody does.
TEST_P(RandomWriter, NeverLosesTheKeyboard) {
    RandomPlay play(GetParam());
    std::vector<Ref<InputField>> fields{field, addField("b"), addField("c")};
    for (const auto& each : fields)
        each->endEdit.add([&](const std::string&) {
            // One end in four begins another edit from within, perhaps of the very field that is
            // just ending.
            if (play.below(4) == 0) play.pick(fields)->beginEdit();
        });
    for (int frame = 0; frame < 2000; ++frame) {
        const auto& one = play.pick(fields);
        switch (play.below(12)) {
        case 0:
            one->beginEdit();
            break;
        case 1:
            one->finishEdit();
            break;
        case 2:
            system->select(one->object());
            break;
        case 3:
            one->readOnly = play.below(2);
            break;
        case 4:
            one->setInteractable(play.below(3));
            break;
        case 5:
            one->object()->setActive(play.below(3));
            break;
        case 6:
            keyboard = nullptr;
            break;
        case 7:
            // The face takes four bytes in the field's string but two units in the keyboard's
            // text, so places in the two can differ.
            one->setText(play.pick({"", "some text", "😀"}));
            break;
        case 8:
            // Goes up to 8, which lies beyond the end of a short text.
            if (keyboard) keyboard->caret = play.below(9);
            break;
        case 9:
            app.setPaused(play.below(2));
            break;
        default:
            platform.input.type(play.pick({"a", "\b", "\n", "x\ny"}));
        }
        step();
        const auto writes = [](const auto& each) { return each->editing() && !each->readOnly; };
        // Compared after the frame, as a changed readOnly or a closed keyboard is noticed only
        // there.
        EXPECT_EQ(bool(keyboard), std::ranges::any_of(fields, writes)) << "frame " << frame;
    }
    // The listeners hold play and fields by reference. The fixture's destructor can still end an
    // open edit, and by then both are gone.
    for (const auto& each : fields) each->endEdit.clear();
}
// The end of the range is left out, so the seeds are 1 to 5.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomWriter, testing::Range(1u, 6u));

} // namespace
