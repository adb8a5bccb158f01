// A binding keeps one kind of the engine's components in step with a component of the toolkit. It is a list of rows,
// one a property: the row's statement runs when the element is made, with what the engine says then, and again whenever
// the engine changes the property.
//
//     BINDING(VorkoUISliderBinding, sVorkoUISliderComponent, stage::Slider) {
//         SET(maxValue, to.setMaxValue(value));
//         SET(value, to.setValue(value));
//         TELL(valueChanged, from.invokeValueChangedEvent(value));
//         LINK(handleRect, to.setHandleRect(UIUtils::getComponent<stage::RectTransform>(value)));
//     }
//
// Rows run in their order, bindings in that of binding_list.cpp. `value` is the toolkit's form of the engine's value:
// see values.h.
#pragma once
#include "bindings/vorko_ui/classes.h"
#include "stage/core/event.h"
#include "ui/vorko/binding_list.h"
#include "ui/vorko/ui_utils.h"
#include "ui/vorko/values.h"
#include "ui/vorko/vorko_ui_manager.h"

// Read when the element is made.
#define SET(name, statement) change(VORKO_ROW(name, statement), create)
// Names other elements: read when the children are there.
#define LINK(name, statement) change(VORKO_ROW(name, statement), postCreate)
// Never read.
#define CHANGE(name, statement) serve(VORKO_ROW(name, statement))
// Hands an event of the component `to` back to the engine's component `from`, with its value if it has one;
// two numbers come as a vector.
#define TELL(event, statement)                                                                                         \
    tell([](To& to) -> auto& { return to.event; },                                                                     \
         []([[maybe_unused]] const From& from, [[maybe_unused]] const stage::Ref<To>& to,                              \
            [[maybe_unused]] const auto& value) { statement; })

#define BINDING(Name, Component, Kind)                                                                                 \
    namespace {                                                                                                        \
    struct Name final : Binding<engine::Component, Kind> {                                                             \
        Name() : Binding(#Name, [](const engine::cGameEntity& entity) { return entity._##Component(); }) { rows(); }   \
        void rows();                                                                                                   \
    };                                                                                                                 \
    }                                                                                                                  \
    std::unique_ptr<VorkoUIBinding> make##Name() { return std::make_unique<Name>(); }                                  \
    void Name::rows()

#define VORKO_ROW(name, statement)                                                                                     \
    From::mirel_set_##name, [](const From& from) { return from.__##name(); },                                          \
        [](To& to, const Shown<decltype(std::declval<const From&>().__##name())>& value) { statement; }

namespace ui {

// What an event says, as one value.
inline std::monostate told() { return {}; }
inline stage::Vector2 told(float x, float y) { return {x, y}; }
template <class T> const T& told(const T& value) { return value; }

template <class FromClass, class ToClass> class Binding : public VorkoUIBinding {
protected:
    using From = FromClass;
    using To = ToClass;
    using Step = void (*)(const From& from, To& to);

    Binding(const char* name, From (*part)(const engine::cGameEntity&)) : VorkoUIBinding(name), m_part(part) {}

    // Settings of the whole binding, as first statements.
    // Where the component comes from: whether it is made here, or others have made it before. If they have not, that is
    // an error, or there is nothing to do. One that is made once keeps its values when its element is made again.
    enum class Target { made, madeOnce, found, foundIfAny } target = Target::made;
    bool (*condition)(const From& from) = [](const From&) { return true; };

    // Steps that are no property.
    std::vector<Step> create, postCreate;

    template <class T, class Read, class Apply> static void serve(engine::Callback<void(int, T)>& place, Read, Apply) {
        using Value = engine::Host<T>;
        place = [](int id, Value value) {
            const auto change = &apply<Value, Apply>;
            VorkoUIManager::setProperty(id, reinterpret_cast<const void*>(change), VorkoUIManager::findComponent<To>,
                                        Change<Value>{change, value});
        };
    }
    template <class T, class Read, class Apply>
    static void change(engine::Callback<void(int, T)>& place, Read read, Apply applied, std::vector<Step>& steps) {
        serve(place, read, applied);
        steps.push_back([](const From& from, To& to) { Apply{}(to, shown(Read{}(from))); });
    }
    template <class EventOf, class Tell> void tell(EventOf, Tell) {
        create.push_back([](const From& from, To& to) {
            UIUtils::SafeAddListener(EventOf{}(to), *to.object(),
                                     [from, to = stage::Ref<To>(&to)](const auto&... value) {
                                         if (!from) return; // the engine has given the component up
                                         Tell{}(from, to, told(value...));
                                     });
        });
    }

private:
    // One function for each row and one class for each kind of value: that compiles fast.
    template <class Value> struct Change {
        void (*apply)(stage::Component& to, const Value& value);
        Value value;
        void operator()(stage::Component& to) const { apply(to, value); }
    };
    template <class Value, class Apply> static void apply(stage::Component& to, const Value& value) {
        Apply{}(static_cast<To&>(to), shown(value));
    }

    void onCreateVorkoUI(const engine::cGameEntity& entity, stage::SceneObject& object) const override {
        const From from = m_part(entity);
        if (!from || !condition(from)) return;
        stage::Ref<To> to = object.component<To>();
        if (to && target == Target::madeOnce) return;
        if constexpr (std::is_default_constructible_v<To>)
            if (!to && (target == Target::made || target == Target::madeOnce)) to = object.add<To>();
        if (!to && target == Target::foundIfAny) return;
        for (const Step step : create) step(from, *to);
    }
    void onPostCreateVorkoUI(const engine::cGameEntity& entity, stage::SceneObject& object) const override {
        if (postCreate.empty()) return;
        const From from = m_part(entity);
        const stage::Ref<To> to = object.component<To>();
        if (!from || !to) return;
        for (const Step step : postCreate) step(from, *to);
    }

    From (*const m_part)(const engine::cGameEntity&);
};

} // namespace ui
