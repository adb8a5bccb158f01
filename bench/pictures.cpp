// What a whole picture of a street in the sun takes, in ways that stand for each other: drawn in turns, as others use
// the machine, too. A smaller one that is scaled up over time must take less than a full one, and a tier that shades
// more simply less than the others of the same size.
#include "stage/graphics/camera.h"
#include "stage/graphics/light.h"
#include "stage/graphics/pipeline.h"
#include "stage/graphics/renderer.h"
#include "stage/graphics/shader_globals.h"
#include "stage/graphics/start.h"
#include "stage/scene/app.h"
#include "stage/scene/resources.h"
#include <benchmark/benchmark.h>
#include <ctime>

using namespace stage;

namespace {

// Draws one sunlit street under several settings and reports the least processor time that a frame
// took with each. smoothEdges and shadeOfTiers describe their settings as a list of Way. inTurns
// chooses one, draws a dozen frames, goes on to the next, and starts over in the next iteration,
// so that a busy moment of the machine does not fall on one way alone. The settings and keywords
// outlast a turn, so a choose function must set everything that another way of its list changes.
struct Street {
    Street() {
        platform.screen.resize({1280, 720});
        startGraphics(app);
        camera->object()->setPlacement({-1, 3, -7}, Quaternion::euler(6, 4, 0));
        const auto sun = newObject("sun")->add<Light>();
        sun->type = LightType::directional;
        sun->shadows = LightShadows::soft;
        sun->object()->setRotation(Quaternion::euler(40, 30, 0));
        block({0, -0.05f, 70}, {30, 0.1f, 180});
        for (const float side : {-1.f, 1.f})
            for (int i = 0; i < 14; ++i) {
                // Gives heights of 5, 8.2, 11.4, 6.6 and 9.8 in turn: for i = 3, 21 % 5 is 1, and
                // 5 + 1.6 is 6.6. The block's centre goes to half its height, so that it stands on
                // the ground, whose top is at 0.
                const float high = 5 + float(i * 7 % 5) * 1.6f;
                block({side * 11, high / 2, float(i) * 10}, {6, high, 8.5f});
                block({side * 5, 1, float(i) * 6}, {1, 2, 1});
                const auto lamp = newObject("lamp")->add<Light>();
                lamp->object()->setPosition({side * 4, 3, float(i) * 10});
                // Lamps on one side are 10 apart and reach 8, so the ranges of neighbours overlap.
                lamp->range = 8;
            }
    }
    static void block(const Vector3& at, const Vector3& size) {
        const auto object = newObject("block");
        object->setPosition(at);
        object->setLocalScale(size);
        object->add<MeshHolder>()->setSharedMesh(loadAsset<Mesh>("Models/Primitive_Box"));
        const auto material = makeAsset<Material>(Shader::find("Vorko/Scene/Base"));
        material->set("_MainColor", fromHsv({repeat(at.z * 0.07f, 1), 0.3f, 0.8f}));
        material->set("_Smoothness", 0.4f);
        object->add<MeshRenderer>()->setSharedMaterial(material);
    }

    Platform platform;
    App app{platform};
    Ref<Camera> camera = newObject("camera")->add<Camera>();
};

// That all processors spend together.
double secondsOfFrame() {
    // std::clock adds up the processor time of all threads of the process and leaves out time
    // spent asleep. Four threads busy for 10 ms each count as 40 ms, so the result can exceed the
    // time that passed.
    const std::clock_t start = std::clock();
    drawFrame();
    Texture(1, 1).readPixels({0, 0, 1, 1}, 0, 0); // waits for it
    return double(std::clock() - start) / CLOCKS_PER_SEC;
}

struct Way {
    const char* name;
    std::function<void()> choose;
};

void inTurns(benchmark::State& state, const std::vector<Way>& ways, const std::function<void()>& move = {}) {
    // Starts at one second, which is also the most that can be reported: if all frames took
    // longer, the counter would show 1000 ms.
    std::vector<double> least(ways.size(), 1);
    for (auto _ : state)
        for (std::size_t i = 0; i < ways.size(); ++i) {
            ways[i].choose();
            for (int frame = 0; frame < 12; ++frame) {
                // Moves before the clock is read, so the move itself is not counted.
                if (move) move();
                const double seconds = secondsOfFrame();
                // Frames 0 to 2 after a change are drawn but not counted, as they may still carry
                // the cost of the switch. Nine of twelve remain, which makes 90 for each way in 10
                // iterations.
                if (frame > 2) least[i] = std::min(least[i], seconds);
            }
        }
    for (std::size_t i = 0; i < ways.size(); ++i) state.counters[std::string(ways[i].name) + "_ms"] = least[i] * 1000;
}

void smoothEdges(benchmark::State& state) {
    Street street;
    const auto settings = makeAsset<PipelineSettings>();
    PipelineSettings::setActive(settings);
    const auto way = [&](bool taa, float scale) {
        // Copies what it captures: taa and scale are parameters of the outer call and are gone
        // when inTurns runs this.
        return [=] {
            settings->taa = taa;
            settings->fxaa = !taa;
            settings->taaScale = scale;
        };
    };
    float turn = 0;
    inTurns(state,
            {{"full", way(false, 1)}, {"full_over_time", way(true, 1)}, {"scaled_up_over_time", way(true, 0.667f)}},
            [&] {
                // turn grows with each frame of all ways, not only of one. 3 ways, 12 frames and
                // 10 iterations make 360 steps of 0.05, so it ends near 18.
                if (state.range(0)) street.camera->object()->setRotation(Quaternion::euler(6, turn += 0.05f, 0));
            });
}

void shadeOfTiers(benchmark::State& state) {
    Street street;
    const auto way = [](const char* settings, const char* keyword) {
        return [=] {
            PipelineSettings::setActive(loadAsset<PipelineSettings>(settings));
            PipelineSettings::inForce().hdr = false;
            // Goes through all three keywords to switch off the one of the way before. The keyword
            // of "high" is not among them, so that way runs with all three off. The string_view
            // makes this compare text and not pointers.
            for (const char* each : {"_VORKO_HARDWARE_VERY_LOW", "_VORKO_HARDWARE_LOW", "_VORKO_HARDWARE_MED"})
                setGlobalKeyword(each, each == std::string_view(keyword));
        };
    };
    inTurns(state, {{"very_low", way("Settings/Low", "_VORKO_HARDWARE_VERY_LOW")},
                    {"low", way("Settings/Low", "_VORKO_HARDWARE_LOW")},
                    {"medium", way("Settings/Medium", "_VORKO_HARDWARE_MED")},
                    {"high", way("Settings/High", "_VORKO_HARDWARE_HIGH")}});
}

// The time that the benchmark itself prints is that of a whole round through all ways; the
// counters hold the time of a frame.
BENCHMARK(smoothEdges)->ArgName("moving")->Arg(0)->Arg(1)->Iterations(10)->Unit(benchmark::kMillisecond);
BENCHMARK(shadeOfTiers)->Iterations(10)->Unit(benchmark::kMillisecond);

} // namespace
