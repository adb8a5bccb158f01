// Scripts for trying sounds out in a scene: one fires an event, the other flies a camera about.
#pragma once
#include "stage/graphics/camera.h"
#include "stage/scene/script.h"
#include "stage/ui/debug_gui.h"

namespace audio {

class AudioTest : public stage::Script {
public:
    MEMBER_ENUMERATION(eventNameEnum, defaultEnum, Play, Pause, Stop, Resume)

    eventNameEnum curEventNameEnum = eventNameEnum::Play;
    std::string customEventName, paramValue;

    void onStart() override; // fires Prototype_PlayBGM_NAME

    DESCRIBE(AudioTest, curEventNameEnum, customEventName, paramValue)
};

// Turned with the right mouse button, zoomed with the wheel, moved with the keys. Angles are degrees.
class cameraController : public stage::Script {
public:
    float rotateSmooth = 0.2f, moveSpeed = 0.1f;
    float xRotationSpeed = 100, yRotationSpeed = 100, fovSpeed = 50;
    int yRotationMinLimit = -20, yRotationMaxLimit = 80, fovMinLimit = 25, fovMaxLimit = 75;
    bool _lock = false; // it does not turn

    void onStart() override;
    void onUpdate() override;
    void GetDefaultFov() { m_fov = m_camera->fieldOfView; }

private:
    void turn();
    void zoom();
    void move();
    void draw(stage::DebugGui& gui);

    stage::Ref<stage::Camera> m_camera;
    float m_xRotation = 0, m_yRotation = 0, m_xNow = 0, m_yNow = 0, m_fov = 0, m_forward = 0, m_right = 0;

    DESCRIBE(cameraController, rotateSmooth, moveSpeed, xRotationSpeed, yRotationSpeed, fovSpeed, yRotationMinLimit,
             yRotationMaxLimit, fovMinLimit, fovMaxLimit, _lock)
};

} // namespace audio
