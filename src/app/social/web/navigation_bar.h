// The bar below the player hub's web pages: five items, each of which opens a page. It stands where the client shows
// these pages itself.
#pragma once
#include "app/backend/graphql_operations.h"
#include "stage/core/event.h"
#include "stage/scene/script.h"
#include "stage/ui/image.h"

namespace app {

class NavigationBar : public stage::Script {
public:
    // The first one in the scene; there may be none.
    static stage::Ref<NavigationBar> instance();

    // The items' numbers and pages; some differ by region.
    static constexpr int RecommendItem = 0, MessageItem = 1;
    static int FriendListItem();
    static int CommunityItem();
    static int PersonalItem();
    static constexpr std::string_view gamesPage = "/home/games?index", gamesPageV2 = "/home/games",
                                      myPersonalHome = "/personalHome?self", friendList = "/friend?index",
                                      friendListV2 = "/friend";
    static std::string_view communityHome();
    static std::string_view communityHomeV2();

    // Whether there should be a bar. Native screens and web pages keep a copy each while they hide it.
    struct Existence {
        int height = 0; // of the bar, in pixels, as the pages say
        bool m_currentExistence = false;
        bool m_savedExistence = false, haveVisibleBackup = false;
        bool m_savedExistenceWeb = false;
    };
    static Existence& existence();
    static void SetNavigation(bool status) { existence().m_currentExistence = status; }
    static void SaveExistence(); // warns when there is a copy already, and takes one all the same
    static void RestoreExistence();
    static void SaveExistenceWeb() { existence().m_savedExistenceWeb = existence().m_currentExistence; }
    static void RestoreExistenceWeb() { SetNavigation(existence().m_savedExistenceWeb); }

    // An item was pressed. The page opens unless `changeRoute` is off, which mutes one press.
    bool changeRoute = true;
    void DisplayRecommend() { press(RecommendItem, gamesPage); }
    void DisplayFriendList() { press(FriendListItem(), friendList); }
    void DisplayCommunity() { press(CommunityItem(), communityHome()); }
    void DisplayPersonal() { press(PersonalItem(), myPersonalHome); }
    void DisplayMessage(const std::string& px); // with the bar's height, else a format error
    bool IsMessageOpen() const { return m_currentState == MessageItem; }

    void DisplayPostDetail(const std::string& postId) { showPost(postId); }
    void DisplayPostComment(const std::string& id) { showPost(id); }
    static void SetNavigationHeight(const std::string& heightInPx);

    // The pages mark the current item and count what is new by themselves.
    static void SetNavigationItem(int /*item*/) {}
    static void SetNavigationItemByUrl(std::string_view url);
    static void NavigationMask(bool /*visible*/) {}
    static void OnStartCheckMomentQuery() {}
    static void OnStopCheckMomentQuery() {}

    struct CountInfo {
        std::int32_t totalCount = 0;
        DESCRIBE(CountInfo, totalCount)
    };
    struct PageInfo { // the answer
        CountInfo pageInfo;
        DESCRIBE(PageInfo, pageInfo)
    };
    static QueryData CreateMomentCountQuery();

    MEMBER_ENUMERATION(BrowserEventType, kDisplayHomepage, kDisplaySetting, kDisplayPersonal)
    stage::Event<BrowserEventType> browserEvent;

    stage::Ref<stage::Image> m_navigationMask; // lies over the bar until it starts
    void onStart() override;

private:
    void press(int item, std::string_view route);
    void showPost(const std::string& id);

    int m_currentState = RecommendItem;

    DESCRIBE(NavigationBar, m_navigationMask)
};

} // namespace app
