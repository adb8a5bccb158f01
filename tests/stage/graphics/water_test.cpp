// What the values of a lake do to its picture.
#include "stage/graphics/environment.h"
#include "support/small_picture.h"
#include <cmath>
#include <numeric>
#include <random>

using namespace stage;

namespace {

// Seen from above, over white ground. The light is alike from all sides.
class Water : public SmallPicture {
protected:
    Water() {
        environment().ambientMode = AmbientMode::color;
        environment().ambientColor = Color::white;
        sun->setEnabled(false);
        look({0, 10, 0}, {90, 0, 0});
        flat({0, -0.5f, 0}, Color::white)->object()->setLocalScale({20, 1, 20});
        // One square of 18 x 18 facing up, in place of the box's mesh. The lake already exists
        // here, since members are made before the constructor's body runs.
        const auto surface = makeAsset<Mesh>();
        surface->setPositions(std::vector<Vector3>{{-9, 0, -9}, {9, 0, -9}, {-9, 0, 9}, {9, 0, 9}});
        surface->setNormals(std::vector(4, Vector3::up));
        surface->setTriangles(std::vector<std::uint32_t>{0, 2, 1, 2, 3, 1});
        lake->object()->component<MeshHolder>()->setSharedMesh(surface);
    }

    void look(const Vector3& from, const Vector3& turn) {
        camera->object()->setPlacement(from, Quaternion::euler(turn.x, turn.y, turn.z));
    }
    // The lake's height is also the depth of its water. Each call makes a new material, so values
    // set for one case don't reach the next. Shallow is pure green and deep pure blue: red in the
    // picture must come from the ground, the foam or the sky. Foam is off until a test gives the
    // shore a distance.
    void fill(std::string_view shader, float depth) {
        lake->object()->setPosition({0, depth, 0});
        water = makeAsset<Material>(Shader::find(shader));
        water->set("_DepthGradientShallow", Color{0, 1, 0});
        water->set("_DepthGradientDeep", Color{0, 0, 1});
        water->set("_ShoreMaxDistance", 0);
        lake->setSharedMaterial(water);
    }
    // On average: foam is no even thing.
    Color seen() {
        step();
        const std::vector<Color> all = pixels();
        // The sum is divided by 16, so it is an average as long as the picture has 4 x 4 pixels.
        return std::accumulate(all.begin(), all.end(), Color::clear) / Color{16, 16, 16, 16};
    }

    Ref<MeshRenderer> lake = place("Box", {}, Color::white);
    Asset<Material> water;
};

constexpr const char* shaders[] = {"Vorko/BasicPrimitive/CartoonWater", "Vorko/Terrain/Water"};

TEST_F(Water, LooksAsItsGameSays) {
    using Values = std::vector<std::pair<const char*, float>>;
    // The values of "before" go on top of those from fill, and those of "after" on top of both. In
    // "change" the sign tells the direction and 0 means the channel isn't looked at. White foam
    // over green water, for example, adds red and blue: {1, 0, 1}.
    const struct {
        const char* what;
        float depth;
        Values before, after;
        Color change; // where the picture gets brighter and darker
    } cases[] = {
        {"what lies below fades from sight", 1, {{"_FadeStrength", 0.1f}}, {{"_FadeStrength", 4}}, {-1, 0, -1}},
        {"it is deep sooner", 2, {{"_DepthMaxDistance", 40}}, {{"_DepthMaxDistance", 2}}, {0, -1, 1}},
        {"foam reaches so deep", 1, {{"_FadeStrength", 9}}, {{"_ShoreMaxDistance", 9}, {"_ShoreCutoff", 0}}, {1, 0, 1}},
        {"and is cut where it is thin",
         1,
         {{"_FadeStrength", 9}, {"_ShoreMaxDistance", 9}, {"_ShoreCutoff", 0}},
         {{"_ShoreCutoff", 1}},
         {-1, 0, -1}},
        {"it fades itself", 3, {}, {{"_Transparency", 0.2f}}, {1, 0, 0}},
    };
    for (const char* shader : shaders)
        for (const auto& [what, depth, before, after, change] : cases) {
            SCOPED_TRACE(std::string(shader) + ": " + what);
            fill(shader, depth);
            for (const auto& [name, value] : before) water->set(name, value);
            const Color first = seen();
            for (const auto& [name, value] : after) water->set(name, value);
            const Color changed = seen() - first;
            // The product is positive if both signs agree: a fall of 0.3 where -1 is expected
            // gives 0.3 and passes, a rise gives -0.3 and fails.
            if (change.r != 0) EXPECT_GT(changed.r * change.r, 0.1f);
            if (change.g != 0) EXPECT_GT(changed.g * change.g, 0.1f);
            if (change.b != 0) EXPECT_GT(changed.b * change.b, 0.1f);
        }
}

TEST_F(Water, HasFoamOfItsColor) {
    fill(shaders[0], 0.3f);
    water->set("_ShoreMaxDistance", 3);
    water->set("_ShoreCutoff", 0);
    water->set("_FoamColor", Color{1, 0, 0});
    const Color red = seen();
    water->set("_FoamColor", Color{0, 0, 1});
    // Here seen() draws again, now with blue foam, so the two pictures differ in the foam's colour
    // alone.
    EXPECT_GT(red.r, seen().r + 0.2f);

    fill(shaders[0], 0.04f); // without a depth of foam, there is none at its shore either
    water->set("_Waves", 0);
    water->set("_FoamColor", Color{1, 0, 0});
    const Color clear = seen();
    water->set("_FoamColor", Color{0, 0, 1});
    // The new material has a shore distance of 0, so the colour of the foam must not reach a
    // single pixel, even in water this shallow. Comparing for equality needs two frames without
    // waves.
    EXPECT_EQ(clear, seen());
}

// Overhead it lets in the sky; farther off its waves mirror the water.
TEST_F(Water, IsAWindowFromBelow) {
    for (const char* shader : shaders) {
        SCOPED_TRACE(shader);
        fill(shader, 5);
        water->set("_Cull", 1); // for lakes, the game says both
        water->setKeyword("UNDERWATER", true);
        look({0, 2, 0}, {-90, 0, 0});
        const Color overhead = seen();
        // The view is 65 degrees from the vertical, beyond the roughly 49 at which water reflects
        // all light from below. It meets the surface about 6.4 units away, still within the lake's
        // 9. What it mirrors has little red, unlike the white sky.
        look({0, 2, 0}, {-25, 0, 0});
        const Color aslant = seen();
        EXPECT_GT(overhead.r, 0.3f);
        EXPECT_LT(aslant.r, 0.15f);
        EXPECT_GT(aslant.a, 0.9f) << "nothing shows through";
    }
}

TEST_F(Water, StandsAnyNumbers) {
    // The fixed seed gives the same numbers in each run, so a failing round can be repeated.
    std::minstd_rand random{5};
    const auto number = [&] {
        constexpr float all[] = {0, 1, 0.1f, -1, 7, -0.3f, 1e30f, 1e-30f, NAN, INFINITY, -INFINITY};
        return all[random() % std::size(all)];
    };
    fill(shaders[0], 1);
    for (int round = 0; round < 100; ++round) {
        for (const char* name :
             {"_FadeStrength", "_DepthMaxDistance", "_ShoreMaxDistance", "_ShoreCutoff", "_Transparency"})
            water->set(name, number());
        // A comparison with NaN is false, so an average that is no number fails here too.
        ASSERT_GE(seen().b, 0.1f) << "round " << round; // what is no number is black
    }
}

} // namespace
