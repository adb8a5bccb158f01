// The presenter factories of what stands in the world.
#pragma once
#include "render_host/objects/binding_object_factory.h"

namespace render_host::SanboxTypeFactory {

// Basic shapes that come with a mesh, and meshes. The mesh object pool keeps them.
struct cMeshObject : iSanboxTypeFactoryInterface {
    // Both types take the same way, so a basic shape that comes here must bring a mesh too, or
    // OnCreate throws.
    std::vector<engine::eSandboxType> SanboxTypes() const override {
        return {engine::kType_cPrimitiveObject, engine::kType_cMeshObject};
    }
    bool IsUseDefaultPool() const override { return false; }
    Object OnCreate(const Presented& wanted) override;
    void OnWillBeUsed(const Object& object, const Presented& wanted) override;
    void OnWillBeUnused(const Object& object, int id) override;
};

// One factory for three kinds of light. The pooled object is bare, as its light is destroyed at
// release, so one that was a spot light can serve as a sun next.
struct cLightObject : iSanboxTypeFactoryInterface {
    std::vector<engine::eSandboxType> SanboxTypes() const override {
        return {engine::kType_cPointLightObject, engine::kType_cSpotLightObject, engine::kType_cDirectionalLightObject};
    }
    bool IsUseDefaultPool() const override { return true; }
    // The name is only a start: OnWillBeUsed sets the one that fits the type.
    Object OnCreate(const Presented&) override { return stage::newObject("PointLight"); }
    void OnWillBeUsed(const Object& object, const Presented& wanted) override;
    void OnWillBeUnused(const Object& object, int id) override;
};

// The object is pooled, but its probe, the additional data and the cube are destroyed at each
// release.
struct cReflectionProbe : iSanboxTypeFactoryInterface {
    std::vector<engine::eSandboxType> SanboxTypes() const override { return {engine::kType_cReflectionProbeObject}; }
    bool IsUseDefaultPool() const override { return true; }
    Object OnCreate(const Presented& wanted) override;
    void OnWillBeUsed(const Object& object, const Presented& wanted) override;
    void OnWillBeUnused(const Object& object, int id) override;
};

// Cameras are made anew for each entity and registered with the camera manager until their
// release.
struct cCamera : iSanboxTypeFactoryInterface {
    std::vector<engine::eSandboxType> SanboxTypes() const override { return {engine::kType_cCamera}; }
    // Must stay false: OnWillBeUnused destroys the object, and a pool would hand out a dead one.
    bool IsUseDefaultPool() const override { return false; }
    Object OnCreate(const Presented& wanted) override;
    void OnWillBeUsed(const Object& object, const Presented& wanted) override;
    void OnWillBeUnused(const Object& object, int id) override;
};

} // namespace render_host::SanboxTypeFactory
