/*
 * Gathers the lights, fog, clock and reflections that one view is drawn with. `describeLight`
 * takes the lights that reach the view, numbers the shadow maps of the nearest lamps, moves the
 * sun into constants of its own and puts the rest into a grid. The order counts: map numbers are
 * written through pointers into the list of records, so this comes before the sun is taken out of
 * that list and before the grid is made from it. Between calls only the latest grids are kept.
 */
#include "stage/graphics/internal/view_lighting.h"
#include "stage/device/platform.h"
#include "stage/graphics/additional_data.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/internal/reflections.h"
#include "stage/graphics/internal/shadow_maps.h"
#include "stage/graphics/light.h"
#include "stage/graphics/pipeline_settings.h"
#include "stage/scene/of_app.h"
#include "stage/scene/scene_object.h"
#include <algorithm>

namespace stage {
namespace {

Vector4 with(const Vector3& v, float w) { return {v.x, v.y, v.z, w}; }
Vector4 asVector(const Color& color) { return {color.r, color.g, color.b, color.a}; }

// Of a light's colour, and of its highlights. Less than none would darken what it reaches; much more would leave the
// range of numbers where shaders multiply the two, and end as black.
float asBrightness(float value) { return clamp(value, 0, 1e9f); }

// The first number is the exponent of the falloff, or -1 for the inverse square. Without
// additional data a light gets that, no radius and full highlights; the bias applies in both
// cases.
Vector4 shapeOf(const Light& light) {
    const auto data = light.object()->component<LightAdditionalData>();
    const float bias = shadowBiasOf(light).depth;
    if (!data) return {-1, 0, 1, bias};
    return {data->useInverseSquareFallOff ? -1 : std::max(0.f, data->falloffExponent),
            std::max(0.f, data->sourceRadius), asBrightness(data->specularIntensity), bias};
}

LightRecord recordOf(const Light& light) {
    const SceneObject& object = *light.object();
    const float range = clamp(light.range, 1e-3f, 1e6f);
    // Made linear before the intensity multiplies it, since `color` is kept as it looks.
    const Color color = toLinear(light.color) * light.intensity;
    const float outer = std::cos(halfCone(light.spotAngle));
    // A smaller angle has the larger cosine: 30 and 21 degrees give cos 15 = 0.966 and cos 10.5 =
    // 0.983. The inner one stays at least 0.001 above the outer, so the soft edge between them has
    // a width even if the angles are equal or swapped. The -1 that starts the last vector means no
    // shadow map, until `numberMaps` writes one there.
    return {with(object.position(), float(light.type)),
            with(object.forward(), range),
            with({asBrightness(color.r), asBrightness(color.g), asBrightness(color.b)},
                 light.shadows == LightShadows::soft),
            {outer, std::max(std::cos(halfCone(light.innerSpotAngle)), outer + 1e-3f)},
            light.cullingMask,
            lightingMask(light.lightingLayer()),
            shapeOf(light),
            {-1, clamp(light.shadowStrength, 0, 1), clamp(light.shadowNearPlane, 0.01f, range / 2),
             0.5f + shadowBiasOf(light).normal * 3}};
}

// Games choose these numbers, and some are none: such a light would blacken all that it reaches.
bool sound(const LightRecord& light) {
    // One test for all: an infinity or NaN in any of the numbers makes the sum one too.
    return std::isfinite((light.position + light.direction + light.color + light.shape + light.shadow).sum());
}

struct SeenLight {
    const Light* light;
    LightRecord record;
};

// All that reach the view: the sun first, then the others that shine from afar, then those that have a place.
std::vector<SeenLight> lightsFor(const Frustum& frustum, const Light* sun) {
    std::vector<SeenLight> lights;
    for (const Light* light : Light::all()) {
        // An intensity that is NaN passes this comparison and is dropped by `sound` below.
        if (light->intensity <= 0 || light->type == LightType::area) continue;
        const bool reaches = light->type == LightType::directional ||
                             frustum.sees({light->object()->position(), Vector3::one * light->range});
        if (!reaches) continue;
        if (const LightRecord record = recordOf(*light); sound(record)) lights.push_back({light, record});
    }
    // Gives 0 to the sun, 1 to the other directional lights and 2 to lamps. The sort is stable, so
    // lights of one rank keep their order in `Light::all()`; `gridOf` finds a grid again only if
    // the records come in the same order.
    const auto place = [sun](const SeenLight& seen) {
        return seen.light->type != LightType::directional ? 2 : seen.light == sun ? 0 : 1;
    };
    std::ranges::stable_sort(lights, {}, place);
    return lights;
}

// Gives the nearest lamps that cast shadows the numbers of their maps.
std::vector<LightRecord> numberMaps(std::vector<std::pair<float, LightRecord*>> lamps) {
    const auto most = std::size_t(std::max(PipelineSettings::inForce().lampShadows, 0));
    std::sort(lamps.begin(), lamps.end(), [](auto& a, auto& b) { return a.first < b.first; });
    // Lamps beyond the limit keep their -1. With a limit of 2 and distances 9, 3 and 5, the lamp
    // at 3 gets map 0, the one at 5 gets map 1 and the one at 9 none.
    if (lamps.size() > most) lamps.resize(most);
    std::vector<LightRecord> numbered;
    for (const auto& [away, lamp] : lamps) {
        // Written through the pointer first, then copied, so the caller's record and the returned
        // one carry the same number.
        lamp->shadow.x = float(numbered.size());
        numbered.push_back(*lamp);
    }
    return numbered;
}

// Most lights stay where they are, so the grids of the latest views serve again.
std::shared_ptr<const LightGrid> gridOf(const std::vector<LightRecord>& lights, int everywhere) {
    struct Kept {
        std::vector<std::shared_ptr<const LightGrid>> grids; // the latest first
    };
    auto& grids = ofApp<Kept>().grids;
    const auto bits = [](const std::vector<LightRecord>& all) { return std::as_bytes(std::span(all)); };
    // `everywhere` needs no comparison: it is the number of directional records, and each record
    // holds its light's type.
    auto found = std::ranges::find_if(
        grids, [&](const auto& grid) { return std::ranges::equal(bits(grid->records), bits(lights)); });
    if (found == grids.end()) {
        constexpr std::size_t most = 8;
        if (grids.size() == most) grids.pop_back();
        found = grids.insert(grids.end(), std::make_shared<const LightGrid>(lights, everywhere));
    }
    // Moves the grid in use to the front and the others one back, so that the last is the one
    // unused for longest: A B C with C found becomes C A B.
    std::rotate(grids.begin(), found, found + 1);
    return grids.front();
}

} // namespace

// `view.viewer` must be set before, since the distances of lamps are measured from it.
ViewLights describeLight(const Look& look, ViewConstants& view) {
    const Environment& air = environment();
    const auto sun = air.activeSun();
    const Frustum frustum = Frustum::of(look.culling);
    const std::vector<SeenLight> seen = lightsFor(frustum, sun.get());
    std::vector<LightRecord> lights;
    for (const SeenLight& each : seen) lights.push_back(each.record);
    int everywhere = 0;
    // Points into `lights`, which must neither grow nor shrink until `numberMaps` is done.
    std::vector<std::pair<float, LightRecord*>> shadowing;
    for (std::size_t i = 0; i < seen.size(); ++i) {
        const bool lamp = seen[i].light->type != LightType::directional;
        everywhere += !lamp;
        if (lamp && castsShadows(*seen[i].light, look))
            shadowing.emplace_back(distance(lights[i].position.xyz(), view.viewer.xyz()), &lights[i]);
    }
    auto withShadows = numberMaps(std::move(shadowing));
    // The sun may have been left out for its intensity or its numbers, and then another light
    // stands first. `everywhere` is asked before `seen[0]`, as the list can be empty.
    const bool shines = sun && everywhere && seen[0].light == sun.get();
    view.shadow = {0, 0, 0, shines ? 0.f : -1.f};
    if (shines) {
        view.sun = lights.front();
        lights.erase(lights.begin());
    }
    // With the sun, one more directional light and three lamps, the grid gets four records, the
    // first of which reaches everywhere.
    const auto grid = gridOf(lights, everywhere - shines);
    view.lightStart = grid->start;
    view.lightScale = grid->scale;
    view.lightCells = grid->cells;

    const Clock& clock = platform().clock;
    view.time = {float(clock.time), float(clock.delta), 0, 0};
    // Start and one over the length: fog from 10 to 60 gives 0.02. The lower limit avoids a
    // division by zero when both ends meet.
    view.fog = {air.fogStart, 1 / std::max(air.fogEnd - air.fogStart, 1e-4f), air.fog ? 1.f : 0.f, 0};
    view.fogColor = asVector(toLinear(air.fogColor));
    describeReflections(frustum, view);
    write(view.ambient, air.ambient());
    return {grid, std::move(withShadows)};
}

} // namespace stage
