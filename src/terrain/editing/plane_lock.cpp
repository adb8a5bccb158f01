/*
 * Keeps a plane for strokes and shows it as a grid of lines. SetPlanePosition stores the plane and
 * point as given, then picks the nearest of 26 fixed sides, turns the object to it and may snap it
 * to cells. Only the shown object is snapped: point() and plane() stay as given, while normal() is
 * that of the chosen side. The lines are made once, on waking, and follow the object because they
 * lie in its space.
 */
#include "terrain/editing/plane_lock.h"
#include "stage/scene/copy.h"
#include <algorithm>

namespace terrain {

using stage::Quaternion;
using stage::Vector3;

const std::array<PlaneLock::Limit, 26>& PlaneLock::limits() {
    static const auto all = [] {
        std::array<Limit, 26> limits;
        auto next = limits.begin();
        const auto add = [&](const Vector3& angles, bool isRightAngle) {
            const Quaternion turn = Quaternion::euler(angles);
            *next++ = {turn * Vector3::up, turn, isRightAngle};
        };
        // Three tilts by eight turns of 45 degrees fill places 0 to 23. Of these only the -90 tilt
        // at 0, 90, 180 and 270 counts as a right angle.
        for (const float tilt : {-90.f, -45.f, -135.f})
            for (int k = 0; k < 8; ++k) add({tilt, 45.f * float(k), 0}, tilt == -90 && k % 2 == 0);
        add({0, 0, 0}, true);
        add({180, 0, 0}, true);
        limits[24].normal = Vector3::up; // exactly
        limits[25].normal = -Vector3::up;
        return limits;
    }();
    return all;
}

void PlaneLock::onWake() {
    if (m_lineRenderPrefab && !m_lineLength.empty()) drawGrid();
}

void PlaneLock::drawGrid() {
    const auto line = [this](const Vector3& from, const Vector3& to) {
        const auto object = stage::copy(m_lineRenderPrefab->object(), this->object());
        object->setLocalPosition({});
        const auto drawn = object->component<stage::LineRenderer>();
        drawn->useWorldSpace = false;
        drawn->points = {from, to};
        drawn->setStartWidth(m_lineWidth);
        drawn->setEndWidth(m_lineWidth);
    };
    const auto step = float(m_step);
    for (std::size_t i = 0; i < m_lineLength.size(); ++i) {
        const float a = -float(i + 1) * step, b = float(i) * step;
        // Each entry gives four lines, two each way. With step 5 the first, 4.9, puts lines at -5
        // and 0 that run from -27 to 22, so the grid's middle is at -2.5, half a step off the
        // origin.
        const float from = -(m_lineLength[i] + 0.5f) * step, to = (m_lineLength[i] - 0.5f) * step;
        line({a, 0, from}, {a, 0, to});
        line({b, 0, from}, {b, 0, to});
        line({from, 0, b}, {to, 0, b});
        line({from, 0, a}, {to, 0, a});
    }
    m_lineRenderPrefab->object()->setActive(false);
}

void PlaneLock::SetPlanePosition(const Vector3& normal, const Vector3& position, const Quaternion& rotation) {
    m_plane = stage::Plane::through(position, normal);
    m_point = m_position = position;
    updateOrientation(rotation);
}

void PlaneLock::updateOrientation(const Quaternion& rotation) {
    const Vector3 up = rotation * Quaternion::axisAngle(Vector3::right, -90) * Vector3::up;
    const auto likeness = [&](const Limit& limit) { return dot(limit.normal, up); };
    // The side is sought again unless the kept one matches fully. On a tie max_element takes the
    // earlier side.
    if (m_normalIndex < 0 || likeness(limits()[std::size_t(m_normalIndex)]) < 1)
        m_normalIndex = int(std::ranges::max_element(limits(), {}, likeness) - limits().begin());
    const Limit& limit = limits()[std::size_t(m_normalIndex)];
    m_normal = limit.normal;
    // The turn must come before snapping, which works through the object's matrices. Starting from
    // the origin keeps the cells from shifting with the last position.
    object()->setPlacement({}, limit.turn);
    if (m_useCell) snapToCells(limit);
    object()->setPosition(m_position);
}

void PlaneLock::snapToCells(const Limit& limit) {
    const auto toCell = [this](float at) {
        // Whole-number division drops the rest towards zero: with step 5, 13 becomes 10 and -7
        // becomes -5. The max keeps a step of zero from dividing.
        return float(stage::toInt(at) / std::max(m_step, 1) * std::max(m_step, 1));
    };
    Vector3 local = object()->worldToLocal().point(m_position) + object()->localToWorld().point({0, 0.5f, 0});
    if (limit.isRightAngle) local.y = std::ceil(local.y) + 0.5f * object()->up().y;
    m_lastLocal = {toCell(local.x), local.y, toCell(local.z)};
    m_position = object()->localToWorld().point(m_lastLocal);
}

Vector3 PlaneLock::GetIntersectWithLineAndPlane(const Vector3& point, const Vector3& direction,
                                                const Vector3& planeNormal, const Vector3& planePoint) {
    const Vector3 way = normalized(direction);
    // From height 10 straight down to a level plane at 0 this is -10 / -1, so 10 along the way.
    // The normal's length cancels out, but a way parallel to the plane would divide by zero, so
    // callers rule that out first.
    return point + way * (dot(planePoint - point, planeNormal) / dot(way, planeNormal));
}

} // namespace terrain
