/*
 * Checks how sounds are tied to the scene: to objects they follow, to listeners, sources, handlers
 * of pointer events, and videos. Orders given to a sound, an object or the input take effect in a
 * step, so the tests step before they look or listen. SoundMemory keeps what was mixed; it is
 * cleared after a first step so that fades from the last change are not measured. VideoSoundTest
 * also has to wait for a decoder that works in real time, beside the steps.
 */
#include "sounds.h"
#include "stage/effects/start.h"
#include "stage/effects/video_player.h"
#include "stage/graphics/camera.h"
#include "stage/scene/scenes.h"
#include "stage/sound/sound_components.h"
#include "support/heard_sound.h"
#include "support/log_recorder.h"
#include "support/temporary_folder.h"
#include <gmock/gmock.h>
#include <thread>

using namespace stage;
using testing::ElementsAre;

namespace {

struct Handler : SoundEventHandler {
    std::vector<EmitterGameEvent> heard;
    void HandleGameEvent(EmitterGameEvent event) override { heard.push_back(event); }
};

// A video whose samples are all alike.
class VideoSoundTest : public SoundTest {
protected:
    // The members are there already, the video included. The folder and a finished file have to
    // come before setUrl(), which names the file. Its 4 * soundRate floats are two seconds in two
    // channels.
    VideoSoundTest() {
        startEffects(app);
        ofApp<VideoSettings>().folder = folder.path();
        WavFile file(folder / "tone.wav");
        file.take(std::vector<float>(4 * soundRate, 0.5f));
        file.finish();
        soundSystem().mixer.setSink(memory);
        video->isLooping = true;
        video->setUrl("tone.wav");
    }

    // The decoder works in its own time. Forgets what was heard before.
    void awaitVideo() {
        for (int i = 0; i < 5000; ++i) {
            // Cleared in each round, so that on return just the last step is left, and what
            // follows joins on to it.
            memory->stereo.clear();
            step();
            // Exactly 0.5 means that the sound has reached its full level and is no longer fading
            // in.
            if (std::ranges::find(memory->stereo, 0.5f) != memory->stereo.end()) return;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        ADD_FAILURE() << "it is not heard";
    }

    const TemporaryFolder folder;
    const std::shared_ptr<SoundMemory> memory = std::make_shared<SoundMemory>();
    const Ref<VideoPlayer> video = newObject("Video")->add<VideoPlayer>();
};

} // namespace

TEST_F(SoundTest, FollowsItsObject) {
    const SoundInstance sound = make("event:/Passing");
    const auto car = newObject("Car");
    car->setPosition({5, 0, 0});
    sceneSound().attach(sound, car, {0, 1, 0});
    Vector3 place;
    // An attached sound is moved during the step, so its place is asked for only afterwards.
    const auto placed = [&] {
        step();
        sound.place(place);
        return place;
    };
    EXPECT_EQ(placed(), Vector3(5, 1, 0));
    car->setPosition({6, 0, 0});
    EXPECT_EQ(placed(), Vector3(6, 1, 0));
    destroy(car);
    // The object's last place stays, with the offset of (0, 1, 0).
    EXPECT_EQ(placed(), Vector3(6, 1, 0));
}

TEST_F(SoundTest, IsHeardByTheNearestListener) {
    const auto memory = std::make_shared<SoundMemory>();
    soundSystem().mixer.setSink(memory);
    const auto loudness = [&] {
        // This step lets a change of loudness pass before the five that are measured.
        step();
        memory->stereo.clear();
        step(5);
        return loudnessOf(memory->stereo, 1000);
    };
    sceneSound().playOnce("event:/Passing", {15, 0, 0});
    EXPECT_EQ(loudness(), 0);
    // Without a listener the distance is the largest float there is, so it lies beyond the range
    // of a sound.
    EXPECT_EQ(soundSystem().listenerDistance({}), 3.4028235e38f);
    const auto far = newObject("Far")->add<SoundListener>(), near = newObject("Near")->add<SoundListener>();
    far->object()->setPosition({-100, 0, 0});
    // Turned by 90 degrees it looks along x, so the sound is ahead of it and not at its side.
    near->object()->setRotation(Quaternion::euler(0, 90, 0)); // looks there
    // The sound is 15 away from the near listener and 115 from the far one, and only the nearer
    // counts.
    EXPECT_NEAR(loudness(), 0.5, 1e-3);
    EXPECT_THAT(SoundListener::all(), ElementsAre(far, near));
    near->object()->setPosition({10, 0, 0});
    // Now it is 5 away, close enough for full loudness.
    EXPECT_NEAR(loudness(), 1, 1e-3);
    near->setEnabled(false);
    // The far listener takes over, and from 115 away nothing is heard.
    EXPECT_EQ(loudness(), 0);
}

TEST_F(SoundTest, MayEndWhereNobodyHearsIt) {
    soundSystem().placeListener(0, {});
    const SoundInstance once = sceneSound().playOnce("event:/Step", {30, 0, 0});
    const SoundInstance looping = sceneSound().playOnce("event:/Passing", {30, 0, 0});
    step();
    // Unheard sounds go on by default; the switch below ends those that would end anyway.
    EXPECT_TRUE(once);
    soundSystem().stopsBeyondFar = true;
    step();
    EXPECT_FALSE(once);
    EXPECT_EQ(stateOf(looping), SoundState::playing); // somebody may come near
    looping.stop(SoundStop::fadingOut);
    step();
    // Nobody would hear it fade, so it is gone with the next step.
    EXPECT_FALSE(looping);
}

TEST_F(SoundTest, WarnsOfOneShotsThatAreMissing) {
    LogRecorder log;
    // A missing one-shot gives an empty instance and a line in the log, where an exception would
    // stop the game's code.
    EXPECT_FALSE(sceneSound().playOnce("event:/Nothing"));
    EXPECT_THAT(log.lines, ElementsAre("2 There is no sound event:/Nothing."));
}

TEST_F(VideoSoundTest, IsMixedBesideTheBuses) {
    sceneSound().muteAll(true);
    // Returns only when the video is heard, which shows that muting the buses does not reach it.
    awaitVideo();
    sceneSound().bus("bus:/").setVolume(0);
    step();
    memory->stereo.clear();
    step(5);
    EXPECT_THAT(memory->stereo, testing::Each(0)) << "the volume of all is theirs, too";
    // Back to full volume, so that the silence below can only come from the lost focus.
    sceneSound().bus("bus:/").setVolume(1);
    app.setFocused(false);
    step();
    memory->stereo.clear();
    step(5);
    EXPECT_THAT(memory->stereo, testing::Each(0)) << "behind something else";
}

TEST_F(VideoSoundTest, BreaksOffAndGoesOnWithoutAClick) {
    const SoundBus all = sceneSound().bus("bus:/");
    const struct {
        const char* what;
        std::function<void()> breakOff, goOn;
    } cases[] = {
        {"paused", [&] { video->pause(); }, [&] { video->play(); }},
        {"wound", [&] { video->setTime(1); }, [] {}},
        {"muted", [&] { video->setMuted(0, true); }, [&] { video->setMuted(0, false); }},
        {"with all others", [&] { all.setVolume(0); }, [&] { all.setVolume(1); }},
        {"put aside", [&] { app.setFocused(false); }, [&] { app.setFocused(true); }},
        {"changed", [&] { video->setUrl(""); }, [&] { video->setUrl("tone.wav"); }},
        {"closed", [&] { destroy(video->object()); }, [] {}},
    };
    for (const auto& [what, breakOff, goOn] : cases) {
        awaitVideo();
        breakOff();
        step();
        goOn();
        step(2);
        EXPECT_LT(steepest(memory->stereo), 0.03f) << what;
    }
}

TEST_F(SoundTest, SourcesPlayWhileTheyAreOn) {
    const auto source = newObject("Radio")->add<AudioSource>();
    source->event = "event:/Click";
    source->play();
    EXPECT_TRUE(source->isPlaying());
    // Five steps are a tenth of a second, enough for the click to end by itself.
    step(5);
    EXPECT_FALSE(source->isPlaying());
    source->play();
    source->object()->setActive(false);
    EXPECT_FALSE(source->isPlaying());
    // On an inactive object play() does nothing.
    source->play();
    EXPECT_FALSE(source->isPlaying());
}

TEST_F(SoundTest, HandlersHearOfTheirObject) {
    using enum EmitterGameEvent;
    platform.screen.resize({100, 100});
    const auto camera = newObject("Camera")->add<Camera>();
    camera->object()->tag = "MainCamera";
    const auto box = newObject("Box");
    box->add<BoxCollider>();
    // Straight ahead of the camera, so the middle of the screen at (50, 50) meets the box and the
    // corner at (0, 0) misses it.
    box->setPosition({0, 0, 5});
    const auto handler = box->add<Handler>();
    // Takes the events out, so each check sees just those of its own step, besides any sent since
    // the last one.
    const auto heard = [&] {
        step();
        return std::exchange(handler->heard, {});
    };
    // Begins away from the box, so that no pointer event mixes with those of its start.
    platform.input.movePointer({0, 0});
    EXPECT_THAT(heard(), ElementsAre(ObjectEnable, ObjectStart));
    platform.input.movePointer({50, 50});
    EXPECT_THAT(heard(), ElementsAre(MouseEnter));

    int clicks = 0;
    colliderPointer().acted.add([&](PointerAct act, const Ref<Collider>&) { clicks += act == PointerAct::click; });
    platform.input.press(Key::leftButton);
    EXPECT_THAT(heard(), ElementsAre(MouseDown));
    platform.input.release(Key::leftButton);
    EXPECT_THAT(heard(), ElementsAre(MouseUp));
    EXPECT_EQ(clicks, 1);
    platform.input.press(Key::leftButton);
    EXPECT_THAT(heard(), ElementsAre(MouseDown));
    platform.input.movePointer({0, 0});
    EXPECT_THAT(heard(), ElementsAre(MouseExit));
    platform.input.release(Key::leftButton);
    // The box that was pressed hears of the release even though the pointer has left it, but that
    // makes no click.
    EXPECT_THAT(heard(), ElementsAre(MouseUp));
    EXPECT_EQ(clicks, 1);

    platform.input.touch({.position = {50, 50}, .fingerId = 3});
    // A finger does not hover first, so it enters and presses in one step.
    EXPECT_THAT(heard(), ElementsAre(MouseEnter, MouseDown)) << "a finger";
    platform.input.touch({.position = {50, 50}, .phase = TouchPhase::ended, .fingerId = 3});
    EXPECT_THAT(heard(), ElementsAre(MouseUp));
    EXPECT_EQ(clicks, 2);
    // Once lifted, the finger is nowhere, and the exit follows a step after the release.
    EXPECT_THAT(heard(), ElementsAre(MouseExit));

    // Keeps the handler readable after its object is gone. No step is needed, as destroy() sends
    // both events at once.
    const auto kept = hold(handler);
    destroy(box);
    EXPECT_THAT(kept->heard, ElementsAre(ObjectDisable, ObjectDestroy));
}
