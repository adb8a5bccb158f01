/*
 * Fills boxes of cells with numbered types, hands the result to the renderer, and answers what a
 * box holds or which cell a ray meets. Types come first: solid, piece and joined put them into
 * m_types, and their index there is the number that fill writes into cells. Fill writes to two
 * maps, m_map with what is new since the last show and m_all with everything, which hold and meets
 * read. Show attaches m_map and keeps it as m_shown, so the next fill starts a new one.
 */
#include "native/engine/builders/spots.h"
#include "native/engine/builders/spot_shapes.h"
#include "native/engine/builders/voxels.h"
#include <utility>

namespace standin {

namespace {
constexpr FFiVector3_byte chunk{16, 16, 16};
}

Spots& spots(World& world, int width, int height) {
    // Both callbacks share ownership of the map, so the reference returned is good only while the
    // world keeps one of them.
    const auto map = std::make_shared<Spots>(world, width, height);
    world.other(
        kType_cVoxelMapObject, kType_sVoxelMapComponent, "map", [map] { map->show(); }, [map] { map->release(); });
    return *map;
}

Spots::Spots(World& world, int width, int height) : m_world(world), m_width(width), m_height(height) {}
Spots::~Spots() {
    for (const voxel_core::Map map : {m_shown, m_map, m_all}) voxel_core::free_voxel_map(map);
}

const Resource* Spots::add(MeshLevel shape) {
    Resource& mesh = m_world.mesh({{std::move(shape)}, {}});
    m_world.engine().set(mesh.object, "_isPlatformReadable", true);
    return &mesh;
}

int Spots::solid(std::string name, const SpotLook& look) {
    constexpr std::string_view set = "Simple20";
    // The first solid type makes the corner meshes and later ones share them. Masks 0 and 255, all
    // empty and all full, have no surface, and a mask for which the set names another piece gets
    // no mesh.
    if (m_corners.empty())
        for (int pattern = 1; pattern < 255; ++pattern)
            if (voxel_core::cornerSet(set)[std::size_t(pattern)].piece == pattern)
                m_corners.emplace_back(pattern, add(cornerPiece(unsigned(pattern))));
    Type type{std::move(name), "\"Corner\": \"" + std::string(set) + '"', eVoxelSpotDefinitionType::CORNER, {}};
    for (const auto& [number, shape] : m_corners)
        type.meshes.push_back({"corner_" + std::to_string(number), {{shape, look}}});
    m_types.push_back(std::move(type));
    return int(m_types.size()) - 1;
}

int Spots::piece(std::string name, CenterType kind, std::vector<SpotVariant> variants) {
    std::vector<Mesh> meshes;
    for (auto& [subtype, parts] : variants)
        meshes.push_back(mesh(subtype ? std::string("piece_0_") + subtype : "piece_0", std::move(parts)));
    return add(std::move(name), kind, std::move(meshes));
}

// Calls shape once for each value that centerPieces lists for this kind; sides 5 would give the
// mesh piece_5.
int Spots::joined(std::string name, CenterType kind, const std::function<SpotParts(int sides)>& shape) {
    std::vector<Mesh> meshes;
    for (const int sides : voxel_core::centerPieces(int(kind)))
        meshes.push_back(mesh("piece_" + std::to_string(sides), shape(sides)));
    return add(std::move(name), kind, std::move(meshes));
}

Spots::Mesh Spots::mesh(std::string name, SpotParts parts) {
    Mesh mesh{std::move(name), {}};
    for (auto& [shape, look] : parts) mesh.parts.push_back({add(std::move(shape)), look});
    return mesh;
}

int Spots::add(std::string name, CenterType kind, std::vector<Mesh> meshes) {
    m_types.push_back({std::move(name), "\"Center\": \"" + std::string(centerTypeNames[int(kind)]) + '"',
                       eVoxelSpotDefinitionType::CENTER, std::move(meshes)});
    return int(m_types.size()) - 1;
}

void* Spots::api() const { return renderApi(m_world.engine()); }

// A map gets its types when it is made, so one added after the first fill is missing from m_all.
// Names go in unescaped and must hold no quote or backslash.
voxel_core::Map Spots::newMap() const {
    std::string json;
    for (const Type& type : m_types)
        json += (json.empty() ? R"([{"name": ")" : R"(, {"name": ")") + type.name + R"(", "spot_definition_type": {)" +
                type.kind + "}}";
    json += ']';
    return voxel_core::new_voxel_map(std::int16_t(m_width), std::int16_t(m_height), chunk, json.data(),
                                     unsigned(json.size()));
}
voxel_core::Map Spots::map() {
    if (!m_all) m_all = newMap();
    if (!m_map) m_map = newMap();
    return m_map;
}

// Both ends belong to the box: from 0, 0, 0 to 2, 0, 1 makes 3 * 1 * 2 = 6 cells.
void Spots::fill(int type, stage::Int3 from, stage::Int3 to, SpotDirection direction, char subtype) {
    std::vector<FFiVector3_short> spots;
    for (int y = from.y; y <= to.y; ++y)
        for (int z = from.z; z <= to.z; ++z)
            for (int x = from.x; x <= to.x; ++x) spots.push_back({std::int16_t(x), std::int16_t(y), std::int16_t(z)});
    // map() must stand first: the list is evaluated from left to right, and that call makes m_all
    // at the first fill.
    for (const voxel_core::Map each : {map(), m_all})
        voxel_core::set_voxel_map_spots(each, unsigned(spots.size()), spots.data(),
                                        std::vector(spots.size(), std::int32_t(type)).data(),
                                        std::vector(spots.size(), std::int32_t(direction)).data(),
                                        std::vector(spots.size(), std::uint8_t(subtype)).data());
}

// A box without cells counts as held. It needs an earlier fill or show, since m_all is null until
// then.
bool Spots::hold(std::initializer_list<int> types, stage::Int3 from, stage::Int3 to) const {
    for (int y = from.y; y <= to.y; ++y)
        for (int z = from.z; z <= to.z; ++z)
            for (int x = from.x; x <= to.x; ++x)
                if (std::ranges::count(
                        types, voxel_core::get_spot_type_by_spot_coord(m_all, FFiVector3_short::from({x, y, z}))) == 0)
                    return false;
    return true;
}

std::optional<stage::Int3> Spots::meets(const stage::Ray& way) const {
    constexpr float far = 1000;
    voxel_core::RaycastResult met{};
    voxel_core::raycast(m_all, &met, way.origin, way.direction, far, none, false);
    if (!met.did_impact) return {};
    return met.impact_tile_coords.ToVector3Int();
}

void Spots::tellTypes() {
    Control& engine = m_world.engine();
    const auto keep = [&](void* object) { return m_told.push_back(object), object; };
    std::vector<std::pair<SpotLook, void*>> sets; // each is made once
    const auto setOf = [&](const SpotLook& look) {
        const auto known = std::ranges::find(sets, look, &std::pair<SpotLook, void*>::first);
        if (known != sets.end()) return known->second;
        Material content{.shader = look.shader, .name = look.shader};
        if (look.seenThrough) content.srcBlend = 5, content.dstBlend = 10, content.renderQueue = 0; // the shader's
        content.parameters.push_back({"_MainColor", eMaterialParamType::kColor, record(look.color)});
        for (const auto& [name, color] : look.colors)
            content.parameters.push_back({name, eMaterialParamType::kColor, record(color)});
        if (look.texture) content.parameters.push_back({"_MainTex", eMaterialParamType::kTexture, look.texture->id});
        return sets.emplace_back(look, keep(createMaterial(engine, std::move(content)))).second;
    };
    for (int type = 0; type < int(m_types.size()); ++type) {
        std::vector<VoxelMeshConfig> configs;
        // By reference, because the config keeps only a pointer to the name; that of a copy would
        // be gone before configs is used.
        for (const Mesh& mesh : m_types[type].meshes) {
            VoxelMeshConfig& config = configs.emplace_back();
            config.spotMeshName = mesh.name.c_str();
            for (const auto& [part, look] : mesh.parts) {
                config.meshes.push_back(part->id);
                config.materials.push_back(setOf(look));
            }
        }
        void* const definition = keep(createVoxelSpotDefinition(engine, type, m_types[type].definition, configs));
        engine.callbacks().sMirelRenderApi.loadVoxelSpotDefinition(api(), definition);
    }
}

void Spots::show() {
    // Types added after this are not told until release has emptied m_told.
    if (m_told.empty()) tellTypes();
    m_world.engine().callbacks().sMirelRenderApi.attachVoxelMap(api(), map());
    // The old map is freed only after the new one is attached, so the renderer does not hold a
    // freed map. The inner exchange empties m_map, the outer one moves its map to m_shown and
    // yields the one before.
    voxel_core::free_voxel_map(std::exchange(m_shown, std::exchange(m_map, nullptr)));
}

bool Spots::isBeingBuilt() const {
    return m_world.engine().callbacks().sMirelRenderApi.getVoxelMapUpdateChunkCount(api(), m_shown) > 0;
}

// Detaches the map before destroying the definitions and materials it is drawn with. The cell maps
// themselves stay until the destructor, and a later show tells the types again.
void Spots::release() {
    m_world.engine().callbacks().sMirelRenderApi.attachVoxelMap(api(), nullptr);
    for (void* const object : m_told) m_world.engine().destroy(object);
    m_told.clear();
}

} // namespace standin
