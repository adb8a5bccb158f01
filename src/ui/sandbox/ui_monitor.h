// Shows a copy of a thing of the world, live and alone.
#pragma once
#include "ui/sandbox/ui_camera_view.h"

namespace ui {

class UiMonitor : public UiCameraView {
public:
    void onDestory() override;

protected:
    void onInit() override;
    void onUpdate() override;
    std::vector<Object> shownObjects() override { return {m_meshObj}; }
    void frameUpdate() override;

private:
    // False when it is not shown in the world.
    bool copyMesh(const engine::sGuid& guid);

    engine::sUiMonitorComponent m_uiMonitorComponent;
    Object m_meshObj; // the copy
    bool m_outdated = false;
};

struct cUiMonitorFactory : UiFactory<UiMonitor, engine::kType_cUiMonitorObject> {
    cUiMonitorFactory() : UiFactory("Monitor") {}
};

} // namespace ui
