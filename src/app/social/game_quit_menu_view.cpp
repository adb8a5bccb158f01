// What the game's menu is built from.
#include "app/screens/dialog_stack.h"
#include "app/screens/text_localization.h"
#include "app/social/faces.h"
#include "app/social/game_quit_menu.h"
#include "app/social/player_lists.h"
#include "app/social/squad_invitations.h"
#include "app/texts/localization_keys.h"
#include "audio/ui/ui_enable_panel_sfx.h"
#include "stage/scene/resources.h"

namespace app {

using namespace look;
using stage::RectTransform;
using stage::TextAnchor;
using stage::Vector2;

namespace {

// Lists and cards are made for this area, which is then made smaller.
constexpr Vector2 area{850, 581};
// The same numbers serve twice: they size the upper panels, and `height` takes them out of the
// whole area when the lower room panel is shown.
constexpr float cardHeight = 331, roomHeight = 205; // of what stands above the players
// Counted in `allButtons` and given to the row of votes itself, so that the sum of the column and
// what it holds stay equal.
constexpr float voteHeight = 64;

// Beside the buttons on a screen that lies on its side, else above them; no higher than they have to be.
class GameMenuShape : public stage::Script {
public:
    Ref<GameQuitMenu> menu;
    // Filled in by `addGameQuitMenu`; `arrange` uses them without asking whether they are set.
    Ref<RectTransform> card, header, modules, buttons;

    void onEnable() override { arrange(); }
    // The mode, the length of the list and the screen can all change without a call to this class,
    // so they are looked at in each frame. `arrange` returns early when nothing has changed.
    void onLateUpdate() override { arrange(); }

private:
    // Unscaled. Without a squad the list of players tells its own height. A private room swaps the
    // card of 331 for a panel of 205 and keeps the 250 below it: 581 - 331 + 205 = 455. The other
    // modes take the full 581.
    float height() const { // of the lists
        using enum GameQuitMenu::DisplayMode;
        if (menu->displayMode() == eNoTeam)
            return menu->m_extendPlayerListModule->component<ExtendPlayerListModule>()->height();
        return menu->displayMode() == ePrivateRoom ? area.y - cardHeight + roomHeight : area.y;
    }

    void arrange() {
        const Vector2 screen = object()->component<RectTransform>()->size();
        const float wanted = height();
        if (std::exchange(m_screen, screen) == screen && std::exchange(m_wanted, wanted) == wanted) return;
        // When the screen has changed, the condition above stops before its second exchange.
        // Without this line the old height would stay, and the next frame would arrange everything
        // once more.
        m_wanted = wanted;

        // Three buttons of 88 with 18 after each, and the votes: 3 * 106 + 64 = 382. This has to
        // agree with the spacing and the rows that `addGameQuitMenu` puts into the column.
        constexpr float padding = 32, gap = 28, headHeight = 72, side = 300, allButtons = 3 * (88 + 18) + voteHeight;
        // What the card needs in height beside its content: 64 of padding, 72 for the header and
        // 14 below it make 150.
        constexpr float around = 2 * padding + headHeight + gap / 2;
        const bool lies = screen.x > 1.25f * screen.y; // else too little is left beside the buttons
        const float widest = lies ? screen.x - 80 - 2 * padding - gap - side : screen.x - 40 - 2 * padding;
        // On a screen of 1600 by 720 the width allows 1128 / 850 = 1.33 and the height (720 - 48 -
        // 150) / 581 = 0.9, so 0.9 is taken. It divides by the full height and not by the wanted
        // one, so that faces keep their size when the mode changes. Upright, the lists never grow
        // beyond the size they are made for.
        const float scale = std::min(widest / area.x, lies ? (screen.y - 48 - around) / area.y : 1.f);
        const Vector2 lists{area.x * scale, wanted * scale};
        // Beside the lists the buttons still need their 382, however low the lists are; below them
        // both heights add up.
        const Vector2 inner = lies ? Vector2{lists.x + gap + side, std::max(lists.y, allButtons)}
                                   : Vector2{lists.x, lists.y + gap + allButtons};
        const Vector2 whole{inner.x + 2 * padding, inner.y + around};
        card->setSizeDelta(whole);
        // The scale above fits the lists alone. Buttons can still make the card too high: lying,
        // they need 382 + 150 = 532, so on a screen 480 high the whole card shrinks to 432 / 532 =
        // 0.81.
        card->object()->setLocalScale(stage::Vector3::one * std::min(1.f, (screen.y - 48) / whole.y));
        // 72 high, and 8 further up than the padding: from 24 to 96 below the upper edge.
        place(*header, {0, 1}, {padding, -padding - headHeight + 8}, {1, 1}, {-padding, -padding + 8});
        const float top = padding + headHeight + gap / 2;
        modules->setAnchoredPosition({padding, -top});
        // The modules keep the size of `area` and are only scaled, so nothing inside them has to
        // be laid out again.
        modules->object()->setLocalScale(stage::Vector3::one * scale);
        // Lying, the column starts after the lists and the gap, and ends at the right padding,
        // which leaves it exactly `side`. Upright, it is as wide as the lists.
        const float buttonsTop = lies ? top : top + lists.y + gap, left = lies ? padding + lists.x + gap : padding;
        place(*buttons, {0, 1}, {left, -buttonsTop - allButtons}, {1, 1}, {-padding, -buttonsTop});
    }

    Vector2 m_screen;
    float m_wanted = 0;

    DESCRIBE(GameMenuShape, menu, card, header, modules, buttons)
};

// Makes the pattern for the avatars, which the menu keeps as `m_playerAvatarItemPrefab`. The
// face's parent is what gets clicked, not the name.
Ref<PlayerAvatarItem> addAvatar(const Ref<SceneObject>& depot) {
    constexpr float side = 92;
    const auto object = part("Player", depot);
    object->component<RectTransform>()->setSizeDelta({side, side});
    const auto item = object->add<PlayerAvatarItem>();
    item->m_avatarImage = addFace("Face", object, side);
    item->m_button = pressable(item->m_avatarImage->object()->parent());
    item->m_name = label("Name", object, 22, Weight::regular, ink, TextAnchor::upperCenter);
    // A name wider than the face runs on over both sides instead of breaking into a second line.
    item->m_name->set(&stage::TextSettings::horizontal, stage::HorizontalWrap::overflow);
    // Hangs below the square, from 6 to 38 under its lower edge: lists must leave that room
    // between their rows.
    place(item->m_name->rect(), {0, 0}, {0, -38}, {1, 0}, {0, -6});
    return item;
}

// At the upper edge of the area, and hidden until its mode comes.
Ref<SceneObject> addPanel(const char* name, const Ref<SceneObject>& modules, float height, const Color& color) {
    // As wide as the area; only the height differs between the panels.
    const auto panel = plate(name, modules, color, 36);
    place(panel->rect(), {0, 1}, {0, -height}, {1, 1}, {0, 0});
    panel->object()->setActive(false);
    return panel->object();
}

// Each answer is 240 wide and 96 high, measured from the panel's lower left corner. With `left` at
// 310 and 570, the two leave 20 between them and 40 to the right edge.
Ref<stage::Button> addAnswer(const char* name, const Parent& panel, const char* key, float left, const Color& ground,
                             const Color& text) {
    const auto answer = button(name, panel, Emphasis::high);
    answer->object()->component<stage::Image>()->setColor(ground);
    labelOf(answer)->setColor(text);
    labelOf(answer)->set(&stage::TextSettings::maxSize, 34);
    localize(labelOf(answer), key);
    place(*answer->object()->component<RectTransform>(), {0, 0}, {left, 36}, {0, 0}, {left + 240, 132});
    return answer;
}

// Who wants the player in his squad.
Ref<InvitationModule> addInvitation(const Ref<GameQuitMenu>& menu, const Ref<SceneObject>& modules) {
    // Needs the menu's depot, where the pattern for the small faces is put, so it must be called
    // after the depot is made.
    const auto panel = addPanel("Invitation", modules, cardHeight, accent);
    const auto card = panel->add<InvitationModule>();
    card->m_gameQuitMenu = menu;
    card->m_snapShot = addSnapshot(panel);
    card->m_snapShot->setLocalScale(stage::Vector3::one * 2.3f);
    const auto faces = card->m_snapShot->component<RectTransform>();
    faces->setAnchor({0, 0.5f});
    faces->setAnchoredPosition({40, -115});
    card->m_snapshotAvatarPrefab = addSnapshotAvatar(menu->m_avatarItemDepot);

    constexpr float left = 310;
    card->m_slogan = label("Slogan", panel, 42, Weight::semiBold, paper, TextAnchor::lowerLeft);
    shrinkToFit(card->m_slogan, 24);
    place(card->m_slogan->rect(), {0, 1}, {left, -120}, {1, 1}, {-36, -40});
    const auto all = label("ViewAll", panel, 28, Weight::regular, {1, 1, 1, 0.8f}, TextAnchor::upperLeft);
    localize(all, AppLocalizationKey::KEY_VIEW_ALL_GROUP_INVITATION);
    // No plate lies behind this text: it is the button itself, and must catch the pointer.
    all->setRaycastTarget(true);
    place(all->rect(), {0, 1}, {left, -180}, {1, 1}, {-36, -128});
    card->m_viewAllInvitations = pressable(all->object());
    card->m_declineButton =
        addAnswer("Decline", panel, AppLocalizationKey::KEY_DECLINE, left, {0.36f, 0.56f, 0.98f, 1}, paper);
    card->m_acceptButton = addAnswer("Accept", panel, AppLocalizationKey::KEY_ACCEPT, left + 260, paper, accent);
    return card;
}

// The list is built elsewhere; here it gets its ground, padding and place. Its rows get 850 - 2 *
// 36 = 778, which is what the padding leaves between left and right.
Ref<TeamListModule> addSquad(const Ref<GameQuitMenu>& menu, const Ref<SceneObject>& modules) {
    constexpr float inset = 36;
    const auto list = addSquadList(menu, modules, area.x - 2 * inset);
    const auto& panel = list->object();
    fillPlate(panel, {0.91f, 0.945f, 1, 1}, 36);
    panel->component<stage::VerticalLayout>()->setPadding({int(inset), int(inset), 50, 0}); // as much as is left below
    list->m_title->setColor(accent);
    // Ends at 331 - 36 = 295, so it is 36 lower than the invitation that takes the same place in
    // another mode.
    place(*panel->component<RectTransform>(), {0, 1}, {0, -cardHeight + 36}, {1, 1}, {0, 0});
    // This one does not come from `addPanel`, so it has to be hidden here.
    panel->setActive(false);
    return list;
}

void addPrivateRoom(const Ref<GameQuitMenu>& menu, const Ref<SceneObject>& modules) {
    const auto panel = addPanel("PrivateRoom", modules, roomHeight, dark);
    const auto lock = plate("Lock", panel, {0.18f, 0.2f, 0.3f, 1}, 64);
    place(lock->rect(), {0, 0.5f}, {36, -64}, {0, 0.5f}, {164, 64});
    picture("Icon", lock->object(), 72)->setSprite(stage::loadAsset<stage::Sprite>("Textures/Ui/Lock"));
    menu->m_privateRoomModule = panel;
    menu->m_privateRoomName = label("Name", panel, 42, Weight::semiBold, paper, TextAnchor::lowerLeft);
    shrinkToFit(menu->m_privateRoomName, 24);
    // Both texts start 36 after the lock, which ends at 164, and stop 190 before the right edge.
    // The settings button begins at 156 from there, so a long name stays 34 away from it.
    place(menu->m_privateRoomName->rect(), {0, 0.5f}, {200, -8}, {1, 1}, {-190, -30});
    const auto kind = label("Kind", panel, 30, Weight::regular, softPaper, TextAnchor::upperLeft);
    localize(kind, "key_private_room");
    place(kind->rect(), {0, 0}, {200, 30}, {1, 0.5f}, {-190, -14});
    const auto settings = plate("RoomSettings", panel, paper, 30);
    place(settings->rect(), {1, 0.5f}, {-156, -60}, {1, 0.5f}, {-36, 60});
    menu->privateRoomSettingButton = pressable(settings->object());
    const auto gear = picture("Icon", settings->object(), 72);
    gear->setSprite(stage::loadAsset<stage::Sprite>("Textures/Ui/Gear"));
    gear->setColor(dark);
    // The picture covers the middle of the plate, and leaves the pointer to the plate, which is
    // the button.
    gear->setRaycastTarget(false);
}

// The column places its ways in the order in which they are added.
Ref<stage::Button> addWay(const char* name, const Ref<SceneObject>& buttons, Emphasis emphasis, const char* icon,
                          const char* key) {
    const auto way = button(name, buttons, emphasis);
    addIcon(way, icon);
    localize(labelOf(way), key);
    return way;
}

void addVotes(const Ref<GameQuitMenu>& menu, const Ref<SceneObject>& buttons) {
    constexpr float side = 64, gap = 12;
    const auto row = part("Votes", buttons);
    row->add<stage::LayoutElement>()->set(&stage::LayoutElementValues::preferredHeight, voteHeight);
    const auto question = label("Question", row, 26, Weight::regular, quietInk, TextAnchor::middleLeft);
    shrinkToFit(question, 16);
    localize(question, AppLocalizationKey::KEY_DO_YOU_LIKE_GAME);
    // Two thumbs of 64 with 12 before each take 152 on the right, and the question ends there.
    place(question->rect(), {0, 0}, {gap, 0}, {1, 1}, {-2 * (side + gap), 0});
    // `right` is the thumb's right edge, counted from that of the row: one lies from -140 to -76,
    // the other from -64 to 0.
    const auto vote = [&](const char* name, float right, float upwards) {
        const auto ground = plate(name, row, quiet, 20);
        place(ground->rect(), {1, 0.5f}, {right - side, -side / 2}, {1, 0.5f}, {right, side / 2});
        const auto thumb = picture("Thumb", ground->object(), 36);
        thumb->setSprite(stage::loadAsset<stage::Sprite>("Textures/Ui/Thumb"));
        thumb->setColor({0.72f, 0.75f, 0.8f, 1});
        thumb->setRaycastTarget(false);
        // With -1 the picture is mirrored both ways, which is half a turn: one thumb serves for up
        // and down.
        thumb->object()->setLocalScale({upwards, upwards, 1});
        const auto button = pressable(ground->object());
        button->setInteractable(false);
        return button;
    };
    menu->m_positive = vote("Like", -side - gap, 1);
    menu->m_negative = vote("Dislike", 0, -1);
}

} // namespace

// The order matters in places: the depot comes before the avatar pattern and the invitation, which
// both put something into it, and the modules before the lists that stand in them.
void addGameQuitMenu() {
    addScreen(DialogViewConst::GameQuitMenu.PrefabPath, [](const auto& root) {
        addVeil(root);
        root->template add<audio::UIEnablePanelSFX>();
        const auto menu = root->template add<GameQuitMenu>();
        const auto room = safe(root);
        const auto shape = room->template add<GameMenuShape>();
        const auto card = plate("Card", room, paper, 36);
        shape->menu = menu;
        shape->card = &card->rect();

        const auto head = part("Header", card->object());
        shape->header = head->template component<RectTransform>();
        menu->m_gameTitle = label("Title", head, 38, Weight::semiBold, ink, TextAnchor::middleLeft);
        shrinkToFit(menu->m_gameTitle, 16);
        place(menu->m_gameTitle->rect(), {0, 0}, {}, {1, 1}, {-76, 0});
        menu->m_closeButton = closeButton(head, ink);
        place(*menu->m_closeButton->object()->template component<RectTransform>(), {1, 0.5f}, {-56, -28}, {1, 0.5f},
              {0, 28});

        menu->m_avatarItemDepot = part("Depot", root);
        // What is parked in an inactive object is neither drawn nor clicked, so the patterns stay
        // out of sight.
        menu->m_avatarItemDepot->setActive(false);
        menu->m_playerAvatarItemPrefab = addAvatar(menu->m_avatarItemDepot);

        const auto modules = part("Modules", card->object());
        shape->modules = modules->template component<RectTransform>();
        shape->modules->setAnchor({0, 1});
        // `arrange` moves and scales the modules by their upper left corner. With another pivot,
        // scaling would shift them away from the header and the padding.
        shape->modules->setPivot({0, 1});
        shape->modules->setSizeDelta(area);
        menu->m_extendPlayerListModule = addPagedPlayers(menu, modules, area.x)->object();
        place(*menu->m_extendPlayerListModule->template component<RectTransform>(), {0, 0}, {}, {1, 1}, {});
        menu->m_compressPlayerListModule = addPlayerRow(menu, modules, area.x)->object();
        const auto row = menu->m_compressPlayerListModule->template component<RectTransform>();
        row->setAnchor({0.5f, 1});
        row->setPivot({0.5f, 1});
        // With the panels hidden as well, nothing is shown at first, which agrees with
        // `eNoModule`, the menu's initial mode.
        menu->m_extendPlayerListModule->setActive(false);
        menu->m_compressPlayerListModule->setActive(false);
        menu->m_teamListModule = addSquad(menu, modules);
        menu->m_InvitationModule = addInvitation(menu, modules);
        addPrivateRoom(menu, modules);

        const auto buttons = part("Buttons", card->object());
        shape->buttons = buttons->template component<RectTransform>();
        const auto column = buttons->template add<stage::VerticalLayout>();
        column->set(&stage::LineLayoutValues::spacing, 18);
        // The rows keep their own heights, as `allButtons` counts them. The three spaces between
        // four rows are the three times 18 in it.
        column->set(&stage::LineLayoutValues::childForceExpandHeight, false);
        using namespace AppLocalizationKey;
        menu->m_inviteButton = addWay("Friends", buttons, Emphasis::high, "Textures/Ui/Friends", KEY_INVITE_FRIENDS);
        menu->m_settingButton = addWay("Settings", buttons, Emphasis::low, "Textures/Ui/Gear", KEY_SETTING);
        menu->m_quitButton = addWay("Quit", buttons, Emphasis::low, "Textures/Ui/Leave", KEY_QUIT_2);
        addVotes(menu, buttons);
    });
}

} // namespace app
