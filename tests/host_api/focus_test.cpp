/*
 * Checks that the engine's updateUiFocus callback moves the selection of the event system:
 * switching on selects the widget, switching off clears the selection only if that widget holds
 * it.
 */
#include "host_api/start.h"
#include "native/engine/builders/controls.h"
#include "stage/ui/event_system.h"
#include "ui/sandbox/sandbox_ui_test.h"
#include "ui/sandbox/ui_event_proxy.h"

TEST_F(SandboxUiTest, TheEngineChoosesTheWidgetThatHasTheFocus) {
    host_api::startHostApi(app);
    ui::addEventSystem();
    const standin::Thing& page = standin::page(world);
    const standin::Thing& name = standin::inputField(world, page, {0, 0, 400, 80}, "Name", {});
    const standin::Thing& other = standin::inputField(world, page, {0, 100, 400, 80}, "Place", {});
    world.show();
    const auto focus = [&](int id, bool on) {
        engine->callbacks().ssMirelApi.updateUiFocus(api, id, on);
        return stage::EventSystem::current()->selected();
    };
    EXPECT_EQ(focus(idOf(name), true), object(name));
    EXPECT_EQ(focus(idOf(other), false), object(name)) << "only its own";
    // An id that no widget has leaves the selection where it was.
    EXPECT_EQ(focus(12345, true), object(name));
    EXPECT_EQ(focus(idOf(name), false), nullptr);
}
