// The presenter factory of lakes. Their surface is a `WaterVolume`.
#pragma once
#include "graphics/presentation/mesh_presenter.h"

namespace graphics {

struct cWaterObject : MeshPresenter {
    std::vector<engine::eSandboxType> SanboxTypes() const override { return {engine::kType_cWaterObject}; }
    void OnWillBeUsed(const Object& object, const Presented& wanted) override;
};

} // namespace graphics
