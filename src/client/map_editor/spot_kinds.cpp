/*
 * Makes the kinds of things that a map can be built of, with no files behind them: materials,
 * meshes, pictures and the assets for the pieces. `spotKinds` describes the shapes and looks and
 * hands them to `Kinds`, which enters a definition in its list, has the studio take a picture, and
 * registers one asset per piece under a path taken from the definition's folder. Solids have a
 * piece per mask of eight cells, things a piece per look and, where they join, per set of sides.
 */
#include "client/map_editor/spot_kinds.h"
#include "client/map_editor/solid_shapes.h"
#include "client/map_editor/studio.h"
#include "native/engine/builders/spot_shapes.h"
#include "native/engine/builders/texture.h"
#include "stage/scene/resources.h"
#include "voxel/map/folder_info.h"
#include <functional>

namespace client {

using namespace stage;
using standin::MeshLevel;
using voxel::CenterType;
using voxel::SpotDefinition;

namespace {

using Material = Asset<stage::Material>;
// One shape in one material. Its place in `Parts` is also the number of its sub-mesh and of its
// material.
struct Part {
    MeshLevel shape;
    Material look;
};
using Parts = std::vector<Part>;
using Shape = std::function<Parts(int sides)>; // of a piece that goes on at these sides

constexpr const char *terrain = "Terrain", *building = "Building", *ornament = "Ornament";

// ---- What things are made of

constexpr Color rgb(unsigned code) {
    // Red is in the highest byte: 0x7a5238 gives 122 / 255, about 0.48, for it. The result is
    // opaque.
    return {float(code >> 16 & 255) / 255, float(code >> 8 & 255) / 255, float(code & 255) / 255, 1};
}

Material paint(const Color& color) {
    const auto material = makeAsset<stage::Material>(Shader::find("Vorko/Scene/Voxel/Base"));
    material->name = "Paint";
    material->set("_MainColor", color);
    return material;
}

Material paint(const standin::Texture& pattern) {
    // The format must fit the bytes of the pattern, which are handed over as they are, in blocks.
    const bool isOpaque = pattern.format == native::eTextureFormat::kDXT1;
    const auto texture =
        makeAsset<Texture>(TextureDescription{.width = int(pattern.width),
                                              .height = int(pattern.height),
                                              .format = isOpaque ? TextureFormat::DXT1 : TextureFormat::DXT5,
                                              .levels = int(pattern.levels.size())});
    for (int i = 0; i < texture->levels(); ++i) texture->setBytes(pattern.levels[std::size_t(i)], i);
    // The loop has filled the lower levels too, so they are to be left and not made anew from the
    // first.
    texture->apply(Texture::LowerLevels::leave, CpuCopy::drop);
    const Material material = paint(Color::white);
    material->set("_MainTex", texture);
    return material;
}

// ---- Shapes

Asset<Mesh> meshOf(const Parts& parts) {
    // The parts share one list of vertices, but each keeps its triangles in a sub-mesh of its own,
    // so that it can have its own material.
    const auto mesh = makeAsset<Mesh>();
    std::vector<Vector3> positions, normals;
    const auto add = [](std::vector<Vector3>& to, const std::vector<float>& numbers) {
        for (std::size_t i = 0; i < numbers.size(); i += 3) to.push_back({numbers[i], numbers[i + 1], numbers[i + 2]});
    };
    std::vector<std::vector<std::uint32_t>> triangles;
    for (const auto& [shape, look] : parts) {
        auto& indices = triangles.emplace_back(shape.indices.begin(), shape.indices.end());
        // This must come before the part's own vertices are added: after a first part of 24
        // vertices, index 0 of the second has to become 24.
        for (std::uint32_t& index : indices) index += std::uint32_t(positions.size());
        add(positions, shape.positions);
        add(normals, shape.normals);
    }
    mesh->setPositions(positions);
    mesh->setNormals(normals);
    // The count comes first, as the triangles are then set by sub-mesh number.
    mesh->setSubMeshCount(int(parts.size()));
    for (std::size_t i = 0; i < parts.size(); ++i) mesh->setTriangles(triangles[i], int(i));
    return mesh;
}

MeshLevel box(const Vector3& low, const Vector3& high) { return standin::boxes({{low, high}}); }
MeshLevel block(unsigned mask) { return standin::cornerPiece(mask); }

// ---- Kinds

class Kinds {
public:
    // The finished definitions, in the order in which they were added; `spotKinds` moves them out
    // at the end.
    voxel::SpotDefinitions::List all;

    // Cells that grow together, with a picture of some of them.
    void addSolid(const char* category, const char* name, const Material& look, const std::vector<Asset<Mesh>>& pieces,
                  const MeshLevel& sample) {
        // The pieces are fragments round a point and would tell little on a button, so the picture
        // shows a sample of whole cells.
        SpotDefinition& kind = add(category, name, m_studio.picture(meshOf({{sample, look}}), {look}));
        // A piece's place in the list is its mask. Mask 0 has no cells and gets no asset; the list
        // from `allPieces` ends at 254, so the full mask gets none either.
        for (std::size_t mask = 1; mask < pieces.size(); ++mask) addPiece(kind, int(mask), 0, pieces[mask], {look});
    }

    // What stands in a cell of its own, in one or several looks.
    void addThing(const char* category, const char* name, CenterType type, const std::vector<Shape>& looks) {
        // These types have a shape for each combination of four sides, numbers 0 to 15. The others
        // have number 0 alone.
        const bool joins = type == CenterType::GUARDRAILS || type == CenterType::ONE_SIDED_GUARDRAILS ||
                           type == CenterType::STAIRS || type == CenterType::SUNSHADES;
        // A fence is pictured as a straight run, joined at two opposite sides; the rest as they
        // stand alone.
        const int shown = type == CenterType::GUARDRAILS ? voxel_core::east | voxel_core::west : 0; // in its picture
        // The picture is still missing here, since it needs a mesh. The loop below sets it at the
        // first look.
        SpotDefinition& kind = add(category, name, nullptr);
        kind.spotDefinitionType = voxel::SpotDefinitionType::CENTER;
        kind.centerType = type;
        for (std::size_t i = 0; i < looks.size(); ++i)
            for (int sides = 0; sides < (joins ? 16 : 1); ++sides) {
                const Parts parts = looks[i](sides);
                // Gathered in the order of the parts, as `meshOf` numbers its sub-meshes in that
                // order.
                std::vector<Material> materials;
                for (const Part& part : parts) materials.push_back(part.look);
                const auto mesh = meshOf(parts);
                // The first look has no letter, the second gets A, the third B. So side number 5
                // of a fence in three looks gives Piece_5, Piece_5_A and Piece_5_B.
                addPiece(kind, sides, i ? char('A' + i - 1) : char(0), mesh, materials);
                // One picture for each look. Those after the first go to the subtypes, so that
                // entry 0 there belongs to letter A.
                if (sides != shown) continue;
                const auto picture = m_studio.picture(mesh, materials);
                if (i)
                    kind.subtypeThumbnails.push_back(picture);
                else
                    kind.thumbnail = picture;
            }
    }

private:
    // Enters a new definition in the list. The reference is to the definition itself, not to a
    // place in the list, so it stays good when the list grows.
    SpotDefinition& add(const std::string& category, const std::string& name, const Asset<Sprite>& picture) {
        const auto kind = makeAsset<SpotDefinition>();
        kind->spotDefinitionName = name;
        kind->thumbnail = picture;
        // Stored as JSON text, which `addPiece` parses again to get at the path.
        kind->resourceFolder =
            toJson(voxel::FolderInfo{name, "Assets/Resources/Voxel/" + category + "/" + name}).write();
        all.push_back(kind);
        return *all.back();
    }

    static void addPiece(const SpotDefinition& kind, int number, char look, const Asset<Mesh>& mesh,
                         const std::vector<Material>& materials) {
        const std::string name = "Piece_" + std::to_string(number) + (look ? std::string("_") + look : "");
        const std::string path = voxel::StringExtensions::ToFolderInfo(kind.resourceFolder).path;
        // The asset's path starts at "Voxel": Voxel/Building/Roof1/Piece_5, for example. Without
        // that word in the folder `substr` would throw. The maker copies what it needs, so it does
        // not depend on the arguments of this call living on.
        addAsset(typeid(Template), path.substr(path.find("Voxel")) + "/" + name, [=] {
            const auto root = newTemplate(name);
            root->add<MeshHolder>()->setSharedMesh(mesh);
            root->add<MeshRenderer>()->setSharedMaterials(materials);
            return std::make_shared<Template>(root);
        });
    }

    // One room serves for the pictures of all kinds, and goes when `spotKinds` returns.
    const Studio m_studio;
};

// One mesh for each mask from 0 to 254, so that place and mask agree. The material stays empty, as
// `addSolid` supplies the look; that way several kinds can share these meshes.
std::vector<Asset<Mesh>> allPieces(SolidPiece piece) {
    std::vector<Asset<Mesh>> meshes;
    for (unsigned mask = 0; mask < 255; ++mask) meshes.push_back(meshOf({{piece(mask), {}}}));
    return meshes;
}

} // namespace

voxel::SpotDefinitions::List spotKinds() {
    using standin::bricks;
    Kinds kinds;
    const auto blocks = allPieces(block);
    // The inner braces are one cell at (0, 0, 0), not an empty list.
    const MeshLevel cube = solid({{}}, block);
    const auto grass = makeAsset<stage::Material>(Shader::find("Vorko/Scene/Voxel/GrassGround"));
    const Material wood = paint(rgb(0x7a5238)), white = paint(rgb(0xf4efe4)), metal = paint(rgb(0x4a4f58)),
                   glass = paint(rgb(0xa9d0e0)), light = paint(rgb(0xffdf9a)), red = paint(rgb(0xd2523f)),
                   slabs = paint(bricks(rgb(0xd2c7ae), rgb(0xb5aa92), 16, 16, 0));

    kinds.addSolid(terrain, "Grass1", grass, blocks, cube);
    kinds.addSolid(terrain, "Rock1", paint(rgb(0x9a8f86)), blocks, cube);
    kinds.addSolid(terrain, "Sand1", paint(rgb(0xe2cd9a)), blocks, cube);
    kinds.addSolid(terrain, "Path1", slabs, blocks, cube);
    kinds.addSolid(terrain, "Water1", makeAsset<stage::Material>(Shader::find("Vorko/Scene/Voxel/Water")), blocks,
                   cube);

    kinds.addSolid(building, "Brick1", paint(bricks(rgb(0xb8614a), rgb(0xd9c3ae), 16, 8, 8)), blocks, cube);
    kinds.addSolid(building, "Plaster1", paint(rgb(0xf5ead6)), blocks, cube);
    kinds.addSolid(building, "Timber1", wood, blocks, cube);
    // Its sample is a square of nine cells with one on top, so that the picture shows slopes.
    kinds.addSolid(building, "Roof1", paint(bricks(rgb(0xc8614a), rgb(0xa64c39), 8, 8, 4)), allPieces(roofPiece),
                   solid(layers({1, 0}), roofPiece));
    // Doors, windows and awnings hang on the wall that they are put on.
    kinds.addThing(building, "Door1", CenterType::ROLL_UP_DOORS, {[&](int) {
                       // A cell reaches from -0.5 to 0.5, so the door, up to 1.38, stands in
                       // nearly two. Its back is at z -0.5, the side of the wall. The frame comes
                       // out to -0.36, further than the leaf at -0.42, on which the knob begins.
                       return Parts{{standin::boxes({{{-0.4f, -0.5f, -0.5f}, {0.4f, 1.28f, -0.42f}},
                                                     {{-0.5f, -0.5f, -0.5f}, {-0.4f, 1.38f, -0.36f}},
                                                     {{0.4f, -0.5f, -0.5f}, {0.5f, 1.38f, -0.36f}},
                                                     {{-0.4f, 1.28f, -0.5f}, {0.4f, 1.38f, -0.36f}}}),
                                     wood},
                                    {box({0.2f, 0.3f, -0.42f}, {0.29f, 0.39f, -0.36f}), light}};
                   }});
    kinds.addThing(building, "Window1", CenterType::ROLL_UP_DOORS, {[&](int) {
                       // The depths are stepped, so that no two fronts lie in one plane: glass to
                       // -0.46, bars to -0.42, frame to -0.4, sill to -0.28.
                       return Parts{{standin::boxes({{{-0.48f, -0.5f, -0.5f}, {0.48f, -0.4f, -0.28f}},
                                                     {{-0.42f, 0.4f, -0.5f}, {0.42f, 0.48f, -0.4f}},
                                                     {{-0.42f, -0.4f, -0.5f}, {-0.34f, 0.4f, -0.4f}},
                                                     {{0.34f, -0.4f, -0.5f}, {0.42f, 0.4f, -0.4f}},
                                                     {{-0.03f, -0.4f, -0.5f}, {0.03f, 0.4f, -0.42f}},
                                                     {{-0.34f, -0.02f, -0.5f}, {0.34f, 0.04f, -0.42f}}}),
                                     white},
                                    {box({-0.34f, -0.4f, -0.5f}, {0.34f, 0.4f, -0.46f}), glass}};
                   }});
    kinds.addThing(building, "Awning1", CenterType::SUNSHADES, {[&](int sides) {
                       auto [first, second] = standin::awningShape(sides);
                       return Parts{{std::move(first), red}, {std::move(second), white}};
                   }});
    kinds.addThing(building, "Stairs1", CenterType::STAIRS,
                   {[&](int sides) { return Parts{{standin::stairsShape(sides), slabs}}; }});

    const auto fence = [](const Material& look) {
        // Captured by value, unlike in the shapes above: the function returned outlives `look`,
        // which is a parameter.
        return [=](int sides) { return Parts{{standin::fenceShape(sides), look}}; };
    };
    kinds.addThing(ornament, "Fence1", CenterType::GUARDRAILS, {fence(white), fence(wood), fence(metal)});
    kinds.addThing(ornament, "Railing1", CenterType::ONE_SIDED_GUARDRAILS,
                   {[&](int sides) { return Parts{{standin::railingShape(sides), wood}}; }});
    // Gives a look: a trunk up to `foot`, and a crown of half-sized cells whose lowest layer has
    // its middle there, so that the trunk ends inside the leaves. With a foot of 1.4 that layer
    // reaches from 1.15 to 1.65.
    const auto tree = [&](const std::vector<Int3>& crown, SolidPiece piece, float foot, unsigned color) {
        // Built once here; the function returned keeps its own copy.
        const MeshLevel leaves = solid(crown, piece, 0.5f, {0, foot, 0});
        return [=](int) {
            return Parts{{box({-0.12f, -0.5f, -0.12f}, {0.12f, foot, 0.12f}), wood}, {leaves, paint(rgb(color))}};
        };
    };
    // The first and third differ in colour alone. In the second the reach goes 2, 1 and back to 2,
    // which with the roof's slopes makes tiers; its seven layers are 3.5 high.
    kinds.addThing(ornament, "Tree1", CenterType::BILLBOARDS,
                   {tree(layers({1, 2, 2, 1}), block, 1.4f, 0x6a9a4a),
                    tree(layers({2, 1, 2, 1, 1, 0, 0}), roofPiece, 0.6f, 0x3f7a52),
                    tree(layers({1, 2, 2, 1}), block, 1.4f, 0xe8a7b8)});
    const auto flowers = [](unsigned color) {
        // The colour is copied, since the parameter is gone when `addThing` calls this.
        return [=](int) {
            auto [stems, blossoms] = standin::flowersShape();
            return Parts{{std::move(stems), paint(rgb(0x5b8a3e))}, {std::move(blossoms), paint(rgb(color))}};
        };
    };
    kinds.addThing(ornament, "Flowers1", CenterType::BILLBOARDS,
                   {flowers(0xf3c73f), flowers(0xe0655f), flowers(0xf6f0e6)});
    kinds.addThing(ornament, "Lamp1", CenterType::BILLBOARDS, {[&](int) {
                       auto [post, lantern] = standin::lampShape();
                       return Parts{{std::move(post), metal}, {std::move(lantern), light}};
                   }});
    // A member of a local object is not moved by itself on return; without `std::move` the list
    // would be copied.
    return std::move(kinds.all);
}

} // namespace client
