/*
 * Compiles and links GLSL stages, then asks the linked program which inputs are still active and
 * gives each a place. The constructor numbers samplers and images from zero and puts a shader's
 * own blocks behind those that the drawing code fills, so that a caller can match a PropertyId
 * with its unit. A failure to compile or link is thrown with the driver's log. withIncludes works
 * on the text before that and keeps the files it has read for as long as the process runs.
 */
#include "stage/graphics/internal/program.h"
#include "stage/core/files.h"
#include "stage/device/platform.h"
#include "stage/graphics/internal/frame_counting.h"
#include <algorithm>
#include <map>

namespace stage {
namespace {

// Both log getters of GL take size, length and text in this order, which lets one function serve
// shaders and programs. A log that does not fit is cut, and the length leaves out the closing
// zero.
template <class Get> std::string readLog(Get get) {
    char text[2000];
    GLsizei length = 0;
    get(GLsizei(sizeof text), &length, text);
    return {text, std::size_t(length)};
}

// GL numbers these types in runs, so comparing with the ends of a run is enough.
bool isImage(GLenum type) { return type >= GL_IMAGE_1D && type <= GL_UNSIGNED_INT_IMAGE_2D_MULTISAMPLE_ARRAY; }
bool isSampler(GLenum type) {
    return (type >= GL_SAMPLER_1D && type <= GL_SAMPLER_2D_RECT_SHADOW) ||
           (type >= GL_SAMPLER_1D_ARRAY && type <= GL_SAMPLER_CUBE_SHADOW) ||
           (type >= GL_INT_SAMPLER_1D && type <= GL_UNSIGNED_INT_SAMPLER_BUFFER) ||
           (type >= GL_SAMPLER_CUBE_MAP_ARRAY && type <= GL_UNSIGNED_INT_SAMPLER_CUBE_MAP_ARRAY);
}

std::string resourceName(GLuint program, GLenum interface, GLuint index) {
    char text[200];
    GLsizei length = 0;
    glGetProgramResourceName(program, interface, index, sizeof text, &length, text);
    return {text, std::size_t(length)};
}

int resourceCount(GLuint program, GLenum interface) {
    GLint count = 0;
    glGetProgramInterfaceiv(program, interface, GL_ACTIVE_RESOURCES, &count);
    return count;
}

} // namespace

Program::Program(const std::vector<Stage>& stages, const std::string& what) {
    needGl();
    const DriverTime driver;
    name = GlName(GlKind::program, glCreateProgram());
    for (const Stage& stage : stages) {
        const GLuint shader = glCreateShader(stage.type);
        const char* text = stage.text.c_str();
        glShaderSource(shader, 1, &text, nullptr);
        glCompileShader(shader);
        GLint compiled = 0;
        glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
        const std::string problem = compiled ? "" : readLog([&](auto... to) { glGetShaderInfoLog(shader, to...); });
        glAttachShader(name, shader);
        // While attached, the shader is only marked for deletion and goes when the program does.
        // So the throw below has nothing of it to free.
        glDeleteShader(shader);
        if (!compiled) throw FormatError(what + ": " + problem);
    }
    glLinkProgram(name);
    GLint linked = 0;
    glGetProgramiv(name, GL_LINK_STATUS, &linked);
    if (!linked) throw FormatError(what + ": " + readLog([&](auto... to) { glGetProgramInfoLog(name, to...); }));

    for (int i = 0; i < resourceCount(name, GL_UNIFORM); ++i) {
        const GLenum wanted[] = {GL_TYPE, GL_LOCATION, GL_ARRAY_SIZE};
        GLint found[3];
        glGetProgramResourceiv(name, GL_UNIFORM, i, 3, wanted, 3, nullptr, found);
        const auto type = GLenum(found[0]);
        // The prelude of a shader states their units in the layout, and numbering them here would
        // overwrite that.
        if (type == GL_UNSIGNED_INT_SAMPLER_BUFFER) continue; // instances and lights
        std::vector<Slot>* slots = isImage(type) ? &images : isSampler(type) ? &textures : nullptr;
        if (!slots) {
            const std::string whole = resourceName(name, GL_UNIFORM, i);
            // A location of -1 means that the uniform lies in a block and is filled with it.
            // Arrays are reported as "name[0]", of which only the name is kept.
            if (found[1] >= 0) uniforms.push_back({whole.substr(0, whole.find('[')), type, found[1], found[2]});
            continue;
        }
        const int unit = int(slots->size());
        slots->push_back({resourceName(name, GL_UNIFORM, i), unit, type});
        glProgramUniform1i(name, found[1], unit);
    }
    const auto bindBlocks = [this](GLenum interface, int first, std::vector<Slot>& slots, auto bind) {
        for (int i = 0; i < resourceCount(name, interface); ++i) {
            const std::string block = resourceName(name, interface, i);
            constexpr std::string_view own[] = {"View", "Properties", "Order"};
            if (std::find(std::begin(own), std::end(own), block) != std::end(own)) continue;
            // With firstBufferBinding at 1, a shader's first storage block gets 1 and its second
            // 2. Skipped blocks use up no number.
            const int unit = first + int(slots.size());
            slots.push_back({block, unit});
            bind(name, i, unit);
        }
    };
    bindBlocks(GL_SHADER_STORAGE_BLOCK, firstBufferBinding, buffers, glShaderStorageBlockBinding);
    bindBlocks(GL_UNIFORM_BLOCK, firstConstantBinding, constants, glUniformBlockBinding);
}

std::string withIncludes(std::string_view text) {
    static std::map<std::string, std::string, std::less<>> files;
    std::string whole;
    constexpr std::string_view mark = "#include \"";
    while (true) {
        const auto start = text.find(mark);
        whole += text.substr(0, start);
        if (start == text.npos) return whole;
        text.remove_prefix(start + mark.size());
        const std::string_view name = text.substr(0, text.find('"'));
        // Without a closing quote the name reaches to the end of the text, hence the limit.
        text.remove_prefix(std::min(text.size(), name.size() + 1));
        // A file is kept with its own includes already replaced, and only once that is done, so
        // includes must not form a circle.
        auto file = files.find(name);
        if (file == files.end())
            file = files.emplace(name, withIncludes(readText(below(platform().facts.assetFolder + "/shaders", name))))
                       .first;
        whole += file->second;
    }
}

} // namespace stage
