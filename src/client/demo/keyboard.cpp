/*
 * Shows a keyboard on the screen while the platform's services hold a wish for one, and types into
 * the platform's input. onUpdate compares the wish with what is shown and rebuilds, relabels and
 * lays out whatever differs, so the other methods just change the page, the shift or the wish and
 * wait for the next frame. Touches arrive through take, which sees them before the client does and
 * turns them into pointer events on the keys; their clicks end in press. The text itself is not
 * edited here: it is read back from the wish.
 */
#include "client/demo/keyboard.h"
#include "app/screens/look.h"
#include "app/screens/text_localization.h"
#include "client/demo/phone_layers.h"
#include "client/demo/words.h"
#include "stage/scene/resources.h"
#include "stage/ui/graphic_raycaster.h"
#include "stage/ui/safe_padding.h"
#include <algorithm>

namespace client {

using namespace stage;
namespace look = app::look;

namespace {

constexpr Color letterColor{0.25f, 0.27f, 0.38f, 1}, otherColor{0.15f, 0.16f, 0.25f, 1}, sun{1, 0.79f, 0.36f, 1};

// What others than those that write a character show: a picture or a few letters.
constexpr struct {
    // Has to be the same character that stands for the key in rowsOf. One that is not found here
    // is treated as a key that writes itself, one column wide.
    char32_t name;
    const char *picture, *label;
    float share = 1; // of the room that the others leave in their row
} others[] = {
    {Keyboard::shift, "Textures/Ui/Shift", ""},
    {Keyboard::erase, "Textures/Ui/Erase", ""},
    {Keyboard::enter, "Textures/Ui/NewLine", ""},
    {Keyboard::done, "", "Done"},
    {Keyboard::letters, "", "ABC"},
    {Keyboard::signs, "", "?123"},
    {Keyboard::moreSigns, "", "=\\<"},
    {U' ', "", "", 3},
};

// Null means that the key shows the character it writes. The space is found although it writes,
// because it is wider and has no label. The result points into the constant table, so lambdas may
// keep it.
const auto* otherKey(char32_t name) {
    const auto found = std::ranges::find(others, name, [](const auto& each) { return each.name; });
    return found == std::end(others) ? nullptr : found;
}

// Keeps a column free in the number pads: it takes up room like a key, but none is made for it.
constexpr char32_t gap = U'□';

// As they lie on the screen. The first row is full.
std::vector<std::u32string_view> rowsOf(Services::Keyboard::Keys keys, char32_t page) {
    // Literals, so the views that showKeys stores in m_rows stay valid.
    constexpr std::u32string_view figures = U"1234567890", first = U"qwertyuiop", second = U"asdfghjkl",
                                  third = U"⇧zxcvbnm⌫", last = U"①, .↵";
    // The pages of signs come first, as they look the same whatever kind of keys was wished for.
    // The number pads have no key that leads to them.
    if (page == Keyboard::signs) return {figures, U"@#$%&-+()/", U"②*\"':;!?⌫", U"Ⓐ, .↵"};
    if (page == Keyboard::moreSigns) return {U"[]{}<>^~`|", U"=\\_€£¥°§©×", U"①•…–¡¿«»⌫", U"Ⓐ, .↵"};
    switch (keys) {
        using enum Services::Keyboard::Keys;
    case email:
        return {first, second, third, U"①@ .↵"};
    case password:
        return {figures, first, second, third, last};
    case integer:
        return {U"123⌫", U"456-", U"789□", U"□0□↵"};
    case decimal:
        return {U"123⌫", U"456-", U"789.", U"□0□↵"};
    case digits:
        return {U"123", U"456", U"789", U"⌫0↵"};
    default:
        return {first, second, third, last};
    }
}

std::string written(char32_t name, bool capital) {
    const std::string text = toUtf8(std::u32string_view(&name, 1));
    return capital ? toUpper(text) : text;
}

// Looks at the text before the caret and passes over spaces. Nothing there, or spaces alone,
// begins a sentence; so does "Hi. ", but not "Hi.", where a space has yet to follow, nor "Hi ". A
// line break counts as an ordinary character, so by itself it begins none.
bool beginsSentence(const Services::Keyboard& wish) {
    const std::u16string_view before = std::u16string_view(wish.text).substr(0, std::size_t(wish.caret));
    const auto end = before.find_last_not_of(u' ');
    if (end == before.npos) return true;
    const bool isOver = before[end] == u'.' || before[end] == u'!' || before[end] == u'?';
    return isOver && end + 1 < before.size();
}

} // namespace

void Keyboard::onWake() {
    m_canvas = addCanvas("Canvas", layer::keyboard, object())->object();
    m_canvas->component<GraphicRaycaster>()->setEnabled(false); // fingers never get that far
    const auto safe = look::filling("Safe", m_canvas);
    safe->add<SafePadding>()->portrait.top = EdgeMode::off;
    m_safe = safe->component<RectTransform>();
    const auto board = look::part("Board", safe);
    m_board = board->component<RectTransform>();
    const auto ground = look::part("Ground", board)->add<Image>();
    ground->setColor(look::dark);
    m_ground = &ground->rect();
    // The ground also decides in take which touches the keyboard keeps, so those on the strip
    // outside the safe area do not reach the client either.
    look::place(*m_ground, {}, {-1000, -1000}, {1, 1}, {1000, 0}); // beyond what is safe, too

    m_text = look::inputField("Text", board);
    // What is typed goes through the input to the wish, and showText copies it from there. Edits
    // made in the field itself would be overwritten in the next frame.
    m_text->readOnly = true;
    m_text->textPart->set(&TextSettings::vertical, VerticalWrap::truncate);
    const auto corner = look::part("Corner", board);
    look::place(*corner->component<RectTransform>(), {1, 1}, {-126, -88}, {1, 1}, {-6, -4});
    // Made once and outside m_keys, so showKeys can throw away the rows and leave this key alone.
    addKey(done, corner);
    m_keys = look::part("Keys", board)->component<RectTransform>();
    m_canvas->setActive(false);
}

void Keyboard::onEnable() {
    // The function holds this object, so onDisable has to take it back before the object goes.
    platform().input.phoneKeeps = [this](const Touch& touch) { return take(touch); };
}
void Keyboard::onDisable() { platform().input.phoneKeeps = nullptr; }

// Tells whether there was a wish, which goBack in the shell uses to see if its step is done. The
// canvas disappears with the next onUpdate.
bool Keyboard::close() { return std::exchange(platform().services.keyboard, nullptr) != nullptr; }

void Keyboard::onUpdate() {
    const auto& wish = platform().services.keyboard;
    // exchange returns the old wish while storing the new one, so the test is true once for each
    // change, also for the change to none. A new wish begins with letters and without shift.
    if (std::exchange(m_wish, wish) != wish) {
        m_page = letters;
        m_shift = false;
        m_text->finishEdit(); // a long text is shown from its beginning again
    }
    m_canvas->setActive(bool(wish));
    if (!wish) return;
    // Rebuilt only when the rows differ, so keys that are being pressed are not replaced in every
    // frame.
    if (const auto rows = rowsOf(wish->keys, m_page); rows != m_rows) showKeys(rows);
    // Shift turns round what the text suggests: at the beginning of a sentence it gives small
    // letters, elsewhere capitals. This comes after showKeys, which labels new keys with small
    // letters and sets m_capitals to match.
    const bool capitals = m_shift != (wish->keys == Wish::Keys::sentences && beginsSentence(*wish));
    if (capitals != m_capitals) showCapitals(capitals);
    // After showKeys, since the height and the sides depend on m_rows.
    arrange();
    showText(); // which needs its room
}

// What is seen

void Keyboard::showText() {
    m_text->object()->setActive(m_wish->showsText);
    std::u16string text = m_wish->text;
    m_text->lineType = m_wish->severalLines ? LineType::severalNewline : LineType::single;
    // One character for one, so the caret's position still fits.
    if (!m_wish->severalLines) std::ranges::replace(text, u'\n', u' ');
    m_text->setText(toUtf8(text));
    constexpr int ahead = 10; // letters that are seen behind the caret
    // Starting the edit ten letters further on scrolls the field that far; the line below then
    // puts the caret where it belongs.
    if (!m_text->editing()) m_text->editAt(m_wish->caret + ahead);
    if (m_text->selectionFocus() != m_wish->caret) m_text->setCaret(m_wish->caret);
}

void Keyboard::arrange() {
    constexpr float widest = 230;
    const auto [width, height] = m_safe->size();
    const bool upright = height > width;
    // The text gets the higher bar only if it may have several lines and the phone is upright; on
    // its side there is too little height for that.
    const float rowHeight = upright ? 100 : 76, bar = m_wish->severalLines && upright ? 164 : 92;
    look::place(m_text->rect(), {0, 1}, {12, 10 - bar}, {1, 1}, {-132, -10});
    // Upright with four rows and a single line: 92 + 4 * 100 + 8 = 500.
    look::place(*m_board, {}, {}, {1, 0}, {0, bar + rowHeight * float(m_rows.size()) + 8});
    // Centres the keys once a column would be wider than 230. Four columns on a width of 1080 take
    // 920 and leave 80 at each side; ten columns take it all.
    const float side = std::max(0.f, width - widest * float(m_rows[0].size())) / 2;
    look::place(*m_keys, {}, {side + 6, 8}, {1, 1}, {-side - 6, -bar});
}

void Keyboard::showKeys(const Rows& rows) {
    m_rows = rows;
    m_capitals = false;
    // From the last to the first, so the indexes still to come hold even if a destroyed child
    // leaves the list at once.
    for (int i = m_keys->object()->childCount(); i-- > 0;) destroy(m_keys->object()->child(i));
    std::erase_if(m_buttons, [](const auto& each) { return each.first != done; });
    const float columns = float(rows[0].size()), count = float(rows.size());
    for (std::size_t row = 0; row < rows.size(); ++row) {
        // The first row sets the number of columns. Keys that write take one each, and the others
        // divide the rest by their shares. With ten columns, two characters, a space and two
        // others of share 1, the rest is 8 and the shares are 5: the space gets 4.8, the two
        // others 1.6 each.
        float room = columns, shares = 0;
        for (const char32_t name : rows[row])
            if (const auto* const other = otherKey(name))
                shares += other->share;
            else
                --room;
        // A row without such keys is centred: nine letters in ten columns begin at 0.5. With them
        // it fills the width and begins at 0.
        float left = shares > 0 ? 0 : room / 2;
        for (const char32_t name : rows[row]) {
            const auto* const other = otherKey(name);
            const float right = left + (other ? room * other->share / shares : 1);
            if (name != gap) {
                const auto place = look::part("Key", m_keys->object());
                // Rows are counted from the top but anchors from the bottom: the first of four
                // lies between 0.75 and 1.
                look::place(*place->component<RectTransform>(), {left / columns, 1 - float(row + 1) / count}, {},
                            {right / columns, 1 - float(row) / count}, {});
                addKey(name, place);
            }
            left = right;
        }
    }
}

Ref<Button> Keyboard::addKey(char32_t name, const Ref<SceneObject>& place) {
    const auto* const other = otherKey(name);
    const Color color = name == enter ? sun : other && name != U' ' ? otherColor : letterColor;
    const Color ink = name == enter ? look::dark : look::paper;
    const auto plate = look::plate("Plate", place, look::paper, 12);
    // The plate is smaller than its key, but the button sits on the whole place, which is what at
    // tests. So a finger between two plates still meets one of the keys.
    look::place(plate->rect(), {}, {5, 6}, {1, 1}, {-5, -6});
    const auto button = place->add<Button>();
    button->setTargetGraphic(plate);
    button->setColors({.normal = color, .highlighted = color, .pressed = lerp(color, look::paper, 0.35f)});
    button->clicked.add([this, name] { press(name); });
    if (other && *other->picture) {
        const auto picture = look::picture("Picture", plate->object(), 38);
        picture->setSprite(loadAsset<Sprite>(other->picture));
        picture->setColor(ink);
    } else {
        const auto label = look::label("Label", plate->object(), other ? 28 : 38, look::Weight::regular, ink);
        if (other)
            app::localize(label, [other] { return say(other->label); });
        else
            label->setText(written(name, false));
        label->rect().stretch();
    }
    return m_buttons[name] = button;
}

void Keyboard::showCapitals(bool capitals) {
    m_capitals = capitals;
    // Changes the labels and keeps the buttons, so a finger that is down on one still finds it
    // when lifted. The path "Plate/Picture" depends on the names given in addKey.
    for (const auto& [name, button] : m_buttons)
        if (name == shift)
            button->object()->find("Plate/Picture")->component<Image>()->setColor(capitals ? sun : look::paper);
        else if (!otherKey(name))
            look::labelOf(button)->setText(written(name, capitals));
}

// Fingers

Ref<Button> Keyboard::key(char32_t name) const {
    const auto found = m_buttons.find(name);
    return isShown() && found != m_buttons.end() ? found->second : nullptr;
}

// The text field is found here as well as the keys; take relies on that to move the caret.
Ref<SceneObject> Keyboard::at(Vector2 point) const {
    for (const auto& each : m_board->object()->componentsBelow<Selectable>())
        if (containsScreenPoint(each->rect(), point)) return each->object();
    return {};
}

bool Keyboard::take(const Touch& touch) {
    PointerData data;
    data.id = touch.fingerId;
    // Touches come in other units than the screen points that the rectangles are tested with.
    data.position = touch.position * platform().screen.scale();
    if (touch.phase == TouchPhase::began) {
        m_fingers.erase(touch.fingerId); // it was lifted while nobody looked
        // Whether the keyboard keeps a finger is settled when it comes down. False leaves it to
        // the client.
        if (!isShown() || !containsScreenPoint(*m_ground, data.position)) return false;
        // Stored even if it is empty, as between the keys: the finger still belongs to the
        // keyboard until it is lifted.
        const auto pressed = m_fingers[touch.fingerId] = at(data.position);
        execute(pressed, PointerEvent::down, data);
        // The field has just moved its caret to the finger. Without passing that on, showText
        // would set it back to the wish's.
        if (pressed == m_text->object()) m_wish->caret = m_text->selectionFocus();
        return true;
    }
    const auto finger = m_fingers.find(touch.fingerId);
    // Began elsewhere, so it stays the client's even when it slides over the keys.
    if (finger == m_fingers.end()) return false;
    if (touch.phase != TouchPhase::ended && touch.phase != TouchPhase::cancelled) return true;
    // Copied, and the entry erased before the events go out, since a click runs press and may
    // close the keyboard.
    const auto pressed = finger->second;
    m_fingers.erase(finger);
    execute(pressed, PointerEvent::up, data);
    // A click needs the finger to be lifted over the same thing it came down on. Sliding off a
    // key, or a cancelled touch, releases it without typing.
    if (touch.phase == TouchPhase::ended && pressed == at(data.position)) execute(pressed, PointerEvent::click, data);
    return true;
}

void Keyboard::press(char32_t name) {
    Input& input = platform().input;
    switch (name) {
    case done:
        close();
        break;
    case shift:
        m_shift = !m_shift;
        break;
    case letters:
    case signs:
    case moreSigns:
        // The key's name is also the page's, which rowsOf compares with; the rows change in the
        // next onUpdate.
        m_page = name;
        break;
    case erase:
        input.type("\b");
        break;
    case enter:
        input.type("\n");
        break;
    default:
        // Types by m_capitals, which is what the labels show, and not by m_shift, which may have
        // changed since they were drawn. Shift then ends, as it holds for one character; erasing
        // or a new line leaves it on.
        input.type(written(name, m_capitals));
        m_shift = false;
    }
}

} // namespace client
