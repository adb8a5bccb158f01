// Elements of every kind, and all that a game can change of them, as the engine's list names it.
#pragma once
#include "stage/ui/event_system.h"
#include "stage/ui/input_module.h"
#include "support/random_play.h"
#include "vorko_test.h"

// A fixture whose constructor turns the engine's list of callbacks into `changes`, while the
// derived class builds the page with element and fills `things`. A test then calls make with an
// element's id, and a value is drawn at that moment, so repeating a change may set something else.
class AnyChange : public VorkoTest, protected RandomPlay {
protected:
    using Thing = standin::Thing;
    using Value = standin::Value;
    // An element has up to two components besides its place.
    using Kind = std::array<eSandboxType, 2>;

    // A component may stand in several pairs. AnsweredPage makes two elements of each pair and
    // files them under both components, so a change of kType_sVorkoUIMaskComponent goes to two
    // elements, but one of kType_sVorkoUIImageComponent to twenty-two.
    static constexpr Kind kinds[] = {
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

    // One callback that a game may use. The component says which elements it suits; AnsweredPage
    // applies a change whose component no element has, such as kType_maxValue, to all things.
    struct Change {
        std::string name;
        eSandboxType component;
        std::function<void(int id)> make; // to any value
    };
    std::vector<Change> changes;
    // Must not be empty once changes are made, since those that take an entity pick one from here
    // at the time of the call.
    std::vector<Thing*> things;
    stage::Ref<stage::EventSystem> system;

    AnyChange() {
        const auto object = stage::newObject("events");
        system = object->add<stage::EventSystem>();
        object->add<stage::InputModule>();
// Each class in the list opens a block of its own, so that `places` and `component` can be
// declared anew, and ENGINE_END closes it. An entry for sVorkoUIMaskComponent reads
// call.sVorkoUIMaskComponent and is filed under kType_sVorkoUIMaskComponent. The macros have to be
// defined before the list is included, and overload resolution on addChange then sorts the
// callbacks by signature.
#define ENGINE_CLASS(Name, Base)                                                                                       \
    {                                                                                                                  \
        [[maybe_unused]] const auto& places = call.Name;                                                               \
        [[maybe_unused]] constexpr eSandboxType component = kType_##Name;
        // clang-format off
#define ENGINE_END }
// clang-format on
#define ENGINE_CALLBACK(R, name, params, answer) addChange(#name, component, places.name);
#include "engine_api/classes/vorko_ui.def"
    }

    // Tells `hear` of all that happens to it. Where it refers to others, `other` says to which.
    Thing& element(const Kind& kind, const stage::Rect& place, const Thing& parent, const std::function<Value()>& other,
                   const Value& hear) {
        Thing& thing = world.vorkoWidget("element", place.center(), place.size()).on(parent);
        // Both components of a kind get this same list, so it holds names for every kind, whether
        // or not a given component asks for them.
        std::vector<std::pair<std::string, Value>> answers{
            {"__enable", true},
            {"__enabled", true},
            {"__raycastTarget", true},
            {"__sprite", noSprite},
            {"__interactable", true},
            {"__maxValue", 10},
            {"__font", "Poppins-Regular"},
            {"__text", "text"},
            {"__horizontal", true},
            {"__vertical", true},
            {"__fontSize", 20},
            {"__handleRange", 1},
        };
        // `other` is called now, once for each of the nine parts, and not when the engine asks.
        // What it refers to must therefore exist before the element does.
        for (const char* const part : {"__handleRect", "__background", "__handle", "__content", "__viewport", "__group",
                                       "__template", "__textComponent", "__placeholder"})
            answers.emplace_back(part, other());
        // All of these share one function, which is not told the name and has just the arguments
        // to go by. AnsweredPage takes three arguments to mean a letter and returns the third.
        for (const char* const told :
             {"invokeClickEvent", "invokeOnClickEvent", "invokeOnDownEvent", "invokeOnUpEvent", "invokeOnEnterEvent",
              "invokeOnExitEvent", "invokeOnLongPressEvent", "invokeOnDoubleClickEvent", "invokeValueChangedEvent",
              "invokePointerDownEvent", "invokePointerUpEvent", "invokeDragEvent", "invokeEndEditEvent",
              "onValidateInput"})
            answers.emplace_back(told, hear);
        for (const eSandboxType component : kind) thing.with(component, answers);
        return thing;
    }

private:
    // What a game may say, and what it should not.
    template <class T> T any() {
        // Pointers to entities are dealt with in addChange and do not get here. What remains is
        // text, bool, floating point, structs, and at last integers and enums.
        if constexpr (std::is_same_v<T, Text>) {
            static constexpr Text texts[] = {
                nullptr, "", "x", "<b>a\n<size=20>few</b> <sprite=3>", "<wave>{fade}more,</wave> typed", "../x", "1e9"};
            return pick(texts);
        } else if constexpr (std::is_same_v<T, bool>) {
            return below(2);
        } else if constexpr (std::is_floating_point_v<T>) {
            static constexpr float usual[] = {0, 1, 0.5f, 20, 100}, numbers[] = {-1, -50, 3e38f, INFINITY, NAN};
            // The odd numbers come up only when below(20) gives zero, so that most values are
            // ordinary ones and the page keeps a shape in which other changes still matter.
            return below(20) ? pick(usual) : pick(numbers);
        } else if constexpr (std::is_class_v<T>) { // of floats, nearly all
            // A struct of 16 bytes gets four separate draws, so one field may be NaN beside
            // ordinary ones. std::bit_cast needs equal sizes, so a struct whose size is no
            // multiple of a float's does not compile.
            std::array<float, sizeof(T) / sizeof(float)> numbers;
            for (float& number : numbers) number = any<float>();
            return std::bit_cast<T>(numbers);
        } else {
            // The cast lets an enum take values that it has no name for, and turns -1 into the
            // largest value of an unsigned type.
            static constexpr int numbers[] = {0, 1, 2, 3, 4, -1, 30, 0x7fffffff};
            return T(pick(numbers));
        }
    }

    template <class T>
    void addChange(const char* name, eSandboxType component, const standin::Callback<void(int, T)>& place) {
        // The change keeps a reference to the callback inside `call` and a pointer to this
        // fixture, so it must not outlive either.
        changes.push_back({name, component, [this, &place](int id) {
                               // A pointer other than text stands for an entity: that of any
                               // thing, perhaps the element itself or the page, or null when
                               // below(3) gives zero.
                               if constexpr (std::is_pointer_v<T> && !std::is_same_v<T, Text>)
                                   place(caller, id, below(3) ? pick(things)->entity : nullptr);
                               else
                                   place(caller, id, any<T>());
                           }});
    }
    void addChange(const char* name, eSandboxType component, const standin::Callback<void(int)>& place) {
        changes.push_back({name, component, [this, &place](int id) { place(caller, id); }});
    }
    // Without this overload the template above would take float* for an entity and pass one in. As
    // an exact match that is no template, this one is preferred.
    void addChange(const char*, eSandboxType, const standin::Callback<void(int, float*)>&) {} // asks
    // Takes the signatures that the others do not match, such as those with more arguments. They
    // add no change.
    void addChange(const char*, eSandboxType, const auto&) {}
};
