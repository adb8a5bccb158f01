#include "bindings/convert.h"
#include "bindings/environment/classes.h"
#include "render_host/s_mirel_render_api.h"
#include "stage/graphics/additional_data.h"
#include "stage/graphics/reflection_probe.h"
#include <bit>

namespace render_host {

using engine::convert;

void sMirelRenderApi::updateReflectionProbe(engine::cGameEntity entity, int objId) {
    const Object object = tryGetRenderGameObject(objId);
    if (!object) return;
    const engine::sReflectionProbeComponent from = entity._sReflectionProbeComponent();
    auto probe = object->component<stage::ReflectionProbe>();
    if (!probe) probe = object->add<stage::ReflectionProbe>();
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

} // namespace render_host
