// Stepping and the client's own share of drawing 10,000 particles in 100 systems, beside a plain loop that moves as
// many points and writes the corners of their quads; with a trail behind each particle; and while nobody sees them.
#include "stage/effects/particle_renderer.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/pipeline.h"
#include "stage/graphics/start.h"
#include "stage/scene/app.h"
#include <benchmark/benchmark.h>
#include <chrono>

using namespace stage;

namespace {

constexpr int systems = 100, each = 100;
constexpr float frame = 0.02f;

double secondsSince(std::chrono::steady_clock::time_point start) {
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// The measure for the particles: as many points, moved and written out as quads with nothing else
// around them.
class PlainLoop {
public:
    double seconds() {
        const auto start = std::chrono::steady_clock::now();
        Corner* to = m_corners.data();
        for (Point& point : m_points) {
            point.position += point.velocity * frame;
            // Half a side each way makes quads 0.2 wide, the same as the start size of the
            // particles.
            const Vector3 right{0.1f, 0, 0}, up{0, 0.1f, 0};
            *to++ = {point.position - right - up, {}, {0, 0}};
            *to++ = {point.position - right + up, {}, {0, 1}};
            *to++ = {point.position + right + up, {}, {1, 1}};
            *to++ = {point.position + right - up, {}, {1, 0}};
        }
        // Together with the next line this makes the corners count as read; otherwise the compiler
        // could leave out the writing.
        benchmark::DoNotOptimize(to);
        benchmark::ClobberMemory();
        return secondsSince(start);
    }

private:
    struct Point {
        Vector3 position, velocity{0, 1, 0};
    };
    struct Corner {
        Vector3 position;
        ByteColor color;
        Vector2 uv;
    };
    // An int cannot become a Point, so the braces give 10,000 elements and not a list of one.
    std::vector<Point> m_points{systems * each};
    std::vector<Corner> m_corners{systems * each * 4};
};

class Effects {
public:
    Effects() {
        eye->setPosition({0, 0, -30});
        startGraphics(app);
        const auto material = makeAsset<Material>(Shader::find("Vorko/Particle"));
        for (int i = 0; i < systems; ++i) {
            const auto system = newObject("particles")->add<ParticleSystem>();
            // Ten by ten systems, 2 apart, around the middle of the view: system 57 is at {5, 1,
            // 0}.
            system->object()->setPosition({float(i % 10) * 2 - 9, float(i / 10) * 2 - 9, 0});
            system->main.prewarm = true;
            system->main.startLifeTime = 1;
            system->main.startSpeed = 1;
            system->main.startSize[0] = 0.2f;
            // At 100 a second and a life of one second, each system holds about 100 particles,
            // 10,000 in all.
            system->emission.rateOverTime = each;
            system->colorOverLifetime.enabled = system->sizeOverLifetime.enabled = true;
            system->colorOverLifetime.color =
                Gradient({{{1, 0.5f, 0}, 0}, {{0.5f, 0, 0}, 1}}, {{0, 0}, {1, 0.2f}, {0, 1}});
            system->sizeOverLifetime.size[0] = {1, Curve({{0, 0, 0, 3}, {0.3f, 1, 0, 0}, {1, 0.5f, 0, 0}})};
            system->object()->component<ParticleRenderer>()->setSharedMaterial(material);
            all.push_back(system);
        }
    }
    struct Seconds {
        double step, all;
    };
    // Steps the particles and draws one frame. The step is timed by the clock, while the drawing
    // counts only with the client's own share from the frame's statistics.
    Seconds frameTakes() {
        const auto start = std::chrono::steady_clock::now();
        ParticleSystem::stepAll(frame);
        const double stepped = secondsSince(start);
        drawFrame();
        return {stepped, stepped + frameStats().frameTime};
    }
    // The least of many: others use the machine, too.
    Seconds least(benchmark::State& state, auto alongside) {
        // One frame ahead of the loop, so that work done only once is not timed.
        frameTakes();
        Seconds least{1, 1};
        for (auto _ : state) {
            const Seconds now = frameTakes();
            state.SetIterationTime(now.all);
            // The two leasts are taken separately and may come from different frames.
            least = {std::min(least.step, now.step), std::min(least.all, now.all)};
            // Runs between the frames, so that both meet the same load on the machine, but after
            // the time was set, so it does not count.
            alongside();
        }
        state.counters["least_us"] = least.all * 1e6;
        state.counters["least_step_us"] = least.step * 1e6;
        return least;
    }

    Platform platform;
    App app{platform};
    // Declared after the app, because its object is made while the members are set up and needs
    // the app to be there.
    const Ref<SceneObject> eye = newObject("camera")->add<Camera>()->object();
    std::vector<Ref<ParticleSystem>> all;
};

void frameOfParticles(benchmark::State& state) {
    Effects effects;
    PlainLoop plain;
    double leastPlain = 1;
    // The plain loop runs once after each frame, and its least is kept in the same way.
    const auto least = effects.least(state, [&] { leastPlain = std::min(leastPlain, plain.seconds()); });
    state.counters["least_plain_us"] = leastPlain * 1e6;
    // A frame of 400 us beside a loop of 80 us gives 5.
    state.counters["times_plain"] = least.all / leastPlain; // at most 8
}
BENCHMARK(frameOfParticles)->UseManualTime()->Unit(benchmark::kMicrosecond);

void frameOfTrails(benchmark::State& state) {
    Effects effects;
    // A particle moves 1 * 0.02 = 0.02 in a step, so it passes the distance of 0.05 for a new
    // point of its trail at every third step.
    for (const auto& system : effects.all) {
        system->trails.enabled = true;
        system->trails.minVertexDistance = 0.05f;
        system->trails.lifetime = 0.5f;
    }
    effects.least(state, [] {});
}
BENCHMARK(frameOfTrails)->UseManualTime()->Unit(benchmark::kMicrosecond);

void frameWithoutSeeingParticles(benchmark::State& state) {
    Effects effects;
    // Half a turn around the upright axis puts all systems behind the camera.
    effects.eye->setRotation(Quaternion::euler(0, 180, 0));
    // 400 frames of 0.02 seconds are 8 seconds of the particles' time.
    for (int i = 0; i < 400; ++i) effects.frameTakes(); // until they rest
    const auto least = effects.least(state, [] {});
    // The share of one system out of the 100, though nothing of it is seen.
    state.counters["each_us"] = least.all * 1e6 / systems;

    // Turned back, the camera sees all systems at once. This single frame holds whatever they have
    // to catch up on, so it is timed alone, after the loop.
    effects.eye->setRotation({});
    state.counters["all_come_into_sight_us"] = effects.frameTakes().all * 1e6;
}
BENCHMARK(frameWithoutSeeingParticles)->UseManualTime()->Unit(benchmark::kMicrosecond);

} // namespace
