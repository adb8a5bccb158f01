/*
 * Runs the menu over a game and builds its template. The buttons and the back event lead to the
 * close and quit events or to the settings dialog. SetCurrentPlayers keeps a pool with one avatar
 * for each player id, reusing those it has, copying a prototype for newcomers and destroying the
 * rest. Each avatar loads its own picture and opens the player's dialog on a click. The template
 * must supply the prototype, the depot and the list module before players are set.
 */
#include "app/screens/game_quit_menu.h"
#include "app/backend/texture_manager.h"
#include "app/play/player_hub_manager.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/look.h"
#include "app/screens/player_lists.h"
#include "app/screens/text_localization.h"
#include "app/shell/native_dialog_helper.h"
#include "app/texts/localization_keys.h"
#include "foundation/event_bus.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "stage/ui/soft_mask.h"

namespace app {

void GameQuitMenu::onWake() {
    m_closeButton->clicked.add({this, &GameQuitMenu::OnClose});
    m_settingButton->clicked.add({this, &GameQuitMenu::OnSettingClicked});
    m_quitButton->clicked.add({this, &GameQuitMenu::OnQuit});
}
void GameQuitMenu::onEnable() {
    BackDialog::onEnable();
    const auto game = PlayerHubManager::Instance()->currentGame();
    // Read anew whenever the menu is enabled, since the game may have changed meanwhile. Without a
    // game, or for one without a name, the title is empty.
    m_gameTitle->setText(game ? game->name.value_or("") : "");
}
bool GameQuitMenu::OnBackEvent() {
    OnClose();
    return true;
}
void GameQuitMenu::OnQuit() {
    foundation::EventUtil::Broadcast(foundation::EventUtil::EventType::kRemoveTeleportImage);
    // The menu is already inactive when the quit event goes out, so its handlers don't find it
    // open.
    object()->setActive(false);
    m_onQuitGameEvent();
}
void GameQuitMenu::OnSettingClicked() { DialogStack::Instance().Push(DialogViewConst::SettingDialog); }

void GameQuitMenu::SetCurrentPlayers(const std::vector<PlayerInfo>& players) {
    // The old pool moves aside and each player still present is taken out of it, so what remains
    // has left. With avatars for a and b and the new list b, c: b's moves over, c gets a copy, and
    // a's stays in before and is destroyed.
    auto before = std::exchange(m_currentPlayersPool, {});
    for (const PlayerInfo& player : players) {
        // For an id not met yet in this call, this inserts a null reference. One that is already
        // set therefore means that the id came earlier in the list.
        auto& item = m_currentPlayersPool[player.pid];
        if (item) continue; // he is listed twice
        // extract removes the entry from before, which saves the avatar from the loop below. It
        // isn't initialized again and keeps the data and picture it has.
        if (const auto known = before.extract(player.pid)) {
            item = known.mapped();
            continue;
        }
        item = stage::copy(m_playerAvatarItemPrefab->object(), m_avatarItemDepot)->component<PlayerAvatarItem>();
        item->Initialize(player);
    }
    for (const auto& [pid, item] : before) stage::destroy(item->object());
    m_extendPlayerListModule->setActive(!players.empty());
}

void PlayerAvatarItem::onWake() { m_button->clicked.add({this, &PlayerAvatarItem::OnAvatarClicked}); }

void PlayerAvatarItem::Initialize(const GameQuitMenu::PlayerInfo& player) {
    m_player = player;
    // The download may end after the avatar has been destroyed, so the callback holds a reference
    // and tests it before use.
    TextureManager::Instance()->StartDownloadTexture(player.avatarUrl,
                                                     [item = stage::Ref(this)](const auto&, const auto& texture) {
                                                         if (item) item->OnDownloadTextureReturn(texture);
                                                     });
}
void PlayerAvatarItem::OnDownloadTextureReturn(const stage::Asset<stage::Texture>& texture) {
    // The image starts out fully transparent in addAvatar. White makes it visible, untinted, over
    // the drawn face.
    m_avatarImage->setSprite(stage::makeAsset<stage::Sprite>(texture, stage::SpriteValues{.pivot = {}, .border = {}}));
    m_avatarImage->setColor(stage::Color::white);
}
void PlayerAvatarItem::OnAvatarClicked() { NativeDialogHelper::showPlayerDialog(m_player.pid); }

namespace {

// A face that stands for everybody, until the player's own picture covers it.
stage::Ref<PlayerAvatarItem> addAvatar(const stage::Ref<stage::SceneObject>& parent) {
    constexpr float side = 92;
    const auto circle = [](const char* name, const auto& parent, const stage::Color& color, float size, float y) {
        const auto image = look::picture(name, parent, size);
        image->setSprite(stage::loadAsset<stage::Sprite>("Textures/Ui/Circle"));
        image->setColor(color);
        image->rect().setAnchoredPosition({0, y});
        return image;
    };
    const auto ground = circle("Avatar", parent, look::quiet, side, 0);
    const auto& object = ground->object();
    object->template add<stage::SoftMask>();
    // Head and shoulders: the small circle reaches from -5 to 29, the large one has its top at -9.
    // The latter extends to -79, far below the ground's edge at -46, and the mask cuts that off.
    // Neither takes clicks, which are for the button on the ground.
    for (const auto& [size, y] : {std::pair(34.f, 12.f), {70.f, -44.f}})
        circle("Face", object, {0.72f, 0.75f, 0.8f, 1}, size, y)->setRaycastTarget(false);
    const auto item = object->template add<PlayerAvatarItem>();
    item->m_button = object->template add<stage::Button>();
    item->m_avatarImage = look::part("Picture", object)->template add<stage::Image>();
    item->m_avatarImage->rect().stretch();
    item->m_avatarImage->setColor({1, 1, 1, 0});
    item->m_avatarImage->setRaycastTarget(false);
    return item;
}

} // namespace

void addGameQuitMenu() {
    look::addScreen(DialogViewConst::GameQuitMenu.PrefabPath, [](const auto& root) {
        const auto card = look::dialogCard(root, 680);
        const auto menu = root->template add<GameQuitMenu>();

        const auto header = look::header(card);
        menu->m_gameTitle = header.title;
        menu->m_closeButton = header.close;

        menu->m_avatarItemDepot = look::part("Depot", root);
        // Inactive, so that neither the prototype built in it nor the avatars that no list shows
        // can be seen.
        menu->m_avatarItemDepot->setActive(false);
        menu->m_playerAvatarItemPrefab = addAvatar(menu->m_avatarItemDepot);
        menu->m_extendPlayerListModule = addPagedPlayers(menu, card, 600)->object();
        // Hidden until SetCurrentPlayers gets at least one player.
        menu->m_extendPlayerListModule->setActive(false);

        const auto buttons = look::buttonRow(card);
        menu->m_settingButton = look::button("Settings", buttons, look::Emphasis::low);
        menu->m_quitButton = look::button("Quit", buttons, look::Emphasis::high);
        localize(look::labelOf(menu->m_settingButton), AppLocalizationKey::KEY_SETTING);
        localize(look::labelOf(menu->m_quitButton), AppLocalizationKey::KEY_QUIT_2);
    });
}

} // namespace app
