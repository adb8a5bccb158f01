// Turns what plays into samples, and gives them to whoever listens, if anybody does. A file gets with each step what
// that has lasted. A loudspeaker cannot wait so long: it asks for the next samples on a thread of its own.
#pragma once
#include "stage/core/event.h"
#include "stage/sound/voice.h"
#include <fstream>
#include <mutex>
#include <vector>

namespace stage {

class SoundSink {
public:
    virtual ~SoundSink() = default;
    // Left and right in turn.
    virtual void take(std::span<const float> stereo) = 0;
    // Whether it calls `Mixer::next` in place of being given anything. Each step asks anew, as devices come and go.
    virtual bool asks() { return false; }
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
    bool isAsked() const { return m_sink && m_sink->asks(); }

    // Asked to add what does not go through the buses, like the sound of videos. Called where the samples are mixed.
    Event<std::span<float>> beside;

    // From any thread: what comes next, as the last step has left it.
    void next(std::span<float> stereo);

private:
    friend class SoundSystem;

    // How many samples a step has. What is left of one counts for the next step.
    std::int64_t advance(double seconds);
    // For the sink, or for nobody: then they only go by.
    void give(std::int64_t samples);
    void mix(std::int64_t samples, std::span<float> stereo);

    double m_time = 0;
    std::int64_t m_samples = 0;
    std::vector<float> m_stereo;

    std::mutex m_mutex; // of what follows, and of the voices themselves
    std::vector<std::shared_ptr<Voice>> m_voices;
    std::int64_t m_asked = 0; // samples since the last step
    float m_gain = 1;         // below that after what was too loud

    std::shared_ptr<SoundSink> m_sink; // ends first, as it may still ask
};

} // namespace stage
