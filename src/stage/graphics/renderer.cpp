#include "stage/graphics/renderer.h"
#include "stage/graphics/internal/picture.h"
#include "stage/scene/scene_object.h"
#include <algorithm>

namespace stage {

// Renderers

void Renderer::turnedOn() {
    RendererTable& table = RendererTable::instance();
    m_entry = std::uint32_t(table.entries.size());
    table.entries.push_back({object().get(), this});
    table.seen.push_back(false);
    table.seenNow.push_back(false);
    Renderer::changed();
}

void Renderer::turnedOff() {
    m_added.clear();
    RendererTable& table = RendererTable::instance();
    table.entries.back().renderer->m_entry = m_entry;
    const auto drop = [this](auto& list) {
        list[m_entry] = list.back();
        list.pop_back();
    };
    drop(table.entries);
    drop(table.seen);
    drop(table.seenNow);
}

RendererEntry& Renderer::entry() const { return RendererTable::instance().entries[m_entry]; }

void Renderer::changed() {
    m_added.clear();
    if (!on()) return;
    entry().group = nullptr;
    entry().record = 0;
    entry().shadowCasting = std::uint8_t(m_shadowCasting);
    entry().inLodGroup = m_lodGroups;
}

void Renderer::refresh(RendererEntry& entry) const { entry.bounds = bounds(); }

Vector3 Renderer::sortPoint() const { return object()->position(); }

bool Renderer::seen() const { return on() && RendererTable::instance().seen[m_entry]; }

template <class T> void Renderer::change(T& value, const T& to) {
    if (value == to) return;
    value = to;
    changed();
}

void Renderer::setShadowCasting(ShadowCasting casting) { change(m_shadowCasting, casting); }
void Renderer::setReceivesShadows(bool receives) { change(m_receivesShadows, receives); }
void Renderer::setSortingOrder(int order) { change(m_sortingOrder, order); }
void Renderer::setLightingLayer(int layer) {
    if (layer < 0 || layer > 31) throw ArgumentError("there are 32 lighting layers");
    change(m_lightingLayer, std::uint8_t(layer));
}

void Renderer::setSharedMaterials(std::vector<Asset<Material>> materials) {
    m_materials = std::move(materials);
    m_ownMaterials = false;
    changed();
}

void Renderer::setSharedMaterial(const Asset<Material>& material) {
    auto materials = m_materials;
    if (materials.empty()) materials.emplace_back();
    materials[0] = material;
    setSharedMaterials(std::move(materials));
}

const std::vector<Asset<Material>>& Renderer::ownMaterials() {
    if (m_ownMaterials) return m_materials;
    for (Asset<Material>& material : m_materials)
        if (material) material = material->copy();
    m_ownMaterials = true;
    changed();
    return m_materials;
}

void Renderer::setBlock(const PropertyBlock& block) {
    if (block.version() == m_block.version()) return;
    m_block = block;
    Renderer::changed(); // what it draws stays the same, as a rule
}

// Meshes

void MeshHolder::tellRenderer() const {
    if (!object()) return;
    if (const auto renderer = object()->component<MeshRenderer>()) renderer->changed();
}

void MeshHolder::leaving() {
    m_mesh = nullptr;
    tellRenderer();
}

void MeshHolder::setSharedMesh(const Asset<Mesh>& mesh) {
    m_mesh = mesh;
    m_own = false;
    tellRenderer();
}

Asset<Mesh> MeshHolder::ownMesh() {
    if (!m_own && m_mesh) {
        setSharedMesh(m_mesh->copy());
        m_own = true;
    }
    return m_mesh;
}

MeshRenderer::MeshRenderer() = default;
MeshRenderer::~MeshRenderer() = default;

Asset<Mesh> MeshRenderer::mesh() const {
    const auto holder = object()->component<MeshHolder>();
    return holder ? holder->sharedMesh() : nullptr;
}

void MeshRenderer::setPartPlacements(std::vector<Matrix4> placements) {
    m_partPlacements = std::move(placements);
    changed();
}

void MeshRenderer::changed() {
    m_parts.clear();
    Renderer::changed();
}

Bounds MeshRenderer::bounds() const {
    const Asset<Mesh> mesh = this->mesh();
    return mesh ? object()->localToWorld() * mesh->bounds() : Bounds{object()->position(), {}};
}

void MeshRenderer::refresh(RendererEntry& entry) const {
    const Asset<Mesh> mesh = this->mesh();
    const Matrix4& placement = entry.object->localToWorld();
    entry.placement = entry.object->placementVersion();
    entry.bounds = mesh ? placement * mesh->bounds() : Bounds{placement.column(3).xyz(), {}};

    const auto& materials = sharedMaterials();
    const int parts = mesh ? mesh->subMeshCount() : 0, wanted = parts ? int(materials.size()) : 0;
    if (wanted < int(m_parts.size())) m_parts.erase(m_parts.begin() + wanted, m_parts.end());
    for (int i = 0; i < wanted; ++i) {
        // Further materials draw the last part again.
        const DrawGroup::Kind kind{mesh.get(),
                                   std::min(i, parts - 1),
                                   materials[i].get(),
                                   sortingOrder(),
                                   placement.mirrors(),
                                   shadowCasting() == ShadowCasting::twoSided,
                                   std::max(0, i - parts + 1)};
        if (i == int(m_parts.size()))
            m_parts.emplace_back(DrawGroup::of(kind, mesh, materials[i], block()));
        else if (!m_parts[i].fits(kind, block()))
            m_parts[i] = DrawPart(DrawGroup::of(kind, mesh, materials[i], block()));
        m_parts[i].write(placement, {entry.layer, lightingLayer(), receivesShadows()}, block(), m_partPlacements);
    }
    entry.group = m_parts.empty() ? nullptr : &m_parts[0].group();
    entry.groupVersion = m_parts.empty() ? 0 : m_parts[0].groupVersion;
    entry.record = m_parts.size() == 1 ? m_parts[0].record() : 0;
}

// Of several parts; a single one is drawn without asking.
void MeshRenderer::draw(DrawQueue& queue) const {
    if (!std::all_of(m_parts.begin(), m_parts.end(), [](auto& part) { return part.current(); })) refresh(entry());
    const Vector3 center = entry().bounds.center;
    for (const DrawPart& part : m_parts)
        if (part.record()) static_cast<Picture&>(queue).add(part.group(), part.record(), center, this);
}

// Skinned ones

void SkinnedRenderer::setSharedMesh(const Asset<Mesh>& mesh) {
    m_sharedMesh = mesh;
    m_bent = nullptr;
    changed();
}

void SkinnedRenderer::setBones(std::vector<Ref<SceneObject>> bones) {
    m_bones = std::move(bones);
    m_bent = nullptr;
}

Asset<Mesh> SkinnedRenderer::mesh() const {
    if (!m_sharedMesh || !m_sharedMesh->readable() || !m_sharedMesh->has(VertexChannel::boneWeights))
        return m_sharedMesh;
    std::uint64_t pose = m_sharedMesh->version();
    const auto mix = [&](std::uint64_t more) { pose = pose * 0x9E3779B97F4A7C15ull + more; };
    const Matrix4 toLocal = object()->worldToLocal();
    mix(object()->placementVersion());
    std::vector<Matrix4> bones(m_sharedMesh->bindPoses.size());
    for (std::size_t i = 0; i < bones.size() && i < m_bones.size(); ++i) {
        if (!m_bones[i]) continue;
        bones[i] = toLocal * m_bones[i]->localToWorld() * m_sharedMesh->bindPoses[i];
        mix(m_bones[i]->placementVersion());
    }
    if (m_bent && pose == m_pose) return m_bent;
    m_pose = pose;
    if (!m_bent) m_bent = m_sharedMesh->copy();

    auto positions = m_sharedMesh->positions(), normals = m_sharedMesh->normals();
    const auto weights = m_sharedMesh->boneWeights();
    for (std::size_t i = 0; i < positions.size(); ++i) {
        Vector3 position, normal;
        float sum = 0;
        for (int k = 0; k < 4; ++k) {
            const auto bone = std::size_t(weights[i].bones[k]);
            const float weight = weights[i].weights[k];
            if (weight <= 0 || bone >= bones.size()) continue;
            sum += weight;
            position += bones[bone].point(positions[i]) * weight;
            if (!normals.empty()) normal += bones[bone].vector(normals[i]) * weight;
        }
        if (sum <= 0) continue;
        positions[i] = position / sum;
        if (!normals.empty()) normals[i] = normalized(normal);
    }
    m_bent->setPositions(positions);
    if (!normals.empty()) m_bent->setNormals(normals);
    m_bent->recalculateBounds();
    return m_bent;
}

void SkinnedRenderer::draw(DrawQueue& queue) const {
    const Asset<Mesh> bent = mesh();
    const int last = bent ? bent->subMeshCount() - 1 : -1;
    for (int i = 0; i < int(sharedMaterials().size()) && last >= 0; ++i)
        queue.add(bent, std::min(i, last), sharedMaterials()[i], object()->localToWorld(), &block());
}

} // namespace stage
