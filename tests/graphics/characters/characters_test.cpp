/*
 * Skinned boards go into a rendering world through the engine's callbacks, and the tests look at
 * the picture or at the objects, textures and materials that come of it. A board has two halves on
 * two bones, so single pixels tell which pose was used. Ids tie the calls together: the number a
 * thing was made with finds its object later. A world is shown first, stepped when a pose changes
 * and released at the end, because render objects and the switches for bending ahead of drawing
 * outlive it.
 */
#include "../instancing/world_picture.h"
#include "bindings/convert.h"
#include "graphics/characters/animated_object_component.h"
#include "graphics/characters/avatar_bones.h"
#include "graphics/characters/avatar_material_generator.h"
#include "graphics/characters/character_mesh_component.h"
#include "graphics/characters/character_pre_skinning_manager.h"
#include "quality/device_quality_mgr.h"
#include "render_host/objects/rendering_object.h"
#include "render_host/textures/platform_texture_container.h"
#include <gmock/gmock.h>
#include <random>

using namespace stage;
using namespace standin;
using graphics::CharacterPreSkinningManager;
using testing::Contains, testing::HasSubstr;

namespace {

constexpr const char* bodyShader = "Vorko/Character/V4_1/Body";

class Characters : public WorldPicture {
protected:
    // With a half height of 2 the camera sees four units from bottom to top, centred on the
    // origin. litAt relies on exactly this when it turns places into pixels.
    Characters() {
        camera->orthographic = true;
        camera->orthographicSize = 2;
        camera->background = Color::black;
        camera->clear = CameraClear::color;
        camera->object()->setPosition({0, 0, -10});
        camera->object()->setRotation({});
    }

    // A board from (-0.5, -1) to (0.5, 1): the lower half is held by the first bone, the upper one by the second. Its
    // second coordinates name a texture for each half.
    static standin::Mesh board(int rows = 1) {
        // The halves share no vertices, though both have some at y = 0, so they can part when
        // their bones do. One row gives 2 * 2 * 2 = 8 vertices, nine rows give 40.
        MeshLevel level;
        for (int half = 0; half < 2; ++half)
            for (int row = 0; row <= rows; ++row)
                for (const float x : {-0.5f, 0.5f}) {
                    const float y = float(half) - 1 + float(row) / float(rows);
                    level.positions.insert(level.positions.end(), {x, y, 0});
                    level.normals.insert(level.normals.end(), {0, 0, -1});
                    level.tangents.insert(level.tangents.end(), {1, 0, 0, 1});
                    level.uvs[0].insert(level.uvs[0].end(), {x + 0.5f, float(row) / float(rows)});
                    level.uvs[1].insert(level.uvs[1].end(), {float(half), 0});
                    // Four bone numbers come first, then their four weights: the whole weight is
                    // on the first bone, which is the number of the half.
                    level.skin.insert(level.skin.end(), {float(half), 0, 0, 0, 1, 0, 0, 0});
                }
        for (int half = 0; half < 2; ++half)
            for (int row = 0; row < rows; ++row) {
                // This is the left vertex of the row's lower edge; low + 2 lies above it and low +
                // 1 to its right. For the upper half of a one-row board it is (1 * 2 + 0) * 2 = 4,
                // giving the triangles 4, 6, 7 and 4, 7, 5.
                const int low = (half * (rows + 1) + row) * 2;
                level.indices.insert(level.indices.end(), {low, low + 2, low + 3, low, low + 3, low + 1});
            }
        // The bones rest at identity, so a pose matrix moves the vertices directly, with no rest
        // position to take off first.
        const sMatrix4x4 still = engine::convert(Matrix4());
        return {{level, level}, {{"low", -1, still}, {"high", 0, still}}, true};
    }
    static constexpr Bounds room{{}, {3, 3, 1}};

    // Both halves of each board, moved to the side by as much as said.
    static auto moved(float low, float high) {
        // The shifts are captured by value because the pose is asked for after moved has returned.
        // With moved(0, 1) the upper half goes from -0.5..0.5 to 0.5..1.5 and the lower one stays.
        return [=](float, World::Bones& bones) {
            bones[0] = Matrix4::trs({low, 0, 0}, {});
            bones[1] = Matrix4::trs({high, 0, 0}, {});
        };
    }
    bool litAt(float x, float y) {
        const auto pixels = picture();
        // A place of 1 becomes (0.25 + 0.5) * side, three quarters of the way across. Places must
        // be at least -2 and below 2, as 2 itself would give side, one past the last pixel.
        const auto at = [](float place) { return int((place / 4 + 0.5f) * side); };
        const Color& seen = pixels[at(y) * side + at(x)];
        return seen.r + seen.g + seen.b > 0.1f;
    }
    const ssMirelApiCallbacks& host = engine->callbacks().ssMirelApi;
};

TEST_F(Characters, StandAsTheirAvatarStands) {
    float high = 1;
    World world(engine);
    // The pose reads high by reference at each call, so a new value moves the avatar at the next
    // step without making another.
    Thing& avatar = world.avatar("one", [&](float, World::Bones& bones) { moved(0, high)(0, bones); });
    world.avatarPart(avatar, world.mesh(board()), room, bodyShader);
    world.show();
    EXPECT_TRUE(litAt(0, -0.5f));
    EXPECT_FALSE(litAt(0, 0.5f));
    EXPECT_TRUE(litAt(1, 0.5f));
    high = -1;
    world.step();
    EXPECT_TRUE(litAt(-1, 0.5f));
    EXPECT_FALSE(litAt(1, 0.5f));

    // The next one to use the object has nothing of this avatar.
    const Ref<SceneObject> object = render_host::tryGetRenderGameObject(2);
    world.release();
    World next(engine);
    next.avatarPart(next.avatar("two", moved(0, 0)), next.mesh(board()), room, bodyShader);
    next.show();
    // The Ref taken before the release lets this compare the very object, not just its id. The
    // upper half being lit at 0 then shows that the bones of the first avatar, last at -1, are
    // gone.
    EXPECT_EQ(render_host::tryGetRenderGameObject(2), object);
    EXPECT_TRUE(litAt(0, 0.5f));
    next.release();
}

// Three figures of two meshes. One shows another level of its mesh, which is half as wide, and the first again; then
// one goes.
TEST_F(Characters, LookTheSameWhenBentBeforeTheyAreDrawn) {
    // The values are also the places in seen. The pictures of drawn are the measure for the other
    // two.
    enum Way { drawn, before, beforeInTiles };
    std::vector<std::vector<Color>> seen[3];
    for (const Way way : {drawn, before, beforeInTiles}) {
        // Both switches are set before the world is made, so that a run goes one way from its
        // first frame.
        CharacterPreSkinningManager::EnablePreSkinning(way != drawn);
        CharacterPreSkinningManager::EnableTiled(way == beforeInTiles);
        World world(engine);
        standin::Mesh slim = board(9);
        // Every third number is an x, so level 1 narrows from -0.5..0.5 to -0.25..0.25 while level
        // 0 keeps its width. Only so can a change of level be seen.
        for (std::size_t x = 0; x < slim.levels[1].positions.size(); x += 3) slim.levels[1].positions[x] /= 2;
        const Resource &small = world.mesh(board()), &fine = world.mesh(slim);
        std::vector<Thing*> parts;
        // The outer figures use the fine mesh and lean outwards: at 1.2 the upper half stands at
        // 1.2 + 0.36 = 1.56. The middle one has the small mesh and stands straight. Meshes of 40
        // and 8 vertices side by side would show a figure that reads its neighbour's vertices.
        for (const float at : {-1.2f, 0.f, 1.2f})
            parts.push_back(
                &world.avatarPart(world.avatar("one", moved(at, at + 0.3f * at)), at ? fine : small, room, bodyShader));
        world.show();
        const auto look = [&] {
            world.step();
            step(3); // who has just been seen is bent from the next frame on
            seen[way].push_back(picture());
        };
        look();
        // The third figure goes to level 1 and back to 0. With the first look and the one after
        // hiding, that makes the four pictures compared below.
        for (const int level : {1, 0}) {
            call.updateCharacterMeshLod(nullptr, parts[2]->id(), level);
            look();
        }
        call.setObjectVisible(nullptr, parts[0]->id(), false);
        look();
        if (way != drawn) {
            const auto last = render_host::tryGetRenderGameObject(parts[2]->id());
            // The offset is looked up after the changes of level and the hiding of another figure,
            // so it must still be valid then, and a multiple of 16.
            EXPECT_GE(last->component<MeshRenderer>()->block().integer("_VertexOffset"), 0);
            EXPECT_EQ(last->component<MeshRenderer>()->block().integer("_VertexOffset") % 16, 0);
        }
        world.release();
    }
    for (int i = 0; i < 4; ++i) {
        for (const Way way : {before, beforeInTiles})
            EXPECT_LT(difference(seen[drawn][i], seen[way][i]), 0.002) << way << ", " << i;
        // Each picture must differ from the one before by at least five times the tolerance above.
        // Otherwise the three ways could agree simply because a call did nothing.
        if (i > 0) EXPECT_GT(difference(seen[drawn][i - 1], seen[drawn][i]), 0.01) << "nothing has changed, " << i;
    }
}

TEST_F(Characters, HaveTheLevelAndTheBoundsThatTheEngineWants) {
    World world(engine);
    const Resource& mesh = world.mesh(board());
    Thing& part = world.avatarPart(world.avatar("one", moved(0, 0)), mesh, room, bodyShader);
    world.show();
    const auto levels = render_host::findMesh(mesh.id)->m_lodMeshes;
    const auto object = render_host::tryGetRenderGameObject(part.id());
    const auto shown = [&](int quality) {
        call.updateCharacterMeshLod(nullptr, part.id(), quality);
        return object->component<MeshHolder>()->sharedMesh();
    };
    EXPECT_EQ(shown(1), levels.at(1));
    // The order counts: -1 is asked for right after 1 and still shows level 1. Number 2 is past
    // the two levels of the board, so it yields no mesh and a line in the log.
    EXPECT_EQ(shown(-1), levels.at(1));
    EXPECT_EQ(shown(0), levels.at(0));
    EXPECT_FALSE(shown(2));
    EXPECT_THAT(log.lines, Contains(HasSubstr("not contain lod: 2")));
    quality::DeviceQualityMgr::Instance().IsResFilterRequired = true;
    EXPECT_EQ(shown(0), levels.at(0));
    // With the filter on, the missing level 2 falls back to level 1, the last there is, instead of
    // to nothing.
    EXPECT_EQ(shown(2), levels.at(1));

    float bounds[] = {0, 1, 0, 2, 2, 2};
    call.updateCharacterMeshBound(nullptr, part.id(), bounds);
    // The first three numbers keep their values except y, which grows from 1 to 1.2. The last
    // three are halved, and y then grows in the same way: 2, 1, 1.2. Both levels get the result,
    // not just the one shown.
    for (const auto& [level, mesh] : levels) EXPECT_EQ(mesh->bounds(), (Bounds{{0, 1.2f, 0}, {1, 1.2f, 1}}));
    world.release();
}

// Games choose the numbers.
TEST_F(Characters, BearBonesThatAreNone) {
    // 200 bones of four vectors each. A vector is 16 bytes, so one bone takes 64, the stride of
    // the first call.
    std::vector<Vector4> bones(800, {1, 2, 3, 4});
    float* const numbers = &bones[0].x;
    host.updateAvatarAnimation(nullptr, 5, 200, numbers, 64);
    const auto* avatar = graphics::getAvatarBonesData(5);
    ASSERT_TRUE(avatar);
    // None of these may spoil the pose. 200 bones at a stride of 100 would span about 20000 bytes
    // where 12800 are there, and a negative stride would lead to before the start.
    for (const auto& [count, stride] : {std::pair(200, 100), {200, 0}, {200, -64}, {-3, 64}})
        host.updateAvatarAnimation(nullptr, 5, count, numbers, stride);
    bones.resize(4);
    bones[0].x = 9;
    host.updateAvatarAnimation(nullptr, 5, 1, &bones[0].x, 64); // no more than are there
    // One bone replaces the first four vectors only. The last of bone 200, at 199 * 4 + 3 = 799,
    // keeps what the first call brought, and the pointer taken earlier sees both.
    EXPECT_EQ(avatar->getBoneMatrices(200)[0].x, 9);
    EXPECT_EQ(avatar->getBoneMatrices(200)[799], (Vector4{1, 2, 3, 4}));
    // The count must match exactly: even one less than 200 gives an empty result and a line in the
    // log.
    EXPECT_TRUE(avatar->getBoneMatrices(199).empty());
    EXPECT_THAT(log.lines, Contains(HasSubstr("avatar wants to get bones count : 199, is not equal with max 200")));

    call.createAvatarInstance(nullptr, 7, false, nullptr, 0, {1, 2, 3}, {0, 0, 0, 1}, 2);
    const auto object = render_host::tryGetRenderGameObject(7);
    ASSERT_TRUE(object);
    EXPECT_EQ(object->name, "Avatar7");
    EXPECT_EQ(object->localScale(), (Vector3{2, 2, 2}));
    // A second call with an id in use keeps the object that is there instead of making another.
    call.createAvatarInstance(nullptr, 7, false, nullptr, 0, {}, {0, 0, 0, 1}, 1);
    EXPECT_EQ(render_host::tryGetRenderGameObject(7), object);
}

// Things with a skeleton of scene objects.
TEST_F(Characters, AnimatedThingsTakeTheirPoseFromWhereverItLies) {
    World world(engine);
    standin::Mesh content = board();
    content.isAvatar = false;
    const Resource& mesh = world.mesh(content);
    Thing& thing = world.instance(mesh, "flag");
    world.show();
    call.initAnimation(nullptr, thing.id(), mesh.object, mesh.id);
    EXPECT_TRUE(litAt(0, 0.5f));

    // The parts of a bone lie interleaved, with a number between place and turn. Reading them as
    // tight lists would go wrong, so each pointer has to be advanced by the size of the whole
    // struct.
    struct Bone {
        sVector3 place;
        float between;
        sQuaternion turn;
        sVector3 size;
    };
    // Three bones are sent for a mesh of two. Only the second is moved, by 1, so the upper half
    // goes from 0 to 1 and the lower one stays.
    std::vector<Bone> bones(3, {{0, 0, 0}, 0, {0, 0, 0, 1}, {1, 1, 1}});
    bones[1].place.x = 1;
    const auto stride = int(sizeof(Bone));
    call.updateObjectBones(nullptr, thing.id(), 3, &bones[0].place.x, stride, &bones[0].turn.x, stride,
                           &bones[0].size.x, stride);
    EXPECT_FALSE(litAt(0, 0.5f));
    EXPECT_TRUE(litAt(1, 0.5f));
    EXPECT_TRUE(litAt(0, -0.5f));
    world.release();
}

// Calls in any order, for objects, meshes and avatars that are there or not.
TEST_F(Characters, BearAnyOrderOfCalls) {
    // The fixed seed repeats the same calls in each run, so a failure can be found again.
    std::minstd_rand random(1);
    const auto any = [&](int from, int to) { return std::uniform_int_distribution(from, to)(random); };
    const int known = int(render_host::RenderObjects().size());
    std::vector<void*> resources;
    // The boards have 8, 12 and 16 vertices in a level, so updateMesh also changes the size of a
    // mesh in use.
    for (int i = 0; i < 3; ++i) resources.push_back(standin::createMesh(engine, board(i + 1)));
    std::vector<int> meshes;
    void* const look = createMaterial(engine, {.shader = bodyShader});
    // Enough for 200 bones of 16 numbers, the largest pose sent at a stride of 64.
    std::vector<float> numbers(3200);
    std::vector<void*> entities;
    // The water object takes part so that calls for characters also reach an object of another
    // kind.
    for (const auto type : {kType_cCharacterMeshObject, kType_cCharacterMaterialNode, kType_cWaterObject})
        entities.push_back(createEntity(engine, type, "any"));
    for (int turn = 0; turn < 150; ++turn) {
        for (float& number : numbers) number = float(any(-3, 3));
        // Seven ids for 150 turns make repeats likely: an object made twice, or released before it
        // was made. Mesh ids are guesses until one has been handed out, and released ones stay in
        // the list, so they come up again too.
        const int object = any(900, 906), mesh = meshes.empty() ? any(-2, 5) : meshes[any(0, int(meshes.size()) - 1)];
        const auto avatar = unsigned(any(0, 3));
        // Making an object and giving it a mesh have two of the sixteen numbers each, because the
        // other calls do little without them.
        switch (any(0, 15)) {
        case 0:
        case 1:
            call.createObject(nullptr, entities[any(0, 2)], object, {}, {0, 0, 0, 1}, {1, 1, 1});
            break;
        case 2:
            call.releaseObject(nullptr, {}, object);
            break;
        case 3:
            meshes.push_back(call.createMesh(nullptr, resources[any(0, 2)]));
            break;
        case 4:
            call.releaseMesh(nullptr, mesh);
            break;
        case 5:
            call.updateMesh(nullptr, resources[any(0, 2)], mesh);
            break;
        case 6:
        case 7:
            call.updateCharacterMesh(nullptr, object, mesh);
            break;
        case 8:
            call.updateCharacterMeshAnimation(nullptr, object, avatar);
            break;
        case 9:
            call.updateCharacterMeshBound(nullptr, object, numbers.data());
            break;
        case 10:
            call.updateCharacterMeshLod(nullptr, object, any(-1, 2));
            break;
        case 11:
            host.updateAvatarAnimation(nullptr, avatar, any(0, 200), numbers.data(), any(0, 1) ? 64 : any(-9, 99));
            break;
        case 12:
            call.updateMaterialParamSetForMesh(nullptr, object, look);
            break;
        case 13:
            call.updateWaterMesh(nullptr, object, 1, {numbers[0], numbers[1], numbers[2]});
            break;
        case 14:
            CharacterPreSkinningManager::EnablePreSkinning(any(0, 1));
            break;
        default:
            call.initAnimation(nullptr, object, resources[any(0, 2)], mesh);
            call.updateObjectBones(nullptr, object, any(-1, 9), numbers.data(), 12, numbers.data(), 16, numbers.data(),
                                   12);
        }
        // A step only every tenth turn lets calls pile up between frames, so things can be made,
        // changed and released without having been drawn.
        if (turn % 10 == 0) step();
    }
    // Each id is released, whether or not it is in use. Only then can the count of render objects
    // be compared with the one from the start.
    for (int object = 900; object <= 906; ++object) call.releaseObject(nullptr, {}, object);
    for (const int mesh : meshes) call.releaseMesh(nullptr, mesh);
    CharacterPreSkinningManager::EnablePreSkinning(false);
    EXPECT_EQ(int(render_host::RenderObjects().size()), known);
}

TEST_F(Characters, ImportedOnesLookAsTheirFileSays) {
    const graphics::AvatarMaterialGenerator generator;
    const auto made = [&](const char* extras) {
        // The loader knows only "wool" and gives null for other names.
        return generator.GenerateMaterial("coat", Json::parse(extras), [](const std::string& id, auto) {
            return id == "wool" ? stage::Texture::red() : nullptr;
        });
    };
    const auto coat = made(R"({"shader": "Vorko/Character/V4_1/Body",
                               "parameters": {"_BaseMap": "wool", "_MainColor": [1, 0.5, 0, 0.5], "_Cutoff": 0.25}})");
    EXPECT_EQ(coat->name, "coat");
    EXPECT_EQ(coat->texture("_BaseMap"), stage::Texture::red());
    EXPECT_EQ(coat->color("_MainColor"), (Color{1, 0.5f, 0, 0.5f}));
    EXPECT_EQ(coat->number("_Cutoff"), 0.25f);
    EXPECT_EQ(coat->tag("RenderType"), "Transparent");
    EXPECT_EQ(made(R"({"parameters": {"_AlphaTest": 1}})")->queue(), 2450);
    // Extras of the wrong form, or with wrong types inside, must still give a material, with the
    // fallback shader, and not throw.
    for (const char* const odd : {"null", "[]", R"({"shader": 3, "material": "no such", "parameters": [1]})"})
        EXPECT_EQ(made(odd)->shader()->name, "Vorko/Scene/Base") << odd;
}

// ---- Colours

class Heads : public Characters {
protected:
    // Of one colour on the left, of another on the right.
    int cook(int id, Color left, Color right, int side = 256) {
        const auto halves = makeAsset<stage::Texture>(2, 1);
        halves->setPixels(std::vector{left, right});
        // Two pixels read without blending give a sharp edge in the middle, however large the
        // result is.
        halves->filter = Filter::point;
        halves->apply();
        // The source takes an id of its own. Cooking into 50 would make one id stand for both
        // source and result, which KeepTheirColoursWhenPacked expects to be refused.
        constexpr int source = 50;
        render_host::PlatformTextureContainer::Instance().setTexture(source, halves);
        void* const set = createMaterial(engine, {.shader = "Morwent/Character/CookFaceBaseColor",
                                                  .parameters = {{"_SkinMap", eMaterialParamType::kTexture, source}},
                                                  .hasTemplate = false});
        return call.blendTexture(nullptr, id, set, side, side);
    }
    static Asset<stage::Texture> texture(int id) {
        return render_host::PlatformTextureContainer::Instance().findTexture(id);
    }
};

TEST_F(Heads, KeepTheirColoursWhenPacked) {
    const Color skin{0.9f, 0.7f, 0.5f}, dark{0.2f, 0.1f, 0.3f};
    ASSERT_EQ(cook(3, skin, dark), 3);
    const auto cooked = texture(3);
    ASSERT_TRUE(cooked);
    EXPECT_EQ(cooked->format(), TextureFormat::ASTC_4);
    // 256, 128, 64, 32, 16, 8 and 4 make seven levels; the last is one block of 4 by 4 pixels.
    EXPECT_EQ(cooked->levels(), 7) << "down to a single block";
    const auto seen = makeAsset<RenderTarget>(8, 8);
    const auto expectSides = [&](Color left, Color right) {
        CommandList list;
        list.blit(texture(3), seen);
        list.execute();
        const auto pixels = copyOf(seen)->pixels();
        // In the picture of 8 by 8, 10 is column 2 and 14 column 6 of the second row, both well
        // away from the edge between the colours. The tolerance leaves room for what packing
        // loses.
        for (const auto& [at, wanted] : {std::pair(10, left), {14, right}})
            EXPECT_LT(length(pixels[at] - wanted), 0.02f) << pixels[at].r << ' ' << pixels[at].g << ' ' << pixels[at].b;
    };
    cook(3, dark, skin);
    EXPECT_EQ(texture(3), cooked) << "the texture is used again";
    expectSides(dark, skin);
    cook(3, skin, dark, 64);
    EXPECT_EQ(texture(3), cooked) << "also in another size";
    EXPECT_EQ(texture(3)->width(), 64);
    expectSides(skin, dark);

    EXPECT_EQ(cook(50, skin, skin), -1);
    EXPECT_THAT(log.lines, Contains(HasSubstr("Same textureID with more than one texture!Please check!")));
    // No material, and sides of zero or less, give -1 as well.
    EXPECT_EQ(call.blendTexture(nullptr, 4, nullptr, 64, 64), -1);
    EXPECT_EQ(cook(4, skin, skin, 0), -1);
    EXPECT_EQ(cook(4, skin, skin, -8), -1);
}

// Both in one draw: each half of the mesh names its own.
TEST_F(Heads, AreDressedFromListsOfTextures) {
    const Color red{1, 0, 0}, green{0, 1, 0};
    cook(3, red, red, 512);
    cook(4, green, green, 512);
    World world(engine);
    Thing& part = world.avatarPart(world.avatar("one", moved(0, 0)), world.mesh(board()), room, bodyShader);
    world.show();
    // The second coordinates of the board are 0 below and 1 above, which choose from the list:
    // texture 3, red, for the lower half and 4, green, for the upper.
    void* const set = createMaterial(engine, {.shader = bodyShader,
                                              .parameters = {{"_UseBatch", eMaterialParamType::kFloat, 1.f}},
                                              .arrays = {{"_BaseMap", eMaterialParamType::kTexture, {3, 4}}}});
    call.updateMaterialParamSetForMesh(nullptr, part.id(), set);
    const auto pixels = picture();
    const Color low = pixels[side * 36 + side / 2], high = pixels[side * 60 + side / 2];
    // Only the ratio of the channels is compared, so the strength of the light does not matter.
    EXPECT_GT(low.r, 4 * low.g);
    EXPECT_GT(high.g, 4 * high.r);
    world.release();
}

} // namespace
