// Pointers on their way through nested objects.
#include "stage/ui/canvas.h"
#include "stage/ui/canvas_group.h"
#include "stage/ui/event_system.h"
#include "stage/ui/graphic_raycaster.h"
#include "stage/ui/input_module.h"
#include "stage/ui/mask.h"
#include "support/ui.h"

using namespace stage;

namespace {

using Strings = std::vector<std::string>;

// Hears everything that it has been told to hear.
struct Listener {
    Strings& heard;

    void to(const Ref<SceneObject>& object, std::initializer_list<PointerEvent> events) const {
        static constexpr const char* names[] = {"down", "up",      "click",  "enter",  "exit",    "beginDrag",
                                                "drag", "endDrag", "scroll", "select", "deselect"};
        const auto trigger = object->add<EventTrigger>();
        for (const PointerEvent event : events)
            trigger->on(event).add([&heard = heard, word = object->name + " " + names[int(event)]](PointerData&) {
                heard.push_back(word);
            });
    }
};

class EventSystemTest : public UiTest {
protected:
    EventSystemTest() {
        canvas->object()->add<GraphicRaycaster>();
        const auto object = newObject("events");
        system = object->add<EventSystem>();
        object->add<InputModule>();
    }

    Strings take() { return std::exchange(heard, {}); }
    void finger(Vector2 position, TouchPhase phase) {
        platform.input.touch({.position = position, .phase = phase});
        step();
        system->step();
        system->step(); // does nothing
    }

    Ref<EventSystem> system;
    Strings heard;
    Listener listen{heard};
};

TEST_F(EventSystemTest, takesAFingerThroughNestedHandlers) {
    using enum PointerEvent;
    const auto panel = image("panel", {0, 0, 100, 100}), button = image("button", {10, 10, 30, 30}, panel);
    image("label", {0, 0, 30, 30}, button); // the finger meets this one
    listen.to(panel->object(), {enter, exit, beginDrag, drag, endDrag});
    listen.to(button->object(), {enter, exit, down, up, click, select, deselect});

    // A tap
    finger({20, 20}, TouchPhase::began);
    EXPECT_EQ(take(), Strings({"button enter", "panel enter", "button down", "button select"}));
    finger({25, 20}, TouchPhase::moved);
    EXPECT_EQ(take(), Strings()) << "so small a movement is none";
    finger({25, 20}, TouchPhase::ended);
    EXPECT_EQ(take(), Strings({"button up", "button click", "button exit", "panel exit"}));

    // Dragging the panel by its button
    finger({20, 20}, TouchPhase::began);
    take();
    finger({60, 20}, TouchPhase::moved);
    EXPECT_EQ(take(), Strings({"button exit", "panel beginDrag", "button up", "panel drag"}));
    finger({20, 20}, TouchPhase::moved);
    finger({20, 20}, TouchPhase::ended);
    EXPECT_EQ(take(), Strings({"button enter", "panel drag", "panel endDrag", "button exit", "panel exit"}));

    // The target dies, or is switched off, below the finger.
    finger({80, 80}, TouchPhase::began);
    EXPECT_EQ(take(), Strings({"panel enter", "button deselect"}));
    finger({50, 80}, TouchPhase::moved);
    take();
    panel->object()->component<EventTrigger>()->setEnabled(false);
    finger({20, 80}, TouchPhase::moved);
    destroy(panel->object());
    finger({20, 80}, TouchPhase::ended);
    EXPECT_EQ(take(), Strings());
}

} // namespace
