// A plane on which strokes of the brush stay. It is shown as a round grid, turned to one of 26 sides and set on cells.
#pragma once
#include "stage/core/event.h"
#include "stage/effects/strip_renderers.h"
#include "stage/scene/script.h"
#include <array>

namespace terrain {

class PlaneLock : public stage::Component {
public:
    using Vector3 = stage::Vector3;

    stage::Ref<stage::LineRenderer> m_lineRenderPrefab;               // what the grid's lines are copied from
    std::vector<float> m_lineLength = {4.9f, 4.7f, 4.4f, 3.6f, 2.3f}; // from the middle outwards, half of it, in steps
    float m_lineWidth = 0.1f;
    int m_step = 5;
    bool m_useCell = true;
    bool locked = false;
    stage::Event<> m_onDestroyEvent;

    const Vector3& normal() const { return m_normal; }
    const Vector3& point() const { return m_point; }
    const stage::Plane& plane() const { return m_plane; }

    void SetPlanePosition(const Vector3& normal, const Vector3& position, const stage::Quaternion& rotation);
    static Vector3 GetIntersectWithLineAndPlane(const Vector3& point, const Vector3& direction,
                                                const Vector3& planeNormal, const Vector3& planePoint);

    void onWake() override;
    void onDestroy() override { m_onDestroyEvent(); }

private:
    struct Limit {
        Vector3 normal;
        stage::Quaternion turn;
        bool isRightAngle;
    };
    static const std::array<Limit, 26>& limits();
    void drawGrid();
    void updateOrientation(const stage::Quaternion& rotation);
    void snapToCells(const Limit& limit);

    stage::Plane m_plane;
    Vector3 m_position, m_point; // snapped, and as it was given
    Vector3 m_normal = Vector3::up;
    Vector3 m_lastLocal;
    int m_normalIndex = -1;

    DESCRIBE(PlaneLock, m_lineRenderPrefab, m_lineLength, m_lineWidth, m_step, m_useCell)
};

} // namespace terrain
