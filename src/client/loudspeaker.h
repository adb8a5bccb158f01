// The machine's loudspeaker. Without one all sounds go on in silence, until somebody plugs it in.
#pragma once
#include "stage/sound/mixer.h"
#include <atomic>
#include <chrono>

namespace client {

// It asks the mixer for its sound on a thread of its own. Give it to that mixer as its sink, and keep it nowhere else.
class Loudspeaker : public stage::SoundSink {
public:
    explicit Loudspeaker(stage::Mixer& mixer);
    ~Loudspeaker() override;

    void take(std::span<const float>) override {} // nobody is there to hear it
    bool asks() override;

private:
    void open();
    void play(std::span<float> stereo); // on its thread
    void close();

    stage::Mixer& m_mixer;
    std::atomic<bool> m_closes = false;
    std::uint32_t m_device = 0; // none, or SDL's number
    std::chrono::steady_clock::time_point m_tried;
};

} // namespace client
