/*
 * Leads the player hub's loading screen through start, loading and running, and checks that its
 * root is shown only until the game runs and that its slider follows the progress.
 */
#include "app/play/player_hub_ui.h"
#include "stage/scene/scenes.h"
#include "stage/ui/control_factory.h"
#include "stage/ui/start.h"
#include "support/app.h"

namespace {

class PlayerHubUi : public AppTest {};

TEST_F(PlayerHubUi, ShowsWhileAGameLoads) {
    stage::startUi(app);
    const auto root = stage::newObject("root");
    root->setActive(false);
    const auto screen = stage::newObject("screen")->add<::app::MirelPCPlayerHubUI>();
    screen->m_uiRoot = root;
    screen->m_progressSlider = stage::makeSlider(root);

    ::app::PlayerHUBUIBase& ui = *screen;
    // The slider still stands at 0.5 when the second game starts, so this round shows that
    // OnGameStart sets it back to 0.
    for (int game = 0; game < 2; ++game) {
        ui.OnGameStart();
        EXPECT_TRUE(root->active());
        EXPECT_EQ(screen->m_progressSlider->value(), 0);
        ui.OnGameLoading(0.5f);
        EXPECT_EQ(screen->m_progressSlider->value(), 0.5f);
        ui.OnGameRunning();
        EXPECT_FALSE(root->active());
    }
}

} // namespace
