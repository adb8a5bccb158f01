// What the canvases of the sandbox UI carry.
#pragma once
#include "foundation/sandbox_behaviour.h"
#include "stage/ui/canvas.h"
#include "stage/ui/graphic_raycaster.h"

namespace ui {

class UiRoot;

// Brings a canvas up to date each time that it is shown.
class UiCanvasImpl : public foundation::SandboxBehaviour {
public:
    enum SortingOrder { Normal = 0, Top = 10000 };

    stage::Ref<UiRoot> m_control; // the widget of the canvas

    void SandboxOnEnable() override;
};

using UiGraphicsRaycaster = stage::GraphicRaycaster;

} // namespace ui
