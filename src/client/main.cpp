// The program: makes the platform from this machine, builds the first scene and runs frames until it is asked to end.
#include "client/play_host_shell.h"
#include "client/start_rooms.h"
#include "client/start_scene.h"
#include "host_api/ss_mirel_api.h"
#include "stage/core/log.h"
#include "stage/graphics/gpu.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/pipeline.h"
#include "stage/scene/app.h"
#include "stage/scene/scenes.h"
#include "stage/sound/scene_sound.h"
#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <limits>
#include <thread>

namespace {

constexpr const char* help = R"(./run [OPTION...] [ARGUMENT...]
  --frames N       end after N frames
  --fast           run frames without waiting; each counts as long as it would take
  --picture FILE   save the last frame's picture as a PNG
  --sound FILE     save what was heard as a WAV
  --help           this text
Other arguments are the client's own, as the phone would give them.
)";

struct Options {
    std::int32_t frames = std::numeric_limits<std::int32_t>::max();
    bool fast = false;
    std::string picture, sound;
    std::vector<std::string> arguments;
};

Options read(int count, char** words) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        if (word == "--fast")
            options.fast = true;
        else if (word == "--frames" && i + 1 < count)
            options.frames = stage::parse<std::int32_t>(words[++i]);
        else if (word == "--picture" && i + 1 < count)
            options.picture = words[++i];
        else if (word == "--sound" && i + 1 < count)
            options.sound = words[++i];
        else
            options.arguments.push_back(word);
    }
    return options;
}

volatile std::sig_atomic_t asked = 0;

void runFrames(stage::App& app, const Options& options) {
    using namespace std::chrono;
    // A frame after a long stop must not make up for all of it.
    constexpr double longest = 1. / 3;

    auto last = steady_clock::now();
    for (std::int64_t frame = 1; !app.ended(); ++frame) {
        if (asked || frame >= options.frames) app.quit();
        const stage::Screen& screen = stage::platform().screen;
        const double wanted = 1. / (screen.targetFrameRate > 0 ? screen.targetFrameRate : screen.refreshRate);
        if (options.fast) {
            app.step(wanted);
            continue;
        }
        std::this_thread::sleep_until(last + duration<double>(wanted));
        const auto now = steady_clock::now();
        app.step(std::min(duration<double>(now - last).count(), longest));
        last = now;
    }
}

} // namespace

int main(int count, char** words) {
    if (count > 1 && std::string_view(words[1]) == "--help") {
        std::fputs(help, stdout);
        return 0;
    }
    for (int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { asked = 1; });

    const bool well = stage::guard("the client", [&] {
        Options options = read(count, words);
        stage::Platform platform;
        platform.facts = stage::DeviceFacts::ofThisMachine("sandbox-client");
        platform.facts.appVersion = host_api::ssMirelApi::VERSION_STRING;
        platform.facts.arguments = std::move(options.arguments);
        stage::App app(platform);
        client::startRooms(app);
        client::playHostShell();
        platform.facts.graphics = stage::describeGpu();
        const auto sound = options.sound.empty() ? nullptr : std::make_shared<stage::WavFile>(options.sound);
        stage::soundSystem().mixer.setSink(sound);
        stage::sceneSound().loadBank("Master");
        client::addStartScene();
        stage::loadScene(client::startScene);
        runFrames(app, options);
        if (!options.picture.empty()) stage::writeFile(options.picture, stage::toPng(*stage::captureScreen()));
        if (sound) sound->finish();
        stage::log("The client ends after {0} frames.", platform.clock.frame);
    });
    return well ? 0 : 1;
}
