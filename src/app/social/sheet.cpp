/*
 * Builds and runs a dialog with a title, an optional bar and a scrolling list. addSheet lays out
 * the card and fills the dialog's fields; a derived dialog then copies rows from the depot into
 * m_content and calls fitToRows, and onLateUpdate derives the card's height from that. Rows are
 * laid out in units of a wider list, and the content as a whole is scaled down to the card. The
 * close button, the end of the game and a closed network all end in OnBackEvent.
 */
#include "app/social/sheet.h"
#include "app/screens/dialog_stack.h"
#include "host/sandbox_manager.h"
#include "stage/ui/mask.h"
#include "stage/ui/scroll_view.h"

namespace app {

using namespace look;
using stage::LineLayoutValues;
using stage::RectTransform;
using stage::TextAnchor;

namespace {

// Rows are made for a list of this width, which is then made smaller.
constexpr float listWidth = 850, rowHeight = 133, gap = 12;
constexpr float sheetWidth = 680, margin = 32, headHeight = 96, barHeight = 88;
// Inside the list these are shrunk with it, so a button is about 113 wide on the card. The edge
// below the bar is not scaled.
constexpr float buttonWidth = 156, edge = 16;

} // namespace

void SheetDialog::onWake() { m_close->clicked.add({this, &SheetDialog::OnBackButtonClicked}); }

// Both sources live apart from the dialog, so what is added here must be removed in onDisable, or
// a hidden sheet would still react.
void SheetDialog::onEnable() {
    BackDialog::onEnable();
    PlayerHubUiManager::Instance()->QuitGameEvent.add({this, &SheetDialog::OnBackButtonClicked});
    if (const auto host = host::SandboxManager::instance())
        host->networkCloseHandler.add({this, &SheetDialog::OnNetworkClose});
}
void SheetDialog::onDisable() {
    BackDialog::onDisable();
    // Asked first, so that Instance() is not called for a manager that is already gone.
    if (PlayerHubUiManager::HasInstance())
        PlayerHubUiManager::Instance()->QuitGameEvent.remove({this, &SheetDialog::OnBackButtonClicked});
    if (const auto host = host::SandboxManager::instance())
        host->networkCloseHandler.remove({this, &SheetDialog::OnNetworkClose});
}
bool SheetDialog::OnBackEvent() {
    DialogStack::Instance().TryPop(view());
    return true;
}

// Runs each frame, so the card follows both the rows and the size of the screen.
void SheetDialog::onLateUpdate() {
    constexpr float lowest = 480;
    const float highest = m_card->object()->parent()->component<RectTransform>()->size().y * 0.9f;
    const auto& view = *m_content->parent()->component<RectTransform>();
    const float rows = m_content->component<RectTransform>()->size().y * m_content->localScale().y;
    // Card less view is the fixed part, 128 without a bar. Five rows are 665 high, 482 after
    // scaling, which gives a card of about 610; one row would give 224 and is raised to 480. Under
    // a parent 500 high the upper limit is 450, and std::min lowers the lower one to it, so the
    // clamp's range never turns round.
    m_card->setSize(stage::Axis::vertical,
                    stage::clamp(m_card->size().y - view.size().y + rows, std::min(lowest, highest), highest));
}

void SheetDialog::clearRows() const {
    for (const auto& row : m_content->children()) stage::destroy(row);
    fitToRows();
}
void SheetDialog::fitToRows() const {
    // The height comes from the number of children, not from the layout: three rows give 399, with
    // one gap left over below the last.
    m_content->component<RectTransform>()->setSize(stage::Axis::vertical, rowHeight * float(m_content->childCount()));
}

Sheet addSheet(const Ref<SceneObject>& root, const Ref<SheetDialog>& dialog, bool hasBar) {
    addVeil(root);
    const auto card = plate("Card", safe(root), paper, 32);
    // The height is left at 0 because onLateUpdate sets it.
    card->rect().setSizeDelta({sheetWidth, 0});
    dialog->m_card = &card->rect();
    // Both distances are counted downwards from the card's top, so the head runs from 0 to 96.
    const auto strip = [&](const char* name, float from, float to) {
        const auto strip = part(name, card->object());
        place(*strip->component<RectTransform>(), {0, 1}, {margin, -to}, {1, 1}, {-margin, -from});
        return strip;
    };
    const auto head = strip("Head", 0, headHeight);
    Sheet sheet{
        .title = label("Title", head, 36, Weight::semiBold, ink, TextAnchor::middleLeft), .bar = {}, .depot = {}};
    shrinkToFit(sheet.title, 20);
    place(sheet.title->rect(), {0, 0}, {}, {1, 1}, {-72, 0});
    dialog->m_close = closeButton(head, ink);
    place(*dialog->m_close->object()->component<RectTransform>(), {1, 0.5f}, {-56, -28}, {1, 0.5f}, {0, 28});
    // Where the list begins: at 96 without a bar, or at 96 + 88 + 16 = 200 with one.
    float top = headHeight;
    if (hasBar) {
        sheet.bar = strip("Bar", top, top + barHeight);
        top += barHeight + edge;
    }

    const auto view = part("View", card->object());
    place(*view->component<RectTransform>(), {0, 0}, {margin, margin}, {1, 1}, {-margin, -top});
    view->add<stage::Image>()->setColor({1, 1, 1, 0}); // feels the finger between the rows
    view->add<stage::RectMask>();
    dialog->m_content = part("Content", view);
    const auto content = dialog->m_content->component<RectTransform>();
    // Anchor and pivot at the top left keep that corner in place when the content is scaled or
    // grows.
    content->setAnchor({0, 1});
    content->setPivot({0, 1});
    content->setSizeDelta({listWidth, 0});
    content->setAnchoredPosition({});
    // 616 / 850, about 0.725, so a row of full width just fills the view.
    dialog->m_content->setLocalScale(stage::Vector3::one * ((sheetWidth - 2 * margin) / listWidth));
    const auto rows = dialog->m_content->add<stage::VerticalLayout>();
    rows->set(&LineLayoutValues::spacing, gap);
    // Rows must keep the height that addRow gives them, since fitToRows counts on it.
    rows->set(&LineLayoutValues::childControlHeight, false);
    rows->set(&LineLayoutValues::childForceExpandHeight, false);
    const auto scroll = view->add<stage::ScrollView>();
    scroll->content = content;
    scroll->horizontal = false;

    sheet.depot = part("Depot", root);
    sheet.depot->setActive(false);
    return sheet;
}

Ref<SceneObject> addRow(const char* name, const Parent& depot) {
    const auto row = plate(name, depot, {0.965f, 0.97f, 0.98f, 1}, 28);
    // 121 high; with the layout's gap of 12 that makes the 133 that fitToRows reckons for each
    // row.
    row->rect().setSizeDelta({listWidth, rowHeight - gap});
    return row->object();
}

void putPicture(const Ref<SceneObject>& picture) {
    const auto rect = picture->component<RectTransform>();
    rect->setAnchor({0, 0.5f});
    // Makes up for the pivot, so that the box of 100 units starts at the edge and sits in the
    // middle of the height. A centred pivot gives (66, 0), one at the top left (16, 50).
    rect->setAnchoredPosition({edge + rect->pivot().x * 100, (rect->pivot().y - 0.5f) * 100});
}

Ref<stage::Text> addRowText(const char* name, const Parent& row, RowText at) {
    const bool main = at != RowText::lower;
    const auto text =
        label(name, row, main ? 36 : 28, main ? Weight::semiBold : Weight::regular, ink, TextAnchor::middleLeft);
    shrinkToFit(text, 20);
    // Upper and lower text meet at 0.46 of the row's height; a text alone gets both parts.
    const float lower = at == RowText::upper ? 0.46f : 0.12f, upper = at == RowText::lower ? 0.46f : 0.9f;
    // Starts at 136, beside the picture, and leaves 348 free at the right for two buttons, even if
    // the row has fewer.
    place(text->rect(), {0, lower}, {edge + 100 + 20, 0}, {1, upper}, {-2 * (buttonWidth + edge) - 4, 0});
    return text;
}

Ref<stage::Button> addRowButton(const char* name, const Parent& row, int number, Emphasis emphasis) {
    constexpr float half = 42;
    const auto answer = button(name, row, emphasis);
    // Number 0 spans -172 to -16 from the right end, number 1 spans -340 to -184.
    const float right = -edge - float(number) * (buttonWidth + 12);
    place(*answer->object()->component<RectTransform>(), {1, 0.5f}, {right - buttonWidth, -half}, {1, 0.5f},
          {right, half});
    return answer;
}

} // namespace app
