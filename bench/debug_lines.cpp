// What debug lines cost an editor's frame, beside working out where each lies.
#include "editor/marks/draw_utility.h"
#include "stage/graphics/frame_draws.h"
#include "stage/graphics/start.h"
#include <benchmark/benchmark.h>

using namespace stage;

namespace {

constexpr int lines = 10'000, colors = 16;

struct Ends {
    Vector3 start, end;
};
Ends endsOf(int i) {
    return {{float(i % 100), 0, float(i / 100)}, {float(i % 100) + 0.3f, 1 + float(i % 7), float(i / 100)}};
}

void placements(benchmark::State& state) {
    for (auto _ : state) {
        std::vector<Matrix4> all;
        for (int i = 0; i < lines; ++i) {
            const auto [start, end] = endsOf(i);
            const float length = distance(start, end);
            // Turns the z axis towards the end and stretches it by the length, so that a line of
            // length 1 along z would reach from start to end.
            all.push_back(Matrix4::trs(start, Quaternion::look((end - start) / length), {1, 1, length}));
        }
        benchmark::DoNotOptimize(all.data());
    }
}

void drawn(benchmark::State& state) {
    Platform platform;
    App app{platform};
    startGraphics(app);
    editor::DrawUtility& draw = editor::DrawUtility::Instance();
    for (auto _ : state) {
        for (int i = 0; i < lines; ++i) {
            const auto [start, end] = endsOf(i);
            // The red part takes 16 values, from 0 to 0.9375, so lines of different colours are
            // mixed throughout.
            draw.DrawFreeLine(start, end, Vector3::up, {float(i % colors) / colors, 0.5f, 0});
        }
        draw.Draw();
        benchmark::DoNotOptimize(frameDraws().size());
        // No frame is drawn here that could use up the list, so it is emptied by hand; otherwise
        // it would grow from round to round.
        frameDraws().clear();
    }
}

BENCHMARK(placements)->Name("debug lines/placements alone")->Unit(benchmark::kMicrosecond);
BENCHMARK(drawn)->Name("debug lines/all")->Unit(benchmark::kMicrosecond);

} // namespace
