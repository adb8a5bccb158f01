/*
 * Turns the text of a shader file into Shader objects and finds them by name. ShaderFile::read
 * takes the head line by line into a ShaderHead, reads used files in the midst of it, and appends
 * the GLSL to one string. readShaders() then makes a shader for each name, with its own copy of
 * the head but one shared source. The first Shader::find() reads the .shader files below the
 * folder into a map that stays for the rest of the run, so files changed later are not noticed.
 */
#include "stage/graphics/shader.h"
#include "stage/core/files.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"
#include "stage/graphics/head_text.h"
#include "stage/graphics/internal/shader_source.h"
#include <algorithm>
#include <map>

namespace stage {
namespace {

std::string folder() { return platform().facts.assetFolder + "/shaders"; }

// A 4 becomes the number 4; _ZWrite is no number, so it becomes the property of that name, with 0
// beside it.
StateValue readState(std::string_view text) {
    if (const auto number = tryParse<float>(text)) return {*number, {}};
    return {0, PropertyId(text)};
}

// Each word is paired with the member it sets. blend is not among them because it sets two, which
// readPass() does itself.
constexpr std::pair<std::string_view, StateValue ShaderPass::*> states[] = {
    {"cull", &ShaderPass::cull},
    {"depthTest", &ShaderPass::depthTest},
    {"depthWrite", &ShaderPass::depthWrite},
    {"colorMask", &ShaderPass::colorMask},
    {"edges", &ShaderPass::edges},
    {"stencil", &ShaderPass::stencil},
    {"stencilRead", &ShaderPass::stencilRead},
    {"stencilWrite", &ShaderPass::stencilWrite},
    {"stencilTest", &ShaderPass::stencilTest},
    {"stencilFail", &ShaderPass::stencilFail},
    {"stencilDepthFail", &ShaderPass::stencilDepthFail},
    {"stencilPass", &ShaderPass::stencilPass},
};

ShaderPass readPass(std::string_view text) {
    ShaderPass pass;
    pass.name = take(text, ':');
    while (!text.empty()) {
        std::string_view value = take(text, ' ');
        const std::string_view key = take(value, '=');
        if (key == "blend") {
            pass.source = readState(take(value, ','));
            pass.destination = readState(value);
            continue;
        }
        const auto state = std::find_if(std::begin(states), std::end(states), [&](auto& s) { return s.first == key; });
        if (state == std::end(states)) throw FormatError(format("a pass has no '{0}'", key));
        pass.*state->second = readState(value);
    }
    return pass;
}

// Gives one Vector4 for each slot the property takes. A list gets as many as its text says, floats
// too, so 16 makes 16; a matrix gets the four of the identity, whatever its text; a buffer gets
// none.
std::vector<Vector4> readValue(PropertyKind kind, std::string_view text) {
    if (kind == PropertyKind::numbers || kind == PropertyKind::vectors)
        return std::vector<Vector4>(std::size_t(parse<std::uint32_t>(text)));
    if (kind == PropertyKind::buffer) return {};
    if (kind == PropertyKind::matrix) return {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
    // Goes through a block so that a declared value has the same form as one that is set. Numbers
    // left out are 0: for a vector, 1 1 becomes 1, 1, 0, 0.
    PropertyBlock value;
    const PropertyId id = "value";
    if (kind == PropertyKind::integer) {
        value.set(id, text.empty() ? 0 : parse<std::int32_t>(text));
    } else {
        float numbers[4] = {};
        for (int i = 0; i < 4 && !text.empty(); ++i) numbers[i] = parse<float>(take(text, ' '));
        if (kind == PropertyKind::number)
            value.set(id, numbers[0]);
        else
            value.set(id, Vector4{numbers[0], numbers[1], numbers[2], numbers[3]});
    }
    return value.vectors(id);
}

constexpr std::pair<std::string_view, PropertyKind> kinds[] = {
    {"int", PropertyKind::integer},     {"float", PropertyKind::number},  {"vector", PropertyKind::vector},
    {"color", PropertyKind::color},     {"matrix", PropertyKind::matrix}, {"floats", PropertyKind::numbers},
    {"vectors", PropertyKind::vectors}, {"buffer", PropertyKind::buffer},
};

void add(ShaderHead& shader, ShaderProperty property) {
    if (shader.property(property.id)) return;
    // Instance and shader count their slots separately. After a color in slot 0, a list of 16
    // starts at 1 and the next property at 17. A texture has no standard value and so takes no
    // room.
    int& slots = property.perInstance ? shader.instanceSlots : shader.uniformSlots;
    property.slot = slots;
    slots += int(property.standard.size());
    shader.properties.push_back(std::move(property));
}

void readProperty(ShaderHead& shader, std::string_view kind, std::string_view rest) {
    const bool perInstance = kind == "instance";
    if (perInstance) kind = take(rest, ' ');
    const std::string_view name = take(rest, '=');
    // texture2DArray loses its first 7 letters and becomes sampler2DArray. The texture itself is
    // never per instance; just its _ST is, when the line says so.
    if (kind.starts_with("texture")) {
        add(shader, {.id = name,
                     .kind = PropertyKind::texture,
                     .texture = std::string(rest),
                     .sampler = "sampler" + std::string(kind.substr(7))});
        add(shader, {.id = std::string(name) + "_ST",
                     .kind = PropertyKind::vector,
                     .standard = {{1, 1, 0, 0}},
                     .perInstance = perInstance});
        return;
    }
    const auto known = std::find_if(std::begin(kinds), std::end(kinds), [&](auto& each) { return each.first == kind; });
    if (known == std::end(kinds)) throw FormatError(format("a shader has no '{0}'", kind));
    add(shader,
        {.id = name, .kind = known->second, .standard = readValue(known->second, rest), .perInstance = perInstance});
}

// What a shader file says, and those that it uses, each once.
struct ShaderFile {
    ShaderHead head;
    std::vector<std::string> names, used;
    std::string code;

    // use() calls this again for a used file, whose properties and GLSL go in before the rest of
    // this head is read. A property line above the uses line therefore wins over the used file's,
    // and one below it loses. For queue, the last number read counts.
    void read(std::string_view text) {
        std::string_view rest = text, line;
        while (takeHeadLine(rest, line)) {
            const std::string_view key = take(line, ' ');
            if (key == "shader") {
                names.emplace_back(line);
            } else if (key == "uses") {
                while (!line.empty()) use(std::string(take(line, ' ')));
            } else if (key == "queue") {
                // "2000, RenderType Opaque" gives queue 2000 and the tag RenderType with the value
                // Opaque.
                head.queue = parse<std::int32_t>(take(line, ','));
                while (!line.empty()) {
                    std::string_view tag = take(line, ',');
                    const std::string_view name = take(tag, ' ');
                    head.tags.emplace_back(name, tag);
                }
            } else if (key == "keywords") {
                while (!line.empty()) addOnce(head.keywords, std::string(take(line, ' ')));
            } else if (key == "levels") {
                while (!line.empty()) head.levels.push_back(parse<std::int32_t>(take(line, ' ')));
            } else if (key == "pass") {
                head.passes.push_back(readPass(line));
            } else {
                readProperty(head, key, line);
            }
        }
        const auto headLines = std::count(text.begin(), text.end() - rest.size(), '\n');
        code += format("[both]\n#line {0}\n", headLines + 1) += rest;
        code += '\n';
    }

private:
    static bool addOnce(std::vector<std::string>& list, std::string word) {
        if (std::find(list.begin(), list.end(), word) != list.end()) return false;
        list.push_back(std::move(word));
        return true;
    }
    void use(const std::string& name) {
        // The name is listed before the file is read, so two files that use each other come to an
        // end.
        if (addOnce(used, name)) read(readText(below(folder(), name)));
    }
};

using Shaders = std::map<std::string, Asset<Shader>, std::less<>>;

const Shaders& allShaders() {
    static const Shaders shaders = [] {
        Shaders found;
        for (const std::string& file : filesIn(folder(), Depth::tree))
            if (file.ends_with(".shader"))
                guard("reading " + file, [&] {
                    // When two files give the same name, emplace() keeps the shader that was found
                    // first.
                    for (const auto& shader : readShaders(readText(folder() + "/" + file)))
                        found.emplace(shader->name, shader);
                });
        return found;
    }();
    return shaders;
}

} // namespace

std::vector<Asset<Shader>> readShaders(std::string_view text) {
    ShaderFile file;
    file.read(text);
    if (file.names.empty()) throw FormatError("a shader needs a name");
    // Counts the keywords of used files too.
    if (file.head.keywords.size() > 64) throw FormatError("a shader has at most 64 keywords");

    std::vector<Asset<Shader>> shaders;
    const auto source = std::make_shared<ShaderSource>(std::move(file.code));
    for (std::string& name : file.names) shaders.push_back(makeAsset<Shader>(std::move(name), file.head, source));
    return shaders;
}

Asset<Shader> Shader::find(std::string_view name) {
    const auto found = allShaders().find(name);
    return found == allShaders().end() ? nullptr : found->second;
}

const ShaderProperty* ShaderHead::property(PropertyId id) const {
    for (const ShaderProperty& property : properties)
        if (property.id == id) return &property;
    return nullptr;
}

std::string_view ShaderHead::tag(std::string_view name) const {
    for (const auto& [key, value] : tags)
        if (key == name) return value;
    return {};
}

// A name that occurs twice gives the first pass.
int ShaderHead::pass(std::string_view name) const {
    for (std::size_t i = 0; i < passes.size(); ++i)
        if (passes[i].name == name) return int(i);
    return -1;
}

} // namespace stage
