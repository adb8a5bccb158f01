/*
 * Gathers things that can be drawn together into groups and writes their instance records.
 * `DrawGroup::of` makes a key of kind, shader and shared block values and looks it up in a table
 * of weak pointers, so a group lives only as long as somebody holds it and takes its entry out
 * when it goes. `refresh` compares mesh, material values and shader with what it saw last and
 * raises the version. `DrawPart::write` notes that version and the block's, and `current` and
 * `fits` compare with them later.
 */
#include "stage/graphics/internal/draw_group.h"
#include <algorithm>
#include <unordered_map>

namespace stage {
namespace {

struct KeyHash {
    std::size_t operator()(const DrawGroup::Key& key) const {
        const auto mix = [](std::size_t a, std::size_t b) { return (a ^ b) * 0x9E3779B97F4A7C15ull; };
        // Shifts bind tighter than ^: two-sided is bit 0, mirrored bit 1, the sorting order starts
        // at bit 2, the submesh at 32 and the repeat at 48. Where they overlap, hashes may
        // collide, which costs time only, since equality decides.
        const std::size_t rest = std::size_t(key.subMesh) << 32 ^ std::size_t(key.sortingOrder) << 2 ^
                                 std::size_t(key.mirrored) << 1 ^ std::size_t(key.twoSided) ^
                                 std::size_t(key.repeat) << 48;
        const std::size_t held = std::hash<std::string>()(key.held);
        const std::size_t hash = mix(mix(mix(std::size_t(key.mesh), std::size_t(key.material)), rest), held);
        // Multiplying carries differences upwards only; this brings the upper half down to the
        // lower bits.
        return hash ^ hash >> 32;
    }
};
using Groups = std::unordered_map<DrawGroup::Key, std::weak_ptr<DrawGroup>, KeyHash>;
Groups& groups() {
    static Groups& groups = *new Groups; // renderers may outlive statics
    return groups;
}

DrawGroup::Key keyFor(const DrawGroup::Kind& kind, const Asset<Material>& material, const PropertyBlock& block) {
    const Shader* shader = material ? material->shader().get() : nullptr;
    return {kind, shader, shader ? heldBy(block, *shader) : ""};
}

// A merged mesh has as many parts as the longest list with an entry for each. Games send such lists: those of far more
// entries than meshes have parts are cut.
std::size_t partsIn(const PropertyBlock& block, const Shader& shader) {
    constexpr std::size_t most = 65536;
    std::size_t parts = 1;
    if (block.hasLists())
        for (const ShaderProperty& property : shader.properties)
            if (property.perInstance) parts = std::max(parts, block.own(property.id).slots.size());
    return std::min(parts, most);
}

} // namespace

std::string heldBy(const PropertyBlock& block, const Shader& shader) {
    std::string held;
    if (block.empty()) return held;
    const auto add = [&held](const void* bytes, std::size_t size) {
        held.append(static_cast<const char*>(bytes), size);
    };
    for (const ShaderProperty& property : shader.properties) {
        // These go into each record, so things that differ in them can still share a group.
        if (property.perInstance) continue;
        const auto [slots, color] = block.own(property.id);
        if (slots.empty()) continue;
        // Number and kind go before the values, so that the same values under another property
        // give other bytes.
        const int head[] = {property.id.number(), color};
        add(head, sizeof head);
        add(slots.data(), slots.size_bytes());
    }
    block.eachAsset([&](PropertyId id, std::size_t asset) {
        const std::size_t both[] = {std::size_t(id.number()), asset};
        add(both, sizeof both);
    });
    return held;
}

std::shared_ptr<DrawGroup> DrawGroup::of(const Kind& kind, const Asset<Mesh>& mesh, const Asset<Material>& material,
                                         const PropertyBlock& block) {
    const Key key = keyFor(kind, material, block);
    std::weak_ptr<DrawGroup>& known = groups()[key];
    std::shared_ptr<DrawGroup> group = known.lock();
    // A new entry and one whose group has died look the same here: both lock to nothing. The block
    // is kept only if the key has bytes of it, since these may hold addresses of assets that must
    // stay alive as long as the key.
    if (!group)
        known = group = std::make_shared<DrawGroup>(key, mesh, material, key.held.empty() ? PropertyBlock() : block);
    return group;
}

DrawGroup::~DrawGroup() {
    // A group made for one picture is not in the table, and must not remove another's entry with
    // an equal key.
    if (!once) groups().erase(key);
}

bool DrawGroup::refresh() {
    const bool shown = material && (mesh || once);
    const Shader* shader = shown ? material->shader().get() : nullptr;
    values = shader ? &MaterialValues::of(*material) : nullptr;
    const std::uint64_t valuesVersion = values ? values->version : 0;
    const std::uint32_t meshVersion = mesh ? mesh->version() : 0;
    // A new group has seen no shader, so its first refresh with one raises the version to 1. A
    // part that was never written has 0 and so does not count as current.
    if (shader != m_shader || valuesVersion != m_valuesVersion || meshVersion != m_meshVersion) ++version;
    m_shader = shader;
    m_valuesVersion = valuesVersion;
    m_meshVersion = meshVersion;
    // After a change of shader this is false even if there is something to draw: the records have
    // room for the key's shader only.
    return shader && shader == key.shader;
}

DrawPart::DrawPart(std::shared_ptr<DrawGroup> group) : m_group(std::move(group)) {
    if (m_group->key.shader) m_record = InstanceRecords(*m_group->material, 1);
}

bool DrawPart::current() const {
    m_group->refresh();
    return groupVersion == m_group->version;
}

bool DrawPart::fits(const DrawGroup::Kind& kind, const PropertyBlock& block) const {
    const DrawGroup::Key& key = m_group->key;
    const Asset<Material>& material = m_group->material;
    // Comparing the whole key means collecting the block's bytes again, so that is done only when
    // the block has changed.
    if (block.version() != m_blockVersion) return key == keyFor(kind, material, block);
    return static_cast<const DrawGroup::Kind&>(key) == kind &&
           key.shader == (material ? material->shader().get() : nullptr);
}

void DrawPart::write(const Matrix4& placement, LitBy light, const PropertyBlock& block,
                     std::span<const Matrix4> parts) {
    const bool shown = m_group->refresh();
    // Noted even if nothing is drawn, or the part would look out of date until the next change.
    groupVersion = m_group->version;
    m_blockVersion = block.version();
    if (!shown) return;
    const Shader& shader = *m_group->key.shader;
    const ShaderValues& under = *m_group->values;
    const std::size_t count = std::max(parts.size(), partsIn(block, shader));
    if (m_record.count() != int(count)) m_record = InstanceRecords(*m_group->material, int(count));
    if (count > 1 || !parts.empty()) {
        std::vector<Matrix4> placements(count, placement);
        // Records beyond the parts keep the plain placement: 3 parts with a list of 5 entries give
        // 5 records, the last two without a part's own placement.
        for (std::size_t i = 0; i < parts.size(); ++i) placements[i] = placement * parts[i];
        return m_record.write(*m_group->material, block, placements, light, true);
    }
    if (block.empty()) return m_record.write(0, placement, light, under.instance);
    // Copies, since the group's values belong to the material and serve its other users too.
    std::vector<Vector4> uniforms = under.uniforms, values = under.instance;
    overlay(shader, block, uniforms, values);
    m_record.write(0, placement, light, values);
}

} // namespace stage
