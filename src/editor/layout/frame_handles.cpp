// The frame's handles: what they look like, and what a drag from there does.
#include "editor/layout/ui_drag_operation.h"
#include "editor/layout/ui_editor_manager.h"
#include "stage/scene/resources.h"
#include "stage/ui/control_factory.h"

namespace editor {

using enum MouseDragMode;
using stage::Axis;
using stage::RectTransform;
using stage::Vector2;

namespace {

// side holds -1, 0 or 1 for each axis, counted from the middle of the frame. A 0 means that the
// handle runs along that axis instead of sitting at one end of it.
struct Handle {
    const char* name;
    MouseDragMode mode;
    Vector2 side;
    CursorLook look;
};

constexpr Vector2 middle{0.5f, 0.5f};
constexpr CursorLook across{"cursor_ew", middle}, upright{"cursor_ns", middle}, rising{"cursor_nesw", middle},
    falling{"cursor_nwse", middle};
// The later ones lie above. Turning begins outside the corners, resizing at them.
constexpr Handle handles[] = {
    {"rot_top_left", DragRotate, {-1, 1}, {"cursor_rotate", middle, {-1, -1}}},
    {"rot_top_right", DragRotate, {1, 1}, {"cursor_rotate", middle, {1, -1}}},
    {"rot_bottom_left", DragRotate, {-1, -1}, {"cursor_rotate", middle, {-1, 1}}},
    {"rot_bottom", DragRotate, {1, -1}, {"cursor_rotate", middle}},
    {"topLeft", DragResize, {-1, 1}, falling},
    {"top", DragResize, {0, 1}, upright},
    {"topRight", DragResize, {1, 1}, rising},
    {"left", DragResize, {-1, 0}, across},
    {"right", DragResize, {1, 0}, across},
    {"bottomLeft", DragResize, {-1, -1}, rising},
    {"bottom", DragResize, {0, -1}, upright},
    {"bottomRight", DragResize, {1, -1}, falling},
};

// Without a picture the image is clear but catches the pointer, which makes it a bare hit area.
// With one it is seen and lets the pointer through, so a sign drawn on a handle does not block it.
stage::Ref<stage::Image> addImage(const char* name, const ui::Object& parent, const char* picture, float size) {
    const auto image = stage::makeImage(parent);
    image->object()->name = name;
    if (picture) image->setSprite(stage::loadAsset<stage::Sprite>(std::string("Textures/Ui/") + picture));
    image->setColor(picture ? stage::Color::white : stage::Color::clear);
    image->setRaycastTarget(!picture);
    image->rect().setSizeDelta({size, size});
    return image;
}

// Equal min and max pin the rectangle to a point, different ones stretch it. The position is
// cleared last, so that it counts from the new anchors.
void anchorAt(RectTransform& rect, Vector2 min, Vector2 max) {
    rect.setAnchorMin(min);
    rect.setAnchorMax(max);
    rect.setAnchoredPosition({});
}

} // namespace

// The frame hangs by its lower left corner from that of the panel, so its position counts from
// there. The pivot's picture is a child of the panel, not of the frame, and therefore has to be
// switched on and off separately; both start hidden.
stage::Ref<UiDragOperation> UiDragOperation::create(UiEditorManager& editor, const ui::Object& panel) {
    const auto frame = addImage("SelectRect", panel, nullptr, 0);
    anchorAt(frame->rect(), {}, {});
    frame->rect().setPivot({});
    frame->object()->add<stage::Selectable>()->setTransition(stage::Transition::none);
    const auto made = frame->object()->add<UiDragOperation>();
    made->m_editor = &editor;
    made->createButton();
    made->createAnchors();
    made->m_pivotImage = addImage("Pivot", panel, "anchor", 11)->object();
    made->m_pivotImage->setActive(false);
    made->object()->setActive(false);
    return made;
}

void UiDragOperation::createButton() {
    constexpr float size = 20, turningSize = 40;
    for (const Handle& handle : handles) {
        const bool turns = handle.mode == DragRotate, isCorner = handle.side.x != 0 && handle.side.y != 0;
        const auto area = addImage(handle.name, object(), nullptr, turns ? turningSize : size);
        // Turns a side into an anchor between 0 and 1: {-1, 1} gives {0, 1}, the upper left, and
        // {0, 1} gives {0.5, 1}, the middle of the top edge.
        const Vector2 corner = (handle.side + Vector2{1, 1}) / 2;
        RectTransform& rect = area->rect();
        anchorAt(rect, corner, corner);
        if (isCorner && !turns) {
            rect.setPivot(corner); // inside the frame
            const auto sign = addImage("Image", area->object(), "resizebutton/selectbutton", size / 2);
            anchorAt(sign->rect(), corner, corner);
        }
        // Corners have no 0 in their side and pass through unchanged; an edge is stretched along
        // the one axis where it has it.
        for (const Axis axis : {Axis::horizontal, Axis::vertical}) {
            if (along(handle.side, axis) != 0) continue;
            // Along the whole edge between two corners.
            Vector2 low = rect.anchorMin(), high = rect.anchorMax(), room = rect.sizeDelta();
            // With stretched anchors the size is added to that of the frame. On a frame 200 wide
            // the top handle gets 200 - 40 = 160, which leaves 20 at both ends for the corner
            // handles.
            along(low, axis) = 0, along(high, axis) = 1, along(room, axis) = -2 * size;
            anchorAt(rect, low, high);
            rect.setSizeDelta(room);
        }
        const auto hover = area->object()->add<MouseOver>();
        hover->dragComp = this;
        hover->mode = handle.mode;
        hover->side = handle.side;
        hover->look = handle.look;
    }
}

// Makes one marker for each corner of the rectangle that a widget's anchors span. A corner
// component of 1 stands for the anchor maximum on that axis, 0 for the minimum; dragAnchors() and
// updateAnchors() both count on this.
void UiDragOperation::createAnchors() {
    constexpr float size = 12.5f;
    // The picture is that of the last one.
    constexpr std::tuple<const char*, Vector2, float> all[] = {{"TopLeftAnchor", {0, 1}, 180},
                                                               {"TopRightAnchor", {1, 1}, 90},
                                                               {"BottomLeftAnchor", {0, 0}, -90},
                                                               {"BottomRightAnchor", {1, 0}, 0}};
    for (const auto& [name, corner, turn] : all) {
        const auto image = addImage(name, object(), "Img_Anchor", size);
        // addImage() lets the pointer through where there is a picture, but these have to be
        // pressed themselves.
        image->setRaycastTarget(true);
        image->object()->setLocalRotation(stage::Quaternion::euler(0, 0, turn));
        const auto anchor = image->object()->add<Anchor>();
        anchor->dragComp = this;
        anchor->corner = corner;
        m_anchors.push_back(anchor);
    }
}

// The mode alone does not tell, since pressAnchor() sets it to DragNone; hence the anchors are
// asked for as well.
bool UiDragOperation::isHandling() const {
    return m_moveMode == DragResize || m_moveMode == DragRotate || m_hoveredAnchor || m_selectedAnchor;
}

// Sets mode, side and cursor together, so that what the cursor promises is what a press will do.
// Null takes all three back.
void UiDragOperation::arm(const MouseOver* handle) {
    m_moveMode = handle ? handle->mode : DragNone;
    m_side = handle ? handle->side : Vector2();
    if (handle)
        m_editor->cursor->SetCursorImage(handle->look);
    else
        m_editor->cursor->ResetCursor();
}

// While a drag goes on, entering another handle changes nothing, so the drag keeps the mode and
// side it began with. Handles for turning stay dead where m_canRotate is not set.
void MouseOver::onPointerEnter(stage::PointerData&) {
    if (!dragComp->IsDraging() && (mode != DragRotate || dragComp->m_canRotate)) dragComp->arm(this);
}
// A quick pointer can run ahead of the handle during a drag; disarming it then would end the
// resizing or turning halfway.
void MouseOver::onPointerExit(stage::PointerData&) {
    if (!dragComp->IsDraging()) dragComp->arm(nullptr);
}

// Anchors

void Anchor::onPointerEnter(stage::PointerData&) { dragComp->m_hoveredAnchor = this; }
void Anchor::onPointerExit(stage::PointerData&) { dragComp->m_hoveredAnchor = nullptr; }
void Anchor::onPointerDown(stage::PointerData& data) {
    if (data.button == stage::PointerButton::left) dragComp->pressAnchor(this);
}

// An anchor still held is released first, so that each begin told to a widget is followed by its
// end before the next begin. The mode is cleared because updateAnchors() drags anchors in DragNone
// alone.
void UiDragOperation::pressAnchor(const stage::Ref<Anchor>& anchor) {
    releaseAnchor();
    m_selectedAnchor = anchor;
    m_moveMode = DragNone;
    m_anchored = m_editor->selection->single();
    if (const auto component = componentOf(m_anchored)) component.onBeginAnchorsDrag();
}

// Can be called at any time: without a held anchor it returns at once. The end goes to the widget
// remembered at the press, not to the present selection, which may have changed since.
void UiDragOperation::releaseAnchor() {
    if (!std::exchange(m_selectedAnchor, nullptr)) return;
    m_editor->lines->hideAnchors();
    if (const auto component = componentOf(std::exchange(m_anchored, nullptr))) component.onEndAnchorsDrag();
}

void UiDragOperation::updateAnchors() {
    // If another widget is selected during a drag, the drag ends here, before the movement could
    // be applied to the wrong one.
    if (m_editor->selection->single() != m_anchored) releaseAnchor();
    const Widget widget = m_editor->selection->single();
    const auto above = rectAbove(widget);
    for (const auto& anchor : m_anchors) anchor->object()->setActive(bool(above));
    if (!above) {
        m_hoveredAnchor = nullptr; // it does not hear of the pointer any more
        return;
    }
    // These copies are changed by dragAnchors(), so the markers below are placed by the new values
    // in the same step.
    Vector2 min = rectOf(widget).anchorMin(), max = rectOf(widget).anchorMax();
    if (m_selectedAnchor && m_moveMode == DragNone) dragAnchors(widget, min, max);
    if (!above) return; // for what the engine heard
    for (const auto& anchor : m_anchors) {
        const Vector2 half = anchor->object()->component<RectTransform>()->size() / 2;
        // With min {0.2, 0.2}, max {0.8, 0.6} and corner {1, 0}, part is {0.8, 0.2} and outwards
        // {1, -1}. The shift by half a marker keeps the four apart even where min and max are
        // equal.
        const Vector2 part = min + (max - min) * anchor->corner, outwards = anchor->corner * 2 - Vector2{1, 1};
        const Vector2 place = onScreen(*above, part) + outwards * half;
        anchor->object()->setPosition({place.x, place.y, 0});
    }
}

// The widget itself stays where it is. The engine changes its anchors, and tells us.
void UiDragOperation::dragAnchors(const Widget& widget, Vector2& min, Vector2& max) {
    if (m_mouseDelta == Vector2()) return;
    const RectTransform& rect = rectOf(widget);
    const Vector2 room = widget->gameObject()->parent()->component<RectTransform>()->size();
    // The pointer moves on the screen, while anchors are parts of the parent's size, so the way is
    // first brought into the parent's space.
    const Vector2 way = inParent(rect, m_mouseDelta);
    for (const Axis axis : {Axis::horizontal, Axis::vertical}) {
        // Written as a negation so that a size that is not a number is passed over too, not just
        // zero and less.
        if (!(along(room, axis) > 0)) continue; // there is nothing to take a part of
        float &low = along(min, axis), &high = along(max, axis);
        const float part = along(way, axis) / along(room, axis);
        // A marker moves one end per axis, and the clamps keep 0 <= low <= high <= 1. In a parent
        // 400 wide, 40 to the right is 0.1, so a high of 0.5 becomes 0.6.
        if (along(m_selectedAnchor->corner, axis) > 0)
            high = stage::clamp(high + part, low, 1);
        else
            low = stage::clamp(low + part, 0, high);
    }
    // The widget still has its old anchors here, so these are the changes of this step. Both are
    // zero when the clamps have stopped the drag, and then the engine is not called.
    const Vector2 lower = min - rect.anchorMin(), upper = max - rect.anchorMax();
    const auto component = componentOf(widget);
    if (component && !(lower == Vector2() && upper == Vector2())) {
        const Vector2 size = rect.size();
        // The position counts from a point between the anchors, at the pivot's share of the way.
        // If max goes from 0.5 to 0.6 in a parent 400 wide with the pivot at 0.5, that point moves
        // by 0.1 * 0.5 * 400 = 20, so 20 is taken off the position.
        const Vector2 place = rect.anchoredPosition() - (lower + (upper - lower) * rect.pivot()) * room;
        component.applyAnchorsDrag(min.x, min.y, max.x, max.y, size.x, size.y, place.x, place.y);
    }
    m_editor->lines->drawAnchorDraggingLines();
}

} // namespace editor
