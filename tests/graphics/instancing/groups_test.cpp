#include "stage/graphics/frame_stats.h"
#include "world_picture.h"
#include <random>

using namespace stage;
using namespace standin;

namespace {

using enum ePrimitiveShape;

class Groups : public WorldPicture {
protected:
    static standin::Mesh tree() { return {{turnedShape({{0, 1.2f}, {0.4f, 0.4f}, {0.12f, 0.4f}, {0.12f, 0}}, 6)}, {}}; }

    static std::vector<Copy> forest(int trees) {
        std::minstd_rand random(5);
        const auto any = [&](float from, float to) { return std::uniform_real_distribution(from, to)(random); };
        std::vector<Copy> copies;
        for (int i = 0; i < trees; ++i)
            copies.push_back({{any(-5, 5), 0, any(-5, 5)},
                              any(0, 360),
                              Vector3{any(0, 1) < 0.3f ? -1.f : 1.f, 1, 1} * any(0.8f, 1.6f),
                              {any(0.2f, 1), any(0.2f, 1), 0.2f}});
        return copies;
    }

    // With a floor that shows their shadows.
    std::vector<Color> pictureOf(const std::function<void(World&)>& fill) {
        World world(engine);
        world.shape(kShapeBox, "floor", Color::white).at({0, -0.5f, 0}).size({30, 1, 30});
        fill(world);
        world.show();
        auto seen = picture();
        world.release();
        return seen;
    }
};

TEST_F(Groups, LookLikeAsManyObjects) {
    for (const int trees : {1, 5, 200}) {
        const auto single = pictureOf([&](World& world) {
            const auto& mesh = world.mesh(tree());
            for (const auto& [place, turn, size, color] : forest(trees))
                world.instance(mesh, "tree", color).at(place).turned({0, turn, 0}).size(size);
        });
        const auto together =
            pictureOf([&](World& world) { world.crowd(world.mesh(tree()), 1.3f, "trees", forest(trees)); });
        EXPECT_LT(difference(single, together), 0.001) << trees;
        EXPECT_GT(difference(together, pictureOf([](World&) {})), 0.003) << trees;
    }
}

} // namespace
