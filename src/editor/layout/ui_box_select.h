// A band that the creator draws from an empty place: it selects all that lies in it.
#pragma once
#include "stage/core/maths.h"
#include <optional>

namespace editor {

class UiEditorManager;

class UiBoxSelect {
public:
    explicit UiBoxSelect(UiEditorManager& editor) : m_editor(editor) {}

    bool UserIsDragging() const { return m_userIsDragging; }
    void update();
    void end() {
        m_userIsDragging = false;
        MouseDragStart.reset();
    }

private:
    // What makes a press a band: this long in seconds, or this far in pixels on one axis.
    static constexpr float TimeLimitBeforeDeclareDrag = 1, clickDragZone = 1.3f;

    UiEditorManager& m_editor;
    bool m_userIsDragging = false;
    std::optional<stage::Vector2> MouseDragStart; // none: the button was pressed for something else
    double m_pressTime = 0;
};

} // namespace editor
