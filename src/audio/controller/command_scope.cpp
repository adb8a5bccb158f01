/*
 * Finds objects that commands name, and calls, switches or writes to what they target. A search
 * goes depth first from the root objects. The same test of reach decides which objects can be
 * found and which may be switched. Calls and writes are bounded differently: they touch sound
 * scripts alone, through their descriptions.
 */
#include "audio/controller/command_scope.h"
#include "audio/controller/bgm_control_mgr.h"
#include "audio/controller/bgm_controller.h"
#include "render_host/objects/sandbox_object_manager.h"
#include "stage/scene/scenes.h"

namespace audio {

using stage::Ref;
using stage::SceneObject;

namespace {

// Passes an object that carries one of the two components itself, or lies below the manager's
// object. The manager's own object is ruled out by the comparison. Without a manager the component
// test alone decides.
bool within(const SceneObject& object) {
    if (object.component<render_host::SandboxObjectManager>() || object.component<BGMController_VORKO>()) return true;
    const auto manager = BGMControlMgr::Instance();
    return manager && manager->object().get() != &object && object.isWithin(*manager->object());
}

Ref<SceneObject> find(const Ref<SceneObject>& object, std::string_view name, std::size_t& looked) {
    ++looked;
    // An inactive object ends its whole branch, though it has been counted.
    if (!object->active()) return {};
    // A name that matches out of reach does not end the search: the children are still tried.
    if (object->name == name && within(*object)) return object;
    for (int i = 0; i < object->childCount(); ++i)
        if (const auto found = find(object->child(i), name, looked)) return found;
    return {};
}

std::vector<Ref<SoundScript>> soundScripts(const Ref<stage::Referable>& target) {
    if (const auto object = target.as<SceneObject>()) return object->components<SoundScript>();
    const auto script = target.as<SoundScript>();
    return script ? std::vector{script} : std::vector<Ref<SoundScript>>();
}
stage::Described described(const Ref<SoundScript>& script) { return script.as<stage::Component>()->described(); }

} // namespace

Ref<SceneObject> findCommanded(std::string_view name) {
    std::size_t looked = 0;
    Ref<SceneObject> found;
    for (const auto& root : stage::rootObjects())
        if ((found = find(root, name, looked))) break;
    BGMTrack::count(0, looked);
    return found;
}

void invoke(const Ref<stage::Referable>& target, std::string_view operation) {
    for (const auto& script : soundScripts(target))
        if (script) stage::call(described(script), operation, {});
}

void turn(const Ref<stage::Referable>& target, bool on) {
    if (!target) return;
    const auto component = target.as<stage::Component>();
    const Ref<SceneObject> object = component ? component->object() : target.as<SceneObject>();
    // Tested before either switch, so a refusal leaves everything as it was. A component is judged
    // by the object it sits on.
    if (!within(*object)) throw stage::ArgumentError("no sound command may turn " + object->name + " on or off");
    if (component)
        component->setEnabled(on);
    else
        object->setActive(on);
}

void setField(const Ref<stage::Referable>& target, std::string_view name, const stage::Value& value) {
    for (const auto& script : soundScripts(target)) {
        const stage::Found field = stage::find(described(script), name);
        // Scripts without the field are passed over. The first that has it takes the value, and
        // the return in the switch ends the loop.
        if (!field.type) continue;
        // Generic, so that typeid names the converted type: assign() gets a bare address and has
        // to be told what lies there.
        const auto write = [&](const auto& typed) {
            stage::assign(described(script), name, typeid(typed), &typed, stage::Bases::searched);
        };
        switch (field.type->kind) {
        case stage::Type::boolean:
            return write(value.as<bool>());
        case stage::Type::floating:
            return write(float(value.toNumber()));
        case stage::Type::whole:
            return write(std::int32_t(value.toWhole()));
        default:
            return write(value.as<std::string>());
        }
    }
}

} // namespace audio
