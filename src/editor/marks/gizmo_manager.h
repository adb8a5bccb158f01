// Handles, frames and signs that the engine keeps in the world while somebody edits it. A scene object shows each.
#pragma once
#include "bridge/wrapper.h"
#include "foundation/singleton.h"
#include "render_host/objects/rendering_object.h"
#include "stage/graphics/material.h"
#include "stage/ui/canvas.h"

namespace editor {

enum class eGizmoColor { kRed, kGreen, kBlue, kYellow, kWhite };

class GizmoManager : public foundation::BehaviourSingleton<GizmoManager> {
public:
    using Material = stage::Asset<stage::Material>;

    // What lies on the screen, in its pixels. Made when it is first asked for.
    stage::Ref<stage::Canvas> getCanvas();

    // None for an entity that is no gizmo. The path is that of a template for kinds that have none of their own.
    render_host::Object CreateGizmo(const engine::cGameEntity& entity, engine::eGizmoType type,
                                    const std::string& prefabPath);
    static void DeleteGizmo(const engine::sGuid& guid, const render_host::Object& object);

    // A touched one is yellow. Where it is not visible, some kinds keep their colour.
    void UpdateGizmoColor(const render_host::Object& object, engine::eGizmoType type, int color, bool highlighted,
                          bool visible);
    // The ways that a figure may take. Without vertices there are none.
    static void UpdateGizmoMeshInfo(const render_host::Object& object, engine::eGizmoType type,
                                    const std::vector<stage::Vector3>& vertices,
                                    const std::vector<std::uint32_t>& indices);
    // The part between two angles, in radians.
    static void UpdateRotateRing(const render_host::Object& object, float from, float to);
    // The place is told in parts of the screen, with a depth.
    static void UpdateTextGizmo(const engine::cGameEntity& entity, const render_host::Object& object,
                                const stage::Vector3& screenPosition);
    static void UpdateGizmoSize(const engine::sGuid& guid, const render_host::Object& object, int layer,
                                engine::eGizmoType type, const stage::Vector3& size);
    static void UpdateGizmoSize2D(const render_host::Object& object, engine::eGizmoType type, stage::Vector2 position,
                                  stage::Vector2 pivot, float width, float height);
    static void UpdateLineGizmo(const render_host::Object& object, const stage::Vector3& start,
                                const stage::Vector3& end, float startWidth, float endWidth, bool worldSpace);

    // Each is made once. What is not highlighted has half the strength.
    Material GetMaterial(int color, bool highlighted, bool transparent = false);
    Material GetTwoSidedTransparentMaterial(int color, bool highlighted, bool transparent);
    static Material GetLineMaterial(int color, bool highlighted, bool transparent); // a new one, dotted

private:
    render_host::Object makeObject(const engine::sGuid& guid, engine::eGizmoType type, const std::string& prefabPath);

    // By colour, whether highlighted, and whether transparent.
    std::map<std::tuple<int, bool, bool>, Material> m_colorMaterials, m_TSTMaterials;
    stage::Ref<stage::Canvas> m_UICanvas;
};

} // namespace editor
