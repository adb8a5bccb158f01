/*
 * Makes the scene objects that stand for the engine's gizmos and changes them as the engine tells.
 * CreateGizmo() picks an icon, a template or an empty object by kind; the Update methods then look
 * for the component they need and mostly do nothing where it is missing. Colours go through
 * materials cached by colour, strength and transparency, which many objects share. Bounds are not
 * part of the object: DrawUtility keeps them under the entity's guid, so they have to be cleared
 * by that guid.
 */
#include "editor/marks/gizmo_manager.h"
#include "bindings/audio_voxel_gizmo/classes.h"
#include "bindings/scene/classes.h"
#include "diagnostics/profiler/profiler_manager.h"
#include "editor/marks/draw_utility.h"
#include "editor/marks/gizmo_parts.h"
#include "editor/marks/primitive_gizmos.h"
#include "editor/marks/wire_frames.h"
#include "render_host/objects/sandbox_object_manager.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "stage/ui/control_factory.h"
#include "stage/ui/graphic_raycaster.h"

namespace editor {

using enum engine::eGizmoType;
using engine::eGizmoType;
using render_host::Object;
using stage::Color;
using stage::MeshRenderer;
using stage::Vector2;
using stage::Vector3;

namespace {

// Relies on the icon kinds standing in one run in the enum; kIconSurfaceUI is tested by itself.
bool isIcon(eGizmoType type) { return (type >= kIconSpotLight && type <= kIconBaseParticle) || type == kIconSurfaceUI; }

// Nothing to see, but it can be clicked.
Object makeIcon(const engine::sGuid& guid) {
    const Object object = stage::newObject("");
    object->add<stage::Canvas>()->setMode(stage::CanvasMode::world);
    object->add<stage::GraphicRaycaster>();
    object->add<GizmoClick>();
    // GizmoClick looks for this component on its own object to learn which entity was clicked, so
    // both belong on the same object.
    object->add<render_host::SandboxObjectManager>()->objectGuid = guid;
    const auto image = stage::makeRawImage(object);
    // The image is there for the raycaster to hit; its clear colour keeps it out of sight.
    image->setColor(Color::clear);
    image->rect().setSizeDelta({1, 1});
    return object;
}

void paint(const Object& object, const GizmoManager::Material& material) {
    for (const auto& renderer : object->componentsBelow<MeshRenderer>(true)) renderer->setSharedMaterial(material);
}

Color colorOf(int color) {
    switch (eGizmoColor(color)) {
    case eGizmoColor::kGreen:
        return {0, 1, 0};
    case eGizmoColor::kBlue:
        return {0, 0, 1};
    case eGizmoColor::kYellow:
        return {1, 0.92156863f, 0.015686275f};
    case eGizmoColor::kWhite:
        return Color::white;
    // Red, and also each number that is no known colour.
    default:
        return {1, 0, 0};
    }
}
// Where there is no white.
Color plainColorOf(int color) { return colorOf(eGizmoColor(color) == eGizmoColor::kWhite ? 0 : color); }

GizmoManager::Material makeMaterial(const char* shader, const Color& color, bool highlighted, bool transparent) {
    const auto material = stage::makeAsset<stage::Material>(stage::Shader::find(shader));
    // The alpha is set apart from the strength: green that is not highlighted and is transparent
    // becomes (0, 0.5, 0) with alpha 0.16, not 0.08.
    const Color shown = highlighted ? color : color * 0.5f;
    material->set("_Color", Color{shown.r, shown.g, shown.b, transparent ? 0.16f : 1});
    return material;
}

} // namespace

// Materials

GizmoManager::Material GizmoManager::GetMaterial(int color, bool highlighted, bool transparent) {
    // A key asked for the first time gets an empty entry, which is filled through this reference.
    // The result is shared, so a change to it would show on each object that uses it.
    auto& material = m_colorMaterials[{color, highlighted, transparent}];
    if (!material)
        material = makeMaterial("Morwent/IDE/Gizmo/GizmoTransparent", colorOf(color), highlighted, transparent);
    return material;
}

GizmoManager::Material GizmoManager::GetTwoSidedTransparentMaterial(int color, bool highlighted, bool transparent) {
    // Has a cache of its own, since the same key in m_colorMaterials stands for another shader.
    // White and red have separate entries here, though both look red.
    auto& material = m_TSTMaterials[{color, highlighted, transparent}];
    if (!material)
        material =
            makeMaterial("Morwent/IDE/Gizmo/GizmoTransparentTwoSided", plainColorOf(color), highlighted, transparent);
    return material;
}

// Not cached, unlike the two above, so a change to the result stays with whoever asked for it.
GizmoManager::Material GizmoManager::GetLineMaterial(int color, bool highlighted, bool transparent) {
    const auto material = makeMaterial("Morwent/IDE/Gizmo/GizmoDotted", plainColorOf(color), highlighted, transparent);
    material->set("_Tiling", 40.f);
    return material;
}

// Objects

stage::Ref<stage::Canvas> GizmoManager::getCanvas() {
    if (!m_UICanvas)
        m_UICanvas = stage::copy(stage::loadAsset<stage::Template>("Prefabs/GizmoUICanvas")->root.get(), object())
                         ->component<stage::Canvas>();
    return m_UICanvas;
}

Object GizmoManager::makeObject(const engine::sGuid& guid, eGizmoType type, const std::string& prefabPath) {
    // Icons leave here and never go through the colouring below.
    if (isIcon(type)) return makeIcon(guid);
    // Only these two kinds use the caller's path; for the others it is ignored.
    const bool given = type == kNone || type == kBone;
    const bool hidden = type == kStartPortal && settings::setting().IsElectronEditor; // that editor has its own
    const auto prefab = stage::loadAsset<stage::Template>(given ? prefabPath : hidden ? "" : gizmoTemplate(type));
    // Without a template there is still an empty object, so the caller has something to name and
    // update.
    const Object object = prefab ? stage::copy(prefab->root.get()) : stage::newObject("");
    // These two lie on the screen and go under the canvas. The rest start in colour 0, red, not
    // highlighted; kinds without a colour ignore that.
    if (type == kRotateRingText || type == kSelectFrame)
        object->setParent(getCanvas()->object(), stage::Keep::worldPlacement);
    else
        UpdateGizmoColor(object, type, 0, false, true);
    return object;
}

Object GizmoManager::CreateGizmo(const engine::cGameEntity& entity, eGizmoType type, const std::string& prefabPath) {
    // The entity is tested first, as its component can only be asked for when there is one.
    if (!entity || !entity._sGizmoComponentEx()) return {};
    const engine::sGuid guid = entity.guid();
    const Object object = makeObject(guid, type, prefabPath);
    object->name = entity.name().value_or("");
    // Only the renderer and an empty holder are made here; the mesh itself comes with
    // UpdateGizmoMeshInfo().
    if (type == kNavMesh) {
        object->add<MeshRenderer>()->setSharedMaterial(
            stage::makeAsset<stage::Material>(stage::Shader::find("Morwent/IDE/Gizmo/NaveMeshShow/Face")));
        object->add<stage::MeshHolder>();
    }
    return object;
}

// Removes what other drawers keep under this guid. The object itself is not destroyed here.
void GizmoManager::DeleteGizmo(const engine::sGuid& guid, const Object& object) {
    DrawUtility::Instance().ClearFrameBound(guid);
    DrawUtility::Instance().ClearCubeBound(guid);
    WireFrames::Instance().ClearWireFrame(guid);
    if (diagnostics::ProfilerManager::HasInstance())
        diagnostics::ProfilerManager::Instance()->ShowRenderInfo(object, false);
}

// Changes

void GizmoManager::UpdateGizmoColor(const Object& object, eGizmoType type, int color, bool highlighted, bool visible) {
    // For kinds that use this, a touch changes the colour to yellow. The default case below uses
    // the plain colour instead and shows a touch by full rather than half strength.
    const int shown = highlighted ? int(eGizmoColor::kYellow) : color;
    switch (type) {
    case kStartPortal:
    case kRotateRing:
    case kRotateRingText:
    case kNavMesh:
        return;
    case kRound:
        return PrimitiveGizmos::UpdateAudioSourceGizmoColor(object, color);
    case kTranslateArrow:
    case kCube:
        // Always at full strength, since the touch is already in the colour.
        return paint(object, GetMaterial(shown, true));
    case kTranslatePlane:
        if (const auto plane = object->component<GizmoTranslatePlane>()) {
            // The face is see-through with alpha 0.16, while its two edge lines are opaque.
            plane->m_PlaneRenderer->setSharedMaterial(GetMaterial(shown, true, true));
            for (const auto& line : {plane->m_Line1Renderer, plane->m_Line2Renderer})
                line->setSharedMaterial(GetMaterial(shown, true));
        }
        return;
    case kRotateQuarterRing:
    case kRotateRingArrow:
        // At rest the ring is see-through; touched, it turns opaque. When it is not visible it
        // keeps the material it had.
        if (visible) paint(object, GetTwoSidedTransparentMaterial(shown, true, !highlighted));
        return;
    case kLine:
        if (const auto line = object->component<stage::LineRenderer>(); line && visible)
            line->ownMaterial()->set("_Color", plainColorOf(shown));
        return;
    case kMirror:
        // UpdateMaterial() sets hasMaterial, so a mirror is painted once and later calls leave it
        // alone. Neither the colour nor the touch matters to it.
        if (const auto mirror = object->component<GizmoMirror>(); mirror && !mirror->hasMaterial) {
            const auto material = stage::loadAsset<stage::Material>("Materials/LowPolyEditor/Mirror")->copy();
            material->set("_Color", Color{1, 0, 0, 0.16f});
            mirror->UpdateMaterial(material);
        }
        return;
    default:
        return paint(object, GetMaterial(color, highlighted));
    }
}

void GizmoManager::UpdateGizmoMeshInfo(const Object& object, eGizmoType type, const std::vector<Vector3>& vertices,
                                       const std::vector<std::uint32_t>& indices) {
    if (type != kNavMesh) return;
    auto holder = object->component<stage::MeshHolder>();
    // The old mesh goes before the vertices are looked at, so an empty list takes the shown ways
    // away.
    if (holder) holder->setSharedMesh(nullptr);
    if (vertices.empty()) return;
    if (!holder) holder = object->add<stage::MeshHolder>();
    const auto mesh = stage::makeAsset<stage::Mesh>();
    mesh->setPositions(vertices);
    mesh->setTriangles(indices);
    // One colour for each vertex, so the list has to be as long as the positions.
    mesh->setColors(std::vector(vertices.size(), stage::ByteColor{0, 192, 255, 196}));
    holder->setSharedMesh(mesh);
}

void GizmoManager::UpdateRotateRing(const Object& object, float from, float to) {
    const auto ring = object->component<MeshRenderer>();
    if (!ring) return;
    // The angles may come in either order: from 2 to 0.5 gives the same part as from 0.5 to 2.
    ring->ownMaterial()->set("_RadiansFrom", std::min(from, to));
    ring->ownMaterial()->set("_RadiansTo", std::max(from, to));
}

void GizmoManager::UpdateTextGizmo(const engine::cGameEntity& entity, const Object& object,
                                   const Vector3& screenPosition) {
    // An entity that is gone and one without a text component both end as an empty component, and
    // nothing changes.
    const auto text = entity ? entity._sUITextGizmoComponent() : engine::sUITextGizmoComponent();
    if (!text) return;
    if (const auto shown = object->component<GizmoUIText>()) shown->m_Text->setText(text._textstr().value_or(""));
    const stage::Int2 screen = settings::RuntimeValue::ScreenSize();
    if (const auto rect = object->component<stage::RectTransform>())
        rect->setAnchoredPosition3D({(screenPosition.x - 0.5f) * float(screen.x),
                                     (screenPosition.y - 0.5f) * float(screen.y), screenPosition.z});
}

void GizmoManager::UpdateGizmoSize(const engine::sGuid& guid, const Object& object, int layer, eGizmoType type,
                                   const Vector3& size) {
    // Comes before the bounds are drawn, because those calls are given the object and should meet
    // it with its new size.
    object->setLocalScale(size);
    DrawUtility& drawn = DrawUtility::Instance();
    if (type == kStartPortal) object->layer = layer;
    if (type == kWrapBound) {
        // A kept box stays until its owner's are cleared, so without this each change of size
        // would leave the former box standing beside the new one.
        drawn.ClearCubeBound(guid);
        drawn.DrawCubeBound(*object, guid, layer);
    }
    if (type == kFrameBound) {
        drawn.ClearFrameBound(guid);
        drawn.DrawFrame(*object, guid, layer);
    }
}

void GizmoManager::UpdateGizmoSize2D(const Object& object, eGizmoType type, Vector2 position, Vector2 pivot,
                                     float width, float height) {
    if (type == kProgressBar) {
        const Object ring = object->find("ProgressBar/Ring");
        // For a progress bar the width is not a size but the filled part of the ring; position,
        // pivot and height are not used.
        if (const auto image = ring ? ring->component<stage::Image>() : nullptr) image->setFillAmount(width);
    }
    if (const auto rect = object->component<stage::RectTransform>(); rect && type == kSelectFrame) {
        rect->setAnchor({});
        // The pivot decides which point of the frame lies on the position set next.
        rect->setPivot(pivot);
        object->setPosition({position.x, position.y, 0});
        rect->setSizeDelta({width, height});
    }
}

void GizmoManager::UpdateLineGizmo(const Object& object, const Vector3& start, const Vector3& end, float startWidth,
                                   float endWidth, bool worldSpace) {
    const auto line = object->component<stage::LineRenderer>();
    if (!line) return;
    line->points = {start, end};
    // The curve runs from 0 at the start of the line to 1 at its end. With a multiplier of 1 the
    // two widths count as they are given.
    line->widthCurve = stage::Curve({{0, startWidth}, {1, endWidth}});
    line->widthMultiplier = 1;
    line->useWorldSpace = worldSpace;
}

} // namespace editor
