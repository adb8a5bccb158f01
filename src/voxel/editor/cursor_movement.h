// Builds a voxel map by hand: follows the pointer over the map, and adds and erases what is clicked, or a whole box of
// it while the button is held.
#pragma once
#include "stage/graphics/camera.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/resources.h"
#include "stage/ui/canvas.h"
#include "stage/ui/canvas_group.h"
#include "stage/ui/image.h"
#include "stage/ui/pointer_events.h"
#include "voxel/editor/op_stack.h"
#include "voxel/only_instance.h"

namespace voxel {

class CursorButtonBehavior;
class ToolButton;
class cursorMovement;

// A face of the cursor.
enum class eCursorButtonType : std::int32_t { X_POSITIVE, X_NEGATIVE, Y_POSITIVE, Y_NEGATIVE, Z_POSITIVE, Z_NEGATIVE };
stage::Int3 directionOf(eCursorButtonType face);

enum class SpotEditDirection : std::int32_t { HORIZONTAL, VERTICAL };

class EditorState {
public:
    explicit EditorState(cursorMovement& editor) : editor(editor) {}
    virtual ~EditorState() = default;
    virtual void Update() {}
    virtual void Enter() {}
    virtual void Exit(const EditorState& /*nextState*/) {}

protected:
    cursorMovement& editor;
};

class DefaultState : public EditorState {
public:
    using EditorState::EditorState;
    void Enter() override;
};

class SpotAddingState : public EditorState {
public:
    using EditorState::EditorState;
    void Update() override;
};

class SpotRemovingState : public EditorState {
public:
    using EditorState::EditorState;
    void Update() override;
    void Enter() override;
    void Exit(const EditorState& nextState) override;
};

// A box grows from where the button went down to where the pointer is, and is carried out when the button goes up. The
// space bar changes between its ground and its height.
class MultiSpotState : public EditorState {
public:
    using EditorState::EditorState;
    void Update() override;
    void Enter() override;
    void Exit(const EditorState& nextState) override;

private:
    virtual void Apply(stage::Int3 mins, stage::Int3 maxs) = 0;

    SpotEditDirection spotEditDirection = SpotEditDirection::HORIZONTAL;
};
class MultiSpotAddingState : public MultiSpotState {
    using MultiSpotState::MultiSpotState;
    void Apply(stage::Int3 mins, stage::Int3 maxs) override;
};
class MultiSpotRemovingState : public MultiSpotState {
    using MultiSpotState::MultiSpotState;
    void Enter() override;
    void Apply(stage::Int3 mins, stage::Int3 maxs) override;
};

class cursorMovement : public OnlyInstance<cursorMovement> {
public:
    static constexpr float LONG_PRESS_THRESHOLD = 0.15f; // seconds
    static constexpr float EDIT_COLLIDER_SCALE = 1.05f, editColliderScaleMultiplier = 1.01f;
    static constexpr const char* multiSpotEditColliderTagName = "MultiSpotEditCollider";

    // From the scene. The script stands on the cursor, which has a canvas in the world.
    stage::Asset<stage::Template> outlinePrefab;
    stage::Ref<stage::MeshRenderer> multiSpotEditCollider; // lies under the ground of a box, or stands round it
    stage::Ref<stage::Image> removeButton, dottedLines;
    stage::Asset<stage::Sprite> defaultRemoveModeSprite, activeRemoveModeSprite;
    std::vector<stage::Ref<CursorButtonBehavior>> cursorButtons;

    std::string currentSpotType; // "" for none
    eCursorButtonType lastHitCursorButtonType = eCursorButtonType::Y_POSITIVE;
    OpStack opStack;

    DefaultState defaultState{*this};
    SpotAddingState spotAddingState{*this};
    MultiSpotAddingState multiSpotAddingState{*this};
    SpotRemovingState spotRemovingState{*this};
    MultiSpotRemovingState multiSpotRemovingState{*this};

    void onStart() override;
    void onUpdate() override;

    const EditorState& CurrentState() const { return *state; }
    void SetEditorState(EditorState& newState);
    // Of the scene's editor, if it has one.
    static void leaveTools();
    void ToggleEraseMode();
    // That of a tool button; its own again puts it down.
    void SetCurrentSpotType(const ToolButton& toolButton);
    const RaycastResult& GetRaycastResult() const { return raycastResult; }
    // Right now, on the map: with an Alt or Shift key the button turns the camera.
    bool isPressed() const;
    void UpdateStartEditDirection(eCursorButtonType face) { startEditDirection = directionOf(face); }
    stage::Int3 GetStartEditDirection() const { return startEditDirection; }
    stage::Int3 GetOutineAreaOffset() const { return directionOf(lastHitCursorButtonType); }
    static void SetCanvasGroup(stage::CanvasGroup& group, bool enabled);
    // None: the system's own.
    static void SetCursorIcon(const stage::Asset<stage::Texture>& icon);

private:
    friend class DefaultState;
    friend class SpotAddingState;
    friend class SpotRemovingState;
    friend class MultiSpotState;
    friend class MultiSpotAddingState;
    friend class MultiSpotRemovingState;

    stage::Ref<VoxelCore> voxelCore() const;
    VoxelMap* map() const;
    stage::Int3 hitSpot() const { return raycastResult.impact_tile_coords.ToVector3Int(); }
    stage::Int3 hitFace() const { return raycastResult.impact_surface_normal.ToVector3Int(); }
    int currentSubtypeId() const;
    void showCursor(bool shown);
    void showOutline(stage::Int3 from, stage::Int3 to);
    void tintOutline(const stage::Color& color) const;
    bool IsMouseOverUI() const;
    void onAnotherMap() {
        opStack = {};
        endPress();
    }
    void beginPress(stage::Int3 spot);
    void endPress();
    void OnLongPressed();
    void UpdateMultiEditCollider(SpotEditDirection direction);
    void layEditCollider(const stage::Vector3& center, const stage::Vector3& size, bool visible) const;

    EditorState* state = &defaultState;
    RaycastResult raycastResult{};
    stage::Int3 editCoords, startCoords, endCoords, startEditDirection;
    stage::Ref<stage::Camera> cam;
    stage::Ref<stage::Canvas> canvas;
    stage::Ref<stage::SceneObject> outlineArea;
    std::optional<stage::Int3> pressed; // the spot that a click is for
    stage::Running longPress;
};

// One of the cursor's six faces.
class CursorButtonBehavior : public stage::Script,
                             public stage::PointerEnterHandler,
                             public stage::PointerExitHandler,
                             public stage::PointerDownHandler,
                             public stage::PointerUpHandler {
public:
    eCursorButtonType buttonType = eCursorButtonType::X_POSITIVE;
    stage::Event<> onLongPressed;

    void onStart() override { cursor = object()->parent()->component<cursorMovement>(); }
    void onPointerEnter(stage::PointerData& data) override;
    void onPointerExit(stage::PointerData& data) override;
    void onPointerDown(stage::PointerData& data) override;
    void onPointerUp(stage::PointerData& data) override;

private:
    stage::Ref<cursorMovement> cursor;
    stage::Running longPress;
};

} // namespace voxel
