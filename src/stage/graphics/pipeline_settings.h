// How pictures are made: settings assets below "Settings/", of which one is active, and what counts with each of them.
#pragma once
#include "stage/core/maths.h"
#include "stage/core/ref.h"
#include <memory>
#include <string>
#include <vector>

namespace stage {

class RendererFeature;

class PipelineSettings : public SharedAsset {
public:
    std::string name;
    bool hdr = false;
    // Edges lose their steps by what a picture itself shows; or on the screen, in its place, by what the last ones did.
    // Those may be smaller than the render scale says, and are scaled up.
    bool fxaa = false, taa = false;
    float taaScale = 1;
    bool srpBatcher = true; // stored only: where the values of shaders with `_SRPBatchEnable` belong
    // Things that come in several levels of detail show coarser ones from this part of their distance on. Below 1,
    // groups of them cast the shadows of levels that are coarser still.
    float detail = 1;
    int shaderDetail = 700; // the highest level of shaders: those below 700 shade more simply
    int shadowMapSize = 1024;
    int lampShadows = 2;    // how many lamps cast any, the nearest first
    int shadowCascades = 4; // 1, 2 or 4
    float shadowCascade2Split = 0.25f;
    Vector3 shadowCascade4Split{0.067f, 0.2f, 0.467f};
    float shadowBias = 0.05f, shadowNormalBias = 0.4f; // of lights that leave it to the pipeline

    // At least 0.
    float shadowDistance() const { return m_shadowDistance; }
    void setShadowDistance(float distance) { m_shadowDistance = distance > 0 ? distance : 0; }
    // From 0.1 to 2; for cameras that draw to the screen.
    float renderScale() const { return m_renderScale; }
    void setRenderScale(float scale) { m_renderScale = clamp(scale, 0.1f, 2); }

    // Without an active one, the values above hold.
    static Asset<PipelineSettings> active();
    static void setActive(const Asset<PipelineSettings>& settings);
    static PipelineSettings& inForce();

private:
    float m_shadowDistance = 50, m_renderScale = 1;
};

// A set of features that cameras choose by its number. What rooms add to it stays whichever settings are active.
struct PipelineRenderer {
    std::string name;
    std::vector<std::shared_ptr<RendererFeature>> features;
};
std::vector<PipelineRenderer>& pipelineRenderers();
// -1 is the first one, which also stands in for one that is missing.
PipelineRenderer& pipelineRenderer(int index);

// Lets resources find "Settings/" Low, Medium, High and Ultra.
void addPipelineSettings();

// 0 to 4; others change nothing.
int qualityLevel();
void setQualityLevel(int level);

// Draws with fewer pixels than the screen has, from the next frame on: 1 stands for 500 dots to the inch.
void setResolutionFactor(float factor);
float dotsPerInch(); // of the screen, or what is usual where the device does not say

} // namespace stage
