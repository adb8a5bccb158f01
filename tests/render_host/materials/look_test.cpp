/*
 * Checks how material sets sent through the render API end up on the renderers of render object 1.
 * Most tests build that object with showMesh or showLevels, send a set with look or with a
 * transparency, water or legacy call, and then read two places: the renderer's property block and
 * its shared material. Values normally belong in the block, so that a material used by others
 * keeps its own. The object has to be registered before the calls, which find it by its id. The
 * last two tests drive RenderManager directly instead.
 */
#include "../render_host_test.h"
#include "native/engine/builders/material.h"
#include "native/engine/builders/texture.h"
#include "render_host/materials/material_block_component.h"
#include "render_host/materials/render_manager.h"
#include "render_host/objects/sandbox_object_manager.h"
#include "render_host/textures/texture_manager.h"
#include "stage/graphics/lod_group.h"
#include "stage/graphics/start.h"
#include "stage/graphics/texture.h"
#include "support/print_maths.h"

namespace render_host {
namespace {

using engine::eMaterialParamType;
using stage::Vector4;
using standin::Material;

class Looks : public RenderHostTest {
protected:
    // Graphics starts here, after the base fixture has made the app and before a test body asks
    // for materials or textures.
    Looks() { stage::startGraphics(app); }

    // The block component goes on the same object as the renderer, so with levels of detail near
    // and far have one each and the parent has none.
    static stage::Ref<stage::MeshRenderer> mesh(const stage::Ref<stage::SceneObject>& object) {
        object->add<MaterialBlockComponent>();
        object->add<SandboxObjectManager>();
        return object->add<stage::MeshRenderer>();
    }
    // Render object 1, alone or with two levels.
    stage::Ref<stage::MeshRenderer> showMesh() {
        const auto object = stage::newObject("box");
        addRenderObject({.sandboxId = 1, .gameObject = object});
        return mesh(object);
    }
    // The parent that is registered has no renderer itself; its LodGroup lists the two children. A
    // call for id 1 therefore has to reach both of them to change what is seen.
    std::vector<stage::Ref<stage::Renderer>> showLevels() {
        const auto object = stage::newObject("tree");
        addRenderObject({.sandboxId = 1, .gameObject = object});
        const stage::Ref<stage::Renderer> near = mesh(stage::newObject("near", object)),
                                          far = mesh(stage::newObject("far", object));
        object->add<stage::LodGroup>()->setLevels({{0.5f, {near}}, {0.1f, {far}}});
        return {near, far};
    }

    void look(const Material& set) { call.updateMaterialParamSetForMesh(api, 1, standin::createMaterial(engine, set)); }
};

const auto color = [](float r, float g, float b) { return native::sColor{r, g, b, 1}; };

TEST_F(Looks, ValuesGoToTheBlockOfEachRenderer) {
    const auto box = showMesh();
    // The scale is set before the look is sent, because the block is expected to receive it along
    // with the values of the set.
    box->object()->setLocalScale({2, 3, 4});
    const native::sVector2 half{0.5f, 0.25f};
    look({.parameters =
              {
                  {"_Cutoff", eMaterialParamType::kInt, 3},
                  {"_Metallic", eMaterialParamType::kRange, 0.25f},
                  {"_UVOffsets", eMaterialParamType::kVector2, half},
                  {"_Tiling", eMaterialParamType::kVector2, half},
                  {"_MainTex_Offset", eMaterialParamType::kVector2, half},
                  {"_MainTex_Tiling", eMaterialParamType::kVector2, native::sVector2{2, 3}},
                  {"_MainColor", eMaterialParamType::kColor, color(1, 0, 0)},
                  {"_EmissionColor", eMaterialParamType::kHDRColor, native::sHDRColor{4, 0, 0, 1}},
                  {"_FogEnable", eMaterialParamType::kBool, true},
                  {"_MainTex", eMaterialParamType::kTexture, -1},
                  {"_BumpMap", eMaterialParamType::kTexture, -1},
              },
          .arrays = {{"_Weights", eMaterialParamType::kInt, {1, 2}},
                     {"_Spots", eMaterialParamType::kVector2, {half, half}}}});
    const stage::PropertyBlock& block = box->block();
    EXPECT_EQ(block.number("_Cutoff"), 3);
    EXPECT_EQ(block.number("_Metallic"), 0.25f);
    // A vector of two is filled up with zeros to the four numbers a block holds.
    EXPECT_EQ(block.vector("_UVOffsets"), (Vector4{0.5f, 0.25f, 0, 0}));
    EXPECT_EQ(block.vector("_Tiling"), (Vector4{0.5f, 0.25f, 0, 0}));
    // Tiling and offset of a texture arrive as two parameters and are joined in one vector, tiling
    // first: {2, 3} and {0.5, 0.25} give {2, 3, 0.5, 0.25}. The plain _Tiling above is not treated
    // like this and keeps a vector of its own.
    EXPECT_EQ(block.vector("_MainTex_ST"), (Vector4{2, 3, 0.5f, 0.25f}));
    EXPECT_EQ(block.color("_MainColor"), (stage::Color{1, 0, 0, 1}));
    EXPECT_EQ(block.color("_EmissionColor"), (stage::Color{4, 0, 0, 1}));
    EXPECT_EQ(block.number("_FogEnable"), 1);
    // Two things are asked here: that the block has an entry for the texture at all, and that the
    // entry is empty. The first is an ASSERT because the next line looks into the entry.
    ASSERT_TRUE(block.ownTexture("_MainTex"));
    EXPECT_FALSE(*block.ownTexture("_MainTex")) << "reads as the shader's default";
    EXPECT_FALSE(block.ownTexture("_BumpMap")); // the shader has none
    // Lists are stored under their name with "Array" added, and their vectors are padded like
    // single ones.
    EXPECT_EQ(block.numbers("_WeightsArray"), (std::vector<float>{1, 2}));
    EXPECT_EQ(block.vectors("_SpotsArray"), (std::vector<Vector4>(2, {0.5f, 0.25f, 0, 0})));
    // No parameter of the set has this name; the numbers are the local scale given to the box
    // above.
    EXPECT_EQ(block.vector("_ObjectScale"), (Vector4{2, 3, 4, 0}));
    EXPECT_EQ(box->object()->component<MaterialBlockComponent>()->matParamSet.m_color, (stage::Color{1, 0, 0, 1}));

    // The shared material keeps its own.
    EXPECT_EQ(box->sharedMaterial()->color("_MainColor"), stage::Color::white);
    EXPECT_EQ(box->sharedMaterial()->textureScale("_MainTex"), (stage::Vector2{1, 1}));

    // A set with this name leaves the renderer's material in place although it brings a cull mode.
    // The handles are compared, since an equal copy would also be a change.
    const auto former = box->sharedMaterial();
    look({.name = "Character3.0/Materials/Character_Batch", .cullMode = 0});
    EXPECT_EQ(box->sharedMaterial(), former);
}

TEST_F(Looks, WhereAShaderWantsThemValuesGoToAMaterialOfTheObjectsOwn) {
    const auto box = showMesh();
    look({.shader = "Not/There", .parameters = {{"_MainColor", eMaterialParamType::kColor, color(0, 1, 0)}}});
    // The same kind of parameter went to the block in the test before. With this shader name the
    // block stays empty and the material itself takes the colour.
    EXPECT_TRUE(box->block().empty());
    EXPECT_EQ(box->sharedMaterial()->color("_MainColor"), (stage::Color{0, 1, 0, 1}));

    // A white colour is planted in the component's block, which is not yet on the renderer. If the
    // size update pushed that block to the renderer, white would win over the green of the
    // material, so the size has to go into the material too.
    box->object()->component<MaterialBlockComponent>()->materialPropertyBlock.set("_MainColor", stage::Color::white);
    call.updatePrimitiveSize(api, 1, {2, 3, 4});
    EXPECT_TRUE(box->block().empty()) << "would hide the material's colour";
    EXPECT_EQ(box->sharedMaterial()->vector("_ObjectScale"), (Vector4{2, 3, 4, 0}));
}

TEST_F(Looks, SomeNumbersAreSwitches) {
    const auto box = showMesh();
    // Sends the number and then asks the renderer for its material anew, since a look may have
    // given it another one.
    const auto use = [&](float value) {
        look({.parameters = {{"_UseBatch", eMaterialParamType::kFloat, value}}});
        return box->sharedMaterial()->keyword("_TEXTUREMODE_TEXTUREARRAY");
    };
    EXPECT_TRUE(use(1));
    const auto on = box->sharedMaterial();
    // The switch is on at 1 and still off at 0.999, so the number is not rounded to the nearest
    // whole one.
    EXPECT_FALSE(use(0.999f));
    // Switching off gives the box a different material. Clearing the keyword in the first one
    // would change other renderers that share it.
    EXPECT_TRUE(on->keyword("_TEXTUREMODE_TEXTUREARRAY")) << "others may use it";
}

TEST_F(Looks, ListsOfTexturesLieInAnArrayOfTheObjectsOwn) {
    auto& arrays = render_host::TextureManager::Instance();
    // The key is registered under the list's plain name, without "Array", and before the look that
    // brings the list.
    arrays.RegisterShaderTextureArrayKey("Vorko/Scene/Base", "_Skins",
                                         arrays.RegisterTextureKey({.width = 64,
                                                                    .height = 64,
                                                                    .textureFormat = stage::TextureFormat::ASTC_4,
                                                                    .usageName = "Skins",
                                                                    .sharedTextureArray = false},
                                                                   1));
    // Texture 0 is 16 by 16 with 256 pixels, textures 1 and 2 are 8 by 8 with 64. The number of
    // colours has to match the square of the edge.
    for (const int id : {0, 1, 2})
        call.createTexture(
            api,
            standin::createTexture(
                engine, standin::painted(id ? 8 : 16, std::vector(id ? 64 : 256, stage::Color::white), true)),
            id);
    const auto box = showMesh();
    // Nothing was created under id 99, so its place in the list must be marked as empty without
    // disturbing the others.
    look({.arrays = {{"_Skins", eMaterialParamType::kTexture, {1, 0, 2, 99}}}});
    const auto textures = box->block().texture("_SkinsArray");
    ASSERT_TRUE(textures);
    EXPECT_EQ(textures->slices(), 2) << "two halves fit into one";
    const auto places = box->block().numbers("_SkinsIndex");
    ASSERT_EQ(places.size(), 20u);
    // Read in the order of the list: texture 1 lies in slice 0, texture 0 fills slice 1, and
    // texture 2 joins texture 1 in slice 0. The unknown 99 and the unused fifth place are both -1.
    // The index list has 20 places however few textures were sent.
    EXPECT_THAT(std::vector(places.begin(), places.begin() + 5), testing::ElementsAre(0, 1, 0, -1, -1));
    EXPECT_EQ(box->block().vectors("_SkinsAtlas")[2], (Vector4{0.5f, 0, 0.5f, 6}));

    // The array belongs to the object and goes with it; the handle held by this test turns empty
    // and does not keep it alive.
    call.releaseObject(api, {}, 1);
    EXPECT_FALSE(textures);
}

TEST_F(Looks, EachLevelOfDetailHasTheLook) {
    const auto levels = showLevels();
    const Material red{.parameters = {{"_MainColor", eMaterialParamType::kColor, color(1, 0, 0)}},
                       .transparency = 0.5f};
    look(red);
    for (const auto& level : levels) {
        // The transparency of 0.5 in the set is enough to move both levels to the late queue.
        EXPECT_EQ(level->sharedMaterial()->queue(), 3000);
        EXPECT_EQ(level->block().color("_MainColor"), (stage::Color{1, 0, 0, 1}));
    }
    // A fade adds its number to the block of both levels, and must not cost them the colour that
    // the look put there.
    call.updateMeshTransparency(api, 1, standin::createMaterial(engine, red), 0.5f);
    for (const auto& level : levels) {
        EXPECT_EQ(level->block().number("_Transparency"), 0.5f);
        EXPECT_EQ(level->block().color("_MainColor"), (stage::Color{1, 0, 0, 1})) << "still there";
    }
}

TEST_F(Looks, CharactersFadeWhateverTheirSetSays) {
    const auto body = showMesh();
    // The set asks for blend factors 1 and 0, but the separate transparency argument decides: 0.3
    // gives 5 and 10 with queue 3000, while 1 gives 1 and 0 with queue 2000. Depth is written in
    // both cases.
    const auto fade = [&](float transparency) {
        call.updateCharacterTransparency(api, 1, standin::createMaterial(engine, {.srcBlend = 1, .dstBlend = 0}),
                                         transparency);
        const auto& material = *body->sharedMaterial();
        return std::tuple(material.integer("_SrcBlend"), material.integer("_DstBlend"), material.integer("_ZWrite"),
                          material.queue());
    };
    EXPECT_EQ(fade(0.3f), std::tuple(5, 10, 1, 3000));
    EXPECT_EQ(fade(1), std::tuple(1, 0, 1, 2000));
}

// However often a look is sent, it begins once; and again, once it was off.
TEST_F(Looks, AvatarsAreBornOnce) {
    const auto body = showMesh();
    // The step comes first so that the clock moves on between two looks. Otherwise a birth time
    // written again could not be told from one that was kept.
    const auto bornAt = [&](const char* effect, float on) {
        step();
        look({.shader = "Vorko/Character/V4_1/Body", .parameters = {{effect, eMaterialParamType::kFloat, on}}});
        return body->block().number("_BornAt");
    };
    for (const char* effect : {"_CHARACTER_BORN_EFFECT", "_CHARACTER_BORN_EFFECT_FULL"}) {
        const float born = bornAt(effect, 1);
        EXPECT_EQ(born, float(platform.clock.time));
        // Sending the effect again while it is on keeps the first time; a new time here would
        // start the effect over with every look.
        EXPECT_EQ(bornAt(effect, 1), born);
        call.updateCharacterTransparency(
            api, 1,
            standin::createMaterial(engine, {.shader = "Vorko/Character/V4_1/Body",
                                             .parameters = {{effect, eMaterialParamType::kFloat, 1.f}}}),
            0.5f);
        EXPECT_TRUE(body->sharedMaterial()->keyword(effect)) << "also while it fades";
        // Switching off sets the time back to 0, which lets the next look with the effect on begin
        // a later birth.
        EXPECT_EQ(bornAt(effect, 0), 0);
        EXPECT_GT(bornAt(effect, 1), born);
        // Leaves the effect off, so that the second name starts from a body that is not being
        // born.
        bornAt(effect, 0);
    }
}

TEST_F(Looks, TheOlderWayAndTheShape) {
    const auto box = showMesh();
    // A reference into the component, so the checks below see what later calls change without
    // fetching it again.
    const auto& own = box->object()->component<MaterialBlockComponent>()->matParamSet;
    call.setMaterialShape(api, 1, engine::ePrimitiveShape::kShapeCapsule);
    EXPECT_EQ(own.scaleType, MaterialBlockComponent::PrimitiveScaleType::capsule);
    call.updateMaterialLegacy(api, 1, engine::eMaterialType::kWood, 2, 3, 90, color(0, 0, 1), 4, 0.1f, 0.2f, 0.5f, 0.6f,
                              -1, engine::eUVSpreadType::kWorldSpaceUV);
    const Vector4 uv = box->block().vector("_UVParams");
    // The first two numbers are the tiling, the others sine and cosine of the angle: 90 degrees
    // gives 1 and 0. The cosine is not exactly 0 in floats, so it is left out here and compared
    // with a tolerance.
    EXPECT_EQ((Vector4{uv.x, uv.y, uv.z, 0}), (Vector4{2, 3, 1, 0}));
    EXPECT_NEAR(uv.w, 0, 1e-6f);
    EXPECT_EQ(box->block().integer("_UVSpaceType"), 2);
    // The legacy call has no argument for the shape; this number comes from the capsule set before
    // it.
    EXPECT_EQ(box->block().integer("_PrimitiveScaleType"), 2);
    EXPECT_EQ(box->block().number("_EmissionIntensity"), 4);
    call.setMaterialShape(api, 1, engine::ePrimitiveShape::kShapeCylinder);
    // A cylinder has no scale type of its own and takes the general one, replacing the capsule's.
    EXPECT_EQ(own.scaleType, MaterialBlockComponent::PrimitiveScaleType::primitive);
}

TEST_F(Looks, WaterHasAMaterialOfItsOwn) {
    const auto lake = showLevels();
    // An empty set first puts an ordinary material on both levels, so there is something to
    // compare the water's own material with.
    look({});
    const auto shared = lake[0]->sharedMaterial();
    call.updateWaterMaterial(api, 1, color(0, 1, 1), color(1, 1, 1), 2, 3, color(0, 0, 1), 4, 5, true);
    for (const auto& level : lake) {
        EXPECT_NE(level->sharedMaterial(), shared);
        EXPECT_EQ(level->sharedMaterial()->integer("_Cull"), 1);
        EXPECT_EQ(level->sharedMaterial()->number("_ShoreCutoff"), 5);
    }
    // It keeps its look when it fades.
    look({.shader = "Vorko/BasicPrimitive/CartoonWater"});
    call.updateWaterMaterial(api, 1, color(0, 1, 1), color(1, 1, 1), 2, 3, color(0, 0, 1), 4, 5, true);
    // The fade comes last and must leave the water's material on the renderers: _ShoreCutoff and
    // _Cull are still read from it, while the transparency goes to the block.
    call.updateMeshTransparency(api, 1,
                                standin::createMaterial(engine, {.shader = "Vorko/BasicPrimitive/CartoonWater"}), 0.5f);
    for (const auto& level : lake) {
        EXPECT_EQ(level->sharedMaterial()->number("_ShoreCutoff"), 5);
        EXPECT_EQ(level->sharedMaterial()->integer("_Cull"), 1);
        EXPECT_EQ(level->block().number("_Transparency"), 0.5f);
    }
    EXPECT_TRUE(call.hasMaterialProperties(api, "Materials/Scene/Base", "", "_MainColor"));
    // A material that cannot be found simply has no such property, and no render object is needed
    // to ask.
    EXPECT_FALSE(call.hasMaterialProperties(api, "Materials/Nowhere", "", "_MainColor"));
}

TEST_F(Looks, RenderersAreKnownWithTheirFirstMesh) {
    RenderManager& manager = *RenderManager::Instance();
    const auto box = showMesh();
    manager.RegisterRenderer(box);
    // A registered renderer without a mesh is not listed yet; it appears once UpdateRenderMesh
    // finds one.
    EXPECT_TRUE(manager.AllRenderer().empty());
    const auto first = stage::makeAsset<stage::Mesh>(), second = stage::makeAsset<stage::Mesh>();
    const auto holder = box->object()->add<stage::MeshHolder>();
    for (const auto& mesh : {first, second}) {
        holder->setSharedMesh(mesh);
        manager.UpdateRenderMesh(box->object());
    }
    ASSERT_EQ(manager.AllRenderer().size(), 1u);
    // The second mesh neither adds an entry nor replaces the mesh in the first. Code that needs
    // the current mesh must ask the holder instead.
    EXPECT_EQ(manager.AllRenderer().begin()->mesh, first);
    manager.UnregisterRenderer(box);
    EXPECT_TRUE(manager.AllRenderer().empty());
}

TEST_F(Looks, FramesAreCountedForATenthOfASecond) {
    platform.clock.setRealTime(10);
    const auto manager = RenderManager::Instance();
    step(); // it counts from here on
    EXPECT_EQ(manager->FPS, 0);
    for (int frame = 1; frame <= 8; ++frame) {
        platform.clock.setRealTime(10 + frame * 0.03);
        step();
    }
    // Frames come 0.03 s apart. Three make 0.09, still under a tenth of a second; the fourth makes
    // 0.12 and closes the count, so the rate is 4 / 0.12, about 33.3. Eight frames are two such
    // spans.
    EXPECT_NEAR(manager->FPS, 4 / 0.12, 0.01);
}

} // namespace
} // namespace render_host
