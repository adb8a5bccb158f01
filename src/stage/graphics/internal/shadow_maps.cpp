/*
 * Draws depth maps from the sun and from lamps, and writes what is needed to look the sun's up
 * into the view constants. For the sun, the view is cut by depth into stretches; a sphere round a
 * stretch sets the box that one layer of the target covers. For lamps, six layers in a row make a
 * cube, and faces whose light cannot be seen are passed over. Both ways meet in one function that
 * draws a single layer, which leaves the light's target and view set on the device. An empty
 * target is the answer when there is nothing to draw.
 */
#include "stage/graphics/internal/shadow_maps.h"
#include "stage/graphics/additional_data.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/internal/sky.h"
#include "stage/graphics/light.h"
#include "stage/graphics/pipeline_settings.h"
#include <algorithm>

namespace stage {
namespace {

// How the maps of the sun's shadows share the depth of the view.
struct Cascades {
    // 1, 2 or 4. Entries of `ends` from this number on are zero and not read.
    int maps;
    float ends[4]; // of the whole reach
};

// A camera's own option is an exponent, so 0, 1 and 2 give 1, 2 and 4 maps. A setting of 3 comes
// out as 2. The last end is 1 in each case, so the maps together cover the whole reach.
Cascades cascadesFor(const PipelineSettings& settings, const CameraAdditionalData* camera) {
    const bool own = camera && camera->overrideShadowCascade;
    const int maps = own ? 1 << int(camera->shadowCascadeOption) : settings.shadowCascades;
    if (maps < 2 || qualityLevel() == 0) return {1, {1}}; // shaders of the weakest devices look into one alone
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
    // Works in the camera's own space, where it looks along -z, so a depth of d lies at z = -d. A
    // line from the near to the far plane through a corner of the picture is cut there. With
    // planes at z = -1 and z = -101, depth 51 gives (-51 + 1) / -100 = 0.5, half way along.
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
    // Rounding up to sixteenths swallows the small differences that inverting a turned matrix
    // brings, which would otherwise change the size of a texel from picture to picture. 10.01
    // becomes 161 / 16 = 10.0625.
    sphere.radius = std::ceil(sphere.radius * 16) / 16;
    return sphere;
}

// What a light sees of all that casts shadows.
void drawMap(const Look& look, const TargetPart& map, const Matrix4& view, const Matrix4& projection, float bias,
             bool soft, const DrawGroups& drawGroups) {
    Look fromLight = look;
    fromLight.forShadows = true;
    // Things are chosen by what the light sees, not the camera: a caster outside the picture can
    // still throw its shadow into it.
    fromLight.culling = projection * view;
    const Picture picture(fromLight);
    Drawing& drawing = Drawing::instance();
    drawing.setTarget(map, nullptr);
    const float far = 1;
    drawing.clear(nullptr, &far);
    // The constants go in as a whole first and the light's matrices after them; the other way
    // round, the copy would bring the old matrices back.
    ViewConstants lit = drawing.view();
    lit.shadow.z = soft;
    drawing.setView(lit);
    drawing.setView(view, projection);
    glEnable(GL_POLYGON_OFFSET_FILL);
    // Pushes the drawn depths away from the light, more on slanted faces, so that a surface does
    // not shadow itself. A bias of 0.05 gives 2 + 0.05 * 40 = 4 units.
    glPolygonOffset(1.5f, 2 + bias * 40);
    picture.draw(Picture::Part::shadow);
    drawGroups(fromLight.culling);
    glDisable(GL_POLYGON_OFFSET_FILL);
}

// Whether any of the lamp's light that falls into a side of its cube can be seen.
bool shinesInto(const Matrix4& side, const LightRecord& lamp, const Frustum& frustum) {
    // Row 2 of a view points backwards, so its negative is where the face looks. The sum of rows 0
    // and 1 leads from the middle of the face to one of its corners.
    const Vector3 position = lamp.position.xyz(), ahead = side.row(2).xyz() * -1;
    const Vector3 corner = side.row(0).xyz() + side.row(1).xyz();
    const float range = lamp.direction.w;
    // The lamp and two opposite corners of the far square span the box round the face's pyramid,
    // because cube faces lie along the axes. Looking along +X with range 10 from the origin, it
    // goes from (0, -10, -10) to (10, 10, 10).
    const Bounds reached =
        Bounds{position, {}}.with(position + (ahead + corner) * range).with(position + (ahead - corner) * range);
    if (!frustum.sees(reached)) return false;
    // The angle between the middle of a cube's face and its corner, acos(1 / sqrt(3)) or about
    // 54.74 degrees, rounded up. A spot whose cone opens 30 degrees from its axis reaches a face
    // if their directions are less than 84.8 degrees apart.
    constexpr float toCorner = 54.8f * degree;
    const bool spot = LightType(int(lamp.position.w)) == LightType::spot;
    return !spot || std::acos(clamp(dot(ahead, lamp.direction.xyz()), -1, 1)) < std::acos(lamp.cone.x) + toCorner;
}

int mapSize(float factor) {
    return std::clamp(toInt(float(PipelineSettings::inForce().shadowMapSize) * factor), 16, 4096);
}

} // namespace

bool castsShadows(const Light& light, const Look& look) {
    return light.shadows != LightShadows::none && light.shadowStrength > 0 && (light.cullingMask & look.layers);
}

ShadowBias shadowBiasOf(const Light& light) {
    const auto data = light.object()->component<LightAdditionalData>();
    // The light's own numbers hold unless its additional data asks for those of the pipeline.
    if (!data || !data->m_UsePipelineSettings) return {light.shadowBias, light.shadowNormalBias};
    const PipelineSettings& settings = PipelineSettings::inForce();
    return {settings.shadowBias, settings.shadowNormalBias};
}

Asset<RenderTarget> drawSunShadows(const Look& look, ViewConstants& view, const DrawGroups& drawGroups) {
    const Camera& camera = *look.camera;
    const auto sun = environment().activeSun();
    const PipelineSettings& settings = PipelineSettings::inForce();
    const auto own = camera.object()->component<CameraAdditionalData>();
    // The camera's own distance goes before the environment's, and that before the settings'. None
    // reaches past the far plane.
    const float distance = environment().shadowDistance.value_or(settings.shadowDistance());
    const float reach = std::min(own && own->overrideShadowDistance ? own->shadowDistance : distance, camera.far);
    // Returns before `view` is touched, so its shadow values stay as the caller set them. A reach
    // that ends at the near plane leaves no stretch to cover.
    if (!sun || !castsShadows(*sun, look) || view.shadow.w < 0 || reach <= camera.near) return {};

    const Cascades cascades = cascadesFor(settings, own.get());
    const float factor = own && own->overrideShadowResolutionFactor ? own->shadowResolutionFactor : 1;
    const int size = mapSize(factor);
    const auto target = RenderTarget::temporary({.width = size,
                                                 .height = size,
                                                 .depthBits = 24,
                                                 .format = GraphicsFormat::none,
                                                 .kind = TextureKind::array,
                                                 .slices = cascades.maps});

    const Quaternion turn = sun->object()->rotation();
    const ShadowBias bias = shadowBiasOf(*sun);
    const bool soft = sun->shadows == LightShadows::soft;
    float start = camera.near;
    for (int i = 0; i < cascades.maps; ++i) {
        // Each stretch is at least 0.01 deep, even where the splits do not rise, so the sphere has
        // a size and the divisions by `texel` hold.
        const float end = std::max(cascades.ends[i] * reach, start + 0.01f);
        const auto [middle, radius] = sphereAround(view, start, end);

        // Moves by whole texels, so that edges stand still.
        const float texel = 2 * radius / float(size);
        // Snapping is done along the light's own axes, since the map's texels lie along them. With
        // radius 16 and size 1024 a texel is 0.03125, and x = 1.05 moves to 33 * 0.03125 =
        // 1.03125. z needs none, as it does not shift edges in the map.
        Vector3 inLight = turn.inverse() * middle;
        inLight = {std::floor(inLight.x / texel) * texel, std::floor(inLight.y / texel) * texel, inLight.z};
        // Things between the sun and this stretch cast shadows into it.
        const float before = std::max(radius, 200.f);
        // The light's view starts in the middle of the sphere, so the near plane lies behind it:
        // with radius 10, depth runs from 200 towards the sun to 10 beyond the middle.
        const Matrix4 lightView = Matrix4::view(turn * inLight, turn);
        const Matrix4 lightProjection = Matrix4::orthographic(-radius, radius, -radius, radius, -before, radius);

        drawMap(look, {target, 0, i}, lightView, lightProjection, bias.depth, soft, drawGroups);

        // From clip space to texture space.
        const Matrix4 toTexture = Matrix4::trs(Vector3::one / 2, {}, Vector3::one / 2);
        // Halving and then adding a half takes -1 to 0 and 1 to 1, in depth too, so a shader can
        // compare without further steps.
        view.shadowMaps[i] = toTexture * lightProjection * lightView;
        (&view.shadowEnds.x)[i] = end;
        (&view.shadowSteps.x)[i] = texel * (0.5f + bias.normal * 3);
        start = end;
    }
    // Ends without a map repeat the last one, so the four never fall and mark no stretch beyond
    // it.
    for (int i = cascades.maps; i < 4; ++i) (&view.shadowEnds.x)[i] = start;
    view.shadow.x = float(cascades.maps);
    view.shadow.y = clamp(sun->shadowStrength, 0, 1);
    view.shadow.z = soft;
    return target;
}

Asset<RenderTarget> drawLampShadows(const Look& look, std::span<const LightRecord> lamps,
                                    const DrawGroups& drawGroups) {
    if (lamps.empty()) return {};
    const int size = mapSize(0.5f);
    const auto target = RenderTarget::temporary({.width = size,
                                                 .height = size,
                                                 .depthBits = 24,
                                                 .format = GraphicsFormat::none,
                                                 .kind = TextureKind::cubes,
                                                 .slices = int(lamps.size()) * 6});
    const Frustum frustum = Frustum::of(look.culling);
    // Layer i belongs to lamp i / 6 and face i % 6: layer 13 is face 1 of lamp 2. Lamps must
    // therefore keep the order of the span when they are looked up. Faces passed over are neither
    // cleared nor drawn.
    for (int i = 0; i < target->slices(); ++i) {
        const LightRecord& lamp = lamps[i / 6];
        const Matrix4 view = cubeFaceView(i % 6, lamp.position.xyz());
        if (shinesInto(view, lamp, frustum))
            drawMap(look, {target, 0, i}, view, Matrix4::perspective(90, 1, lamp.shadow.z, lamp.direction.w),
                    lamp.shape.w, lamp.color.w > 0, drawGroups);
    }
    return target;
}

} // namespace stage
