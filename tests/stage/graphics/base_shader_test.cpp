// What the values of an object do to its picture.
#include "stage/graphics/command_list.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/mesh_tools.h"
#include "stage/graphics/shader_globals.h"
#include "stage/graphics/texture.h"
#include "support/print_maths.h"
#include "support/small_picture.h"
#include <chrono>
#include <random>

using namespace stage;

namespace {

// A box that fills the view, lit alike from all sides, so that its colours show as they are.
class BaseShader : public SmallPicture {
protected:
    BaseShader() {
        environment().ambientMode = AmbientMode::color;
        environment().ambientColor = Color::white;
        sun->setEnabled(false);
        // The 4 pixels of a row span 2 units, so a pixel is 0.5 units wide. Tests that move or
        // scale the box count on it.
        box->object()->setLocalScale({2, 2, 2});
    }

    // Letters for the colours of the texture, the top row first.
    std::string letters() {
        // Draws a new frame before it reads. lettersThere() only reads, for a picture that
        // something other than a frame has drawn, such as a command list.
        step();
        return lettersThere();
    }
    std::string lettersThere() {
        std::string rows;
        const std::vector<Color> seen = pixels();
        // The lowest row of pixels comes first, so counting down from 3 writes the top row first.
        // Each row takes 5 characters with its space, and the lowest one begins at 15.
        for (int y = 3; y >= 0; --y) {
            for (int x = 0; x < 4; ++x) {
                const Color& c = seen[y * 4 + x];
                // Green is asked first, and blue only if green and red are both low. White
                // therefore needs red and green alone: yellow would also read as w, and magenta as
                // r.
                rows += c.g > 0.5f ? (c.r > 0.5f ? 'w' : 'g') : c.r > 0.5f ? 'r' : c.b > 0.5f ? 'b' : '.';
            }
            rows += ' ';
        }
        return rows;
    }

    // What games make of a value.
    float number() {
        constexpr float all[] = {0, 1, 0.1f, -1, 7, -0.3f, 1e30f, 1e-30f, NAN, infinity, -infinity};
        // About three draws in four take one of the first six, tame values; the others take any of
        // the 11. The five extreme ones thus come about once in nine draws (5/44), so that they
        // also meet ordinary values in the same round.
        return all[random() % (random() % 4 ? 6 : std::size(all))];
    }

    Ref<MeshRenderer> box = place("Box", {}, Color::white);
    // The seed is fixed and each test gets a new fixture, so a round that fails comes back with
    // the same values in the next run.
    std::minstd_rand random{3};
};

TEST_F(BaseShader, PlacesTheTexture) {
    const auto four = makeAsset<Texture>(2, 2);
    four->filter = Filter::point;
    // The first two colours are the lower row: red and green below, blue and white above, as the
    // first case spells out. Each texel then covers 2 by 2 pixels.
    four->setPixels(std::vector<Color>{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, Color::white});
    four->apply();

    const Vector4 plain{1, 1, 0, 1};
    struct Case {
        const char* name;
        int space;
        Vector4 uv, offset;
        const char* seen;
    };
    // The last two numbers of uv turn the texture: 0, 1 leaves it, and 1, 0 turns it by a quarter,
    // so that white goes from the upper right to the upper left. Moved by 0.5, the texture starts
    // with its other half and goes on from its beginning, since it repeats.
    const Case cases[] = {
        {"as the mesh says", 0, plain, {}, "bbww bbww rrgg rrgg "},
        {"twice as often", 0, {2, 2, 0, 1}, {}, "bwbw rgrg bwbw rgrg "},
        {"moved by half", 0, plain, {0.5f, 0, 0, 0}, "wwbb wwbb ggrr ggrr "},
        {"turned to the left", 0, {1, 1, 1, 0}, {}, "wwgg wwgg bbrr bbrr "},
        {"once for each unit of the object", 1, plain, {}, "bwbw rgrg bwbw rgrg "},
        {"once for each unit of the world", 2, plain, {}, "bwbw rgrg bwbw rgrg "},
    };
    for (const auto& [name, space, uv, offset, seen] : cases) {
        PropertyBlock values;
        values.set("_MainTex", four);
        // Must match the scale of the box. At 2 units across, a texture laid once for each unit
        // shows twice, just as with a uv scale of 2.
        values.set("_ObjectScale", Vector4{2, 2, 2, 0});
        values.set("_UVSpaceType", space);
        values.set("_UVParams", uv);
        values.set("_UVOffsets", offset);
        box->setBlock(values);
        EXPECT_EQ(letters(), seen) << name;
    }
}

// The weakest devices still see what metals and smooth things are. The dull rest goes without.
TEST_F(BaseShader, ShinesOnTheWeakestTierIfItMirrors) {
    sun->setEnabled(true);
    environment().ambientColor = {0.3f, 0.3f, 0.3f};
    box->sharedMaterial()->set("_MainColor", Color{0.6f, 0.2f, 0.1f});
    const struct {
        const char* what;
        float smoothness, metallic;
        bool mirrors;
    } table[] = {{"metal", 0.3f, 1, true}, {"polished wood", 0.8f, 0, true}, {"chalk", 0.2f, 0, false}};
    for (const auto& [what, smoothness, metallic, mirrors] : table) {
        // Sets all three values every time, so that no picture depends on the one before.
        const auto seen = [&](bool weak, float smooth, float metal) {
            setGlobalKeyword("_VORKO_HARDWARE_VERY_LOW", weak);
            box->sharedMaterial()->set("_Smoothness", smooth);
            box->sharedMaterial()->set("_Metallic", metal);
            return shown();
        };
        const Color plain = seen(true, 0, 0), good = seen(false, smoothness, metallic);
        // The full picture must first differ visibly from the dull one. Otherwise the next check
        // would pass whichever of the two the weak tier resembles.
        EXPECT_GT(distance(good, plain), 0.01f) << what;
        EXPECT_LT(distance(seen(true, smoothness, metallic), mirrors ? good : plain), 0.004f) << what;
    }
}

TEST_F(BaseShader, GlowsAndLetsThingsShowThrough) {
    // With a black colour, the white light around adds next to nothing to the glow.
    box->sharedMaterial()->set("_MainColor", Color::black);
    PropertyBlock values;
    values.set("_EmissionColor", Color{0.5f, 0, 0, 1});
    box->setBlock(values);
    EXPECT_NEAR(shown().r, 0.5f, 0.01f);
    values.set("_EmissionIntensity", 2.f);
    box->setBlock(values);
    // The intensity multiplies linear light, not the sRGB value: 0.5 is about 0.214 linear,
    // doubled 0.428, and that shows as about 0.69, not 1.
    EXPECT_NEAR(shown().r, toSrgb(toLinear(0.5f) * 2), 0.01f);

    values.set("_Transparency", 0.25f);
    box->setBlock(values);
    EXPECT_EQ(shown().a, 1) << "its material blends nothing";
    box->sharedMaterial()->set("_SrcBlend", 5);
    box->sharedMaterial()->set("_DstBlend", 10);
    // Now the transparency weighs the glow over an empty picture: 0.428 * 0.25 is 0.107 linear, or
    // about 0.36 in sRGB.
    EXPECT_NEAR(shown().r, toSrgb(toLinear(0.5f) * 2 * 0.25f), 0.01f);
}

TEST_F(BaseShader, MirrorsTheLightWhereItIsSmooth) {
    environment().ambientColor = Color::black;
    sun->setEnabled(true);
    sun->object()->setRotation({}); // from behind the camera
    sun->intensity = 0.25f;
    // Pure blue tells two kinds of light apart. Red can only come from a highlight that ignores
    // the colour of the box, as on the glossy one; metal tints its highlight, so its red stays 0
    // while its blue grows.
    box->sharedMaterial()->set("_MainColor", Color{0, 0, 1});
    const auto seen = [&](float smoothness, float metallic) {
        PropertyBlock values;
        values.set("_Smoothness", smoothness);
        values.set("_Metallic", metallic);
        box->setBlock(values);
        return shown();
    };
    const Color dull = seen(0, 0), glossy = seen(0.5f, 0), metal = seen(0.5f, 1);
    EXPECT_EQ(dull.r, 0);
    EXPECT_GT(glossy.r, 0.1f) << "white, whatever its own colour";
    EXPECT_GE(glossy.b, dull.b);
    EXPECT_EQ(metal.r, 0);
    EXPECT_GT(metal.b, dull.b);
}

// What is set for all: a game's style, its clouds and the fog in its valleys.
TEST_F(BaseShader, StandsInTheAirOfItsWorld) {
    PropertyBlock& globals = globalProperties();
    // The auto drops the reference, so this is a copy. The test changes the shared values
    // themselves and writes the copy back at its end.
    const auto before = globals;
    environment().ambientColor = Color::black;
    sun->setEnabled(true);
    sun->object()->setRotation({});
    const Color plain = shown();
    setGlobalKeyword("_WORLD_AIR", true);
    EXPECT_EQ(shown(), plain) << "a clear day";

    const auto ramp = makeAsset<Texture>(2, 1), clouds = makeAsset<Texture>(1, 1);
    // Keeps the brightest light at the green end; a repeating ramp would go round to the red one.
    ramp->wrap = Wrap::clamp;
    ramp->setPixels(std::vector<Color>{{1, 0, 0}, {0, 1, 0}});
    clouds->setPixels(std::vector<Color>{Color::white});
    for (const auto& texture : {ramp, clouds}) texture->apply();
    globals.set("_Ramp", ramp);
    // Full light reads the green end, and the ramp's colour multiplies the light: only the green
    // part of the plain picture is left.
    EXPECT_EQ(shown(), Color(0, plain.g, 0)) << "in the sun";
    globals.set("_Ramp", Asset<Texture>());
    globals.set("_CloudShadowNoiseTex", clouds);
    // Full strength takes all of the sun, and there is no other light, so the box turns black. The
    // clouds stay on below, and whatever blue is seen there comes from the fog.
    globals.set("_CloudNoiseShadowStrength", 1.f);
    EXPECT_EQ(shown(), Color::black);

    globals.set("heightFogParameter", Vector4{100, 1, 0, 0});
    globals.set("heightFogColor", Color{0, 0, 1});
    EXPECT_EQ(shown(), Color(0, 0, 1));
    globals.set("heightFogParameter", Vector4{100, 1, -50, 0}); // far below
    EXPECT_EQ(shown(), Color::black);
    globals = before;
    setGlobalKeyword("_WORLD_AIR", false);
}

// However a game sets them, they take some of the sun's light, and nothing else.
TEST_F(BaseShader, IsNeitherBlackenedNorLitByClouds) {
    PropertyBlock& globals = globalProperties();
    const auto before = globals;
    environment().ambientColor = {0.2f, 0.2f, 0.2f};
    // The lower bound: the box without any sun. The upper one, sunny, is the box in the sun before
    // the air is switched on.
    const float shade = shown().r;
    sun->setEnabled(true);
    sun->object()->setRotation(Quaternion::euler(30, 0, 0));
    sun->intensity = 0.3f;
    const float sunny = shown().r;
    setGlobalKeyword("_WORLD_AIR", true);
    for (int round = 0; round < 100; ++round) {
        for (const char* value : {"_CloudNoiseShadowStrength", "_CloudShadowCloudMix", "_GlobalShadowStrength",
                                  "_GlobalNdotLStrength", "_HorizonFade"})
            globals.set(value, number());
        for (const char* value : {"_CloudShadowTexTillingOffset", "_CloudShadowSmooth", "_CloudDrift"})
            globals.set(value, Vector4{number(), number(), number(), number()});
        const float seen = shown().r;
        // Comparisons with NaN are false, so a pixel that is no number fails here as well.
        ASSERT_TRUE(seen >= shade - 0.01f && seen <= sunny + 0.01f) << seen << " in round " << round;
    }
    globals = before;
    setGlobalKeyword("_WORLD_AIR", false);
}

TEST_F(BaseShader, StaysWhiteInAnyWhiteMist) {
    PropertyBlock& globals = globalProperties();
    const auto before = globals;
    setGlobalKeyword("_WORLD_AIR", true);
    // White mixed with white is white for any sound share of fog, so only a share that breaks the
    // sum, such as NaN, can show. That is why the pictures can be compared exactly.
    globals.set("heightFogColor", Color::white);
    for (int round = 0; round < 100; ++round) {
        for (const char* value : {"heightFogParameter", "heightFogFadeEnd"})
            globals.set(value, Vector4{number(), number(), number(), number()});
        ASSERT_EQ(shown(), Color::white) << "round " << round;
    }
    globals = before;
    setGlobalKeyword("_WORLD_AIR", false);
}

// Light changes by leaps from triangle to triangle: that is no reason to read the coarser levels of the ramp.
TEST_F(BaseShader, HasNoSeamsInAnyStyle) {
    environment().ambientColor = Color::black;
    sun->setEnabled(true);
    sun->object()->setRotation({});
    // Turned and widened, the box still fills the view: its half width of 2 is more than the 1.42
    // from the middle of the view to a corner. The edge between the triangles of its front now
    // crosses the pixels at a slant.
    box->object()->setRotation(Quaternion::euler(0, 0, 30));
    box->object()->setLocalScale({4, 4, 1});
    const auto ramp = makeAsset<Texture>(TextureDescription{.width = 64, .height = 1, .levels = 0});
    std::vector<Color> shades(64, Color::black);
    // Only the last 2 of 64 shades are white, so coarser levels darken the bright end: at 16
    // texels the last one averages two white and two black shades, and a single texel would hold
    // 2/64, about 0.03. A pixel that read those would not be a w.
    shades.back() = shades[62] = Color::white;
    ramp->wrap = Wrap::clamp;
    ramp->setPixels(shades);
    ramp->apply();
    const auto before = globalProperties();
    globalProperties().set("_Ramp", ramp);
    setGlobalKeyword("_WORLD_AIR", true);
    EXPECT_EQ(letters(), "wwww wwww wwww wwww ");
    globalProperties() = before;
    setGlobalKeyword("_WORLD_AIR", false);
}

// Cloth shimmers in the sun, but a widget may show a figure without it.
TEST_F(BaseShader, LightsFiguresOnlyWithTheirOwnSun) {
    environment().ambientColor = Color::black;
    box->setSharedMaterial(makeAsset<Material>(Shader::find("Vorko/Character/V4_1/Body")));
    sun->setEnabled(true);
    EXPECT_GT(shown().g, 0.1f);
    // A mask of 2 has only bit 1 set, which leaves out the layer of the box. With the ambient
    // light black too, any shimmer that ignored the mask would show.
    sun->cullingMask = 2;
    EXPECT_EQ(shown(), Color::black);
}

// Or a wig stays where somebody fades.
TEST_F(BaseShader, LetsAllThingsFade) {
    for (const char* shader : {"Vorko/Scene/Base", "Vorko/Scene/Voxel/Base", "Vorko/Scene/Voxel/GrassGround",
                               "Vorko/Character/V4_1/Body", "Vorko/Character/V4_1/Hair"}) {
        SCOPED_TRACE(shader);
        const auto material = makeAsset<Material>(Shader::find(shader));
        material->set("_Transparency", 0.25f);
        box->setSharedMaterial(material);
        EXPECT_EQ(shown().a, 1) << "its material blends nothing";
        material->set("_SrcBlend", 5);
        material->set("_DstBlend", 10);
        // The alpha has to arrive whole. Weighed by itself, as the colour is, it would be 0.25 *
        // 0.25 = 0.0625.
        EXPECT_NEAR(shown().a, 0.25f, 0.01f);
        // The cut must look at the alpha of the texture before the fading. Made on the faded 0.25,
        // it could remove the whole box.
        material->setKeyword("_ALPHATEST_ON", true);
        EXPECT_NEAR(shown().a, 0.25f, 0.01f) << "what its texture leaves of it";
    }
}

TEST_F(BaseShader, LeavesOutThePaintOfItsVertices) {
    const auto mesh = box->object()->component<MeshHolder>()->ownMesh();
    // Blue vertices take the red out of a white material, as 1 * 0 = 0. With _VertexColor at 0 the
    // paint is ignored and the red comes back.
    mesh->setColors(std::vector(mesh->vertexCount(), Color{0, 0, 1}));
    for (const char* shader :
         {"Vorko/Scene/Base", "Vorko/Scene/Plant", "Vorko/Scene/Voxel/Base", "Vorko/Scene/Voxel/GrassGround"}) {
        SCOPED_TRACE(shader);
        box->setSharedMaterial(makeAsset<Material>(Shader::find(shader)));
        EXPECT_LT(shown().r, 0.01f);
        PropertyBlock values;
        values.set("_VertexColor", 0);
        box->setBlock(values);
        EXPECT_GT(shown().r, 0.3f);
        // Takes _VertexColor back, so that the next shader is seen with its own default first.
        box->setBlock({});
    }
}

// First there is nothing, then something that shines, then somebody who looks as ever.
TEST_F(BaseShader, LetsFiguresAppear) {
    for (const char* shader : {"Vorko/Character/V4_1/Body", "Vorko/Character/V4_1/Hair"})
        for (const char* effect : {"_CHARACTER_BORN_EFFECT", "_CHARACTER_BORN_EFFECT_FULL"}) {
            SCOPED_TRACE(std::string(shader) + effect);
            const auto material = makeAsset<Material>(Shader::find(shader));
            material->set("_MainColor", Color{0.5f, 0.5f, 0.5f});
            box->setSharedMaterial(material);
            const auto picture = [&](double seconds) {
                app.step(seconds);
                return pixels();
            };
            const auto usual = picture(0);
            material->setKeyword(effect, true);
            // Birth lies a millisecond ahead, so the picture taken without moving the clock is
            // still empty. The next one is 0.749 seconds into the effect, and the last one 2.749
            // seconds, when nothing of it may be left.
            material->set("_BornAt", float(platform.clock.time) + 0.001f);
            EXPECT_EQ(picture(0), std::vector(16, Color::clear));
            const auto early = picture(0.75f);
            EXPECT_NE(early, usual);
            EXPECT_NE(early, std::vector(16, Color::clear));
            EXPECT_EQ(picture(2), usual);
        }
}

TEST_F(BaseShader, SharesItsAirWithDecals) {
    camera->givesDepth = true;
    const auto decal = place("Box", {0, 0, -1}, Color::white);
    const auto material = makeAsset<Material>(Shader::find("Vorko/Decal/Deferred"));
    material->set("_MainColor", Color{1, 0, 0});
    decal->setSharedMaterial(material);
    // The decal reaches from z = -2 to 0 and so holds the front of the white box at z = -1, the
    // surface it paints. It is 1 unit wide, which is the middle 2 of 4 pixels.
    decal->object()->setLocalScale({1, 1, 2});
    EXPECT_EQ(letters(), "wwww wrrw wrrw wwww ");
    const auto before = globalProperties();
    globalProperties().set("heightFogParameter", Vector4{100, 1, 0, 0});
    globalProperties().set("heightFogColor", Color{0, 0, 1});
    setGlobalKeyword("_WORLD_AIR", true);
    // The fog has to cover the decal like the wall behind it; a decal that ignored it would still
    // show red in the middle.
    EXPECT_EQ(letters(), "bbbb bbbb bbbb bbbb ");
    globalProperties().set("_FogEnable", 0.f);
    EXPECT_EQ(letters(), "wwww wrrw wrrw wwww ");
    globalProperties() = before;
    setGlobalKeyword("_WORLD_AIR", false);
}

// Flames fade in the mist; all that is round them would else show as a bright square.
TEST_F(BaseShader, GlowsWithoutTheAirBeforeIt) {
    const auto flame = makeAsset<Material>(Shader::find("Vorko/Particle"));
    flame->set("_DstBlend", 1);
    flame->set("_Cull", 2);
    box->setSharedMaterial(flame);
    const auto before = globalProperties();
    globalProperties().set("_FogEnable", 1.f);
    environment().fog = true;
    environment().fogColor = {0, 0, 1};
    environment().fogStart = 0;
    environment().fogEnd = 8; // 4 units before the camera, half of it is left
    // (8 - 4) / 8 = 0.5 of the flame is left, in linear light. Ordinary fog would also add half of
    // its own blue and bring that to 1. Here it only dims, so a black flame adds nothing.
    EXPECT_NEAR(toLinear(shown().r), 0.5f, 0.03f);
    EXPECT_NEAR(toLinear(shown().b), 0.5f, 0.03f);
    flame->set("_Color", Color::black);
    EXPECT_EQ(shown().b, 0);
    globalProperties() = before;
}

// There rounding makes two ways of length 1 more than alike.
TEST_F(BaseShader, ShinesWhereItLooksAtTheViewer) {
    box->sharedMaterial()->set("_Smoothness", 1);
    const Vector3 seen{-0.25f, -0.25f, 0}; // in the middle of a pixel
    for (int i = 0; i < 100; ++i) {
        // Rounding differs from place to place, so the camera tries 100 of them, from z = -2 to
        // -4.97.
        camera->object()->setPosition({0, 0, -2 - 0.03f * float(i)});
        const Vector3 way = normalized(seen - camera->object()->position());
        box->object()->setRotation(Quaternion::look(way));
        // The box is 2 deep and way has length 1, so its front passes through the point seen, at a
        // right angle to the line from the camera.
        box->object()->setPosition(seen + way);
        ASSERT_GT(shown().g, 0.5f) << i;
    }
}

// Their normals add up to none.
TEST_F(BaseShader, LightsCardsWhoseSidesShareTheirCorners) {
    const auto card = makeAsset<Mesh>();
    card->setPositions(std::vector<Vector3>{{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}});
    // Each triangle comes twice, the second time with its corners in reverse. The two normals
    // cancel at every corner, and the shader has to light the card without a usable one.
    card->setIndices(std::vector<std::uint32_t>{0, 1, 2, 0, 2, 3, 2, 1, 0, 3, 2, 0}, Topology::triangles);
    recalculateNormals(*card);
    box->object()->component<MeshHolder>()->setSharedMesh(card);
    EXPECT_EQ(letters(), "wwww wwww wwww wwww ");
}

// On the processor it took minutes, and with more pixels for ever.
TEST_F(BaseShader, DrawsTexturesHoweverFarTheyAreStretched) {
    const auto texture = makeAsset<Texture>(TextureDescription{.width = 64, .height = 64, .levels = 0});
    texture->filter = Filter::trilinear;
    texture->anisotropy = 6;
    texture->setPixels(std::vector(64 * 64, Color::white));
    texture->apply();
    box->sharedMaterial()->set("_MainTex", texture);
    const auto card = makeAsset<Mesh>();
    card->setPositions(std::vector<Vector3>{{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}});
    card->setNormals(std::vector<Vector3>(4, Vector3{0, 0, -1}));
    // Half of the card's width fills 64 pixels, so one pixel spans about 31,250 repeats, or 2
    // million texels, across but only half a texel upwards. Sampling in proportion to that ratio
    // would hardly end.
    card->setUv(0, std::vector<Vector2>{{0, 0}, {4e6f, 0}, {4e6f, 1}, {0, 1}});
    card->setIndices(std::vector<std::uint32_t>{0, 2, 1, 0, 3, 2}, Topology::triangles);
    box->object()->component<MeshHolder>()->setSharedMesh(card);
    camera->target = makeAsset<RenderTarget>(64, 64, 24);
    const auto start = std::chrono::steady_clock::now();
    step();
    EXPECT_EQ(copyOf(camera->target)->pixel(32, 32), Color::white);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(20));
}

TEST_F(BaseShader, BendsPlantsMoreTheHigherTheyAre) {
    PropertyBlock& globals = globalProperties();
    const auto before = globals;
    // The origin of the box lies on the lower edge of the picture, so the middles of the rows are
    // 0.25, 0.75, 1.25 and 1.75 units above it.
    box->object()->setPosition({-0.75f, -1, 0});
    box->object()->setLocalScale({0.5f, 4, 1}); // the left column, as high as the picture
    const auto plant = makeAsset<Material>(Shader::find("Vorko/Scene/Plant"));
    box->setSharedMaterial(plant);
    EXPECT_EQ(letters(), "w... w... w... w... ");
    const auto gust = makeAsset<Texture>(1, 1);
    gust->setPixels(std::vector<Color>{Color::white});
    gust->apply();
    globals.set("_WindVectorFieldTex", gust);
    globals.set("_WindStretch", 1.f);
    EXPECT_EQ(letters(), "w... w... w... w... ") << "no wind moves what does not give way";
    globals.set("_BendStrength", 1.f);
    // The lowest row moves by one pixel and the next two by two, while the top row is left empty.
    EXPECT_EQ(letters(), ".... ..w. ..w. .w.. ") << "leans to the right";
    // So does whatever draws it once more.
    const auto again = makeAsset<Material>(Shader::find("Hidden/Selector"));
    // Draws in red, so the letters tell whose pixels are seen. Red has to land where the plant was
    // white; without the same bending it would stand in the left column.
    again->set("_meshID", Vector4{1, 0, 0, 1});
    again->setQueue(2001);
    box->setSharedMaterials({plant, again});
    EXPECT_EQ(letters(), ".... ..r. ..r. .r.. ") << "as a further material";
    box->setSharedMaterials({plant});
    // The list has to set its target, clear it and set the view before it draws, as it runs
    // outside a frame. Clearing removes the plant, so the red seen afterwards is the list's own.
    CommandList list;
    list.setTarget(camera->target);
    list.clearColor(Color::clear);
    list.clearDepth();
    list.setView(camera->view(), camera->projection());
    list.drawRenderer(box, again);
    list.execute();
    // letters() would draw a new frame over what the list has made.
    EXPECT_EQ(lettersThere(), ".... ..r. ..r. .r.. ") << "in a list";
    globals.set("_WindStretch", NAN);
    EXPECT_EQ(letters(), "w... w... w... w... ") << "a wind that is no number";

    // However it blows, a wide hedge stays where it has grown.
    box->object()->setLocalScale({8, 4, 1});
    // The hedge reaches from x = -4.75 to 3.25, far past the view's edges at -1 and 1. Its lowest
    // row stays white as long as the wind moves it by a bounded amount, and breaks if a corner
    // flies off or becomes NaN.
    for (int round = 0; round < 60; ++round) {
        for (const char* value : {"_WindStretch", "_BendStrength", "_WindTexTiling", "_GlobalIdleWindSpeed",
                                  "_GlobalIdleWindTiling", "_Sway"})
            globals.set(value, number());
        globals.set("_WindDirection", Vector4{number(), number(), number(), 0});
        globals.set("_WindDrift", Vector4{number(), number(), number(), number()});
        ASSERT_EQ(letters().substr(15), "wwww ") << "round " << round;
    }
    globals = before;
}

} // namespace
