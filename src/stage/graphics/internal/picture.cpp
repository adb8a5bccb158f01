/*
 * Gathers what one camera or shadow map sees and hands it on for drawing in runs of like things.
 * Making a Picture does the gathering: it walks the renderer table, then the draws asked for by
 * themselves, puts what it finds into m_items under its group, and has these arranged into m_runs.
 * Each draw() then walks the runs for one part. Groups and renderers carry the number of the last
 * picture that met them, which tells whether this one has to prepare them. Groups, parts and
 * records are held until the picture goes, since the runs still refer to them.
 */
#include "stage/graphics/internal/picture.h"
#include "stage/graphics/additional_data.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/frame_draws.h"
#include "stage/graphics/internal/frame_counting.h"
#include "stage/graphics/lod_group.h"
#include "stage/scene/scene_object.h"
#include <algorithm>

namespace stage {
namespace {

// Numbers begin at 1, so the 0 that m_levelsChosen starts with matches no picture.
std::uint32_t newestPicture = 0;
// Emptied lists of pictures that are gone, to be filled again. A picture may be made while another
// one is gathering, so there can be several.
std::vector<DrawItems> spareItems;

// Those that are on, by number.
std::vector<int> passesFor(Picture::Part part, const Material& material) {
    std::vector<int> passes;
    for (int pass = 0; pass < material.passCount(); ++pass) {
        const std::string& name = material.shader()->passes[pass].name;
        // A pass with neither name serves the opaque and the transparent part alike, because for
        // these both comparisons below come to false == false.
        const bool shadow = name == "shadow", depth = name == "depth";
        if (shadow == (part == Picture::Part::shadow) && depth == (part == Picture::Part::depth) &&
            material.passOn(name))
            passes.push_back(pass);
    }
    return passes;
}

// What fades hides what lies behind it all the same. Glass does not.
bool fades(const Material& material) {
    static const PropertyId depthWrite = "_ZWrite";
    return material.queue() > lastOpaqueQueue && material.number(depthWrite) != 0;
}

// A thing that fades, in several parts: people have a head and a body.
bool fadeTogether(const DrawRun& a, const DrawRun& b) { return a.fades && b.fades && a.depth == b.depth; }

} // namespace

RendererTable& RendererTable::instance() {
    static RendererTable table;
    return table;
}
std::vector<LodGroup*>& lodGroups() {
    static std::vector<LodGroup*> all;
    return all;
}

Picture::Picture(const Look& look) : m_look(look), m_number(++newestPicture) {
    if (!spareItems.empty()) {
        m_items = std::move(spareItems.back());
        spareItems.pop_back();
    }
    // A camera without this component keeps its thin shadows; only an explicit Off takes them
    // away.
    const auto camera = look.camera->object()->component<CameraAdditionalData>();
    m_thinShadows = !camera || camera->m_TransparentShadow != CameraAdditionalData::TransparentShadow::Off;
    collect();
    m_runs = arrange(m_items);
}

Picture::~Picture() {
    // Cleared before it is put aside, so that a waiting list keeps no groups alive.
    m_items.clear();
    spareItems.push_back(std::move(m_items));
}

// Takes the point to clip space, keeps its x and y, and brings back two points there, at depth 1
// and -1. The line between them is the way of looking through that point, with or without
// perspective.
Vector3 Picture::wayAt(const Vector3& point) const {
    const Vector3 there = m_look.culling.projected(point);
    const Matrix4 back = m_look.culling.inverse();
    return normalized(back.projected({there.x, there.y, 1}) - back.projected({there.x, there.y, -1}));
}

// Stamps the renderers of each group's chosen level with this picture's number, and collect()
// passes over grouped renderers without it. A picture made in between puts its own number there,
// so the stamping is repeated whenever newestPicture has moved on.
void Picture::chooseLevels() {
    if (m_levelsChosen == newestPicture) return;
    m_levelsChosen = newestPicture;
    for (const LodGroup* group : lodGroups()) {
        // With no level to show, nothing is stamped, and the whole group stays out of the picture.
        const int level = group->levelFor(camera());
        if (level < 0) continue;
        for (const auto& renderer : group->levels()[level].renderers)
            if (renderer) renderer->m_lodPicture = m_number;
    }
}

void Picture::collect() {
    const Frustum frustum = Frustum::of(m_look.culling);
    RendererTable& table = RendererTable::instance();
    // A shadow map leaves out what casts none, a camera what is there for its shadow only.
    const auto refused = std::uint8_t(forShadows() ? ShadowCasting::off : ShadowCasting::only);
    for (std::size_t i = 0; i < table.entries.size(); ++i) {
        // The entry first, so that it can be asked for its object without waiting.
        constexpr std::size_t ahead = 24;
        if (i + 2 * ahead < table.entries.size()) __builtin_prefetch(&table.entries[i + 2 * ahead]);
        if (i + ahead < table.entries.size()) __builtin_prefetch(&table.entries[i + ahead].object->layer);

        chooseLevels(); // again, when a renderer has had another picture made
        RendererEntry& entry = table.entries[i];
        const SceneObject& object = *entry.object;
        // Keeps the shift below within the 32 bits of the mask: layer 35 counts as 3.
        const int layer = object.layer & 31;
        if (!(m_look.layers >> layer & 1) || entry.shadowCasting == refused) continue;
        if (entry.inLodGroup && entry.renderer->m_lodPicture != m_number) continue;
        // Called for its refresh of the group, once per picture, so that the version compared next
        // is the present one.
        if (entry.group) memberFor(*entry.group);
        if (!entry.group || entry.groupVersion != entry.group->version ||
            entry.placement != object.placementVersion() || entry.layer != layer) {
            entry.layer = std::uint8_t(layer);
            if (!guard("finding a renderer", [&] { entry.renderer->refresh(entry); })) continue;
        }
        if (!frustum.sees(entry.bounds)) continue;
        // Shadow maps do not count: a thing whose shadow alone is in view has not been seen.
        if (!forShadows()) table.seenNow[i] = true;
        // A record other than 0 must come with a group, which is used here without asking.
        if (entry.record) {
            add(*entry.group, entry.record, entry.bounds.center, entry.renderer);
        } else {
            const Ref<Renderer> renderer = entry.renderer; // it may add others, and move the entry
            m_asked = renderer.get();
            // Counts the parts the renderer adds during this draw. It is also the index at which
            // add() looks for the part from last time, so it has to start at 0.
            m_addedByAsked = 0;
            guard("drawing a renderer", [&] { m_asked->draw(*this); });
            // Parts beyond those added now are dropped: after five last time and three now, two
            // go. The renderer may be gone by now, hence the question.
            if (renderer) renderer->m_added.resize(m_addedByAsked);
        }
    }
    // From here on, what is added belongs to no renderer.
    m_asked = nullptr;

    for (const FrameDraw& draw : frameDraws()) {
        // A draw that names a camera goes into that camera's pictures alone; one that names none
        // goes into all whose layers have it.
        if (!(m_look.layers >> (draw.layer & 31) & 1) || (draw.camera.identity() && draw.camera.get() != m_look.camera))
            continue;
        if ((forShadows() && !draw.castsShadows) || (draw.bounds && !frustum.sees(*draw.bounds))) continue;
        collect(draw);
    }
}

// Writes records for all placements at once, then adds them one by one to one of two groups, for
// plain and for mirrored placements. Either is made when the first placement needs it. A draw
// without a mesh, or with several times, gets a group of its own that points back to the draw, and
// draw(Part) reads topology, vertices and times from there.
void Picture::collect(const FrameDraw& draw) {
    if (!draw.material || !draw.material->shader() || draw.placements.empty() || draw.times < 1) return;
    const auto groupOf = [&](bool mirrored) {
        const DrawGroup::Kind kind{draw.mesh.get(), draw.subMesh, draw.material.get(), 0, mirrored, false};
        const Shader* shader = draw.material->shader().get();
        return draw.mesh && draw.times == 1 ? DrawGroup::of(kind, draw.mesh, draw.material, draw.block)
                                            : std::make_shared<DrawGroup>(DrawGroup::Key{kind, shader}, draw.mesh,
                                                                          draw.material, draw.block, &draw);
    };
    // Without a mesh this is the origin, so the depth is measured at the placement itself.
    const Vector3 middle = draw.mesh ? draw.mesh->bounds().center : Vector3();
    Passing& kept = m_passing.emplace_back();
    kept.records = InstanceRecords(*draw.material, draw.block, draw.placements, {draw.layer, 0, draw.receivesShadows});
    for (int i = 0; i < kept.records.count(); ++i) {
        const bool mirrored = draw.placements[i].mirrors();
        if (!kept.groups[mirrored]) kept.groups[mirrored] = groupOf(mirrored);
        add(*kept.groups[mirrored], kept.records.at(i), draw.placements[i].point(middle), nullptr);
    }
}

// At the first meeting in this picture the group is refreshed and gets a place in the member list,
// even when it has nothing to show, so that this is not asked again. If another picture has
// stamped the group since, it gets a second place here; items with the first one stay right. The
// pointer holds only until the next member is added.
DrawItems::Member* Picture::memberFor(DrawGroup& group) {
    if (group.picture != m_number) {
        group.picture = m_number;
        group.place = std::uint32_t(m_items.members.size());
        const bool shown = group.refresh();
        m_items.members.push_back(
            {group.shared_from_this(), shown ? group.material->queue() : 0, shown, shown && fades(*group.material)});
    }
    DrawItems::Member& member = m_items.members[group.place];
    return member.shown ? &member : nullptr;
}

void Picture::add(DrawGroup& group, std::uint32_t record, const Vector3& center, const Renderer* renderer) {
    DrawItems::Member* member = memberFor(group);
    if (!member) return;
    const auto depthOf = [this](const Vector3& point) {
        const float depth = dot(m_look.depth.xyz(), point) + m_look.depth.w;
        // Only NaN differs from itself. It compares as false with all numbers, so it could not be
        // put in order.
        return depth == depth ? depth : 0; // games choose positions, and some are no numbers
    };
    // Opaque things are counted by group, with the nearest depth of each. Transparent ones keep a
    // depth of their own, moved by the renderer's bias: a depth of 15 and a bias of 2 sort as 17.
    if (member->queue <= lastOpaqueQueue) {
        const float depth = depthOf(center);
        ++member->count;
        member->nearest = std::min(member->nearest, depth);
        m_items.opaque.push_back({group.place, record, depth});
    } else {
        const float depth = renderer ? depthOf(renderer->sortPoint()) + renderer->sortBias() : depthOf(center);
        m_items.transparent.push_back({group.place, record, depth});
    }
}

// The long road, for things that have no lasting record. The part that the asked renderer added at
// the same index last time is written over if it still fits; otherwise a new one is made.
void Picture::add(const Asset<Mesh>& mesh, int subMesh, const Asset<Material>& material, const Matrix4& placement,
                  const PropertyBlock* block) {
    if (!mesh || !material || !material->shader()) return;
    static const PropertyBlock nothing;
    const PropertyBlock& values = block ? *block : nothing;
    const Renderer* asked = m_asked;
    const DrawGroup::Kind kind{mesh.get(),          subMesh,
                               material.get(),      asked ? asked->sortingOrder() : 0,
                               placement.mirrors(), asked && asked->shadowCasting() == ShadowCasting::twoSided};
    const LitBy light =
        asked ? LitBy{asked->object()->layer, asked->lightingLayer(), asked->receivesShadows()} : LitBy();
    // Moved out, not copied, so that a count of 1 means nobody else has it. If a living picture
    // holds it in m_parts, the count is 2 and that picture's record must stay as it is.
    std::shared_ptr<DrawPart> part = asked ? std::move(asked->addedBefore(m_addedByAsked).part) : nullptr;
    // Another picture may still want it as it is.
    if (!part || part.use_count() > 1 || !part->fits(kind, values))
        part = std::make_shared<DrawPart>(DrawGroup::of(kind, mesh, material, values));
    part->write(placement, light, values);
    add(part->group(), part->record(), placement.column(3).xyz(), asked);
    if (asked) asked->addedBefore(m_addedByAsked++) = {part, placement};
    // Last, because it empties the pointer. It keeps the record until this picture is gone, even
    // if the renderer drops the part.
    m_parts.push_back(std::move(part));
}

bool Picture::readsDepth() const {
    return std::ranges::any_of(m_runs, [](const DrawRun& run) {
        const Asset<Material>& material = run.group->material;
        return run.queue > lastOpaqueQueue && material &&
               (material->keyword("SOFTPARTICLES_ON") || !material->tag("ReadsDepth").empty());
    });
}

// What cannot be seen through. Something else casts a shadow if it writes depth, as what fades does: a thinner one.
bool Picture::belongsTo(Part part, const DrawRun& run) const {
    const bool transparent = run.queue > lastOpaqueQueue;
    if (part == Part::shadow && transparent) return m_thinShadows && run.fades;
    return transparent == (part == Part::transparent);
}

void Picture::draw(Part part) const {
    std::optional<DrawCall> last;
    std::pair<const Material*, Part> known;
    std::vector<int> passes; // of the known material
    // What belongs is judged by the part being drawn, the passes by passesOf. That lets things
    // that fade go through their depth passes while the transparent part is drawn.
    const auto draw = [&](const DrawRun& run, Part passesOf) {
        const DrawGroup& group = *run.group;
        const Asset<Material>& material = group.material;
        // A pass may have given the material another shader, for which there are no records.
        if (!material || material->shader().get() != group.key.shader || !belongsTo(part, run)) return;
        // Neighbouring runs often share a material, and finding its passes compares names, so the
        // last answer is kept for as long as material and part are the same.
        if (known != std::pair<const Material*, Part>(material.get(), passesOf))
            passes = passesFor(passesOf, *material);
        known = {material.get(), passesOf};
        for (const int pass : passes) {
            if (part == Part::shadow) countedStats().shadowCasters += run.count;
            const DrawCall call{.material = *material,
                                .pass = pass,
                                .block = &group.block,
                                .mesh = group.mesh.get(),
                                .subMesh = group.key.subMesh,
                                .topology = group.once ? group.once->topology : Topology::triangles,
                                .vertices = group.once ? group.once->vertices : 0,
                                .order = run.order,
                                .records = run.count,
                                .times = group.once ? group.once->times : 1,
                                .mirrored = group.key.mirrored,
                                .twoSided = part == Part::shadow && group.key.twoSided,
                                .depthIsThere = run.fades && passesOf == Part::transparent &&
                                                !passesFor(Part::depth, *material).empty()};
            // The first call has nothing before it and binds everything; later ones are told
            // whether they bind like the one before.
            Drawing::instance().draw(call, last && call.bindsLike(*last));
            last.emplace(call);
        }
    };
    // With a head and a body that fade at the same depth, followed by glass, the order is: depth
    // of head, depth of body, head, body, glass. The body starts no depth round of its own because
    // it goes together with the run before it.
    for (std::size_t i = 0; i < m_runs.size(); ++i) {
        if (i + 1 < m_runs.size()) { // the driver's work drives all else out of the caches
            __builtin_prefetch(&m_runs[i + 1].group->key);
            __builtin_prefetch(&m_runs[i + 1].group->material);
        }
        // What fades must not show its inside: first, all of it writes its depth.
        if (part == Part::transparent && m_runs[i].fades && (i == 0 || !fadeTogether(m_runs[i - 1], m_runs[i])))
            for (std::size_t j = i; j == i || (j < m_runs.size() && fadeTogether(m_runs[i], m_runs[j])); ++j)
                draw(m_runs[j], Part::depth);
        draw(m_runs[i], part);
    }
}

} // namespace stage
