// What the engine shows of a game, for tests and demo worlds. A world is filled first, then shown, and each thing is a
// line that says what it is and where:
//
//     void mill(World& world) {
//         auto& tower = world.shape(ePrimitiveShape::kShapeCone, "tower", rgb(0xf3e6cf)).at({0, 3, 0}).size({3, 6, 3});
//         auto& sail = world.shape(ePrimitiveShape::kShapeBox, "sail", rgb(0x8a5a3c)).on(tower).at({0, 2, -1.6f});
//         world.eachStep = [&](float seconds) { sail.turned({0, 0, seconds * 30}); };
//     }
//
// The world is left-handed: x right, y up, z forward. Angles are degrees.
#pragma once
#include "native/engine/builders/entity.h"
#include "native/engine/builders/groups.h"
#include "native/engine/builders/material.h"
#include "native/engine/builders/mesh.h"
#include "native/engine/builders/particles.h"
#include "native/engine/builders/sound.h"
#include "native/engine/builders/terrain.h"
#include "native/engine/builders/texture.h"
#include "stage/core/maths.h"
#include <algorithm>
#include <chrono>
#include <deque>
#include <tuple>

namespace standin {

using stage::Color;
using stage::Quaternion;
using stage::Vector2;
using stage::Vector3;

constexpr Color rgb(unsigned hex) {
    return {float(hex >> 16 & 255) / 255, float(hex >> 8 & 255) / 255, float(hex & 255) / 255};
}

struct Pose {
    Vector3 place;
    Quaternion turn;
};

// A texture or a mesh.
struct Resource {
    void* object;
    int id = -1;            // once it is shown
    stage::Bounds bounds{}; // of a mesh
};

class Thing {
public:
    Thing(Control& engine, eSandboxType type, eSandboxType partType, std::string name);
    Thing(const Thing&) = delete;

    void* const entity;
    void* const part; // the component that makes it what it is

    // Counts place and turn from another thing; it then moves along.
    Thing& on(const Thing& thing);
    Thing& at(Vector3 place) { return m_pose.place = place, moved(); }
    Thing& turned(Vector3 degrees); // about z, then x, then y
    Thing& facing(Vector3 place);
    Thing& size(Vector3 size) { return m_size = size, moved(); }
    // So far above its place for a while, whoever else moves it.
    Thing& lifted(float up) { return m_lift = up, moved(); }
    int id() const { return m_id; } // 0 until it is shown
    // What a member of its part answers: lamp.set("_brightness", 2).
    Thing& set(std::string member, Value value) {
        return m_engine.set(part, std::move(member), std::move(value)), *this;
    }
    std::string get(const std::string& member) const { return m_engine.get(part, member).as<std::string>(); }
    // Of a widget: from the lower left corner of its parent.
    Thing& frame(stage::Rect place) {
        return set("api_getOffset", sVector2{place.x, place.y}).set("_addedSize", sVector2{place.width, place.height});
    }
    // Of a widget: a property that is told as changed once all is shown.
    Thing& tells(std::string property) { return m_news.push_back(std::move(property)), *this; }
    // Another component, and what its members answer: with(kType_sVorkoUIImageComponent, {{"__fillAmount", 0.5f}}).
    Thing& with(eSandboxType part, std::vector<std::pair<std::string, Value>> answers = {});
    // Of a Vorko element: it is off at first, and with it what is on it.
    Thing& hidden();
    // Of a Vorko element: stays over another thing on the screen, so many units to the right and above.
    Thing& over(const Thing& thing, Vector2 offset) { return m_over = &thing, m_offset = offset, *this; }
    // Of a particle system: a member of one of its parts, set("mainModule.startSpeed", "constant", 5).
    Thing& set(const std::string& path, std::string member, Value value) {
        return m_engine.set(m_particles.at(path), std::move(member), std::move(value)), *this;
    }
    // A property of its shader.
    Thing& look(std::string property, Color color);
    Thing& look(std::string property, float number);
    Thing& look(std::string property, const Resource& texture);
    Thing& look(std::string property, stage::Vector4 numbers);
    Thing& glows(Color color, float intensity) {
        return look("_EmissionColor", color).look("_EmissionIntensity", intensity);
    }
    Thing& withoutDecals() { return m_takesDecals = false, *this; }
    Thing& withoutShadow() { return m_castsShadow = false, *this; } // nor what is on it
    // A plant, which the wind moves.
    Thing& sways() { return m_material.shader = "Vorko/Scene/Plant", m_material.cullMode = 0, *this; }
    Thing& ofCells() { return m_material.shader = "Vorko/Scene/Voxel/Base", *this; } // as maps of them look
    Thing& seeThrough(float opacity) { return m_material.transparency = opacity, *this; }
    // Shows each level of its mesh from this share of the screen's height on, the finest first.
    Thing& levels(std::vector<float> heights);

    // As the world sees it.
    Pose pose() const;
    Vector3 size() const { return m_size; }
    const Thing& outermost() const { return m_parent ? m_parent->outermost() : *this; } // on which it is, or itself
    bool isDrawn() const { return m_isDrawn && (!m_parent || m_parent->isDrawn()); }
    // What its shape fills before it gets its size; nothing, if it has none.
    const stage::Bounds& bounds() const { return m_bounds; }
    const Material& material() const { return m_material; }
    void* materialSet() const { return m_materialSet; } // once it is shown

    sGuid guid() const { return m_engine.get(entity, "guid").as<sGuid>(); }

private:
    friend class World;
    Thing& moved() { return m_moved = true, *this; }
    bool castsShadow() const { return m_castsShadow && (!m_parent || m_parent->castsShadow()); }
    Thing& look(std::string property, eMaterialParamType type, Value value);

    Control& m_engine;
    const Thing* m_parent = nullptr;
    const Thing* m_over = nullptr;
    Vector2 m_offset;
    Pose m_pose;
    Vector3 m_degrees;
    Vector3 m_size = Vector3::one;
    float m_lift = 0;
    stage::Bounds m_bounds;
    std::vector<float> m_levels;
    std::vector<std::string> m_news;
    Particles m_particles;
    Material m_material;
    void* m_materialSet = nullptr;
    int m_id = 0;
    bool m_moved = false, m_inSpace = true, m_takesDecals = true, m_castsShadow = true, m_isDrawn = true;
    // How our side hears of it: first that it is there, then, once all are, what it is like.
    std::function<void()> m_create, m_describe, m_release;
    std::function<void(float seconds)> m_step;
    std::function<void(Pose)> m_place; // where it is not one of many that are placed together
};

struct Water {
    Color shallow, deep, foam = Color::white;
    float murky = 1;                     // how soon what lies in it fades from sight
    float deepest = 8;                   // from this depth on it has the deep colour
    float foamDepth = 0.6f, calm = 0.3f; // up to which depth it foams, and how much of that is left out
    bool divedInto = false;              // shows its other side
};

class World {
public:
    explicit World(Control& engine);
    World(const World&) = delete;

    Control& engine() const { return m_engine; }

    Resource& texture(const Texture& content);
    Resource& mesh(Mesh content);

    // Fills a box of its size, a capsule a tenth of the width and depth.
    Thing& shape(ePrimitiveShape shape, std::string name, Color color);
    Thing& instance(const Resource& mesh, std::string name, Color color = Color::white);
    // Many at once. The mesh lies within the radius, and its levels of detail reach so far.
    Thing& crowd(const Resource& mesh, float radius, std::string name, std::vector<Copy> copies,
                 std::vector<float> reach = {});
    // Somebody whose bones a function moves in each step: each from the mesh as it was made to the mesh as it stands.
    // What he shows are meshes that bend with him, within the bounds.
    using Bones = std::vector<stage::Matrix4>;
    Thing& avatar(std::string name, std::function<void(float seconds, Bones& bones)> move);
    Thing& avatarPart(const Thing& avatar, const Resource& mesh, const stage::Bounds& bounds, std::string shader);
    // The colours of his head, which our side lays over each other as the material says.
    Resource& headTexture(Material layers);
    Thing& group(std::string name); // holds others together
    // Ground and water; its part is the terrain, in which `dig` can dig. Its materials are our side's own.
    Thing& terrain(std::string name, const Landscape& landscape);
    // Water that fills a box of the size up to its top.
    Thing& lake(std::string name, Vector3 size, const Water& water);
    // Lies on all that stands in the box of its size, seen along its z axis.
    Thing& decal(std::string name, const Resource& texture);
    Thing& light(eLightType type, std::string name, Color color, float brightness, float distance = 10);
    Thing& agent(std::string name);            // who sees, where not everything is to be seen: see marks.h
    Thing& sun(Color color, float brightness); // turned({50, 30, 0}) it shines forward, down and a little to the right
    Thing& camera(std::string name = "EditCamera"); // what the developer's tools look through
    // A particle system.
    Thing& particles(std::string name, const Resource& texture, bool glows);
    // Older effects. The first is one of particles.
    Thing& baseEffect(std::string name, const Resource& texture, bool glows);
    Thing& trail(std::string name, const Resource& texture);
    Thing& line(std::string name, const Resource& texture, bool glows = true);
    // Elements of the two user interfaces: widget(kType_cUiTextObject, kType_sUiTextComponent, "score"). Those of the
    // first have builders of their own, see widgets.h.
    Thing& widget(eSandboxType type, eSandboxType part, std::string name);
    // Of the first: shows these things alone, as the camera sees them.
    Thing& meshView(const Thing& camera, std::vector<const Thing*> seen);
    // What our side makes by the type of its entity.
    Thing& addObject(eSandboxType type, eSandboxType part, std::string name);
    // What our side hears of in calls of its own: when it is shown or changed, and when it is released.
    Thing& other(eSandboxType type, eSandboxType part, std::string name, std::function<void()> show,
                 std::function<void()> release);
    // By its distance from the middle of what it is on. Its part is its rectangle.
    Thing& vorkoWidget(std::string name, Vector2 middle = {}, Vector2 size = {});

    // Who hears, and what sounds there: the events say when, see sound.h. Their banks are there before them.
    Thing& listener(std::string name = "listener");
    Thing& sound(std::string name, std::vector<AudioCommandEvent> events, int maxDistance = 0);
    void bank(std::string name) { m_banks.push_back(std::move(name)); }
    void fire(Text event); // for all that sounds

    struct {
        Color above = rgb(0x8fa8c8), around = rgb(0x9aa0a0), below = rgb(0x5a5348); // light from all sides
        Color tint = Color::white;                                                  // of the sky's picture
        float exposure = 1;
        std::function<Color(Vector3 way)> sky{}; // what is seen there, in place of our side's own sky
        Color fog = rgb(0xc8d4dc);
        float fogStart = 1e5f, fogEnd = 2e5f; // too far away to be seen
        float mist = 0, mistHeight = 1;       // lies low, in the colour of the fog: how thick, and how high
        int style = 0;                        // 1 to 4 the seasons, 5 day, 6 night, 7 swamp
        Vector3 wind{};                       // where it blows, and how strongly
        float shadows = 50;                   // how far away they are still seen
    } air;

    std::deque<Thing>& things() { return m_things; }
    const std::deque<Thing>& things() const { return m_things; }
    std::vector<Thing*> called(std::string_view name);
    // The thing and all that is on it.
    std::vector<const Thing*> whole(const Thing& thing) const;
    stage::Bounds room(const Thing& thing) const; // which all of them fill

    // Called once a step, when all figures have moved. What it moves is told to our side at once. The function that
    // filled the world is over by then: capture by reference only what the world has made.
    std::function<void(float seconds)> eachStep;
    std::vector<std::function<void()>> afterEachStep; // what tools do, once the game has moved all
    // What the player's hand does: in each step for each finger, and for the phone, whose sensors run for such a world.
    std::function<void(const sTouch& finger)> onTouch;
    std::function<void(const sGyroscope& phone)> onHold;
    eScreenOrientation held = eScreenOrientation::kLandscapeSensor; // how he is to hold it

    void show(int place = 1);
    // One that was made since then, and what was made after it.
    void showLate(Thing& first);
    void step();
    // What the last step took.
    using Milliseconds = std::chrono::duration<float, std::milli>;
    struct Work {
        Milliseconds characters{}, game{}; // those who move by themselves, and `eachStep`
        Milliseconds average{};            // of the game, over some steps
        int functions = 0;                 // that were called for both
    };
    const Work& work() const { return m_work; }
    void draw(Thing& thing, bool isDrawn); // or its shadow alone, and with it what is on and over it
    // Tells our side that a thing is no longer as it was. Of a widget the changed properties may be named.
    void changed(Thing& thing, const std::vector<std::string>& properties = {});
    void release(); // then the engine's objects are gone, too

private:
    Thing& add(eSandboxType type, eSandboxType part, std::string name);
    Thing& withMaterial(Thing& thing, Color color);
    Thing& effect(eSandboxType type, eSandboxType part, std::string name, const Resource& texture, bool glows,
                  std::function<void(Thing&)> describe);
    void enlist(Thing& thing);
    void showResources();
    void tellMoved();
    void addSky();
    void* addWind();
    template <class Record> void hear(const char* command, std::function<void(const Record&)> listener);

    Control& m_engine;
    void *const m_api, *const m_host; // the engine's callers of the two families
    const sMirelRenderApiCallbacks& m_our;
    std::deque<Resource> m_textures, m_meshes;
    std::deque<std::pair<Resource, Material>> m_headTextures;
    std::vector<const Resource*> m_sky; // its six faces
    std::vector<std::string> m_banks;
    std::deque<Thing> m_things;
    std::vector<Thing*> m_shown;           // parents before their children
    std::vector<std::string> m_properties; // of widgets; their ids count from 1
    int m_place = 0, m_lastTexture = 0;
    double m_time = 0;
    Work m_work;
};

// ---- What stands behind it

inline sVector3 record(const Vector3& v) { return {v.x, v.y, v.z}; }
inline sQuaternion record(const Quaternion& turn) { return {turn.x, turn.y, turn.z, turn.w}; }
inline sColor record(const Color& color) { return {color.r, color.g, color.b, color.a}; }
inline sHDRColor hdr(const Color& color) { return {color.r, color.g, color.b, color.a}; }

inline Thing::Thing(Control& engine, eSandboxType type, eSandboxType partType, std::string name)
    : entity(createEntity(engine, type, name))
    , part(addComponent(engine, entity, partType))
    , m_engine(engine) {
    void* const transform = engine.get(entity, "_sTransform").as<void*>();
    engine.set(transform, "api_getWorldPosition", [this](const Arguments&) { return record(pose().place); });
    engine.set(transform, "api_getWorldRotation", [this](const Arguments&) { return record(pose().turn); });
    void* const data = addComponent(engine, entity, kType_sObjectDataComponent);
    engine.set(data, "api_name", std::move(name));
    engine.set(data, "_active", true);
    engine.set(data, "isObjectHierachyActive", true);
    if (engine.get(entity, "_sRenderComponent").none()) addComponent(engine, entity, kType_sRenderComponent);
}

inline Thing& Thing::on(const Thing& thing) {
    m_parent = &thing;
    m_engine.set(m_engine.get(entity, "_sTransform").as<void*>(), "parentObject", thing.entity);
    return moved();
}

inline Thing& Thing::turned(Vector3 degrees) {
    const auto about = [](Vector3 axis, float angle) {
        const Vector3 v = axis * std::sin(angle * stage::degree / 2);
        return Quaternion{v.x, v.y, v.z, std::cos(angle * stage::degree / 2)};
    };
    m_degrees = degrees;
    m_pose.turn = about(Vector3::up, degrees.y) * about(Vector3::right, degrees.x) * about(Vector3::forward, degrees.z);
    return moved();
}

inline Thing& Thing::facing(Vector3 place) {
    const Vector3 way = place - m_pose.place;
    return turned(
        {-std::atan2(way.y, std::hypot(way.x, way.z)) / stage::degree, std::atan2(way.x, way.z) / stage::degree, 0});
}

inline Thing& Thing::with(eSandboxType part, std::vector<std::pair<std::string, Value>> answers) {
    void* const component = addComponent(m_engine, entity, part);
    for (auto& [member, answer] : answers) m_engine.set(component, member, std::move(answer));
    return *this;
}

inline Thing& Thing::hidden() {
    m_engine.set(m_engine.get(entity, "_sObjectDataComponent").as<void*>(), "isObjectHierachyActive", false);
    return *this;
}

inline Thing& Thing::look(std::string property, eMaterialParamType type, Value value) {
    std::erase_if(m_material.parameters, [&](const auto& known) { return known.name == property; });
    return m_material.parameters.push_back({std::move(property), type, std::move(value)}), *this;
}
inline Thing& Thing::look(std::string property, Color color) {
    return look(std::move(property), eMaterialParamType::kColor, record(color));
}
inline Thing& Thing::look(std::string property, float number) {
    return look(std::move(property), eMaterialParamType::kFloat, number);
}
inline Thing& Thing::look(std::string property, stage::Vector4 v) {
    return look(std::move(property), eMaterialParamType::kVector4, sVector4{v.x, v.y, v.z, v.w});
}
inline Thing& Thing::look(std::string property, const Resource& texture) {
    return look(std::move(property), eMaterialParamType::kTexture, [&texture](const Arguments&) { return texture.id; });
}

inline Thing& Thing::levels(std::vector<float> heights) {
    m_levels = std::move(heights);
    void* const control = addComponent(m_engine, entity, kType_sLODControlComponent);
    m_engine.set(control, "lODRangeScreenSizeCount", m_levels.size());
    m_engine.set(control, "lODRangeScreenSizes", static_cast<void*>(m_levels.data()));
    return *this;
}

inline Pose Thing::pose() const {
    const Vector3 place = m_pose.place + Vector3{0, m_lift, 0};
    if (!m_parent) return {place, m_pose.turn};
    const Pose parent = m_parent->pose();
    return {parent.place + parent.turn * place, parent.turn * m_pose.turn};
}

inline World::World(Control& engine)
    : m_engine(engine)
    , m_api(renderApi(engine))
    , m_host(engine.get(nullptr, "ssMirelApi._instance").as<void*>())
    , m_our(engine.callbacks().sMirelRenderApi) {
    void* const resources = engine.get(nullptr, "sResourceSystem.instance").as<void*>();
    engine.set(resources, "isAutoLODEnabled", true);
    engine.set(resources, "isLODEnabledForCurrentMap", true);
}

inline Resource& World::texture(const Texture& content) {
    void* const texture = createTexture(m_engine, content);
    m_engine.set(texture, "FilteringMode", eTextureFilteringMode::kTrilinear);
    return m_textures.emplace_back(texture);
}
inline Resource& World::mesh(Mesh content) {
    stage::Bounds bounds;
    if (!content.levels.empty()) {
        const std::vector<float>& at = content.levels[0].positions;
        for (std::size_t i = 0; i + 2 < at.size(); i += 3) {
            const Vector3 corner{at[i], at[i + 1], at[i + 2]};
            bounds = i ? bounds.with(corner) : stage::Bounds{corner, {}};
        }
    }
    return m_meshes.emplace_back(createMesh(m_engine, std::move(content)), -1, bounds);
}

inline Thing& World::add(eSandboxType type, eSandboxType part, std::string name) {
    Thing& thing = m_things.emplace_back(m_engine, type, part, std::move(name));
    thing.m_release = [&] { m_our.releaseObject(m_api, thing.guid(), thing.m_id); };
    return thing;
}

inline Thing& World::addObject(eSandboxType type, eSandboxType part, std::string name) {
    Thing& thing = add(type, part, std::move(name));
    thing.m_create = [&] {
        const auto [place, turn] = thing.pose();
        m_our.createObject(m_api, thing.entity, thing.m_id, record(place), record(turn), record(thing.m_size));
    };
    return thing;
}

inline Thing& World::withMaterial(Thing& thing, Color color) {
    thing.look("_MainColor", color);
    thing.m_describe = [&] {
        void* const former = thing.m_materialSet;
        thing.m_materialSet = createMaterial(m_engine, thing.m_material, thing.entity);
        m_our.updateMaterialParamSetForMesh(m_api, thing.m_id, thing.m_materialSet);
        if (const float opacity = thing.m_material.transparency; opacity >= 0)
            m_our.updateMeshTransparency(m_api, thing.m_id, thing.m_materialSet, opacity);
        if (!thing.m_takesDecals) m_our.toggleReceiveDecal(m_api, thing.m_id, false);
        if (!thing.castsShadow()) m_our.setObjectCastShadows(m_api, thing.m_id, eShadowMode::Off, true);
        if (former) m_engine.destroy(former);
    };
    return thing;
}

inline Thing& World::shape(ePrimitiveShape shape, std::string name, Color color) {
    Thing& thing = add(kType_cPrimitiveObject, kType_sPrimitiveRenderComponent, std::move(name));
    thing.set("shape", std::to_string(int(shape)));
    thing.m_bounds.extents = Vector3::one / 2;
    thing.m_create = [&, shape] {
        const auto [place, turn] = thing.pose();
        m_our.createBasicPrimitive(m_api, thing.guid(), thing.m_id, shape, record(place), record(turn),
                                   record(thing.m_size));
    };
    return withMaterial(thing, color);
}

inline Thing& World::instance(const Resource& mesh, std::string name, Color color) {
    Thing& thing = add(kType_cMeshObject, kType_sMeshRenderComponent, std::move(name));
    thing.m_bounds = mesh.bounds;
    thing.m_create = [&] {
        const auto [place, turn] = thing.pose();
        m_our.createMeshInstance(m_api, thing.guid(), mesh.id, thing.m_id, !thing.m_levels.empty(), true, record(place),
                                 record(turn), record(thing.m_size));
    };
    return withMaterial(thing, color);
}

inline Thing& World::crowd(const Resource& mesh, float radius, std::string name, std::vector<Copy> copies,
                           std::vector<float> reach) {
    Thing& thing = add(kType_cInstancedStaticMeshObject, kType_sInstancedStaticMeshComponent, std::move(name));
    thing.m_inSpace = false;
    const auto id = std::make_shared<int>();
    thing.m_create = [&thing, &mesh, this, id, radius, copies, reach] {
        *id = showGroup(m_engine, mesh.id, radius, thing.m_material, copies, reach);
        if (!thing.m_castsShadow) m_our.setInstancingCastShadow(m_api, *id, false);
    };
    thing.m_release = [this, id] { m_our.removeStaticMeshInstance(m_api, *id); };
    return thing;
}

inline Thing& World::avatar(std::string name, std::function<void(float seconds, Bones& bones)> move) {
    constexpr int mostBones = 200; // so many are always told
    Thing& thing = add(kType_cNpcAvatarInstance, kType_sAvatarDisplayComponent, std::move(name));
    thing.m_bounds = {{0, 0.75f, 0}, {0.3f, 0.75f, 0.3f}};
    thing.m_create = [&] {
        const auto [place, turn] = thing.pose();
        m_our.createAvatarInstance(m_api, thing.m_id, false, thing.entity, 0, record(place), record(turn),
                                   thing.m_size.x);
    };
    thing.m_step = [&thing, this, move, bones = Bones(mostBones)](float seconds) mutable {
        move(seconds, bones);
        m_engine.callbacks().ssMirelApi.updateAvatarAnimation(m_host, unsigned(thing.m_id), mostBones, bones[0].at,
                                                              sizeof bones[0]);
    };
    thing.m_describe = [&] { thing.m_step(float(m_time)); };
    return thing;
}

inline Thing& World::avatarPart(const Thing& avatar, const Resource& mesh, const stage::Bounds& bounds,
                                std::string shader) {
    Thing& thing = addObject(kType_cCharacterMeshObject, kType_sCharacterMeshComponent, "part").on(avatar);
    thing.m_size = avatar.m_size;
    withMaterial(thing, Color::white);
    thing.m_material.shader = std::move(shader);
    const auto describe = thing.m_describe;
    thing.m_step = [&](float) { m_our.updateCharacterMeshAnimation(m_api, thing.m_id, unsigned(avatar.m_id)); };
    thing.m_describe = [&, bounds, describe] {
        const Vector3 middle = bounds.center, size = bounds.size();
        float numbers[] = {middle.x, middle.y, middle.z, size.x, size.y, size.z};
        m_our.updateCharacterMesh(m_api, thing.m_id, mesh.id);
        m_our.updateCharacterMeshBound(m_api, thing.m_id, numbers);
        describe();
        thing.m_step(0);
    };
    return thing;
}

inline Resource& World::headTexture(Material layers) {
    return m_headTextures.emplace_back(Resource{nullptr}, std::move(layers)).first;
}

inline Thing& World::group(std::string name) {
    return addObject(kType_cFolderObject, kType_sRenderComponent, std::move(name));
}

inline Thing& World::agent(std::string name) {
    Thing& thing = addObject(kType_cSightViewAgent, kType_sSightViewComponent, std::move(name));
    thing.m_release = [this, release = thing.m_release] {
        m_engine.callbacks().ssMirelApi.updateSightVeiwSetting(m_host, false, 0, {}, 0);
        release();
    };
    return thing;
}

inline Thing& World::terrain(std::string name, const Landscape& landscape) {
    Thing& thing = addObject(kType_cTerrainObject, kType_sTerrainComponent, std::move(name));
    landscape.fill(m_engine, thing.part);
    thing.set("initLoadTerrainMaterial", [](const Arguments& layer) { return -2 - layer[0].as<int>(); });
    return thing;
}

inline Thing& World::lake(std::string name, Vector3 size, const Water& water) {
    Thing& thing = addObject(kType_cWaterObject, kType_sWaterComponent, std::move(name));
    thing.m_describe = [&thing, this, size, water] {
        m_our.updateWaterMesh(m_api, thing.m_id, 1, record(size));
        m_our.updateWaterMaterial(m_api, thing.m_id, record(water.shallow), record(water.foam), water.murky,
                                  water.deepest, record(water.deep), water.foamDepth, water.calm, water.divedInto);
    };
    return thing;
}

inline Thing& World::decal(std::string name, const Resource& texture) {
    Thing& thing = add(kType_cDeferredDecalObject, kType_sDeferredDecalComponent, std::move(name));
    thing.look("_MainTex", texture);
    thing.set("_size", [&](const Arguments&) { return record(thing.m_size); });
    thing.m_create = [&] { m_our.createDeferredDecalObject(m_api, thing.entity, thing.m_id); };
    thing.m_describe = [&] {
        if (!thing.m_materialSet) thing.m_materialSet = createMaterial(m_engine, thing.m_material, thing.entity);
        m_our.updateDeferredDecalSize(m_api, thing.m_id);
        m_our.updateDeferredDecalSortingOrder(m_api, thing.m_id);
        m_our.updateMaterialParamSetForOthers(m_api, thing.m_id, thing.m_materialSet);
    };
    thing.m_release = [&] { m_our.destroyDeferredDecal(m_api, thing.m_id); };
    return thing;
}

inline Thing& World::light(eLightType type, std::string name, Color color, float brightness, float distance) {
    constexpr eSandboxType types[] = {kType_cPointLightObject, kType_cSpotLightObject, kType_cDirectionalLightObject};
    Thing& thing = addObject(types[int(type)], kType_sLightComponent, std::move(name));
    thing.set("_lightType", type).set("_color", record(color)).set("_brightness", brightness);
    thing.set("_distance", distance).set("_outerAngle", 40).set("_innerAngle", 30).set("api_getFalloffExponent", 1);
    thing.set("_useInverseSquareFalloff", true).set("_shadowStrength", 1).set("_depthBias", 0.05f);
    thing.set("_normalBias", 0.4f).set("_nearPlane", 0.1f);
    thing.set("_specularIntensity", 1).set("_enabled", true).set("_visible", true).set("_usePipelineSettings", true);
    thing.m_describe = [&] { m_our.updateLight(m_api, thing.entity, thing.m_id); };
    return thing;
}

inline Thing& World::sun(Color color, float brightness) {
    Thing& thing = light(eLightType::kDirection, "sun", color, brightness);
    thing.set("_shadows", eShadowType::SoftShadow);
    thing.m_describe = [&, brightness] {
        m_our.updateLight(m_api, thing.entity, thing.m_id);
        m_our.updateSkyLight(m_api, thing.entity, thing.m_id);
        m_our.updateEnvironment(m_api, record(thing.m_degrees), brightness, air.exposure, 1);
    };
    return thing;
}

inline Thing& World::camera(std::string name) {
    Thing& thing = addObject(kType_cCamera, kType_sCameraComponent, std::move(name));
    thing.set("_viewportSize", sVector2{1, 1}).set("_fieldOfView", 50).set("_nearClip", 0.1f).set("_farClip", 1000);
    thing.set("_projection", eProjectionMode::KPerspective).set("_orthographicSize", 5).set("cullingMask", 1);
    thing.set("isSkyBox", true).set("_actived", true).set("targetTextureId", -1).set("_particleClipDistance", 1000);
    thing.m_describe = [&] {
        m_our.updateCurrentCamera(m_api, thing.m_id, thing.entity);
        m_our.updateCamera(m_api, thing.m_id, thing.entity);
    };
    return thing;
}

inline Thing& World::effect(eSandboxType type, eSandboxType part, std::string name, const Resource& texture, bool glows,
                            std::function<void(Thing&)> describe) {
    Thing& thing = addObject(type, part, std::move(name)).withoutShadow();
    thing.look("_MainTex", texture);
    thing.m_material.shader = "Vorko/Particle";
    thing.m_material.name = glows ? "Additive" : "Blended";
    thing.m_material.srcBlend = 5;
    thing.m_material.dstBlend = glows ? 1 : 10;
    thing.m_material.cullMode = 0;
    thing.m_material.renderQueue = 3000;
    thing.m_material.renderType = "Transparent";
    thing.m_describe = [&, describe] {
        if (!thing.m_materialSet) thing.m_materialSet = createMaterial(m_engine, thing.m_material, thing.entity);
        m_our.updateMaterialParamSetForOthers(m_api, thing.m_id, thing.m_materialSet);
        describe(thing);
    };
    return thing;
}

inline Thing& World::particles(std::string name, const Resource& texture, bool glows) {
    Thing& thing = effect(kType_cVorkoParticleObject, kType_sParticleRenderComponent, std::move(name), texture, glows,
                          [this](Thing& thing) {
                              m_our.updateVorkoParticle(m_api, thing.m_id, thing.entity);
                              m_our.updateVorkoParticleRender(m_api, thing.m_id, thing.entity);
                          });
    thing.m_particles = createParticles(m_engine, kType_sVorkoParticleComponent);
    m_engine.set(thing.entity, "_sVorkoParticleComponent", thing.m_particles.at(""));
    thing.set("enabled", true).set("maxParticleSize", 0.5f).set("lengthScale", 1).set("normalDirection", 1);
    thing.set("mainModule", "duration", 5).set("mainModule", "loop", true).set("mainModule", "simulationSpeed", 1);
    thing.set("mainModule", "maxParticles", 1000).set("mainModule", "playOnAwake", true);
    thing.set("mainModule.startColor", "color", record(Color::white)).set("emissionModule", "enabled", true);
    thing.set("emissionModule", "burstCount", 0);
    const auto release = thing.m_release;
    thing.m_release = [&, release] {
        release();
        for (const auto& [path, part] : thing.m_particles) m_engine.destroy(part);
    };
    return thing;
}

inline Thing& World::baseEffect(std::string name, const Resource& texture, bool glows) {
    constexpr int all = -1, baseType = 9, off = 2;
    const auto always = [](float number) { return sMinMaxCurve{0, 0, number, number, 1, nullptr, nullptr}; };
    sMinMaxCurveVector3 one{};
    one.minX = one.maxX = one.multiplyX = 1;
    sVelocityOverLifeTime velocity{};
    velocity.speedModifier = 1;
    Thing& thing = effect(kType_cBaseParticleObject, kType_sBaseParticleComponent, std::move(name), texture, glows,
                          [this](Thing& thing) { m_our.updateParticle(m_api, thing.m_id, thing.entity, all); });
    thing.set("particleType", baseType).set("isActive", true).set("_worldScale", 1).set("_size", sVector3{1, 1, 1});
    thing.set("_loop", true).set("_duration", 5).set("_simulationSpeed", 1).set("_startSize", always(0.2f));
    thing.set("_sizeOverLifeTime", one).set("_velocityOverLifeTime", velocity).set("_inheritVelocityMode", off);
    thing.set("_renderModeEnabled", true).set("_maxParticleSize", 0.5f).set("_lengthScale", 1);
    thing.set("_emitShapeSize", sVector3{1, 1, 1}).set("_angleTo", 360).set("_simulationInWorldSpace", true);
    return thing;
}

inline Thing& World::trail(std::string name, const Resource& texture) {
    return effect(kType_cTrailObject, kType_sTrailEffectComponent, std::move(name), texture, false,
                  [this](Thing& thing) { m_our.updateTrailEffect(m_api, thing.m_id, thing.entity); })
        .set("_tiling", sVector2{1, 1});
}
inline Thing& World::line(std::string name, const Resource& texture, bool glows) {
    return effect(kType_cLineObject, kType_sLineEffectComponent, std::move(name), texture, glows,
                  [this](Thing& thing) { m_our.updateLineEffect(m_api, thing.m_id, thing.entity); })
        .set("_tiling", sVector2{1, 1});
}

inline Thing& World::widget(eSandboxType type, eSandboxType part, std::string name) {
    Thing& thing = addObject(type, part, std::move(name)).withoutShadow();
    thing.m_inSpace = false;
    thing.set("api_getRuntimeScale", sVector2{1, 1}).set("api_getAlpha", 1).set("_raycastTarget", true);
    thing.set("api_getOrder", m_things.size()); // behind those that came before
    thing.set("api_getPropName", [this](const Arguments& id) { return m_properties.at(id[0].as<std::size_t>() - 1); });
    thing.m_describe = [&] { m_our.updateUI(m_api, thing.m_id, thing.entity); };
    return thing;
}

inline Thing& World::meshView(const Thing& camera, std::vector<const Thing*> seen) {
    Thing& thing = widget(kType_cUiMeshUiObject, kType_sUiMeshUiComponent, "mesh view");
    thing.set("api_getImageColor", record(Color::white)).set("api_getAffectedByDayLight", true);
    thing.set("api_getCameraPlatformId", [&camera](const Arguments&) { return camera.id(); });
    thing.set("api_getMeshTargetPlatformId", [seen](const Arguments&) { return seen[0]->id(); });
    thing.m_describe = [&, seen] {
        m_our.updateUI(m_api, thing.m_id, thing.entity);
        std::vector<int> ids;
        for (const Thing* const each : seen) ids.push_back(each->id());
        m_our.updateMeshUiMeshTargetIds(m_api, thing.m_id, ids.data(), int(ids.size()));
    };
    return thing;
}

inline Thing& World::other(eSandboxType type, eSandboxType part, std::string name, std::function<void()> show,
                           std::function<void()> release) {
    Thing& thing = add(type, part, std::move(name));
    thing.m_inSpace = false;
    thing.m_create = [] {};
    thing.m_describe = std::move(show);
    thing.m_release = std::move(release);
    return thing;
}

inline Thing& World::vorkoWidget(std::string name, Vector2 middle, Vector2 size) {
    Thing& thing = add(kType_cVorkoUIRectTransformObject, kType_sVorkoUIRectTransformComponent, std::move(name));
    thing.m_inSpace = false;
    constexpr sVector2 half{0.5f, 0.5f};
    const sVector2 lowerLeft{middle.x - size.x / 2, middle.y - size.y / 2};
    const sVector2 upperRight{middle.x + size.x / 2, middle.y + size.y / 2};
    thing.set("__anchorMin", half).set("__anchorMax", half).set("__pivot", half);
    thing.set("__anchoredPosition", sVector2{middle.x, middle.y});
    thing.set("__anchoredPosition3D", sVector3{middle.x, middle.y, 0});
    thing.set("__offsetMin", lowerLeft).set("__offsetMax", upperRight).set("__sizeDelta", sVector2{size.x, size.y});
    thing.set("__localScale", sVector3{1, 1, 1});
    thing.set("id", [&](const Arguments&) { return thing.m_id; });
    thing.m_create = [&] {
        m_our.createVorkoUI(m_api, thing.m_id, thing.m_parent ? thing.m_parent->m_id : 0, thing.entity);
    };
    thing.m_describe = [&] {
        m_our.postCreateVorkoUI(m_api, thing.m_id, thing.entity);
        if (!thing.m_over) return;
        m_engine.callbacks().sVorkoUIRectTransformComponent.mirel_set_followOffset(
            thing.part, thing.m_id, {thing.m_offset.x, thing.m_offset.y});
        m_our.setVorkoUIFollowTarget(m_api, thing.m_id, thing.m_over->m_id);
    };
    thing.m_release = [&] { m_our.removeVorkoUI(m_api, thing.m_id); };
    return thing;
}

inline Thing& World::listener(std::string name) {
    Thing& thing = add(kType_cAudioListener, kType_sAudioListenerComponent, std::move(name));
    thing.m_create = [&] { m_our.createFmodListener(m_api, thing.entity); };
    thing.m_place = [&](Pose pose) {
        m_our.updateAudioListenerTransform(m_api, thing.entity, record(pose.place), record(pose.turn));
    };
    thing.m_release = [&] { m_our.removeFmodListener(m_api, thing.guid()); };
    return thing;
}
inline Thing& World::sound(std::string name, std::vector<AudioCommandEvent> events, int maxDistance) {
    Thing& thing = add(kType_cAudioSource, kType_sAudioSourceComponent, std::move(name));
    thing.m_create = [&] { m_our.createFmodController(m_api, thing.entity, thing.m_id); };
    void* const commands =
        createAudioCommandGroup(m_engine, {nullptr, 0, maxDistance, std::move(events)}, thing.entity);
    thing.m_describe = [&, commands] { m_our.updateFmodController(m_api, thing.entity, commands); };
    thing.m_place = [&](Pose pose) {
        m_our.updateAudioControllerTransform(m_api, thing.entity, record(pose.place), record(pose.turn));
    };
    thing.m_release = [&] { m_our.removeFmodController(m_api, thing.guid()); };
    return thing;
}
inline void World::fire(Text event) { m_engine.callbacks().ssMirelApi.fireFmodEvent(m_host, event); }

inline void World::enlist(Thing& thing) {
    if (thing.m_id) return;
    if (thing.m_parent) enlist(const_cast<Thing&>(*thing.m_parent));
    m_shown.push_back(&thing);
    thing.m_id = int(m_shown.size());
    m_engine.set(m_engine.get(thing.entity, "_sRenderComponent").as<void*>(), "platformId", thing.m_id);
}

// Six pictures round the viewer: in front, behind, left, right, above, below.
inline void World::addSky() {
    if (!air.sky) return;
    constexpr unsigned side = 256;
    constexpr struct {
        Vector3 middle, right, up;
    } faces[] = {{{0, 0, 1}, {1, 0, 0}, {0, 1, 0}},  {{0, 0, -1}, {-1, 0, 0}, {0, 1, 0}},
                 {{-1, 0, 0}, {0, 0, 1}, {0, 1, 0}}, {{1, 0, 0}, {0, 0, -1}, {0, 1, 0}},
                 {{0, 1, 0}, {1, 0, 0}, {0, 0, -1}}, {{0, -1, 0}, {1, 0, 0}, {0, 0, 1}}};
    for (const auto& [middle, right, up] : faces)
        m_sky.push_back(
            &texture(drawn(side, [&](float x, float y) { return air.sky(normalized(middle + right * x + up * y)); })));
}

// Gusts come in fronts, one every 16 units.
inline void* World::addWind() {
    if (air.wind == Vector3()) return nullptr;
    constexpr unsigned side = 64;
    std::vector<Color> own, gusts;
    for (unsigned i = 0; i < side * side; ++i) {
        const float turn = 2 * stage::pi / side, x = float(i % side) * turn, y = float(i / side) * turn;
        const float chance = std::sin(float(i) * 12.9898f) * 43758.547f;
        own.push_back(Color::white * (chance - std::floor(chance)));
        const float front = 0.5f + 0.5f * std::sin(x + std::sin(y) * 0.8f), part = 0.7f + 0.3f * std::sin(2 * y - x);
        gusts.push_back(Color::white * (front * front * part));
    }
    const Resource &random = texture(picture(side, own)), &field = texture(picture(side, gusts));
    void* const wind = m_engine.create(kType_sGlobalWindInitData, m_things.front().entity);
    void* const speed = m_engine.create(kType_sGlobalWindUpdateData, wind);
    m_engine.set(speed, "windTexOffsetSpeed", 0.3f);
    for (const auto& [member, answer] :
         std::vector<std::pair<const char*, Value>>{{"windDirection", record(normalized(air.wind))},
                                                    {"windStrength", length(air.wind)},
                                                    {"bendStrength", 1},
                                                    {"windTexTiling", 1 / 16.f},
                                                    {"globalIdleWindSpeed", 2},
                                                    {"globalIdleWindTiling", 1.5f},
                                                    {"windNoiseTex", [&](const Arguments&) { return random.id; }},
                                                    {"gustNoiseTex", [&](const Arguments&) { return field.id; }},
                                                    {"updateData", speed}})
        m_engine.set(wind, member, answer);
    return wind;
}

// Those that our side does not have yet.
inline void World::showResources() {
    for (Resource& texture : m_textures)
        if (texture.id < 0) texture.id = m_our.createTexture(m_api, texture.object, ++m_lastTexture);
    for (auto& [head, layers] : m_headTextures) {
        if (head.id >= 0) continue;
        constexpr int side = 512;
        void* const set = createMaterial(m_engine, layers);
        head.id = m_our.blendTexture(m_api, ++m_lastTexture, set, side, side);
        m_engine.destroy(set);
    }
    for (Resource& mesh : m_meshes)
        if (mesh.id < 0) mesh.id = m_our.createMesh(m_api, mesh.object);
}

template <class Record> void World::hear(const char* command, std::function<void(const Record&)> listener) {
    Value hears;
    if (listener) hears = [=](const Arguments& told) { return listener(told[0].as<Record>()), Value(); };
    m_engine.set(m_host, command, std::move(hears));
}

inline void World::show(int place) {
    m_place = place;
    addSky();
    void* const wind = addWind();
    m_our.createPlace(m_api, place);
    m_our.activePlace(m_api, place);
    m_our.updateScreenOrientation(m_api, held);
    hear("sendCommandTouch", onTouch);
    hear("sendCommandGyroscope", onHold);
    m_engine.set(m_host, "gyroscopeEnable", bool(onHold));
    showResources();
    for (const std::string& bank : m_banks) m_engine.callbacks().ssMirelApi.loadBankFromFile(m_host, bank.c_str());

    for (Thing& thing : m_things) enlist(thing);
    for (Thing* thing : m_shown) thing->m_create();
    for (Thing* thing : m_shown) changed(*thing);
    for (Thing* thing : m_shown)
        if (!thing->m_news.empty()) changed(*thing, thing->m_news);
    tellMoved(); // not all were turned when they were made: cameras, for one

    m_our.skyAmbientModeChanged(m_api, eAmbientMode::Gradient);
    m_our.skyAmbientModeGradientUpdate(m_api, hdr(air.above), hdr(air.around), hdr(air.below));
    m_our.updateSkyBoxShaderColor(m_api, record(air.tint), 0, 1, 1, 1);
    if (!m_sky.empty())
        m_our.updateSkydomeTexture(m_api, 2, m_sky[0]->id, m_sky[1]->id, m_sky[2]->id, m_sky[3]->id, m_sky[4]->id,
                                   m_sky[5]->id);
    sFogData fog{};
    fog.fogStart = air.fogStart;
    fog.fogEnd = air.fogEnd;
    fog.heightFogDensity = air.mist;
    fog.heightFallOff = air.mistHeight;
    fog.heightFogScattering = 0.6f; // shines round the sun
    fog.heightFogScatteringIntensity = 0.5f;
    for (float* color : {fog.fogColor, fog.heightFogColor})
        std::tie(color[0], color[1], color[2]) = std::tie(air.fog.r, air.fog.g, air.fog.b);
    m_our.updateFog(m_api, fog);
    if (air.style) m_our.updateSceneStyle(m_api, air.style);
    if (wind) m_our.initGlobalWind(m_api, wind);
    m_our.updateShadow(m_api, 1, air.shadows);
}

inline void World::showLate(Thing& first) {
    showResources();
    const std::size_t known = m_shown.size();
    for (auto thing = std::ranges::find(m_things, &first, [](Thing& each) { return &each; }); thing != m_things.end();
         ++thing)
        enlist(*thing);
    const std::vector<Thing*> late(m_shown.begin() + std::ptrdiff_t(known), m_shown.end());
    for (Thing* thing : late) thing->m_create();
    for (Thing* thing : late) changed(*thing);
}

inline std::vector<const Thing*> World::whole(const Thing& thing) const {
    std::vector<const Thing*> all{&thing};
    for (std::size_t i = 0; i < all.size(); ++i)
        for (const Thing& each : m_things)
            if (each.m_parent == all[i]) all.push_back(&each);
    return all;
}

inline stage::Bounds World::room(const Thing& thing) const {
    stage::Bounds room{thing.pose().place, {}};
    for (const Thing* const part : whole(thing)) {
        const auto [place, turn] = part->pose();
        if (part->bounds().extents == Vector3()) continue;
        room = room.with(stage::Matrix4::trs(place, turn, part->size()) * part->bounds());
    }
    return room;
}

inline std::vector<Thing*> World::called(std::string_view name) {
    std::vector<Thing*> all;
    for (Thing& thing : m_things)
        if (m_engine.get(thing.entity, "name").as<std::string>() == name) all.push_back(&thing);
    return all;
}

inline void World::draw(Thing& thing, bool isDrawn) {
    thing.m_isDrawn = isDrawn;
    for (const Thing* const part : whole(thing)) {
        if (part->castsShadow())
            m_our.updateObjectCulled(m_api, part->m_id, isDrawn, true);
        else
            m_our.setObjectVisible(m_api, part->m_id, isDrawn);
        for (const Thing& each : m_things)
            if (each.m_over == part) m_our.setVorkoUIActive(m_api, each.m_id, isDrawn);
    }
}

inline void World::changed(Thing& thing, const std::vector<std::string>& properties) {
    std::vector<int> ids;
    for (const std::string& property : properties) {
        const auto known = std::find(m_properties.begin(), m_properties.end(), property);
        ids.push_back(int(known - m_properties.begin()) + 1);
        if (known == m_properties.end()) m_properties.push_back(property);
    }
    const int count = int(ids.size());
    if (count && m_our.updateUiPropertiesAccordingly(m_api, thing.m_id, ids.data(), count)) return;
    if (thing.m_describe) thing.m_describe();
}

inline void World::step() {
    using Clock = std::chrono::steady_clock;
    m_time += secondsOfFrame(m_engine);
    const float seconds = float(m_time);
    int functions = 0;
    const auto begin = Clock::now();
    for (Thing* thing : m_shown)
        if (thing->m_step) thing->m_step(seconds), ++functions;
    const auto moved = Clock::now();
    if (eachStep) eachStep(seconds), ++functions; // it may put something into a hand
    for (const auto& tool : afterEachStep) tool(), ++functions;
    const Milliseconds game = Clock::now() - moved;
    m_work = {moved - begin, game, m_work.average + (game - m_work.average) * 0.05f, functions};
    tellMoved();
}

inline void World::tellMoved() {
    std::vector<int> ids;
    std::vector<sVector3> places, sizes;
    std::vector<sQuaternion> turns;
    for (Thing* thing : m_shown) {
        thing->m_moved |= thing->m_parent && thing->m_parent->m_moved;
        if (!thing->m_moved || !thing->m_inSpace) continue;
        const auto [place, turn] = thing->pose();
        if (thing->m_place) {
            thing->m_place({place, turn});
            continue;
        }
        ids.push_back(thing->m_id);
        places.push_back(record(place));
        turns.push_back(record(turn));
        sizes.push_back(record(thing->m_size));
    }
    for (Thing* thing : m_shown) thing->m_moved = false;
    if (ids.empty()) return;
    m_our.batchUpdateTransforms(m_api, int(ids.size()), ids.data(), &places[0].x, &turns[0].x, &sizes[0].x);
    m_our.batchUpdateTransforms.traffic.count(
        ids.size() * (sizeof ids[0] + sizeof places[0] + sizeof turns[0] + sizeof sizes[0]), 0);
}

inline void World::release() {
    for (auto thing = m_shown.rbegin(); thing != m_shown.rend(); ++thing) (*thing)->m_release();
    for (const Resource& mesh : m_meshes) m_our.releaseMesh(m_api, mesh.id);
    for (const Resource& texture : m_textures) m_our.releaseTexture(m_api, texture.id);
    for (const auto& [head, layers] : m_headTextures) m_our.releaseTexture(m_api, head.id);
    for (const std::string& bank : m_banks) m_engine.callbacks().ssMirelApi.unloadBank(m_host, bank.c_str());
    m_our.deactivePlace(m_api, m_place);
    hear<sTouch>("sendCommandTouch", {});
    hear<sGyroscope>("sendCommandGyroscope", {});
    m_engine.set(m_host, "gyroscopeEnable", false);

    for (const Thing& thing : m_things) m_engine.destroy(thing.entity);
    for (const Resource& mesh : m_meshes) m_engine.destroy(mesh.object);
    for (const Resource& texture : m_textures) m_engine.destroy(texture.object);
}

} // namespace standin
