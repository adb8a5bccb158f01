// Scripts on the templates of gizmos.
#pragma once
#include "bridge/wrapper.h"
#include "stage/core/describe.h"
#include "stage/effects/strip_renderers.h"
#include "stage/ui/pointer_events.h"
#include "stage/ui/text.h"

namespace editor {

// Tells the engine of a click on what presents an entity.
struct GizmoClick : stage::Script, stage::PointerClickHandler {
    void onPointerClick(stage::PointerData& data) override;

    DESCRIBE(GizmoClick)
};

// Two-sided, and never painted again once it has a material.
class GizmoMirror : public stage::Script {
public:
    stage::Ref<stage::MeshRenderer> mirrorPlane;
    bool hasMaterial = false;

    void onWake() override;
    void UpdateMaterial(const stage::Asset<stage::Material>& material);

    DESCRIBE(GizmoMirror, mirrorPlane)
};

// A handle for two axes, with a line towards each.
struct GizmoTranslatePlane : stage::Script {
    stage::Ref<stage::MeshRenderer> m_PlaneRenderer, m_Line1Renderer, m_Line2Renderer;

    DESCRIBE(GizmoTranslatePlane, m_PlaneRenderer, m_Line1Renderer, m_Line2Renderer)
};

struct GizmoUIText : stage::Script {
    stage::Ref<stage::Text> m_Text;

    DESCRIBE(GizmoUIText, m_Text)
};

// Lines along a cone that opens forward by 45 degrees to each side.
struct WireConeGenerator : stage::Script {
    stage::Ref<stage::LineRenderer> m_lineLeft, m_lineRight, m_lineUp, m_lineDown, m_lineRing;
    stage::Asset<stage::Material> m_Material;
    stage::Color m_color{1, 0.92f, 0.016f};

    void onStart() override;

    DESCRIBE(WireConeGenerator, m_lineLeft, m_lineRight, m_lineUp, m_lineDown, m_lineRing, m_Material, m_color)
};

// Lets resources find them: "Prefabs/Gizmo/TranslateArrow".
void addGizmoTemplates();
// The one that shows this kind; empty for kinds without.
std::string gizmoTemplate(engine::eGizmoType type);

} // namespace editor
