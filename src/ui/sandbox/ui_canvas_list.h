// The canvases of games. Those on the screen follow its size, and lie above each other as the engine orders them.
#pragma once
#include "ui/sandbox/ui_base.h"

namespace ui {

class UiRoot;

class UiCanvasList {
public:
    bool m_isCanvasSortOrderDirty = false;

    void add(const stage::Ref<UiRoot>& root);
    void update();
    // In order of adding; also those in the world.
    const std::vector<stage::Ref<UiRoot>>& roots() const { return m_canvasList; }

private:
    void updateScreenCanvasSortingOrder() const;

    std::vector<stage::Ref<UiRoot>> m_canvasList; // a released one leaves with the next update
};

} // namespace ui
