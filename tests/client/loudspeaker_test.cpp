// SDL writes into a file what the loudspeaker would play.
#include "client/loudspeaker.h"
#include "stage/core/files.h"
#include "stage/sound/sounds.h"
#include "support/heard_sound.h"
#include "support/log_recorder.h"
#include "support/temporary_folder.h"
#include <filesystem>
#include <gmock/gmock.h>
#include <thread>

using namespace stage;

namespace {

// Chooses SDL's driver through the environment, lets the sound system play into a raw file of
// stereo floats, and judges what stands in it. plugIn comes first, then frame as often as needed,
// then unplug for the samples; played and frame need the file to exist.
class Loudspeakers : public SoundTest {
protected:
    ~Loudspeakers() override {
        // The variables belong to the whole process and would otherwise reach the next test.
        for (const auto& [name, value] : m_set) ::unsetenv(name);
    }

    void plugIn(std::initializer_list<std::pair<const char*, std::string>> environment) {
        // The assignment keeps the list for the destructor and hands it to the loop. The variables
        // are set before the Loudspeaker is made, so that it finds them.
        for (const auto& [name, value] : m_set = environment) ::setenv(name, value.c_str(), 1);
        soundSystem().mixer.setSink(std::make_shared<client::Loudspeaker>(soundSystem().mixer));
    }
    // In samples.
    std::size_t played() const { return std::filesystem::file_size(file) / (2 * sizeof(float)); }
    // One that lasts until so much more is played.
    void frame(double seconds) {
        // The goal is fixed before the step, so samples written during the step count towards it.
        const std::size_t end = played() + std::size_t(seconds * soundRate);
        app.step(seconds);
        while (played() < end) std::this_thread::yield();
    }
    std::vector<float> unplug() {
        soundSystem().mixer.setSink(nullptr);
        const Bytes bytes = readFile(file);
        std::vector<float> heard(bytes.size() / sizeof(float));
        std::memcpy(heard.data(), bytes.data(), heard.size() * sizeof(float));
        return heard;
    }

    const TemporaryFolder folder;
    const std::string file = folder / "heard.raw";

private:
    std::vector<std::pair<const char*, std::string>> m_set;
};

TEST_F(Loudspeakers, PlayWithoutGapsAtFivePicturesASecond) {
    plugIn({{"SDL_AUDIODRIVER", "disk"}, {"SDL_DISKAUDIOFILE", file}, {"SDL_DISKAUDIODELAY", "1"}}); // time flies
    make("event:/Song").start();
    for (int i = 0; i < 15; ++i) frame(0.2);
    // Counted in floats and before the loudspeaker closes: the sound has to sink to zero there, so
    // even loudness is asked for only up to here.
    const std::size_t end = played() * 2;
    const std::vector<float> heard = unplug();
    const auto begin = std::ranges::find_if(heard, [](float sample) { return sample != 0; }) - heard.begin();
    constexpr std::size_t part = soundRate / 50 * 2;
    int parts = 0;
    // Left and right alternate, so an odd start is rounded down to a pair: 1235 becomes 1234.
    for (std::size_t i = std::size_t(begin) / 2 * 2; i + part <= end; i += part, ++parts)
        EXPECT_NEAR(loudnessOf(std::span(heard).subspan(i, part), 400), 1, 1e-3) << parts;
    // Fifteen frames of 0.2 seconds are three seconds, about 150 parts of a fiftieth; more than
    // 100 shows that the loop has really listened.
    EXPECT_GT(parts, 100);
    EXPECT_NEAR(heard.back(), 0, 1e-3) << "it breaks off where it closes";
    EXPECT_LT(steepest(heard), 0.015f);
}

TEST_F(Loudspeakers, AreATenthOfASecondLateAtMost) {
    plugIn({{"SDL_AUDIODRIVER", "disk"}, {"SDL_DISKAUDIOFILE", file}});
    std::vector<std::size_t> asked;
    for (int i = 0; i < 5; ++i) {
        frame(0.25);
        asked.push_back(played());
        make("event:/Click").start();
    }
    frame(0.25);
    const std::vector<float> heard = unplug();
    std::size_t least = heard.size(); // the machine may be busy
    for (const std::size_t sample : asked) {
        const auto begin = heard.begin() + std::ptrdiff_t(sample * 2);
        const auto first = std::find_if(begin, heard.end(), [](float value) { return value != 0; });
        // The smallest of the five delays counts, in samples of two floats. A click that is not
        // found gives the whole rest of the file as its delay.
        least = std::min(least, std::size_t(first - begin) / 2);
    }
    constexpr std::size_t ofTheDevice = 2 * 1024; // which plays one part while it holds the next
    EXPECT_LT(least + ofTheDevice, soundRate / 10);
}

TEST_F(Loudspeakers, MayBeMissingOrUnplugged) {
    LogRecorder log;
    const SoundInstance song = make("event:/Song");
    const std::pair<const char*, const char*> cases[] = {
        {"none of them", ""}, {"disk", "/none/of/them"}, {"disk", "/dev/full"}}; // which takes nothing
    for (const auto& [driver, device] : cases) {
        plugIn({{"SDL_AUDIODRIVER", driver}, {"SDL_DISKAUDIOFILE", device}});
        while (soundSystem().mixer.isAsked()) std::this_thread::yield();
        song.start();
        app.step(0.2);
        std::int32_t position = 0;
        song.position(position);
        // The song starts anew in each case, and 0.2 seconds of stepping are 200 milliseconds of
        // it, even with no working device.
        EXPECT_EQ(position, 200) << driver;
    }
    // Exactly two lines are wanted: /dev/full can be opened but refuses what is written, and that
    // case adds no line.
    EXPECT_THAT(log.lines, testing::ElementsAre(testing::StartsWith("2 There is no loudspeaker"),
                                                testing::HasSubstr("/none/of/them")));
}

} // namespace
