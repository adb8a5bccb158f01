// A mesh that is filled anew while the device may still draw its former content.
#include "stage/graphics/command_list.h"
#include "support/app.h"
#include "support/flat_shader.h"
#include "support/print_maths.h"

using namespace stage;

class RefilledMesh : public AppTest {};

TEST_F(RefilledMesh, showsWhatItHeldAtEachDraw) {
    constexpr int columns = 32;
    const auto mesh = makeAsset<Mesh>();
    const auto target = makeAsset<RenderTarget>(columns, 1);
    const auto material = flatMaterial();
    CommandList list;
    list.setTarget(target);
    list.setView(Matrix4(), Matrix4());
    list.clearColor({0, 0, 0, 0});
    for (int column = 0; column < columns; ++column) {
        // The callback can run as late as execute, when the loop has ended, so column is taken by
        // value; mesh outlives the list's work and may be taken by reference. Column 0 spans -1 to
        // -0.9375, one pixel of 32.
        list.add([&, column] {
            const float left = column * 2.f / columns - 1, right = left + 2.f / columns;
            mesh->clear();
            mesh->setPositions(std::vector<Vector3>{{left, -1, 0}, {left, 1, 0}, {right, 1, 0}, {right, -1, 0}});
            // A channel that comes and goes.
            if (column % 2) mesh->setUv(0, std::vector<Vector2>(4));
            mesh->setIndices(std::vector<std::uint32_t>{0, 1, 2, 3}, Topology::quads);
        });
        list.drawMesh(mesh, Matrix4(), material);
    }
    list.execute();
    RenderTarget::setActive(target);
    Texture read(columns, 1);
    read.readPixels({0, 0, columns, 1});
    RenderTarget::setActive(nullptr);
    // The draws share one mesh object, so if a later fill reached an earlier draw, that draw would
    // land in the wrong column and leave its own as transparent as it was cleared.
    EXPECT_EQ(read.pixels(), std::vector<Color>(columns, Color::white));
}
