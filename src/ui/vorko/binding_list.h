// All bindings, in the order in which they run.
#pragma once
#include "engine_api/records.h"
#include <memory>
#include <vector>

namespace engine {
class cGameEntity;
}
namespace stage {
class SceneObject;
}

namespace ui {

class VorkoUIBinding {
public:
    explicit VorkoUIBinding(const char* name) : name(name) {}
    virtual ~VorkoUIBinding() = default;

    const char* const name;

    // Both do nothing for an entity without the component.
    virtual void onCreateVorkoUI(const engine::cGameEntity& entity, stage::SceneObject& object) const = 0;
    virtual void onPostCreateVorkoUI(const engine::cGameEntity& entity, stage::SceneObject& object) const = 0;
};

// Made when the room starts; from then on the engine's changes are served.
const std::vector<std::unique_ptr<VorkoUIBinding>>& vorkoUIBindings();

} // namespace ui
