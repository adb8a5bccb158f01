// Games that change and release what they show in any order, with any numbers. The seed names the game.
#include "graphics/instancing/world_picture.h"
#include "support/random_play.h"

using namespace stage;
using namespace standin;

namespace {

// Plays one game for each seed. Random choices come from RandomPlay, which is seeded with the
// test's parameter, so a failing seed can be played again. The change functions call the render
// api with values in and out of range, and exhibition draws a fixed scene before and after to show
// whether anything stuck.
class RandomObjects : public WorldPicture, public testing::WithParamInterface<int>, protected RandomPlay {
protected:
    RandomObjects() : RandomPlay(unsigned(GetParam())) {}

    // Each level is coarser than the one before: the last number falls from 12 to 9 to 6 for three
    // levels, so more than four levels would bring it to zero.
    static standin::Mesh vase(int levels) {
        standin::Mesh mesh;
        for (int i = 0; i < levels; ++i)
            mesh.levels.push_back(turnedShape({{0, 1}, {0.6f, 0.6f}, {0.3f, 0}, {0.5f, -1}}, 12 - 3 * i));
        return mesh;
    }

    // One of each kind. What an earlier game did to things that are used again would show here.
    std::vector<Color> exhibition() {
        // A world of its own for each call, so that the two exhibitions ask for the same things in
        // the same order and differ just in the history of the objects they get.
        World world(engine);
        const Resource& vases = world.mesh(vase(3));
        const Resource& orange = world.texture(standin::picture(8, std::vector(64, rgb(0xe69a1a))));
        for (int i = 0; i < 8; ++i) {
            auto& vase = world.instance(vases, "vase", fromHsv({float(i) / 8, 0.7f, 1}));
            // Two rows of four: x is -3, -1, 1, 3 and z is -1 or 1. The division i / 4 is meant to
            // be a whole one.
            vase.at({float(i % 4) * 2 - 3, 0, float(i / 4) * 2 - 1});
            // Every second vase gets level ranges, so vases with and without them stand side by
            // side in one picture.
            if (i % 2) vase.levels({0.4f, 0.2f, 0.01f});
        }
        for (int i = 0; i < 4; ++i)
            world.shape(ePrimitiveShape(i), "shape", fromHsv({float(i) / 4, 0.5f, 1})).at({float(i) * 2 - 3, 0, 3});
        world.shape(ePrimitiveShape::kShapeBox, "ground", rgb(0xb8b2a6)).at({0, -1, 0}).size({10, 0.2f, 10});
        world.decal("stain", orange).at({0, -1, -2}).turned({90, 0, 0}).size({2, 2, 2});
        world.light(eLightType::kPoint, "lamp", rgb(0xffc080), 2, 8).at({-2, 2, 0});
        world.light(eLightType::kSpot, "spot", rgb(0x80c0ff), 3, 8).at({3, 3, 0}).turned({90, 0, 0});
        world.show();
        // The picture has to be taken before the release. The step after it lets the release take
        // effect before another world begins.
        auto seen = picture();
        world.release();
        step();
        return seen;
    }

    // Ordinary values beside awkward ones: a negative, zero, a huge one and NaN. 1 stands there
    // twice and is thus picked more often.
    float number() {
        static constexpr float numbers[] = {-1, 0, 0.25f, 0.5f, 1, 1, 2, 7, 45, 1e9f, NAN};
        return pick(numbers);
    }
    // Braces draw from left to right, so the numbers land in x, y, z in the same order with any
    // compiler.
    sVector3 vector() { return {number(), number(), number()}; }
    sColor color() { return {number(), number(), number(), number()}; }

    void* look() {
        static constexpr const char* shaders[] = {"Vorko/Scene/Base",
                                                  "Vorko/Scene/Plant",
                                                  "Vorko/Scene/Voxel/Base",
                                                  "Vorko/BasicPrimitive/CartoonWater",
                                                  "Vorko/Character/V4_1/Body",
                                                  "Vorko/Particle",
                                                  "None"};
        static constexpr const char* names[] = {"_MainColor",  "_MainTex",     "_Smoothness",           "_UseBatch",
                                                "_MainTex_ST", "_VertexColor", "_CHARACTER_BORN_EFFECT"};
        // below(n) gives 0 to n - 1, so the cull mode runs from -1 to 3 and the texture id from -3
        // to 5.
        standin::Material material{.shader = pick(shaders), .cullMode = below(5) - 1};
        // A name is picked apart from its type, so "_MainTex" may arrive as a colour or a number,
        // and one name may come twice with different types.
        material.parameters = {{pick(names), eMaterialParamType::kColor, color()},
                               {pick(names), eMaterialParamType::kTexture, below(9) - 3},
                               {pick(names), eMaterialParamType::kFloat, number()}};
        if (below(2)) material.transparency = number();
        if (below(2)) material.disabledPasses = {"ShadowCaster"};
        return createMaterial(engine, material);
    }

    void changePlace(int id) {
        sVector3 place = vector(), size = vector();
        sQuaternion turn{number(), number(), number(), number()};
        // A batch of one: the call reads the id and the transforms through pointers to their first
        // numbers, as from packed arrays. The rotation is not normalised and may hold NaN.
        call.batchUpdateTransforms(api, 1, &id, &place.x, &turn.x, &size.x);
        // -1 to 4, which includes spaces that have no layers.
        call.setObjectSpace(api, id, below(6) - 1);
        call.setObjectVisible(api, id, below(2));
        call.updateObjectCulled(api, id, below(2), below(2));
    }
    // The object may be a vase, a shape, a light or a decal; each of them gets mesh, level and
    // shape calls alike. Mesh ids run from -1 to 6.
    void changeForm(int id) {
        call.setObjectMesh(api, id, below(8) - 1);
        call.enableObjectLOD(api, id, below(2));
        call.updateMeshLODRangeScreenSizes(api, id);
        call.updatePrimitiveShape(api, id, ePrimitiveShape(below(10) - 1));
        call.updatePrimitiveSize(api, id, vector());
    }
    void changeLight(int id) {
        // The ranges go past both ends on purpose: shadow modes from -1 to 4, groups from -4 to
        // 35, spaces from -1 to 4.
        call.setObjectCastShadows(api, id, eShadowMode(below(6) - 1), below(2));
        call.updateLightingGroup(api, id, below(40) - 4);
        call.updateLightCullingMask(api, id, below(6) - 1);
        call.toggleReceiveDecal(api, id, below(2));
    }
    void changeLook(int id) {
        switch (below(6)) {
        case 0:
            return call.updateMaterialParamSetForMesh(api, id, look());
        case 1:
            return call.updateMaterialParamSetForOthers(api, id, look());
        case 2:
            return call.updateMeshTransparency(api, id, look(), number());
        case 3:
            return call.updateCharacterTransparency(api, id, look(), number());
        case 4:
            return call.updateWaterMaterial(api, id, color(), color(), number(), number(), color(), number(), number(),
                                            below(2));
        // Reached for 5 alone, since below(6) ends there.
        default:
            call.updateMaterialLegacy(api, id, eMaterialType::kPlastic, number(), number(), number(), color(), number(),
                                      number(), number(), number(), number(), below(9) - 3, eUVSpreadType::kModelUV);
        }
    }
    void changeResource(void* mesh) {
        // Ids 0 to 5 may belong to meshes that objects are showing, so these can lose or change
        // their mesh while in use.
        const int id = below(6);
        if (!below(4)) call.releaseTexture(api, id);
        if (!below(4)) call.releaseMesh(api, id);
        if (!below(4)) call.unloadMesh(api, id);
        // The cast to void gives both branches the same type, as createMesh returns an id. That id
        // is noted nowhere, which is why the test sweeps a range of ids at its end.
        below(2) ? call.updateMesh(api, mesh, id) : void(call.createMesh(api, mesh));
    }

    void* const api = nullptr;
};

TEST_P(RandomObjects, LeaveNothingToTheNextGame) {
    const auto before = exhibition();
    {
        // Lives in a block of its own, so that this world is destroyed before the second
        // exhibition.
        World world(engine);
        standin::Mesh arm = vase(2);
        // The second number is the parent: the shoulder has none, the hand hangs on bone 0. This
        // is the one mesh with bones, and the animation calls below use it.
        arm.bones = {{"shoulder", -1, {}}, {"hand", 0, {}}};
        const Resource* const meshes[] = {&world.mesh(vase(1)), &world.mesh(vase(3)), &world.mesh(arm)};
        // 12 vases, 4 shapes, 3 lights and 1 decal make 20, with ids from 1 in this order. Change
        // one of the loops and this number has to follow.
        const int vases = 12, all = 20;
        for (int i = 0; i < vases; ++i) {
            auto& thing = world.instance(*pick(meshes), "vase", Color::white).at({float(i), 0, 0});
            if (below(2)) thing.levels({0.5f, 0.2f, 0.1f});
        }
        for (int i = 0; i < 4; ++i) world.shape(ePrimitiveShape(i), "shape", Color::white).at({float(i), 0, 2});
        for (int i = 0; i < 3; ++i) world.light(eLightType(i), "light", Color::white, 1);
        world.decal("stain", world.texture(standin::picture(8, std::vector(64, Color::white))));
        world.show();
        for (int turn = 0; turn < 200; ++turn) {
            const int id = below(all) + 1;
            // One of twenty numbers picks the change: 4 for place, 4 for form, 3 for light, 5 for
            // look, 1 for resources, 2 for animation, 1 for release. A released id stays in the
            // draw, so later turns also call on objects that are gone.
            const int what = below(20);
            if (what < 4) changePlace(id);
            if (what >= 4 && what < 8) changeForm(id);
            if (what >= 8 && what < 11) changeLight(id);
            if (what >= 11 && what < 16) changeLook(id);
            if (what == 16) changeResource(pick(meshes)->object);
            if (what == 17 || what == 18) call.initAnimation(api, below(vases) + 1, meshes[2]->object, meshes[2]->id);
            if (what == 19) call.releaseObject(api, {}, id);
            // A frame passes after about one turn in four, so several changes often meet in the
            // same frame.
            if (!below(4)) step();
        }
        world.release();
        // Takes away the meshes that changeResource made beyond those of the world. Ids that are
        // not in use do no harm.
        for (int id = 0; id < 60; ++id) call.releaseMesh(api, id);
    }
    EXPECT_EQ(difference(before, exhibition()), 0);
}

// The end of the range is excluded: seeds 1 to 5.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomObjects, testing::Range(1, 6));

} // namespace
