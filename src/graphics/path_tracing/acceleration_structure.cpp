/*
 * Builds a two-level tree for tracing rays: one tree over the triangles of each distinct mesh, in
 * the mesh's own space, and above them one over the placed instances. AddInstance collects meshes,
 * materials and placements; BuildAccelerationStructure flattens them into tables, fills the
 * buffers from these and drops what was collected. UpdateAccelerationStructure binds the buffers
 * to a shader, while Trace walks the same tables on the CPU, if the constructor was told to keep
 * them. The tables refer to one another by position, so the building steps must agree on the order
 * of meshes, materials and instances.
 */
#include "graphics/path_tracing/acceleration_structure.h"
#include "graphics/path_tracing/texture_extension.h"
#include "stage/core/text.h"

namespace PathTracing {
namespace {

using stage::Asset;
using stage::Int3;
using stage::Matrix4;
using stage::Vector3;
using stage::Vector4;
using stage::VertexChannel;

struct Attribute {
    VertexChannel channel;
    int dimension;
    Vector4 standard; // where a mesh has none
};
// Looked up by the number of a VertexAttributeType, side by side with m_attributes, so the rows
// must keep the order of that enum.
constexpr Attribute attributes[] = {
    {VertexChannel::position, 3, {}}, {VertexChannel::normal, 3, {0, 1, 0, 0}},
    {VertexChannel::tangent, 4, {}},  {VertexChannel::color, 4, {1, 1, 1, 1}},
    {VertexChannel::uv0, 2, {}},      {VertexChannel::uv1, 2, {}},
};

// The fourth row is left out, being 0, 0, 0, 1 for a placement.
Intersection::Rows rowsOf(const Matrix4& matrix) { return {matrix.row(0), matrix.row(1), matrix.row(2)}; }

std::vector<BBox> triangleBoxes(const std::vector<Vector3>& positions, const std::vector<std::uint32_t>& indices) {
    // Box i belongs to triangle i; by this number sortedIndices later names the triangle.
    std::vector<BBox> boxes(indices.size() / 3);
    for (std::size_t i = 0; i < boxes.size(); ++i) {
        const Vector3 &a = positions[indices[3 * i]], &b = positions[indices[3 * i + 1]],
                      &c = positions[indices[3 * i + 2]];
        boxes[i] = {min(a, min(b, c)), max(a, max(b, c))};
    }
    return boxes;
}

bool usable(const Asset<stage::Mesh>& mesh) {
    if (!mesh || !mesh->readable() || mesh->vertexCount() < 3 || mesh->subMeshCount() < 1) return false;
    for (int i = 0; i < mesh->subMeshCount(); ++i) // the trees take the triangles of all
        if (mesh->subMesh(i).topology != stage::Topology::triangles) return false;
    // The first part must hold a whole triangle, so the tree gets at least one box.
    return mesh->subMesh(0).indexCount >= 3;
}

// What is flattened to nothing has its front and its back at one place, and rays would meet either. So it keeps some
// thickness, which nobody sees.
Matrix4 withThickness(const Matrix4& placement, const Vector3& size) {
    constexpr float least = 0.002f;
    Matrix4 result = placement;
    for (int axis = 0; axis < 3; ++axis) {
        const float side = (&size.x)[axis];
        const Vector3 own = placement.column(axis).xyz();
        // A side with an extent is judged by its length in the world: 4 units scaled by 0.0001
        // make 0.0004, which is too little, so its column becomes 0.002 / 4 = 0.0005 long. A side
        // without extent can't be thickened by scaling; there only a column of zero is replaced,
        // by one of length 1, as BuildInstances needs the inverse.
        if (!(side > 0 ? length(own) * side < least : length(own) == 0)) continue;
        Vector3 across =
            normalized(cross(placement.column((axis + 1) % 3).xyz(), placement.column((axis + 2) % 3).xyz()));
        if (side > 0) across *= least / side;
        // Turned to the side of the old axis, so that a mirrored placement stays mirrored.
        if (dot(across, own) < 0) across = -across;
        for (int row = 0; row < 3; ++row) result(row, axis) = (&across.x)[row];
    }
    return result;
}

} // namespace

AccelerationStructure::AccelerationStructure(bool enableCPUTrace) : m_CPUTraceEnabled(enableCPUTrace) {}

bool AccelerationStructure::AddInstance(const ExtractedMaterial& material, const Asset<stage::Mesh>& mesh,
                                        const std::string& cacheName, const Matrix4& localToWorld,
                                        const BuildParam& param) {
    // Refused before anything is stored, so false leaves the structure as it was.
    if (!usable(mesh)) return false;
    m_instances.push_back({withThickness(localToWorld, mesh->bounds().size()), AddMesh(mesh, cacheName, param),
                           AddMaterial(material), material.shaderID});
    return true;
}

int AccelerationStructure::AddMesh(const Asset<stage::Mesh>& mesh, const std::string& cacheName,
                                   const BuildParam& param) {
    // The id is the place that the new entry will have in m_meshBvhs. When a mesh comes again its
    // first tree stays, and this cacheName and param are not used.
    const auto [place, added] = m_meshIDs.try_emplace(mesh, int(m_meshBvhs.size()));
    if (!added) return place->second;
    // The layout sets the stride, so it must be known before the first vertices are stored.
    if (m_attributes.empty()) BuildVertexAttribute();
    MeshBVH& entry = m_meshBvhs.emplace_back();
    entry.name = cacheName;
    entry.vertexCount = mesh->vertexCount();
    entry.indices = mesh->indices();
    entry.bvh = RadeonBVH::CreateBLAS(triangleBoxes(mesh->positions(), entry.indices), param);
    entry.vertices.resize(std::size_t(entry.vertexCount) * m_vertexStride);
    for (std::size_t type = 0; type < m_attributes.size(); ++type) {
        if (m_attributes[type].offset == INVALID_OFFSET) continue;
        std::vector<Vector4> values(entry.vertexCount, attributes[type].standard);
        mesh->read(attributes[type].channel, 0, std::span(values));
        if (attributes[type].channel == VertexChannel::color) // zeros stand for none, as in surface.glsl
            std::ranges::replace(values, Vector4(), attributes[type].standard);
        // Attributes are interleaved: one channel is written at a time, with a jump of one stride
        // from vertex to vertex.
        float* at = entry.vertices.data() + m_attributes[type].offset;
        for (const Vector4& value : values) {
            std::copy_n(&value.x, attributes[type].dimension, at);
            at += m_vertexStride;
        }
    }
    return place->second;
}

int AccelerationStructure::AddMaterial(const ExtractedMaterial& material) {
    // The size is taken before the insertion, so ids run from 0 without gaps and BuildMaterials
    // can use them as places.
    return m_materials.try_emplace(material, int(m_materials.size())).first->second;
}

BVHFlat AccelerationStructure::CreateTLAS(const BuildParam& param) const {
    std::vector<BBox> boxes;
    // The boxes are in the order of the instances, so the number in a leaf of this tree is a place
    // in m_instances. What is placed is the box of the mesh, not its triangles, so a turned thing
    // may get a larger box than it needs.
    for (const MeshInstance& instance : m_instances) {
        const BVHFlat& mesh = m_meshBvhs[instance.meshID].bvh;
        const stage::Bounds box = instance.transform * stage::Bounds::between(mesh.min, mesh.max);
        boxes.push_back({box.min(), box.max()});
    }
    return boxes.empty() ? BVHFlat() : RadeonBVH::CreateTLAS(boxes, param);
}

void AccelerationStructure::BuildAccelerationStructure(const BuildParam& param) {
    // Bound in place of an array size that has no pictures. Like the buffers, it is made even when
    // there are no instances.
    m_DefaultTex2DArray = TextureExtension::CreateRT2DArray(2, 2, 1, stage::GraphicsFormat::RGBA8, "AccelStructure");
    if (const BVHFlat tlas = CreateTLAS(param); tlas.isValid()) {
        FlattenNodes(tlas);
        BuildGeometries();
        BuildInstances();
        BuildMaterials();
    }
    CreateGPUBuffer();
    m_meshIDs.clear();
    m_meshBvhs.clear();
    m_materials.clear();
    m_instances.clear();
    // Trace reads the lists below, so they stay when rays are traced on the CPU.
    if (m_CPUTraceEnabled) return;
    // Calling clear() would keep their memory; swapping with an empty temporary gives it back.
    const auto free = [](auto&... lists) { (std::remove_reference_t<decltype(lists)>().swap(lists), ...); };
    free(m_nodes, m_attributes, m_vertices, m_indices, m_instanceTable, m_materialTable, m_textureTable);
}

// The trees of the meshes one after the other, then that of the things.
void AccelerationStructure::FlattenNodes(const BVHFlat& tlas) {
    int triangles = 0;
    for (MeshBVH& mesh : m_meshBvhs) {
        mesh.root = int(m_nodes.size());
        // A node's numbers count from the start of its own mesh and are moved into the common
        // lists: in a leaf, left is the first triangle; in an inner node, right is the second
        // child. After a mesh of 5 nodes and 8 triangles, a leaf that began at 2 begins at 10, and
        // a second child at 2 is found at 7. The first child needs no number, as it follows its
        // parent.
        for (Node node : mesh.bvh.nodes) {
            (node.isLeaf() ? node.left : node.right) += node.isLeaf() ? triangles : mesh.root;
            m_nodes.push_back(node);
        }
        // Counted by sortedIndices, because BuildGeometries writes one entry of m_indices for each
        // of these.
        triangles += int(mesh.bvh.sortedIndices.size());
    }
    m_TLASIndex = int(m_nodes.size());
    for (Node node : tlas.nodes) {
        // A leaf of this tree keeps its instance's number in right and gets in left the root of
        // that instance's mesh, where Trace goes on.
        if (node.isLeaf())
            node.left = m_meshBvhs[m_instances[node.right].meshID].root;
        else
            node.right += m_TLASIndex;
        m_nodes.push_back(node);
    }
}

void AccelerationStructure::BuildVertexAttribute() {
    for (int type = 0; type < int(VertexAttributeType::MAX); ++type) {
        VertexAttribute attribute;
        // With position, normal and uv0 requested, the offsets are 0, 3 and 6 and the stride is 8
        // floats, so the normal of vertex 2 begins at 2 * 8 + 3 = 19. An attribute that isn't
        // requested still gets an entry, which keeps the list in step with the enum.
        if (IsAttributeRequested(VertexAttributeType(type))) {
            attribute.offset = std::uint32_t(m_vertexStride);
            attribute.dimension = std::uint32_t(attributes[type].dimension);
            m_vertexStride += attributes[type].dimension;
        }
        m_attributes.push_back(attribute);
    }
}

void AccelerationStructure::BuildGeometries() {
    int firstVertex = 0;
    for (const MeshBVH& mesh : m_meshBvhs) {
        m_vertices.insert(m_vertices.end(), mesh.vertices.begin(), mesh.vertices.end());
        // Indices count from the start of their mesh: with 24 vertices before it, index 3 becomes
        // 27.
        const auto vertex = [&](int at) { return int(mesh.indices[at]) + firstVertex; };
        // Written in the order of the tree, so that a leaf can name its triangles by a start and a
        // count.
        for (const int i : mesh.bvh.sortedIndices)
            m_indices.push_back({vertex(3 * i), vertex(3 * i + 1), vertex(3 * i + 2)});
        firstVertex += mesh.vertexCount;
    }
}

void AccelerationStructure::BuildInstances() {
    for (const MeshInstance& instance : m_instances)
        for (const Matrix4& matrix : {instance.transform, instance.transform.inverse()})
            m_instanceTable.push_back({rowsOf(matrix), instance.materialID, instance.shaderID, {}});
}

void AccelerationStructure::BuildMaterials() {
    std::unordered_map<ExtractedTexture, int> ids;
    std::vector<ExtractedTexture> textures;
    const auto idOf = [&](const ExtractedMaterial::Texture& texture) {
        if (!texture || !texture->texture) return -1; // or gone by now
        const auto [place, added] = ids.try_emplace(*texture, int(textures.size()));
        if (added) textures.push_back(*texture);
        return place->second;
    };
    std::vector<const ExtractedMaterial*> materials(m_materials.size());
    // Walking the map doesn't follow the ids, so the materials are put in order first; row n of
    // the table must be material n, as the instances refer to it.
    for (const auto& [material, id] : m_materials) materials[id] = &material;
    for (const ExtractedMaterial* from : materials)
        m_materialTable.push_back({from->albedo, from->metallic, from->emission, from->glossness, idOf(from->albedoTex),
                                   idOf(from->normalTex), idOf(from->metallicGlossTex), idOf(from->emissionTex),
                                   from->uvTileOffset, from->uvCustomParam, from->customData});
    BuildTextures(textures);
}

// Into arrays by size, each picture resampled to that of its array.
void AccelerationStructure::BuildTextures(const std::vector<ExtractedTexture>& textures) {
    m_textureTable.resize(std::max<std::size_t>(textures.size(), 1));
    std::array<int, TEXTURE_ARRAY_COUNT> counts{};
    for (std::size_t i = 0; i < textures.size(); ++i) {
        const int side = std::max(textures[i].texture->width(), textures[i].texture->height());
        const int parts = MathUtil::RoundBy(MathUtil::CeilPowerOf2(side), MINIMAL_TEXTURE_ARRAY_SIZE);
        // The longer side picks the array. What is too large for the last one goes there too and
        // is shrunk by the blit below.
        const int size = std::min(MathUtil::IndexPowerOf2(parts) - 1, TEXTURE_ARRAY_COUNT - 1);
        // The low three bits name the array, those above them the wrap mode: array 2 with mode 1
        // gives 2 | 1 << 3 = 10, and 10 & 7 is 2 again. The second value is the slice, counted
        // within its array.
        m_textureTable[i] = {size | int(textures[i].texture->wrap) << 3, counts[size]++};
    }
    for (int size = 0; size < TEXTURE_ARRAY_COUNT; ++size) {
        const int side = MINIMAL_TEXTURE_ARRAY_SIZE << size;
        if (!counts[size]) continue;
        m_texArrayData[size] =
            TextureExtension::CreateRT2DArray(side, side, counts[size], stage::GraphicsFormat::RGBA8, "AccelStructure");
        // One array holds pictures of different wrap modes, so a picture's own mode is kept in the
        // table instead.
        m_texArrayData[size]->wrap = stage::Wrap::repeat;
    }
    stage::CommandList commands;
    for (std::size_t i = 0; i < textures.size(); ++i) {
        const ExtractedTexture& from = textures[i];
        Asset<stage::Texture> source = from.texture;
        // The wanted slice is first copied into a flat texture, from which the blit below then
        // reads.
        if (source->kind() == stage::TextureKind::array) {
            stage::TextureDescription one = source->description();
            one.kind = stage::TextureKind::flat;
            one.slices = one.levels = 1;
            source = stage::makeAsset<stage::Texture>(one, stage::CpuCopy::drop);
            commands.copy(from.texture, {.slice = from.slice}, source);
        }
        const auto copy = stage::makeAsset<stage::Material>(stage::Shader::find("Copy"));
        copy->setTextureScale("_MainTex", from.scale);
        copy->setTextureOffset("_MainTex", from.offset);
        const auto [place, slice] = m_textureTable[i];
        commands.blit(source, m_texArrayData[place & 7], copy, 0, {.slice = slice});
    }
    commands.execute();
}

void AccelerationStructure::CreateGPUBuffer() {
    const auto add = [this]<class T>(const char* name, const std::vector<T>& table) {
        // An empty table still gets a buffer of one element, so there is something to bind under
        // its name.
        const auto buffer = stage::makeAsset<stage::GpuBuffer>(std::max(1, int(table.size())), int(sizeof(T)));
        buffer->set(std::span(table));
        m_buffers.emplace_back(name, buffer);
    };
    add("accelerationBuffer", m_nodes);
    add("attributeBuffer", m_attributes);
    add("vertexBuffer", m_vertices);
    add("indexBuffer", m_indices);
    add("instanceBuffer", m_instanceTable);
    add("materialBuffer", m_materialTable);
    add("textureBuffer", m_textureTable);
}

void AccelerationStructure::UpdateAccelerationStructure(TracingShader& shader) const {
    shader.Set("TLASStartIndex", m_TLASIndex);
    shader.Set("vertexStride", m_vertexStride);
    for (const auto& [name, buffer] : m_buffers) shader.Set(name, buffer);
    for (int size = 0; size < TEXTURE_ARRAY_COUNT; ++size) {
        const auto& textures = m_texArrayData[size] ? m_texArrayData[size] : m_DefaultTex2DArray;
        shader.Set(stage::format("textureArray{0}", MINIMAL_TEXTURE_ARRAY_SIZE << size), textures);
    }
}

void AccelerationStructure::Release() {
    for (const auto& [name, buffer] : m_buffers) buffer->destroy();
    m_buffers.clear();
    for (auto& textures : m_texArrayData)
        if (textures) textures->destroy();
    if (m_DefaultTex2DArray) m_DefaultTex2DArray->destroy();
    // Trace takes a negative index as having no tree and returns at once.
    m_TLASIndex = -1;
}

// Single rays

stage::Vector3 AccelerationStructure::FetchAttribute3(int vertexID, VertexAttributeType type) const {
    const VertexAttribute& attribute = m_attributes.at(int(type));
    // Zero is the answer for an attribute that wasn't requested and for one of two components,
    // such as uv0.
    if (attribute.offset == INVALID_OFFSET || attribute.dimension < 3) return {};
    const float* at = &m_vertices.at(std::size_t(vertexID) * m_vertexStride + attribute.offset);
    return {at[0], at[1], at[2]};
}

AccelerationStructure::Triangle AccelerationStructure::FetchTriangle(int primitiveID, int instanceID) const {
    const Intersection::Rows& toWorld = FetchInstance(instanceID).rows;
    const auto vertex = [&](int id) {
        // FetchAttribute3 gives nothing for two components, so uv0 is read directly; it must be
        // among the requested attributes.
        const float* uv =
            &m_vertices.at(std::size_t(id) * m_vertexStride + m_attributes[int(VertexAttributeType::TEXCOORD0)].offset);
        return Vertex{toWorld.TransformPoint(FetchAttribute3(id, VertexAttributeType::POSITION)),
                      toWorld.TransformDirection(FetchAttribute3(id, VertexAttributeType::NORMAL)),
                      {uv[0], uv[1]}};
    };
    const Int3 ids = FetchPrimitive(primitiveID);
    return {vertex(ids.x), vertex(ids.y), vertex(ids.z)};
}

Intersection::HitResult AccelerationStructure::Trace(const Intersection::Ray& ray, unsigned flags) {
    Intersection::HitResult result;
    if (!m_CPUTraceEnabled || m_TLASIndex < 0) return result;
    constexpr int end = -1; // of an instance, and of the whole walk
    // The bottom entry is end, so taking from the stack when nothing else waits finishes the walk.
    std::array<int, MAX_TRACE_STACK> stack{end};
    int waiting = 1, at = m_TLASIndex, instance = -1;
    const auto later = [&](int node) {
        if (waiting == MAX_TRACE_STACK) throw stage::IndexError("the tree is too deep for a ray");
        stack[waiting++] = node;
    };
    Intersection::Ray world = ray, here = ray;
    Vector3 inverse = MathUtil::Invert(here.direction);
    while (at != end) {
        const Node& node = m_nodes[at];
        // Being lower than end, it says that no node was chosen and the next one comes from the
        // stack.
        int next = end - 1; // whatever waits
        if (!node.isLeaf()) {
            const int children[] = {at + 1, node.right};
            const auto meet = [&](int child) {
                return IntersectBBox(here, inverse, m_nodes[child].min, m_nodes[child].max);
            };
            const float first = meet(children[0]), second = meet(children[1]);
            // A value of zero or less means the box is missed. If both are met, the nearer child
            // is walked first, so that a hit there can shorten the ray before the other is opened:
            // with first 5 and second 3, child 0 waits and child 1 is next.
            const bool firstIsNearer = first > 0 && (first < second || second <= 0);
            if (first > 0 && second > 0) later(children[firstIsNearer]);
            if (first > 0 || second > 0) next = children[!firstIsNearer];
        } else if (instance < 0) {
            instance = node.right;
            // Marks on the stack where this instance ends. From here the ray is in the mesh's own
            // space, but tmax is later taken back unscaled, so TransformRay must not normalize the
            // direction.
            later(end);
            here = m_instanceTable[2 * std::size_t(instance) + 1].rows.TransformRay(world);
            inverse = MathUtil::Invert(here.direction);
            next = node.left;
        } else {
            const Instance& thing = m_instanceTable[2 * std::size_t(instance)];
            const bool ignoresBacks =
                flags & Intersection::RAY_FLAG_CULL_BACK_FACING_TRIANGLES && !(thing.shaderID & TwoSided);
            for (int i = node.left; i < node.left + node.right; ++i) {
                const Int3 ids = m_indices[i];
                const auto of = [&](VertexAttributeType type, int id) { return FetchAttribute3(id, type); };
                using enum VertexAttributeType;
                // The sum of the three normals tells the facing, in the mesh's own space like the
                // ray. A sum of zero counts as a back, so this flag needs normals among the
                // requested attributes.
                if (ignoresBacks && dot(of(NORMAL, ids.x) + of(NORMAL, ids.y) + of(NORMAL, ids.z), here.direction) >= 0)
                    continue;
                // hitT is read from here.tmax, which a hit is thus expected to shorten; a later
                // hit then counts only if it is nearer, and the last one stored is the nearest.
                if (!IntersectTriangle(here, of(POSITION, ids.x), of(POSITION, ids.y), of(POSITION, ids.z),
                                       result.barycentric, here.tmax))
                    continue;
                result.indices = ids;
                result.hitT = here.tmax;
                result.instanceID = instance;
                result.primitiveID = i;
                result.materialID = thing.materialID;
                if (flags & Intersection::RAY_FLAG_ACCEPT_FIRST_HIT_AND_END_SEARCH) return result;
            }
        }
        if (next < end) next = stack[--waiting];
        // The instance's marker has come up. The shortened tmax must go into the world ray before
        // here is overwritten, or things behind the hit would be searched as well. The second
        // taking yields the next node among the things or the bottom end.
        if (next == end && instance >= 0) { // back among the things
            instance = -1;
            world.tmax = here.tmax;
            here = world;
            inverse = MathUtil::Invert(here.direction);
            next = stack[--waiting];
        }
        at = next;
    }
    return result;
}

} // namespace PathTracing
