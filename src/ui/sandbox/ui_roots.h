// The roots of all trees of widgets, each with a canvas: on the screen, or on a plane in the world.
#pragma once
#include "ui/sandbox/ui_factory.h"

namespace ui {

class UiRoot : public UiBase {
public:
    // Its canvas, as the engine wants it now.
    virtual void doUpdateCanvas() = 0;

protected:
    void onInit() override;
    void onUpdate() override { doUpdateCanvas(); }
    // Archetypes are edited in a space of their own.
    void updateLayer(bool inArchetypeSpace) const { m_gameObject->layer = inArchetypeSpace ? 1 : 0; }
};

class UiScreen : public UiRoot {
public:
    // A panel as large as what games may use of the screen.
    Object rootObject() const override { return m_panelObject; }
    // Where it lies among the others: the engine's order, and for equal ones that of their tree.
    std::pair<int, int> orders() const {
        return {m_uiBaseComponent.api_getOrder(), m_uiBaseComponent.api_getOrderInHierarchy()};
    }
    void updateScaleAndSize();
    void doUpdateCanvas() override;

protected:
    void onInit() override;
    const PropertyHandlers& handlers() const override;

private:
    Object m_panelObject;
    engine::sUiScreenUiComponent m_screenComp;
};

class UiSurface : public UiRoot {
public:
    void doUpdateCanvas() override;

protected:
    void onInit() override;
    const PropertyHandlers& handlers() const override;

private:
    engine::sUiSurfaceUiComponent m_surfaceComp;
};

struct cUiScreenFactory : UiFactory<UiScreen, engine::kType_cUiScreenUiObject> {
    cUiScreenFactory() : UiFactory("ScreenGUI") {}
};
struct cUiSurfaceUiObjectFactory : UiFactory<UiSurface, engine::kType_cUiSurfaceUiObject> {
    cUiSurfaceUiObjectFactory() : UiFactory("SurfaceGUI") {}
};

} // namespace ui
