/*
 * Merges scenery into clusters and shows these as new objects, from live sources or from the data
 * of an earlier merge. A merge makes the texture arrays, drops sources that break the rule or
 * whose textures find no room, divides the rest and turns clusters into render data. That data
 * names textures by their position in m_batchedTextureIds, so the two must be kept together.
 * Unless it only bakes, either way ends in show, which builds the objects and then marks the
 * sources as merged, until onDestroy takes the marks back.
 */
#include "graphics/instancing/static_space.h"
#include "graphics/instancing/texture_array_config.h"
#include "render_host/objects/utils.h"
#include "render_host/textures/platform_texture_container.h"
#include "render_host/textures/texture_manager.h"
#include "stage/core/log.h"
#include <algorithm>
#include <utility>

namespace graphics {
namespace {

using render_host::PlatformTextureContainer;

// Whether each texture that the shader reads from an array is in there, or can be. One that would look different there
// takes no room in it: things with it are drawn apart.
bool AddMaterialTextureToArray(const render_host::MaterialParamSet& set) {
    render_host::TextureManager& textures = render_host::TextureManager::Instance();
    return std::ranges::all_of(set.parameters, [&](const render_host::MaterialParam& param) {
        const auto key = textures.GetTextureArrayKey(set.shaderName, param.name);
        // Parameters that are no textures, have none set or are not read from an array need no
        // room.
        if (param.shaderVariantType != render_host::ShaderVariantType::eTexture || !key || !param.textureValue)
            return true;
        render_host::VRPTexture* const texture =
            PlatformTextureContainer::Instance().findAvatarTextureByMirelTex(param.textureValue);
        // AddTexture runs only for a texture that is not yet under this key and that CanAddTexture
        // accepts; a negative result means it got no place. A texture that the container does not
        // know fails as well.
        if (texture &&
            (!texture->looksTheSameIn(*key) || texture->key == key ||
             (textures.CanAddTexture(*texture, set.shaderName, param.name) && textures.AddTexture(*texture, key) >= 0)))
            return true;
        stage::log("Texture [{0}] with format {1} can not be added to TextureArray for shader {2} as param {3}",
                   param.textureValue->name, param.textureValue->format()->name, set.shaderName, param.name);
        return false;
    });
}

} // namespace

const std::vector<std::string>& GetStaticBatchShaders() {
    static const std::vector<std::string> shaders{"Vorko/Scene/Base", "Vorko/Scene/Voxel/Base"};
    return shaders;
}

int StaticSpace::GetBakedTextureIndex(const stage::Asset<stage::Texture>& texture) {
    const render_host::VRPTexture* const known =
        PlatformTextureContainer::Instance().findAvatarTextureByMirelTex(texture);
    if (!known) return -1;
    const auto at = std::ranges::find(m_batchedTextureIds, known->platformId);
    // Taken before push_back, which may invalidate the iterator. With ids 7 and 9 in the list, 9
    // gives 1, and a new 4 gives 2, the place where it is then appended.
    const int index = int(at - m_batchedTextureIds.begin());
    if (at == m_batchedTextureIds.end()) m_batchedTextureIds.push_back(known->platformId);
    return index;
}

render_host::VRPTexture* StaticSpace::GetAvatarTextureByIndex(int index) const {
    if (index < 0 || index >= int(m_batchedTextureIds.size())) return nullptr;
    return PlatformTextureContainer::Instance().findAvatarTexture(m_batchedTextureIds[std::size_t(index)]);
}

void StaticSpace::tell(float progress, std::string info) {
    m_progress = progress * 100;
    m_progressInfo = std::move(info);
}

void StaticSpace::StartBatch(std::vector<BatchMeshEntity> sources, bool bakeOnly, Finished finished) {
    run(batch(std::move(sources), bakeOnly, std::move(finished)));
}

stage::Routine<> StaticSpace::batch(std::vector<BatchMeshEntity> sources, bool bakeOnly, Finished finished) {
    stage::log("Start Batch......");
    tell(0, "Prepare Batch Meshes...");
    std::vector<render_host::MaterialParamSet> sets;
    for (const BatchMeshEntity& source : sources) sets.push_back(source.materialParamSet);
    const auto data = std::make_shared<StaticBatchData>();
    data->textureArrayKeySlices = CalculateTextureArraySlices(sets);
    // Has to come before the sources are filtered, since AddMaterialTextureToArray asks for keys
    // that are registered here.
    CreateBatchTextureArrays(data->textureArrayKeySlices);
    const StaticBatchRule rule{GetStaticBatchShaders()};
    std::erase_if(sources, [&](const BatchMeshEntity& source) {
        return !rule.IsObeyRules(source) || !AddMaterialTextureToArray(source.materialParamSet);
    });

    DefaultStaticBatchStrategy strategy;
    strategy.MaxBatchMeshesNum = StaticBatchBranchNum;
    strategy.MaxVertexCount = StaticBatchMaxVertexNum;
    strategy.divideGridSize = divideGridSize;
    // The clusters point into sources, so that vector must not change from here on. As a parameter
    // taken by value it lives as long as the routine, also across the waits.
    auto clusters = strategy.DivideClusters(sources);
    for (std::size_t i = 0; i < clusters.size(); ++i) {
        // Takes the share from 5 to 90 percent, and show has the rest: the third of four clusters
        // starts at 0.05 + 0.85 * 2 / 4, which is 47.5 percent.
        tell(0.05f + 0.85f * float(i) / float(clusters.size()),
             stage::format("Generate batchMeshRenderDatas index = {0}", i));
        if (batchStrategy == eStaticBatchStrategy::Default) {
            co_await stage::nextFrame();
            // The game has gone on.
            std::erase_if(clusters[i], [&](const BatchMeshEntity* entity) { return !rule.IsObeyRules(*entity); });
            // A mesh that is left alone has nothing to be merged with.
            if (clusters[i].size() < 2) continue;
        }
        data->batchMeshRenderDatas.push_back(DefaultStaticBatchStrategy::CreateRenderData(
            clusters[i], [this](const auto& texture) { return GetBakedTextureIndex(texture); }));
    }
    if (!bakeOnly) co_await show(data);
    tell(1, "Static batch finished......");
    stage::log("#######Batch Finish!");
    finished(data, m_batchedTextureIds);
}

void StaticSpace::StartBatch(StaticBatchData data, std::vector<int> textureIds) {
    CreateBatchTextureArrays(data.textureArrayKeySlices);
    // show looks textures up by their number, so the list must be in place before it runs.
    m_batchedTextureIds = std::move(textureIds);
    run(show(std::make_shared<const StaticBatchData>(std::move(data))));
}

stage::Routine<> StaticSpace::show(std::shared_ptr<const StaticBatchData> data) {
    m_things = data->GetOrigMeshIds();
    const auto& clusters = data->batchMeshRenderDatas;
    for (std::size_t i = 0; i < clusters.size(); ++i) {
        tell(0.9f + 0.1f * float(i) / float(clusters.size()),
             stage::format("Create Batch GameObjects: {0}/{1}", i, clusters.size()));
        stage::guard("merged scenery", [&] {
            DefaultStaticBatchStrategy::CreateBatchClusterGameObject(clusters[i], [this](int index) {
                return GetAvatarTextureByIndex(index);
            })->setParent(object(), stage::Keep::worldPlacement);
        });
        co_await stage::nextFrame();
    }
    // Looked up only after the loop, as objects may have come or gone in the frames that it took.
    // Marking them last also means that no source gives way to a merged object that is still to be
    // made.
    m_merged = objectsOf(m_things);
    for (const int id : m_merged) render_host::setMerged(id, this, true);
    tell(1, "Create Batch GameObjects completed");
}

std::vector<int> StaticSpace::objectsOf(const std::vector<BatchGuid>& things) {
    const auto keys = keysOf(things);
    std::vector<int> ids;
    for (const auto& [id, entry] : render_host::RenderObjects()) {
        const auto mark = entry.gameObject ? entry.gameObject->component<render_host::SandboxObjectManager>() : nullptr;
        if (mark && keys.contains(keyOf(mark->objectGuid))) ids.push_back(id);
    }
    return ids;
}

void StaticSpace::onDestroy() {
    // Goes by the ids that were marked, not by a new search, so the marks set by show are the ones
    // taken back.
    for (const int id : m_merged) render_host::setMerged(id, this, false);
}

} // namespace graphics
