// The sounds of a button, or of whatever else the player presses.
#pragma once
#include "audio/ui/chosen_sound.h"
#include "stage/ui/slider.h"
#include "stage/ui/toggle.h"

namespace audio {

ENUMERATION(ButtonType, Button, Toggle, Tab, ButtonIcon, ToggleIcon, ButtonText, ToggleText, Slider, SceneGameOject)

struct SFXWithCondition {
    std::string Condition; // "True" or "False": the state of a toggle
    std::string EventPath;
    DESCRIBE(SFXWithCondition, Condition, EventPath)
};

// A picture with its sound, "atlas.sprite".
struct SFXInfo {
    std::string atlas, sprite, path;

    OptText name() const { return atlas.empty() && sprite.empty() ? OptText() : atlas + "." + sprite; }
};

class UIButtonSFXBase : public stage::Script,
                        public SoundScript,
                        public ChosenSound,
                        public stage::PointerClickHandler,
                        public stage::PointerUpHandler {
public:
    // What is saved under the key.
    MEMBER_ENUMERATION(ValueType, UseCSVData, UseFirstSFXList, Manual)

    ButtonType type = ButtonType::Button;
    ValueType valueType = ValueType::UseCSVData;
    std::string SfxDefault = "event:/SFX/UI/btn_common";
    std::vector<SFXWithCondition> SFXList; // in its place, or beside it for pictures and texts
    bool LuaOverrided = false;             // a script has chosen for the picture or text
    Ref<stage::SceneObject> Source;        // of the picture or text
    Ref<stage::SceneObject> ClickTarget;   // has the toggle, if it is not the object itself

    virtual void PlayOneShot();
    void OnClick() { PlayOneShot(); }

    void onStart() override;
    void onPointerClick(stage::PointerData& data) override;
    void onPointerUp(stage::PointerData& data) override;

private:
    void pointed(stage::PointerAct act, const Ref<stage::Collider>& collider);
    std::vector<std::string> PlayList();

    Ref<stage::Toggle> toggle;

    DESCRIBE(UIButtonSFXBase, base(ChosenSound), type, valueType, SfxDefault, SFXList, LuaOverrided, Source,
             ClickTarget, operation(PlayOneShot), operation(OnClick))
};

class UIButtonSFX_VORKO : public UIButtonSFXBase {};

} // namespace audio
