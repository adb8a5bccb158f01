// The presenter factories of figures.
#pragma once
#include "graphics/presentation/mesh_presenter.h"

namespace graphics {

struct cCharacterMaterialNode : MeshPresenter {
    std::vector<engine::eSandboxType> SanboxTypes() const override { return {engine::kType_cCharacterMaterialNode}; }
};

// Besides naming its type, it overrides a pair of hooks: the first is handed the object and what
// is wanted of it, the second the object and an id.
struct cCharacterMeshObject : MeshPresenter {
    std::vector<engine::eSandboxType> SanboxTypes() const override { return {engine::kType_cCharacterMeshObject}; }
    void OnWillBeUsed(const Object& object, const Presented& wanted) override;
    void OnWillBeUnused(const Object& object, int id) override;
};

} // namespace graphics
