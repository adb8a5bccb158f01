// The client's own share of a frame of 50 avatars of 3,000 vertices, each of which the engine has moved, beside that of
// as many still meshes. It should be at most 8 times as much.
#include "graphics/characters/avatar_bones.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/light.h"
#include "stage/graphics/pipeline.h"
#include "stage/graphics/renderer.h"
#include "stage/graphics/start.h"
#include "stage/scene/app.h"
#include "stage/scene/scene_object.h"
#include <benchmark/benchmark.h>
#include <chrono>

using namespace stage;

namespace {

constexpr int count = 50, vertices = 3000, bones = 60;

// Winds a strip of triangles upwards, with radius 0.3 and a height of 2, and ties its vertices to
// the bones from the bottom to the top.
Asset<Mesh> figure() {
    const auto mesh = makeAsset<Mesh>();
    std::vector<Vector3> positions;
    std::vector<Vector4> weights;
    std::vector<std::uint32_t> indices;
    for (int i = 0; i < vertices; ++i) {
        const float turn = float(i) * 0.4f, high = float(i) / vertices * 2;
        positions.push_back({std::cos(turn) * 0.3f, high, std::sin(turn) * 0.3f});
        // Divides whole numbers, so 50 vertices in a row share a bone: vertex 125 gets bone 2.
        const auto bone = float(i * bones / vertices);
        // Each of the two entries adds a fraction to the number of a bone, so vertex 125 gets
        // {2.06, 3.04, 0, 0}. The minimum keeps the second bone at 59 for the topmost vertices, as
        // there is no bone 60.
        weights.push_back({bone + 0.06f, std::min(bone + 1, bones - 1.f) + 0.04f, 0, 0});
        // From the third vertex on, each forms a triangle with the two before it, 2998 in all.
        if (i > 1) indices.insert(indices.end(), {std::uint32_t(i - 2), std::uint32_t(i - 1), std::uint32_t(i)});
    }
    mesh->setPositions(positions);
    mesh->setNormals(positions);
    mesh->setUv(4, weights);
    mesh->setTriangles(indices);
    return mesh;
}

// Draws the same scene for both arguments; with 1, each figure also gets new bone matrices before
// each frame.
void frameOfFigures(benchmark::State& state) {
    const bool moving = state.range(0);
    Platform platform;
    App app(platform);
    newObject("camera")->add<Camera>()->object()->setPosition({0, 2, -12});
    const auto sun = newObject("sun")->add<Light>();
    sun->type = LightType::directional;
    sun->shadows = LightShadows::soft;
    sun->object()->setRotation(Quaternion::euler(50, 30, 0));
    startGraphics(app);
    const auto mesh = figure();
    const auto material = makeAsset<Material>(Shader::find("Vorko/Character/V4_1/Body"));
    // Empty for the still figures, so the loop that moves them does nothing, while mesh, material
    // and places remain the same.
    std::vector<graphics::AvatarAnimationBonesData> avatars(moving ? count : 0);
    std::vector<Ref<MeshRenderer>> renderers;
    for (int i = 0; i < count; ++i) {
        const auto object = newObject("figure");
        object->setPosition({float(i % 10) - 5, 0, float(i / 10) * 1.5f});
        object->add<MeshHolder>()->setSharedMesh(mesh);
        renderers.push_back(object->add<MeshRenderer>());
        renderers.back()->setSharedMaterial(material);
    }
    std::vector<Matrix4> poses[2];
    // Two poses of 200 equal matrices, more than the 60 bones the mesh uses. The first leaves the
    // figure in place and the second moves it aside by 0.1.
    for (const float aside : {0.f, 0.1f}) poses[aside > 0].assign(200, Matrix4::trs({aside, 0, 0}, {}));
    double least = 1; // of many: others use the machine, too
    int frame = 0;
    for (auto _ : state) {
        Texture(1, 1).readPixels({0, 0, 1, 1}, 0, 0); // waits for the last frame
        // Taken after the wait above, so that only moving the figures is timed.
        const auto start = std::chrono::steady_clock::now();
        for (std::size_t i = 0; i < avatars.size(); ++i) {
            // The poses take turns, so the matrices differ from those of the last frame and have
            // to be passed on each time.
            const auto& pose = poses[frame % 2];
            avatars[i].setBoneMatrices(pose[0].at, int(pose.size()), sizeof pose[0]);
            // A copy of the renderer's block is extended and set again, so that what the block
            // already held is kept.
            PropertyBlock block = renderers[i]->block();
            avatars[i].boneBuffer().SetMaterial(block);
            renderers[i]->setBlock(block);
        }
        const std::chrono::duration<double> moved = std::chrono::steady_clock::now() - start;
        drawFrame();
        // Moving happens outside drawFrame, so its time is added to the frame's own share. For
        // still figures it is close to nothing.
        const double own = moved.count() + frameStats().frameTime;
        state.SetIterationTime(own);
        least = std::min(least, own);
        ++frame;
    }
    state.counters["least_us"] = least * 1e6;
    state.counters["draws"] = frameStats().all.batches;
}
BENCHMARK(frameOfFigures)
    ->ArgName("moving")
    ->Arg(0)
    ->Arg(1)
    ->Iterations(60)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);

} // namespace
