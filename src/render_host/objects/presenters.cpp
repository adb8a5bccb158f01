/*
 * Fits objects out for the entities they show, and strips them when the entity goes. OnCreate
 * makes the object, OnWillBeUsed puts the entity's state on it, and OnWillBeUnused undoes that.
 * The end differs by kind: mesh objects return to the mesh object pool, lights and probes lose
 * their components but keep the bare object, and cameras are destroyed.
 */
#include "render_host/objects/presenters.h"
#include "bindings/render/classes.h"
#include "render_host/cameras/camera_manager.h"
#include "render_host/lights/light_manager.h"
#include "render_host/objects/mesh_object_pool.h"
#include "render_host/s_mirel_render_api.h"
#include "stage/graphics/additional_data.h"
#include "stage/graphics/reflection_probe.h"

namespace render_host::SanboxTypeFactory {

Object cMeshObject::OnCreate(const Presented& wanted) {
    if (!wanted.mesh) throw stage::IndexError("a mesh entity needs its mesh"); // it has a create call of its own
    // For entities from createMeshInstance, enableLod is already the decided form, not the
    // engine's bare wish.
    const Object object = MeshObjectPool::Instance()->Create(wanted.mesh->meshId, wanted.mesh->enableLod);
    object->name = wanted.entity.name().value_or("");
    return object;
}

void cMeshObject::OnWillBeUsed(const Object& object, const Presented& wanted) {
    object->setPlacement(wanted.position, wanted.rotation);
    object->setLocalScale(wanted.size);
    // The mesh is read without a test, because OnCreate has refused an entity without one.
    MeshObjectPool::updateObject(object, wanted.entity, wanted.mesh->meshId);
}

void cMeshObject::OnWillBeUnused(const Object& object, int) { MeshObjectPool::Instance()->releaseObject(object); }

// Lights

void cLightObject::OnWillBeUsed(const Object& object, const Presented& wanted) {
    const auto type = wanted.entity.type();
    // Named at each use, since a reused object may have been another kind of light before. Any
    // type but spot and directional counts as a point light.
    object->name = type == engine::kType_cSpotLightObject          ? "SpotLight"
                   : type == engine::kType_cDirectionalLightObject ? "DirectionalLight"
                                                                   : "PointLight";
    sMirelRenderApi::updateLightObject(object, wanted.entity);
    // Comes after the update, because OnCreate gives a bare object that has no light of its own
    // yet.
    LightManager::Instance()->RegisterLight(wanted.id, object->component<stage::Light>());
    object->setPlacement(wanted.position, wanted.rotation);
}

void cLightObject::OnWillBeUnused(const Object& object, int id) {
    // Unregistered while the light still exists, so the manager is not left with a destroyed one.
    LightManager::Instance()->UnRegisterLight(id);
    // The next one starts anew: its layers and the shadows of a sun would stay.
    stage::destroy(object->component<stage::Light>());
}

// Reflection probes

Object cReflectionProbe::OnCreate(const Presented& wanted) {
    return stage::newObject(stage::format("ReflectionProbe_{0}", wanted.id));
}

void cReflectionProbe::OnWillBeUsed(const Object& object, const Presented& wanted) {
    sMirelRenderApi::updateReflectionProbeObject(wanted.entity, object);
    object->setPlacement(wanted.position, wanted.rotation);
    // One whose cube is damaged is there all the same, and can be baked anew.
    stage::guard("the cube of a probe", [&] { sMirelRenderApi::showStoredCube(wanted.entity, object); });
}

void cReflectionProbe::OnWillBeUnused(const Object& object, int) {
    const auto probe = object->component<stage::ReflectionProbe>();
    // The cube is reached through the probe, so it has to go first.
    if (const auto& cube = probe->customTexture()) cube->destroy();
    // The next one starts anew.
    stage::destroy(probe);
    stage::destroy(object->component<stage::ReflectionProbeAdditionalData>());
}

// Cameras

Object cCamera::OnCreate(const Presented& wanted) {
    return CameraManager::Instance().CreateCamera(wanted.entity.name().value_or(""), wanted.position);
}

void cCamera::OnWillBeUsed(const Object& object, const Presented& wanted) {
    CameraManager::apply(wanted.entity._sCameraComponent(), object->component<stage::Camera>());
}

void cCamera::OnWillBeUnused(const Object& object, int) {
    // Needs the camera component, so it comes before the object is destroyed.
    CameraManager::Instance().UnregisterCamera(object->component<stage::Camera>());
    stage::destroy(object);
}

} // namespace render_host::SanboxTypeFactory
