#include "app/screens/text_localization.h"
#include "stage/ui/text.h"

namespace app {

void TextLocalization::onStart() {
    if (m_keyType == eKeyType::kTextContent) m_key = object()->component<stage::Text>()->text();
    LocalizationManager::Instance()->updateLanguageEvent.add({this, &TextLocalization::OnLanguageChange});
    OnLanguageChange();
}
void TextLocalization::onDestroy() {
    if (LocalizationManager::HasInstance())
        LocalizationManager::Instance()->updateLanguageEvent.remove({this, &TextLocalization::OnLanguageChange});
}
void TextLocalization::OnLanguageChange() {
    object()->component<stage::Text>()->setText(
        LocalizationManager::Instance()->getValue(m_key, m_valueType).value_or(m_key));
}

} // namespace app
