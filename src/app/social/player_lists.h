// The players of a game in its menu: on pages that the player swipes through, or in a single row.
#pragma once
#include "stage/ui/pointer_events.h"
#include "stage/ui/scroll_view.h"
#include "stage/ui/text.h"

namespace app {

class GameQuitMenu;

// Lays its list out anew when it shows, when players come or go, and when the language changes.
class PlayerListModule : public stage::Script {
public:
    stage::Ref<GameQuitMenu> m_gameQuitMenu;
    stage::Ref<stage::SceneObject> m_avatarItemDepot; // for avatars that stand nowhere
    stage::Ref<stage::Text> m_title;
    stage::Ref<stage::SceneObject> m_content;

    virtual void UpdateLayout() = 0;
    void OnLanguageChange() { UpdateLayout(); }

    void onEnable() override;
    void onDisable() override;

protected:
    // One who came for another makes no difference to the number of players, but has no place yet.
    void follow(int players, int placed) {
        if (players != m_itemCount || players != placed) UpdateLayout();
    }
    void showTitle(int players) const;

    int m_itemCount = 0; // players at the last layout

    DESCRIBE(PlayerListModule, m_gameQuitMenu, m_avatarItemDepot, m_title, m_content)
};

class ExtendPlayerListModule : public PlayerListModule {
public:
    static constexpr int playersOnPage = 18;
    static constexpr float pageWidth = 744;
    static constexpr stage::Color indicatorOn{0.39607844f, 0.46666667f, 0.5254902f, 1},
        indicatorOff{0.80784315f, 0.8235294f, 0.8509804f, 1};

    // Copied for each page and its dot.
    stage::Ref<stage::SceneObject> m_scrollPagePrefab, m_pageIndicatorPrefab;
    stage::Ref<stage::SceneObject> m_scrollIndicator; // the row of dots
    stage::Ref<stage::LayoutElement> m_room;          // for as many rows as there are

    void UpdateLayout() override;
    float height() const; // with all that is shown, as long as it is not made smaller
    // Shows the nearest page as a whole.
    void OnScrollPointerUp();

    void onUpdate() override;

private:
    void makePages(int count);
    void makeDots();

    std::vector<stage::Ref<stage::SceneObject>> m_scrollPages;

    DESCRIBE(ExtendPlayerListModule, base(PlayerListModule), m_scrollPagePrefab, m_pageIndicatorPrefab,
             m_scrollIndicator, m_room)
};

class CompressPlayerListModule : public PlayerListModule {
public:
    void UpdateLayout() override;
    void onUpdate() override;

    DESCRIBE(CompressPlayerListModule, base(PlayerListModule))
};

// The player's squad.
class TeamListModule : public PlayerListModule {
public:
    void UpdateSquadName(const std::string& name);
    void UpdateLayout() override;

    void onUpdate() override;

private:
    void showTitle() const;

    std::string m_squadName;

    DESCRIBE(TeamListModule, base(PlayerListModule), m_squadName)
};

// On the scroll view: tells the list when the player lets go.
class ScrollPageManager : public stage::Script, public stage::EndDragHandler {
public:
    stage::Ref<ExtendPlayerListModule> m_extendPlayerListModule;

    void onEndDrag(stage::PointerData& data) override;

    DESCRIBE(ScrollPageManager, m_extendPlayerListModule)
};

// Into the game's menu, as wide as given. The first two list the menu's players.
stage::Ref<ExtendPlayerListModule> addPagedPlayers(const stage::Ref<GameQuitMenu>& menu,
                                                   const stage::Ref<stage::SceneObject>& parent, float width);
stage::Ref<CompressPlayerListModule> addPlayerRow(const stage::Ref<GameQuitMenu>& menu,
                                                  const stage::Ref<stage::SceneObject>& parent, float width);
// Its title and its row are placed by the caller.
stage::Ref<TeamListModule> addSquadList(const stage::Ref<GameQuitMenu>& menu,
                                        const stage::Ref<stage::SceneObject>& parent, float width);

} // namespace app
