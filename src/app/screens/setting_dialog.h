// Where the player chooses how good the picture is, or leaves it to the device.
#pragma once
#include "app/screens/dialog.h"
#include "quality/device_quality_mgr.h"
#include "stage/ui/toggle.h"

namespace app {

class SettingDialog : public BackDialog {
public:
    using QualityLevel = quality::QualityLevel;

    stage::Ref<stage::Toggle> m_toggle;                 // the device decides
    std::vector<stage::Ref<stage::Button>> m_buttons;   // low, medium, high
    stage::Ref<stage::RectTransform> m_buttonIndicator; // slides below the chosen one
    stage::Ref<stage::Text> m_alertText;
    stage::Ref<stage::Button> m_backButton;
    stage::Ref<stage::Button> m_consoleButton;  // five quick taps open the script console
    stage::Ref<stage::Button> m_showLogViewBtn; // in builds for debugging

    static void forgetChange();         // of the quality: the next game says no more of it
    static stage::Event<>& onConsole(); // somebody wants the script console

    void onWake() override;
    void onStart() override;
    void onEnable() override;
    void onDisable() override;
    bool OnBackEvent() override;
    void OnAutoSetClicked(bool on);
    void OnLuaConsoleButtonClicked();

private:
    void OnQualityButtonClicked(QualityLevel level);
    void OnQualityChange(QualityLevel level); // elsewhere
    void MoveIndicator(QualityLevel level);
    void setAuto(bool on);
    void CheckAlertVisibility();

    QualityLevel m_displayLevel = QualityLevel::Unknow;
    bool m_autoSet = false;
    int m_consoleClickedCount = 0;
    double m_consoleLastClickedTime = 0;

    DESCRIBE(SettingDialog, m_toggle, m_buttons, m_buttonIndicator, m_alertText, m_backButton, m_consoleButton,
             m_showLogViewBtn)
};

void addSettingDialog();

} // namespace app
