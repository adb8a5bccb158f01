// What the player writes.
#include "ui/vorko/binding.h"
#include "ui/vorko/emoji.h"
#include "ui/vorko/engine_paced.h"

namespace ui {
namespace {

char16_t maskOf(const stage::OptText& text) {
    return stage::hasText(text) ? stage::toUtf16(*text)[0] : stage::InputFieldValues().maskCharacter;
}

// While the engine is asked about a letter. Games write into their fields then, and would write once more for each
// letter of that.
struct Question {
    Question() { isOpen() = true; }
    ~Question() { isOpen() = false; }
    static bool& isOpen() {
        struct Open {
            bool now = false;
        };
        return stage::ofApp<Open>().now;
    }
};

} // namespace

BINDING(VorkoUIInputFieldBinding, sVorkoUIInputFieldComponent, VorkoUIInputField) {
    create.push_back([](const From&, To& to) { to.validator = nullptr; }); // the engine's own text is not asked about
    SET(asteriskChar, to.maskCharacter = maskOf(value));
    SET(caretBlinkRate, to.caretBlinkRate = value);
    SET(caretColor, to.caretColor = value);
    SET(caretPosition, to.setCaret(value));
    SET(caretWidth, to.caretWidth = value);
    SET(characterLimit, to.setCharacterLimit(value));
    SET(contentType, to.contentType = value);
    SET(customCaretColor, to.customCaretColor = value);
    SET(inputType, to.inputType = value);
    SET(lineType, to.lineType = value);
    SET(readOnly, to.readOnly = value);
    SET(selectionAnchorPosition, to.setSelection(value, to.selectionFocus()));
    SET(selectionColor, to.selectionColor = value);
    SET(selectionFocusPosition, to.setSelection(to.selectionAnchor(), value));
    SET(shouldHideMobileInput, to.hidesPhoneField = value);
    SET(text, to.setText(value.value_or("")));
    TELL(endEdit, if (to) from.invokeEndEditEvent(value));
    TELL(valueChanged, from.invokeValueChangedEvent(value));
    // The engine answers at once.
    create.push_back([](const From& from, To& to) {
        to.validator = [from](const std::u16string& text, int index, char16_t unit) -> char16_t {
            if (isEmoji(unit) || !from) return 0;
            if (Question::isOpen()) return unit;
            const Question question;
            return from.onValidateInput(stage::toUtf8(text), index, unit);
        };
    });
    LINK(textComponent, to.textPart = UIUtils::getComponent<stage::Text>(value));
    LINK(placeholder, to.placeholder = UIUtils::getComponent<stage::Graphic>(value));
    postCreate.push_back([](const From&, To& to) { to.refreshLabel(); });

    // States of the field, which nobody sets.
    From::mirel_set_isFocused = engine::Ignored();
    From::mirel_set_multiLine = engine::Ignored();
    From::mirel_set_wasCanceled = engine::Ignored();
}

} // namespace ui
