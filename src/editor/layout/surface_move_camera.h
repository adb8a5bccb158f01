// While a UI in the world is edited, the main camera stands square before it, and follows zoom and pan. Then it flies
// back to where the creator had it.
#pragma once
#include "stage/graphics/camera.h"
#include "stage/scene/scene_object.h"
#include "stage/scene/script.h"

namespace editor {

class SurfaceMoveCamera : public stage::Script {
public:
    using Object = stage::Ref<stage::SceneObject>;

    void setLookAtTarget(const Object& target);
    void onTargetTransformChanged() { setLookAtTarget(_lookAtTarget); }
    void ReturnOriginalPosition();

    void updateScale(const Object& target, float scale);                  // what is below the pointer stays there
    void updateSurfacePosition(const Object& target, stage::Vector2 way); // in pixels
    void resetCanvasScale();
    void resetCanvasPosition() { setLookAtTarget(_lookAtTarget); }
    void resetDistance(bool isSurface);

    void onUpdate() override;

private:
    struct Pose {
        stage::Vector3 position;
        stage::Quaternion rotation;
    };
    enum class Flight { none, there, back };

    void fly(Flight flight);
    void letGo(); // where it is
    void place(const Pose& pose) const { _movedCamera->object()->setPlacement(pose.position, pose.rotation); }

    static constexpr float nearest = 2.01f; // units of the world before a surface at scale 1

    Object _lookAtTarget;
    float _cameraZOffset = nearest, _preScale = 1;
    Pose m_goal, m_home;                    // before the surface, and where the creator had it
    stage::Ref<stage::Camera> _movedCamera; // none: it stands where the creator wants it
    Flight m_flight = Flight::none;
    double _moveBeginTime = 0;
};

} // namespace editor
