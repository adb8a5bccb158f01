// Voice in a game: with everybody there, or with the player's group. The host shell has the voices; here are the
// buttons and what they show.
#pragma once
#include "foundation/event_bus.h"
#include "foundation/sandbox_behaviour.h"
#include "stage/ui/button.h"
#include "stage/ui/image.h"
#include "stage/ui/text.h"

namespace app {

class FunctionButtonController : public foundation::SandboxBehaviour {
public:
    static stage::Ref<FunctionButtonController> Instance(); // the last one that woke

    bool IsGame = true; // else the group
    bool IsListenerOn = true, isMicOn = false;
    bool canSwitch = true; // not while a notice tells of it
    bool hasTeam = false, NeedJoinSquad = false;
    std::string squadID;

    stage::Ref<stage::Button> SwitchButton, ListenerButton, SpeakerButton;
    stage::Asset<stage::Sprite> ListernerOnSprite, ListernerOffSprite, MicOnSprite, MicOffSprite;
    stage::Ref<stage::Text> SwitchText, ToastText, NoVorkoText;
    stage::Ref<stage::SceneObject> ToastObject, ToastSwitch, ToastNoVorko;

    void SetToastText();
    void ShowToast() { run(show(ToastObject)); }
    void ShowSwitchToast() { run(show(ToastSwitch)); }
    void ShowNoVorkoToast() { run(show(ToastNoVorko)); }

    void OnJoinGame(foundation::EventUtil::Arguments);
    void OnNetworkClose(foundation::EventUtil::Arguments);
    void OnQuitGame(foundation::EventUtil::Arguments);

    void SandboxAwake() override;
    void SandboxStart() override;
    void SandboxOnDestroy() override;

private:
    void OnLanguageChange();
    std::string currentVoice() const;
    void showStates() const;
    stage::Routine<> show(stage::Ref<stage::SceneObject> toast);

    DESCRIBE(FunctionButtonController, SwitchButton, ListenerButton, SpeakerButton, ListernerOnSprite,
             ListernerOffSprite, MicOnSprite, MicOffSprite, SwitchText, ToastText, NoVorkoText, ToastObject,
             ToastSwitch, ToastNoVorko)
};

// Into the first scene. The buttons stay hidden until there are voices behind them.
stage::Ref<FunctionButtonController> addFunctionButtons(const stage::Ref<stage::SceneObject>& canvas);

// What somebody says, for a while.
class ChattingItem : public stage::Script {
public:
    static constexpr const char* path = "Prefabs/Ui/ChattingItem";
    static stage::Event<const stage::Ref<ChattingItem>&>& s_lifeFinishHandler();

    stage::Ref<stage::Text> m_content;
    stage::Ref<stage::SceneObject> VoiceBar; // of a spoken line
    double life = 20;                        // seconds

    void Initialize();
    void OnArrange(float widest);
    void onDisable() override;

private:
    DESCRIBE(ChattingItem, m_content, VoiceBar)
};
void addChattingItem();

} // namespace app
