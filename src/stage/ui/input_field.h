// A text that the player writes. Positions and lengths count UTF-16 units.
#pragma once
#include "stage/core/event.h"
#include "stage/device/services.h"
#include "stage/ui/mesh_effect.h"
#include "stage/ui/selectable.h"
#include "stage/ui/text.h"

namespace stage {

class Input;

// Return ends the edit, except where it begins a new line.
enum class LineType : std::int32_t { single, severalSubmit, severalNewline };
enum class InputType : std::int32_t { standard, autocorrect, password };
enum class ContentType : std::int32_t {
    standard,
    autocorrected,
    integer,
    decimal,
    alphanumeric,
    name,
    email,
    password,
    pin,
    custom
};

struct InputFieldValues {
    LineType lineType = LineType::single;
    InputType inputType = InputType::standard;
    ContentType contentType = ContentType::standard;
    bool readOnly = false;
    char16_t maskCharacter = u'*'; // for passwords
    bool hidesPhoneField = false;  // of the phone's keyboard

    float caretBlinkRate = 0.85f; // times a second; 0: it stays
    std::int32_t caretWidth = 1;
    bool customCaretColor = false; // else the text's
    Color caretColor{0.2f, 0.2f, 0.2f, 1}, selectionColor{0.66f, 0.81f, 1, 0.75f};

    Ref<Text> textPart;
    Ref<Graphic> placeholder; // shows while there is no text

    DESCRIBE(InputFieldValues, lineType, inputType, contentType, readOnly, maskCharacter, hidesPhoneField,
             caretBlinkRate, caretWidth, customCaretColor, caretColor, selectionColor, textPart, placeholder)
};

// Selecting it begins an edit, deselecting it ends one, and what ends an edit deselects it. A tap selects it when that
// ends: until then the finger may drag the list in which the field lies.
class InputField : public Selectable, public InputFieldValues, public PointerClickHandler, public DragHandler {
public:
    // Answers what is inserted instead of the unit, or 0 for nothing. With one, the content type checks nothing.
    using Validator = std::function<char16_t(const std::u16string& text, int index, char16_t unit)>;
    Validator validator;
    Event<const std::string&> valueChanged, endEdit;
    Event<const std::string&> submitted; // after that, where Return has ended the edit

    std::string text() const { return toUtf8(m_text); }
    // Goes through the validator as if it were written.
    void setText(std::string_view text);
    int characterLimit() const { return m_characterLimit; } // 0: none
    void setCharacterLimit(int limit);                      // cuts a longer text
    // From where to where the player has selected; the caret stands at the latter.
    int selectionAnchor() const { return m_anchor; }
    int selectionFocus() const { return m_focus; }
    void setSelection(int anchor, int focus);
    void setCaret(int position) { setSelection(position, position); }

    bool editing() const { return m_editing; }
    void beginEdit(); // behind the text
    void editAt(int position); // without being selected
    void finishEdit();

    // Takes what was typed. A subclass may call it from elsewhere than its late update.
    void lateStep();
    // Shows the text in its part. Each step does so too, but a field that is switched off takes no steps.
    void refreshLabel();

    void onLateUpdate() override { lateStep(); }
    void onPointerDown(PointerData& data) override;
    void onPointerClick(PointerData& data) override;
    void onDrag(PointerData& data) override;
    void onSelect(PointerData& data) override;
    void onDeselect(PointerData& data) override;
    void onPause(bool paused) override;
    void onDisable() override;

private:
    friend class CaretEffect;

    // What the label depends on. What is composed stands there in the place of what is selected.
    struct Label {
        std::u16string text;
        int caret = 0;
        bool editing = false;
        Ref<Text> part;
        Ref<Graphic> placeholder;
        LineType lineType = LineType::single;
        TextSettings settings;
        Vector2 room;
        float pixelsPerUnit = 1;
        std::string shown; // in the part
        bool operator==(const Label&) const = default;
    };

    int selectionStart() const { return std::min(m_anchor, m_focus); }
    int selected() const { return std::abs(m_focus - m_anchor); }
    void enterAt(int position);
    bool canBeTapped() const;
    void goToNextField();
    void updateKeyboard();
    bool lostKeyboard() const;

    char16_t checked(const std::u16string& text, int index, char16_t unit) const;
    std::u16string checked(std::u16string_view character, const std::u16string& text, int start, int replaced) const;
    void write(const std::u16string& text);
    void insert(std::u16string_view character);
    void remove(int step);
    bool takeInput();
    void takeKeys(const Input& input);
    void takeShortcuts(const Input& input);

    // Where the characters of a text begin, and its end. An emoji is one, however many units it has.
    static std::vector<int> edges(const std::u16string& text);
    static int nextWhole(const std::u16string& text, int position, int step);
    int beside(int position, int step) const; // a whole one
    int next(int step) const;
    int past(bool words, int position, int step) const;
    int inNextLine(int step); // which may scroll
    int lineEnd(int step) const;
    int positionAt(Vector2 point, const PointerData& data) const;

    bool masked() const;
    std::u16string asShown(const std::u16string& text) const; // dots in place of a password
    std::u16string_view visiblePart();
    int characterOf(int position) const; // of the label
    int positionOf(int character) const;
    // In the text part's own units; a caret stands at the upper end of a room.
    std::vector<Rect> columnRooms() const; // of all characters; none where they stand in lines
    static int nearestStart(const std::vector<Rect>& rooms, Vector2 point);
    std::vector<Rect> placesOf(int from, int to) const;
    Rect caretPlace() const;
    float thinnest() const;
    static Vector2 onScreen(const UiComponent& part, Vector2 point);
    Rect caretOnScreen() const;
    void draw(VertexBuilder& builder) const;

    std::u16string m_text;
    std::int32_t m_characterLimit = 0;
    int m_anchor = 0, m_focus = 0;
    std::u16string m_composed; // by an input method, and not written yet
    bool m_editing = false;
    std::shared_ptr<Services::Keyboard> m_keyboard; // of the phone, as long as something can be written
    Ref<MeshEffect> m_caret;
    double m_caretSince = 0; // in real time
    bool m_caretShown = false;
    Label m_label;
    int m_first = 0, m_last = 0; // places for the caret in what is shown of a long text

    DESCRIBE(InputField, base(Selectable), base(InputFieldValues), m_text, m_characterLimit)
};

} // namespace stage
