/*
 * Reads a glTF file, as text or binary, into a GltfFile with textures, materials, meshes and a
 * flat list of nodes. readGltf checks size and JSON before tinygltf gets the content; Reader then
 * goes through the library's model and checks indices, ranges and numbers itself. Textures come
 * before materials and materials before nodes, because each is checked against the list made
 * earlier. On the way x is mirrored, which also touches rotations, matrices and the order of
 * triangle corners. Whatever is wrong ends the reading with a FormatError.
 */
#include "graphics/characters/gltf_file.h"
#include "stage/core/files.h"
#include "stage/core/log.h"
#include "stage/graphics/mesh_tools.h"
#include <cmath>
#include <tiny_gltf.h>
#include <utility>

namespace graphics {
namespace {

using stage::Asset;
using stage::BytesView;
using stage::Color;
using stage::Json;
using stage::Matrix4;
using stage::Mesh;
using stage::Quaternion;
using stage::Vector2;
using stage::Vector3;
using stage::Vector4;

// Many parts of a file can stand for the same few bytes, and each becomes objects and meshes of its own.
constexpr std::size_t mostBytes = 64 << 20, mostNumbers = 4 << 20; // numbers: a vector counts as one
constexpr std::size_t mostNodes = 1 << 14, mostLooks = 1 << 10;
// The first is compared with the commas in the text, the second with the depth of nodes below the
// scene.
constexpr int mostValues = 1 << 18, deepest = 500;

template <class... Parts> [[noreturn]] void fail(std::string_view pattern, const Parts&... parts) {
    throw stage::FormatError(stage::format(pattern, parts...));
}

// The -1 by which the library says "none" fails here too, so where none is allowed the caller has
// to test for it first.
template <class List> auto& at(const List& all, int index, const char* what) {
    if (index < 0 || std::size_t(index) >= all.size()) fail("it has no {0} {1}", what, index);
    return all[std::size_t(index)];
}

// ---- The library

// It finds other files through these, and pictures stay as they are until a material shows them.
struct Folder {
    std::string path;
    std::size_t room = mostBytes;
};
bool hasFile(const std::string& path, void* folder) {
    return stage::hasFile(stage::below(static_cast<const Folder*>(folder)->path, path));
}
// The library would have paths expanded here; names from a file are taken letter by letter.
std::string asItIs(const std::string& path, void*) { return path; }
bool readFile(std::vector<unsigned char>* into, std::string*, const std::string& path, void* folder) {
    auto& [root, room] = *static_cast<Folder*>(folder);
    *into = stage::readFile(stage::below(root, path));
    if (into->size() > room) fail("it is too large");
    room -= into->size(); // the same file may be asked for again and again
    return true;
}
// Where a picture lies in a buffer the library has not looked how long that is.
bool keepPicture(tinygltf::Image* image, int, std::string*, std::string*, int, int, const unsigned char* bytes,
                 int size, void*) {
    // Bytes are copied just for pictures outside the buffer views. For the others addTexture goes
    // through view, which checks the range.
    if (image->bufferView < 0 && size > 0) image->image.assign(bytes, bytes + size);
    return true;
}

bool isBinary(BytesView content) { return stage::asText(content).starts_with("glTF"); }

std::string_view jsonIn(BytesView content) {
    if (!isBinary(content)) return stage::textOf(content);
    stage::ByteReader reader(content);
    // Twelve bytes of header, four of length and four of kind come first, so the JSON begins at
    // byte 20.
    reader.take(12); // name, version and length
    const auto length = reader.read<std::uint32_t>();
    reader.take(4); // its kind
    return stage::asText(reader.take(length));
}

// The library knows no bottom, and makes much of each value: what is nested too deeply or has too many must not get
// there.
Json documentIn(std::string_view text) {
    // Each further element of a list or object costs a comma, so this bounds their number before
    // anything is parsed. Commas within texts count as well, which makes the estimate too high
    // rather than too low.
    if (std::ranges::count(text, ',') > mostValues) fail("it is too large");
    Json document = Json::parse(text);
    // Each buffer without an address would get a copy of what a binary file has.
    if (const Json& buffers = document["buffers"]; buffers.kind() == Json::Kind::Array)
        if (std::ranges::count_if(buffers.items(), [](const Json& buffer) {
                return buffer["uri"].kind() != Json::Kind::String || buffer["uri"] == Json("");
            }) > 1)
            fail("only one buffer can lie in the file itself");
    return document;
}

void load(tinygltf::Model& model, const std::string& path, stage::Bytes content) {
    Folder folder{path};
    std::string error, warning;
    tinygltf::TinyGLTF loader;
    loader.SetImageLoader(keepPicture, nullptr);
    loader.SetFsCallbacks({hasFile, asItIs, readFile, nullptr, &folder});
    // Taken before the content is lengthened below, so the library still hears the true size.
    const auto length = unsigned(content.size());
    bool loaded = false;
    if (isBinary(content)) {
        content.resize(content.size() + 8); // it may read as far past the end
        loaded = loader.LoadBinaryFromMemory(&model, &error, &warning, content.data(), length);
    } else {
        const std::string_view text = stage::textOf(content);
        // The base folder stays empty, because hasFile and readFile put the real one in front
        // themselves.
        loaded = loader.LoadASCIIFromString(&model, &error, &warning, text.data(), unsigned(text.size()), "");
    }
    if (loaded) return;
    // Some errors quote the whole file, others say nothing.
    fail("{0}", error.empty() ? "a part of it has the wrong type" : error.substr(0, 200));
}

// ---- Numbers

constexpr float across(int row, int column) { return (row == 0) == (column == 0) ? 1 : -1; } // x points the other way

float finite(double number) {
    // Tested after narrowing: 1e300 is finite as a double but not as a float.
    if (!std::isfinite(float(number))) fail("one of its numbers is none");
    return float(number);
}

// Goes through one model once: read moves the result out at its end. The model and the document
// are held by reference and must outlive it. What it reads in numbers is charged to one budget,
// m_room, so that small files cannot grow into huge objects.
class Reader {
public:
    Reader(const tinygltf::Model& model, const Json& document) : m_model(model), m_document(document) {}

    GltfFile read() {
        if (!m_model.extensionsRequired.empty()) fail("it needs {0}", m_model.extensionsRequired.front());
        if (!m_model.animations.empty())
            stage::log("{0} animations of a glTF file are left out", m_model.animations.size());
        if (m_model.defaultScene >= 0) m_file.defaultScene = m_model.defaultScene;
        const Json &scenes = m_document["scenes"], &materials = m_document["materials"];
        // Extras come from the separately parsed document, where scenes and materials have the
        // same indices as in the model.
        for (std::size_t i = 0; i < m_model.scenes.size(); ++i) m_file.sceneExtras.push_back(scenes[i]["extras"]);
        if (m_model.textures.size() > mostLooks || m_model.materials.size() > mostLooks) fail("it is too large");
        for (const tinygltf::Texture& texture : m_model.textures) addTexture(texture);
        for (std::size_t i = 0; i < m_model.materials.size(); ++i)
            addMaterial(m_model.materials[i], materials[i]["extras"]);
        // Without a default scene the first one is taken; a file that has no scene at all fails
        // here.
        addNodes(at(m_model.scenes, m_file.defaultScene.value_or(0), "scene"));
        return std::move(m_file);
    }

private:
    BytesView view(int index) const {
        const tinygltf::BufferView& view = at(m_model.bufferViews, index, "buffer view");
        const BytesView buffer = at(m_model.buffers, view.buffer, "buffer").data;
        // Compares by subtracting, since the sum of offset and length could wrap around and look
        // small.
        if (view.byteOffset > buffer.size() || view.byteLength > buffer.size() - view.byteOffset)
            fail("buffer view {0} reaches past its buffer", index);
        return buffer.subspan(view.byteOffset, view.byteLength);
    }

    // An accessor is charged each time it is read, so one that many meshes share counts again for
    // each of them.
    void spend(std::size_t numbers) {
        if (numbers > m_room) fail("it is too large");
        m_room -= numbers;
    }

    // Calls `take(element, number(part))` for each element of an accessor.
    std::size_t each(int index, int parts, auto take) {
        const tinygltf::Accessor& list = at(m_model.accessors, index, "accessor");
        if (list.sparse.isSparse) fail("accessor {0} is sparse, which is not supported", index);
        const int has = tinygltf::GetNumComponentsInType(std::uint32_t(list.type));
        const int size = tinygltf::GetComponentSizeInBytes(std::uint32_t(list.componentType));
        // This also checks the index of the buffer view, which the next line uses unchecked; an
        // accessor without a view fails here.
        const BytesView bytes = view(list.bufferView);
        const int stride = list.ByteStride(m_model.bufferViews[std::size_t(list.bufferView)]);
        // More parts than asked for are fine, fewer are not. Unknown types, whose size is
        // negative, and strides shorter than an element are caught here as well.
        if (size <= 0 || has < parts || stride < has * size) fail("accessor {0} has the wrong type", index);
        const std::size_t element = std::size_t(has * size);
        // The last element needs no full stride behind it. With 100 bytes, offset 4, elements of
        // 12 and stride 16, (100 - 4 - 12) / 16 + 1 = 6 elements fit, the last of them ending at
        // byte 96.
        if (list.byteOffset > bytes.size() || element > bytes.size() - list.byteOffset ||
            list.count > (bytes.size() - list.byteOffset - element) / std::size_t(stride) + 1 || list.count == 0)
            fail("accessor {0} reaches past its bytes", index);
        spend(list.count);
        const std::uint8_t* from = bytes.data() + list.byteOffset;
        // Parts the accessor lacks read as 0, and the fourth as 1, so a colour with three parts is
        // opaque.
        for (std::size_t i = 0; i < list.count; ++i, from += stride)
            take(i, [&](int part) { return part < has ? number(list, from + part * size) : part == 3 ? 1 : 0; });
        return list.count;
    }

    template <class T> static double as(const std::uint8_t* from, bool part) {
        T number;
        // Copied, because the bytes need not be aligned for T.
        std::memcpy(&number, from, sizeof number);
        if constexpr (std::is_integral_v<T>)
            if (part) return std::max(double(number) / std::numeric_limits<T>::max(), -1.);
        return double(number);
    }
    static double number(const tinygltf::Accessor& list, const std::uint8_t* from) {
        switch (list.componentType) {
        case TINYGLTF_COMPONENT_TYPE_BYTE:
            return as<std::int8_t>(from, list.normalized);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE:
            return as<std::uint8_t>(from, list.normalized);
        case TINYGLTF_COMPONENT_TYPE_SHORT:
            return as<std::int16_t>(from, list.normalized);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT:
            return as<std::uint16_t>(from, list.normalized);
        case TINYGLTF_COMPONENT_TYPE_INT:
            return as<std::int32_t>(from, list.normalized);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT:
            return as<std::uint32_t>(from, list.normalized);
        case TINYGLTF_COMPONENT_TYPE_FLOAT:
            return as<float>(from, false);
        // Double is what remains, since each has turned away types without a known size.
        default:
            return as<double>(from, false);
        }
    }

    // ---- Looks

    void addTexture(const tinygltf::Texture& texture) {
        GltfFile::Texture added{.names = {texture.name}};
        if (texture.source >= 0) {
            const tinygltf::Image& image = at(m_model.images, texture.source, "picture");
            added.names.push_back(image.name);
            // Nothing is copied: the view points into the model, which is why readGltf keeps the
            // model with the file.
            added.picture = image.bufferView < 0 ? BytesView(image.image) : view(image.bufferView);
        }
        if (texture.sampler >= 0) {
            const tinygltf::Sampler& sampler = at(m_model.samplers, texture.sampler, "sampler");
            // The wrapping across is used for the whole texture; other values leave the standard
            // in place.
            if (sampler.wrapS == TINYGLTF_TEXTURE_WRAP_CLAMP_TO_EDGE) added.wrap = stage::Wrap::clamp;
            if (sampler.wrapS == TINYGLTF_TEXTURE_WRAP_MIRRORED_REPEAT) added.wrap = stage::Wrap::mirror;
            if (sampler.magFilter == TINYGLTF_TEXTURE_FILTER_NEAREST) added.filter = stage::Filter::point;
        }
        m_file.textures.push_back(std::move(added));
    }

    void addMaterial(const tinygltf::Material& material, const Json& extras) {
        const auto color = [](const std::vector<double>& parts, double opacity) {
            // A missing colour is black with the given opacity. Those that are there hold linear
            // light and are turned into sRGB below.
            if (parts.empty()) return Color{0, 0, 0, float(opacity)};
            if (parts.size() < 3) fail("a colour has three parts or four");
            return toSrgb(Color{finite(parts[0]), finite(parts[1]), finite(parts[2]),
                                finite(parts.size() > 3 ? parts[3] : opacity)});
        };
        const auto& look = material.pbrMetallicRoughness;
        // Smoothness is the opposite of roughness: 0.3 rough is 0.7 smooth.
        GltfFile::Material added{.name = material.name,
                                 .extras = extras,
                                 .color = color(look.baseColorFactor, 1),
                                 .texture = look.baseColorTexture.index,
                                 .metallic = finite(look.metallicFactor),
                                 .smoothness = 1 - finite(look.roughnessFactor),
                                 .emission = color(material.emissiveFactor, 1),
                                 .seeThrough = material.alphaMode == "BLEND",
                                 .twoSided = material.doubleSided};
        if (material.alphaMode == "MASK") added.cutoff = finite(material.alphaCutoff);
        // Checked here, so that a texture index in the finished list is either -1 or valid.
        if (added.texture != -1) at(m_file.textures, added.texture, "texture");
        const Json& parameters = extras["parameters"];
        if (parameters.kind() == Json::Kind::Object && parameters.members().size() > mostLooks) fail("it is too large");
        m_file.materials.push_back(std::move(added));
    }

    // ---- Shapes

    struct Vertices {
        // Positions set the number of vertices. Another channel may be empty, if no part has had
        // it so far, or shorter, if the latest parts lacked it; meshOf evens this out at the end.
        std::vector<Vector3> positions, normals;
        std::vector<Vector2> uv0, uv1;
        std::vector<Color> colors;
        std::vector<stage::BoneWeights> weights;
    };

    // Those of one part of a mesh, behind those of the parts before it.
    template <class T>
    void addChannel(const tinygltf::Primitive& part, const char* name, std::size_t first, std::size_t count, int parts,
                    std::vector<T>& into, const T& standard, auto convert) {
        const auto found = part.attributes.find(name);
        if (found == part.attributes.end()) return;
        // Fills the gap left by earlier parts without this channel. If a first part of 100
        // vertices has no texture coordinates and a second of 50 has, 100 standard values go in
        // before the 50.
        into.resize(first, standard);
        if (each(found->second, parts, [&](auto, auto number) { into.push_back(convert(number)); }) != count)
            fail("{0} has more or less vertices than there are", name);
    }

    void addVertices(const tinygltf::Primitive& part, int bones, Vertices& all) {
        const auto positions = part.attributes.find("POSITION");
        if (positions == part.attributes.end()) fail("a mesh has no positions");
        const std::size_t first = all.positions.size();
        const auto vector = [](auto number) {
            // The mirrored x; normals go through the same function.
            return Vector3{-finite(number(0)), finite(number(1)), finite(number(2))};
        };
        const std::size_t count =
            each(positions->second, 3, [&](auto, auto number) { all.positions.push_back(vector(number)); });
        addChannel(part, "NORMAL", first, count, 3, all.normals, {}, vector);
        // Rows of a picture count from the other end here: 0.25 becomes 0.75.
        const auto spot = [](auto number) { return Vector2{finite(number(0)), 1 - finite(number(1))}; };
        addChannel(part, "TEXCOORD_0", first, count, 2, all.uv0, {}, spot);
        addChannel(part, "TEXCOORD_1", first, count, 2, all.uv1, {}, spot);
        addChannel(part, "COLOR_0", first, count, 3, all.colors, Color::white, [](auto number) {
            return Color{finite(number(0)), finite(number(1)), finite(number(2)), finite(number(3))};
        });
        // Without a skin there are no bones to check against, so joints and weights are left out.
        if (bones == 0) return;
        constexpr stage::BoneWeights still{{}, {1}};
        addChannel(part, "JOINTS_0", first, count, 4, all.weights, still, [&](auto number) {
            stage::BoneWeights weights = still; // some vertices have no weight at all
            for (int i = 0; i < 4; ++i) {
                const double bone = number(i);
                // Written as a negation so that a value that is no number fails too, and before
                // the cast to int.
                if (!(bone >= 0 && bone < bones)) fail("a vertex hangs on a bone that is not there");
                weights.bones[std::size_t(i)] = int(bone);
            }
            return weights;
        });
        std::vector<Vector4> shares;
        // The list belongs to this part alone, so it starts at 0 and not at first.
        addChannel(part, "WEIGHTS_0", 0, count, 4, shares, {}, [](auto number) {
            return Vector4{finite(number(0)), finite(number(1)), finite(number(2)), finite(number(3))};
        });
        // A part can have weights without joints; then this makes the elements that the loop below
        // writes to.
        all.weights.resize(first + count, still);
        for (std::size_t i = 0; i < shares.size(); ++i) {
            const auto [x, y, z, w] = shares[i];
            const float sum = x + y + z + w;
            // Shares are brought to a sum of 1: four times 0.5 become four times 0.25. If the sum
            // is 0, the vertex keeps full weight on its first bone.
            if (sum > 0) all.weights[first + i].weights = {x / sum, y / sum, z / sum, w / sum};
        }
    }

    // For the vertices from `first` on. Their front is clockwise here.
    void addIndices(const tinygltf::Primitive& part, std::size_t first, std::size_t end,
                    std::vector<std::uint32_t>& all) {
        const std::size_t start = all.size();
        // Without indices the vertices are used in the order they come.
        if (part.indices < 0)
            for (std::size_t i = first; i < end; ++i) all.push_back(std::uint32_t(i));
        else
            each(part.indices, 1, [&](auto, auto number) {
                const double index = number(0);
                // The limit is the number of vertices in this part, not in the mesh. In the file
                // each part counts from 0, so with 100 vertices before it an index 7 becomes 107.
                if (!(index >= 0 && index < double(end - first))) fail("a mesh uses a vertex that is not there");
                all.push_back(std::uint32_t(first) + std::uint32_t(index));
            });
        // Strips, loops and fans count as single corners here; topologyOf turns them away right
        // after.
        const std::size_t corners = part.mode == TINYGLTF_MODE_TRIANGLES ? 3 : part.mode == TINYGLTF_MODE_LINE ? 2 : 1;
        if ((all.size() - start) % corners != 0) fail("a mesh ends within a triangle or line");
        // Mirroring x turns each triangle's front to the back, and swapping two corners turns it
        // round again: 0, 1, 2 becomes 0, 2, 1.
        if (corners == 3)
            for (std::size_t i = start; i < all.size(); i += 3) std::swap(all[i + 1], all[i + 2]);
    }

    static stage::Topology topologyOf(int mode) {
        switch (mode) {
        case TINYGLTF_MODE_TRIANGLES:
            return stage::Topology::triangles;
        case TINYGLTF_MODE_LINE:
            return stage::Topology::lines;
        case TINYGLTF_MODE_POINTS:
            return stage::Topology::points;
        default:
            fail("strips, loops and fans are not supported");
        }
    }

    Asset<Mesh> meshOf(int index, int skin) {
        // Mesh and skin form the key together, because the bind poses are stored in the mesh: one
        // shape with two skins becomes two meshes. The reference stays good, since a map does not
        // move its elements.
        Asset<Mesh>& made = m_meshes[{index, skin}];
        if (made) return made;
        const tinygltf::Mesh& mesh = at(m_model.meshes, index, "mesh");
        made = stage::makeAsset<Mesh>();
        made->name = mesh.name;
        // The skin's index was checked by addNodes before the call. The number of poses is then
        // the limit for the joints of vertices.
        if (skin >= 0) made->bindPoses = bindPosesOf(m_model.skins[std::size_t(skin)]);
        Vertices all;
        std::vector<std::uint32_t> indices;
        std::vector<stage::SubMesh> parts;
        for (const tinygltf::Primitive& part : mesh.primitives) {
            const std::size_t first = all.positions.size(), start = indices.size();
            addVertices(part, int(made->bindPoses.size()), all);
            addIndices(part, first, all.positions.size(), indices);
            parts.push_back({topologyOf(part.mode), int(start), int(indices.size() - start), int(first),
                             int(all.positions.size() - first)});
        }
        const std::size_t count = all.positions.size();
        made->setPositions(all.positions);
        // Channels that no part had are left out. Others are filled up for the last parts that
        // lacked them, since their length must match the positions.
        const auto set = [&](auto& channel, const auto& standard, auto write) {
            if (channel.empty()) return;
            channel.resize(count, standard);
            write(channel);
        };
        // Normals that stop before the last vertex are not filled up but computed for the whole
        // mesh.
        const bool hasNormals = all.normals.size() == count;
        if (hasNormals) made->setNormals(all.normals);
        set(all.uv0, Vector2(), [&](auto& uv) { made->setUv(0, std::span<const Vector2>(uv)); });
        set(all.uv1, Vector2(), [&](auto& uv) { made->setUv(1, std::span<const Vector2>(uv)); });
        set(all.colors, Color::white, [&](auto& colors) { made->setColors(std::span<const Color>(colors)); });
        set(all.weights, stage::BoneWeights(), [&](auto& weights) { made->setBoneWeights(weights); });
        made->setRawIndices(indices, parts);
        made->recalculateBounds();
        // Has to wait for positions and indices, and the tangents in turn build on the normals.
        if (!hasNormals) recalculateNormals(*made);
        recalculateTangents(*made);
        return made;
    }

    std::vector<Matrix4> bindPosesOf(const tinygltf::Skin& skin) {
        std::vector<Matrix4> poses(skin.joints.size());
        // A skin may leave its matrices out; then the poses stay as they were made.
        if (skin.inverseBindMatrices < 0) return poses;
        // Matrices beyond the number of joints are read but not kept, while too few are an error.
        // Mirroring changes the sign where either row or column is the first, but not both: part
        // 12, the shift along x, turns round, and part 0 stays.
        const std::size_t count = each(skin.inverseBindMatrices, 16, [&](std::size_t i, auto number) {
            for (int part = 0; i < poses.size() && part < 16; ++part)
                poses[i].at[part] = finite(number(part)) * across(part % 4, part / 4);
        });
        if (count < poses.size()) fail("a bone has no place in its skin");
        return poses;
    }

    // ---- Places

    void addNodes(const tinygltf::Scene& scene) {
        if (m_model.nodes.size() > mostNodes) fail("it is too large");
        // Maps a node's number in the file to its place in the list, -1 for one outside the scene.
        // The levels run alongside m_file.nodes.
        std::vector<int> placeOf(m_model.nodes.size(), -1), levels;
        const auto enlist = [&](int number, int parent) {
            at(m_model.nodes, number, "node");
            // A node that already had a place is reached twice, which rules out circles, so the
            // walk below comes to an end.
            if (std::exchange(placeOf[std::size_t(number)], int(m_file.nodes.size())) >= 0)
                fail("node {0} stands in two places", number); // or below itself
            levels.push_back(parent < 0 ? 0 : levels[std::size_t(parent)] + 1);
            if (levels.back() > deepest) fail("it is nested too deeply");
            m_file.nodes.push_back({.number = number, .parent = parent});
        };
        for (const int number : scene.nodes) enlist(number, -1);
        // The list grows while it is walked, hence an index and not an iterator. Parents come
        // before their children: if 0 has the children 1 and 2, and 1 has 3, the order is 0, 1, 2,
        // 3.
        for (int i = 0; i < int(m_file.nodes.size()); ++i)
            for (const int child : m_model.nodes[std::size_t(m_file.nodes[std::size_t(i)].number)].children)
                enlist(child, i);

        // A second pass, because a mesh may hang on bones that stand later in the list, and their
        // places must be known by now.
        for (GltfFile::Node& node : m_file.nodes) {
            const tinygltf::Node& from = m_model.nodes[std::size_t(node.number)];
            node.name = from.name;
            place(node, from);
            if (from.mesh < 0) continue;
            if (from.skin >= 0) {
                const auto& joints = at(m_model.skins, from.skin, "skin").joints;
                // Many nodes can name the same long skin, and each gets a list of its own.
                spend(joints.size());
                for (const int joint : joints) {
                    // Bones are kept as places in the list, not as numbers of the file.
                    node.bones.push_back(at(placeOf, joint, "node"));
                    if (node.bones.back() < 0) fail("bone {0} is not in the scene", joint);
                }
            }
            node.mesh = meshOf(from.mesh, from.skin);
            const auto& parts = m_model.meshes[std::size_t(from.mesh)].primitives;
            spend(parts.size());
            for (const tinygltf::Primitive& part : parts) {
                if (part.material != -1) at(m_file.materials, part.material, "material");
                // One entry for each part, in the order of the mesh's parts; -1 stays for a part
                // without a material.
                node.materials.push_back(part.material);
            }
        }
    }

    static void place(GltfFile::Node& node, const tinygltf::Node& from) {
        const auto numbers = [](const std::vector<double>& list, std::size_t count) {
            // An empty list means that the file says nothing, and the node keeps its standard.
            if (!list.empty() && list.size() != count) fail("a place has {0} numbers, not {1}", count, list.size());
            return !list.empty();
        };
        if (numbers(from.matrix, 16)) {
            Matrix4 matrix;
            for (int i = 0; i < 16; ++i) matrix.at[i] = finite(from.matrix[std::size_t(i)]) * across(i % 4, i / 4);
            const auto axis = [&](int i) { return matrix.column(i).xyz(); };
            node.position = axis(3);
            // Rotation comes from the directions of the z and y axes alone; their lengths go into
            // the scale.
            node.rotation = Quaternion::look(axis(2), axis(1));
            // A rotation cannot mirror, so a mirroring matrix gets a negative scale along x: one
            // that stretches x by -2 gives -2, 1, 1 and no turn.
            node.scale = {length(axis(0)) * (matrix.mirrors() ? -1.f : 1.f), length(axis(1)), length(axis(2))};
            return;
        }
        const auto number = [](const std::vector<double>& list, std::size_t i) { return finite(list[i]); };
        if (const auto& t = from.translation; numbers(t, 3))
            node.position = {-number(t, 0), number(t, 1), number(t, 2)};
        // With x mirrored, turns about y and z go the other way, while those about x stay. Scale,
        // below, has no direction and is taken as it is.
        if (const auto& r = from.rotation; numbers(r, 4))
            node.rotation = {number(r, 0), -number(r, 1), -number(r, 2), number(r, 3)};
        if (const auto& s = from.scale; numbers(s, 3)) node.scale = {number(s, 0), number(s, 1), number(s, 2)};
    }

    const tinygltf::Model& m_model;
    const Json& m_document;
    GltfFile m_file;
    std::map<std::pair<int, int>, Asset<Mesh>> m_meshes; // by mesh and skin
    std::size_t m_room = mostNumbers;
};

} // namespace

GltfFile readGltf(const std::string& folder, stage::Bytes content) {
    if (content.size() > mostBytes) fail("it is too large");
    // Must happen before the content is moved into load.
    const Json document = documentIn(jsonIn(content));
    // Shared, so that the file can keep it alive: the textures' pictures point into its bytes.
    const auto model = std::make_shared<tinygltf::Model>();
    load(*model, folder, std::move(content));
    GltfFile file = Reader(*model, document).read();
    file.content = model;
    return file;
}

} // namespace graphics
