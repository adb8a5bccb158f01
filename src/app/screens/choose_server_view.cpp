// What the choice of servers is built from.
#include "app/screens/dialog_stack.h"
#include "app/screens/look.h"
#include "app/screens/text_localization.h"
#include "app/screens/ui_choose_server_config.h"
#include "stage/scene/resources.h"
#include "stage/ui/fitters.h"
#include "stage/ui/mask.h"

namespace app {

using namespace look;
using stage::LineLayoutValues;
using stage::RectTransform;
using stage::TextAnchor;
using stage::Vector2;
using enum LocalizationManager::eValueType;

namespace {

constexpr float padding = 32, gap = 24, rowGap = 12;
// Four lines of 72, each with a gap of 12 below it, and 88 for the button at the end: 4 * 84 + 88
// = 424. A further line in addForm needs the 4 raised, or the form outgrows its place.
constexpr float headHeight = 72, fieldHeight = 72, formHeight = 4 * (fieldHeight + rowGap) + 88;
// Both come to 32 + 72 + 24 = 128: the strips at the card's upper and lower edge that arrange
// keeps free for the head and the foot.
constexpr float top = padding + headHeight + gap, bottom = padding + fieldHeight + gap;

// The list stands beside the form on a screen that lies on its side, else above it; no higher than it has to be.
class ChooseServerShape : public stage::Script {
public:
    Ref<RectTransform> card, list, listContent, form;

    void onEnable() override { arrange(); }
    // Done anew each frame, because the screen may turn and the list may gain or lose rows while
    // the dialog is open.
    void onLateUpdate() override { arrange(); }

private:
    void arrange() const {
        // The script sits on the safe area, so this is the room inside it and not the whole
        // screen.
        const Vector2 screen = object()->component<RectTransform>()->size();
        if (screen.x > screen.y) {
            // The height is fixed here at 128 + 424 + 128 = 680, and the list scrolls within it.
            // The width leaves 48 free and stops at 1240: a screen 1000 wide gives 952, one 1920
            // wide gives 1240.
            card->setSizeDelta({std::min(screen.x - 48, 1240.f), top + formHeight + bottom});
            // List and form meet at 45 percent of the card's width, and each keeps half the gap
            // away from that line, which leaves 24 between them.
            place(*list, {0, 0}, {padding, bottom}, {0.45f, 1}, {-gap / 2, -top});
            place(*form, {0.45f, 0}, {gap / 2, bottom}, {1, 1}, {-padding, -top});
        } else {
            // All that the card holds besides the list: 128 + 24 + 424 + 128 = 704.
            const float around = top + gap + formHeight + bottom;
            // On a screen 1280 high, 1280 - 48 - 704 = 528 is left for the list. Rows that need
            // 300 get 300; rows that need 800 get 528 and scroll.
            const float height = std::min(listContent->size().y, screen.y - 48 - around);
            card->setSizeDelta({std::min(screen.x - 48, 680.f), around + height});
            // The list hangs from the card's upper edge and the form stands on its lower one. As
            // the card is 704 plus the list's height, the gap of 24 remains between them at any
            // height.
            place(*list, {0, 1}, {padding, -top - height}, {1, 1}, {-padding, -top});
            place(*form, {0, 0}, {padding, bottom}, {1, 0}, {-padding, bottom + formHeight});
        }
    }

    DESCRIBE(ChooseServerShape, card, list, listContent, form)
};

Ref<stage::Text> caption(const Parent& parent, const char* key) {
    const auto text = label("Caption", parent, 26, Weight::regular, quietInk, TextAnchor::middleLeft);
    localize(text, key, kInternal);
    return text;
}

Ref<SceneObject> column(const Ref<SceneObject>& object) {
    const auto layout = object->add<stage::VerticalLayout>();
    layout->set(&LineLayoutValues::spacing, rowGap);
    // Children keep their own height instead of sharing out what is left over.
    layout->set(&LineLayoutValues::childForceExpandHeight, false);
    return object;
}

void addHead(const Ref<UiChooseServerConfig>& screen, const Parent& card) {
    const auto head = row("Head", card);
    place(*head->component<RectTransform>(), {0, 1}, {padding, -padding - headHeight}, {1, 1}, {-padding, -padding});
    screen->m_icon = picture("Icon", head, headHeight);
    // It has no picture yet, so it starts hidden.
    screen->m_icon->object()->setActive(false);
    const auto title = label("Title", head, 36, Weight::semiBold, ink, TextAnchor::middleLeft);
    localize(title, "key_choose_server", kInternal);
    takeRest(title);
    // The limit is 54, which holds one line of size 36 but not two.
    limitHeight(title, headHeight * 0.75f); // one line
    const auto versions = column(part("Versions", head));
    const auto lines = versions->component<stage::VerticalLayout>();
    lines->setChildAlignment(TextAnchor::middleRight);
    // Takes back the row gap that column has set, so that both version lines fit into the height
    // of the head.
    lines->set(&LineLayoutValues::spacing, 0);
    lines->set(&LineLayoutValues::childForceExpandWidth, false);
    // The caption is fixed by its key; what is returned is the empty label beside it, which the
    // screen keeps to write the version into.
    const auto version = [&](const char* key) {
        const auto line = row("Line", versions);
        caption(line, key)->set(&stage::TextSettings::size, 22);
        return label("Version", line, 22, Weight::regular, ink, TextAnchor::middleRight);
    };
    screen->m_sandboxVersion = version("key_server_engine");
    screen->m_appVersion = version("key_server_app");
}

// A row for each combination, with a dot in the colour of its kind.
Ref<RectTransform> addList(const Ref<UiChooseServerConfig>& screen, const Ref<SceneObject>& view) {
    view->add<stage::Image>()->setColor({1, 1, 1, 0}); // feels the finger between the rows
    view->add<stage::RectMask>();
    const auto content = column(part("Content", view));
    // The content grows with its rows, and arrange reads this height to decide how much the list
    // needs.
    content->add<stage::SizeFitter>()->setVertical(stage::FitMode::preferred);
    const auto rect = content->component<RectTransform>();
    // With the pivot and both anchors at the upper edge, added rows extend the content downwards
    // and the first one stays where it is.
    rect->setPivot({0.5f, 1});
    place(*rect, {0, 1}, {}, {1, 1}, {});
    const auto scroll = view->add<stage::ScrollView>();
    scroll->content = rect;
    scroll->horizontal = false;

    const auto item = button("Server", content, Emphasis::low);
    screen->m_item = item->object()->add<UiServerConfigItem>();
    screen->m_item->m_text = labelOf(item);
    screen->m_item->m_text->set(&stage::TextSettings::anchor, TextAnchor::middleLeft);
    screen->m_item->m_text->set(&stage::TextSettings::minSize, 14); // a notch takes from the list, too
    screen->m_item->m_image = addIcon(item, "Textures/Ui/Circle");
    screen->m_item->m_image->rect().setSizeDelta({24, 24});
    // The moving content and not the view, whose size arrange sets itself.
    return rect;
}

void addForm(const Ref<UiChooseServerConfig>& screen, const Ref<SceneObject>& form) {
    column(form);
    // Takes any builder that wants a name and a parent, and passes on what it returns, so the same
    // line serves dropdowns and input fields.
    const auto line = [&](const char* key, const auto& addControl) {
        const auto line = row("Line", form);
        const auto text = caption(line, key);
        // The same width for every caption, so that the controls begin at one common edge.
        text->object()->add<stage::LayoutElement>()->set(&stage::LayoutElementValues::preferredWidth, 164);
        return addControl("Choice", line);
    };
    screen->m_web = line("key_server_web", dropdown);
    screen->m_backend = line("key_server_backend", dropdown);
    screen->m_virtualServer = line("key_server_virtual", dropdown);
    screen->m_virtualServerInput = line("key_server_virtual_other", inputField);
    screen->m_custom = button("Custom", form, Emphasis::high);
    localize(labelOf(screen->m_custom), "key_server_custom", kInternal);
}

// For whatever is chosen.
void addFoot(const Ref<UiChooseServerConfig>& screen, const Parent& card) {
    const auto foot = row("Foot", card);
    // Reaches from 32 to 104 above the card's lower edge, which leaves the gap of 24 up to the 128
    // where list or form begin.
    place(*foot->component<RectTransform>(), {0, 0}, {padding, padding}, {1, 0}, {-padding, padding + fieldHeight});
    caption(foot, "key_server_area");
    screen->m_areaName = inputField("Area", foot);
    caption(foot, "key_server_main_city");
    screen->m_mainCity = switchButton("MainCity", foot);
}

} // namespace

void addChooseServer() {
    // DialogStack loads its templates by this same path, so pushing ChooseServerCanvas finds what
    // is built here.
    addScreen(DialogViewConst::ChooseServerCanvas.PrefabPath, [](const auto& root) {
        const auto screen = root->template add<UiChooseServerConfig>();
        screen->m_root = filling("Root", root);
        // Comes before the safe area, since later siblings are drawn on top: the card has to lie
        // over the veil.
        addVeil(screen->m_root);
        const auto safe = look::safe(screen->m_root);
        const auto card = plate("Card", safe, paper, 32);
        addHead(screen, card->object());
        // List and form are made here without a place; this script gives them one. It uses all
        // four rects without asking whether they are set, so each must be filled in.
        const auto shape = safe->template add<ChooseServerShape>();
        shape->card = &card->rect();
        shape->list = part("List", card->object())->template component<RectTransform>();
        shape->listContent = addList(screen, shape->list->object());
        shape->form = part("Form", card->object())->template component<RectTransform>();
        addForm(screen, shape->form->object());
        addFoot(screen, card->object());
    });
}

} // namespace app
