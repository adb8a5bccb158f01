// What the engine's mesh editor shows on our side.
#include "editor/lowpoly/low_poly_manager.h"
#include "editor/start.h"
#include "graphics/instancing/world_picture.h"
#include "stage/ui/rect_transform.h"

using namespace stage;
using namespace standin;

namespace {

using enum ePrimitiveShape;

// Starts the editor before the world is shown, then shows one white thing for the tests to mark.
struct LowPoly : WorldPicture {
    LowPoly() {
        editor::startEditor(app);
        mesh = &world.mesh({{turnedShape({{2, 2}, {2, 0}}, 4)}, {}});
        thing = &world.instance(*mesh, "thing", Color::white).at({0, 1, 0});
        world.show();
    }
    // Runs before the members and the base are destroyed, so no test here has to release the world
    // itself.
    ~LowPoly() override { world.release(); }

    World world{engine};
    const Resource* mesh;
    const Thing* thing;
};

TEST_F(LowPoly, MarksTheEditedMesh) {
    const auto object = render_host::tryGetRenderGameObject(thing->id());
    const std::size_t before = object->children().size();
    const auto plain = picture();
    Vector3 face[] = {{-3, 3, -3}, {3, 3, -3}, {0, -1, -3}};
    ByteColor red[] = {{255, 0, 0, 255}, {255, 0, 0, 255}, {255, 0, 0, 255}};
    // The second round has to replace the marks of the first: three new children are expected
    // below, one for each kind, not six.
    for (int i = 0; i < 2; ++i) {
        call.drawWireFrameLines(nullptr, thing->id(), 1, face);
        call.drawWireFramePoints(nullptr, thing->id(), 3, face);
        call.drawWireFrameFaces(nullptr, thing->id(), 3, face);
    }
    EXPECT_EQ(object->children().size(), before + 3);
    EXPECT_EQ(difference(plain, picture()), 0) << "without colours yet";
    call.setWireFrameFaceColors(nullptr, red);
    EXPECT_GT(difference(plain, picture()), 0.02);
    // Hiding also covers marks that are drawn or coloured later: the new lines and their colours
    // stay unseen until the marks are made visible again.
    call.setWireFrameVisible(nullptr, false);
    EXPECT_EQ(difference(plain, picture()), 0);
    call.drawWireFrameLines(nullptr, thing->id(), 1, face);
    call.setWireFrameLineColors(nullptr, red);
    EXPECT_EQ(difference(plain, picture()), 0);
    call.setWireFrameVisible(nullptr, true);
    EXPECT_GT(difference(plain, picture()), 0.02);
    // A negative count and an id that nothing has must add no marks. After the clearing, colours
    // find no faces and must not bring any back.
    call.drawWireFrameLines(nullptr, thing->id(), -5, face);
    call.drawWireFrameLines(nullptr, 999, 1, face);
    call.clearWireFrame(nullptr);
    call.setWireFrameFaceColors(nullptr, red);
    EXPECT_EQ(object->children().size(), before);
}

// Or the next thing on its object would wear them.
TEST_F(LowPoly, MarksEndWithTheirThing) {
    const auto object = render_host::tryGetRenderGameObject(thing->id());
    const std::size_t before = object->children().size();
    Vector3 face[] = {{-3, 3, -3}, {3, 3, -3}, {0, -1, -3}};
    call.drawWireFrameFaces(nullptr, thing->id(), 3, face);
    call.drawWireFramePoints(nullptr, thing->id(), 3, face);
    call.releaseObject(nullptr, thing->guid(), thing->id());
    // The object outlives the release of its thing, so the marks do not vanish with it and have to
    // be taken off.
    ASSERT_TRUE(object);
    EXPECT_EQ(object->children().size(), before);
    call.setWireFrameVisible(nullptr, true);
    call.clearWireFrame(nullptr);
}

TEST_F(LowPoly, GivesPicturesOfAMesh) {
    // Four bytes for each pixel. They start as 7, a value that neither the mesh nor the empty
    // ground gives, so bytes left unwritten would fail the checks.
    Bytes seen(side * side * 4, 7);
    call.getSelectHelperBuffer(nullptr, thing->id(), mesh->id, seen.data());
    const Vector3 at = camera->worldToScreen({0, 2, -1});
    // Rows of side pixels: the place is y * side + x, times four bytes.
    const std::uint8_t* const pixel = &seen[(std::size_t(at.y) * side + std::size_t(at.x)) * 4];
    EXPECT_LT(pixel[1], 8) << "one of its few triangles";
    EXPECT_EQ(pixel[2] | pixel[3] | pixel[0], 0);
    EXPECT_EQ(seen[0] & seen[1] & seen[2] & seen[3], 255) << "nothing there";

    float matrix[16];
    call.getColoringModelMatrix(nullptr, matrix);
    // Until a first texture has been made there is no matrix to tell, and all 16 numbers are zero.
    EXPECT_EQ(std::count(matrix, matrix + 16, 0.f), 16);
    // Size 8 fills 64 numbers and 16 fills 256, which fit into the 289 of the image. 0 and 16000
    // must leave it as it was.
    for (const int size : {8, 16, 0, 16000}) {
        const int given = size <= 16 ? size * size : 0; // there is no room for larger ones
        std::vector<std::uint32_t> image(17 * 17, 0x07070707);
        call.getColoringModelTexture(nullptr, mesh->id, -1, size, size, 0, 0, 1.5f, 20, 10, 0,
                                     reinterpret_cast<int*>(image.data()));
        EXPECT_EQ(std::ranges::count(image, 0x07070707u), 17 * 17 - given);
        // The middle of the picture: for size 8 this is 32 + 4 = 36, row 4 and column 4. The mesh
        // covers it but not the corner at 0.
        if (given) EXPECT_EQ(image[std::size_t(size * size / 2 + size / 2)] & 255, 255) << size;
        if (given) EXPECT_EQ(image[0], 0u) << size;
    }
    // The two refused sizes came last, and the matrix of the picture before them is still there.
    call.getColoringModelMatrix(nullptr, matrix);
    EXPECT_LT(std::count(matrix, matrix + 16, 0.f), 8);
}

TEST_F(LowPoly, TellsCountsAndTools) {
    call.setLowPolyHUDActive(nullptr, true);
    // The counts stand on both sides of the steps: 499 is green and 500 yellow, 999 is yellow and
    // 1000 red.
    call.updateLowPolyHUD(nullptr, 499, 500, 999, 1000);
    const auto hud = findObject("LowPolyHUD")->find("Canvas/Panel/Text");
    ASSERT_TRUE(hud);
    EXPECT_EQ(hud->component<stage::Text>()->text(),
              "Verts: <color=green>499</color> Edges: <color=yellow>500</color> Faces: <color=yellow>999</color>  "
              "Tris: <color=red>1000</color>");

    // A reference, so it follows each change of the pointer, while before in the loop is a copy of
    // the last image.
    const auto& pointer = platform.screen.pointerImage.image;
    for (int tool = 0; tool < 7; ++tool) {
        const auto before = pointer;
        call.setLowPolyCursor(nullptr, eLowPolyExtension(tool));
        EXPECT_TRUE(pointer && pointer != before) << tool;
    }
    call.setLowPolyCursor(nullptr, eLowPolyExtension::kNoExtension);
    EXPECT_FALSE(pointer);
}

} // namespace
