// The files that the client brings along.
#include "stage/graphics/internal/shader_source.h"
#include "stage/graphics/internal/sky.h"
#include "stage/graphics/material.h"
#include "stage/graphics/mesh.h"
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
        // A material that does not load ends the test here, because the loop below follows the
        // pointer. A texture or a pass that fails is only noted, and the rest is still looked at.
        ASSERT_TRUE(material);
        // A material may load without a shader, as ProjectorDecal does in the next test. Its
        // passCount() must then be 0, because the body follows shader() unchecked.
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

TEST_F(AssetsTest, ShowTheSameSkyAsACube) {
    // The sun is put out on a copy of the dome, and the light that is left must match that of the
    // cube.
    const auto dome = loadAsset<Material>("Materials/Sky/Dome")->copy();
    dome->set("_SunIntensity", 0);
    const auto cube = makeAsset<Material>(Shader::find("Skybox/Cubemap"));
    cube->set("_Tex", loadAsset<Texture>("Textures/Skybox/SkyFallback"));
    const SphericalHarmonics expected = lightOf(dome), light = lightOf(cube);
    // Without this, two black skies would pass the comparison below, which looks at 9 numbers for
    // each of the 3 colours.
    EXPECT_GT(expected.at[2][1], 0.05f); // more blue comes from above
    for (int color = 0; color < 3; ++color)
        for (int i = 0; i < 9; ++i) EXPECT_NEAR(light.at[color][i], expected.at[color][i], 0.01f) << color << ' ' << i;
}

} // namespace
