/*
 * Runs the map editor as a state machine: each frame onUpdate casts a ray from the pointer into
 * the map, then lets the current state act on the result. In the two single-spot states a short
 * click changes one spot, while a press held for LONG_PRESS_THRESHOLD goes through OnLongPressed
 * into the matching box state. There a hidden or upright collider catches the pointer, so that the
 * box can grow over empty space. Releasing the button applies the box, and endPress then returns
 * to the single-spot state. The states share the pressed spot, the box corners and the outline,
 * all kept in cursorMovement.
 */
#include "voxel/editor/cursor_movement.h"
#include "stage/device/platform.h"
#include "stage/physics/ray_cast.h"
#include "stage/scene/copy.h"
#include "stage/scene/layers.h"
#include "stage/ui/event_system.h"
#include "voxel/editor/toolbar.h"
#include "voxel/map/level_generator.h"
#include "voxel/map/voxel_core.h"
#include "voxel/map/voxel_map.h"

namespace voxel {
namespace {

using stage::Int3;
using stage::Key;
using stage::Vector3;

constexpr stage::Color bytes(int r, int g, int b, int a) {
    return {float(r) / 255, float(g) / 255, float(b) / 255, float(a) / 255};
}
constexpr stage::Color yellow = bytes(249, 202, 36, 100), red = bytes(241, 100, 102, 100);

const stage::Input& input() { return stage::platform().input; }

Vector3 pointOf(const Int3& spot) { return {float(spot.x), float(spot.y), float(spot.z)}; }
int floorOf(float number) { return stage::toInt(std::floor(number)); }
Int3 absolute(const Int3& v) { return {std::abs(v.x), std::abs(v.y), std::abs(v.z)}; }

std::string shown(const Int3& v) { return stage::format("({0}, {1}, {2})", v.x, v.y, v.z); }

} // namespace

// The table must keep the order of the enum. The unsigned cast turns a negative value into a huge
// one, so a single comparison catches both ends.
Int3 directionOf(eCursorButtonType face) {
    constexpr Int3 directions[] = {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}};
    return unsigned(face) < std::size(directions) ? directions[int(face)] : Int3();
}

// ---- The states

void DefaultState::Enter() {
    editor.outlineArea->setActive(false);
    editor.showCursor(false);
    editor.currentSpotType.clear();
    if (const auto& toolbar = Toolbar::Instance()) toolbar->DeselectCurrentToolButton();
}

void SpotAddingState::Update() {
    // The spot in front of the hit face: a hit on (3, 0, 5) with the normal (0, 1, 0) gives (3, 1,
    // 5).
    const Int3 target = editor.hitSpot() + editor.hitFace();
    const bool hits = editor.raycastResult.did_impact, fits = hits && editor.map()->IsInBounds(target);
    editor.outlineArea->setActive(fits);
    editor.showCursor(hits);
    if (!fits) return;
    if (editor.isPressed()) editor.beginPress(target);
    // A click counts only if the button goes up over the spot where it went down. An empty pressed
    // equals no spot, so a press that began over the UI or with a modifier key adds nothing.
    if (input().wentUp(Key::leftButton) && target == editor.pressed) {
        const int type = editor.map()->GetSpotTypeByName(editor.currentSpotType);
        // Has to be read before EnableSpot overwrites it.
        const int before = editor.map()->GetSpotTypeBySpotCoord(target); // from inside of a block it is the block
        editor.map()->EnableSpot(target, type, editor.hitFace(), editor.currentSubtypeId());
        editor.opStack.AddOperation(
            std::make_unique<CursorOp>(editor.voxelCore(), true, target, type, editor.hitFace(), before));
    }
    editor.showOutline(target, target);
}

void SpotRemovingState::Enter() {
    editor.tintOutline(red);
    editor.dottedLines->setColor(red);
    editor.dottedLines->object()->setActive(true);
    editor.removeButton->setSprite(editor.activeRemoveModeSprite);
    // Without this, picking the same tool again would look to SetCurrentSpotType like putting it
    // down.
    editor.currentSpotType.clear();
    if (const auto& toolbar = Toolbar::Instance()) toolbar->DeselectCurrentToolButton();
}
void SpotRemovingState::Exit(const EditorState&) {
    editor.dottedLines->object()->setActive(false);
    editor.removeButton->setSprite(editor.defaultRemoveModeSprite);
}
void SpotRemovingState::Update() {
    const bool hits = editor.raycastResult.did_impact;
    const Int3 target = editor.hitSpot();
    editor.outlineArea->setActive(hits);
    editor.showCursor(hits);
    if (!hits) return;
    if (editor.isPressed()) editor.beginPress(target);
    if (input().wentUp(Key::leftButton) && target == editor.pressed) editor.map()->DisableSpot(target);
    editor.showOutline(target, target);
}

void MultiSpotState::Enter() {
    editor.pressed.reset(); // that one spot is not meant any more
    // The state object is used again for each box, and OnLongPressed has just laid the collider
    // flat, so the direction must match.
    spotEditDirection = SpotEditDirection::HORIZONTAL;
}
void MultiSpotState::Exit(const EditorState&) {
    editor.multiSpotEditCollider->object()->setActive(false);
    editor.dottedLines->object()->setActive(false);
}
void MultiSpotState::Update() {
    Int3& end = editor.endCoords;
    if (input().wentDown(Key::space)) {
        // What has been reached so far is frozen, and only the other direction follows the pointer
        // from here. From a start at (2, 1, 2), dragging to (5, 1, 4) and pressing space fixes x
        // at 5 and z at 4; a hit at height 3.7 then gives (5, 3, 4).
        editor.editCoords = end;
        const bool wasFlat = spotEditDirection == SpotEditDirection::HORIZONTAL;
        spotEditDirection = wasFlat ? SpotEditDirection::VERTICAL : SpotEditDirection::HORIZONTAL;
        editor.UpdateMultiEditCollider(spotEditDirection);
    }
    const auto hit =
        stage::castRay(editor.cam->screenRay(input().pointer()), stage::infinity, stage::layerMask({"Voxel"}));
    // If the ray meets something else or nothing, the box keeps its last corner.
    if (hit && hit->collider->object()->tag == cursorMovement::multiSpotEditColliderTagName) {
        const VoxelMap& map = *editor.map();
        // Spots are centred on whole numbers in x and z, so half a unit is added before rounding
        // down: 4.6 belongs to spot 5.
        const Vector3 point = hit->point + Vector3{0.5f, 0, 0.5f};
        end = spotEditDirection == SpotEditDirection::HORIZONTAL
                  ? Int3{floorOf(point.x), editor.editCoords.y, floorOf(point.z)}
                  : Int3{editor.editCoords.x, floorOf(point.y), editor.editCoords.z};
        // The collider reaches beyond the map, so the corner is clamped. Width serves for x and z
        // alike, as the map is square.
        end = stage::max({}, stage::min(end, Int3{map.width - 1, map.height - 1, map.width - 1}));
    }
    editor.showOutline(editor.startCoords, end);
    if (!input().wentUp(Key::leftButton)) return;
    editor.outlineArea->setLocalScale(Vector3::one);
    // The box may have been drawn in any direction; forEachSpot gets the lower corner first.
    Apply(stage::min(editor.startCoords, end), stage::max(editor.startCoords, end));
}

void MultiSpotAddingState::Apply(Int3 mins, Int3 maxs) {
    stage::log("Left mouse button up. StartCoords: {0}, endCoords: {1}, displacement: {2}", shown(editor.startCoords),
               shown(editor.endCoords), shown(editor.endCoords - editor.startCoords));
    VoxelMap& map = *editor.map();
    const int type = map.GetSpotTypeByName(editor.currentSpotType);
    MultiSpotCursorOp::SpotActions before;
    forEachSpot(mins, maxs, [&](Int3 spot) {
        // The old type is noted before the spot is overwritten. The whole box becomes one entry on
        // the stack.
        before[FFiVector3_int::from(spot)] = {map.GetSpotTypeBySpotCoord(spot), SpotDirection::UNDEFINED};
        map.EnableSpot(spot, type, editor.hitFace(), editor.currentSubtypeId());
    });
    editor.opStack.AddOperation(
        std::make_unique<MultiSpotCursorOp>(editor.voxelCore(), mins, maxs, type, std::move(before)));
}

void MultiSpotRemovingState::Enter() {
    MultiSpotState::Enter();
    // SpotRemovingState::Exit has just hidden them.
    editor.dottedLines->object()->setActive(true);
}
void MultiSpotRemovingState::Apply(Int3 mins, Int3 maxs) {
    forEachSpot(mins, maxs, [&](Int3 spot) { editor.map()->DisableSpot(spot); });
}

// ---- The editor

void cursorMovement::onStart() {
    object()->component<stage::RectTransform>()->setSizeDelta({1, 1});
    object()->setLocalScale(Vector3::one * 1.05f);
    canvas = object()->component<stage::Canvas>();
    for (const auto& button : cursorButtons) button->onLongPressed.add({this, &cursorMovement::OnLongPressed});
    voxelCore()->anotherMap.add({this, &cursorMovement::onAnotherMap});
    // A sibling of the cursor and not its child, so the cursor's scale of 1.05 does not stretch
    // it. It must exist before the next two lines use it.
    outlineArea = stage::copy(outlinePrefab->root.get(), object()->parent());
    tintOutline(yellow);
    // Called directly, because SetEditorState does nothing for the state that is already set.
    defaultState.Enter();
    cam = stage::Camera::main();
}

void cursorMovement::onUpdate() {
    if (input().wentDown(Key('`'))) ToggleEraseMode();
    const VoxelMap* const edited = map();
    if (!edited) return SetEditorState(defaultState); // whoever owns the map may take it away in the middle of a box
    const stage::Ray ray = cam->screenRay(input().pointer());
    raycastResult = edited->Raycast(ray.origin, ray.direction, 500, -1, false);
    state->Update();
    // Must follow Update, which needs pressed and the box state to act on the release; endPress
    // clears both.
    if (!input().held(Key::leftButton)) endPress();
    if (input().wentDown(Key('z'))) opStack.ForwardRevert();
    if (input().wentDown(Key('y'))) opStack.BackwardRevert();
}

void cursorMovement::SetEditorState(EditorState& newState) {
    // No Exit and no Enter for the same state, so changing from one spot type to another while
    // adding only changes the type and the outline.
    if (&newState == state) return;
    state->Exit(newState);
    state = &newState;
    state->Enter();
}

void cursorMovement::leaveTools() {
    if (const auto& editor = instance()) editor->SetEditorState(editor->defaultState);
}

void cursorMovement::ToggleEraseMode() {
    // Only the single-spot state counts as on. During a box of either kind the key drops it
    // unapplied and leads to single erasing.
    if (state == &spotRemovingState)
        SetEditorState(defaultState);
    else
        SetEditorState(spotRemovingState);
}

void cursorMovement::SetCurrentSpotType(const ToolButton& toolButton) {
    if (toolButton.GetSpotType() == currentSpotType) {
        currentSpotType.clear();
        return SetEditorState(defaultState);
    }
    currentSpotType = toolButton.GetSpotType();
    outlineArea->setLocalScale(Vector3::one);
    tintOutline(yellow);
    SetEditorState(spotAddingState);
}

void cursorMovement::SetCanvasGroup(stage::CanvasGroup& group, bool enabled) {
    group.setAlpha(enabled ? 1 : 0);
    group.setInteractable(enabled);
    group.setBlocksRaycasts(enabled);
}

void cursorMovement::SetCursorIcon(const stage::Asset<stage::Texture>& icon) {
    auto& pointer = stage::platform().screen.pointerImage;
    pointer.image = icon;
    pointer.hotSpot = icon ? stage::Vector2{16, 16} : stage::Vector2();
}

stage::Ref<VoxelCore> cursorMovement::voxelCore() const {
    return levelGenerator::instance()->object()->component<VoxelCore>();
}
// Asked anew on each call and null while there is no map. onUpdate tests for that before a state
// runs, so the states use it unchecked.
VoxelMap* cursorMovement::map() const { return voxelCore()->GetCurrentVoxelMap(); }

int cursorMovement::currentSubtypeId() const {
    const auto& toolbar = Toolbar::instance();
    return toolbar ? toolbar->GetSubtypeId() : 0;
}

void cursorMovement::showCursor(bool isShown) {
    canvas->setEnabled(isShown);
    if (isShown) object()->setPosition(pointOf(hitSpot()));
}

void cursorMovement::showOutline(Int3 from, Int3 to) {
    // Both corners are included: from (2, 1, 2) to (5, 1, 4) the scale is (4, 1, 3) and the centre
    // (3.5, 1, 3).
    outlineArea->setLocalScale(pointOf(absolute(to - from)) + Vector3::one);
    outlineArea->setPosition((pointOf(from) + pointOf(to)) / 2);
    outlineArea->setActive(true);
}
void cursorMovement::tintOutline(const stage::Color& color) const {
    outlineArea->component<stage::MeshRenderer>()->ownMaterial()->set("_MainColor", color);
}

bool cursorMovement::IsMouseOverUI() const {
    const auto events = stage::EventSystem::current();
    if (!events) return false;
    const auto hits = events->raycast(input().pointer());
    return std::ranges::any_of(hits, [](const auto& hit) { return hit.object->layer == stage::layerNumber("UI"); });
}

bool cursorMovement::isPressed() const {
    const auto held = [](Key key) { return input().held(key); };
    // True only in the frame of the press. The UI is searched last, so only for a press that
    // passed the other tests.
    return input().wentDown(Key::leftButton) &&
           std::ranges::none_of(std::array{Key::leftAlt, Key::rightAlt, Key::leftShift, Key::rightShift}, held) &&
           !IsMouseOverUI();
}

void cursorMovement::beginPress(Int3 spot) {
    pressed = spot;
    // Kept in longPress so that endPress can stop it when the button goes up early.
    longPress = after(LONG_PRESS_THRESHOLD, [this] { OnLongPressed(); });
}
// What it has not done by now it never does. The tool stays in hand.
void cursorMovement::endPress() {
    pressed.reset();
    longPress.stop();
    // After a release the box has already been applied; after a change of map it is dropped.
    if (state == &multiSpotAddingState) SetEditorState(spotAddingState);
    if (state == &multiSpotRemovingState) SetEditorState(spotRemovingState);
}

// Told by the map and by the face that lies over it, whichever comes first.
void cursorMovement::OnLongPressed() {
    const bool erases = state == &spotRemovingState;
    // The second of the two timers finds a box state here and returns, so a box is not started
    // twice.
    if (!map() || !raycastResult.did_impact || (!erases && state != &spotAddingState)) return;
    startCoords = hitSpot();
    if (const Int3 before = hitSpot() + hitFace(); !erases && map()->IsInBounds(before)) startCoords = before;
    // Must be read before the change of state below, because MultiSpotState::Enter clears it.
    startCoords = pressed.value_or(startCoords); // the pointer may have gone on already
    endCoords = editCoords = startCoords;
    // A float, so that odd widths halve exactly: 15 / 2 - 0.5 is 7, the middle of the spots 0 to
    // 14.
    const float width = map()->width;
    layEditCollider({width / 2 - 0.5f, float(startCoords.y - 1), width / 2 - 0.5f},
                    Vector3{width, 1, width} * EDIT_COLLIDER_SCALE, false);
    if (erases)
        SetEditorState(multiSpotRemovingState);
    else
        SetEditorState(multiSpotAddingState);
}

void cursorMovement::UpdateMultiEditCollider(SpotEditDirection direction) {
    const float width = map()->width, height = map()->height;
    if (direction == SpotEditDirection::HORIZONTAL)
        return layEditCollider({width / 2 - 0.5f, float(endCoords.y - 1), width / 2 - 0.5f},
                               Vector3{width, 1, width} * editColliderScaleMultiplier, false);
    // Stands over the footprint of the box, at the full height of the map. With x going from 5 to
    // 2, across is -3, the size 4 and the way -1, so the centre is 5 - 1.5 = 3.5. The sign is
    // needed because the start may be either end.
    const Int3 across = endCoords - startCoords;
    const Vector3 size{float(std::abs(across.x) + 1), height, float(std::abs(across.z) + 1)};
    const Vector3 way{across.x < 0 ? -1.f : 1.f, 1, across.z < 0 ? -1.f : 1.f};
    layEditCollider(Vector3{float(startCoords.x), 0, float(startCoords.z)} + (size - Vector3::one) / 2 * way,
                    size * editColliderScaleMultiplier, true);
}

void cursorMovement::layEditCollider(const Vector3& center, const Vector3& size, bool visible) const {
    const auto& plane = multiSpotEditCollider->object();
    plane->setLocalScale(size);
    plane->setPosition(center);
    plane->setActive(true);
    // Only the drawing is switched; the object stays active, so the pointer's ray can still hit
    // it.
    multiSpotEditCollider->setEnabled(visible);
}

// ---- Its faces

void CursorButtonBehavior::onPointerEnter(stage::PointerData&) { cursor->lastHitCursorButtonType = buttonType; }
// Stops only this face's timer; the one from beginPress runs on.
void CursorButtonBehavior::onPointerExit(stage::PointerData&) { longPress.stop(); }
void CursorButtonBehavior::onPointerDown(stage::PointerData&) {
    if (!cursor->isPressed()) return;
    cursor->UpdateStartEditDirection(buttonType);
    longPress = after(cursorMovement::LONG_PRESS_THRESHOLD, [this] { onLongPressed(); });
}
void CursorButtonBehavior::onPointerUp(stage::PointerData& data) {
    // Another button going up must not end a press of the left one.
    if (data.button == stage::PointerButton::left) longPress.stop();
}

} // namespace voxel
