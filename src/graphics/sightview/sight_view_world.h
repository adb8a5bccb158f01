// Fog over everything that a game's agents cannot see. The engine casts the rays, we show where they reach.
#pragma once
#include "stage/core/maths.h"
#include "stage/graphics/pipeline.h"
#include "stage/scene/script.h"

namespace graphics {

// Stands in the first scene. While it is off there is no fog. It goes off with its game.
class SightViewWorld : public stage::Script {
public:
    float maxDistance = 1000;   // of what is seen, where agents use no mesh
    float SightExtraAmount = 0; // how much is seen of what stops a ray
    float CircleHeight = 3.5f;  // of the plane in which circles of sight lie
    stage::Color color = stage::Color::black;

    // The first one that woke.
    static stage::Ref<SightViewWorld> Instance();
    void onWake() override;

private:
    void followGame(bool running) {
        if (!running) setEnabled(false);
    }
};

// Switched off.
void addSightViewWorld();

class SightViewRenderFeature : public stage::RendererFeature {
public:
    SightViewRenderFeature() { name = "SightViewRenderFeature"; }
    void addPasses(stage::CameraTurn& turn) override;
};

} // namespace graphics
