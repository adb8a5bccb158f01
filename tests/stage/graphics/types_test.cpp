// Meshes, textures and values as they stand on the CPU, without a driver.
#include "stage/graphics/image_codec.h"
#include "stage/graphics/material.h"
#include "stage/graphics/mesh_tools.h"
#include "stage/graphics/render_target.h"
#include "stage/graphics/spherical_harmonics.h"
#include "support/print_maths.h"
#include <gtest/gtest.h>

using namespace stage;

// Indices are stored in the order of the sub-meshes, not of the calls: number 1 is set first, yet
// its 1, 2, 3 end up behind the four of number 0.
TEST(MeshData, keepsSubMeshesApartAndChecksIndices) {
    Mesh mesh;
    mesh.setPositions(std::vector<Vector3>{{0, 0, 0}, {1, 0, 0}, {0, 2, 0}, {1, 2, 3}});
    mesh.setSubMeshCount(2);
    mesh.setIndices(std::vector<std::uint32_t>{1, 2, 3}, Topology::triangles, 1);
    mesh.setIndices(std::vector<std::uint32_t>{0, 1, 2, 3}, Topology::quads, 0);
    EXPECT_EQ(mesh.indices(), (std::vector<std::uint32_t>{0, 1, 2, 3, 1, 2, 3}));
    // The range of vertices follows from the indices: 1, 2, 3 start at vertex 1 and span 3.
    EXPECT_EQ(mesh.subMesh(1).firstVertex, 1);
    EXPECT_EQ(mesh.subMesh(1).vertexCount, 3);
    EXPECT_EQ(mesh.bounds().max(), (Vector3{1, 2, 3}));

    // Three refusals: index 4 with vertices 0 to 3, three positions while vertex 3 is in use, and
    // three normals for four positions. A refused call leaves the mesh as it was, so sub-mesh 0
    // still has its four indices.
    EXPECT_THROW(mesh.setTriangles(std::vector<std::uint32_t>{0, 1, 4}), ArgumentError);
    EXPECT_THROW(mesh.setPositions(std::vector<Vector3>(3)), ArgumentError);
    EXPECT_THROW(mesh.setNormals(std::vector<Vector3>(3)), ArgumentError);
    EXPECT_EQ(mesh.indices(0).size(), 4u);
}

TEST(MeshData, readsWhatCameAsBytes) {
    // One vertex takes 8 + 4 + 8 = 20 bytes, without gaps. The position has four halves in the
    // bytes, of which the mesh keeps three.
    const VertexAttribute layout[] = {{VertexChannel::position, VertexFormat::float16, 4},
                                      {VertexChannel::color, VertexFormat::unorm8, 4},
                                      {VertexChannel::uv0, VertexFormat::float32, 2}};
    Bytes bytes;
    for (const std::uint16_t half : {0x3C00, 0xC000, 0x3800, 0}) append(bytes, half); // 1, -2, 0.5
    // Bytes stand for 0 to 1, so 51 becomes 51 / 255 = 0.2.
    for (const std::uint8_t channel : {255, 0, 51, 255}) append(bytes, channel);
    append(bytes, 0.25f);
    append(bytes, 7.f);
    Mesh mesh;
    mesh.setVertices(1, layout, bytes);
    EXPECT_EQ(mesh.positions()[0], (Vector3{1, -2, 0.5f}));
    EXPECT_EQ(mesh.colors()[0], (Color{1, 0, 0.2f, 1}));
    EXPECT_EQ(mesh.uv(0)[0], (Vector2{0.25f, 7}));
    // Two vertices would need 40 bytes, and there are 20.
    EXPECT_THROW(mesh.setVertices(2, layout, bytes), ArgumentError);
}

TEST(MeshData, isMadeOfSeveral) {
    const auto mesh = makeAsset<Mesh>();
    // Vertex 0 belongs to the line alone, so it shows whether a part brings along vertices that
    // its own sub-mesh doesn't use.
    mesh->setPositions(std::vector<Vector3>{{9, 9, 9}, {0, 0, 0}, {0, 1, 0}, {1, 0, 0}});
    mesh->setSubMeshCount(2);
    mesh->setIndices(std::vector<std::uint32_t>{0, 1}, Topology::lines, 0);
    mesh->setTriangles(std::vector<std::uint32_t>{1, 2, 3}, 1);
    recalculateNormals(*mesh);
    const Matrix4 placement = Matrix4::trs({5, 0, 0}, Quaternion::euler(0, 90, 0), {2, 2, 2});
    // The part in the middle has no mesh and is passed over. The other two bring three vertices
    // each, which are numbered anew from 0 to 5.
    const MeshPart triangles[] = {{mesh, 1}, {}, {mesh, 1, placement}};
    Mesh all;
    combineMeshes(all, triangles, Combine::merged);
    EXPECT_EQ(all.indices(0), (std::vector<std::uint32_t>{0, 1, 2, 3, 4, 5}));
    // This is the mesh's vertex 3, at (1, 0, 0): scaled to (2, 0, 0), turned about y to (0, 0,
    // -2), then moved by 5 along x. Normals are turned too, but neither moved nor left at double
    // length.
    EXPECT_EQ(all.positions()[5], (Vector3{5, 0, -2}));
    EXPECT_EQ(all.normals()[0], (Vector3{0, 0, -1}));
    EXPECT_EQ(all.normals()[3], (Vector3{-1, 0, 0}));

    // A scale with one negative factor turns triangles inside out, so their indices have to be
    // reversed.
    const MeshPart mirrored[] = {{mesh, 1, Matrix4::trs({}, {}, {1, 1, -1})}};
    combineMeshes(all, mirrored, Combine::merged);
    EXPECT_EQ(all.indices(0), (std::vector<std::uint32_t>{2, 1, 0})) << "its outside stays outside";

    const MeshPart mixed[] = {{mesh, 0}, {mesh, 1, placement}};
    // Lines and triangles can't share one sub-mesh, which merging would ask of them.
    EXPECT_THROW(combineMeshes(all, mixed, Combine::merged), ArgumentError);
    combineMeshes(all, mixed, Combine::separate);
    // The line brings vertices 0 and 1, so the triangle's start at 2. Kept separate, the parts
    // ignore their placements: the last vertex stays at (1, 0, 0), where merging gave (5, 0, -2).
    EXPECT_EQ(all.indices(1), (std::vector<std::uint32_t>{2, 3, 4}));
    EXPECT_EQ(all.positions()[4], (Vector3{1, 0, 0}));
}

TEST(TextureData, liesSliceAfterSliceWithAllLevels) {
    struct Case {
        TextureDescription description;
        std::size_t bytes;
    };
    // Zero levels ask for all of them, down to 1 x 1. For 5 x 3 these are 15, 2 and 1 pixels of 3
    // bytes, with no padding of rows. Compressed formats count whole blocks: 8 x 8 in DXT1 is 4
    // blocks and then 1 for each smaller level, and a width of 13 takes two ASTC blocks of 12. A
    // volume halves its depth as well, 32 + 4 + 1, while an array keeps all slices at each level.
    const Case cases[] = {
        {{.width = 5, .height = 3, .format = TextureFormat::RGB24, .levels = 0}, 3 * (15 + 2 + 1)},
        {{.width = 8, .height = 8, .format = TextureFormat::DXT1, .levels = 0, .kind = TextureKind::array, .slices = 2},
         2 * 8 * (4 + 1 + 1 + 1)},
        {{.width = 13, .height = 12, .format = TextureFormat::ASTC_12}, 2 * 16},
        {{.width = 4,
          .height = 4,
          .format = GraphicsFormat::RGBA8,
          .levels = 0,
          .kind = TextureKind::volume,
          .slices = 2},
         4 * (32 + 4 + 1)},
        {{.width = 2, .height = 2, .levels = 0, .kind = TextureKind::cube}, 6 * 4 * 5},
    };
    for (const Case& each : cases) {
        Texture texture(each.description);
        EXPECT_EQ(texture.bytes().size(), each.bytes) << texture.format()->name;
        EXPECT_THROW(texture.setBytes(Bytes(each.bytes - 1)), ArgumentError);
        // The smallest level of the last slice has to end where all the bytes end. A volume is
        // down to one slice there, so that one is number 0.
        const BytesView last =
            texture.bytes(texture.levels() - 1, texture.kind() == TextureKind::volume ? 0 : texture.slices() - 1);
        EXPECT_EQ(last.data() + last.size(), texture.bytes().data() + each.bytes);
    }
    EXPECT_THROW(Texture({.width = 0}), ArgumentError);
    // The product is 2^60 pixels, so sizes must be refused before anything of that size is asked
    // for. Volumes have a tighter limit on their sides, which 4096 exceeds.
    EXPECT_THROW(Texture({.width = 1 << 30, .height = 1 << 30}), ArgumentError);
    EXPECT_THROW(Texture({.width = 4096, .kind = TextureKind::volume}), ArgumentError);
}

TEST(TextureData, takesAndGivesPictures) {
    Texture corners(2, 2);
    const std::vector<ByteColor> pixels{{255, 0, 0, 255}, {0, 255, 0, 255}, {0, 0, 255, 255}, {9, 8, 7, 6}};
    corners.setPixels(pixels);
    const Bytes png = toPng(corners);

    // With a width of 2, repeating takes x modulo 2, so 5 shows 1. Mirroring has a period of 4
    // that shows 0, 1, 1, 0: -2 lies at 2 and shows 1, 5 lies at 1 and shows 1. Mirrored once, -2
    // shows 1 and what lies farther out stays at the edge.
    const std::pair<Wrap, std::array<int, 3>> wraps[] = {// what shows at x = -2, 2 and 5
                                                         {Wrap::repeat, {0, 0, 1}},
                                                         {Wrap::clamp, {0, 1, 1}},
                                                         {Wrap::mirror, {1, 1, 1}},
                                                         {Wrap::mirrorOnce, {1, 1, 1}}};
    for (const auto& [wrap, shown] : wraps) {
        corners.wrap = wrap;
        for (int i = 0; i < 3; ++i) EXPECT_EQ(corners.pixel(std::array{-2, 2, 5}[i], 0), corners.pixel(shown[i], 0));
    }

    Texture read({.format = TextureFormat::ARGB32});
    ASSERT_TRUE(loadImage(read, png));
    EXPECT_EQ(read.bytes().size(), 16u);
    // The last pixel, with an alpha of 6, comes back unchanged as well: colours aren't multiplied
    // by alpha on the way.
    EXPECT_TRUE(std::equal(read.bytes().begin(), read.bytes().end(), corners.bytes().begin()));

    // Nothing at all, a few bytes, and half a file: each is refused, and the texture keeps the
    // size it had.
    for (const std::size_t cut : {std::size_t(0), std::size_t(4), png.size() / 2}) {
        EXPECT_FALSE(loadImage(read, BytesView(png).first(cut)));
        EXPECT_EQ(read.width(), 2);
    }
}

// A grey picture, in as many scans as asked for. Each takes a bit for a block of 8 x 8.
static Bytes jpeg(int side, int scans) {
    const auto high = std::uint8_t(side >> 8), low = std::uint8_t(side);
    Bytes file{0xFF, 0xD8, 0xFF, 0xDB, 0, 67, 0};
    file.resize(file.size() + 64, 1);
    const Bytes head{0xFF, 0xC2, 0, 11, 8, high, low, high, low, 1, 1, 0x11, 0, 0xFF, 0xC4, 0, 20, 0, 1};
    file.insert(file.end(), head.begin(), head.end());
    file.resize(file.size() + 16); // one code, for blocks like the last one
    for (int i = 0; i < scans; ++i) {
        const Bytes scan{0xFF, 0xDA, 0, 8, 1, 1, 0, 0, 0, 0};
        file.insert(file.end(), scan.begin(), scan.end());
        // A side of 64 has 8 x 8 blocks, so 64 bits or 8 bytes, and one more. That extra byte is
        // what a single block gets, as 1 / 8 is 0 in whole numbers.
        file.resize(file.size() + (side / 8) * (side / 8) / 8 + 1);
    }
    file.insert(file.end(), {0xFF, 0xD9});
    return file;
}

TEST(TextureData, takesPicturesThatLackNothingButTheirEndMark) {
    Texture read(1, 1);
    const Bytes whole = jpeg(64, 10);
    // One or two missing bytes touch the end mark alone. Five also take three of the last scan's
    // nine bytes, and its 64 blocks need eight.
    for (const std::size_t missing : {1, 2, 5})
        EXPECT_EQ(loadImage(read, BytesView(whole).first(whole.size() - missing)), missing <= 2) << missing;
    Bytes coarse = jpeg(64, 1);
    // Counted from the end: 2 bytes of end mark, 9 of data, then the last byte of the scan's
    // header. With it changed, a missing end mark may mean missing scans, so the cut file is
    // refused.
    coarse[coarse.size() - 12] = 1; // finer ones may follow
    EXPECT_TRUE(loadImage(read, coarse));
    EXPECT_FALSE(loadImage(read, BytesView(coarse).first(coarse.size() - 2)));
}

TEST(TextureData, takesNoPictureThatCostsTooMuch) {
    Texture read(1, 1);
    EXPECT_TRUE(loadImage(read, jpeg(64, 10)));
    EXPECT_EQ(read.width(), 64);
    // Cost isn't the length of the file: a thousand scans go over one tiny block again and again,
    // and about 33 KB would unfold to over 16 million pixels. Both are refused and the texture
    // stays as it was.
    EXPECT_FALSE(loadImage(read, jpeg(8, 1000)));
    EXPECT_FALSE(loadImage(read, jpeg(4096, 1)));
    EXPECT_EQ(read.width(), 64);
}

// The texture must hold at least that many bytes, as nothing here checks it.
static Bytes start(const Texture& texture, std::size_t count) {
    return {texture.bytes().begin(), texture.bytes().begin() + std::ptrdiff_t(count)};
}

TEST(TextureData, takesPicturesOfOtherKinds) {
    const Bytes deep =
        fromBase64("iVBORw0KGgoAAAANSUhEUgAAAAEAAAABEAIAAADA54+dAAAAD0lEQVR42mM4cSIlxcgIAAvxAr1ZDJu4AAAAAElF"
                   "TkSuQmCC"); // 16 bits, and no note of its colours
    const Bytes printed =
        fromBase64("/9j/2wBDAAMCAgMCAgMDAwMEAwMEBQgFBQQEBQoHBwYIDAoMDAsKCwsNDhIQDQ4RDgsLEBYQERMUFRUVDA8X"
                   "GBYUGBIUFRT/wAAUCAAIAAgEQxEATREAWREASxEA/8QAFgABAQEAAAAAAAAAAAAAAAAACAAH/8QAFBABAAAAAAAA"
                   "AAAAAAAAAAAAAP/aAA4EQwBNAFkASwAAPwBgM0C9P//Z"); // of four inks
    Texture read(1, 1);
    // Whatever the file holds, pixels come out as four bytes with full alpha: deep channels are
    // brought down to 8 bits, and inks become red, green and blue.
    ASSERT_TRUE(loadImage(read, deep));
    EXPECT_EQ(start(read, 4), (Bytes{200, 100, 50, 255}));
    ASSERT_TRUE(loadImage(read, printed));
    EXPECT_EQ(start(read, 4), (Bytes{100, 50, 25, 255}));
}

TEST(TextureData, scalesPicturesDown) {
    Texture wide(5, 2), read(1, 1);
    std::vector<ByteColor> pixels(10, {100, 0, 0, 255});
    for (int i = 0; i < 5; ++i) pixels[std::size_t(i)] = {200, 0, 0, 255};
    wide.setPixels(pixels);
    // The last argument limits the longer side: 5 x 2 becomes 2 x 1, as a height of 0.8 can't drop
    // to nothing. The rows of 200 and 100 average to 150.
    ASSERT_TRUE(loadImage(read, toPng(wide), 2));
    EXPECT_EQ(std::pair(read.width(), read.height()), std::pair(2, 1));
    EXPECT_NEAR(read.pixel(1, 0).r, 150 / 255.f, 1e-3);
    ASSERT_TRUE(loadImage(read, toPng(wide), 5));
    EXPECT_EQ(read.width(), 5) << "none becomes larger, or another one";

    // What is clear has no colour to add.
    Texture edge(4, 1);
    edge.setPixels(std::vector<ByteColor>{{200, 100, 50, 255}, {0, 0, 0, 0}, {80, 60, 40, 0}, {80, 60, 40, 0}});
    ASSERT_TRUE(loadImage(read, toPng(edge), 2));
    // Colours are weighted by alpha. The first two pixels give the opaque one's colour at half its
    // alpha, 127.5 rounded to 128. The last two have no weight at all, so their plain colour is
    // kept instead of dividing by zero.
    EXPECT_EQ(start(read, 8), (Bytes{200, 100, 50, 128, 80, 60, 40, 0}));
}

TEST(Values, changeOnlyByOtherValues) {
    PropertyBlock block;
    const auto changes = [&](const auto& value) {
        const auto before = block.version();
        block.set("_Value", value);
        return block.version() != before;
    };
    const std::vector<float> list{1, 2};
    // The checks build on one another, as each compares with the value the one before has left. A
    // whole 1 and a 1.f count as the same.
    EXPECT_TRUE(changes(1));
    EXPECT_FALSE(changes(1));
    EXPECT_FALSE(changes(1.f));
    EXPECT_TRUE(changes(list));
    EXPECT_FALSE(changes(list));
    EXPECT_TRUE(changes(Vector4{1, 0, 0, 1}));
    // The same four numbers as the vector before, yet a change: a colour is converted, so the kind
    // of value matters.
    EXPECT_TRUE(changes(Color{1, 0, 0, 1})); // reaches the shader in linear light
    EXPECT_TRUE(changes(Texture::white()));
    EXPECT_FALSE(changes(Texture::white()));
}

TEST(Values, shareOnePlaceForNumbersAndKeepWholeOnes) {
    PropertyBlock block;
    // A float has 24 bits for its digits and would round this to 0x80000000, so whole numbers
    // can't be kept as floats.
    block.set("_Id", 0x7FFFFFF1);
    block.set("_List", std::vector<float>{1, 2, 3});
    block.set("_Matrix", Matrix4::trs({1, 2, 3}, {}));
    // A shorter list replaces the longer one after a matrix has been stored. Neither the old third
    // number may show up nor the matrix be harmed.
    block.set("_List", std::vector<float>{4, 5});
    block.set("_Mode", 2.5f);
    EXPECT_EQ(block.integer("_Id"), 0x7FFFFFF1);
    EXPECT_EQ(block.integer("_Mode"), 2);
    EXPECT_EQ(block.numbers("_List"), (std::vector<float>{4, 5}));
    EXPECT_EQ(block.matrix("_Matrix"), Matrix4::trs({1, 2, 3}, {}));
    EXPECT_FALSE(block.texture("_Missing"));
    block.clear();
    EXPECT_TRUE(block.empty());
}

TEST(Values, ofLightFromAllSidesAreThoseOfEachSide) {
    // In red the equator, 0.5, is brighter than both sky and ground. A plain blend from top to
    // bottom would give 0.25 there, so the sides need a term of their own.
    const Color sky{0.2f, 0.4f, 0.8f}, equator{0.5f, 0.1f, 0.3f}, ground{0.3f, 0.2f, 0.1f};
    const auto light = SphericalHarmonics::of(sky, equator, ground);
    EXPECT_EQ(light.towards(Vector3::up), sky);
    for (const Vector3& side : {Vector3::forward, Vector3::right, normalized(Vector3{-1, 0, 1})})
        EXPECT_EQ(light.towards(side), equator);
    EXPECT_EQ(light.towards(-Vector3::up), ground);
}

TEST(Values, ofMaterialsFallBackToTheShader) {
    const auto shaders =
        readShaders("shader  One\nshader  Two\nqueue 3000, RenderType Transparent\nkeywords _A _B\n"
                    "instance color _MainColor = 1 0.5 0 1\ntexture2D _MainTex = white\n"
                    "int _Cull = 2\npass lit: cull=_Cull blend=5,10 depthWrite=0\npass shadow:\n[vertex]\n");
    ASSERT_EQ(shaders.size(), 2u);
    Material material(shaders[1]);
    EXPECT_EQ(material.color("_MainColor"), (Color{1, 0.5f, 0, 1}));
    EXPECT_EQ(material.integer("_Cull"), 2);
    EXPECT_EQ(material.queue(), 3000);
    EXPECT_EQ(material.tag("RenderType"), "Transparent");
    EXPECT_EQ(material.pass("shadow"), 1);
    // Unlike numbers, a texture that the material doesn't set is reported as none, although the
    // shader names a standard one.
    EXPECT_FALSE(material.texture("_MainTex"));
    material.setTextureOffset("_MainTex", {0.5f, 0});
    // Scale and offset share one vector: the scale of 1, 1 comes first and stays, the offset
    // follows.
    EXPECT_EQ(material.vector("_MainTex_ST"), (Vector4{1, 1, 0.5f, 0}));
    // Setting a name that the shader doesn't declare is no error, but the material doesn't claim
    // to have it.
    material.set("_Unknown", 1);
    EXPECT_FALSE(material.has("_Unknown"));
    EXPECT_THROW(readShaders("shader X\nwhat _Is = this"), FormatError);
}

TEST(Values, comeWithTheFilesThatAShaderUses) {
    const auto shader = readShaders("shader One\nfloat _FogEnable = 0.5\nuses lighting.glsl air.glsl\npass lit:\n")[0];
    // The text above declares no _Ramp, so it must come from one of the files used. Where both
    // declare a property, the shader's own standard value wins; keywords are joined without
    // doubles.
    EXPECT_TRUE(shader->property("_Ramp"));
    EXPECT_EQ(shader->property("_FogEnable")->standard[0].x, 0.5f) << "its own comes first";
    EXPECT_EQ(std::count(shader->keywords.begin(), shader->keywords.end(), "_WORLD_AIR"), 1);
}
