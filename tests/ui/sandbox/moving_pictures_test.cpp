// Videos, and widgets that show things of the world.
#include "render_host/objects/rendering_object.h"
#include "sandbox_ui_test.h"
#include "stage/effects/start.h"
#include "stage/effects/video_player.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/pipeline.h"
#include "stage/ui/image.h"
#include "support/loopback_server.h"
#include <thread>

namespace {

using namespace engine;
using stage::Color;
using standin::Thing;
using testing::ElementsAre;

// The middle of what a widget shows.
Color middleOf(const ui::Object& object) {
    // Clear stands for a widget without a texture, so a test can wait for a picture by looking at
    // alpha. A texture that is there must be a render target, since it is read as one.
    const auto shown = object->component<stage::RawImage>()->texture();
    if (!shown) return Color::clear;
    stage::Texture read(1, 1);
    // Pixels are read from the active target, so it is set just for the reading and then reset, or
    // later drawing could land in the widget's picture.
    stage::RenderTarget::setActive(shown.as<stage::RenderTarget>());
    read.readPixels({float(shown->width() / 2), float(shown->height() / 2), 1, 1});
    stage::RenderTarget::setActive(nullptr);
    return read.pixel(0, 0);
}

class Videos : public SandboxUiTest {
protected:
    Videos() {
        stage::startEffects(app);
        // Addresses are opened by plainVideo unless a test puts something else here before its
        // videos start, as the one that decodes a real film does.
        stage::ofApp<stage::VideoSettings>().open = stage::plainVideo;
    }

    Thing& video(std::string name = "clip") {
        return standin::video(world, page, {0, 0, 100, 100}, "http://example.com/" + name + ".mp4");
    }
    stage::Ref<stage::VideoPlayer> player(const Thing& thing) { return object(thing)->component<stage::VideoPlayer>(); }
    // "sendVideoStop 2": the calls since the last question, with the number of videos.
    std::vector<std::string> sent() {
        std::vector<std::string> found;
        for (const auto& each : engine->calls())
            if (each.name.find("Video") != std::string::npos && each.name.find("send") != std::string::npos)
                found.push_back(each.name.substr(each.name.rfind('.') + 1) +
                                each.text.substr(each.text.find_last_of(' ')));
        // Forgets every call, also those that were not asked for, so that the next question covers
        // only what happened since this one.
        engine->forgetCalls();
        return found;
    }

    Thing& page = standin::page(world);
};

TEST_F(Videos, TheEngineHearsOfAllThatHappenedAtOnce) {
    std::vector<Thing*> videos;
    // Twenty-five videos must still give one call of each kind per frame, with their number as the
    // last argument, rather than one call per video.
    for (int i = 0; i < 25; ++i) videos.push_back(&video());
    world.show();
    for (const Thing* each : videos) call.playVideo(api, idOf(*each));
    frame();
    EXPECT_THAT(sent(), ElementsAre("sendVideoTimeChanged 25"));
    frame();
    EXPECT_THAT(sent(), ElementsAre("sendVideoTimeChanged 25", "sendVideoInfo 25", "sendStartedVideoPlayers 25"));

    // This sets the videos so close to their end that the next step carries them over it. One is
    // switched off before that step, and another is released after it but before the frame that
    // sends the reports, so 23 of 25 are left in each call.
    for (const Thing* each : videos) call.updateVideoTime(api, idOf(*each), 9.99f);
    object(*videos[1])->setActive(false);
    step();
    call.releaseObject(api, videos[0]->guid(), idOf(*videos[0]));
    frame();
    EXPECT_THAT(sent(), ElementsAre("sendVideoTimeChanged 23", "sendVideoStop 23", "sendVideoLoopPointReached 23"));
}

// A frame's errors are joined without a separator and told apart by the index of each last letter:
// "no" and "way" make "noway" with the ends 1 and 4. A video that fails twice within a frame
// reports the later error alone.
TEST_F(Videos, ErrorsGoAsOneText) {
    const auto &first = video("a"), &second = video("b");
    world.show();
    struct {
        std::vector<int> ids, ends;
        std::string texts;
    } heard;
    onCall("sendVideoErrorMessage", [&](const standin::Arguments& given) {
        // Argument 3 is the length of both lists, and they are copied out while the call is
        // running.
        heard = {listOf<int>(given[0], given[3]), listOf<int>(given[2], given[3]), given[1].as<std::string>()};
    });
    const auto fail = [&](const Thing& thing, const char* error) { player(thing)->failed(*player(thing), error); };
    fail(first, "forgotten");
    fail(first, "no");
    fail(second, "way");
    frame();
    EXPECT_EQ(heard.texts, "noway");
    EXPECT_THAT(heard.ids, ElementsAre(idOf(first), idOf(second)));
    EXPECT_THAT(heard.ends, ElementsAre(1, 4));
}

TEST_F(Videos, AnotherAddressEndsWhatPlays) {
    // The speed of 12 is cut to 10. The target is one pixel wide until the video plays, and then
    // gets the width of its resolution: 640 for Level3, and 1920 as soon as Level1 is reported.
    auto& clip = video().set("_playSpeed", 12).set("_resolution", eVideoResolution::Level3);
    world.show();
    EXPECT_EQ(player(clip)->playbackSpeed, 10);
    EXPECT_EQ(player(clip)->targetTexture->width(), 1);
    call.playVideo(api, idOf(clip));
    step();
    frame();
    EXPECT_EQ(player(clip)->targetTexture->width(), 640);
    clip.set("_resolution", eVideoResolution::Level1);
    world.changed(clip, {"m_resolution"});
    EXPECT_EQ(player(clip)->targetTexture->width(), 1920);

    std::vector<bool> taken;
    clip.set("urlLegal", [&](const standin::Arguments& given) {
        taken.push_back(given[0].as<bool>());
        return standin::Value();
    });
    // Called for its side effect: it drops what was sent so far, so that the last check sees just
    // what the new addresses caused.
    sent();
    // A web address is accepted and a path on the machine is refused, and the game hears of both
    // through urlLegal. The video stops at the first change, and the two changes in one frame
    // still make one stop.
    for (const char* const url : {"http://example.com/other.mp4", "/etc/passwd"}) {
        clip.set("api_getVideoUrl", url);
        world.changed(clip, {"m_videoUrl"});
    }
    EXPECT_THAT(taken, ElementsAre(true, false));
    EXPECT_FALSE(player(clip)->isPlaying());
    frame();
    EXPECT_THAT(sent(), ElementsAre("sendVideoTimeChanged 1", "sendVideoStop 1"));
}

TEST_F(Videos, BeginWhereTheGameSays) {
    auto& clip = video().set("_time", 4);
    world.show();
    call.playVideo(api, idOf(clip));
    // A step runs first, which moves a playing video on a little, hence the tolerance of 0.1.
    const auto expectTime = [&](double time) {
        step();
        EXPECT_NEAR(player(clip)->time(), time, 0.1);
    };
    expectTime(4);
    // What the engine hears of it comes back as a change, late.
    clip.set("_time", 1);
    // A reported m_time must not move a video that plays, or it would jump back to an old time
    // that the game merely echoes. updateVideoTime is the call that does move it.
    world.changed(clip, {"m_time"});
    expectTime(4);
    call.updateVideoTime(api, idOf(clip), 7);
    expectTime(7);
    // Another address starts from 0, although _time still holds 1 here.
    clip.set("api_getVideoUrl", "http://example.com/other.mp4");
    world.changed(clip, {"m_videoUrl"});
    call.playVideo(api, idOf(clip));
    expectTime(0);
}

TEST_F(Videos, AGameMayAnswerEachCheckedAddressWithAnother) {
    auto& clip = video();
    world.show();
    int answers = 0;
    clip.set("urlLegal", [&](const standin::Arguments&) {
        // Each answer reports a new address from within the callback, so the calls nest. The
        // widget has to give up by itself somewhere between 10 and 100; this limit keeps the test
        // from running out of stack if it does not.
        if (++answers > 500) return standin::Value(); // or the stack would end
        clip.set("api_getVideoUrl", "http://example.com/" + std::to_string(answers));
        world.changed(clip, {"m_videoUrl"});
        return standin::Value();
    });
    clip.set("api_getVideoUrl", "http://example.com/first");
    world.changed(clip, {"m_videoUrl"});
    EXPECT_GT(answers, 10);
    EXPECT_LT(answers, 100);
}

TEST_F(Videos, EachHasAPictureOfItsOwn) {
    const auto &gone = video("a"), &stays = video("b");
    world.show();
    const auto shown = [&](const Thing& thing) { return object(thing)->component<stage::RawImage>()->texture(); };
    EXPECT_FALSE(shown(gone) == shown(stays));
    EXPECT_EQ(middleOf(object(stays)), Color::clear);
    // Only one of the two plays, and the other is released afterwards. If they shared a target,
    // the release would take the picture away from the one that stays.
    call.playVideo(api, idOf(stays));
    for (int i = 0; i < 3; ++i) frame();
    call.releaseObject(api, gone.guid(), idOf(gone));
    EXPECT_EQ(middleOf(object(stays)).a, 1);
}

// Also those that cannot be wound back, to be decoded once more.
TEST_F(Videos, AreSharpFromTheFirstPictureOn) {
    std::string picture = "FRAME\n"; // white in the middle alone
    // Brightness 16 is black and 235 white in this format, so each row is a third black, a third
    // white and a third black. Averaged into one pixel, the middle would be about a third as
    // bright, so a red above 0.9 shows that the picture was not blurred.
    for (int y = 0; y < 54; ++y) picture += std::string(32, 16) + std::string(32, char(235)) + std::string(32, 16);
    // Both colour planes at the neutral 128. Each has a quarter of the pixels, which together
    // makes half of 96 * 54.
    picture += std::string(96 * 54 / 2, char(128));
    LoopbackServer server([&](const std::string&) {
        std::string film = "YUV4MPEG2 W96 H54 F10:1 Ip A1:1 C420jpeg\n";
        for (int i = 0; i < 9; ++i) film += picture;
        return LoopbackServer::reply(200, film);
    });
    stage::ofApp<stage::VideoSettings>().open = stage::decodeVideo;
    const auto& clip = video().set("api_getVideoUrl", server.address("/film.y4m"));
    world.show();
    call.playVideo(api, idOf(clip));
    // Fetching and decoding take real time, so this waits in short sleeps, with a limit. It ends
    // at the first picture that is not clear, so the checks below are about that one and not a
    // later, sharper one.
    for (int i = 0; i < 5000 && middleOf(object(clip)).a == 0; ++i) {
        frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_GT(middleOf(object(clip)).r, 0.9f);
    EXPECT_EQ(player(clip)->targetTexture->width(), 1920);
}

TEST_F(Videos, GiveBackTheMemoryOfTheirPictures) {
    const auto taken = [] {
        std::size_t bytes = 0;
        for (const stage::MemoryUse& use : stage::memoryUses()) bytes += use.bytes;
        return bytes;
    };
    const auto& clip = video();
    world.show();
    const std::size_t before = taken();
    call.playVideo(api, idOf(clip));
    for (int i = 0; i < 3; ++i) frame();
    // A picture of 1920 by 1080 at 4 bytes a pixel takes 8294400 bytes. Playing must add more than
    // that, and after the release less than that may remain, which shows that the big picture is
    // gone.
    EXPECT_GT(taken(), before + 1920 * 1080 * 4);
    call.releaseObject(api, clip.guid(), idOf(clip)); // its object waits for the next one
    frame();
    EXPECT_LT(taken(), before + 1920 * 1080 * 4);
}

TEST_F(Videos, StayBlurredWhereAllPicturesWouldTakeTooMuchMemory) {
    // A target of 132 million pixels takes up the room for pictures before the video starts, so
    // the video keeps its single pixel.
    auto others = stage::makeAsset<stage::RenderTarget>(11000, 12000);
    auto& clip = video();
    world.show();
    call.playVideo(api, idOf(clip));
    for (int i = 0; i < 2; ++i) frame();
    EXPECT_EQ(player(clip)->targetTexture->width(), 1);
    // Giving up the big target is not enough by itself: the video looks for room again when its
    // resolution is reported as changed.
    others = nullptr;
    world.changed(clip, {"m_resolution"});
    EXPECT_EQ(player(clip)->targetTexture->width(), 1920);
}

// Things of the world

class Views : public SandboxUiTest {
protected:
    Thing& box(Color color, stage::Vector3 place = {}) {
        return world.shape(ePrimitiveShape::kShapeBox, "box", color).at(place);
    }
    // Judges by the difference between red and green, as the light changes how bright a box
    // appears. A clear or grey pixel has a difference of 0 and counts as "neither", as does
    // anything up to 0.2 either way.
    static testing::Matcher<Color> looks(const char* color) {
        return testing::Truly([color](const Color& seen) {
            const float red = seen.r - seen.g;
            return std::string_view(color) == (red > 0.2f ? "red" : red < -0.2f ? "green" : "neither");
        });
    }

    static constexpr Color red{1, 0, 0}, green{0, 1, 0};
    Thing& page = standin::page(world);
};

TEST_F(Views, EachMonitorShowsItsOwnThingAlone) {
    const auto& first = standin::monitor(world, page, {0, 0, 64, 64}, box(red, {100, 0, 0}), 3);
    const auto& second = standin::monitor(world, page, {0, 0, 64, 64}, box(green, {200, 0, 0}), 3);
    world.sun(Color::white, 1).turned({30, 0, 0});
    world.show();
    frame();
    EXPECT_THAT(middleOf(object(first)), looks("red"));
    EXPECT_THAT(middleOf(object(second)), looks("green"));
    // The monitor that is left must go on showing its own box, so nothing it needs may be given
    // back with the other one.
    call.releaseObject(api, first.guid(), idOf(first));
    frame();
    EXPECT_THAT(middleOf(object(second)), looks("green"));
}

TEST_F(Views, AreLessSharpWhereTheirPictureWouldTakeTooMuchMemory) {
    // A picture of 4096 by 4096 is asked for. It must come out narrower but still show the box, so
    // the widget shrinks its picture instead of going without.
    const auto& large = standin::monitor(world, page, {0, 0, 64, 64}, box(red), 3)
                            .set("api_getRenderSize", engine::sVector2{4096, 4096});
    world.sun(Color::white, 1).turned({30, 0, 0});
    world.show();
    frame();
    EXPECT_THAT(middleOf(object(large)), looks("red"));
    EXPECT_LT(object(large)->component<stage::RawImage>()->texture()->width(), 4096);
}

TEST_F(Views, AMeshViewShowsWhatTheEngineNamesAsItsCameraSeesIt) {
    auto& thing = box(red);
    // The green box stands between the camera and the red one. The view still has to show red,
    // since it was given the red one alone.
    box(green, {0, 0, -2});
    auto& camera = world.camera().at({0, 0, -5});
    auto& view = standin::meshView(world, page, {0, 0, 64.7f, 32}, camera, {&thing}).set("api_getIsStatic", true);
    auto& monitor = standin::monitor(world, page, {0, 0, 64, 64}, thing, 3);
    world.sun(Color::white, 1).turned({30, 0, 0});
    world.show();
    EXPECT_EQ(object(view)->component<stage::RawImage>()->color(), Color::clear) << "there is no picture yet";
    // Drawing a view may change which layers the sun lights. The mask is compared before and
    // after, because a change left behind would alter the light for the rest of the world.
    const auto lights = [] { return stage::environment().activeSun()->cullingMask; };
    const auto before = lights();
    frame();
    EXPECT_EQ(object(view)->component<stage::RawImage>()->color(), Color::white);
    // The width of 64.7 is cut to whole pixels, not rounded up.
    EXPECT_EQ(object(view)->component<stage::RawImage>()->texture()->width(), 64);
    EXPECT_THAT(middleOf(object(view)), looks("red"));
    EXPECT_EQ(lights(), before);
    EXPECT_THAT(middleOf(object(monitor)), looks("red"));

    // Moved out of the camera's sight, the box stays in the picture, as the view is static. It
    // disappears with the first frame after updateMeshUiRenderTexture.
    thing.at({50, 0, 0});
    world.step();
    frame();
    EXPECT_THAT(middleOf(object(view)), looks("red")) << "it is drawn on demand";
    call.updateMeshUiRenderTexture(api, idOf(view));
    frame();
    EXPECT_THAT(middleOf(object(view)), looks("neither"));
}

// As the engine keeps it out of his sight, or scenery shows it.
TEST_F(Views, ShowAlsoWhatThePlayerDoesNotSee) {
    auto& thing = box(red);
    auto& view = standin::meshView(world, page, {0, 0, 64, 64}, world.camera().at({0, 0, -5}), {&thing, &thing});
    auto& monitor = standin::monitor(world, page, {0, 0, 64, 64}, thing, 3);
    world.sun(Color::white, 1).turned({30, 0, 0});
    world.show();
    // The renderer that the player's own view uses. Its state is read after each frame, so
    // whatever the widgets change to draw it must be put back by then.
    const auto& shown = *render_host::tryGetRenderGameObject(idOf(thing))->component<stage::Renderer>();
    // First the box is culled and casts only its shadow, then it is visible to the engine but
    // replaced by merged scenery, so its renderer is off. The widgets must show it in both cases.
    for (const bool merged : {false, true}) {
        call.updateObjectCulled(api, idOf(thing), merged, true);
        render_host::setMerged(idOf(thing), this, merged);
        world.changed(monitor);
        frame();
        EXPECT_THAT(middleOf(object(view)), looks("red")) << merged;
        EXPECT_THAT(middleOf(object(monitor)), looks("red")) << merged;
        EXPECT_EQ(shown.shadowCasting(), merged ? stage::ShadowCasting::on : stage::ShadowCasting::only);
        EXPECT_EQ(shown.on(), !merged) << "for him, all is as before";
    }
}

TEST_F(Views, RestWhileTheirPageIsHidden) {
    auto& thing = box(red);
    const auto& camera = world.camera().at({0, 0, -5});
    const auto& live = standin::meshView(world, page, {0, 0, 64, 64}, camera, {&thing});
    const auto& once = standin::meshView(world, page, {0, 0, 64, 64}, camera, {&thing}).set("api_getIsStatic", true);
    standin::monitor(world, page, {0, 0, 64, 64}, thing, 3);
    world.sun(Color::white, 1).turned({30, 0, 0});
    world.show();
    int drawn = 0;
    // Counts finished pictures by the name of the camera's object, so the monitor's camera and the
    // main one are left out.
    stage::pipelineHooks().endCamera.add([&](stage::Camera& each) { drawn += each.object()->name == "MeshUiCamera"; });
    const auto drawnIn = [&](int frames) {
        drawn = 0;
        for (int i = 0; i < frames; ++i) frame();
        return drawn;
    };
    call.setObjectVisible(api, idOf(page), false);
    EXPECT_EQ(drawnIn(1), 2) << "the first pictures of the mesh views are there when the page appears";
    EXPECT_EQ(drawnIn(3), 0);
    call.updateMeshUiRenderTexture(api, idOf(once));
    EXPECT_EQ(drawnIn(3), 1) << "what is drawn once is drawn when the engine says so";

    thing.at({50, 0, 0});
    world.step();
    EXPECT_EQ(drawnIn(3), 0);
    // Two pictures are drawn in this frame, and both belong to the live view: the static one still
    // shows the box in its old place, so it was not drawn again.
    call.setObjectVisible(api, idOf(page), true);
    EXPECT_EQ(drawnIn(1), 2);
    EXPECT_THAT(middleOf(object(live)), looks("neither")) << "the page opens with the latest picture";
    EXPECT_THAT(middleOf(object(once)), looks("red"));
}

// Its id is free for another thing, also while the page is hidden.
TEST_F(Views, ForgetWhatIsGone) {
    const auto& thing = box(red);
    const auto& view = standin::meshView(world, page, {0, 0, 64, 64}, world.camera().at({0, 0, -5}), {&thing});
    world.sun(Color::white, 1).turned({30, 0, 0});
    world.show();
    frame();
    EXPECT_THAT(middleOf(object(view)), looks("red"));
    call.setObjectVisible(api, idOf(page), false);
    release(thing);
    frame();
    // The new box has the guid and id of the released one. A view that went by these alone would
    // show it, but the view has to stay clear, because it was given the former box.
    call.createBasicPrimitive(api, thing.guid(), idOf(thing), ePrimitiveShape::kShapeBox, {}, {0, 0, 0, 1}, {1, 1, 1});
    call.setObjectVisible(api, idOf(page), true);
    frame();
    EXPECT_EQ(middleOf(object(view)), Color::clear);
}

// The object that shows a mesh gives way to another when its number of levels changes.
TEST_F(Views, FollowAThingFromObjectToObject) {
    standin::MeshLevel square;
    // A square of 2 by 2 with its normals towards negative z, where the camera stands, so its lit
    // side fills the middle of the picture.
    square.positions = {-1, -1, 0, -1, 1, 0, 1, 1, 0, 1, -1, 0};
    square.indices = {0, 1, 2, 0, 2, 3};
    square.normals = {0, 0, -1, 0, 0, -1, 0, 0, -1, 0, 0, -1};
    auto& thing = world.instance(world.mesh({{square, square}, {}}), "poster", red).levels({0.5f, 0.1f});
    auto& camera = world.camera().at({0, 0, -3});
    auto& view = standin::meshView(world, page, {0, 0, 64, 64}, camera, {&thing, &thing});
    world.sun(Color::white, 1).turned({30, 0, 0});
    world.show();
    frame();
    const auto shown = [&] { return render_host::tryGetRenderGameObject(idOf(thing)); };
    const auto former = shown();
    EXPECT_THAT(middleOf(object(view)), looks("red"));
    // Drawing must leave the object on layer 0. With the thing named twice, noting its layer a
    // second time could store the one used for drawing and put that back.
    EXPECT_EQ(former->layer, 0) << "though it was named twice";
    call.enableObjectLOD(api, idOf(thing), false);
    // Turning the levels off has to bring a new object, or the last check would pass without the
    // view having followed anything.
    ASSERT_FALSE(shown() == former);
    frame();
    EXPECT_THAT(middleOf(object(view)), looks("red"));
}

TEST_F(Views, AMonitorWaitsForWhatItWatches) {
    // The page stands in as the thing to watch, since the function wants one. The guid set below
    // replaces it.
    auto& monitor = standin::monitor(world, page, {0, 0, 64, 64}, page, 3);
    world.sun(Color::white, 1).turned({30, 0, 0});
    world.show();
    // Made after the world was shown, so the monitor is told a guid for which there is nothing
    // yet. It has to remember it and find the box when showLate brings it.
    auto& late = box(red);
    monitor.set("api_getMeshObjectGuid", late.guid());
    world.changed(monitor);
    frame();
    world.showLate(late);
    frame();
    frame();
    EXPECT_THAT(middleOf(object(monitor)), looks("red"));
}

TEST_F(Views, AMonitorIsToldBeforeTheLookOfWhatItWatches) {
    auto& monitor = standin::monitor(world, page, {0, 0, 64, 64}, page, 3);
    // The box is made after the monitor but before the world is shown, and no change is reported
    // later. The monitor therefore has to pick it up without being told again.
    monitor.set("api_getMeshObjectGuid", box(red).guid());
    world.sun(Color::white, 1).turned({30, 0, 0});
    world.show();
    frame();
    EXPECT_THAT(middleOf(object(monitor)), looks("red"));
}

// Or its camera would draw over the whole screen.
TEST_F(Views, OutliveWhatTheyStandOn) {
    auto& frame = standin::picture(world, page, {0, 0, 100, 100}, Color::white);
    auto& thing = box(red);
    auto& view = standin::meshView(world, frame, {0, 0, 64, 64}, world.camera().at({0, 0, -5}), {&thing});
    world.sun(Color::white, 1).turned({30, 0, 0});
    world.show();
    release(frame);
    // The picture above is called frame and hides the method of that name, hence the explicit
    // this.
    this->frame();
    EXPECT_THAT(middleOf(object(view)), looks("red"));
}

TEST_F(Views, AMeshViewWaitsForItsCamera) {
    auto& thing = box(red);
    // The box merely fills the place of the camera argument; the id of -1 that is set here names
    // no camera.
    auto& view = standin::meshView(world, page, {0, 0, 64, 64}, thing, {&thing}).set("api_getCameraPlatformId", -1);
    world.show();
    const auto hasPicture = [&] { return bool(object(view)->component<stage::RawImage>()->texture()); };
    EXPECT_FALSE(hasPicture());
    // The id that the next thing made will get. The camera is made three lines below, with nothing
    // in between, so the view knows its id before it exists and must take it up once it is shown.
    view.set("api_getCameraPlatformId", idOf(view) + 1);
    world.changed(view, {"m_camera"});
    EXPECT_FALSE(hasPicture());
    world.showLate(world.camera().at({0, 0, -5}));
    step();
    EXPECT_TRUE(hasPicture());
    EXPECT_THAT(middleOf(object(view)), looks("red"));
}

} // namespace
