/*
 * Adds two heatmap passes to the edit camera's turn and lets a slider set the map's scale. The
 * view looks up the feature once at start and from then on writes the slider's value into its
 * profile data, beside a percentage text.
 */
#include "diagnostics/monitor/heatmap.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/pipeline_settings.h"
#include "stage/scene/scene_object.h"

namespace diagnostics {
namespace {

struct VertexCollectionPass : stage::RenderPass {
    void execute(stage::CommandList&, const stage::CameraTurn&) override {}
};
struct RenderHeatmapPass : stage::RenderPass {
    void execute(stage::CommandList&, const stage::CameraTurn&) override {}
};

} // namespace

void HeatmapFeature::addPasses(stage::CameraTurn& turn) {
    // The tile size starts at 0, so no pass is added until something sets it.
    if (turn.camera.object()->name != "EditCamera" || profileData.vertexHeatMapTileSize <= 0) return;
    const auto collection = std::make_shared<VertexCollectionPass>();
    collection->event = VertexCollectionEvent;
    turn.add(collection);
    const auto map = std::make_shared<RenderHeatmapPass>();
    map->event = stage::beforeFinalCopy + 2;
    turn.add(map);
}

std::shared_ptr<HeatmapFeature> HeatmapFeature::find() {
    std::shared_ptr<HeatmapFeature> found;
    // The loop does not stop at a match: of several such features the last one is returned.
    for (const auto& feature : stage::pipelineRenderer(-1).features)
        if (const auto heatmap = std::dynamic_pointer_cast<HeatmapFeature>(feature)) found = heatmap;
    return found;
}

void HeatmapView::onStart() {
    heatmapFeature = HeatmapFeature::find();
    HeatmapSlider->valueChanged.add({this, &HeatmapView::OnHeatmapScaleChanged});
    UpdateSliderPercentage(HeatmapSlider->value());
}

void HeatmapView::OnHeatmapScaleChanged(float value) {
    // The feature may be absent from the renderer; the slider then still updates its percentage.
    if (heatmapFeature) heatmapFeature->profileData.heatMapScale = value;
    UpdateSliderPercentage(value);
}

void HeatmapView::UpdateSliderPercentage(float value) {
    const float from = HeatmapSlider->minValue();
    // Shows where the value lies between the slider's ends, not the scale itself: with ends 0.5
    // and 2.5, a value of 1 gives 25%. The cast cuts the fraction off.
    PercentageSlider->setText(stage::format("{0}%", int((value - from) / (HeatmapSlider->maxValue() - from) * 100)));
}

} // namespace diagnostics
