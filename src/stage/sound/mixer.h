// Turns what plays into samples, and gives them to whoever listens, if anybody does.
#pragma once
#include "stage/core/event.h"
#include "stage/core/maths.h"
#include "stage/sound/bank.h"
#include <fstream>
#include <span>

namespace stage {

// What breaks off, jumps or begins in its middle would click: the difference to the sample that was to come goes on
// here, and fades away. After 2 ms it is next to nothing.
void fadeAway(Vector2& difference, std::span<float> stereo);

class SoundSink {
public:
    virtual ~SoundSink() = default;
    // Left and right in turn.
    virtual void take(std::span<const float> stereo) = 0;
};

// Sixteen bits a sample. A file that cannot be written is an error, at the latest in `finish`.
class WavFile : public SoundSink {
public:
    explicit WavFile(std::string path);

    void take(std::span<const float> stereo) override;
    // Writes how long it has become. Players may refuse the file before.
    void finish();

private:
    void writeHead();

    const std::string m_path;
    std::ofstream m_file;
    std::uint64_t m_size = 0;
};

class Mixer {
public:
    // None: nothing is mixed.
    void setSink(std::shared_ptr<SoundSink> sink) { m_sink = std::move(sink); }

    // Asked to add what does not go through the buses, like the sound of videos.
    Event<std::span<float>> beside;

private:
    friend class SoundSystem;

    // How many samples a step has. What is left of one counts for the next step.
    std::int64_t advance(double seconds);
    // Silence for them, or nothing without a sink.
    std::span<float> begin(std::int64_t samples);
    void finish();

    std::shared_ptr<SoundSink> m_sink;
    double m_time = 0;
    std::int64_t m_samples = 0;
    std::vector<float> m_stereo;
    float m_gain = 1; // below that after what was too loud
};

} // namespace stage
