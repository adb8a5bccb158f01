/*
 * Takes the engine's calls about gizmos, wireframes and one-frame drawings and hands them to the
 * classes that do the work, turning vectors, rotations and numbered kinds into the client's types
 * on the way. createGizmo makes an object and registers it under the engine's id. The update calls
 * then look it up by that id and do nothing when there is none, while deleteGizmo takes it out of
 * both GizmoManager and the render objects. The wireframe and drawing calls go to WireFrames, the
 * soft outline, DrawUtility or the curve view.
 */
#include "bindings/convert.h"
#include "bindings/render_api/classes.h"
#include "bindings/scene/classes.h"
#include "editor/marks/debug_curve_renderer.h"
#include "editor/marks/draw_utility.h"
#include "editor/marks/gizmo_manager.h"
#include "editor/marks/marks_callbacks.h"
#include "editor/marks/wire_frames.h"
#include "graphics/instancing/avatar_instance_manager.h"
#include "graphics/outline/editing_soft_outline.h"
#include "render_host/meshes/mesh_resource_container.h"
#include "render_host/objects/sandbox_object_manager.h"
#include "render_host/s_mirel_render_api.h"
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "bindings/serve.h"

namespace editor {

using engine::convert;
using engine::eGizmoType;
using render_host::Object;
using stage::Vector3;

void serveRenderMarks() { engine::serve<MarksCallbacks>(); }

// Gizmos are objects like all others, by their ids.

void MarksCallbacks::createGizmo(engine::cGameEntity entity, int id, engine::Text prefab, int gizmotype, int layer,
                                 engine::sVector3 pos, engine::sQuaternion rot, engine::sVector3 size) {
    // Checked before anything is made, since the new object is entered under this id further down.
    render_host::requireFreeId(id);
    const auto gizmos = GizmoManager::Instance();
    // Without a manager the object is null and the call ends with nothing registered. A missing
    // prefab name goes on as "".
    const Object object = gizmos ? gizmos->CreateGizmo(entity, eGizmoType(gizmotype), prefab.value_or("")) : nullptr;
    if (!object) return;
    const auto mark = object->need<render_host::SandboxObjectManager>();
    // Kept on the object because later calls bring just the id: updateBoundGizmo reads the owner's
    // guid back from here.
    mark->objectGuid = entity.guid();
    render_host::addRenderObject({.sandboxId = id, .gameObject = object});
    // For kRotateRingText the rotation and size that the engine sends are dropped: a size of (2,
    // 2, 2) still ends as Vector3::one. The position is used for all kinds.
    const bool onScreen = eGizmoType(gizmotype) == eGizmoType::kRotateRingText;
    object->setPlacement(convert(pos), onScreen ? stage::Quaternion() : convert(rot));
    // The placement above carries position and rotation alone; the size goes through here, where
    // kind and layer are known too.
    GizmoManager::UpdateGizmoSize(mark->objectGuid, object, layer, eGizmoType(gizmotype),
                                  onScreen ? Vector3::one : convert(size));
}

void MarksCallbacks::deleteGizmo(engine::sGuid guid, int objId) {
    // The object is looked up by its id, so this has to come before releaseObject gives the id up.
    // With no object under the id, both calls are still made, the first with a null object.
    GizmoManager::DeleteGizmo(guid, render_host::tryGetRenderGameObject(objId));
    render_host::sMirelRenderApi::releaseObject(guid, objId);
}

namespace {

// Calls the action with the object of that id, if there is one.
void with(int objId, auto action) {
    // The action runs before this returns, which is why the callers may capture their arguments by
    // reference.
    if (const Object object = render_host::tryGetRenderGameObject(objId)) action(object);
}

} // namespace

void MarksCallbacks::updateGizmoColor(int objId, int gizmotype, int color, bool highlighted, bool visible) {
    with(objId, [&](const Object& object) {
        // The colour goes through the manager's instance, so without one the gizmo keeps the look
        // it has.
        if (const auto gizmos = GizmoManager::Instance())
            gizmos->UpdateGizmoColor(object, eGizmoType(gizmotype), color, highlighted, visible);
    });
}

void MarksCallbacks::updateRotateRing(int objId, float from, float to) {
    with(objId, [&](const Object& object) { GizmoManager::UpdateRotateRing(object, from, to); });
}

void MarksCallbacks::updateTextGizmo(engine::cGameEntity entity, int objId, engine::sVector3 screenpos) {
    with(objId, [&](const Object& object) { GizmoManager::UpdateTextGizmo(entity, object, convert(screenpos)); });
}

void MarksCallbacks::updateBoundGizmo(int objId, int layer, int gizmotype, engine::sVector3 pos,
                                      engine::sQuaternion rot, engine::sVector3 size) {
    with(objId, [&](const Object& object) {
        // Rotation and size are taken as sent for all kinds here, with no exception for
        // kRotateRingText as in createGizmo.
        object->setPlacement(convert(pos), convert(rot));
        // An object without this component is still resized, with an empty guid as its owner.
        const auto mark = object->component<render_host::SandboxObjectManager>();
        GizmoManager::UpdateGizmoSize(mark ? mark->objectGuid : engine::sGuid(), object, layer, eGizmoType(gizmotype),
                                      convert(size));
    });
}

void MarksCallbacks::updateGizmoSize2D(int objId, int gizmotype, engine::sVector3 pos, engine::sVector2 pivot,
                                       float width, float height) {
    with(objId, [&](const Object& object) {
        // The z of the position is dropped.
        GizmoManager::UpdateGizmoSize2D(object, eGizmoType(gizmotype), {pos.x, pos.y}, convert(pivot), width, height);
    });
}

void MarksCallbacks::updateLineGizmo(int objId, engine::sVector3 start, engine::sVector3 end, float startwidth,
                                     float endwidth, bool, float, bool useWorldSpace) {
    // The unnamed bool and float of the signature have no effect; the widths, the ends and the
    // choice of space are all that reach the line.
    with(objId, [&](const Object& object) {
        GizmoManager::UpdateLineGizmo(object, convert(start), convert(end), startwidth, endwidth, useWorldSpace);
    });
}

void MarksCallbacks::updateGizmoMeshInfo(int objId, int gizmotype, float* positions, int* indices, int*, int vernum,
                                         int indnum) {
    with(objId, [&](const Object& object) {
        std::vector<Vector3> vertices;
        // `vernum` counts floats, not vertices: 9 gives three vertices, from i = 0, 3 and 6. With
        // 10 the result is the same, as an incomplete triple at the end is left out.
        for (int i = 0; i + 2 < vernum; i += 3) vertices.push_back({positions[i], positions[i + 1], positions[i + 2]});
        // `indnum` counts single indices. A negative count is taken as 0, and without vertices no
        // index is copied, so that triangles never come without points.
        const std::vector<std::uint32_t> triangles(indices, indices + (vertices.empty() ? 0 : std::max(indnum, 0)));
        GizmoManager::UpdateGizmoMeshInfo(object, eGizmoType(gizmotype), vertices, triangles);
    });
}

// Marks on other objects

void MarksCallbacks::createGizmoWireFrame(engine::sGuid guid, int layer, int platformId) {
    WireFrames::Instance().addWireFrameObject(guid, layer, platformId);
}

void MarksCallbacks::createGizmoWireFrameInstancingObj(int instanceID, int instanceDataId, int, engine::sVector3 pos,
                                                       engine::sQuaternion rot, engine::sVector3 size) {
    // `instanceID` finds the group and `instanceDataId` the member in it. The outline's map is
    // keyed by the member alone, so a second call for the same member replaces its entry, and
    // hiding needs no group. An unknown group changes nothing.
    if (const auto group = graphics::AvatarInstanceManager::Instance().getHISMInstance(instanceID))
        graphics::editingSoftOutline().m_drawInstancingObjs[instanceDataId] =
            group->GetWireframeObject(instanceDataId, convert(pos), convert(rot), convert(size));
}

void MarksCallbacks::hideGizmoWireFrameInstancingObj(int, int instanceDataId) {
    graphics::editingSoftOutline().m_drawInstancingObjs.erase(instanceDataId);
}

// For one frame

void MarksCallbacks::drawPhantomMesh(int meshId, int, engine::sVector3 pos, engine::sQuaternion rot,
                                     engine::sVector3 scale, float, int layer) {
    const auto found = render_host::findMesh(meshId);
    // The first entry of the LOD meshes is the one drawn; the check for an empty container must
    // stay in front of begin().
    if (found && !found->m_lodMeshes.empty())
        DrawUtility::Instance().drawPhantomMesh(found->m_lodMeshes.begin()->second,
                                                stage::Matrix4::trs(convert(pos), convert(rot), convert(scale)), layer);
}

void MarksCallbacks::drawWaterGizmo(int objId, engine::sVector3 position, engine::sQuaternion rotation,
                                    engine::sVector3 waterSize) {
    // The object only has to exist: where and how large the cube is comes from the arguments, not
    // from the object. It is drawn 0.01 lower than asked, so a y of 5 becomes 4.99.
    if (render_host::tryGetRenderGameObject(objId))
        DrawUtility::Instance().DrawSemiTransCube(convert(position) - Vector3{0, 0.01f, 0}, convert(rotation),
                                                  convert(waterSize), {});
}

void MarksCallbacks::debugDrawCurve(int cppCurveSize, void* cppData, int mirelKeyframeSize, void* mirelData) {
    const auto view = DebugCurveRenderer::Instance();
    // Left before either buffer is read, as there is nobody to draw for.
    if (!view) return;
    CppCurve samples;
    const auto* const pairs = static_cast<const float*>(cppData);
    for (int i = 0; i < cppCurveSize; ++i) {
        // The size counts pairs of time and value, not floats: 3 samples take 6 floats, and sample
        // 2 lies at places 4 and 5.
        samples.times.push_back(pairs[2 * i]);
        samples.values.push_back(pairs[2 * i + 1]);
    }
    std::vector<stage::CurveKey> keys;
    const auto* const numbers = static_cast<const float*>(mirelData);
    for (int i = 0; i < mirelKeyframeSize; ++i) {
        // A key takes four floats, in the order of the fields of CurveKey. With 2 keys, 8 floats
        // are read and the second key starts at place 4.
        const float* const key = numbers + 4 * i;
        keys.push_back({key[0], key[1], key[2], key[3]});
    }
    view->Draw(std::move(samples), keys);
}

} // namespace editor
