// How many pictures a second somebody sees who plays the demo's games on this machine, one line a game:
//     scripts/build run bench && build/run/bin/bench --benchmark_filter=played
// "CPU" is what all processors spend on a picture together. Without a graphics card, no game may show less than 12
// pictures a second where 8 processors do nothing else, and most must show 20.
#include "client/demo/backend.h"
#include "client/demo/guest.h"
#include "client/start_rooms.h"
#include "client/start_scene.h"
#include "quality/morwent_benchmark.h"
#include "settings/build.h"
#include "stage/graphics/gpu.h"
#include "stage/graphics/pipeline.h"
#include "stage/scene/app.h"
#include "stage/scene/scenes.h"
#include <benchmark/benchmark.h>
#include <chrono>
#include <filesystem>

namespace {

using std::chrono::duration;
using std::chrono::steady_clock;

// The client as its program starts it for a player.
class Player {
public:
    Player() {
        client::startRooms(m_app);
        m_phone = client::playHostShell();
        m_platform.facts.graphics = stage::describeGpu();
        quality::MorwentBenchmark::expectPlayer();
        client::addStartScene();
        stage::loadScene(client::startScene);
    }
    ~Player() { std::filesystem::remove_all(m_folder); }

    // Somebody who has not been refused yet.
    client::Guest& newGuest() {
        if (m_guest) stage::destroy(m_guest->object());
        m_guest = stage::newObject("Guest")->add<client::Guest>();
        m_guest->object()->staysLoaded = true;
        m_guest->phone = m_phone;
        return *m_guest;
    }

    // A frame as long as the last one took, and the way of its picture to the window.
    void step() {
        const auto now = steady_clock::now();
        const double seconds = std::clamp(duration<double>(now - std::exchange(m_last, now)).count(), 1. / 60, 1. / 3);
        m_platform.clock.setRealTime(m_platform.clock.realTime() + seconds);
        m_app.step(seconds);
        const auto picture = stage::screenTarget();
        stage::Texture(picture->width(), picture->height())
            .readPixels({0, 0, float(picture->width()), float(picture->height())}, 0, 0);
    }
    void stepUntil(const std::function<bool()>& over) {
        while (!over()) step();
    }

private:
    const std::string m_folder = std::filesystem::temp_directory_path() / "sandbox-bench";
    stage::Platform m_platform = [this] {
        stage::Platform platform;
        platform.facts = stage::DeviceFacts::ofThisMachine("sandbox-bench");
        platform.facts.appVersion = settings::Build::VERSION_STRING;
        platform.facts.persistentFolder = m_folder;
        return platform;
    }();
    stage::App m_app{m_platform};
    client::Backend& m_backend = client::playBackend(m_app);
    stage::Ref<client::HostShell> m_phone;
    stage::Ref<client::Guest> m_guest;
    steady_clock::time_point m_last = steady_clock::now();
};

double secondsOfThisThread() {
    timespec time;
    ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

void played(benchmark::State& state, const std::string& game) {
    static Player player;
    client::Guest& guest = player.newGuest();
    guest.play(game);
    player.stepUntil([&] { return guest.plays() || !guest.failure().empty(); });
    if (guest.plays()) {
        // Shaders are made, and the last things loaded.
        const auto settled = steady_clock::now() + std::chrono::seconds(4);
        player.stepUntil([&] { return steady_clock::now() > settled; });
        const double start = secondsOfThisThread();
        for (auto _ : state) player.step();
        state.counters["pictures"] = {double(state.iterations()), benchmark::Counter::kIsRate};
        state.counters["alone_ms"] = (secondsOfThisThread() - start) * 1000 / double(state.iterations());
    } else {
        state.SkipWithError(guest.failure().c_str());
    }
    guest.leave();
    player.stepUntil([&] { return guest.isInHub() && !guest.phone->page->messageButton(); });
}

const bool registered = [] {
    for (const client::Game& game : client::demoGames(stage::programFolder() + "/assets"))
        benchmark::RegisterBenchmark(("played/" + game.id).c_str(), played, game.id)
            ->Iterations(30)
            ->MeasureProcessCPUTime()
            ->UseRealTime()
            ->Unit(benchmark::kMillisecond);
    return true;
}();

} // namespace
