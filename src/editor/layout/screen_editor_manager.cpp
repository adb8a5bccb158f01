/*
 * Shows the roots of a game's UI in a way that suits editing one of them. Each update first takes
 * in the creator's dragging, then goes through the roots, asks the engine which is edited, and
 * lifts its mask, zoom and place out of the ordinary. For one on the screen, four bands darken
 * what lies round it. Panels are edited alone: showOnlyThisBranch() hides their surroundings and
 * remembers them, and showHidden() or leave() brings them back.
 */
#include "editor/layout/screen_editor_manager.h"
#include "bindings/scene/classes.h"
#include "editor/layout/cursor_manager.h"
#include "editor/layout/surface_move_camera.h"
#include "editor/layout/ui_editor_manager.h"
#include "settings/runtime_value.h"
#include "stage/device/platform.h"
#include "stage/ui/control_factory.h"
#include "stage/ui/mask.h"
#include "ui/sandbox/ui_canvas_impl.h"
#include "ui/sandbox/ui_runtime.h"

namespace editor {

using stage::Key;
using stage::Vector2;

namespace {

const std::vector<stage::Ref<ui::UiRoot>>& roots() { return ui::UiRuntime::Instance()->m_canvasList.roots(); }

} // namespace

ScreenEditorManager::ScreenEditorManager(UiEditorManager& editor) : m_editor(editor) {
    const auto ground = ui::UiRuntime::Instance()->DefaultCanvs->object();
    const auto plain = [&](const char* name, const stage::Ref<stage::Image>& image, const stage::Color& color) {
        image->object()->name = name;
        image->setSprite(nullptr);
        image->setColor(color);
        return &image->rect();
    };
    m_defaultPanel = plain("DefaultPanel", makePanel(ground), m_editor.lines->DefaultPanelColor)->object();
    const char* const names[] = {"TopImage", "BottomImage", "LeftImage", "RightImage"};
    for (std::size_t i = 0; i < m_bands.size(); ++i) {
        m_bands[i] = plain(names[i], stage::makeImage(m_defaultPanel), m_editor.lines->DefaultPanelColor);
        // Anchor and pivot both at the lower left let setBlackBackground() use plain coordinates
        // from that corner as position and size.
        m_bands[i]->setAnchor({});
        m_bands[i]->setPivot({});
    }
}

void ScreenEditorManager::setRectMask(const ui::UiBase& root, bool cuts) {
    if (const auto mask = root.gameObject()->component<stage::RectMask>()) mask->setEnabled(cuts);
}

void ScreenEditorManager::update() {
    m_defaultPanel->setActive(m_editor.IsEditingScreenUi);
    // Goes before the roots, so that showScreen() already uses the position dragged to in this
    // step.
    dealCanvasPosition();
    for (const auto& root : roots()) {
        if (!root || !root->hasBinding()) continue;
        if (const auto screen = root.as<ui::UiScreen>())
            showScreen(*screen);
        else if (const auto surface = root.as<ui::UiSurface>())
            showSurface(*surface);
    }
}

void ScreenEditorManager::showScreen(ui::UiScreen& screen) {
    const auto component = screen.bindingObject()._sUiScreenUiComponent();
    const auto panel = screen.rootObject()->component<stage::RectTransform>();
    const bool edited = component && component.api_getIsCurEditUiRootChild();
    setRectMask(screen, !edited);
    // Roots that are not edited go back to zero each time, so one that was moved while edited does
    // not stay displaced.
    panel->setAnchoredPosition(edited ? m_editor.CurEditUiLocalPosition : Vector2());
    if (!edited) return;
    m_editor.CurEditUiScale = component.api_getScale();
    // Measured after the position is set, or the bands would lag behind the canvas by one step.
    const Vector2 low = onScreen(*panel, {0, 0}), high = onScreen(*panel, {1, 1});
    setBlackBackground({low.x, low.y, high.x - low.x, high.y - low.y});
}

void ScreenEditorManager::showSurface(ui::UiSurface& surface) {
    const auto component = surface.bindingObject()._sUiSurfaceUiComponent();
    const bool edited = component && component.api_getIsCurEditUiRootChild();
    setRectMask(surface, !edited);
    const auto canvas = surface.gameObject()->component<stage::Canvas>();
    const bool onTop = edited || (component && component._alwaysOnTop());
    const int order = onTop ? ui::UiCanvasImpl::Top : ui::UiCanvasImpl::Normal;
    // The order and the material's depth test change together, and just when needed, as this runs
    // for each surface at every update.
    if (canvas->sortingOrder() != order) {
        canvas->setSortingOrder(order);
        surface.updateMaterialDepthTest();
    }
    if (!edited) return;
    m_editor.CurEditUiScale = component.api_getScale();
    m_editor.camera->updateScale(surface.gameObject(), m_editor.CurEditUiScale);
}

// Climbs from the panel to the top. At each widget on the way it hides the children that are
// widgets, except the branch it came from, and then goes on with that widget as the branch.
void ScreenEditorManager::showOnlyThisBranch(const ui::Object& panel) {
    ui::Object branch = panel;
    for (ui::Object above = panel->parent(); above; above = above->parent()) {
        const auto widget = ui::UiRuntime::getControlFromGameObject(above);
        if (!widget) continue;
        for (const auto& child : widget->rootObject()->children()) {
            const auto other = child == branch ? nullptr : ui::UiRuntime::getControlFromGameObject(child);
            // Those already hidden are not recorded, so showHidden() does not bring up what was
            // hidden before.
            if (!other || !child->activeSelf()) continue;
            child->setActive(false);
            m_hidden.push_back(other);
        }
        branch->setActive(true);
        branch = above;
    }
    branch->setActive(true);
}

// The engine may have hidden some of them meanwhile.
void ScreenEditorManager::showHidden() {
    // The list is emptied as it is taken, so a second call does nothing and new entries start from
    // a clean list.
    for (const Widget& widget : std::exchange(m_hidden, {})) {
        if (!widget || !widget->hasBinding()) continue;
        const auto data = widget->bindingObject()._sObjectDataComponent();
        // Without a data component there is nobody to ask, and the widget is shown.
        widget->gameObject()->setActive(!data || data._active());
    }
}

// What was hidden comes back first; then the canvases are updated and the masks cut again, undoing
// what update() changed for the edited root.
void ScreenEditorManager::leave() {
    showHidden();
    for (const auto& root : roots()) {
        if (!root || !root->hasBinding()) continue;
        root->doUpdateCanvas();
        setRectMask(*root, true);
        constexpr int archetypes = 1; // the layer of what is edited in a space of its own
        if (root->gameObject()->layer == archetypes) root->gameObject()->setActive(false);
    }
}

void ScreenEditorManager::setBlackBackground(const stage::Rect& edited) {
    const stage::Int2 pixels = settings::RuntimeValue::ScreenSize();
    const Vector2 screen{float(pixels.x), float(pixels.y)};
    // The edited rectangle may reach beyond the screen when zoomed or dragged. Held within it, no
    // band gets a negative size, and if it lies wholly outside, the bands cover the whole screen.
    const Vector2 low = min(max(edited.min(), {}), screen), high = min(max(edited.max(), {}), screen);
    const auto cover = [](stage::RectTransform& band, Vector2 from, Vector2 to) {
        band.setAnchoredPosition(from);
        band.setSizeDelta(to - from);
    };
    // Top and bottom take the full width, left and right just the height between, so none overlap.
    // On a 1000 by 600 screen with 200 to 800 by 100 to 500 edited, the top band runs from {0,
    // 500} to {1000, 600} and the left one from {0, 100} to {200, 500}.
    cover(*m_bands[0], {0, high.y}, screen);
    cover(*m_bands[1], {}, {screen.x, low.y});
    cover(*m_bands[2], {0, low.y}, {low.x, high.y});
    cover(*m_bands[3], {high.x, low.y}, {screen.x, high.y});
}

// By the middle button, or by the left one while Space is held.
void ScreenEditorManager::dealCanvasPosition() {
    const stage::Input& input = stage::platform().input;
    const bool space = input.held(Key::space);
    if (input.drags(Key::middleButton) || (space && input.drags(Key::leftButton))) {
        const Vector2 way = input.pointerMovement();
        // The canvas on the screen is moved itself and follows the pointer; in the world the
        // camera's call gets the opposite way.
        if (m_editor.IsEditingScreenUi)
            m_editor.CurEditUiLocalPosition += way;
        else if (m_editor.CurEditUi)
            m_editor.camera->updateSurfacePosition(m_editor.CurEditUi->gameObject(), -way);
    }
    // Asks for held rather than dragged, so that the cursor does not depend on movement.
    if (input.held(Key::middleButton) || (space && input.held(Key::leftButton))) {
        m_editor.cursor->SetCursorToDraggingCanvasMode();
    } else if (space) {
        // Space alone announces that a press of the left button would now drag the canvas.
        m_editor.cursor->SetCursorToPrepareDragCanvasMode();
    } else if (input.wentUp(Key::middleButton) || input.wentUp(Key::space)) {
        // Reset just in the step of the release; doing so at every update would wipe out the
        // cursors that the frame's handles set.
        m_editor.cursor->ResetCursor();
    }
}

} // namespace editor
