// Pointers on their way through nested objects.
#include "stage/ui/canvas_group.h"
#include "stage/ui/mask.h"
#include "support/log_recorder.h"
#include "support/ui.h"
#include <gmock/gmock.h>

using namespace stage;

namespace {

using Strings = std::vector<std::string>;

// Hears everything that it has been told to hear.
struct Listener {
    // Refers to the list of the test, which must outlive every trigger that writes into it.
    Strings& heard;

    void to(const Ref<SceneObject>& object, std::initializer_list<PointerEvent> events) const {
        // Indexed by the number of the event, so the order of the words has to follow that of
        // PointerEvent.
        static constexpr const char* names[] = {"down",      "up",   "click",   "enter",  "exit",   "beforeDrag",
                                                "beginDrag", "drag", "endDrag", "scroll", "select", "deselect"};
        const auto trigger = object->add<EventTrigger>();
        // Each handler keeps its own copy of the word but only a reference to the list. It does
        // not need the Listener any more once it is added.
        for (const PointerEvent event : events)
            trigger->on(event).add([&heard = heard, word = object->name + " " + names[int(event)]](PointerData&) {
                heard.push_back(word);
            });
    }
};

class EventSystemTest : public TouchTest {
protected:
    // Empties the list as it hands it over, so each expectation sees just what has happened since
    // the last call.
    Strings take() { return std::exchange(heard, {}); }

    Strings heard;
    Listener listen{heard};
};

TEST_F(EventSystemTest, takesAFingerThroughNestedHandlers) {
    using enum PointerEvent;
    const auto panel = image("panel", {0, 0, 100, 100}, canvas->object()),
               button = image("button", {10, 10, 30, 30}, panel->object());
    image("label", {0, 0, 30, 30}, button->object()); // the finger meets this one
    // The two hear different events on purpose: what the button does not listen to has to find its
    // way up to the panel.
    listen.to(panel->object(), {enter, exit, beforeDrag, beginDrag, drag, endDrag});
    listen.to(button->object(), {enter, exit, down, up, click, select, deselect});

    // A tap
    finger({20, 20}, TouchPhase::began);
    // Entering is told to all that lie below the finger, from the inside out. The drag is
    // announced to the panel, the nearest that hears drags, before the button gets its press.
    EXPECT_EQ(take(), Strings({"button enter", "panel enter", "panel beforeDrag", "button down", "button select"}));
    finger({25, 20}, TouchPhase::moved);
    EXPECT_EQ(take(), Strings()) << "so small a movement is none";
    finger({25, 20}, TouchPhase::ended);
    // The release comes before the click, and a lifted finger leaves everything it was over.
    EXPECT_EQ(take(), Strings({"button up", "button click", "button exit", "panel exit"}));

    // A finger that the system takes away clicks nothing.
    finger({20, 20}, TouchPhase::began);
    take();
    finger({20, 20}, TouchPhase::cancelled);
    // The button still gets its release, so that it does not stay pressed, but no click.
    EXPECT_EQ(take(), Strings({"button up", "button exit", "panel exit"}));

    // Off the button, where nobody is to be dragged
    panel->object()->component<EventTrigger>()->setEnabled(false);
    finger({20, 20}, TouchPhase::began);
    finger({60, 20}, TouchPhase::moved);
    finger({60, 20}, TouchPhase::ended);
    // The release goes to the button that was pressed, though the finger has left it, and there is
    // no click off it. No select is heard either, as the button is still selected from the first
    // tap.
    EXPECT_EQ(take(), Strings({"button enter", "button down", "button exit", "button up"}));
    panel->object()->component<EventTrigger>()->setEnabled(true);

    // Dragging the panel by its button
    finger({20, 20}, TouchPhase::began);
    take();
    finger({60, 20}, TouchPhase::moved);
    // Once the drag begins the button has to give up its press, and it is told so before the first
    // drag arrives. The panel is not left, because the finger is still on it.
    EXPECT_EQ(take(), Strings({"button exit", "panel beginDrag", "button up", "panel drag"}));
    finger({20, 20}, TouchPhase::moved);
    finger({20, 20}, TouchPhase::ended);
    // Back over the button the finger enters it again, but the press is gone, so ending there
    // clicks nothing.
    EXPECT_EQ(take(), Strings({"button enter", "panel drag", "panel endDrag", "button exit", "panel exit"}));

    // The target dies, or is switched off, below the finger.
    finger({80, 80}, TouchPhase::began);
    // A press on something that does not hear select still takes the selection from the button.
    EXPECT_EQ(take(), Strings({"panel enter", "panel beforeDrag", "button deselect"}));
    finger({50, 80}, TouchPhase::moved);
    take();
    panel->object()->component<EventTrigger>()->setEnabled(false);
    // The panel was being dragged when its trigger was switched off, so this movement must reach
    // nobody.
    finger({20, 80}, TouchPhase::moved);
    // The button and its label go with the panel. Neither the end of the drag nor an exit may be
    // sent to them afterwards.
    destroy(panel->object());
    finger({20, 80}, TouchPhase::ended);
    EXPECT_EQ(take(), Strings());
}

TEST_F(EventSystemTest, tellsADragFromATapOnlyWhereThereIsATap) {
    using enum PointerEvent;
    const auto page = image("page", {0, 0, 200, 100}, canvas->object()),
               stick = image("stick", {10, 10, 50, 50}, page->object());
    listen.to(page->object(), {drag});
    listen.to(stick->object(), {down, drag});
    finger({20, 20}, TouchPhase::began);
    finger({21, 20}, TouchPhase::moved);
    // The stick hears both the press and the drag, so a movement of one pixel is enough.
    EXPECT_EQ(take(), Strings({"stick down", "stick drag"})) << "what is held follows at once";
    finger({21, 20}, TouchPhase::ended);
    finger({100, 20}, TouchPhase::began);
    finger({101, 20}, TouchPhase::moved);
    // The page hears drags but no press, and there one pixel is still too little to begin.
    EXPECT_EQ(take(), Strings());

    // The picture gets fewer pixels below a finger that rests.
    finger({150, 20}, TouchPhase::moved);
    EXPECT_EQ(take(), Strings({"page drag"}));
    // Changing the scale shifts positions in pixels while the finger itself rests. That shift must
    // not pass for a drag, though one is under way here.
    platform.screen.setScale(0.5f);
    finger({150, 20}, TouchPhase::stationary);
    EXPECT_EQ(take(), Strings());
}

TEST_F(EventSystemTest, survivesHandlersThatEndThemselves) {
    const LogRecorder log;
    const auto button = image("button", {10, 10, 30, 30}, canvas->object());
    // The worst a handler can do to its caller: it destroys the object that is being pressed and
    // then throws. The error has to end up in the log.
    button->object()->add<EventTrigger>()->on(PointerEvent::down).add([&](PointerData&) {
        destroy(button->object());
        throw Error("and fail then");
    });
    finger({20, 20}, TouchPhase::began);
    EXPECT_THAT(log.lines, testing::Contains(testing::HasSubstr("and fail then")));
    // The press has lost its target by now, and releasing the finger must cope with that.
    finger({20, 20}, TouchPhase::ended);
}

TEST_F(EventSystemTest, endsAPressWhoseEndNobodySaw) {
    using enum PointerEvent;
    listen.to(image("first", {0, 0, 50, 50}, canvas->object())->object(), {down, up, click});
    listen.to(image("second", {50, 0, 50, 50}, canvas->object())->object(), {down, up, click});
    finger({10, 10}, TouchPhase::began);
    EXPECT_EQ(take(), Strings({"first down"}));
    // This end goes straight to the input, followed by a plain step, so that the event system
    // misses it.
    platform.input.touch({.position = {10, 10}, .phase = TouchPhase::ended});
    step();
    finger({60, 10}, TouchPhase::began);
    // The old press is released before the new one goes down, and without a click, since no tap
    // was seen to end.
    EXPECT_EQ(take(), Strings({"first up", "second down"}));
}

// Notes when it is called, and with how many hits.
struct WatchedModule : InputModule {
    // Set right after the module is added, as the hooks write through it without asking whether it
    // is there.
    Strings* heard = nullptr;
    void note(const char* hook, const Hits& hits) { heard->push_back(format("{0} {1}", hook, hits.size())); }
    void onFingerPass() override { heard->push_back("pass"); }
    void onFinger(const PointerData& data) override { note("finger", data.hits); }
    void onMouse(const PointerData& data) override { note("mouse", data.hits); }
    void onLeftPress(Hits& hits) override { note("press", hits); }
    void onDragBeyondPress(PointerData&) override { heard->push_back("beyond"); }
};

TEST_F(EventSystemTest, takesTheMouseWhereThereIsNoFinger) {
    using enum PointerEvent;
    // The module that the event system came with has to go first, so that only the watched one
    // handles the input.
    destroy(Ref<Component>(system->object()->component<InputModule>()));
    system->object()->add<WatchedModule>()->heard = &heard;
    const auto panel = image("panel", {0, 0, 100, 100}, canvas->object());
    const auto button = image("button", {0, 0, 50, 50}, panel->object());
    listen.to(panel->object(), {enter, exit, drag, scroll});
    listen.to(button->object(), {enter, exit, down, up, click});
    // One frame of the app, then one of the event system, and all that was heard during both.
    const auto next = [&] {
        step();
        system->step();
        return take();
    };
    Input& input = platform.input;
    EXPECT_EQ(next(), Strings({"pass"})) << "a phone has none, not even in a corner";
    input.movePointer({10, 10});
    input.turnWheel(1);
    // The wheel is not heard by the button and goes on to the panel. The 2 counts the hits, button
    // and panel.
    EXPECT_EQ(next(), Strings({"pass", "button enter", "panel enter", "panel scroll", "mouse 2"}));
    input.press(Key::rightButton);
    EXPECT_EQ(next(), Strings({"pass", "button down", "mouse 2"}));
    input.movePointer({70, 10});
    // The button ends at 50 and the pointer is at 70, so only the panel is hit. The hook runs
    // before the button loses its press and before the panel is dragged.
    EXPECT_EQ(next(), Strings({"pass", "button exit", "beyond", "button up", "panel drag", "mouse 1"}));
    input.movePointer({80, 10});
    // The hook is called again in a later frame of the same drag, not just when it begins.
    EXPECT_EQ(next(), Strings({"pass", "beyond", "panel drag", "mouse 1"}));
    input.release(Key::rightButton);
    // No release is heard, because the button lost its press when the drag began.
    EXPECT_EQ(next(), Strings({"pass", "mouse 1"}));

    // The left button is a finger.
    input.press(Key::leftButton);
    // The pointer changes from mouse to finger, so the panel is left by the one and entered by the
    // other in the same frame.
    EXPECT_EQ(next(), Strings({"pass", "panel exit", "panel enter", "press 1", "finger 1"}));
    input.release(Key::leftButton);
    // The frame of the release still belongs to the finger. Only the next one is the mouse's
    // again, and enters anew.
    EXPECT_EQ(next(), Strings({"pass", "finger 1", "panel exit"}));
    EXPECT_EQ(next(), Strings({"pass", "panel enter", "mouse 1"}));

    // While it is down, another one goes up.
    input.movePointer({20, 10});
    input.press(Key::rightButton);
    next();
    input.press(Key::leftButton);
    next();
    input.release(Key::rightButton);
    // The right button was pressed as a mouse but goes up while the left one acts as a finger. Its
    // release must still reach the pressed button.
    EXPECT_EQ(next(), Strings({"pass", "finger 2", "button up"}));
    input.release(Key::leftButton);
    next();
    next();
    input.movePointer({40, 10});
    // Had that release been missed, this movement would count as a drag, and the hook and the
    // panel would be heard.
    EXPECT_EQ(next(), Strings({"pass", "mouse 2"})) << "it drags no more";
}

struct Priority : GraphicRaycaster {
    int priority = 0;
    int sortPriority() const override { return priority; }
};

TEST_F(EventSystemTest, hitsWhatLiesOnTop) {
    // The names of what is hit, the topmost first.
    const auto hits = [&](Vector2 position) {
        Strings names;
        for (const PointerHit& hit : system->raycast(position)) names.push_back(hit.object->name);
        return names;
    };
    const Rect all{0, 0, 200, 100};
    const auto& root = canvas->object();
    const auto back = image("back", all, root), front = image("front", {0, 0, 100, 100}, root);
    // Made after the front one, but it belongs to the back one and so stays below the front one.
    image("child", {0, 0, 50, 50}, back->object());
    EXPECT_EQ(hits({10, 10}), Strings({"front", "child", "back"}));
    EXPECT_EQ(hits({150, 10}), Strings({"back"}));

    // A nested canvas takes pointers with a raycaster of its own, and may be sorted among the others.
    const auto nested = newObject("nested", back->object())->add<Canvas>();
    nested->rect().stretch();
    image("inner", all, nested->object());
    // A nested canvas without a raycaster hides its pictures from pointers, even inside a canvas
    // that has one.
    EXPECT_EQ(hits({150, 10}), Strings({"back"}));
    nested->object()->add<GraphicRaycaster>();
    EXPECT_EQ(hits({60, 10}), Strings({"front", "inner", "back"}));
    nested->setSortingOrder(5);
    // The order alone changes nothing until the canvas is told to override the sorting.
    EXPECT_EQ(hits({60, 10}), Strings({"front", "inner", "back"}));
    nested->setOverrideSorting(true);
    EXPECT_EQ(hits({60, 10}), Strings({"inner", "front", "back"}));
    canvas->setOverrideSorting(true);
    EXPECT_FALSE(canvas->overrideSorting()) << "it is a root";

    const auto other = newObject("other")->add<Canvas>();
    const auto raycaster = other->object()->add<Priority>();
    image("far", all, other->object());
    // The second canvas goes before the first one, but not before the nested canvas with its order
    // of 5.
    EXPECT_EQ(hits({60, 10}), Strings({"inner", "far", "front", "back"}));
    raycaster->priority = 7;
    // The priority of a raycaster weighs more than the order of a canvas.
    EXPECT_EQ(hits({60, 10}), Strings({"far", "inner", "front", "back"}));
    destroy(other->object());
    destroy(nested->object());

    front->setColor({0, 0, 0, 0});
    EXPECT_EQ(hits({60, 10}), Strings({"front", "back"})) << "nobody sees it, but it is there";
    front->setRaycastTarget(false);
    EXPECT_EQ(hits({60, 10}), Strings({"back"}));
    image("wide", all, front->object());
    // Taking the front one out as a target does not take out its child, which reaches to 200 while
    // the front one ends at 100.
    EXPECT_EQ(hits({150, 10}), Strings({"wide", "back"}));
    front->object()->add<Mask>();
    // The mask cuts off whatever of the child lies outside the front one: nothing is hit at 150,
    // while 60 still is.
    EXPECT_EQ(hits({150, 10}), Strings({"back"}));
    EXPECT_EQ(hits({60, 10}), Strings({"wide", "back"}));
    front->object()->add<CanvasGroup>()->setBlocksRaycasts(false);
    // The group lets pointers through to what lies below, for its own object and for the child.
    EXPECT_EQ(hits({60, 10}), Strings({"back"}));
    canvas->setEnabled(false);
    EXPECT_EQ(hits({60, 10}), Strings());
}

} // namespace
