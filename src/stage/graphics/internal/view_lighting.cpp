#include "stage/graphics/internal/view_lighting.h"
#include "stage/device/platform.h"
#include "stage/graphics/additional_data.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/light.h"
#include "stage/graphics/pipeline_settings.h"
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

// How the maps of the sun's shadows share the depth of the view.
struct Cascades {
    int maps;
    float ends[4]; // of the whole reach
};

Cascades cascadesFor(const PipelineSettings& settings, const CameraAdditionalData* camera) {
    const bool own = camera && camera->overrideShadowCascade;
    const int maps = own ? 1 << int(camera->shadowCascadeOption) : settings.shadowCascades;
    if (maps < 2) return {1, {1}};
    if (maps < 4) return {2, {own ? camera->shadowCascade2Split : settings.shadowCascade2Split, 1}};
    const Vector3& splits = own ? camera->shadowCascade4Split : settings.shadowCascade4Split;
    return {4, {splits.x, splits.y, splits.z, 1}};
}

struct Sphere {
    Vector3 middle;
    float radius = 0;
};

// Round the stretch of the view between two depths. It keeps its size when the camera turns.
Sphere sphereAround(const ViewConstants& view, float start, float end) {
    const Matrix4 toWorld = view.view.inverse(), back = view.projection.inverse();
    Vector3 corners[8];
    Sphere sphere;
    for (int i = 0; i < 8; ++i) {
        const float x = i & 1 ? 1 : -1, y = i & 2 ? 1 : -1, depth = i & 4 ? end : start;
        const Vector3 from = back.projected({x, y, -1}), to = back.projected({x, y, 1});
        corners[i] = toWorld.point(from + (to - from) * ((-depth - from.z) / (to.z - from.z)));
        sphere.middle += corners[i] / 8;
    }
    for (const Vector3& corner : corners) sphere.radius = std::max(sphere.radius, distance(corner, sphere.middle));
    sphere.radius = std::ceil(sphere.radius * 16) / 16;
    return sphere;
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

Asset<RenderTarget> drawShadowMaps(const Look& look, ViewConstants& view,
                                   const std::function<void(const Matrix4& culling)>& drawGroups) {
    const Camera& camera = *look.camera;
    const auto sun = environment().activeSun();
    const PipelineSettings& settings = PipelineSettings::inForce();
    const auto own = camera.object()->component<CameraAdditionalData>();
    const float reach =
        std::min(own && own->overrideShadowDistance ? own->shadowDistance : settings.shadowDistance(), camera.far);
    if (!sun || sun->shadows == LightShadows::none || view.shadow.w < 0 || reach <= camera.near) return {};

    const Cascades cascades = cascadesFor(settings, own.get());
    const float factor = own && own->overrideShadowResolutionFactor ? own->shadowResolutionFactor : 1;
    const int size = std::clamp(toInt(float(settings.shadowMapSize) * factor), 16, 4096);
    const auto target = RenderTarget::temporary({.width = size,
                                                 .height = size,
                                                 .depthBits = 24,
                                                 .format = GraphicsFormat::none,
                                                 .kind = TextureKind::array,
                                                 .slices = cascades.maps});

    Drawing& drawing = Drawing::instance();
    const Quaternion turn = sun->object()->rotation();
    float start = camera.near;
    for (int i = 0; i < cascades.maps; ++i) {
        const float end = std::max(cascades.ends[i] * reach, start + 0.01f);
        const auto [middle, radius] = sphereAround(view, start, end);

        // Moves by whole texels, so that edges stand still.
        const float texel = 2 * radius / float(size);
        Vector3 inLight = turn.inverse() * middle;
        inLight = {std::floor(inLight.x / texel) * texel, std::floor(inLight.y / texel) * texel, inLight.z};
        // Things between the sun and this stretch cast shadows into it.
        const float before = std::max(radius, 200.f);
        const Matrix4 lightView = Matrix4::view(turn * inLight, turn);
        const Matrix4 lightProjection = Matrix4::orthographic(-radius, radius, -radius, radius, -before, radius);

        Look fromLight = look;
        fromLight.forShadows = true;
        fromLight.culling = lightProjection * lightView;
        const Picture picture(fromLight);
        drawing.setTarget({target, 0, i}, nullptr);
        const float far = 1;
        drawing.clear(nullptr, &far);
        drawing.setView(lightView, lightProjection);
        glEnable(GL_POLYGON_OFFSET_FILL);
        glPolygonOffset(1.5f, 2 + sun->shadowBias * 40);
        picture.draw(Picture::Part::shadow);
        glDisable(GL_POLYGON_OFFSET_FILL);
        drawGroups(fromLight.culling);

        // From clip space to texture space.
        const Matrix4 toTexture = Matrix4::trs(Vector3::one / 2, {}, Vector3::one / 2);
        view.shadowMaps[i] = toTexture * fromLight.culling;
        (&view.shadowEnds.x)[i] = end;
        (&view.shadowSteps.x)[i] = texel * (0.5f + sun->shadowNormalBias * 3);
        start = end;
    }
    for (int i = cascades.maps; i < 4; ++i) (&view.shadowEnds.x)[i] = start;
    view.shadow.x = float(cascades.maps);
    view.shadow.y = clamp(sun->shadowStrength, 0, 1);
    view.shadow.z = sun->shadows == LightShadows::soft;
    return target;
}

} // namespace stage
