// The presenter factories of figures and lakes. All three show a mesh, and are used again once they show nothing more.
#pragma once
#include "render_host/objects/binding_object_factory.h"

namespace graphics {

using render_host::Object;
using render_host::Presented;

struct MeshPresenter : render_host::iSanboxTypeFactoryInterface {
    bool IsUseDefaultPool() const override { return true; }
    Object OnCreate(const Presented& wanted) override;
    void OnWillBeUnused(const Object& object, int id) override;
};

struct cCharacterMaterialNode : MeshPresenter {
    std::vector<engine::eSandboxType> SanboxTypes() const override { return {engine::kType_cCharacterMaterialNode}; }
};

struct cCharacterMeshObject : MeshPresenter {
    std::vector<engine::eSandboxType> SanboxTypes() const override { return {engine::kType_cCharacterMeshObject}; }
    void OnWillBeUsed(const Object& object, const Presented& wanted) override;
    void OnWillBeUnused(const Object& object, int id) override;
};

struct cWaterObject : MeshPresenter {
    std::vector<engine::eSandboxType> SanboxTypes() const override { return {engine::kType_cWaterObject}; }
    void OnWillBeUsed(const Object& object, const Presented& wanted) override;
};

} // namespace graphics
