/*
 * Times the drawing of a fixed artificial scene and turns the average time of a picture into a
 * quality level. The scene records its drawing once, in its constructor; a draw then executes that
 * list and reads pixels back, which makes the processor wait for the graphics device. Run draws
 * once untimed, then times a series and compares the average with two limits loaded from data. The
 * targets take the size of the screen, so its resolution weighs on the result too.
 */
#include "graphics/draw_benchmark.h"
#include "quality/device_tables.h"
#include "render_host/materials/material_manager.h"
#include "settings/app_log.h"
#include "stage/device/platform.h"
#include "stage/graphics/command_list.h"
#include "stage/scene/resources.h"
#include <cmath>
#include <random>

namespace graphics::DrawBenchmark {

using quality::QualityLevel;

namespace {

namespace Log = settings::Log;
using render_host::MaterialManager;
using stage::Asset, stage::RenderTarget;

// Up to how many milliseconds a picture may take for a level.
struct MorwentBenchmarkJudger {
    // HighTime has to be the smaller of the two, or Medium could not be reached. With limits of 10
    // and 20, a time of 15 gives Medium and a time of exactly 20 gives Low.
    float HighTime = 0, LowTime = 0;
    DESCRIBE(MorwentBenchmarkJudger, HighTime, LowTime)
};

constexpr int kinds = 4; // of meshes, and of materials that are solid or not

// A flat square with a grid of vertices.
Asset<stage::Mesh> CreateMesh(int vertexCount, float len) {
    // The root is cut to a whole number, so the mesh may have fewer vertices than asked for: 2000
    // gives 44 x 44 = 1936.
    const int n = int(std::sqrt(float(vertexCount)));
    std::vector<stage::Vector3> positions;
    std::vector<stage::Vector2> uv;
    std::vector<std::uint32_t> triangles;
    for (int i = 0; i < n; ++i)
        for (int j = 0; j < n; ++j) {
            // The last vertex lies at (n - 1) / n, so a side is a little shorter than len: 43 / 44
            // of 10 for the first mesh.
            uv.push_back({float(j) / float(n), float(i) / float(n)});
            positions.push_back({uv.back().x * len, uv.back().y * len, 0});
            // Vertices of the last row and column start no cell, as they have no neighbour above
            // or beside them.
            if (i + 1 == n || j + 1 == n) continue;
            const auto a = std::uint32_t(i * n + j), above = a + std::uint32_t(n);
            // Both triangles of a cell wind the same way, so they face the same side. For n = 44
            // the first cell is 0, 1, 45 and 45, 44, 0.
            triangles.insert(triangles.end(), {a, a + 1, above + 1, above + 1, above, a});
        }
    auto mesh = stage::makeAsset<stage::Mesh>();
    mesh->setPositions(positions);
    mesh->setNormals(std::vector<stage::Vector3>(positions.size(), {0, 0, 1}));
    mesh->setUv(0, uv);
    mesh->setTriangles(triangles);
    mesh->dropCopy();
    return mesh;
}

Asset<stage::Texture> CreateTexture(int size, std::mt19937& random) {
    auto texture =
        stage::makeAsset<stage::Texture>(stage::TextureDescription{.width = size, .height = size, .levels = 0});
    std::vector<stage::ByteColor> pixels(std::size_t(size) * size);
    for (auto& [r, g, b, a] : pixels) {
        // One random number of 32 bits fills all four channels, so alpha is noise as well.
        const std::uint32_t bits = random();
        r = std::uint8_t(bits), g = std::uint8_t(bits >> 8), b = std::uint8_t(bits >> 16), a = std::uint8_t(bits >> 24);
    }
    texture->setPixels(pixels);
    texture->apply(stage::Texture::LowerLevels::make, stage::CpuCopy::drop);
    return texture;
}

class Scene {
public:
    Scene() {
        // It keeps its default seed, so the textures have the same noise in each run and times can
        // be compared.
        std::mt19937 random;
        const Asset<stage::Mesh> meshes[kinds] = {CreateMesh(2000, 10), CreateMesh(1000, 7), CreateMesh(500, 6),
                                                  CreateMesh(200, 8)};
        Asset<stage::Material> solid[kinds], clear[kinds];
        for (int i = 0; i < kinds; ++i) {
            solid[i] = MaterialManager::Instance().defaultMaterial()->copy();
            solid[i]->set("_MainTex", CreateTexture(512, random));
            solid[i]->set("_Cull", 0);
            // Copied after the settings above, so it takes them along and differs in its
            // transparency.
            clear[i] = solid[i]->copy();
            MaterialManager::SetTransparent(*clear[i]);
        }

        m_picture.setTarget(m_screen);
        m_picture.clearColor(stage::Color(1, 1, 1));
        m_picture.clearDepth();
        m_picture.setView(stage::Matrix4(), stage::Matrix4::orthographic(-30, 30, -30, 30, 0, 100));
        // Lays out a square grid of meshes for each layer. The layer's z moves the grid sideways
        // and up as well as in depth: for z = 30 the first mesh is at x = 21 - 30 = -9 and y = 15
        // - 30 = -15.
        const auto draw = [&](const auto& materials, std::initializer_list<float> layers, int side, float width) {
            // Runs on across rows and layers: after the 25 meshes of a first layer of 5 x 5, the
            // second starts with kind 1.
            int next = 0;
            for (const float z : layers)
                for (int row = 0; row < side; ++row)
                    for (int column = 0; column < side; ++column, next = (next + 1) % kinds) {
                        const stage::Vector3 at{0.7f * z + width * float(column) - 30, 0.5f * z + 12 * float(row) - 30,
                                                -z};
                        m_picture.drawMesh(meshes[next], stage::Matrix4::trs(at, {}), materials[next], 0, 0);
                    }
        };
        // Two layers of 25 and two of 16 make 82 draws. The solid ones come first, so their depth
        // is there when the transparent ones are blended.
        draw(solid, {1, 4}, 5, 10);
        draw(clear, {30, 23}, 4, 12);

        // The picture goes down to a quarter of each side through the shader and up again by plain
        // copies, which adds the cost of filling large targets to that of the meshes.
        const auto full = target(1), half = target(2), quarter = target(4);
        const auto blurring = stage::makeAsset<stage::Material>(stage::Shader::find("Post/Colors"));
        const int blur = blurring->pass("halve");
        m_picture.blit(m_screen, full, blurring, blur);
        m_picture.blit(full, half, blurring, blur);
        m_picture.blit(half, quarter, blurring, blur);
        m_picture.blit(quarter, half);
        m_picture.blit(half, full);
        m_picture.blit(full, m_screen);
    }

    // Waits until it is done: reading does.
    void draw() {
        m_picture.execute();
        // The active target is shared by the whole program, so it is put back after the read.
        const Asset<RenderTarget> before = RenderTarget::active();
        RenderTarget::setActive(m_screen);
        m_read.readPixels({0, 0, 4, 4});
        RenderTarget::setActive(before);
    }

private:
    // The lower bound of one pixel keeps the target valid on a tiny screen.
    static Asset<RenderTarget> target(int part, int depthBits = 0) {
        const stage::Int2 size = stage::platform().screen.size();
        return stage::makeAsset<RenderTarget>(std::max(1, size.x / part), std::max(1, size.y / part), depthBits);
    }

    // Initialized before the constructor's body runs, which records draws into it.
    const Asset<RenderTarget> m_screen = target(1, 16);
    stage::CommandList m_picture;
    stage::Texture m_read{4, 4};
};

} // namespace

quality::MorwentBenchmark::Finding Run() {
    constexpr int pictures = 20;
    const stage::Clock& clock = stage::platform().clock;
    Scene scene;
    scene.draw(); // takes everything to the graphics device
    const double start = clock.realTime();
    for (int i = 0; i < pictures; ++i) scene.draw();
    // The total is cut to whole milliseconds before the division, so the average moves in steps of
    // 0.05: 333.7 ms in all give 333 / 20 = 16.65.
    const float time = std::floor(float(clock.realTime() - start) * 1000) / pictures;
    Log::i(quality::MorwentBenchmark::LogChannel, "Benchmark Time : {0}", time);

    const auto judger = stage::loadData<MorwentBenchmarkJudger>("BenchmarkJudger");
    const QualityLevel level = time < judger->data.HighTime  ? QualityLevel::High
                               : time < judger->data.LowTime ? QualityLevel::Medium
                                                             : QualityLevel::Low;
    Log::i(quality::MorwentBenchmark::LogChannel, "Benchmark Level : {0}", level);
    return {.level = level, .timeInMS = time};
}

} // namespace graphics::DrawBenchmark
