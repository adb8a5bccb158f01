/*
 * Checks which boxes may be merged, how they are divided into clusters, and how a StaticSpace
 * merges them over time. The fixture makes boxes as entities with rising ids; the rule is asked
 * about single ones, the strategy about lists, and the space gets a whole list and hands its
 * result to a callback. Merging at once and merging in steps have to give equal data.
 */
#include "graphics/instancing/static_space.h"
#include "stage/scene/resources.h"
#include "support/picture.h"
#include <gmock/gmock.h>
#include <set>

using namespace stage;
using namespace graphics;
using render_host::MaterialParamSet;

namespace {

class Merging : public PictureTest {
protected:
    Merging() {
        rule.m_shaders = {"Vorko/Scene/Base"};
        camera->setEnabled(false);
    }

    // Ids start at 1 and rise by one with each call, so within a test the box with id n is the
    // n-th made. The boxes share one material until a test gives one of them another.
    BatchMeshEntity box(const Vector3& at = {}) {
        const auto renderer = place("Box", at, Color::white);
        renderer->setSharedMaterial(material);
        return {renderer, MaterialParamSet::FromMirelMaterial(*material), {++ids, 0, 0, 0}};
    }
    // Gives the cluster sizes in the order of the strategy and fails if an entity is in two
    // places. Entities are told apart by address, so the clusters have to point into the list that
    // was passed. One that is in no cluster is not reported; it just lacks in the sum.
    std::vector<std::size_t> sizesOf(const std::vector<BatchMeshEntity>& entities) const {
        std::vector<std::size_t> sizes;
        std::set<const BatchMeshEntity*> once;
        for (const auto& cluster : strategy.DivideClusters(entities)) {
            sizes.push_back(cluster.size());
            for (const BatchMeshEntity* const entity : cluster) EXPECT_TRUE(once.insert(entity).second);
        }
        return sizes;
    }

    StaticBatchRule rule;
    DefaultStaticBatchStrategy strategy;
    Asset<Material> material = makeAsset<Material>(Shader::find("Vorko/Scene/Base"));
    std::uint32_t ids = 0;
};

TEST_F(Merging, LeavesOutWhatWouldLookDifferent) {
    EXPECT_TRUE(rule.IsObeyRules(box()));
    // Each change is made to a fresh box, so they do not add up. "too many vertices" is different:
    // it lowers the limit of the shared rule to 23, below the 24 vertices of a box, and has to
    // stay last because a later box would be refused for that alone. Vertex colours count even
    // when they are white.
    const std::pair<const char*, std::function<void(BatchMeshEntity&)>> cases[] = {
        {"hidden", [](auto& box) { box.meshRenderer->object()->setActive(false); }},
        {"gone", [](auto& box) { destroy(box.meshRenderer->object()); }},
        {"another layer", [](auto& box) { box.meshRenderer->object()->layer = 3; }},
        {"another light", [](auto& box) { box.meshRenderer->setLightingLayer(3); }},
        {"no shadow", [](auto& box) { box.shadowCasting = ShadowCasting::off; }},
        {"a second material", [&](auto& box) { box.meshRenderer->setSharedMaterials({material, material}); }},
        {"no material", [&](auto& box) { box.meshRenderer->setSharedMaterials({nullptr}); }},
        {"transparent", [](auto& box) { box.materialParamSet.renderQueue = 3000; }},
        {"another shader", [](auto& box) { box.materialParamSet.shaderName = "Copy"; }},
        {"colours of its vertices",
         [](auto& box) {
             const auto mesh = box.meshRenderer->object()->template component<MeshHolder>()->ownMesh();
             mesh->setColors(std::vector(std::size_t(mesh->vertexCount()), Color::white));
         }},
        {"a mesh that cannot be read",
         [](auto& box) { box.meshRenderer->object()->template component<MeshHolder>()->ownMesh()->dropCopy(); }},
        {"too many vertices", [&](auto&) { rule.MaxVertexNum = 23; }},
    };
    for (const auto& [name, change] : cases) {
        BatchMeshEntity changed = box();
        change(changed);
        EXPECT_FALSE(rule.IsObeyRules(changed)) << name;
    }
}

TEST_F(Merging, PutsTogetherWhatIsNearAndAlike) {
    using testing::ElementsAre, testing::UnorderedElementsAre;
    std::vector<BatchMeshEntity> boxes;
    for (int i = 0; i < 65; ++i) boxes.push_back(box({float(i % 9) * 2, 0, float(i / 9) * 2}));
    strategy.MaxBatchMeshesNum = 65;
    EXPECT_THAT(sizesOf(boxes), ElementsAre(65));
    // One box more than the limit. The sizes add up to 65 again, so nobody is dropped by the
    // division.
    strategy.MaxBatchMeshesNum = 64;
    EXPECT_THAT(sizesOf(boxes), ElementsAre(32, 16, 17)) << "each in one";
    // Boxes stand at x from 0 to 16 in steps of 2, nine in a row, with two in the eighth row. The
    // sizes fit a cut between x 6 and 8: five columns of seven make 35, four columns of seven and
    // the last two make 30. Along z, 100 spans everything.
    strategy.divideGridSize = {9, 100};
    EXPECT_THAT(sizesOf(boxes), UnorderedElementsAre(35, 30)) << "by regions first";
    strategy.divideGridSize = {};

    boxes.resize(4);
    // Two boxes have 48 vertices and fit, three would have 72.
    strategy.MaxVertexCount = 60; // each has 24
    EXPECT_THAT(sizesOf(boxes), ElementsAre(2, 2));
    strategy.MaxVertexCount = 999;
    boxes.resize(3);
    const auto twoSided = material->copy();
    twoSided->set("_Cull", 0);
    // The entity's materialParamSet stays as it was, so the strategy has to look at the renderer
    // to see the difference.
    boxes[0].meshRenderer->setSharedMaterial(twoSided);
    EXPECT_THAT(sizesOf(boxes), ElementsAre(2)) << "one alone stays as it is";
    PropertyBlock block;
    // Now each of the three differs from the others, and clusters of one are not made, so nothing
    // is left.
    block.set("_Cutoff", 0.1f); // there is one for all
    boxes[1].meshRenderer->setBlock(block);
    EXPECT_THAT(sizesOf(boxes), ElementsAre());
}

TEST_F(Merging, TakesOneFrameOrAStepInEach) {
    std::vector<BatchMeshEntity> sources;
    for (int i = 0; i < 130; ++i) {
        sources.push_back(box({float(i % 13) * 2, 0, float(i / 13) * 2}));
        sources.back().materialParamSet.parameters.clear();
    }
    // Runs one merge in a space of its own and returns what the callback delivered. As long as
    // nothing has come, progress has to be below 100 and rise with each step; 99 frames are the
    // end of patience. The parameter hides the fixture's strategy.
    const auto merge = [&](eStaticBatchStrategy strategy, const std::function<void(int)>& eachFrame) {
        const auto space = newObject("space")->add<StaticSpace>();
        space->batchStrategy = strategy;
        StaticBatchData merged;
        space->StartBatch(sources, true, [&](const auto& data, const auto&) { merged = *data; });
        for (int frame = 0; merged.batchMeshRenderDatas.empty() && frame < 99; ++frame) {
            const float progress = space->StaticBatchProgress();
            EXPECT_LT(progress, 100);
            eachFrame(frame);
            step();
            EXPECT_GT(space->StaticBatchProgress(), progress) << space->GetBatchProgressText();
        }
        EXPECT_EQ(space->StaticBatchProgress(), 100);
        return merged;
    };
    // The callback has to run inside StartBatch here, since the first look at the frame function
    // is already a failure.
    const auto atOnce = merge(eStaticBatchStrategy::OneFrame, [](int) { ADD_FAILURE() << "it waits"; });
    EXPECT_EQ(atOnce.GetOrigMeshIds().size(), 130u);
    int frames = 0;
    EXPECT_EQ(merge(eStaticBatchStrategy::Default, [&](int) { ++frames; }), atOnce);
    EXPECT_EQ(frames, int(atOnce.batchMeshRenderDatas.size()));

    // The game goes on meanwhile.
    const BatchGuid last = atOnce.batchMeshRenderDatas.back().origMeshIds[0];
    // The first step is over when the box is destroyed, but its cluster is the last and still to
    // come. Its id less one is its place in sources. This needs at least two clusters, or frame 1
    // is not reached.
    const auto without = merge(eStaticBatchStrategy::Default, [&](int frame) {
        if (frame == 1) destroy(sources[last.m_data0 - 1].meshRenderer->object());
    });
    EXPECT_EQ(without.GetOrigMeshIds().size(), 129u);
    EXPECT_THAT(without.GetOrigMeshIds(), testing::Not(testing::Contains(last)));
}

} // namespace
