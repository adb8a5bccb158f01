#include "editor/layout/ui_box_select.h"
#include "editor/layout/ui_editor_manager.h"
#include "stage/device/platform.h"

namespace editor {

using stage::Key;
using stage::Vector2;

void UiBoxSelect::update() {
    const stage::Input& input = stage::platform().input;
    const double now = stage::platform().clock.time;
    const Vector2 pointer = input.pointer();
    m_editor.lines->hideBand();
    const bool guided = input.held(Key::leftButton) || input.wentUp(Key::leftButton);
    if (UiEditorManager::isOtherUiEditorLogicProcessing() || !guided) return end();
    if (input.wentDown(Key::leftButton)) {
        MouseDragStart = pointer;
        m_pressTime = now;
        if (!UiEditorManager::handleClickCtrl()) m_editor.selection->checkIsSelectAnyOne(pointer);
    } else if (MouseDragStart && !m_userIsDragging && m_editor.selection->SelectedCount() == 0) {
        const Vector2 way = pointer - *MouseDragStart;
        m_userIsDragging = now - m_pressTime >= TimeLimitBeforeDeclareDrag ||
                           std::max(std::abs(way.x), std::abs(way.y)) > clickDragZone;
    }
    if (m_userIsDragging) {
        const Vector2 low = min(*MouseDragStart, pointer), size = max(*MouseDragStart, pointer) - low;
        const stage::Rect band{low.x, low.y, size.x, size.y};
        m_editor.lines->drawBand(band);
        m_editor.selection->updateBoxSelect(band);
    }
    if (!input.held(Key::leftButton)) end();
}

} // namespace editor
