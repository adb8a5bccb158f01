/*
 * Asks the host for pictures of textures, meshes and objects and examines the pixels it writes
 * into the caller's buffer. Things are built in a World, sent with show(), and then named by id in
 * a snapshot call. The buffer begins full of a marker value, which tells a pixel nobody wrote from
 * a clear one, whose four bytes are 0. Tests that take a second picture either fill in the marker
 * again or compare the two results.
 */
#include "native/engine/builders/world.h"
#include "render_host/render_host_test.h"
#include "render_host/textures/platform_texture_container.h"
#include "stage/graphics/lod_group.h"
#include "stage/graphics/start.h"

using namespace native;

namespace {

class Snapshots : public RenderHostTest {
protected:
    Snapshots() { stage::startGraphics(app); }

    static constexpr int side = 64, untouched = 0x12345678;

    // The bytes of a pixel as they lie in memory.
    std::array<int, 4> bytes(int x, int y) const {
        // The order in memory is blue, green, red, alpha, so index 2 is red and index 3 is the
        // opacity.
        std::uint8_t bytes[4];
        std::memcpy(bytes, &buffer[y * side + x], sizeof bytes);
        return {bytes[0], bytes[1], bytes[2], bytes[3]};
    }
    bool isUntouched() const {
        return std::ranges::all_of(buffer, [](int pixel) { return pixel == untouched; });
    }
    bool clear(int x, int y) const { return buffer[y * side + x] == 0; }

    const standin::Mesh drum{{standin::turnedShape({{0, 1}, {1, 1}, {1, 0}, {0, 0}}, 20)}, {}};
    standin::World world{engine};
    std::vector<int> buffer = std::vector<int>(side * side, untouched);
};

TEST_F(Snapshots, ATextureStandsInTheMiddle) {
    // The lower half is of one colour, the upper one white.
    std::vector<stage::Color> colors(128 * 128 / 2, standin::rgb(0x102030));
    // The first 8192 colours, 64 rows of 128, stay as they are and the rest is filled with white.
    // Rows run from the bottom up.
    colors.resize(128 * 128, stage::Color::white);
    const auto& texture = world.texture(standin::picture(128, colors));
    world.show();
    // The picture is 64 wide and 32 high, so the square texture is fitted to 32 by 32 and centred.
    // It covers columns 16 to 47, which leaves 15 and 48 clear.
    call.getTextureSnapshot(api, texture.id, side, side / 2, buffer.data());
    EXPECT_TRUE(clear(15, 0) && clear(48, 0)) << "beside it";
    // The marker is put back so that nothing from the first picture can pass for the second.
    buffer.assign(buffer.size(), untouched);
    call.getTextureSnapshot(api, texture.id, side, side, buffer.data());
    EXPECT_EQ(bytes(5, 2), (std::array{0x30, 0x20, 0x10, 0xff}));
    EXPECT_EQ(bytes(5, 60), (std::array{0xff, 0xff, 0xff, 0xff}));
}

TEST_F(Snapshots, MeshesAndObjectsAreSeenWholeOnClearGround) {
    const auto& mesh = world.mesh(drum);
    auto& red = world.shape(ePrimitiveShape::kShapeBox, "red", {1, 0, 0, 1}).at({500, 0, 0}).size({0.1f, 0.1f, 0.1f});
    // This blue neighbour is close enough to get into the picture, but its id is not asked for, so
    // the middle must stay red.
    world.shape(ePrimitiveShape::kShapeBox, "in front", {0, 0, 1, 1}).at({500.1f, 0.1f, 0.1f}).size({0.1f, 0.1f, 0.1f});
    world.sun(stage::Color::white, 1);
    world.show();
    // Something is drawn in the middle while a point near each of the four corners is clear, so
    // the thing is neither missing nor cut off by the frame.
    const auto looksWhole = [&] {
        return !clear(32, 32) && clear(2, 2) && clear(61, 2) && clear(2, 61) && clear(61, 61);
    };
    call.getMeshSnapshot(api, mesh.id, side, side, buffer.data());
    EXPECT_TRUE(looksWhole());
    buffer.assign(buffer.size(), untouched);
    // Only one id is announced in the calls below, so the 99 behind it must not be read.
    int ids[]{red.id(), 99};
    call.getObjectsSnapshot(api, ids, 1, side, side, buffer.data(), {}, {});
    EXPECT_TRUE(looksWhole());
    EXPECT_GT(bytes(32, 32)[2], 2 * bytes(32, 32)[0]) << "red";

    // The object is now culled and merged, and its renderer is off. The snapshot must still show
    // it pixel for pixel as before, and must leave the renderer off afterwards.
    const auto seen = buffer;
    call.updateObjectCulled(api, red.id(), false, true);
    render_host::setMerged(red.id(), this, true);
    call.getObjectsSnapshot(api, ids, 1, side, side, buffer.data(), {}, {});
    EXPECT_EQ(buffer, seen);
    EXPECT_FALSE(render_host::tryGetRenderGameObject(red.id())->component<stage::Renderer>()->enabled());
}

TEST_F(Snapshots, WhatIsSeenThroughKeepsItsColor) {
    auto& box = world.shape(ePrimitiveShape::kShapeBox, "box", {1, 0, 0, 1}).at({500, 0, 0});
    world.sun(stage::Color::white, 1);
    world.show();
    int id = box.id();
    const auto middle = [&] {
        call.getObjectsSnapshot(api, &id, 1, side, side, buffer.data(), {}, {});
        return bytes(32, 32);
    };
    const int red = middle()[2];
    // An opacity of 0.25 gives an alpha of about 0.25 * 255 = 64. Red stays within 2 of its former
    // value, so the colour is not multiplied by the opacity.
    world.changed(box.seeThrough(0.25f));
    const auto seen = middle();
    EXPECT_NEAR(seen[2], red, 2);
    EXPECT_NEAR(seen[3], 64, 1);
}

TEST_F(Snapshots, ThingsWithLevelsOfDetailAreSeenInTheFinest) {
    standin::Mesh thinner = drum;
    // The coarser level is far thinner than the drum, so using it by mistake would change the
    // picture plainly.
    thinner.levels.push_back(standin::turnedShape({{0, 1}, {0.3f, 1}, {0.3f, 0}, {0, 0}}, 6));
    const auto& mesh = world.mesh(thinner);
    const auto drumOf = [&](float size, const stage::Vector3& place) -> standin::Thing& {
        return world.instance(mesh, "drum").at(place).size(stage::Vector3::one * size).levels({0.9f, 0.4f});
    };
    const auto &large = drumOf(1, {500, 0, 0}), &small = drumOf(0.1f, {500, 1.2f, 0});
    world.sun(stage::Color::white, 1);
    world.show();
    int ids[]{large.id(), small.id()};
    const auto seen = [&] {
        call.getObjectsSnapshot(api, ids, 2, side, side, buffer.data(), {}, {});
        return buffer;
    };
    // The first picture is taken with levels of detail on, the second after they are switched off.
    // If both are equal, the first one used the finest level even for the small drum. The check
    // between them shows that the snapshot leaves the group's own heights as they were.
    const auto withLevels = seen();
    const auto group = render_host::tryGetRenderGameObject(small.id())->component<stage::LodGroup>();
    EXPECT_EQ(group->levels()[0].height, 0.9f) << "the game sees them as before";
    for (const int id : ids) call.enableObjectLOD(api, id, false);
    EXPECT_EQ(withLevels, seen());
}

TEST_F(Snapshots, OfWhatIsMissingOrHasNoSizeNothingIsWritten) {
    const auto& mesh = world.mesh(drum);
    const auto& texture = world.texture(standin::picture(2, std::vector<stage::Color>(4)));
    auto& box = world.shape(ePrimitiveShape::kShapeBox, "box", stage::Color::white);
    world.show();
    int ids[]{box.id(), 99};
    // One missing id spoils the whole request: the box could be drawn, yet nothing is written.
    call.getObjectsSnapshot(api, ids, 2, side, side, buffer.data(), {}, {});
    call.getTextureSnapshot(api, 99, side, side, buffer.data());
    // The pointer is moved one row into the buffer, so that a write shortly before it is noticed
    // as well. The pair (-1, -1) has a product of 1, so a test of the product alone would let it
    // through.
    for (const auto [width, height] : {std::pair(0, side), {side, 0}, {-1, 1}, {-1, -1}}) {
        call.getTextureSnapshot(api, texture.id, width, height, buffer.data() + side);
        call.getMeshSnapshot(api, mesh.id, width, height, buffer.data() + side);
        call.getObjectsSnapshot(api, ids, 1, width, height, buffer.data() + side, {}, {});
    }
    call.releaseMesh(api, mesh.id);
    // One mesh that has just been released and two ids that belong to none.
    for (const int id : {mesh.id, -1, 99}) call.getMeshSnapshot(api, id, side, side, buffer.data());
    EXPECT_TRUE(isUntouched());
}

TEST_F(Snapshots, TexturesAndMeshesAreGivenNames) {
    const auto& texture = world.texture(standin::picture(2, std::vector<stage::Color>(4)));
    const auto& mesh = world.mesh(drum);
    world.show();
    // Null comes last, after a real name, and must leave the names given before it in place. The
    // ids -1 and 99 belong to nothing and must do no harm.
    for (const char* name : {"door", "", static_cast<const char*>(nullptr)})
        for (const int id : {texture.id, mesh.id, -1, 99}) {
            call.updateTextureDebugName(api, id, name);
            call.updateMeshDebugName(api, id, name);
        }
    // The stored name is the given one with format and size added. A mesh passes its name on to
    // its levels, each with its number.
    EXPECT_EQ(render_host::PlatformTextureContainer::Instance().findTexture(texture.id)->name, "door_RGBA32_2x2");
    EXPECT_EQ(render_host::findMesh(mesh.id)->m_lodMeshes.at(0)->name, "door_lod0");
}

} // namespace
