// The files that the client brings along.
#include "stage/graphics/material.h"
#include "stage/graphics/mesh.h"
#include "stage/graphics/shader_source.h"
#include "stage/graphics/start.h"
#include "stage/graphics/texture.h"
#include "stage/scene/resources.h"
#include "support/app.h"
#include "support/print_maths.h"

using namespace stage;

namespace {

struct AssetsTest : AppTest {
    AssetsTest() { startGraphics(app); }
};

TEST_F(AssetsTest, AreSound) {
    for (const std::string& path : assetsBelow(typeid(Texture), "Textures"))
        EXPECT_TRUE(loadAsset<Texture>(path)) << path;
    for (const std::string& path : assetsBelow(typeid(Material), "Materials")) {
        SCOPED_TRACE(path);
        const auto material = loadAsset<Material>(path);
        ASSERT_TRUE(material);
        for (int pass = 0; pass < material->passCount(); ++pass)
            EXPECT_TRUE(material->shader()->source->program(*material, pass)) << material->shader()->passes[pass].name;
    }
}

TEST_F(AssetsTest, TakeAMaterialsValuesFromItsFile) {
    const auto sky = loadAsset<Material>("Materials/Sky/Dome");
    EXPECT_EQ(sky->name, "Dome");
    EXPECT_GT(sky->texture("_UpTex")->levels(), 1);
    EXPECT_EQ(sky->texture("_UpTex"), loadAsset<Texture>("Textures/Skybox/Up"));
    EXPECT_EQ(sky->vector("_SunDir").z, -0.7f);
    EXPECT_FALSE(loadAsset<Material>("Materials/Decal/ProjectorDecal")->shader());

    const auto box = loadAsset<Mesh>("Models/Primitive_Box");
    EXPECT_EQ(box->bounds().size(), Vector3(1, 1, 1));
}

} // namespace
