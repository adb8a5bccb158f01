/*
 * Brings the engine's reflection probes to the stage and bakes their cubes.
 * updateReflectionProbeObject copies the settings, showStoredCube unpacks a cube that the engine
 * already holds, and bakeReflectionProbe renders a new one, blurs it, shows it and gives its
 * packed bytes to the engine. The resolution that the update leaves on the probe decides the side
 * of a baked cube, so the update has to come before the bake.
 */
#include "bindings/convert.h"
#include "bindings/environment/classes.h"
#include "render_host/lights/reflection_probe_utility.h"
#include "render_host/objects/uncovered.h"
#include "render_host/s_mirel_render_api.h"
#include "stage/graphics/additional_data.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/reflection_probe.h"
#include <bit>
#include <ranges>
#include <utility>

namespace render_host {

using engine::convert;
namespace Cubes = ReflectionProbeUtility;

namespace {

// The probe is added the first time that an update, a stored cube or a bake asks for it.
stage::Ref<stage::ReflectionProbe> probeOf(const Object& object) {
    const auto probe = object->component<stage::ReflectionProbe>();
    return probe ? probe : object->add<stage::ReflectionProbe>();
}

// As the player sees the world, but from the probe.
stage::Ref<stage::Camera> cameraOf(const Object& object) {
    const auto camera = object->need<stage::Camera>();
    camera->setEnabled(false); // it draws when it is asked to
    const auto player = stage::Camera::main();
    constexpr std::uint32_t otherwise = 1 << 2; // this layer is seen by one of the two
    // Flips one bit of the player's mask and keeps the others. Without a player's camera the probe
    // sees each layer but this one.
    camera->cullingMask = (player ? player->cullingMask : ~0u) ^ otherwise;
    return camera;
}

// The player may look elsewhere meanwhile. Scenery can be out of his sight, too: then its things are seen themselves.
void renderAround(const Object& object, const Cubes::Cube& cube) {
    const auto ids = std::views::keys(RenderObjects());
    // It has a name so that it lasts until renderToCube has returned; a temporary would end before
    // the picture is taken.
    const Uncovered all({ids.begin(), ids.end()});
    cameraOf(object)->renderToCube(cube);
}

} // namespace

void sMirelRenderApi::updateReflectionProbe(engine::cGameEntity entity, int objId) {
    if (const Object object = tryGetRenderGameObject(objId)) updateReflectionProbeObject(entity, object);
}

void sMirelRenderApi::updateReflectionProbeObject(const engine::cGameEntity& entity, const Object& object) {
    const engine::sReflectionProbeComponent from = entity._sReflectionProbeComponent();
    const auto probe = probeOf(object);
    // Rounds down to a power of two: 200 becomes 128, and zero or a negative number becomes 1.
    probe->resolution = int(std::bit_floor(unsigned(std::max(1, from._resolution()))));
    probe->intensity = from._intensity();
    probe->importance = from._importance();
    probe->hdr = false;
    probe->boxProjection = from._boxProjection();
    probe->boxSize = convert(from._boxSize());
    probe->mode = stage::ReflectionProbe::Mode::custom;

    using Data = stage::ReflectionProbeAdditionalData;
    const auto data = stage::additionalData<Data>(*probe);
    data->blend = from._blend();
    data->environmentLightType = Data::EnvironmentLightType(from._environmentLightType());
    data->environmentLightIntensity = from._environmentLightIntensity();
    data->skyColor = convert(from._skyColor());
    data->equatorColor = convert(from._equatorColor());
    data->groundColor = convert(from._groundColor());
    data->ambientColor = convert(from._ambientColor());
    // Nine numbers for red, then for green and blue. Another count says nothing.
    auto& numbers = data->sphericalHarmonics.at;
    if (from.sphericalHarmonicsSize() == int(sizeof numbers / sizeof(float)))
        from.getSphericalHarmonics(&numbers[0][0]);
}

void sMirelRenderApi::showStoredCube(const engine::cGameEntity& entity, const Object& object) {
    const engine::sReflectionProbeComponent from = entity._sReflectionProbeComponent();
    // A negative size counts as empty, and then the probe keeps the texture it has.
    stage::Bytes bytes(std::size_t(std::max(0, from.cubemapSize())));
    if (bytes.empty()) return;
    from.getCubemap(bytes.data());
    probeOf(object)->setCustomTexture(Cubes::ConvertFromByte(bytes));
}

void sMirelRenderApi::bakeReflectionProbe(engine::cGameEntity entity, int objId) {
    const Object object = tryGetRenderGameObject(objId);
    if (!object) return;
    const auto probe = probeOf(object);
    Cubes::Cube cube = probe->customTexture();
    // A cube is used again if its side still fits and it has a copy on the CPU, which
    // ConvertToByte needs. One from showStoredCube has dropped its copy, so it is replaced.
    if (!cube || cube->width() != probe->resolution || !cube->readable()) {
        const Cubes::Cube former = std::exchange(cube, Cubes::makeCube(probe->resolution));
        if (former) former->destroy();
    }
    renderAround(object, cube);
    Cubes::BlurCubemap(cube);
    // Brings up the levels that BlurCubemap has written, without deriving them from the largest
    // one again.
    cube->apply(stage::Texture::LowerLevels::leave);
    probe->setCustomTexture(cube);
    stage::Bytes bytes = Cubes::ConvertToByte(*cube);
    entity._sReflectionProbeComponent().setCubemap(bytes.data(), int(bytes.size()));
}

} // namespace render_host
