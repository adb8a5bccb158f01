// The whole client with a game that is played, as the player sees it.
#include "app/play/player_hub_play_game.h"
#include "bindings/host_api/classes.h"
#include "bridge/sandbox_dll.h"
#include "client/start_rooms.h"
#include "client/start_scene.h"
#include "graphics/instancing/static_space.h"
#include "host/host_callbacks.h"
#include "host/sandbox_manager.h"
#include "native/engine/builders/lenses.h"
#include "native/engine/builders/merged.h"
#include "quality/device_quality_mgr.h"
#include "render_host/objects/rendering_object.h"
#include "settings/build.h"
#include "settings/runtime_value.h"
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/pipeline.h"
#include "stage/graphics/post_volume.h"
#include "stage/graphics/reflection_probe.h"
#include "stage/scene/scenes.h"
#include "stage/sound/scene_sound.h"
#include "stage/ui/recycling_list.h"
#include "stage/ui/text.h"
#include "support/app.h"
#include "support/heard_sound.h"
#include "support/host_shell.h"
#include "support/log_recorder.h"
#include "support/print_maths.h"
#include "support/temporary_folder.h"
#include "support/test_engine.h"
#include "ui/vorko/vorko_ui_billboard.h"
#include <gmock/gmock.h>

namespace {

using enum stage::TouchPhase;
using stage::Color;
using testing::AnyOf;
using testing::Each;
using testing::StartsWith;

// Runs the client with a test engine and a small picture, and lets a test act as the player: play
// loads a game by its id, touch and tap press on the picture, look and shows read what is there.
// leave belongs at the end of a visit, because it does much of the checking: nothing drawn may be
// left over, and the log since the fixture was built may hold only the lines it allows.
class PlayedWorld : public AppTest {
protected:
    static constexpr int width = 320, height = 180;

    PlayedWorld() {
        platform.facts.appVersion = settings::Build::VERSION_STRING;
        platform.facts.persistentFolder = folder / "storage";
        platform.facts.packageFolder = folder / "package";
        platform.screen.resize({width, height});
        client::startRooms(app);
        client::addStartScene();
        stage::loadScene(client::startScene);
        step(2);
        engine::SandboxDLL::setPlayGameCallback([](int event, int argument, const char* game) {
            host::SandboxManager::instance()->OnPlayGameCallback(event, argument, game);
        });
        // What the start has logged is dropped, so that leave judges only the lines that come
        // after it.
        log.lines.clear();
    }

    void play(const char* id) {
        records::GameInfo game;
        game.id = id;
        host::SandboxManager::instance()->PostLoadGame(game, true);
        step(10);
    }
    struct Place {
        const char* what;
        float right, down; // as parts of the picture
        Color color;
    };
    static void look(std::initializer_list<Place> places) {
        const auto picture = stage::captureScreen();
        for (const auto& [what, right, down, color] : places) {
            // Places count from the top left, pixel rows from the bottom. On 320 by 180, right
            // 0.51 and down 0.53 give column 163 and row 84. A down of 0 would give row 180, one
            // past the last.
            const Color seen = picture->pixel(int(right * width), int((1 - down) * height));
            EXPECT_LT(distance(seen, color), 0.1f) << what << " is " << testing::PrintToString(seen);
        }
    }
    // A finger, as parts of the picture.
    void touch(stage::TouchPhase phase, float right, float down) {
        platform.input.touch({.position = {right * width, (1 - down) * height}, .phase = phase});
        step(2);
    }
    void tap(float right, float down) {
        touch(began, right, down);
        touch(ended, right, down);
    }
    static bool shows(std::string_view wanted) {
        // The whole text has to match, so a longer one that contains the words does not count.
        return std::ranges::any_of(stage::findComponents<stage::Text>(),
                                   [&](const auto& text) { return text->text() == wanted; });
    }
    void leave() {
        host::SandboxManager::instance()->QuitToPlayerHub();
        step(5);
        // What begins before the backend has heard of it would end with this game.
        const auto way = stage::findComponent<app::PlayerHubPlayGame>();
        // Waits until the way into a game is idle again, 500 steps at most. Running out of steps
        // is no failure in itself; the checks below decide.
        for (int i = 0; i < 500 && way->currentState->stateEnum != app::ePlayGameStateEnum::kIdleState; ++i) step();
        EXPECT_TRUE(render_host::RenderObjects().empty());
        EXPECT_TRUE(stage::findComponents<ui::VorkoUIBillboard>(true).empty()) << "all elements have one";
        // No failure, and no call that nobody serves.
        EXPECT_THAT(log.lines, Each(AnyOf(StartsWith("3 "), StartsWith("2 Mirel Safe Area: "),
                                          StartsWith("2 async load font: "))));
    }

    const TemporaryFolder folder;
    const TestEngine engine{TestEngine::notStarted};
    const TestHostShell shell{platform, engine};
    LogRecorder log;
};

TEST_F(PlayedWorld, HasSkyGroundAndThings) {
    play("windmill");
    // The tower is looked at twice, at columns 163 and 185, to tell its lit side from the shaded
    // one; the two stripes do the same for the pattern of the balloon.
    look({
        {"sky", 0.8f, 0.1f, {0.45f, 0.64f, 0.87f}},
        {"hill in the fog", 0.015f, 0.7f, {0.68f, 0.67f, 0.54f}},
        {"meadow", 0.55f, 0.9f, {0.58f, 0.67f, 0.36f}},
        {"path", 0.7f, 0.9f, {0.78f, 0.65f, 0.5f}},
        {"shaded side of the tower", 0.58f, 0.53f, {0.67f, 0.62f, 0.51f}},
        {"tower", 0.51f, 0.53f, {1, 0.94f, 0.8f}},
        {"cap", 0.515f, 0.265f, {0.94f, 0.36f, 0.22f}},
        {"white stripe of the balloon", 0.35f, 0.43f, {1, 0.91f, 0.64f}},
        {"blue stripe", 0.395f, 0.43f, {0.3f, 0.36f, 0.4f}},
    });
    leave();
}

TEST_F(PlayedWorld, HasAPageOnTheScreenAndASignInTheWorld) {
    play("kiosk");
    look({
        {"head of the card", 0.35f, 0.227f, {0.18f, 0.56f, 0.62f}},
        {"card", 0.38f, 0.556f, {1, 0.97f, 0.93f}},
        {"circle", 0.08f, 0.36f, {0.95f, 0.47f, 0.36f}},
        {"sign", 0.56f, 0.285f, {0.24f, 0.23f, 0.29f}},
        {"sundae", 0.875f, 0.151f, {0.95f, 0.47f, 0.36f}},
        {"surfboard", 0.883f, 0.461f, {1, 0.78f, 0.34f}},
    });
    leave();
}

// The player has not come yet.
TEST_F(PlayedWorld, BeginsWithItsMapAndWithNothingDone) {
    play("fair");
    look({
        {"carousel on the map", 0.9f, 0.117f, {0.82f, 0.29f, 0.23f}},
        {"light of the first task", 0.828f, 0.422f, {0.69f, 0.68f, 0.63f}},
        {"of the second", 0.828f, 0.5f, {0.69f, 0.68f, 0.63f}},
        {"of the last", 0.828f, 0.578f, {0.69f, 0.68f, 0.63f}},
    });
    leave();
}

TEST_F(PlayedWorld, AnswersToTheFinger) {
    play("kiosk");
    // One button has to give a different answer at each of its three taps, depending on what was
    // chosen and typed before.
    const auto order = [this] { tap(0.73f, 0.88f); };
    order();
    EXPECT_TRUE(shows("Which flavour would you like?"));
    tap(0.54f, 0.59f);
    EXPECT_TRUE(shows("One scoop of Apricot?"));
    order();
    EXPECT_TRUE(shows("Coming right up!"));
    tap(0.54f, 0.88f);
    platform.input.type("Ada");
    order();
    EXPECT_TRUE(shows("Coming right up, Ada!"));

    const auto list = stage::findComponent<stage::RecyclingList>();
    EXPECT_EQ(list->position(), 0);
    // The finger goes up from 0.8 to 0.6, which is 36 of 180 pixels, in several moves as in a real
    // drag; the list starts at 0 and must pass 50.
    touch(began, 0.54f, 0.8f);
    for (const float down : {0.75f, 0.7f, 0.6f}) touch(moved, 0.54f, down);
    touch(ended, 0.54f, 0.6f);
    EXPECT_GT(list->position(), 50);

    // The finger stays down while the picture is taken, since the handle is to be seen away from
    // its place. The visit also ends with it down.
    touch(began, 0.905f, 0.81f);
    touch(moved, 0.95f, 0.81f);
    look({
        {"handle of the joystick, moved to the finger", 0.93f, 0.81f, {1, 0.99f, 0.94f}},
        {"where it was", 0.885f, 0.81f, {0.98f, 0.93f, 0.78f}},
    });
    leave();
}

TEST_F(PlayedWorld, HasAPageOfItsOwnWithEveryControl) {
    play("regatta");
    look({
        {"page", 0.7925f, 0.864f, {0.13f, 0.28f, 0.4f}},
        {"sail", 0.505f, 0.6f, {0.98f, 0.37f, 0.31f}},
        {"plate over Anna", 0.685f, 0.286f, {0.27f, 0.64f, 0.54f}},
        {"sign in the world", 0.649f, 0.366f, {0.11f, 0.23f, 0.34f}},
    });
    tap(0.8825f, 0.236f);
    // Five backspaces empty the field first, because shows wants the whole text to be Tern.
    platform.input.type("\b\b\b\b\bTern");
    step(2);
    EXPECT_TRUE(shows("Tern"));
    tap(0.8825f, 0.345f);
    // The list gets time to open before the entry in it is tapped.
    step(10);
    tap(0.8825f, 0.534f); // in the open list
    EXPECT_TRUE(shows("Reed"));
    tap(0.9425f, 0.506f);
    EXPECT_TRUE(shows("Wind: Gale"));
    tap(0.8155f, 0.678f);
    tap(0.8825f, 0.767f);
    tap(0.8125f, 0.411f);
    tap(0.8825f, 0.85f);
    EXPECT_TRUE(shows("They are off!"));
    // The same button as just before, held for 30 steps instead of tapped: holding has an answer
    // of its own.
    touch(began, 0.8825f, 0.85f);
    step(30);
    EXPECT_TRUE(shows("Toot toot!"));
    touch(ended, 0.1f, 0.95f);
    touch(began, 0.12f, 0.55f);
    for (const float down : {0.5f, 0.45f, 0.35f}) touch(moved, 0.12f, down);
    touch(ended, 0.12f, 0.35f);
    touch(began, 0.11f, 0.8f);
    touch(moved, 0.15f, 0.75f);
    step(35);
    // The joystick was held for 35 steps. The last place is where the sail was seen at first, so
    // water there means that the boat has moved away.
    look({
        {"lit switch", 0.8125f, 0.767f, {0.95f, 0.72f, 0.29f}},
        {"handle of the joystick", 0.15f, 0.75f, {1, 1, 1}},
        {"water where the boat was", 0.505f, 0.6f, {0.42f, 0.6f, 0.68f}},
    });
    leave();
}

// Its people build another house after three seconds.
TEST_F(PlayedWorld, KeepsTheVillageInSightWhileItGrows) {
    play("hill_village");
    host::HostCallbacks::enableRenderUpdate(false); // nobody looks
    const auto parts = [] { return stage::findAllTagged("VoxelMap").size(); };
    step(60);
    const std::size_t village = parts();
    std::size_t fewest = village;
    for (int frame = 0; frame < 180; ++frame) {
        step();
        // Counted after each step, so that even one frame in which old parts are gone before the
        // new ones are there would lower the minimum.
        fewest = std::min(fewest, parts());
    }
    EXPECT_EQ(fewest, village);
    EXPECT_GT(parts(), village);
    leave();
}

// The hall is baked as soon as it is shown. What the game has laid over the picture goes with it.
TEST_F(PlayedWorld, MirrorsItself) {
    // Comes before play, so that the hall is baked and drawn at this level.
    quality::DeviceQualityMgr::Instance().setQualityLevel(quality::QualityLevel::High, false);
    play("mirror_hall");
    look({
        {"the wall behind the player, in the ball", 0.305f, 0.513f, {0.38f, 0.49f, 0.38f}},
        {"the cup", 0.68f, 0.43f, {0.5f, 0.36f, 0.19f}},
    });
    // The same volume is asked before and after leaving: the game's light shaft has to be gone
    // from it while the volume itself stays.
    const stage::Ref<stage::PostVolume> effects = stage::PostVolume::global();
    EXPECT_TRUE(effects->active<stage::LightShaft>());
    leave();
    EXPECT_FALSE(effects->active<stage::LightShaft>());
    EXPECT_THAT(stage::ReflectionProbe::all(), testing::IsEmpty());
}

// The player walks up to a fountain. Music plays, gives way to a fight and goes on; then lamps are lit.
TEST_F(PlayedWorld, CanBeHeard) {
    const auto memory = std::make_shared<SoundMemory>();
    stage::soundSystem().mixer.setSink(memory);
    stage::sceneSound().loadBank("Master");
    play("courtyard");
    host::HostCallbacks::enableRenderUpdate(false); // nobody looks
    // 13 times 60 steps of a sixtieth are 13 seconds, enough for the last moment asked for, the
    // lamp at 12. The length of a step is given outright, so that the times below hold.
    for (int frame = 0; frame < 13 * 60; ++frame) app.step(1. / 60);
    const auto& heard = memory->stereo;
    // The times below count from the first sample that is not silent, not from the loading of the
    // game.
    const auto begin = std::ranges::find_if(heard, [](float sample) { return sample != 0; }) - heard.begin();
    const auto loudness = [&](double second, double tone, double length = 0.1) {
        const auto at = begin + std::ptrdiff_t(second * stage::soundRate) * 2;
        return loudnessOf(std::span(heard).subspan(std::size_t(at), std::size_t(length * stage::soundRate) * 2), tone);
    };
    // The tone 440 tells that the melody pauses for the fight: 0 at 8.35 and 0.8 again at 11.1.
    // Each value may be off by 0.12.
    constexpr struct {
        const char* what;
        double second, tone, loudness;
    } table[] = {
        {"melody", 0.6, 523, 0.8},
        {"bass", 0.6, 330, 0.6},
        {"melody, later", 5.35, 784, 0.8},
        {"fight", 6.97, 147, 0.9},
        {"melody in the fight", 8.35, 440, 0},
        {"melody, where it stopped", 11.1, 440, 0.8},
    };
    for (const auto& [what, second, tone, expected] : table)
        EXPECT_NEAR(loudness(second, tone), expected, 0.12) << what;
    EXPECT_GT(loudness(0.5, 98, 0.12), 0.3) << "a step";
    EXPECT_LT(loudness(6.05, 98, 0.12), 0.1) << "the player stands";
    // The fountain's sound comes again every three seconds.
    EXPECT_NEAR(loudness(0.05, 1350, 0.05), 0.1, 0.04) << "from afar";
    // Two rounds of three seconds lie between 0.05 and 6.05, so both catch the same moment of the
    // fountain's sound, and what differs is the distance: 0.1 becomes 0.35.
    EXPECT_NEAR(loudness(6.05, 1350, 0.05), 0.35, 0.06) << "near by";
    EXPECT_GT(loudness(12, 1760, 0.06), 0.1) << "a lamp";
    EXPECT_GT(loudness(5.78, 277, 0.2), 0.3) << "the herald";
    stage::soundSystem().mixer.setSink(nullptr);
    leave();
    // The bank may go a while after the game, so it is given 50 steps before the check.
    step(50);
    EXPECT_FALSE(stage::soundSystem().hasBank("Courtyard"));
}

TEST_F(PlayedWorld, LetsThePlayerChooseWhatHeHears) {
    const auto memory = std::make_shared<SoundMemory>();
    stage::soundSystem().mixer.setSink(memory);
    stage::sceneSound().loadBank("Master");
    // Five steps let the last tap take effect, then the memory is emptied, and the highest sample
    // of the next 30 steps is the answer.
    const auto loudest = [&] {
        step(5);
        memory->stereo.clear();
        step(30);
        return std::ranges::max(memory->stereo);
    };
    constexpr float switches = 0.945f, music = 0.055f, effects = 0.117f;
    play("courtyard");
    const float all = loudest();
    // Music off leaves the water, at less than half of the full level; effects off as well leaves
    // next to nothing.
    tap(switches, music);
    const float water = loudest();
    EXPECT_GT(water, 0.01f);
    EXPECT_LT(water, all / 2);
    tap(switches, effects);
    EXPECT_LT(loudest(), 1e-3f);
    leave();

    // Both switches must have kept their settings from one visit to the next, so this one begins
    // silent, and a single tap on music brings back more than half.
    play("courtyard"); // as he left it
    EXPECT_LT(loudest(), 1e-3f);
    tap(switches, music);
    EXPECT_GT(loudest(), all / 2);
    for (const bool on : {false, true}) { // in the app's settings
        engine::ssMirelApi::_instance().sendCommandAudioEnable(on);
        EXPECT_EQ(loudest() > all / 2, on);
    }
    leave();
}

// Here the app has loaded the game's bank itself: it stays when the game goes, and only what plays can end.
TEST_F(PlayedWorld, FallsSilentWhenThePlayerLeaves) {
    const auto memory = std::make_shared<SoundMemory>();
    stage::soundSystem().mixer.setSink(memory);
    for (const char* const bank : {"Master", "Courtyard"}) stage::sceneSound().loadBank(bank);
    const auto loudest = [&] {
        memory->stereo.clear();
        step(50);
        return std::ranges::max(memory->stereo);
    };
    play("courtyard");
    host::HostCallbacks::enableRenderUpdate(false); // nobody looks
    EXPECT_GT(loudest(), 0.1f);
    leave();
    EXPECT_TRUE(stage::soundSystem().hasBank("Courtyard"));
    // Exactly 0 is asked for, whereas the switches above may leave a little under 0.001.
    EXPECT_EQ(loudest(), 0);
}

TEST_F(PlayedWorld, DoesNotGrow) {
    // An eighth of each side is 40 by 22 pixels, as the integer division drops the half.
    platform.screen.resize({width / 8, height / 8}); // quickly drawn
    records::GameInfo game;
    game.id = "windmill";
    host::SandboxManager::instance()->PostLoadGame(game, true);
    const auto counts = [&] {
        return std::vector<std::size_t>{std::size_t(engine->liveBlocks()), engine::boundObjects(),
                                        stage::findComponents<stage::Component>(true).size(),
                                        stage::memoryUses().size()};
    };
    // The first 100 steps are for loading; from then on, 500 more may not change a single one of
    // the four counts, neither up nor down.
    step(100);
    const auto before = counts();
    step(500);
    EXPECT_EQ(counts(), before) << "engine objects, bound ones, scene objects, pictures and meshes";
}

// Each row is something that no game of the tour asks for, and that the engine does not take back.
TEST_F(PlayedWorld, LeavesNothingToTheNextGame) {
    using native::eAmbientMode, native::ePrimitiveShape;
    quality::DeviceQualityMgr::Instance().setQualityLevel(quality::QualityLevel::High, false);
    engine->leaveWorldsEmpty();
    const auto& call = engine->callbacks().sMirelRenderApi;
    void* const entity = standin::createEntity(engine, native::kType_cMeshObject, "sky");
    // Declared outside the table, so that the merged scenery outlives the row that makes it.
    standin::BakedScenery kept;
    // Shows a small world of its own in the running game and returns its pixels. Sky, sunlight and
    // fog all take part in it, so that what a former game has left in them changes the picture.
    // The world is released before the return, so the next call starts without it.
    const auto picture = [&] {
        standin::World world(engine);
        world.camera("eye").at({0, 2, -6});
        world.shape(ePrimitiveShape::kShapeBox, "ground", Color::white).size({20, 1, 20});
        world.shape(ePrimitiveShape::kShapeSphere, "bush", {0.4f, 0.8f, 0.3f}).at({1, 1.5f, 1}).size({2, 2, 2}).sways();
        world.air.fogStart = 5;
        world.air.fogEnd = 30;
        world.show();
        call.skyAmbientModeChanged(nullptr, eAmbientMode::Skybox);
        call.changeDirectionalLight(nullptr, native::eSpaceType::kDefaultSpace);
        step();
        const auto seen = stage::captureScreen()->pixels();
        world.release();
        return seen;
    };
    // The first row does nothing: if it fails, the pictures differ by themselves and the other
    // rows prove nothing.
    const struct {
        const char* what;
        std::function<void()> call;
    } table[] = {
        {"nothing", [] {}},
        {"a thing without an id",
         [&] { call.createObjectFromPrefab(nullptr, "Prefabs/Gizmo/Cube", {0, 2, -3}, {0, 0, 0, 1}); }},
        {"merged scenery",
         [&] {
             standin::World world(engine);
             const auto& wall = world.shape(ePrimitiveShape::kShapeBox, "wall", {1, 0, 0}).at({0, 2, -3});
             const auto& gate = world.shape(ePrimitiveShape::kShapeBox, "gate", {1, 0, 0}).at({-1, 2, -3});
             const auto& door = world.shape(ePrimitiveShape::kShapeBox, "door", {1, 0, 0}).at({1, 2, -3});
             world.show();
             // Wall and gate are merged by us and the door by the engine, so both ways are
             // covered. The check below makes sure that the row has really done something before
             // its traces are looked for.
             standin::mergeByUs(engine, {1, 2, 3, 4}, {&wall, &gate}, kept); // one alone is never merged
             standin::mergeByEngine(engine, {&door});
             step(5);
             EXPECT_TRUE(stage::findComponent<graphics::StaticSpace>()) << "nothing was merged";
             world.release();
         }},
        {"a sky without a sun", [&] { call.updateSun(nullptr, false, 1); }},
        {"another sky", [&] { call.updateSkydomeTexture(nullptr, 2, 7, 7, 7, 7, 7, 7); }},
        {"a dark sky", [&] { call.skyAmbientModeSkyUpdate(nullptr, 0.2f); }},
        {"another sun",
         [&] {
             call.updateSunColor(nullptr, {1, 0, 0, 1});
             call.updateEnvironment(nullptr, {10, 90, 0}, 3, 0.5f, 1);
         }},
        {"a sky of its own",
         [&] {
             const standin::Material cube{.shader = "Skybox/Cubemap"};
             call.updateSkyMaterial(nullptr, standin::createMaterial(engine, cube, entity));
         }},
        {"a season", [&] { call.updateSceneStyle(nullptr, 4); }},
        {"the place of archetypes",
         [&] {
             // picture sets the light back to the default space itself, but not the fog, so the
             // fog is where a trace of this row can show.
             call.changeDirectionalLight(nullptr, native::eSpaceType::kArchetypeSpace);
             call.changeSpace_Fog(nullptr, native::eSpaceType::kArchetypeSpace);
         }},
        {"something over the picture",
         [&] {
             standin::Lens lens;
             lens.with(native::ePostProcessingType::kColorGrading).colorGrading_saturation = -100;
             call.updatePostProcessingData(nullptr, lens.data);
         }},
        {"raw colours", [&] { call.showDebugView(nullptr, 4); }},
        {"a mesh that is being edited",
         [&] {
             call.setLowPolyHUDActive(nullptr, true);
             call.showBoxSelectFrame(nullptr, true);
             call.updateBoxSelectFrame(nullptr, {20, 20}, {200, 100});
         }},
        {"a curve",
         [&] {
             // Two points of two floats and two keys of four: the counts passed along have to
             // match the arrays.
             float samples[] = {0, 0, 1, 1}, keys[] = {0, 0, 1, 1, 1, 1, 1, 1};
             call.debugDrawCurve(nullptr, 2, samples, 2, keys);
         }},
    };
    const auto begin = [&] {
        play("windmill");
        // Waits until the game runs, 500 steps at most, so that the pictures are taken in the same
        // state each time.
        for (int i = 0; i < 500 && !settings::runtimeValue().isRunning(); ++i) step();
    };
    begin();
    const auto first = picture();
    // A row is run in one game and its picture taken in the next, which then serves the following
    // row. The name call now means the row's function and hides the callbacks above.
    for (const auto& [what, call] : table) {
        call();
        step(2);
        leave();
        begin();
        // mismatch stops at the first pixel that differs, and its place equals the size if there
        // is none. On failure that index is printed instead of two whole pictures. The new picture
        // is a temporary, but in2 points into first, which lives on.
        EXPECT_EQ(std::ranges::mismatch(picture(), first).in2 - first.begin(), first.size()) << what;
    }
}

} // namespace
