// A creator with quick hands, in games that change below them and follow each other.
#include "layout_test.h"
#include "native/engine/builders/controls.h"
#include "settings/runtime_value.h"
#include "stage/core/random.h"
#include "stage/ui/image.h"
#include "stage/ui/mask.h"
#include "support/log_recorder.h"
#include "ui/sandbox/ui_panel.h"

namespace {

using stage::Color;
using stage::Key;
using stage::Vector2;

// The parameter is the seed, and each choice comes from number(), so a run that failed can be
// played again with the same seed. One more draw anywhere changes what follows it.
class RandomCreator : public LayoutTest, public testing::WithParamInterface<int> {
protected:
    // The end itself is not drawn: number(3) gives 0, 1 or 2, as the indices below need.
    int number(int end) { return random.between(0, end); }

    struct Game {
        explicit Game(standin::Control& engine) : world(engine) {}
        standin::World world;
        standin::Thing& page = standin::page(world);
        standin::Thing& panel =
            standin::panel(world, page, {1000, 100, 600, 600}, standin::eScrollBarType::Vertical, 900);
        standin::Thing& sign = standin::sign(world, {500, 250}).at({0, 0, 2});
        std::vector<standin::Thing*> widgets = {&panel};
    };

    void begin() {
        game.emplace(engine);
        game->world.camera().at({0, 0, -2});
        standin::Thing* const parents[] = {&game->page, &game->panel, &game->sign};
        for (int i = 0; i < 8; ++i) {
            const stage::Rect place{float(number(800)), float(number(800)), float(number(300)), float(number(300))};
            const standin::Thing& parent = *parents[number(3)];
            game->widgets.push_back(number(2) ? &standin::picture(game->world, parent, place, Color::white)
                                              : &standin::joystick(game->world, parent, place, Color::white));
            game->widgets.back()->set("api_getAngle", double(90 * number(4)));
        }
        game->world.show();
        chooseRoot(game->page);
    }

    // Flags exactly one of the two roots, then tells the host. The list names the widgets of both
    // roots, whichever is chosen.
    void chooseRoot(standin::Thing& root) {
        for (standin::Thing* const each : {&game->page, &game->sign})
            each->set("api_getIsCurEditUiRootChild", each == &root);
        host.uiEditorModeSelectEditUi(api, root.entity, idOf(root));
        host.setCurrentEditUi(api, idOf(root));
        call.updateCurEditUi(api, idOf(root));
        std::vector<int> ids;
        for (standin::Thing* const widget : game->widgets) ids.push_back(idOf(*widget));
        call.updateCurEditUiDictionary(api, int(ids.size()), ids.data());
    }

    // The list is not empty, because the panel is in it from the start and case 7 below spares it.
    standin::Thing& any() { return *game->widgets[std::size_t(number(int(game->widgets.size())))]; }

    // One of 24 things, of which 13 to 23 fall to the default: in 11 steps of 24 just the held key
    // is drawn anew.
    void changeSomething() {
        standin::Thing& any = this->any();
        standin::Thing& root = number(2) ? game->page : game->sign;
        switch (number(24)) {
        case 0:
            return host.changeToUIEditorMode(api, number(3) > 0);
        case 1:
            return host.changeToScreenShowMode(api, number(4) == 0);
        case 2:
            return chooseRoot(root);
        case 3:
            root.set("api_getScale", 0.25f * float(number(12)));
            return;
        case 4:
            return host.uiEditorModeSelectObj(api, any.entity, idOf(any), number(2));
        case 5:
            // Beginning and ending are drawn apart, so a drag can begin twice or end without
            // having begun.
            return host.uiEditorBeginDragResource(api, idOf(any));
        case 6:
            return host.uiEditorEndDragResource(api);
        case 7:
            if (&any == &game->panel) return host.uiEditorModeSelectEditUi(api, any.entity, idOf(any));
            release(any);
            // It has to leave the list at once, or a later step would choose a widget that is
            // gone.
            std::erase(game->widgets, &any);
            return;
        case 8:
            return app.setFocused(number(4) > 0);
        case 9:
            host.resetCanvasScale(api);
            return host.resetCanvasPosition(api);
        case 10:
            return settings::runtimeValue().setRunning(number(8) == 0);
        case 11: // the creator takes back what he did
            return game->world.changed(any);
        case 12:
            // Goes on for one draw in four, so a new game comes about once in 96 steps. begin()
            // destroys the old one, and both references above with it, hence the return.
            if (number(4)) return;
            game->world.release();
            return begin();
        default:
            constexpr Key keys[] = {Key(), Key(), Key::leftShift, Key::leftControl};
            heldKey = int(keys[number(4)]);
        }
    }

    const standin::ssMirelApiCallbacks& host = engine->callbacks().ssMirelApi;
    stage::Random random{std::uint64_t(GetParam())};
    std::optional<Game> game;
};

TEST_P(RandomCreator, HarmsNothing) {
    platform.screen.resize({400, 200}); // quickly drawn
    begin();
    host.changeToUIEditorMode(api, true);
    const LogRecorder log;
    constexpr Key others[] = {Key::middleButton, Key::space};
    for (int i = 0; i < 400; ++i) {
        changeSomething();
        const Key key = number(8) ? Key::leftButton : others[number(2)];
        // The left button goes down in 3 steps of 9, up in 2 and stays as it is in 4. The other
        // keys go up whenever they are drawn and not pressed. The frame inside point() below is
        // the first to see it.
        if (number(3) == 0)
            platform.input.press(key);
        else if (number(3) == 0 || key != Key::leftButton)
            platform.input.release(key);
        // Mostly small ways, else to a side, a corner or the middle of something.
        const Vector2 part{float(number(3)) / 2, float(number(3)) / 2};
        // Asked after the change, which may have released widgets; it can be empty, and then the
        // pointer just takes a small step.
        const editor::Widget there = widget(any());
        const Vector2 step{float(number(20) - 10), float(number(20) - 10)};
        point(number(5) || !there ? platform.input.pointer() + step : editor::onScreen(editor::rectOf(there), part));
        for (const std::string& line : log.lines) ASSERT_TRUE(line.starts_with("3 ")) << i << ": " << line;
    }
    // Whatever the last step left open is ended here, so that the checks below find the editor at
    // rest.
    host.uiEditorEndDragResource(api);
    host.changeToUIEditorMode(api, false);
    frame();
    EXPECT_EQ(layout().selection->SelectedCount(), 0);
    for (const auto& graphic : ui::UiRuntime::Instance()->IdeCanvasPanel->componentsBelow<stage::Graphic>())
        EXPECT_FALSE(graphic->enabled()) << graphic->object()->name;
    // Nothing in this test forgets calls, so these are the calls of the whole run. A scale or a
    // size of 0 that someone divides by would show as one of the two.
    for (const auto& call : engine->calls())
        EXPECT_TRUE(call.text.find("nan") == std::string::npos && call.text.find("inf") == std::string::npos)
            << call.text;
    for (const auto& [begin, end] :
         {std::pair{"beginMirelDrag", "endMirelDrag"}, {"onBeginAnchorsDrag", "onEndAnchorsDrag"}}) {
        int open = 0;
        // A begin adds 1 and an end takes 1 away: two begins in a row give 2 and an end without
        // its begin gives -1, and both fail.
        for (const auto& call : engine->calls()) {
            open += int(call.name.ends_with(begin)) - int(call.name.ends_with(end));
            ASSERT_TRUE(open == 0 || open == 1) << begin;
        }
        EXPECT_EQ(open, 0) << begin;
    }
    settings::runtimeValue().setRunning(false);

    // The next game has the objects of this one, and nothing of its editor.
    game->world.release();
    begin();
    frame();
    const auto& all = *ui::UiRuntime::Instance()->UiCanvasRoot;
    // The mode is off now, so hollow panels have to be invisible and the masks back on.
    for (const auto& panel : all.componentsBelow<ui::UiPanelImpl>())
        EXPECT_EQ(panel->object()->component<stage::Image>()->color().a, 0);
    for (const auto& canvas : all.componentsBelow<stage::Canvas>())
        EXPECT_TRUE(canvas->object()->component<stage::RectMask>()->enabled());
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomCreator, testing::Range(1, 5));

} // namespace
