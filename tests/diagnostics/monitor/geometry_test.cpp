/*
 * Checks what the monitor tells about geometry: counts of vertices and triangles, labels on
 * objects, the heat map and the picture of the occlusion buffer. Boxes are registered with the
 * render manager and seen by one camera, which a test has to register itself where counts or
 * labels depend on the view. The models take their numbers during a frame, so the results are read
 * after a step.
 */
#include "diagnostics/monitor/heatmap.h"
#include "diagnostics/monitor/occlusion_buffer.h"
#include "diagnostics/monitor/render_info.h"
#include "diagnostics/monitor/render_model.h"
#include "monitor_test.h"
#include "render_host/cameras/camera_manager.h"
#include "render_host/materials/render_manager.h"
#include "stage/graphics/pipeline_settings.h"

using namespace diagnostics;

namespace {

class Geometries : public MonitorTest {
protected:
    Geometries() {
        // The heat map goes by this name, as its test shows by changing it.
        camera->object()->name = "EditCamera";
        camera->object()->setPosition({0, 0, -5});
        monitor->ShowPerformanceInfo(true);
    }
    stage::Ref<stage::MeshRenderer> box(const stage::Vector3& position) {
        const auto renderer = place("Box", position, stage::Color::white);
        render_host::RenderManager::Instance()->RegisterRenderer(renderer);
        return renderer;
    }
    std::string counts() {
        // Gives vertices and triangles of the whole scene, then those in view.
        step(2);
        const RenderModel& model = *monitor->GetModel<RenderModel>();
        return stage::format("{0} {1}, {2} {3}", model.SceneVertex, model.SceneTriangle, model.ScreenVertex,
                             model.ScreenTriangle);
    }
};

// A box has 24 vertices and 12 triangles. The inactive one does not count, so the scene has 3 * 24
// = 72 and 3 * 12 = 36. One box stands behind the camera, which leaves 48 and 24 in view.
TEST_F(Geometries, AreCountedInTheSceneAndInView) {
    box({});
    box({0.5f, 0, 0});
    box({0, 0, -50});
    box({})->object()->setActive(false);
    EXPECT_EQ(counts(), "0 0, 0 0");
    const auto toggle = find<stage::Toggle>("HUDPanel/RealTimeInfoPanel/Render/Count");
    toggle->setOn(true);
    EXPECT_EQ(counts(), "72 36, 0 0") << "there is no camera to count for";
    render_host::CameraManager::Instance().RegisterCamera(camera);
    EXPECT_EQ(counts(), "72 36, 48 24");
    toggle->setOn(false);
    // Switched off, the count in view falls to 0 while that of the scene keeps its last value.
    EXPECT_EQ(counts(), "72 36, 0 0");
}

TEST_F(Geometries, HaveLabelsWhereTheyStand) {
    render_host::CameraManager::Instance().RegisterCamera(camera);
    const auto model = monitor->GetModel<RenderInfoModel>();
    const auto middle = box({}), behind = box({0, 0, -50});
    model->RegisterRender(middle);
    // Registering a renderer twice must not give it a second label.
    model->RegisterRender(middle);
    model->RegisterRender(behind);
    step(2);
    const auto panel = window->find("RenderInfoPanel");
    ASSERT_EQ(panel->childCount(), 3); // one of them holds the template
    const auto label = panel->child(1);
    EXPECT_EQ(texts(label), "verts 24 tris 12");
    const auto rect = label->component<stage::RectTransform>();
    // The box is straight ahead of the camera, so its label belongs in the middle of the panel.
    // The one behind the camera keeps a label, but a hidden one.
    EXPECT_NEAR(rect->anchoredPosition().x, panel->component<stage::RectTransform>()->size().x / 2, 0.1);
    EXPECT_FALSE(panel->child(2)->active());
    // The label of a destroyed object is hidden in the next frame. After the other is unregistered
    // as well, only the child with the template is left.
    stage::destroy(middle->object());
    step();
    EXPECT_FALSE(label->active());
    model->UnRegisterRender(behind);
    step();
    EXPECT_EQ(panel->childCount(), 1);
}

TEST_F(Geometries, HaveAHeatMapForTheEditCamera) {
    const auto feature = std::make_shared<HeatmapFeature>();
    stage::pipelineRenderers()[0].features.push_back(feature);
    const auto passes = [&] {
        stage::CameraTurn turn{.camera = *camera, .color = {}, .depth = {}};
        feature->addPasses(turn);
        return turn.passes.size();
    };
    EXPECT_EQ(passes(), 0u);
    // Without a tile size the feature adds no passes, even for the right camera.
    feature->profileData.vertexHeatMapTileSize = 8;
    EXPECT_EQ(passes(), 2u);
    camera->object()->name = "MainCamera";
    EXPECT_EQ(passes(), 0u);

    monitor->ShowHeatmap(true);
    step();
    const auto slider = find<stage::Slider>("HeatmapIndicator/Scale/HeatmapSlider");
    // The scale runs up to 2, so 1.5 is 75%. The text is cut and not rounded: 1.999 is 99.95% and
    // shows as 99%.
    for (const auto& [value, shown] : {std::pair(1.5f, "Heat map 75%"), {1.999f, "Heat map 99%"}}) {
        slider->setValue(value);
        EXPECT_EQ(texts(window->find("HeatmapIndicator")), shown);
        EXPECT_EQ(feature->profileData.heatMapScale, value);
    }
    // The list of features is global and would carry this one into other tests.
    std::erase(stage::pipelineRenderers()[0].features, feature);
}

TEST_F(Geometries, HideEachOther) {
    int side = 2;
    engine->set(nullptr, "getMaskedSOCBuffer", [&](const standin::Arguments& arguments) -> standin::Value {
        int &width = *arguments[0].as<int*>(), &height = *arguments[1].as<int*>();
        // The caller passes the size of its buffer in the same two numbers that return the real
        // size. The room has to be worked out before they are overwritten, because it limits how
        // many values may be written.
        const int room = width * height;
        width = height = side;
        const float endless = std::numeric_limits<float>::infinity(), values[] = {endless, 1, 2, 3};
        for (int i = 0; i < std::min(room, 4); ++i) arguments[2].as<float*>()[i] = values[i];
        return 1;
    });
    find<stage::Toggle>("HUDPanel/QualitySettingPanel/Tabs/Occlusion")->setOn(true);
    const auto picture = [&] {
        step();
        const auto view = window->componentBelow<OcclusionBuffer>();
        std::string greys;
        for (const stage::Color& pixel : view->image->texture().as<stage::Texture>()->pixels())
            greys += stage::format("{0} ", int(std::lround(pixel.r * 255)));
        return greys;
    };
    EXPECT_EQ(picture(), "0 0 0 0 ") << "nobody has filled a picture of this size yet";
    // The first call only told the size, so the values come with the second. Endless depth is
    // black, and 1 to 3 are spread evenly from an eighth to full white: 1 gives 32, 2 gives 143
    // and 3 gives 255.
    EXPECT_EQ(picture(), "0 32 143 255 ");
    // A negative size must be ignored, and the last picture stays.
    side = -1;
    EXPECT_EQ(picture(), "0 32 143 255 ");
}

} // namespace
