#include "stage/graphics/renderer.h"
#include "stage/graphics/picture.h"
#include "stage/scene/scene_object.h"

namespace stage {

// Renderers

void Renderer::turnedOn() {
    m_sceneObject = object().get();
    m_index = std::uint32_t(renderers().size());
    renderers().push_back(this);
}

void Renderer::turnedOff() {
    renderers()[m_index] = renderers().back();
    renderers()[m_index]->m_index = m_index;
    renderers().pop_back();
    m_seen = m_seenNow = false;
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
    m_block = block;
    changed();
}

void Renderer::setLightingLayer(int layer) {
    if (layer < 0 || layer > 31) throw ArgumentError("there are 32 lighting layers");
    m_lightingLayer = std::uint8_t(layer);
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

void MeshRenderer::changed() {
    m_meshKnown = false;
    m_mesh = nullptr;
    m_parts.clear();
}

Bounds MeshRenderer::bounds() const {
    const SceneObject& placed = m_sceneObject ? *m_sceneObject : *object();
    const bool known = m_meshKnown;
    if (!known) m_mesh = this->mesh();
    m_meshKnown = true;
    const Mesh* mesh = m_mesh.get();
    if (!mesh) return {placed.position(), {}};
    if (!known || m_placement != placed.placementVersion() ||
        std::memcmp(&m_meshBounds, &mesh->bounds, sizeof m_meshBounds)) {
        const Matrix4& placement = placed.localToWorld();
        m_placement = placed.placementVersion();
        m_meshBounds = mesh->bounds;
        m_bounds = placement * mesh->bounds;
        m_mirrored = placement.mirrors();
    }
    return m_bounds;
}

void MeshRenderer::prepareParts() const {
    m_parts.clear();
    m_subMeshes = m_mesh->subMeshCount();
    const auto& materials = sharedMaterials();
    for (int i = 0; i < int(materials.size()) && m_subMeshes; ++i)
        m_parts.push_back(DrawPart::of(m_mesh, std::min(i, m_subMeshes - 1), materials[i], block(), sortingOrder,
                                       m_mirrored, shadowCasting == ShadowCasting::twoSided));
}

void MeshRenderer::draw(DrawQueue& queue) const {
    const Mesh* mesh = m_mesh.get();
    if (!mesh) return;
    const auto current = [&] {
        if (m_parts.empty() || m_subMeshes != mesh->subMeshCount()) return false;
        const DrawGroup::Key& key = m_parts[0].group->key;
        return key.sortingOrder == sortingOrder && key.mirrored == m_mirrored &&
               key.twoSided == (shadowCasting == ShadowCasting::twoSided);
    };
    if (!current()) prepareParts();
    for (DrawPart& part : m_parts) static_cast<Picture&>(queue).add(part, m_sceneObject->localToWorld(), block());
}

void SkinnedRenderer::setSharedMesh(const Asset<Mesh>& mesh) {
    m_sharedMesh = mesh;
    changed();
}

void SkinnedRenderer::draw(DrawQueue& queue) const { MeshRenderer::draw(queue); }

} // namespace stage
