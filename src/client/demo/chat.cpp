#include "client/demo/chat.h"
#include "app/screens/look.h"
#include "app/screens/player_hub_ui_manager.h"
#include "app/screens/text_localization.h"
#include "app/social/ui_menu.h"
#include "client/demo/phone_layers.h"
#include "client/demo/words.h"
#include "stage/device/platform.h"
#include "stage/scene/resources.h"
#include "stage/ui/event_system.h"

namespace client {

using namespace stage;
namespace look = app::look;

namespace {

constexpr float width = 620, spacing = 14;
constexpr int padding = 18;

} // namespace

void Chat::onWake() {
    m_canvas = addCanvas("Chat", layer::chat, object())->object();
    m_safe = look::safe(m_canvas);
    addButton(m_safe);
    addPanel(m_safe);
    m_canvas->setActive(false);
}

void Chat::addButton(const Ref<SceneObject>& parent) {
    constexpr float side = 96;
    const auto ground = look::plate("Open", parent, {0.1f, 0.12f, 0.16f, 0.6f}, side / 2);
    const auto icon = look::picture("Icon", ground->object(), side * 0.54f);
    icon->setSprite(loadAsset<Sprite>("Textures/Ui/Chat"));
    icon->setRaycastTarget(false);
    look::place(ground->rect(), {0, 1}, {0, -side}, {0, 1}, {side, 0});
    ground->rect().setPivot({0, 1});
    m_button = look::pressable(ground->object());
    m_button->clicked.add([this] { isOpen() ? void(close()) : open(); });
}

void Chat::addPanel(const Ref<SceneObject>& parent) {
    const auto ground = look::plate("Panel", parent, look::night, 24);
    look::place(ground->rect(), {0, 1}, {0, -1}, {0, 1}, {width, 0});
    ground->rect().setPivot({0, 1});
    m_panel = ground->object();
    look::arrange<VerticalLayout>(m_panel, padding, spacing);
    const auto touched = m_panel->add<Button>();
    touched->setTransition(Transition::none);
    touched->clicked.add([this] { open(); });

    m_lines = look::label("Lines", m_panel, 32, look::Weight::regular, look::paper, TextAnchor::upperLeft);
    m_field = look::inputField("Answer", m_panel);
    m_field->submitted.add({this, &Chat::send});
    app::localize(m_field->placeholder->object()->component<Text>(), [] { return say("Write something"); });
    m_field->object()->setActive(false);
}

void Chat::onUpdate() {
    if (!m_canvas->activeSelf()) return;
    m_safe->setActive(app::PlayerHubUiManager::Instance()->dialogBackActions.empty()); // it would lie over them
    m_panel->setActive(isOpen() || platform().clock.unscaledTime < m_seenUntil);
    const auto menu = app::UIMenu::instance();
    if (!menu) return;
    // Where the app has its own chat on phones that have none.
    const auto follow = [](const Ref<SceneObject>& mine, const Ref<SceneObject>& its) {
        mine->component<RectTransform>()->setAnchoredPosition(its->component<RectTransform>()->anchoredPosition());
        mine->setLocalScale(its->localScale());
    };
    follow(m_button->object(), menu->chatPanelButton->object());
    follow(m_panel, menu->messagePreview);

    constexpr float margin = 24;
    const float field = m_field->object()->component<LayoutElement>()->values().preferredHeight;
    const float top = m_panel->component<RectTransform>()->anchoredPosition().y;
    const float height = (m_safe->component<RectTransform>()->size().y + top - margin) / m_panel->localScale().y;
    const float room = (height - 2 * padding - spacing - field) * m_lines->pixelsPerUnit();
    if (std::exchange(m_room, room) != room) showLines();
}

bool Chat::offer(const std::string& game) {
    if (std::exchange(m_game, game) == game) return false;
    close();
    m_last.clear();
    showLines();
    m_field->setText("");
    m_canvas->setActive(!game.empty());
    onUpdate(); // also for the first picture of a game, which may stand for seconds
    return true;
}

void Chat::add(const std::string& line) {
    constexpr double seen = 10;
    constexpr std::size_t most = 6;
    m_last.push_back(line);
    if (m_last.size() > most) m_last.pop_front();
    showLines();
    m_seenUntil = platform().clock.unscaledTime + seen;
}

// As many as there is room for above the field: the oldest make way.
void Chat::showLines() {
    std::string all;
    for (const std::string& each : m_last) all += (all.empty() ? "" : "\n") + each;
    const std::u32string letters = codePoints(all);
    const auto lines =
        layOut(letters, m_lines->settings(), {0, 0, width - 2 * padding, 0}, m_lines->pixelsPerUnit()).lines;
    const auto fits = [&](const TextLine& line) {
        return line.top - lines.back().top + float(lines.back().height) <= m_room;
    };
    const auto first = std::find_if(lines.begin(), std::prev(lines.end()), fits);
    m_lines->setText(toUtf8(std::u32string_view(letters).substr(std::size_t(first->start))));
}

void Chat::open() {
    if (isOpen()) return;
    m_field->object()->setActive(true);
    m_panel->setActive(true);
    if (const auto events = EventSystem::current()) events->select(m_field->object());
}

bool Chat::close() {
    const bool wasSeen = m_field->object()->active(); // not below a dialog, which closes by itself
    m_field->object()->setActive(false);
    m_seenUntil = 0;
    return wasSeen;
}

// He may have more to say.
void Chat::send(const std::string& text) {
    m_field->setText("");
    m_field->beginEdit();
    if (!trimmed(text).empty()) written(std::string(trimmed(text)));
}

} // namespace client
