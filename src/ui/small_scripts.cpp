/*
 * Small components that stand alone: one raises an event for a clicked link, two choose a colour
 * or picture by index, one copies a text to the clipboard, one fits a background picture to the
 * screen and one is a console window. They act on other components of the stage, mostly in answer
 * to its callbacks. The picture adaptor has the most state: it remembers the last screen and own
 * size and does its work again only when one of them changes.
 */
#include "ui/small_scripts.h"
#include "stage/device/platform.h"
#include "stage/scene/resources.h"
#include "stage/scene/scenes.h"
#include "stage/ui/link_source.h"

namespace ui {

void HyperlinkTextEvent::onEnable() {
    for (const auto& component : object()->components())
        if (const auto source = dynamic_cast<stage::LinkSource*>(component.get())) {
            // Kept so that onDisable leaves the very source joined here. Only the first source
            // found is listened to.
            m_listened = component;
            return source->linkClicked.add({this, &HyperlinkTextEvent::OnHyperlinkTextInfo});
        }
}

void HyperlinkTextEvent::onDisable() {
    // If no source was found, the cast gives null and nothing is removed.
    if (const auto source = dynamic_cast<stage::LinkSource*>(m_listened.get()))
        source->linkClicked.remove({this, &HyperlinkTextEvent::OnHyperlinkTextInfo});
    m_listened = {};
}

void HyperlinkTextEvent::OnHyperlinkTextInfo(const std::string& clicked) {
    // The source tells of each clicked link, so those other than this component's own are passed
    // over.
    if (clicked == link) linkEvent();
}

void TextColorEnum::setIdx(int index) {
    m_Idx = index;
    RefreshSprite();
}

void TextColorEnum::RefreshSprite() {
    // An index out of range is kept in m_Idx but changes nothing on screen: with three colours, 3
    // or -1 leaves the last one.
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

void UiResolutionAdaptor::onStart() {
    m_screen = stage::platform().screen.size();
    m_size = ownSize();
    m_image->rect().setAnchor({0.5f, 0.5f});
    const stage::Vector2 shown = m_image->sprite() ? m_image->sprite()->pixels().size() : stage::Vector2();
    // Here the picture's own size stands for the earlier screen, so a picture that already lies
    // the right way is kept. Without a picture one is loaded in any case.
    SwitchLandscapeAndPortrait({int(shown.x), int(shown.y)}, m_screen);
    UpdateRect();
}

void UiResolutionAdaptor::onUpdate() {
    const stage::Int2 screen = stage::platform().screen.size();
    const stage::Vector2 size = ownSize();
    if (screen == m_screen && size == m_size) return;
    // Hands over the old screen size while storing the new one, so a turn of the screen is noticed
    // once.
    SwitchLandscapeAndPortrait(std::exchange(m_screen, screen), screen);
    m_size = size;
    UpdateRect();
}

void UiResolutionAdaptor::SwitchLandscapeAndPortrait(stage::Int2 from, stage::Int2 to) {
    // A square counts as upright, and takes m_portrait.
    const auto lies = [](stage::Int2 size) { return size.y < size.x; };
    if (m_image->sprite() && lies(from) == lies(to)) return;
    if (const auto texture = stage::loadAsset<stage::Texture>(lies(to) ? m_landscape : m_portrait))
        m_image->setSprite(stage::makeAsset<stage::Sprite>(texture));
}

void UiResolutionAdaptor::UpdateRect() {
    if (!m_image->sprite()) return;
    // The scale below is reckoned from the picture's natural size, so that has to be restored
    // first.
    m_image->setNativeSize();
    const stage::Vector2 parts = m_size / m_image->rect().size();
    // The larger ratio covers the whole area and keeps the proportions: a picture of 400 by 400 in
    // 1000 by 500 gives 2.5 and 1.25, so it is shown at 1000 by 1000.
    const float scale = std::max(parts.x, parts.y);
    m_image->object()->setLocalScale({scale, scale, 0});
}

stage::Ref<UiConsoleWindow> UiConsoleWindow::instance() {
    struct Found {
        stage::Ref<UiConsoleWindow> window;
    };
    auto& window = stage::ofApp<Found>().window;
    // Searches only while no window is held, so later calls are cheap; a failed search is repeated
    // at the next call.
    if (!window) window = stage::findComponent<UiConsoleWindow>();
    return window;
}

void UiConsoleWindow::onStart() {
    const stage::Vector2 size = object()->component<stage::RectTransform>()->size();
    const stage::Int2 screen = stage::platform().screen.size();
    // Makes the window half as wide and half as high as the screen: 480 units on a screen of 1920
    // give a scale of 2, thus 960.
    object()->setLocalScale({0.5f * float(screen.x) / size.x, 0.5f * float(screen.y) / size.y, 0});
}

void UiConsoleWindow::updateLocalPosition(const stage::Vector3& delta) {
    object()->setLocalPosition(object()->localPosition() + delta);
}

} // namespace ui
