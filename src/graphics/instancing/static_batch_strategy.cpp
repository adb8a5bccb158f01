/*
 * Chooses meshes that can be drawn together, merges them into plain data, and builds scene objects
 * from such data. StaticBatchRule judges single meshes. DivideClusters then splits them by region,
 * by what they share, by place and by vertex count, and CreateRenderData merges each cluster in
 * world space. CreateBatchClusterGameObject needs nothing but that data and a way to find
 * textures, so it works for data that was stored as well. The number of a part ties it together:
 * it stands in the third uv place and is the index into every list of values.
 */
#include "graphics/instancing/static_batch_strategy.h"
#include "graphics/instancing/merged_pictures.h"
#include "render_host/textures/texture_manager.h"
#include "stage/core/cluster_tree.h"
#include "stage/core/log.h"
#include "stage/scene/scene_object.h"
#include <algorithm>
#include <map>

namespace graphics {
namespace {

using stage::Matrix4, stage::Vector3, stage::Vector4;
using stage::PropertyBlock, stage::PropertyKind, stage::ShaderProperty;

// Parts of merged meshes stand where their sources stood, which shaders may want to know: these lists hold the rows of
// their placements.
constexpr const char* placementRows[] = {"_PlacementRow0", "_PlacementRow1", "_PlacementRow2"};

// These two look through the renderer without a check, so entities must have a mesh and a
// material, as IsObeyRules demands.
stage::Asset<stage::Mesh> meshOf(const BatchMeshEntity& entity) { return entity.meshRenderer->mesh(); }
const stage::Material& materialOf(const BatchMeshEntity& entity) { return *entity.meshRenderer->sharedMaterial(); }

// As lists have it.
Vector4 linear(const Vector4& color) {
    const auto [r, g, b, a] = toLinear(stage::Color{color.x, color.y, color.z, color.w});
    return {r, g, b, a};
}

// What the renderer says of a property, else its material. None: what the shader declares.
std::optional<Vector4> ownValue(const BatchMeshEntity& entity, const ShaderProperty& property) {
    // The renderer's block comes first because its values override those of the material.
    const PropertyBlock* const blocks[] = {&entity.meshRenderer->block(), &materialOf(entity)};
    for (const PropertyBlock* const block : blocks) {
        const auto [slots, color] = block->own(property.id);
        // A colour is converted when its block marks it as one. The values end up in lists of
        // plain vectors, where nothing would convert them later.
        if (!slots.empty()) return color && property.kind == PropertyKind::color ? linear(slots[0]) : slots[0];
    }
    // Nothing, rather than the declared value, lets CreateRenderData leave out properties that no
    // part has set.
    return {};
}

Vector4 declaredValue(const ShaderProperty& property) {
    return property.kind == PropertyKind::color ? linear(property.standard[0]) : property.standard[0];
}

stage::Asset<stage::Texture> textureOf(const BatchMeshEntity& entity, const ShaderProperty& property) {
    const auto own = entity.meshRenderer->block().texture(property.id);
    return own ? own : materialOf(entity).texture(property.id);
}

bool isSingle(const ShaderProperty& property) {
    return property.kind == PropertyKind::integer || property.kind == PropertyKind::number ||
           property.kind == PropertyKind::vector || property.kind == PropertyKind::color;
}

bool inArray(const stage::Shader& shader, const ShaderProperty& property) {
    return render_host::TextureManager::Instance().GetTextureArrayKey(shader.name, std::string(property.id.name()));
}

// What all parts of a mesh share, as text that can be compared.
std::string sharedBy(const BatchMeshEntity& entity) {
    const stage::Material& material = materialOf(entity);
    const stage::Shader& shader = *material.shader();
    // Two entities may be merged if their texts are equal, so whatever one material has to hold
    // for all parts must go in here.
    std::string shared = stage::format("{0} {1}", shader.name, material.queue());
    for (const std::string& keyword : material.keywords()) shared += ' ' + keyword;
    for (const ShaderProperty& property : shader.properties) {
        if (property.kind == PropertyKind::texture) {
            // Textures from an array may differ, as each part gets its own index. Others are bound
            // once for the whole mesh and have to be the same.
            if (!inArray(shader, property)) shared += stage::format("|{0}", textureOf(entity, property).hash());
        } else if (!property.perInstance && isSingle(property)) {
            // Values that the shader takes for each instance are left out, since parts may differ
            // in them. For the others the declared value stands in, so that a material which sets
            // it outright matches one that leaves it unset.
            const Vector4 value = ownValue(entity, property).value_or(declaredValue(property));
            shared += stage::format("|{0} {1} {2} {3}", value.x, value.y, value.z, value.w);
        }
    }
    return shared;
}

int vertexCount(const DefaultStaticBatchStrategy::Cluster& cluster) {
    int sum = 0;
    for (const BatchMeshEntity* const entity : cluster) sum += meshOf(*entity)->vertexCount();
    return sum;
}

} // namespace

// Who may be merged

bool StaticBatchRule::IsMeshObeyRules(const stage::Asset<stage::Mesh>& mesh) const {
    using enum stage::VertexChannel;
    // Merging reads the vertices and copies the indices of sub-mesh 0 alone, so a second sub-mesh
    // would be lost.
    if (!mesh || !mesh->readable() || mesh->vertexCount() > MaxVertexNum || mesh->subMeshCount() != 1 ||
        mesh->subMesh(0).topology != stage::Topology::triangles)
        return false;
    for (int i = 0; i < stage::vertexChannels; ++i) {
        const auto channel = stage::VertexChannel(i);
        // Exactly these four channels. A missing one would leave its merged list shorter than the
        // positions and shift the parts that follow, and a further one, such as colours, would be
        // dropped by CreateRenderData.
        const bool wanted = channel == position || channel == normal || channel == tangent || channel == uv0;
        if (mesh->has(channel) != wanted) return false;
    }
    return true;
}

bool StaticBatchRule::IsMaterialParamSetValid(const render_host::MaterialParamSet& set) const {
    return std::ranges::find(m_shaders, set.shaderName) != m_shaders.end() && set.renderQueue < 3000;
}

bool StaticBatchRule::IsObeyRules(const BatchMeshEntity& entity) const {
    const auto& renderer = entity.meshRenderer;
    // The merged object gets none of these settings, neither layer nor lighting layer nor sorting
    // order, so a mesh that departs from the usual would look different after merging.
    if (!renderer || !renderer->object()->active() || renderer.as<stage::SkinnedRenderer>() ||
        renderer->sharedMaterials().size() != 1 || renderer->object()->layer || renderer->lightingLayer() ||
        renderer->sortingOrder() || !renderer->receivesShadows() || entity.shadowCasting != stage::ShadowCasting::on)
        return false;
    // The live material is checked as well as the parameter set, because merging takes shader,
    // queue and values from the live one.
    const auto material = renderer->sharedMaterial();
    if (!material || !material->shader() || material->queue() >= 3000 ||
        material->shader()->name != entity.materialParamSet.shaderName ||
        !IsMaterialParamSetValid(entity.materialParamSet))
        return false;
    return IsMeshObeyRules(renderer->mesh());
}

// Clusters

std::vector<DefaultStaticBatchStrategy::Cluster>
DefaultStaticBatchStrategy::DivideClusters(const std::vector<BatchMeshEntity>& entities) const {
    Cluster all;
    // Clusters hold pointers into the caller's vector, which must neither go away nor grow while
    // they are in use.
    for (const BatchMeshEntity& entity : entities) all.push_back(&entity);
    std::vector<Cluster> clusters;
    for (const Cluster& region : DivideWholeMeshes(all)) {
        std::map<std::string, Cluster> groups;
        // The order of the entities is kept within a group.
        for (const BatchMeshEntity* const entity : region) groups[sharedBy(*entity)].push_back(entity);
        for (const auto& [shared, group] : groups)
            for (const Cluster& cluster : divideByPlace(group)) DividePrepareCluster(cluster, clusters);
    }
    // Done last, because each of the divisions may leave a mesh alone. Such meshes are in no
    // cluster, and the caller has to go on drawing them as they are.
    std::erase_if(clusters, [](const Cluster& cluster) { return cluster.size() < 2; });
    return clusters;
}

// Each mesh belongs to the cell with its middle.
std::vector<DefaultStaticBatchStrategy::Cluster>
DefaultStaticBatchStrategy::DivideWholeMeshes(const Cluster& meshes) const {
    // A grid with a side of zero is switched off: all meshes form one region.
    if (divideGridSize.x * divideGridSize.y <= 0 || meshes.empty()) return {meshes};
    stage::Bounds whole = meshes[0]->meshRenderer->bounds();
    for (const BatchMeshEntity* const entity : meshes) whole = whole.with(entity->meshRenderer->bounds());
    const Vector3 size = whole.size(), start = whole.min();
    std::map<std::pair<int, int>, Cluster> cells;
    for (const BatchMeshEntity* const entity : meshes) {
        const Vector3 at = entity->meshRenderer->bounds().center - start;
        const auto cell = [](float at, float size, float wanted) {
            // The cells are shrunk to fill the whole evenly. A side of 100 with a wanted 30 gives
            // 4 cells of 25, and a middle at 60 falls into floor(2.4) = 2. One at the far edge
            // would get 4 and is held to 3.
            const float count = std::max(1.f, std::ceil(size / wanted));
            return stage::toInt(stage::clamp(std::floor(at / size * count), 0, count - 1));
        };
        // The grid lies flat: its y is measured along z, and height plays no part.
        cells[{cell(at.z, size.z, divideGridSize.y), cell(at.x, size.x, divideGridSize.x)}].push_back(entity);
    }
    std::vector<Cluster> regions;
    for (auto& [place, cell] : cells) regions.push_back(std::move(cell));
    return regions;
}

std::vector<DefaultStaticBatchStrategy::Cluster>
DefaultStaticBatchStrategy::divideByPlace(const Cluster& meshes) const {
    // At least 2, since clusters of one mesh would be thrown away at the end of DivideClusters.
    const int count = int(meshes.size()), most = std::max(MaxBatchMeshesNum, 2);
    if (count <= most) return {meshes};
    std::vector<stage::ClusterItem> items;
    for (const BatchMeshEntity* const entity : meshes)
        items.push_back({entity->meshRenderer->object()->position(), entity->meshRenderer->bounds()});
    // Aims at even sizes instead of full clusters and a small rest. For 10 meshes and at most 4,
    // (10 + 3) / 4 = 3 clusters are needed, and 10 / 3 = 3 is the size given to the tree.
    const stage::ClusterTree tree = stage::clusterTree(items, count / ((count + most - 1) / most));
    std::vector<Cluster> clusters;
    for (const stage::ClusterNode& node : tree.clusters()) {
        Cluster& cluster = clusters.emplace_back();
        // The last thing belongs to the node too. Nodes count in the order of the tree, which
        // leads back to the places in meshes.
        for (int i = node.firstThing; i <= node.lastThing; ++i)
            cluster.push_back(meshes[std::size_t(tree.order[std::size_t(i)])]);
    }
    return clusters;
}

// Into parts of about the same size.
void DefaultStaticBatchStrategy::DividePrepareCluster(const Cluster& cluster, std::vector<Cluster>& parts) const {
    // Six meshes of 40 vertices with a limit of 100 need (240 + 99) / 100 = 3 parts, so the target
    // is 80 and each part gets two meshes. Filling up to the limit would be less even with other
    // sizes.
    const int total = vertexCount(cluster), target = total / std::max(1, (total + MaxVertexCount - 1) / MaxVertexCount);
    Cluster part;
    int vertices = 0;
    for (const BatchMeshEntity* const entity : cluster) {
        const int own = meshOf(*entity)->vertexCount();
        // A mesh that is larger than the target by itself still gets a part, and no empty part is
        // made before it.
        if (!part.empty() && vertices + own > target) {
            parts.push_back(std::exchange(part, {}));
            vertices = 0;
        }
        part.push_back(entity);
        vertices += own;
    }
    parts.push_back(std::move(part));
}

// Merging

BatchMeshClusterRenderData DefaultStaticBatchStrategy::CreateRenderData(const Cluster& cluster,
                                                                        const BakedTextureIndex& indexOf) {
    BatchMeshClusterRenderData data;
    // The first mesh speaks for all, as DivideClusters grouped them by equal shader, queue and
    // keywords. The cluster must not be empty.
    const stage::Material& material = materialOf(*cluster[0]);
    data.shaderName = material.shader()->name;
    data.keywords = material.keywords();
    data.renderQueue = material.queue();

    std::vector<Vector4> rows[3];
    for (const BatchMeshEntity* const entity : cluster) {
        const stage::Mesh& mesh = *meshOf(*entity);
        const Matrix4& placement = entity->meshRenderer->object()->localToWorld();
        // Normals need the inverse transposed to stay upright on surfaces that are scaled
        // unevenly. With a scale of 2 along x, (1, 1, 0) becomes (0.5, 1, 0) before it is
        // normalized.
        const Matrix4 forNormals = placement.inverse().transposed();
        // Both numbers must be taken before this mesh is added: the first is the offset of its
        // indices, the second its place in the lists.
        const auto first = std::uint32_t(data.positions.size());
        const auto part = float(data.origMeshIds.size());
        for (const Vector3& position : mesh.positions()) data.positions.push_back(placement.point(position));
        for (const Vector3& normal : mesh.normals()) data.normals.push_back(normalized(forNormals.vector(normal)));
        for (const Vector4& tangent : mesh.tangents()) {
            // Tangents run along the surface, so unlike normals they take the placement itself.
            const Vector3 way = normalized(placement.vector(tangent.xyz()));
            data.tangents.push_back({way.x, way.y, way.z, tangent.w});
        }
        for (const stage::Vector2& uv : mesh.uv(0)) data.uvs.push_back({uv.x, uv.y, part});
        // Fills up the new vertices and leaves earlier ones alone. White is right for all, because
        // meshes with colours are refused by IsMeshObeyRules.
        data.colors.resize(data.positions.size(), stage::Color::white);
        auto triangles = mesh.indices(0);
        // Turning round the whole list turns each triangle too: 0 1 2 3 4 5 becomes 5 4 3 2 1 0,
        // and the threes stay together.
        if (placement.mirrors()) std::ranges::reverse(triangles); // or they would look inwards
        for (const std::uint32_t index : triangles) data.triangles.push_back(first + index);
        data.origMeshIds.push_back(entity->meshId);
        for (int row = 0; row < 3; ++row) rows[row].push_back(placement.row(row));
    }
    // CreateBatchClusterGameObject finds the placements again by these names, even in data that
    // was stored.
    for (int row = 0; row < 3; ++row) data.float4Arrays.push_back({placementRows[row], std::move(rows[row])});

    const stage::Shader& shader = *material.shader();
    for (const ShaderProperty& property : shader.properties) {
        const std::string name(property.id.name());
        if (property.kind == PropertyKind::texture) {
            std::vector<std::int32_t> indices;
            for (const BatchMeshEntity* const entity : cluster)
                indices.push_back(indexOf(textureOf(*entity, property)));
            // Left out if no part has a baked texture. Otherwise the negative entries stay, so
            // that indices and parts keep in step.
            if (std::ranges::any_of(indices, [](int index) { return index >= 0; }))
                data.textureIndicesInBakes.push_back({name, std::move(indices)});
            continue;
        }
        const auto own = [&](const BatchMeshEntity* entity) { return ownValue(*entity, property); };
        // If no part sets the property, no list is written and the shader's declared value holds.
        if (!isSingle(property) || std::ranges::none_of(cluster, [&](auto* entity) { return own(entity).has_value(); }))
            continue;
        std::vector<Vector4> vectors;
        // One entry for each part, with the declared value for those that set none. A gap would
        // give later parts the values of others.
        for (const BatchMeshEntity* const entity : cluster)
            vectors.push_back(own(entity).value_or(declaredValue(property)));
        if (property.kind == PropertyKind::vector || property.kind == PropertyKind::color) {
            data.float4Arrays.push_back({name, std::move(vectors)});
        } else {
            std::vector<float> numbers;
            // Integers and numbers lie in the first place of their vector.
            for (const Vector4& vector : vectors) numbers.push_back(vector.x);
            data.floatArrays.push_back({name, std::move(numbers)});
        }
    }
    return data;
}

// Objects

namespace {

// Where the parts stand, if the data says so for each.
std::vector<Matrix4> placementsIn(const BatchMeshClusterRenderData& data) {
    std::vector<Matrix4> placements(data.origMeshIds.size());
    for (int row = 0; row < 3; ++row) {
        const auto list =
            std::ranges::find(data.float4Arrays, placementRows[row], &BatchMaterialParamArray<Vector4>::name);
        // Data with a row missing, or with a length that does not match the parts, gives no
        // placements at all. The vertices then stay in world space.
        if (list == data.float4Arrays.end() || list->paramValues.size() != placements.size()) return {};
        for (std::size_t i = 0; i < placements.size(); ++i) {
            const Vector4& values = list->paramValues[i];
            // Three rows are stored, so the fourth remains as a new Matrix4 has it.
            for (int column = 0; column < 4; ++column) placements[i](row, column) = (&values.x)[column];
        }
    }
    return placements;
}

// Gives the vertices of each part back the form that they had before they were merged.
void placeParts(BatchMeshClusterRenderData& data, const std::vector<Matrix4>& placements) {
    // Worked out once for each part, as many vertices share it. The placements must not be empty,
    // which the caller sees to.
    std::vector<Matrix4> toPart;
    for (const Matrix4& placement : placements) toPart.push_back(placement.inverse());
    for (std::size_t i = 0; i < data.positions.size(); ++i) {
        // Held to the parts that exist, as the number may come from stored data.
        const auto part = std::size_t(stage::clamp(stage::toInt(data.uvs[i].z), 0, int(placements.size()) - 1));
        data.positions[i] = toPart[part].point(data.positions[i]);
        // Undoes the inverse transposed of CreateRenderData, so the matrix is the placement
        // transposed. With a scale of 2 along x, (0.5, 1, 0) goes back to (1, 1, 0).
        data.normals[i] = normalized(placements[part].transposed().vector(data.normals[i]));
        const Vector3 way = normalized(toPart[part].vector(data.tangents[i].xyz()));
        data.tangents[i] = {way.x, way.y, way.z, data.tangents[i].w};
    }
}

} // namespace

stage::Ref<stage::SceneObject>
DefaultStaticBatchStrategy::CreateBatchClusterGameObject(const BatchMeshClusterRenderData& source,
                                                         const BakedTexture& textureAt) {
    // A copy, because placeParts changes the vertices and the triangles are moved out further
    // down.
    BatchMeshClusterRenderData data = source;
    const auto mesh = stage::makeAsset<stage::Mesh>();
    mesh->name = stage::format("StaticBatchMesh_verticesNum_{0}", data.positions.size());
    mesh->setPositions(data.positions);
    mesh->setTriangles(data.triangles);
    // Taken while the positions are still those of the world. Once placeParts has run, the parts
    // lie on top of each other around their own origins, and bounds made from that would not cover
    // the place where they are drawn.
    const stage::Bounds bounds = mesh->bounds();
    const auto placements = placementsIn(data);
    if (!placements.empty()) placeParts(data, placements);
    mesh->setPositions(data.positions);
    mesh->setNormals(data.normals);
    mesh->setTangents(data.tangents);
    mesh->setColors(data.colors);
    mesh->setUv(0, data.uvs);
    // Put back after the positions were set for the second time.
    mesh->setBounds(bounds);
    mesh->dropCopy();

    const auto shader = stage::Shader::find(data.shaderName);
    // A missing shader is logged and the object is built all the same. MergedPictures then looks
    // for arrays under an empty shader name.
    if (!shader) stage::logError("shader {0} not exist!", data.shaderName);
    const auto material = stage::makeAsset<stage::Material>(shader);
    material->name = "StaticBatchMaterial";
    material->setKeywords(data.keywords);
    material->setQueue(data.renderQueue);
    PropertyBlock block;
    for (const auto& [name, values] : data.floatArrays) block.set(name, values);
    for (const auto& [name, values] : data.float4Arrays) block.set(name, values);

    const auto object = stage::newObject(stage::format("StaticBatch_origNum_{0}", data.origMeshIds.size()));
    // The mesh has to be in place before the pictures are shown, since show asks the renderer for
    // it.
    object->add<stage::MeshHolder>()->setSharedMesh(mesh);
    const auto renderer = object->add<stage::MeshRenderer>();
    MergedPictures pictures;
    // The triangles are given away here and must not be used from data afterwards.
    pictures.setMesh(std::move(data.triangles), data.uvs);
    for (const auto& [name, indices] : data.textureIndicesInBakes) {
        std::vector<render_host::VRPTexture*> textures;
        // Negative indices are passed on too, so textureAt must answer them, with null for no
        // picture.
        for (const std::int32_t index : indices) textures.push_back(textureAt(index));
        pictures.set(block, *material, name, textures);
    }
    // Comes after the last property, as the split into materials depends on all of them.
    pictures.show(*renderer, material);
    // Set once the pictures have added their places to the block.
    renderer->setBlock(block);
    renderer->setPartPlacements(placements);
    return object;
}

} // namespace graphics
