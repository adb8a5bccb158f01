// The lobby in the first scene, as whoever leads players there will wire it.
#include "app/backend/login_manager.h"
#include "app/lobby/main_city_manager.h"
#include "app/lobby/main_city_menu.h"
#include "app/play/play_flow_test.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/global_gameobject.h"
#include "app/social/ui_menu.h"
#include "settings/setting.h"

namespace {

using namespace ::app;
using enum MainCityManager::eStates;

class LobbyInTheClient : public PlayFlowTest {
protected:
    LobbyInTheClient() {
        backend.rooms.lobby = "hill";
        host::SandboxManager& host = sandbox();
#define EVENT(code, Class, Base, handler) handOn(host.handler);
        SANDBOX_EVENTS(EVENT)
#undef EVENT
        LoginManager::Instance()->onLogoutFinishEvent.add({lobby, &MainCityManager::OnLogout});
        lobby->OnLoginSuccess();
    }
    template <class Event> void handOn(stage::Event<const Event&>& handler) {
        handler.add(
            [lobby = lobby](const Event& event) { lobby->OnPlayGameEvent(event.eventType, event.arg0, event.gameID); });
    }
    void engineSays(host::eEventType type) {
        engine->post(standin::PlayEvent{int(type)});
        wait(0.2);
    }
    void enter() {
        lobby->StartMainCity();
        wait(1);
        engineSays(host::eEventType::kDownloadGameSuccess);
        engineSays(host::eEventType::kLoadGameSuccess);
        engineSays(host::eEventType::kPlayGameSuccess);
    }

    const stage::Ref<MainCityManager> lobby = addMainCity(app::GlobalGameobject::MenuCanvas()->object());
};

TEST_F(LobbyInTheClient, HasNoMenuOfGamesAndEndsWithTheLogin) {
    for (int i = 0; i < 2; ++i) {
        enter();
        EXPECT_EQ(lobby->state(), kPlaying);
        EXPECT_TRUE(sandbox().isPlayMainCity);
        app::UIMenu::instance()->triggerMenu();
        EXPECT_FALSE(DialogStack::Instance().TryPop(DialogViewConst::GameQuitMenu));
        app::UIMenu::instance()->triggerMenu();

        story();
        LoginManager::Instance()->onLogoutFinishEvent();
        wait(1);
        EXPECT_EQ(lobby->state(), kIdle);
        EXPECT_FALSE(sandbox().isPlayMainCity || sandbox().hasGame);
        EXPECT_THAT(story(), testing::Contains("engine quitCurrentGame"));
    }
}

TEST_F(LobbyInTheClient, TheMenuAloneIsThereWhereItIsSwitchedOff) {
    settings::setting().DisableMainCityLoad = true;
    lobby->StartMainCity();
    wait(1);
    EXPECT_TRUE(lobby->m_mainCityMenu->object()->activeSelf());
    EXPECT_THAT(backend.requests, testing::Not(testing::Contains("mainCity")));
    LoginManager::Instance()->onLogoutFinishEvent();
    EXPECT_FALSE(lobby->m_mainCityMenu->object()->activeSelf());
}

} // namespace
