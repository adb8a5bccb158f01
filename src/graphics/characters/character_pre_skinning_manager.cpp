/*
 * Bends the vertices of visible characters in one compute dispatch a frame and leaves positions
 * and normals in two textures that shaders can read globally. Components enter and leave through
 * AddInstance and RemoveInstance and bring their matrices through UpdateInstanceBoneMatrices.
 * These calls mostly just mark the layout as dirty; onLateUpdate then rebuilds geometry and
 * instances where needed, in that order, and runs the kernel. Each component is told the pixel
 * where its vertices begin, or -1 if it is not bent here.
 */
#include "graphics/characters/character_pre_skinning_manager.h"
#include "graphics/characters/avatar_bones.h"
#include "render_host/meshes/skinned_vertices.h"
#include "stage/graphics/render_target.h"
#include "stage/graphics/shader_globals.h"
#include "stage/scene/resources.h"
#include <algorithm>

namespace graphics {
namespace {

template <class T> stage::Asset<stage::GpuBuffer> bufferOf(const std::vector<T>& elements) {
    // Even an empty list gets a buffer with room for one element, so there is something to bind.
    const auto buffer = stage::makeAsset<stage::GpuBuffer>(std::max(1, int(elements.size())), int(sizeof(T)));
    buffer->set(std::span(elements));
    return buffer;
}

// Holds the choice of layout for the app and keeps the two global keywords in step with it. They
// are cleared at its end, so that they do not outlast it.
struct Switches {
    bool tiled = false;

    ~Switches() { SetShaderKeywords(false, false); }
    void apply() const {
        const bool preSkinned = render_host::skinnedVertices().wanted;
        // At most one keyword is on: tiles without pre-skinning set neither, and with it just the
        // tiled one.
        SetShaderKeywords(preSkinned && !tiled, preSkinned && tiled);
    }

private:
    static void SetShaderKeywords(bool inLines, bool inTiles) {
        stage::setGlobalKeyword("CHARACTER_PRESKINNED", inLines);
        stage::setGlobalKeyword("CHARACTER_PRESKINNED_TILED", inTiles);
    }
};
Switches& switches() { return stage::ofApp<Switches>(); }

} // namespace

bool CharacterPreSkinningManager::EnablePreSkinning() { return render_host::skinnedVertices().wanted; }
void CharacterPreSkinningManager::EnablePreSkinning(bool enable) {
    render_host::skinnedVertices().wanted = enable;
    switches().apply();
}

bool CharacterPreSkinningManager::EnableTiled() { return switches().tiled; }
void CharacterPreSkinningManager::EnableTiled(bool enable) {
    // The choice may be made while pre-skinning is off; it is kept and takes effect once that is
    // switched on.
    switches().tiled = enable;
    switches().apply();
}

void CharacterPreSkinningManager::OnInitialize() {
    m_PreSkinningShader = stage::loadAsset<stage::ComputeShader>("Character3.0/Shaders/CharacterPreSkinning");
    const auto addPicture = [this](const char* name, const char* output, stage::PixelFormat format) {
        const auto target =
            stage::makeAsset<stage::RenderTarget>(stage::RenderTargetDescription{.width = PRESKINNED_TEXTURE_DIM,
                                                                                 .height = PRESKINNED_TEXTURE_DIM,
                                                                                 .format = format,
                                                                                 .space = stage::ColorSpace::linear,
                                                                                 .randomWrite = true});
        // A pixel belongs to one vertex, so blending neighbours would mix the places of different
        // vertices.
        target->filter = stage::Filter::point;
        // Textures are bound for each kernel, since PreSkinning picks one of them by the layout in
        // use at that moment.
        for (int kernel = 0; kernel < m_PreSkinningShader->kernelCount(); ++kernel)
            m_PreSkinningShader->setTexture(kernel, output, target);
        stage::globalProperties().set(name, stage::Asset<stage::Texture>(target));
    };
    addPicture("_PreSkinnedPositionTex", "_OutputPositionTex", stage::GraphicsFormat::RGBA16Float);
    addPicture("_PreSkinnedNormalTex", "_OutputNormalTex", stage::GraphicsFormat::RGBA8);
}

void CharacterPreSkinningManager::setBuffer(const char* name, const stage::Asset<stage::GpuBuffer>& buffer) {
    for (int kernel = 0; kernel < m_PreSkinningShader->kernelCount(); ++kernel)
        m_PreSkinningShader->setBuffer(kernel, name, buffer);
}

// Characters

CharacterPreSkinningManager::Character* CharacterPreSkinningManager::find(const CharacterMeshComponent& comp) {
    // The result points into m_Instances and is good until that vector next grows or shrinks.
    const auto found = std::ranges::find(m_Instances, &comp, [](const Character& each) { return each.comp.get(); });
    return found == m_Instances.end() ? nullptr : &*found;
}

void CharacterPreSkinningManager::AddInstance(CharacterMeshComponent& comp) {
    if (!EnablePreSkinning() || find(comp)) return;
    // It enters without matrices and so is not bent until UpdateInstanceBoneMatrices brings some.
    m_Instances.push_back({&comp});
    m_IsInstanceDirty = true;
}

void CharacterPreSkinningManager::RemoveInstance(CharacterMeshComponent& comp) {
    if (!std::erase_if(m_Instances, [&](const Character& each) { return each.comp.get() == &comp; })) return;
    // From here on the shader must bend this one itself, as its pixels may go to another.
    comp.UpdatePreSkinnedOffset(-1);
    m_IsInstanceDirty = true;
}

void CharacterPreSkinningManager::UpdateInstance(CharacterMeshComponent& comp) {
    if (find(comp)) m_IsInstanceDirty = true;
}

void CharacterPreSkinningManager::UpdateInstanceBoneMatrices(CharacterMeshComponent& comp,
                                                             std::span<const stage::Vector4> matrices) {
    Character* const known = find(comp);
    if (!known || matrices.empty()) return;
    // Just the first matrices alter the layout. Later ones change only contents, which PreSkinning
    // uploads each frame. The |= keeps a mark that was set before.
    m_IsInstanceDirty |= known->matrices.empty();
    known->matrices.assign(matrices.begin(), matrices.end());
}

// Each frame

void CharacterPreSkinningManager::onLateUpdate() {
    if (!EnablePreSkinning()) return;
    PrepareGeometry();
    if (!m_InstanceData.empty()) PreSkinning();
}

void CharacterPreSkinningManager::PrepareGeometry() {
    auto& known = render_host::skinnedVertices();
    if (std::exchange(known.m_IsGeometryDirty, false)) {
        std::vector<render_host::SkinnedVertices::Geometry> all;
        // This must come before the erasing below: the keys hold the meshes too, so none that is
        // listed here would be down to one holder.
        m_VertexOffsets.clear();
        std::erase_if(known.m_Meshes, [](const auto& each) { return each.first.holders() == 1; }); // nobody shows them
        for (const auto& [mesh, vertices] : known.m_Meshes) {
            // Meshes lie one behind the other: with 300 and 500 vertices they begin at 0 and 300.
            m_VertexOffsets[mesh] = int(all.size());
            all.insert(all.end(), vertices.begin(), vertices.end());
        }
        setBuffer("_GeometryBuffer", bufferOf(all));
        // The instances contain offsets into the geometry, which have just moved.
        m_IsInstanceDirty = true;
    }
    if (std::exchange(m_IsInstanceDirty, false)) UpdateInstanceBuffer();
}

void CharacterPreSkinningManager::UpdateInstanceBuffer() {
    const auto& meshes = render_host::skinnedVertices().m_Meshes;
    // Components that are gone must leave before the loop below, which uses the reference
    // unchecked.
    std::erase_if(m_Instances, [](const Character& each) { return !each.comp; });
    m_InstanceData.clear();
    int pixel = 0, mostVertices = 0;
    for (Character& each : m_Instances) {
        const auto mesh = each.comp->mesh();
        const auto known = meshes.find(mesh);
        const int count = known == meshes.end() ? 0 : int(known->second.size());
        // One that finds no room is passed over, but a smaller one after it may still fit. As
        // pixel grows in multiples of 16, and so does the texture's size, the difference does not
        // become negative.
        each.isBent = count && !each.matrices.empty() && int(m_InstanceData.size()) < MAX_INSTANCE_COUNT &&
                      count <= PRESKINNED_TEXTURE_DIM * PRESKINNED_TEXTURE_DIM - pixel;
        each.comp->UpdatePreSkinnedOffset(each.isBent ? pixel : -1);
        if (!each.isBent) continue;
        // Counted in bones, not vectors: the third bent character begins at bone 400.
        const int bone = int(m_InstanceData.size()) * AvatarAnimationBonesData::shaderMaxSupportBoneCount;
        m_InstanceData.push_back({m_VertexOffsets.at(known->first), count, bone, pixel});
        // Rounds up to the next multiple of 16: 1000 vertices take 1008 pixels.
        pixel += (count + TILE_SIZE - 1) / TILE_SIZE * TILE_SIZE;
        mostVertices = std::max(mostVertices, count);
    }
    m_MaxVertexCountPerInstance = mostVertices;
    setBuffer("_InstanceBuffer", bufferOf(m_InstanceData));
    m_PreSkinningShader->set("_MostVertices", mostVertices);
}

void CharacterPreSkinningManager::PreSkinning() {
    std::vector<stage::Vector4> bones;
    // Follows the same order as UpdateInstanceBuffer, and each bent one adds a full set of 200
    // bones; the bone offsets stored there hold for this reason alone.
    for (const Character& each : m_Instances)
        if (each.isBent) bones.insert(bones.end(), each.matrices.begin(), each.matrices.end());
    setBuffer("_BoneMatricesBuffer", bufferOf(bones));
    // Each instance is given as many steps as the largest needs: three with at most 5000 vertices
    // make 15000. With groups of 64 threads that is rounded up to 235 groups.
    const int vertices = int(m_InstanceData.size()) * m_MaxVertexCountPerInstance;
    const int kernel = m_PreSkinningShader->kernel(EnableTiled() ? "PreSkinningKernelTiled" : "PreSkinningKernel");
    const int threads = m_PreSkinningShader->groupSize(kernel).x;
    m_PreSkinningShader->dispatch(kernel, (vertices + threads - 1) / threads);
}

} // namespace graphics
