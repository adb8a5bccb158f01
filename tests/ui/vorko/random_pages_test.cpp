// Pages on which a game changes whatever it can at any time, also within what it is told. The number names the game.
#include "stage/scene/scenes.h"
#include "stage/ui/canvas_picture.h"
#include "stage/ui/event_system.h"
#include "stage/ui/input_module.h"
#include "support/random_play.h"
#include "vorko_test.h"
#include <set>

namespace {

using standin::Arguments;
using standin::Thing;
using standin::Value;

class RandomPage : public VorkoTest, protected RandomPlay {
protected:
    RandomPage() {
        const auto object = stage::newObject("events");
        system = object->add<stage::EventSystem>();
        object->add<stage::InputModule>();
#define ENGINE_CLASS(Name, Base)                                                                                       \
    {                                                                                                                  \
        [[maybe_unused]] const auto& places = call.Name;
        // clang-format off
#define ENGINE_END }
// clang-format on
#define ENGINE_CALLBACK(R, name, params, answer) addChange(places.name);
#include "engine_api/classes/vorko_ui.def"
    }

    // What a game may say, and what it should not.
    template <class T> T odd() {
        if constexpr (std::is_same_v<T, Text>) {
            static constexpr Text texts[] = {
                nullptr, "", "x", "<b>some\n<size=20>words</b> here", "<wave>{fade}more,</wave> typed", "../x", "1e9"};
            return pick(texts);
        } else if constexpr (std::is_same_v<T, bool>) {
            return below(2);
        } else if constexpr (std::is_floating_point_v<T>) {
            static constexpr float usual[] = {0, 1, 0.5f, 20, 100}, numbers[] = {-1, -50, 3e38f, INFINITY, NAN};
            return below(20) ? pick(usual) : pick(numbers);
        } else if constexpr (std::is_class_v<T>) { // of floats, nearly all
            std::array<float, sizeof(T) / sizeof(float)> numbers;
            for (float& number : numbers) number = odd<float>();
            return std::bit_cast<T>(numbers);
        } else {
            static constexpr int numbers[] = {0, 1, 2, 3, 4, -1, 30, 0x7fffffff};
            return T(pick(numbers));
        }
    }
    template <class T> void addChange(const standin::Callback<void(int, T)>& place) {
        changes.push_back([this, &place] {
            const int id = pick(things)->id();
            if constexpr (std::is_pointer_v<T> && !std::is_same_v<T, Text>)
                place(caller, id, below(3) ? pick(things)->entity : nullptr);
            else
                place(caller, id, odd<T>());
        });
    }
    void addChange(const standin::Callback<void(int, float*)>&) {} // asks
    void addChange(const auto&) {}

    // ---- What a game does

    void add() {
        if (things.size() > 60) return;
        using Answers = std::vector<std::pair<std::string, Value>>;
        // Whatever it is told, the game may do something about it.
        const Value hear = [this](const Arguments& told) {
            if (below(2) && m_acting < 3) act();
            return told.size() == 3 ? told[2] : Value(); // a letter that the player writes
        };
        const auto other = [&] { return Value(pick(things)->entity); };
        static constexpr std::pair<eSandboxType, eSandboxType> kinds[] = {
            {kType_sVorkoUIImageComponent, kType_sVorkoUIButtonComponent},
            {kType_sVorkoUIImageComponent, kType_sVorkoUIButtonExtComponent},
            {kType_sVorkoUIImageComponent, kType_sVorkoUIToggleComponent},
            {kType_sVorkoUIImageComponent, kType_sVorkoUISliderComponent},
            {kType_sVorkoUIImageComponent, kType_sVorkoUIScrollBarComponent},
            {kType_sVorkoUIImageComponent, kType_sVorkoUIScrollRectComponent},
            {kType_sVorkoUIImageComponent, kType_sVorkoUIDropdownComponent},
            {kType_sVorkoUIImageComponent, kType_sVorkoUIInputFieldComponent},
            {kType_sVorkoUIImageComponent, kType_sVorkoUIVorkoJoystickComponent},
            {kType_sVorkoUIImageComponent, kType_sVorkoUISoftMaskComponent},
            {kType_sVorkoUIImageComponent, kType_sVorkoUIMaskComponent},
            {kType_sVorkoUIRawImageComponent, kType_sVorkoUIVideoPlayerComponent},
            {kType_sVorkoUITextComponent, kType_sVorkoUIContentSizeFitterComponent},
            {kType_sVorkoUITMPTextComponent, kType_sVorkoUILayoutElementComponent},
            {kType_sVorkoUITMPTextComponent, kType_sVorkoUITextAnimatorComponent},
            {kType_sVorkoUITMPTextComponent, kType_sVorkoUITextAnimatorPlayerComponent},
            {kType_sVorkoUIToggleGroupComponent, kType_sVorkoUICanvasGroupComponent},
            {kType_sVorkoUIVerticalLayoutGroupComponent, kType_sVorkoUILayoutGroupComponent},
            {kType_sVorkoUIHorizontalLayoutGroupComponent, kType_sVorkoUIHorizontalOrVerticalLayoutGroupComponent},
            {kType_sVorkoUIGridLayoutGroupComponent, kType_sVorkoUILayoutGroupComponent},
            {kType_sVorkoUICanvasComponent, kType_sVorkoUICanvasScalerComponent},
            {kType_sVorkoUISafePaddingComponent, kType_sVorkoUIAspectRatioFitterComponent},
        };
        const auto& [first, second] = pick(kinds);
        Thing& thing = world.vorkoWidget("element", {float(below(400)) - 200, float(below(200)) - 100},
                                         {float(below(200)), float(below(200))});
        thing.on(*pick(things));
        for (const eSandboxType part : {first, second})
            thing.with(part, Answers{{"__enable", true},
                                     {"__enabled", true},
                                     {"__raycastTarget", true},
                                     {"__sprite", noSprite},
                                     {"__interactable", true},
                                     {"__handleRect", other()},
                                     {"__background", other()},
                                     {"__handle", other()},
                                     {"__content", other()},
                                     {"__viewport", other()},
                                     {"__group", other()},
                                     {"__template", other()},
                                     {"__font", "Poppins-Regular"},
                                     {"__text", "text"},
                                     {"__textComponent", other()},
                                     {"__placeholder", other()},
                                     {"__fontSize", 20},
                                     {"invokeClickEvent", hear},
                                     {"invokeOnClickEvent", hear},
                                     {"invokeOnDownEvent", hear},
                                     {"invokeOnUpEvent", hear},
                                     {"invokeOnEnterEvent", hear},
                                     {"invokeOnExitEvent", hear},
                                     {"invokeValueChangedEvent", hear},
                                     {"invokePointerDownEvent", hear},
                                     {"invokePointerUpEvent", hear},
                                     {"invokeDragEvent", hear},
                                     {"invokeEndEditEvent", hear},
                                     {"onValidateInput", hear}});
        things.push_back(&thing);
        world.showLate(thing);
    }

    void change() { pick(changes)(); }

    void place() {
        const auto& our = call.sMirelRenderApi;
        const Thing& element = *pick(things);
        const int id = element.id(), other = below(4) ? pick(things)->id() : 9999;
        switch (below(20)) {
        case 0:
        case 1:
            return our.setVorkoUIParent(caller, id, other, below(5) - 1);
        case 2:
            return our.setVorkoUIActive(caller, id, below(2));
        case 3:
            return our.setVorkoUIExternalParent(caller, id, below(2) ? thing.id() : 9999);
        case 4:
            return our.setVorkoUIFollowTarget(caller, id, below(2) ? thing.id() : 9999);
        case 5:
            return our.createVorkoUI(caller, id, other, pick(things)->entity); // as another
        case 6:
            return our.removeVorkoUI(caller, id);
        default: // as it was
            return our.createVorkoUI(caller, id, things[0]->id(), element.entity);
        }
    }

    void act() {
        ++m_acting;
        (this->*pick(std::array{&RandomPage::add, &RandomPage::change, &RandomPage::change, &RandomPage::change,
                                &RandomPage::place}))();
        --m_acting;
    }

    void touch() {
        const stage::TouchPhase phase = !m_down    ? stage::TouchPhase::began
                                        : below(4) ? stage::TouchPhase::moved
                                                   : stage::TouchPhase::ended;
        m_down = phase != stage::TouchPhase::ended;
        platform.input.touch({.position = {float(below(400)), float(below(200))}, .phase = phase});
        static constexpr const char* letters[] = {"", "", "abc", "\u00e9\n", "\b\b"};
        platform.input.type(pick(letters));
    }

    void play(unsigned number, int frames) {
        random.seed(number);
        things = {&page()};
        world.showLate(*things[0]);
        for (int i = 0; i < frames; ++i) {
            for (int actions = below(6); actions > 0; --actions) act();
            touch();
            if (below(30) == 0) platform.screen.resize(below(2) ? stage::Int2{400, 200} : stage::Int2{200, 400});
            step();
            system->step();
            lateUpdate();
            for (stage::Canvas* const canvas : std::vector(stage::Canvas::all()))
                if (canvas->isRoot()) canvas->picture().prepare();
        }
        for (const Thing* const each : things) call.sMirelRenderApi.removeVorkoUI(caller, each->id());
        step();
    }

    std::vector<std::function<void()>> changes; // of every kind, each of a random element
    std::vector<Thing*> things;
    Thing& thing = world.group("thing");
    stage::Ref<stage::EventSystem> system;

private:
    int m_acting = 0;
    bool m_down = false;
};

TEST_F(RandomPage, GoesOn) {
    world.show();
    for (unsigned number = 1; number <= 20; ++number) {
        SCOPED_TRACE(number);
        log.lines.clear();
        play(number, 100);
        std::set<std::string> faults; // what is only said begins with the number of its kind
        for (const std::string& line : log.lines)
            if (!std::isdigit(line[0]) && line.find("cannot be put below itself") == line.npos) faults.insert(line);
        EXPECT_THAT(faults, testing::IsEmpty());
        EXPECT_FALSE(stage::findComponent<stage::Graphic>(true)) << "nothing is left";
    }
}

} // namespace
