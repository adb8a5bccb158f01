// A chunk of 1,000 corner pieces, from their placements to a mesh on the graphics device, with smooth normals and a
// collider, beside a plain loop that writes the same vertices and indices. It should take at most 30 times as long.
#include "stage/graphics/camera.h"
#include "stage/graphics/pipeline.h"
#include "stage/graphics/renderer.h"
#include "stage/graphics/start.h"
#include "stage/scene/app.h"
#include "stage/scene/resources.h"
#include "stage/scene/scenes.h"
#include "voxel/map/chunk.h"
#include "voxel/map/mesh_stores.h"
#include "voxel/map/s_voxel_render_delegate.h"
#include "voxel/map/voxel_core.h"
#include "voxel/start.h"
#include <benchmark/benchmark.h>
#include <chrono>
#include <malloc.h>

using namespace stage;

namespace {

constexpr int pieces = 1000;

struct Silent : LogHandler {
    void logFormat(LogType, std::string_view, std::span<const TextArgument>) override {}
    void logException(std::string_view message, std::string_view) override { throw Error(std::string(message)); }
};

template <class Action> double secondsOf(Action action) {
    const auto start = std::chrono::steady_clock::now();
    action();
    benchmark::ClobberMemory();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void chunkOfPieces(benchmark::State& state) {
    // Freed memory stays with the program, as it does in a client that runs for a while: else most of the time would go
    // into asking the system for it again.
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    mallopt(M_MMAP_THRESHOLD, 1 << 30);
    Platform platform;
    App app(platform);
    Silent silent;
    LogHandler* const former = setLogHandler(&silent);
    startGraphics(app);
    newObject("camera")->add<Camera>()->target = makeAsset<RenderTarget>(4, 4, 24);
    newObject("Art");
    voxel::addVoxelLevel();
    const std::string_view types = R"([{"name": "ground", "spot_definition_type": {"Corner": "Simple20"}}])";
    const auto map = voxel::Native::new_voxel_map(8, 8, {8, 8, 8}, types.data(), std::uint32_t(types.size()));
    voxel::sVoxelRenderDelegate::attachVoxelMap(map->get());

    const auto box = loadAsset<Mesh>("Models/Primitive_Box");
    const auto material = makeAsset<Material>(Shader::find("Vorko/Scene/Base"));
    findComponent<voxel::cornerMeshes>()->SetSpotType(0, {{"1", {box, {material}}}});
    std::vector<voxel::MeshInfo> infos;
    for (int i = 0; i < pieces; ++i) {
        voxel::MeshInfo& info = infos.emplace_back();
        info = {0, 1, 0,
                0, 0, {{float(i % 10), float(i / 10 % 10), float(i / 100)}, voxel::MirrorOrRotation90::identity}};
    }

    const auto positions = box->positions(), normals = box->normals();
    const auto uv = box->uv(0);
    const auto indices = box->indices();
    struct Vertex {
        Vector3 position, normal;
        Vector2 uv;
    };
    std::vector<Vertex> plainVertices(positions.size() * pieces);
    std::vector<std::uint32_t> plainIndices(indices.size() * pieces);
    const auto plainLoop = [&] {
        Vertex* vertex = plainVertices.data();
        std::uint32_t *index = plainIndices.data(), first = 0;
        for (const voxel::MeshInfo& info : infos) {
            for (const std::uint32_t each : indices) *index++ = first + each;
            for (std::size_t i = 0; i < positions.size(); ++i)
                *vertex++ = {positions[i] + info.transform.position, normals[i], uv[i]};
            first += std::uint32_t(positions.size());
        }
    };

    voxel::Chunk chunk(findComponent<voxel::VoxelCore>(), {{0, 0, 0}, {8, 8, 8}}, findObject("Art"));
    drawFrame();
    // The least of each: what other programs do meanwhile is no part of it.
    double built = infinity, firstFrame = infinity, laterFrame = infinity, plain = infinity;
    const auto note = [](double& least, auto action) { least = std::min(least, secondsOf(action)); };
    for (auto _ : state) {
        note(built, [&] {
            chunk.SetMeshInfos(infos);
            chunk.RegenerateMesh();
        });
        note(firstFrame, drawFrame); // takes the mesh to the device
        note(laterFrame, drawFrame);
        note(plain, plainLoop);
    }
    const double own = built + std::max(0., firstFrame - laterFrame);
    state.counters["built_ms"] = built * 1000;
    state.counters["to_device_ms"] = (own - built) * 1000;
    state.counters["plain_ms"] = plain * 1000;
    state.counters["times_plain"] = own / plain;
    setLogHandler(former);
}
BENCHMARK(chunkOfPieces)->Unit(benchmark::kMillisecond)->MinTime(2);

} // namespace
