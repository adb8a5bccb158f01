/*
 * Fits the canvases at the roots of widget trees to the screen or to a plane in the world.
 * Initialising a root links its canvas component back to it and enters it in the runtime's canvas
 * list; from then on a full update and the enabling of the canvas both lead to doUpdateCanvas. A
 * screen root answers with the size, place and scale of its panel, a surface root with world
 * scale, size, sorting order and depth test.
 */
#include "ui/sandbox/ui_roots.h"
#include "settings/runtime_value.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"
#include "ui/notch_screen_manager.h"
#include "ui/sandbox/ui_canvas_impl.h"
#include "ui/sandbox/ui_runtime.h"

namespace ui {

using engine::convert;
using stage::Vector2;

void UiRoot::onInit() {
    m_gameObject->component<UiCanvasImpl>()->m_control = this;
    UiRuntime::Instance()->m_canvasList.add(this);
}

void UiCanvasImpl::SandboxOnEnable() {
    // Without a widget, or with one whose binding is not valid, there is nothing to read, so the
    // canvas stays as it is until the next update.
    if (m_control && m_control->isBindingValid()) m_control->doUpdateCanvas();
}

// On the screen

void UiScreen::onInit() {
    UiRoot::onInit();
    m_screenComp = m_bindingObject._sUiScreenUiComponent();
    m_panelObject = m_gameObject->child(0);
    m_panelObject->name = m_gameObject->name;
}

void UiScreen::doUpdateCanvas() {
    if (!m_screenComp) return;
    updateLayer(m_screenComp.api_getInArchetypeSpace());
    updateScaleAndSize();
}

void UiScreen::updateScaleAndSize() {
    if (!m_screenComp) return;
    const stage::Int2 pixels = stage::platform().screen.size();
    const float scale = UiRuntime::Instance()->getScreenScale();
    const bool edited = settings::runtimeValue().isUiEditorMode; // then the editor puts it where it wants
    Vector2 low, high;                                           // what the notch takes
    if (!edited && m_screenComp._shapedScreenAdaptation() != engine::eShapedScreenAdaptation::kNone) {
        const auto notch = NotchScreenManager::Instance();
        low = notch->SceenNotchMin() * stage::platform().screen.scale();
        high = notch->SceenNotchMax() * stage::platform().screen.scale();
    }
    const auto panel = m_panelObject->component<stage::RectTransform>();
    // The panel's own scale multiplies its size again, so the size is divided by it, while the
    // position stays in pixels. For an upright game on 1080 x 2340 pixels the scale is 1.08; a
    // notch of 90 pixels at the high end leaves 2250, so the panel becomes 1000 x 2083.3 units and
    // moves by -45.
    panel->setSizeDelta((Vector2{float(pixels.x), float(pixels.y)} - low - high) / scale);
    if (!edited) panel->setAnchoredPosition((low - high) / 2);
    const float shown = edited ? scale * m_screenComp.api_getScale() : scale;
    m_panelObject->setLocalScale({shown, shown, 0});
}

const PropertyHandlers& UiScreen::handlers() const {
    static const auto all = UiBase::handlers().with<UiScreen>({
        {{"m_screenUiSize", "m_shapedScreenAdaptation"}, &UiScreen::updateScaleAndSize},
    });
    return all;
}

// In the world

void UiSurface::onInit() {
    UiRoot::onInit();
    m_surfaceComp = m_bindingObject._sUiSurfaceUiComponent();
    if (!m_surfaceComp) stage::logError("Surface Component Null");
}

void UiSurface::doUpdateCanvas() {
    if (!m_surfaceComp) return;
    constexpr float unit = 0.004f; // of the world
    m_gameObject->setLocalScale({unit, unit, unit});
    m_rectTransform->setSizeDelta(convert(m_surfaceComp.api_getSize()));
    m_gameObject->component<stage::Canvas>()->setSortingOrder(m_surfaceComp._alwaysOnTop() ? UiCanvasImpl::Top
                                                                                           : UiCanvasImpl::Normal);
    updateLayer(m_surfaceComp.api_getInArchetypeSpace());
    updateMaterialDepthTest();
}

const PropertyHandlers& UiSurface::handlers() const {
    static const auto all = UiBase::handlers().with<UiSurface>({
        {{"m_size", "m_alwaysOnTop"}, &UiSurface::doUpdateCanvas},
        {{"m_billboard", "m_minSize", "m_maxSize", "m_disappearDistance", "m_originSize"}, [](UiSurface&) {}},
    });
    return all;
}

} // namespace ui
