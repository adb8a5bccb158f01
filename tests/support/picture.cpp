/*
 * Starts the graphics with a camera and a directional light, and places coloured meshes before
 * them. The destructor resets the environment and the active pipeline, which are shared state and
 * would otherwise reach the next test.
 */
#include "support/picture.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/start.h"
#include "stage/scene/resources.h"

using namespace stage;

PictureTest::PictureTest() {
    startGraphics(app);
    const auto eye = newObject("camera");
    eye->tag = "MainCamera";
    camera = eye->add<Camera>();
    sun = newObject("sun")->add<Light>();
    sun->type = LightType::directional;
    sun->object()->setRotation(Quaternion::euler(45, 40, 0));
}

PictureTest::~PictureTest() {
    environment() = {};
    PipelineSettings::setActive(nullptr);
}

Ref<MeshRenderer> PictureTest::place(std::string_view mesh, const Vector3& position, const Color& color) {
    const auto object = newObject(std::string(mesh));
    object->setPosition(position);
    // The mesh "Box" is loaded from "Models/Primitive_Box".
    object->add<MeshHolder>()->setSharedMesh(loadAsset<Mesh>("Models/Primitive_" + std::string(mesh)));
    const auto renderer = object->add<MeshRenderer>();
    // A new material for each object, so that setting its colour leaves the others alone.
    const auto material = makeAsset<Material>(Shader::find("Vorko/Scene/Base"));
    material->set("_MainColor", color);
    renderer->setSharedMaterial(material);
    return renderer;
}
