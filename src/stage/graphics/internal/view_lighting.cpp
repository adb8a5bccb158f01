#include "stage/graphics/internal/view_lighting.h"
#include "stage/device/platform.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/light.h"
#include "stage/scene/scene_object.h"
#include <algorithm>

namespace stage {
namespace {

Vector4 with(const Vector3& v, float w) { return {v.x, v.y, v.z, w}; }
Vector4 asVector(const Color& color) { return {color.r, color.g, color.b, color.a}; }

// All that reach the view: the sun first, then the others that shine from afar, then those that have a place.
std::vector<const Light*> lightsFor(const Frustum& frustum, const Light* sun) {
    std::vector<const Light*> lights;
    for (const Light* light : Light::all()) {
        if (light->intensity <= 0 || light->type == LightType::area) continue;
        if (light->type == LightType::directional ||
            frustum.sees({light->object()->position(), Vector3::one * light->range}))
            lights.push_back(light);
    }
    const auto place = [sun](const Light* light) {
        return light->type != LightType::directional ? 2 : light == sun ? 0 : 1;
    };
    std::stable_sort(lights.begin(), lights.end(), [&](auto* a, auto* b) { return place(a) < place(b); });
    return lights;
}

LightRecord recordOf(const Light& light) {
    const SceneObject& object = *light.object();
    const auto halfCone = [](float angle) { return std::cos(clamp(angle, 1, 179) / 2 * degree); };
    const float outer = halfCone(light.spotAngle);
    return {with(object.position(), float(light.type)),
            with(object.forward(), clamp(light.range, 1e-3f, 1e6f)),
            asVector(toLinear(light.color) * light.intensity),
            {outer, std::max(halfCone(light.innerSpotAngle), outer + 1e-3f)},
            light.cullingMask,
            lightingMask(light.lightingLayer())};
}

} // namespace

std::shared_ptr<const LightGrid> describeLight(const Look& look, ViewConstants& view) {
    const Environment& air = environment();
    const auto sun = air.activeSun();
    std::vector<LightRecord> lights;
    int everywhere = 0;
    for (const Light* light : lightsFor(Frustum::of(look.culling), sun.get())) {
        lights.push_back(recordOf(*light));
        everywhere += light->type == LightType::directional;
    }
    const bool shines = sun && sun->intensity > 0 && sun->type == LightType::directional;
    view.shadow = {0, 0, 0, shines ? 0.f : -1.f};
    const auto grid = std::make_shared<const LightGrid>(std::move(lights), everywhere);
    view.lightStart = grid->start;
    view.lightScale = grid->scale;
    view.lightCells = grid->cells;

    const Clock& clock = platform().clock;
    view.time = {float(clock.time), float(clock.delta), 0, 0};
    view.fog = {air.fogStart, 1 / std::max(air.fogEnd - air.fogStart, 1e-4f), air.fog ? 1.f : 0.f, 0};
    view.fogColor = asVector(toLinear(air.fogColor));
    const SphericalHarmonics ambient = air.ambient();
    for (int i = 0; i < 9; ++i) view.ambient[i] = {ambient.at[0][i], ambient.at[1][i], ambient.at[2][i], 0};
    return grid;
}

} // namespace stage
