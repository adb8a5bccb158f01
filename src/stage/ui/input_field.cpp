#include "stage/ui/input_field.h"
#include "stage/device/platform.h"
#include "stage/graphics/camera.h"
#include "stage/scene/app.h"

namespace stage {

// Draws caret and selection with the text part, as long as an edit lasts.
class CaretEffect : public MeshEffect {
public:
    Ref<InputField> field;

    void modifyMesh(VertexBuilder& builder) override {
        if (field) field->draw(builder);
    }
};

namespace {

// Characters beyond U+FFFF are pairs of units.
bool isFirstHalf(char16_t unit) { return unit >= 0xd800 && unit < 0xdc00; }
bool isSecondHalf(char16_t unit) { return unit >= 0xdc00 && unit < 0xe000; }

// What a limit or a validator has left of pairs.
std::u16string withoutHalves(const std::u16string& text) {
    std::u16string whole;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const bool pair = isFirstHalf(text[i]) && i + 1 < text.size() && isSecondHalf(text[i + 1]);
        if (!pair && (isFirstHalf(text[i]) || isSecondHalf(text[i]))) continue;
        whole += text[i];
        if (pair) whole += text[++i];
    }
    return whole;
}

bool isDigit(char16_t unit) { return unit >= u'0' && unit <= u'9'; }
bool isLetter(char16_t unit) { return (unit | 32) >= u'a' && (unit | 32) <= u'z'; }

// What is inserted where the content type has rules, or 0.
char16_t checkedBy(ContentType type, const std::u16string& text, int index, char16_t unit) {
    const auto when = [unit](bool good) { return good ? unit : u'\0'; };
    const auto has = [&](char16_t other) { return text.find(other) != text.npos; };
    constexpr std::u16string_view signs = u".!#$%&'*+-/=?^_`{|}~"; // of mail addresses
    const bool atWordStart = index == 0 || text[index - 1] == u' ';
    switch (type) {
    case ContentType::integer:
    case ContentType::decimal:
        return when(isDigit(unit) || (unit == u'-' && index == 0 && !has(u'-')) ||
                    (unit == u'.' && type == ContentType::decimal && !has(u'.')));
    case ContentType::pin:
        return when(isDigit(unit));
    case ContentType::alphanumeric:
        return when(isDigit(unit) || isLetter(unit));
    case ContentType::name:
        if (isLetter(unit)) return atWordStart ? unit & ~32 : unit;
        return when(unit >= 128 || unit == u'\'' || unit == u'-' || (unit == u' ' && !atWordStart));
    case ContentType::email:
        if (unit == u'@') return when(!has(u'@'));
        return when(isDigit(unit) || isLetter(unit) || signs.find(unit) != signs.npos);
    default:
        return unit;
    }
}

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
    std::size_t read = 0;

    static Typed& ofFrame() {
        Typed& typed = ofApp<Typed>();
        const Platform& from = platform();
        const std::int64_t now = from.clock.frame;
        if (typed.frame == now) return typed;
        const bool waits = typed.read > 0 && typed.frame + 1 == now; // for a field that had taken its step before
        const std::u16string rest = waits ? typed.units.substr(typed.read) : std::u16string();
        return typed = {now, rest + toUtf16(from.input.typed())};
    }
};

// Pages are scaled as a whole, and those in the world lie near or far.
float screenPixelsPerUnit(const Graphic& graphic) {
    const auto canvas = graphic.canvas();
    const auto camera = canvas ? canvas->pointerCamera() : nullptr;
    const Matrix4& placement = graphic.object()->localToWorld();
    const auto onScreen = [&](const Vector3& point) { return worldToScreen(camera.get(), placement.point(point)); };
    return distance(onScreen({}), onScreen({1, 0, 0}));
}

// A character or a line on its way along a text that does not fit.
struct Piece {
    int start;
    float from, to;
};

// Those to be shown: from `first` on, if that goes, and with the last one that is needed.
std::pair<int, int> fitting(const std::vector<Piece>& pieces, int first, int needed, float room) {
    const auto fits = [&](int from, int to) { return pieces[to - 1].to - pieces[from].from <= room + 0.05f; };
    const int size = int(pieces.size());
    first = std::max(0, std::min(first, needed - 1));
    while (first < needed - 1 && !fits(first, needed)) ++first;
    while (first > 0 && fits(first - 1, size)) --first;
    int end = std::max(first, needed);
    while (end < size && fits(first, end + 1)) ++end;
    return {first, end};
}

} // namespace

// The text

void InputField::setText(std::string_view text) {
    const std::u16string wanted = toUtf16(text);
    std::size_t most = wanted.size();
    if (m_characterLimit > 0 && most > std::size_t(m_characterLimit)) most = nextWhole(wanted, m_characterLimit, -1);
    if (wanted == m_text && most == wanted.size()) return;
    std::u16string accepted;
    for (std::size_t i = 0; i < most; ++i)
        if (const char16_t unit = checked(accepted, int(accepted.size()), wanted[i])) accepted += unit;
    const int end = int(m_text.size());
    m_text = withoutHalves(accepted);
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

void InputField::insert(char16_t unit) {
    const auto selected = [this] { return std::abs(m_focus - m_anchor); };
    const auto full = [&] { return m_characterLimit > 0 && int(m_text.size()) - selected() >= m_characterLimit; };
    if (full()) {
        if (isSecondHalf(unit)) dropHalves(); // a letter may have room where its pair has none
        return;
    }
    const char16_t accepted = checked(m_text, std::min(m_anchor, m_focus), unit);
    if (!accepted || full()) return; // the validator may have written, too
    const int start = std::min(m_anchor, m_focus);
    m_text.replace(start, selected(), 1, accepted);
    m_anchor = m_focus = start + 1; // wherever that is: the next one may belong to it
}

// The caret is counted without them.
void InputField::dropHalves() {
    const std::u16string whole = withoutHalves(m_text);
    if (whole.size() == m_text.size()) return;
    const auto counted = [this](int end) { return int(withoutHalves(m_text.substr(0, std::size_t(end))).size()); };
    const int anchor = counted(m_anchor), focus = counted(m_focus);
    m_text = whole;
    setSelection(anchor, focus);
}

void InputField::erase(int from, int to) {
    m_text.erase(from, to - from);
    setCaret(from);
}

// The edit

void InputField::beginEdit() {
    if (!m_editing || lostKeyboard()) editAt(int(m_text.size()));
}

void InputField::editAt(int position) {
    if (!reacts() || App::current().paused()) return;
    m_editing = true;
    if (lostKeyboard()) m_keyboard = nullptr; // it is asked for again
    setCaret(position);
    refreshLabel();
    updateKeyboard();
}

void InputField::finishEdit() {
    if (!std::exchange(m_editing, false)) return;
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
    *m_keyboard = {keysFor(contentType, inputType), lineType == LineType::severalNewline, !hidesPhoneField,
                   m_label.text, m_focus};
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
        const bool ends = takeInput() || closed;
        dropHalves();
        if (m_text != before) {
            setSelection(m_anchor, m_focus);
            refreshLabel();
            valueChanged(text());
        }
        if (ends) finishEdit();
    }
    const double blinks = (platform().clock.unscaledTime - m_caretSince) * std::max(caretBlinkRate, 0.f);
    const bool shown = blinks - std::floor(blinks) < 0.5;
    if (std::exchange(m_caretShown, shown) != shown && m_caret && textPart) textPart->setVerticesDirty();
    refreshLabel();
    updateKeyboard();
}

// True when it ends the edit.
bool InputField::takeInput() {
    const Input& input = platform().input;
    const bool select = input.held(Key::leftShift) || input.held(Key::rightShift);
    const auto move = [&](int to) { setSelection(select ? m_anchor : to, to); };
    if (input.wentDown(Key::left)) move(beside(m_focus, -1));
    if (input.wentDown(Key::right)) move(beside(m_focus, 1));
    if (input.wentDown(Key::up)) move(inNextLine(-1));
    if (input.wentDown(Key::down)) move(inNextLine(1));
    if (input.held(Key::leftControl) || input.held(Key::rightControl)) takeShortcuts(input);
    if (readOnly) return input.typed().find('\n') != std::string::npos && lineType != LineType::severalNewline;

    const auto remove = [&](int step) {
        const auto [start, end] = std::minmax(m_anchor, m_focus);
        const auto [from, to] = start < end ? std::pair(start, end) : std::minmax({m_focus, beside(m_focus, step)});
        erase(from, to);
    };
    if (input.wentDown(Key::remove)) remove(1);
    for (Typed& typed = Typed::ofFrame(); typed.read < typed.units.size();) {
        const char16_t unit = typed.units[typed.read++];
        if (unit == u'\n' && lineType != LineType::severalNewline) return true;
        if (unit == u'\b')
            remove(-1);
        else if (unit >= u' ' || unit == u'\n')
            insert(unit);
    }
    return false;
}

void InputField::takeShortcuts(const Input& input) {
    if (input.wentDown(Key('a'))) setSelection(0, int(m_text.size()));
    const auto [start, end] = std::minmax(m_anchor, m_focus);
    std::string& clipboard = platform().services.clipboard;
    const bool cuts = input.wentDown(Key('x'));
    if ((cuts || input.wentDown(Key('c'))) && start < end && !masked()) {
        clipboard = toUtf8(m_text.substr(start, end - start));
        if (cuts && !readOnly) erase(start, end);
    }
    if (input.wentDown(Key('v')) && !readOnly)
        for (const char16_t unit : toUtf16(clipboard)) insert(unit);
}

int InputField::nextWhole(const std::u16string& text, int position, int step) const {
    const std::u32string characters = codePoints(toUtf8(text));
    const bool ready = textPart && textPart->settings().font;
    const std::u32string joined = ready ? textPart->settings().font->joined(characters) : characters;
    int before = 0, at = 0;
    for (std::size_t i = 0; i < joined.size(); ++i) {
        if (joined[i] && at >= position) break;
        if (joined[i]) before = at;
        at += characters[i] > 0xffff ? 2 : 1;
    }
    return at > position && step < 0 ? before : at;
}

int InputField::beside(int position, int step) const {
    return nextWhole(m_text, clamp(position + step, 0, int(m_text.size())), step);
}

int InputField::inNextLine(int step) {
    if (!textPart || textPart->layout().lines.empty()) return m_focus;
    const TextLayout& layout = textPart->layout();
    const int character = characterOf(m_focus), line = layout.lineOf(character) + step;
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

// Pointers

int InputField::positionAt(const PointerData& data) const {
    if (!textPart) return m_focus;
    const auto point = screenToLocal(textPart->rect(), data.position, data.pressCamera.get());
    return point ? positionOf(textPart->layout().characterAt(*point * textPart->pixelsPerUnit())) : m_focus;
}

void InputField::onPointerDown(PointerData& data) {
    Selectable::onPointerDown(data);
    if (obeys(data)) editAt(positionAt(data));
}

void InputField::onDrag(PointerData& data) {
    if (!m_editing || !data.dragging || !obeys(data)) return;
    const int to = positionAt(data);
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

// What is seen

bool InputField::masked() const {
    return inputType == InputType::password || contentType == ContentType::password || contentType == ContentType::pin;
}

void InputField::refreshLabel() {
    const bool letter = maskCharacter > u' ' && !isFirstHalf(maskCharacter) && !isSecondHalf(maskCharacter);
    Label label;
    label.text = masked() ? std::u16string(m_text.size(), letter ? maskCharacter : u'*') : m_text;
    label.caret = m_focus;
    label.editing = m_editing;
    label.part = textPart;
    label.placeholder = placeholder;
    label.lineType = lineType;
    if (textPart) {
        textPart->set(&TextSettings::markup, false);
        label.settings = textPart->settings();
        label.room = textPart->rect().size();
        label.pixelsPerUnit = textPart->pixelsPerUnit();
        label.shown = textPart->text(); // others may have written there
    }
    if (label == m_label) return;
    m_label = std::move(label);

    if (placeholder) placeholder->setEnabled(m_text.empty());
    const Ref<SceneObject> marked = m_editing && textPart ? textPart->object() : nullptr;
    if (m_caret && m_caret->object() != marked) destroy(m_caret);
    if (marked && !m_caret) {
        const auto caret = marked->add<CaretEffect>();
        caret->field = this;
        m_caret = caret;
    }
    if (textPart) textPart->setText(m_label.shown = toUtf8(visiblePart()));
}

// Of a text that is too long: what fits, with the caret in it.
std::u16string_view InputField::visiblePart() {
    const std::u16string_view all = m_label.text;
    const int before = std::exchange(m_first, 0);
    m_last = int(all.size());
    const bool oneLine = m_label.lineType == LineType::single;
    const Vector2 room = m_label.room;
    TextSettings settings = m_label.settings;
    if (!settings.font || !(room.x > 0 && room.y > 0)) return all; // not ready yet
    if (!oneLine && (settings.vertical == VerticalWrap::overflow || settings.inColumns)) return all;
    settings.vertical = VerticalWrap::overflow;
    settings.bestFit = false;
    if (oneLine) settings.horizontal = HorizontalWrap::overflow;
    const float pixelsPerUnit = m_label.pixelsPerUnit;
    const TextLayout layout = layOut(codePoints(toUtf8(all)), settings, {0, 0, room.x, room.y}, pixelsPerUnit);

    std::vector<Piece> pieces; // characters, or lines
    int character = 0;
    std::size_t line = 0;
    for (int i = 0; i <= int(all.size()); ++i) {
        if (i < int(all.size()) && isSecondHalf(all[i])) continue;
        const auto& [cursor, width] = layout.characters[character];
        if (!oneLine && line < layout.lines.size() && layout.lines[line].start == character) {
            const auto& [start, height, top] = layout.lines[line++];
            pieces.push_back({i, -top, height - top});
        } else if (oneLine && i < int(all.size()) && width > 0) {
            pieces.push_back({i, cursor.x, cursor.x + width});
        }
        ++character;
    }
    const auto piecesBefore = [&](int position) {
        return int(std::count_if(pieces.begin(), pieces.end(), [=](const Piece& it) { return it.start < position; }));
    };
    const int needed = !m_editing ? 0 : piecesBefore(oneLine ? m_focus : m_focus + 1);
    const auto [first, end] =
        fitting(pieces, m_editing ? piecesBefore(before) : 0, needed, (oneLine ? room.x : room.y) * pixelsPerUnit);
    if (first == end) return {};
    m_first = pieces[first].start;
    if (end == int(pieces.size())) return all.substr(m_first);
    const int stop = pieces[end].start; // of several lines, where the next one begins
    m_last = oneLine ? stop : beside(stop, -1);
    // A line feed at the end would begin a line more.
    return all.substr(m_first, stop - m_first - (all[stop - 1] == u'\n'));
}

int InputField::characterOf(int position) const {
    int character = 0;
    for (int i = m_first; i < std::min(position, int(m_label.text.size())); ++i)
        if (!isSecondHalf(m_label.text[i])) ++character;
    return std::min(character, int(textPart->layout().characters.size()) - 1);
}

int InputField::positionOf(int character) const {
    int position = m_first;
    while (character-- > 0 && position < m_last)
        position += !masked() && isFirstHalf(m_text[position]) ? 2 : 1; // each unit has its dot
    return position;
}

void InputField::draw(VertexBuilder& builder) const {
    if (!textPart || !textPart->settings().font) return;
    const TextLayout& layout = textPart->layout();
    if (layout.lines.empty()) return;
    const Vector2 solid = textPart->settings().font->solid();
    const float unitsPerPixel = 1 / textPart->pixelsPerUnit();
    const auto fill = [&](float left, float right, const TextLine& line, const Color& color) {
        const Rect place{left * unitsPerPixel, (line.top - line.height) * unitsPerPixel, (right - left) * unitsPerPixel,
                         line.height * unitsPerPixel};
        builder.addQuad(place, {solid.x, solid.y, 0, 0}, toBytes(color));
    };

    const std::vector<UiVertex> letters = builder.stream();
    builder.clear();
    const int from = characterOf(std::min(m_anchor, m_focus)), to = characterOf(std::max(m_anchor, m_focus));
    for (std::size_t i = 0; i < layout.lines.size(); ++i) {
        const int end = i + 1 < layout.lines.size() ? layout.lines[i + 1].start : layout.visible;
        const int first = std::max(from, layout.lines[i].start), last = std::min(to, end) - 1;
        if (first > last) continue;
        const TextCharacter& right = layout.characters[last];
        fill(layout.characters[first].cursor.x, right.cursor.x + right.width, layout.lines[i], selectionColor);
    }
    builder.addStream(letters);
    if (!m_caretShown) return;
    const int caret = characterOf(m_focus);
    constexpr float thinnest = 2; // pixels of the screen: a thinner one may fall between them
    const float onScreen = thinnest / screenPixelsPerUnit(*textPart) / unitsPerPixel;
    const float width = std::max({1.f, round(caretWidth / unitsPerPixel), onScreen < infinity ? onScreen : 0});
    float left = layout.characters[caret].cursor.x;
    if (textPart->settings().horizontal == HorizontalWrap::wrap) // only blanks go on beyond its edge
        left = std::min(left, textPart->rect().rect().max().x / unitsPerPixel - width);
    fill(left, left + width, layout.lines[layout.lineOf(caret)], customCaretColor ? caretColor : textPart->color());
}

} // namespace stage
