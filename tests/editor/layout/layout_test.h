// A page of a game on a screen of 2000 x 1000 pixels, which are its units, with a creator who has a mouse.
#pragma once
#include "editor/layout/ui_drag_operation.h"
#include "editor/layout/ui_editor_manager.h"
#include "editor/start.h"
#include "settings/setting.h"
#include "ui/sandbox/sandbox_ui_test.h"
#include "ui/sandbox/ui_event_proxy.h"

class LayoutTest : public SandboxUiTest {
protected:
    LayoutTest() {
        settings::setting().OnlyPlayer = false;
        editor::startEditor(app);
        ui::addEventSystem();
        onCall("sendSelectUiObject",
               [this](const standin::Arguments& given) { reported.push_back(listOf<int>(given[0], given[1])); });
        engine->set(
            engine->get(nullptr, "ssMirelApi._instance").as<void*>(), "getSandboxKeyState",
            [this](const standin::Arguments& key) { return standin::Value(heldKey == key[0].as<int>() ? 1 : 0); });
        frame();
    }

    // A frame as the app has it: first the device, then the engine.
    void frame(int frames = 1) {
        while (frames-- > 0) {
            step();
            foundation::SandboxBehaviourManager::Instance().Update();
        }
    }

    // Shows the world; its first page or sign is edited.
    void edit(standin::Thing& root, std::vector<standin::Thing*> widgets) {
        world.show();
        frame();
        const standin::ssMirelApiCallbacks& host = engine->callbacks().ssMirelApi;
        host.changeToUIEditorMode(api, true);
        root.set("api_getIsCurEditUiRootChild", true);
        host.uiEditorModeSelectEditUi(api, root.entity, idOf(root));
        host.setCurrentEditUi(api, idOf(root));
        std::vector<int> ids;
        for (standin::Thing* const widget : widgets) ids.push_back(idOf(*widget));
        call.updateCurEditUiDictionary(api, int(ids.size()), ids.data());
        frame(2);
        reported.clear();
        engine->forgetCalls();
    }

    void point(stage::Vector2 place) {
        platform.input.movePointer(place);
        frame();
    }
    void press(stage::Key key = stage::Key::leftButton) {
        platform.input.press(key);
        frame();
    }
    void lift(stage::Key key = stage::Key::leftButton) {
        platform.input.release(key);
        frame();
    }
    void click(stage::Vector2 place) {
        point(place);
        press();
        lift();
    }
    // In steps of a frame each; the button stays down.
    void drag(stage::Vector2 from, stage::Vector2 to, int steps = 1) {
        point(from);
        press();
        for (int i = 1; i <= steps; ++i) point(from + (to - from) * (float(i) / float(steps)));
    }

    // As at ten pictures a second: all of the way and the release come in one frame, and what the hand does then.
    void fling(stage::Vector2 from, stage::Vector2 to) {
        point(from);
        press();
        platform.input.movePointer(to);
        platform.input.release(stage::Key::leftButton);
        point(to + stage::Vector2{30, 20});
    }

    // What the engine heard since the last question of members whose names begin so, without their objects.
    std::vector<std::string> heard(std::string_view only) {
        std::vector<std::string> found;
        for (const auto& call : engine->calls()) {
            const std::string text = call.text.substr(call.text.rfind('.', call.text.find(' ')) + 1);
            if (text.starts_with(only)) found.push_back(text);
        }
        engine->forgetCalls();
        return found;
    }

    editor::UiEditorManager& layout() const { return *editor::UiEditorManager::Instance(); }

    int heldKey = 0;                        // as the engine says
    std::vector<std::vector<int>> reported; // selections
    standin::Thing& page = standin::page(world);
};
