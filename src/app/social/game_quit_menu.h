// The menu over a running game: who plays, the player's squad and who wants him in theirs, and the ways to friends,
// settings and out of the game.
#pragma once
#include "app/backend/graph_query.h"
#include "app/screens/dialog.h"
#include "app/social/ui_menu.h"
#include "foundation/event_bus.h"
#include "records/social_records.h"
#include <map>

namespace app {

class InvitationModule;
class PlayerAvatarItem;
class TeamListModule;

class GameQuitMenu : public BackDialog, public IGameQuitMenu {
public:
    struct PlayerInfo {
        std::string pid, numberID, name, avatarUrl;
    };
    enum class DisplayMode { eNoTeam, eNoTeamInvited, eTeamList, eNoModule, ePrivateRoom };

    // The one that is open, or none.
    static stage::Ref<GameQuitMenu> instance();
    static bool& m_isInvited(); // a squad wants the player, and he has not answered

    stage::Ref<stage::Text> m_gameTitle, m_privateRoomName;
    stage::Ref<stage::Button> m_closeButton, m_settingButton, m_quitButton, m_inviteButton, privateRoomSettingButton;
    stage::Ref<stage::Button> m_positive, m_negative; // whether he likes the game; nobody takes votes yet

    // What the modes show.
    stage::Ref<stage::SceneObject> m_extendPlayerListModule, m_compressPlayerListModule, m_privateRoomModule;
    stage::Ref<TeamListModule> m_teamListModule;
    stage::Ref<InvitationModule> m_InvitationModule;
    void SwitchDisplayMode(DisplayMode mode);
    DisplayMode displayMode() const { return m_currentDisplayMode; }

    // Of the players in the game and in the squad, by their ids. The lists place them; the depot keeps those that no
    // list shows.
    using Pool = std::map<std::string, stage::Ref<PlayerAvatarItem>>;
    Pool m_currentPlayersPool, m_squadMembersPool;
    stage::Ref<PlayerAvatarItem> m_playerAvatarItemPrefab;
    stage::Ref<stage::SceneObject> m_avatarItemDepot;
    // These are all, beside the player himself: newcomers get an avatar, and whoever is missing loses his.
    void SetCurrentPlayers(const std::vector<PlayerInfo>& players);
    void ClearCurrentPlayersPool() { clear(m_currentPlayersPool); }
    void ClearSquadMembersPool() { clear(m_squadMembersPool); }

    // Asks the backend for all that the menu shows.
    void RefreshModulesLayout();
    void OnRoomInfoReceived(const records::RoomInfo& room);
    void OnSquadInfoReceived(const std::optional<records::SquadInfo>& squad);
    void OnSquadInvitationReceived(const records::MyInviteInfoItem* invitation); // null: there is none any more
    static void ClearSquadInvitation();

    // Who may enter the room, and what it is called.
    records::PrivacyInfoWithEnum m_currentPrivacyInfo;
    std::string privacyRoomName;
    bool isHost = false;

    bool closeable = true; // by `OnBackEvent`
    bool OnBackEvent() override;
    void OnClose() { m_onCloseEvent(); }
    void OnQuit();
    void OnFriends();
    static void OnSettingClicked();
    static void OnPrivateRoomSettingClicked();

    // Tells the player, whether a menu is open or not.
    static void OnInviteErrors(foundation::EventUtil::Arguments arguments);

    void onWake() override;
    void onEnable() override;
    void onDisable() override;

private:
    // Reads one member of an answer. A refusal has none.
    using Reply = std::function<void(const stage::Json& value)>;
    std::function<void(GraphQuery::Status, const std::string&)> whenComplete(const char* member, Reply read);
    void add(Pool& pool, const PlayerInfo& player);
    void refill(Pool& pool, const std::vector<PlayerInfo>& players, const std::string& kept);
    static void clear(Pool& pool);

    void showWithoutSquad(); // but perhaps with an invitation to one
    void askForRoom(bool open);
    void OnGameReceived(const GraphQLResult<records::GameInfo>* result);

    DisplayMode m_currentDisplayMode = DisplayMode::eNoModule;
    stage::Running m_askingForSquad;
    stage::Running m_inviting; // asks whether the game is still the latest

    DESCRIBE(GameQuitMenu, m_gameTitle, m_privateRoomName, m_closeButton, m_settingButton, m_quitButton, m_inviteButton,
             privateRoomSettingButton, m_positive, m_negative, m_extendPlayerListModule, m_compressPlayerListModule,
             m_privateRoomModule, m_teamListModule, m_InvitationModule, m_playerAvatarItemPrefab, m_avatarItemDepot)
};

// Shows the player's card when it is clicked.
class PlayerAvatarItem : public stage::Script {
public:
    stage::Ref<stage::Image> m_avatarImage;
    stage::Ref<stage::Button> m_button;
    stage::Ref<stage::Text> m_name;

    void Initialize(const GameQuitMenu::PlayerInfo& player);
    void OnAvatarClicked();
    const std::string& GetPID() const { return m_player.pid; }

    void onWake() override;

private:
    GameQuitMenu::PlayerInfo m_player;

    DESCRIBE(PlayerAvatarItem, m_avatarImage, m_button, m_name)
};

void addGameQuitMenu();

} // namespace app
