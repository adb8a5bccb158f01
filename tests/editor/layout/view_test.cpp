// How a creator looks at what is edited: zoom, pan, the camera before a sign in the world, and the way back.
#include "host/sandbox_manager.h"
#include "layout_test.h"
#include "native/engine/builders/controls.h"
#include "settings/runtime_value.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/image_codec.h"
#include "stage/ui/image.h"
#include "stage/ui/mask.h"
#include "ui/sandbox/ui_canvas_impl.h"

namespace {

using stage::Color;
using stage::Key;
using stage::Vector2;
using stage::Vector3;

// Each test builds its world in its own way and then calls edit() itself, with the page or with a
// sign as the root.
class Views : public LayoutTest {
protected:
    const standin::ssMirelApiCallbacks& host = engine->callbacks().ssMirelApi;
    stage::RectTransform& panel() const { return *widget(page)->rootObject()->component<stage::RectTransform>(); }
};

TEST_F(Views, APageFollowsTheEnginesZoomAndTheCreatorsHand) {
    auto& picture = standin::picture(world, page, {900, 400, 200, 200}, Color::white);
    edit(page, {&picture});
    page.set("api_getScale", 0.5f);
    frame(2);
    // Half the size around the middle of the screen at 1000, 500: the left side goes from 900 to
    // 950, the lower one from 400 to 450.
    EXPECT_EQ(editor::boundsOnScreen({widget(picture)}), (stage::Rect{950, 450, 100, 100}));
    // Two ways to pan: the middle button alone, or the left one while space is held. Space goes
    // down a frame earlier and is lifted after the pan.
    for (const auto [button, with] : {std::pair{Key::middleButton, Key::middleButton}, {Key::leftButton, Key::space}}) {
        if (with != button) press(with);
        platform.input.movePointer({300, 300}); // all in one frame
        platform.input.press(button);
        // The way counts from the press to the release, 40 and 10, though no frame falls between
        // them; the move to 500, 500 comes after it. Two rounds give the 80 and 20 asked for
        // below, in pixels, whatever the zoom.
        platform.input.movePointer({340, 310});
        platform.input.release(button);
        platform.input.movePointer({500, 500}); // no more
        frame(3);
        if (with != button) lift(with);
    }
    EXPECT_EQ(panel().anchoredPosition(), Vector2(80, 20));
    EXPECT_THAT(reported, testing::IsEmpty());

    // Steps are units of the page, at any zoom.
    click({1080, 520});
    // The picture now lies from 1030 to 1130, so the pointer holds its middle. 5 pixels at a zoom
    // of 0.5 are 10 units, which takes it from 900 to 910.
    drag({1080, 520}, {1085, 520});
    EXPECT_EQ(object(picture)->component<stage::RectTransform>()->anchoredPosition(), Vector2(910, 400));
    lift();
    host.resetCanvasPosition(api);
    frame();
    EXPECT_EQ(panel().anchoredPosition(), Vector2());
    host.changeToUIEditorMode(api, false);
    frame();
    EXPECT_EQ(object(picture)->scale().x, 1);
    host.resetCanvasPosition(api); // does nothing any more
}

TEST_F(Views, TheCameraFliesBeforeASignAndBackToWhereTheCreatorWas) {
    platform.screen.resize({400, 200}); // quickly drawn
    auto& sign = standin::sign(world, {500, 250}).at({3, 1, 5}).turned({0, 30, 0});
    auto& order = standin::picture(world, sign, {50, 25, 400, 200}, Color::white);
    world.camera().at({0, 0, -3});
    edit(sign, {&order});
    const auto camera = stage::Camera::main();
    // Moved after edit(), so the place to come back to is this one and not the 0, 0, -3 at which
    // the game began.
    camera->object()->setPosition({1, 2, 3}); // the creator walks
    call.updateCurEditUi(api, idOf(sign));
    frame(60);
    const auto away = [&] { return distance(camera->object()->position(), object(sign)->position()); };
    EXPECT_NEAR(away(), 2.01f, 0.001f);
    EXPECT_EQ(object(sign)->component<stage::Canvas>()->sortingOrder(), ui::UiCanvasImpl::Top);

    point({260, 120});
    const auto& rect = *object(sign)->component<stage::RectTransform>();
    // The point of the sign under the pointer, measured once before the zooms, so that a small
    // error in each of them would add up and show.
    const auto pointed = *screenToLocal(rect, {260, 120}, camera.get());
    for (const float scale : {2.f, 0.5f, 3.f}) {
        sign.set("api_getScale", scale);
        frame(2);
        EXPECT_LT(distance(*screenToLocal(rect, {260, 120}, camera.get()), pointed), 0.05f) << scale;
    }
    const Vector3 seen = camera->object()->position();
    press(Key::middleButton);
    point({270, 120});
    EXPECT_LT(distance(*screenToLocal(rect, {270, 120}, camera.get()), pointed), 0.05f) << "it follows the hand";
    lift(Key::middleButton);
    EXPECT_GT(distance(camera->object()->position(), seen), 0.01f);

    // Widgets follow the hand, too.
    const auto lies = [&] { return editor::pivotOnScreen(*object(order)->component<stage::RectTransform>()); };
    sign.set("api_getScale", 1);
    // Zoom and pan are undone first, and the camera gets 60 frames to arrive; otherwise it could
    // still move between the two measurements.
    host.resetCanvasPosition(api);
    frame(60);
    const Vector2 before = lies(), hand{200, 100}, way{12, -7};
    click(hand);
    drag(hand, hand + way);
    EXPECT_LT(distance(lies(), before + way), 0.1f);
    lift();

    host.changeToUIEditorMode(api, false);
    frame(60);
    EXPECT_EQ(camera->object()->position(), Vector3(1, 2, 3));
    EXPECT_EQ(object(sign)->component<stage::Canvas>()->sortingOrder(), ui::UiCanvasImpl::Normal);
    EXPECT_TRUE(object(sign)->component<stage::RectMask>()->enabled());
}

TEST_F(Views, ThePointerShowsWhatAPressWillDo) {
    auto& picture = standin::picture(world, page, {400, 400, 200, 100}, Color::white);
    edit(page, {&picture});
    // Runs a frame after the move, so keys pressed on the platform before it count as well.
    const auto looks = [&](Vector2 place) {
        point(place);
        return layout().cursor->object()->component<stage::Image>()->sprite()->name;
    };
    click({500, 450});
    EXPECT_EQ(looks({500, 450}), "cursor_normal");
    // The picture ends at 600, 500. This place is 5 pixels inside that corner, the next one 11
    // outside of it, and the last one 2 beyond the right side.
    EXPECT_EQ(looks({595, 495}), "cursor_nesw") << "inside a corner";
    EXPECT_EQ(looks({611, 511}), "cursor_rotate") << "outside of it";
    EXPECT_EQ(looks({602, 450}), "cursor_ew");
    host.uiEditorModeClearSelectObj(api); // with the frame go its handles
    EXPECT_EQ(looks({602, 450}), "cursor_normal");
    platform.input.press(Key::space);
    EXPECT_EQ(looks({500, 450}), "cursor_prepare_drag");
    press();
    EXPECT_EQ(looks({510, 450}), "cursor_drag");

    const auto& systems = platform.screen.pointerImage;
    EXPECT_FALSE(systems.shown);
    // The editor draws a pointer of its own and hides the system's. Without the focus it has to
    // give the system's back, and it takes it away again afterwards.
    for (const bool focused : {false, true}) {
        app.setFocused(focused);
        frame();
        EXPECT_EQ(systems.shown, !focused);
    }
    EXPECT_EQ(looks({510, 450}), "cursor_normal") << "nothing is held any more";
    host.changeToUIEditorMode(api, false);
    EXPECT_TRUE(systems.shown);
    call.updateCursorVisible(api, false); // by a game
    for (const bool focused : {false, true}) {
        // Out of the mode the focus must not bring back a pointer that the game has hidden.
        app.setFocused(focused);
        frame();
        EXPECT_FALSE(systems.shown);
    }
}

TEST_F(Views, ASlicedPictureShowsItsSeams) {
    const stage::Texture pixels(64, 64);
    world.texture({standin::eTextureFormat::kPNG, 64, 64, {stage::toPng(pixels)}});
    auto& board = standin::picture(world, page, {400, 400, 200, 100}, Color::white, 1);
    board.set("_horizontalBorder", standin::sVector2{10, 20}).set("_verticalBorder", standin::sVector2{8, 12});
    board.set("_imageType", standin::eImageType::kSliced);
    edit(page, {&board});
    click({500, 450});
    const auto seams = [&] {
        std::vector<Vector2> starts;
        const auto root = ui::UiRuntime::Instance()->IdeCanvasPanel->find("CornerLines");
        for (const auto& line : root->componentsBelow<stage::LineGraphic>()) starts.push_back(line->points()[0]);
        return starts;
    };
    // The picture lies from 400 to 600 and from 400 to 500. Borders of 10 and 20 put the upright
    // seams at 410 and 580, those of 8 and 12 the level ones at 408 and 488.
    EXPECT_THAT(seams(),
                testing::ElementsAre(Vector2(410, 400), Vector2(580, 400), Vector2(400, 408), Vector2(400, 488)));
    // The borders stay set, but a simple picture is not cut, so the lines have to go.
    board.set("_imageType", standin::eImageType::kSimple);
    world.changed(board);
    frame();
    EXPECT_THAT(seams(), testing::IsEmpty());
}

TEST_F(Views, HollowWidgetsAreSeenWhileTheyAreEdited) {
    auto& panel = standin::panel(world, page, {0, 0, 500, 500}, standin::eScrollBarType::None, 0);
    auto& other = standin::panel(world, page, {600, 0, 500, 500}, standin::eScrollBarType::None, 0);
    edit(page, {&panel});
    const auto seen = [&](const standin::Thing& thing) {
        return object(thing)->component<stage::Image>()->color().a > 0;
    };
    EXPECT_TRUE(seen(panel));
    int id = idOf(other);
    // The new list replaces the old one: the panel is no longer edited and turns invisible again.
    call.updateCurEditUiDictionary(api, 1, &id);
    frame();
    EXPECT_FALSE(seen(panel));
    EXPECT_TRUE(seen(other));
    host.changeToUIEditorMode(api, false);
    EXPECT_FALSE(seen(other));
}

TEST_F(Views, WhatEndsWhileItIsEditedGoesBackAsItWas) {
    auto& panel = standin::panel(world, page, {0, 0, 500, 500}, standin::eScrollBarType::None, 0);
    auto& stick = standin::joystick(world, page, {600, 0, 300, 300}, Color::white);
    edit(page, {&panel, &stick});
    const auto root = object(page);
    // Held by reference, since the widgets are gone when the colours are asked for again. A
    // joystick has its picture in a child.
    const stage::Ref<stage::Image> pictures[] = {object(panel)->component<stage::Image>(),
                                                 object(stick)->find("Image")->component<stage::Image>()};
    for (const auto& picture : pictures) EXPECT_GT(picture->color().a, 0);
    // Off while the page is edited, so what lies beyond its edge is not cut off.
    EXPECT_FALSE(root->component<stage::RectMask>()->enabled());
    // The mode stays on and no frame follows, so the changes made for editing have to be undone as
    // the widgets end.
    for (const auto* thing : {&panel, &stick, &page}) release(*thing);
    for (const auto& picture : pictures) EXPECT_EQ(picture->color().a, 0);
    EXPECT_TRUE(root->component<stage::RectMask>()->enabled());
}

TEST_F(Views, APanelIsEditedAlone) {
    auto& panel = standin::panel(world, page, {0, 0, 500, 500}, standin::eScrollBarType::None, 0);
    auto& inside = standin::picture(world, panel, {0, 0, 50, 50}, Color::white);
    auto& beside = standin::picture(world, page, {600, 0, 50, 50}, Color::white);
    edit(page, {&panel, &inside});
    for (int i = 0; i < 2; ++i) {
        host.uiEditorModeSelectEditUi(api, panel.entity, idOf(panel));
        EXPECT_TRUE(object(inside)->active());
        EXPECT_FALSE(object(beside)->active());
        EXPECT_TRUE(layout().IsEditingScreenUi) << "as before";
        // Two ways out of the panel: the first round chooses the page again, the second leaves the
        // mode. Both have to show the neighbour again.
        i ? host.changeToUIEditorMode(api, false) : host.uiEditorModeSelectEditUi(api, page.entity, idOf(page));
        EXPECT_TRUE(object(beside)->active());
    }
}

TEST_F(Views, AGameTakesTheCameraFromASign) {
    platform.screen.resize({400, 200}); // quickly drawn
    auto& sign = standin::sign(world, {500, 250}).at({3, 1, 5});
    world.camera().at({0, 0, -3});
    edit(sign, {});
    call.updateCurEditUi(api, idOf(sign));
    frame(60);
    const auto canvas = object(sign)->component<stage::Canvas>();
    EXPECT_EQ(canvas->sortingOrder(), ui::UiCanvasImpl::Top);
    // The mode is still on; losing this flag is enough to give the sign its usual order back.
    sign.set("api_getIsCurEditUiRootChild", false); // another root is edited
    frame();
    EXPECT_EQ(canvas->sortingOrder(), ui::UiCanvasImpl::Normal);

    settings::runtimeValue().setRunning(true);
    const auto camera = stage::Camera::main()->object();
    // The game places the camera itself, and in 60 frames no flight back may move it.
    camera->setPosition({7, 8, 9});
    frame(60);
    EXPECT_EQ(camera->position(), Vector3(7, 8, 9));
    settings::runtimeValue().setRunning(false);
}

// The engine has added a way on the screen to the widget's place.
TEST_F(Views, AWayOnTheScreenIsLongerOnASmallPage) {
    auto& picture = standin::picture(world, page, {100, 100, 50, 50}, Color::white);
    edit(page, {&picture});
    page.set("api_getScale", 0.5f);
    frame();
    // The old place of 100, 100 with a way of 30 and 20 on the screen. At a zoom of 0.5 that way
    // is 60 and 40 units, so the picture goes to 160, 140 and the engine is told so.
    picture.set("api_getOffset", standin::sVector2{130, 120}).set("IsUseAbsoluteCoord", true);
    world.changed(picture, {"m_offset"});
    EXPECT_EQ(object(picture)->component<stage::RectTransform>()->anchoredPosition(), Vector2(160, 140));
    EXPECT_THAT(heard("binding_setOffset"), testing::ElementsAre("binding_setOffset 160 140 0"));
}

TEST_F(Views, NewWidgetsAppearWhereTheCreatorPoints) {
    auto& clicked = standin::picture(world, page, {0, 0, 50, 50}, Color::white).set("api_isRightClickCreate", true);
    clicked.set("api_rightClickCreatePos", standin::sVector2{700, 300});
    auto& dragged = standin::picture(world, page, {0, 0, 50, 50}, Color::white);
    edit(page, {&clicked, &dragged});
    const auto placeOf = [&](const standin::Thing& thing) {
        return object(thing)->component<stage::RectTransform>()->anchoredPosition();
    };
    EXPECT_EQ(placeOf(clicked), Vector2(700, 300));
    clicked.set("api_rightClickCreatePos", standin::sVector2{800, 200});
    world.changed(clicked, {"m_offset"}); // all that one hears whose parent came late
    EXPECT_EQ(placeOf(clicked), Vector2(800, 200));

    point({200, 900});
    press();
    host.uiEditorBeginDragResource(api, idOf(dragged));
    frame();
    // The drag ends before a frame has seen this move, and still has to end at 250, 800. The later
    // move to 900, 900 must not count.
    platform.input.movePointer({250, 800});
    host.uiEditorEndDragResource(api);
    lift();
    point({900, 900});
    EXPECT_THAT(heard("applyMirelDrag"),
                testing::ElementsAre("applyMirelDrag 250 800 50 50 0 0", "applyMirelDrag 250 800 50 50 0 1"));

    // A game starts, and the engine does not say that the drag has ended.
    host.uiEditorBeginDragResource(api, idOf(dragged));
    // Leaving the mode has to forget the open drag, or the picture would follow the pointer once
    // the mode is on again.
    host.changeToUIEditorMode(api, false);
    host.changeToUIEditorMode(api, true);
    host.setCurrentEditUi(api, idOf(page));
    host.uiEditorModeSelectObj(api, dragged.entity, idOf(dragged), false);
    const Vector2 place = placeOf(dragged);
    point({300, 300});
    point({400, 400});
    EXPECT_EQ(placeOf(dragged), place);
}

TEST_F(Views, AnotherSessionBeginsWithAFrameAndAGround) {
    auto& picture = standin::picture(world, page, {100, 100, 50, 50}, Color::white);
    edit(page, {&picture});
    // Still on when the mode ends, and not switched off by the test: the next session has to begin
    // without it, with its frame and its ground.
    host.changeToScreenShowMode(api, true);
    host.changeToUIEditorMode(api, false);
    host.changeToUIEditorMode(api, true);
    host.setCurrentEditUi(api, idOf(page));
    host.uiEditorModeSelectObj(api, picture.entity, idOf(picture), false);
    frame();
    EXPECT_TRUE(layout().frame->object()->active());
    EXPECT_TRUE(ui::UiRuntime::Instance()->DefaultCanvs->object()->active());
}

} // namespace
