// The baked light of a scene, as lit surfaces are told of it, and the boxes in which a bake looks more closely. The
// engine makes both; a bake leaves its result here.
#pragma once
#include "graphics/volumetric_lightmap/volumetric_light_data.h"
#include "quality/morwent_benchmark.h"
#include "stage/scene/scene_object.h"
#include "stage/scene/script.h"

namespace stage {
class CommandList;
}

namespace PathTracing {

class VolumetricLightmap;

class VolumetricLightVolume : public stage::Script {
public:
    stage::Vector3 size{10, 10, 10};
    int id = 0;
    stage::Ref<VolumetricLightmap> lightVolume; // to which it belongs

    stage::Vector3 center() const { return object()->position(); }
    stage::Vector3 min() const { return center() - size / 2; }
    stage::Vector3 max() const { return center() + size / 2; }

    void onDestroy() override;
};

// What a bake comes to.
struct BakedLight {
    stage::Vector3 volumeMin, volumeSize;
    stage::Int3 volumeGrid;     // probes along each axis, where they stand closest
    float densityDetail = 0.5f; // from one to the next
    std::string dataPath;       // a folder that keeps the data, if one does
    std::shared_ptr<VolumetricLightData> volumetricLightData;
};

class VolumetricLightmap : public stage::Script, public BakedLight {
public:
    enum class Quality { Off, Low, Middle, High };
    static constexpr float DefaultProbeScale = 0.03f, DefaultMinScreenFraction = 0.0025f;

    // The last one that was switched on. Surfaces show its light.
    static stage::Ref<VolumetricLightmap> Instance();
    // What surfaces are told: the light, and how well to show it.
    static void SetShader(const BakedLight& light, float multiplier);
    static void SetQuality(Quality quality);
    static void followDevice(quality::QualityLevel level);

    bool showVolume = false, showProbe = false; // to whoever builds the scene
    bool previewBakedLight = false;             // without it: what lamps and the sky alone give
    Quality quality = Quality::Off;
    float multiplier = 1;
    int entities = 0; // of the engine, which share it
    // Stored light that waits until the object is active.
    std::shared_ptr<const stage::Bytes> dataAsset;

    bool isValid() const { return volumetricLightData && volumetricLightData->isValid(); }

    // Each counts at once.
    void SetQualityLocal(Quality quality);
    void SetPreviewBakedLight(bool preview);
    void SetMultiplier(float multiplier);

    // Loads stored light over frames; without any, what lies in `dataPath`. Until then, and when it is damaged, the old
    // light shines on where it did.
    void Init(stage::Bytes bytes);
    // Light that has been baked anew: what is still being loaded gives way.
    void Take(BakedLight light);
    // After a change of the baked light.
    void UpdateVolumetricShader();
    void Reset();

    // Where light is to be finer.
    stage::Ref<VolumetricLightVolume> AddVolume();
    void RemoveVolume(const stage::Ref<VolumetricLightVolume>& volume);
    void RemoveVolume(int id);
    stage::Ref<VolumetricLightVolume> GetVolume(int id) const;
    std::vector<stage::Bounds> boxes() const; // of those that are on

    // What a bake fills: those boxes that are on, or all that it found in the scene.
    stage::Bounds bounds() const { return volumeBounds.extents == stage::Vector3() ? sceneBounds : volumeBounds; }
    void CalculateVolumeBounds(); // forgets the scene's
    void EncapsulateSceneBound(const stage::Bounds& box);

    // Into the list, or without one into all pictures of this frame.
    void DrawProbePreview(stage::CommandList* list) const;
    void DrawVolumePreview(stage::CommandList* list) const;

    void onEnable() override;
    void onDisable() override;

private:
    stage::Routine<> load(BakedLight wanted); // with its data still missing
    void updateQuality() const;

    std::vector<stage::Ref<VolumetricLightVolume>> lightVolumes;
    stage::Bounds sceneBounds, volumeBounds;
    BakedLight m_shown;
    stage::Running m_loading;
};

} // namespace PathTracing
