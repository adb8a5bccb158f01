#include "stage/ui/input_field.h"
#include "stage/device/platform.h"
#include "stage/scene/app.h"
#include "stage/ui/event_system.h"
#include "stage/ui/field_text.h"
#include "stage/ui/graphic_raycaster.h"

namespace stage {
namespace {

Services::Keyboard::Keys keysFor(ContentType content, InputType input) {
    using enum Services::Keyboard::Keys;
    constexpr std::pair<ContentType, Services::Keyboard::Keys> special[] = {{ContentType::integer, integer},
                                                                            {ContentType::decimal, decimal},
                                                                            {ContentType::email, email},
                                                                            {ContentType::password, password},
                                                                            {ContentType::pin, digits}};
    for (const auto& [type, keys] : special)
        if (type == content) return keys;
    if (input == InputType::password) return password; // whatever else: a phone learns the words of sentences
    return input == InputType::autocorrect || content == ContentType::autocorrected ? sentences : letters;
}

// What was typed in a frame is read once: where it ends an edit, the rest is for the field that is edited next.
struct Typed {
    std::int64_t frame = -1;
    std::u16string units{};
    bool tab = false;
    std::size_t read = 0;

    static Typed& ofFrame() {
        Typed& typed = ofApp<Typed>();
        const Platform& from = platform();
        const std::int64_t now = from.clock.frame;
        if (typed.frame == now) return typed;
        const bool waits = typed.read > 0 && typed.frame + 1 == now; // for a field that had taken its step before
        const std::u16string rest = waits ? typed.units.substr(typed.read) : std::u16string();
        const bool tab = from.input.wentDown(Key::tab) && from.input.composed().empty();
        return typed = {now, rest + toUtf16(from.input.typed()), tab};
    }
};

bool selects(const Input& input) { return input.held(Key::leftShift) || input.held(Key::rightShift); }
// The right Alt writes letters, and is Control and Alt on some keyboards.
bool commands(const Input& input) {
    return (input.held(Key::leftControl) || input.held(Key::rightControl)) && !input.held(Key::rightAlt);
}

} // namespace

// The text

void InputField::setText(std::string_view text) {
    const std::u16string wanted = toUtf16(text);
    const auto fits = [this](std::size_t end) { return m_characterLimit <= 0 || end <= std::size_t(m_characterLimit); };
    if (wanted == m_text && fits(wanted.size())) return;
    std::u16string accepted;
    const std::vector<int> at = edges(wanted);
    for (std::size_t i = 1; i < at.size() && fits(std::size_t(at[i])); ++i) {
        const auto character = std::u16string_view(wanted).substr(at[i - 1], at[i] - at[i - 1]);
        accepted += checked(character, accepted, int(accepted.size()), 0);
    }
    const int end = int(m_text.size());
    m_text = accepted;
    // A game may put commas into a number that is being written: the next digit still goes behind the last one.
    const auto kept = [&](int position) { return position == end ? int(m_text.size()) : position; };
    setSelection(kept(m_anchor), kept(m_focus));
    refreshLabel();
    valueChanged(this->text());
}

void InputField::setCharacterLimit(int limit) {
    m_characterLimit = limit;
    setText(text());
}

char16_t InputField::checked(const std::u16string& text, int index, char16_t unit) const {
    if (unit == u'\n' && lineType == LineType::single) return 0;
    return validator ? validator(text, index, unit) : checkedBy(contentType, text, index, unit);
}

// What comes into the text in place of what is replaced. Of an emoji, that is all or nothing.
std::u16string InputField::checked(std::u16string_view character, const std::u16string& text, int start,
                                   int replaced) const {
    std::u16string accepted, with = character.size() > 1 ? std::u16string(text).erase(start, replaced) : u"";
    for (const char16_t unit : character) {
        const int end = start + int(accepted.size());
        const char16_t answer = checked(accepted.empty() ? text : with, end, unit);
        if (!answer) return {};
        if (character.size() > 1) with.insert(end, 1, answer);
        accepted += answer;
    }
    return withoutHalves(accepted);
}

void InputField::write(const std::u16string& text) {
    const std::vector<int> at = edges(text);
    for (std::size_t i = 1; i < at.size(); ++i)
        if (const char16_t first = text[at[i - 1]]; first >= u' ' || first == u'\n')
            insert(std::u16string_view(text).substr(at[i - 1], at[i] - at[i - 1]));
}

void InputField::insert(std::u16string_view character) {
    const auto hasRoom = [this](std::size_t more) {
        return m_characterLimit <= 0 || int(m_text.size() + more) - selected() <= m_characterLimit;
    };
    if (!hasRoom(character.size())) return;
    const std::u16string accepted = checked(character, m_text, selectionStart(), selected());
    if (accepted.empty() || !hasRoom(accepted.size())) return; // the validator may have written, too
    const int start = selectionStart();
    m_text.replace(start, selected(), accepted);
    m_anchor = m_focus = start + int(accepted.size()); // wherever that is: the next one may belong to it
}

// What is selected, or what stands beside the caret.
void InputField::remove(int step) {
    const auto [from, to] = std::minmax({m_focus, selected() ? m_anchor : next(step)});
    m_text.erase(from, to - from);
    setCaret(from);
}

// The edit

void InputField::beginEdit() {
    if (!m_editing || lostKeyboard()) enterAt(int(m_text.size()));
}

void InputField::editAt(int position) {
    if (!reacts() || App::current().paused()) return;
    m_editing = true;
    if (lostKeyboard()) m_keyboard = nullptr; // it is asked for again
    setCaret(position);
    refreshLabel();
    updateKeyboard();
}

// It is selected, and others are left.
void InputField::enterAt(int position) {
    editAt(position);
    const auto events = EventSystem::current();
    if (m_editing && events) events->select(object());
}

void InputField::finishEdit() {
    const bool ends = std::exchange(m_editing, false);
    EventSystem::deselect(object()); // a game gets no keys as long as a field has them
    if (!ends) return;
    refreshLabel();
    updateKeyboard();
    endEdit(text());
}

// The player has closed it, or it is there for another field.
bool InputField::lostKeyboard() const { return m_keyboard && m_keyboard != platform().services.keyboard; }

// Of the phone: asked for while something can be written, and kept up to date.
void InputField::updateKeyboard() {
    auto& shown = platform().services.keyboard;
    if (!m_editing || readOnly) {
        if (std::exchange(m_keyboard, nullptr) == shown) shown = nullptr;
        return;
    }
    if (!m_keyboard) shown = m_keyboard = std::make_shared<Services::Keyboard>();
    *m_keyboard = {keysFor(contentType, inputType),
                   lineType == LineType::severalNewline,
                   !hidesPhoneField,
                   asShown(m_text),
                   m_focus,
                   caretOnScreen()};
}

void InputField::setSelection(int anchor, int focus) {
    m_anchor = beside(anchor, 0);
    m_focus = beside(focus, 0);
    if (m_keyboard) m_keyboard->caret = m_focus;
    m_caretSince = platform().clock.unscaledTime;
    if (m_caret && textPart) textPart->setVerticesDirty();
}

void InputField::lateStep() {
    const bool otherWrites = lostKeyboard() && platform().services.keyboard;
    if (m_editing && (!reacts() || otherWrites)) finishEdit();
    if (m_editing) {
        if (m_keyboard && m_keyboard->caret != m_focus) setCaret(m_keyboard->caret);
        const std::u16string before = m_text;
        const bool closed = lostKeyboard(); // after what was written before
        const bool returned = takeInput();
        if (m_text != before) {
            setSelection(m_anchor, m_focus);
            refreshLabel();
            valueChanged(text());
        }
        if (returned || closed) finishEdit();
        if (returned) submitted(text());
        if (m_editing && std::exchange(Typed::ofFrame().tab, false)) goToNextField();
    }
    refreshLabel();
    const double blinks = (platform().clock.unscaledTime - m_caretSince) * std::max(caretBlinkRate, 0.f);
    const bool shown = blinks - std::floor(blinks) < 0.5;
    if (std::exchange(m_caretShown, shown) != shown && m_caret && textPart) textPart->setVerticesDirty();
    updateKeyboard();
}

bool InputField::canBeTapped() const {
    const auto hits = reacts() ? raycastUi(onScreen(*this, rect().rect().center())) : std::vector<PointerHit>();
    return !hits.empty() && hits[0].object->isWithin(*object());
}

// As on desktops: to one that can be seen on the same page, or back with Shift. What it has is selected.
void InputField::goToNextField() {
    const Canvas* const page = Canvas::rootOf(*object());
    if (!page) return;
    auto fields = page->object()->componentsBelow<InputField>();
    std::erase_if(fields, [this](const auto& field) { return field.get() != this && !field->canBeTapped(); });
    const std::size_t own = std::size_t(std::ranges::find(fields, this, &Ref<InputField>::get) - fields.begin());
    const std::size_t step = selects(platform().input) ? fields.size() - 1 : 1;
    const auto next = fields[(own + step) % fields.size()];
    if (next.get() == this) return;
    next->enterAt(0);
    next->setSelection(0, int(next->m_text.size()));
}

// What is written

// True when Return ends the edit.
bool InputField::takeInput() {
    const Input& input = platform().input;
    const bool composes = !input.composed().empty(); // its keys are for the input method
    if (!composes) takeKeys(input);
    const bool severalLines = lineType == LineType::severalNewline;
    if (readOnly) return input.typed().find('\n') != std::string::npos && !severalLines;

    for (Typed& typed = Typed::ofFrame(); typed.read < typed.units.size();) {
        const std::size_t start = typed.read;
        typed.read = std::min(typed.units.find_first_of(severalLines ? u"\b" : u"\b\n", start), typed.units.size());
        if (typed.read > start) {
            write(typed.units.substr(start, typed.read - start));
        } else if (const char16_t key = typed.units[typed.read++]; !composes) {
            if (key == u'\n') return true;
            remove(-1);
        }
    }
    return false;
}

void InputField::takeKeys(const Input& input) {
    const auto move = [&](int to) { setSelection(selects(input) ? m_anchor : to, to); };
    const auto step = [&](int by) {
        const bool leaves = selected() && !selects(input);
        move(!leaves ? next(by) : by < 0 ? selectionStart() : selectionStart() + selected());
    };
    const bool columns = textPart && textPart->settings().inColumns; // which go from left to right
    if (input.wentDown(columns ? Key::up : Key::left)) step(-1);
    if (input.wentDown(columns ? Key::down : Key::right)) step(1);
    if (input.wentDown(columns ? Key::left : Key::up)) move(inNextLine(-1));
    if (input.wentDown(columns ? Key::right : Key::down)) move(inNextLine(1));
    if (input.wentDown(Key::home)) move(commands(input) ? 0 : lineEnd(-1));
    if (input.wentDown(Key::end)) move(commands(input) ? int(m_text.size()) : lineEnd(1));
    if (commands(input)) takeShortcuts(input);
    if (input.wentDown(Key::remove) && !readOnly) remove(1);
}

void InputField::takeShortcuts(const Input& input) {
    if (input.wentDown(Key('a'))) setSelection(0, int(m_text.size()));
    std::string& clipboard = platform().services.clipboard;
    const bool cuts = input.wentDown(Key('x'));
    if ((cuts || input.wentDown(Key('c'))) && selected() && !masked()) {
        clipboard = toUtf8(m_text.substr(selectionStart(), selected()));
        if (cuts && !readOnly) remove(1);
    }
    // Games check each letter together with all of the text: for a whole book they would take hours.
    constexpr std::size_t mostPasted = 5000;
    if (input.wentDown(Key('v')) && !readOnly) write(toUtf16(clipboard).substr(0, mostPasted));
}

// Places in the text

std::vector<int> InputField::edges(const std::u16string& text) {
    const std::u32string characters = codePoints(toUtf8(text)), joined = Font::joined(characters);
    std::vector<int> edges{0};
    int at = 0;
    for (std::size_t i = 0; i < joined.size(); ++i) {
        if (joined[i] && at > 0) edges.push_back(at);
        at += characters[i] > 0xffff ? 2 : 1;
    }
    if (at > 0) edges.push_back(at);
    return edges;
}

int InputField::nextWhole(const std::u16string& text, int position, int step) {
    const std::vector<int> all = edges(text);
    const auto after = std::ranges::lower_bound(all, position);
    if (after == all.end()) return all.back();
    return *after > position && step < 0 ? *std::prev(after) : *after;
}

int InputField::beside(int position, int step) const {
    return nextWhole(m_text, clamp(position + step, 0, int(m_text.size())), step);
}

// From the caret: a character on, or with Control a word.
int InputField::next(int step) const {
    return commands(platform().input) ? past(true, past(false, m_focus, step), step) : beside(m_focus, step);
}

// Beyond what belongs to words there, or what does not. A password is one word.
int InputField::past(bool words, int position, int step) const {
    const int end = step < 0 ? 0 : int(m_text.size()), ahead = step < 0 ? -1 : 0;
    while (position != end && (masked() || isInWord(m_text[position + ahead])) == words) position += step;
    return position;
}

int InputField::inNextLine(int step) {
    if (!textPart || textPart->layout().lines.empty()) return m_focus;
    const TextLayout& layout = textPart->layout();
    const int character = characterOf(m_focus), line = layout.lineOf(character) + step;
    if (const auto rooms = columnRooms(); !rooms.empty()) {
        const Rect& room = rooms[character];
        return positionOf(nearestStart(rooms, {room.center().x + room.width * float(step), room.max().y}));
    }
    const float x = layout.characters[character].cursor.x;
    if (line >= 0 && line < int(layout.lines.size()))
        return positionOf(layout.characterAt({x, layout.lines[line].top - 1}));
    const int end = int(m_text.size());
    const bool scrolls = lineType != LineType::single && (step < 0 ? m_first > 0 : m_last < end);
    if (!scrolls) return step < 0 ? 0 : end;
    setSelection(m_anchor, step < 0 ? beside(m_first, -1) : beside(m_last, 1));
    refreshLabel();
    return positionOf(textPart->layout().characterAt({x, -float(step) * infinity})); // the first or last line
}

int InputField::lineEnd(int step) const {
    if (lineType == LineType::single || !textPart || textPart->layout().lines.empty())
        return step < 0 ? 0 : int(m_text.size());
    const TextLayout& layout = textPart->layout();
    const TextLine& line = layout.lines[layout.lineOf(characterOf(m_focus))];
    return positionOf(layout.characterAt({float(step) * infinity, line.top - 1}));
}

// Pointers

void InputField::onPointerDown(PointerData& data) {
    Selectable::onPointerDown(data);
    if (!m_editing || !obeys(data)) return;
    const int anchor = m_anchor, position = positionAt(data.position, data);
    enterAt(position);
    const auto& fingers = platform().input.touches();
    const auto finger = std::ranges::find(fingers, data.id, &Touch::fingerId);
    const int taps = finger == fingers.end() ? 1 : finger->tapCount;
    if (taps > 2)
        setSelection(0, int(m_text.size()));
    else if (taps == 2)
        setSelection(past(true, position, -1), past(true, position, 1));
    else if (selects(platform().input))
        setSelection(anchor, position);
}

void InputField::onPointerClick(PointerData& data) {
    if (!m_editing && !data.dragging && obeys(data)) enterAt(positionAt(data.position, data));
}

void InputField::onDrag(PointerData& data) {
    if (!data.dragging || !obeys(data)) return;
    if (!m_editing) enterAt(positionAt(data.position - data.way, data)); // it lies in no list
    const int to = positionAt(data.position, data);
    // A long text scrolls on under a finger at its edge.
    setSelection(m_anchor, to == m_first ? beside(to, -1) : to == m_last ? beside(to, 1) : to);
}

void InputField::onSelect(PointerData& data) {
    Selectable::onSelect(data);
    beginEdit();
}

void InputField::onDeselect(PointerData& data) {
    Selectable::onDeselect(data);
    finishEdit();
}

// The app is left: the phone takes its keyboard away, too.
void InputField::onPause(bool paused) {
    if (paused) finishEdit();
}

void InputField::onDisable() {
    finishEdit();
    Selectable::onDisable();
}

} // namespace stage
