/*
 * Brings the engine's baked light entities onto the scene's VolumetricLightmap and its volumes.
 * Light arrives when an entity comes into use or when the engine sends its data anew, and both
 * ways end in update(). The other callbacks change a component found by id, and do nothing where
 * there is none. The lightmap is shared: its count of entities goes up in OnWillBeUsed and down in
 * OnWillBeUnused, so the two must come in pairs.
 */
#include "graphics/volumetric_lightmap/baked_light_callbacks.h"
#include "bindings/convert.h"
#include "bindings/environment/classes.h"
#include "graphics/volumetric_lightmap/volumetric_lightmap.h"
#include "render_host/objects/utils.h"
#include "stage/core/log.h"
#include "stage/scene/scenes.h"

namespace PathTracing {

using engine::convert;
using render_host::Object;
using render_host::Presented;
using render_host::Utils::getComponent;

namespace {

// Copies the settings, then moves the bytes into Init. The preview and the multiplier follow Init,
// the other fields are in place before it.
void update(VolumetricLightmap& lightmap, const engine::sVolumetricLightComponent& from) {
    // A negative size counts as 0; without the max it would turn into a huge unsigned one.
    stage::Bytes data(std::size_t(std::max(from.lightDataSize(), 0)));
    // Returns before anything is copied, so an entity without data leaves the settings of a shared
    // lightmap alone too. A lightmap with neither light nor asset goes on, and Init gets empty
    // bytes.
    if (data.empty() && (lightmap.isValid() || lightmap.dataAsset)) return; // all that it says is of no light
    if (!data.empty()) from.getLightData(data.data());
    lightmap.showVolume = from.showVolume();
    lightmap.showProbe = from.showProbe();
    lightmap.quality = VolumetricLightmap::Quality(from._quality());
    lightmap.volumeMin = convert(from._volumeMin());
    lightmap.volumeSize = convert(from._volumeSize());
    const stage::Vector3 grid = convert(from._volumeGrid());
    lightmap.volumeGrid = {stage::toInt(grid.x), stage::toInt(grid.y), stage::toInt(grid.z)};
    lightmap.densityDetail = from._volumeDensity();
    lightmap.Init(std::move(data));
    lightmap.SetPreviewBakedLight(from.showBakedLight());
    lightmap.SetMultiplier(from._multiplier());
}

} // namespace

void BakedLightCallbacks::updateVolumetricLightdata(int platformId, engine::cGameEntity entity) {
    if (const auto lightmap = getComponent<VolumetricLightmap>(platformId))
        update(*lightmap, entity._sVolumetricLightComponent());
}
void BakedLightCallbacks::clearVolumetricLightdata(int objID) {
    if (const auto lightmap = getComponent<VolumetricLightmap>(objID)) lightmap->Reset();
}
void BakedLightCallbacks::showVolumetricLightmap(int objID, bool showVolume, bool showProbe, bool previewBakedLight) {
    const auto lightmap = getComponent<VolumetricLightmap>(objID);
    if (!lightmap) return;
    lightmap->showVolume = showVolume;
    lightmap->showProbe = showProbe;
    lightmap->SetPreviewBakedLight(previewBakedLight);
}
void BakedLightCallbacks::setVolumetricLightmapQuality(int objID, int quality) {
    if (const auto lightmap = getComponent<VolumetricLightmap>(objID))
        lightmap->SetQualityLocal(VolumetricLightmap::Quality(quality));
}
void BakedLightCallbacks::setVolumetricLightmapMultiplier(int objID, float multiplier) {
    if (const auto lightmap = getComponent<VolumetricLightmap>(objID)) lightmap->SetMultiplier(multiplier);
}
// Sets place and size together, while OnWillBeUsed below sets the size alone.
void BakedLightCallbacks::updateVolumetricVolume(int objID, engine::sVector3 position, engine::sVector3 size) {
    const auto volume = getComponent<VolumetricLightVolume>(objID);
    if (!volume) return;
    volume->object()->setPosition(convert(position));
    volume->size = convert(size);
}

Object cVolumetricLightObject::OnCreate(const Presented&) {
    // A second entity finds here what the first one made, and both hold the same object.
    const auto there = stage::findComponent<VolumetricLightmap>(true);
    return there ? there->object() : stage::newObject("VolumetricLightmap")->add<VolumetricLightmap>()->object();
}
void cVolumetricLightObject::OnWillBeUsed(const Object& object, const Presented& wanted) {
    const auto lightmap = object->component<VolumetricLightmap>();
    ++lightmap->entities;
    update(*lightmap, wanted.entity._sVolumetricLightComponent());
}
void cVolumetricLightObject::OnWillBeUnused(const Object& object, int) {
    // With two entities the count goes 2, 1, 0: the first to leave changes nothing, the second
    // takes the object along.
    if (--object->component<VolumetricLightmap>()->entities == 0) stage::destroy(object);
}

Object cVolumetricLightVolumeObject::OnCreate(const Presented&) {
    if (const auto lightmap = stage::findComponent<VolumetricLightmap>(true)) return lightmap->AddVolume()->object();
    // Without a lightmap the entity still gets an object with the component that later calls look
    // for, but no lightmap has added it.
    stage::logError("Volumetric Object is not created!!!");
    return stage::newObject("VoluemtricImportanceVolume")->add<VolumetricLightVolume>()->object();
}
void cVolumetricLightVolumeObject::OnWillBeUsed(const Object& object, const Presented& wanted) {
    object->component<VolumetricLightVolume>()->size =
        convert(wanted.entity._sVolumetricLightVolumeComponent()._volumeSize());
}

} // namespace PathTracing
