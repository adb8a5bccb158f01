/*
 * Keeps the list of selected widgets and passes changes on. A press is matched to a widget in
 * onLeftPress, judged in press(), and carried out by doSelect or doUnSelect, which tell the
 * widget, change the list and send its ids to the engine. The calls meant for the engine change
 * the list without sending it. Changes to the list set bDirty, and update() turns that into one
 * selectChangeAction a frame. Widgets can vanish at any call into the engine, so they are tested
 * again afterwards.
 */
#include "editor/layout/ui_select_manager.h"
#include "bindings/host_api/classes.h"
#include "editor/layout/ui_drag_operation.h"
#include "editor/layout/ui_editor_manager.h"
#include "settings/runtime_value.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"
#include "ui/sandbox/ui_canvas_impl.h"
#include "ui/sandbox/ui_runtime.h"

namespace editor {

using stage::Vector2;

namespace {

// Objects without a widget, like a button's label, belong to the one above them.
Widget widgetAbove(ui::Object object) {
    // Climbs until an object has a widget, and gives null if none up to the top has one.
    for (; object; object = object->parent())
        if (const auto widget = ui::UiRuntime::getControlFromGameObject(object)) return widget;
    return {};
}

// What holds all that is edited cannot be selected itself.
bool holdsAll(const Widget& widget) {
    // The binding is read without a test: press() has checked it before doSelect comes here.
    const auto& entity = widget->bindingObject();
    if (ui::UiRuntime::isUiRoot(entity)) return true;
    return entity.type() == engine::kType_cUiPanelObject && entity._sUiPanelComponent().api_getIsEditPanel();
}

void tell(const Widget& widget, bool selected) {
    if (!widget || !widget->hasBinding()) return;
    if (const auto component = widget->bindingObject()._sUiBaseComponent()) component.api_onObjectSelected(selected);
}

} // namespace

bool UiSelectManager::isSelectedObject(const Widget& widget) const {
    return std::ranges::find(m_selected, widget) != m_selected.end();
}

// Leaves out a widget that lies within another selected one. With a panel and its button selected,
// just the panel is returned; moving both would move the button twice.
Widgets UiSelectManager::movable() const {
    Widgets found;
    for (const Widget& widget : m_selected) {
        const auto carries = [&](const Widget& other) {
            return other && other != widget && widget->gameObject()->isWithin(*other->gameObject());
        };
        if (widget && std::ranges::none_of(m_selected, carries)) found.push_back(widget);
    }
    return found;
}

bool UiSelectManager::isEdited(const Widget& widget) const {
    if (!UiEditorManager::isOn() || !widget || !widget->hasBinding() || !widget->gameObject()->active()) return false;
    // Sharing the topmost canvas with the edited root is what makes a widget part of it.
    const auto* const root = stage::Canvas::rootOf(*widget->gameObject());
    return root && m_editor.CurEditUi && root == stage::Canvas::rootOf(*m_editor.CurEditUi->gameObject());
}

void UiSelectManager::select(const Widget& widget) {
    if (!isEdited(widget)) return;
    stage::log("select {0}", widget->gameObject()->name);
    m_selected = {widget};
    bDirty = true;
}

void UiSelectManager::forceMultiSelect(const Widget& widget) {
    // Edited or not is no question here; doSelect has asked isEdited before.
    if (!widget || !widget->gameObject()->active() || isSelectedObject(widget)) return;
    m_selected.push_back(widget);
    bDirty = true;
}

void UiSelectManager::ClearAllSelected() {
    // A change still waiting for update() is kept, and clearing an empty list is none. So update()
    // can call this each frame while the editor is off without setting off the action.
    bDirty |= !m_selected.empty();
    m_selected.clear();
}

// By the pointer

void UiSelectManager::onLeftPress(std::vector<stage::PointerHit>& hits) {
    Widgets below;
    for (const auto& hit : hits)
        if (const auto widget = ui::UiRuntime::getControlFromGameObject(hit.object)) below.push_back(widget);
    // A different stack of widgets starts the cycle anew; the same one goes on from where it was.
    if (below != m_curOverLapObjs) m_idxOfOverlapLists = -1;
    m_curOverLapObjs = below;
    if (hits.empty()) return;

    const bool pans = UiEditorManager::isOtherUiEditorLogicProcessing();
    const auto pressed = widgetAbove(hits[0].object);
    if (pressed && !pans) {
        press(pressed);
        if (pressed && isSelectedObject(pressed)) m_editor.frame->grab(); // the engine may take it away
    } else if (hits[0].object == m_editor.frame->object() && !pans) {
        // Between the selected ones may lie another.
        const auto other = hits.size() > 1 && below.size() <= 1 ? widgetAbove(hits[1].object) : nullptr;
        if (other && !isSelectedObject(other)) press(other);
    }
    // The engine's pages hear of it only where they are not edited, or shown as players see them. What lies above them,
    // as the editor's own frame does, hears of it alone.
    const bool reacts = settings::runtimeValue().isScreenUiShowMode || (pressed && !isEdited(pressed));
    // There is at least one hit here, so this can just shorten the list: to none if a widget was
    // pressed, else to the topmost.
    if (UiEditorManager::isOn() && (pans || !reacts)) hits.resize(pressed ? 0 : 1);
}

void UiSelectManager::press(const Widget& widget) {
    if (!widget || !widget->hasBinding()) return;
    // Counted before the widget is judged, to keep step with cycle(), which presses the one after
    // this index. The first press on a new stack leads from -1 to 0, and cycle() then takes number
    // 1.
    ++m_idxOfOverlapLists;
    if (!UiEditorManager::isOn()) {
        if (settings::runtimeValue().isRunning() || !widget->gameObject()->parent()->component<ui::UiCanvasImpl>())
            return;
        m_clicked = widget;
        m_clickedTime = stage::platform().clock.time;
    } else if (!isSelectedObject(widget)) {
        // A plain press on a selected widget changes nothing, so that several can be dragged
        // together. Control takes one out, but not the last.
        doSelect(widget);
    } else if (UiEditorManager::handleClickCtrl() && IsMultiSelected()) {
        doUnSelect(widget);
    }
}

void UiSelectManager::doSelect(const Widget& widget) {
    if (holdsAll(widget)) {
        tell(widget, true);
        return ClearAllSelected();
    }
    if (!isEdited(widget)) return;
    // The widget may be gone after this; both ways of selecting below test it again.
    tell(widget, true);
    if (UiEditorManager::handleClickCtrl())
        forceMultiSelect(widget);
    else
        select(widget);
    sendSelectionToSandbox();
}

void UiSelectManager::doUnSelect(const Widget& widget) {
    tell(widget, false);
    std::erase(m_selected, widget);
    bDirty = true;
    // These lines stay until hidden, and would outlast the selection they were drawn for.
    m_editor.lines->hideAlignment();
    sendSelectionToSandbox();
}

void UiSelectManager::cycle() {
    if (IsMultiSelected()) m_idxOfOverlapLists = -1;
    // After the last widget, or with an index that no longer fits, it starts again at the top.
    if (m_idxOfOverlapLists + 1 >= int(m_curOverLapObjs.size())) m_idxOfOverlapLists = -1;
    if (m_curOverLapObjs.size() > 1) press(m_curOverLapObjs[std::size_t(m_idxOfOverlapLists + 1)]);
}

void UiSelectManager::checkIsSelectAnyOne(Vector2 pointer) {
    const auto isHit = [&](const Widget& widget) { return widget && liesAt(widget, pointer); };
    if (m_selected.empty() || std::ranges::any_of(m_selected, isHit) || m_editor.frame->isHandling()) return;
    ClearAllSelected();
    sendSelectionToSandbox();
}

// The selection follows the band: a widget is in while all four corners lie within it, edges
// included, and drops out when one leaves. Just the changes are told, and the list is sent once at
// the end.
void UiSelectManager::updateBoxSelect(const stage::Rect& band) {
    bool changed = false;
    // A copy, because telling a widget may change the list during the loop.
    for (const Widget& widget : Widgets(m_editor.curEditUiObjectChildren)) {
        if (!isSeen(widget)) continue;
        const bool inside = std::ranges::all_of(cornersOnScreen(rectOf(widget)), [&](Vector2 corner) {
            return corner.x >= band.x && corner.y >= band.y && corner.x <= band.max().x && corner.y <= band.max().y;
        });
        if (inside == isSelectedObject(widget)) continue;
        tell(widget, inside);
        if (!widget) continue; // for what it was told
        stage::log("{0} {1}", inside ? "box select" : "box deselect", widget->gameObject()->name);
        if (inside)
            m_selected.push_back(widget);
        else
            std::erase(m_selected, widget);
        changed = bDirty = true;
    }
    if (changed) sendSelectionToSandbox();
}

// Each frame

void UiSelectManager::update() {
    reportClick();
    if (!UiEditorManager::isOn()) ClearAllSelected();
    if (std::erase(m_selected, nullptr)) {
        bDirty = true;
        sendSelectionToSandbox();
    }
    // Reset before the action runs, so a change made by a listener is kept for the next frame.
    if (!std::exchange(bDirty, false)) return;
    for (const Widget& widget : m_editor.curEditUiObjectChildren)
        m_editor.alignment->setUiDebugColor(widget,
                                            isSelectedObject(widget) ? stage::Color{1, 0, 0} : stage::Color::white);
    selectChangeAction();
}

// Waits a tenth of a second, and drops the click if the game runs or editing has begun by then.
// Another click in that time takes the place of the first and starts the wait anew.
void UiSelectManager::reportClick() {
    constexpr double delay = 0.1;
    if (!m_clicked || stage::platform().clock.time <= m_clickedTime + delay) return;
    int id = std::exchange(m_clicked, nullptr)->platformId();
    if (settings::runtimeValue().isRunning() || UiEditorManager::isOn()) return;
    engine::ssMirelApi::_instance().sendSelectUiObject(&id, 1);
}

void UiSelectManager::sendSelectionToSandbox() const {
    std::vector<int> ids;
    for (const Widget& widget : m_selected)
        if (isSeen(widget) && widget->hasBinding()) ids.push_back(widget->platformId());
    // The 0 at the end is not counted when something is selected: ids 5 and 9 go out as 5, 9, 0
    // with a count of 2. An empty selection sends the 0 with a count of 1, and one of which
    // nothing is seen has a count of 0.
    const int count = m_selected.empty() ? 1 : int(ids.size()); // nothing at all is a 0 of its own
    ids.push_back(0);
    engine::ssMirelApi::_instance().sendSelectUiObject(ids.data(), count);
}

} // namespace editor
