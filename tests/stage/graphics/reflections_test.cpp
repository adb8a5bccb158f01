/*
 * Draws a smooth metal box with a small camera and checks which surroundings it mirrors and is lit
 * by. The fixture turns the sun off and makes the ambient light black, so what is seen comes from
 * the environment's cube, from probes or from the light data attached to them. Tests give probes
 * cubes of plain colours, change a property and compare the colour shown after it. Steps build on
 * the state that earlier ones left, so their order matters. The environment is not part of the
 * fixture, which therefore takes the reflection out of it at the end.
 */
#include "stage/graphics/additional_data.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/reflection_probe.h"
#include "support/print_maths.h"
#include "support/small_picture.h"

using namespace stage;

namespace {

// A mirror that fills the picture.
class ReflectionsTest : public SmallPicture {
protected:
    ReflectionsTest() {
        sun->setEnabled(false);
        environment().ambientMode = AmbientMode::color;
        environment().ambientColor = Color::black;
        mirror = place("Box", {}, Color::white);
        mirror->object()->setLocalScale({3, 3, 1});
        mirror->sharedMaterial()->set("_Metallic", 1);
        mirror->sharedMaterial()->set("_Smoothness", 1);
    }
    ~ReflectionsTest() override { environment().reflection = nullptr; }

    static Asset<Texture> cube(const Color& color, int side = 1) {
        const auto made = makeAsset<Texture>(
            TextureDescription{.width = side, .height = side, .levels = 0, .kind = TextureKind::cube});
        fill(*made, color);
        return made;
    }
    // One set of bytes serves the painted faces, as a cube's faces are squares of equal size.
    // Faces from the given count on keep what they held.
    static void fill(Texture& cube, const Color& color, int faces = 6) {
        Bytes pixels;
        // Cutting off the fraction is exact for channels of 0 and 1, which these tests paint with;
        // 0.5 would become 127.
        for (int i = 0; i < cube.width() * cube.width(); ++i)
            for (const float channel : {color.r, color.g, color.b, color.a})
                pixels.push_back(std::uint8_t(channel * 255));
        for (int face = 0; face < faces; ++face) cube.setBytes(pixels, 0, face);
        cube.apply();
    }
    // The cube has a single colour, so what is seen tells which probe won, whatever direction is
    // mirrored.
    static Ref<ReflectionProbe> probe(const Color& color, const Vector3& size, int importance = 1) {
        const auto made = newObject("probe")->add<ReflectionProbe>();
        made->mode = ReflectionProbe::Mode::custom;
        made->boxSize = size;
        made->importance = importance;
        made->setCustomTexture(cube(color));
        return made;
    }
    void expectShown(const Color& color, const char* when) {
        const Color seen = shown();
        for (const auto channel : {&Color::r, &Color::g, &Color::b})
            EXPECT_NEAR(seen.*channel, color.*channel, 0.02f) << when << ": " << testing::PrintToString(seen);
    }

    Ref<MeshRenderer> mirror;
};

constexpr Color red{1, 0, 0}, green{0, 1, 0}, blue{0, 0, 1};

TEST_F(ReflectionsTest, ShowTheProbeThatCountsMost) {
    expectShown(Color::black, "nothing around");
    environment().reflection = cube(red, 4);
    expectShown(red, "the sky");
    const auto room = probe(green, {9, 9, 9});
    expectShown(green, "a room");
    // Both probes hold the mirror and have importance 1, so the smaller box has to win.
    const auto niche = probe(blue, {4, 4, 4});
    expectShown(blue, "a niche in the room");
    room->importance = 2;
    expectShown(green, "a more important room");
    // The room now reaches from 15.5 to 24.5 and no longer holds the mirror, so its higher
    // importance must not count.
    room->object()->setPosition({20, 0, 0});
    expectShown(blue, "the niche alone");
    niche->intensity = 0.5f;
    expectShown(toSrgb(blue * 0.5f), "a darker one");
    // A NaN must take the probe out of the choice, which leaves the environment's red cube.
    niche->boxSize = {4, 4, NAN};
    expectShown(red, "a box that is none");
    niche->boxSize = {4, 4, 4};
    niche->object()->setPosition({NAN, 0, 0});
    expectShown(red, "a place that is none");
    stage::destroy(niche->object());
    // The environment still refers to the cube when it is destroyed, and this has to count as no
    // reflection. The room is alive, but too far away.
    environment().reflection->destroy();
    expectShown(Color::black, "nothing around again");
}

TEST_F(ReflectionsTest, AreTheSameOnceAProbeWasHidden) {
    const auto first = probe(green, {9, 9, 9});
    // Equal in importance and size, so neither rule decides. Which one wins is left open; hiding
    // and showing the first must not change it.
    probe(blue, {9, 9, 9});
    const Color before = shown();
    for (const bool on : {false, true}) first->object()->setActive(on);
    expectShown(before, "shown again");
}

TEST_F(ReflectionsTest, FollowTheirCube) {
    const auto shownByIt = probe(green, {9, 9, 9});
    expectShown(green, "at first");
    const auto own = cube(blue, 2); // which is larger than all before
    shownByIt->setCustomTexture(own);
    expectShown(blue, "another cube");
    fill(*own, red);
    // The probe holds this very cube already, so comparing textures alone would find nothing new;
    // setting it again must bring the new paint along.
    shownByIt->setCustomTexture(own);
    expectShown(red, "the same, painted over");
    shownByIt->setEnabled(false);
    expectShown(Color::black, "switched off");
}

// A street of houses, each with its own.
TEST_F(ReflectionsTest, AreThoseOfThePlaceHoweverManyThereAre) {
    for (int i = 0; i < 12; ++i) probe(red, {9, 9, 9})->object()->setPosition({0, 0, 20 + 10.f * float(i)});
    // Houses stand 10 apart and are 9 wide: number 7 reaches from 65.5 to 74.5, so the mirror is
    // inside just one of them.
    for (int i = 0; i < 50; ++i) probe(i % 2 ? green : blue, {9, 9, 9})->object()->setPosition({10 * float(i), 0, 0});
    const auto changesAt = [&](int house) {
        const float x = 10 * float(house);
        mirror->object()->setPosition({x, 0, 0});
        camera->object()->setPosition({x, 0, -5});
        expectShown(house % 2 ? green : blue, "in a house");
        return frameStats().targetChanges;
    };
    // A first visit may have to copy a house's cube. House 7 comes last, so looking at it again
    // gives the count of target changes without a copy.
    for (const int house : {0, 49, 30, 7}) changesAt(house);
    const int again = changesAt(7);
    for (const int house : {0, 49, 30}) EXPECT_EQ(changesAt(house), again) << "no cube was copied again";
}

// A cellar set to dark red is not lit by the open sky.
TEST_F(ReflectionsTest, RoomsMayHaveALightOfTheirOwn) {
    using Data = ReflectionProbeAdditionalData;
    using enum Data::EnvironmentLightType;
    mirror->sharedMaterial()->set("_Metallic", 0);
    mirror->sharedMaterial()->set("_Smoothness", 0);
    environment().ambientColor = Color{0.5f, 0.5f, 0.5f};
    const auto room = newObject("room")->add<ReflectionProbe>();
    const auto data = additionalData<Data>(*room);
    const Color sky = environment().ambientColor, dark{0.4f, 0.1f, 0};
    // Blue is a trap: a normal that is level with the ground must take its light from the equator
    // alone.
    data->skyColor = data->groundColor = blue; // the surface faces the viewer
    data->equatorColor = green;
    expectShown(sky, "harmonics that were never sent");
    data->environmentLightType = gradient;
    expectShown(green, "from the sides");
    data->environmentLightType = color;
    data->ambientColor = dark;
    expectShown(dark, "one colour");
    data->environmentLightIntensity = 0.5f;
    // Strength works on linear light: a channel of 0.4 drops to about 0.29 and not to 0.2.
    expectShown(toSrgb(toLinear(dark) * 0.5f), "half as strong");
    data->environmentLightType = reflectionProbe;
    data->sphericalHarmonics = SphericalHarmonics::of(red);
    // Green becomes -1 times the normal's z, which is -1 toward the viewer, so it is 1 there like
    // red. The strength is still 0.5.
    data->sphericalHarmonics.at[1][2] = -1; // green from where the viewer is
    expectShown(toSrgb(Color{0.5f, 0.5f, 0}), "harmonics");
    // The last one is finite, so a check for finite numbers alone would let it through.
    for (const float wrong : {NAN, INFINITY, 1e30f}) {
        data->environmentLightIntensity = wrong;
        expectShown(sky, "a strength that is none");
    }
    data->environmentLightIntensity = 1;

    // As with what surfaces mirror, the more important room counts first, and ends softly.
    data->environmentLightType = color;
    const auto hall = probe(blue, {30, 30, 30}, 2);
    expectShown(dark, "a more important room without a light of its own");
    const auto light = additionalData<Data>(*hall);
    light->environmentLightType = color;
    light->ambientColor = blue;
    expectShown(blue, "a more important room");
    hall->boxSize = {2, 30, 30};
    // The wall is at -2.25 + 1 = -1.25. A point at x = -0.25 is one unit outside of it, and with a
    // blend of 2 gets 1 - 1/2 of the hall's light.
    hall->object()->setPosition({-2.25f, 0, 0}); // its wall is a unit away
    light->blend = 2;
    expectShown(toSrgb(lerp(toLinear(dark), toLinear(blue), 0.5f)), "half way out of it");
    hall->object()->setActive(false);
    room->object()->setPosition({20, 0, 0});
    expectShown(sky, "under the sky");
}

TEST_F(ReflectionsTest, TheLightOfARoomFallsOnAllThatIsLit) {
    const auto data = additionalData<ReflectionProbeAdditionalData>(*newObject("room")->add<ReflectionProbe>());
    data->environmentLightType = ReflectionProbeAdditionalData::EnvironmentLightType::color;
    data->ambientColor = green;
    const auto mesh = mirror->object()->component<MeshHolder>()->ownMesh();
    mesh->setColors(std::vector(std::size_t(mesh->vertexCount()), Color::white));
    for (const char* const shader :
         {"Vorko/Scene/Base", "Vorko/Scene/Plant", "Vorko/Scene/Voxel/Base", "Vorko/Scene/Voxel/GrassGround",
          "Vorko/Terrain/Water", "Vorko/BasicPrimitive/CartoonWater", "Vorko/Character/V4_1/Body",
          "Vorko/Character/V4_1/Hair", "Vorko/Terrain/Ground"}) {
        mirror->setSharedMaterial(makeAsset<Material>(Shader::find(shader)));
        // Each shader is measured against itself without the room's light, since they shade
        // differently and may have green of their own.
        data->environmentLightIntensity = 0;
        const float dark = shown().g;
        data->environmentLightIntensity = 1;
        EXPECT_GT(shown().g, dark + 0.2f) << shader;
    }
}

// Close to a wall, that shows where the middle of the room sees another one.
TEST_F(ReflectionsTest, KnowHowFarTheWallsAre) {
    const auto room = probe(green, {14, 60, 60});
    room->object()->setPosition({6, 0, 0});
    const auto sides = cube(Color::black, 4);
    fill(*sides, Color::white, 2); // the walls to the right and the left
    room->setCustomTexture(sides);
    // Turned by 15 degrees, the mirror sends the view back 30 degrees off its axis, roughly along
    // (-0.5, 0, -0.87). Taken as a plain direction, that hits the cube's black front or back.
    mirror->object()->setPlacement({0, 0, 0}, Quaternion::euler(0, 15, 0));
    expectShown(Color::black, "as seen from the middle");
    // The box reaches from -1 to 13. The ray meets the left wall after about 2 units, near z = -2;
    // from the middle at x = 6 that spot lies along (-7, 0, -2), which is a white side.
    room->boxProjection = true;
    expectShown(Color::white, "as seen from beside the left wall");
}

} // namespace
