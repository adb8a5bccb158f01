// What baked light must hold: loading it, until surfaces can read it, costs at most twice inflating its bytes.
#include "graphics/path_tracing/math_util.h"
#include "graphics/path_tracing/texture_extension.h"
#include "graphics/volumetric_lightmap/volumetric_light_data.h"
#include "stage/core/compress.h"
#include "stage/graphics/command_list.h"
#include "stage/graphics/start.h"
#include "stage/scene/app.h"
#include <benchmark/benchmark.h>
#include <random>

namespace {

using namespace PathTracing;

// 4096 bricks of probes, as a game has stored them: smooth from one to the next, and a little noisy.
struct Stored {
    stage::Platform platform;
    stage::App app{platform};
    stage::Bytes bytes;

    // Graphics are started first, as the textures made here need them. The two layers are then
    // filled, saved through a proxy, and their bytes kept for both benchmarks.
    Stored() {
        stage::startGraphics(app);
        VolumetricLightData light;
        // The fixed seed makes the same texels, and so the same bytes, on every run.
        std::mt19937 random(1);
        // Makes one layer's texture of w * h * d texels, with texel turning a single number into
        // the encoded texel. A depth of 5 gives 1280 * 80 * 5 = 512,000 texels, which is 125 for
        // each of the 4096 bricks.
        const auto fill = [&](VolumetricDataLayer& layer, int d, stage::GraphicsFormat format, const auto& texel) {
            constexpr int w = 1280, h = 80;
            stage::Bytes texels;
            for (int i = 0; i < w * h * d; ++i) {
                // The value stays between 0.1 and 0.92, so both v and 1 - v fit a format that
                // holds 0 to 1.
                const float noise = float(random() % 1000) / 1000, wave = std::sin(float(i) * 0.01f);
                stage::append(texels, texel(0.5f + 0.4f * wave + 0.02f * noise));
            }
            layer.texture = TextureExtension::CreateTexture3D(w, h, d, format, layer.Name);
            layer.texture->setBytes(texels);
            layer.dimension = {w, h, d};
            layer.format = format;
        };
        fill(light.Ambient, 5, stage::GraphicsFormat::RG11B10Float,
             [](float v) { return MathUtil::EncodeR11G11B10({v, v / 2, v / 3}); });
        fill(light.SHCoeff, 30, stage::GraphicsFormat::RGBA8,
             [](float v) { return MathUtil::EncodeRGBA8UNorm({v, 1 - v, 0.5f, 0.5f}); });
        SerializedDataProxy proxy;
        // The save has to run to its end before the proxy's bytes are read.
        light.Save(&proxy).runToEnd();
        // Copied, because the proxy goes away with this constructor.
        bytes.assign(proxy.bytes().begin(), proxy.bytes().end());
    }
};

void lightInflated(benchmark::State& state) {
    const Stored stored;
    // The gzip data begins after these bytes, so they are skipped before inflating.
    constexpr std::size_t header = 48;
    for (auto _ : state)
        benchmark::DoNotOptimize(stage::decompress(stage::BytesView(stored.bytes).subspan(header),
                                                   stage::Wrapping::gzip, std::size_t(1) << 30));
}
BENCHMARK(lightInflated)->Unit(benchmark::kMillisecond);

void lightLoaded(benchmark::State& state) {
    const Stored stored;
    for (auto _ : state) {
        // New for each round, so that no round finds a layer already loaded.
        VolumetricLightData light;
        light.Load(stage::BytesView(stored.bytes)).runToEnd();
        // Copying one texel out of each layer makes the texture be read, so work put off until
        // then is timed as well. The target takes the layer's own format for the copy.
        for (const VolumetricDataLayer* layer : {&light.Ambient, &light.SHCoeff}) {
            const auto texel = TextureExtension::CreateTexture3D(1, 1, 1, layer->format, "texel");
            stage::CommandList commands;
            commands.copy(layer->texture, {.width = 1, .height = 1}, texel);
            commands.execute();
        }
    }
}
BENCHMARK(lightLoaded)->Unit(benchmark::kMillisecond);

} // namespace
