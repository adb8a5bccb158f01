/*
 * Builds the engine's gizmos from templates and keeps their colours, meshes and rings up to date.
 * The Create functions return a placed object, which the Update functions later change. A mask
 * carries both a colour number and the highlighted bit; unlitMaterial turns it into a material
 * that all gizmos with this mask share. These materials, and a flag that limits how often gap
 * marks are rebuilt, are kept once for the app.
 */
#include "editor/marks/primitive_gizmos.h"
#include "editor/marks/gizmo_parts.h"
#include "foundation/round_line_renderer.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"

namespace editor::PrimitiveGizmos {

using stage::Color;
using stage::MeshRenderer;

namespace {

// Red, green and blue for the axes x, y and z. The index is a mask without its highlighted bit, or
// the number of a ring.
constexpr Color colors[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};

struct Kept {
    std::map<int, stage::Asset<stage::Material>> m_colorMaterials;
    // True when the last call of UpdateGizmoLine showed no gap marks. All line gizmos share it.
    bool canUpdateGapLine = true;
};
Kept& kept() { return stage::ofApp<Kept>(); }

Object make(const std::string& prefabPath) {
    const auto prefab = stage::loadAsset<stage::Template>(prefabPath);
    // Where no template is found, an empty object without a name takes its place, so callers can
    // go on without a test.
    return prefab ? stage::copy(prefab->root.get()) : stage::newObject("");
}

void hideGapLines(const Object& object) {
    for (const Object& child : object->children())
        if (child->name == "gapLine") stage::destroy(child);
}

// On a ring with this radius on each axis.
Vector3 pointOn(int ring, const Vector3& scale, float angle) {
    const float s = std::sin(angle), c = std::cos(angle);
    // Ring 0 lies across x, 1 across y and 2 across z. Ring 2 with a scale of 2 starts at (2, 0,
    // 0) for angle 0. The index isn't checked here, so callers must pass 0 to 2.
    const Vector3 points[] = {{0, s, -c}, {c, 0, -s}, {c, s, 0}};
    return points[ring] * scale;
}

} // namespace

stage::Asset<stage::Material> unlitMaterial(const Color& color, int mask) {
    // The mask alone is the key, so a colour counts only when its mask is first used. Callers must
    // always pair a mask with the same colour, as those here do by taking it from colors.
    auto& material = kept().m_colorMaterials[mask];
    if (!material) {
        material = stage::makeAsset<stage::Material>(stage::Shader::find("Morwent/IDE/Gizmo/Gizmo"));
        // Without the highlighted bit the colour is halved: red becomes 0.5, 0, 0.
        material->set("_Color", mask & highlighted ? color : color * 0.5f);
    }
    return material;
}

void UpdateGizmoColor(const Object& object, int mask) {
    // As an unsigned number a negative value turns huge, so the one test below rejects it along
    // with those above 2.
    const auto color = std::size_t(mask & ~highlighted);
    if (color >= std::size(colors)) return;
    for (const auto& renderer : object->componentsBelow<MeshRenderer>(true))
        renderer->setSharedMaterial(unlitMaterial(colors[color], mask));
}

void UpdateAudioSourceGizmoColor(const Object& object, int mask) {
    // Any number but 0 gives the deeper blue; the highlighted bit alone makes no difference.
    const Color color = mask & ~highlighted ? Color{0, 0.63f, 0.92f} : Color{0.6f, 0.85f, 0.92f};
    if (const auto rings = object->component<foundation::RoundLineRenderer>()) rings->UpdateColor(color, color, color);
}

Object CreateGizmo(const std::string& name, const Vector3& position, engine::eGizmoType type, int mask) {
    using enum engine::eGizmoType;
    if (type == kNone) return {};
    // Depends on the order of the enum: types after kRound start as an empty object, except
    // kSelectFrame, which is tested first and takes a plain image.
    const Object object = make(type == kSelectFrame ? "Prefabs/Ui/Image" : type <= kRound ? gizmoTemplate(type) : "");
    object->name = name;
    object->setPosition(position);
    // Round gizmos consist of lines and are painted through their script. The portal figure keeps
    // the colour of its template.
    if (type == kRound)
        UpdateAudioSourceGizmoColor(object, mask);
    else if (type != kStartPortal)
        UpdateGizmoColor(object, mask);
    return object;
}

Object CreateGroupCenter(const Vector3& position) {
    const Object object = make("Prefabs/Gizmo/Center");
    object->setPosition(position);
    return object;
}

Object CreateCube(const std::string& name, const Vector3& position, const Color& color) {
    const Object object = make("Prefabs/Primitive/template");
    object->name = name;
    object->setPosition(position);
    if (const auto renderer = object->componentBelow<MeshRenderer>(true)) {
        renderer->setSharedMaterial(stage::loadAsset<stage::Material>("Materials/Semitransmat"));
        // The loaded material is shared, so the colour goes to the renderer's own one; other cubes
        // keep theirs.
        renderer->ownMaterial()->set("_Color", color);
    }
    return object;
}

// Starts with neither mesh nor material. UpdateMeshType can give it one of the basic shapes.
Object CreateMeshObject(const std::string& name, const Vector3& position) {
    const Object object = stage::newObject(name);
    object->setPosition(position);
    object->add<stage::MeshHolder>();
    object->add<MeshRenderer>();
    object->add<MeshObject>();
    return object;
}

void UpdateMeshType(const Object& object, MeshType type) {
    // Must stay in the order of MeshType, whose number picks the name. A number outside the list
    // leaves the mesh unchanged.
    constexpr const char* names[] = {"Box", "Sphere", "Cylinder", "Cone", "Wedge", "CornerWedge"};
    const auto holder = object->componentBelow<stage::MeshHolder>(true);
    if (const auto number = std::size_t(type); holder && number < std::size(names))
        holder->setSharedMesh(stage::loadAsset<stage::Mesh>(std::string("Models/Primitive_") + names[number]));
}

// Angles of marks, spread from 0 along both halves of a circle in rising order. A gap of half pi
// gives 0, 0.5 pi, pi and 1.5 pi; a gap of 2.5 gives 0, 2.5 and about 3.78, which is 2 pi - 2.5.
std::vector<float> getGapArray(float gapSize) {
    std::vector<float> angles{0};
    // Zero would divide by zero below and a negative gap has no meaning, so both leave the one
    // mark at 0. Written this way, the test catches NaN as well.
    if (!(gapSize > 0)) return angles;
    const float gaps = stage::pi / gapSize;
    const int most = 1000; // a ring that is all marks
    // If the gap divides pi evenly, both halves would end on pi. The count then leaves that mark
    // out, and it is added once between them.
    const bool whole = std::ceil(gaps) == std::floor(gaps);
    const int count = std::min(stage::toInt(gaps) - whole, most);
    for (int i = 1; i <= count; ++i) angles.push_back(float(i) * gapSize);
    if (whole) angles.push_back(stage::pi);
    for (int i = count; i >= 1; --i) angles.push_back(2 * stage::pi - float(i) * gapSize);
    return angles;
}

Object UpdateGizmoLine(Object object, const Vector3& scale, const Vector3& position, const Vector3& angles,
                       bool showGapLine, float gapSize, int ring, float startAngle) {
    // The object is passed by value, so a caller who gives none must keep the returned one to
    // update it next time.
    if (!object) object = make("Prefabs/Gizmo/RotateLine");
    object->setActive(true);
    object->setPlacement(position, stage::Quaternion::euler(angles));
    constexpr const char* names[] = {"LineX", "LineY", "LineZ"};
    for (int i = 0; i < 3; ++i) {
        const Object child = object->find(names[i]);
        const auto line = child ? child->component<stage::LineRenderer>() : nullptr;
        if (!line) continue;
        constexpr int steps = 30;
        line->points.clear();
        // 31 points, 12 degrees apart; the last falls on the first and closes the ring.
        for (int k = 0; k <= steps; ++k) line->points.push_back(pointOn(i, scale, float(k) * 2 * stage::pi / steps));
        // Thickness grows with the ring: a scale of 2 gives 0.01.
        line->widthMultiplier = scale.x * 0.005f;
        line->setSharedMaterial(unlitMaterial(colors[i], i));
    }
    bool& canUpdate = kept().canUpdateGapLine;
    if (!showGapLine) hideGapLines(object);
    // Marks are built only on the first call that shows them after one that didn't. Until a call
    // hides them again, further calls keep the old marks, even with another gap or start angle.
    if (showGapLine && canUpdate) {
        hideGapLines(object);
        for (const float angle : getGapArray(gapSize)) {
            const auto mark = stage::newObject("gapLine", object)->add<stage::LineRenderer>();
            mark->widthMultiplier = 0.04f;
            if (std::size_t(ring) >= std::size(colors)) continue;
            const Vector3 outer = pointOn(ring, scale, angle + startAngle);
            // Each mark runs from the ring inwards to 0.7 of its radius. The points are turned
            // into world space with the placement set above, so that has to happen first.
            mark->points = {object->localToWorld().point(outer), object->localToWorld().point(outer * 0.7f)};
            mark->setSharedMaterial(unlitMaterial(colors[ring], ring));
        }
    }
    canUpdate = !showGapLine;
    return object;
}

} // namespace editor::PrimitiveGizmos
