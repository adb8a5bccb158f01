// What the player presses, drags, chooses and writes on a game's own page, and what the engine hears of it.
#include "bindings/vorko_ui/classes.h"
#include "stage/graphics/camera.h"
#include "stage/ui/button.h"
#include "stage/ui/dropdown.h"
#include "stage/ui/event_system.h"
#include "stage/ui/graphic_raycaster.h"
#include "stage/ui/input_module.h"
#include "stage/ui/slider.h"
#include "support/print_maths.h"
#include "ui/vorko/engine_paced.h"
#include "ui/vorko/vorko_ui_joystick.h"
#include "vorko_test.h"

using namespace stage;
using standin::Arguments;
using standin::Thing;
using testing::ElementsAre;
using testing::IsEmpty;
using ui::VorkoUIManager;

namespace {

// The fixture that the tests here share, directly or through VorkoDropdown and VorkoField. A test
// describes widgets as engine components with their fields, shows them, then touches the screen or
// calls a binding as a game would. What the stage elements do in answer goes back to the engine as
// "invoke" calls, which wait for lateUpdate(). So the usual order is show(), act, lateUpdate(),
// heard(); asking sooner finds nothing, and heard() empties the record.
class VorkoControls : public VorkoTest {
protected:
    // Touches need an event system with an input module on the same object. The reference is kept
    // since finger() steps the system by hand.
    VorkoControls() {
        const auto object = newObject("events");
        system = object->add<EventSystem>();
        object->add<InputModule>();
    }

    // An image, so that fingers find it.
    Thing& image(const char* name, const Thing& parent, Vector2 middle, Vector2 size) {
        // The widget is put on its parent before it gets its component. The result is the widget
        // itself, so a test can add further components with with().
        return world.vorkoWidget(name, middle, size)
            .on(parent)
            .with(kType_sVorkoUIImageComponent, {{"__sprite", noSprite}, {"__raycastTarget", true}});
    }
    // Brings the described widgets to the stage and runs one whole frame. The check at its end
    // also empties the record, so whatever a test hears later comes from its own actions. A test
    // whose widgets do tell something at the start calls world.show() itself.
    void show() {
        world.show();
        step();
        lateUpdate();
        EXPECT_THAT(heard(), IsEmpty()) << "what the engine has set itself";
    }

    // A finger, from the middle of the screen.
    void finger(TouchPhase phase, Vector2 place) {
        // Places in the tests count from the middle, those of the platform from a corner: {-30, 0}
        // becomes {170, 100}.
        platform.input.touch({.position = place + Vector2(200, 100), .phase = phase});
        step();
        // The touch has to come in with step() before the event system can hand it to an element.
        // No late update happens here, so what the finger causes is still untold when this
        // returns.
        system->step();
    }
    // Both phases happen at one place, with a step for each, so this is a press and not a drag.
    void tap(Vector2 place) {
        finger(TouchPhase::began, place);
        finger(TouchPhase::ended, place);
    }

    // What the engine has heard since the last question.
    std::vector<std::string> heard() {
        // Cuts off whatever stands before "invoke", so the results don't say which widget spoke.
        // Tests with several widgets tell them apart by order and by value.
        std::vector<std::string> found;
        for (const auto& call : engine->calls())
            if (const auto at = call.text.find("invoke"); at != std::string::npos)
                found.push_back(call.text.substr(at));
        // Forgets all calls, also those that were no "invoke", so two questions in a row don't
        // give the same answer twice.
        engine->forgetCalls();
        return found;
    }

    Ref<EventSystem> system;
    // Made before the constructor's body runs and before the members of derived fixtures, which
    // put their widgets on it.
    Thing& canvas = page();
};

// Runs the same course for six kinds of control: a change on the test's own thread shows at once,
// one from elsewhere() waits for the late update, and the engine hears of both in the order they
// were made.
TEST_F(VorkoControls, TakeValuesFromAnyThreadAndTellThemBack) {
    // Makes a control of 100 by 100 on the page. The answers are the fields that the engine's
    // component gives when asked.
    const auto with = [&](eSandboxType kind, std::vector<std::pair<std::string, standin::Value>> answers = {}) {
        return &world.vorkoWidget("control", {}, {100, 100}).on(canvas).with(kind, std::move(answers));
    };
    Thing* const slider = with(kType_sVorkoUISliderComponent, {{"__maxValue", 1}});
    Thing* const toggle = with(kType_sVorkoUIToggleComponent);
    Thing* const bar = with(kType_sVorkoUIScrollBarComponent);
    Thing* const field = with(kType_sVorkoUIInputFieldComponent);
    Thing* const stick = with(kType_sVorkoUIVorkoJoystickComponent);
    Thing& content = world.vorkoWidget("content", {}, {100, 300});
    // The content is 300 high in a view of 100, so there is something to scroll and the positions
    // 1 and 0 differ.
    Thing* const view = with(kType_sVorkoUIScrollRectComponent, {{"__content", content.entity}, {"__vertical", true}});
    content.on(*view);
    show();

    // One row for each control: how to change it through its binding, how to read it from the
    // stage, two values, and the calls expected for them. The last two rows expect none, as a
    // character limit and a dead zone are settings and not something a player chose.
    const struct {
        const char* what;
        std::function<void(float)> change;
        std::function<float()> shown;
        float first, then;
        std::vector<std::string> told;
    } cases[] = {
        {"slider",
         [&](float to) { call.sVorkoUISliderComponent.mirel_set_value(caller, slider->id(), to); },
         [&] { return shown<Slider>(*slider)->value(); },
         0.25f,
         0.5f,
         {"invokeValueChangedEvent 0.25", "invokeValueChangedEvent 0.5"}},
        {"toggle",
         [&](float to) { call.sVorkoUIToggleComponent.mirel_set_isOn(caller, toggle->id(), to > 0); },
         [&] { return float(shown<Toggle>(*toggle)->isOn()); },
         1,
         0,
         {"invokeValueChangedEvent 1", "invokeValueChangedEvent 0"}},
        {"scroll bar",
         [&](float to) { call.sVorkoUIScrollBarComponent.mirel_set_value(caller, bar->id(), to); },
         [&] { return shown<ScrollBar>(*bar)->value(); },
         1,
         0.5f,
         {"invokeValueChangedEvent 1", "invokeValueChangedEvent 0.5"}},
        {"scroll view",
         [&](float to) {
             call.sVorkoUIScrollRectComponent.mirel_set_verticalNormalizedPosition(caller, view->id(), to);
         },
         [&] { return shown<ScrollView>(*view)->position().y; },
         1,
         0,
         {"invokeValueChangedEvent 0 1", "invokeValueChangedEvent 0 0"}},
        {"input field",
         [&](float to) { call.sVorkoUIInputFieldComponent.mirel_set_characterLimit(caller, field->id(), int(to)); },
         [&] { return float(shown<InputField>(*field)->characterLimit()); },
         3,
         5,
         {}},
        {"joystick",
         [&](float to) { call.sVorkoUIVorkoJoystickComponent.mirel_set_deadZone(caller, stick->id(), to); },
         [&] { return shown<ui::VorkoUIVariableJoystick>(*stick)->DeadZone(); },
         0.5f,
         0.25f,
         {}},
    };
    for (const auto& [what, change, shown, first, then, told] : cases) {
        change(first);
        EXPECT_EQ(shown(), first) << what;
        // The second value comes while the event of the first is still untold, so both have to be
        // kept, and in order.
        elsewhere([&] { change(then); });
        EXPECT_EQ(shown(), first) << what << ": not before the engine's late update";
        // Nothing is told yet, not even the change that already shows.
        EXPECT_THAT(heard(), IsEmpty()) << what;
        lateUpdate();
        EXPECT_EQ(shown(), then) << what;
        EXPECT_EQ(heard(), told) << what;
    }
}

// A part can be missing in two ways: the game sets null, or it names an entity whose element has
// been removed. Slider, toggle and scroll view have to end up without the part in both cases.
TEST_F(VorkoControls, LoseAPartWhoseElementIsNotThere) {
    Thing& part = image("part", canvas, {}, {10, 10});
    // One entity serves as fill, graphic and viewport at once, so a single pointer can be given to
    // all three setters.
    void* const entity = part.entity;
    Thing& slider =
        world.vorkoWidget("slider").on(canvas).with(kType_sVorkoUISliderComponent, {{"__fillRect", entity}});
    Thing& toggle = world.vorkoWidget("toggle").on(canvas).with(kType_sVorkoUIToggleComponent, {{"__graphic", entity}});
    Thing& view =
        world.vorkoWidget("view").on(canvas).with(kType_sVorkoUIScrollRectComponent, {{"__viewport", entity}});
    Thing& later = world.vorkoWidget("later");
    show();
    // Asks the stage anew at each call whether the three parts are there, in the order slider,
    // toggle, view.
    const auto has = [&] {
        return std::vector{bool(shown<Slider>(slider)->fillRect()), bool(shown<Toggle>(toggle)->graphic()),
                           bool(shown<ScrollView>(view)->viewport)};
    };
    // These calls come from the test's own thread, so their effect can be checked without a late
    // update between.
    const auto set = [&](void* to) {
        call.sVorkoUISliderComponent.mirel_set_fillRect(caller, slider.id(), to);
        call.sVorkoUIToggleComponent.mirel_set_graphic(caller, toggle.id(), to);
        call.sVorkoUIScrollRectComponent.mirel_set_viewport(caller, view.id(), to);
    };
    EXPECT_THAT(has(), ElementsAre(true, true, true));
    set(nullptr);
    EXPECT_THAT(has(), ElementsAre(false, false, false));
    set(entity);
    EXPECT_THAT(has(), ElementsAre(true, true, true));
    // The entity of "later" lives on while its element is gone. The parts were set again just
    // before, so losing them now is due to this pointer and not to the null above.
    VorkoUIManager::Instance()->removeVorkoUI(later.id());
    set(later.entity);
    EXPECT_THAT(has(), ElementsAre(false, false, false));
}

// Places along the slider become whole values, each new value is kept until the late update, and a
// removed slider takes its untold ones with it.
TEST_F(VorkoControls, ASliderTellsEachPlaceOfTheFinger) {
    Thing& slider = image("slider", canvas, {}, {100, 20});
    Thing& handle = image("handle", slider, {}, {10, 0});
    // The slider is 100 wide for values from 0 to 10, so ten units of x make one step, and x = 0
    // means 5.
    slider.with(kType_sVorkoUISliderComponent, {{"__maxValue", 10},
                                                {"__value", 2},
                                                {"__normalizedValue", 0.2f},
                                                {"__wholeNumbers", true},
                                                {"__handleRect", handle.entity}});
    show();
    EXPECT_EQ(shown<Slider>(slider)->value(), 2);
    // At -30 the finger is 20 units from the left end, which is 2, the value it already has. Hence
    // no event for the press.
    finger(TouchPhase::began, {-30, 0});
    // -10 gives 4 and 0 gives 5. 21 gives 7.1, which whole numbers round to 7. All three are told
    // later, not just the last.
    for (const float x : {-10, 0, 21}) finger(TouchPhase::moved, {x, 0});
    EXPECT_THAT(heard(), IsEmpty());
    lateUpdate();
    EXPECT_THAT(heard(),
                ElementsAre("invokeValueChangedEvent 4", "invokeValueChangedEvent 5", "invokeValueChangedEvent 7"));
    // This would be an 8, but the slider is removed before the late update could tell of it.
    finger(TouchPhase::moved, {30, 0});
    VorkoUIManager::Instance()->removeVorkoUI(slider.id());
    lateUpdate();
    EXPECT_THAT(heard(), IsEmpty()) << "it is gone";
}

// A tap on one toggle of a group changes two, and the engine hears of both: first the one that
// goes off, then the one that comes on.
TEST_F(VorkoControls, AGroupOfTogglesTellsOfEachThatChanges) {
    Thing& group = world.vorkoWidget("group").on(canvas).with(kType_sVorkoUIToggleGroupComponent);
    const auto toggle = [&](float x, bool on) -> Thing& {
        return image("toggle", canvas, {x, 0}, {20, 20})
            .with(kType_sVorkoUIToggleComponent, {{"__isOn", on}, {"__group", group.entity}});
    };
    // They start as one on and one off, which is a state the group allows, so showing them changes
    // nothing.
    Thing &left = toggle(-50, true), &right = toggle(50, false);
    show();
    tap({50, 0});
    lateUpdate();
    EXPECT_THAT(heard(), ElementsAre("invokeValueChangedEvent 0", "invokeValueChangedEvent 1"));
    tap({50, 0});
    lateUpdate();
    EXPECT_THAT(heard(), IsEmpty()) << "one of them stays on";
    // Out of the group, the left one can come on without switching the right one off. The tap on
    // it shows at once, so no late update is needed here.
    call.sVorkoUIToggleComponent.mirel_set_group(caller, left.id(), nullptr);
    tap({-50, 0});
    EXPECT_TRUE(shown<Toggle>(left)->isOn() && shown<Toggle>(right)->isOn());
}

// Games answer what they hear, and hear of their answers.
TEST_F(VorkoControls, TogglesMaySwitchEachOtherForEver) {
    std::vector<Thing*> toggles;
    // The state last asked for, by toggle. One that was not asked for counts as off, since the map
    // makes a false for it.
    std::map<const Thing*, bool> wanted;
    int told = 0;
    bool answers = true;
    for (int i = 0; i < 20; ++i) {
        Thing& toggle = image("toggle", canvas, {float(i * 20 - 190), 0}, {20, 20});
        toggles.push_back(&toggle);
        toggle.with(kType_sVorkoUIToggleComponent,
                    {{"invokeValueChangedEvent", [&, i](const Arguments&) {
                          ++told;
                          for (const int by : {1, 3}) {
                              // Counts round the circle: toggle 19 flips 0 and 2. The list is
                              // complete by the time the first event comes, as that needs a tap.
                              const Thing* const other = toggles[(i + by) % 20];
                              // When the answers stop, the wish must stay untouched too, or the
                              // comparison at the end would expect changes that were not asked
                              // for.
                              if (!answers) continue;
                              bool& on = wanted[other];
                              call.sVorkoUIToggleComponent.mirel_set_isOn(caller, other->id(), on = !on);
                          }
                          return standin::Value();
                      }}});
    }
    show();
    // The finger switches this one on and not a setter, so it has to be noted by hand.
    wanted[toggles[0]] = true;
    tap({-190, 0});
    // The chain is left to run over ten late updates. More than 32 events have to come through in
    // all, but fewer than 2000, so no single frame may swallow the endless rest.
    for (int i = 0; i < 10; ++i) lateUpdate();
    EXPECT_GT(told, 32) << "the first ones at once";
    EXPECT_LT(told, 10 * 200);
    answers = false;
    // With no new answers, one more late update must be enough to carry out all that is still
    // waiting. Then the stage shows what was asked for last.
    lateUpdate();
    for (const Thing* const toggle : toggles) EXPECT_EQ(shown<Toggle>(*toggle)->isOn(), wanted[toggle]);
}

// A bound on endless answers must not cut off a long but finite one: one event here causes 4500
// calls, three for each of 1500 rows, and all have to be done after a single late update.
TEST_F(VorkoControls, ATapMayChangeALongListAsAWhole) {
    const auto& our = call.sVorkoUISliderComponent;
    std::vector<const Thing*> rows;
    for (int i = 0; i < 1500; ++i)
        rows.push_back(&world.vorkoWidget("row").on(canvas).with(kType_sVorkoUISliderComponent, {{"__maxValue", 1}}));
    image("tab", canvas, {}, {20, 20})
        .with(kType_sVorkoUIToggleComponent, {{"invokeValueChangedEvent", [&](const Arguments&) {
                                                   for (const Thing* const row : rows) {
                                                       // The order counts. The sliders start with a maximum
                                                       // of 1, so the 100 must be in force before the 50
                                                       // arrives, or the value would be held at 1. The last
                                                       // maximum of 60 is still above 50 and leaves it
                                                       // alone.
                                                       our.mirel_set_maxValue(caller, row->id(), 100);
                                                       our.mirel_set_value(caller, row->id(), 50); // and hears of it
                                                       our.mirel_set_maxValue(caller, row->id(), 60);
                                                   }
                                                   return standin::Value();
                                               }}});
    show();
    tap({});
    lateUpdate();
    const auto isChanged = [](const Thing* row) { return shown<Slider>(*row)->value() == 50; };
    EXPECT_EQ(std::ranges::count_if(rows, isChanged), 1500);
}

// A tab that answers every event by switching itself on fights with the others of its group. Once
// tab 0 is on, a tap on tab 1 puts 0 off; 0 hears it and comes on again, which puts 1 off, and so
// forth.
TEST_F(VorkoControls, TabsMaySwitchThemselvesOnAgainForEver) {
    Thing& group = world.vorkoWidget("group").on(canvas).with(kType_sVorkoUIToggleGroupComponent);
    int told = 0;
    for (int i = 0; i < 10; ++i) {
        Thing& tab = image("tab", canvas, {float(i * 20 - 190), 0}, {20, 20});
        // Taken over into the component as a function, it lives longer than this turn of the loop.
        // It refers to the widget and to the counter, which both last until the end of the test.
        const auto hear = [&](const Arguments&) {
            if (++told < 20'000) // or it would take for ever
                call.sVorkoUIToggleComponent.mirel_set_isOn(caller, tab.id(), true);
            return standin::Value();
        };
        tab.with(kType_sVorkoUIToggleComponent, {{"__group", group.entity}, {"invokeValueChangedEvent", hear}});
    }
    show();
    for (int i = 0; i < 10; ++i) {
        tap({float(i * 20 - 190), 0});
        lateUpdate();
        // Counts the events of this tap alone, as the exchange sets the counter back for the next
        // one. The bound lies far below the 20000 at which the tabs would give up by themselves.
        EXPECT_LT(std::exchange(told, 0), 4100);
    }
}

// On a canvas in world space the place of a button on the screen depends on the camera, so a touch
// must be carried through the camera to find it.
TEST_F(VorkoControls, InTheWorldAreTouchedThroughThePlayersCamera) {
    world.camera().at({0, 0, -10});
    canvas.with(kType_sVorkoUICanvasComponent, {{"__renderMode", eCanvasRenderMode::kWorldSpace}});
    Thing& button = image("button", canvas, {3, 0}, {1, 1}).with(kType_sVorkoUIButtonComponent);
    show();
    // The camera gives a place counted from the corner, while tap() counts from the middle and
    // adds {200, 100}. That is why the same amount is taken off below.
    const Vector3 place = Camera::main()->worldToScreen(shown<Button>(button)->object()->position());
    // The button reaches from 2.5 to 3.5 in x, so a tap in the middle misses it. One click in all
    // proves that only the second tap hit.
    tap({});
    tap(Vector2(place.x, place.y) - Vector2(200, 100));
    lateUpdate();
    EXPECT_THAT(heard(), ElementsAre("invokeClickEvent"));
}

// Options

class VorkoDropdown : public VorkoControls {
protected:
    // The engine's records, linked to a chain.
    void* options(std::initializer_list<const char*> texts) {
        // Returns the head of the chain, or null for no texts. The last record gets no "__next",
        // which lets a caller pass a count larger than the chain.
        void *first = nullptr, *last = nullptr;
        for (const char* const text : texts) {
            void* const option = records.emplace_back(engine->create(kType_sVorkoUIOptionData));
            engine->set(option, "__text", text);
            engine->set(option, "__image", noSprite);
            if (last) engine->set(last, "__next", option);
            last = option;
            if (!first) first = option;
        }
        return first;
    }
    // Destroys the records made so far. The list is emptied first, so a second call does not
    // destroy them again, and later options start afresh.
    void giveUpOptions() {
        for (void* const option : std::exchange(records, {})) engine->destroy(option);
    }
    std::string caption() const { return shown<stage::Text>(label)->text(); }

    std::vector<void*> records;
    // The widgets are made in the order of these lines, and each names an earlier one as its
    // parent, so the lines can't change places freely.
    Thing& dropdown = image("dropdown", canvas, {0, 50}, {100, 20});
    Thing& label = world.vorkoWidget("label", {}, {100, 20}).on(dropdown).with(kType_sVorkoUITextComponent);
    // The list and what is in it serve as the pattern for the open list, so it starts out hidden.
    Thing& list = image("list", dropdown, {0, -50}, {100, 80}).hidden();
    Thing& item = image("item", list, {0, 30}, {100, 20}).with(kType_sVorkoUIToggleComponent);
    Thing& itemLabel = world.vorkoWidget("item label", {}, {100, 20}).on(item).with(kType_sVorkoUITextComponent);
};

// Follows a dropdown from its first caption through a choice by finger, changes of value and new
// options, to none at all.
TEST_F(VorkoDropdown, ShowsItsOptionsAndTellsWhichWasChosen) {
    dropdown.with(kType_sVorkoUIDropdownComponent, {{"__options", options({"red", "green", "blue"})},
                                                    {"__options_count", 3},
                                                    {"__value", 2},
                                                    {"__captionText", label.entity},
                                                    {"__itemText", itemLabel.entity},
                                                    {"__template", list.entity}});
    show();
    EXPECT_EQ(caption(), "blue");
    // Cleared so that the check after the tap sees just what opening the list logs, which must be
    // nothing.
    log.lines.clear();
    tap({0, 50});
    EXPECT_THAT(log.lines, IsEmpty());
    step(20);
    tap({0, -20}); // the list leaves as much room above its items as there was
    lateUpdate();
    EXPECT_THAT(heard(), ElementsAre("invokeValueChangedEvent 1"));
    EXPECT_EQ(caption(), "green");

    const auto& changes = call.sVorkoUIDropdownComponent;
    // Three options have the indices 0 to 2, so 7 is past the end. Both calls together still make
    // a single event, with 2.
    changes.mirel_set_value(caller, dropdown.id(), 7);
    changes.mirel_set_value(caller, dropdown.id(), 2);
    lateUpdate();
    EXPECT_THAT(heard(), ElementsAre("invokeValueChangedEvent 2")) << "the last one";

    // The records are destroyed before the late update carries out the change. So the texts have
    // to be read during the call itself, and no pointer to a record may be kept for later.
    elsewhere([&] { changes.mirel_set_options(caller, dropdown.id(), options({"salt", "pepper"}), 2); });
    giveUpOptions();
    lateUpdate();
    // The value was 2, but two options end at index 1, so the caption is that of the last one.
    EXPECT_EQ(caption(), "pepper");
    // The chain holds one record while the count says two. Such a list is refused as a whole, and
    // the old options stay.
    changes.mirel_set_options(caller, dropdown.id(), options({"too few"}), 2);
    EXPECT_EQ(caption(), "pepper") << "as it was";
    // Null with a count of 0 is a proper list without options, unlike the short chain before.
    changes.mirel_set_options(caller, dropdown.id(), nullptr, 0);
    EXPECT_THAT(shown<Dropdown>(dropdown)->options(), IsEmpty());
    giveUpOptions();
}

// Twelve rows of 20 are 240 high in a list of 160, so 80 of it is out of sight. The list must open
// at the current option and let the player drag it to the others.
TEST_F(VorkoDropdown, HasAllOptionsOfALongListOnTheScreen) {
    Thing& longList = image("long list", dropdown, {0, -90}, {100, 160}).hidden();
    Thing& content = world.vorkoWidget("content", {}, {100, 20}).on(longList);
    longList.with(
        kType_sVorkoUIScrollRectComponent,
        {{"__vertical", true}, {"__movementType", eUIScrollRectMovementType::kClamped}, {"__content", content.entity}});
    // Moves the row from the plain list of the fixture to the content of the scrolling one, where
    // it is then repeated for each option.
    item.on(content);
    dropdown.with(kType_sVorkoUIDropdownComponent,
                  {{"__options", options({"0", "1", "2", "3", "4", "5", "6", "7", "8", "9", "10", "11"})},
                   {"__options_count", 12},
                   {"__value", 11},
                   {"__template", longList.entity}});
    show();
    tap({0, 50});
    step(20);
    // Option 11 can be tapped without scrolling, which shows that the list opened at its end. It
    // closes, and as the value stays the same there is no event.
    tap({0, -90});
    EXPECT_FALSE(shown<Dropdown>(dropdown)->isOpen()) << "the last option is the current one";
    tap({0, 50});
    step(20);
    finger(TouchPhase::began, {0, 30});
    // Dragging down by 125 is more than the 80 there is to scroll, and the clamped list stops at
    // its start. Lifting the finger after a drag must not choose the row beneath it.
    for (const float y : {0, -50, -95}) finger(TouchPhase::moved, {0, y});
    finger(TouchPhase::ended, {0, -95});
    lateUpdate();
    EXPECT_THAT(heard(), IsEmpty());
    // The same place now holds the first row, so the engine hears of option 0.
    tap({0, 30});
    lateUpdate();
    EXPECT_THAT(heard(), ElementsAre("invokeValueChangedEvent 0"));
    giveUpOptions();
}

// Texts

class VorkoField : public VorkoControls {
protected:
    // The validator is put together here once, for the tests that want it. It gets the text so
    // far, the place of the new character and its code.
    VorkoField() {
        // Makes small letters large and refuses digits.
        validator = [this](const Arguments& asked) {
            const int unit = asked[2].as<int>();
            // Keeps each question as "text.place.character", so "ab1.1.c" asks for a c at place 1
            // of "ab1".
            questions.push_back(
                format("{0}.{1}.{2}", asked[0].as<std::string>(), asked[1].as<int>(), std::string(1, char(unit))));
            // An answer of 0 refuses the character. Small letters lie 32 above the large ones in
            // ASCII, so c, 99, becomes C, 67; anything else passes as it is.
            return standin::Value(unit >= 'a' && unit <= 'z' ? unit - 32 : unit >= '0' && unit <= '9' ? 0 : unit);
        };
    }
    // Checks that nothing is told before the late update, then runs it. What comes of the typing
    // is left for the test to ask; if it doesn't, the next type() finds it only if it was told
    // late, for heard() is called there too.
    void type(const char* text) {
        platform.input.type(text);
        step();
        EXPECT_THAT(heard(), IsEmpty());
        lateUpdate();
    }

    std::function<standin::Value(const Arguments&)> validator;
    std::vector<std::string> questions;
    Thing& field = image("field", canvas, {}, {100, 20});
    Thing& label = world.vorkoWidget("label", {}, {100, 20}).on(field).with(kType_sVorkoUITextComponent);
};

// Which characters reach the validator, with which text and place, and what the engine is told,
// for typed text and for text that the game sets.
TEST_F(VorkoField, LetsTheEngineDecideWhatIsWritten) {
    field.with(kType_sVorkoUIInputFieldComponent, {{"__text", "ab1"},
                                                   {"__characterLimit", 5},
                                                   {"__textComponent", label.entity},
                                                   {"onValidateInput", validator}});
    show();
    const auto input = shown<InputField>(field);
    EXPECT_EQ(shown<stage::Text>(label)->text(), "ab1") << "the engine's own text is not asked about";
    tap({});
    // Puts the caret behind the a. The C goes in there and moves the caret on, so the 2 is asked
    // about at place 2 of "aCb1" and then refused. Both keys came in one piece and make one event.
    input->setCaret(1);
    type("c2");
    EXPECT_THAT(std::exchange(questions, {}), ElementsAre("ab1.1.c", "aCb1.2.2"));
    EXPECT_THAT(heard(), ElementsAre("invokeValueChangedEvent aCb1"));
    type("\u00b0\U0001f600\u0301👨‍👩‍👧");
    EXPECT_THAT(questions, IsEmpty()) << "no symbols, nor what joins them";
    // Ends the editing. No change is told before it, so the symbols above left the text alone.
    type("\n");
    EXPECT_THAT(heard(), ElementsAre("invokeEndEditEvent aCb1"));
    EXPECT_FALSE(stage::EventSystem::current()->selected()) << "keys are the game's again";

    const auto& changes = call.sVorkoUIInputFieldComponent;
    // A text set by the game is built up from empty, so the questions start at place 0. The emoji
    // takes two UTF-16 units, so x, the emoji, y and z make up the five that the limit allows, and
    // the "!" is not asked about.
    changes.mirel_set_text(caller, field.id(), "x\U0001f600yz!");
    EXPECT_THAT(std::exchange(questions, {}), ElementsAre(".0.x", "X.1.y", "XY.2.z"));
    lateUpdate();
    EXPECT_THAT(heard(), ElementsAre("invokeValueChangedEvent XYZ"));
    // The same text again is no change, so there is nothing to tell.
    changes.mirel_set_text(caller, field.id(), "XYZ");
    lateUpdate();
    EXPECT_THAT(heard(), IsEmpty());
}

// The game sets the whole text from within the validator. That must neither ask the validator
// again, which would go round without end, nor lose the letter being asked about.
TEST_F(VorkoField, IsNotAskedAboutWhatTheGameWritesMeanwhile) {
    int asked = 0;
    field.with(kType_sVorkoUIInputFieldComponent,
               {{"__characterLimit", 20}, {"onValidateInput", [&](const Arguments& question) {
                                               std::string text = question[0].as<std::string>();
                                               // Clearing the bit of 32 makes small ASCII letters
                                               // large.
                                               for (char& letter : text) letter &= ~32;
                                               ++asked;
                                               call.sVorkoUIInputFieldComponent.mirel_set_text(caller, field.id(),
                                                                                               text.c_str());
                                               return question[2];
                                           }}});
    show();
    tap({});
    type("capitals");
    // Each question turns the letters before it into capitals, and its own letter is added after
    // that. No question follows the last one, so the s stays small. Eight letters make eight
    // questions.
    EXPECT_EQ(shown<InputField>(field)->text(), "CAPITALs");
    EXPECT_EQ(asked, 8);
}

TEST_F(VorkoField, GoesOnBehindTheCommaThatTheGameAdds) {
    field.with(kType_sVorkoUIInputFieldComponent,
               {{"onValidateInput", [](const Arguments& question) { return question[2]; }},
                {"invokeValueChangedEvent", [&](const Arguments& told) {
                     // The answer "1,234" is told as well, but does not match here, so the
                     // exchange ends after two events.
                     if (told[0].as<std::string>() == "1234")
                         call.sVorkoUIInputFieldComponent.mirel_set_text(caller, field.id(), "1,234");
                     return standin::Value();
                 }}});
    show();
    tap({});
    type("1234");
    EXPECT_THAT(heard(), ElementsAre("invokeValueChangedEvent 1234", "invokeValueChangedEvent 1,234"));
    type("5");
    // The caret was behind the fourth digit, at 4. The new text is one longer, so it has to move
    // on to 5; left where it was, the next key would give "1,2354".
    EXPECT_EQ(shown<InputField>(field)->text(), "1,2345");
}

// When the validator throws, the letter is not written, and the field must not stay in the midst
// of its question: the next letter is asked about as usual.
TEST_F(VorkoField, AsksAgainAfterAnAnswerThatFailed) {
    bool fails = true;
    field.with(kType_sVorkoUIInputFieldComponent, {{"onValidateInput", [&](const Arguments& question) {
                                                        // The exchange lets just the first question fail.
                                                        if (std::exchange(fails, false)) throw Error("no answer");
                                                        return validator(question);
                                                    }}});
    show();
    tap({});
    type("a");
    type("b");
    EXPECT_EQ(shown<InputField>(field)->text(), "B");
}

// The widget keeps its id but gets a new engine component with another text. Creating it again has
// to read that text anew, and as the engine supplied it, there is no event.
TEST_F(VorkoField, TakesTheTextOfAnotherEngineComponentWhenItIsMadeAgain) {
    field.with(kType_sVorkoUIInputFieldComponent, {{"__text", "first"}, {"onValidateInput", validator}});
    show();
    engine->destroy(engine->get(field.entity, "_sVorkoUIInputFieldComponent").as<void*>());
    field.with(kType_sVorkoUIInputFieldComponent, {{"__text", "second"}, {"onValidateInput", validator}});
    VorkoUIManager::Instance()->createVorkoUI(field.id(), canvas.id(), engine::cGameEntity(field.entity));
    EXPECT_EQ(shown<InputField>(field)->text(), "second");
    lateUpdate();
    EXPECT_THAT(heard(), IsEmpty());
}

// Both the field and its label are made again, which leaves a label that knows nothing of the
// field's text until the two are joined.
TEST_F(VorkoField, KeepsWhatWasWrittenWhenItsElementsAreMadeAgain) {
    field.with(kType_sVorkoUIInputFieldComponent,
               {{"__text", "written"}, {"__selectionFocusPosition", 7}, {"__textComponent", label.entity}});
    show();
    VorkoUIManager& manager = *VorkoUIManager::Instance();
    manager.createVorkoUI(field.id(), canvas.id(), engine::cGameEntity(field.entity));
    manager.createVorkoUI(label.id(), field.id(), engine::cGameEntity(label.entity));
    // Has to come after the label is there again, since the field refers to it and writes its text
    // into it.
    manager.postCreateVorkoUI(field.id(), engine::cGameEntity(field.entity));
    EXPECT_EQ(shown<stage::Text>(label)->text(), "written");
}

// Scrolling

TEST_F(VorkoControls, AScrollViewMovesWithItsBarAndTellsWhereItIs) {
    Thing& view = image("view", canvas, {}, {100, 100});
    Thing& content = world.vorkoWidget("content", {}, {100, 300}).on(view);
    Thing& bar = image("bar", canvas, {60, 0}, {10, 100});
    Thing& handle = image("handle", bar, {}, {});
    bar.with(kType_sVorkoUIScrollBarComponent,
             {{"__direction", eUIScrollBarDirection::kBottomToTop}, {"__handleRect", handle.entity}});
    view.with(kType_sVorkoUIScrollRectComponent, {{"__vertical", true},
                                                  {"__movementType", eUIScrollRectMovementType::kClamped},
                                                  {"__content", content.entity},
                                                  {"__verticalScrollbar", bar.entity},
                                                  {"__verticalScrollbarSpacing", 7},
                                                  {"__horizontalScrollbarSpacing", 7}});
    // Not show(), as the bar's first move to the content is told to the engine and would fail the
    // check there.
    world.show();
    step();
    lateUpdate();
    heard(); // the bar has gone to where the content is
    const auto shownView = shown<ScrollView>(view);
    const auto shownBar = shown<ScrollBar>(bar);
    // The view shows 100 of 300, a third. The content lies in the middle, hence a value of 0.5.
    EXPECT_FLOAT_EQ(shownBar->size(), 1 / 3.f);
    EXPECT_FLOAT_EQ(shownBar->value(), 0.5f);
    EXPECT_EQ(shownView->verticalSpacing, 7);
    EXPECT_EQ(shownView->horizontalSpacing, 0) << "there is no such bar";

    finger(TouchPhase::began, {});
    // There are 200 units to scroll and the start is at 0.5. Moving 70 up takes off 70 / 200 =
    // 0.35 and leaves 0.15.
    for (const float y : {20, 70}) finger(TouchPhase::moved, {0, y});
    finger(TouchPhase::ended, {0, 70});
    lateUpdate();
    // The bar and the view each tell of the end of the drag. Places on the way may be told too, so
    // the check asks just for these two.
    EXPECT_THAT(heard(), testing::IsSupersetOf({"invokeValueChangedEvent 0.15", "invokeValueChangedEvent 0 0.15"}));

    const auto& changes = call.sVorkoUIScrollRectComponent;
    // Without a content, the spacing of the vertical bar keeps its 7, while the horizontal one,
    // which has no bar, takes the 9.
    changes.mirel_set_content(caller, view.id(), nullptr);
    changes.mirel_set_verticalScrollbarSpacing(caller, view.id(), 9);
    changes.mirel_set_horizontalScrollbarSpacing(caller, view.id(), 9);
    EXPECT_EQ(shownView->verticalSpacing, 7) << "only with a content";
    EXPECT_EQ(shownView->horizontalSpacing, 9);
}

// Hiding the bar and widening the viewport is done for as long as it is wanted. When the bar
// becomes permanent, both have to return to what the game had set.
TEST_F(VorkoControls, AScrollViewLeavesItsBarAndItsViewportAsTheyWere) {
    Thing& view = image("view", canvas, {}, {100, 100});
    Thing& viewport = world.vorkoWidget("viewport", {}, {90, 90}).on(view);
    Thing& content = world.vorkoWidget("content", {}, {50, 50}).on(viewport);
    Thing& bar = image("bar", view, {45, 0}, {10, 100}).with(kType_sVorkoUIScrollBarComponent);
    view.with(kType_sVorkoUIScrollRectComponent,
              {{"__vertical", true},
               {"__viewport", viewport.entity},
               {"__content", content.entity},
               {"__verticalScrollbar", bar.entity},
               {"__verticalScrollbarVisibility", eUIScrollRectScrollbarVisibility::kAutoHideAndExpandViewport}});
    world.show();
    lateUpdate();
    EXPECT_FALSE(shown<ScrollBar>(bar)->object()->active());
    // The content of 50 fits into the viewport of 90, so the bar is not needed and the viewport is
    // given other measures.
    EXPECT_NE(shown<RectTransform>(viewport)->size(), Vector2(90, 90));
    call.sVorkoUIScrollRectComponent.mirel_set_verticalScrollbarVisibility(
        caller, view.id(), eUIScrollRectScrollbarVisibility::kPermanent);
    lateUpdate();
    EXPECT_TRUE(shown<ScrollBar>(bar)->object()->active());
    EXPECT_EQ(shown<RectTransform>(viewport)->size(), Vector2(90, 90));
}

// As a chat does with a line that somebody has just written.
TEST_F(VorkoControls, AScrollViewGoesToTheEndOfWhatWasJustAdded) {
    // Makes a view whose content grows with its lines in one direction. The caller picks the
    // layout and the matching field of the fitter.
    const auto list = [&](eSandboxType layout, const char* fit) -> std::pair<Thing&, Thing&> {
        Thing& view = world.vorkoWidget("view", {}, {100, 100}).on(canvas);
        Thing& content = world.vorkoWidget("content", {}, {100, 100})
                             .on(view)
                             .with(layout)
                             .with(kType_sVorkoUIContentSizeFitterComponent, {{fit, eVorkoUIFitMode::PreferredSize}});
        view.with(kType_sVorkoUIScrollRectComponent, {{"__content", content.entity}});
        return {view, content};
    };
    const auto [column, lines] = list(kType_sVorkoUIVerticalLayoutGroupComponent, "__verticalFit");
    const auto [row, columns] = list(kType_sVorkoUIHorizontalLayoutGroupComponent, "__horizontalFit");
    show();
    const auto& changes = call.sVorkoUIScrollRectComponent;
    for (int i = 1; i <= 5; ++i) {
        const auto add = [&](const Thing& content) {
            Thing& line = world.vorkoWidget("line").on(content).with(
                kType_sVorkoUILayoutElementComponent, {{"__preferredWidth", 60}, {"__preferredHeight", 60}});
            // The line joins while the page is already showing, and the position is set right
            // after, before a layout could have measured the longer content.
            world.showLate(line);
        };
        add(lines);
        changes.mirel_set_verticalNormalizedPosition(caller, column.id(), 0);
        add(columns);
        // The row is moved from another thread and the column from this one, so both ways of
        // setting a position are tried with content that is still to grow.
        elsewhere([&] { changes.mirel_set_horizontalNormalizedPosition(caller, row.id(), 1); });
        lateUpdate();
        step();
        // The size must include the new line, and the position must hold for that size and not for
        // the one before.
        EXPECT_EQ(shown<RectTransform>(lines)->size().y, i * 60);
        EXPECT_NEAR(shown<ScrollView>(column)->position().y, 0, 1e-4f) << i;
        // The comparison serves as a number. One line of 60 fits into 100, so the row stays at 0;
        // from the second on, 120 and more, it is at its end, 1.
        EXPECT_NEAR(shown<ScrollView>(row)->position().x, i * 60 > 100, 1e-4f) << i;
    }
}

// Joysticks

TEST_F(VorkoControls, AJoystickTellsHowFarItIsHeld) {
    Thing& stick = image("stick", canvas, {}, {100, 100});
    Thing& background = image("background", stick, {}, {80, 80});
    Thing& handle = image("handle", background, {}, {20, 20});
    // The background is 80 wide, so 40 units from its middle count as 1. The dead zone works by
    // its size: -0.1 acts like 0.1.
    stick.with(kType_sVorkoUIVorkoJoystickComponent, {{"__handleRange", 1},
                                                      {"__deadZone", -0.1f},
                                                      {"__background", background.entity},
                                                      {"__handle", handle.entity}});
    show();
    finger(TouchPhase::began, {20, 0});
    // 60 / 40 would be 1.5 and is held at 1. Then 2 / 40 = 0.05 lies within the dead zone and
    // counts as 0.
    finger(TouchPhase::moved, {0, 60});
    finger(TouchPhase::moved, {2, 0});
    finger(TouchPhase::moved, {20, 20});
    finger(TouchPhase::ended, {20, 20});
    lateUpdate();
    // The press moves the stick first, so its drag is heard before the pointer event. The release
    // tells the last direction, and then the handle goes back to the middle.
    EXPECT_THAT(heard(), ElementsAre("invokeDragEvent 0.5 0", "invokePointerDownEvent", "invokeDragEvent 0 1",
                                     "invokeDragEvent 0 0", "invokeDragEvent 0.5 0.5", "invokePointerUpEvent 0.5 0.5"));
    EXPECT_EQ(shown<RectTransform>(handle)->anchoredPosition(), Vector2());

    log.lines.clear();
    const auto& changes = call.sVorkoUIVorkoJoystickComponent;
    // Without a handle the directions are still told, as they are measured on the background.
    // Without a background there is nothing to measure on, so press and release come without a
    // drag and with 0 0.
    changes.mirel_set_handle(caller, stick.id(), nullptr);
    tap({20, 0});
    changes.mirel_set_background(caller, stick.id(), nullptr);
    tap({20, 0});
    lateUpdate();
    EXPECT_THAT(heard(), ElementsAre("invokeDragEvent 0.5 0", "invokePointerDownEvent", "invokePointerUpEvent 0.5 0",
                                     "invokePointerDownEvent", "invokePointerUpEvent 0 0"));
    EXPECT_THAT(log.lines, IsEmpty());

    changes.mirel_set_background(caller, stick.id(), background.entity);
    finger(TouchPhase::began, {20, 0});
    lateUpdate();
    heard();
    // Switching it off while it is held counts as a release and tells the last direction.
    call.sMirelRenderApi.setVorkoUIActive(caller, stick.id(), false);
    lateUpdate();
    EXPECT_THAT(heard(), ElementsAre("invokePointerUpEvent 0.5 0")) << "or the figure would run on";
    call.sMirelRenderApi.setVorkoUIActive(caller, stick.id(), true);
    // That release was already told, so lifting the finger afterwards must not tell it a second
    // time.
    finger(TouchPhase::ended, {20, 0});
    lateUpdate();
    EXPECT_THAT(heard(), IsEmpty());
}

} // namespace
