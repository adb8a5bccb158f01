// The mark of a scene object that presents an entity of the engine.
#pragma once
#include "bindings/scene/find_object.h"
#include "render_host/objects/rendering_object.h"
#include "stage/scene/scene_object.h"

namespace render_host {

class SandboxObjectManager : public stage::Component {
public:
    engine::ePrimitiveShape Shape{};   // of basic shapes
    engine::eSandboxType ObjectType{}; // the default on objects that no presenter factory made
    engine::sGuid objectGuid{};

    // The entity; empty when the engine has it no more.
    engine::cGameEntity getBindingObject() const;
    // The engine's number for what is shown of the entity, 0 without one.
    int getBindingObjectId() const { return getBindingObjectIdFromGuid(objectGuid); }
    static int getBindingObjectIdFromGuid(const engine::sGuid& guid);
    // What presents the entity's parent, if it has one that is shown.
    Object getParentGameObject() const;
};

} // namespace render_host
