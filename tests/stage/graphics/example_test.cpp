// Scenes to look at: example.png and street.png beside the test program.
#include "stage/core/files.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/post_volume.h"
#include "support/picture.h"

using namespace stage;

namespace {

constexpr Color white = Color::white;

Asset<Texture> checkered(const Color& a, const Color& b) {
    auto texture = makeAsset<Texture>(TextureDescription{.width = 64, .height = 64, .levels = 0});
    texture->filter = Filter::trilinear;
    texture->anisotropy = 8;
    // Four squares of 32 x 32 pixels: (0, 0) gets b and (32, 0) gets a. The pattern joins itself
    // when repeated.
    for (int y = 0; y < 64; ++y)
        for (int x = 0; x < 64; ++x) texture->setPixel(x, y, (x / 32 + y / 32) % 2 ? a : b);
    texture->apply();
    return texture;
}

// Colours from straight above to the horizon, and from there to straight below.
Asset<Material> sky(const Color& above, const Color& horizon, const Color& haze, const Color& below) {
    constexpr int side = 32;
    auto cube =
        makeAsset<Texture>(TextureDescription{.width = side, .height = side, .levels = 0, .kind = TextureKind::cube});
    for (int face = 0; face < 6; ++face) {
        std::vector<std::uint8_t> bytes;
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x) {
                const float u = (float(x) + 0.5f) / side * 2 - 1, v = (float(y) + 0.5f) / side * 2 - 1;
                // The height of the direction through this pixel, from -1 to 1. Faces 2 and 3 look
                // straight up and down; on the four sides v runs downwards, so the first rows are
                // the highest. The root brings the direction to length 1: in a corner of the upper
                // face it gives 1 / sqrt(3), about 0.58.
                const float up = (face == 2 ? 1.f : face == 3 ? -1.f : -v) / std::sqrt(1 + u * u + v * v);
                // The root makes the colour change fastest near the horizon: at a height of 0.25
                // it is already halfway to above. Downwards the change is quicker still, and at
                // -0.25 it has arrived at below.
                const Color color = up > 0 ? lerp(horizon, above, std::sqrt(up)) : lerp(haze, below, -up * 4);
                for (const float channel : {color.r, color.g, color.b, 1.f})
                    bytes.push_back(std::uint8_t(channel * 255));
            }
        cube->setBytes(bytes, 0, face);
    }
    cube->apply();
    const auto material = makeAsset<Material>(Shader::find("Skybox/Cubemap"));
    material->set("_Tex", cube);
    return material;
}

} // namespace

TEST_F(PictureTest, example) {
    camera->object()->setPlacement({0, 2.6f, -6}, Quaternion::euler(20, 0, 0));
    sun->shadows = LightShadows::soft;
    environment().sky = sky({0.25f, 0.45f, 0.8f}, {0.85f, 0.88f, 0.9f}, {0.6f, 0.58f, 0.55f}, {0.35f, 0.3f, 0.28f});
    environment().fog = true;
    environment().fogColor = {0.8f, 0.82f, 0.85f};
    environment().fogStart = 10;
    environment().fogEnd = 60;

    // The centre at -0.6 and a thickness of 0.2 put the top at -0.5, which is where shapes of unit
    // size centred at 0 stand.
    const auto floor = place("Box", {0, -0.6f, 10}, {0.8f, 0.8f, 0.8f});
    floor->object()->setLocalScale({60, 0.2f, 60});
    floor->sharedMaterial()->set("_MainTex", checkered({0.9f, 0.9f, 0.9f}, {0.55f, 0.6f, 0.6f}));
    // 30 repeats over 60 units make one repeat 2 units long, so a square of the pattern measures 1
    // unit.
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
    // From here on the local sky hides the function of that name. The second pixel is on the first
    // shape, whose hue of 0 is red; y counts from the bottom, so 710 is near the upper edge.
    const Color sky = picture->pixel(640, 710), box = picture->pixel(470, 300);
    EXPECT_GT(sky.b, sky.r + 0.1f);
    EXPECT_GT(box.r, box.b + 0.2f);
}

TEST_F(PictureTest, streetOfLamps) {
    camera->object()->setPlacement({-1, 3.2f, -7}, Quaternion::euler(5, 4, 0));
    environment().sky = sky({0.05f, 0.08f, 0.2f}, {0.75f, 0.4f, 0.3f}, {0.25f, 0.18f, 0.2f}, {0.05f, 0.05f, 0.08f});
    environment().fog = true;
    environment().fogColor = {0.22f, 0.18f, 0.24f};
    environment().fogStart = 20;
    environment().fogEnd = 180;
    sun->object()->setRotation(Quaternion::euler(12, 160, 0));
    sun->color = {0.5f, 0.55f, 0.9f};
    sun->intensity = 0.15f;

    const auto block = [&](const Vector3& at, const Vector3& size, const Color& color, std::string_view mesh = "Box") {
        const auto renderer = place(mesh, at, color);
        renderer->object()->setLocalScale(size);
        return renderer;
    };
    // The top of the street is at 0, and it reaches from z = -20 to 160.
    block({0, -0.05f, 70}, {8, 0.1f, 180}, {0.35f, 0.35f, 0.38f});
    for (const float side : {-1.f, 1.f}) {
        block({side * 6, 0, 70}, {4, 0.3f, 180}, {0.6f, 0.58f, 0.55f});
        for (int i = 0; i < 14; ++i) {
            // Heights from 5 to 11.4 that differ between the two sides: for i = 1 they are 8.2 on
            // one and 11.4 on the other. The + 1 keeps the remainder from being negative for side
            // -1 and i = 0.
            const float height = 5 + float((i * 7 + int(side) + 1) % 5) * 1.6f;
            // Half the height as centre lets each house stand on the ground, whatever its height.
            block({side * 11, height / 2, float(i) * 10}, {6, height, 8.5f},
                  fromHsv({repeat(float(i) * 0.37f + side * 0.1f, 1), 0.25f, 0.8f}));
        }
        for (int i = 0; i < 20; ++i) {
            // Posts on one side are 6 units apart. The shift of 1.5 either way puts the two sides
            // 3 units out of step, so each lamp faces a gap.
            const Vector3 foot{side * 4.6f, 0, float(i) * 6 + side * 1.5f};
            block(foot + Vector3{0, 1.75f, 0}, {0.12f, 3.5f, 0.12f}, {0.2f, 0.2f, 0.22f}, "Cylinder");
            block(foot + Vector3{0, 3.6f, 0}, {0.35f, 0.35f, 0.35f}, white, "Sphere")
                ->sharedMaterial()
                ->set("_EmissionColor", Color{1, 0.85f, 0.55f});
            const auto lamp = newObject("lamp")->add<Light>();
            // Moved 0.4 towards the street and below the globe, so the light comes from outside
            // both the globe and the post.
            lamp->object()->setPosition(foot + Vector3{-side * 0.4f, 3.3f, 0});
            lamp->color = {1, 0.7f, 0.4f};
            lamp->intensity = 11;
            lamp->range = 10;
        }
    }
    block({1.5f, 0.7f, 10}, {1.8f, 1.2f, 3.6f}, {0.9f, 0.35f, 0.3f});

    // A screen above the street shows the red thing from the other side.
    const auto eye = newObject("second")->add<Camera>();
    eye->object()->setPlacement({-1.2f, 1.9f, 17}, Quaternion::euler(8, 155, 0));
    // 512 x 288 has the same shape as the screen of 4.8 x 2.7 on which it is shown, so nothing is
    // stretched.
    eye->target = makeAsset<RenderTarget>(512, 288, 24);
    const auto screen = block({-0.5f, 5.4f, 9}, {4.8f, 2.7f, 0.1f}, white);
    const auto shining = makeAsset<Material>(Shader::find("UI/UIDefault"));
    shining->set("_MainTex", Asset<Texture>(eye->target));
    screen->setSharedMaterial(shining);
    // The frame is larger than the screen and stands behind it: its front is at z = 9.025, the
    // screen's at 8.95.
    block({-0.5f, 5.4f, 9.1f}, {5.1f, 3, 0.15f}, {0.1f, 0.1f, 0.1f});

    const auto settings = makeAsset<PipelineSettings>();
    settings->fxaa = settings->hdr = true;
    PipelineSettings::setActive(settings);
    newObject("effects")->add<PostVolume>()->effect<Bloom>().intensity.set(0.6f);

    step();
    const auto picture = captureScreen();
    writeFile(programFolder() + "/street.png", toPng(*picture));
    // The scene has 114 renderers, so drawing each once per camera takes at most 228 batches.
    // Drawing them again for each lamp would need thousands.
    EXPECT_LT(frameStats().all.batches, 400); // for two cameras with 40 lamps
}
