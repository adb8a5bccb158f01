// Fewer triangles for small things, where the pipeline asks for less detail.
#include "stage/graphics/builtin_meshes.h"
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/internal/simpler_mesh.h"
#include "stage/graphics/mesh.h"
#include "stage/graphics/pipeline_settings.h"
#include "stage/scene/resources.h"
#include "support/print_maths.h"
#include "support/small_picture.h"
#include <cstring>
#include <thread>

using namespace stage;

namespace {

// The vertices are copied as raw bytes, so this has to stay plain data.
struct Vertex {
    Vector3 place, normal;
    Vector2 uv;
};

struct Shape {
    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> triangles;

    // Gives one list of triangles for each error, in the same order. The lists refer to the
    // unchanged vertices of this shape, so tests can look places and normals up in it.
    std::vector<std::vector<std::uint32_t>> simpler(std::span<const float> errors) const {
        VertexRows rows{sizeof(Vertex), std::vector<std::uint8_t>(vertices.size() * sizeof(Vertex)), {}};
        // Each row's looks are its normal and texture coordinates, five numbers that stand beside
        // the raw bytes.
        for (const auto& [place, normal, uv] : vertices)
            rows.looks.push_back({normal.x, normal.y, normal.z, uv.x, uv.y});
        std::memcpy(rows.bytes.data(), vertices.data(), rows.bytes.size());
        return simplerTriangles(rows, triangles, errors);
    }
};

Shape builtin(const char* name) {
    const auto mesh = loadAsset<Mesh>(std::string("Models/Primitive_") + name);
    const auto places = mesh->positions(), normals = mesh->normals();
    const auto uvs = mesh->uv(0);
    Shape shape{{}, mesh->indices()};
    for (std::size_t i = 0; i < places.size(); ++i) shape.vertices.push_back({places[i], normals[i], uvs[i]});
    return shape;
}

// A floor of tiles that share no vertices; each may have its own part of a texture.
Shape tiles(int side, bool alike) {
    Shape shape;
    // Tile i takes four new vertices, so neighbours meet in place but not in index: 12 by 12 tiles
    // make 576 vertices and 288 triangles.
    for (int i = 0; i < side * side; ++i) {
        const auto first = std::uint32_t(shape.vertices.size());
        for (const Vector2 corner : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}})
            shape.vertices.push_back(
                {{float(i % side) + corner.x, 0, float(i / side) + corner.y}, Vector3::up, alike ? Vector2() : corner});
        for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3}) shape.triangles.push_back(first + corner);
    }
    return shape;
}

// From the triangle nearest to it, by that one's plane and edges.
float distanceTo(const Shape& shape, std::span<const std::uint32_t> triangles, const Vector3& point) {
    float nearest = infinity;
    for (std::size_t i = 0; i < triangles.size(); i += 3) {
        // The index wraps around within a triangle, so that at(3) is its first corner again.
        const auto at = [&](std::size_t j) { return shape.vertices[triangles[i + j % 3]].place; };
        const Vector3 normal = normalized(cross(at(1) - at(0), at(2) - at(0)));
        bool above = true;
        for (int j = 0; j < 3; ++j) {
            const Vector3 side = at(j + 1) - at(j), way = point - at(j);
            // Stays true while the point is on the inner side of each edge, which means that it
            // lies over the triangle; only then does the distance to the plane count.
            above = above && dot(cross(side, way), normal) >= 0;
            // The way along the edge is limited to 0 to 1, so beyond its ends the nearer corner
            // counts.
            nearest = std::min(nearest, length(way - side * clamp(dot(way, side) / dot(side, side), 0, 1)));
        }
        if (above) nearest = std::min(nearest, std::abs(dot(point - at(0), normal)));
    }
    return nearest;
}

struct SimplerMesh : SmallPicture {};

TEST_F(SimplerMesh, KeepsTheSurfaceWithFewTriangles) {
    constexpr float error = 1 / 64.f;
    const struct {
        const char* name;
        Shape shape;
        // An alike floor can shrink to one rectangle of 2 triangles, while tiles with pictures of
        // their own may need all their 288.
        std::size_t most; // triangles
    } cases[] = {{"ball", builtin("Sphere"), 320}, {"tube", builtin("Cylinder"), 70},
                 {"cone", builtin("Cone"), 50},    {"box", builtin("Box"), 12},
                 {"floor", tiles(12, true), 2},    {"pictures", tiles(12, false), 288}};
    for (const auto& [name, shape, most] : cases) {
        SCOPED_TRACE(name);
        const auto levels = shape.simpler(std::array{error / 4, error});
        EXPECT_LE(levels[1].size() / 3, most);
        EXPECT_LE(levels[1].size(), levels[0].size());
        float farthest = 0;
        for (const Vertex& vertex : shape.vertices)
            farthest = std::max(farthest, distanceTo(shape, levels[1], vertex.place));
        EXPECT_LT(farthest, 2.5f * error);
        for (std::size_t i = 0; i < levels[1].size(); i += 3) {
            const auto at = [&](std::size_t j) { return shape.vertices[levels[1][i + j]]; };
            const Vector3 way = cross(at(1).place - at(0).place, at(2).place - at(0).place);
            for (int j = 0; j < 3; ++j) {
                // The corners' order gives the side that a triangle faces; it has to agree with
                // the normals of its three vertices, or the triangle was turned over.
                EXPECT_GT(dot(way, at(j).normal), 0) << "it looks to the other side";
                // On the ball, an edge over more than half of the texture has crossed its seam.
                // Other shapes may have edges over the whole width. Comparing the pointers is
                // enough, as name is the one held in the first case.
                EXPECT_LT(std::abs(at(j).uv.x - at((j + 1) % 3).uv.x), 1.01f / (name == cases[0].name ? 2 : 1))
                    << "across the seam of a texture";
            }
        }
    }
}

// Where another mesh goes on, there would be gaps; and a strip of cloth that is seen from both sides is a strip.
TEST_F(SimplerMesh, KeepsItsOpenEdges) {
    Shape hills = tiles(8, true);
    // Height depends on the place alone, so corners of neighbouring tiles stay together and no
    // gaps open inside.
    for (Vertex& vertex : hills.vertices) vertex.place.y = std::sin(vertex.place.x + vertex.place.z) / 8;
    Shape cloth = tiles(1, true);
    for (Vertex& vertex : cloth.vertices) vertex.place.x *= 8;
    for (int i = 0; i < 4; ++i) cloth.vertices.push_back({cloth.vertices[i].place, Vector3::up * -1, {}});
    // The back has the front's places but the opposite order of corners: 0, 1, 2 becomes 4, 6, 5.
    for (const std::uint32_t corner : {4, 6, 5, 4, 7, 6}) cloth.triangles.push_back(corner);
    for (const auto& [name, shape] : {std::pair("hills", &hills), {"cloth", &cloth}}) {
        SCOPED_TRACE(name);
        // The second error would allow a quarter of a unit, yet the outline has to stay within
        // 2/1024.
        const auto levels = shape->simpler(std::array{1 / 1024.f, 1 / 4.f});
        for (const Vertex& vertex : shape->vertices)
            if (const auto& [x, y, z] = vertex.place; x == 0 || x == 8 || z == 0 || z == (shape == &hills ? 8 : 1))
                EXPECT_LT(distanceTo(*shape, levels[1], vertex.place), 2 / 1024.f) << x << ' ' << z;
        // The inside must still get simpler: from 128 triangles to fewer than 86.
        if (shape == &hills) EXPECT_LT(levels[1].size(), shape->triangles.size() * 2 / 3);
    }
}

TEST_F(SimplerMesh, IsDrawnFromAfar) {
    camera->orthographic = false;
    camera->fieldOfView = 60;
    const auto ball = flat({}, Color::white, "Sphere");
    step(); // what was drawn before counts for this frame
    const auto triangles = [&](float detail, float away) {
        PipelineSettings::inForce().detail = detail;
        // A fresh copy each time, so that nothing made for the mesh of an earlier call is at hand.
        ball->object()->component<MeshHolder>()->setSharedMesh(loadAsset<Mesh>("Models/Primitive_Sphere")->copy());
        ball->object()->setPosition({0, 0, away - 5});
        step();
        const auto whole = frameStats().all.triangles;
        // The simpler mesh may be ready some frames late, so this draws until the count changes,
        // for 200 rounds of at least 5 ms. At full detail no change is expected and there is no
        // wait.
        for (int i = 0; i < 200 && detail < 1 && frameStats().all.triangles == whole; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            step();
        }
        return frameStats().all.triangles;
    };
    EXPECT_EQ(triangles(1, 9), 1024);
    EXPECT_LT(triangles(0.5f, 9), 700);
    EXPECT_LT(triangles(0.5f, 40), 200);

    // Its middle is still 40 away, but its front is about one unit from the camera at -5. Detail
    // has to follow the nearest point, or a huge ball would be drawn coarsely.
    ball->object()->setLocalScale(Vector3::one * 78); // now it reaches from there to the viewer
    step();
    EXPECT_EQ(frameStats().all.triangles, 960); // all but the empty ones at its poles
}

// What they hold is no surface, or none that is known any more.
TEST_F(SimplerMesh, LeavesOddMeshesAsTheyAre) {
    camera->orthographic = false;
    PipelineSettings::inForce().detail = 0.5f;
    const Shape ball = builtin("Sphere");
    const SubMesh whole{.indexCount = int(ball.triangles.size()), .vertexCount = int(ball.vertices.size())};
    const auto thing = flat({0, 0, 35}, Color::white, "Sphere");
    const auto drawnOf = [&](const Asset<Mesh>& mesh) {
        thing->object()->component<MeshHolder>()->setSharedMesh(mesh);
        // A fixed wait, since several cases expect that the count does not change, and there is no
        // event to wait for.
        for (int i = 0; i < 30; ++i) {
            step();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        return frameStats().all.triangles;
    };
    const auto empty = makeAsset<Mesh>();
    // The mesh has indices but no positions, so there is nothing to measure a simpler one by. Its
    // bounds are set by hand for the same reason.
    empty->setRawIndices(ball.triangles, {&whole, 1});
    empty->setBounds({{}, Vector3::one});
    EXPECT_EQ(drawnOf(empty), 1024);

    const auto given = loadAsset<Mesh>("Models/Primitive_Sphere")->copy();
    given->dropCopy();
    EXPECT_LT(drawnOf(given), 200);
    // New indices make the simpler triangles found before stale; drawing those would show the
    // former content.
    given->setRawIndices(ball.triangles, {&whole, 1});
    EXPECT_EQ(drawnOf(given), 1024);

    // The part is ten times as large as the mesh by itself, so a level chosen by the mesh's size
    // would be too coarse.
    thing->setPartPlacements({Matrix4::trs({}, Quaternion(), Vector3::one * 10)});
    EXPECT_EQ(drawnOf(loadAsset<Mesh>("Models/Primitive_Sphere")->copy()), 1024);
}

TEST_F(SimplerMesh, KeepsWhatLiesBesideNoNumbers) {
    Shape ball = builtin("Sphere");
    constexpr std::array errors{1 / 1024.f};
    const std::size_t whole = ball.simpler(errors)[0].size();
    // No distance can be measured to this vertex, and comparisons with NaN are false, so a
    // careless check could drop the triangles around it.
    ball.vertices[100].place.x = NAN;
    EXPECT_GE(ball.simpler(errors)[0].size(), whole);
}

// A patch on a level floor, whose corners it shares.
TEST_F(SimplerMesh, KeepsWhatIsPainted) {
    constexpr int side = 16;
    Shape floor;
    for (int z = 0; z <= side; ++z)
        for (int x = 0; x <= side; ++x) {
            // Vertices 5 to 11 are painted in both directions, 7 by 7. The paint fades out over
            // one tile around them.
            const bool painted = x > 4 && x < 12 && z > 4 && z < 12;
            // The vertex b belongs to the next row, which is added later; the last row and column
            // start no tile, so the indices stay in range.
            const auto a = std::uint32_t(floor.vertices.size()), b = a + side + 1;
            floor.vertices.push_back({{float(x), 0, float(z)}, Vector3::up, {float(painted), 0}});
            if (x == side || z == side) continue;
            for (const std::uint32_t corner : {a, b, b + 1, a, b + 1, a + 1}) floor.triangles.push_back(corner);
        }
    const auto paint = [&](std::span<const std::uint32_t> triangles) { // how much of the floor it covers
        float all = 0;
        for (std::size_t i = 0; i < triangles.size(); i += 3) {
            const Vertex &a = floor.vertices[triangles[i]], &b = floor.vertices[triangles[i + 1]],
                         &c = floor.vertices[triangles[i + 2]];
            // Area times the mean of the corners is exact for paint that runs evenly across a
            // triangle. An inner vertex counts as one unit of area, so the whole floor has 49.
            all += length(cross(b.place - a.place, c.place - a.place)) / 2 * (a.uv.x + b.uv.x + c.uv.x) / 3;
        }
        return all;
    };
    const auto levels = floor.simpler(std::array{side / 16384.f, side / 64.f});
    for (const auto& level : levels) {
        EXPECT_NEAR(paint(level), paint(floor.triangles), 3);
        EXPECT_LT(level.size() / 3, 100);
    }
}

// A plate that bends down at its rim, which is too narrow to see: light from the side must not reach its middle.
TEST_F(SimplerMesh, KeepsFacesLevelBesideTheirRims) {
    // The rim is 0.01 wide, and its outer normals lean outward by 45 degrees or more; the inner
    // ones point straight up.
    constexpr float places[] = {0, 0.01f, 1, 1.01f}, leans[] = {-1, 0, 0, 1};
    Shape plate;
    for (std::uint32_t i = 0; i < 16; ++i) {
        const std::uint32_t x = i % 4, z = i / 4;
        plate.vertices.push_back({{places[x], 0, places[z]}, normalized(Vector3{leans[x], 1, leans[z]}), {}});
        if (x == 3 || z == 3) continue;
        for (const std::uint32_t corner : {i, i + 4, i + 5, i, i + 5, i + 1}) plate.triangles.push_back(corner);
    }
    // The error is twice the width of the rim, so by distance alone the rim could be merged into
    // the middle.
    const auto levels = plate.simpler(std::array{0.02f});
    for (std::size_t i = 0; i < levels[0].size(); i += 3) {
        const auto at = [&](std::size_t j) { return plate.vertices[levels[0][i + j]]; };
        // The length is twice the triangle's area: 1 for half of the middle, about 0.01 for pieces
        // of the rim, which may lean.
        if (length(cross(at(1).place - at(0).place, at(2).place - at(0).place)) < 0.5f) continue;
        for (int j = 0; j < 3; ++j) EXPECT_EQ(at(j).normal, Vector3::up);
    }
}

} // namespace
