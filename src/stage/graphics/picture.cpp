#include "stage/graphics/picture.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/frame_draws.h"
#include "stage/graphics/lod_group.h"
#include "stage/scene/scene_object.h"
#include <algorithm>
#include <bit>
#include <unordered_map>

namespace stage {
namespace {

constexpr int lastOpaqueQueue = 2500;

struct KeyHash {
    std::size_t operator()(const DrawGroup::Key& key) const {
        const auto mix = [](std::size_t a, std::size_t b) { return (a ^ b) * 0x9E3779B97F4A7C15ull; };
        const std::size_t rest = std::size_t(key.subMesh) << 32 ^ std::size_t(key.sortingOrder) << 2 ^
                                 std::size_t(key.mirrored) << 1 ^ std::size_t(key.twoSided);
        const std::size_t hash = mix(mix(std::size_t(key.mesh), std::size_t(key.material)), rest);
        return hash ^ hash >> 32;
    }
};
using Groups = std::unordered_map<DrawGroup::Key, std::weak_ptr<DrawGroup>, KeyHash>;
Groups& groups() {
    static Groups& groups = *new Groups; // renderers may outlive statics
    return groups;
}

// Whether all that the block says of the shader can differ by instance.
bool fitsInstances(const PropertyBlock& block, const Shader& shader) {
    if (!block.onlyNumbers()) return false;
    return std::all_of(shader.properties.begin(), shader.properties.end(), [&](const ShaderProperty& property) {
        return property.perInstance || block.own(property.id).slots.empty();
    });
}

std::uint32_t lastPicture = 0;

} // namespace

std::vector<Renderer*>& renderers() {
    static std::vector<Renderer*> all;
    return all;
}
std::vector<LodGroup*>& lodGroups() {
    static std::vector<LodGroup*> all;
    return all;
}

DrawGroup::~DrawGroup() {
    if (!block) groups().erase(key);
}

DrawPart DrawPart::of(const Asset<Mesh>& mesh, int subMesh, const Asset<Material>& material, const PropertyBlock& block,
                      int sortingOrder, bool mirrored, bool twoSided) {
    const DrawGroup::Key key{mesh.get(), subMesh, material.get(), sortingOrder, mirrored, twoSided};
    const Shader* shader = material ? material->shader().get() : nullptr;
    DrawPart part;
    part.hasBlock = !block.empty();
    part.shader = shader;
    if (part.hasBlock && shader && !fitsInstances(block, *shader)) {
        part.group = std::make_shared<DrawGroup>(key, mesh, material, std::make_unique<PropertyBlock>(block));
        return part;
    }
    std::weak_ptr<DrawGroup>& known = groups()[key];
    part.group = known.lock();
    if (!part.group) known = part.group = std::make_shared<DrawGroup>(key, mesh, material);
    return part;
}

// Collecting

Picture::Picture(const Look& look) : m_look(look), m_number(++lastPicture) {
    collect();
    arrangeOpaque();
    arrangeTransparent();
}

void Picture::collect() {
    const Frustum frustum = Frustum::of(m_look.culling);
    for (const LodGroup* group : lodGroups()) {
        const int level = group->levelFor(camera());
        if (level < 0) continue;
        for (const auto& renderer : group->levels()[level].renderers)
            if (renderer) renderer->m_lodPicture = m_number;
    }
    for (Renderer* renderer : renderers()) {
        const int layer = renderer->m_sceneObject->layer & 31;
        if (!(m_look.layers >> layer & 1)) continue;
        if (renderer->m_lodGroups && renderer->m_lodPicture != m_number) continue;
        if (renderer->shadowCasting == (forShadows() ? ShadowCasting::off : ShadowCasting::only)) continue;
        if (!frustum.sees(renderer->bounds())) continue;
        if (!forShadows()) renderer->m_seenNow = true;

        m_lights = m_look.lightsOfLayer[layer] & m_look.lightsOfLightingLayer[renderer->m_lightingLayer];
        if (renderer->receivesShadows) m_lights |= ViewConstants::receivesShadows;
        m_sortingOrder = renderer->sortingOrder;
        m_twoSided = renderer->shadowCasting == ShadowCasting::twoSided;
        renderer->draw(*this);
    }
    m_sortingOrder = 0;
    m_twoSided = false;
    for (const FrameDraw& draw : frameDraws()) {
        const int layer = draw.layer & 31;
        if (!(m_look.layers >> layer & 1) || (draw.camera && draw.camera.get() != m_look.camera)) continue;
        if ((forShadows() && !draw.castsShadows) || (draw.bounds && !frustum.sees(*draw.bounds))) continue;
        m_lights = m_look.lightsOfLayer[layer] & m_look.lightsOfLightingLayer[0];
        if (draw.receivesShadows) m_lights |= ViewConstants::receivesShadows;
        add(draw);
    }
}

void Picture::add(const FrameDraw& draw) {
    if (!draw.material || !draw.material->shader() || draw.placements.empty()) return;
    if (draw.mesh && draw.placements.size() == 1 && draw.times == 1)
        return add(draw.mesh, draw.subMesh, draw.material, draw.placements[0], &draw.block);

    Passing& kept = m_passing.emplace_back(Passing{{}, draw.placements[0], draw.block});
    const DrawGroup::Key key{draw.mesh.get(), draw.subMesh, draw.material.get(), 0, kept.placement.mirrors(), false};
    kept.part.group =
        std::make_shared<DrawGroup>(key, draw.mesh, draw.material, std::make_unique<PropertyBlock>(draw.block), &draw,
                                    Instances::of(*draw.material, &draw.block, draw.placements, m_lights));
    kept.part.group->instances.count *= draw.times;
    add(kept.part, kept.placement, kept.block);
}

void Picture::begin(DrawGroup& group) {
    group.picture = m_number;
    group.count = 0;
    group.nearest = infinity;
    const bool shown = group.material && (group.mesh || group.once);
    group.shader = shown ? group.material->shader().get() : nullptr;
    if (!group.shader) return;
    group.values = &MaterialValues::of(*group.material);
    group.queue = group.material->queue();
    if (group.queue <= lastOpaqueQueue) m_groups.push_back(&group);
}

void Picture::add(DrawPart& part, const Matrix4& placement, const PropertyBlock& block) {
    if (part.group->picture != m_number) begin(*part.group);
    if (!part.group->shader) return;
    if (part.hasBlock) {
        if (part.shader != part.group->shader) {
            const DrawGroup& old = *part.group;
            part = DrawPart::of(old.mesh, old.key.subMesh, old.material, block, old.key.sortingOrder, old.key.mirrored,
                                old.key.twoSided);
            if (part.group->picture != m_number) begin(*part.group);
        }
        const ShaderValues& under = *part.group->values;
        if (part.version != under.version) {
            part.version = under.version;
            std::vector<Vector4> uniforms = under.uniforms;
            part.values = under.instance;
            overlay(*part.shader, block, uniforms, part.values);
        }
    }
    DrawGroup& group = *part.group;
    const Vector4& d = m_look.depth;
    const float* m = placement.at;
    const float depth = d.x * m[12] + d.y * m[13] + d.z * m[14] + d.w;
    group.nearest = std::min(group.nearest, depth);
    ++group.count;
    const Vector4* values = part.hasBlock ? part.values.data() : group.values->instance.data();
    (group.queue <= lastOpaqueQueue ? m_opaque : m_transparent)
        .push_back({&group, &placement, values, m_lights, depth});
}

void Picture::add(const Asset<Mesh>& mesh, int subMesh, const Asset<Material>& material, const Matrix4& placement,
                  const PropertyBlock* block) {
    if (!mesh || !material) return;
    Passing& kept = m_passing.emplace_back(Passing{{}, placement, block ? *block : PropertyBlock()});
    kept.part = DrawPart::of(mesh, subMesh, material, kept.block, m_sortingOrder, placement.mirrors(), m_twoSided);
    add(kept.part, kept.placement, kept.block);
}

// Arranging

// Room for the values of a run; `write` then fills it item by item.
Instances Picture::place(DrawGroup& group, int count) {
    if (group.once) return group.instances;
    Instances instances{.size = (sizeof(Matrix4) + group.values->instance.size() * sizeof(Vector4)) * count,
                        .count = count};
    instances.values = StreamBuffer::instance().take(instances.size);
    group.memory = instances.values.memory;
    return instances;
}

void Picture::write(const Item& item) {
    DrawGroup& group = *item.group;
    if (group.once) return;
    const std::size_t slots = group.values->instance.size();
    Instances::write(group.memory, *item.placement, item.lights, item.values, slots);
    group.memory += sizeof(Matrix4) + slots * sizeof(Vector4);
}

void Picture::arrangeOpaque() {
    std::sort(m_groups.begin(), m_groups.end(), [](const DrawGroup* a, const DrawGroup* b) {
        return std::tie(a->queue, a->key.sortingOrder, a->nearest) <
               std::tie(b->queue, b->key.sortingOrder, b->nearest);
    });
    for (DrawGroup* group : m_groups)
        if (group->count) m_runs.push_back({group, place(*group, group->count)});

    // Front to back as far as it pays: by a few hundred steps of depth.
    constexpr int steps = 256;
    float near = infinity, far = -infinity;
    for (const Item& item : m_opaque) {
        near = std::min(near, item.depth);
        far = std::max(far, item.depth);
    }
    const float scale = far > near ? (steps - 1) / (far - near) : 0;
    const auto stepOf = [&](const Item& item) { return toInt((item.depth - near) * scale) & (steps - 1); };
    std::array<std::uint32_t, steps + 1> starts{};
    for (const Item& item : m_opaque) ++starts[stepOf(item) + 1];
    for (int i = 0; i < steps; ++i) starts[i + 1] += starts[i];
    std::vector<std::uint32_t> order(m_opaque.size());
    for (std::uint32_t i = 0; i < order.size(); ++i) order[starts[stepOf(m_opaque[i])]++] = i;
    for (const std::uint32_t i : order) write(m_opaque[i]);
}

void Picture::arrangeTransparent() {
    std::stable_sort(m_transparent.begin(), m_transparent.end(), [](const Item& a, const Item& b) {
        return std::tie(a.group->queue, a.group->key.sortingOrder, b.depth) <
               std::tie(b.group->queue, b.group->key.sortingOrder, a.depth);
    });
    for (std::size_t start = 0, end; start < m_transparent.size(); start = end) {
        DrawGroup* group = m_transparent[start].group;
        for (end = start; end < m_transparent.size() && m_transparent[end].group == group;) ++end;
        m_runs.push_back({group, place(*group, int(end - start))});
        for (std::size_t i = start; i < end; ++i) write(m_transparent[i]);
    }
}

void Picture::draw(Passes passes, int firstQueue, int lastQueue) const {
    for (const Run& run : m_runs) {
        const DrawGroup& group = *run.group;
        if (group.queue < firstQueue || group.queue > lastQueue) continue;
        for (int pass = 0; pass < group.material->passCount(); ++pass) {
            const std::string& name = group.shader->passes[pass].name;
            const Passes kind = name == "shadow" ? Passes::shadow : name == "depth" ? Passes::depth : Passes::surface;
            if (kind != passes || !group.material->passOn(name)) continue;
            Drawing::instance().draw({.material = *group.material,
                                      .pass = pass,
                                      .block = group.block.get(),
                                      .mesh = group.mesh.get(),
                                      .subMesh = group.key.subMesh,
                                      .topology = group.once ? group.once->topology : Topology::triangles,
                                      .vertices = group.once ? group.once->vertices : 0,
                                      .instances = run.instances,
                                      .mirrored = group.key.mirrored,
                                      .twoSided = passes == Passes::shadow && group.key.twoSided});
        }
    }
}

} // namespace stage
