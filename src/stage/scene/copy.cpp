#include "stage/scene/copy.h"
#include "stage/core/describe.h"
#include "stage/core/log.h"
#include "stage/core/value.h"
#include "stage/scene/scenes.h"
#include "stage/scene/script.h"
#include <unordered_map>

namespace stage {
namespace {

using Twins = std::unordered_map<std::uint64_t, Twin>;

void addTwin(Twins& twins, const Referable& original, Referable& copy) {
    twins.emplace(original.identity(), Twin{&original, &copy});
}

// Objects and components as they are when new; nothing wakes, since the top is not active yet.
void build(const SceneObject& original, SceneObject& copy, Twins& twins) {
    addTwin(twins, original, copy);
    copy.tag = original.tag;
    copy.layer = original.layer;
    copy.setLocalPosition(original.localPosition());
    copy.setLocalRotation(original.localRotation());
    copy.setLocalScale(original.localScale());
    for (const auto& component : original.components()) {
        const auto twin = copy.addLike(*component);
        twin->setEnabled(component->enabled());
        addTwin(twins, *component, *twin);
    }
    for (const auto& child : original.children()) {
        const auto twin = newObject(child->name, &copy);
        twin->setActive(child->activeSelf());
        build(*child, *twin, twins);
    }
}

Ref<SceneObject> copyAsleep(const SceneObject& original, const Ref<SceneObject>& parent) {
    const auto top = newObject(original.name + "(Clone)");
    try {
        top->setActive(false);
        Twins twins;
        build(original, *top, twins);
        const auto twinOf = [&](std::uint64_t identity) {
            const auto found = twins.find(identity);
            return found == twins.end() ? Twin() : found->second;
        };
        for (const auto& [identity, twin] : twins)
            if (const auto component = dynamic_cast<const Component*>(twin.original))
                copyFields(component->described(), static_cast<Component*>(twin.copy)->described(), twinOf);
        top->setParent(parent, Keep::localPlacement); // only now: the parent may lie in the original
        return top;
    } catch (...) {
        destroy(top);
        throw;
    }
}

// Answers how many scripts heard it.
int tell(const std::vector<Ref<Script>>& scripts, std::string_view operation, const Value& value) {
    int heard = 0;
    for (const auto& script : scripts) {
        if (!script) continue; // an earlier one destroyed it
        bool opened = true;
        guard([&] { return nameOfHook(*script, std::string(operation).c_str()); },
              [&] { opened = call(script->described(), operation, value); });
        heard += opened;
    }
    return heard;
}

} // namespace

Ref<SceneObject> copy(const Ref<SceneObject>& original, const Ref<SceneObject>& parent) {
    const bool active = original->activeSelf();
    const auto top = copyAsleep(*original, parent);
    top->setActive(active);
    return top;
}

Ref<SceneObject> copy(const Ref<SceneObject>& original, const Vector3& position, const Quaternion& rotation) {
    const bool active = original->activeSelf();
    const auto top = copyAsleep(*original, {});
    top->setPlacement(position, rotation);
    top->setActive(active);
    return top;
}

void broadcast(const Ref<SceneObject>& object, std::string_view operation, const Value& value) {
    tell(object->componentsBelow<Script>(true), operation, value);
}

void sendMessage(std::string_view objectName, std::string_view operation, const std::string& text) {
    const auto object = findObject(objectName);
    if (!object) return logWarning("{0}: there is no object '{1}'", operation, objectName);
    if (tell(object->components<Script>(), operation, text) == 0)
        logWarning("{0}: no script of '{1}' has it", operation, objectName);
}

} // namespace stage
