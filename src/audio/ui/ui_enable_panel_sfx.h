// The sound of a panel that is shown, which ends when it is hidden.
#pragma once
#include "audio/ui/chosen_sound.h"
#include "stage/sound/sound_system.h"

namespace audio {

ENUMERATION(PlayType, JustOnce, EveryTime)
// What chooses the sound: nothing, a picture, or a text that may come a little later.
ENUMERATION(PanelMode, Normal, DynamicSprite, Text)

class UIEnablePanelSFX : public stage::Script, public SoundScript, public ChosenSound {
public:
    // What is saved under the key.
    MEMBER_ENUMERATION(ValueType, UseCSVData, UseEventPath, Manual)

    std::string EventPath; // a swish, if it is empty
    PlayType playType = PlayType::EveryTime;
    PanelMode PanelType = PanelMode::Normal;
    ValueType valueType = ValueType::UseCSVData;
    Ref<stage::SceneObject> Source; // of the picture or text; the object itself from its start on

    void OnInvoked();
    void switchToEveryTime() { playType = PlayType::EveryTime; }
    void switchToJustOnce() { playType = PlayType::JustOnce; }
    void GetTextSound();                            // saves what the text chooses, without a sound
    void PlayTextSoundOut(const std::string& path); // where the text chooses nothing

    void onStart() override {
        if (!Source) Source = object();
    }
    void onEnable() override { OnInvoked(); }
    void onDisable() override;

private:
    void playNormal();
    void play(const std::string& path);
    void save(const OptText& path);
    stage::Routine<> playBySprite();
    stage::Routine<> playByText();

    std::vector<stage::SoundInstance> instList;
    bool isPlayed = false;

    DESCRIBE(UIEnablePanelSFX, base(ChosenSound), EventPath, playType, PanelType, valueType, Source,
             operation(OnInvoked), operation(switchToEveryTime), operation(switchToJustOnce), operation(GetTextSound),
             operation(PlayTextSoundOut))
};

} // namespace audio
