// One of those who see: keeps what its rays have met, and marks in the picture what lies within.
#pragma once
#include "engine_api/records.h"
#include "stage/core/maths.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/script.h"

namespace graphics {

class SightViewAgent : public stage::Script {
public:
    static constexpr int maxPossibleCornorPerAgent = 125; // rays

    struct Ray {
        bool hit;
        stage::Vector3 point; // where it ended
        stage::Vector3 direction;
    };

    native::CircleStruct CircleStruct{};
    float MeshMaskRadius = 15; // rays that meet nothing reach at least so far
    std::vector<Ray> rays;     // all round, each to the right of the one before as seen from below

    void onWake() override;
    void onLateUpdate() override;

private:
    void UpdateMaskMesh(float ofObstacles);

    stage::Asset<stage::Mesh> m_maskMesh;
    stage::Ref<stage::MeshRenderer> m_renderer;
};

} // namespace graphics
