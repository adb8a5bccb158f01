#include "native/engine/builders/walls.h"

namespace standin {
namespace {

constexpr float body = 0.35f, knee = 0.35f, head = 1.5f; // how wide somebody is, what he steps over and goes below
constexpr float lens = 0.2f;                             // so far a camera stays away from all

// How something is turned as seen from above.
Quaternion heading(const Quaternion& turn) {
    const Vector3 ahead = turn * Vector3::forward, other = turn * Vector3::up;
    return Quaternion::look(std::abs(ahead.y) < 0.9f ? Vector3{ahead.x, 0, ahead.z} : Vector3{other.x, 0, other.z});
}

} // namespace

Way::Way(World& world, Walls walls, const Thing* walker) : m_walls(std::move(walls)) {
    if (!m_walls.ground) m_walls.ground = [](float, float) { return 0.f; };
    for (const std::string& name : m_walls.things)
        for (const Thing* const named : world.called(name))
            for (const Thing* const thing : named == walker ? std::vector<const Thing*>() : world.whole(*named)) {
                if (thing->bounds().extents == Vector3()) continue;
                const auto [place, turn] = thing->pose();
                const auto room =
                    stage::Matrix4::trs({}, heading(turn).inverse() * turn, thing->size()) * thing->bounds();
                const float above = place.y - onGround(place).y;
                const Vector3 size = room.size();
                const float thinnest = std::min({size.x, size.y, size.z}), longest = std::max({size.x, size.y, size.z});
                m_all.push_back({thing, room, above + room.min().y < head && above + room.max().y > knee,
                                 size.sum() - thinnest - longest > 1.2f});
            }
}

bool Way::isOpen(Vector3 place) const {
    const stage::Bounds& inside = m_walls.inside;
    return inside.contains({place.x, m_walls.ground(place.x, place.z), place.z});
}

// Out of each wall by its nearest side.
Vector3 Way::pushedOut(Vector3 place) const {
    for (const Wall& wall : m_all) {
        if (!wall.stops) continue;
        const Pose stands = wall.thing->pose();
        const Quaternion turn = heading(stands.turn);
        const Vector3 own = turn.inverse() * (place - stands.place) - wall.room.center;
        const Vector3 &half = wall.room.extents, edge{std::abs(own.x) - half.x, 0, std::abs(own.z) - half.z};
        if (edge.x >= body || edge.z >= body) continue;
        const float corner = std::hypot(edge.x, edge.z);
        Vector3 out;
        if (edge.x > 0 && edge.z > 0)
            out = corner < body ? edge * (body / std::max(corner, 1e-3f) - 1) : Vector3();
        else if (edge.x > edge.z)
            out.x = body - edge.x;
        else
            out.z = body - edge.z;
        place += turn * Vector3{std::copysign(out.x, own.x), 0, std::copysign(out.z, own.z)};
    }
    for (const auto& [x, z, radius] : m_walls.posts) {
        const Vector3 away{place.x - x, 0, place.z - z};
        if (const float far = length(away); far < radius + body)
            place += (far > 0 ? away / far : Vector3::right) * (radius + body - far);
    }
    return place;
}

Vector3 Way::go(Vector3 from, Vector3 to) const {
    constexpr float step = 0.2f; // narrower than any wall with somebody before it
    const int steps = int(distance(from, to) / step) + 1;
    const Vector3 each = (to - from) / float(steps);
    for (int i = 0; i < steps; ++i) {
        Vector3 next = from + each;
        for (int corner = 0; corner < 3; ++corner) next = pushedOut(next);
        const auto isStep = [&](Vector3 way) { return std::abs(onGround(way).y - onGround(from).y) < knee; };
        // Along the edge, if not over it.
        for (const Vector3& way : {next, Vector3{next.x, 0, from.z}, Vector3{from.x, 0, next.z}})
            if ((isOpen(way) && isStep(way)) || !isOpen(from)) {
                from = way;
                break;
            }
    }
    return onGround(from);
}

float Way::clear(Vector3 from, Vector3 way, float wanted) const {
    for (const Wall& wall : m_all) {
        if (!wall.hides) continue;
        const Pose stands = wall.thing->pose();
        const Quaternion back = heading(stands.turn).inverse();
        const stage::Bounds room{wall.room.center, wall.room.extents + Vector3::one * lens};
        const float met = hit(stage::Ray{back * (from - stands.place), back * way}, room);
        if (met > 0) wanted = std::min(wanted, met); // else it looks out of it
    }
    const float flat = std::max(std::hypot(way.x, way.z), 1e-4f);
    for (const auto& [x, z, radius] : m_walls.posts) {
        const float right = x - from.x, ahead = z - from.z, thick = radius + lens;
        const float along = (right * way.x + ahead * way.z) / flat, aside = (right * way.z - ahead * way.x) / flat;
        if (along > thick && std::abs(aside) < thick)
            wanted = std::min(wanted, (along - std::sqrt(thick * thick - aside * aside)) / flat);
    }
    const stage::Bounds& inside = m_walls.inside;
    const auto reach = [&](float at, float direction, float middle, float half) {
        const float left = half - lens - std::copysign(1.f, direction) * (at - middle);
        if (std::abs(direction) > 1e-4f) wanted = std::min(wanted, std::max(left, 0.f) / std::abs(direction));
    };
    reach(from.x, way.x, inside.center.x, inside.extents.x);
    reach(from.y, way.y, inside.center.y, inside.extents.y);
    reach(from.z, way.z, inside.center.z, inside.extents.z);
    return wanted;
}

} // namespace standin
