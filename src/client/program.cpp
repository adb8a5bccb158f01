#include "client/program.h"
#include "app/screens/screen_orientation_controller.h"
#include "client/demo/backend.h"
#include "client/demo/guest.h"
#include "client/options.h"
#include "client/start_rooms.h"
#include "client/start_scene.h"
#include "diagnostics/tools.h"
#include "graphics/path_tracing/camera_based_render.h"
#include "settings/build.h"
#include "settings/setting.h"
#include "stage/core/error.h"
#include "stage/core/files.h"
#include "stage/core/log.h"
#include "stage/device/network.h"
#include "stage/graphics/additional_data.h"
#include "stage/graphics/gpu.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/pipeline.h"
#include "stage/net/http.h"
#include "stage/scene/app.h"
#include "stage/scene/scenes.h"
#include "stage/sound/scene_sound.h"
#include "voxel/map/chunk.h"
#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <thread>
#include <unistd.h>

namespace client {
namespace {

using namespace std::chrono;

// The error stream goes to a file as long as this lives.
class ErrorsToFile {
public:
    explicit ErrorsToFile(const std::string& path) : m_former(::dup(STDERR_FILENO)) {
        try {
            stage::writeText(path, "", stage::Readers::owner);
        } catch (const stage::Error& error) {
            throw stage::Error(error.what() + std::string("; XDG_DATA_HOME can name another folder for it."));
        }
        const int file = ::open(path.c_str(), O_WRONLY | O_APPEND | O_CLOEXEC);
        ::dup2(file, STDERR_FILENO);
        ::close(file);
    }
    ~ErrorsToFile() {
        ::dup2(m_former, STDERR_FILENO);
        ::close(m_former);
    }
    ErrorsToFile(const ErrorsToFile&) = delete;

private:
    const int m_former;
};

class Way {
public:
    void say(const std::string& station) const {
        const double seconds = duration<double>(steady_clock::now() - m_start).count();
        std::printf("%6.2f s  %s\n", seconds, station.c_str());
        std::fflush(stdout);
    }

private:
    const steady_clock::time_point m_start = steady_clock::now();
};

volatile std::sig_atomic_t asked = 0;

// The game stands still meanwhile, and all its lights shine: bakes leave out those that are only drawn.
stage::Ref<PathTracing::CameraBasedRender> traceLastPicture() {
    using BakeType = stage::LightAdditionalData::BakeType;
    stage::platform().clock.scale = 0;
    for (const auto& light : stage::findComponents<stage::LightAdditionalData>())
        if (light->bakeType == BakeType::realtime) light->bakeType = BakeType::mixed;
    const auto tracer = stage::newObject("Path tracer")->add<PathTracing::CameraBasedRender>();
    tracer->MaxBounces = 4;
    tracer->SamplePerPixel = 32;
    return tracer;
}

bool readsMeshes(const std::string& name) {
    return std::ranges::any_of(diagnostics::tools(), [&](const diagnostics::Tool& tool) {
        return tool.name == name && tool.meshes == diagnostics::Tool::Meshes::kept;
    });
}

void beginGame(const Options& options) {
    if (options.upright)
        app::ScreenOrientationController::Instance()->SetScreenOrientation(host::eScreenOrientation::kPortrait);
    for (const auto& tool : diagnostics::tools())
        if (tool.name == options.tool) tool.open();
}

// Answers why nothing was played; empty when it was, or when the user did not want to wait for it.
std::string runFrames(stage::App& app, const Options& options, const Guest& guest, const Way& way) {
    // A frame after a long stop must not make up for all of it.
    constexpr double longest = 1. / 3;

    stage::Clock& clock = stage::platform().clock;
    std::string game; // that runs; empty for none
    bool played = false;
    std::string failure;
    auto last = steady_clock::now();
    stage::Ref<PathTracing::CameraBasedRender> tracer;
    for (std::int32_t frame = 1; !app.ended(); ++frame) {
        bool seen = options.frames ? frame >= *options.frames : guest.done();
        if (seen && !game.empty() && options.traced) {
            if (!tracer) tracer = traceLastPicture();
            seen = tracer->finished();
            if (const int rays = tracer->samples(); rays > 0 && rays % 4 == 0) // each frame adds one
                way.say(stage::format("{0} of {1} rays are traced for each pixel", rays, tracer->SamplePerPixel));
        }
        if (asked || !failure.empty() || seen) app.quit();
        const stage::Screen& screen = stage::platform().screen;
        const float wanted = screen.targetFrameRate > 0 ? float(screen.targetFrameRate) : screen.refreshRate;
        double seconds = 1. / std::min(wanted, screen.refreshRate);
        if (!options.fast) {
            std::this_thread::sleep_until(last + duration<double>(seconds));
            const auto now = steady_clock::now();
            seconds = std::min(duration<double>(now - last).count(), longest);
            last = now;
        }
        clock.setRealTime(clock.realTime() + seconds); // the app's time and the device's are one, also after a stop
        app.step(seconds);
        if (app.ended()) break;
        failure = guest.failure();
        const std::string running = guest.plays() ? guest.phone->game()->id : "";
        if (std::exchange(game, running) == running || running.empty()) continue;
        beginGame(options); // one may lead to the next, without the hub between them
        played = true;
    }
    if (asked) return {};
    return failure.empty() && !played ? "these were too few frames" : failure;
}

// Whoever builds the client changes the package without a new version: it is released again all the same.
void forgetOlderPackage(const stage::DeviceFacts& facts) {
    using std::filesystem::last_write_time;
    const std::string name = settings::Setting::StreamingAssetsInfoName;
    const std::string package = facts.packageFolder + "/" + name + ".saraw",
                      released = facts.persistentFolder + "/" + name;
    if (stage::hasFile(package) && stage::hasFile(released) && last_write_time(released) < last_write_time(package))
        stage::removeFile(released);
}

void play(stage::Platform& platform, const Options& options, const Way& way) {
    forgetOlderPackage(platform.facts);
    platform.facts.appVersion = settings::Build::VERSION_STRING;
    platform.facts.arguments = options.arguments;

    settings::Build::isDebug = !options.tool.empty(); // some tools are there in no other build

    stage::App app(platform);
    if (options.gold) settings::setting().STAGE_ENV = nameOf(settings::eStageEnv::STAGE_ENV_APPROVAL);
    app.at(stage::Moment::begun, [&platform] { platform.facts.reachability = stage::reachability(); });
    playBackend(app);
    startRooms(app);
    const auto guest = stage::newObject("Guest")->add<Guest>();
    guest->object()->staysLoaded = true;
    guest->phone = playHostShell(options.edition);
    if (options.notch) guest->phone->handset->addNotch();
    if (options.traced || readsMeshes(options.tool)) {
        guest->phone->keepMeshes();
        stage::ofApp<voxel::KeptMeshes>().all = true;
    }
    platform.facts.graphics = stage::describeGpu();
    const auto sound = options.sound.empty() ? nullptr : std::make_shared<stage::WavFile>(options.sound);
    stage::soundSystem().mixer.setSink(sound);
    stage::sceneSound().loadBank("Master");

    const auto savePicture = [&](const std::string& file) {
        stage::writeFile(file, stage::toPng(*stage::captureScreen()));
        way.say("picture: " + file);
    };
    bool sawAnything = false;
    guest->reached.add([&](const std::string& station) {
        sawAnything = true;
        way.say(station);
    });
    if (options.tour.empty()) {
        guest->play(options.world);
    } else {
        guest->saw.add([&, number = 0](const std::string& what) mutable {
            try {
                savePicture(stage::format("{0}/{1:00}-{2}.png", options.tour, ++number, what));
            } catch (const stage::Error& error) { guest->giveUp(error.what()); }
        });
        guest->meetsOthers = options.tool.empty();
        guest->playAll();
    }
    addStartScene();
    stage::loadScene(startScene);
    const std::string failure = runFrames(app, options, *guest, way);
    const std::string whole = options.tour.empty() ? "The world \"" + options.world + "\"" : "The tour";
    if (!failure.empty()) throw stage::Error(whole + " was not played: " + failure + ".");

    if (sawAnything && !options.picture.empty()) savePicture(options.picture);
    if (!sound) return;
    sound->finish();
    way.say("sound: " + options.sound);
}

} // namespace

int runProgram(stage::Platform& platform, const std::vector<std::string>& words) {
    const Way way;
    const std::string& storage = platform.facts.persistentFolder;
    std::string failure;
    try {
        std::vector<std::string> worlds;
        for (const Game& game : demoGames(platform.facts.assetFolder)) worlds.push_back(game.id);
        Options options = readOptions(words, worlds);
        if (options.help) return std::fputs(help(worlds).c_str(), stdout) < 0;
        if (options.picture.empty() && options.tour.empty()) options.picture = storage + "/" + options.world + ".png";

        const std::string logFile = storage + "/Logs/client.log";
        const ErrorsToFile log(logFile);
        asked = 0;
        for (const int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { asked = 1; });
        way.say("log: " + logFile);
        try {
            play(platform, options, way);
        } catch (...) {
            stage::reportException("the client");
            throw;
        }
    } catch (const std::exception& error) { failure = error.what(); }
    if (failure.empty()) return 0;
    std::fprintf(stderr, "%s\n", failure.c_str());
    return 1;
}

} // namespace client
