/*
 * Fills a label from a key or from a function, once at the start and again with each change of
 * language. A function goes before the key, and a key without a value is shown as it is.
 */
#include "app/screens/text_localization.h"

namespace app {

void TextLocalization::onStart() {
    // Has to happen before OnLanguageChange, which overwrites the label's text and with it the
    // key.
    if (m_keyType == eKeyType::kTextContent) m_key = object()->component<stage::Text>()->text();
    LocalizationManager::Instance()->updateLanguageEvent.add({this, &TextLocalization::OnLanguageChange});
    OnLanguageChange();
}
void TextLocalization::onDestroy() {
    // The manager may be gone before the label is.
    if (LocalizationManager::HasInstance())
        LocalizationManager::Instance()->updateLanguageEvent.remove({this, &TextLocalization::OnLanguageChange});
}
void TextLocalization::setKey(std::string key) {
    m_keyType = eKeyType::kCustom;
    m_key = std::move(key);
    // A function left here would hide the new key.
    m_text = nullptr;
    OnLanguageChange();
}
void TextLocalization::setText(std::function<std::string()> text) {
    m_text = std::move(text);
    OnLanguageChange();
}
void TextLocalization::OnLanguageChange() {
    object()->component<stage::Text>()->setText(
        m_text ? m_text() : LocalizationManager::Instance()->getValue(m_key, m_valueType).value_or(m_key));
}

void localize(const stage::Ref<stage::Text>& label, std::string key, LocalizationManager::eValueType type) {
    const auto localization = label->object()->add<TextLocalization>();
    localization->m_keyType = TextLocalization::eKeyType::kCustom;
    localization->m_key = std::move(key);
    localization->m_valueType = type;
}

void localize(const stage::Ref<stage::Text>& label, std::function<std::string()> text) {
    // A component already there is reused, so two never compete for one label.
    const auto own = label->object()->component<TextLocalization>();
    (own ? own : label->object()->add<TextLocalization>())->setText(std::move(text));
}

} // namespace app
