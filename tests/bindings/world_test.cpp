// The order in which the engine shows, changes and releases a world: our side relies on it.
#include "bindings/render/classes.h"
#include "bindings/render/material_parameters.h"
#include "bindings/render_api/classes.h"
#include "bindings/resources/classes.h"
#include "bindings/scene/find_object.h"
#include "native/engine/builders/world.h"
#include "support/test_engine.h"
#include <gtest/gtest.h>

namespace engine {
namespace {

using standin::rgb;
using enum ePrimitiveShape;

// The record that the callbacks below share. It stands at namespace scope because they capture
// nothing.
std::string seen;

void tell(const char* what, int id) { seen += std::string(what) + ' ' + std::to_string(id) + '\n'; }
// Of an entity, by the id under which it says that it is shown.
void tell(const char* what, const cGameEntity& entity, int id) {
    // By the time of the call the entity's render component must already carry the id that is
    // passed along.
    EXPECT_EQ(entity._sRenderComponent().platformId(), id);
    seen += std::string(what) + ' ' + entity.name().value_or("") + '\n';
}

// Replaces these entries of the render API with recorders and empties the record. Call it before a
// world is shown, or the first calls are missed.
void recordAll() {
    seen.clear();
    using Api = sMirelRenderApi;
    Api::createPlace = [](int place) { tell("create place", place); };
    Api::activePlace = [](int place) { tell("activate place", place); };
    Api::deactivePlace = [](int place) { tell("deactivate place", place); };
    // The value returned becomes the id by which the texture is named later: number 1 is 41 in
    // materials and on release.
    Api::createTexture = [](sBaseTextureResource, int number) { return tell("texture", 40 + number), 40 + number; };
    // Every mesh gets the same id, so two meshes show up as two releases of 42.
    Api::createMesh = [](sMeshResource) { return tell("mesh", 42), 42; };
    Api::createBasicPrimitive = [](sGuid guid, int id, ePrimitiveShape, sVector3, sQuaternion, sVector3) {
        // Looking the entity up by guid works only if it is already registered when its shape is
        // made. The release below relies on the same in reverse: the entity must still be there.
        tell("shape", findObject(guid), id);
    };
    Api::createMeshInstance = [](sGuid guid, int mesh, int id, bool, bool, sVector3, sQuaternion, sVector3) {
        EXPECT_EQ(mesh, 42);
        tell("instance", findObject(guid), id);
    };
    Api::createObject = [](cGameEntity entity, int id, sVector3, sQuaternion, sVector3) { tell("object", entity, id); };
    Api::createVorkoUI = [](int id, int parent, cGameEntity entity) {
        tell("vorko element", entity, id);
        // Parent 0 stands for an element without a parent.
        if (parent) tell("  of", parent);
    };
    Api::postCreateVorkoUI = [](int id, cGameEntity entity) { tell("complete", entity, id); };
    Api::updateMaterialParamSetForMesh = [](int id, sMaterialParamSet set) {
        tell("material of", id);
        // Parameters that hold no texture are passed over, so the record shows just the texture
        // ids.
        for (const auto& parameter : parametersOf(set))
            if (const auto texture = std::get_if<TextureId>(&parameter.value)) tell("  texture", texture->value);
    };
    Api::updateCurrentCamera = [](int id, cGameEntity entity) { tell("current camera", entity, id); };
    Api::updateCamera = [](int id, cGameEntity entity) { tell("camera", entity, id); };
    Api::updateLight = [](cGameEntity entity, int id) { tell("light", entity, id); };
    Api::updateSkyLight = [](cGameEntity entity, int id) { tell("sky light", entity, id); };
    Api::updateEnvironment = [](sVector3 degrees, float, float, float) { tell("sun from", int(degrees.x)); };
    Api::updateUI = [](int id, cGameEntity entity) { tell("widget", entity, id); };
    Api::updateUiPropertiesAccordingly = [](int, int* properties, int count) {
        tell("properties", count);
        // The result decides what follows: 0 means that the change was dealt with, and 1 makes the
        // engine send the whole widget through updateUI. Only a list that begins with property 1
        // asks for that here.
        return int(properties[0] == 1);
    };
    Api::releaseObject = [](sGuid guid, int id) { tell("release", findObject(guid), id); };
    Api::removeVorkoUI = [](int id) { tell("remove element", id); };
    Api::releaseMesh = [](int id) { tell("release mesh", id); };
    Api::releaseTexture = [](int id) { tell("release texture", id); };
}

// Hands over the record and empties it, so each comparison covers what happened since the one
// before.
std::string whatHappened() { return std::exchange(seen, ""); }

TEST(World, IsShownAndReleasedInOrder) {
    const TestEngine engine;
    const int before = engine->liveBlocks();
    recordAll();
    standin::World world(engine);
    auto& boat = world.instance(world.mesh({}), "boat");
    // The flag is made before the mast that it will hang on, so the order of making differs from
    // the order of showing.
    auto& flag = world.shape(kShapeBox, "flag", rgb(0xff0000));
    auto& mast = world.shape(kShapeCylinder, "mast", rgb(0x806040)).on(boat);
    flag.on(mast).look("_MainTex", world.texture({eTextureFormat::kPNG, 1, 1, {{1}}}));
    world.camera();
    world.light(eLightType::kPoint, "lamp", rgb(0xffffff), 1);
    world.sun(rgb(0xffffff), 1).turned({40, 30, 0});
    auto& score = world.widget(kType_cUiTextObject, kType_sUiTextComponent, "score");
    auto& panel = world.vorkoWidget("panel");
    world.vorkoWidget("picture").on(panel);

    world.show(3);
    // Textures and meshes come before the objects that use them, and parents before children,
    // hence the mast before the flag. Ids count up in the order shown: boat 1, mast 2, flag 3,
    // camera 4, lamp 5, sun 6, score 7, panel 8, picture 9. That is why the picture is "of 8" and
    // the texture belongs to material 3. Materials, camera, lights and widgets are sent once the
    // objects exist, and the elements are completed last.
    EXPECT_EQ(whatHappened(),
              "create place 3\nactivate place 3\ntexture 41\nmesh 42\n"
              "instance boat\nshape mast\nshape flag\nobject EditCamera\nobject lamp\nobject sun\nobject score\n"
              "vorko element panel\nvorko element picture\n  of 8\n"
              "material of 1\nmaterial of 2\nmaterial of 3\n  texture 41\n"
              "current camera EditCamera\ncamera EditCamera\nlight lamp\nlight sun\nsky light sun\nsun from 40\nwidget "
              "score\n"
              "complete panel\ncomplete picture\n");

    // The list does not begin with property 1, so the recorder returns 0 and no widget update
    // follows.
    world.changed(score, {"m_text", "m_fontSize"});
    EXPECT_EQ(whatHappened(), "properties 2\n");
    // This member is property 1, so the recorder asks for the whole widget and gets it.
    world.changed(score, {"m_version"});
    EXPECT_EQ(whatHappened(), "properties 1\nwidget score\n");

    auto& buoy = world.instance(world.mesh({}), "buoy");
    // What is added to a shown world goes through the same order by itself: texture, mesh, object,
    // material. The buoy takes the next free id, 10.
    world.showLate(buoy.look("_MainTex", world.texture({eTextureFormat::kPNG, 1, 1, {{1}}})));
    EXPECT_EQ(whatHappened(), "texture 42\nmesh 42\ninstance buoy\nmaterial of 10\n  texture 42\n");

    world.release();
    // Objects go in the reverse order of their showing, so children end before their parents.
    // Meshes and textures follow once nothing uses them, and the place is deactivated last.
    EXPECT_EQ(whatHappened(),
              "release buoy\nremove element 9\nremove element 8\nrelease score\nrelease sun\nrelease lamp\n"
              "release EditCamera\nrelease flag\nrelease mast\nrelease boat\nrelease mesh 42\nrelease mesh 42\n"
              "release texture 41\nrelease texture 42\ndeactivate place 3\n");
    EXPECT_EQ(engine->liveBlocks(), before);
}

TEST(World, WhatMovesTakesItsChildrenAlongInOneCallAStep) {
    const TestEngine engine;
    recordAll();
    standin::World world(engine);
    world.shape(kShapeBox, "ground", rgb(0));
    auto& wheel = world.group("wheel").at({0, 5, 0});
    auto& cabin = world.shape(kShapeBox, "cabin", rgb(0)).on(wheel).at({0, 0, 2});
    world.eachStep = [&](float seconds) {
        // The limit lies between the first step, at 1/60 of a second, and the second, at 2/60. The
        // wheel therefore rests in the first step and turns in the second.
        if (seconds > 1.5f / 60) wheel.turned({0, 90, 0});
    };
    world.show();

    // Static for the sake of the callback, which captures nothing.
    static std::vector<std::pair<int, stage::Vector3>> moved;
    static int calls;
    calls = 0;
    sMirelRenderApi::batchUpdateTransforms = [](int count, int* ids, float* places, float* turns, float* sizes) {
        ++calls;
        moved.clear();
        // The arrays are flat, with three floats to a place, in the order of the ids.
        for (int i = 0; i < count; ++i)
            moved.push_back({ids[i], {places[3 * i], places[3 * i + 1], places[3 * i + 2]}});
        // The second number of the first turn is the y of the wheel's quaternion: half of 90
        // degrees is 45, and its sine is the root of 0.5.
        EXPECT_NEAR(turns[1], std::sqrt(0.5f), 1e-6);
        EXPECT_EQ(sizes[0], 1);
    };
    world.step();
    // A step in which nothing moves makes no call at all.
    EXPECT_EQ(calls, 0);
    world.step();
    EXPECT_EQ(calls, 1);
    // Only the wheel was turned, yet the cabin is reported too, in the same call. Its offset of 2
    // along z becomes 2 along x, which added to the wheel at 0, 5, 0 gives 2, 5, 0. The ground, id
    // 1, did not move and is absent.
    EXPECT_EQ(moved, (std::vector<std::pair<int, stage::Vector3>>{{2, {0, 5, 0}}, {3, {2, 5, 0}}}));
    // The engine's own transform must agree with what was sent, and the cabin must still hang on
    // the wheel.
    EXPECT_EQ(convert(cGameEntity(cabin.entity)._sTransform().api_getWorldPosition()), (stage::Vector3{2, 5, 0}));
    EXPECT_EQ(cGameEntity(cabin.entity)._sTransform().parentObject().__Instance(), wheel.entity);
}

TEST(World, WhatAFigureHoldsIsWhereItStands) {
    const TestEngine engine;
    recordAll();
    standin::World world(engine);
    auto& held = world.shape(kShapeSphere, "ball", rgb(0));
    // Declared before the avatar is made, because the avatar's callback needs the pointer that
    // making it returns. The callback must not run before the assignment is done.
    standin::Thing* figure = nullptr;
    figure = &world.avatar("one", [&](float seconds, standin::World::Bones&) { figure->at({seconds, 0, 0}); });
    // This reads the pose that the avatar's callback sets in the same step. If it ran first, the
    // ball would lag one step behind, since the figure moves in each step.
    world.eachStep = [&](float) { held.at(figure->pose().place); };
    world.show();
    for (int i = 0; i < 2; ++i) {
        world.step();
        EXPECT_EQ(held.pose().place, figure->pose().place);
    }
}

TEST(World, AMaterialSetAnswersByIndexAndByName) {
    const TestEngine engine;
    const auto type = eMaterialParamType::kFloat;
    void* const address = standin::createMaterial(
        engine,
        {.parameters = {{"_Cutoff", type, 0.5f}}, .arrays = {{"_Wave", type, {1, 2}}}, .keywords = {{"FOG", true}}});
    const sMaterialParamSet set(address);
    EXPECT_EQ(set.getFloatByShaderValueName("_Cutoff"), 0.5f);
    // An unknown name answers 0 and is no error, so a caller cannot tell it from a parameter that
    // is 0.
    EXPECT_EQ(set.getFloatByShaderValueName("_None"), 0);
    EXPECT_EQ(std::get<float>(parametersOf(set).at(0).value), 0.5f);
    EXPECT_EQ(arraysOf(set).at(0).numbers, (std::vector<float>{1, 2}));
    // Ends the test here if the keyword is missing, before it is fetched by index.
    ASSERT_EQ(set.keywordNum(), 1u);
    EXPECT_EQ(set.getKeywordByIndex(0).keyword(), "FOG");
    EXPECT_TRUE(set.getKeywordByIndex(0).enable());
}

} // namespace
} // namespace engine
