// The keyboard of the phone that this program plays. It lies over whatever the client shows, for as long as a field
// wants it, and keeps the fingers that write on it.
#pragma once
#include "stage/device/platform.h"
#include "stage/ui/button.h"
#include "stage/ui/input_field.h"
#include <map>

namespace client {

class Keyboard : public stage::Script {
public:
    // A key is named by what it writes, with small letters, or by one of these.
    static constexpr char32_t shift = U'⇧', erase = U'⌫', enter = U'↵', done = U'✓', letters = U'Ⓐ', signs = U'①',
                              moreSigns = U'②';
    stage::Ref<stage::Button> key(char32_t name) const; // none where there is no such key now

    bool isShown() const { return m_canvas->activeSelf(); }
    bool close(); // false when there was none

    void onWake() override;
    void onEnable() override;
    void onUpdate() override;
    void onDisable() override;

private:
    using Wish = stage::Services::Keyboard;
    using Rows = std::vector<std::u32string_view>;

    bool take(const stage::Touch& touch);
    stage::Ref<stage::SceneObject> at(stage::Vector2 point) const;
    void press(char32_t name);
    void showText();
    void showKeys(const Rows& rows);
    void showCapitals(bool capitals);
    void arrange();
    stage::Ref<stage::Button> addKey(char32_t name, const stage::Ref<stage::SceneObject>& parent);

    std::shared_ptr<Wish> m_wish; // that is served
    char32_t m_page = letters;    // by the key that opens it
    bool m_shift = false;

    stage::Ref<stage::SceneObject> m_canvas;
    stage::Ref<stage::RectTransform> m_safe, m_board, m_ground, m_keys;
    stage::Ref<stage::InputField> m_text; // what is being edited, where the field may be hidden
    Rows m_rows;                          // that are shown, like the next
    bool m_capitals = false;
    std::map<char32_t, stage::Ref<stage::Button>> m_buttons;
    std::map<int, stage::Ref<stage::SceneObject>> m_fingers; // what each has pressed
};

} // namespace client
