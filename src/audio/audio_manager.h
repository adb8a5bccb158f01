// The app's own sounds: whoever plays them listens here.
#pragma once
#include "stage/core/event.h"
#include "stage/scene/of_app.h"
#include <string>

namespace audio {

// With the name of a sound, or of an event that the game's sources hear.
class PlaySoundEvent : public stage::Event<const std::string&> {};

class AudioManager {
public:
    static PlaySoundEvent& playSoundEvent() { return stage::ofApp<PlaySoundEvent>(); }
    static void PlaySound(const std::string& soundName) { playSoundEvent()(soundName); }
};

} // namespace audio
