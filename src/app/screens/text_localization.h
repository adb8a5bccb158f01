// Keeps a label in the app's language.
#pragma once
#include "app/texts/localization_manager.h"
#include "stage/core/describe.h"
#include "stage/ui/text.h"

namespace app {

class TextLocalization : public stage::Script {
public:
    enum class eKeyType : std::int32_t {
        kTextContent, // the label's own text is the key
        kCustom
    };
    eKeyType m_keyType = eKeyType::kTextContent;
    LocalizationManager::eValueType m_valueType = LocalizationManager::eValueType::kApplication;
    std::string m_key;

    void setKey(std::string key); // one of the custom ones, from now on
    void setText(std::function<std::string()> text);

    void onStart() override;
    void onDestroy() override;

private:
    void OnLanguageChange();

    std::function<std::string()> m_text; // in the key's place

    DESCRIBE(TextLocalization, m_keyType, m_valueType, m_key)
};

// The label shows the key's text from now on.
void localize(const stage::Ref<stage::Text>& label, std::string key,
              LocalizationManager::eValueType type = LocalizationManager::eValueType::kApplication);
// The same for a text that is made of more, and asked for anew in each language. The next one takes its place.
void localize(const stage::Ref<stage::Text>& label, std::function<std::string()> text);

} // namespace app
