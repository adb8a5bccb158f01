// The road from a cold start to a picture, and what may lie on it.
#include "bindings/render_api/classes.h"
#include "bridge/native_library.h"
#include "client/program.h"
#include "stage/core/error.h"
#include "stage/core/files.h"
#include "stage/device/platform.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/texture.h"
#include "support/temporary_folder.h"
#include "support/test_engine.h"
#include <csignal>
#include <filesystem>
#include <gmock/gmock.h>

namespace {

using testing::AllOf;
using testing::ContainsRegex;
using testing::HasSubstr;
using testing::Not;

// Runs the whole client inside the test process, by its command line, and judges it as a user
// could: by its exit status, its two output streams, its log and the pictures it saves. The
// constructor points the platform at a temporary folder; a test may then change the facts, the
// demo's files or the engine's answers, and calls run(), which leaves the outputs in said and
// complaint. Folder, platform and engine are shared by all runs within one test, so a change made
// for one still holds for the next.
class Program : public testing::Test {
protected:
    // Storage and cache lie in the temporary folder, so a run neither finds nor leaves anything in
    // the real ones.
    Program() {
        platform.facts = stage::DeviceFacts::ofThisMachine("program-test");
        platform.facts.language = "en"; // whoever runs the tests
        platform.facts.persistentFolder = folder / "storage";
        platform.facts.cacheFolder = folder / "cache";
        platform.screen.resize({320, 180});
    }

    // Both captures are ended before returning, because googletest allows one at a time for each
    // stream. Each run replaces said and complaint, so they have to be read before the next one.
    int run(std::vector<std::string> words) {
        testing::internal::CaptureStdout();
        testing::internal::CaptureStderr();
        const int status = client::runProgram(platform, words);
        said = testing::internal::GetCapturedStdout();
        complaint = testing::internal::GetCapturedStderr();
        return status;
    }
    // Looks in the folder set by the constructor, and does not follow a test that moves
    // persistentFolder elsewhere.
    std::string log() const { return stage::readText(folder / "storage/Logs/client.log"); }

    // The assets as they are, but for one file of the demo.
    void changeDemo(const std::string& file, std::string_view content) {
        const std::string real = platform.facts.assetFolder, changed = folder / "assets";
        // From the second call on the copy exists and is already in use. Going through the loop
        // again would try to make links that are there, and fail.
        if (real == changed) return stage::writeText(changed + "/demo/" + file, content);
        stage::makeFolder(changed);
        // The demo is really copied, because writing through a link would change the true assets;
        // the rest is only linked. The targets are made absolute, as a relative one would be
        // looked up from the folder of the link.
        for (const auto& entry : std::filesystem::directory_iterator(real)) {
            const std::string name = entry.path().filename();
            if (name == "demo")
                stage::copyFolder(entry.path(), changed + "/demo");
            else
                std::filesystem::create_symlink(std::filesystem::canonical(entry.path()), changed + "/" + name);
        }
        stage::writeText(changed + "/demo/" + file, content);
        platform.facts.assetFolder = changed;
    }

    // Declared first and so destroyed last: the folder outlasts the engine and the platform, whose
    // files lie in it.
    const TemporaryFolder folder;
    // Not started here, so that starting it is part of the run, and a refused command line can be
    // shown to have made no call to it.
    const TestEngine engine{TestEngine::notStarted};
    stage::Platform platform;
    std::string said, complaint;
};

TEST_F(Program, GoesFromAColdStartToAPicture) {
    const std::string picture = folder / "windmill.png";
    ASSERT_EQ(run({"--world", "windmill", "--frames", "60", "--fast", "--picture", picture, "-password", "hunter2"}), 0)
        << complaint << log();
    // Each search begins where the last station was found, so the stations have to come in this
    // order; one that was said too early counts as missing.
    std::size_t at = 0;
    for (const char* station :
         {"log: ", "page of games is open", "windmill is tapped", "windmill runs", "first picture", "picture: "}) {
        at = said.find(station, at);
        ASSERT_NE(at, said.npos) << station << " is missing, or too early, in\n" << said;
    }
    EXPECT_EQ(complaint, "");
    // The password was among the options and the token comes with the login, and neither may get
    // into the log, which people pass on.
    EXPECT_THAT(log(), AllOf(Not(HasSubstr("hunter2")), Not(HasSubstr("demo-login-token"))));
    EXPECT_EQ(engine->liveBlocks(), 0);

    stage::Texture shown(1, 1);
    ASSERT_TRUE(stage::loadImage(shown, stage::readFile(picture)));
    // Pixels of a picture 320 wide and 180 high, counted from the bottom: sky near the top, meadow
    // near the lower edge, the tower about the middle. The checks compare channels with some room,
    // so light and shading may differ a little.
    const stage::Color sky = shown.pixel(256, 160), meadow = shown.pixel(96, 20), tower = shown.pixel(165, 85);
    EXPECT_GT(sky.b, sky.r + 0.2f);
    EXPECT_GT(meadow.g, meadow.b + 0.2f);
    EXPECT_GT(tower.r, 0.9f);
}

TEST_F(Program, OpensAMapToBuildOn) {
    const std::string picture = folder / "map.png";
    ASSERT_EQ(run({"--build", "--frames", "30", "--fast", "--picture", picture}), 0) << complaint << log();
    stage::Texture shown(1, 1);
    ASSERT_TRUE(stage::loadImage(shown, stage::readFile(picture)));
    // Takes parts of the real size and cuts off fractions: at 320 by 180 the slot at {0.26, 0.087}
    // is pixel {83, 15}.
    const auto part = [&](float x, float y) {
        return shown.pixel(int(x * float(shown.width())), int(y * float(shown.height())));
    };
    const stage::Color lawn = part(0.55f, 0.5f), air = part(0.8f, 0.2f), slot = part(0.26f, 0.087f);
    EXPECT_GT(lawn.g, lawn.b + 0.2f);
    EXPECT_GT(air.b, air.r + 0.1f);
    EXPECT_GT(slot.g, slot.b + 0.05f) << "the first one has grass";
}

TEST_F(Program, BeginsWithTheMapThatTheClientIsGiven) {
    ASSERT_EQ(run({"--frames", "60", "--fast", "-task", "StartLocalClient", "-map", "windmill"}), 0) << complaint;
    // The map comes from the client's own options, so the game has to run without anything being
    // tapped on the page of games.
    EXPECT_THAT(said, AllOf(HasSubstr("windmill runs"), Not(HasSubstr("tapped"))));
}

TEST_F(Program, TracesTheMeshesOfTheGame) {
    const std::string picture = folder / "windmill.png";
    // 96 by 54 are 5184 pixels instead of 57600, which keeps the tracing bearable.
    platform.screen.resize({96, 54});
    ASSERT_EQ(run({"--world", "windmill", "--traced", "--frames", "30", "--fast", "--picture", picture}), 0)
        << complaint;
    // Progress has to be told more than once, with a growing count. The group with the line break
    // lets the match reach over the lines between.
    EXPECT_THAT(said, ContainsRegex(" 4 of 32 rays(.|\n)* 28 of 32 rays")) << "it takes a minute or more";
    stage::Texture shown(1, 1);
    ASSERT_TRUE(stage::loadImage(shown, stage::readFile(picture)));
    const stage::Color path = shown.pixel(67, 5);
    // More red than green tells the path from the grass around it.
    EXPECT_GT(path.r, path.g + 0.05f) << "the meadow below the hill";
}

TEST_F(Program, SavesAPictureOfEachStationOfATour) {
    const std::string last = folder / "last.png";
    ASSERT_EQ(run({"--tour", folder / "tour", "--frames", "60", "--fast", "--picture", last}), 0) << complaint << log();
    for (const std::string& file :
         {folder / "tour/01-start.png", folder / "tour/02-games.png", folder / "tour/03-lighthouse-waiting.png", last})
        EXPECT_TRUE(stage::hasFile(file)) << file << said;

    // A folder bears the name of the second picture, so that one cannot be written. The tour has
    // to fail and name the file, instead of ending well with a picture too few.
    stage::makeFolder(folder / "full/02-games.png"); // in the way
    EXPECT_EQ(run({"--tour", folder / "full", "--fast"}), 1);
    EXPECT_THAT(complaint, HasSubstr("02-games.png"));
}

// Where a device draws few frames a second, the games' stories go on as well: the squad moves on, a line is lost, the
// last bus leaves.
TEST_F(Program, PlaysAllGamesOnASlowDevice) {
    // Replaces the list of games, so that the tour meets squads, a lost line, a map format and
    // plain games in one go.
    changeDemo("games.json", R"([
        {"id": "greenhouse", "title": "Greenhouse", "squad": "gardeners"},
        {"id": "windmill", "title": "Windmill Hill"},
        {"id": "kiosk", "title": "Beach Kiosk"},
        {"id": "polar_station", "title": "Polar Station", "losesLine": true},
        {"id": "lane", "title": "Evening Lane"},
        {"id": "market", "title": "Market Day", "squad": "s", "mapFormat": 95}])");
    platform.screen.resize({96, 54});
    // Two frames a second make steps of half a second, in which a story could jump past a moment
    // it waits for. Without --frames the tour has to find its own end.
    platform.screen.refreshRate = 2;
    EXPECT_EQ(run({"--tour", folder / "tour", "--fast"}), 0) << complaint << said;
}

TEST_F(Program, RefusesWhatItCannotDoBeforeAnythingStarts) {
    const std::string device = folder / "device";
    std::filesystem::create_symlink("/dev/null", device);
    // A log with known words, to show at the end that none of these runs has opened it for
    // writing.
    stage::writeText(folder / "storage/Logs/client.log", "of the last run");
    // Each case pairs a command line with a part of the expected complaint. They cover unknown
    // names and options, bad numbers, missing values, options that exclude each other, and
    // pictures that could not be saved.
    const struct {
        std::vector<std::string> words;
        const char* complaint;
    } cases[] = {
        {{"--world", "moon"}, "no world \"moon\", only "},
        {{"--wrold", "market"}, "no option --wrold"},
        {{"--edition", "moon"}, "no edition \"moon\", only official, "},
        {{"--frames", "many"}, "not \"many\""},
        {{"--frames", "0"}, "not \"0\""},
        {{"market"}, "--world market"},
        {{"-world", "market"}, "is written --world"},
        {{"--fast", "nonsense"}, "\"nonsense\" belongs to no option"},
        {{"--tour", folder / "tour", "--world", "market"}, "--world goes without it"},
        {{"--tour", folder / "tour", "--traced"}, "--traced goes without it"},
        {{"--build", "--world", "market"}, "--build is no game"},
        {{"--build", "--tool", "monitor"}, "--build is no game"},
        {{"--picture"}, "wants a value"},
        {{"--picture", "--fast"}, "wants a value"},
        {{"--picture", folder / "missing/picture.png"}, "cannot be written"},
        {{"--picture", device}, "cannot be written"},
    };
    // The second part is called why, since complaint has to go on meaning what run() captured.
    for (const auto& [words, why] : cases) {
        EXPECT_EQ(run(words), 1) << why;
        // The pattern finds a line break with something after it, so the one at the end of the
        // complaint is allowed, but a second line is not.
        EXPECT_THAT(complaint, AllOf(HasSubstr(why), Not(ContainsRegex("\n.")))) << "one line";
        EXPECT_EQ(said, "");
    }
    EXPECT_TRUE(engine->calls().empty());
    // Trying whether the picture can be written must not put a file in the place of the link.
    EXPECT_TRUE(std::filesystem::is_symlink(device)) << "not ours to replace";
    for (const char* help : {"--help", "-h"}) EXPECT_EQ(run({help}), 0);
    EXPECT_EQ(log(), "of the last run") << "somebody may want to read it";
}

TEST_F(Program, SaysWhereElseItCanKeepItsFiles) {
    stage::writeText(folder / "file", "");
    // An ordinary file stands where a folder is needed. That stops root as well, which missing
    // permissions would not.
    platform.facts.persistentFolder = folder / "file/storage";
    EXPECT_EQ(run({}), 1);
    EXPECT_THAT(complaint, HasSubstr("XDG_DATA_HOME"));
}

TEST_F(Program, SavesNoPictureOfNothing) {
    const std::string picture = folder / "picture.png";
    EXPECT_EQ(run({"--fast", "--traced", "--frames", "5", "--picture", picture}), 1) << "no game has begun by then";
    // Interrupts the program from within its own start. The signal is handled before raise()
    // returns, so the moment is the same in each run. Being interrupted is no failure, hence
    // status 0, but there is no picture to save either.
    engine->set(nullptr, "initializeSandboxBinding", [](const standin::Arguments&) {
        std::raise(SIGINT);
        return standin::Value();
    });
    EXPECT_EQ(run({"--fast", "--picture", picture}), 0) << complaint;
    EXPECT_FALSE(stage::hasFile(picture));
}

TEST_F(Program, SaysWhyAWorldDoesNotCome) {
    engine->answer("postLoadGame", {{3}}); // loading failed
    EXPECT_EQ(run({"--fast"}), 1);
    EXPECT_THAT(complaint, HasSubstr("did not start"));

    // The engine's answer from above is still set, but now the run gets stuck earlier: the login
    // lacks what it should bring, and the waiting has to end by itself.
    changeDemo("login.json", "{}");
    EXPECT_EQ(run({"--fast"}), 1);
    EXPECT_THAT(complaint, HasSubstr("nothing came for 20 seconds"));
}

// By the phone, or by the client itself.
TEST_F(Program, SaysThatAGameIsFull) {
    // Two players on two seats. The added text puts the game into a squad or leaves it without
    // one, and both ways have to end in the same complaint.
    for (const char* squad : {"", R"(, "squad": "s")"}) {
        // The doubled braces are single ones after formatting, and {0} takes the squad, so the
        // first list ends in "seats": 2}] and the second in "squad": "s"}].
        changeDemo("games.json",
                   stage::format(R"([{{"id": "kiosk", "title": "K", "players": 2, "seats": 2{0}}}])", squad));
        EXPECT_EQ(run({"--fast"}), 1);
        EXPECT_THAT(complaint, HasSubstr("is full")) << squad;
    }
}

TEST_F(Program, EndsAfterAHandshakeWithGarbage) {
    changeDemo("server.json", "garbage");
    EXPECT_EQ(run({"--fast"}), 1);
    EXPECT_THAT(complaint, HasSubstr("was not played"));
    // An end by failure has to give back the engine's memory just as a good one does.
    EXPECT_EQ(engine->liveBlocks(), 0) << "the engine has quit";
}

TEST_F(Program, PlaysInSpiteOfADamagedPackage) {
    platform.facts.packageFolder = folder / "package";
    stage::writeText(folder / "package/SAInfo.saraw", "no record");
    stage::writeText(folder / "package/zips/resources.zip.saraw", "no archive");
    // Neither damaged file may keep the game from running; the one trace of the archive asked for
    // here is a line in the log.
    EXPECT_EQ(run({"--world", "windmill", "--fast", "--frames", "60"}), 0) << complaint;
    EXPECT_THAT(log(), HasSubstr("UnZip failed"));
}

TEST_F(Program, PlaysThoughACallbackFailsInEachFrame) {
    // By then all are served.
    engine->set(nullptr, "setPlayGameCallback", [](const standin::Arguments&) {
        // Put in place from within a call of the engine, since replacing it before the run would
        // be undone when the callbacks are registered.
        engine::sMirelRenderApi::batchUpdateTransforms = [](int, int*, float*, float*, float*) {
            throw stage::Error("a broken transform");
        };
        return standin::Value();
    });
    EXPECT_EQ(run({"--world", "windmill", "--fast", "--frames", "60"}), 0) << complaint;
    // Found twice, the error shows that the program went on to further frames after the first
    // failure.
    EXPECT_THAT(log(), ContainsRegex("a broken transform(.|\n)*a broken transform"));
    EXPECT_EQ(engine->liveBlocks(), 0);
}

TEST_F(Program, EndsInTheMiddleOfLoading) {
    // Ends the run at eleven different points of the start. The status is left unasked, because
    // what matters is that nothing stays allocated wherever the end falls. All runs share one
    // process, so each also starts after one that was cut short.
    for (int frames = 1; frames < 12; ++frames) {
        run({"--world", "windmill", "--fast", "--frames", std::to_string(frames)});
        EXPECT_EQ(engine->liveBlocks(), 0) << "after " << frames << " frames";
    }
}

// In a process of its own: this one has its graphics already.
TEST(ProgramDeathTest, LetsTheProcessorDrawWhereTheCardCannot) {
    // This style starts the test program anew for the child, where a mere fork would inherit the
    // graphics already loaded.
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    // The inner block ends before _Exit, which runs no destructors, so folder and platform are
    // cleared away first. The variable for the driver is set in the child alone and does not reach
    // the other tests.
    EXPECT_EXIT(
        {
            int status = 1;
            {
                ::setenv("GALLIUM_DRIVER", "softpipe", 1); // its OpenGL is too old
                const TemporaryFolder folder;
                stage::Platform platform;
                platform.facts = stage::DeviceFacts::ofThisMachine("program-test");
                platform.facts.persistentFolder = folder / "storage";
                status = client::runProgram(platform, {"--build", "--frames", "1", "--fast"});
            }
            std::_Exit(status);
        },
        testing::ExitedWithCode(0), "");
}

// And this one has found the engine long ago.
TEST(ProgramDeathTest, EndsWithoutAnEngine) {
    // A fresh process is needed here as well, because a library once loaded would be found again
    // whatever folder is set.
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    const TemporaryFolder folder;
    // The library folder is set to an empty one before the program runs. The last argument is
    // matched against what the child writes to its error stream, so the reason has to be told
    // there, along with status 1.
    EXPECT_EXIT(
        {
            bridge::NativeLibrary::setFolder(folder.path());
            stage::Platform platform;
            platform.facts.persistentFolder = folder.path();
            std::exit(client::runProgram(platform, {}));
        },
        testing::ExitedWithCode(1), "Unable to load DLL");
}

} // namespace
