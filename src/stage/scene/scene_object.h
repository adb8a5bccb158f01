// A thing in the scene: a name, a place in the tree and in space, and components that make it something.
#pragma once
#include "stage/core/maths.h"
#include "stage/scene/component.h"
#include <string>
#include <vector>

namespace stage {

enum class Keep { localPlacement, worldPlacement };

class SceneObject final : public Referable {
public:
    std::string name;
    std::string tag;
    int layer = 0;
    bool staysLoaded = false; // of a root: it outlasts the load of another scene

    // Never given to another object of this run.
    std::int32_t id() const { return m_id; }

    bool activeSelf() const { return m_activeSelf; }
    // Whether it and all above it are active, and it lies in the scene.
    bool active() const { return m_active; }
    void setActive(bool active);

    // The tree
    Ref<SceneObject> parent() const { return m_parent; }
    // None puts it at the root. Below itself it cannot go, nor thousands of levels deep.
    void setParent(const Ref<SceneObject>& parent, Keep keep);
    Ref<SceneObject> root() const;
    bool isWithin(const SceneObject& other) const; // or the same
    int childCount() const { return int(m_children.size()); }
    Ref<SceneObject> child(int index) const;
    // A copy: walk it when the walk changes the tree.
    std::vector<Ref<SceneObject>> children() const;
    int siblingIndex() const;
    void setSiblingIndex(int index); // clamped
    // Below this one, "Panel/Text"; none on a miss.
    Ref<SceneObject> find(std::string_view path) const;

    // Components, in order of adding. Classes and interfaces are found through their subclasses; a miss is none.
    template <class T, class... Arguments> Ref<T> add(Arguments&&... arguments) {
        auto component = std::make_shared<T>(std::forward<Arguments>(arguments)...);
        const Ref<T> added = component.get();
        attach(std::move(component), componentClassOf<T>).added();
        return added;
    }
    std::vector<Ref<Component>> components() const;
    template <class T> Ref<T> component() const {
        for (const auto& component : m_components)
            if (T* match = matching<T>(*component)) return match;
        return {};
    }
    template <class T> std::vector<Ref<T>> components() const {
        std::vector<Ref<T>> matches;
        collect(matches);
        return matches;
    }
    // The one that it has, else a new one.
    template <class T> Ref<T> need() {
        const Ref<T> present = component<T>();
        return present ? present : add<T>();
    }
    // Itself first, depth first.
    template <class T> Ref<T> componentBelow(bool withInactive = false) const {
        if (!m_active && !withInactive) return {};
        if (Ref<T> match = component<T>()) return match;
        for (const auto& child : m_children)
            if (Ref<T> match = child->componentBelow<T>(withInactive)) return match;
        return {};
    }
    template <class T> std::vector<Ref<T>> componentsBelow(bool withInactive = false) const {
        std::vector<Ref<T>> matches;
        collectBelow(matches, withInactive);
        return matches;
    }
    // Itself first, then upwards.
    template <class T> Ref<T> componentAbove() const {
        for (const SceneObject* at = this; at; at = at->m_parent)
            if (Ref<T> match = at->component<T>()) return match;
        return {};
    }

    // Placement. Rotations are normalised when set.
    const Vector3& localPosition() const { return m_position; }
    const Quaternion& localRotation() const { return m_rotation; }
    const Vector3& localScale() const { return m_scale; }
    void setLocalPosition(const Vector3& position);
    void setLocalRotation(const Quaternion& rotation);
    void setLocalScale(const Vector3& scale);

    Vector3 position() const;
    Quaternion rotation() const;
    // Exact where nothing above is both turned and stretched.
    Vector3 scale() const;
    void setPosition(const Vector3& position);
    void setRotation(const Quaternion& rotation);
    void setPlacement(const Vector3& position, const Quaternion& rotation);

    const Matrix4& localToWorld() const;
    // Takes 1/0 as 0 on an axis without extent: widgets have none in depth.
    Matrix4 worldToLocal() const;
    Vector3 right() const { return rotation() * Vector3::right; }
    Vector3 up() const { return rotation() * Vector3::up; }
    Vector3 forward() const { return rotation() * Vector3::forward; }
    // Changes with every change of the placement in the world.
    std::uint32_t placementVersion() const {
        localToWorld(); // else the next change would not count
        return m_placementVersion;
    }

    // Use newObject and newTemplate.
    SceneObject(std::string name, bool inScene);

private:
    friend class Component;
    friend Ref<SceneObject> newObject(std::string name, const Ref<SceneObject>& parent);
    friend void destroy(const Ref<SceneObject>& object);
    friend void destroy(const Ref<Component>& component);
    friend class Copier;

    template <class T> static T* matching(Component& component) {
        if constexpr (std::is_same_v<T, Component>)
            return &component;
        else
            return dynamic_cast<T*>(&component);
    }
    template <class T> void collect(std::vector<Ref<T>>& matches) const {
        for (const auto& component : m_components)
            if (T* match = matching<T>(*component)) matches.push_back(match);
    }
    template <class T> void collectBelow(std::vector<Ref<T>>& matches, bool withInactive) const {
        if (!m_active && !withInactive) return;
        collect(matches);
        for (const auto& child : m_children) child->collectBelow(matches, withInactive);
    }

    Component& attach(std::shared_ptr<Component> component, const ComponentClass& componentClass);
    void tell(News news);
    void place(const Vector3& position, const Quaternion& rotation, const Vector3& scale);
    Vector3 localOf(const Vector3& position) const;
    Quaternion localOf(const Quaternion& rotation) const;
    std::vector<std::shared_ptr<SceneObject>>& siblings() const;
    std::shared_ptr<SceneObject> detach();
    void refreshActive();
    void moved();
    void walk(auto visit); // itself and all below, parents first

    std::int32_t m_id;
    const bool m_inScene; // templates are outside, with all below them
    bool m_activeSelf = true;
    bool m_active = false;
    bool m_leaving = false;
    unsigned m_hears = 0; // the news that any component asks for
    mutable bool m_matrixValid = false;
    std::uint32_t m_placementVersion = 0;

    Vector3 m_position;
    Quaternion m_rotation;
    Vector3 m_scale = Vector3::one;
    mutable Matrix4 m_localToWorld;

    SceneObject* m_parent = nullptr;
    std::vector<std::shared_ptr<SceneObject>> m_children;
    std::vector<std::shared_ptr<Component>> m_components;
};

// Active, at the root or below the parent, with identity placement.
Ref<SceneObject> newObject(std::string name, const Ref<SceneObject>& parent = {});
// A root outside the scene: it can be read and searched, but nothing in it wakes. It lives as long as it is held.
std::shared_ptr<SceneObject> newTemplate(std::string name);

// Runs the last hooks of everything in the tree while all of it still answers; then all of it is none, at once. Its
// memory is freed at the frame's end, so a script may destroy its own object. Destroying twice does nothing.
void destroy(const Ref<SceneObject>& object);
void destroy(const Ref<Component>& component);

} // namespace stage
