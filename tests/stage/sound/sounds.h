// A bank to test with.
#pragma once
#include "stage/sound/scene_sound.h"
#include "stage/sound/start.h"
#include "support/app.h"
#include <utility>

// The factors of the loudness are powers of two, so that they can be told apart.
inline constexpr std::string_view testBank = R"({
    "buses": ["bus:/", "bus:/Music", "bus:/Music/Battle", "bus:/UI"],
    "groups": [{"path": "vca:/Game", "buses": ["bus:/Music"]}],
    "parameters": [{"name": "Weather", "value": 0.25}],
    "snapshots": [
        {"path": "snapshot:/Quiet", "factors": [{"bus": "bus:/Music", "factor": 0.25}]},
        {"path": "snapshot:/Dusk", "fadeIn": 400, "fadeOut": 1000, "factors": [{"bus": "bus:/Music", "factor": 0.2}]}
    ],
    "events": [
        {"path": "event:/Song", "bus": "bus:/Music/Battle", "length": 1000, "loops": true, "fadeOut": 100, "tones": [400],
         "parameters": [{"name": "Mood", "labels": ["calm", "sad", "wild"], "lowGain": 1, "highGain": 0.5}]},
        {"path": "event:/Passing", "bus": "bus:/UI", "length": 1000, "loops": true, "fadeOut": 100, "near": 10, "far": 20, "tones": [1000]},
        {"path": "event:/Click", "bus": "bus:/UI", "length": 100, "tones": [2000]},
        {"path": "event:/Step", "bus": "bus:/UI", "length": 100, "near": 10, "far": 20, "tones": [3000]}
    ]
})";

// Starts each test with sound running and the test bank loaded.
class SoundTest : public AppTest {
protected:
    SoundTest() {
        // Has to come first, as the bank is loaded into the sound system that is started here.
        stage::startSound(app);
        stage::sceneSound().loadBank("Test", stage::asBytes(testBank));
    }

    // The sound is made but not started, so a test can still set its position, place or callback.
    // A path that no loaded bank has makes event() throw.
    static stage::SoundInstance make(std::string_view path) {
        stage::SoundInstance sound;
        stage::sceneSound().event(path).createInstance(sound);
        return sound;
    }
    // A handle that has ended fails the test here, instead of passing its default state off as an
    // answer. Tests that expect the end of a handle therefore check the handle itself.
    static stage::SoundState stateOf(const stage::SoundInstance& sound) {
        stage::SoundState state{};
        EXPECT_EQ(sound.state(state), stage::SoundResult::OK);
        return state;
    }
};
