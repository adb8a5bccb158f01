// Whole pictures, drawn and read back.
#include "stage/core/files.h"
#include "stage/graphics/builtin_meshes.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/light.h"
#include "stage/graphics/pipeline.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/scene_object.h"
#include "support/app.h"

using namespace stage;

namespace {

Ref<MeshRenderer> place(std::string_view mesh, const Vector3& position, const Color& color) {
    const auto object = newObject(std::string(mesh));
    object->setPosition(position);
    object->add<MeshHolder>()->setSharedMesh(builtinMesh(mesh));
    const auto renderer = object->add<MeshRenderer>();
    auto material = makeAsset<Material>(Shader::find("Vorko/Scene/Base"));
    material->set("_MainColor", color);
    renderer->setSharedMaterial(material);
    return renderer;
}

} // namespace

class PictureTest : public AppTest {
protected:
    PictureTest() { app.at(Moment::drawing, drawFrame); }
};

TEST_F(PictureTest, example) {
    const auto eye = newObject("camera");
    eye->tag = "MainCamera";
    eye->setPlacement({0, 2.5f, -6}, Quaternion::euler(18, 0, 0));
    const auto camera = eye->add<Camera>();
    const auto sun = newObject("sun")->add<Light>();
    sun->type = LightType::directional;
    sun->shadows = LightShadows::soft;
    sun->object()->setRotation(Quaternion::euler(45, 40, 0));

    place("Box", {0, -0.6f, 0}, {0.8f, 0.8f, 0.8f})->object()->setLocalScale({12, 0.2f, 12});
    const char* names[] = {"Box", "Sphere", "Cylinder", "Cone", "Wedge", "CornerWedge"};
    for (int i = 0; i < 6; ++i)
        place(names[i], {float(i % 3) * 1.6f - 1.6f, 0, float(i / 3) * 1.8f}, fromHsv({float(i) / 6, 0.7f, 0.9f}));
    step();
    writeFile("/tmp/example.png", toPng(*captureScreen()));
    EXPECT_TRUE(camera);
}
