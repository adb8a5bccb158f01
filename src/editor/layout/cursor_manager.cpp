/*
 * Puts an image in place of the platform's pointer. Of the two, use() shows one and hides the
 * other, and onUpdate() keeps the image at the pointer and hides it when the pointer leaves the
 * screen. While the editor is on, losing focus gives the platform's pointer back and regaining it
 * brings the image again.
 */
#include "editor/layout/cursor_manager.h"
#include "editor/layout/ui_editor_manager.h"
#include "stage/device/platform.h"
#include "stage/scene/resources.h"

namespace editor {

void CursorManager::onStart() {
    // The image lies under the pointer, so as a raycast target it would take the hits meant for
    // the handles and widgets below.
    image().setRaycastTarget(false);
    image().rect().setSizeDelta({32, 32});
    ResetCursor();
    use(UseCustomCursor);
}

void CursorManager::use(bool custom) {
    UseCustomCursor = custom;
    stage::platform().screen.pointerImage.shown = !custom;
    image().setEnabled(custom);
}

void CursorManager::onFocus(bool focused) {
    if (!UiEditorManager::isOn()) return;
    use(focused);
    ResetCursor(); // nothing is held any more
}

void CursorManager::SetCursorImage(const CursorLook& look) {
    image().setSprite(stage::loadAsset<stage::Sprite>(std::string("Textures/Ui/") + look.picture));
    image().rect().setPivot(look.hotSpot);
    object()->setLocalScale({look.mirror.x, look.mirror.y, 1});
}

void CursorManager::onUpdate() {
    if (!UseCustomCursor) return;
    const stage::Vector2 pointer = stage::platform().input.pointer();
    const stage::Int2 screen = stage::platform().screen.size();
    image().setEnabled(pointer.x >= 0 && pointer.y >= 0 && pointer.x <= float(screen.x) &&
                       pointer.y <= float(screen.y - 1));
    object()->setPosition({pointer.x, pointer.y, 0});
}

} // namespace editor
