// The skeleton of a shown mesh, which the engine poses frame by frame.
#pragma once
#include "bridge/wrapper.h"
#include "stage/scene/scene_object.h"
#include "stage/scene/script.h"

namespace graphics {

class AnimatedObjectComponent : public stage::Script {
public:
    using Bone = stage::Ref<stage::SceneObject>;

    engine::sBindingBase m_mesh; // whose bones stand below the object
    std::vector<stage::Matrix4> m_bindPoses;
    std::vector<Bone> m_bones; // found by name; some may be missing

    // As the mesh describes it, or as the objects stand now: then the mesh hears of that.
    void initAnimation(const engine::sMeshResource& resource, bool updateMeshBindPose = false);
    // Strides are in bytes, as the engine's vectors may lie among other things.
    void updateBones(int boneCount, const float* positions, int stridePositions, const float* rotations,
                     int strideRotations, const float* scales, int strideScales);
};

} // namespace graphics
