// Shows the probes and boxes of a scene's baked light in all pictures, while its lightmap is to show them.
#pragma once
#include "stage/graphics/pipeline.h"

namespace PathTracing {

class VolumetricLightmapFeature : public stage::RendererFeature {
public:
    VolumetricLightmapFeature();
    void addPasses(stage::CameraTurn& turn) override;
    bool holdsStill(const stage::Camera& camera) const override;

private:
    std::vector<std::shared_ptr<stage::RenderPass>> m_passes;
};

} // namespace PathTracing
