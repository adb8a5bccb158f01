/*
 * Checks the stacking of the app's screens: from the game menu to the upper web canvas each lies
 * above the one before, and the lowest above ui::UiCanvasImpl::Top. All of them hang below one
 * root, which exists once client::addGlobalUi() has run.
 */
#include "app/screens/global_gameobject.h"
#include "client/global_ui.h"
#include "stage/ui/canvas.h"
#include "stage/ui/start.h"
#include "support/app.h"

using namespace stage;
using app::GlobalGameobject;

TEST_F(AppTest, theAppsScreensLieAboveTheGame) {
    startUi(app);
    EXPECT_THROW(GlobalGameobject::UIRoot(), NullReference);
    client::addGlobalUi();
    step();
    int before = ui::UiCanvasImpl::Top; // of signs in the world
    for (const auto& canvas :
         {GlobalGameobject::GameMenuCanvas(), GlobalGameobject::MenuCanvas(), GlobalGameobject::DialogCanvas(),
          GlobalGameobject::InvitationRoot()->componentAbove<Canvas>(),
          GlobalGameobject::ToastRoot()->component<Canvas>(), GlobalGameobject::WebCanvas(),
          GlobalGameobject::WebUpCanvas()}) {
        SCOPED_TRACE(canvas->object()->name);
        EXPECT_TRUE(canvas->isRoot() && canvas->isOverlay());
        EXPECT_GT(canvas->sortingOrder(), before);
        // The bound moves up with the list, so two canvases of equal order fail too.
        before = canvas->sortingOrder();
        EXPECT_TRUE(canvas->object()->isWithin(*GlobalGameobject::UIRoot()));
    }
    // The root is that of the latest GlobalGameobject, so one that comes with another scene takes
    // over.
    const auto later = newObject("another scene's")->add<GlobalGameobject>();
    later->m_UIRoot = later->object();
    EXPECT_EQ(GlobalGameobject::UIRoot(), later->object());
}
