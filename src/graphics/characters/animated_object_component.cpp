/*
 * Ties the bones a mesh lists to scene objects of the same name and moves those objects as new
 * poses arrive. initAnimation must run first, since it fills the bone list that updateBones
 * indexes. Both rely on the mesh's bone order.
 */
#include "graphics/characters/animated_object_component.h"
#include "bindings/convert.h"
#include "bindings/resources/classes.h"
#include "bindings/resources/mesh_data.h"
#include <cstring>
#include <unordered_map>

namespace graphics {

namespace {

using Bone = AnimatedObjectComponent::Bone;

// The object and all below it. Of those with one name the first counts, in depth before breadth.
void addNames(const Bone& object, std::unordered_map<std::string, Bone>& named) {
    named.try_emplace(object->name, object);
    for (const Bone& child : object->children()) addNames(child, named);
}

} // namespace

void AnimatedObjectComponent::initAnimation(const engine::sMeshResource& resource, bool updateMeshBindPose) {
    m_bones.clear();
    m_bindPoses.clear();
    std::unordered_map<std::string, Bone> named;
    addNames(object(), named);
    for (const engine::MeshBone& bone : engine::readBones(resource)) {
        const auto found = named.find(bone.name.value_or(""));
        // A bone without an object still takes a slot, so later indices keep matching the mesh.
        m_bones.push_back(found == named.end() ? nullptr : found->second);
        m_bindPoses.push_back(bone.bindPose);
        if (!updateMeshBindPose) continue;
        stage::Matrix4 local;
        m_bindPoses.back() = {};
        if (const Bone& shown = m_bones.back()) {
            // Takes a point from this object's space through the world into the bone's space, as
            // the objects stand now. A missing bone sends default matrices instead.
            m_bindPoses.back() = shown->worldToLocal() * object()->localToWorld();
            local = stage::Matrix4::trs(shown->localPosition(), shown->localRotation(), shown->localScale());
        }
        resource.updateBoneBindPose(int(m_bones.size()) - 1, engine::convert(m_bindPoses.back()),
                                    engine::convert(local));
    }
}

void AnimatedObjectComponent::updateBones(int boneCount, const float* positions, int stridePositions,
                                          const float* rotations, int strideRotations, const float* scales,
                                          int strideScales) {
    const auto read = [](auto& value, const float* from, int stride, int i) {
        // The stride is applied to a byte pointer, since stepping a float pointer would multiply
        // it by four. Copying with memcpy asks no alignment of the source.
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(from) + std::ptrdiff_t(stride) * i;
        std::memcpy(static_cast<void*>(&value), bytes, sizeof value);
    };
    // Bounded by both counts, so surplus poses are ignored and bones beyond boneCount keep their
    // place.
    for (int i = 0; i < std::min(boneCount, int(m_bones.size())); ++i) {
        if (!m_bones[i]) continue;
        stage::Vector3 position, scale;
        stage::Quaternion rotation;
        read(position, positions, stridePositions, i);
        read(rotation, rotations, strideRotations, i);
        read(scale, scales, strideScales, i);
        m_bones[i]->setLocalPosition(position);
        m_bones[i]->setLocalRotation(rotation);
        m_bones[i]->setLocalScale(scale);
    }
}

} // namespace graphics
