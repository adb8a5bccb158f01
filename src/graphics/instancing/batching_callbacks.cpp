/*
 * Answers the engine's calls for merged scenery, which comes in two ways. In the first the engine
 * sends finished vertices, and each batch lives under a number until it is unpacked. In the second
 * the merging happens here: a StaticSpace takes source meshes or baked bytes and is kept under the
 * engine's guid, which may have several. Turning data into bytes and back runs in the background,
 * in routines that belong to their space. Meanwhile newer merges leave word in the space's packing
 * or takenOver, and the routines look there before they go on.
 */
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
#include "stage/core/background.h"
#include "stage/core/log.h"
#include "stage/graphics/mesh_tools.h"
#include "stage/scene/of_app.h"
#include <map>
#include <utility>

namespace graphics {
namespace {

using render_host::MaterialManager;

// All merged scenery.
struct StaticBatchManager {
    // A map keeps its entries in place, which matters because a batch registers its own address
    // with the objects it stands for.
    std::map<int, BatchRenderObject> batchRenderObjects;
    // Starts again at 0 once the last batch is gone, so a number may come back later for another
    // batch.
    int BatchObjectIdCounter = 0;
    // Several spaces may share a guid. A reference can be empty when its space has ended by other
    // means; endSpaces clears such entries away.
    std::multimap<BatchGuidKey, stage::Ref<StaticSpace>> staticSpaces; // by the engine's guids
    stage::Task<void> unpacking;                                       // one at a time: what games bring may grow a lot

    static StaticBatchManager& Instance() { return stage::ofApp<StaticBatchManager>(); }
};

// Gives null for an unknown number, which the callbacks below take as nothing to do. The pointer
// holds until the batch is unpacked.
BatchRenderObject* batchOf(int id) {
    auto& all = StaticBatchManager::Instance().batchRenderObjects;
    const auto found = all.find(id);
    return found == all.end() ? nullptr : &found->second;
}

// Views of the caller's arrays, which setMesh copies. A vertex has three floats of position, two
// of uv, three of normal, one color and one material number.
struct BatchMesh {
    int verticesNum;
    const float *positions, *uvs, *normals;
    const int* colors;
    const float* materials;
    int indicesNum;
    const int* indices;
};

// Builds the mesh of one level and hands it to the batch, then lets the level's pictures and
// values follow. The level has to exist, or the access to it throws.
void setMesh(BatchRenderObject& batch, int lod, const BatchMesh& source, bool castShadows, bool emissionEnable) {
    BatchRenderObject::Level& level = batch.level(lod);
    // A negative count is taken as an empty mesh.
    const auto count = std::size_t(std::max(source.verticesNum, 0));
    std::vector<stage::Vector3> positions(count), normals(count), uvs(count);
    std::vector<stage::ByteColor> colors(count);
    for (std::size_t i = 0; i < count; ++i) {
        const float* const position = source.positions + 3 * i;
        const float* const normal = source.normals + 3 * i;
        const auto color = std::uint32_t(source.colors[i]); // 0xAARRGGBB
        positions[i] = {position[0], position[1], position[2]};
        normals[i] = {normal[0], normal[1], normal[2]};
        // The material number travels as the third uv component, so one mesh can carry the
        // vertices of several sources and still tell them apart.
        uvs[i] = {source.uvs[2 * i], source.uvs[2 * i + 1], source.materials[i]};
        // For example, 0x80FF4020 becomes red FF, green 40, blue 20 and alpha 80.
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
    // Tangents follow from the positions, normals and uvs, so these have to be set before, and the
    // copy in memory can be dropped only afterwards.
    stage::recalculateTangents(*mesh);
    mesh->dropCopy();
    batch.ApplyLODMesh(mesh, lod, castShadows);

    // The triangles are moved away here, after their last use for the mesh.
    level.pictures.setMesh(std::move(triangles), uvs);
    level.pictures.show(*level.renderer, level.material);
    // Comes last, so that the renderer gets the block as it stands after the pictures have been
    // shown.
    level.renderer->setBlock(level.block);
    if (lod == 0)
        batch.Name() = stage::format("{0}_{1}{2}", MaterialManager::Instance().defaultMaterial()->name, batch.Name(),
                                     emissionEnable ? "_emissionEnable" : "");
}

// The default material, which reads its textures from arrays.
stage::Asset<stage::Material> materialWithArrays() {
    // The keyword is set in a key made from the default material, so that material itself stays
    // unchanged.
    auto key = render_host::MaterialKey::FromMirelMaterial(*MaterialManager::Instance().defaultMaterial());
    key.SetKeywordEnable("_TEXTUREMODE_TEXTUREARRAY", true);
    return MaterialManager::Instance().GetMaterial(key);
}

} // namespace

// Merged by the engine

int InstancingCallbacks::createStaticBatchMeshObject(int numObjects, int* objects, int lodsNum) {
    StaticBatchManager& manager = StaticBatchManager::Instance();
    const int id = manager.BatchObjectIdCounter++;
    // The number is given twice, as the key and for the constructor. The batch is built in place
    // because it cannot be copied.
    manager.batchRenderObjects.try_emplace(id, id, std::vector(objects, objects + std::max(numObjects, 0)), lodsNum);
    return id;
}

void InstancingCallbacks::updateStaticBatchMesh(int batchObjId, int verticesNum, float* positions, float* uvs,
                                                float* normals, int* colors, float* materials, int indicesNum,
                                                int* indices, int, engine::eMaterialType, int, bool castShadows, float,
                                                int emissionEnable, int lod, int, int) {
    // The mesh itself takes the same way as a baked one.
    updateStaticBatchBakeMesh(batchObjId, verticesNum, positions, uvs, normals, colors, materials, indicesNum, indices,
                              castShadows, 0, emissionEnable, lod);
    if (!batchOf(batchObjId)) return;
    // The two values go to the default material and not to the batch, so they reach everything
    // that uses this material.
    const auto& material = MaterialManager::Instance().defaultMaterial();
    material->set("_MainColor", stage::Color::white);
    material->set("_VertexColor", 1);
}

void InstancingCallbacks::updateStaticBatchBakeMesh(int batchObjId, int verticesNum, float* positions, float* uvs,
                                                    float* normals, int* colors, float* materials, int indicesNum,
                                                    int* indices, bool castShadows, float, int emissionEnable,
                                                    int lod) {
    // An unknown batch is ignored, while an unknown level of a known one throws.
    if (BatchRenderObject* const batch = batchOf(batchObjId))
        setMesh(*batch, lod, {verticesNum, positions, uvs, normals, colors, materials, indicesNum, indices},
                castShadows, emissionEnable > 0);
}

// Sets a parameter that has a value for each merged object. The values lie one object after
// another, paramSize floats each: with size 3 and two objects, 1 to 6 fill the first three
// components of two vectors with 1, 2, 3 and 4, 5, 6.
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
        // The pointer also advances past components beyond the fourth, which are dropped, so the
        // next object still starts at its own values.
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
    // A texture is added for each id, whatever the lookup gives, so that its place in the list
    // stays the number of the object.
    for (const int id : std::span(textureIds, std::size_t(objectsNum)))
        textures.push_back(render_host::PlatformTextureContainer::Instance().findAvatarTexture(id));
    // The arrays have to exist before the material that reads from them is set up. After that the
    // pictures fill block and material, and both are then passed to the renderer.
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
    // The angle comes in degrees, and the block takes its sine and cosine: 90 gives 1 and 0.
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
    // Release has to come before the erasure, since erasing alone would leave the sources hidden
    // and the objects in the scene. An unknown number passes through harmlessly.
    if (BatchRenderObject* const batch = batchOf(batchId)) batch->Release();
    manager.batchRenderObjects.erase(batchId);
    if (manager.batchRenderObjects.empty()) manager.BatchObjectIdCounter = 0;
}

void InstancingCallbacks::unpackBakedCombineMeshes() {
    // The first entry is looked up anew each time, because unpacking removes it from the map. That
    // also ends the loop.
    auto& all = StaticBatchManager::Instance().batchRenderObjects;
    while (!all.empty()) unpackStaticBatchMesh(all.begin()->first);
}

// Merged by us

namespace {

// The space is entered under its guid at once, before it has anything to show, so a revert or a
// newer merge finds it even while its data is being prepared.
stage::Ref<StaticSpace> CreateStaticSpace(const engine::sGuid& guid) {
    const auto space = stage::newObject("StaticSpace")->add<StaticSpace>();
    StaticBatchManager::Instance().staticSpaces.emplace(keyOf(guid), space);
    return space;
}

// Asks about each living space of the guid and destroys those for which the answer is true. An
// answer of false keeps the space, so this also serves to visit spaces without ending any. Entries
// whose space is gone are removed unasked.
void endSpaces(const engine::sGuid& guid, const std::function<bool(StaticSpace&)>& which) {
    auto& all = StaticBatchManager::Instance().staticSpaces;
    std::erase_if(all, [&, key = keyOf(guid)](const auto& each) {
        const auto& [own, space] = each;
        if (own != key || (space && !which(*space))) return false;
        if (space) stage::destroy(space->object());
        return true;
    });
}

bool share(const std::vector<BatchGuid>& a, const std::vector<BatchGuid>& b) {
    // One common thing is enough, and an empty list shares nothing.
    return std::ranges::any_of(b, [keys = keysOf(a)](const BatchGuid& thing) { return keys.contains(keyOf(thing)); });
}

// What is merged anew takes the place of former merges of the same things. Others under the same guid stay.
void makeWay(const engine::sGuid& guid, const std::vector<BatchGuid>& things, const StaticSpace* latest = nullptr) {
    // Entries with equal keys keep the order in which they were added, so the walk goes from the
    // oldest space to the newest. From latest on nothing is ended: with A, B and C under one guid
    // and B as latest, A alone can go. Without latest, all of them count as former.
    bool former = true;
    endSpaces(guid, [&](StaticSpace& space) {
        former = former && &space != latest;
        // Noted here so that unpack can compare once the things are known, and give way to this
        // merge if they overlap.
        if (former && space.takenOver) // it is being unpacked, and does not know its things yet
            space.takenOver->insert(space.takenOver->end(), things.begin(), things.end());
        return former && share(things, space.things());
    });
}

// Both take long for a whole town, so they are done beside the frames. Whatever ends the space ends them, too.

stage::Routine<> pack(engine::sGuid guid, stage::Ref<StaticSpace> space, std::shared_ptr<const StaticBatchData> data,
                      std::vector<int> textureIds) {
    // Taken before the data moves into the background job, as the ids are needed again after the
    // wait.
    const auto ids = data->GetOrigMeshIds();
    if (!ids.empty()) {
        // Marks the job as wanted. A newer merge of any of these things empties the list, and the
        // result is then thrown away instead of being sent.
        space->packing = ids;
        const auto bytes = co_await stage::background([data = std::move(data)] { return data->ConvertToBytes(); });
        // Else they have been merged anew, or their game has been left.
        if (!std::exchange(space->packing, {}).empty() && !StaticSpace::objectsOf(ids).empty())
            engine::SandboxDLL::setStaticBatchBakeData(bytes.data(), unsigned(bytes.size()), guid, ids.data(),
                                                       int(ids.size()), textureIds.data(), int(textureIds.size()));
    }
    if (space && space->things().empty()) stage::destroy(space->object()); // it has nothing to show
}

// Reads baked bytes and shows them, unless a newer merge has taken any of the same things
// meanwhile. The parameters are values because the routine runs on after its caller has returned,
// when references would no longer hold.
stage::Routine<> unpack(engine::sGuid guid, stage::Ref<StaticSpace> space, stage::Bytes bytes,
                        std::vector<int> textureIds) {
    // Has to be set before the first wait: from then on newer merges can write down here what they
    // take over.
    space->takenOver.emplace();
    auto& latest = StaticBatchManager::Instance().unpacking;
    co_await stage::until([&] { return latest.done(); });
    // Shared with the background job, which may still be writing to it when the space and this
    // routine have ended.
    const auto data = std::make_shared<StaticBatchData>(); // goes with the space, if that ends first
    // The routine keeps a handle of its own, because latest may already stand for another space's
    // job when the result is fetched.
    auto unpacked = latest =
        stage::background([data, bytes = std::move(bytes)] { *data = StaticBatchData::ConvertFromBytes(bytes); });
    co_await stage::until([&] { return unpacked.done(); });
    // Bytes that cannot be read end this space alone; the merges already shown stay, since makeWay
    // has not run yet.
    const bool sound = stage::guard("baked scenery", [&] { unpacked.get(); });
    const auto things = data->GetOrigMeshIds();
    // Emptying takenOver also tells makeWay that from now on the space knows its own things. If a
    // newer merge took thing 7 during the wait and the data has a 7 as well, this whole space
    // gives way.
    if (!sound || share(things, *std::exchange(space->takenOver, {}))) {
        stage::destroy(space->object());
        co_return;
    }
    // Older merges go before the new one starts. Passing the space itself protects it and those
    // added after it.
    makeWay(guid, things, space.get());
    space->StartBatch(std::move(*data), std::move(textureIds));
}

} // namespace

void InstancingCallbacks::startBatch(engine::sGuid staticSpaceId, engine::sBatchPrepareObject batchPrepareObject,
                                     bool bakeOnly) {
    std::vector<BatchMeshEntity> sources;
    for (int i = 0; i < batchPrepareObject.meshEntitiesNum(); ++i) {
        const int id = batchPrepareObject.getMeshPlatformId(i);
        // The object may be unknown or lack a renderer. Such entries are left out, so places in
        // sources can differ from the engine's index i.
        const render_host::RenderingObject* const entry = render_host::tryGetRenderObject(id);
        const auto renderer =
            entry && entry->gameObject ? entry->gameObject->component<stage::MeshRenderer>() : nullptr;
        const auto set = batchPrepareObject.getEntityMaterialParamSet(i);
        if (renderer && set)
            sources.push_back({renderer, MaterialManager::ConvertToVRPMaterialParam(set),
                               batchPrepareObject.meshEntityId(i), entry->shadowCasting});
    }
    std::vector<BatchGuid> things;
    for (const BatchMeshEntity& source : sources) things.push_back(source.meshId);
    // A visit that ends nothing: the answer is always false, and what changes is the packing of
    // spaces that overlap.
    endSpaces(staticSpaceId, [&](StaticSpace& space) {
        if (share(things, space.packing)) space.packing.clear(); // the engine would hear of it after what comes now
        return false;
    });
    // When baking only, the merges that are shown stay, as the new space will not replace them on
    // screen.
    if (!bakeOnly) makeWay(staticSpaceId, things);
    const auto space = CreateStaticSpace(staticSpaceId);
    space->batchStrategy = eStaticBatchStrategy::OneFrame;
    space->StartBatch(std::move(sources), bakeOnly,
                      [=](const std::shared_ptr<const StaticBatchData>& data, const std::vector<int>& textureIds) {
                          // The space runs the routine, so the packing ends with it. The guid and
                          // the reference are captured by value because this is called after
                          // startBatch may have returned.
                          space->run(pack(staticSpaceId, space, data, textureIds));
                      });
}

void InstancingCallbacks::startBatchByBuffer(engine::sGuid staticSpaceId, unsigned char* buffer, int length,
                                             int* bakedTextures, int texturesLength) {
    // Checked before a space is made, so an empty buffer leaves no empty space behind.
    if (!buffer || length <= 0) return;
    const auto space = CreateStaticSpace(staticSpaceId);
    // Bytes and texture ids are copied here, so the engine's buffers are not touched after this
    // call.
    space->run(unpack(staticSpaceId, space, {buffer, buffer + length},
                      {bakedTextures, bakedTextures + std::max(texturesLength, 0)}));
}

void InstancingCallbacks::revertBatch(engine::sGuid staticSpaceId) {
    endSpaces(staticSpaceId, [](const StaticSpace&) { return true; });
}

void InstancingCallbacks::revertAll() {
    unpackBakedCombineMeshes();
    // The list is taken out before anything is destroyed, so the loop walks over entries that
    // nothing else can change.
    for (const auto& [guid, space] : std::exchange(StaticBatchManager::Instance().staticSpaces, {}))
        if (space) stage::destroy(space->object());
}

} // namespace graphics
