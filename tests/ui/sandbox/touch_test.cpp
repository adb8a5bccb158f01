// Fingers on the controls of a game, and what the engine hears of them.
#include "bindings/host_api/classes.h"
#include "native/engine/builders/controls.h"
#include "sandbox_ui_test.h"
#include "settings/runtime_value.h"
#include "stage/graphics/image_codec.h"
#include "stage/scene/resources.h"
#include "stage/ui/image.h"
#include "stage/ui/input_field.h"
#include "ui/sandbox/joystick.h"
#include "ui/sandbox/ui_button.h"
#include "ui/sandbox/ui_event_proxy.h"
#include "ui/sandbox/ui_scroller.h"
#include "ui/small_scripts.h"

namespace {

using namespace engine;
using stage::Color;
using stage::TouchPhase;
using stage::Vector2;
using standin::Thing;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::IsSupersetOf;
using testing::Not;

class Touched : public SandboxUiTest {
protected:
    Touched() { ui::addEventSystem(); }

    void touch(int finger, TouchPhase phase, Vector2 position) {
        platform.input.touch({.position = position, .phase = phase, .fingerId = finger});
    }
    void touchAndStep(int finger, TouchPhase phase, Vector2 position) {
        touch(finger, phase, position);
        frame();
    }
    // In steps of a frame each; the finger stays down.
    void drag(int finger, Vector2 from, Vector2 to, int steps = 5) {
        touchAndStep(finger, TouchPhase::began, from);
        for (int i = 1; i <= steps; ++i)
            touchAndStep(finger, TouchPhase::moved, from + (to - from) * (float(i) / float(steps)));
    }
    // A frame as the app has it: first the device, then the engine.
    void frame() {
        step();
        foundation::SandboxBehaviourManager::Instance().Update();
    }
    // What the engine heard since the last question: "a onDown".
    std::vector<std::string> heard(std::string_view only = "") {
        std::vector<std::string> found;
        for (const auto& call : engine->calls()) {
            const std::string text = call.text.substr(call.text.rfind('.', call.text.find(' ')) + 1);
            if (!text.starts_with(only)) continue;
            const auto name = names.find(call.object);
            found.push_back((name == names.end() ? "" : name->second + " ") + text);
        }
        engine->forgetCalls();
        return found;
    }
    Thing& named(const char* name, Thing& thing) {
        names[thing.part] = name;
        return thing;
    }

    std::map<void*, std::string> names;
    Thing& page = standin::page(world);
};

TEST_F(Touched, TwoFingersPressTwoButtonsAndTheFirstLiftsFirst) {
    named("a", standin::button(world, page, {0, 0, 200, 100}, "A", Color::white));
    named("b", standin::button(world, page, {300, 0, 200, 100}, "B", Color::white));
    world.show();
    frame();
    heard();
    touch(4, TouchPhase::began, {100, 50});
    touchAndStep(7, TouchPhase::began, {400, 50});
    EXPECT_THAT(heard("on"), ElementsAre("a onPointerEnter", "a onDown", "b onPointerEnter", "b onDown"));
    touchAndStep(4, TouchPhase::ended, {100, 50});
    EXPECT_THAT(heard("on"), ElementsAre("a onPointerExit", "a onUp", "a onClick"));
    touchAndStep(7, TouchPhase::ended, {400, 50});
    EXPECT_THAT(heard("on"), ElementsAre("b onPointerExit", "b onUp", "b onClick"));
}

TEST_F(Touched, AButtonIsHeldByOneFingerAndClickedByEach) {
    named("a", standin::button(world, page, {0, 0, 200, 100}, "A", Color::white));
    world.show();
    frame();
    heard();
    const struct {
        int finger;
        TouchPhase phase;
        std::vector<std::string> told;
    } steps[] = {{4, TouchPhase::began, {"a onPointerEnter", "a onDown"}},
                 {7, TouchPhase::began, {}},
                 {7, TouchPhase::ended, {"a onClick"}},
                 {7, TouchPhase::began, {}},
                 {4, TouchPhase::ended, {"a onUp", "a onClick"}},
                 {7, TouchPhase::ended, {"a onPointerExit", "a onClick"}}};
    for (const auto& [finger, phase, told] : steps) {
        touchAndStep(finger, phase, {100, 50});
        EXPECT_EQ(heard("on"), told);
    }
}

TEST_F(Touched, AFingerThatThePhoneTakesAwayClicksNothing) {
    named("buy", standin::button(world, page, {0, 0, 200, 100}, "A", Color::white));
    world.show();
    frame();
    for (const bool engineRuns : {true, false}) {
        touchAndStep(4, TouchPhase::began, {100, 50});
        heard();
        touch(4, TouchPhase::cancelled, {100, 50});
        if (!engineRuns) step(2);
        frame();
        EXPECT_THAT(heard("on"), ElementsAre("buy onPointerExit", "buy onUp"));
    }
}

TEST_F(Touched, AClickEndsWhereItBeganOrOverNothing) {
    named("a", standin::button(world, page, {0, 0, 200, 100}, "A", Color::white));
    named("other", standin::picture(world, page, {300, 0, 200, 100}, Color::white));
    auto& cover = named("cover", standin::picture(world, page, {100, 0, 100, 100}, Color::white));
    world.show();
    frame();
    heard();
    drag(1, {50, 50}, {400, 50}, 1);
    touchAndStep(1, TouchPhase::ended, {400, 50});
    EXPECT_THAT(heard("on"), ElementsAre("a onPointerEnter", "a onDown", "a onPointerExit", "other onPointerEnter",
                                         "other onPointerExit", "a onUp"));
    drag(1, {50, 50}, {900, 900}, 1);
    touchAndStep(1, TouchPhase::ended, {900, 900});
    EXPECT_THAT(heard("onClick"), ElementsAre("a onClick"));

    // What lies above a button takes its presses.
    touchAndStep(1, TouchPhase::began, {150, 50});
    touchAndStep(1, TouchPhase::ended, {150, 50});
    EXPECT_THAT(heard("onDown"), IsEmpty());
    object(cover)->component<stage::Image>()->setRaycastTarget(false);
    touchAndStep(1, TouchPhase::began, {150, 50});
    EXPECT_THAT(heard("onDown"), ElementsAre("a onDown"));
}

TEST_F(Touched, AMouseHasThreeButtonsWhereItIsToldFromFingers) {
    named("a", standin::button(world, page, {0, 0, 200, 100}, "A", Color::white));
    named("b", standin::button(world, page, {300, 0, 200, 100}, "B", Color::white));
    world.show();
    stage::findComponent<ui::UiEventProxy>()->onlyProcessTouchEvents = false;
    platform.input.movePointer({50, 50});
    frame();
    EXPECT_THAT(heard("on"), ElementsAre("a onPointerEnter"));
    platform.input.movePointer({60, 50});
    frame();
    EXPECT_THAT(heard("on"), ElementsAre("a onPointerMove"));
    for (const auto& [key, name] : {std::pair(stage::Key::leftButton, ""),
                                    {stage::Key::rightButton, "Right"},
                                    {stage::Key::middleButton, "Mid"}}) {
        const std::string on = stage::format("on{0}", name);
        platform.input.press(key);
        frame();
        EXPECT_THAT(heard("on"), ElementsAre("a " + on + "Down"));
        platform.input.release(key);
        frame();
        EXPECT_THAT(heard("on"), ElementsAre("a " + on + "Up", "a " + on + "Click"));
        platform.input.press(key);
        frame();
        platform.input.movePointer({400, 50});
        platform.input.release(key);
        frame();
        EXPECT_THAT(heard("on"),
                    ElementsAre("a " + on + "Down", "a onPointerExit", "b onPointerEnter", "a " + on + "Up"));
        platform.input.movePointer({60, 50});
        frame();
        heard();
    }
}

TEST_F(Touched, AButtonIsFreeAgainAfterItWasHidden) {
    auto& button = standin::button(world, page, {0, 0, 200, 100}, "A", Color::white)
                       .set("_transition", eUITransition::kColor)
                       .set("api_getTextPressedColor", sColor{1, 0, 0, 1});
    world.show();
    const auto label = object(button)->componentBelow<stage::Text>();
    const Color free = label->color();
    touchAndStep(1, TouchPhase::began, {100, 50});
    EXPECT_EQ(label->color(), Color(1, 0, 0, 1));
    call.setObjectVisible(api, idOf(button), false);
    touchAndStep(1, TouchPhase::ended, {100, 50});
    call.setObjectVisible(api, idOf(button), true);
    EXPECT_EQ(label->color(), free);
}

TEST_F(Touched, AButtonIsFreeAgainAfterTheEngineHasStoodStill) {
    named("a", standin::button(world, page, {0, 0, 200, 100}, "A", Color::white));
    named("b", standin::button(world, page, {300, 0, 200, 100}, "B", Color::white));
    world.show();
    for (const bool fingers : {true, false}) {
        stage::findComponent<ui::UiEventProxy>()->onlyProcessTouchEvents = fingers;
        platform.input.movePointer({50, 50});
        platform.input.press(stage::Key::leftButton);
        frame();
        EXPECT_THAT(heard("on"), ElementsAre("a onPointerEnter", "a onDown"));
        platform.input.movePointer({500, 500});
        platform.input.release(stage::Key::leftButton);
        for (int i = 0; i < 3; ++i) step();
        EXPECT_THAT(heard("on"), IsEmpty());
        frame();
        EXPECT_THAT(heard("on"), ElementsAre("a onPointerExit", "a onUp"));
        frame();
        EXPECT_THAT(heard("on"), IsEmpty());

        for (const float x : {50.f, 400.f}) {
            platform.input.movePointer({x, 50});
            platform.input.press(stage::Key::leftButton);
            frame();
            platform.input.release(stage::Key::leftButton);
            step(3);
        }
        EXPECT_THAT(heard("on"), IsSupersetOf({"a onDown", "a onUp", "b onDown"})) << "pressed in its first frame";
        frame();
        heard();
    }
}

TEST_F(Touched, ASignInTheWorldIsPressedWhereItIsSeen) {
    auto& sign = standin::sign(world, {500, 250}).at({1, 0, 0});
    named("order", standin::button(world, sign, {0, 125, 500, 125}, "Order", Color::white));
    auto& field = standin::inputField(world, sign, {0, 0, 500, 125}, "Your name", Color::black);
    auto& camera = world.camera().at({0, 0, -3});
    world.show();
    frame();
    const auto press = [&] {
        for (const float x : {400.f, 1300.f}) {
            touchAndStep(1, TouchPhase::began, {x, 550});
            touchAndStep(1, TouchPhase::ended, {x, 550});
        }
        return heard("onClick");
    };
    heard();
    EXPECT_THAT(press(), ElementsAre("order onClick")) << "as the main camera sees it";
    call.updateUiCamera(api, idOf(sign), idOf(camera));
    EXPECT_THAT(press(), ElementsAre("order onClick"));
    for (const TouchPhase phase : {TouchPhase::began, TouchPhase::ended}) touchAndStep(1, phase, {1300, 450});
    EXPECT_EQ(stage::EventSystem::current()->selected(), object(field)) << "an empty page lies before it";
}

TEST_F(Touched, TheScreenLiesAboveAllSigns) {
    named("far", standin::button(world, standin::sign(world, {500, 500}).set("_alwaysOnTop", true), {0, 0, 500, 500},
                                 "", Color::white));
    named("near", standin::button(world, page, {900, 400, 200, 200}, "", Color::white));
    world.camera().at({0, 0, -3});
    world.show();
    frame();
    heard();
    touchAndStep(1, TouchPhase::began, {1000, 500});
    touchAndStep(1, TouchPhase::ended, {1000, 500});
    EXPECT_THAT(heard("onDown"), ElementsAre("near onDown"));
    touchAndStep(1, TouchPhase::began, {1150, 500});
    EXPECT_THAT(heard("onDown"), ElementsAre("far onDown"));
}

TEST_F(Touched, WidgetsThatWantToKnowHearOfTenFingers) {
    const auto wants = [&](Thing& thing, const char* name) {
        names[standin::addComponent(engine, thing.entity, standin::kType_sUiTouchEventComponent)] = name;
        return &thing;
    };
    wants(standin::picture(world, page, {0, 0, 500, 500}, Color::white), "lower");
    auto* const upper = wants(standin::picture(world, page, {0, 0, 500, 500}, Color::white), "upper");
    world.show();
    frame();
    heard();
    for (int finger = 0; finger < 11; ++finger) touch(finger, TouchPhase::began, {10.f + float(finger), 10});
    frame();
    auto calls = heard("receiveTouchInfo");
    ASSERT_EQ(calls.size(), 1);
    EXPECT_THAT(calls[0], testing::AllOf(testing::StartsWith("upper"), testing::EndsWith(" 10")));
    frame();
    EXPECT_EQ(heard("receiveTouchInfo").size(), 2) << "later all below hear of it";
    object(*upper)->add<ui::ProtectUIPenetrate>();
    frame();
    EXPECT_THAT(heard("receiveTouchInfo"), IsEmpty());
}

TEST_F(Touched, AGameMayEndUnderItsPlayersFingers) {
    const stage::Rect place{0, 0, 200, 200};
    const auto at = [&](float x) { return stage::Rect{x, 0, 200, 200}; };
    standin::button(world, page, place, "A", Color::white);
    standin::panel(world, page, at(300), eScrollBarType::Vertical, 600);
    standin::inputField(world, page, at(600), "write", Color::black);
    standin::joystick(world, page, at(900), Color::white);
    standin::list(
        world, page, at(1200), 10, 100,
        [&](const Thing& list) -> Thing& { return standin::button(world, list, {}, "", Color::white); },
        [](Thing&, int) {});
    settings::runtimeValue().setRunning(true);
    world.show();
    frame();
    frame();
    for (int finger = 0; finger < 5; ++finger) {
        const float x = 100 + 300 * float(finger);
        drag(finger, {x, 50}, {x, 150}, 2);
    }
    const LogRecorder log;
    world.release();
    for (const TouchPhase phase : {TouchPhase::moved, TouchPhase::ended}) {
        for (int finger = 0; finger < 5; ++finger) touch(finger, phase, {100 + 300 * float(finger), 170});
        frame();
    }
    EXPECT_THAT(log.lines, IsEmpty());
}

// Panels

TEST_F(Touched, APanelTellsHowFarItIsScrolledAndWhenItRests) {
    auto& panel = named("panel", standin::panel(world, page, {0, 0, 400, 200}, eScrollBarType::Vertical, 600));
    auto& item = standin::picture(world, panel, {0, 0, 400, 100}, Color::white);
    panel.set("api_getScrollScale", 50).set("api_getShowScrollBar", eScrollBarShowType::Hide);
    world.show();
    const auto content = object(panel)->component<stage::ScrollView>()->content;
    EXPECT_EQ(content->anchoredPosition(), Vector2(0, 200));
    panel.set("api_getScroll", eScrollBarType::Horizontal).set("api_getScrollRange", 800);
    world.changed(panel, {"m_scroll", "m_scrollRange"});
    EXPECT_EQ(content->anchoredPosition(), Vector2(-200, 0));

    frame();
    std::vector<float> percent;
    onCall("sendUiScrollViewValue", [&](const auto& given) { percent = listOf<float>(given[1], given[2]); });
    heard();
    drag(1, {300, 150}, {200, 150});
    auto calls = heard("notifyOnScroll");
    ASSERT_FALSE(calls.empty());
    EXPECT_EQ(calls[0], "panel notifyOnScrollBegin 300 150");
    EXPECT_EQ(calls[1], "panel notifyOnScroll 280 150 -20 0 -20 0 0") << "no time has passed";
    EXPECT_FALSE(object(item)->component<stage::Image>()->raycastTarget()) << "what moves cannot be pressed";
    touchAndStep(1, TouchPhase::ended, {200, 150});
    frame();
    EXPECT_THAT(percent, ElementsAre(testing::AllOf(testing::Gt(50), testing::Le(100))));
    for (int i = 0; i < 500; ++i) frame();
    EXPECT_THAT(heard("notifyOnScrollAnimationEnd"), testing::SizeIs(1));
    EXPECT_THAT(percent, ElementsAre(testing::FloatNear(-content->anchoredPosition().x / 4, 0.5f)));
    EXPECT_TRUE(object(item)->component<stage::Image>()->raycastTarget());

    // The place that the engine knows already is left alone.
    const Vector2 rest = content->anchoredPosition();
    panel.set("api_getScrollScale", -rest.x / 4);
    world.changed(panel, {"m_scrollScale"});
    EXPECT_EQ(content->anchoredPosition(), rest);
    panel.set("api_getScrollScale", 0).set("api_getEnableCutting", false);
    world.changed(panel, {"m_enableCutting", "m_movementType"});
    EXPECT_EQ(content->anchoredPosition(), rest) << "nobody spoke of the place";
}

TEST_F(Touched, APressThatScrollsAPanelIsNoClick) {
    auto& panel = standin::panel(world, page, {0, 0, 400, 400}, eScrollBarType::Vertical, 2000);
    named("buy", standin::button(world, panel, {0, 0, 400, 200}, "", Color::white));
    named("buy", standin::button(world, standin::picture(world, panel, {0, 200, 400, 200}, Color::white),
                                 {0, 0, 400, 200}, "", Color::white));
    world.show();
    frame();
    const auto view = object(panel)->component<stage::ScrollView>();
    for (const float y : {100.f, 300.f}) // one lies on a card
        for (const int rests : {0, 20}) {
            view->stop();
            view->content->setAnchoredPosition({});
            frame();
            drag(1, {100, y}, {100, y + 60}, 3);
            for (int i = 0; i < rests; ++i) touchAndStep(1, TouchPhase::stationary, {100, y + 60});
            touchAndStep(1, TouchPhase::ended, {100, y + 60});
            EXPECT_GT(view->content->anchoredPosition().y, 30);
        }
    view->setVelocity({0, 500});
    touchAndStep(1, TouchPhase::began, {100, 300});
    touchAndStep(1, TouchPhase::ended, {100, 300});
    EXPECT_THAT(heard("onClick"), IsEmpty());
    touchAndStep(1, TouchPhase::began, {100, 300});
    touchAndStep(1, TouchPhase::ended, {100, 300});
    EXPECT_THAT(heard("onClick"), ElementsAre("buy onClick"));
}

TEST_F(Touched, ATapMaySlipAcrossAPanelOrWhereThatCannotMove) {
    auto& panel = standin::panel(world, page, {0, 0, 400, 400}, eScrollBarType::Vertical, 2000);
    panel.set("_movementType", eScrollViewMovementType::Clamped);
    panel.set("api_getPivot", sVector2{0.5f, 0.5f}).set("api_getOffset", sVector2{200, 200});
    named("buy", standin::button(world, panel, {0, 0, 400, 400}, "", Color::white));
    world.show();
    frame();
    const struct {
        const char* how;
        Vector2 way;
        float range, angle;
        bool clicks;
    } cases[] = {{"across", {60, 0}, 2000, 0, true},        {"across, mostly", {60, 4}, 2000, 0, true},
                 {"slanting", {9, 6}, 2000, 0, false},      {"against its end", {0, -60}, 2000, 0, false},
                 {"where all fits", {0, 60}, 400, 0, true}, {"on a turned one", {60, 0}, 2000, 90, false},
                 {"across that", {0, 60}, 2000, 90, true}};
    for (const auto& [how, way, range, angle, clicks] : cases) {
        SCOPED_TRACE(how);
        panel.set("api_getScrollRange", range).set("api_getAngle", angle);
        world.changed(panel);
        const auto view = object(panel)->component<stage::ScrollView>();
        view->stop();
        view->content->setAnchoredPosition({});
        frame();
        heard();
        const Vector2 from{200, 200}, to = from + way;
        drag(1, from, to);
        for (int i = 0; i < 20; ++i) touchAndStep(1, TouchPhase::stationary, to);
        touchAndStep(1, TouchPhase::ended, to);
        EXPECT_EQ(heard("onClick").size(), clicks);
    }
}

TEST_F(Touched, APanelFollowsOneFingerAndThenTheOther) {
    named("panel", standin::panel(world, page, {0, 0, 400, 200}, eScrollBarType::Vertical, 600));
    world.show();
    frame();
    heard();
    drag(1, {100, 50}, {100, 100}, 1);
    drag(2, {300, 50}, {300, 100}, 1);
    touchAndStep(1, TouchPhase::ended, {100, 100});
    touchAndStep(2, TouchPhase::ended, {300, 100});
    using testing::StartsWith;
    EXPECT_THAT(heard("notifyOnScroll"),
                ElementsAre(StartsWith("panel notifyOnScrollBegin 100 50"), StartsWith("panel notifyOnScroll 100 100"),
                            StartsWith("panel notifyOnScrollEnd 100 100"),
                            StartsWith("panel notifyOnScrollBegin 300 100"),
                            StartsWith("panel notifyOnScrollEnd 300 100")));
}

TEST_F(Touched, AGlidingPanelIsStoppedByATapThoughItLetsOthersThrough) {
    named("behind", standin::button(world, page, {0, 0, 400, 200}, "", Color::white));
    auto& panel = standin::panel(world, page, {0, 0, 400, 200}, eScrollBarType::Vertical, 2000);
    standin::picture(world, panel.set("_raycastTarget", false), {0, 0, 400, 2000}, Color::white);
    world.show();
    frame();
    heard();
    const auto view = object(panel)->component<stage::ScrollView>();
    view->setVelocity({0, 500});
    frame();
    touchAndStep(1, TouchPhase::began, {100, 50});
    touchAndStep(1, TouchPhase::ended, {100, 50});
    EXPECT_EQ(view->velocity(), Vector2());
    EXPECT_THAT(heard("on"), Not(Contains(HasSubstr("behind"))));
    frame();
    EXPECT_FALSE(object(panel)->component<stage::Image>()->raycastTarget());
}

TEST_F(Touched, AListStaysInAPanelThatIsFlungAgainstItsEnd) {
    const Thing& panel = standin::panel(world, page, {0, 0, 400, 300}, eScrollBarType::Vertical, 400);
    const Thing& list = standin::list(
        world, panel, {0, -100, 400, 400}, 100, 100,
        [&](const Thing& list) -> Thing& { return standin::button(world, list, {}, "", Color::white); },
        [](Thing&, int) {});
    world.show();
    frame();
    frame();
    const auto view = [&](const Thing& thing) { return object(thing)->component<stage::ScrollView>(); };
    view(panel)->setVelocity({0, 500});
    drag(1, {100, 50}, {100, 250});
    EXPECT_GT(view(panel)->content->anchoredPosition().y, 100);
    EXPECT_NEAR(view(list)->content->anchoredPosition().y, 0, 0.01f);
}

TEST_F(Touched, APanelHearsOfADragThatBeganOnTheLastGamesPanelFromItsOwnBeginningOn) {
    const auto made = [&](standin::World& world, const Thing& page) -> Thing& {
        return standin::panel(world, page, {0, 0, 200, 200}, eScrollBarType::Vertical, 600);
    };
    const Thing& first = made(world, page);
    world.show();
    frame();
    const auto shown = object(first);
    drag(1, {100, 50}, {100, 150});
    world.release();
    standin::World next(engine);
    const Thing& second = made(next, standin::page(next));
    next.show();
    ASSERT_EQ(object(second), shown);
    heard();
    names[second.part] = "second";
    for (const float y : {170.f, 180.f}) touchAndStep(1, TouchPhase::moved, {100, y});
    EXPECT_THAT(heard("notifyOnScroll"),
                ElementsAre("second notifyOnScrollBegin 100 170", "second notifyOnScroll 100 180 0 10 0 10 5000"));
    EXPECT_FLOAT_EQ(shown->component<stage::ScrollView>()->content->anchoredPosition().y, 10);
}

TEST_F(Touched, ADragEndsWhenWhatItHoldsIsHidden) {
    auto& panel = named("panel", standin::panel(world, page, {0, 0, 400, 200}, eScrollBarType::Vertical, 600));
    world.show();
    const auto change = [&](const char* name, const auto& to) {
        panel.set(name, to);
        world.changed(panel, {"m_scroll", "m_showScrollBar"});
    };
    const auto hide = [&] { call.setObjectVisible(api, idOf(panel), false); };
    const auto hideBar = [&] { change("api_getShowScrollBar", eScrollBarShowType::Hide); };
    const auto fix = [&] { change("api_getScroll", eScrollBarType::None); };
    using enum eScrollBarShowType;
    const struct {
        const char* how;
        eScrollBarShowType bar;
        float x;
        std::function<void()> end;
    } cases[] = {{"the panel", ShowWhenScrolling, 100, hide},
                 {"the panel, by its bar", AlwaysShow, 394, hide},
                 {"the bar alone", AlwaysShow, 394, hideBar},
                 {"it scrolls no more", ShowWhenScrolling, 100, fix}};
    const auto bar = object(panel)->componentsBelow<stage::ScrollBar>(true)[1]->object();
    for (const auto& [how, shows, x, end] : cases) {
        SCOPED_TRACE(how);
        change("api_getShowScrollBar", shows);
        frame();
        drag(1, {x, 150}, {x, 100}, 1);
        EXPECT_TRUE(bar->active());
        heard();
        end();
        frame();
        EXPECT_THAT(heard("notifyOnScroll"),
                    ElementsAre(stage::format("panel notifyOnScrollEnd {0} 100 0 -50 0 0 0", x)));
        call.setObjectVisible(api, idOf(panel), true);
        EXPECT_FALSE(bar->active() && shows == ShowWhenScrolling);
        touchAndStep(1, TouchPhase::ended, {x, 100});
    }
}

TEST_F(Touched, APanelTellsOfNoLeapWhenOtherPixelsAreDrawn) {
    named("panel", standin::panel(world, page, {0, 0, 400, 200}, eScrollBarType::Vertical, 600));
    world.show();
    frame();
    drag(1, {100, 50}, {100, 100});
    platform.screen.setScale(0.5f);
    frame();
    heard();
    touchAndStep(1, TouchPhase::moved, {100, 104});
    EXPECT_THAT(heard("notifyOnScroll"), ElementsAre(HasSubstr(" 50 52 0 42 0 2 ")));
}

TEST_F(Touched, StoppingAPanelKeepsWhatOthersTell) {
    const auto made = [&](float x) -> Thing& {
        return standin::panel(world, page, {x, 0, 200, 200}, eScrollBarType::Vertical, 600)
            .set("api_getShowScrollBar", eScrollBarShowType::Hide);
    };
    auto &left = made(0), &right = made(300);
    world.show();
    frame();
    drag(1, {100, 50}, {100, 150});
    drag(2, {400, 50}, {400, 150});
    heard();
    touch(1, TouchPhase::moved, {100, 170});
    touch(2, TouchPhase::moved, {400, 170});
    step();
    stage::EventSystem::current()->step();
    call.stopScrollUiPanel(api, idOf(left));
    ui::UiRuntime::Instance()->SandboxUpdate();
    EXPECT_TRUE(widget(right));
    const auto calls = heard();
    EXPECT_THAT(calls, Contains(testing::AllOf(HasSubstr("sendUiScrollViewValue"), testing::EndsWith(" 1"))));
}

// As a chat does, for which the engine gives no other place.
TEST_F(Touched, APanelMayGrowUnderThePlayersHand) {
    auto& panel = standin::panel(world, page, {0, 0, 400, 200}, eScrollBarType::Vertical, 2000);
    world.show();
    frame();
    const auto view = object(panel)->component<stage::ScrollView>();
    const auto place = [&] { return view->content->anchoredPosition().y; };
    float range = 2000;
    const auto grow = [&] {
        panel.set("api_getScrollRange", range += 100);
        world.changed(panel, {"m_scrollRange"});
        EXPECT_EQ(view->content->size().y, range);
    };
    drag(1, {100, 50}, {100, 150});
    const float dragged = place();
    EXPECT_GT(dragged, 50);
    grow();
    EXPECT_EQ(place(), dragged);
    touchAndStep(1, TouchPhase::moved, {100, 170});
    EXPECT_FLOAT_EQ(place(), dragged + 20);
    touchAndStep(1, TouchPhase::ended, {100, 170});
    frame();
    const float flung = place();
    EXPECT_GT(flung, dragged + 20);
    grow();
    EXPECT_EQ(place(), flung);
    frame();
    EXPECT_GT(place(), flung) << "it glides on";

    panel.set("api_getScrollScale", 50);
    world.changed(panel, {"m_scrollScale"});
    EXPECT_EQ(place(), 1000) << "the game wants another place";
}

TEST_F(Touched, APanelStaysWhereItWasLeft) {
    auto& panel = standin::panel(world, page, {0, 0, 400, 200}, eScrollBarType::Vertical, 500);
    panel.set("_movementType", eScrollViewMovementType::Clamped);
    onCall("sendUiScrollViewValue",
           [&](const auto& given) { panel.set("api_getScrollScale", listOf<float>(given[1], given[2]).at(0)); });
    world.show();
    frame();
    const auto content = object(panel)->component<stage::ScrollView>()->content;
    const auto pull = [&](float x, float way, int rests = 0) { // frames before the finger is lifted
        return [=, this] {
            drag(1, {x, 100}, {x, 100 + way});
            for (int i = 0; i < rests; ++i) touchAndStep(1, TouchPhase::stationary, {x, 100 + way});
            touchAndStep(1, TouchPhase::ended, {x, 100 + way});
        };
    };
    const auto turn = [&] {
        platform.input.movePointer({100, 100});
        platform.input.turnWheel(-3);
        frame();
    };
    const struct {
        const char* how;
        std::function<void()> scroll;
    } cases[] = {{"dragged", pull(100, 60, 500)},
                 {"flung against its end", pull(100, 90)},
                 {"by its bar", pull(394, -30)},
                 {"a page on by its bar", pull(394, 0)},
                 {"by the wheel", turn}};
    for (const auto& [how, scroll] : cases) {
        SCOPED_TRACE(how);
        panel.set("api_getScrollScale", 0);
        world.changed(panel, {"m_scrollScale"});
        frame();
        scroll();
        for (int i = 0; i < 100; ++i) {
            const float place = content->anchoredPosition().y;
            EXPECT_GT(place, 10);
            world.changed(panel);
            ASSERT_FLOAT_EQ(content->anchoredPosition().y, place);
            frame();
        }
    }
}

TEST_F(Touched, AnObjectThatIsUsedAgainShowsNothingOfItsLastUse) {
    const stage::Texture pixels(8, 8);
    world.texture({eTextureFormat::kPNG, 8, 8, {stage::toPng(pixels)}});
    const auto shelf = [&](standin::World& world, const Thing& page) -> Thing& {
        return standin::panel(world, page, {0, 0, 200, 200}, eScrollBarType::Vertical, 400);
    };
    auto& panel = shelf(world, page).set("api_getBarTransition", eUITransition::kImage).set("api_getBarImageId", 1);
    auto& button = standin::button(world, page, {0, 0, 100, 100}, "", Color::white).set("_enableShowArea", true);
    world.show();
    const auto panelObject = object(panel), buttonObject = object(button);
    const auto picture = panelObject->componentsBelow<stage::ScrollBar>(true)[1]->targetGraphic().as<stage::Image>();
    const auto own = picture->sprite();
    buttonObject->component<stage::Image>()->setMaterial(stage::Graphic::defaultMaterial()->copy());
    world.release();

    standin::World next(engine);
    auto& nextPage = standin::page(next);
    auto& nextPanel = shelf(next, nextPage);
    auto& nextButton = standin::button(next, nextPage, {0, 0, 100, 100}, "", Color::white);
    next.show();
    ASSERT_EQ(object(nextPanel), panelObject);
    EXPECT_FALSE(picture->sprite() == own);
    ASSERT_EQ(object(nextButton), buttonObject);
    const auto shown = buttonObject->component<stage::Image>();
    EXPECT_TRUE(shown->enabled());
    EXPECT_EQ(buttonObject->component<stage::Button>()->targetGraphic(), shown);
    EXPECT_EQ(shown->material(), stage::Graphic::defaultMaterial());
}

TEST_F(Touched, AButtonKeepsItsLookWhenItGetsMargins) {
    auto& button = standin::button(world, page, {0, 0, 100, 100}, "", Color::white)
                       .set("_imageType", eImageType::kFilled)
                       .set("_fillAmount", 0.25f);
    world.show();
    button.set("_enableShowArea", true);
    world.changed(button, {"m_enableShowArea"});
    const auto shown = object(button)->component<stage::Button>()->targetGraphic().as<stage::Image>();
    EXPECT_EQ(shown->object()->name, "ShowArea");
    EXPECT_EQ(shown->type(), stage::ImageType::filled);
    EXPECT_EQ(shown->fillAmount(), 0.25f);
}

// Lists

class TouchedList : public Touched {
protected:
    Thing& list = standin::list(
        world, page, {0, 0, 400, 300}, 100, 100,
        [this](const Thing& list) -> Thing& {
            ++made;
            return standin::button(world, list, {}, "", Color::white)
                .set("_enableShowArea", made % 2 == 0)
                .set("onClick", [this](const standin::Arguments&) { return ++clicks, standin::Value(); });
        },
        [this](Thing& item, int index) { shown[&item] = index; });
    int made = 0, clicks = 0;
    std::map<Thing*, int> shown;

    TouchedList() {
        world.show();
        frame();
        frame();
    }
};

TEST_F(TouchedList, MakesAnItemForEachCellAndUsesItAgain) {
    EXPECT_EQ(made, 8) << "three in sight, five ahead";
    const auto indexOf = [&](Thing& item) { return call.getDataIndexByObjectUiScroller(api, idOf(list), item.entity); };
    for (const auto& [item, index] : shown) {
        EXPECT_EQ(indexOf(*item), index);
        EXPECT_TRUE(object(*item)->parent()->component<ui::ItemCellView>());
        world.changed(*item); // does not tear it out of its cell
        EXPECT_TRUE(object(*item)->parent()->component<ui::ItemCellView>());
        EXPECT_EQ(object(*item)->component<stage::RectTransform>()->size(), Vector2(382, 100)) << "beside the bar";
    }
    call.jumpToDataIndexOnUiScroller(api, idOf(list), 50, 0, 0);
    frame();
    frame();
    EXPECT_LE(made, 14) << "cells before the view too";
    int first = 0;
    call.getUiAsyncProperty(api, idOf(list), eUiAsyncPropertyType::kDataIndex, &first);
    EXPECT_EQ(first, 51);
    const int before = made;
    call.jumpToDataIndexOnUiScroller(api, idOf(list), 20, 0, 0);
    frame();
    frame();
    EXPECT_EQ(made, before);
    world.changed(list, {"m_isDataDirty"});
    frame();
    EXPECT_EQ(made, before);
}

TEST_F(TouchedList, ItsItemsMayGrowFromTheirMiddle) {
    Thing& item = *shown.begin()->first;
    item.set("api_getPivot", sVector2{0.5f, 0.5f}).set("api_getRuntimeScale", sVector2{2, 2});
    world.changed(item, {"m_runtimeScale", "m_pivot"});
    EXPECT_EQ(object(item)->component<stage::RectTransform>()->rect(), stage::Rect(-191, -50, 382, 100));
    EXPECT_EQ(object(item)->localScale().x, 2);
}

TEST_F(TouchedList, APressThatBecomesADragIsNoClick) {
    const auto view = object(list)->component<stage::ScrollView>();
    for (const float y : {150.f, 50.f}) { // one of them has a picture with margins
        view->stop();
        view->content->setAnchoredPosition({});
        clicks = 0;
        touchAndStep(1, TouchPhase::began, {100, y});
        touchAndStep(1, TouchPhase::ended, {100, y});
        EXPECT_EQ(clicks, 1);
        drag(1, {100, y}, {100, y + 90});
        EXPECT_GT(view->content->anchoredPosition().y, 50);
        touchAndStep(1, TouchPhase::ended, {100, y + 90});
        EXPECT_EQ(clicks, 1);
    }
}

TEST_F(TouchedList, ASwipeThatDoesNotMoveItIsNoClickEither) {
    list.set("api_getScrollMovementType", eScrollMovementType::Clamped);
    world.changed(list, {"m_scrollMovementType"});
    for (const Vector2 to : {Vector2{200, 150}, {100, 120}}) { // across, and against its end
        drag(1, {100, 150}, to);
        touchAndStep(1, TouchPhase::ended, to);
        EXPECT_EQ(clicks, 0);
    }
}

TEST_F(TouchedList, ASwipeWithinTwoFramesIsNoClickEither) {
    touch(1, TouchPhase::began, {100, 110});
    touchAndStep(1, TouchPhase::moved, {100, 130});
    touch(1, TouchPhase::moved, {100, 160});
    touchAndStep(1, TouchPhase::ended, {100, 190});
    EXPECT_EQ(clicks, 0);
    EXPECT_FLOAT_EQ(object(list)->component<stage::ScrollView>()->content->anchoredPosition().y, 80);
}

TEST_F(TouchedList, ButtonsThatAnItemGetsLaterAreNotPressedByADragEither) {
    for (const auto& [item, index] : std::map(shown))
        world.showLate(named("late", standin::button(world, *item, {0, 0, 400, 100}, "", Color::white)));
    frame();
    heard();
    drag(1, {100, 150}, {100, 190});
    touchAndStep(1, TouchPhase::ended, {100, 190});
    EXPECT_THAT(heard("onClick"), IsEmpty());
    EXPECT_GT(object(list)->component<stage::ScrollView>()->content->anchoredPosition().y, 20);
}

TEST_F(TouchedList, IsDraggedOnWhenTheItemBelowTheFingerGoes) {
    const auto view = object(list)->component<stage::ScrollView>();
    const auto place = [&] { return view->content->anchoredPosition().y; };
    drag(1, {100, 50}, {100, 990}); // further than there are items kept
    EXPECT_GT(place(), 700);
    for (const float y : {700.f, 300.f}) {
        list.set("api_getNumberOfItems", int(y));
        world.changed(list, {"m_isDataDirty"});
        touchAndStep(1, TouchPhase::moved, {100, y});
        EXPECT_NEAR(place(), y - 50, 1) << "from where the finger went down";
    }
    touchAndStep(1, TouchPhase::moved, {100, 500});
    touchAndStep(1, TouchPhase::ended, {100, 500});
    EXPECT_FALSE(view->dragging());
    EXPECT_GT(std::abs(view->velocity().y), 100) << "it is flung";
}

TEST_F(TouchedList, HearsOfOtherDataWhateverElseTheGameAnswers) {
    auto& label = standin::label(world, page, {0, 0, 300, 100}, "", 40, Color::black);
    int answers = 0;
    label.set("notifyTextPreferredSizeChanged", [&](const standin::Arguments&) {
        if (++answers > 40) return standin::Value();
        label.set("api_getText", std::string(std::size_t(answers), 'i'));
        world.changed(label, {"m_text"});
        if (answers == 32) world.changed(list.set("api_getNumberOfItems", 2), {"m_isDataDirty"});
        return standin::Value();
    });
    world.showLate(label);
    label.set("api_getText", "begin");
    world.changed(label, {"m_text"});
    frame();
    frame();
    EXPECT_EQ(object(list)->component<stage::RecyclingList>()->activeCells().size(), 2u);
}

TEST_F(TouchedList, MovesTogetherWithWhatAnItemScrolls) {
    Thing& item = *std::ranges::find(shown, 1, [](const auto& each) { return each.second; })->first;
    auto& inner = standin::panel(world, item, {0, 0, 400, 100}, eScrollBarType::Horizontal, 2000);
    world.showLate(inner);
    frame();
    drag(1, {200, 150}, {100, 250});
    EXPECT_LT(object(inner)->component<stage::ScrollView>()->content->anchoredPosition().x, -50);
    EXPECT_GT(object(list)->component<stage::ScrollView>()->content->anchoredPosition().y, 40);
}

TEST_F(TouchedList, StopsUnderTheFingerAndNothingIsPressed) {
    const auto view = object(list)->component<stage::ScrollView>();
    drag(1, {100, 50}, {100, 250}, 3);
    touchAndStep(1, TouchPhase::ended, {100, 250});
    frame();
    EXPECT_GT(view->velocity().y, 100);
    heard();
    touchAndStep(1, TouchPhase::began, {100, 150});
    EXPECT_EQ(view->velocity().y, 0);
    touchAndStep(1, TouchPhase::ended, {100, 150});
    EXPECT_THAT(heard("onDown"), IsEmpty());
    EXPECT_EQ(clicks, 0);
    touchAndStep(1, TouchPhase::began, {100, 150});
    touchAndStep(1, TouchPhase::ended, {100, 150});
    EXPECT_EQ(clicks, 1);
}

TEST_F(TouchedList, EndsAJumpWhenItIsTapped) {
    const auto items = object(list)->component<stage::RecyclingList>();
    call.jumpToDataIndexOnUiScroller(api, idOf(list), 90, int(stage::Ease::linear), 10);
    for (int i = 0; i < 10; ++i) frame();
    EXPECT_GT(items->position(), 100);
    touchAndStep(1, TouchPhase::began, {100, 150});
    const float place = items->position();
    touchAndStep(1, TouchPhase::ended, {100, 150});
    frame();
    EXPECT_EQ(items->position(), place);
    EXPECT_EQ(clicks, 0);

    call.jumpToDataIndexOnUiScroller(api, idOf(list), 0, 0, 0);
    call.jumpToDataIndexOnUiScroller(api, idOf(list), 0, int(stage::Ease::linear), 10);
    frame();
    touchAndStep(1, TouchPhase::began, {100, 150});
    touchAndStep(1, TouchPhase::ended, {100, 150});
    EXPECT_EQ(clicks, 1) << "it is there already";
}

TEST_F(TouchedList, TakesPaddingThatIsNoNumber) {
    for (const float odd : {std::nanf(""), stage::infinity, -3e38f}) {
        list.set("api_getContentPadding", sVector4{odd, odd, odd, odd}).set("api_getScrollbarWidth", odd);
        world.changed(list, {"m_contentPadding", "m_scrollbarWidth"});
        frame();
    }
    list.set("api_getContentPadding", sVector4{}).set("api_getScrollbarWidth", 10);
    list.set("api_getNumberOfItems", 2'000'000'000);
    world.changed(list, {"m_contentPadding", "m_isDataDirty"});
    frame();
    EXPECT_FALSE(object(list)->component<stage::RecyclingList>()->activeCells().empty());
}

TEST_F(TouchedList, MayBeMadeWhereNobodySeesIt) {
    const LogRecorder log;
    const auto made = [&]() -> Thing& {
        auto& hidden =
            standin::list(
                world, list, {0, 0, 400, 300}, 100, 100,
                [&](const Thing& list) -> Thing& { return standin::button(world, list, {}, "", Color::white); },
                [](Thing&, int) {})
                .set("api_getContentPadding", sVector4{7, 0, 0, 0});
        world.showLate(hidden);
        world.changed(hidden, {"m_isDataDirty"});
        frame();
        return hidden;
    };
    call.setObjectVisible(api, idOf(list), false);
    const Thing &later = made(), &never = made();
    release(never);
    call.setObjectVisible(api, idOf(list), true);
    frame();
    frame();
    const auto cells = object(later)->component<stage::RecyclingList>()->activeCells();
    ASSERT_FALSE(cells.empty());
    EXPECT_EQ(cells[0]->rect().offsetMin().x, 7);
    EXPECT_THAT(log.lines, IsEmpty());
}

TEST_F(TouchedList, OpensWhereTheGameHasBroughtItAndTellsTheFirstItem) {
    call.setObjectVisible(api, idOf(list), false);
    frame();
    auto& unseen = standin::list(
        world, list, {0, 0, 400, 300}, 100, 100,
        [&](const Thing& list) -> Thing& { return standin::button(world, list, {}, "", Color::white); },
        [](Thing&, int) {});
    world.showLate(unseen);
    frame();
    for (Thing* const each : {&list, &unseen}) {
        heard();
        call.jumpToDataIndexOnUiScroller(api, idOf(*each), 50, 0, 0);
        frame();
        EXPECT_THAT(heard("api_setDataIndex"), ElementsAre("api_setDataIndex 51"));
    }
    call.setObjectVisible(api, idOf(list), true);
    frame();
    for (Thing* const each : {&list, &unseen})
        EXPECT_EQ(object(*each)->component<stage::RecyclingList>()->position(), 5000);
}

TEST_F(TouchedList, AsksForNoItemsBeforeItIsOpened) {
    call.setObjectVisible(api, idOf(list), false);
    int asked = 0;
    auto& unseen = standin::list(
        world, list, {0, 0, 400, 300}, 100, 100,
        [&](const Thing& list) -> Thing& { return ++asked, standin::button(world, list, {}, "", Color::white); },
        [](Thing&, int) {});
    world.showLate(unseen);
    world.changed(unseen, {"m_isDataDirty"});
    frame();
    frame();
    EXPECT_EQ(asked, 0);
    call.setObjectVisible(api, idOf(list), true);
    frame();
    EXPECT_EQ(asked, 8);
}

TEST_F(TouchedList, TellsTheFirstItemWhenItBecomesShorterAtItsEnd) {
    call.jumpToDataIndexOnUiScroller(api, idOf(list), 99, 0, 0);
    frame();
    heard();
    world.changed(list.set("api_getNumberOfItems", 50), {"m_isDataDirty"});
    frame();
    frame();
    EXPECT_THAT(heard("api_setDataIndex"), ElementsAre("api_setDataIndex 48"));
}

TEST_F(TouchedList, TellsTheFirstItemWhenItemsTakeOtherRoom) {
    call.jumpToDataIndexOnUiScroller(api, idOf(list), 20, 0, 0);
    frame();
    heard();
    world.changed(list.set("api_getItemSize", 50), {"m_isDataDirty"});
    frame();
    EXPECT_THAT(heard("api_setDataIndex"), ElementsAre("api_setDataIndex 41"));
    world.changed(list.set("api_getContentSpacing", 50), {"m_contentSpacing"});
    frame();
    EXPECT_THAT(heard("api_setDataIndex"), ElementsAre("api_setDataIndex 21"));
}

TEST_F(TouchedList, MayGoRoundAndRestOnItsItems) {
    const auto view = object(list)->component<stage::ScrollView>();
    const auto firstIndex = [&] {
        int first = 0;
        call.getUiAsyncProperty(api, idOf(list), eUiAsyncPropertyType::kDataIndex, &first);
        return first;
    };
    const auto dragBy = [&](float way) {
        drag(1, {100, 150}, {100, 150 + way});
        for (int i = 0; i < 5; ++i) touchAndStep(1, TouchPhase::stationary, {100, 150 + way}); // it does not fling
        touchAndStep(1, TouchPhase::ended, {100, 150 + way});
        for (int i = 0; i < 100; ++i) frame();
    };
    dragBy(-70);
    EXPECT_EQ(firstIndex(), 1) << "it ends there";

    list.set("api_getEnableLoop", true).set("api_getEnableSnapping", true);
    world.changed(list, {"m_enableLoop", "m_enableSnapping"});
    frame();
    dragBy(-70);
    EXPECT_EQ(firstIndex(), 100);
    const auto& cells = view->object()->component<stage::RecyclingList>()->activeCells();
    const float middle = view->rect().worldCorners()[0].y + 150;
    float nearest = 1000;
    for (const auto& cell : cells) {
        const auto corners = cell->rect().worldCorners();
        nearest = std::min(nearest, std::abs((corners[0].y + corners[1].y) / 2 - middle));
    }
    EXPECT_LT(nearest, 1) << "one of them lies in the middle";
}

TEST_F(TouchedList, MayLieAcross) {
    const auto bar = object(list)->componentBelow<stage::ScrollBar>(true);
    const auto items = object(list)->component<stage::RecyclingList>();
    const auto padding = [&] { return items->values().padding; };
    list.set("api_getScrollbarPosition", eScrollbarPosition::Right).set("api_getScrollbarWidth", 20);
    list.set("api_getScrollbarSpacing", 5).set("api_getContentPadding", sVector4{0, 10, 0, 0});
    world.changed(list, {"m_scrollbarPosition", "m_contentPadding"});
    EXPECT_EQ(padding().right, 35);
    EXPECT_EQ(bar->rect().worldCorners()[0].xy(), Vector2(380, 0));

    heard();
    list.set("api_getScrollDirection", eScrollDirection::Horizontal);
    world.changed(list, {"m_scrollDirection"});
    EXPECT_THAT(heard("api_setScrollbarPosition"), ElementsAre(testing::EndsWith(" 1"))) << "below";
    list.set("api_getScrollbarPosition", eScrollbarPosition::Bottom);
    world.changed(list, {"m_scrollbarPosition"});
    frame();
    frame();
    EXPECT_EQ(bar->rect().size(), Vector2(400, 20));
    EXPECT_EQ(padding().bottom, 25);
    for (const auto& [item, index] : shown) {
        const auto corners = object(*item)->component<stage::RectTransform>()->worldCorners();
        EXPECT_FLOAT_EQ(corners[0].x, 100 * float(index));
        EXPECT_FLOAT_EQ(corners[0].y, 25);
    }
    drag(1, {300, 150}, {100, 150});
    EXPECT_LT(items->container()->anchoredPosition().x, -100);
}

TEST_F(TouchedList, ShowsAnItemThatComesInTheSameStep) {
    const auto items = object(list)->component<stage::RecyclingList>();
    for (const bool told : {true, false}) { // before the jump
        list.set("api_getNumberOfItems", told ? 200 : 300);
        if (told) world.changed(list, {"m_isDataDirty"});
        call.jumpToDataIndexOnUiScroller(api, idOf(list), told ? 199 : 299, 0, 0);
        if (!told) world.changed(list, {"m_isDataDirty"});
        frame();
        frame();
        EXPECT_EQ(items->activeCells().back()->dataIndex, told ? 199 : 299);
        EXPECT_EQ(items->position(), told ? 19'700 : 29'700);
    }
}

TEST_F(TouchedList, TakesTheSizeOfItsItemsAfterAJump) {
    const auto items = object(list)->component<stage::RecyclingList>();
    for (const float before : {100.f, 0.f})
        for (const float seconds : {0.f, 0.1f}) {
            world.changed(list.set("api_getItemSize", before), {"m_isDataDirty"});
            frame();
            call.jumpToDataIndexOnUiScroller(api, idOf(list), 50, int(stage::Ease::linear), seconds);
            world.changed(list.set("api_getItemSize", 60), {"m_isDataDirty"});
            for (int i = 0; i < 10; ++i) frame();
            EXPECT_NEAR(items->position(), 3000, 0.01f) << before << ", " << seconds;
            EXPECT_EQ(items->activeCells()[0]->rect().size().y, 60);
        }
}

TEST_F(TouchedList, IsBroughtToItsItemWhateverRoomTheyTakeByThen) {
    const auto items = object(list)->component<stage::RecyclingList>();
    call.jumpToDataIndexOnUiScroller(api, idOf(list), 50, 0, 0);
    list.set("api_getContentSpacing", 10).set("api_getContentPadding", sVector4{0, 0, 30, 0});
    world.changed(list, {"m_contentSpacing", "m_contentPadding"});
    frame();
    EXPECT_EQ(items->position(), 30 + 50 * 110 - 5) << "with half of the space before it";

    call.jumpToDataIndexOnUiScroller(api, idOf(list), 0, 0, 0);
    call.setLinearVelocityUiScroller(api, idOf(list), 500);
    frame();
    EXPECT_GT(items->speed(), 400) << "as a wheel that the game spins";
}

TEST_F(TouchedList, KeepsItsCellsWhenTheCachesAreFreed) {
    const auto cells = [&] { return object(list)->componentsBelow<ui::ItemCellView>(true).size(); };
    const auto before = cells();
    for (int i = 0; i < 3; ++i) {
        stage::dropUnused();
        list.set("api_getContentSpacing", i);
        world.changed(list, {"m_contentSpacing"});
        frame();
        frame();
    }
    EXPECT_EQ(cells(), before);
}

TEST_F(Touched, AListStartsAnewOnAUsedObject) {
    const stage::Texture pixels(8, 8);
    world.texture({eTextureFormat::kPNG, 8, 8, {stage::toPng(pixels)}});
    const auto made = [](standin::World& world, const Thing& page) -> Thing& {
        return standin::list(
            world, page, {0, 0, 400, 300}, 100, 100,
            [&](const Thing& list) -> Thing& { return standin::button(world, list, {}, "", Color::white); },
            [](Thing&, int) {});
    };
    auto& list = made(world, page);
    for (const char* const id : {"api_getBackgroundImageId", "api_getScrollbarImageId", "api_getScrollHandleImageId"})
        list.set(id, 1);
    world.show();
    frame();
    call.jumpToDataIndexOnUiScroller(api, idOf(list), 50, 0, 0);
    const auto former = object(list);
    const auto bar = former->componentBelow<stage::ScrollBar>(true);
    const auto pictures = [&] {
        std::vector<stage::Asset<stage::Sprite>> pictures;
        for (const auto& part : {former, bar->object(), bar->targetGraphic()->object()})
            pictures.push_back(part->component<stage::Image>()->sprite());
        return pictures;
    };
    const auto own = pictures();
    world.release();

    standin::World next(engine);
    auto& another = made(next, standin::page(next));
    next.show();
    frame();
    ASSERT_EQ(object(another), former);
    EXPECT_EQ(former->component<stage::RecyclingList>()->position(), 0);
    for (std::size_t i = 0; i < own.size(); ++i) EXPECT_FALSE(pictures()[i] == own[i]);
    EXPECT_FALSE(pictures()[0]);
}

TEST_F(TouchedList, TakesNoTouchesWhereTheGameWantsNone) {
    auto& quiet = standin::list(
        world, page, {0, 0, 400, 300}, 0, 100,
        [&](const Thing& list) -> Thing& { return standin::button(world, list, {}, "", Color::white); },
        [](Thing&, int) {});
    world.showLate(quiet.set("_raycastTarget", false));
    touchAndStep(1, TouchPhase::began, {100, 150});
    touchAndStep(1, TouchPhase::ended, {100, 150});
    EXPECT_EQ(clicks, 1) << "on the list behind it";
}

TEST_F(TouchedList, ComesAndGoesWithoutTrace) {
    world.release();
    frame();
    EXPECT_FALSE(stage::findComponent<ui::ItemCellView>(true));
}

// Input fields

TEST_F(Touched, AllEditsOfAFrameGoTogether) {
    auto& first = standin::inputField(world, page, {0, 0, 400, 100}, "first", Color::black);
    auto& second = standin::inputField(world, page, {0, 200, 400, 100}, "second\\nline", Color::black);
    world.show();
    frame();
    const auto fieldOf = [&](Thing& thing) { return object(thing)->component<stage::InputField>(); };
    EXPECT_EQ(fieldOf(second)->placeholder.as<stage::Text>()->text(), "second\nline");
    std::vector<int> ids, ends;
    std::string texts;
    onCall("sendInputFieldTextChanged", [&](const standin::Arguments& given) {
        ids = listOf<int>(given[0], given[5]);
        texts = given[1].as<std::string>();
        ends = listOf<int>(given[2], given[5]);
    });
    heard();
    fieldOf(first)->setText("a");
    fieldOf(first)->setText("\u00e9");
    fieldOf(second)->setText("b");
    frame();
    EXPECT_EQ(heard("sendInputFieldTextChanged").size(), 1);
    EXPECT_THAT(ids, ElementsAre(idOf(first), idOf(second)));
    EXPECT_EQ(texts, "\u00e9"
                     "b");
    EXPECT_THAT(ends, ElementsAre(1, 2)) << "the last byte of each";
    frame();
    EXPECT_THAT(heard("sendInputFieldTextChanged"), IsEmpty());

    touchAndStep(1, TouchPhase::began, {100, 50});
    touchAndStep(1, TouchPhase::ended, {100, 50});
    EXPECT_EQ(stage::EventSystem::current()->selected(), object(first));
    frame();
    EXPECT_EQ(heard("sendInputFieldTextChanged").size(), 1) << "the edit has begun";
    platform.input.type("x");
    frame();
    EXPECT_THAT(fieldOf(first)->text(), HasSubstr("x"));
    first.set("api_getText", "x");
    world.changed(first);
    EXPECT_FALSE(fieldOf(first)->placeholder->enabled()) << "it would lie over the text";
}

TEST_F(Touched, AGameMayChangeAndRemoveAFieldWhileThePlayerWrites) {
    std::vector<std::string> told;
    onCall("sendInputFieldTextChanged", [&](const standin::Arguments& given) {
        const bool begins = *static_cast<const bool*>(given[3].as<void*>());
        told.push_back(given[1].as<std::string>() + (begins ? " begins" : ""));
    });
    const auto makeField = [&]() -> Thing& {
        return standin::inputField(world, page, {0, 0, 400, 100}, "", Color::black).set("_limit", 4);
    };
    const auto tapAndType = [&](const char* text) {
        touchAndStep(1, TouchPhase::began, {100, 50});
        touchAndStep(1, TouchPhase::ended, {100, 50});
        frame();
        platform.input.type(text);
        frame();
        frame();
    };
    auto& field = makeField();
    world.show();
    tapAndType("1234");
    EXPECT_THAT(std::exchange(told, {}), ElementsAre(" begins", "1234"));

    field.set("api_getText", "1,234").set("_limit", 6);
    world.changed(field, {"m_text", "m_limit"});
    platform.input.type("5");
    frame();
    frame();
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("1,2345"));

    const auto itsObject = object(field);
    release(field);
    auto& next = makeField();
    world.showLate(next);
    EXPECT_EQ(object(next), itsObject);
    frame();
    EXPECT_THAT(told, IsEmpty()) << "nobody has written into this one";
    tapAndType("6");
    EXPECT_THAT(told, ElementsAre(" begins", "6"));
}

// Joysticks

TEST_F(Touched, AJoystickIsTheSameHoweverManyPixelsAreDrawn) {
    named("stick", standin::joystick(world, page, {0, 0, 300, 300}, Color::white));
    settings::runtimeValue().setRunning(true);
    world.show();
    for (const float scale : {1.0f, 0.5f}) {
        platform.screen.setScale(scale);
        frame();
        frame();
        heard();
        drag(3, {150, 150}, {200, 150}, 1);
        EXPECT_THAT(heard(), Contains("stick notifyDragMove 0.5 0"));
        touchAndStep(3, TouchPhase::ended, {200, 150});
    }
}

TEST_F(Touched, AFloatingJoystickNeverOvertakesTheThumb) {
    auto& thing = standin::joystick(world, page, {0, 0, 300, 300}, Color::white);
    thing.set("api_getMode", eJoystickMode::kFloating);
    settings::runtimeValue().setRunning(true);
    world.show();
    const auto joystick = object(thing)->component<ui::VariableJoystick>();
    for (const float scale : {1.0f, 0.5f})
        for (const int pictures : {60, 30, 10}) { // a second
            SCOPED_TRACE(stage::format("{0} pictures, scale {1}", pictures, scale));
            platform.screen.setScale(scale);
            frame();
            frame();
            // A flick of 0.3 seconds that begins left of the middle and grows slower.
            const auto thumb = [](float part) { return Vector2{70 + 600 * part * (2 - part), 150}; };
            touchAndStep(3, TouchPhase::began, thumb(0));
            for (int i = 1; i <= pictures * 3 / 10; ++i) {
                const Vector2 now = thumb(float(i) / (float(pictures) * 0.3f));
                touchAndStep(3, TouchPhase::moved, now);
                if (now.x > 260) EXPECT_FLOAT_EQ(joystick->Direction().x, 1);
            }
            EXPECT_NEAR(joystick->background->object()->position().x, (670 - 100) * scale, 1) << "it stands on the rim";
            touchAndStep(3, TouchPhase::ended, thumb(1));
        }
}

TEST_F(Touched, AJoystickAndTheBarOfAListAreStretchedWithWhatTheyAreOn) {
    auto& frame = standin::picture(world, page, {0, 0, 400, 400}, Color::white);
    auto& stick = standin::joystick(world, frame, {}, Color::white);
    auto& list = standin::list(
        world, frame, {}, 0, 100, [](const Thing&) -> Thing& { throw std::logic_error("it is empty"); },
        [](Thing&, int) {});
    for (Thing* const each : {&stick, &list})
        each->set("api_getAnchorsX", sVector2{0, 1}).set("api_getAnchorsY", sVector2{0, 1});
    world.show();
    frame.set("_addedSize", sVector2{800, 600});
    world.changed(frame, {"m_addedSize"});
    EXPECT_EQ(object(stick)->component<ui::VariableJoystick>()->background->size(), Vector2(800, 600));
    const auto bar = object(list)->componentBelow<stage::ScrollBar>(true);
    EXPECT_EQ(bar->rect().size(), Vector2(12, 600));
    EXPECT_EQ(bar->rect().worldCorners()[2], object(list)->component<stage::RectTransform>()->worldCorners()[2]);
}

TEST_F(Touched, AJoystickIsFreeAgainAfterTheGameHasEnded) {
    auto& thing = named("stick", standin::joystick(world, page, {0, 0, 300, 300}, Color::white));
    thing.set("api_getThreshold", 0.6f);
    settings::runtimeValue().setRunning(true);
    world.show();
    frame();
    heard();
    drag(3, {150, 150}, {200, 150}, 1);
    EXPECT_THAT(heard(),
                testing::IsSupersetOf({"stick notifyDragBegin", "stick api_setHorizontal 0", "stick api_setDragAngle 0",
                                       "stick notifyDragMove 0.5 0", "stick notifyDragStay 0.5 0"}));
    const auto joystick = object(thing)->component<ui::VariableJoystick>();
    EXPECT_EQ(joystick->handle->anchoredPosition(), Vector2(50, 0));
    touchAndStep(5, TouchPhase::began, {150, 150});
    EXPECT_THAT(heard(), Not(Contains("stick notifyDragBegin"))) << "another finger";

    settings::runtimeValue().setRunning(false);
    touchAndStep(3, TouchPhase::ended, {200, 150});
    EXPECT_THAT(heard(), Contains("stick notifyDragEnd 0.5 0"));
    EXPECT_EQ(joystick->handle->anchoredPosition(), Vector2());
    settings::runtimeValue().setRunning(true);
    float angle = 0;
    thing.set("api_setDragAngle", [&](const standin::Arguments& told) {
        angle = told[0].as<float>();
        return standin::Value();
    });
    drag(3, {150, 150}, {150, 50}, 1);
    EXPECT_EQ(angle, 180.00533f) << "as games know it";
    touchAndStep(3, TouchPhase::moved, {250, 150});
    EXPECT_THAT(heard(), Contains("stick notifyDragMove 1 0"));
    object(thing)->setActive(false);
    frame();
    EXPECT_THAT(heard(), Contains("stick notifyDragEnd 1 0"));
}

TEST_F(Touched, AJoystickLeavesAFingerAloneThatHasPressedAButtonOnIt) {
    const Thing& thing = named("stick", standin::joystick(world, page, {0, 0, 300, 300}, Color::white));
    named("jump", standin::button(world, thing, {0, 0, 60, 60}, "", Color::white));
    settings::runtimeValue().setRunning(true);
    world.show();
    frame();
    heard();
    drag(3, {30, 30}, {50, 30}, 2);
    touchAndStep(3, TouchPhase::ended, {50, 30});
    EXPECT_THAT(heard("notifyDrag"), IsEmpty());
    drag(4, {150, 150}, {200, 150}, 1);
    EXPECT_THAT(heard("notifyDragMove"), ElementsAre("stick notifyDragMove 0.5 0"));
}

TEST_F(Touched, AJoystickThatHidesItselfIsSeenWhileItIsHeld) {
    auto& thing = standin::joystick(world, page, {0, 0, 300, 300}, Color::white).set("api_getAutoHide", true);
    settings::runtimeValue().setRunning(true);
    world.show();
    const auto background = object(thing)->component<ui::VariableJoystick>()->background->object();
    EXPECT_FALSE(background->active());
    drag(3, {150, 150}, {200, 150}, 1);
    for (const auto mode : {eJoystickMode::kFloating, eJoystickMode::kFixed}) {
        thing.set("api_getMode", mode);
        world.changed(thing, {"m_mode"});
        EXPECT_TRUE(background->active());
    }
    touchAndStep(3, TouchPhase::ended, {200, 150});
    EXPECT_FALSE(background->active());
}

TEST_F(Touched, AJoystickFollowsTheThumbThatLiesThereWhenItIsShown) {
    const auto made = [&](standin::World& world, const Thing& page) -> Thing& {
        return standin::joystick(world, page, {0, 0, 300, 300}, Color::white);
    };
    const Thing& first = made(world, page);
    settings::runtimeValue().setRunning(true);
    world.show();
    frame();
    const auto joystick = object(first)->component<ui::VariableJoystick>();
    drag(3, {150, 150}, {200, 150}, 1);
    for (const bool shown : {false, true}) {
        call.setObjectVisible(api, idOf(first), shown);
        frame();
        EXPECT_EQ(joystick->Direction(), Vector2());
    }
    touchAndStep(3, TouchPhase::moved, {220, 150});
    EXPECT_FLOAT_EQ(joystick->Direction().x, 0.7f);

    world.release();
    standin::World next(engine);
    const Thing& second = made(next, standin::page(next));
    next.show();
    ASSERT_EQ(object(second)->component<ui::VariableJoystick>(), joystick);
    heard();
    names[second.part] = "second";
    touchAndStep(3, TouchPhase::moved, {200, 150});
    EXPECT_THAT(heard(), testing::IsSupersetOf({"second notifyDragBegin", "second notifyDragMove 0.5 0"}));
}

} // namespace
