// Draws the pointer while the layout editor is on, so that it shows what a press will do.
#pragma once
#include "stage/scene/scene_object.h"
#include "stage/scene/script.h"
#include "stage/ui/image.h"

namespace editor {

struct CursorLook {
    const char* picture;
    stage::Vector2 hotSpot{0, 1}; // {0, 1} is the upper left corner
    stage::Vector2 mirror{1, 1};  // -1 turns the picture over
};

// On the picture itself.
class CursorManager : public stage::Script {
public:
    void SwitchOn() { use(true); }
    void SwitchOff() { use(false); }
    void SetCursorImage(const CursorLook& look);
    void ResetCursor() { SetCursorImage({"cursor_normal"}); }
    void SetCursorToPrepareDragCanvasMode() { SetCursorImage({"cursor_prepare_drag"}); }
    void SetCursorToDraggingCanvasMode() { SetCursorImage({"cursor_drag"}); }

    void onStart() override;
    void onUpdate() override;
    void onFocus(bool focused) override;

private:
    void use(bool custom);
    stage::Image& image() const { return *object()->component<stage::Image>(); }

    bool UseCustomCursor = false;
};

} // namespace editor
