// The menu over a running game: who plays, and the ways to the settings and out of the game.
#pragma once
#include "app/screens/dialog.h"
#include "ui/ui_menu.h"
#include <map>

namespace app {

class PlayerAvatarItem;

class GameQuitMenu : public BackDialog, public ui::IGameQuitMenu {
public:
    struct PlayerInfo {
        std::string pid, numberID, name, avatarUrl;
    };

    stage::Ref<stage::Text> m_gameTitle;
    stage::Ref<stage::Button> m_closeButton, m_settingButton, m_quitButton;
    stage::Ref<stage::SceneObject> m_extendPlayerListModule; // there is something to list

    // Of the players in the game, by their ids. The lists place them; the depot keeps those that no list shows.
    std::map<std::string, stage::Ref<PlayerAvatarItem>> m_currentPlayersPool;
    stage::Ref<PlayerAvatarItem> m_playerAvatarItemPrefab;
    stage::Ref<stage::SceneObject> m_avatarItemDepot;
    // These are all: newcomers get an avatar, and whoever is missing loses his.
    void SetCurrentPlayers(const std::vector<PlayerInfo>& players);

    void onWake() override;
    void onEnable() override;
    bool OnBackEvent() override;
    void OnClose() { m_onCloseEvent(); }
    void OnQuit();
    void OnSettingClicked();

private:
    DESCRIBE(GameQuitMenu, m_gameTitle, m_closeButton, m_settingButton, m_quitButton, m_extendPlayerListModule,
             m_playerAvatarItemPrefab, m_avatarItemDepot)
};

// Shows the player's card when it is clicked.
class PlayerAvatarItem : public stage::Script {
public:
    stage::Ref<stage::Image> m_avatarImage;
    stage::Ref<stage::Button> m_button;

    void Initialize(const GameQuitMenu::PlayerInfo& player);
    void OnAvatarClicked();
    const std::string& GetPID() const { return m_player.pid; }

    void onWake() override;

private:
    void OnDownloadTextureReturn(const stage::Asset<stage::Texture>& texture);

    GameQuitMenu::PlayerInfo m_player;

    DESCRIBE(PlayerAvatarItem, m_avatarImage, m_button)
};

void addGameQuitMenu();

} // namespace app
