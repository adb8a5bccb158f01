// The app's language and its texts. The internal ones are there from the first frame, those of the application when the
// start-up steps have ended.
#pragma once
#include "app/texts/localization.h"
#include "foundation/singleton.h"
#include "stage/core/event.h"

namespace app {

// What a page of the hub chose.
struct LanguageConfig {
    std::string id, name;
    double scale = 1; // see Localization::resetScale
};

class LocalizationManager : public foundation::BehaviourSingleton<LocalizationManager> {
public:
    static constexpr const char* INTERNAL = "internal";
    static constexpr const char* APPLICATION_FILE = "application.csv";
    static constexpr const char* LOCALIZATION_APPLICATION_ROOT = "resources/common/localization";
    static constexpr const char* LOCALIZATION_INTERNAL_ROOT = "localization";
    static constexpr const char* LANGUAGE_ZH = "zh_CN"; // where nothing else was said

    enum class eValueType { kApplication, kInternal };

    // Absent until the application's texts are there.
    OptText getValue(const OptText& key) const { return applicationLoc ? applicationLoc->GetText(key) : std::nullopt; }
    OptText getInternalValue(const OptText& key) const { return internalLoc ? internalLoc->GetText(key) : key; }
    OptText getValue(const OptText& key, eValueType type) const {
        return type == eValueType::kInternal ? getInternalValue(key) : getValue(key);
    }
    // "The text (1006)", for an error of the backend.
    std::string GetErrorCodeLoc(std::int32_t code) const;

    void OnLoadLocalization();
    // Languages come as "zh_CN" or "zh-CN". One that is not known is logged and changes nothing.
    void OnNativeSetLanguage(const OptText& language);
    void OnLanguageChanged(const LanguageConfig& config);
    stage::Event<> updateLanguageEvent;

    // For the manager that is made next.
    static void staticInitLanguage(const std::string& language);
    // As the engine knows it.
    static std::string ConvertLanguage(const std::string& language) {
        return language == "zh" ? LANGUAGE_ZH : language;
    }

    std::string cultureInfo; // "zh-CN"
    std::string currentLanguage = LANGUAGE_ZH;
    std::string twoLetterISOLanguage; // "zh"
    OptText osLanguage;               // of the device, as the host shell said last
    double languageScale = 1;
    bool localizationLoaded = false;
    bool isLanguageConfigChanged = false; // by the player, and the backend does not know yet

protected:
    void OnInitialize() override;

private:
    void setCulture(const std::string& culture);
    bool changeTo(const std::string& language, double scale);
    void loadInternal();
    void loadApplication();

    std::optional<Localization> applicationLoc, internalLoc;
};

// The application's text in the present language; the key itself while there is none.
inline std::string localized(const char* key) { return LocalizationManager::Instance()->getValue(key).value_or(key); }

} // namespace app
