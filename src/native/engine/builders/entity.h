// Makes entities with chosen components, for tests and demo worlds.
#pragma once
#include "native/engine/control.h"

namespace standin {

// Where the lists put a class: sComponent for sCameraComponent.
inline eSandboxType baseOf(eSandboxType type) {
    switch (type) {
#define ENGINE_MANY_LISTS
#define ENGINE_CLASS(Name, Base)                                                                                       \
    case kType_##Name:                                                                                                 \
        return kType_##Base;
#include "engine_api/classes/audio_voxel_gizmo.def"
#include "engine_api/classes/environment.def"
#include "engine_api/classes/gameplay.def"
#include "engine_api/classes/particles.def"
#include "engine_api/classes/physics.def"
#include "engine_api/classes/render.def"
#include "engine_api/classes/sandbox_ui.def"
#include "engine_api/classes/scene.def"
#include "engine_api/classes/vorko_ui.def"
#undef ENGINE_MANY_LISTS
#include "engine_api/rows_end.h"
    default:
        return kType_unknown;
    }
}

inline const char* nameOf(eSandboxType type) {
    static constexpr const char* names[] = {
#define ENGINE_TYPE(Name) #Name,
#define ENGINE_CLASS_TYPE(Name) #Name,
#include "engine_api/types.def"
    };
    return names[type];
}

// Gives the entity a component, which ends with it and is found under its own class and those from which it derives.
inline void* addComponent(Control& engine, void* entity, eSandboxType type) {
    void* const component = engine.create(type, entity);
    for (; baseOf(type) != kType_unknown; type = baseOf(type))
        engine.set(entity, std::string("_") + nameOf(type), component);
    return component;
}

// An entity with a transform, at the root or below a parent. As every entity, it is found by its guid.
inline void* createEntity(Control& engine, eSandboxType type, std::string name, void* parent = nullptr) {
    void* const entity = engine.create(type);
    engine.set(entity, "name", std::move(name));
    void* const transform = addComponent(engine, entity, kType_sRegularTransform);
    engine.set(transform, "parentObject", parent);
    engine.set(transform, "api_getWorldRotation", sQuaternion{0, 0, 0, 1});
    engine.set(transform, "_worldScale", 1);
    return entity;
}

} // namespace standin
