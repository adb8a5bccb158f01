/*
 * Runs createMesh, updateMesh, unloadMesh and releaseMesh on mesh resources built through the
 * standin helpers, then reads the result back with render_host::findMesh. An id leads to a list of
 * stage meshes, one for each level of detail, and the tests hold handles to these to see when they
 * are refilled, replaced or destroyed. Ids and their meshes belong to the current sMirelRenderApi
 * instance, so the order of creating and releasing decides which number comes next.
 */
#include "native/engine/builders/mesh.h"
#include "render_host/render_host_test.h"
#include "stage/graphics/mesh.h"
#include "support/print_maths.h"

using namespace native;

namespace {

using render_host::sMirelRenderApi;
using stage::Vector2, stage::Vector3, stage::Vector4;
using testing::ElementsAre;

// A right triangle on the ground with legs of the given size along x and z. The order 0, 2, 1
// makes it face up: (0,0,s) x (s,0,0) = (0,s*s,0). Colour bytes are blue, green, red, alpha. A
// vertex has eight skin numbers, four bones and then their weights: the first has bones 3 and 7 at
// 0.5 and 0.25, and bone 0 at 0.25. Tangents stay empty, so that they have to be worked out.
standin::MeshLevel triangle(float size = 1) {
    return {.positions = {0, 0, 0, size, 0, 0, 0, 0, size},
            .indices = {0, 2, 1},
            .normals = {0, 1, 0, 0, 1, 0, 0, 1, 0},
            .uvs = {{{0, 0, 1, 0, 0, 1}}},
            .colors = {0x20, 0x40, 0xff, 0x80, 0, 0, 0, 0, 0, 0, 0, 0},
            .skin = {3, 7, 0, 0, .5, .25, .25, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0},
            .tangents = {}};
}

class Meshes : public RenderHostTest {
protected:
    void* resource(std::vector<standin::MeshLevel> levels) {
        void* const mesh = standin::createMesh(engine, {std::move(levels), {{"root", -1, {}}}});
        // The level's readable() follows the field with the underscore: a later test changes that
        // one alone.
        engine->set(mesh, "isPlatformReadable", true);
        engine->set(mesh, "_isPlatformReadable", true);
        return mesh;
    }
    int create() { return call.createMesh(api, resource({triangle()})); }
    // The id must exist, for the result of findMesh is used unchecked; at() throws for a level
    // that is not there.
    static stage::Asset<stage::Mesh> level(int id, int level = 0) {
        return render_host::findMesh(id)->m_lodMeshes.at(level);
    }
};

TEST_F(Meshes, IdsAreUsedAgainTheLastFreedFirst) {
    for (int id = 0; id < 3; ++id) EXPECT_EQ(create(), id);
    const auto shown = level(1);
    // 1 and 0 go onto the free list in this order; the second 0, the -1 and the unused 3 must add
    // nothing. Were 0 listed twice, two later meshes would share it. So the next ids are 0, 1 and
    // then the new 3.
    for (const int id : {1, 0, 0, -1, 3}) call.releaseMesh(api, id);
    EXPECT_FALSE(shown);
    EXPECT_FALSE(render_host::findMesh(0));
    EXPECT_EQ(create(), 0);
    EXPECT_EQ(create(), 1);
    EXPECT_EQ(create(), 3);
    EXPECT_EQ(call.createMesh(api, nullptr), -1);
}

TEST_F(Meshes, TheNextEngineBeginsWithNone) {
    create();
    engine->destroy(engine->get(nullptr, "sMirelRenderApi.instance").as<void*>());
    engine->set(nullptr, "sMirelRenderApi.instance", engine->create(kType_sMirelRenderApi));
    EXPECT_FALSE(render_host::findMesh(0));
    EXPECT_EQ(create(), 0);
}

TEST_F(Meshes, AResourceThatIsThereSharesItsMeshes) {
    void* const first = resource({triangle()});
    // With its platformId set, the resource counts as loaded: the next createMesh gives a new id
    // for the same entry. There is no count of users, so releasing id 0 empties the entry for the
    // alias too.
    engine->set(first, "platformId", call.createMesh(api, first));
    const int alias = call.createMesh(api, first);
    EXPECT_EQ(alias, 1);
    EXPECT_EQ(render_host::findMesh(alias), render_host::findMesh(0));
    call.releaseMesh(api, 0);
    EXPECT_TRUE(render_host::findMesh(alias)->m_lodMeshes.empty());
}

TEST_F(Meshes, AnUpdateFillsTheMeshesThatAreShown) {
    const int id = call.createMesh(api, resource({triangle(1), triangle(2)}));
    const auto finest = level(id);
    EXPECT_EQ(finest->name, "-1");
    call.updateMesh(api, resource({triangle(5)}), id);
    EXPECT_EQ(render_host::findMesh(id)->m_lodMeshes.size(), 1u);
    // Two levels shrink to one, but the finest mesh is filled anew in place, and whoever shows it
    // sees the change without a new handle.
    EXPECT_EQ(level(id), finest);
    EXPECT_EQ(finest->bounds().size(), Vector3(5, 0, 5));

    call.unloadMesh(api, id);
    // Unloading leaves the mesh itself alive. The update after it makes another one, which is
    // named after the id and not "-1" as at creation.
    EXPECT_TRUE(finest);
    call.updateMesh(api, resource({triangle()}), id);
    EXPECT_EQ(level(id)->name, "0");
    EXPECT_THAT(log.lines, ElementsAre());
    call.updateMesh(api, resource({triangle()}), 7);
    EXPECT_THAT(log.lines, ElementsAre(testing::HasSubstr("no mesh 7")));
}

TEST_F(Meshes, AMeshHasWhatTheEngineGivesAndWorksOutTheRest) {
    const auto full = level(create());
    EXPECT_EQ(full->positions()[1], Vector3(1, 0, 0));
    EXPECT_THAT(full->indices(), ElementsAre(0, 2, 1));
    EXPECT_EQ(full->uv(0)[2], Vector2(0, 1));
    EXPECT_EQ(full->colors()[0], (stage::Color{1, 0x40 / 255.f, 0x20 / 255.f, 0x80 / 255.f}));
    // Bones and weights also travel in uv channel 4 as bone + weight / 10: 3 + 0.05, 7 + 0.025, 0
    // + 0.025.
    EXPECT_EQ(full->uv<Vector4>(4)[0], Vector4(3.05f, 7.025f, 0.025f, 0));
    EXPECT_EQ(full->boneWeights()[0].bones[1], 7);
    EXPECT_EQ(full->bindPoses.size(), 1u);
    // u grows along x, hence the tangent. Normal x tangent is (0,0,-1), while v grows along +z,
    // hence the -1 in w.
    EXPECT_EQ(full->tangents()[0], Vector4(1, 0, 0, -1));

    standin::MeshLevel bare = triangle();
    bare.normals.clear();
    bare.skin.clear();
    void* const mesh = resource({bare});
    // Two levels are announced and one is given: the second exists, with no vertices.
    engine->set(mesh, "lodCountMeta", 2);
    engine->set(mesh, "_isPlatformReadable", false);
    const int id = call.createMesh(api, mesh);
    EXPECT_FALSE(level(id)->readable());
    EXPECT_EQ(level(id, 1)->vertexCount(), 0);
    engine->set(mesh, "_isPlatformReadable", true);
    call.updateMesh(api, mesh, id);
    EXPECT_EQ(level(id)->normals()[0], Vector3::up);
    EXPECT_TRUE(level(id)->bindPoses.empty());
}

TEST_F(Meshes, CharactersPutTogetherWhileRunningAreKeptSmall) {
    void* const mesh = resource({triangle()});
    // This flag leads to the compact form: skin is in uv channel 4 alone and the bounds stay zero,
    // although the triangle is 1 by 1.
    engine->set(mesh, "runTimeCookedCharacterMeshFlag", true);
    engine->set(mesh, "characterMeshFlag", true);
    const auto compact = level(call.createMesh(api, mesh));
    EXPECT_EQ(compact->positions()[1], Vector3(1, 0, 0));
    EXPECT_EQ(compact->uv(0)[1], Vector2(1, 0));
    EXPECT_EQ(compact->uv<Vector4>(4)[0], Vector4(3.05f, 7.025f, 0.025f, 0));
    EXPECT_EQ(compact->colors()[0].r, 1);
    EXPECT_EQ(std::abs(compact->tangents()[0].x), 1); // along the picture laid on the ground
    EXPECT_TRUE(compact->boneWeights().empty());
    EXPECT_EQ(compact->bounds().size(), Vector3());

    standin::MeshLevel bare = triangle();
    bare.normals.clear();
    void* const broken = resource({bare});
    engine->set(broken, "runTimeCookedCharacterMeshFlag", true);
    // The compact form needs normals from the engine. A failure uses up no id: the first mesh has
    // 0 and the next one gets 1.
    EXPECT_EQ(call.createMesh(api, broken), -1);
    EXPECT_EQ(create(), 1);
}

TEST_F(Meshes, OneWithNothingToShowIsATriangleWithoutAnArea) {
    const auto empty = level(call.createMesh(api, resource({{}})));
    EXPECT_EQ(empty->positions(), std::vector(3, Vector3()));
    EXPECT_EQ(empty->normals(), std::vector(3, Vector3::up));
    EXPECT_TRUE(empty->readable());
}

} // namespace
