// Shapes that the engine draws in each of its steps anew. All go to the debug shape drawer; what can be touched is kept
// for a frame, so that the engine may ask for it.
#pragma once
#include "bridge/wrapper.h"
#include "editor/marks/orientation_gizmo.h"
#include "foundation/singleton.h"
#include <array>

namespace editor {

class GizmoDrawer : public foundation::Singleton<GizmoDrawer> {
public:
    struct gizmoLine {
        stage::Vector3 start, end;
        stage::Color color;
    };
    struct gizmoWireCircle {
        stage::Vector3 center;
        stage::Quaternion rotate;
        float radius;
        stage::Color color;
    };
    struct gizmoWireCube {
        stage::Matrix4 mat;
        stage::Color color;
    };
    struct gizmoIcon {
        stage::Vector3 pos;
        engine::eGizmoIconNameId nameId;
        int selectId;
    };
    struct gizmoQuad {
        stage::Vector3 pos;
        stage::Color color;
        int selectId;
    };

    // In the order of their priorities; one that there is not draws nothing.
    void drawLines(const gizmoLine& line, engine::eGizmoPriority priority);
    void drawWireCircle(const gizmoWireCircle& circle, engine::eGizmoPriority priority);
    void drawWireCube(const gizmoWireCube& cube, engine::eGizmoPriority priority);
    // They show in the next frame.
    void drawIcon(const gizmoIcon& icon) { m_next.icons.push_back(icon); }
    void drawQuad(const gizmoQuad& quad) { m_next.quads.push_back(quad); }

    const std::vector<gizmoIcon>& getIcons() const { return m_shown.icons; }
    const std::vector<gizmoQuad>& getQuads() const { return m_shown.quads; }
    // As parts of half the screen: a quad has 6 pixels a side. Nothing without a main camera.
    static stage::Vector3 getQuadsScale();

    void Draw();

    // The first one stays.
    void showOrientationGizmo(const std::string& prefabPath, const stage::Vector3& position,
                              const stage::Quaternion& rotation);
    // Whether the orientation gizmo took it.
    bool handleMouseUp() { return m_orientationGizmo && m_orientationGizmo->onMouseButtonUp(); }

private:
    struct Shapes {
        std::vector<gizmoLine> lines;
        std::vector<gizmoWireCircle> circles;
        std::vector<gizmoWireCube> cubes;
    };
    struct Touched {
        std::vector<gizmoIcon> icons;
        std::vector<gizmoQuad> quads;
    };
    void add(auto Shapes::* list, const auto& shape, engine::eGizmoPriority priority);

    std::array<Shapes, std::size_t(engine::eGizmoPriority::kMax)> m_shapes;
    Touched m_shown, m_next;
    stage::Ref<OrientationGizmo> m_orientationGizmo;
};

} // namespace editor
