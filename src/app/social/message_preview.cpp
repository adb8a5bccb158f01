/*
 * Shows incoming chat lines in an area over the game and lets the player scroll back in them for a
 * while. AddNewMessage copies the prefab line, sizes it and keeps the running count and height,
 * from which fitContent sizes the content and the area. SetSelected switches between idle and
 * reading: a tap on the area starts reading, and the time limit or a tap on the mask ends it.
 * addMessagePreview builds the whole tree and hands its parts to the script.
 */
#include "app/social/message_preview.h"
#include "app/screens/look.h"
#include "app/social/ui_menu.h"
#include "stage/device/platform.h"
#include "stage/scene/copy.h"
#include "stage/scene/scenes.h"
#include "stage/ui/mask.h"
#include "ui/small_scripts.h"

namespace app {

using stage::Axis;
using stage::RectTransform;
using stage::Ref;

namespace {

constexpr float width = 620, height = 250, margin = 14, gap = 10; // a line keeps the gap to the next one

} // namespace

Ref<MessagePreview> MessagePreview::instance() { return stage::findComponent<MessagePreview>(true); }

// Width first, because the preferred height follows from the width the text may fill. With 530
// allowed, a text that wants 700 is wrapped at 530, and the item becomes 558 wide, 14 more on each
// side, and 10 higher than its text.
void MessageItem::RearrangeSize(float widest) {
    RectTransform& text = m_text->rect();
    text.setSize(Axis::horizontal, std::min(m_text->preferredWidth(), widest));
    text.setSize(Axis::vertical, m_text->preferredHeight());
    object()->component<RectTransform>()->setSizeDelta(text.size() + stage::Vector2{2 * margin, gap});
}

void MessagePreview::onWake() {
    m_previewArea->component<stage::Button>()->clicked.add({this, &MessagePreview::OnAreaClicked});
    m_screenMaskButton->component<stage::Button>()->clicked.add({this, &MessagePreview::OnScreenMaskButtonClicked});
}
void MessagePreview::onStart() {
    m_scrollView->horizontal = false;
    SetSelected(m_isTiming);
}
// Clearing m_isActive lets the first message of the next game open the area again.
void MessagePreview::onDisable() {
    ClearMessages();
    SetSelected(false);
    ShowPreviewArea(m_isActive = false);
    if (const auto menu = UIMenu::instance()) menu->foldChat(false);
}

void MessagePreview::ShowPreviewArea(bool shown) {
    m_previewArea->setActive(shown);
    if (const auto menu = UIMenu::instance(); menu && shown) menu->foldChat(false);
}

void MessagePreview::SetSelected(bool selected) {
    m_isTiming = selected;
    m_background->setActive(selected);
    m_screenMaskButton->setActive(selected);
    m_scrollView->vertical = selected;
    m_handle->setColor({1, 1, 1, selected ? 1.f : 0.f});
}

void MessagePreview::OnAreaClicked() {
    SetSelected(true);
    m_lastClickTime = stage::platform().clock.time;
}
void MessagePreview::onUpdate() {
    if (m_isTiming && stage::platform().clock.time - m_lastClickTime >= secondsSelected) SetSelected(false);
}

// m_isActive stays true, so further messages are added out of sight and do not bring the area
// back.
void MessagePreview::OnHideButtonClicked() {
    SetSelected(false);
    ShowPreviewArea(false);
    if (const auto menu = UIMenu::instance()) menu->foldChat(true);
}

void MessagePreview::AddNewMessage(const std::string&, const std::string& content, int, bool) {
    if (!std::exchange(m_isActive, true)) ShowPreviewArea(true);
    // The prefab is inactive, and so is its copy; text and size are set before Initialize shows
    // it.
    const auto line = stage::copy(m_messagePrefab->object(), m_content)->component<MessageItem>();
    line->m_text->setText(content);
    // For a content 620 wide this allows 0.9 * 620 - 28 = 530 for the text.
    line->RearrangeSize(0.9f * m_content->component<RectTransform>()->size().x - 2 * margin);
    line->Initialize();
    m_currentHeight += line->getHeight();
    // The height of the oldest line must be taken off before the line goes, or m_currentHeight
    // would no longer be the sum of those left. The 51st message drops one line, back to 50.
    for (++m_currentMessages; m_currentMessages > mostMessages; --m_currentMessages) {
        const auto oldest = m_content->child(0);
        m_currentHeight -= oldest->component<MessageItem>()->getHeight();
        stage::destroy(oldest);
    }
    fitContent();
    m_scrollView->setPosition(Axis::vertical, 0);
}

void MessagePreview::ClearMessages() {
    for (const auto& line : m_content->children()) stage::destroy(line);
    m_currentMessages = 0;
    m_currentHeight = 0;
    fitContent();
}
// The content is as high as its lines together, the area no higher than 250: lines adding up to
// 138 show whole, while of 460 the area shows 250 and the rest is reached by scrolling.
void MessagePreview::fitContent() {
    m_content->component<RectTransform>()->setSize(Axis::vertical, m_currentHeight);
    m_previewArea->component<RectTransform>()->setSize(Axis::vertical, std::min(m_currentHeight, height));
}

// How it looks

namespace {

using namespace look;

Ref<MessageItem> addLine(const Ref<SceneObject>& depot) {
    const auto object = part("Line", depot);
    object->setActive(false);
    const auto line = object->add<MessageItem>();
    const auto ground = plate("Ground", object, {0.04f, 0.06f, 0.12f, 0.62f}, 20);
    // The ground leaves the lowest 10 of the line free as the gap, and the text moves up by 5 to
    // stand in the middle of the ground.
    place(ground->rect(), {0, 0}, {0, gap}, {1, 1}, {});
    line->m_text = label("Text", object, 30, Weight::regular, paper, stage::TextAnchor::middleLeft);
    line->m_text->rect().setAnchoredPosition({0, gap / 2});
    return line;
}

} // namespace

Ref<SceneObject> addMessagePreview(const Ref<SceneObject>& parent) {
    const auto root = part("MessagePreview", parent);
    auto& rect = *root->component<RectTransform>();
    rect.setAnchor({0, 1});
    rect.setPivot({0, 1});
    rect.setSizeDelta({width, height});
    // Inactive before the script is added, so onWake does not run until the parts it reads are in
    // place.
    root->setActive(false);
    const auto preview = root->add<MessagePreview>();

    // Covers the screen, wherever the preview stands.
    preview->m_screenMaskButton = part("Mask", root);
    preview->m_screenMaskButton->component<RectTransform>()->setSizeDelta({9000, 9000});
    preview->m_screenMaskButton->add<stage::Image>()->setColor({1, 1, 1, 0});
    preview->m_screenMaskButton->add<ui::ProtectUIPenetrate>();
    preview->m_screenMaskButton->add<stage::Button>();

    preview->m_previewArea = part("Area", root); // feels the finger where its lines or its ground are
    const auto area = preview->m_previewArea->component<RectTransform>();
    area->setPivot({0, 1});
    place(*area, {0, 1}, {}, {1, 1}, {});
    preview->m_previewArea->add<stage::RectMask>();
    preview->m_previewArea->add<stage::Button>();
    const auto ground = plate("Background", preview->m_previewArea, {0.04f, 0.06f, 0.12f, 0.35f}, 24);
    ground->rect().stretch();
    preview->m_background = ground->object();

    preview->m_content = part("Content", preview->m_previewArea);
    const auto content = preview->m_content->component<RectTransform>();
    content->setAnchorMin({0, 0});
    content->setAnchorMax({1, 0});
    content->setPivot({0, 0});
    content->setSizeDelta({});
    const auto lines = preview->m_content->add<stage::VerticalLayout>();
    // The layout only stacks the lines; their sizes stay as RearrangeSize set them, which the
    // summed heights rely on.
    lines->set(&stage::LineLayoutValues::childControlWidth, false);
    lines->set(&stage::LineLayoutValues::childControlHeight, false);
    lines->set(&stage::LineLayoutValues::childForceExpandWidth, false);
    lines->set(&stage::LineLayoutValues::childForceExpandHeight, false);
    preview->m_scrollView = preview->m_previewArea->add<stage::ScrollView>();
    preview->m_scrollView->content = content;

    const auto handle = plate("Handle", preview->m_previewArea, {1, 1, 1, 0}, 3);
    place(handle->rect(), {1, 0.3f}, {-12, 0}, {1, 0.7f}, {-6, 0});
    handle->setRaycastTarget(false);
    preview->m_handle = handle;

    const auto depot = part("Depot", root);
    depot->setActive(false);
    preview->m_messagePrefab = addLine(depot);
    preview->m_previewArea->setActive(false);
    return root;
}

} // namespace app
