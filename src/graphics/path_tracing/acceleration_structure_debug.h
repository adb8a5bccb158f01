// For developers: shows what a ray from the camera through the pointer meets, and the trees that lead it there.
#pragma once
#include "graphics/path_tracing/scene_manager.h"
#include "stage/scene/script.h"

namespace PathTracing {

class AccelerationStructureDebug : public stage::Script {
public:
    // As the kernel answers.
    struct HitResult {
        stage::Vector3 p0, n0, p1, n1, p2, n2; // corners and their normals
        stage::Vector2 barycentric;
        float hitT = -1;

        bool IsHit() const { return hitT > 0; }
    };
    static_assert(sizeof(HitResult) == 84);

    unsigned bvhShowMode = 0; // of BVHShowMode
    int drawBVHDepth = 0;     // the one level that is drawn
    bool enableQueryGPU = false;
    unsigned queryRayFlag = Intersection::RAY_FLAG_NONE;
    Intersection::Ray ray; // the last one
    stage::Asset<VolumetricLightmapResource> Resource;
    stage::Asset<SceneExtractor> Extractor;

    void query(); // asks for what the pointer shows
    const HitResult& result() const { return m_QueryResultData; }
    void Draw() const;

    void onEnable() override;
    void onUpdate() override; // asks when the pointer is let go
    void onLateUpdate() override { Draw(); }

private:
    TracingShader m_queryShader;
    stage::Asset<stage::GpuBuffer> m_QueryResultBuffer;
    HitResult m_QueryResultData;
    std::shared_ptr<SceneManager> m_SceneManager; // a running bake's, or its own
};

} // namespace PathTracing
