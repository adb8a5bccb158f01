/*
 * Shows the chosen option as a caption and, when opened, copies the template object into a list
 * with one row for each option. A tap on a row sets the value and closes the list. Between the
 * list and the rest of the screen lies a transparent blocker, whose click closes it too. The
 * blocker alone decides whether the dropdown counts as open, while the list object may live on
 * until its fade has ended.
 */
#include "stage/ui/dropdown.h"
#include "stage/device/platform.h"
#include "stage/scene/copy.h"
#include "stage/ui/button.h"
#include "stage/ui/canvas_frame.h"
#include "stage/ui/canvas_picture.h"
#include "stage/ui/graphic_raycaster.h"
#include "stage/ui/scroll_view.h"

namespace stage {
namespace {

// Finds the parts of an option again in each copy.
class DropdownItem : public Component {
public:
    Ref<Text> text;
    Ref<Image> image;
    Ref<Toggle> toggle;

    DESCRIBE(DropdownItem, text, image, toggle)
};

void showOption(const DropdownOption& option, const Ref<Text>& text, const Ref<Image>& image) {
    if (text) text->setText(option.text);
    if (!image) return;
    image->setSprite(option.image);
    // Set both ways, as an option without a picture may have switched the same image off before.
    image->setEnabled(bool(option.image));
}

// In no layout, and above all else on its screen. What lies over that, such as a question, lies over the list, too.
int highest(Canvas& screen) {
    screen.picture().items(); // brings its canvases up to date
    const auto& all = screen.picture().sorted();
    // The cap leaves room for the two canvases above it: at most, the blocker gets ofPhone - 2 and
    // the list ofPhone - 1.
    return std::min((*std::ranges::max_element(all, {}, &Canvas::sortingOrder))->sortingOrder(), ofPhone - 3);
}
void liftAbove(const Ref<SceneObject>& object, int order) {
    const auto canvas = object->add<Canvas>();
    canvas->setOverrideSorting(true);
    canvas->setSortingOrder(order);
    object->add<GraphicRaycaster>();
    object->add<LayoutElement>()->set(&LayoutElementValues::ignoreLayout, true);
}

} // namespace

// The value

void Dropdown::setOptions(std::vector<DropdownOption> options) {
    // The rows of an open list hold indices into the old options.
    close();
    m_options = std::move(options);
    // With three options a value of 4 becomes 2, without an event. With none it stays, to be
    // clamped when some arrive.
    if (!m_options.empty()) m_value = std::clamp(m_value, 0, int(m_options.size()) - 1);
    showCaption();
}

void Dropdown::setValue(int value) {
    if (!m_options.empty()) value = std::clamp(value, 0, int(m_options.size()) - 1);
    // Choosing the current option again raises no event.
    if (m_value == value) return;
    m_value = value;
    if (m_options.empty()) return;
    showCaption();
    valueChanged(value);
}

void Dropdown::showCaption() {
    showOption(m_options.empty() ? DropdownOption() : m_options[std::size_t(m_value)], m_parts.captionText,
               m_parts.captionImage);
}

// The list

void Dropdown::onPointerClick(PointerData& data) {
    if (data.button == PointerButton::left && reacts()) open();
}

void Dropdown::open() {
    Canvas* const screen = on() ? Canvas::rootOf(*object()) : nullptr;
    const auto& listTemplate = m_parts.listTemplate;
    const auto toggle = listTemplate ? listTemplate->object()->componentBelow<Toggle>(true) : Ref<Toggle>();
    // The toggle has to lie below the template's root, because fillList() copies its object into
    // its parent and then destroys the pattern.
    if (!screen || !toggle || toggle->object() == listTemplate->object() || isOpen()) return;
    destroy(m_list); // it may still be fading
    const int top = highest(*screen);
    const auto item = toggle->object()->need<DropdownItem>();
    // Noted in the template before it is copied, so that the copied item knows its parts.
    item->text = m_parts.itemText;
    item->image = m_parts.itemImage;
    item->toggle = toggle;

    m_list = copy(listTemplate->object(), listTemplate->object()->parent());
    m_list->name = "Dropdown List";
    m_list->componentBelow<Toggle>(true)->setGroup({}); // which keeps one on: a tap on that would not close the list
    m_list->setActive(true);
    liftAbove(m_list, top + 2);
    // Filled first, since this sets the height that keepOnScreen() measures.
    fillList();
    keepOnScreen(*screen);
    // Scrolls to the chosen option: 1 for the first, 0 for the last, and 1 - 2/4 = 0.5 for the
    // third of five. A single option would divide by zero.
    if (const auto view = m_list->componentBelow<ScrollView>(); view && m_options.size() > 1)
        view->setPosition(Axis::vertical, 1 - float(m_value) / float(m_options.size() - 1));

    m_blocker = newObject("Blocker", screen->object());
    m_blocker->layer = object()->layer;
    m_blocker->add<RectTransform>()->stretch();
    liftAbove(m_blocker, top + 1);
    m_blocker->add<Image>()->setColor(Color::clear);
    m_blocker->add<Button>()->clicked.add({this, &Dropdown::close});

    m_fading.stop();
    m_fading = run(fade(m_list->add<CanvasGroup>(), 0, 1));
}

void Dropdown::fillList() {
    const auto first = m_list->componentBelow<Toggle>(true)->object()->component<DropdownItem>();
    RectTransform& row = *first->object()->component<RectTransform>();
    RectTransform& content = *first->object()->parent()->component<RectTransform>();
    // What the content has beyond one row. With a row of 20 in a content of 28 the margin is 8:
    // the third row starts at 4 + 40 = 44, and three rows make a content of 68.
    const float height = row.size().y, margin = content.size().y - height;
    // The height that the template gives the list, which is the most it gets below.
    const float missing = m_list->component<RectTransform>()->size().y;

    for (int i = 0; i < int(m_options.size()); ++i) {
        const auto item = copy(first->object(), content.object())->component<DropdownItem>();
        showOption(m_options[std::size_t(i)], item->text, item->image);
        item->object()->name = "Item " + std::to_string(i);
        item->object()->setActive(true);
        item->object()->component<RectTransform>()->setFromEdge(Axis::vertical, margin / 2 + height * float(i), height);
        // Before the listener is added, or marking the current row would count as a choice and
        // close the list.
        item->toggle->setOn(i == m_value);
        // The state is ignored: a tap on the current row switches it off, and still has to close
        // the list.
        item->toggle->valueChanged.add([this, i](bool) {
            setValue(i);
            close();
        });
    }
    // Only now, as each row was copied from it.
    destroy(first->object());
    content.setSize(Axis::vertical, margin + height * float(m_options.size()));
    // No longer than its options.
    RectTransform& list = *m_list->component<RectTransform>();
    list.setSize(Axis::vertical, std::min(missing, content.size().y));
}

// Where it has no room it opens to the other side, if there is more, and is no longer than that.
void Dropdown::keepOnScreen(const Canvas& screen) {
    RectTransform& list = *m_list->component<RectTransform>();
    const auto beyond = [&] { // below and above the screen, in the list's own units
        const auto corners = screen.rect().worldCorners();
        const Matrix4 toList = m_list->worldToLocal();
        // Sorted, as the corners may change places in the units of a mirrored list.
        const auto [low, high] = std::minmax({toList.point(corners[0]).y, toList.point(corners[2]).y});
        const Rect own = list.rect();
        // A list from -150 to 0 over a screen that ends at -100 has 50 hidden below. More than its
        // whole height cannot be hidden.
        return Vector2{clamp(low - own.min().y, 0, own.height), clamp(own.max().y - high, 0, own.height)};
    };
    // Mirrors the list at the middle of its parent: anchors at 0, pivot 1 and position -2 become
    // 1, 0 and 2. A second call restores everything.
    const auto turn = [&] {
        const Vector2 min = list.anchorMin(), max = list.anchorMax(), position = list.anchoredPosition();
        list.setAnchorMin({min.x, 1 - max.y});
        list.setAnchorMax({max.x, 1 - min.y});
        list.setPivot({list.pivot().x, 1 - list.pivot().y});
        list.setAnchoredPosition({position.x, -position.y});
    };
    const float hidden = beyond().sum();
    if (hidden == 0) return;
    turn();
    // Turned back unless the other side hides less, so a tie keeps the side of the template.
    if (beyond().sum() >= hidden) turn();
    if (screen.mode() == CanvasMode::world) return; // which does not end there
    const Vector2 cut = beyond();
    // Both parts of cut are heights: x is taken off at the bottom, y at the top.
    list.setOffsetMin(list.offsetMin() + Vector2{0, cut.x});
    list.setOffsetMax(list.offsetMax() - Vector2{0, cut.y});
}

void Dropdown::close() {
    if (!isOpen()) return;
    destroy(m_blocker);
    const auto group = m_list ? m_list->component<CanvasGroup>() : Ref<CanvasGroup>();
    if (!group) return;
    // While it fades, clicks go to what lies below it.
    group->setBlocksRaycasts(false);
    m_fading.stop();
    // From the present alpha, so that closing a list that is still appearing makes no jump.
    m_fading = run(fade(group, group->alpha(), 0));
}

Routine<> Dropdown::fade(Ref<CanvasGroup> list, float from, float to) {
    // With a duration of 0 the loop is skipped, and with it the division. With 0.15 and frames of
    // 0.1 seconds, a list that appears gets 0, 0.67 and then 1.
    for (float time = 0; time < alphaFadeSpeed;) {
        list->setAlpha(lerp(from, to, time / alphaFadeSpeed));
        co_await nextFrame();
        // The list may have been destroyed during the wait.
        if (!list) co_return;
        time += platform().clock.unscaledDelta;
    }
    list->setAlpha(to);
    if (to == 0) destroy(list->object());
}

void Dropdown::onEnable() {
    Selectable::onEnable();
    showCaption();
}

void Dropdown::onDisable() {
    // At once, and not through close(), whose fade needs further frames.
    destroy(m_list);
    destroy(m_blocker);
    Selectable::onDisable();
}

} // namespace stage
