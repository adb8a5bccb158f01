// Lays a picture on whatever stands in its box: the unit cube of its object, seen along the z axis.
#pragma once
#include "stage/graphics/material.h"
#include "stage/scene/script.h"

namespace render_host {

class DeferredDecalProjector : public stage::Script {
public:
    // Once: later calls change nothing.
    void Setup(const stage::Asset<stage::Material>& decalMaterial);

    void onEnable() override;
    void onDisable() override;
};

} // namespace render_host
