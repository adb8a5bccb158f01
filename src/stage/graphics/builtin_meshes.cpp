/*
 * Builds simple solids, one unit across and centred on the origin, and registers a function for
 * each under its model name. Every solid is put together in a `Shape`, from flat faces or from
 * grids bent round the y axis, and `Shape::mesh` turns that into a `Mesh`. A flat square that is
 * kept for the whole run is made the same way.
 */
#include "stage/graphics/builtin_meshes.h"
#include "stage/graphics/mesh_tools.h"
#include "stage/scene/resources.h"

namespace stage {
namespace {

// Positions and uv grow together. Normals are given for all points or for none: `grid` adds them
// and `face` does not, so one shape cannot mix the two.
struct Shape {
    std::vector<Vector3> positions;
    std::vector<Vector3> normals; // empty: those of the faces
    std::vector<Vector2> uv;
    std::vector<std::uint32_t> indices;

    // Corners clockwise as seen from outside, the lower left one first. A triangle shows the picture of all four
    // without one corner.
    void face(const Vector3 (&corners)[4], int without = -1) {
        constexpr Vector2 uvs[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        const auto start = std::uint32_t(positions.size());
        for (int i = 0; i < 4; ++i) {
            if (i == without) continue;
            uv.push_back(uvs[i]);
            positions.push_back(corners[i]);
        }
        // A fan from the first corner: four corners give 0 1 2 and 0 2 3, three give just 0 1 2. A
        // second face after a full one starts at 4.
        for (std::uint32_t last = start + 2; last < positions.size(); ++last)
            indices.insert(indices.end(), {start, last - 1, last});
    }

    // A grid over u and v from 0 to 1, v upwards, u to the right as seen from outside.
    void grid(int columns, int rows, auto point) {
        // One more point than columns: where a grid closes round an axis, the last point lies on
        // the first but needs u = 1 instead of 0.
        const auto start = std::uint32_t(positions.size()), width = std::uint32_t(columns) + 1;
        for (int row = 0; row <= rows; ++row)
            for (int column = 0; column <= columns; ++column) {
                const float u = float(column) / float(columns), v = float(row) / float(rows);
                const auto [position, normal] = point(u, v);
                positions.push_back(position);
                normals.push_back(normal);
                uv.push_back({u, v});
            }
        for (std::uint32_t row = 0; row < std::uint32_t(rows); ++row)
            for (std::uint32_t column = 0; column < std::uint32_t(columns); ++column) {
                // With 32 columns a row has 33 points, so the second row's first cell has low =
                // start + 33 and high = start + 66. Both triangles turn clockwise, as those of
                // `face` do.
                const std::uint32_t low = start + row * width + column, high = low + width;
                indices.insert(indices.end(), {low, high, high + 1, low, high + 1, low + 1});
            }
    }

    std::shared_ptr<Mesh> mesh(std::string_view name) const {
        auto mesh = std::make_shared<Mesh>();
        mesh->name = name;
        mesh->setPositions(positions);
        mesh->setUv(0, uv);
        mesh->setTriangles(indices);
        if (normals.empty())
            recalculateNormals(*mesh);
        else
            mesh->setNormals(normals);
        // Comes last, since tangents depend on the normals as well as on the uv.
        recalculateTangents(*mesh);
        return mesh;
    }
};

struct Point {
    Vector3 position, normal;
};

// Seen from outside, u runs against the angle.
Vector3 around(float u) { return {std::cos(u * 2 * pi), 0, std::sin(u * 2 * pi)}; }

constexpr float h = 0.5f;
constexpr int sides = 32;

Shape box() {
    Shape shape;
    shape.face({{-h, -h, -h}, {-h, h, -h}, {h, h, -h}, {h, -h, -h}});
    shape.face({{h, -h, h}, {h, h, h}, {-h, h, h}, {-h, -h, h}});
    shape.face({{-h, -h, h}, {-h, h, h}, {-h, h, -h}, {-h, -h, -h}});
    shape.face({{h, -h, -h}, {h, h, -h}, {h, h, h}, {h, -h, h}});
    shape.face({{-h, h, -h}, {-h, h, h}, {h, h, h}, {h, h, -h}});
    shape.face({{-h, -h, h}, {-h, -h, -h}, {h, -h, -h}, {h, -h, h}});
    return shape;
}

Shape sphere() {
    Shape shape;
    // Half as many rows as columns, because v covers half a circle: both step by 11.25 degrees. v
    // = 0 is the lower pole and v = 0.5 the equator, where the width is 1.
    shape.grid(sides, sides / 2, [](float u, float v) {
        const float height = -std::cos(v * pi), width = std::sin(v * pi);
        const Vector3 out = around(u) * width + Vector3::up * height;
        return Point{out * h, out};
    });
    return shape;
}

// Its picture lies flat, as on a box.
void disc(Shape& shape, float y) {
    // Points before this one belong to the wall and keep their uv; in a cylinder the first disc
    // starts at 66.
    const std::size_t start = shape.positions.size();
    shape.grid(sides, 1, [y](float u, float v) {
        // From the rim inwards above, outwards below.
        const Vector3 at = around(u) * (h * (y > 0 ? 1 - v : v)) + Vector3::up * y;
        return Point{at, Vector3::up * (y > 0 ? 1.f : -1.f)};
    });
    // x from -0.5 to 0.5 becomes u from 0 to 1. Below, z is mirrored, so that the picture is not
    // reversed when seen from there.
    for (std::size_t i = start; i < shape.positions.size(); ++i)
        shape.uv[i] = {shape.positions[i].x + h, (y > 0 ? 1 : -1) * shape.positions[i].z + h};
}

Shape cylinder() {
    Shape shape;
    // The discs bring rim points of their own, with upright normals, which keeps the edge sharp.
    shape.grid(sides, 1, [](float u, float v) { return Point{around(u) * h + Vector3::up * (v - h), around(u)}; });
    disc(shape, h);
    disc(shape, -h);
    return shape;
}

Shape cone() {
    Shape shape;
    shape.grid(sides, 1, [](float u, float v) {
        // The wall goes 0.5 inwards for 1 upwards, so its normal goes 1 outwards for 0.5 upwards:
        // -0.5 + 0.5 = 0, a right angle. The points at the tip coincide, but each keeps the normal
        // of its own direction.
        return Point{around(u) * (h * (1 - v)) + Vector3::up * (v - h), normalized(around(u) + Vector3::up * h)};
    });
    disc(shape, -h);
    return shape;
}

// Rises towards z.
Shape wedge() {
    Shape shape;
    shape.face({{-h, -h, -h}, {-h, h, h}, {h, h, h}, {h, -h, -h}});
    shape.face({{h, -h, h}, {h, h, h}, {-h, h, h}, {-h, -h, h}});
    shape.face({{-h, -h, h}, {-h, -h, -h}, {h, -h, -h}, {h, -h, h}});
    // Leaves out the upper corner at -z, where the slope is at its lowest; the other side drops
    // the same one, which is number 1 there.
    shape.face({{-h, -h, h}, {-h, h, h}, {-h, h, -h}, {-h, -h, -h}}, 2);
    shape.face({{h, -h, -h}, {h, h, -h}, {h, h, h}, {h, -h, h}}, 1);
    return shape;
}

// Rises towards the corner at x and z.
Shape cornerWedge() {
    Shape shape;
    // Of the upper corners only the one at (h, h, h) is used: each of these four triangles leaves
    // out the other one of its face.
    shape.face({{-h, -h, -h}, {-h, h, h}, {h, h, h}, {h, -h, -h}}, 1);
    shape.face({{-h, -h, h}, {h, h, h}, {h, h, -h}, {-h, -h, -h}}, 2);
    shape.face({{h, -h, -h}, {h, h, -h}, {h, h, h}, {h, -h, h}}, 1);
    shape.face({{h, -h, h}, {h, h, h}, {-h, h, h}, {-h, -h, h}}, 2);
    shape.face({{-h, -h, h}, {-h, -h, -h}, {h, -h, -h}, {h, -h, h}});
    return shape;
}

} // namespace

void addBuiltinMeshes() {
    constexpr std::pair<const char*, Shape (*)()> shapes[] = {{"Box", box},           {"Sphere", sphere},
                                                              {"Cylinder", cylinder}, {"Cone", cone},
                                                              {"Wedge", wedge},       {"CornerWedge", cornerWedge}};
    for (const auto& [name, make] : shapes)
        addAsset(typeid(Mesh), std::string("Models/Primitive_") + name, [=] { return make().mesh(name); });
}

const Asset<Mesh>& wholePictureMesh() {
    // Made on the first call and shared by all later ones. It runs from -1 to 1 in x and y, twice
    // the width of a box.
    static const Asset<Mesh> mesh = [] {
        Shape shape;
        shape.face({{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}});
        return Asset<Mesh>(shape.mesh("whole picture"));
    }();
    return mesh;
}

} // namespace stage
