// What is seen of a field: the part of its text that fits, with caret and selection.
#include "stage/device/platform.h"
#include "stage/graphics/camera.h"
#include "stage/ui/field_text.h"
#include "stage/ui/text_columns.h"

namespace stage {

// Draws caret and selection with the text part, as long as an edit lasts.
class CaretEffect : public MeshEffect {
public:
    // Set by refreshLabel only after the effect has been added; a mesh built before that finds it
    // empty and stays as it is.
    Ref<InputField> field;

    void modifyMesh(VertexBuilder& builder) override {
        if (field) field->draw(builder);
    }
};

namespace {

// A character or a line on its way along a text that does not fit.
struct Piece {
    // Counts UTF-16 units in the whole label text, not in the part that is shown.
    int start;
    // In the layout's pixels: x for a character; for a line, the way down from the top, so that
    // both grow along the text.
    float from, to;
};

// Those to be shown: from `first` on, if that goes, and with the last one that is needed.
std::pair<int, int> fitting(const std::vector<Piece>& pieces, int first, int needed, float room) {
    // Takes the pieces from `from` up to but not including `to`. The slack keeps rounding from
    // pushing out a piece that just fills the room.
    const auto fits = [&](int from, int to) { return pieces[to - 1].to - pieces[from].from <= room + 0.05f; };
    const int size = int(pieces.size());
    // Starting later than needed - 1 would leave out the needed piece; with none needed this gives
    // 0. The start then moves on until that piece fits, and back as long as all the rest of the
    // text fits, so that deleting leaves no gap at the end. Six pieces of 10 in a room of 30, with
    // first 0 and needed 5, give 2 to 5.
    first = std::max(0, std::min(first, needed - 1));
    while (first < needed - 1 && !fits(first, needed)) ++first;
    while (first > 0 && fits(first - 1, size)) --first;
    // The needed piece stays in even where it alone is wider than the room. With none needed the
    // result can be empty.
    int end = std::max(first, needed);
    while (end < size && fits(first, end + 1)) ++end;
    return {first, end};
}

} // namespace

bool InputField::masked() const {
    return inputType == InputType::password || contentType == ContentType::password || contentType == ContentType::pin;
}

// Puts one mask for each UTF-16 unit, so positions in the text and in the label remain the same.
// Half of a pair cannot stand alone and a blank could not be seen, so both give way to the
// asterisk.
std::u16string InputField::asShown(const std::u16string& text) const {
    const bool letter = maskCharacter > u' ' && !isFirstHalf(maskCharacter) && !isSecondHalf(maskCharacter);
    return masked() ? std::u16string(text.size(), letter ? maskCharacter : u'*') : text;
}

// Gathers all that the label depends on and lays the text out again only if something differs from
// the last time. That makes it cheap enough to call at each step.
void InputField::refreshLabel() {
    m_composed = m_editing && !readOnly ? toUtf16(platform().input.composed()) : std::u16string();
    Label label;
    label.text = m_text;
    label.caret = m_focus;
    if (!m_composed.empty()) {
        // Only the label gets the composed units, m_text stays as it is. With "abcd", 1 to 3
        // selected and "xyz" composed, the label is "axyzd" and its caret 4.
        label.text.replace(selectionStart(), selected(), m_composed);
        label.caret = selectionStart() + int(m_composed.size());
    }
    // Comes after the composed units are in, so that a password hides these too.
    label.text = asShown(label.text);
    label.editing = m_editing;
    label.part = textPart;
    label.placeholder = placeholder;
    label.lineType = lineType;
    if (textPart) {
        // Typed tags have to appear as they were written. This precedes the copy of the settings,
        // which thereby includes it.
        textPart->set(&TextSettings::markup, false);
        label.settings = textPart->settings();
        label.room = textPart->rect().size();
        label.pixelsPerUnit = textPart->pixelsPerUnit();
        label.shown = textPart->text(); // others may have written there
    }
    if (label == m_label) return;
    // Has to precede the rest: visiblePart and the caret read m_label, not the local one.
    m_label = std::move(label);

    if (placeholder) placeholder->setEnabled(m_label.text.empty());
    // The effect belongs on the text part's object and only during an edit; it goes when the edit
    // ends or the field gets another part.
    const Ref<SceneObject> marked = m_editing && textPart ? textPart->object() : nullptr;
    if (m_caret && m_caret->object() != marked) destroy(m_caret);
    if (marked && !m_caret) {
        const auto caret = marked->add<CaretEffect>();
        caret->field = this;
        m_caret = caret;
    }
    // Keeps what was written, so that the next call finds the part's text equal and can return
    // early.
    if (textPart) textPart->setText(m_label.shown = toUtf8(visiblePart()));
}

// Of a text that is too long: what fits, with the caret in it.
std::u16string_view InputField::visiblePart() {
    // The result is a view into m_label.text and holds only until the label is replaced.
    const std::u16string_view all = m_label.text;
    // The old start is kept so that the text scrolls no further than the caret demands. Until a
    // part is chosen, m_first and m_last span the whole text, which the early returns below rely
    // on.
    const int before = std::exchange(m_first, 0);
    m_last = int(all.size());
    const bool oneLine = m_label.lineType == LineType::single;
    const Vector2 room = m_label.room;
    TextSettings settings = m_label.settings;
    if (!settings.font || !(room.x > 0 && room.y > 0)) return all; // not ready yet
    if (!oneLine && (settings.vertical == VerticalWrap::overflow || settings.inColumns)) return all;
    // This layout only measures. It must hold the lines beyond the room too, at the size they are
    // drawn in without fitting, or there would be nothing to scroll to.
    settings.vertical = VerticalWrap::overflow;
    settings.bestFit = false;
    if (oneLine) settings.horizontal = HorizontalWrap::overflow;
    const float pixelsPerUnit = m_label.pixelsPerUnit;
    const TextLayout layout = layOut(codePoints(toUtf8(all)), settings, {0, 0, room.x, room.y}, pixelsPerUnit);

    std::vector<Piece> pieces; // characters, or lines
    int character = 0;
    std::size_t line = 0;
    // Goes one beyond the last unit: after a final line feed an empty line begins there, and the
    // caret may stand in it. The layout has an entry for this end as well.
    for (int i = 0; i <= int(all.size()); ++i) {
        // The layout counts an emoji once, the text twice; skipping the second half keeps
        // `character` in step.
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
    // In one line the character before the caret has to be seen: caret 5 needs five pieces if each
    // has one unit. Among lines the one that begins at the caret counts too, hence the 1: with
    // lines from 0 and 4, caret 4 needs both.
    const int needed = !m_editing ? 0 : piecesBefore(oneLine ? m_label.caret : m_label.caret + 1);
    const auto [first, end] =
        fitting(pieces, m_editing ? piecesBefore(before) : 0, needed, (oneLine ? room.x : room.y) * pixelsPerUnit);
    if (first == end) return {};
    m_first = pieces[first].start;
    if (end == int(pieces.size())) return all.substr(m_first);
    const int stop = pieces[end].start; // of several lines, where the next one begins
    // Behind the last character of one line the caret can still stand. Of several lines, `stop`
    // already belongs to the next, hidden one, so the last place lies before it.
    m_last = oneLine ? stop : nextWhole(m_label.text, stop - 1, -1);
    // A line feed at the end would begin a line more.
    return all.substr(m_first, stop - m_first - (all[stop - 1] == u'\n'));
}

// Places in it

int InputField::characterOf(int position) const {
    // Counts from the first unit shown. With m_first 3 and an emoji in units 4 and 5, position 7
    // is character 3. Positions before the part give 0, those behind it the layout's last entry.
    int character = 0;
    for (int i = m_first; i < std::min(position, int(m_label.text.size())); ++i)
        if (!isSecondHalf(m_label.text[i])) ++character;
    return std::min(character, int(textPart->layout().characters.size()) - 1);
}

// The way back from characterOf: an emoji moves it by two units, and it stops at m_last, so a tap
// cannot lead into hidden text.
int InputField::positionOf(int character) const {
    int position = m_first;
    while (character-- > 0 && position < m_last) position += isFirstHalf(m_label.text[position]) ? 2 : 1;
    return position;
}

int InputField::positionAt(Vector2 point, const PointerData& data) const {
    if (!textPart || !m_composed.empty()) return m_focus; // what is composed belongs to the caret
    const auto at = screenToLocal(textPart->rect(), point, data.pressCamera.get());
    if (!at) return m_focus;
    const auto rooms = columnRooms();
    // The layout measures in pixels, the rooms in the part's own units, so only the former needs
    // the factor.
    return positionOf(rooms.empty() ? textPart->layout().characterAt(*at * textPart->pixelsPerUnit())
                                    : nearestStart(rooms, *at));
}

// An empty result tells the callers to go by lines instead.
std::vector<Rect> InputField::columnRooms() const {
    const auto columns = textPart->settings().inColumns ? textPart->object()->component<TextColumns>() : nullptr;
    return columns ? columns->rooms() : std::vector<Rect>();
}

int InputField::nearestStart(const std::vector<Rect>& rooms, Vector2 point) {
    // Measures to the middle of the upper edge, where the caret stands. In rooms 20 high, a tap 14
    // below the first one's top is nearer to the second, and the caret goes between them.
    const auto away = [=](const Rect& room) { return distance(point, {room.center().x, room.max().y}); };
    return int(std::ranges::min_element(rooms, {}, away) - rooms.begin());
}

// What lies below the characters from one to another: of each in a column, else of all in a line.
std::vector<Rect> InputField::placesOf(int from, int to) const {
    const TextLayout& layout = textPart->layout();
    const float unitsPerPixel = 1 / textPart->pixelsPerUnit();
    std::vector<Rect> places;
    if (const auto rooms = columnRooms(); !rooms.empty()) {
        for (int i = from; i < to; ++i)
            if (layout.characters[i].width > 0) places.push_back(rooms[i]);
        return places;
    }
    for (std::size_t i = 0; i < layout.lines.size(); ++i) {
        const TextLine& line = layout.lines[i];
        const int end = i + 1 < layout.lines.size() ? layout.lines[i + 1].start : layout.visible;
        // `last` is included. From 3 to 8, with lines starting at 0 and 5, the first line gives 3
        // to 4 and the second 5 to 7.
        const int first = std::max(from, line.start), last = std::min(to, end) - 1;
        if (first > last) continue;
        const float left = layout.characters[first].cursor.x;
        const float right = layout.characters[last].cursor.x + layout.characters[last].width;
        places.push_back({left * unitsPerPixel, (line.top - line.height) * unitsPerPixel,
                          (right - left) * unitsPerPixel, line.height * unitsPerPixel});
    }
    return places;
}

Vector2 InputField::onScreen(const UiComponent& part, Vector2 point) {
    const auto canvas = part.canvas();
    const auto camera = canvas ? canvas->pointerCamera() : nullptr;
    return worldToScreen(camera.get(), part.object()->localToWorld().point({point.x, point.y, 0}));
}

// Pages are scaled as a whole, and those in the world lie near or far: a thinner line may fall between the pixels.
float InputField::thinnest() const {
    constexpr float pixels = 2;
    // Divides by the length of one unit on the screen: if that is half a pixel, the line becomes 4
    // units thick. A part scaled to nothing gives infinity, which the next line turns into 0.
    const float units = pixels / distance(onScreen(*textPart, {}), onScreen(*textPart, {1, 0}));
    return units < infinity ? units : 0;
}

Rect InputField::caretPlace() const {
    const TextLayout& layout = textPart->layout();
    const float pixelsPerUnit = textPart->pixelsPerUnit();
    // Rounded to whole pixels, but at least one. With 1.6 pixels per unit, a width of 1 becomes 2
    // pixels, or 1.25 units.
    const float width = std::max({1 / pixelsPerUnit, round(caretWidth * pixelsPerUnit) / pixelsPerUnit, thinnest()});
    const int caret = characterOf(m_label.caret);
    if (const auto rooms = columnRooms(); !rooms.empty())
        return {rooms[caret].x, rooms[caret].max().y - width / 2, rooms[caret].width, width};
    const TextLine& line = layout.lines[layout.lineOf(caret)];
    float left = layout.characters[caret].cursor.x / pixelsPerUnit - width / 2;
    if (textPart->settings().horizontal == HorizontalWrap::wrap) // only blanks go on beyond its edge
        left = std::min(left, textPart->rect().rect().max().x - width);
    return {left, (line.top - line.height) / pixelsPerUnit, width, line.height / pixelsPerUnit};
}

Rect InputField::caretOnScreen() const {
    if (!textPart || textPart->layout().lines.empty()) return {};
    const Rect place = caretPlace();
    const Vector2 a = onScreen(*textPart, place.min()), b = onScreen(*textPart, place.max()); // it may lie on its side
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)};
}

void InputField::draw(VertexBuilder& builder) const {
    if (!textPart || !textPart->settings().font || textPart->layout().lines.empty()) return;
    // One point of the font's texture serves the whole quad, so it can be drawn in the same mesh
    // as the letters.
    const Vector2 solid = textPart->settings().font->solid();
    const auto fill = [&](const Rect& place, const Color& color) {
        builder.addQuad(place, {solid.x, solid.y, 0, 0}, toBytes(color));
    };
    // What is composed stands where the selection was, so its length replaces the selected one.
    const int start = selectionStart(), length = m_composed.empty() ? selected() : int(m_composed.size());
    const auto marked = placesOf(characterOf(start), characterOf(start + length));
    if (m_composed.empty()) {
        // What comes first in the mesh lies below: the letters are taken out and put back over the
        // selection.
        const std::vector<UiVertex> letters = builder.stream();
        builder.clear();
        for (const Rect& place : marked) fill(place, selectionColor);
        builder.addStream(letters);
    } else {
        const float line = thinnest();
        for (const auto& [x, y, width, height] : marked) // below the letters, or to the right of a column
            fill(columnRooms().empty() ? Rect{x, y, width, line} : Rect{x + width - line, y, line, height},
                 textPart->color());
    }
    if (m_caretShown) fill(caretPlace(), customCaretColor ? caretColor : textPart->color());
}

} // namespace stage
