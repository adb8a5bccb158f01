/*
 * Plays a panel's sound each time OnInvoked runs and keeps what it started in instList, so that
 * onDisable can fade it all out. Normal mode plays at once. The picture and text modes run as
 * routines that wait for content, look up its path, save it and then play, and they do nothing
 * without a Source.
 */
#include "audio/ui/ui_enable_panel_sfx.h"
#include "audio/fmod_interface.h"

namespace audio {

constexpr int timeOut = 21; // frames in which the picture or text may still come

void UIEnablePanelSFX::OnInvoked() {
    if (PanelType == PanelMode::Normal)
        playNormal();
    else if (Source)
        run(PanelType == PanelMode::Text ? playByText() : playBySprite());
}

void UIEnablePanelSFX::playNormal() {
    // Set before the controller may take over below, so under JustOnce such a run counts as the
    // one play.
    const bool again = std::exchange(isPlayed, true);
    if (saveEventpathToKey) {
        if (!key.empty() && valueType != ValueType::Manual)
            value = valueType == ValueType::UseEventPath ? EventPath : "";
        saveToTrack();
    }
    if (useBgmController && bgmController) return bgmController->OnInvoked();
    if (EventPath.empty()) EventPath = "event:/SFX/UI/pbui_playerinfo_main-OnEnable-showSwish";
    if (playType == PlayType::EveryTime || !again) instList.push_back(FmodInterface::playEvent(EventPath));
}

void UIEnablePanelSFX::play(const std::string& path) {
    if (useBgmController) {
        if (bgmController) bgmController->OnInvoked();
        return;
    }
    instList.push_back(FmodInterface::playEvent(path));
    isPlayed = true;
}

void UIEnablePanelSFX::save(const OptText& path) {
    if (!saveEventpathToKey) return;
    if (!key.empty() && valueType != ValueType::Manual)
        value = valueType == ValueType::UseEventPath ? OptText(EventPath) : path;
    saveToTrack();
    saveToController();
}

stage::Routine<> UIEnablePanelSFX::playBySprite() {
    for (int frames = 0; !GetImageName(Source); ++frames) {
        // Frames 0 to 20 each wait once; at 21 the routine ends with nothing saved or played.
        if (frames == timeOut) co_return;
        co_await stage::nextFrame();
    }
    const OptText path = lookUp(GetImageName(Source));
    save(path);
    play(hasText(path) ? EventPath : "");
}

stage::Routine<> UIEnablePanelSFX::playByText() {
    OptText path;
    // The first pass always runs, so even a text that is there already sounds one frame later.
    // Except in Manual mode, a text without a path is looked up again each frame, until the time
    // is out.
    for (int frames = 0; frames == 0 || !GetText(Source) || (valueType != ValueType::Manual && !hasText(path));
         ++frames) {
        if (frames == timeOut) co_return;
        path = lookUp(GetText(Source));
        co_await stage::nextFrame();
    }
    save(path);
    play(hasText(path) ? *path : EventPath);
}

void UIEnablePanelSFX::GetTextSound() { save(lookUp(GetText(Source))); }
void UIEnablePanelSFX::PlayTextSoundOut(const std::string& path) {
    play(hasText(lookUp(GetText(Source))) ? EventPath : path);
}

void UIEnablePanelSFX::onDisable() {
    for (stage::SoundInstance& sound : instList) FmodInterface::StopEventInstanceAllowFadeout(sound);
    instList.clear();
}

} // namespace audio
