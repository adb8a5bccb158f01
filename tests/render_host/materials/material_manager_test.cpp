/*
 * Checks how the parameter sets of the engine become materials. A set is reduced to a MaterialKey
 * of its settings, and sets with equal keys share one material from MaterialManager. Beside this
 * path the tests cover materials owned by one object id, materials loaded by name, fresh copies
 * made from a set, and descriptions for merging. The manager is one shared instance, so a test
 * that needs something in it, such as the scene materials, puts it there before asking. Several
 * failures are told by a log line together with an empty or adjusted result, so the log is
 * recorded as well.
 */
#include "bindings/render/classes.h"
#include "native/engine/builders/material.h"
#include "render_host/materials/material_manager.h"
#include "render_host/materials/render_manager.h"
#include "render_host/start.h"
#include "stage/graphics/pipeline_settings.h"
#include "stage/graphics/render_target.h"
#include "stage/graphics/start.h"
#include "stage/scene/resources.h"
#include "support/app.h"
#include "support/log_recorder.h"
#include "support/print_maths.h"
#include "support/test_engine.h"
#include <gmock/gmock.h>

namespace render_host {
namespace {

using engine::eMaterialParamType;
using standin::Material;

class Materials : public AppTest {
protected:
    Materials() { stage::startGraphics(app); }

    engine::sMaterialParamSet set(const Material& content) {
        return engine::sMaterialParamSet(standin::createMaterial(engine, content));
    }
    MaterialKey key(const Material& content) { return MaterialKey::FromMaterialParamSet(set(content)); }
    // Looks up the material by the settings alone. It does not promise that the values in the set
    // have been written to it.
    stage::Asset<stage::Material> shared(const Material& content) {
        return MaterialManager::Instance().GetMaterialByShader(set(content));
    }

    TestEngine engine;
    LogRecorder log;
};

TEST_F(Materials, TransparencyDecidesHowASetIsBlended) {
    // Without a transparency, known factors pass (5, 10), while a factor of 12 or -1 drops the
    // pair to 1 and 0. A transparency below 1 overrides whatever the set asks, even unknown
    // factors, with 5, 10 and depth writing on. At 1 the set's own factors count again. NAN
    // behaves like no fading, so 4 and 0 stay.
    const struct {
        Material set;
        int source, destination, depthWrite;
    } cases[] = {
        {{.srcBlend = 5, .dstBlend = 10}, 5, 10, 0},
        {{.srcBlend = 5, .dstBlend = 12}, 1, 0, 0},
        {{.srcBlend = 1, .dstBlend = 0, .transparency = 0}, 5, 10, 1},
        {{.srcBlend = 5, .dstBlend = 12, .transparency = 0.5f}, 5, 10, 1},
        {{.srcBlend = 5, .dstBlend = 1, .transparency = 1}, 5, 1, 0},
        {{.srcBlend = 5, .dstBlend = -1, .transparency = 1}, 1, 0, 0},
        {{.srcBlend = 4, .dstBlend = 0, .transparency = NAN}, 4, 0, 0},
    };
    for (const auto& [set, source, destination, depthWrite] : cases) {
        const MaterialKey made = key(set);
        EXPECT_EQ(std::tuple(made.srcBlend, made.dstBlend, made.zwrite), std::tuple(source, destination, depthWrite))
            << set.srcBlend << ", " << set.dstBlend << ", " << set.transparency;
    }
    EXPECT_EQ(key({.cullMode = 1}).cullMode, 1);
    // A cull mode of 3 is out of range and becomes 2.
    EXPECT_EQ(key({.cullMode = 3}).cullMode, 2);
}

TEST_F(Materials, SetsOfTheSameSettingsShareAMaterial) {
    EXPECT_EQ(MaterialKey::KeywordId("abc"), 1677554);
    const auto plain = shared({});
    EXPECT_EQ(plain->shader()->name, "Vorko/Scene/Base");
    // A colour is a value and not a setting, and a keyword that is listed but off counts like one
    // that is missing. Neither may lead to another material; a keyword that is on does.
    EXPECT_EQ(shared({.parameters = {{"_MainColor", eMaterialParamType::kColor, native::sColor{1, 0, 0, 1}}},
                      .keywords = {{"_ALPHATEST_ON", false}}}),
              plain);
    EXPECT_NE(shared({.keywords = {{"_ALPHATEST_ON", true}}}), plain);

    // Their keys are the same sum.
    const Material both{.cullMode = 0, .transparency = 0.5f}, front{.srcBlend = 5, .dstBlend = 10, .cullMode = 1};
    // One set gives depth write 1 with cull mode 0, the other depth write 0 with cull mode 1. The
    // ASSERT makes sure that their sums really collide, for otherwise the checks below would show
    // nothing. A lookup by the sum alone would hand one of them the other's material.
    ASSERT_EQ(key(both).keyValue, key(front).keyValue);
    EXPECT_EQ(shared(both)->number("_Cull"), 0);
    EXPECT_EQ(shared(both)->number("_ZWrite"), 1);
    EXPECT_EQ(shared(front)->number("_Cull"), 1);
    EXPECT_EQ(shared(front)->number("_ZWrite"), 0);
}

TEST_F(Materials, WhatIsSeenThroughIsDrawnLate) {
    const auto glass = shared({.disabledPasses = {"shadow"}, .transparency = 0.5f});
    EXPECT_EQ(glass->tag("RenderType"), "Transparent");
    EXPECT_EQ(glass->queue(), 3000);
    EXPECT_FALSE(glass->passOn("shadow"));
    // A queue named by the set wins over the 3000 that transparency would give, but 0 counts as
    // none, and an opaque set then gets 2000.
    EXPECT_EQ(shared({.renderQueue = 2600, .transparency = 0.5f})->queue(), 2600);
    EXPECT_EQ(shared({.renderQueue = 0})->queue(), 2000);
}

TEST_F(Materials, AnObjectsOwnMaterialFollowsItsSets) {
    MaterialManager& materials = MaterialManager::Instance();
    const auto own = materials.GetEntityMaterial(7, set({.disabledPasses = {"shadow"}, .transparency = 0.5f}));
    EXPECT_EQ(own->name, "7_Vorko/Scene/Base");
    // The same id gets the same material back, reshaped. What the earlier set changed must be
    // undone: queue and tag return to opaque, depth is written and the shadow pass is on again. An
    // unknown render type is taken as opaque.
    EXPECT_EQ(materials.GetEntityMaterial(7, set({.renderQueue = -1, .renderType = "Unknown"})), own);
    EXPECT_EQ(own->queue(), 2000);
    EXPECT_EQ(own->number("_ZWrite"), 1);
    EXPECT_EQ(own->tag("RenderType"), "Opaque");
    EXPECT_TRUE(own->passOn("shadow"));

    // Another shader does not lead to another material either; the shader is exchanged in place
    // and the mismatch is logged, so renderers holding the material follow.
    EXPECT_EQ(materials.GetEntityMaterial(7, set({.shader = "UI/UIDefault"})), own);
    EXPECT_THAT(log.lines, testing::Contains("0 Existing material shader name Vorko/Scene/Base is not same with "
                                             "materialParamSet.shaderName UI/UIDefault!"));
    EXPECT_EQ(own->shader()->name, "UI/UIDefault");
    materials.RemoveEntityMaterial(7);
    EXPECT_NE(materials.GetEntityMaterial(7, set({})), own);
}

TEST_F(Materials, NamedMaterialsComeOpaqueAndTransparent) {
    using enum MaterialManager::MaterialSurfaceType;
    MaterialManager& materials = MaterialManager::Instance();
    const auto opaque = materials.GetMaterial("Materials/Scene/Base", Opaque);
    const auto transparent = materials.GetMaterial("Materials/Scene/Base", Transparent);
    EXPECT_EQ(opaque->queue(), 2000);
    EXPECT_EQ(transparent->queue(), 3000);
    // A cutout is not a third kind here: it shares the opaque material, while the transparent one
    // is separate.
    EXPECT_EQ(materials.GetMaterial("Materials/Scene/Base", TransparentCutout), opaque);

    for (const bool soft : {true, false}) {
        const auto particles = set({.parameters = {{"SOFTPARTICLES_ON", eMaterialParamType::kBool, soft}}});
        // The choice is carried in the name: the set's parameter selects a name, and GetMaterial
        // turns that name into a material with the keyword on or off. A set without the parameter
        // leaves the name as it was.
        const auto name = RenderManager::GetSoftParticleMatName("Materials/Scene/Base", particles);
        EXPECT_EQ(materials.GetMaterial(name, Opaque)->keyword("SOFTPARTICLES_ON"), soft) << name;
    }
    EXPECT_EQ(RenderManager::GetSoftParticleMatName("Materials/Scene/Base", set({})), "Materials/Scene/Base");
    // The soft variant must be a material apart, or the plain one fetched earlier would have
    // changed too.
    EXPECT_FALSE(opaque->keyword("SOFTPARTICLES_ON"));

    EXPECT_FALSE(materials.GetMaterial("Materials/Nowhere", Opaque));
    EXPECT_THAT(log.lines, testing::Contains("2 Material Materials/Nowhere not exist!"));
}

TEST_F(Materials, PicturesAreMadeSmaller) {
    const auto picture = stage::makeAsset<stage::Texture>(4, 4, stage::ColorSpace::linear);
    // Red fills the two left columns, green every second column. Halved, a pixel covers two
    // columns, so red stays whole or absent while green is mixed from one lit and one dark column.
    for (int i = 0; i < 16; ++i) picture->setPixel(i % 4, i / 4, {i % 4 < 2 ? 1.0f : 0, i % 2 ? 1.0f : 0, 0, 1});
    picture->apply();
    stage::Texture levels({.width = 4, .height = 4, .levels = 0});
    MaterialManager::CopyRTtoTex(MaterialManager::ReduceSize(picture, 2), levels, 1);
    // The copy goes to level 1; level 0 must be left untouched.
    EXPECT_EQ(levels.pixels(0)[0], stage::Color(0, 0, 0, 0));
    const auto half = levels.pixels(1);
    for (const auto& [pixel, red] : {std::pair(0, 1), {1, 0}, {2, 1}, {3, 0}}) {
        // The mean is taken in linear light: green comes to 0.5 there, which is 0.735 once encoded
        // as sRGB. Averaging encoded values would give 0.5 and look too dark.
        EXPECT_NEAR(half[pixel].r, red, 0.01);
        EXPECT_NEAR(half[pixel].g, 0.735, 0.01) << "half the light, as it looks";
    }
}

TEST_F(Materials, KeysLikeThoseOfSceneMaterialsGiveThem) {
    MaterialManager& materials = MaterialManager::Instance();
    materials.CreateSceneMaterials();
    for (const char* name : {"Base", "Bush", "ShadowOnly"}) {
        const auto asset = stage::loadAsset<stage::Material>(std::string("Materials/Scene/") + name);
        // A key read back from a loaded asset has to find the scene material of that name. If two
        // of the three had equal keys, one name would come back twice.
        EXPECT_EQ(materials.GetMaterial(MaterialKey::FromMirelMaterial(*asset))->name, name);
    }
}

// Besides the usual kinds it holds three awkward entries: a texture id that was not created, a
// property the shader is not expected to have, and a parameter of unknown kind. None of them may
// spoil the other values.
const Material everyKind{.parameters = {
                             {"_Cutoff", eMaterialParamType::kInt, 3},
                             {"_Metallic", eMaterialParamType::kRange, 0.25f},
                             {"_UVOffsets", eMaterialParamType::kVector2, native::sVector2{1, 2}},
                             {"_MainColor", eMaterialParamType::kColor, native::sColor{0.5f, 0.5f, 0.5f, 1}},
                             {"_FogEnable", eMaterialParamType::kBool, true},
                             {"_MainTex", eMaterialParamType::kTexture, 99},
                             {"_NotThere", eMaterialParamType::kFloat, 4.f},
                             {"_Odd", eMaterialParamType::kUnknow, 0},
                         }};

TEST_F(Materials, SetsBecomeMaterialsWithValues) {
    MaterialManager& materials = MaterialManager::Instance();
    const auto sky = materials.GetMaterialFromParameterSet_BuildIn(set(everyKind));
    // This path writes the values into the shared material, whereas convertMaterial returns a new
    // one at each call. Both must carry the same values.
    EXPECT_EQ(sky, shared(everyKind));
    EXPECT_THAT(log.lines, testing::Contains("0 shader [Vorko/Scene/Base] texture param [_MainTex] has no default "
                                             "texture!"));
    EXPECT_FALSE(materials.GetMaterialFromParameterSet_BuildIn(set({.shader = "Nowhere"})));
    const auto voxel = materials.convertMaterial(set(everyKind));
    EXPECT_NE(voxel, materials.convertMaterial(set(everyKind)));
    for (const auto& material : {sky, voxel}) {
        EXPECT_EQ(material->number("_Cutoff"), 3);
        EXPECT_EQ(material->number("_Metallic"), 0.25f);
        EXPECT_EQ(material->vector("_UVOffsets"), (stage::Vector4{1, 2, 0, 0}));
        EXPECT_EQ(material->color("_MainColor"), (stage::Color{0.5f, 0.5f, 0.5f, 1}));
        EXPECT_EQ(material->number("_FogEnable"), 1);
    }
}

TEST_F(Materials, SetsBecomeDescriptionsForMerging) {
    using enum render_host::ShaderVariantType;
    auto record = MaterialManager::ConvertToVRPMaterialParam(set(everyKind));
    std::vector<render_host::ShaderVariantType> types;
    for (const auto& parameter : record.parameters) types.push_back(parameter.shaderVariantType);
    // The order of the set is kept, and the indexes below rely on it. Whole numbers, ranges,
    // booleans and the unknown kind all become floats, so nothing is dropped.
    EXPECT_THAT(types, testing::ElementsAre(eFloat, eFloat, eVector, eColor, eFloat, eTexture, eFloat, eFloat));
    EXPECT_EQ(record.parameters[0].floatValue, 3);
    // Colours are stored in linear light here: 0.5 becomes about 0.214. The materials in the test
    // before keep 0.5.
    EXPECT_NEAR(record.parameters[3].colorValue.r, 0.214f, 1e-3f);
    EXPECT_EQ(record.parameters[4].floatValue, 1);
    EXPECT_EQ(record.renderQueue, 2000);

    auto twin = record;
    twin.parameters.clear();
    EXPECT_EQ(twin.GetMaterialKey(), record.GetMaterialKey());
    // Dropping the parameters left the key equal. With keyValue at 0 and another cull mode it has
    // to differ.
    twin.keyValue = 0;
    twin.m_cullMode = 0;
    EXPECT_NE(twin.GetMaterialKey(), record.GetMaterialKey());
}

} // namespace
} // namespace render_host
