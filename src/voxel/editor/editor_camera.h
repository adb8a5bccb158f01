// Steers the camera of the map editor with mouse and keyboard: the wheel zooms, the right button flies, the middle one
// drags, and with an Alt or Shift key the left one turns it round what it looks at.
#pragma once
#include "stage/core/maths.h"
#include "stage/scene/script.h"

namespace voxel {

class CameraController;
class CameraStateMachine;

class CameraState {
public:
    explicit CameraState(CameraStateMachine& machine) : m_cameraStateMachine(machine) {}
    virtual ~CameraState() = default;
    virtual void HandleInput() = 0;
    virtual void Enter();
    virtual void Exit() {}

protected:
    stage::SceneObject& camera() const;
    const CameraController& controller() const;
    stage::Vector2 takePointerMovement(); // since it was asked last, in pixels
    float degreesPerPixel() const;

    CameraStateMachine& m_cameraStateMachine;

private:
    stage::Vector2 m_previousMousePos;
};

class DefaultCameraState : public CameraState {
public:
    using CameraState::CameraState;
    void HandleInput() override;
};
class FlythroughCameraState : public CameraState {
public:
    using CameraState::CameraState;
    void HandleInput() override;

private:
    float m_speedMultiplier = 4; // with the Shift key
};
class MoveCameraState : public CameraState {
public:
    using CameraState::CameraState;
    void Enter() override;
    void HandleInput() override;

private:
    float m_depth = 1; // of what the pointer holds
};
class OrbitCameraState : public CameraState {
public:
    using CameraState::CameraState;
    void Enter() override;
    void HandleInput() override;

private:
    stage::Vector3 pivotPoint;
};

class CameraStateMachine {
public:
    explicit CameraStateMachine(CameraController& controller) : m_cameraController(controller) {}

    DefaultCameraState m_defaultState{*this};
    FlythroughCameraState m_flythroughState{*this};
    MoveCameraState m_moveState{*this};
    OrbitCameraState m_orbitState{*this};

    CameraController& GetCameraController() const { return m_cameraController; }
    const CameraState& GetCameraState() const { return *m_cameraState; }
    // The current one is left and entered again, too.
    void SetCameraState(CameraState& cameraState);
    void Update() { m_cameraState->HandleInput(); }

private:
    CameraController& m_cameraController;
    CameraState* m_cameraState = &m_defaultState;
};

class CameraController : public stage::Script {
public:
    float m_cameraSpeed = 5, m_scrollSpeed = 100, m_cameraRotateSensitivty = 1, m_cameraDragSpeed = 1;
    CameraStateMachine m_cameraStateMachine{*this};

    void onWake() override;
    void onUpdate() override { m_cameraStateMachine.Update(); }
    static bool IsMouseOverGameWindow();
};

} // namespace voxel
