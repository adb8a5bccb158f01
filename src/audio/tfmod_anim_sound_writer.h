// Lets a typewriter tick.
#pragma once
#include "stage/ui/typewriter_player.h"

namespace audio {

// Sounds for the letters of the typewriter on its object, while a game runs.
class TFMODAnimSoundWriter : public stage::Script {
public:
    std::string characterAudioEvent;
    static constexpr float minSoundDelay = 0.07f;

    void onStart() override;
    void OnCharacter(char32_t character);

private:
    double latestTimePlayed = -1;

    DESCRIBE(TFMODAnimSoundWriter, characterAudioEvent)
};

} // namespace audio
