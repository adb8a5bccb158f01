// A scene to look at: example.png beside the test program.
#include "stage/core/files.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/post_volume.h"
#include "support/picture.h"

using namespace stage;

namespace {

Asset<Texture> checkered(const Color& a, const Color& b) {
    auto texture = makeAsset<Texture>(TextureDescription{.width = 64, .height = 64, .levels = 0});
    texture->filter = Filter::trilinear;
    texture->anisotropy = 8;
    for (int y = 0; y < 64; ++y)
        for (int x = 0; x < 64; ++x) texture->setPixel(x, y, (x / 32 + y / 32) % 2 ? a : b);
    texture->apply();
    return texture;
}

// Blue above, pale at the horizon, brown below.
Asset<Texture> eveningSky() {
    constexpr int side = 32;
    auto cube =
        makeAsset<Texture>(TextureDescription{.width = side, .height = side, .levels = 0, .kind = TextureKind::cube});
    for (int face = 0; face < 6; ++face) {
        std::vector<std::uint8_t> bytes;
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x) {
                const float u = (float(x) + 0.5f) / side * 2 - 1, v = (float(y) + 0.5f) / side * 2 - 1;
                const float up = (face == 2 ? 1.f : face == 3 ? -1.f : -v) / std::sqrt(1 + u * u + v * v);
                const Color color = up > 0 ? lerp(Color{0.85f, 0.88f, 0.9f}, Color{0.25f, 0.45f, 0.8f}, std::sqrt(up))
                                           : lerp(Color{0.6f, 0.58f, 0.55f}, Color{0.35f, 0.3f, 0.28f}, -up * 4);
                for (const float channel : {color.r, color.g, color.b, 1.f})
                    bytes.push_back(std::uint8_t(channel * 255));
            }
        cube->setBytes(bytes, 0, face);
    }
    cube->apply();
    return cube;
}

} // namespace

TEST_F(PictureTest, example) {
    camera->object()->setPlacement({0, 2.6f, -6}, Quaternion::euler(20, 0, 0));
    sun->shadows = LightShadows::soft;
    environment().sky = makeAsset<Material>(Shader::find("Skybox/Cubemap"));
    environment().sky->set("_Tex", eveningSky());
    environment().fog = true;
    environment().fogColor = {0.8f, 0.82f, 0.85f};
    environment().fogStart = 10;
    environment().fogEnd = 60;

    const auto floor = place("Box", {0, -0.6f, 10}, {0.8f, 0.8f, 0.8f});
    floor->object()->setLocalScale({60, 0.2f, 60});
    floor->sharedMaterial()->set("_MainTex", checkered({0.9f, 0.9f, 0.9f}, {0.55f, 0.6f, 0.6f}));
    floor->sharedMaterial()->setTextureScale("_MainTex", {30, 30});
    const char* names[] = {"Box", "Sphere", "Cylinder", "Cone", "Wedge", "CornerWedge"};
    for (int i = 0; i < 6; ++i)
        place(names[i], {float(i % 3) * 1.7f - 1.7f, 0, float(i / 3) * 2}, fromHsv({float(i) / 6, 0.7f, 0.9f}))
            ->object()
            ->setRotation(Quaternion::euler(0, float(i) * 25, 0));

    const auto glass = place("Sphere", {0.9f, 0.1f, -1.2f}, {0.4f, 0.7f, 1, 0.45f});
    glass->setShadowCasting(ShadowCasting::off);
    glass->sharedMaterial()->setQueue(3000);
    glass->sharedMaterial()->set("_SrcBlend", 5);
    glass->sharedMaterial()->set("_DstBlend", 10);
    glass->sharedMaterial()->set("_ZWrite", 0);

    const auto lamp = newObject("lamp")->add<Light>();
    lamp->object()->setPosition({-0.8f, 0.2f, -1.2f});
    lamp->color = {1, 0.6f, 0.2f};
    lamp->range = 3;
    lamp->intensity = 0.8f;
    newObject("effects")->add<PostVolume>()->effect<Vignette>().intensity.set(0.5f);

    const auto settings = makeAsset<PipelineSettings>();
    settings->fxaa = true;
    PipelineSettings::setActive(settings);

    step();
    const auto picture = captureScreen();
    writeFile(programFolder() + "/example.png", toPng(*picture));
    const Color sky = picture->pixel(640, 710), box = picture->pixel(470, 300);
    EXPECT_GT(sky.b, sky.r + 0.1f);
    EXPECT_GT(box.r, box.b + 0.2f);
}
