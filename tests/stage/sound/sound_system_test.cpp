/*
 * Plays sounds out of a small test bank and checks their states, their handles and the samples
 * that come out of the mixer. A test makes an instance, starts it and moves time on with steps of
 * 0.02 seconds; states, fades and loudness follow in those steps. What is to be heard goes into a
 * SoundMemory that is set as the mixer's sink, left and right samples in turn, and is measured
 * there. Buses, parameters and banks belong to the sound system and not to one sound, so the order
 * of changes within a test matters.
 */
#include "sounds.h"
#include "support/heard_sound.h"
#include "support/log_recorder.h"
#include "support/temporary_folder.h"
#include <gmock/gmock.h>

using namespace stage;
using enum SoundResult;

namespace {

class Sounds : public SoundTest {
protected:
    // The next 0.1 seconds, after a step in which the loudness may still change.
    std::vector<float> hear() {
        // A call moves time on by six steps, of which five are recorded. Sounds and fades are
        // therefore 0.12 seconds further after it, which counts when several calls follow each
        // other.
        step();
        const auto memory = std::make_shared<SoundMemory>();
        // With a new sink for each call, the samples of an earlier call cannot mix with these.
        soundSystem().mixer.setSink(memory);
        step(5);
        return memory->stereo;
    }
};

} // namespace

// The Click is 100 ms long and a step takes 20. Set to 50, it is at 70 after one step, stays there
// during the five paused ones, and is past its end after two more, at 110.
TEST_F(Sounds, GoThroughTheirStates) {
    const SoundInstance sound = make("event:/Click");
    std::vector<std::uint32_t> heard;
    sound.setCallback([&](const SoundInstance& ended, SoundNews news) {
        EXPECT_EQ(ended, sound);
        heard.push_back(news);
    });
    EXPECT_EQ(stateOf(sound), SoundState::stopped);
    sound.setPosition(50);
    sound.start();
    EXPECT_EQ(stateOf(sound), SoundState::starting);
    step();
    EXPECT_EQ(stateOf(sound), SoundState::playing);
    std::int32_t position = 0;
    sound.position(position);
    EXPECT_EQ(position, 70);
    sound.setPaused(true);
    step(5);
    // Being paused is no state of its own: the sound still counts as playing, and its position
    // stands still.
    EXPECT_EQ(stateOf(sound), SoundState::playing);
    sound.setPaused(false);
    step(2);
    EXPECT_EQ(stateOf(sound), SoundState::stopped);
    EXPECT_THAT(heard, testing::ElementsAre(16384));

    sound.start(); // once more
    // A release does not cut the sound off. This time it begins at 0 and not at 50: after four
    // steps it is at 80 and the handle still holds, and the fifth step brings it to 100, where
    // sound and handle end together.
    sound.release();
    step(4);
    EXPECT_TRUE(sound);
    step();
    EXPECT_FALSE(sound);
    // The callback stays set after the first end, so the second one is told as well.
    EXPECT_EQ(heard.size(), 2);
    // A handle whose sound is gone and one that never had a sound give the same result, and
    // neither throws.
    EXPECT_EQ(sound.start(), ERR_INVALID_HANDLE);
    EXPECT_EQ(SoundInstance().setPaused(true), ERR_INVALID_HANDLE);
}

TEST_F(Sounds, FadeOrStopAtOnce) {
    const SoundInstance song = make("event:/Song");
    song.start();
    step(60); // it loops
    song.stop(SoundStop::fadingOut);
    EXPECT_EQ(stateOf(song), SoundState::stopping);
    // The fade of the Song takes 100 ms. Four steps make 80, so it is still stopping; the fifth
    // completes the fade.
    step(4);
    EXPECT_EQ(stateOf(song), SoundState::stopping);
    step();
    EXPECT_EQ(stateOf(song), SoundState::stopped);

    song.start();
    step();
    // The Song plays on bus:/Music/Battle, so stopping bus:/UI must not touch it. The call for
    // bus:/ further down does reach it, two levels below.
    sceneSound().bus("bus:/UI").stopAll(SoundStop::atOnce);
    EXPECT_EQ(stateOf(song), SoundState::playing);
    sceneSound().bus("bus:/Music").setPaused(true);
    sceneSound().bus("bus:/").stopAll(SoundStop::fadingOut);
    step(); // what stands still cannot fade
    EXPECT_EQ(stateOf(song), SoundState::stopped);
}

// A game may begin its endless music anew in each frame.
TEST_F(Sounds, FadeAFewAtOnce) {
    // The songs are begun in one go and told to fade in one go, so without a limit all hundred
    // would be stopping after the step, and each would still have to be mixed. At most 16 may fade
    // together.
    std::vector<SoundInstance> songs;
    for (int i = 0; i < 100; ++i) {
        songs.push_back(make("event:/Song"));
        songs.back().start();
    }
    step();
    for (const SoundInstance& song : songs) song.stop(SoundStop::fadingOut);
    step();
    EXPECT_EQ(std::ranges::count(songs, SoundState::stopping, stateOf), 16);
    // The one begun last must be among those 16, so the limit is not simply filled by the oldest.
    EXPECT_EQ(stateOf(songs.back()), SoundState::stopping);
}

// Twenty Clicks are asked for while their bus is paused. If each of them waited, they would all
// sound at once on resuming, and the loudness would be near 20 instead of 1. Instances that a test
// holds itself are not thinned out like this: both engines are still playing.
TEST_F(Sounds, WaitForTheirBusOneOfEachKind) {
    const SoundBus bus = sceneSound().bus("bus:/UI");
    const SoundInstance begun = make("event:/Click"), engines[] = {make("event:/Passing"), make("event:/Passing")};
    begun.start();
    step();
    bus.setPaused(true);
    for (const SoundInstance& engine : engines) engine.start();
    for (int i = 0; i < 20; ++i) {
        sceneSound().playOnce("event:/Click");
        // Ten steps are 200 ms, twice the length of a Click, so what waits on a paused bus must
        // not grow older.
        if (i % 2) step();
    }
    EXPECT_EQ(stateOf(begun), SoundState::playing);
    for (const SoundInstance& engine : engines) EXPECT_EQ(stateOf(engine), SoundState::playing);
    // Otherwise this Click would sound together with the one that waited, and the loudness at 2000
    // Hz would no longer tell how many of the twenty were kept. The engines may go on, as their
    // tone is at 1000 Hz.
    begun.stop(SoundStop::atOnce);
    const auto memory = std::make_shared<SoundMemory>();
    soundSystem().mixer.setSink(memory);
    bus.setPaused(false);
    // Four steps are 80 ms, short enough for the Click of 100 ms to fill the whole recording.
    step(4);
    EXPECT_NEAR(loudnessOf(memory->stereo, 2000), 1, 0.05);
}

TEST_F(Sounds, AnswerWhatTheyAre) {
    const SoundEvent event = sceneSound().event("event:/Song");
    std::string id, path;
    event.id(id);
    EXPECT_THAT(id, testing::MatchesRegex("\\{[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}\\}"));
    // An id can stand in for a path when an event is looked up, and leads back to the same path.
    sceneSound().event(id).path(path);
    EXPECT_EQ(path, "event:/Song");

    SoundInstance song;
    event.createInstance(song);
    float mood = 0;
    // A label stands for its index in the list of the bank: calm is 0, sad 1 and wild 2.
    EXPECT_EQ(song.setParameter("Mood", "wild"), OK);
    EXPECT_EQ(song.parameter(0, mood), OK);
    EXPECT_EQ(mood, 2);
    // An unknown label, an unknown name and an index out of range share one result. A position
    // below zero has another.
    EXPECT_EQ(song.setParameter("Mood", "merry"), ERR_EVENT_NOTFOUND);
    EXPECT_EQ(song.setParameter("Height", 1), ERR_EVENT_NOTFOUND);
    EXPECT_EQ(song.parameter(-1, mood), ERR_EVENT_NOTFOUND);
    EXPECT_EQ(song.setPosition(-1), ERR_INVALID_PARAM);

    float weather = 0;
    EXPECT_EQ(soundSystem().parameter("Weather", weather), OK);
    EXPECT_EQ(weather, 0.25f);
    // Mood belongs to the Song alone here, so the system does not know it, unlike Weather, which
    // the bank lists for all.
    EXPECT_EQ(soundSystem().setParameter("Mood", 1), ERR_EVENT_NOTFOUND);
    // Looking something up by its path throws, while calls on a handle return a result. A path is
    // only found as its own kind: bus:/Music exists, but is no group.
    EXPECT_THROW(sceneSound().event("event:/Nothing"), NotFound);
    EXPECT_THROW(sceneSound().bus("bus:/Nothing"), NotFound);
    EXPECT_THROW(sceneSound().group("bus:/Music"), NotFound);
}

TEST_F(Sounds, EndWithTheirBank) {
    // The second bank lists bus:/ too, and has to be loaded before the first one goes: it is what
    // keeps the master bus and its volume of 3 alive.
    sceneSound().loadBank("More", asBytes(R"({"buses": ["bus:/", "bus:/VO"]})"));
    const SoundEvent event = sceneSound().event("event:/Song");
    const SoundBus master = sceneSound().bus("bus:/"), music = sceneSound().bus("bus:/Music");
    master.setVolume(3);
    int ends = 0;
    const SoundInstance song = make("event:/Song");
    song.setCallback([&](const SoundInstance&, SoundNews) { ++ends; });
    song.start();
    step();
    sceneSound().unloadBank("Test");
    // The handles die within the call, without a step in between. The callback is counted only
    // after two steps, and must have run once, not once for the unloading and again for the end.
    EXPECT_FALSE(song);
    EXPECT_FALSE(event);
    EXPECT_FALSE(music);
    step(2);
    EXPECT_EQ(ends, 1);
    float volume = 0;
    EXPECT_EQ(master.volume(volume), OK); // the other bank lists it too
    EXPECT_EQ(volume, 3);
}

TEST_F(Sounds, NothingClicks) {
    const auto memory = std::make_shared<SoundMemory>();
    soundSystem().mixer.setSink(memory);
    const SoundInstance song = make("event:/Song"); // of 400 Hz: these are where its wave is high
    const SoundBus music = sceneSound().bus("bus:/Music");
    // The jumps run in this order, each from the state the last one left. At 400 Hz a position of
    // 123 ms is 49.2 waves and 248 ms is 99.2, so both land a fifth into a wave, where a sudden
    // start would be heard as a click.
    const std::function<void()> jumps[] = {[&] { song.setPosition(123), song.start(); },
                                           [&] { song.setPaused(true); },
                                           [&] { song.setPaused(false); },
                                           [&] { song.setPosition(248); },
                                           [&] { music.setPaused(true); },
                                           [&] { music.setPaused(false); },
                                           [&] { song.stop(SoundStop::atOnce); }};
    for (const auto& jump : jumps) {
        // A step of 20 ms would be exactly 8 waves of 400 Hz, and each jump would meet the wave at
        // the same point. With 20.3 ms it is 8.12 waves.
        app.step(0.0203); // ends somewhere else each time
        jump();
    }
    // Without one more step, the end of the last jump would not be in the memory.
    step();
    EXPECT_LT(steepest(memory->stereo), 0.03f);

    // One tone ends at the top of its wave, the next begins at the bottom.
    sceneSound().loadBank("Melody", asBytes(R"({
        "events": [{"path": "event:/Melody", "length": 100, "tones": [1005, 995]}]
    })"));
    // The two tones share 100 ms. After 50 of them 1005 Hz has done 50.25 waves and is at its top,
    // while 995 Hz would be at 49.75, at its bottom. Joined as they are, they would leap by the
    // full height of the wave.
    memory->stereo.clear();
    make("event:/Melody").start();
    step(6);
    EXPECT_LT(steepest(memory->stereo), 0.04f);
    // Silence would pass the upper limit as well, so the lower one makes sure that the melody was
    // heard.
    EXPECT_GT(steepest(memory->stereo), 0.03f);

    // Loops whose tone ends in the middle of a wave.
    sceneSound().loadBank("Loops", asBytes(R"({
        "events": [{"path": "event:/Hum", "length": 300, "loops": true, "tones": [147]},
                   {"path": "event:/Purr", "length": 10, "loops": true, "tones": [20]},
                   {"path": "event:/Silence", "length": 300, "loops": true, "tones": [0]}]
    })"));
    // A loop has to hold whole waves. The Hum has 147 Hz for 300 ms, which is 44.1 waves; it is
    // played with 44, at 440 / 3 Hz. The Purr would have a fifth of a wave in its 10 ms and gets
    // one, at 100 Hz. No tone at all must stay none, and not be raised to one wave.
    const struct {
        const char* path;
        double tone, loudness;
    } loops[] = {{"event:/Hum", 440 / 3., 1}, {"event:/Purr", 100, 1}, {"event:/Silence", 100, 0}};
    for (const auto& [path, tone, loudness] : loops) {
        const SoundInstance loop = make(path);
        memory->stereo.clear();
        loop.start();
        // 0.6 seconds, so that even the loops of 300 ms pass their seam.
        step(30);
        EXPECT_LT(steepest(memory->stereo), 0.006f) << path;
        EXPECT_NEAR(loudnessOf(memory->stereo, tone), loudness, 1e-3) << path;
        // The Purr and the Silence are both measured at 100 Hz, so a loop that played on would
        // spoil the next one.
        loop.stop(SoundStop::atOnce);
    }

    // Somebody turns round where the wave of a sound at his left is high, and it ends.
    soundSystem().placeListener(0, {});
    const SoundInstance car = make("event:/Passing");
    car.setPlace({-15, 0, 0});
    car.start();
    memory->stereo.clear();
    // 20.25 ms are 20 and a quarter waves of 1000 Hz, which is the top of one. Turning round there
    // swaps what both ears get.
    app.step(0.02025);
    soundSystem().placeListener(0, {}, Quaternion::euler(0, 180, 0));
    step();
    car.stop(SoundStop::atOnce);
    step();
    EXPECT_LT(steepest(memory->stereo), 0.02f);
}

TEST_F(Sounds, ComeFromTheirSide) {
    sceneSound().loadBank("Battle", asBytes(R"({
        "events": [{"path": "event:/Horn", "length": 1000, "loops": true, "near": 10, "far": 110, "tones": [1000]},
                   {"path": "event:/Engine", "length": 1000, "loops": true, "far": 100, "tones": [400]}]
    })"));
    const SoundInstance horn = make("event:/Horn");
    horn.start();
    const float none = std::nanf("");
    // Loudness falls evenly from near to far: at 60 it is (110 - 60) / 100 = 0.5. The ear that is
    // turned away gets 0.3 of that, 0.15. The difference between the ears begins only beyond near
    // and grows from there, so at 10.1 they are still almost alike. A turn that is no number
    // leaves both ears equal, and a place that is none makes the sound silent.
    const struct {
        const char* what;
        Vector3 place;
        Quaternion turn;
        double left, right;
    } table[] = {
        {"ahead", {0, 0, 60}, {}, 0.5, 0.5},
        {"at the left", {-60, 0, 0}, {}, 0.5, 0.15},
        {"at the right", {60, 0, 0}, {}, 0.15, 0.5},
        {"at the left of somebody who looks back", {60, 0, 0}, Quaternion::euler(0, 180, 0), 0.5, 0.15},
        {"straight above", {0, 60, 0}, {}, 0.5, 0.5},
        {"close by", {-10, 0, 0}, {}, 1, 1},
        {"hardly further away", {-10.1f, 0, 0}, {}, 0.999, 0.992},
        {"here", {}, {}, 1, 1},
        {"turned by what is no number", {-60, 0, 0}, {none, none, none, none}, 0.5, 0.5},
        {"nowhere", {none, 0, 0}, {}, 0, 0},
    };
    // Seen from here, the places in the table that are numbers are 200 or more away, beyond the
    // far of 110, so the horn would be silent if this listener counted.
    soundSystem().placeListener(1, {0, 0, -200}, Quaternion::euler(0, 180, 0)); // the nearest one counts
    for (const auto& [what, place, turn, left, right] : table) {
        horn.setPlace(place);
        soundSystem().placeListener(0, {}, turn);
        const std::vector<float> heard = hear();
        EXPECT_NEAR(loudnessOf(heard, 1000), left, 1e-3) << what;
        // Without its first sample the span begins with the right ear.
        EXPECT_NEAR(loudnessOf(std::span(heard).subspan(1), 1000), right, 1e-3) << what;
    }

    // What somebody has with him is never quite where his ears are.
    soundSystem().placeListener(0, {});
    // The Engine gives no near, so it is at (100 - 0.5) / 100 = 0.995. It stands at the right, and
    // the left ear is measured: so close by, that ear must lose nothing.
    const SoundInstance engine = make("event:/Engine");
    engine.setPlace({0.5f, 0, 0});
    engine.start();
    EXPECT_NEAR(loudnessOf(hear(), 400), 0.995, 1e-3);
}

TEST_F(Sounds, AreTurnedDownTogetherWhileTheyAreTooLoud) {
    float gain = 1;
    std::vector<float> given;
    // Works on the mix in place, before it is turned down, and keeps a copy of what it hands on.
    // The copy is replaced at each call, so at the end it is compared with the sound of a single
    // step.
    soundSystem().mixer.beside.add([&](std::span<float> stereo) {
        for (float& sample : stereo) sample *= gain;
        given.assign(stereo.begin(), stereo.end());
    });
    const auto memory = std::make_shared<SoundMemory>();
    soundSystem().mixer.setSink(memory);
    // The span points into the memory of the sink, so it is good only until the next call clears
    // that.
    const auto heard = [&](int steps) {
        memory->stereo.clear();
        step(steps);
        return std::span(memory->stereo);
    };
    const SoundInstance song = make("event:/Song");
    song.start();
    EXPECT_EQ(std::ranges::max(heard(5)), 0.25f);

    // The wave of the Song reaches 0.25, so 16 times as much would reach 4. Turned down to 1, it
    // is 4 times as loud as before, which is what is measured at 400 Hz.
    gain = 16;
    EXPECT_LE(std::ranges::max(heard(5)), 1);
    const auto loud = heard(5);
    EXPECT_LE(std::ranges::max(loud), 1);
    EXPECT_NEAR(loudnessOf(loud, 400), 4, 0.05);
    // 1200 Hz is three times the tone of the Song. Samples that were merely cut off at 1 would add
    // a tone there.
    EXPECT_LT(loudnessOf(loud, 1200), 0.03) << "it crackles";

    // One step of what is no number must not stay in the mixer. The loudness then returns slowly,
    // and after a second the samples pass unchanged.
    gain = std::nanf("");
    step();
    gain = 1;
    EXPECT_LT(std::ranges::max(heard(5)), 0.15f) << "back at once";
    step(50);
    const auto quiet = heard(1);
    EXPECT_TRUE(std::ranges::equal(quiet, given)) << "to the last bit";
}

TEST_F(Sounds, MultiplyWhatMakesThemLoud) {
    const SoundInstance song = make("event:/Song");
    song.start();
    EXPECT_NEAR(loudnessOf(hear(), 400), 1, 1e-3);
    song.setParameter("Mood", "wild");
    EXPECT_NEAR(loudnessOf(hear(), 400), 0.5, 1e-3);
    sceneSound().bus("bus:/").setVolume(8); // never clamped
    // 0.5 for the mood, 8 for the master and 0.5 for this bus make 2. The group halves that to 1,
    // and the snapshot leaves a quarter.
    sceneSound().bus("bus:/Music").setVolume(0.5f);
    EXPECT_NEAR(loudnessOf(hear(), 400), 2, 1e-3);
    sceneSound().group("vca:/Game").setVolume(0.5f);
    EXPECT_NEAR(loudnessOf(hear(), 400), 1, 1e-3);
    const SoundInstance quiet = make("snapshot:/Quiet");
    quiet.start();
    EXPECT_NEAR(loudnessOf(hear(), 400), 0.25, 1e-3);
    // What is no number makes the bus silent, and must not linger once a number is set again.
    sceneSound().bus("bus:/Music/Battle").setVolume(std::nanf(""));
    EXPECT_EQ(loudnessOf(hear(), 400), 0);
    sceneSound().bus("bus:/Music/Battle").setVolume(1);
    sceneSound().bus("bus:/Music").setMuted(true);
    EXPECT_EQ(loudnessOf(hear(), 400), 0);
    sceneSound().bus("bus:/Music").setMuted(false);
    // This snapshot has no times for fading, so it comes and goes within the step that hear() does
    // not record.
    quiet.stop(SoundStop::fadingOut);
    EXPECT_NEAR(loudnessOf(hear(), 400), 1, 1e-3);
}

TEST_F(Sounds, SnapshotsFade) {
    const SoundInstance song = make("event:/Song");
    song.start();
    const auto memory = std::make_shared<SoundMemory>();
    soundSystem().mixer.setSink(memory);
    step();
    // In the last 0.02 seconds of them.
    const auto after = [&](double seconds) {
        memory->stereo.clear();
        step(int(std::lround(seconds / 0.02)));
        // A fiftieth of a second, with two samples for each moment. Measuring only the end keeps
        // the average of a fade out of the result.
        return loudnessOf(std::span(memory->stereo).last(soundRate / 50 * 2), 400);
    };
    SoundInstance dusk = make("snapshot:/Dusk");
    dusk.start();
    // Half of the 400 ms have passed, so half of the way from 1 to 0.2 is done: 0.6.
    EXPECT_NEAR(after(0.2), 0.6, 0.03);
    EXPECT_NEAR(after(0.2), 0.2, 0.03);
    EXPECT_NEAR(after(0.2), 0.2, 1e-3);
    dusk.stop(SoundStop::fadingOut);
    dusk.release();
    EXPECT_NEAR(after(0.5), 0.6, 0.03);

    const SoundInstance again = make("snapshot:/Dusk");
    again.start();
    // The old one was half gone, at 0.6. The new one goes on from there: a quarter of its fade
    // adds a quarter to that half, and 1 - 0.75 * 0.8 = 0.4.
    EXPECT_NEAR(after(0.1), 0.4, 0.03) << "not from the beginning, and no less than it says";
    EXPECT_FALSE(dusk) << "whose place the other has taken";
    EXPECT_NEAR(after(0.2), 0.2, 1e-3);
    dusk = make("snapshot:/Dusk");
    dusk.start();
    // Counted twice, the factor would be 0.2 * 0.2 = 0.04.
    EXPECT_NEAR(after(0.2), 0.2, 1e-3) << "it counts once";
    dusk.stop(SoundStop::fadingOut);
    EXPECT_NEAR(after(0.2), 0.2, 1e-3) << "the other plays on";

    again.start(); // games may say so in each frame, the last one included
    again.stop(SoundStop::fadingOut);
    EXPECT_NEAR(after(0.5), 0.6, 0.03);
    // Snapshots end with the master bus as well. The song does too, so it has to be started again
    // before it can be measured.
    sceneSound().bus("bus:/").stopAll(SoundStop::atOnce);
    song.start();
    step();
    EXPECT_NEAR(after(0.02), 1, 1e-3) << "a game that has ended turns nothing down";
}

TEST_F(Sounds, FollowParametersThatAreForAll) {
    const SoundInstance song = make("event:/Song");
    song.start();
    song.setParameter("Mood", "wild");
    EXPECT_NEAR(loudnessOf(hear(), 400), 0.5, 1e-3);
    // The new parameter has the name of the Song's own and takes its place while the bank is
    // loaded. It begins at 0, so the Song is at full loudness again.
    sceneSound().loadBank("Moods", asBytes(R"({"parameters": [{"name": "Mood"}]})"));
    EXPECT_NEAR(loudnessOf(hear(), 400), 1, 1e-3);
    // 1 is the middle of the three labels, and halfway from a gain of 1 to 0.5 is 0.75.
    soundSystem().setParameter("Mood", 1);
    EXPECT_NEAR(loudnessOf(hear(), 400), 0.75, 1e-3);
    float mood = 0;
    song.parameter("Mood", mood);
    EXPECT_EQ(mood, 1);
    // Now the sound sets the value for all, which is why the system reads 0 afterwards. Its own
    // value of 2 is kept unseen until the bank goes.
    song.setParameter("Mood", "calm");
    EXPECT_NEAR(loudnessOf(hear(), 400), 1, 1e-3);
    soundSystem().parameter("Mood", mood);
    EXPECT_EQ(mood, 0);
    sceneSound().unloadBank("Moods");
    EXPECT_NEAR(loudnessOf(hear(), 400), 0.5, 1e-3) << "its own again";
}

TEST_F(Sounds, BanksThatAreDamagedLoadNothing) {
    // Most of these begin with a bus that is in order and go wrong only later. If a bank were
    // taken in piece by piece, bus:/X would be left behind; instead it has to be unknown after
    // each failure.
    for (const std::string_view bad : {
             "",
             "[]",
             "{\"buses\": 3}",
             R"({"buses": ["bus:/X"], "events": [{"path": "event:/X"}]})",
             R"({"buses": ["bus:/X"], "events": [{"path": "event:/X", "length": -5}]})",
             R"({"buses": ["bus:/X"], "events": [{"path": "event:/X", "length": 5, "tones": [1e30]}]})",
             R"({"buses": ["bus:/X"], "events": [{"path": "event:/X", "length": 5, "samples": "%"}]})",
             R"({"buses": ["bus:/X"], "events": [{"path": "event:/X", "length": 5, "samples": "AAAA"}]})",
             R"({"buses": ["bus:/X"], "events": [{"path": "event:/X", "length": 99999999999}]})",
             R"({"buses": ["bus:/X"], "snapshots": [{"path": "snapshot:/X", "factors": [{"bus": "bus:/X"}], "fadeIn": -5}]})",
         }) {
        EXPECT_THROW(sceneSound().loadBank("Bad", asBytes(bad)), BankError) << bad;
        EXPECT_FALSE(soundSystem().hasBank("Bad"));
        EXPECT_THROW(sceneSound().bus("bus:/X"), NotFound);
    }
}

TEST_F(Sounds, BanksComeFromTheAppAndItsStorage) {
    const TemporaryFolder folder;
    platform.facts.persistentFolder = folder.path();
    // Two samples, as loud as can be.
    writeText(folder / "banks/Game.json",
              R"({"events": [{"path": "event:/Own", "length": 1000, "loops": true, "samples": "/3//fw=="}]})");
    sceneSound().loadBank("Master");
    sceneSound().loadBank("Master.strings");
    sceneSound().loadBank("Game");
    // Two samples of two bytes each. The banks without samples add nothing.
    EXPECT_EQ(soundSystem().memory(), 4);
    make("event:/Own").start();
    make("event:/SFX/UI/btn_common").start();
    const auto memory = std::make_shared<SoundMemory>();
    soundSystem().mixer.setSink(memory);
    step();
    // The sink is set before the first step, so this is the very beginning of the sound.
    EXPECT_FLOAT_EQ(memory->stereo[0], 32767 / 32768.f);
    sceneSound().unloadBank("Game");
    EXPECT_EQ(soundSystem().memory(), 0);
    // The highest amount ever reached does not go down with the bank.
    EXPECT_EQ(soundSystem().mostMemory(), 4);
    EXPECT_THROW(sceneSound().loadBank("Nothing"), BankError);
    // A name that leads out of the folder is refused, though a bank called Game lies in it.
    EXPECT_ANY_THROW(sceneSound().loadBank("../Game"));
}
