/*
 * Gives each volume renderer a material of its own, copied from a loaded asset, and fills the
 * ground's layers with textures. When a terrain renderer wakes, it asks the manager for an id per
 * layer, turns that into a texture and sets it in the copy. The meshes learn of new settings
 * through hasChanged, which a texture set in the existing copy does not raise.
 */
#include "terrain/volumes/volume_renderer.h"
#include "render_host/textures/platform_texture_container.h"
#include "stage/graphics/texture.h"
#include "stage/scene/resources.h"
#include "terrain/terrain_manager.h"
#include "terrain/volumes/volume.h"

namespace terrain {
namespace {

constexpr const char* groundMaterial = "Materials/Triplanar";

std::string layerName(int layer) { return "_Tex" + std::to_string(layer); }

// Ids below -1 count the ground material's own layers: -2 is _Tex0 and -5 is _Tex3. They give null
// when that material cannot be loaded.
stage::Asset<stage::Texture> layerTexture(int id) {
    if (id >= 0) return render_host::PlatformTextureContainer::Instance().findTexture(id);
    if (id < -1) {
        const auto ground = stage::loadAsset<stage::Material>(groundMaterial);
        return ground ? ground->texture(layerName(-id - 2)) : nullptr;
    }
    const auto nothing = stage::makeAsset<stage::Texture>(1, 1);
    nothing->name = "TerrainVolume-NullTexture";
    nothing->setPixel(0, 0, stage::Color::white);
    nothing->apply();
    return nothing;
}

} // namespace

const stage::Asset<stage::Material>& VolumeRenderer::material() const {
    if (mMaterial) mMaterial->set("normalMultiplier", 1.f);
    return mMaterial;
}

void VolumeRenderer::setLodThreshold(float threshold) {
    if (std::abs(threshold - mLodThreshold) > 0.000001f) change(mLodThreshold, threshold);
}

void VolumeRenderer::copyOf(const char* material) {
    // Keeps a material that is already there, so the call for each layer copies only once. The
    // copy keeps one volume's textures out of the loaded asset.
    if (mMaterial) return;
    if (const auto asset = stage::loadAsset<stage::Material>(material)) setMaterial(asset->copy());
}

void TerrainVolumeRenderer::onWake() {
    const auto terrain = TerrainManager::Instance();
    if (!terrain) return;
    for (int layer = 0; layer < layers; ++layer)
        changeMaterial_Use_idxOf_I_andJ(layer, terrain->initTerrainUsingMaterial(layer));
}

void TerrainVolumeRenderer::changeMaterial_Use_idxOf_I_andJ(int layer, int id) {
    copyOf(groundMaterial);
    if (material()) material()->set(layerName(layer), layerTexture(id));
}

void VolumeCollider::setUseInEditMode(bool use) {
    // Only a real switch asks the volume to flush; without a Volume on the same object just the
    // setting is kept.
    if (use == mUseInEditMode) return;
    mUseInEditMode = use;
    if (const auto volume = object()->component<Volume>()) volume->RequestFlushInternalData();
}

} // namespace terrain
