#include "client/loudspeaker.h"
#include "stage/core/error.h"
#include "stage/core/log.h"
#include <SDL2/SDL.h>
#include <utility>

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
    wanted.userdata = &m_mixer;
    wanted.callback = [](void* mixer, Uint8* bytes, int size) {
        stage::guard("the loudspeaker", [&] {
            static_cast<stage::Mixer*>(mixer)->next({reinterpret_cast<float*>(bytes), size / sizeof(float)});
        });
    };
    m_device = SDL_OpenAudioDevice(nullptr, false, &wanted, nullptr, 0);
    SDL_PauseAudioDevice(m_device, false);
}

void Loudspeaker::close() {
    SDL_CloseAudioDevice(std::exchange(m_device, 0)); // waits until it asks no more
}

bool Loudspeaker::asks() {
    if (m_device && SDL_GetAudioDeviceStatus(m_device) == SDL_AUDIO_STOPPED) close(); // somebody has unplugged it
    const bool mayTry = steady_clock::now() - m_tried > std::chrono::seconds(2);      // it may take a while
    if (!m_device && mayTry && SDL_GetNumAudioDevices(false) > 0) open();
    return m_device;
}

} // namespace client
