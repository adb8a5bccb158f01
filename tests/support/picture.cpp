#include "support/picture.h"
#include "stage/graphics/environment.h"

using namespace stage;

PictureTest::PictureTest() {
    app.at(Moment::drawing, drawFrame);
    const auto eye = newObject("camera");
    eye->tag = "MainCamera";
    camera = eye->add<Camera>();
    sun = newObject("sun")->add<Light>();
    sun->type = LightType::directional;
    sun->object()->setRotation(Quaternion::euler(45, 40, 0));
}

PictureTest::~PictureTest() { environment() = {}; }

Ref<MeshRenderer> PictureTest::place(std::string_view mesh, const Vector3& position, const Color& color) {
    const auto object = newObject(std::string(mesh));
    object->setPosition(position);
    object->add<MeshHolder>()->setSharedMesh(builtinMesh(mesh));
    const auto renderer = object->add<MeshRenderer>();
    const auto material = makeAsset<Material>(Shader::find("Vorko/Scene/Base"));
    material->set("_MainColor", color);
    renderer->setSharedMaterial(material);
    return renderer;
}
