#include "ui/small_scripts.h"
#include "stage/device/platform.h"

namespace ui {

void HyperlinkTextEvent::onEnable() {
    for (const auto& component : object()->components())
        if (const auto source = dynamic_cast<stage::LinkSource*>(component.get())) {
            m_listened = component;
            return source->linkClicked.add({this, &HyperlinkTextEvent::OnHyperlinkTextInfo});
        }
}

void HyperlinkTextEvent::onDisable() {
    if (const auto source = dynamic_cast<stage::LinkSource*>(m_listened.get()))
        source->linkClicked.remove({this, &HyperlinkTextEvent::OnHyperlinkTextInfo});
    m_listened = {};
}

void HyperlinkTextEvent::OnHyperlinkTextInfo(const std::string& clicked) {
    if (clicked == link) linkEvent();
}

void TextColorEnum::setIdx(int index) {
    m_Idx = index;
    RefreshSprite();
}

void TextColorEnum::RefreshSprite() {
    const bool known = m_Idx >= 0 && m_Idx < int(m_Colors.size());
    if (const auto text = TextWidget(); text && known) text->setColor(m_Colors[std::size_t(m_Idx)]);
}

void ImageEnum::setIdx(int index) {
    m_Idx = index;
    RefreshSprite();
}

void ImageEnum::RefreshSprite() {
    const bool known = m_Idx >= 0 && m_Idx < int(m_Sprites.size());
    if (const auto image = ImageWidget(); image && known) image->setSprite(m_Sprites[std::size_t(m_Idx)]);
}

void CopyTextField::onPointerClick(stage::PointerData&) {
    if (textField) stage::platform().services.clipboard = textField->text();
}

} // namespace ui
