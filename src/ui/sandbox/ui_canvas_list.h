// The canvases of games on the screen. They follow its size, and lie above each other as the engine orders them.
#pragma once
#include "ui/sandbox/ui_base.h"

namespace ui {

class UiScreen;

class UiCanvasList {
public:
    bool m_isCanvasSortOrderDirty = false;

    void add(const stage::Ref<UiScreen>& screen);
    void update();

private:
    void updateScreenCanvasSortingOrder() const;

    std::vector<stage::Ref<UiScreen>> m_canvasList; // a released one leaves with the next update
};

} // namespace ui
