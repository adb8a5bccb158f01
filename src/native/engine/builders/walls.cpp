/*
 * Turns named things of a world into boxes, and tests walkers and cameras against them. The
 * constructor measures each thing once and decides whether its box stops a walker or hides a view;
 * `go` and `clear` then read only the thing's current pose. So a thing may move or turn about the
 * vertical afterwards, but a new size, tilt or height above the ground goes unnoticed. Every test
 * happens in a frame turned as the thing is seen from above, where its box lies along the axes.
 */
#include "native/engine/builders/walls.h"

namespace standin {
namespace {

constexpr float body = 0.35f, knee = 0.35f, head = 1.5f; // how wide somebody is, what he steps over and goes below
constexpr float lens = 0.2f;                             // so far a camera stays away from all
constexpr float large = 3, thick = 1.2f;                 // the second-longest side of a house, and of more than a post

// How something is turned as seen from above.
Quaternion heading(const Quaternion& turn) {
    // A thing whose forward axis points almost straight up or down leaves too little of it on the
    // ground to tell a direction, so its up axis serves instead. Tipped by 90 degrees about x,
    // forward points down and up points ahead.
    const Vector3 ahead = turn * Vector3::forward, other = turn * Vector3::up;
    return Quaternion::look(std::abs(ahead.y) < 0.9f ? Vector3{ahead.x, 0, ahead.z} : Vector3{other.x, 0, other.z});
}

// What it fills round its place, turned as it is seen from above.
stage::Bounds roomOf(const Thing& thing) {
    // Taking the heading out again leaves only tilt and size in the box. Whoever uses it must turn
    // by `heading`, not by the whole turn, or the tilt counts twice.
    const Quaternion turn = thing.pose().turn;
    return stage::Matrix4::trs({}, heading(turn).inverse() * turn, thing.size()) * thing.bounds();
}

float secondLongest(Vector3 size) {
    return size.sum() - std::min({size.x, size.y, size.z}) - std::max({size.x, size.y, size.z});
}

} // namespace

Way::Way(World& world, Walls walls, const Thing* walker) : m_walls(std::move(walls)) {
    // Must come before the loop, which already asks for the ground's height.
    if (!m_walls.ground) m_walls.ground = [](float, float) { return 0.f; };
    for (const std::string& name : m_walls.things)
        for (const Thing* const named : world.called(name))
            for (const Thing* const thing : named == walker ? std::vector<const Thing*>() : world.whole(*named)) {
                // Groups and others without a shape have nothing to run into.
                if (thing->bounds().extents == Vector3()) continue;
                const stage::Bounds room = roomOf(*thing);
                const Vector3 place = thing->pose().place;
                const float above = place.y - onGround(place).y;
                m_all.push_back(
                    {thing, room, above + room.min().y < head && above + room.max().y > knee,
                     secondLongest(room.size()) > thick && (!walker || isHouse(world.whole(thing->outermost())))});
            }
}

// From where on and up to where it is, above the ground below its middle.
Vector2 Way::heightsOf(const Thing& thing) const {
    const auto [place, turn] = thing.pose();
    const stage::Bounds room = roomOf(thing);
    const Vector3 middle = place + heading(turn) * room.center;
    const float above = middle.y - onGround(middle).y;
    return {above - room.extents.y, above + room.extents.y};
}

// Measures the sides before any turn, so that a tilted part keeps its true ones; the larger of
// size and -size makes mirrored sizes positive. One single part must be large, begin below the
// knee and end above the head: a roof resting on posts does not count.
bool Way::isHouse(const std::vector<const Thing*>& whole) const {
    return std::ranges::any_of(whole, [&](const Thing* part) {
        const Vector3 size = part->size() * part->bounds().size();
        const auto [from, to] = heightsOf(*part);
        return secondLongest(max(size, -size)) > large && from < knee && to > head;
    });
}

bool Way::isLow(const std::vector<const Thing*>& whole) const {
    return std::ranges::all_of(whole, [&](const Thing* part) { return heightsOf(*part).y < 1; });
}

bool Way::hasPostBetween(Vector3 from, Vector3 to, float near) const {
    const Vector3 way{to.x - from.x, 0, to.z - from.z};
    return std::ranges::any_of(m_walls.posts, [&](const Walls::Post& post) {
        const Vector3 off{post.x - from.x, 0, post.z - from.z};
        const float along = stage::clamp(dot(off, way) / std::max(dot(way, way), 1e-6f), 0, 1);
        const Vector3 passed = lerp(from, to, along);
        return passed.y < onGround(passed).y + post.high && length(off - way * along) < post.radius + near;
    });
}

bool Way::isOpen(Vector3 place) const {
    const stage::Bounds& inside = m_walls.inside;
    return inside.contains({place.x, m_walls.ground(place.x, place.z), place.z});
}

// Out of each wall by its nearest side.
Vector3 Way::pushedOut(Vector3 place) const {
    // Somebody is a circle of radius `body`, and `edge` says how far his middle is beyond each
    // side, negative within. Beside a box the larger edge names the nearest side: 0.1 inside it,
    // he moves by 0.35 + 0.1. Past a corner he is moved away from the corner itself, which lets
    // him round it smoothly.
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
    for (const auto& [x, z, radius, high] : m_walls.posts) {
        const Vector3 away{place.x - x, 0, place.z - z};
        // Right at the middle there is no direction to leave by, so he goes to the right.
        if (const float far = length(away); far < radius + body)
            place += (far > 0 ? away / far : Vector3::right) * (radius + body - far);
    }
    return place;
}

Vector3 Way::go(Vector3 from, Vector3 to) const {
    constexpr float step = 0.2f; // narrower than any wall with somebody before it
    // The added one keeps each step shorter than 0.2 and makes at least one, so that even somebody
    // who stands still is pushed out: 0.9 gives 5 steps of 0.18.
    const int steps = int(distance(from, to) / step) + 1;
    const Vector3 each = (to - from) / float(steps);
    for (int i = 0; i < steps; ++i) {
        Vector3 next = from + each;
        // Leaving one wall can lead into its neighbour, as in a corner, hence several rounds.
        for (int corner = 0; corner < 3; ++corner) next = pushedOut(next);
        const auto isStep = [&](Vector3 way) { return std::abs(onGround(way).y - onGround(from).y) < knee; };
        // Along the edge, if not over it.
        for (const Vector3& way : {next, Vector3{next.x, 0, from.z}, Vector3{from.x, 0, next.z}})
            if ((isOpen(way) && isStep(way)) || !isOpen(from)) {
                // The first that fits wins: the whole step, then x alone, then z alone; if none
                // does, he stays. From a place that is not open the whole step is taken unchecked,
                // or he could never come back in.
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
        // Turning keeps the direction's length at 1, so what is met compares directly with
        // `wanted`.
        const float met = hit(stage::Ray{back * (from - stands.place), back * way}, room);
        if (met > 0) wanted = std::min(wanted, met); // else it looks out of it
    }
    const stage::Bounds& inside = m_walls.inside;
    const auto reach = [&](float at, float direction, float middle, float half) {
        // The room left up to the side it looks towards, then divided by the direction's share to
        // get a length along the way. At 50 of 60 with a share of 0.5, 9.8 are left, which allows
        // 19.6.
        const float left = half - lens - std::copysign(1.f, direction) * (at - middle);
        if (std::abs(direction) > 1e-4f) wanted = std::min(wanted, std::max(left, 0.f) / std::abs(direction));
    };
    reach(from.x, way.x, inside.center.x, inside.extents.x);
    reach(from.y, way.y, inside.center.y, inside.extents.y);
    reach(from.z, way.z, inside.center.z, inside.extents.z);
    return wanted;
}

} // namespace standin
