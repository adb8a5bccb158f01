// Shows what the engine's cameras see, and knows which of them is the player's.
#pragma once
#include "foundation/singleton.h"
#include "stage/core/event.h"
#include "stage/graphics/camera.h"

namespace engine {
class cGameEntity;
class sCameraComponent;
} // namespace engine

namespace render_host {

class CameraManager : public foundation::Singleton<CameraManager> {
public:
    using Camera = stage::Ref<stage::Camera>;

    static constexpr const char* RenderTextureCameraTag = "RenderTextureCamera"; // of those that draw into a texture

    // The one that the engine calls the player's.
    Camera CurrentMainCamera;
    // The one whose object is named "EditCamera": what developers' tools count is what it sees.
    Camera EditCamera;
    // Told when the stage's main camera may be another one now, or none.
    stage::Event<Camera> OnMainCameraChange;
    void MainCameraMayHaveChanged() { OnMainCameraChange(stage::Camera::main()); }

    // How far effects are seen, and whether that counts at once for those that are there.
    stage::Event<float, bool> effectsSeenUpTo;

    // In the current place. It looks as its template does until it is updated.
    stage::Ref<stage::SceneObject> CreateCamera(const std::string& name, const stage::Vector3& position);
    void RegisterCamera(const Camera& camera);
    void UnregisterCamera(const Camera& camera);
    const std::vector<Camera>& cameras() const { return m_cameras; }

    // What the engine says of the camera that is shown under an id.
    void updateCurrentCamera(int objId, const engine::cGameEntity& entity);
    void UpdateCamera(int objId, const engine::cGameEntity& entity);
    static void apply(const engine::sCameraComponent& from, const Camera& to);

    // Of the player's camera.
    void EnableRender(bool value);

private:
    std::vector<Camera> m_cameras;
};

// Draws into a texture of the engine. While that is not there the camera rests: else the player would see its picture.
class TextureCamera : public stage::Script {
public:
    int texture = -1;
    bool wanted = false;
    stage::Color formerBackground; // on the screen

    void aim();
    void onUpdate() override { aim(); }

    DESCRIBE(TextureCamera, texture, wanted, formerBackground)
};

// Holds the field of view that the engine wants, whatever else changes it.
class CameraFovManager : public stage::Script {
public:
    float fov = 90;
    void onUpdate() override {
        if (const auto camera = object()->component<stage::Camera>()) camera->fieldOfView = fov;
    }

    DESCRIBE(CameraFovManager, fov)
};

} // namespace render_host
