/*
 * Receives bone matrices for avatars and keeps them by avatar id, ready for materials. An update
 * goes through Served into the avatar's data, which copies the matrices and uploads them to a pair
 * of buffers. Materials get both buffers, the current and the previous one. serveAvatarBones
 * registers the entry point.
 */
#include "graphics/characters/avatar_bones.h"
#include "bindings/host_api/classes.h"
#include "stage/core/log.h"
#include "stage/scene/of_app.h"
#include <cstring>
#include <unordered_map>
#define ENGINE_LIST "engine_api/classes/host_api.def"
#include "bindings/serve.h"

namespace graphics {
namespace {

struct AvatarBones {
    std::unordered_map<unsigned, AvatarAnimationBonesData> m_avatarBonesData;
};

struct Served {
    static void updateAvatarAnimation(unsigned avatarId, int boneCount, float* modelmatrix, int stride) {
        // Indexing creates the data on an avatar's first update.
        stage::ofApp<AvatarBones>().m_avatarBonesData[avatarId].setBoneMatrices(modelmatrix, boneCount, stride);
    }
};

} // namespace

void serveAvatarBones() { engine::serve<Served>(); }

stage::Asset<stage::GpuBuffer> BoneBuffer::make() {
    return stage::makeAsset<stage::GpuBuffer>(vectorCount, stride, stage::GpuBuffer::Use::constant);
}

void BoneBuffer::SetBoneMatrices(std::span<const stage::Vector4> boneMatrices) {
    // The swap must come first: it moves the last matrices to the old buffer before set overwrites
    // the other.
    m_BoneBuffer->swap(*m_BoneBufferOld);
    m_BoneBuffer->set(boneMatrices);
}

void BoneBuffer::SetMaterial(stage::PropertyBlock& values) const {
    values.set("_BoneBuffer", m_BoneBuffer);
    values.set("_BoneBufferOld", m_BoneBufferOld);
}

// Bones that the engine leaves out stay as they were.
void AvatarAnimationBonesData::setBoneMatrices(const float* matrices, int boneCount, int matricesStride) {
    constexpr int matrixBytes = 4 * BoneBuffer::stride;
    if (boneCount > shaderMaxSupportBoneCount)
        stage::logError("avatar set bones count is more than shader support: {0}, max is: {1}", boneCount,
                        shaderMaxSupportBoneCount);
    // A stride above one matrix would write into the next bone's slot. A smaller one fills only
    // the front of each matrix and leaves the rest as it was.
    if (!matrices || matricesStride < 1 || matricesStride > matrixBytes)
        throw stage::ArgumentError(stage::format("bones of {0} bytes are no matrices", matricesStride));
    const auto* from = reinterpret_cast<const std::uint8_t*>(matrices);
    // With too many bones the error is only logged, and the first ones up to the limit are still
    // taken.
    for (int i = 0; i < std::min(boneCount, shaderMaxSupportBoneCount); ++i)
        std::memcpy(static_cast<void*>(&m_BoneMatrices[i * 4]), from + i * matricesStride, matricesStride);
    m_boneBuffer.SetBoneMatrices(m_BoneMatrices);
}

std::span<const stage::Vector4> AvatarAnimationBonesData::getBoneMatrices(int count) const {
    // Gives the full set or nothing: a count other than the maximum is logged and yields an empty
    // span.
    if (count == shaderMaxSupportBoneCount) return m_BoneMatrices;
    stage::logError("avatar wants to get bones count : {0}, is not equal with max {1}", count,
                    shaderMaxSupportBoneCount);
    return {};
}

const AvatarAnimationBonesData* getAvatarBonesData(unsigned id) {
    const auto& all = stage::ofApp<AvatarBones>().m_avatarBonesData;
    // Uses find, so asking about an unknown avatar adds no entry.
    const auto found = all.find(id);
    return found == all.end() ? nullptr : &found->second;
}

void setMaterialAvatarBonesData(unsigned id, stage::PropertyBlock& values) {
    if (const auto* bones = getAvatarBonesData(id)) bones->boneBuffer().SetMaterial(values);
}

} // namespace graphics
