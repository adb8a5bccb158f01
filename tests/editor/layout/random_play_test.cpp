// A creator with quick hands, in a game that changes below them.
#include "host/runtime_value.h"
#include "layout_test.h"
#include "native/engine/builders/controls.h"
#include "stage/core/random.h"
#include "support/log_recorder.h"

namespace {

using stage::Color;
using stage::Key;
using stage::Vector2;

class RandomCreator : public LayoutTest, public testing::WithParamInterface<int> {};

TEST_P(RandomCreator, HarmsNothing) {
    platform.screen.resize({400, 200}); // quickly drawn
    stage::Random random{std::uint64_t(GetParam())};
    const auto number = [&](int end) { return random.between(0, end); };
    auto& panel = standin::panel(world, page, {1000, 100, 600, 600}, standin::eScrollBarType::Vertical, 900);
    auto& sign = standin::sign(world, {500, 250}).at({0, 0, 2});
    world.camera().at({0, 0, -2});
    std::vector<standin::Thing*> widgets = {&panel};
    const auto add = [&] {
        const stage::Rect place{float(number(800)), float(number(800)), float(number(300)), float(number(300))};
        standin::Thing& parent = *std::array{&page, &panel, &sign}[std::size_t(number(3))];
        widgets.push_back(number(2) ? &standin::picture(world, parent, place, Color::white)
                                    : &standin::joystick(world, parent, place, Color::white));
        return widgets.back();
    };
    for (int i = 0; i < 8; ++i) add();
    edit(page, widgets);

    const LogRecorder log;
    const auto& host = engine->callbacks().ssMirelApi;
    constexpr Key keys[] = {Key::leftButton, Key::leftButton, Key::leftButton, Key::middleButton, Key::space};
    constexpr int pressed[] = {0, 0, int(Key::leftShift), int(Key::leftControl)};
    std::vector<standin::Thing*> gone;
    const auto lives = [&](standin::Thing* thing) { return std::ranges::find(gone, thing) == gone.end(); };
    for (int i = 0; i < 400; ++i) {
        standin::Thing& any = *widgets[std::size_t(number(int(widgets.size())))];
        standin::Thing& root = number(2) ? page : sign;
        switch (number(24)) {
        case 0:
            host.changeToUIEditorMode(api, number(3) > 0);
            break;
        case 1:
            host.changeToScreenShowMode(api, number(4) == 0);
            break;
        case 2:
            page.set("api_getIsCurEditUiRootChild", &root == &page);
            sign.set("api_getIsCurEditUiRootChild", &root == &sign);
            host.uiEditorModeSelectEditUi(api, root.entity, idOf(root));
            host.setCurrentEditUi(api, idOf(root));
            call.updateCurEditUi(api, idOf(root));
            break;
        case 3:
            root.set("api_getScale", 0.25f * float(number(12)));
            break;
        case 4:
            host.uiEditorModeSelectObj(api, any.entity, idOf(any), number(2));
            break;
        case 5:
            host.uiEditorBeginDragResource(api, idOf(any));
            break;
        case 6:
            host.uiEditorEndDragResource(api);
            break;
        case 7:
            if (&any == &panel || !lives(&any)) break;
            release(any);
            gone.push_back(&any);
            break;
        case 8:
            app.setFocused(number(4) > 0);
            break;
        case 9:
            host.resetCanvasScale(api);
            host.resetCanvasPosition(api);
            break;
        case 10:
            host::runtimeValue().setRunning(number(8) == 0);
            break;
        default:
            heldKey = pressed[number(4)];
        }
        const Key key = keys[number(5)];
        if (number(2))
            platform.input.press(key);
        else
            platform.input.release(key);
        // Mostly small ways, to where something is.
        const Vector2 here = platform.input.pointer(), step{float(number(20) - 10), float(number(20) - 10)};
        point(number(4) ? here + step : Vector2{float(number(420) - 10), float(number(220) - 10)});
        for (const std::string& line : log.lines) ASSERT_TRUE(line.starts_with("3 ")) << i << ": " << line;
    }
    for (const std::string& each : heard("apply")) EXPECT_EQ(each.find("nan"), std::string::npos) << each;
    host::runtimeValue().setRunning(false);
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomCreator, testing::Range(1, 5));

} // namespace
