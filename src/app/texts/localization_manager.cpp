/*
 * Keeps the present language and the two tables that belong to it. The start language is stored
 * before the manager exists and read when it initializes, which loads the internal table; the
 * application's table follows in OnLoadLocalization. Later changes from the host shell or a page
 * both go through changeTo, and listeners are told once the tables are replaced.
 */
#include "app/texts/localization_manager.h"
#include "app/texts/localization_keys.h"
#include "settings/runtime_value.h"
#include "stage/core/log.h"
#include "stage/device/device_facts.h"
#include "stage/scene/of_app.h"

namespace app {
namespace {

std::string cultureOf(const std::string& language) { return stage::languageName(stage::replaced(language, "_", "-")); }
std::string languageOf(const std::string& culture) { return stage::replaced(culture, "-", "_"); }

struct StartLanguage {
    OptText s_initLanguage;
};

} // namespace

// Going to the culture and back brings "zh-CN" and "zh_CN" to the same form, "zh_CN".
void LocalizationManager::staticInitLanguage(const std::string& language) {
    stage::guard("the start language",
                 [&] { stage::ofApp<StartLanguage>().s_initLanguage = languageOf(cultureOf(language)); });
}

void LocalizationManager::OnInitialize() {
    setCulture(cultureOf(stage::ofApp<StartLanguage>().s_initLanguage.value_or(LANGUAGE_ZH)));
    stage::log("mirel load internal locale {0}", currentLanguage);
    loadInternal();
}

void LocalizationManager::setCulture(const std::string& culture) {
    cultureInfo = culture;
    currentLanguage = languageOf(culture);
    twoLetterISOLanguage = culture.substr(0, culture.find('-'));
}

void LocalizationManager::loadInternal() {
    internalLoc = LocalizationHelper::ReadFromTextAsset(LOCALIZATION_INTERNAL_ROOT, INTERNAL, cultureInfo);
}
void LocalizationManager::loadApplication() {
    const std::string root = settings::runtimeValue().StoragePath + "/" + LOCALIZATION_APPLICATION_ROOT;
    applicationLoc = LocalizationHelper::ReadFromCSVFile(root, APPLICATION_FILE, cultureInfo);
}

void LocalizationManager::OnLoadLocalization() {
    localizationLoaded = true;
    loadApplication();
    // A scale chosen before the application's texts were there is made up for here.
    if (languageScale != 1 && applicationLoc) applicationLoc->resetScale(languageScale);
    stage::log("mirel load app locale {0}", currentLanguage);
}

// Answers whether it is another one.
bool LocalizationManager::changeTo(const std::string& language, double scale) {
    // Worked out before any member is written, so a failure here leaves the present language
    // whole.
    const std::string culture = cultureOf(language);
    if (culture == cultureInfo) return false;
    setCulture(culture);
    languageScale = scale;
    stage::log("locale changed");
    loadInternal();
    // Before the start-up steps have ended this table is left alone; OnLoadLocalization will read
    // it in the language then present.
    if (localizationLoaded) loadApplication();
    return true;
}

void LocalizationManager::OnNativeSetLanguage(const OptText& language) {
    stage::guard("the language of the host shell", [&] {
        if (changeTo(language.value_or(""), languageScale)) updateLanguageEvent();
    });
}

void LocalizationManager::OnLanguageChanged(const LanguageConfig& config) {
    stage::guard("the language of a page", [&] {
        if (!changeTo(config.id, config.scale)) return;
        isLanguageConfigChanged = true;
        // changeTo has just read the tables afresh, so the padding is applied once and does not
        // add up. Listeners are called after it and see the longer texts.
        if (twoLetterISOLanguage == "en" && config.scale != 1)
            for (auto* table : {&internalLoc, &applicationLoc})
                if (*table) (*table)->resetScale(config.scale);
        updateLanguageEvent();
    });
}

// Code 1006 is sought as "error_code_1006". If the loaded table lacks it, the result is
// "error_code_1006(1006)".
std::string LocalizationManager::GetErrorCodeLoc(std::int32_t code) const {
    return stage::format("{0}({1})", getValue(AppLocalizationKey::getErrorCodeKey(code)), code);
}

} // namespace app
