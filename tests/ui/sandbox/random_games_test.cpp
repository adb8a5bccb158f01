// Games in which anything may happen at any time, also within what our side tells. The number names the game.
#include "native/engine/builders/controls.h"
#include "sandbox_ui_test.h"
#include "settings/runtime_value.h"
#include "stage/scene/scenes.h"
#include "support/random_play.h"
#include "ui/sandbox/ui_event_proxy.h"
#include "ui/sandbox/ui_scroller.h"
#include <set>

namespace {

using namespace native;
using stage::Color;
using standin::Arguments;
using standin::Thing;
using standin::Value;

// Plays games made of random actions and random input. All choices are drawn from the generator
// that play seeds. Things answer what they are told with further actions, so act can run within
// act.
class RandomGame : public SandboxUiTest, protected RandomPlay {
protected:
    // The pointer places drawn later lie within 200 by 100. Once play has turned the screen to 100
    // by 200, some of them fall outside it.
    RandomGame() {
        ui::addEventSystem();
        settings::runtimeValue().setRunning(true);
        platform.screen.resize({200, 100});
    }

    // Goes to properties of every kind, so flags, enumerations, counts and sizes also get values
    // that are negative, fractional or far too large.
    Value number() {
        static const Value numbers[] = {0, 1, 2, 3, -1, 0.5f, 20, 100, 1e9f};
        return pick(numbers);
    }
    float length() {
        // 3e38 is just below the largest float, so doubling it gives infinity, and NAN fails every
        // ordered comparison. Code that only checks for too small or too large lets it through.
        static constexpr float lengths[] = {0, 1, 50, -50, 200, 1e9f, 3e38f, NAN};
        return pick(lengths);
    }

    // ---- What a game does

    Thing& make(const Thing& parent) {
        // Places may lie far outside the screen. Values in braces are evaluated from left to
        // right, so the draws keep their order.
        const stage::Rect place{float(below(1500)), float(below(800)), float(below(900)), float(below(900))};
        // Items of a list come from make as well, so an item may be another list. Only add enters
        // things into the vector, so items are not picked by later actions.
        const auto item = [this](const Thing& list) -> Thing& { return make(list); };
        switch (below(13)) {
        case 0:
            return standin::label(*game, parent, place, "some <b>words</b>", 40, Color::white);
        case 1:
            return standin::figure(*game, parent, place, eUiFigureShape::kCircle, Color::white, Color::black, 3);
        case 2:
            return standin::button(*game, parent, place, "press", Color::white);
        case 3:
            return standin::panel(*game, parent, place, eScrollBarType::Vertical, 2000);
        case 4:
            return standin::inputField(*game, parent, place, "write", Color::black);
        case 5:
            return standin::joystick(*game, parent, place, Color::white);
        case 6:
            return standin::video(*game, parent, place, "no address");
        case 7:
            // Monitors and mesh views refer to the first two things, so play must have put them
            // there before anything is made.
            return standin::monitor(*game, parent, place, *things[0], 3).set("api_getRenderSize", sVector2{8, 8});
        case 8:
            return standin::meshView(*game, parent, place, *things[1], {things[0], things[0]})
                .set("api_getRenderSize", sVector2{8, 8});
        case 9:
            return standin::list(*game, parent, place, 1000, 200, item, [](Thing&, int) {});
        case 10:
            // A sign takes neither the parent nor the place drawn above.
            return standin::sign(*game, {500, 250});
        case 11:
            return game->widget(kType_cUiEmptyNodeObject, kType_sUiEmptyNodeComponent, "node").on(parent).frame(place);
        default:
            return standin::picture(*game, parent, place, Color::white);
        }
    }

    void add() {
        // Keeps a game small: with 60 things one more is still added, with 61 none.
        if (things.size() > 60) return;
        // The parent may be any thing, including the box, the camera or one that has been
        // released.
        Thing& thing = make(*pick(things));
        // Whatever it is told, the game may do something about it.
        for (const char* const told : {"notifyTextPreferredSizeChanged",
                                       "urlLegal",
                                       "onPointerEnter",
                                       "onPointerExit",
                                       "onPointerMove",
                                       "onDown",
                                       "onUp",
                                       "onClick",
                                       "onRightDown",
                                       "onRightUp",
                                       "onRightClick",
                                       "onMidDown",
                                       "onMidUp",
                                       "onMidClick",
                                       "notifyOnScrollBegin",
                                       "notifyOnScroll",
                                       "notifyOnScrollEnd",
                                       "notifyOnScrollAnimationEnd",
                                       "notifyItemViewVisibilityChanged",
                                       "notifyLinearVelocityChanged",
                                       "api_updateScrollbarValue",
                                       "api_setItemViewIndex",
                                       "api_setDataIndex",
                                       "api_setScrollbarPosition",
                                       "api_setHorizontal",
                                       "notifyDragBegin",
                                       "notifyDragMove",
                                       "notifyDragStay",
                                       "notifyDragEnd"})
            thing.set(told, [this](const Arguments&) { return answer(), Value(); });
        // Entered before it is shown, so that actions set off by the showing can already pick it.
        // The reference stays good when the vector grows, as that holds only pointers.
        things.push_back(&thing);
        game->showLate(thing);
    }

    void change() {
        // One list for all kinds of things, so a thing often gets a value that its kind has no use
        // for.
        static constexpr const char* numbers[] = {"api_getAlpha",
                                                  "api_getOrder",
                                                  "_overrideOrder",
                                                  "_raycastTarget",
                                                  "api_getAngle",
                                                  "_enableShowArea",
                                                  "api_getEnableMask",
                                                  "api_getInvertMask",
                                                  "_imageType",
                                                  "_fillMethod",
                                                  "api_getFillOrigin",
                                                  "_fillAmount",
                                                  "api_getScroll",
                                                  "api_getScrollRange",
                                                  "api_getScrollScale",
                                                  "api_getShowScrollBar",
                                                  "_movementType",
                                                  "api_getEnableCutting",
                                                  "api_getScrollBarWidth",
                                                  "api_getNumberOfItems",
                                                  "api_getItemSize",
                                                  "api_getContentSpacing",
                                                  "api_getEnableLoop",
                                                  "api_getEnableSnapping",
                                                  "api_getScrollDirection",
                                                  "api_getScrollbarPosition",
                                                  "api_getScrollbarVisibility",
                                                  "api_getFontSize",
                                                  "api_getTextSize",
                                                  "_wrap",
                                                  "_textDirection",
                                                  "api_getAdaptType",
                                                  "_decorationMode",
                                                  "api_getBorderSize",
                                                  "_transition",
                                                  "_clickable",
                                                  "api_getMode",
                                                  "api_getAutoHide",
                                                  "_alwaysOnTop",
                                                  "_playSpeed",
                                                  "_resolution",
                                                  "api_getIsStatic"};
        static constexpr const char* sizes[] = {
            "api_getOffset",   "_addedSize", "api_getRuntimeScale", "api_getPivot",    "api_getAnchorsX",
            "api_getAnchorsY", "_finalSize", "api_getSize",         "api_getWorkArea", "api_getHandleSize"};
        static constexpr const char* properties[] = {
            "m_offset",         "m_pivot",        "m_order",         "m_overrideOrder",
            "m_raycastTarget",  "m_runtimeScale", "m_angle",         "m_alpha",
            "m_enableShowArea", "m_enableMask",   "m_imageType",     "m_scroll",
            "m_enableCutting",  "m_isDataDirty",  "m_enableLoop",    "m_scrollDirection",
            "m_contentPadding", "m_fontSize",     "m_textDirection", "m_adaptType",
            "m_mode",           "m_autoHide",     "m_alwaysOnTop",   "m_videoUrl",
            "m_resolution",     "m_camera",       "m_meshTarget"};
        Thing& thing = *pick(things);
        // Three values and one size are set, possibly the same name twice. What is announced
        // afterwards is either everything or two properties drawn on their own, so a value may
        // change unannounced and an announced one may be as before.
        for (int i = 0; i < 3; ++i) thing.set(pick(numbers), number());
        thing.set(pick(sizes), sVector2{length(), length()});
        if (below(2))
            game->changed(thing);
        else
            game->changed(thing, {pick(properties), pick(properties)});
    }

    // Leaves out the box and the camera at 0 and 1. The two pages that play puts behind them keep
    // the range from being empty.
    const Thing& widget() { return *things[2 + std::size_t(below(things.size() - 2))]; }

    // Below anything, be it below itself.
    void move() {
        Thing& thing = *pick(things);
        // The parent is set on the engine's side first, and only then is our side told to update
        // it. The index among the siblings runs from -1 to 3, so it may be negative or beyond the
        // last one.
        engine->set(engine->get(thing.entity, "_sTransform").as<void*>(), "parentObject", pick(things)->entity);
        call.updateUiParent(api, thing.id());
        call.updateSingleSibilingIndex(api, thing.id(), below(5) - 1);
    }

    void show() {
        const Thing& thing = widget();
        // Half of the released things are created again at once. The others stay in the vector, so
        // later actions also reach things that have no object at that time.
        release(thing);
        if (below(2)) call.createObject(api, thing.entity, thing.id(), {}, {0, 0, 0, 1}, {1, 1, 1});
    }

    void ask() {
        // The id may belong to any kind of thing, so a scroller's call also reaches labels, pages
        // or the camera.
        const int id = pick(things)->id();
        float answer[2];
        switch (below(7)) {
        case 0:
            return call.stopScrollUiPanel(api, id);
        case 1:
            // The index runs from -5 to 1994, while the lists made here have 1000 items, so it can
            // miss at both ends.
            return call.jumpToDataIndexOnUiScroller(api, id, below(2000) - 5, below(30), below(2) ? 0.1f : 0);
        case 2:
            return call.setLinearVelocityUiScroller(api, id, length());
        case 3:
            return call.updateUiGlobalRect(api, id);
        case 4:
            // Only room for the result, which nobody reads. The property is drawn as well and need
            // not suit the thing.
            return call.getUiAsyncProperty(api, id, eUiAsyncPropertyType(below(4)), answer);
        case 5:
            return call.setObjectVisible(api, id, below(2));
        default:
            return call.updateUiImage(api, id);
        }
    }

    void act() {
        const auto action =
            pick(std::array{&RandomGame::add, &RandomGame::add, &RandomGame::change, &RandomGame::change,
                            &RandomGame::move, &RandomGame::show, &RandomGame::ask});
        // Counts how deep actions are nested, since the action may cause reports whose answers act
        // again before it returns.
        ++m_acting;
        (this->*action)();
        --m_acting;
    }

    void answer() {
        // Two of three reports go unanswered, and none is answered once the game has ended.
        if (ended || below(3)) return;
        // Limits the nesting to three: an action of play makes the count 1, its answers may bring
        // it to 2 and then 3, and there they stop.
        if (m_acting < 3) act();
        // A game may end within a report, but only if no action is under way, for that would go on
        // with a released game. With the draw above, this happens in about 1 of 120 such reports.
        if (m_acting == 0 && below(40) == 0) end();
    }

    void end() {
        // Marked as ended before the release, so reports during the release stay unanswered and a
        // second call does nothing.
        if (std::exchange(ended, true)) return;
        game->release();
    }

    // ---- What the player does

    void touch() {
        const int finger = below(3);
        // References into the array, so the new state is kept for the next touch. A finger that is
        // up can only begin. One that is down moves in 3 of 4 cases and else ends, so the phases
        // of each finger come in a valid order.
        auto& [down, place] = fingers[std::size_t(finger)];
        place = {float(below(200)), float(below(100))};
        const auto phase = !down      ? stage::TouchPhase::began
                           : below(4) ? stage::TouchPhase::moved
                                      : stage::TouchPhase::ended;
        down = phase != stage::TouchPhase::ended;
        platform.input.touch({.position = place, .phase = phase, .fingerId = finger});
    }

    void useMouse() {
        platform.input.movePointer({float(below(200)), float(below(100))});
        const stage::Key button =
            pick(std::array{stage::Key::leftButton, stage::Key::rightButton, stage::Key::middleButton});
        // Presses a button only when it is up and releases it only when it is held, in 1 of 4
        // cases. Several buttons can be down together.
        if (!platform.input.held(button))
            platform.input.press(button);
        else if (below(4) == 0)
            platform.input.release(button);
    }

    void play(unsigned number, int frames) {
        // Seeding comes first, as all later draws depend on it.
        random.seed(number);
        game = std::make_unique<standin::World>(engine);
        ended = false;
        // The order is relied upon: make uses the first two things and widget skips them.
        // Assigning the vector also drops the pointers to the things of the previous game.
        things = {&game->shape(ePrimitiveShape::kShapeBox, "box", Color::white), &game->camera().at({0, 0, -5}),
                  &standin::page(*game), &standin::page(*game)};
        game->sun(Color::white, 1);
        game->show();
        // Drawn once, so a game is played either with fingers or with the mouse throughout.
        const bool hasFingers = below(2);
        stage::findComponent<ui::UiEventProxy>()->onlyProcessTouchEvents = hasFingers;
        for (int i = 0; i < frames; ++i) {
            // Up to three actions a frame, none after the end. Input and frames go on even then,
            // so what comes after a release is tried as well.
            for (int actions = below(4); actions > 0 && !ended; --actions) act();
            hasFingers ? touch() : useMouse();
            platform.input.type(pick(std::array{"", "", "abc", "\n"}));
            if (below(20) == 0) step(); // the engine stands still
            if (below(30) == 0) platform.screen.resize(below(2) ? stage::Int2{200, 100} : stage::Int2{100, 200});
            frame();
        }
        // Does nothing if a report has already ended the game. The frame after it gives what was
        // released time to go before the test looks for remains.
        end();
        frame();
    }

    std::unique_ptr<standin::World> game;
    // Pointers only. Nothing is taken out during a game, not even a released thing.
    std::vector<Thing*> things;
    bool ended = false;
    // Whether each finger is down, and where. This is not reset by play, so a finger left down
    // goes on in the next game played with fingers.
    std::array<std::pair<bool, stage::Vector2>, 3> fingers{};

private:
    int m_acting = 0;
};

TEST_F(RandomGame, LeavesNothingBehind) {
    // Set up before the first game, so that the lines of all ten are checked together at the end.
    const LogRecorder log;
    const auto* const runtime = ui::UiRuntime::Instance().get();
    for (unsigned number = 1; number <= 10; ++number) {
        SCOPED_TRACE(number);
        play(number, 60);
        // Every game must have emptied the roots, or its remains would burden the next one. The
        // trace names the number of the game that failed.
        for (const auto& root : {runtime->UiScreenRoot, runtime->UiSurfaceRoot, runtime->NoParent})
            EXPECT_EQ(root->childCount(), 0) << root->name;
        EXPECT_FALSE(stage::findComponent<ui::ItemCellView>(true));
    }
    std::set<std::string> faults; // what is only said begins with the number of its kind
    // Being put below itself is something that move brings about on purpose, so that refusal is no
    // fault. An empty line does count, as its line[0] is the null character and no digit. The set
    // names repeated faults only once.
    for (const std::string& line : log.lines)
        if (!std::isdigit(line[0]) && line.find("cannot be put below itself") == line.npos) faults.insert(line);
    EXPECT_THAT(faults, testing::IsEmpty());
}

} // namespace
