// Looks along its object's z axis and draws what it sees, on the screen or into a target.
#pragma once
#include "stage/core/describe.h"
#include "stage/core/maths.h"
#include "stage/graphics/render_target.h"
#include "stage/scene/listed.h"
#include <optional>

namespace stage {

enum class CameraClear : std::int32_t { sky = 1, color = 2, depth = 3, nothing = 4 };

struct CameraValues {
    int order = 0; // among the cameras; the lower draws first
    std::uint32_t cullingMask = ~0u;
    CameraClear clear = CameraClear::sky;
    Color background{0.19f, 0.3f, 0.47f, 0};
    Asset<RenderTarget> target; // none: the screen
    Rect viewport{0, 0, 1, 1};  // as parts of the whole
    bool givesDepth = false;    // its later passes find the depth in the texture _CameraDepthTexture

    bool orthographic = false;
    float fieldOfView = 60;     // vertical, in degrees
    float orthographicSize = 5; // half the height
    float near = 0.3f, far = 1000;

    // In place of what follows from the rest, until reset.
    std::optional<float> fixedAspect;
    std::optional<Matrix4> fixedProjection, fixedCulling;

    DESCRIBE(CameraValues, order, cullingMask, clear, background, target, viewport, givesDepth, orthographic,
             fieldOfView, orthographicSize, near, far, fixedAspect, fixedProjection, fixedCulling)
};

class Camera : public Listed<Camera>, public CameraValues {
public:
    // The first enabled one on an active object tagged "MainCamera"; there may be none.
    static Ref<Camera> main();

    // The viewport in pixels of target or screen, whatever the render scale.
    Rect pixels() const;
    float aspect() const;

    Matrix4 view() const;
    Matrix4 projection() const; // as OpenGL has it
    // What it draws: projection times view.
    Matrix4 culling() const;

    // Screen points have pixels in x and y and the depth along the view in z; viewport points go from 0 to 1.
    Vector3 worldToScreen(const Vector3& point) const;
    Vector3 screenToWorld(const Vector3& point) const;
    Vector3 worldToViewport(const Vector3& point) const;
    Vector3 viewportToWorld(const Vector3& point) const;
    // From the near plane on.
    Ray screenRay(Vector2 point) const;

    // Everything: pose, target, masks.
    void copyFrom(const Camera& other);

    // Draws at once, enabled or not.
    void render();
    // Six square pictures, into a target or a texture with a CPU copy. False when it is no cube.
    bool renderToCube(const Asset<Texture>& cube);

    DESCRIBE(Camera, base(CameraValues))
};

} // namespace stage
