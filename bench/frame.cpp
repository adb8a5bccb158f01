// One frame of 10,000 scripts, beside a plain loop over as many scattered objects.
#include "stage/scene/app.h"
#include "stage/scene/scene_object.h"
#include "stage/scene/script.h"
#include <algorithm>
#include <benchmark/benchmark.h>
#include <random>

namespace {

constexpr int count = 10'000;

struct Plain {
    virtual ~Plain() = default;
    virtual void update() {}
    char rest[120];
};
struct OtherPlain : Plain { // so that the compiler cannot tell what is called
    void update() override { benchmark::ClobberMemory(); }
};

void plainVirtualCalls(benchmark::State& state) {
    std::vector<std::unique_ptr<Plain>> objects;
    for (int i = 0; i < count; ++i) objects.push_back(i ? std::make_unique<Plain>() : std::make_unique<OtherPlain>());
    std::shuffle(objects.begin(), objects.end(), std::minstd_rand());
    for (auto _ : state)
        for (const auto& object : objects) object->update(), benchmark::ClobberMemory();
}
BENCHMARK(plainVirtualCalls);

struct Idle : stage::Script {
    void onUpdate() override {}
};

void frameOfEmptyUpdates(benchmark::State& state) {
    stage::Platform platform;
    stage::App app(platform);
    std::vector<stage::Ref<Idle>> scripts;
    for (int i = 0; i < count; ++i) scripts.push_back(stage::newObject("object")->add<Idle>());
    std::shuffle(scripts.begin(), scripts.end(), std::minstd_rand());
    for (const auto& script : scripts) { // to the end of the order
        script->setEnabled(false);
        script->setEnabled(true);
    }
    app.step(0.001);
    for (auto _ : state) app.step(0.001);
}
BENCHMARK(frameOfEmptyUpdates);

} // namespace
