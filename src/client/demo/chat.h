// The phone's chat, over a running game: what others write is seen for a while, and whoever touches it answers. A
// button beside that of the game's menu opens it, too.
#pragma once
#include "stage/core/event.h"
#include "stage/ui/button.h"
#include "stage/ui/input_field.h"
#include "stage/ui/text.h"
#include <deque>

namespace client {

class Chat : public stage::Script {
public:
    stage::Event<const std::string&> written; // by the player

    // None: the player is in the hub. Lines go with their game; it says whether they have.
    bool offer(const std::string& game);
    void add(const std::string& line);

    bool isOpen() const { return m_field->object()->activeSelf(); }
    bool close(); // false when nobody saw it open
    stage::Ref<stage::Button> button() const { return m_button; }
    stage::Ref<stage::InputField> field() const { return m_field; }
    const std::string& text() const { return m_lines->text(); }

    void onWake() override;
    void onUpdate() override;

private:
    void addButton(const stage::Ref<stage::SceneObject>& parent);
    void addPanel(const stage::Ref<stage::SceneObject>& parent);
    void showLines();
    void open();
    void send(const std::string& text);

    std::string m_game;
    std::deque<std::string> m_last;
    double m_seenUntil = 0;
    float m_room = stage::infinity; // for the lines, in pixels

    stage::Ref<stage::SceneObject> m_canvas, m_safe, m_panel;
    stage::Ref<stage::Button> m_button;
    stage::Ref<stage::Text> m_lines;
    stage::Ref<stage::InputField> m_field;
};

} // namespace client
