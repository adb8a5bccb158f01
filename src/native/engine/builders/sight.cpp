#include "native/engine/builders/sight.h"
#include <map>
#include <utility>

namespace standin {
namespace {

constexpr float knee = 0.35f, body = 0.35f; // how high it is, and how wide he is
constexpr float near = 0.5f;                // what is so near to the camera fills the picture
constexpr float after = 0.4f;               // seconds until it is drawn again: it could come and go

// Whether a thing fills the camera's picture, or is in the way to one of the places; what he carries is not.
bool hides(const Thing& thing, Vector3 from, std::initializer_list<Vector3> places) {
    const auto [place, turn] = thing.pose();
    const Quaternion back = turn.inverse();
    const stage::Bounds room{thing.bounds().center * thing.size(), thing.bounds().extents * thing.size()};
    const Vector3 eye = back * (from - place);
    return stage::Bounds{room.center, room.extents + Vector3::one * near}.contains(eye) ||
           std::ranges::any_of(places, [&](Vector3 to) {
               return hit(stage::Ray{eye, back * (to - from)}, room) < 1 - body / distance(from, to);
           });
}

} // namespace

Sight::Sight(Hand::State& hand, const Thing& figure, const Way& way)
    : m_hand(hand)
    , m_way(way)
    , m_near(hand.world.engine().get(hand.camera.part, "_nearClip").as<float>())
    , m_cut(m_near) {
    World& world = hand.world;
    std::map<const Thing*, std::vector<const Thing*>> wholes;
    for (const Thing& thing : world.things())
        if (thing.bounds().extents != Vector3()) wholes[&thing.outermost()].push_back(&thing);
    for (Thing& thing : world.things()) {
        const auto whole = wholes.find(&thing);
        if (whole != wholes.end() && &thing != &figure.outermost() && !way.isHouse(whole->second) &&
            !way.isLow(whole->second))
            m_hiders.push_back({&thing, whole->second});
    }
}

void Sight::clear(Vector3 feet, float eyes, float seconds) {
    const Vector3 from = m_hand.camera.pose().place, head = feet + Vector3::up * eyes,
                  knees = feet + Vector3::up * knee;
    for (auto& [thing, parts, left] : m_hiders) {
        const bool isInTheWay =
            std::ranges::any_of(parts, [&](const Thing* part) { return hides(*part, from, {head, knees}); });
        left = isInTheWay ? after : std::max(left - seconds, 0.f);
        if (thing->isDrawn() != (left == 0)) m_hand.world.draw(*thing, left == 0);
    }
    m_cutLeft = m_way.hasPostBetween(from, head, near) ? after : std::max(m_cutLeft - seconds, 0.f);
    cutTo(m_cutLeft > 0 ? beforeHim(head) : m_near);
}

// Up to half a metre before him, but no ground that the picture shows.
float Sight::beforeHim(Vector3 head) const {
    constexpr float step = 0.1f, grass = 0.1f;
    const auto [from, turn] = m_hand.camera.pose();
    const Vector2 half = m_hand.screen() * (m_hand.pixel() / 2); // of the picture, one ahead
    const auto cutsGround = [&](float away) {
        for (const float x : {-half.x, 0.f, half.x})
            for (const float y : {-half.y, 0.f, half.y}) {
                const Vector3 place = from + turn * (Vector3{x, y, 1} * away);
                if (place.y < m_way.onGround(place).y + grass) return true;
            }
        return false;
    };
    const float most = dot(head - from, turn * Vector3::forward) - 0.5f;
    float away = m_near;
    while (away + step < most && !cutsGround(away + step)) away += step;
    return away;
}

void Sight::cutTo(float away) {
    if (std::exchange(m_cut, away) != away) m_hand.world.changed(m_hand.camera.set("_nearClip", away));
}

} // namespace standin
