/*
 * Keeps the renderers that are turned on in the arrays of RendererTable and prepares what a
 * picture needs from them. A new material, mesh or other value ends in changed(), which empties
 * the entry's group and record; for a mesh, refresh() fills them again from one DrawPart for each
 * material and reuses the parts that still fit. A SkinnedRenderer adds a buffer of bone matrices,
 * computed anew when the versions of its mesh, object or bones differ. The entry exists from
 * turnedOn() to turnedOff(), and its number means nothing outside of that.
 */
#include "stage/graphics/renderer.h"
#include "stage/graphics/internal/picture.h"
#include "stage/scene/scene_object.h"
#include <algorithm>
#include <numeric>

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
    // The last entry moves into the gap, so its renderer must learn the new number while it is
    // still found at the end. With five entries and this one at 1, the renderer at 4 gets number 1
    // and the lists shrink to four.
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

Vector3 Renderer::sortPoint() const { return entry().bounds.center; }

// on() comes first, as the number may belong to another renderer once this one is off.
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
    // Checked before the cast to 8 bits, where 256 would turn into 0.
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
    // Called on the base so that the parts of a mesh renderer stay; refresh() then asks them
    // whether they fit the new block.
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
        // Set after setSharedMesh(), which clears it.
        m_own = true;
    }
    return m_mesh;
}

// Defined here because the header only declares DrawPart, and a vector of it needs the whole type
// to be made and destroyed.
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

// For bones and sway the block wins, and the part's own material fills in just what the block
// leaves open. The cull value is written over whatever the block has. With fewer materials than
// parts, the last material counts as the part's own.
PropertyBlock MeshRenderer::valuesFor(const Material& again, int subMesh) const {
    PropertyBlock result = values();
    const auto& materials = sharedMaterials();
    if (materials.empty()) return result;
    const Asset<Material>& own = materials[std::clamp(subMesh, 0, int(materials.size()) - 1)];
    if (!own) return result;
    if (const auto* bones = own->ownBuffer("_BoneBuffer"); bones && !result.ownBuffer("_BoneBuffer"))
        result.set("_BoneBuffer", *bones);
    if (own->has("_Sway") && again.has("_Sway") && result.own("_Sway").slots.empty())
        result.set("_Sway", own->number("_Sway"));
    if (own->has("_Cull") && again.has("_OwnCull")) result.set("_OwnCull", own->number("_Cull"));
    return result;
}

void MeshRenderer::refresh(RendererEntry& entry) const {
    const Asset<Mesh> mesh = this->mesh();
    const Matrix4& placement = entry.object->localToWorld();
    entry.placement = entry.object->placementVersion();
    entry.bounds = mesh ? placement * mesh->bounds() : Bounds{placement.column(3).xyz(), {}};

    const auto& materials = sharedMaterials();
    // The materials set the count, not the parts. A mesh of 2 parts with 3 materials gives 3
    // draws: parts 0, 1 and again 1, the last with 1 in the final field of its kind, where the
    // first two have 0. With a single material, part 1 is not drawn at all.
    const int parts = mesh ? mesh->subMeshCount() : 0, wanted = parts ? int(materials.size()) : 0;
    if (wanted < int(m_parts.size())) m_parts.erase(m_parts.begin() + wanted, m_parts.end());
    PropertyBlock valuesAgain;
    for (int i = 0; i < wanted; ++i) {
        // Further materials draw the last part again.
        const bool again = i >= parts && materials[i];
        if (again) valuesAgain = valuesFor(*materials[i], parts - 1);
        const PropertyBlock& block = again ? valuesAgain : values();
        const DrawGroup::Kind kind{mesh.get(),
                                   std::min(i, parts - 1),
                                   materials[i].get(),
                                   sortingOrder(),
                                   placement.mirrors(),
                                   shadowCasting() == ShadowCasting::twoSided,
                                   std::max(0, i - parts + 1)};
        if (i == int(m_parts.size()))
            m_parts.emplace_back(DrawGroup::of(kind, mesh, materials[i], block));
        else if (!m_parts[i].fits(kind, block))
            m_parts[i] = DrawPart(DrawGroup::of(kind, mesh, materials[i], block));
        m_parts[i].write(placement, {entry.layer, lightingLayer(), receivesShadows()}, block, m_partPlacements);
    }
    entry.group = m_parts.empty() ? nullptr : &m_parts[0].group();
    entry.groupVersion = m_parts.empty() ? 0 : m_parts[0].groupVersion;
    // With several parts the record stays 0, and draw() adds them one by one.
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

// The versions that make up a pose may be the same for another mesh, or for other bones.
constexpr std::uint64_t noPose = 0;

void SkinnedRenderer::setSharedMesh(const Asset<Mesh>& mesh) {
    m_sharedMesh = mesh;
    m_pose = noPose;
    changed();
}

void SkinnedRenderer::setBones(std::vector<Ref<SceneObject>> bones) {
    m_bones = std::move(bones);
    m_pose = noPose;
    changed();
}

// From the mesh as it was made to where a bone has taken it, in the object's own space.
Matrix4 SkinnedRenderer::moved(int bone) const {
    // Either list can be the shorter one. A bone beyond them, or one that is gone, gets the
    // default matrix. The mesh must be there, which the callers check first.
    const bool known = bone >= 0 && std::size_t(bone) < std::min(m_bones.size(), m_sharedMesh->bindPoses.size());
    if (!known || !m_bones[bone]) return {};
    return object()->worldToLocal() * m_bones[bone]->localToWorld() * m_sharedMesh->bindPoses[bone];
}

Matrix4 SkinnedRenderer::bending(const BoneWeights& weights) const {
    const float sum = std::accumulate(weights.weights.begin(), weights.weights.end(), 0.f);
    // Dividing by the sum lets weights of another scale work: 2 and 2 count as a half each. A sum
    // of 0 cannot be divided by and gives the default matrix.
    if (!m_sharedMesh || sum <= 0) return {};
    Matrix4 all;
    std::ranges::fill(all.at, 0.f);
    for (int i = 0; i < 4; ++i) {
        const Matrix4 bone = moved(weights.bones[i]);
        for (int k = 0; k < 16; ++k) all.at[k] += bone.at[k] * weights.weights[i] / sum;
    }
    return all;
}

void SkinnedRenderer::takePose() const {
    // Each step multiplies before it adds, so the order of the bones counts too. A bone that is
    // gone counts as 0.
    std::uint64_t pose = m_sharedMesh->version();
    const auto mix = [&](std::uint64_t more) { pose = pose * 0x9E3779B97F4A7C15ull + more; };
    mix(object()->placementVersion());
    for (const Ref<SceneObject>& bone : m_bones) mix(bone ? bone->placementVersion() : 0);
    if (m_boneBuffer && pose == m_pose) return;
    m_pose = pose;

    std::vector<Matrix4> bones(mostBones);
    std::optional<Bounds> all;
    for (std::size_t i = 0; i < std::min({m_sharedMesh->bindPoses.size(), m_bones.size(), bones.size()}); ++i) {
        bones[i] = moved(int(i));
        // A bent point is a weighted mean of where its bones put it, so a box around the whole
        // mesh as moved by each of them also holds the mixtures.
        const Bounds bent = bones[i] * m_sharedMesh->bounds();
        all = all ? all->with(bent) : bent;
    }
    m_bounds = all.value_or(m_sharedMesh->bounds());
    // A matrix takes four elements of 16 bytes: 200 * 4 * 16 = 12800 bytes, as much as is written
    // below.
    if (!m_boneBuffer) m_boneBuffer = makeAsset<GpuBuffer>(mostBones * 4, 16, GpuBuffer::Use::constant);
    m_boneBuffer->setBytes({reinterpret_cast<const std::uint8_t*>(bones.data()), bones.size() * sizeof bones[0]});
}

const PropertyBlock& SkinnedRenderer::values() const {
    if (!m_sharedMesh || m_sharedMesh->bindPoses.empty()) return block();
    takePose();
    // The copy holds the buffer itself, whose bytes takePose() replaces in place, so a new pose
    // needs no new copy; a new block does.
    if (m_blockVersion != block().version()) {
        m_blockVersion = block().version();
        m_values = block();
        m_values.set("_BoneBuffer", m_boneBuffer);
    }
    return m_values;
}

Bounds SkinnedRenderer::bounds() const {
    if (!m_sharedMesh || m_sharedMesh->bindPoses.empty()) return MeshRenderer::bounds();
    takePose();
    return object()->localToWorld() * m_bounds;
}

// Its bones move by themselves: each picture asks anew.
void SkinnedRenderer::refresh(RendererEntry& entry) const {
    // The base fills the entry as for a stiff mesh, so bounds, group and record are replaced
    // afterwards.
    MeshRenderer::refresh(entry);
    entry.bounds = bounds();
    entry.group = nullptr;
    entry.record = 0;
}

} // namespace stage
