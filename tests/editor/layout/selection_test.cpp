// What a creator selects, and what the engine hears of it.
#include "layout_test.h"
#include "native/engine/builders/controls.h"
#include "settings/runtime_value.h"

namespace {

using stage::Color;
using stage::Key;
using testing::ElementsAre;
using testing::IsEmpty;
using Ids = std::vector<int>;

// a and b lie side by side with 200 units between them; low, middle and top lie inside each other
// around 1200, 700.
class Selection : public LayoutTest {
protected:
    // The pictures below are made before this body runs, as members are, so edit() shows a world
    // that has them.
    Selection() { edit(page, {&a, &b, &low, &middle, &top}); }

    standin::Thing& a = standin::picture(world, page, {100, 100, 200, 100}, Color::white);
    standin::Thing& b = standin::picture(world, page, {500, 100, 200, 100}, Color::white);
    standin::Thing& low = standin::picture(world, page, {1000, 500, 400, 400}, Color::white);
    standin::Thing& middle = standin::picture(world, page, {1050, 550, 300, 300}, Color::white);
    standin::Thing& top = standin::picture(world, page, {1100, 600, 200, 200}, Color::white);
};

TEST_F(Selection, ControlAddsAndTakesOut) {
    click({150, 150});
    heldKey = int(Key::leftControl);
    click({550, 150});
    click({150, 150});
    click({550, 150}); // the last one stays
    EXPECT_THAT(reported, ElementsAre(Ids{idOf(a)}, Ids{idOf(a), idOf(b)}, Ids{idOf(b)}));
    heldKey = 0;
    reported.clear();
    click({150, 150});
    click({50, 700});
    EXPECT_THAT(reported, ElementsAre(Ids{idOf(a)}, Ids{0})) << "nothing selected is a 0 of its own";
    EXPECT_FALSE(layout().frame->object()->active());
}

TEST_F(Selection, ClicksGoThroughAStackFromTheTop) {
    for (int i = 0; i < 4; ++i) click({1200, 700});
    EXPECT_THAT(reported, ElementsAre(Ids{idOf(top)}, Ids{idOf(middle)}, Ids{idOf(low)}, Ids{idOf(top)}));
    reported.clear();
    // A press on what is selected already reports nothing; the next in the stack would come with
    // the lift. Losing the focus must not count as one.
    press();
    for (const bool focused : {false, true}) app.setFocused(focused);
    frame(2);
    EXPECT_THAT(reported, IsEmpty()) << "nobody has lifted the button";
}

TEST_F(Selection, ABandSelectsWhatLiesWhollyInIt) {
    drag({50, 50}, {51.3f, 51.3f});
    EXPECT_FALSE(layout().band->UserIsDragging());
    point({600, 250}); // half of b
    EXPECT_THAT(reported, ElementsAre(Ids{idOf(a)}));
    point({750, 250});
    point({600, 250});
    lift();
    // Reported anew at each change: up to 600 the band holds a, up to 750 also b, which ends at
    // 700, and on the way back it gives b up again.
    EXPECT_THAT(reported, ElementsAre(Ids{idOf(a)}, Ids{idOf(a), idOf(b)}, Ids{idOf(a)}));
    EXPECT_THAT(heard("applyMirelDrag"), IsEmpty()) << "the frame appears below the pointer, and is not dragged";
    click({50, 700});
    reported.clear();
    // The band opens and closes within one frame, so it has to be measured from the press to the
    // release, with one report for both.
    fling({50, 50}, {750, 250});
    EXPECT_THAT(reported, ElementsAre(Ids{idOf(a), idOf(b)}));
}

TEST_F(Selection, ABandBeginsWhereTheButtonWentDown) {
    click({900, 950});
    heldKey = int(Key::leftControl);
    drag({50, 50}, {60, 60});
    point({350, 250});
    lift();
    EXPECT_THAT(reported, ElementsAre(Ids{idOf(a)}));
    heldKey = 0;
    click({50, 700});
    reported.clear();

    // One that has moved the canvas is over, or whose button nobody holds any more.
    drag({50, 50}, {60, 60});
    // Space takes the canvas. Letting it go does not bring the band back, though the left button
    // is still down.
    press(Key::space);
    lift(Key::space);
    point({350, 250});
    lift();
    drag({50, 50}, {60, 60});
    platform.input.letGo();
    point({350, 250});
    EXPECT_THAT(reported, IsEmpty());
}

TEST_F(Selection, APressCountsWhereTheCanvasIsTakenOrLetGo) {
    for (const bool isTaken : {true, false}) {
        click({50, 700});
        reported.clear();
        point({150, 150});
        if (isTaken) {
            platform.input.press(Key::leftButton);
            press(Key::middleButton);
        } else {
            press(Key::middleButton);
            // The canvas is let go and the picture pressed in the same frame, as in the first
            // round it is taken in the frame of the press.
            platform.input.release(Key::middleButton);
            press();
        }
        EXPECT_THAT(reported, ElementsAre(Ids{idOf(a)}));
        for (const Key key : {Key::leftButton, Key::middleButton}) lift(key);
    }
}

TEST_F(Selection, APressBetweenTheSelectedMeansWhatLiesThere) {
    auto& between = standin::picture(world, page, {350, 100, 100, 100}, Color::white);
    world.showLate(between);
    click({150, 150});
    heldKey = int(Key::rightControl);
    click({550, 150});
    heldKey = 0;
    // The frame around a and b reaches from 100 to 700 and so covers this place, which neither of
    // them does: a ends at 300 and b begins at 500.
    click({400, 150});
    EXPECT_EQ(reported.back(), Ids{idOf(between)});
}

// Like the tools of an editor that the engine shows.
TEST_F(Selection, OtherPagesGoOn) {
    auto& tools = standin::page(world);
    standin::button(world, tools, {500, 700, 200, 100}, "undo", Color::white);
    world.showLate(tools);
    click({600, 750});
    EXPECT_THAT(heard("onClick"), testing::SizeIs(1));
    EXPECT_THAT(reported, IsEmpty());
}

TEST_F(Selection, WhatTheEngineSelectsItDoesNotHearAgain) {
    const standin::ssMirelApiCallbacks& host = engine->callbacks().ssMirelApi;
    const auto select = [&](const standin::Thing& thing, bool more) {
        host.uiEditorModeSelectObj(api, thing.entity, idOf(thing), more);
        return layout().selection->SelectedCount();
    };
    EXPECT_EQ(select(a, false), 1);
    EXPECT_EQ(select(b, true), 2);
    // Adding a widget twice keeps it, unlike a second click with control, which takes it out.
    EXPECT_EQ(select(b, true), 2);
    EXPECT_EQ(select(b, false), 1);
    EXPECT_EQ(select(page, false), 0) << "a root is no widget";
    EXPECT_THAT(reported, IsEmpty());
}

TEST_F(Selection, EndsWithTheWidgetOrTheMode) {
    click({150, 150});
    heldKey = int(Key::leftControl);
    click({550, 150});
    reported.clear();
    release(b);
    frame();
    EXPECT_THAT(reported, ElementsAre(Ids{idOf(a)}));
    settings::runtimeValue().setRunning(true);
    frame();
    EXPECT_THAT(reported, ElementsAre(Ids{idOf(a)}, Ids{0}));
    EXPECT_FALSE(settings::runtimeValue().isUiEditorMode) << "a game that runs is not edited";
    engine->callbacks().ssMirelApi.uiEditorModeSelectObj(api, a.entity, idOf(a), true);
    frame();
    EXPECT_EQ(layout().selection->SelectedCount(), 0);
    // Set back, because this value does not belong to the fixture and could reach later tests.
    settings::runtimeValue().setRunning(false);
}

TEST_F(Selection, NothingIsDraggedThatTheEngineTakesAwayOnceItIsSelected) {
    onCall("sendSelectUiObject", [&](const standin::Arguments&) {
        // Runs in the middle of the press, while the selection is being reported. The report may
        // come again once a is gone, hence the question first.
        if (widget(a)) release(a);
    });
    click({150, 150});
    EXPECT_THAT(heard("beginMirelDrag"), IsEmpty());
}

// It waits for another parent, and nobody sees it.
TEST_F(Selection, TheFrameGoesWithThePanelBelowIt) {
    auto& panel = standin::panel(world, page, {100, 700, 300, 200}, standin::eScrollBarType::None, 0);
    auto& inside = standin::picture(world, panel, {20, 20, 50, 50}, Color::white);
    world.showLate(panel);
    const standin::ssMirelApiCallbacks& host = engine->callbacks().ssMirelApi;
    host.uiEditorModeSelectObj(api, inside.entity, idOf(inside), false);
    frame();
    EXPECT_TRUE(layout().frame->object()->active());
    // The picture inside is not released itself; it loses its parent, and the frame has to notice.
    release(panel);
    frame();
    EXPECT_FALSE(layout().frame->object()->active());
    // Nor is it found by a band.
    std::vector<int> ids{idOf(a), idOf(inside)};
    call.updateCurEditUiDictionary(api, 2, ids.data());
    host.uiEditorModeClearSelectObj(api);
    reported.clear();
    // Begins at 5, 5 so that it would also hold 20 to 70, where the picture inside would lie if
    // its place were taken without the panel.
    drag({5, 5}, {15, 15});
    point({350, 250});
    EXPECT_THAT(reported, ElementsAre(Ids{idOf(a)}));
}

TEST_F(LayoutTest, ASignInTheWorldIsReportedAMomentAfterItsClick) {
    auto& sign = standin::sign(world, {500, 250}).at({0, 0, 0});
    auto& picture = standin::picture(world, sign, {0, 0, 500, 250}, Color::white);
    world.camera().at({0, 0, -2});
    world.show();
    frame(2);
    click({1000, 500});
    EXPECT_THAT(reported, IsEmpty());
    // The report of a sign waits for some frames: there is none just after the click, and one
    // within the next ten.
    frame(10);
    EXPECT_THAT(reported, ElementsAre(Ids{idOf(picture)}));
}

// Built on the plain fixture, which does not run the constructor of LayoutTest and so does not
// clear OnlyPlayer. startEditor() then makes no manager, and the mode cannot be switched on.
TEST_F(SandboxUiTest, APlayerHasNoLayoutEditor) {
    editor::startEditor(app);
    frame();
    frame();
    EXPECT_FALSE(editor::UiEditorManager::Instance());
    engine->callbacks().ssMirelApi.changeToUIEditorMode(api, true);
    EXPECT_FALSE(settings::runtimeValue().isUiEditorMode);
}

} // namespace
