// A sink that asks for its sound, as a loudspeaker does, while frames take long.
#include "sounds.h"
#include "stage/effects/start.h"
#include "stage/effects/video_player.h"
#include "support/heard_sound.h"
#include "support/temporary_folder.h"
#include <atomic>
#include <thread>

using namespace stage;

namespace {

// Since asks() is true, the mixer must not push sound into take(). The tests fetch it with
// mixer.next() instead, as a device would.
struct Asking : SoundSink {
    void take(std::span<const float>) override { FAIL() << "it asks by itself"; }
    bool asks() override { return true; }
};

class SoundBesideFrames : public SoundTest {
protected:
    // A listener at the origin, so that sounds with a place can be heard at all.
    SoundBesideFrames() {
        soundSystem().placeListener(0, {});
        soundSystem().mixer.setSink(std::make_shared<Asking>());
    }

    // Without a frame. Answers what is new.
    std::span<float> hear(double seconds) {
        // Counted in floats: 1024 samples for each of the two channels.
        constexpr std::size_t atOnce = 1024 * 2;
        const std::size_t begin = heard.size();
        // Here left counts floats, too. For 5000 of them the pieces are 2048, 2048 and 904.
        for (int left = toInt(seconds * soundRate) * 2; left > 0; left -= int(atOnce)) {
            heard.resize(heard.size() + std::min(atOnce, std::size_t(left)));
            soundSystem().mixer.next(std::span(heard).subspan(heard.size() - std::min(atOnce, std::size_t(left))));
        }
        // Valid only until heard grows or is cleared, as growing may move its memory.
        return std::span(heard).subspan(begin);
    }
    // Five pictures a second.
    std::span<float> frame() {
        // The step comes first, because that is when sounds take up what they were told; then as
        // much is heard as the frame lasted.
        app.step(0.2);
        return hear(0.2);
    }
    // One whose samples are all alike.
    Ref<VideoPlayer> playVideo() {
        startEffects(app);
        ofApp<VideoSettings>().folder = folder.path();
        WavFile file(folder / "tone.wav");
        // With two channels this is ten seconds. The file has to be finished before the player is
        // given its name.
        file.take(std::vector<float>(20 * soundRate, 0.5f));
        file.finish();
        const auto video = newObject("Video")->add<VideoPlayer>();
        video->isLooping = true;
        video->setUrl("tone.wav");
        return video;
    }
    static std::int32_t positionOf(const SoundInstance& sound) {
        std::int32_t position = 0;
        sound.position(position);
        return position;
    }

    const TemporaryFolder folder;
    std::vector<float> heard;
};

TEST_F(SoundBesideFrames, GoesOnHoweverLongTheyTake) {
    const SoundInstance song = make("event:/Song");
    song.start();
    EXPECT_EQ(loudnessOf(hear(0.1), 400), 0) << "from the next step on";
    // The whole of each frame is at full loudness, so there is no gap where one frame meets the
    // next.
    for (int i = 0; i < 5; ++i) EXPECT_NEAR(loudnessOf(frame(), 400), 1, 1e-3) << i;
    EXPECT_NEAR(loudnessOf(hear(2), 400), 1, 1e-3) << "while a game is loaded";
    app.step(1. / 3); // no frame counts for more
    // Five frames of 0.2 and another 2 seconds were heard, 3 in all, which ends on a whole round
    // of the loop. The last step adds nothing, because its time has not been asked for yet.
    EXPECT_EQ(positionOf(song), 0) << "it is where it is heard";
    sceneSound().bus("bus:/Music").setVolume(0.5f);
    // The change of volume glides during this frame, so only the next one is measured.
    frame();
    EXPECT_NEAR(loudnessOf(frame(), 400), 0.5, 1e-3);
    song.stop(SoundStop::fadingOut);
    frame();
    // The fade is over within the sound of this frame, but the state changes only in the next
    // step.
    EXPECT_EQ(stateOf(song), SoundState::stopping);
    EXPECT_EQ(loudnessOf(frame(), 400), 0);
    EXPECT_EQ(stateOf(song), SoundState::stopped);
    EXPECT_LT(steepest(heard), 0.015f) << "it clicks"; // its own wave has 0.013
}

TEST_F(SoundBesideFrames, BeginsWithTheNextSample) {
    frame();
    int ends = 0;
    const SoundInstance click = make("event:/Click");
    click.setCallback([&](const SoundInstance&, SoundNews) { ++ends; });
    for (int i = 1; i <= 2; ++i) {
        click.start();
        EXPECT_NEAR(loudnessOf(frame().first(soundRate / 10 * 2), 2000), 1, 0.05) << "the whole of it";
        // The click has been heard to its end, yet the callback waits for the next step. It is
        // called from there and not while the mixer is asked.
        EXPECT_EQ(ends, i - 1);
        app.step(0.2);
        EXPECT_EQ(ends, i);
        EXPECT_EQ(stateOf(click), SoundState::stopped);
    }
    click.start();
    app.step(0.2);
    hear(0.15); // it is over, which nobody has noticed yet
    // Starting again has to work although no step has marked the first round as ended.
    click.start();
    EXPECT_NEAR(loudnessOf(frame().first(soundRate / 10 * 2), 2000), 1, 0.05);
}

// Equal notes would cancel each other, or sound hollow.
TEST_F(SoundBesideFrames, KeepsWhatIsInStepToTheSample) {
    const SoundInstance first = make("event:/Song"), second = make("event:/Song"), third = make("event:/Song");
    first.start();
    frame();
    // At 400 waves a second, 0.0123 seconds are 4.92 waves. If one of the three were behind by
    // that much, the sum would be about 2.92 instead of 3.
    hear(0.0123);
    // Given in the middle of a frame, to a sound that has not started. It still has to meet the
    // first one exactly.
    second.setPosition(first);
    hear(0.0123); // within the same frame
    third.setPosition(second);
    second.start();
    third.start();
    EXPECT_NEAR(loudnessOf(frame(), 400), 3, 0.01);
    app.step(0);
    EXPECT_EQ(positionOf(first), positionOf(third));
}

// A loudspeaker asks less often than a fast picture comes.
TEST_F(SoundBesideFrames, FadesAwayThoughFramesAreShort) {
    const std::function<void(const SoundInstance&)> ends[] = {
        [](const SoundInstance& song) {
            song.stop(SoundStop::atOnce);
            song.release();
        },
        [](const SoundInstance&) { sceneSound().unloadBank("Test"); },
    };
    for (const auto& end : ends) {
        const SoundInstance song = make("event:/Song");
        song.start();
        frame();
        heard.clear();
        // The frame before holds 80 whole waves, and 0.0031 seconds add 1.24, so the sound breaks
        // off near the peak, where a click would be greatest.
        hear(0.0031); // it stands at the top of a wave
        end(song);
        // Several steps pass without the mixer being asked. The fade must wait for it, even though
        // the instance is gone.
        for (int i = 0; i < 4; ++i) app.step(0.004);
        frame();
        EXPECT_LT(steepest(heard), 0.015f);
    }
}

// By then each sound has been told what to do in this frame, and there is no next one for this.
TEST_F(SoundBesideFrames, EndsWithAnotherSound) {
    const SoundInstance click = make("event:/Click"), song = make("event:/Song");
    // Holds its own copy of the handle. The call comes in the second frame's step, when the click
    // has been heard to its end.
    click.setCallback([song](const SoundInstance&, SoundNews) {
        song.stop(SoundStop::atOnce);
        song.release();
    });
    click.start();
    song.start();
    for (int i = 0; i < 3; ++i) frame();
    EXPECT_FALSE(song);
    EXPECT_EQ(loudnessOf(frame(), 400), 0);
}

TEST_F(SoundBesideFrames, ChoosesTheLoudestOfThousands) {
    std::vector<SoundInstance> crowd(3000);
    // They start before the song, so a choice by order would leave it out.
    for (SoundInstance& sound : crowd) {
        sound = make("event:/Passing");
        sound.setPlace({19.999f, 0, 0});
        sound.start();
    }
    make("event:/Song").start();
    frame();
    EXPECT_NEAR(loudnessOf(frame(), 400), 1, 1e-3);
    // Those that are not mixed still count as playing.
    EXPECT_EQ(std::ranges::count(crowd, SoundState::playing, stateOf), 3000);
}

// The thread sanitizer looks on.
TEST_F(SoundBesideFrames, MayBeAskedWhileEverythingChanges) {
    std::atomic<bool> over = false;
    std::thread speaker([&] {
        std::vector<float> part(256);
        while (!over) {
            soundSystem().mixer.next(part);
            std::this_thread::sleep_for(std::chrono::microseconds(200)); // devices ask less often, and let others in
        }
    });
    const auto video = playVideo();
    const SoundBus music = sceneSound().bus("bus:/Music");
    std::vector<SoundInstance> sounds;
    for (int i = 0; i < 200; ++i) {
        // A copy of the handle, not a reference into the vector, which moves its elements as it
        // grows.
        const SoundInstance song = sounds.emplace_back(make(i % 3 ? "event:/Song" : "event:/Passing"));
        // Half, a third or a quarter of i is never beyond the newest sound, so the indices below
        // are valid from the first round on.
        song.setPosition(sounds[std::size_t(i) / 2]);
        song.start();
        song.setPlace({float(i % 30), 0, 0});
        sounds[std::size_t(i) / 3].stop(SoundStop(i % 2));
        sounds[std::size_t(i) / 4].release();
        music.setVolume(float(i % 5));
        // Winding the video back and forth replaces its sound while the other thread may be
        // reading it.
        if (i % 20 == 19) video->setTime(i % 9);
        if (i % 10 == 5)
            sceneSound().loadBank("More", asBytes(R"({"events": [{"path": "event:/More", "length": 9}]})"));
        // Comes between loading and unloading the bank in each ten rounds, so the event is there.
        if (i % 10 == 6) make("event:/More").start();
        if (i % 10 == 8) sceneSound().unloadBank("More");
        step();
    }
    over = true;
    // The thread uses the mixer and the flag, so it has to end before either goes away.
    speaker.join();
    // The last round stops number 66 and releases number 49, so nothing has touched the newest.
    EXPECT_EQ(stateOf(sounds.back()), SoundState::playing);
}

TEST_F(SoundBesideFrames, GoesOnWithoutADevice) {
    const SoundInstance song = make("event:/Song");
    song.start();
    frame();
    soundSystem().mixer.setSink(nullptr); // unplugged
    app.step(0.3);
    // The frame of 0.2 seconds was heard, the 0.3 went by the clock: 500 milliseconds together.
    EXPECT_EQ(positionOf(song), 500);
}

TEST_F(SoundBesideFrames, VideosHaveNoGapsEither) {
    playVideo();
    const auto plays = [&] {
        heard.clear();
        for (int i = 0; i < 4; ++i) frame();
        // Exactly 0.5 throughout; a single missing or faded sample makes it false.
        return std::ranges::count(heard, 0.5f) == std::ssize(heard);
    };
    int tries = 0;
    while (!plays() && ++tries < 1000) std::this_thread::sleep_for(std::chrono::milliseconds(1)); // for the decoder
    EXPECT_LT(tries, 1000);

    heard.clear();
    frame();
    // Video sound is handed on by frames, so after 5 seconds without one the supply has run out.
    EXPECT_EQ(hear(5).back(), 0) << "no frame for so long";
    frame();
    app.setFocused(false);
    // The sound fades out in this frame; the next has to be silent in both channels from its first
    // sample.
    frame();
    EXPECT_EQ(std::ranges::count(frame(), 0.f), soundRate / 5 * 2) << "behind something else";
    EXPECT_LT(steepest(heard), 0.1f) << "it breaks off"; // two fades may meet
}

} // namespace
