// What a game marks in its world: chosen things, and what somebody sees. For tests and demo worlds.
#pragma once
#include "native/engine/builders/world.h"

namespace standin {

struct OutlineStyle {
    float width = 3;
    bool soft = false;
    bool canBeHidden = true;
};

// Round the thing and all that is on it. They must be shown already, and a game must run.
inline void outline(const World& world, const Thing& thing, Color color, OutlineStyle style = {}) {
    Control& engine = world.engine();
    void* const api = renderApi(engine);
    for (const Thing* part : world.whole(thing))
        engine.callbacks().sMirelRenderApi.showSelectionOutline(api, part->id(), record(color), style.width,
                                                                style.canBeHidden, style.soft, false);
}

inline void withoutOutline(const World& world, const Thing& thing) {
    Control& engine = world.engine();
    for (const Thing* part : world.whole(thing))
        engine.callbacks().sMirelRenderApi.hideSelectionOutline(renderApi(engine), part->id());
}

// Seen from above.
struct Wall {
    Vector2 low, high;
};

// All that stops the sight of somebody who looks round.
struct Ring {
    std::vector<float> angles, distances;
    std::vector<std::uint8_t> hits;
    std::vector<Vector3> points, directions;
};

// Rays to both sides of each corner that is near enough, and some between them: no more than our side takes.
inline Ring lookRound(Vector3 eye, float radius, const std::vector<Wall>& walls) {
    constexpr std::size_t most = 125;
    std::vector<float> angles;
    for (int i = 0; i < 12; ++i) angles.push_back(float(i) * 30 - 180);
    for (const Wall& wall : walls)
        for (const Vector2 corner :
             {wall.low, wall.high, Vector2{wall.low.x, wall.high.y}, Vector2{wall.high.x, wall.low.y}})
            if (std::hypot(corner.x - eye.x, corner.y - eye.z) < radius && angles.size() + 2 <= most)
                for (const float side : {-0.05f, 0.05f})
                    angles.push_back(std::atan2(corner.y - eye.z, corner.x - eye.x) / stage::degree + side);
    std::ranges::sort(angles);

    Ring ring;
    for (const float angle : angles) {
        const Vector3 way{std::cos(angle * stage::degree), 0, std::sin(angle * stage::degree)};
        float away = radius;
        for (const Wall& wall : walls) {
            const auto [x0, x1] = std::minmax({(wall.low.x - eye.x) / way.x, (wall.high.x - eye.x) / way.x});
            const auto [z0, z1] = std::minmax({(wall.low.y - eye.z) / way.z, (wall.high.y - eye.z) / way.z});
            const float in = std::max(x0, z0), out = std::min(x1, z1);
            if (in < out && in > 0) away = std::min(away, in);
        }
        ring.angles.push_back(angle);
        ring.distances.push_back(away);
        ring.hits.push_back(away < radius);
        ring.points.push_back(eye + way * away);
        ring.directions.push_back(way);
    }
    return ring;
}

// What an agent sees within the radius. All else lies in fog of that colour.
inline void see(const World& world, const Thing& agent, Ring ring, Vector3 eye, float radius, Color fog) {
    Control& engine = world.engine();
    void* const host = engine.get(nullptr, "ssMirelApi._instance").as<void*>();
    const auto& our = engine.callbacks().ssMirelApi;
    constexpr float farthest = 1000;
    our.updateSightVeiwSetting(host, true, farthest, record(fog), eye.y);
    const CircleStruct circle{.circleOrigin = record(eye),
                              .numSegments = int(ring.angles.size()),
                              .unobscuredRadius = 0,
                              .circleRadius = radius,
                              .visionHeight = eye.y,
                              .maskRadius = radius};
    our.updateSightViewCastData(host, agent.id(), circle, ring.angles.data(), ring.distances.data(),
                                reinterpret_cast<bool*>(ring.hits.data()), &ring.points[0].x, &ring.directions[0].x);
}

} // namespace standin
