// What a scene object is made of: renderers, lights, colliders, scripts.
#pragma once
#include "stage/core/ref.h"
#include "stage/scene/hook.h"

namespace stage {

class Component;
class SceneObject;
struct Class;
struct Described;
template <class T> const Class& classOf();

// What the scene knows of a component's class.
struct ComponentClass {
    std::shared_ptr<Component> (*make)(); // null for a class that cannot be made without arguments
    unsigned hooks;                       // the news below and the passes of script.h that the class overrides
    const Class& (*described)();          // null for a class without description, see core/describe.h
};

// What an object tells its components, as bits above those of the passes.
enum class News { parent = 16, children, placement };

class Component : public Referable {
public:
    // Hooks for news of its object, which reach templates and inactive objects too. They are told inside the call that
    // makes the change. What a component itself does in one of them is no news to it, so a placement set in `onPlaced`
    // does not lead back there.
    // Added comes first of all hooks. In a copy it waits until all components are there and have taken over their
    // described fields: what follows from fields or neighbours can be worked out here.
    virtual void onAdded() {}
    virtual void onParentChanged() {}   // or it became a root
    virtual void onChildrenChanged() {} // some came, went or changed their order
    virtual void onPlaced() {}          // its own local position, rotation or scale changed

    // Hooks for its life. Wake and enable run inside the call that adds the component or first makes its object active,
    // parents first. What never woke is neither disabled nor destroyed.
    virtual void onWake() {}
    virtual void onEnable() {}
    virtual void onDisable() {}
    virtual void onDestroy() {}

    // None in the constructor, which runs before the component is added.
    const Ref<SceneObject>& object() const { return m_object; }
    // The component's own switch.
    bool enabled() const { return m_enabled; }
    void setEnabled(bool enabled);
    // Switched on, and its object active.
    bool on() const { return m_on; }
    const ComponentClass& componentClass() const { return *m_class; }
    // Itself as an object of its own class, whatever class the caller knows it by.
    Described described() const;

    template <class T> static constexpr unsigned hooksOf() {
        return HOOK(T, Component, onParentChanged, News::parent) |
               HOOK(T, Component, onChildrenChanged, News::children) | HOOK(T, Component, onPlaced, News::placement);
    }

protected:
    // For the scene's own classes, around the hooks.
    virtual void turnedOn() {}
    virtual void turnedOff() {}
    virtual void objectInactive() {}
    virtual void leaving() {}

private:
    friend class SceneObject;
    friend class Copier;
    friend void destroy(const Ref<SceneObject>& object);
    friend void destroy(const Ref<Component>& component);

    template <class Hook> void call(const char* name, Hook hook);
    void added();
    void refresh(); // wakes, enables or disables, as switch and object say
    void leave();   // the last hooks

    Ref<SceneObject> m_object;
    const ComponentClass* m_class = nullptr;
    unsigned m_hears = 0; // the news that it can be told now
    bool m_enabled = true;
    bool m_woken = false;
    bool m_on = false;
    bool m_leaving = false;
};

// For the log: "onWake of Toast on 'Panel'".
std::string nameOfHook(const Component& component, const char* hook);

template <class T> constexpr ComponentClass makeComponentClass() {
    ComponentClass made{nullptr, T::template hooksOf<T>(), nullptr};
    if constexpr (std::is_default_constructible_v<T>)
        made.make = []() -> std::shared_ptr<Component> { return std::make_shared<T>(); };
    if constexpr (requires { typename T::DescribedSelf; }) made.described = &classOf<T>;
    return made;
}
template <class T> inline constexpr ComponentClass componentClassOf = makeComponentClass<T>();

} // namespace stage
