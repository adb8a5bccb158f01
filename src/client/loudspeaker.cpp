#include "client/loudspeaker.h"
#include "stage/core/error.h"
#include "stage/core/log.h"
#include <SDL2/SDL.h>

namespace client {

using std::chrono::steady_clock;

Loudspeaker::Loudspeaker(stage::Mixer& mixer) : m_mixer(mixer) {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) open();
    if (!m_device) stage::logWarning("There is no loudspeaker: {0}", SDL_GetError());
}

Loudspeaker::~Loudspeaker() {
    close();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void Loudspeaker::open() {
    m_tried = steady_clock::now();
    SDL_AudioSpec wanted{};
    wanted.freq = stage::soundRate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 1024; // at once: what changes is heard up to twice as long later
    wanted.userdata = this;
    wanted.callback = [](void* speaker, Uint8* bytes, int size) {
        static_cast<Loudspeaker*>(speaker)->play({reinterpret_cast<float*>(bytes), size / sizeof(float)});
    };
    m_device = SDL_OpenAudioDevice(nullptr, false, &wanted, nullptr, 0);
    if (m_device) SDL_PauseAudioDevice(m_device, false); // else that would be the error that SDL names
}

void Loudspeaker::play(std::span<float> stereo) {
    stage::guard("the loudspeaker", [&] { m_mixer.next(stereo); });
    if (!m_closes) return;
    for (std::size_t i = 0; i < stereo.size(); ++i) stereo[i] *= 1 - float(i + 1) / float(stereo.size());
    SDL_PauseAudioDevice(m_device, true);
}

void Loudspeaker::close() {
    constexpr int longest = 200; // milliseconds
    m_closes = true;             // music that is cut off cracks
    for (int i = 0; i < longest && SDL_GetAudioDeviceStatus(m_device) == SDL_AUDIO_PLAYING; ++i) SDL_Delay(1);
    SDL_CloseAudioDevice(m_device); // waits until it asks no more
    m_device = 0;
    m_closes = false;
}

bool Loudspeaker::asks() {
    if (m_device && SDL_GetAudioDeviceStatus(m_device) == SDL_AUDIO_STOPPED) close(); // somebody has unplugged it
    const bool mayTry = steady_clock::now() - m_tried > std::chrono::seconds(2);      // it may take a while
    if (!m_device && mayTry && SDL_GetNumAudioDevices(false) > 0) open();
    return m_device;
}

} // namespace client
