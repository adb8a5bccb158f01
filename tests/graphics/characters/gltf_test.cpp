// Avatar scenes from files: a sound one as it is seen, damaged ones as errors.
#include "graphics/characters/gltf_importer.h"
#include "stage/core/files.h"
#include "stage/graphics/image_codec.h"
#include "stage/scene/scenes.h"
#include "support/picture.h"
#include "support/print_maths.h"
#include "support/random_play.h"
#include "support/temporary_folder.h"
#include <gmock/gmock.h>

using namespace stage;
using testing::HasSubstr;

namespace {

// A flag of two squares, one above the other. Each hangs on a bone, and the upper one is bent to the viewer's left.
class Flag {
public:
    // The order here fixes the numbers that text writes: positions are 0 and 1, texture
    // coordinates 2, bones 3 and 4, weights 5, indices 6, rest poses 7. Each add makes one
    // accessor and one view, so both share a number; the picture has only a view, 8. A list put in
    // between would shift all that follow.
    Flag() {
        for (const float low : {0.f, 1.f})
            add("VEC3", 5126, std::vector<float>{-0.5f, low, 0, 0.5f, low, 0, -0.5f, low + 1, 0, 0.5f, low + 1, 0});
        // In glTF the second coordinate runs downwards, so the bottom vertices, which come first,
        // have 1 and the top ones 0.
        add("VEC2", 5126, std::vector<float>{0, 1, 1, 1, 0, 0, 1, 0});
        for (const std::uint8_t bone : {0, 1}) {
            std::vector<std::uint8_t> joints(16);
            // Each vertex has four bytes and uses the first; the other three stay at bone 0, with
            // no weight.
            for (std::size_t vertex = 0; vertex < 4; ++vertex) joints[vertex * 4] = bone;
            add("VEC4", 5121, joints);
        }
        std::vector<float> weights(16), poses(32);
        for (std::size_t vertex = 0; vertex < 4; ++vertex) weights[vertex * 4] = 1;
        add("VEC4", 5126, weights);
        add("SCALAR", 5123, std::vector<std::uint16_t>{0, 1, 2, 1, 3, 2});
        for (const std::size_t pose : {0, 16})
            for (std::size_t i = 0; i < 4; ++i) poses[pose + i * 5] = 1;
        // Matrices are stored by columns, so 13 is the shift in y. The pose is the inverse of
        // where the bone rests: it stands at 1, hence -1.
        poses[16 + 13] = -1; // the upper bone lies one higher
        add("MAT4", 5126, poses);

        Texture corners(2, 2);
        corners.setPixels(std::vector{Color{0, 0, 1}, Color::white, Color{1, 0, 0}, Color{0, 1, 0}}); // from the bottom
        picture = int(views.size());
        // The view notes the buffer's size as its offset, so it has to be made before the bytes
        // are appended. The packed picture is a temporary that lives until the end of this
        // statement, long enough for the view of it to be copied.
        append(buffer, addView(toPng(corners)));
    }

    std::string text(std::string_view uri = {}) const {
        // Node 2, "high", stands one up and is turned a quarter about z. Its square, from 0 to 1
        // above the bone, therefore comes to lie from -1 to 0 across and from 0.5 to 1.5 up,
        // partly over the first square.
        std::string all = R"({"asset": {"version": "2.0"}, "scene": 0,
            "scenes": [{"nodes": [0], "extras": {"skyNodeIndex": 2, "environmentJson": "{}"}}],
            "nodes": [{"name": "flag", "children": [1, 3]},
                      {"name": "low", "children": [2]},
                      {"name": "high", "translation": [0, 1, 0], "rotation": [0, 0, 0.70710678, 0.70710678]},
                      {"name": "cloth", "mesh": 0, "skin": 0}],
            "skins": [{"joints": [1, 2], "inverseBindMatrices": 7}],
            "meshes": [{"name": "cloth", "primitives": [
                {"attributes": {"POSITION": 0, "TEXCOORD_0": 2, "JOINTS_0": 3, "WEIGHTS_0": 5}, "indices": 6,
                 "material": 0},
                {"attributes": {"POSITION": 1, "JOINTS_0": 4, "WEIGHTS_0": 5}, "indices": 6, "material": 1}]}],
            "materials": [{"name": "corners", "pbrMetallicRoughness": {"metallicFactor": 0, "baseColorTexture":
                           {"index": 0}}},
                          {"name": "plain", "extras": {"shader": "Vorko/Character/V4_1/Body",
                                                       "parameters": {"_MainColor": [1, 0.5, 0, 1]}}}],
            "textures": [{"source": 0, "sampler": 0}], "samplers": [{"magFilter": 9728}],
            "images": [{"mimeType": "image/png", "bufferView": )" +
                          std::to_string(picture) + R"(}], "accessors": [)" + accessors + R"(], "bufferViews": [)" +
                          join(views) + R"(], "buffers": [{"byteLength": )" + std::to_string(buffer.size());
        // Without an address the buffer is the binary part of a .glb, so the key is left out
        // entirely.
        if (!uri.empty()) all += R"(, "uri": ")" + std::string(uri) + "\"";
        return all + "}]}";
    }
    std::string embedded() const { return text("data:application/octet-stream;base64," + toBase64(buffer)); }
    Bytes binary() const {
        std::string json = text();
        // Parts of a .glb have lengths that are multiples of four. The text is filled up with
        // spaces, which JSON ignores: 1001 characters become 1004. The bytes are filled up with
        // zeros.
        json.resize((json.size() + 3) / 4 * 4, ' ');
        Bytes content = buffer, file(asBytes("glTF").begin(), asBytes("glTF").end());
        content.resize((content.size() + 3) / 4 * 4);
        // These are the version, the length of the whole file and the length of the text. The 28
        // is 12 bytes of file header and two part headers of 8 each.
        for (const std::size_t number : {std::size_t(2), 28 + json.size() + content.size(), json.size()})
            append(file, std::uint32_t(number));
        append(file, asBytes("JSON" + json));
        append(file, std::uint32_t(content.size()));
        // The length is given because the zero belongs to the name of the part, and would
        // otherwise end the string after three letters.
        append(file, asBytes(std::string_view("BIN\0", 4)));
        append(file, content);
        return file;
    }

    Bytes buffer;

private:
    static std::string join(const std::vector<std::string>& parts) {
        std::string all;
        for (const std::string& part : parts) all += (all.empty() ? "" : ", ") + part;
        return all;
    }
    BytesView addView(BytesView content) {
        // The offset is the present end of the buffer, so the caller must append the returned
        // bytes before adding another view.
        views.push_back(R"({"buffer": 0, "byteOffset": )" + std::to_string(buffer.size()) + R"(, "byteLength": )" +
                        std::to_string(content.size()) + "}");
        return content;
    }
    template <class T> void add(const char* type, int componentType, const std::vector<T>& numbers) {
        // The digit in VEC2, VEC3 or VEC4 is the number of parts. Twelve numbers of VEC3 thus make
        // a count of 4.
        const int parts = type == std::string("SCALAR") ? 1 : type == std::string("MAT4") ? 16 : type[3] - '0';
        accessors += (accessors.empty() ? "" : ", ") + std::string("{\"bufferView\": ") + std::to_string(views.size()) +
                     ", \"componentType\": " + std::to_string(componentType) + ", \"type\": \"" + type +
                     "\", \"count\": " + std::to_string(numbers.size() / std::size_t(parts)) + "}";
        append(buffer, addView({reinterpret_cast<const std::uint8_t*>(numbers.data()), numbers.size() * sizeof(T)}));
        // The next list starts at a multiple of four, as its numbers need. The view has its length
        // already, without the filling.
        buffer.resize((buffer.size() + 3) / 4 * 4);
    }

    std::vector<std::string> views;
    std::string accessors;
    int picture = 0;
};

class Gltf : public PictureTest {
protected:
    // Four units on 64 pixels make 16 pixels to a unit, with the middle at a height of 1. seen
    // counts on these numbers.
    Gltf() {
        camera->orthographic = true;
        camera->orthographicSize = 2;
        camera->clear = CameraClear::color;
        camera->background = Color::black;
        camera->target = makeAsset<RenderTarget>(64, 64, 24);
        // It looks into the face of what comes from a file.
        camera->object()->setPlacement({0, 1, 5}, Quaternion::euler(0, 180, 0));
        sun->object()->setRotation(Quaternion::euler(0, 180, 0));
    }

    Ref<SceneObject> import(const std::string& name, BytesView content) const {
        writeFile(folder / name, content);
        return graphics::importGltf(folder / name);
    }
    // An import that succeeds gives an empty text, which no expected message is found in.
    // Exceptions of other kinds pass through and fail the test.
    std::string errorOf(const std::string& name, BytesView content) const {
        try {
            import(name, content);
        } catch (const FormatError& error) { return error.what(); }
        return "";
    }
    // Which of its channels are there, from a place counted from the middle of the picture.
    std::string seen(float right, float up) const {
        // A place of (0.25, 0.75) is the pixel (36, 28): 32 + 4 across and 32 - 4 up.
        const Color pixel = copyOf(camera->target)->pixel(int(32 + right * 16), int(32 + (up - 1) * 16));
        std::string channels;
        for (const auto& [name, part] : {std::pair{"r", pixel.r}, {"g", pixel.g}, {"b", pixel.b}})
            if (part > 0.25f) channels += name;
        return channels;
    }

    const TemporaryFolder folder;
    const Flag flag;
};

TEST_F(Gltf, ASceneLooksAsItWasMade) {
    auto& settings = ofApp<graphics::GltfImporterSettings>();
    // The scene's extras name node 2 for the sky. The new object therefore has to turn up below
    // "high", which is looked for by its path further down.
    settings.onInstantiated = [](const graphics::GltfImport* import, graphics::IGltfInstantiator* scene) {
        scene->AddEnvironment(import->sceneExtras.at(0)["skyNodeIndex"].as<int>(), newObject("sky"));
    };
    writeFile(folder / "flag.bin", flag.buffer);
    // The same flag comes in four forms and must look the same in each. Without weights, a vertex
    // has to hang wholly on its first bone, or the upper square would not be bent.
    for (const auto& [name, content] : {std::pair{"text.gltf", flag.embedded()},
                                        {"beside.gltf", flag.text("flag.bin")},
                                        {"unweighted.gltf", replaced(flag.embedded(), R"(, "WEIGHTS_0": 5)", "")},
                                        {"binary.glb", std::string(asText(flag.binary()))}}) {
        SCOPED_TRACE(name);
        const auto scene = import(name, asBytes(content));
        step();
        EXPECT_EQ(seen(0.25f, 0.75f), "g") << "above";
        EXPECT_EQ(seen(-0.25f, 0.25f) + " " + seen(0.25f, 0.25f), "b rgb");
        EXPECT_EQ(seen(-0.75f, 1.25f), "rg") << "bent, in the colour of its extras";
        EXPECT_EQ(seen(0.25f, 1.5f), "") << "where the second square was";
        EXPECT_TRUE(scene->find("flag/low/high/sky"));
        // Each scene goes before the next comes, otherwise the old one could still be seen in its
        // place.
        destroy(scene);
    }
}

TEST_F(Gltf, WhatIsDamagedIsAnErrorAndLeavesNothing) {
    // The text names a file beside it, so the address can be damaged too. The file itself is
    // whole, leaving the change from the table as the only reason to fail.
    const std::string whole = flag.text("flag.bin");
    writeFile(folder / "flag.bin", flag.buffer);
    const std::size_t things = rootObjects().size();
    // Only the first place where from is found is changed, so the count, type or length hit is
    // that of accessor or view 0. A count of 5 needs 5 * 12 = 60 bytes of its 48, and one of 2^64
    // - 1 would wrap round when multiplied by 12. The offset 48 is that of view 1, right behind
    // those bytes.
    const struct {
        const char *what, *from, *to, *error;
    } table[] = {
        {"no JSON", "{\"asset\"", "\"asset\"", "cannot be read"},
        {"a buffer elsewhere", "flag.bin", "../flag.bin", "leaves its folder"},
        {"one of the machine", "flag.bin", "/etc/passwd", "leaves its folder"},
        {"hidden by its writing", "flag.bin", "%2e%2e/flag.bin", "leaves its folder"},
        {"none there", "flag.bin", "no.bin", "no.bin"},
        {"the same one for ever", R"("buffers": [)", R"("buffers": [{"byteLength": 8}, {"byteLength": 8}, )",
         "only one"},
        {"a view past its end", R"("byteOffset": 48,)", R"("byteOffset": 99999999,)", "buffer view 1"},
        {"a longer one than all memory", R"("byteLength": 48})", R"("byteLength": 18446744073709551615})",
         "buffer view"},
        {"more elements than bytes", R"("count": 4)", R"("count": 5)", "accessor 0 reaches"},
        {"more than there are numbers", R"("count": 4)", R"("count": 18446744073709551615)", "accessor 0 reaches"},
        {"nothing to read", R"("count": 4)", R"("count": 0)", "accessor 0 reaches"},
        {"letters for numbers", R"("componentType": 5126)", R"("componentType": 5127)",
         "accessor 0 has the wrong type"},
        {"too few parts", R"("type": "VEC3")", R"("type": "VEC2")", "accessor 0 has the wrong type"},
        {"vertices that are not there", R"("indices": 6)", R"("indices": 3)", "triangle"},
        {"a list that is not there", R"("POSITION": 0)", R"("POSITION": 77)", "no accessor 77"},
        {"no positions", "POSITION", "POSITIONS", "no positions"},
        {"lists of different length", R"("TEXCOORD_0": 2)", R"("TEXCOORD_0": 7)", "TEXCOORD_0"},
        {"a bone that is not there", R"("joints": [1, 2])", R"("joints": [1])", "hangs on a bone"},
        {"a bone that is no node", R"("joints": [1, 2])", R"("joints": [1, -5])", "no node -5"},
        {"bones that are no list", R"("joints": [1, 2])", R"("joints": 7)", "wrong type"},
        {"a skin without places", R"("inverseBindMatrices": 7)", R"("inverseBindMatrices": 5)", "wrong type"},
        {"a node below itself", R"("children": [2])", R"("children": [0])", "stands in two places"},
        {"a node in two places", R"("children": [2])", R"("children": [2, 2])", "stands in two places"},
        {"a node that is not there", R"("children": [2])", R"("children": [2, 9])", "no node 9"},
        {"a place of two numbers", R"("translation": [0, 1, 0])", R"("translation": [0, 1])", "a place has"},
        {"one without end", R"("translation": [0, 1, 0])", R"("translation": [0, 1e300, 0])", "is none"},
        {"a look that is not there", R"("material": 1)", R"("material": 2)", "no material 2"},
        {"a texture that is not there", R"({"index": 0})", R"({"index": 3})", "no texture 3"},
        {"a picture that is none", R"("images": [{"mimeType": "image/png", "bufferView": 8)",
         R"("images": [{"mimeType": "image/png", "bufferView": 1)", "no picture"},
        {"a look with too large a number", R"([1, 0.5, 0, 1])", R"([1, 1e39, 0, 1])", "does not fit"},
        {"a scene that is not there", R"("scene": 0)", R"("scene": 4)", "no scene 4"},
        {"what we cannot read", R"("scene": 0)", R"("scene": 0, "extensionsRequired": ["KHR_odd"])", "KHR_odd"},
    };
    for (const auto& [what, from, to, error] : table) {
        std::string text = whole;
        const std::size_t place = text.find(from);
        // A change to the wording in Flag::text stops the test here, with the name of the row,
        // before replace is given a place that does not exist.
        ASSERT_NE(place, text.npos) << what;
        text.replace(place, std::string_view(from).size(), to);
        EXPECT_THAT(errorOf("damaged.gltf", asBytes(text)), HasSubstr(error)) << what;
    }
    const auto errorWith = [&](const std::string& extras) {
        std::string text = whole;
        // With its closing quote this finds the key "scene" of the outermost object, not "scenes",
        // so the extras become a member of the file itself.
        text.insert(text.find(R"("scene")"), R"("extras": )" + extras + ", ");
        return errorOf("damaged.gltf", asBytes(text));
    };
    // The brackets are all closed, so the text is proper JSON and only its depth can be the reason
    // for the error.
    EXPECT_THAT(errorWith(std::string(100000, '[') + std::string(100000, ']')), HasSubstr("nested"));
    std::string zeros = "[0";
    // 300001 numbers take little more than 600000 characters. It is the count of values that must
    // be limited, not only the length of the file.
    for (int i = 0; i < 300000; ++i) zeros += ",0";
    EXPECT_THAT(errorWith(zeros + "]"), HasSubstr("too large"));
    // All the failed imports together have left no object behind, however far each had come.
    EXPECT_EQ(rootObjects().size(), things);
    EXPECT_THROW(graphics::importGltf(folder / "none.gltf"), NotFound);
}

// Numbers become others, and bytes whatever.
TEST_F(Gltf, NoDamageDoesHarm) {
    const std::string text = flag.embedded();
    // The numbers worth changing lie before the packed buffer, whose many characters would
    // otherwise draw most of the changes.
    const std::size_t json = text.find("data:");
    const Bytes forms[] = {flag.binary(), Bytes(asBytes(text).begin(), asBytes(text).end())};
    int sound = 0;
    for (unsigned seed = 0; seed < 300; ++seed) {
        RandomPlay play(seed);
        Bytes file = play.pick(forms);
        // One to three changes are made, each on top of the ones before.
        for (int changes = play.below(3); changes >= 0; --changes) {
            // Three times in four the place is in the describing part, otherwise anywhere in the
            // file.
            std::size_t place = std::size_t(play.below(play.below(4) ? json : file.size()));
            if (play.below(8) == 0) {
                file[place] = std::uint8_t(play.below(256));
                continue;
            }
            while (place < file.size() && !std::isdigit(file[place])) ++place;
            // A place inside a number keeps the digits before it: 5126 hit at its second digit can
            // become 599. If no digit follows, place and end are both the file's size and the
            // number is appended.
            std::size_t end = place;
            while (end < file.size() && std::isdigit(file[end])) ++end;
            const std::string_view number =
                play.pick({"-1", "0", "1", "2", "3", "5", "8", "99", "4294967295", "1e38", "0.5", "null"});
            file.erase(file.begin() + std::ptrdiff_t(place), file.begin() + std::ptrdiff_t(end));
            file.insert(file.begin() + std::ptrdiff_t(place), number.begin(), number.end());
        }
        // Only FormatError counts as a proper refusal. What gets through is also stepped, so odd
        // but accepted values have to survive being shown.
        try {
            const auto scene = import("any", file);
            ++sound;
            step();
            destroy(scene);
        } catch (const FormatError&) {}
    }
    // If nearly all files were refused at once, the loop would pass without having reached the
    // later parts of the importer.
    EXPECT_GT(sound, 30) << "little was tried beyond the first check";
}

} // namespace
