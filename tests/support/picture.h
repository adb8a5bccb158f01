// A camera, a sun and things to look at.
#pragma once
#include "stage/graphics/camera.h"
#include "stage/graphics/light.h"
#include "stage/graphics/pipeline.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/scene_object.h"
#include "support/app.h"

class PictureTest : public AppTest {
protected:
    PictureTest();
    ~PictureTest() override;

    // A built-in mesh on the base shader.
    static stage::Ref<stage::MeshRenderer> place(std::string_view mesh, const stage::Vector3& position,
                                                 const stage::Color& color);

    stage::Ref<stage::Camera> camera; // tagged "MainCamera"
    stage::Ref<stage::Light> sun;
};
