/*
 * Offers three quality levels and a switch that leaves the choice to the device. A choice goes to
 * DeviceQualityMgr, which applies it, and to the user config, where Unknow stands for automatic.
 * m_displayLevel and m_autoSet hold what the dialog shows, and they follow changes made elsewhere
 * while it is enabled. That the quality was changed is remembered outside the dialog, so the alert
 * is there again when it is reopened, until forgetChange is called.
 */
#include "app/screens/setting_dialog.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/look.h"
#include "app/screens/text_localization.h"
#include "app/screens/toast_msg_mgr.h"
#include "app/screens/toggle_controller.h"
#include "app/texts/localization_keys.h"
#include "host/sandbox_manager.h"
#include "settings/build.h"
#include "stage/scene/of_app.h"

namespace app {
namespace {

using quality::DeviceQualityMgr;
using quality::MorwentBenchmark::ReadUserConfig, quality::MorwentBenchmark::WriteUserConfig;
using enum quality::QualityLevel;

// In the order of m_buttons, which may not hold more than these three, since onWake uses a
// button's index to look up its level.
constexpr quality::QualityLevel levels[] = {Low, Medium, High}; // of the buttons

// Since the app's start.
struct Shared {
    bool m_settingChanged = false;
    stage::Event<> onConsole;
};

} // namespace

stage::Event<>& SettingDialog::onConsole() { return stage::ofApp<Shared>().onConsole; }
void SettingDialog::forgetChange() { stage::ofApp<Shared>().m_settingChanged = false; }

void SettingDialog::onWake() {
    m_toggle->valueChanged.add({this, &SettingDialog::OnAutoSetClicked});
    for (std::size_t i = 0; i < m_buttons.size(); ++i)
        m_buttons[i]->clicked.add([this, i] { OnQualityButtonClicked(levels[i]); });
    m_backButton->clicked.add([this] { OnBackEvent(); });
    m_showLogViewBtn->object()->setActive(settings::Build::isDebug);
    m_showLogViewBtn->clicked.add([] {
        // Without a host or its reporter object, a tap does nothing.
        const auto host = host::SandboxManager::instance();
        if (host && host->reporterGo) host->reporterGo->setActive(true);
    });
    m_consoleButton->clicked.add({this, &SettingDialog::OnLuaConsoleButtonClicked});
}

void SettingDialog::onStart() {
    const DeviceQualityMgr& quality = DeviceQualityMgr::Instance();
    // With no level in force, the benchmark's level is shown instead.
    m_displayLevel = quality.m_currentLevel == Unknow ? quality.m_benchMarkLevel : quality.m_currentLevel;
    setAuto(ReadUserConfig() == Unknow); // the level in force does not tell who has chosen it
    MoveIndicator(m_displayLevel);
}

void SettingDialog::onEnable() {
    BackDialog::onEnable();
    CheckAlertVisibility();
    // Taps from an earlier opening do not count towards the five.
    m_consoleClickedCount = 0;
    DeviceQualityMgr::Instance().qualityChangeEvent.add({this, &SettingDialog::OnQualityChange});
}
void SettingDialog::onDisable() {
    BackDialog::onDisable();
    DeviceQualityMgr::Instance().qualityChangeEvent.remove({this, &SettingDialog::OnQualityChange});
}
bool SettingDialog::OnBackEvent() {
    DialogStack::Instance().Pop();
    return true;
}

// The quality

void SettingDialog::OnQualityButtonClicked(QualityLevel level) {
    // setAuto has already disabled the buttons; this keeps the rule for the handler itself.
    if (m_autoSet) return;
    MoveIndicator(level);
    DeviceQualityMgr::Instance().setQualityLevel(level, false);
    m_displayLevel = level;
    stage::ofApp<Shared>().m_settingChanged = true;
    CheckAlertVisibility();
    WriteUserConfig(level);
}

// Switching off keeps the level shown and stores it as the player's own. Switching on goes to the
// benchmark's level and stores Unknow. With High shown and a benchmark of Medium, the indicator
// moves to Medium, Medium is applied and the alert appears; with a benchmark of High, no change is
// noted.
void SettingDialog::OnAutoSetClicked(bool on) {
    setAuto(on);
    if (!on) {
        MoveIndicator(m_displayLevel);
        return WriteUserConfig(m_displayLevel);
    }
    const QualityLevel own = DeviceQualityMgr::Instance().m_benchMarkLevel;
    MoveIndicator(own);
    DeviceQualityMgr::Instance().setQualityLevel(own, false);
    // Compared before the next line overwrites the level shown until now.
    if (own != m_displayLevel) stage::ofApp<Shared>().m_settingChanged = true;
    m_displayLevel = own;
    CheckAlertVisibility();
    WriteUserConfig(Unknow);
    ToastMsgMgr::Instance()->ShowMsg(
        ToastTextTipData(localized(AppLocalizationKey::KEY_AUTO_SET_REMIND), EToastTipLevel::None));
}

// Unknow from outside means automatic here too. setAuto has to run first, as the next line reads
// the m_autoSet it stores.
void SettingDialog::OnQualityChange(QualityLevel level) {
    setAuto(level == Unknow);
    m_displayLevel = m_autoSet ? DeviceQualityMgr::Instance().m_benchMarkLevel : level;
    MoveIndicator(m_displayLevel);
}

void SettingDialog::setAuto(bool on) {
    m_autoSet = on;
    m_toggle->setSilently(on); // or it would store that as the player's choice
    for (const auto& button : m_buttons) button->setInteractable(!on);
}

void SettingDialog::MoveIndicator(QualityLevel level) {
    // A level below Low thus points at the first button, one above High at the last.
    const QualityLevel nearest = std::clamp(level, Low, High); // of those offered
    // The distance from Low is the button's index: 0 for Low, 1 for Medium, 2 for High. This needs
    // the three enumerators to follow one another without gaps.
    look::Segments{m_buttons, m_buttonIndicator}.choose(int(nearest) - int(Low));
}

void SettingDialog::CheckAlertVisibility() {
    m_alertText->object()->setActive(stage::ofApp<Shared>().m_settingChanged);
}

// The way for developers

void SettingDialog::OnLuaConsoleButtonClicked() {
    constexpr double longestPause = 1;
    const double now = stage::platform().clock.realTime();
    // The exchange yields the former tap's time and stores this one, so the pause is measured from
    // tap to tap, not from the first. Taps at 10.0, 10.8, 11.6, 12.4 and 13.2 reach five although
    // they span more than three seconds; a next one at 15.0 starts again at one.
    if (now - std::exchange(m_consoleLastClickedTime, now) > longestPause) m_consoleClickedCount = 0;
    // Equality makes it fire once in a series: a sixth quick tap counts to six and does nothing.
    if (++m_consoleClickedCount == 5) onConsole()();
}

void addSettingDialog() {
    using namespace AppLocalizationKey;
    look::addScreen(DialogViewConst::SettingDialog.PrefabPath, [](const auto& root) {
        const auto card = look::dialogCard(root, 680);
        const auto dialog = root->template add<SettingDialog>();

        const auto header = look::header(card);
        localize(header.title, KEY_SETTING);
        dialog->m_backButton = header.close;
        // The title itself is the console button, which is why it is made a raycast target below.
        dialog->m_consoleButton = header.title->object()->template add<stage::Button>();
        header.title->setRaycastTarget(true);

        const auto sound = look::row("Sound", card);
        const auto soundLabel =
            look::label("Text", sound, 30, look::Weight::regular, look::ink, stage::TextAnchor::middleLeft);
        localize(soundLabel, "key_sound", LocalizationManager::eValueType::kInternal);
        look::takeRest(soundLabel);
        const auto soundSwitch = look::switchButton("Switch", sound);
        // The sound switch belongs to its own ToggleController; the dialog keeps no reference to
        // it.
        soundSwitch->object()->template add<ToggleController>()->m_toggle = soundSwitch;

        localize(look::label("Quality", card, 26, look::Weight::regular, look::quietInk, stage::TextAnchor::middleLeft),
                 KEY_GRAPHICS_QUALITY);
        const auto row = look::row("Automatic", card);
        const auto label =
            look::label("Text", row, 30, look::Weight::regular, look::ink, stage::TextAnchor::middleLeft);
        localize(label, KEY_AUTO_SET);
        look::takeRest(label);
        dialog->m_toggle = look::switchButton("Switch", row);

        const auto choice = look::segments("Levels", card, 600, 3);
        dialog->m_buttonIndicator = choice.indicator;
        dialog->m_buttons = choice.buttons;
        // The keys have to stand in the order of the levels, since they are paired with the
        // buttons by position.
        for (int i = 0; const auto key : {KEY_QUALITY_LOW, KEY_QUALITY_MEDIUM, KEY_QUALITY_HIGH})
            localize(look::labelOf(choice.buttons[i++]), key);
        dialog->m_alertText = look::label("Alert", card, 24, look::Weight::regular, look::quietInk);
        localize(dialog->m_alertText, KEY_SETTING_CHANGED_ALERT);
        dialog->m_showLogViewBtn = look::button("Log", card, look::Emphasis::low);
        look::labelOf(dialog->m_showLogViewBtn)->setText("Log");
    });
}

} // namespace app
