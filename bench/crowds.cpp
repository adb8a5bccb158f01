// The client's own share of a frame of 10,000 things with shadows, as mesh objects and in groups. Groups should take no
// longer.
#include "graphics/instancing/hierarchical_instancing.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/light.h"
#include "stage/graphics/renderer.h"
#include "stage/graphics/start.h"
#include "stage/scene/app.h"
#include "stage/scene/resources.h"
#include "stage/scene/scene_object.h"
#include <benchmark/benchmark.h>

using namespace stage;

namespace {

constexpr int count = 10'000;

// Rows of 100, 1.2 apart; the division by 100 is one of whole numbers. Thing 250 is in column 50
// of row 2, at {0, 0, 2.4}.
Vector3 placeOf(int i) { return {float(i % 100) * 1.2f - 60, 0, float(i / 100) * 1.2f}; }
// The hue runs from 0 to just below 1, so neighbours differ slightly and each thing needs a colour
// of its own.
Color colorOf(int i) { return fromHsv({float(i) / count, 0.5f, 1}); }

// Both callbacks can stay empty, because addGroup builds the tree and sets the colours itself.
struct Owner : graphics::IHISMInstance {
    void OnDrawInstance(PropertyBlock&, int, int) override {}
    void OnBuildTree(const graphics::HISMClusterTree&) override {}
    int GetPass(std::string_view tag) const override {
        return tag == "ShadowCaster" ? 1 : tag == "ForwardPrePass" ? 2 : 0;
    }
};

// Mesh and material are shared, while the colour goes into a block for each renderer. That gives
// the same places and hues as addGroup.
void addObjects(const Asset<Mesh>& mesh, const Asset<Material>& material) {
    for (int i = 0; i < count; ++i) {
        const auto object = newObject("object");
        object->setPosition(placeOf(i));
        object->add<MeshHolder>()->setSharedMesh(mesh);
        const auto renderer = object->add<MeshRenderer>();
        renderer->setSharedMaterial(material);
        PropertyBlock block;
        block.set("_MainColor", colorOf(i));
        renderer->setBlock(block);
    }
}

// Builds one group in three steps: cluster the things, hand over their places in the tree's order,
// then set the colours cluster by cluster. The caller has to keep the returned pointer for as long
// as the group is to be drawn.
auto addGroup(Owner& owner, const Asset<Mesh>& mesh, const Asset<Material>& material) {
    std::vector<ClusterItem> items;
    for (int i = 0; i < count; ++i) items.push_back({placeOf(i), {placeOf(i), Vector3::one / 2}});
    const auto group = graphics::HierarchicalInstancedData::instance().CreateHierarchicalInstancedMesh(
        owner, {mesh}, material, 64, true, {});
    ClusterTree tree = clusterTree(items, 64);
    std::vector<Matrix4> places;
    // The tree sorts the things, and its clusters are ranges of that order. The places must follow
    // it: if order[0] is 250, the first matrix is that of thing 250.
    for (const int i : tree.order) places.push_back(Matrix4::trs(placeOf(i), {}));
    // Only the places are moved in, since the tree is still read below.
    group->SetClusterTree(tree, std::move(places));
    for (const ClusterNode& cluster : tree.clusters()) {
        std::vector<Vector4> colors;
        // lastThing belongs to the cluster, so one from 64 to 127 gets 64 colours. The index
        // counts in the tree's order, and order leads back to the thing.
        for (int i = cluster.firstThing; i <= cluster.lastThing; ++i) {
            // These go in as plain vectors and not as a Color, so they are made linear here.
            const Color color = toLinear(colorOf(tree.order[i]));
            colors.push_back({color.r, color.g, color.b, 1});
        }
        group->GetMaterialPropertyBlock(cluster.firstThing, 0).set("_MainColor", colors);
    }
    return group;
}

void crowd(benchmark::State& state) {
    Platform platform;
    App app(platform);
    const auto eye = newObject("camera")->add<Camera>()->object();
    eye->setPosition({0, 6, -5});
    eye->setRotation(Quaternion::euler(15, 0, 0));
    const auto sun = newObject("sun")->add<Light>();
    sun->type = LightType::directional;
    sun->shadows = LightShadows::soft;
    sun->object()->setRotation(Quaternion::euler(50, 30, 0));
    startGraphics(app);
    const auto box = loadAsset<Mesh>("Models/Primitive_Box");
    const auto material = makeAsset<Material>(Shader::find("Vorko/Scene/Base"));
    // Declared before the group, so that it is destroyed after it.
    Owner owner;
    // Holds the group without naming its type, and stays empty when the things are single objects.
    std::shared_ptr<void> group;
    // The argument is 0 for objects and 1 for a group; camera, light, mesh and material are the
    // same for both.
    if (state.range(0)) {
        group = addGroup(owner, box, material);
        pipelineHooks().drawGroups.add(
            [](GroupWork& work) { graphics::HierarchicalInstancedData::instance().DrawAllInstances(work); });
    } else {
        addObjects(box, material);
    }
    // One frame ahead of the loop keeps the work of a first draw out of the times.
    drawFrame();
    // The least of many: others use the machine, too.
    double least = 1, leastWithDriver = 10;
    for (auto _ : state) {
        Texture(1, 1).readPixels({0, 0, 1, 1}, 0, 0); // waits for the last frame
        drawFrame();
        const double own = frameStats().frameTime;
        // Only the client's share is reported as the time of a round, so waiting for the last
        // frame does not count.
        state.SetIterationTime(own);
        least = std::min(least, own);
        // The sum is taken within one frame, so this is the least of whole frames and not two
        // leasts from different ones.
        leastWithDriver = std::min(leastWithDriver, own + frameStats().renderTime);
    }
    state.counters["least_us"] = least * 1e6;
    state.counters["least_with_driver_ms"] = leastWithDriver * 1e3;
    // This and the next counter describe the last frame drawn.
    state.counters["draws"] = frameStats().all.batches;
    state.counters["things"] = double(frameStats().all.drawCalls);
}
BENCHMARK(crowd)->ArgName("grouped")->Arg(0)->Arg(1)->Iterations(50)->UseManualTime()->Unit(benchmark::kMicrosecond);

} // namespace
