// One of those who see: keeps what its rays have met, and marks in the picture what lies within.
#pragma once
#include "engine_api/records.h"
#include "stage/core/maths.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/script.h"

namespace graphics {

class SightViewWorld;

class SightViewAgent : public stage::Script {
public:
    static constexpr int maxPossibleCornorPerAgent = 125; // rays

    struct Ray {
        float angle, distance; // degrees, from x towards z
        bool hit;
        stage::Vector3 point; // where it ended
        stage::Vector3 direction;
    };

    native::CircleStruct CircleStruct{};
    // By a mesh as wide as the rays reach. Otherwise each pixel looks for its ray: that costs more, but what lies
    // within the unobscured radius is always seen.
    bool usingMeshMask = true;
    float MeshMaskRadius = 15; // rays that meet nothing reach at least so far
    std::vector<Ray> rays;     // all round, each to the right of the one before as seen from below

    void onWake() override;
    void onLateUpdate() override;

private:
    stage::PropertyBlock meshValues(const SightViewWorld& world) const;
    stage::PropertyBlock pixelValues(const SightViewWorld& world) const;
    void UpdateMaskMesh(float ofObstacles);

    stage::Asset<stage::Mesh> m_maskMesh;
    stage::Ref<stage::MeshRenderer> m_renderer;
};

} // namespace graphics
