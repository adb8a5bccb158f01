// What the engine boundary must hold: reading a member costs at most 2 times the same call through a plain function
// pointer; wrapping a known address at most 8 times a look-up in a hash map of the same size; a callback with three
// numbers at most 3 times such a look-up; a million entities wrapped and deleted leave no memory behind.
#include "bindings/binding_delegates_container.h"
#include "bindings/host_api/classes.h"
#include "bindings/scene/classes.h"
#include "native/engine/control.h"
#include <benchmark/benchmark.h>
#include <malloc.h>
#include <unordered_map>

using namespace native;

namespace {

standin::Control& freshEngine() {
    auto& engine = *bridge::Entry("standinControl").call<standin::Control*>();
    engine.restart();
    return engine;
}

// The type is the one member that the stand-in answers at once, as the engine answers all.
void memberThroughAPointer(benchmark::State& state) {
    void* const object = freshEngine().create(kType_cFolderObject);
    const auto read = reinterpret_cast<eSandboxType (*)(void*)>(
        bridge::binding.find("_ZN9kestrevan7sandbox7binding12sBindingBase7getTypeEv"));
    for (auto _ : state) benchmark::DoNotOptimize(read(object));
}
BENCHMARK(memberThroughAPointer);

void memberThroughAWrapper(benchmark::State& state) {
    const engine::cGameEntity entity(freshEngine().create(kType_cFolderObject));
    for (auto _ : state) benchmark::DoNotOptimize(entity.type());
}
BENCHMARK(memberThroughAWrapper);

std::vector<void*> entities(standin::Control& engine, std::size_t count) {
    std::vector<void*> all(count);
    for (auto& object : all) object = engine.create(kType_cFolderObject);
    return all;
}

void lookUpInAHashMap(benchmark::State& state) {
    const auto all = entities(freshEngine(), state.range());
    std::unordered_map<void*, void*> map;
    for (void* object : all) map[object] = object;
    std::size_t i = 0;
    for (auto _ : state) benchmark::DoNotOptimize(map.find(all[i++ % all.size()])->second);
}
BENCHMARK(lookUpInAHashMap)->Arg(1000)->Arg(100000);

void wrapAKnownAddress(benchmark::State& state) {
    const auto all = entities(freshEngine(), state.range());
    for (void* object : all) engine::cGameEntity{object};
    std::size_t i = 0;
    for (auto _ : state) benchmark::DoNotOptimize(engine::cGameEntity(all[i++ % all.size()]));
}
BENCHMARK(wrapAKnownAddress)->Arg(1000)->Arg(100000);

void callbackWithThreeNumbers(benchmark::State& state) {
    auto& engine = freshEngine();
    void* const caller = engine.create(kType_ssMirelApi);
    engine::BindingDelegatesContainer::initBindingDelegates();
    engine::ssMirelApi::playConstant = [](float amplitude, float frequency, float duration) {
        benchmark::DoNotOptimize(amplitude + frequency + duration);
    };
    const auto& call = engine.callbacks().ssMirelApi.playConstant;
    for (auto _ : state) call(caller, 1, 2, 3);
}
BENCHMARK(callbackWithThreeNumbers);

void wrapAndDeleteAMillionEntities(benchmark::State& state) {
    auto& engine = freshEngine();
    const auto inUse = [] { return mallinfo2().uordblks + mallinfo2().hblkhd; };
    const auto before = inUse();
    for (auto _ : state) {
        auto all = entities(engine, 1000000);
        for (void* object : all) engine::cGameEntity{object};
        for (void* object : all) engine.destroy(object);
    }
    state.counters["bytes left"] = double(inUse()) - double(before);
    state.counters["objects left"] = double(engine.liveBlocks() + engine::boundObjects());
}
BENCHMARK(wrapAndDeleteAMillionEntities)->Unit(benchmark::kMillisecond)->Iterations(1);

} // namespace
