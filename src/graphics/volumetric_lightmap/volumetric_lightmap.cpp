/*
 * Tells shaders of a scene's baked light through global keywords and properties, and loads that
 * light over frames. A lightmap's own fields hold what it is to show, `m_shown` what it last made
 * known; a load that fails goes back to the latter. New light goes through UpdateVolumetricShader
 * and new settings through updateQuality, and both leave the globals alone unless the lightmap is
 * `current`. The boxes kept here decide what a bake fills, and serve the previews.
 */
#include "graphics/volumetric_lightmap/volumetric_lightmap.h"
#include "graphics/path_tracing/math_util.h"
#include "graphics/volumetric_lightmap/volumetric_probe_previewer.h"
#include "stage/core/log.h"
#include "stage/graphics/shader_globals.h"
#include <algorithm>

namespace PathTracing {

using stage::Ref;
using stage::Vector3;

namespace {

// Set by onEnable and cleared when that same lightmap goes off. Of two that are on, the later one
// counts, and its going off does not bring back the earlier.
Ref<VolumetricLightmap> current;

stage::Bounds around(const std::vector<stage::Bounds>& boxes) {
    stage::Bounds all = boxes.empty() ? stage::Bounds() : boxes[0];
    for (const stage::Bounds& box : boxes) all = all.with(box);
    return all;
}

} // namespace

void VolumetricLightVolume::onDestroy() {
    if (lightVolume) lightVolume->RemoveVolume(this);
}

Ref<VolumetricLightmap> VolumetricLightmap::Instance() { return current; }

void VolumetricLightmap::SetQuality(Quality quality) {
    if (quality < Quality::Off || quality > Quality::High) return;
    using stage::setGlobalKeyword;
    setGlobalKeyword("_SHORDER_ONE", quality == Quality::Low);
    setGlobalKeyword("_SHORDER_TWO", quality == Quality::Middle);
    setGlobalKeyword("_SHORDER_THREE", quality == Quality::High);
    setGlobalKeyword("_VOLUMETRICGI_ON", quality != Quality::Off);
}

// Goes through SetQualityLocal, so the choice is stored, and updateQuality can still hold it down.
// Without a lightmap all goes off, whatever the level.
void VolumetricLightmap::followDevice(quality::QualityLevel level) {
    using enum quality::QualityLevel;
    const auto lightmap = Instance();
    if (!lightmap) return SetQuality(Quality::Off);
    if (level < VeryLow || level > Ultra) return;
    lightmap->SetQualityLocal(level <= Low ? Quality::Low : level == Medium ? Quality::Middle : Quality::High);
}

void VolumetricLightmap::SetQualityLocal(Quality wanted) {
    quality = wanted;
    updateQuality();
}
void VolumetricLightmap::SetPreviewBakedLight(bool preview) {
    previewBakedLight = preview;
    updateQuality();
}
void VolumetricLightmap::SetMultiplier(float wanted) {
    multiplier = wanted;
    updateQuality();
}

void VolumetricLightmap::updateQuality() const {
    if (current.get() != this) return;
    const bool shines = isValid() && !previewBakedLight && multiplier > 0.01f;
    stage::globalProperties().set("_VLMMultiplier", shines ? multiplier : 0);
    // Data without a valid SHCoeff is held to Low: a wanted High gives min(High, Low) = Low, while
    // Off stays Off. This relies on the order of the enum.
    const bool meanAlone = isValid() && !volumetricLightData->SHCoeff.isValid();
    SetQuality(!shines ? Quality::Off : meanAlone ? std::min(quality, Quality::Low) : quality);
}

void VolumetricLightmap::Init(stage::Bytes bytes) {
    if (bytes.empty() && dataPath.empty()) return;
    dataAsset = bytes.empty() ? nullptr : std::make_shared<const stage::Bytes>(std::move(bytes));
    m_loading.stop();
    m_loading = run(load(*this));
}

stage::Routine<> VolumetricLightmap::load(BakedLight wanted) {
    // A share of its own keeps the bytes alive for the view that is being read, whatever becomes
    // of `dataAsset`.
    const auto stored = dataAsset;
    const auto data = std::make_shared<VolumetricLightData>();
    auto loading = stored ? data->Load(stage::BytesView(*stored)) : data->Load(wanted.dataPath);
    while (!loading.done()) {
        if (!stage::guard("loading baked light", [&] { loading.step(); })) {
            dataAsset.reset();
            // Bounds and path may already be those of the light that failed, so they go back
            // together with the data.
            static_cast<BakedLight&>(*this) = m_shown;
            UpdateVolumetricShader(); // which was off if it has just been switched on
            co_return;
        }
        co_yield loading.progress();
    }
    dataAsset.reset();
    wanted.volumetricLightData = data;
    static_cast<BakedLight&>(*this) = std::move(wanted); // a bake may have moved the light meanwhile
    UpdateVolumetricShader();
}

// Needs no lightmap, so a running bake can show what it has so far. Without data the textures set
// before stay as they are, and darkness has to come from the multiplier and SetQuality.
void VolumetricLightmap::SetShader(const BakedLight& light, float multiplier) {
    stage::PropertyBlock& globals = stage::globalProperties();
    const bool isUneven = light.volumetricLightData && light.volumetricLightData->Indirection.isValid();
    stage::setGlobalKeyword("_ADAPTIVE_PROBE", isUneven);
    if (light.volumetricLightData) {
        light.volumetricLightData->SetShaderTexture(
            [&](const auto& name, const auto& texture) { globals.set(name, texture); }, "_");
        light.volumetricLightData->SetShaderGlobalParams();
    }
    globals.set("_VolumeMin", MathUtil::ToVector4(light.volumeMin));
    globals.set("_VolumeInvSize", MathUtil::ToVector4(MathUtil::Invert(light.volumeSize)));
    globals.set("_VLMMultiplier", multiplier);
}

void VolumetricLightmap::UpdateVolumetricShader() {
    m_shown = *this;
    // Multiplier 0 is just a start: updateQuality puts in the real one if the light is valid and
    // wanted.
    if (current.get() == this) SetShader(*this, 0);
    updateQuality();
}

void VolumetricLightmap::Take(BakedLight light) {
    // Stopped first, or the load's last step would put its own light over the new one. Nothing is
    // made known to shaders here: UpdateVolumetricShader has to follow, as in Reset.
    m_loading.stop();
    dataAsset.reset();
    static_cast<BakedLight&>(*this) = std::move(light);
}

void VolumetricLightmap::Reset() {
    BakedLight none;
    none.densityDetail = densityDetail;
    Take(std::move(none));
    UpdateVolumetricShader();
}

void VolumetricLightmap::onEnable() {
    current = this;
    if (dataAsset || !dataPath.empty())
        m_loading = run(load(*this));
    else
        UpdateVolumetricShader();
}

void VolumetricLightmap::onDisable() {
    // With a path the data can be loaded again, so both shares go. Without one they stay, as
    // onEnable could not fetch them.
    if (!dataPath.empty()) volumetricLightData = m_shown.volumetricLightData = nullptr;
    if (current.get() != this) return;
    current = nullptr;
    SetQuality(Quality::Off);
    stage::setGlobalKeyword("_ADAPTIVE_PROBE", false);
    stage::globalProperties().set("_VLMMultiplier", 0);
}

Ref<VolumetricLightVolume> VolumetricLightmap::AddVolume() {
    const auto volume = stage::newObject("VolumetricLightVolume", object())->add<VolumetricLightVolume>();
    volume->lightVolume = this;
    volume->id = int(lightVolumes.size());
    lightVolumes.push_back(volume);
    return volume;
}
void VolumetricLightmap::RemoveVolume(const Ref<VolumetricLightVolume>& volume) { std::erase(lightVolumes, volume); }
void VolumetricLightmap::RemoveVolume(int id) {
    std::erase_if(lightVolumes, [&](const auto& volume) { return volume && volume->id == id; });
}
Ref<VolumetricLightVolume> VolumetricLightmap::GetVolume(int id) const {
    for (const auto& volume : lightVolumes)
        if (volume && volume->id == id) return volume;
    return {};
}

std::vector<stage::Bounds> VolumetricLightmap::boxes() const {
    std::vector<stage::Bounds> boxes;
    for (const auto& volume : lightVolumes)
        if (volume && volume->on()) boxes.push_back(stage::Bounds::between(volume->min(), volume->max()));
    return boxes;
}
// Call it before the scene's boxes are gathered with EncapsulateSceneBound, as it forgets them.
void VolumetricLightmap::CalculateVolumeBounds() {
    volumeBounds = around(boxes());
    sceneBounds = {};
}

void VolumetricLightmap::EncapsulateSceneBound(const stage::Bounds& box) {
    const Vector3 size = sceneBounds.size();
    // A squared size below 0.001 counts as nothing yet, and the box replaces it: a length of 0.03
    // gives 0.0009 and is replaced, 0.04 gives 0.0016 and grows.
    sceneBounds = dot(size, size) < 0.001f ? box : sceneBounds.with(box);
}

void VolumetricLightmap::DrawProbePreview(stage::CommandList* list) const {
    if (!showProbe || !isValid()) return;
    VolumetricProbePreviewer::Instance().DrawProbe(list, *volumetricLightData, volumeMin, volumeMin + volumeSize,
                                                   densityDetail * 2 * DefaultProbeScale, DefaultMinScreenFraction);
}

void VolumetricLightmap::DrawVolumePreview(stage::CommandList* list) const {
    if (!showVolume) return;
    auto& previewer = VolumetricProbePreviewer::Instance();
    constexpr stage::Color red{1, 0, 0, 1};
    const auto finer = boxes();
    // These are queued, and DrawSubmit below sends them off together. With no box switched on, the
    // light's whole volume is shown instead.
    for (const auto& box : finer)
        previewer.DrawWireCube(list, box.min(), box.max(), {0, 1, 1, 0.5f}, {0.5f, 0.5f, 0.1f, 0.2f}, false);
    if (finer.empty())
        previewer.DrawWireCube(list, volumeMin, volumeMin + volumeSize, red, {0.5f, 0.2f, 0.1f, 0.5f}, false);
    else
        previewer.DrawWireCube(list, around(finer).min(), around(finer).max(), red, {0, 0.5f, 0.1f, 0.4f}, false);
    previewer.DrawSubmit(list);
}

} // namespace PathTracing
