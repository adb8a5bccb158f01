// One drag of each kind, as the engine hears of it, and where widgets snap.
#include "layout_test.h"
#include "native/engine/builders/controls.h"
#include "stage/ui/scroll_view.h"
#include "support/log_recorder.h"

namespace {

using stage::Color;
using stage::Key;
using stage::Vector2;
using testing::ElementsAre;
using testing::StartsWith;

// Puts two pictures on the page, far enough apart that one does not disturb the drag of the other.
// Positions count from the lower left, and a press a few units outside an edge takes hold of that
// side. The helpers drag() and point() leave the button down, so a test can go on moving until
// lift().
class Drags : public LayoutTest {
protected:
    // Both members below are initialised before this body runs, so they can be handed to the
    // editor here.
    Drags() { edit(page, {&widget, &other}); }

    stage::RectTransform& rect(const standin::Thing& thing) {
        return *object(thing)->component<stage::RectTransform>();
    }

    standin::Thing& widget = standin::picture(world, page, {400, 400, 200, 100}, Color::white);
    standin::Thing& other = standin::picture(world, page, {1500, 30, 100, 100}, Color::white);
};

TEST_F(Drags, EachKindInTheEnginesCalls) {
    // The widget is selected first, and the calls this causes are dropped, so that only the drags
    // are compared.
    click({500, 450});
    engine->forgetCalls();
    struct Case {
        const char* kind;
        Vector2 from, to;
        std::vector<std::string> calls;
    } const cases[] = {
        {"move", {500, 450}, {512, 470}, {"applyMirelDrag 412 420 200 100 0 0"}},
        {"right side", {617, 470}, {637, 490}, {"applyMirelDrag 412 420 220 100 0 0"}},
        {"upper left corner", {417, 515}, {407, 525}, {"applyMirelDrag 402 420 230 110 0 0"}},
    };
    // The cases build on each other. The move by (12, 20) puts the right edge at 612, so 617 takes
    // hold of it; widening by 20 leaves the upper left corner at (412, 520), which the third case
    // grips at (417, 515).
    for (const auto& [kind, from, to, calls] : cases) {
        drag(from, to);
        lift();
        // A drag is framed by begin and end. On release the last step is sent once more, the same
        // except for its last word, which turns from 0 to 1.
        std::vector<std::string> all = {"beginMirelDrag"};
        all.insert(all.end(), calls.begin(), calls.end());
        all.push_back(calls.back());
        all.back().back() = '1'; // the last word
        all.push_back("endMirelDrag");
        // heard() gives only the calls since it was last asked, so each case finds its own alone.
        std::vector<std::string> found = heard("");
        std::erase_if(found, [](const std::string& call) { return call.find("MirelDrag") == std::string::npos; });
        EXPECT_EQ(found, all) << kind;
    }
}

TEST_F(Drags, TurnsAboutItsPivotAsFarAsThePointerGoes) {
    rect(widget).setPivot({0.5f, 0.5f});
    // With the pivot in its middle and its position unchanged, the widget now lies round (400,
    // 400), so that is where it is clicked.
    click({400, 400});
    const Vector2 middle = editor::pivotOnScreen(rect(widget));
    // A press 8 units outside the corner turns instead of resizing. The arm from the pivot to that
    // press is (108, 58).
    const Vector2 corner = editor::onScreen(rect(widget), {1, 1}) + Vector2{8, 8}, arm = corner - middle;
    // (-y, x) is the arm turned a quarter to the left, here (-58, 108), so the widget must follow
    // by exactly 90 degrees.
    drag(corner, middle + Vector2{-arm.y, arm.x});
    EXPECT_NEAR(object(widget)->localRotation().euler().z, 90, 0.01f);
    EXPECT_EQ(editor::pivotOnScreen(rect(widget)), middle);

    // The engine selects another one while the creator turns on.
    const Vector2 place = rect(other).anchoredPosition();
    engine->callbacks().ssMirelApi.uiEditorModeSelectObj(api, other.entity, idOf(other), false);
    point(middle);
    EXPECT_NE(object(other)->localRotation().euler().z, 0);
    // The turn passes to the newly selected one, but about that one's own pivot, so its position
    // does not change.
    EXPECT_EQ(rect(other).anchoredPosition(), place);
}

TEST_F(Drags, SeveralTurnTogetherAndExchangeTheirPlaces) {
    // With the key held, the second click adds to the selection instead of replacing it.
    heldKey = int(Key::leftControl);
    click({500, 450});
    click({1550, 80});
    heldKey = 0;
    const Vector2 first = editor::onScreen(rect(widget), {0.5f, 0.5f}),
                  second = editor::onScreen(rect(other), {0.5f, 0.5f});
    const stage::Rect all = editor::boundsOnScreen(layout().selection->selectGameObjects());
    const Vector2 corner = all.max() + Vector2{5, 5};
    // Goes to the point opposite the corner, which is half a turn about the common middle. The
    // bounds reach from (400, 30) to (1600, 500), their middle is (1000, 265), and so the widget's
    // own middle goes from (500, 450) to (1500, 80).
    drag(corner, all.center() * 2 - corner);
    EXPECT_LT(distance(editor::onScreen(rect(widget), {0.5f, 0.5f}), all.center() * 2 - first), 0.01f);
    EXPECT_LT(distance(editor::onScreen(rect(other), {0.5f, 0.5f}), all.center() * 2 - second), 0.01f);
}

TEST_F(Drags, WhatLiesInASelectedOneMovesWithIt) {
    auto& panel = standin::panel(world, page, {100, 700, 300, 200}, standin::eScrollBarType::None, 0);
    auto& inside = standin::inputField(world, panel, {20, 20, 50, 50}, "", Color::black);
    world.showLate(panel);
    // Hits the panel beside the field, which covers (120, 720) to (170, 770) on the screen. The
    // next click hits the field's middle.
    click({350, 850});
    heldKey = int(Key::leftControl);
    click({145, 745});
    heldKey = 0;
    EXPECT_EQ(layout().selection->SelectedCount(), 2);
    EXPECT_EQ(stage::EventSystem::current()->selected(), layout().frame->object()) << "the field gets no keys";
    drag({145, 745}, {165, 755});
    EXPECT_EQ(rect(panel).anchoredPosition(), Vector2(120, 710));
    // Its place counts within the panel, so it must not change: moved on its own as well, it would
    // go 40 units across the screen instead of 20.
    EXPECT_EQ(rect(inside).anchoredPosition(), Vector2(20, 20));
}

TEST_F(Drags, GoAsFarAsTheHand) {
    const stage::Rect before{400, 400, 200, 100};
    struct Case {
        const char* what;
        bool selected;
        Vector2 from, to;
        stage::Rect now;
    } const cases[] = {
        {"what the press selects", false, {500, 450}, {740, 450}, {640, 400, 200, 100}},
        {"what is selected", true, {500, 450}, {740, 450}, {640, 400, 200, 100}},
        {"a side", true, {605, 450}, {845, 450}, {400, 400, 440, 100}},
    };
    for (const auto& [what, selected, from, to, now] : cases)
        for (const bool fast : {false, true}) {
            // Each run changes the widget, so place and size are set back before the next one.
            rect(widget).setAnchoredPosition(before.min());
            rect(widget).setSizeDelta(before.size());
            // A click on the empty page deselects, so in the first case the press has to select
            // and drag in one go.
            click(selected ? before.center() : Vector2{900, 900});
            frame();
            if (fast)
                fling(from, to);
            else
                drag(from, to, 2), lift();
            EXPECT_EQ(editor::boundsOnScreen({LayoutTest::widget(widget)}), now) << what << (fast ? ", fast" : "");
        }
}

// Nobody says that the button went up.
TEST_F(Drags, EndWhereTheAppWentAway) {
    click({500, 450});
    drag({500, 450}, {520, 450});
    heard("");
    // The button goes up without the editor being told by a release, and the moves after that must
    // count for nothing.
    platform.input.letGo();
    // The second place lies on the widget, which covers 420 to 620 by then, so coming back over it
    // must not take up the drag again.
    for (const Vector2 place : {Vector2{900, 900}, {530, 450}, {700, 700}}) point(place);
    EXPECT_EQ(rect(widget).anchoredPosition(), Vector2(420, 400));
    EXPECT_THAT(heard("endMirelDrag"), testing::SizeIs(1));
}

TEST_F(Drags, WhatComesAlongIsNothingToAlignWith) {
    auto& inside = standin::picture(world, widget, {1, 1, 150, 50}, Color::white);
    world.showLate(inside);
    int ids[] = {idOf(widget), idOf(inside), idOf(other)};
    // The inner picture is listed among the edited ones and would therefore be something to align
    // with. Its left edge is just 1 unit from the widget's and moves along with it.
    call.updateCurEditUiDictionary(api, 3, ids);
    click({570, 470});
    // Ten steps of 2 units are slow enough for snapping, so a line that travels along would show
    // in the result.
    drag({570, 470}, {590, 470}, 10);
    EXPECT_EQ(rect(widget).anchoredPosition(), Vector2(420, 400));
}

TEST_F(Drags, StepsOfLessThanAUnitAreLostAndShiftKeepsTheWay) {
    click({500, 450});
    // Positions are kept whole, and halves go to the even number: 402.5 becomes 402 and 403.5
    // becomes 404.
    drag({500, 450}, {502.5f, 453.5f});
    EXPECT_EQ(rect(widget).anchoredPosition(), Vector2(402, 404));
    // Each step starts from the rounded place, so 402.4 becomes 402 again, five times over, and
    // the 2 units are not made up later.
    for (int i = 1; i <= 5; ++i) point({502.5f + 0.4f * float(i), 453.5f});
    EXPECT_EQ(rect(widget).anchoredPosition(), Vector2(402, 404));
    heldKey = int(Key::leftShift);
    // The first step with the key is longer across than up, which settles the way. The next one
    // goes 10 across and 40 up and still changes only x.
    point({520, 460});
    point({530, 500});
    EXPECT_EQ(rect(widget).anchoredPosition().y, 404);
    const float x = rect(widget).anchoredPosition().x;
    EXPECT_GT(x, 420);
    heldKey = 0;
    // A frame without the key is needed for the way to be chosen anew. Then (5, 40) is mostly
    // upwards, and y goes from 404 to 444.
    frame();
    heldKey = int(Key::leftShift); // another way
    point({535, 540});
    EXPECT_EQ(rect(widget).anchoredPosition(), Vector2(x, 444));
}

TEST_F(Drags, ShiftKeepsTheShapeAndTenPixelsAreLeft) {
    click({500, 450});
    heldKey = int(Key::leftShift);
    drag({605, 450}, {300, 450});
    // Neither side may fall below 10. At twice as wide as high, the height reaches that first and
    // holds the width at 20.
    EXPECT_EQ(rect(widget).size(), Vector2(20, 10));
    // Counts from the size reached, not from where the drag began: 20 + 80 = 100. What the hand
    // went beyond the limit is forgotten.
    point({380, 450});
    EXPECT_EQ(rect(widget).size(), Vector2(100, 50));
    lift();
    heldKey = 0;
    drag({505, 425}, {300, 425});
    // Without the key only the dragged side shrinks, down to 10, and the height stays.
    EXPECT_EQ(rect(widget).size(), Vector2(10, 50));
}

TEST_F(Drags, TheShapeComesBackWithShift) {
    click({500, 450});
    drag({605, 450}, {1005, 450});
    EXPECT_EQ(rect(widget).size(), Vector2(600, 100));
    heldKey = int(Key::leftShift);
    point({1025, 450});
    // The height of 100 calls for a width of 200, the step adds 20, and half of 220 is 110. The
    // 400 units of free stretching are given up.
    EXPECT_EQ(rect(widget).size(), Vector2(220, 110)) << "it was twice as wide as high when the drag began";
    EXPECT_EQ(rect(widget).anchoredPosition(), Vector2(400, 400));
}

TEST_F(Drags, ATurnedOneGrowsWhereThePointerGoes) {
    rect(widget).setPivot({0.5f, 0.5f});
    object(widget)->setLocalRotation(stage::Quaternion::euler(0, 0, 90));
    click({400, 400}); // it stands upright round this point
    // Upright, it covers 350 to 450 across and 300 to 500 upwards. The side gripped on the right
    // is a long one of the unturned widget, so its own height grows by 50 while on the screen it
    // gets wider.
    drag({455, 400}, {505, 400});
    const stage::Rect now = editor::boundsOnScreen({LayoutTest::widget(widget)});
    EXPECT_LT(distance(now.min(), {350, 300}), 0.01f);
    EXPECT_LT(distance(now.max(), {500, 500}), 0.01f);
}

TEST_F(Drags, ASideThatIsResizedSnapsAndTheOtherStays) {
    click({500, 450});
    for (const Vector2 pivot : {Vector2{0, 0}, Vector2{0.5f, 0.5f}, Vector2{1, 1}}) {
        rect(widget).setPivot(pivot);
        // Adds the pivot's share of the size, so that all three pivots start with the same
        // rectangle, from (1600, 400) to (1800, 500).
        rect(widget).setAnchoredPosition(Vector2{1600, 400} + pivot * Vector2{200, 100});
        rect(widget).setSizeDelta({200, 100});
        drag({1595, 450}, {1500, 450});
        // A short last step, as only then does a side snap: 1501 goes to the other's left edge at
        // 1500. The right side must stay at 1800, whichever pivot the place is counted from.
        point({1496, 450}); // its left side has come to 1501
        const stage::Rect now = editor::boundsOnScreen({LayoutTest::widget(widget)});
        EXPECT_LT(distance(now.min(), {1500, 400}), 0.01f) << "in line with the other one";
        EXPECT_LT(distance(now.max(), {1800, 500}), 0.01f);
        lift();
    }
}

TEST_F(Drags, WhatIsDraggedStaysBelowThePointerWhileTheCanvasMoves) {
    click({500, 450});
    drag({500, 450}, {520, 450});
    for (const Key key : {Key::space, Key::middleButton}) {
        // The pointer also moves in the very frames in which the canvas is gripped and let go,
        // where a step is easily counted twice or not at all.
        platform.input.movePointer({560, 450}); // in the frame of the press
        press(key);
        point({620, 450});
        platform.input.movePointer({650, 450}); // in that of the release
        lift(key);
        point({630, 450});
        // The widget was gripped 100 units from its left edge, and 630 - 100 = 530. This is
        // measured on the screen, as the canvas has moved too.
        EXPECT_EQ(editor::boundsOnScreen({LayoutTest::widget(widget)}).min(), Vector2(530, 400));
    }
}

// What the editor takes is not for the game, too. But where that is tried out, the space bar may jump.
TEST_F(Drags, AreEitherForTheEditorOrForTheGame) {
    auto& panel = standin::panel(world, page, {700, 500, 400, 400}, standin::eScrollBarType::Vertical, 2000);
    auto& item = standin::button(world, panel, {0, 0, 400, 2000}, "", Color::white);
    world.showLate(panel);
    const standin::ssMirelApiCallbacks& host = engine->callbacks().ssMirelApi;
    const auto view = object(panel)->component<stage::ScrollView>();
    const stage::RectTransform& canvas = *LayoutTest::widget(page)->rootObject()->component<stage::RectTransform>();
    enum Mode { edited, shown, played };
    struct Case {
        const char* what;
        Mode mode;
        bool space;
        const stage::RectTransform& moved; // alone
    } const cases[] = {
        {"a widget", edited, false, rect(item)},
        {"the canvas", edited, true, canvas},
        {"the canvas of the preview", shown, true, canvas},
        {"a list in the preview", shown, false, *view->content},
        {"a list in a game", played, false, *view->content},
        {"a list while somebody jumps", played, true, *view->content},
    };
    for (const auto& [what, mode, space, moved] : cases) {
        host.changeToUIEditorMode(api, mode != played);
        host.changeToScreenShowMode(api, mode == shown);
        host.setCurrentEditUi(api, idOf(page));
        host.uiEditorModeClearSelectObj(api);
        // A list may still be gliding from the case before, so it is stopped and set back before
        // places are compared.
        view->stop();
        view->content->setAnchoredPosition({});
        frame(2);
        if (space) press(Key::space);
        const stage::RectTransform* const all[] = {&rect(item), &canvas, &*view->content};
        std::vector<Vector2> before;
        for (const auto* each : all) before.push_back(each->anchoredPosition());
        drag({900, 600}, {900, 700}, 4);
        // Compares by address: the one expected to move goes up by the full 100 and the other two
        // not at all. This catches a drag that is taken twice.
        for (std::size_t i = 0; i < before.size(); ++i)
            EXPECT_EQ(all[i]->anchoredPosition() - before[i], Vector2(0, all[i] == &moved ? 100 : 0)) << what << i;
        lift();
        click({900, 700});
        // The button hears the press in just those cases in which the list is what moves, that is,
        // where the game has the input.
        EXPECT_EQ(heard("onDown").empty(), &moved != all[2]) << what;
        // Let go here, or the next case would begin with the key down.
        if (space) lift(Key::space);
    }
}

TEST_F(Drags, AnchorsGoToTheEngineAndTheWidgetStays) {
    // As the engine answers.
    widget.set("applyAnchorsDrag", [&](const standin::Arguments& to) {
        const auto number = [&](int i) { return to[std::size_t(i)].as<float>(); };
        widget.set("api_getAnchorsX", standin::sVector2{number(0), number(2)});
        widget.set("api_getAnchorsY", standin::sVector2{number(1), number(3)});
        widget.set("api_getOffset", standin::sVector2{number(6), number(7)});
        // What is kept is the size beyond the span of the anchors, on a page of 2000 by 1000. Here
        // that is 200 - 0.25 * 2000 = -300 and 100 - 0.25 * 1000 = -150.
        widget.set("_addedSize", standin::sVector2{number(4) - (number(2) - number(0)) * 2000,
                                                   number(5) - (number(3) - number(1)) * 1000});
        world.changed(widget, {"m_anchorsX", "m_anchorsY", "m_offset", "m_addedSize"});
        return standin::Value();
    });
    click({500, 450});
    heard("");
    // The way of (500, 250) is a quarter of the page in both directions.
    drag({5, 5}, {505, 255}); // the upper right one; all four lie round the page's corner
    lift();
    EXPECT_THAT(heard("applyAnchorsDrag"), ElementsAre("applyAnchorsDrag 0 0 0.25 0.25 200 100 400 400"));
    EXPECT_EQ(rect(widget).anchorMax(), Vector2(0.25f, 0.25f));
    // Place and size must be as before, although the anchors they are counted from have moved.
    EXPECT_EQ(editor::onScreen(rect(widget), {}), Vector2(400, 400));
    EXPECT_EQ(rect(widget).size(), Vector2(200, 100));
}

TEST_F(Drags, TheAnchorsOfAnotherWidgetAreNotDraggedOn) {
    click({500, 450});
    drag({5, 5}, {55, 55});
    // Drops what the drag has sent so far, so that only calls after the change of selection are
    // looked at.
    heard("");
    engine->callbacks().ssMirelApi.uiEditorModeSelectObj(api, other.entity, idOf(other), false);
    point({105, 105});
    EXPECT_THAT(ui::UiRuntime::Instance()->IdeCanvasPanel->find("AnchorLines")->componentsBelow<stage::LineGraphic>(),
                testing::IsEmpty());
    // The end is still reported, so that the engine does not wait for it, but no anchors are sent
    // after the change.
    lift();
    const auto calls = heard("");
    EXPECT_THAT(calls, testing::Contains("onEndAnchorsDrag"));
    EXPECT_THAT(calls, testing::Each(testing::Not(StartsWith("applyAnchorsDrag"))));
}

TEST_F(Drags, AnchorsStayWhereTheParentHasNoSize) {
    auto& node = world.widget(standin::kType_cUiEmptyNodeObject, standin::kType_sUiWidgetComponent, "node")
                     .on(page)
                     .frame({700, 700, 0, 100});
    auto& inside = standin::picture(world, node, {50, 50, 100, 100}, Color::white);
    world.showLate(node);
    click({800, 800});
    // The way of 20 is 0.2 of the node's height of 100. Across there is no width to divide by, so
    // that anchor has to stay at 0.
    fling({705, 705}, {725, 725}); // the upper right one
    EXPECT_THAT(heard("applyAnchorsDrag"), ElementsAre("applyAnchorsDrag 0 0 0 0.2 100 100 50 50"));
    EXPECT_EQ(rect(inside).anchoredPosition(), Vector2(50, 50));
}

TEST_F(Drags, SnapToWhatIsNearest) {
    struct Case {
        const char* what;
        Vector2 to, place; // of the lower left corner
    } const cases[] = {
        {"lower edges", {700, 31}, {700, 30}},          {"upper edges", {700, 28}, {700, 30}}, // both are 100 high
        {"left edges", {1502, 300}, {1500, 300}},       {"right edges", {1399, 300}, {1400, 300}},
        {"middles", {1448, 300}, {1450, 300}},          {"out of reach", {1503, 300}, {1503, 300}},
        {"the screen's left edge", {1, 300}, {0, 300}}, {"not at exactly its reach", {2, 300}, {2, 300}},
        {"the screen's top", {700, 901}, {700, 900}},
    };
    // The widget is 200 by 100. Its right edge at 1399 + 200 = 1599 snaps to 1600, and its middle
    // at 1448 + 100 = 1548 to 1550. Another widget attracts from 2 units away but not from 3, the
    // edge of the screen from 1 but not from 2.
    click({500, 450});
    for (const auto& [what, to, place] : cases) {
        // A slow last step.
        const Vector2 from = rect(widget).anchoredPosition();
        drag(from + Vector2{70, 50}, to + Vector2{70, 47});
        point(to + Vector2{70, 50});
        EXPECT_EQ(rect(widget).anchoredPosition(), place) << what;
        lift();
    }
}

TEST_F(Drags, ASlowHandGetsPastALine) {
    rect(other).setAnchoredPosition({410, 700});
    click({500, 450});
    drag({500, 450}, {510, 450}, 10);
    EXPECT_EQ(rect(widget).anchoredPosition(), Vector2(410, 400));
    // Single units, each within reach of the line at 410. If every step snapped back, the widget
    // would never leave it.
    for (int x = 511; x <= 520; ++x) point({float(x), 450});
    EXPECT_EQ(rect(widget).anchoredPosition(), Vector2(420, 400));
    lift();
    // The right side goes from 620 to 600 and the left one stays at 420, which leaves a width of
    // 180.
    drag({625, 450}, {605, 450}, 20);
    EXPECT_EQ(rect(widget).size(), Vector2(180, 100)) << "its right side has passed a line at 610";
}

// A snap that comes last changes all of them.
TEST_F(Drags, WhatSnapsTogetherIsWrittenAsItIs) {
    std::vector<standin::Thing*> row = {&widget};
    for (const float x : {700.f, 1000.f})
        row.push_back(&standin::picture(world, page, {x, 400, 200, 100}, Color::white));
    // Its right edge at 1000 + 301 = 1301 is what the group is to snap to. The odd number keeps it
    // apart from the edges of the row.
    auto& fourth = standin::picture(world, page, {1000, 700, 301, 100}, Color::white);
    world.showLate(*row[1]);
    int ids[] = {idOf(*row[0]), idOf(*row[1]), idOf(*row[2]), idOf(fourth)};
    call.updateCurEditUiDictionary(api, 4, ids);
    click({500, 450});
    heldKey = int(Key::leftControl);
    click({800, 450});
    click({1100, 450});
    heldKey = 0;
    // The group ends at 1200 and is gripped 4 units outside. This brings its edge to 1296, and the
    // short step after it to 1300, from where it snaps by 1.
    drag({1204, 450}, {1300, 450});
    point({1304, 450});
    const stage::Rect all = editor::boundsOnScreen(layout().selection->selectGameObjects());
    EXPECT_EQ(all.max().x, 1301) << "in line with the fourth";
    for (standin::Thing* const each : row) {
        Vector2 place, size; // as the engine heard last
        // Later calls overwrite earlier ones, so what remains is the last place and size sent for
        // this widget.
        for (const auto& [name, part, given, text] : engine->calls())
            if (part == each->part && name.ends_with("applyMirelDrag")) {
                place = {given[0].as<float>(), given[1].as<float>()};
                size = {given[2].as<float>(), given[3].as<float>()};
            }
        // The snap shares its one unit among all three, so each must be sent again after it;
        // otherwise the engine would keep the numbers from before.
        EXPECT_EQ(place, rect(*each).anchoredPosition());
        EXPECT_EQ(size, rect(*each).sizeDelta());
    }
}

TEST_F(Drags, AFailingStepDoesNotStopTheNextFrames) {
    click({500, 450});
    const LogRecorder log;
    // Throws out of the frame's own update, in the midst of what a drag needs in order to run.
    layout().frame->addUpdateDelegate([] { throw stage::Error("this step fails"); });
    frame(3);
    // Three frames give a single line, so the failure is not repeated in each frame.
    EXPECT_EQ(log.lines.size(), 1);
    drag({500, 450}, {510, 450});
    EXPECT_EQ(rect(widget).anchoredPosition(), Vector2(410, 400));
}

TEST_F(Drags, WhatHasNoSizeKeepsNumbers) {
    rect(widget).setSizeDelta({0, 100});
    const standin::ssMirelApiCallbacks& host = engine->callbacks().ssMirelApi;
    // Selected through the engine, because a widget without width offers nothing to click on.
    host.uiEditorModeSelectObj(api, widget.entity, idOf(widget), false);
    frame();
    drag({408, 450}, {430, 450});
    lift();
    // Growing in proportion to a width of 0 would divide by it. The numbers sent must remain those
    // from before the drag.
    EXPECT_THAT(heard("applyMirelDrag"), testing::Each(StartsWith("applyMirelDrag 400 400 0 100 0")));
}

} // namespace
