/*
 * Runs the client from the command line to the exit code. `runProgram` reads the options, sends
 * errors to a log, and gets a window where the user plays himself. `play` then fills in the facts
 * of the platform, starts the app with its scenes, and leaves the frames to `playInWindow` or,
 * without a window, to `visit`. Failures travel up as exceptions and end as one line on the
 * terminal and the code 1.
 */
#include "client/program.h"
#include "client/demo/backend.h"
#include "client/demo/company.h"
#include "client/loudspeaker.h"
#include "client/map_editor/map_editor.h"
#include "client/start_rooms.h"
#include "client/start_scene.h"
#include "client/visit.h"
#include "client/window.h"
#include "diagnostics/tools.h"
#include "quality/morwent_benchmark.h"
#include "settings/build.h"
#include "settings/setting.h"
#include "stage/core/error.h"
#include "stage/core/files.h"
#include "stage/core/log.h"
#include "stage/device/network.h"
#include "stage/graphics/gpu.h"
#include "stage/scene/app.h"
#include "stage/scene/scenes.h"
#include "stage/sound/scene_sound.h"
#include "voxel/map/chunk.h"
#include <algorithm>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <unistd.h>

namespace client {
namespace {

using namespace std::chrono;

// The error stream goes to a file as long as this lives.
class ErrorsToFile {
public:
    // Keeps a second descriptor of the former stream, by which the destructor brings it back.
    explicit ErrorsToFile(const std::string& path) : m_former(::dup(STDERR_FILENO)) {
        try {
            // Empties the log of the last run, or makes the file, before it is opened below
            // without O_CREAT.
            stage::writeText(path, "", stage::Readers::owner);
        } catch (const stage::Error& error) {
            throw stage::Error(error.what() + std::string("; XDG_DATA_HOME can name another folder for it."));
        }
        // Once `dup2` has made it the error stream, this descriptor is not needed and is closed.
        // The copy does not inherit O_CLOEXEC, so programs started from here write to the log too.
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

// Time counts from this call, not from the first station.
Say sayWithTime() {
    return [start = steady_clock::now()](const std::string& station) {
        std::printf("%6.2f s  %s\n", duration<double>(steady_clock::now() - start).count(), station.c_str());
        // Into a pipe or file the output would otherwise wait in a buffer until much later.
        std::fflush(stdout);
    };
}

// Without a tool the name is empty, matches none of them, and the answer is no.
bool readsMeshes(const std::string& name) {
    return std::ranges::any_of(diagnostics::tools(), [&](const diagnostics::Tool& tool) {
        return tool.name == name && tool.meshes == diagnostics::Tool::Meshes::kept;
    });
}

// Whoever builds the client changes the package without a new version: it is released again all the same.
void forgetOlderPackage(const stage::DeviceFacts& facts) {
    using std::filesystem::last_write_time;
    const std::string name = settings::Setting::StreamingAssetsInfoName;
    const std::string package = facts.packageFolder + "/" + name + ".saraw",
                      released = facts.persistentFolder + "/" + name;
    // Both must be there before their times are compared, as `last_write_time` throws for a
    // missing file. With equal times the released one stays.
    if (stage::hasFile(package) && stage::hasFile(released) && last_write_time(released) < last_write_time(package))
        stage::removeFile(released);
}

// With the window, where the user plays himself. Mesa draws on the processor what the OpenGL of an old card, or of a
// virtual machine's, cannot.
std::unique_ptr<Window> beginGraphics(stage::Platform& platform, const Options& options) {
    // Is run a second time if the first fails, so it must hold everything that depends on how is
    // drawn.
    const auto begin = [&] {
        auto window = options.savesNothing() ? Window::open() : nullptr;
        platform.facts.graphics = stage::describeGpu();
        return window;
    };
    try {
        return begin();
    } catch (const stage::NotSupported& error) {
        stage::logWarning("{0} The processor is to draw instead, which takes longer.", error.what());
        ::setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
        ::setenv("GALLIUM_DRIVER", "llvmpipe", 1);
        // Mesa takes its choice from the environment, so the variables are set before this. If it
        // fails again, the error goes on to `runProgram`.
        return begin();
    }
}

// Somebody himself, until he closes the window.
void playInWindow(stage::App& app, const stage::Ref<HostShell>& phone, const Options& options, Window& window) {
    phone->lieOnDesk();
    stage::Mixer& mixer = stage::soundSystem().mixer;
    mixer.setSink(std::make_shared<Loudspeaker>(mixer));
    addCompany(phone);
    // Holds the phone by value, because the window belongs to the caller and outlives this
    // function.
    window.turnPhone = [phone](float degrees) { phone->handset->turn(degrees); };
    // Without a world the start scene stays, and the player chooses there.
    if (!options.world.empty()) phone->begin(options.world);
    Frames frames(app, options, phone);
    frames.waitsForScreen = true;
    while (!app.ended()) {
        frames.wait();
        window.listen(); // at last, so that the frame shows all that has come
        // After `quit` the frame below still runs, in which the app can end. The loop asks `ended`
        // and not the window.
        if (window.closed() || Frames::stopped())
            app.quit();
        else if (window.hidden() && app.paused())
            continue; // an app that nobody sees gets no time
        frames.next();
        // An app that ended in this frame has nothing more to show.
        if (!app.ended()) window.show();
    }
}

// The order matters: the facts are filled in before the app is made from them, and the scenes are
// added before one is loaded.
void play(stage::Platform& platform, const Options& options, const Say& say, Window* window) {
    // Before the app starts, so that it finds the released record gone and releases the package
    // again.
    forgetOlderPackage(platform.facts);
    platform.facts.appVersion = settings::Build::VERSION_STRING;
    platform.facts.arguments = options.arguments;

    settings::Build::isDebug = !options.tool.empty(); // some tools are there in no other build

    stage::App app(platform);
    if (options.gold) settings::setting().STAGE_ENV = nameOf(settings::eStageEnv::STAGE_ENV_APPROVAL);
    app.at(stage::Moment::begun, [&platform] { platform.facts.reachability = stage::reachability(); });
    playBackend(app);
    startRooms(app);
    const auto phone = playHostShell(options.edition);
    if (options.notch) phone->handset->addNotch();
    // The path tracer and some tools read meshes from memory, so these are to be kept there from
    // the beginning.
    if (options.traced || readsMeshes(options.tool)) {
        phone->keepMeshes();
        stage::ofApp<voxel::KeptMeshes>().all = true;
    }
    if (window) quality::MorwentBenchmark::expectPlayer();
    stage::sceneSound().loadBank("Master");
    addStartScene();
    addMapEditorScene();
    stage::loadScene(options.build ? mapEditorScene : startScene);
    if (window)
        playInWindow(app, phone, options, *window);
    else
        visit(app, phone, options, say);
}

} // namespace

int runProgram(stage::Platform& platform, const std::vector<std::string>& words) {
    const Say say = sayWithTime();
    const std::string& storage = platform.facts.persistentFolder;
    // Outlives the block below, so that the message can be printed after the log has been closed
    // and the terminal is back.
    std::string failure;
    try {
        std::vector<std::string> worlds;
        for (const Game& game : demoGames(platform.facts.assetFolder)) worlds.push_back(game.id);
        Options options = readOptions(words, worlds);
        // The comparison is the exit code: 0 when the text was written, 1 when `fputs` failed.
        if (options.help) return std::fputs(help(worlds).c_str(), stdout) < 0;

        const std::string logFile = storage + "/Logs/client.log";
        // Made before the window and so destroyed after it: what is reported while the window
        // closes still goes to the log.
        const ErrorsToFile log(logFile);
        say("log: " + logFile);
        const auto window = beginGraphics(platform, options);
        // Set after the options were checked, so it does not clash with --tour. Without any world
        // `at` throws, and the program ends with an error.
        if (!window && options.world.empty()) options.world = worlds.at(0);
        // A run that nobody watches has to leave something to see: map.png for --build, else a
        // picture named after the world.
        if (!window && options.picture.empty() && options.tour.empty())
            options.picture = storage + "/" + (options.build ? "map" : options.world) + ".png";
        Frames::heedSignals();
        try {
            play(platform, options, say, window.get());
        } catch (...) {
            // Written here while the error stream still leads to the log; the handler further out
            // has the terminal again.
            stage::reportException("the client");
            throw;
        }
    } catch (const std::exception& error) { failure = error.what(); }
    if (failure.empty()) return 0;
    std::fprintf(stderr, "%s\n", failure.c_str());
    return 1;
}

} // namespace client
