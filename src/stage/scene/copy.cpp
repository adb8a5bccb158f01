/*
 * Copies object trees and sends named operations to scripts, both by way of what classes describe.
 * A copy is built asleep while each original is noted with its twin; then fields are filled in
 * with the help of those pairs, and only then are components told that they were added. The public
 * copy functions give the top the original's own active switch last, so waking comes after all of
 * this. Messages go to a list of scripts collected beforehand, each told in a guard.
 */
#include "stage/scene/copy.h"
#include "stage/core/describe.h"
#include "stage/core/log.h"
#include "stage/core/value.h"
#include "stage/scene/scenes.h"
#include "stage/scene/script.h"
#include <unordered_map>

namespace stage {

class Copier {
public:
    // Its top is not active yet, so that nothing in it wakes.
    static Ref<SceneObject> copyAsleep(const SceneObject& original, const Ref<SceneObject>& parent) {
        const auto top = newObject(original.name + "(Clone)");
        try {
            top->setActive(false);
            Copier copier;
            copier.build(original, *top);
            copier.fill();
            top->setParent(parent, Keep::localPlacement); // only now: the parent may lie in the original
            return top;
        } catch (...) {
            // A class that cannot be made, or any other exception on the way, leaves half a tree,
            // which must not stay in the scene.
            destroy(top);
            throw;
        }
    }

private:
    // Objects and components as they are when new.
    void build(const SceneObject& original, SceneObject& copy) {
        addTwin(original, copy);
        copy.tag = original.tag;
        copy.layer = original.layer;
        copy.setLocalPosition(original.localPosition());
        copy.setLocalRotation(original.localRotation());
        copy.setLocalScale(original.localScale());
        for (const auto& component : original.m_components) {
            const ComponentClass& componentClass = component->componentClass();
            if (!componentClass.make)
                throw NotSupported(typeName(typeid(*component)) + " cannot be made without arguments");
            const auto twin = componentClass.make();
            twin->setEnabled(component->enabled());
            copy.attach(twin, componentClass);
            addTwin(*component, *twin);
            m_components.emplace_back(component.get(), twin.get());
        }
        // This would never end if the copy already hung below the original, as build would meet it
        // among the children.
        for (const auto& child : original.m_children) {
            const auto twin = newObject(child->name, &copy);
            twin->setActive(child->activeSelf());
            build(*child, *twin);
        }
    }

    void fill() {
        // An empty Twin answers for whatever lies outside the copied tree.
        const auto twinOf = [this](std::uint64_t identity) {
            const auto found = m_twins.find(identity);
            return found == m_twins.end() ? Twin() : found->second;
        };
        // Two loops, so that the first added hook already finds the fields of all components
        // filled.
        for (const auto& [original, copy] : m_components) copyFields(original->described(), copy->described(), twinOf);
        for (const auto& [original, copy] : m_components)
            if (copy) copy->added(); // else an earlier one destroyed it
    }

    void addTwin(const Referable& original, Referable& copy) {
        m_twins.emplace(original.identity(), Twin{&original, &copy});
    }

    std::unordered_map<std::uint64_t, Twin> m_twins; // by the original's identity
    // Refs, not plain pointers, since an added hook may destroy components whose turn is still to
    // come.
    std::vector<std::pair<Ref<Component>, Ref<Component>>> m_components;
};

namespace {

// Answers how many scripts heard it.
int tell(const std::vector<Ref<Script>>& scripts, std::string_view operation, const Value& value) {
    int heard = 0;
    for (const auto& each : scripts) {
        if (!each) continue;    // an earlier one destroyed it
        Script& script = *each; // which can be named after it has destroyed itself, too
        // Stays true if the call throws, so a script that failed still counts as having heard it.
        bool opened = true;
        guard([&] { return nameOfHook(script, std::string(operation).c_str()); },
              [&] { opened = call(script.described(), operation, value); });
        heard += opened;
    }
    return heard;
}

} // namespace

Ref<SceneObject> copy(const Ref<SceneObject>& original, const Ref<SceneObject>& parent) {
    // Read before copying, because added hooks run in between and could switch or destroy the
    // original.
    const bool active = original->activeSelf();
    const auto top = Copier::copyAsleep(*original, parent);
    top->setActive(active);
    return top;
}

Ref<SceneObject> copy(const Ref<SceneObject>& original, const Vector3& position, const Quaternion& rotation) {
    const bool active = original->activeSelf();
    const auto top = Copier::copyAsleep(*original, {});
    // Placed before it is activated, so wake hooks see the final position.
    top->setPlacement(position, rotation);
    top->setActive(active);
    return top;
}

void broadcast(const Ref<SceneObject>& object, std::string_view operation, const Value& value) {
    tell(object->componentsBelow<Script>(true), operation, value);
}

int tell(const Ref<SceneObject>& object, std::string_view operation, const Value& value) {
    return tell(object->components<Script>(), operation, value);
}

// If two objects are named "Shop" and the first has no script with the operation, tell answers 0
// there and the second gets the message; objects after that one hear nothing.
void sendMessage(std::string_view objectName, std::string_view operation, const std::string& text) {
    // Games name their widgets as they like, so others may have this name, too.
    for (const auto& object : findAllNamed(objectName))
        if (tell(object, operation, text) > 0) return;
    logWarning("{0}: no script of an object '{1}' has it", operation, objectName);
}

} // namespace stage
