/*
 * Gathers what one camera or shadow view shows and turns it into an ordered list of instanced
 * draws. The constructor does all the collecting and arranging: renderers and frame draws that
 * pass the layer, shadow and frustum tests become items, each a group and a record number. Groups
 * are shared between pictures and carry counters for the one being built, which begin() resets on
 * first touch. Opaque items end up in one run per group, transparent ones in runs of neighbours
 * after sorting by depth. draw() then replays the runs for a kind of pass and a range of queues,
 * as often as it is asked.
 */
#include "stage/graphics/picture.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/frame_counting.h"
#include "stage/graphics/frame_draws.h"
#include "stage/graphics/lod_group.h"
#include "stage/scene/scene_object.h"
#include <algorithm>
#include <unordered_map>

namespace stage {
namespace {

constexpr int lastOpaqueQueue = 2500;

struct KeyHash {
    std::size_t operator()(const DrawGroup::Key& key) const {
        const auto mix = [](std::size_t a, std::size_t b) { return (a ^ b) * 0x9E3779B97F4A7C15ull; };
        const std::size_t rest = std::size_t(key.subMesh) << 32 ^ std::size_t(key.sortingOrder) << 2 ^
                                 std::size_t(key.mirrored) << 1 ^ std::size_t(key.twoSided) ^
                                 std::size_t(key.repeat) << 48;
        const std::size_t hash = mix(mix(std::size_t(key.mesh), std::size_t(key.material)), rest);
        // Multiplying carries differences upwards only, so the high half is folded back into the
        // low bits.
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
        // A uniform is shared by the whole instanced draw, so a block that sets a property which
        // is not per instance needs a group of its own.
        return property.perInstance || block.own(property.id).slots.empty();
    });
}

// Groups and renderers are stamped with a picture's number, so a new picture makes the old stamps
// stale without visiting them. The first picture is 1.
std::uint32_t lastPicture = 0;

} // namespace

RendererTable& RendererTable::instance() {
    static RendererTable table;
    return table;
}
std::vector<LodGroup*>& lodGroups() {
    static std::vector<LodGroup*> all;
    return all;
}

// Groups

DrawGroup::~DrawGroup() {
    // Groups with a block of their own were never entered in the map; erasing by their key would
    // remove a shared group that has the same one.
    if (!block) groups().erase(key);
}

std::shared_ptr<DrawGroup> DrawGroup::of(const Key& key, const Asset<Mesh>& mesh, const Asset<Material>& material,
                                         const PropertyBlock& block) {
    if (!block.empty() && material && material->shader() && !fitsInstances(block, *material->shader()))
        return std::make_shared<DrawGroup>(key, mesh, material, std::make_unique<PropertyBlock>(block));
    // The map only finds groups and does not keep them alive. An entry that is new or has expired
    // gives null from lock() and is filled again.
    std::weak_ptr<DrawGroup>& known = groups()[key];
    std::shared_ptr<DrawGroup> group = known.lock();
    if (!group) known = group = std::make_shared<DrawGroup>(key, mesh, material);
    return group;
}

// A group with its own block takes no other values, not even empty ones. While there is no shader,
// other groups take anything, as in of().
bool DrawGroup::takes(const PropertyBlock& values) const {
    return !block && (values.empty() || !shader || fitsInstances(values, *shader));
}

void DrawGroup::refresh() {
    const bool shown = material && (mesh || once);
    const Shader* now = shown ? material->shader().get() : nullptr;
    values = now ? &MaterialValues::of(*material) : nullptr;
    const std::uint64_t valuesNow = values ? values->version : 0;
    const std::uint32_t meshNow = mesh ? mesh->version() : 0;
    // Whoever wrote records for this group compares this number with the one remembered, and so
    // learns that shader, material values or mesh have changed since.
    if (now != shader || valuesNow != valuesVersion || meshNow != meshVersion) ++version;
    shader = now;
    valuesVersion = valuesNow;
    meshVersion = meshNow;
    queue = shown ? material->queue() : 0;
}

DrawPart::DrawPart(std::shared_ptr<DrawGroup> of) : group(std::move(of)) {
    group->refresh();
    shader = group->shader;
    if (shader) record = InstanceRecords(*group->material, 1);
}

void DrawPart::write(const Matrix4& placement, LitBy light, const PropertyBlock& block) {
    // Noted even without a shader, so that the part counts as up to date until the group changes
    // again.
    groupVersion = group->version;
    if (!shader) return;
    if (block.empty()) return record.write(0, placement, light, group->values->instance);
    // Copies, because overlay() writes the block's values over the material's. Only the instance
    // values go into the record; a block's uniforms reach the draw through group.block.
    std::vector<Vector4> uniforms = group->values->uniforms, values = group->values->instance;
    overlay(*shader, block, uniforms, values);
    record.write(0, placement, light, values);
}

// Collecting

std::vector<Picture::Lists> Picture::spareLists;

Picture::Picture(const Look& look) : m_look(look), m_number(++lastPicture) {
    if (!spareLists.empty()) {
        m_lists = std::move(spareLists.back());
        spareLists.pop_back();
    }
    collect();
    arrangeOpaque();
    arrangeTransparent();
}

Picture::~Picture() {
    // Clearing keeps the capacity for the next picture and lets go of the groups. The order list
    // may stay as it is, since arrangeOpaque() resizes and overwrites it.
    m_lists.opaque.clear();
    m_lists.transparent.clear();
    m_lists.groups.clear();
    spareLists.push_back(std::move(m_lists));
}

void Picture::collect() {
    const Frustum frustum = Frustum::of(m_look.culling);
    // Has to run before the table is walked: a renderer in a LOD group is skipped there unless its
    // level was stamped with this picture's number here.
    for (const LodGroup* group : lodGroups()) {
        const int level = group->levelFor(camera());
        if (level < 0) continue;
        for (const auto& renderer : group->levels()[level].renderers)
            if (renderer) renderer->m_lodPicture = m_number;
    }

    RendererTable& table = RendererTable::instance();
    const auto refused = std::uint8_t(forShadows() ? ShadowCasting::off : ShadowCasting::only);
    // Goes by index and asks for the size each time, because draw() may add renderers and move the
    // entries.
    for (std::size_t i = 0; i < table.entries.size(); ++i) {
        constexpr std::size_t ahead = 12;
        if (i + ahead < table.entries.size()) __builtin_prefetch(&table.entries[i + ahead].object->layer);

        RendererEntry& entry = table.entries[i];
        const SceneObject& object = *entry.object;
        // Keeps the shift below within 0 to 31; layer 33 counts as 1.
        const int layer = object.layer & 31;
        if (!(m_look.layers >> layer & 1) || entry.shadowCasting == refused) continue;
        if (entry.inLodGroup && entry.renderer->m_lodPicture != m_number) continue;
        // Comes before the version is compared: begin() refreshes the group once per picture, and
        // only then does a changed material or mesh show in group->version.
        if (entry.group) begin(*entry.group);
        if (!entry.group || entry.groupVersion != entry.group->version ||
            entry.placement != object.placementVersion() || entry.layer != layer) {
            entry.layer = std::uint8_t(layer);
            if (!guard("finding a renderer", [&] { entry.renderer->refresh(entry); })) continue;
        }
        if (!frustum.sees(entry.bounds)) continue;
        if (!forShadows()) table.seenNow[i] = true;
        if (entry.record) {
            add(*entry.group, entry.record, entry.bounds.center, entry.renderer);
        } else {
            const Renderer& renderer = *entry.renderer; // it may add others, and move the entry
            // Lets add() take sorting order, lighting and shadow settings from the renderer that
            // is drawing. Cleared after the loop, so that nothing later is credited to the last
            // one.
            m_asked = &renderer;
            guard("drawing a renderer", [&] { renderer.draw(*this); });
        }
    }
    m_asked = nullptr;

    for (const FrameDraw& draw : frameDraws()) {
        if (!(m_look.layers >> (draw.layer & 31) & 1) || (draw.camera.identity() && draw.camera.get() != m_look.camera))
            continue;
        if ((forShadows() && !draw.castsShadows) || (draw.bounds && !frustum.sees(*draw.bounds))) continue;
        collect(draw);
    }
}

void Picture::collect(const FrameDraw& draw) {
    if (!draw.material || !draw.material->shader() || draw.placements.empty()) return;
    const DrawGroup::Key key{
        draw.mesh.get(), draw.subMesh, draw.material.get(), 0, draw.placements[0].mirrors(), false};
    Passing& kept = m_passing.emplace_back();
    // A mesh drawn once can share a group with renderers. Other draws take topology, vertex count
    // or repetitions from the draw itself, so they get a group outside the map, marked by a block
    // even if that is empty. Such a group points to the draw, which must stay in place until the
    // picture has been drawn.
    kept.group = draw.mesh && draw.times == 1
                     ? DrawGroup::of(key, draw.mesh, draw.material, draw.block)
                     : std::make_shared<DrawGroup>(key, draw.mesh, draw.material,
                                                   std::make_unique<PropertyBlock>(draw.block), &draw);
    kept.records = InstanceRecords(*draw.material, draw.block, draw.placements, {draw.layer, 0, draw.receivesShadows});
    for (int i = 0; i < kept.records.count(); ++i)
        add(*kept.group, kept.records.at(i), draw.placements[i].column(3).xyz(), nullptr);
}

bool Picture::begin(DrawGroup& group) {
    if (group.picture == m_number) return group.shader;
    group.picture = m_number;
    group.count = 0;
    group.nearest = infinity;
    group.refresh();
    // Items and runs hold plain pointers; this list keeps their groups alive as long as the
    // picture. Groups without a shader stay out, and add() drops their items.
    if (group.shader) m_lists.groups.push_back(group.shared_from_this());
    return group.shader;
}

void Picture::add(DrawGroup& group, std::uint32_t record, const Vector3& center, const Renderer* renderer) {
    if (!begin(group)) return;
    // The depth is a plane equation: with (0, 0, 1, -5), a point at z = 8 has depth 3.
    const auto depthOf = [this](const Vector3& point) { return dot(m_look.depth.xyz(), point) + m_look.depth.w; };
    ++group.count;
    if (group.queue <= lastOpaqueQueue) {
        const float depth = depthOf(center);
        group.nearest = std::min(group.nearest, depth);
        m_lists.opaque.push_back({&group, record, depth});
    } else {
        const float depth = renderer ? depthOf(renderer->sortPoint()) + renderer->sortBias() : depthOf(center);
        m_lists.transparent.push_back({&group, record, depth});
    }
}

void Picture::add(const Asset<Mesh>& mesh, int subMesh, const Asset<Material>& material, const Matrix4& placement,
                  const PropertyBlock* block) {
    if (!mesh || !material || !material->shader()) return;
    static const PropertyBlock nothing;
    const PropertyBlock& values = block ? *block : nothing;
    const Renderer* asked = m_asked;
    const DrawGroup::Key key{mesh.get(),          subMesh,
                             material.get(),      asked ? asked->sortingOrder() : 0,
                             placement.mirrors(), asked && asked->shadowCasting() == ShadowCasting::twoSided};
    const LitBy light =
        asked ? LitBy{asked->object()->layer, asked->lightingLayer(), asked->receivesShadows()} : LitBy();
    Passing& kept = m_passing.emplace_back(Passing{DrawGroup::of(key, mesh, material, values),
                                                   InstanceRecords(*material, values, {&placement, 1}, light)});
    add(*kept.group, kept.records.at(0), placement.column(3).xyz(), asked);
}

// Arranging

void Picture::addRun(DrawGroup& group, int count) {
    // group.order is the place for the next record number, and the caller must write exactly count
    // of them. Count and piece are stored in the run because the group's own fields are
    // overwritten by its next run or picture.
    const StreamBuffer::Piece order = StreamBuffer::instance().take(count * sizeof(std::uint32_t));
    group.order = reinterpret_cast<std::uint32_t*>(order.memory);
    m_runs.push_back({&group, count, order});
}

void Picture::arrangeOpaque() {
    std::stable_sort(m_lists.groups.begin(), m_lists.groups.end(), [](const auto& a, const auto& b) {
        return std::tie(a->queue, a->key.sortingOrder, a->key.repeat, a->nearest) <
               std::tie(b->queue, b->key.sortingOrder, b->key.repeat, b->nearest);
    });
    for (const auto& group : m_lists.groups)
        if (group->count && group->queue <= lastOpaqueQueue) addRun(*group, group->count);

    // Front to back as far as it pays: by a few hundred steps of depth.
    constexpr int steps = 256;
    float near = infinity, far = -infinity;
    for (const Item& item : m_lists.opaque) {
        near = std::min(near, item.depth);
        far = std::max(far, item.depth);
    }
    // Stretches the depths over the steps: from 2 to 12 the scale is 25.5, so depth 7 falls into
    // step 127 and 12 into 255. With no items, or all at one depth, it is 0 and nothing is divided
    // by zero.
    const float scale = far > near ? (steps - 1) / (far - near) : 0;
    const auto stepOf = [&](const Item& item) { return std::size_t(int((item.depth - near) * scale)) % steps; };
    std::uint32_t starts[steps + 1] = {};
    // A counting sort. Counts are stored one place further on, so that after summing up, starts[s]
    // is where step s begins: counts of 2, 0 and 3 give 0, 2, 2, 5. Each placed item moves its
    // start along, which keeps equal steps in the order of collecting.
    for (const Item& item : m_lists.opaque) ++starts[stepOf(item) + 1];
    for (int i = 0; i < steps; ++i) starts[i + 1] += starts[i];
    m_lists.order.resize(m_lists.opaque.size());
    for (std::uint32_t i = 0; i < m_lists.order.size(); ++i) m_lists.order[starts[stepOf(m_lists.opaque[i])]++] = i;
    // One walk deals the records out to all groups, so each run is front to back within itself.
    for (const std::uint32_t i : m_lists.order) {
        const Item& item = m_lists.opaque[i];
        *item.group->order++ = item.record;
    }
}

void Picture::arrangeTransparent() {
    auto& items = m_lists.transparent;
    // Depths are compared crosswise, b before a, to put the farthest first within a queue and
    // sorting order.
    std::stable_sort(items.begin(), items.end(), [](const Item& a, const Item& b) {
        return std::tie(a.group->queue, a.group->key.sortingOrder, b.depth) <
               std::tie(b.group->queue, b.group->key.sortingOrder, a.depth);
    });
    for (std::size_t start = 0, end; start < items.size(); start = end) {
        DrawGroup& group = *items[start].group;
        // Only neighbours share a run, since joining across another group would break the depth
        // order: A A B A becomes three runs.
        for (end = start; end < items.size() && items[end].group == &group;) ++end;
        addRun(group, int(end - start));
        for (std::size_t i = start; i < end; ++i) *group.order++ = items[i].record;
    }
}

void Picture::draw(Passes passes, int firstQueue, int lastQueue) const {
    for (const Run& run : m_runs) {
        const DrawGroup& group = *run.group;
        if (group.queue < firstQueue || group.queue > lastQueue) continue;
        for (int pass = 0; pass < group.material->passCount(); ++pass) {
            const std::string& name = group.shader->passes[pass].name;
            // A pass with any other name counts as a surface pass.
            const Passes kind = name == "shadow" ? Passes::shadow : name == "depth" ? Passes::depth : Passes::surface;
            if (kind != passes || !group.material->passOn(name)) continue;
            if (passes == Passes::shadow) countedStats().shadowCasters += run.count;
            Drawing::instance().draw({.material = *group.material,
                                      .pass = pass,
                                      .block = group.block.get(),
                                      .mesh = group.mesh.get(),
                                      .subMesh = group.key.subMesh,
                                      .topology = group.once ? group.once->topology : Topology::triangles,
                                      .vertices = group.once ? group.once->vertices : 0,
                                      .order = run.order,
                                      .records = run.count,
                                      .times = group.once ? group.once->times : 1,
                                      .mirrored = group.key.mirrored,
                                      .twoSided = passes == Passes::shadow && group.key.twoSided});
        }
    }
}

} // namespace stage
