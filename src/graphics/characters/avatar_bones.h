// How the engine's avatars stand: the matrices of their bones, on the device, where the shaders of figures read them.
#pragma once
#include "stage/graphics/gpu_buffer.h"
#include "stage/graphics/property_block.h"
#include <array>

namespace graphics {

// The bones of now and those of the frame before. Whoever was given the two need not hear of new ones.
class BoneBuffer {
public:
    static constexpr int stride = 16, vectorCount = 800; // four columns for each of 200 bones

    void SetBoneMatrices(std::span<const stage::Vector4> boneMatrices);
    void SetMaterial(stage::PropertyBlock& values) const; // of a material or of a renderer's block

private:
    static stage::Asset<stage::GpuBuffer> make();
    stage::Asset<stage::GpuBuffer> m_BoneBuffer = make(), m_BoneBufferOld = make();
};

class AvatarAnimationBonesData {
public:
    static constexpr int shaderMaxSupportBoneCount = BoneBuffer::vectorCount / 4;

    // `matricesStride` bytes for each bone, from the place where the avatar stands.
    void setBoneMatrices(const float* matrices, int boneCount, int matricesStride);
    // Empty for any other count than the shaders' own.
    std::span<const stage::Vector4> getBoneMatrices(int count) const;
    const BoneBuffer& boneBuffer() const { return m_boneBuffer; }

private:
    std::array<stage::Vector4, BoneBuffer::vectorCount> m_BoneMatrices;
    BoneBuffer m_boneBuffer;
};

// Null before the engine has moved the avatar.
const AvatarAnimationBonesData* getAvatarBonesData(unsigned id);
void setMaterialAvatarBonesData(unsigned id, stage::PropertyBlock& values);

void serveAvatarBones(); // the engine tells in a call of its general family

} // namespace graphics
