// Something to listen to: sound.wav beside the test program.
#include "sounds.h"
#include "stage/core/files.h"
#include "stage/scene/scene_object.h"
#include "support/heard_sound.h"

using namespace stage;

// A melody, a car that passes by, a snapshot that lowers both for a while; then the melody fades.
TEST_F(SoundTest, example) {
    // Fourteen tones share 4000 milliseconds, about 286 each, so the fifth, 294, sounds from about
    // 1.14 to 1.43 seconds in each round.
    sceneSound().loadBank("Example", asBytes(R"({
        "snapshots": [{"path": "snapshot:/Menu", "factors": [{"bus": "bus:/", "factor": 0.25}]}],
        "events": [
            {"path": "event:/Melody", "bus": "bus:/Music", "length": 4000, "loops": true, "fadeOut": 2000,
             "tones": [392, 330, 330, 349, 294, 294, 262, 294, 330, 349, 392, 392, 392, 0]},
            {"path": "event:/Car", "length": 1000, "loops": true, "near": 2, "far": 30, "tones": [110]}
        ]
    })"));
    const std::string path = programFolder() + "/sound.wav";
    const auto file = std::make_shared<WavFile>(path);
    soundSystem().mixer.setSink(file);
    soundSystem().placeListener(0, {});

    const SoundInstance melody = make("event:/Melody"), menu = make("snapshot:/Menu");
    melody.start();
    const auto car = newObject("Car");
    car->setPosition({-40, 0, 0});
    sceneSound().playOnce("event:/Car", car);
    for (int i = 0; i < 500; ++i) {
        // At 50 steps a second the car drives 10 units a second and passes the listener after 4
        // seconds.
        car->setPosition({-40 + 0.2f * float(i), 0, 0});
        if (i == 250) menu.start();
        if (i == 300) menu.stop(SoundStop::atOnce);
        if (i == 400) melody.stop(SoundStop::fadingOut);
        step();
    }
    file->finish();

    const Bytes content = readFile(path);
    ByteReader reader(content);
    // Skips the header of a plain WAV file; 16-bit samples follow.
    reader.take(44);
    std::vector<float> stereo;
    while (reader.left()) stereo.push_back(float(reader.read<std::int16_t>()) / 32768);
    // Ends the test if it fails, since the parts taken below would reach beyond the end.
    ASSERT_EQ(stereo.size(), 10 * soundRate * 2);
    // Measures a fifth of a second, which fits within one tone.
    const auto loudness = [&](double second, double tone) {
        return loudnessOf(std::span(stereo).subspan(std::size_t(second * soundRate) * 2, soundRate / 5 * 2), tone);
    };
    EXPECT_NEAR(loudness(1.2, 294), 1, 0.05);
    // The snapshot holds from second 5 to 6 and lowers everything to a quarter.
    EXPECT_NEAR(loudness(5.2, 294), 0.25, 0.05);
    // The fade of two seconds began at 8, so from 9.2 to 9.4 it falls from 0.4 to 0.3.
    EXPECT_NEAR(loudness(9.2, 294), 0.35, 0.05);
    EXPECT_NEAR(loudness(0.2, 110), 0, 0.05);
    // From -2 to 0 the car is within its near distance. At 0.2 and 9.2 seconds it is 38 and 52
    // away, beyond far.
    EXPECT_NEAR(loudness(3.8, 110), 1, 0.05);
    EXPECT_NEAR(loudness(9.2, 110), 0, 0.05);
}
