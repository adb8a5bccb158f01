/*
 * Spreads the avatars that the game's menu keeps in its pools over pages or along one row, and
 * writes the title above them. No avatar is made here: they only move between the depot, the pages
 * and the rows. On each update a list compares its pool with what stands in it, and a difference
 * leads through follow to UpdateLayout, which places the avatars and sets widths and title. The
 * add functions at the end build the objects and connect the fields that these methods read.
 */
#include "app/social/player_lists.h"
#include "app/screens/look.h"
#include "app/social/game_quit_menu.h"
#include "app/texts/localization_keys.h"
#include "app/texts/localization_manager.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "stage/ui/layout_group.h"
#include "stage/ui/mask.h"

namespace app {

using stage::LineLayoutValues;
using stage::Ref;
using stage::SceneObject;

namespace {

// An avatar and its gap take 124, so six of them fill the 744 of pageWidth exactly. Change one and
// the others have to follow.
constexpr float avatar = 92, gap = 32, name = 52; // the name stands below its avatar
// Their product has to stay playersOnPage, 18, or a page gets more avatars than it has room for.
constexpr int playersInRow = 6, rowsOnPage = 3;
// One row is 92 + 52 = 144 high, three are 432.
constexpr float heightOf(int rows) { return float(rows) * (avatar + name); }
constexpr float title = 44, spacing = 14;

void setWidth(const Ref<SceneObject>& object, float width) {
    object->component<stage::RectTransform>()->setSize(stage::Axis::horizontal, width);
}
// Keeping the local placement lets an avatar take on the scale of the list it comes into, instead
// of holding its size on the screen.
void move(const Ref<SceneObject>& object, const Ref<SceneObject>& to) {
    object->setParent(to, stage::Keep::localPlacement);
}

// Brings those who have come since into a row, which becomes as wide as it has to be. How many stand there now.
int lineUp(const GameQuitMenu::Pool& players, const Ref<SceneObject>& row) {
    // Only those who stand elsewhere are moved, so avatars already in the row are left alone.
    for (const auto& [pid, item] : players)
        if (item->object()->parent() != row) move(item->object(), row);
    const int count = row->childCount();
    // There is one gap fewer than there are avatars: three need 3 * 124 - 32 = 340.
    setWidth(row, float(count) * (avatar + gap) - gap);
    return count;
}

} // namespace

void PlayerListModule::onEnable() {
    // Paired with the removal in onDisable, so a hidden list does not answer to a change of
    // language. The layout that follows catches up with whatever changed meanwhile.
    LocalizationManager::Instance()->updateLanguageEvent.add({this, &PlayerListModule::OnLanguageChange});
    UpdateLayout();
}
void PlayerListModule::onDisable() {
    // The manager may be gone before the list is, for instance when the app ends.
    if (LocalizationManager::HasInstance())
        LocalizationManager::Instance()->updateLanguageEvent.remove({this, &PlayerListModule::OnLanguageChange});
}
void PlayerListModule::showTitle(int players) const {
    m_title->setText(stage::format(localized(AppLocalizationKey::KEY_CURRENT_PLAYERS), players));
}

// On pages

void ExtendPlayerListModule::onUpdate() {
    // If one of 18 players leaves and another comes between two updates, the pool still counts 18,
    // but the pages hold only 17 avatars. Counting those that are placed reveals it.
    int placed = 0;
    for (const auto& page : m_scrollPages) placed += page->childCount();
    follow(int(m_gameQuitMenu->m_currentPlayersPool.size()), placed);
}

void ExtendPlayerListModule::UpdateLayout() {
    const auto& players = m_gameQuitMenu->m_currentPlayersPool;
    // Has to come before makePages, which works out the number of rows from it.
    m_itemCount = int(players.size());
    // Rounded up: 18 players need (18 + 17) / 18 = 1 page, 19 need 2, and none need no page.
    makePages((m_itemCount + playersOnPage - 1) / playersOnPage);
    // Places 0 to 17 go to the first page, 18 to the second. The rounding above ensures that the
    // page exists.
    for (int place = 0; const auto& [pid, item] : players) move(item->object(), m_scrollPages[place++ / playersOnPage]);
    makeDots();
    showTitle(m_itemCount);
}

float ExtendPlayerListModule::height() const {
    // 12 is the size of a dot as addPagedPlayers makes it. The dots count only while they show, so
    // makeDots must have run for the present pages.
    const float dots = m_scrollIndicator->activeSelf() ? spacing + 12 : 0;
    return title + spacing + m_room->layoutWish(stage::Axis::vertical).preferred + dots;
}

void ExtendPlayerListModule::makePages(int count) {
    // All avatars go back to the depot first. They belong to the menu's pool and must not perish
    // with a page that is destroyed below.
    for (const auto& page : m_scrollPages)
        for (const auto& item : page->children()) move(item, m_avatarItemDepot);
    // Pages that are still needed are kept and filled again; only the surplus at the end goes.
    for (; int(m_scrollPages.size()) > count; m_scrollPages.pop_back()) stage::destroy(m_scrollPages.back());
    while (int(m_scrollPages.size()) < count) m_scrollPages.push_back(stage::copy(m_scrollPagePrefab, m_content));
    setWidth(m_content, pageWidth * float(count));
    // Seven players make (7 + 5) / 6 = 2 rows. An empty list keeps the height of one row, and with
    // more than 18 players it stays at three, since the rest are on further pages.
    const int rows = std::clamp((m_itemCount + playersInRow - 1) / playersInRow, 1, rowsOnPage);
    // The rows are measured inside the scaled view, the room outside it, hence the factor.
    m_room->set(&stage::LayoutElementValues::preferredHeight, heightOf(rows) * m_content->parent()->localScale().y);
}

void ExtendPlayerListModule::makeDots() {
    for (const auto& dot : m_scrollIndicator->children()) stage::destroy(dot);
    const int pages = int(m_scrollPages.size());
    // A single page needs no dots, and height() leaves out their space as well.
    m_scrollIndicator->setActive(pages > 1);
    if (pages <= 1) return;
    for (int page = 0; page < pages; ++page) stage::copy(m_pageIndicatorPrefab, m_scrollIndicator);
    // Each dot is 12 wide with 16 between them: three pages give 28 * 3 - 16 = 68.
    setWidth(m_scrollIndicator, float(28 * pages - 16));
    // Colours the new dots, and brings the list back to the last page if the one it showed is
    // gone.
    OnScrollPointerUp();
}

void ExtendPlayerListModule::OnScrollPointerUp() {
    stage::Vector3 place = m_content->localPosition();
    const int last = int(m_scrollPages.size()) - 1;
    // The content moves left as the player goes on. At x = -400 this is ceil(0.54 - 0.5) = 1, the
    // second page; exactly halfway, at -372, it stays on the first. The inner max keeps the bounds
    // of clamp in order when there are no pages and last is -1.
    const int page = std::clamp(int(std::ceil(-place.x / pageWidth - 0.5f)), 0, std::max(last, 0));
    place.x = float(-page) * pageWidth;
    m_content->setLocalPosition(place);
    // The dots stand in the order of the pages, so the position of a dot is the number of its
    // page.
    for (int dot = 0; const auto& object : m_scrollIndicator->children())
        object->component<stage::Image>()->setColor(dot++ == page ? indicatorOn : indicatorOff);
}

void ScrollPageManager::onEndDrag(stage::PointerData&) { m_extendPlayerListModule->OnScrollPointerUp(); }

// In a row

void CompressPlayerListModule::onUpdate() {
    follow(int(m_gameQuitMenu->m_currentPlayersPool.size()), m_content->childCount());
}
void CompressPlayerListModule::UpdateLayout() {
    // This is the count of the row, not of the pool. While the two differ, follow asks for a new
    // layout on each update.
    m_itemCount = lineUp(m_gameQuitMenu->m_currentPlayersPool, m_content);
    showTitle(m_itemCount);
}

// The squad

void TeamListModule::onUpdate() { follow(int(m_gameQuitMenu->m_squadMembersPool.size()), m_content->childCount()); }

void TeamListModule::UpdateLayout() {
    m_itemCount = lineUp(m_gameQuitMenu->m_squadMembersPool, m_content);
    showTitle();
}

void TeamListModule::UpdateSquadName(const std::string& name) {
    // Kept as it came, so that a change of language can translate the title again.
    m_squadName = name;
    showTitle();
}

// Squads without a name of their own are called after their leader, in English.
void TeamListModule::showTitle() const {
    // "Leader's Group" is 14 long and the ending 8, which leaves "Leader" for the translated
    // pattern. Other names are shown as they are.
    constexpr std::string_view ending = "'s Group";
    std::string name = m_squadName;
    if (name.ends_with(ending))
        name =
            stage::format(localized(AppLocalizationKey::KEY_ONES_GROUP), name.substr(0, name.size() - ending.size()));
    m_title->setText(stage::format("{0} ({1})", name, m_content->childCount()));
}

namespace {

// A title above a window as wide as a page, through which the player moves the list. All of it is made smaller to fit.
template <class Module>
Ref<Module> addList(const char* name, const Ref<GameQuitMenu>& menu, const Ref<SceneObject>& parent, float width) {
    const auto object = look::part(name, parent);
    const auto column = object->add<stage::VerticalLayout>();
    column->set(&LineLayoutValues::spacing, spacing);
    column->set(&LineLayoutValues::childForceExpandHeight, false);
    const auto module = object->add<Module>();
    module->m_gameQuitMenu = menu;
    module->m_avatarItemDepot = menu->m_avatarItemDepot;
    module->m_title =
        look::label("Title", object, 32, look::Weight::semiBold, look::quietInk, stage::TextAnchor::middleLeft);
    look::shrinkToFit(module->m_title, 16);
    const auto height = module->m_title->object()->template add<stage::LayoutElement>();
    height->set(&stage::LayoutElementValues::preferredHeight, title);

    // Everything inside the view is laid out for a width of 744 and scaled as a whole. With a
    // width of 372 the scale is 0.5 and a row of 144 takes 72.
    const float scale = width / ExtendPlayerListModule::pageWidth;
    const auto room = look::part("Room", object)->add<stage::LayoutElement>();
    room->set(&stage::LayoutElementValues::preferredHeight, heightOf(1) * scale);
    const auto window = look::filling("Window", room->object());
    window->add<stage::RectMask>();
    // Anchor and pivot are both in the upper left corner, so content at rest has x = 0 and page n
    // shows at -744 * n, as OnScrollPointerUp reckons. Scaling also starts from that corner.
    const auto fromCorner = [](const char* name, const Ref<SceneObject>& parent) {
        const auto object = look::part(name, parent);
        const auto rect = object->component<stage::RectTransform>();
        rect->setAnchor({0, 1});
        rect->setPivot({0, 1});
        rect->setSizeDelta({ExtendPlayerListModule::pageWidth, heightOf(rowsOnPage)});
        rect->setAnchoredPosition({});
        return object;
    };
    const Ref<SceneObject> view = fromCorner("View", window);
    view->setLocalScale(stage::Vector3::one * scale);
    view->add<stage::Image>()->setColor({1, 1, 1, 0}); // feels the finger between the avatars
    module->m_content = fromCorner("Content", view);
    const Ref<stage::HorizontalLayout> line = module->m_content->template add<stage::HorizontalLayout>();
    // Pages and avatars keep their own sizes; the line only puts them side by side.
    line->set(&LineLayoutValues::childControlWidth, false);
    line->set(&LineLayoutValues::childControlHeight, false);
    line->set(&LineLayoutValues::childForceExpandWidth, false);
    line->set(&LineLayoutValues::childForceExpandHeight, false);
    const Ref<stage::ScrollView> scroll = view->add<stage::ScrollView>();
    scroll->content = module->m_content->template component<stage::RectTransform>();
    scroll->vertical = false;
    return module;
}

// All players in one line.
template <class Module>
Ref<Module> addLine(const char* name, const Ref<GameQuitMenu>& menu, const Ref<SceneObject>& parent, float width) {
    const auto module = addList<Module>(name, menu, parent, width);
    // The same gap that lineUp counts on when it sets the width of the row.
    module->m_content->template component<stage::HorizontalLayout>()->set(&LineLayoutValues::spacing, gap);
    // Names are wider than their avatars: the window has room for them at both ends.
    const auto& view = module->m_content->parent();
    // Half a gap, in the measure outside the view. At a scale of 0.5 it is 8: the window moves 8
    // to the left and the view 8 to the right within it, so the first avatar stays where it was
    // while its name has 8 more on the left. The narrower view leaves the same at the right end.
    const float end = gap / 2 * view->localScale().x;
    setWidth(view, ExtendPlayerListModule::pageWidth - gap);
    view->template component<stage::RectTransform>()->setAnchoredPosition({end, 0});
    view->parent()->template component<stage::RectTransform>()->setAnchoredPosition({-end, 0});
    return module;
}

} // namespace

Ref<ExtendPlayerListModule> addPagedPlayers(const Ref<GameQuitMenu>& menu, const Ref<SceneObject>& parent,
                                            float width) {
    const auto module = addList<ExtendPlayerListModule>("Players", menu, parent, width);
    const auto& view = module->m_content->parent();
    // Otherwise the list would glide on after OnScrollPointerUp has set it on a page.
    view->component<stage::ScrollView>()->inertia = false;
    view->add<ScrollPageManager>()->m_extendPlayerListModule = module;
    // The element that addList put on the room, found by going up from the view. makePages changes
    // its height.
    module->m_room = view->componentAbove<stage::LayoutElement>();

    module->m_scrollIndicator = look::part("Dots", module->object());
    const auto dots = module->m_scrollIndicator->add<stage::HorizontalLayout>();
    dots->set(&LineLayoutValues::spacing, 16);
    dots->set(&LineLayoutValues::childForceExpandWidth, false);
    dots->set(&LineLayoutValues::childForceExpandHeight, false);
    dots->setChildAlignment(stage::TextAnchor::middleCenter);

    // A pattern that makePages copies; it stays in the depot itself.
    const auto page = look::part("Page", menu->m_avatarItemDepot);
    page->component<stage::RectTransform>()->setSizeDelta({ExtendPlayerListModule::pageWidth, heightOf(rowsOnPage)});
    const auto grid = page->add<stage::GridLayout>();
    // With half a gap at each side a row fills the page: 16 + 6 * 92 + 5 * 32 + 16 = 744.
    grid->setPadding({int(gap) / 2, int(gap) / 2, 0, 0});
    grid->set(&stage::GridLayoutValues::cellSize, {avatar, avatar});
    // The space between rows is where the names stand.
    grid->set(&stage::GridLayoutValues::spacing, {gap, name});
    module->m_scrollPagePrefab = page;
    const auto dot = look::picture("Dot", menu->m_avatarItemDepot, 12);
    dot->setSprite(stage::loadAsset<stage::Sprite>("Textures/Ui/Circle"));
    module->m_pageIndicatorPrefab = dot->object();
    return module;
}

Ref<CompressPlayerListModule> addPlayerRow(const Ref<GameQuitMenu>& menu, const Ref<SceneObject>& parent, float width) {
    return addLine<CompressPlayerListModule>("PlayerRow", menu, parent, width);
}

Ref<TeamListModule> addSquadList(const Ref<GameQuitMenu>& menu, const Ref<SceneObject>& parent, float width) {
    return addLine<TeamListModule>("Squad", menu, parent, width);
}

} // namespace app
