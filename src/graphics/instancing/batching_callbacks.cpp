#include "bindings/render/classes.h"
#include "bridge/sandbox_dll.h"
#include "graphics/instancing/batch_render_object.h"
#include "graphics/instancing/instancing_callbacks.h"
#include "graphics/instancing/static_space.h"
#include "graphics/instancing/texture_array_config.h"
#include "render_host/materials/material_manager.h"
#include "render_host/objects/rendering_object.h"
#include "render_host/textures/platform_texture_container.h"
#include "render_host/textures/texture_manager.h"
#include "stage/core/log.h"
#include "stage/graphics/mesh_tools.h"
#include "stage/scene/of_app.h"
#include <map>
#include <set>

namespace graphics {
namespace {

using render_host::MaterialManager;

// All merged scenery.
struct StaticBatchManager {
    std::map<int, BatchRenderObject> batchRenderObjects;
    int BatchObjectIdCounter = 0;
    using Key = std::array<std::uint32_t, 4>;
    std::multimap<Key, stage::Ref<StaticSpace>> staticSpaces;

    static StaticBatchManager& Instance() { return stage::ofApp<StaticBatchManager>(); }
    static Key key(const engine::sGuid& guid) { return {guid.m_data0, guid.m_data1, guid.m_data2, guid.m_data3}; }
};

BatchRenderObject* batchOf(int id) {
    auto& all = StaticBatchManager::Instance().batchRenderObjects;
    const auto found = all.find(id);
    return found == all.end() ? nullptr : &found->second;
}

struct BatchMesh {
    int verticesNum;
    const float *positions, *uvs, *normals;
    const int* colors;
    const float* materials;
    int indicesNum;
    const int* indices;
};

void setMesh(BatchRenderObject& batch, int lod, const BatchMesh& source, bool castShadows, bool emissionEnable) {
    BatchRenderObject::Level& level = batch.level(lod);
    const auto count = std::size_t(std::max(source.verticesNum, 0));
    std::vector<stage::Vector3> positions(count), normals(count), uvs(count);
    std::vector<stage::ByteColor> colors(count);
    for (std::size_t i = 0; i < count; ++i) {
        const float* const position = source.positions + 3 * i;
        const float* const normal = source.normals + 3 * i;
        const auto color = std::uint32_t(source.colors[i]); // 0xAARRGGBB
        positions[i] = {position[0], position[1], position[2]};
        normals[i] = {normal[0], normal[1], normal[2]};
        uvs[i] = {source.uvs[2 * i], source.uvs[2 * i + 1], source.materials[i]};
        colors[i] = {std::uint8_t(color >> 16), std::uint8_t(color >> 8), std::uint8_t(color),
                     std::uint8_t(color >> 24)};
    }
    std::vector<std::uint32_t> triangles(source.indices, source.indices + std::max(source.indicesNum, 0));
    const auto mesh = stage::makeAsset<stage::Mesh>();
    mesh->setPositions(positions);
    mesh->setNormals(normals);
    mesh->setUv(0, uvs);
    mesh->setColors(colors);
    mesh->setTriangles(triangles);
    stage::recalculateTangents(*mesh);
    mesh->dropCopy();
    batch.ApplyLODMesh(mesh, lod, castShadows);

    level.pictures.setMesh(std::move(triangles), uvs);
    level.pictures.show(*level.renderer, level.material);
    level.renderer->setBlock(level.block);
    if (lod == 0)
        batch.Name() = stage::format("{0}_{1}{2}", MaterialManager::Instance().defaultMaterial()->name, batch.Name(),
                                     emissionEnable ? "_emissionEnable" : "");
}

// The default material, which reads its textures from arrays.
stage::Asset<stage::Material> materialWithArrays() {
    auto key = render_host::MaterialKey::FromMirelMaterial(*MaterialManager::Instance().defaultMaterial());
    key.SetKeywordEnable("_TEXTUREMODE_TEXTUREARRAY", true);
    return MaterialManager::Instance().GetMaterial(key);
}

} // namespace

// Merged by the engine

int InstancingCallbacks::createStaticBatchMeshObject(int numObjects, int* objects, int lodsNum) {
    StaticBatchManager& manager = StaticBatchManager::Instance();
    const int id = manager.BatchObjectIdCounter++;
    manager.batchRenderObjects.try_emplace(id, id, std::vector(objects, objects + std::max(numObjects, 0)), lodsNum);
    return id;
}

void InstancingCallbacks::updateStaticBatchMesh(int batchObjId, int verticesNum, float* positions, float* uvs,
                                                float* normals, int* colors, float* materials, int indicesNum,
                                                int* indices, int, engine::eMaterialType, int, bool castShadows, float,
                                                int emissionEnable, int lod, int, int) {
    updateStaticBatchBakeMesh(batchObjId, verticesNum, positions, uvs, normals, colors, materials, indicesNum, indices,
                              castShadows, 0, emissionEnable, lod);
    if (!batchOf(batchObjId)) return;
    const auto& material = MaterialManager::Instance().defaultMaterial();
    material->set("_MainColor", stage::Color::white);
    material->set("_VertexColor", 1);
}

void InstancingCallbacks::updateStaticBatchBakeMesh(int batchObjId, int verticesNum, float* positions, float* uvs,
                                                    float* normals, int* colors, float* materials, int indicesNum,
                                                    int* indices, bool castShadows, float, int emissionEnable,
                                                    int lod) {
    if (BatchRenderObject* const batch = batchOf(batchObjId))
        setMesh(*batch, lod, {verticesNum, positions, uvs, normals, colors, materials, indicesNum, indices},
                castShadows, emissionEnable > 0);
}

void InstancingCallbacks::setStaticBatchBakeParams(int batchObjId, int lod, int objectsNum, engine::Text paramName,
                                                   float* paramValues, int paramSize) {
    BatchRenderObject* const batch = batchOf(batchObjId);
    if (!batch || objectsNum < 1) return;
    BatchRenderObject::Level& level = batch->level(lod);
    const std::string name = paramName.value_or("");
    if (paramSize == 1) {
        level.block.set(name, std::span<const float>(paramValues, std::size_t(objectsNum)));
    } else {
        std::vector<stage::Vector4> vectors;
        vectors.resize(std::size_t(objectsNum));
        for (stage::Vector4& vector : vectors)
            for (int i = 0; i < paramSize; ++i, ++paramValues)
                if (i < 4) (&vector.x)[i] = *paramValues;
        level.block.set(name, vectors);
    }
    level.renderer->setBlock(level.block);
}

void InstancingCallbacks::setStaticBatchBakeTextures(int batchObjId, int lod, int objectsNum, engine::Text paramName,
                                                     int* textureIds) {
    BatchRenderObject* const batch = batchOf(batchObjId);
    if (!batch || objectsNum < 1) return;
    BatchRenderObject::Level& level = batch->level(lod);
    std::vector<render_host::VRPTexture*> textures;
    for (const int id : std::span(textureIds, std::size_t(objectsNum)))
        textures.push_back(render_host::PlatformTextureContainer::Instance().findAvatarTexture(id));
    CreateBatchTextureArrays();
    level.material = materialWithArrays();
    level.pictures.set(level.block, *level.material, paramName.value_or(""), textures);
    level.pictures.show(*level.renderer, level.material);
    level.renderer->setBlock(level.block);
}

void InstancingCallbacks::updateStaticBatchUVParam(int batchObjId, int lod, float scaleXParam, float scaleYParam,
                                                   float rotationParam, float uvOffsetX, float uvOffsetY) {
    BatchRenderObject* const batch = batchOf(batchObjId);
    if (!batch) return;
    const float angle = rotationParam * stage::degree;
    BatchRenderObject::Level& level = batch->level(lod);
    level.block.set("_UVParams", stage::Vector4{scaleXParam, scaleYParam, std::sin(angle), std::cos(angle)});
    level.block.set("_UVOffsets", stage::Vector4{uvOffsetX, uvOffsetY, 0, 0});
    level.renderer->setBlock(level.block);
}

void InstancingCallbacks::setStaticBatchObjectVisible(int batchObjId, int visible) {
    if (BatchRenderObject* const batch = batchOf(batchObjId)) batch->SetActive(visible > 0);
}

void InstancingCallbacks::unpackStaticBatchMesh(int batchId) {
    StaticBatchManager& manager = StaticBatchManager::Instance();
    if (BatchRenderObject* const batch = batchOf(batchId)) batch->Release();
    manager.batchRenderObjects.erase(batchId);
    if (manager.batchRenderObjects.empty()) manager.BatchObjectIdCounter = 0;
}

void InstancingCallbacks::unpackBakedCombineMeshes() {
    auto& all = StaticBatchManager::Instance().batchRenderObjects;
    while (!all.empty()) unpackStaticBatchMesh(all.begin()->first);
}

// Merged by us

namespace {

stage::Ref<StaticSpace> CreateStaticSpace(const engine::sGuid& guid) {
    const auto space = stage::newObject("StaticSpace")->add<StaticSpace>();
    StaticBatchManager::Instance().staticSpaces.emplace(StaticBatchManager::key(guid), space);
    return space;
}

void endSpaces(const engine::sGuid& guid, const std::function<bool(const StaticSpace&)>& which) {
    auto& all = StaticBatchManager::Instance().staticSpaces;
    std::erase_if(all, [&, key = StaticBatchManager::key(guid)](const auto& each) {
        const auto& [own, space] = each;
        if (own != key || (space && !which(*space))) return false;
        if (space) stage::destroy(space->object());
        return true;
    });
}

// What is merged anew takes the place of former merges of the same things. Others under the same guid stay.
void makeWay(const engine::sGuid& guid, const std::vector<BatchGuid>& things) {
    std::set<StaticBatchManager::Key> keys;
    for (const BatchGuid& thing : things) keys.insert(StaticBatchManager::key(thing));
    const auto isAmongThem = [&](const BatchGuid& thing) { return keys.contains(StaticBatchManager::key(thing)); };
    endSpaces(guid, [&](const StaticSpace& space) {
        return space.things().empty() || std::ranges::any_of(space.things(), isAmongThem);
    });
}

} // namespace

void InstancingCallbacks::startBatch(engine::sGuid staticSpaceId, engine::sBatchPrepareObject batchPrepareObject,
                                     bool bakeOnly) {
    std::vector<StaticSpace::Source> sources;
    for (int i = 0; i < batchPrepareObject.meshEntitiesNum(); ++i) {
        const int id = batchPrepareObject.getMeshPlatformId(i);
        const render_host::RenderingObject* const entry = render_host::tryGetRenderObject(id);
        const auto renderer =
            entry && entry->gameObject ? entry->gameObject->component<stage::MeshRenderer>() : nullptr;
        const auto set = batchPrepareObject.getEntityMaterialParamSet(i);
        if (renderer && set)
            sources.push_back({id,
                               {renderer, MaterialManager::ConvertToVRPMaterialParam(set),
                                batchPrepareObject.meshEntityId(i), entry->shadowCasting}});
    }
    std::vector<BatchGuid> things;
    for (const StaticSpace::Source& source : sources) things.push_back(source.entity.meshId);
    if (!bakeOnly) makeWay(staticSpaceId, things);
    const auto space = CreateStaticSpace(staticSpaceId);
    space->batchStrategy = eStaticBatchStrategy::OneFrame;
    space->StartBatch(
        std::move(sources), bakeOnly, [staticSpaceId](const StaticBatchData& data, const std::vector<int>& textureIds) {
            const stage::Bytes bytes = data.ConvertToBytes();
            const auto ids = data.GetOrigMeshIds();
            engine::SandboxDLL::setStaticBatchBakeData(bytes.data(), unsigned(bytes.size()), staticSpaceId, ids.data(),
                                                       int(ids.size()), textureIds.data(), int(textureIds.size()));
        });
}

void InstancingCallbacks::startBatchByBuffer(engine::sGuid staticSpaceId, unsigned char* buffer, int length,
                                             int* bakedTextures, int texturesLength) {
    if (!buffer || length <= 0) return;
    auto data = StaticBatchData::ConvertFromBytes({buffer, std::size_t(length)});
    makeWay(staticSpaceId, data.GetOrigMeshIds());
    CreateStaticSpace(staticSpaceId)
        ->StartBatch(std::move(data), {bakedTextures, bakedTextures + std::max(texturesLength, 0)});
}

void InstancingCallbacks::revertBatch(engine::sGuid staticSpaceId) {
    endSpaces(staticSpaceId, [](const StaticSpace&) { return true; });
}

} // namespace graphics
