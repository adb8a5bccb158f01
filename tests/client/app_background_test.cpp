/*
 * Checks when the app's background can be seen and which picture it carries. It stays hidden until
 * a first game has ended, shows between games and hides again when one runs. The picture follows
 * the shape of the screen.
 */
#include "client/app_background.h"
#include "settings/runtime_value.h"
#include "stage/scene/scenes.h"
#include "stage/ui/start.h"
#include "support/picture.h"
#include "ui/small_scripts.h"

TEST_F(PictureTest, TheAppHasABackgroundFromOneGameToTheNext) {
    stage::startUi(app);
    client::addAppBackground();
    const auto background = stage::findComponent<ui::UiResolutionAdaptor>();
    const auto shown = [&](stage::Int2 screen) {
        platform.screen.resize(screen);
        // The new size and the running state are taken up in the frames that follow, not at once.
        step(2);
        return background->object()->active() ? background->m_image->sprite()->texture()->name : "";
    };
    EXPECT_EQ(shown({1560, 720}), "");
    settings::runtimeValue().setRunning(true);
    EXPECT_EQ(shown({1560, 720}), "");
    settings::runtimeValue().setRunning(false);
    EXPECT_EQ(shown({1560, 720}), "StartScreen");
    EXPECT_EQ(shown({720, 1560}), "StartScreenUpright");
    settings::runtimeValue().setRunning(true);
    EXPECT_EQ(shown({720, 1560}), "");
}
