// Where on the screen most vertices lie. Nothing collects them yet: both passes are empty.
#pragma once
#include "stage/graphics/pipeline.h"
#include "stage/scene/script.h"
#include "stage/ui/slider.h"
#include "stage/ui/text.h"

namespace diagnostics {

// For the camera on the object "EditCamera", while there is a tile size.
class HeatmapFeature : public stage::RendererFeature {
public:
    struct ProfileData {
        int vertexHeatMapWidth = 0, vertexHeatMapHeight = 0, vertexHeatMapTileSize = 0;
        float heatMapScale = 1;
    } profileData;
    int VertexCollectionEvent = stage::afterTransparent;

    HeatmapFeature() { name = "HeatmapFeature"; }
    void addPasses(stage::CameraTurn& turn) override;

    // Among the renderer's features; none when it has no such.
    static std::shared_ptr<HeatmapFeature> find();
};

class HeatmapView : public stage::Script {
public:
    stage::Ref<stage::Slider> HeatmapSlider;
    stage::Ref<stage::Text> PercentageSlider;

    void onStart() override;
    void OnHeatmapScaleChanged(float value);
    void UpdateSliderPercentage(float value);

private:
    std::shared_ptr<HeatmapFeature> heatmapFeature;

    DESCRIBE(HeatmapView, HeatmapSlider, PercentageSlider)
};

} // namespace diagnostics
