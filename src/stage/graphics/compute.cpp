/*
 * Splits a compute file into its kernels and its code, keeps the resources set for each kernel and
 * runs them. The constructor only reads text; a kernel's program is built at its first dispatch
 * and kept. Numbers belong to the whole shader, while textures, buffers and image levels belong to
 * one kernel. A dispatch sends the numbers, binds the resources, and splits large runs into parts
 * that the driver accepts.
 */
#include "stage/graphics/compute.h"
#include "stage/graphics/head_text.h"
#include "stage/graphics/internal/drawing.h"
#include "stage/graphics/internal/frame_counting.h"
#include "stage/graphics/shader_globals.h"
#include <algorithm>
#include <bit>

namespace stage {

ComputeShader::ComputeShader(std::string name, std::string_view text) : name(std::move(name)) {
    std::string_view line;
    while (takeHeadLine(text, line)) {
        if (take(line, ' ') != "kernel") throw FormatError("'" + this->name + "' has an unknown line in its head");
        Kernel& kernel = m_kernels.emplace_back();
        kernel.name = take(line, ' ');
        // Missing sides count as 1: "kernel blur 8 8" gives a group of 8 by 8 by 1.
        const auto side = [&] { return line.empty() ? 1 : parse<std::int32_t>(take(line, ' ')); };
        kernel.size.x = side();
        kernel.size.y = side();
        kernel.size.z = side();
    }
    // The head has to be used up first, since this drops just one line and takes all the rest as
    // code.
    take(text, '\n'); // the title of the code
    m_code = text;
}

ComputeShader::~ComputeShader() = default;

int ComputeShader::kernel(std::string_view name) const {
    for (std::size_t i = 0; i < m_kernels.size(); ++i)
        if (m_kernels[i].name == name) return int(i);
    throw NotFound("'" + this->name + "' has no kernel '" + std::string(name) + "'");
}

ComputeShader::Kernel& ComputeShader::at(int kernel) {
    if (kernel < 0 || kernel >= int(m_kernels.size()))
        throw IndexError(format("'{0}' has no kernel {1}", name, kernel));
    return m_kernels[kernel];
}

Int3 ComputeShader::groupSize(int kernel) { return at(kernel).size; }

void ComputeShader::setTexture(int kernel, PropertyId id, const Asset<Texture>& texture, int level) {
    at(kernel).resources.set(id, texture);
    at(kernel).levels[id.number()] = level;
}

void ComputeShader::setBuffer(int kernel, PropertyId id, const Asset<GpuBuffer>& buffer) {
    at(kernel).resources.set(id, buffer);
}

void ComputeShader::forgetResources() {
    for (Kernel& kernel : m_kernels) kernel.resources.clear();
}

namespace {

// A number or vector, or a list of them, in the type that the code gives it.
void setUniform(GLuint program, const Program::Uniform& uniform, std::span<const Vector4> slots) {
    // Sends no more than the uniform holds and no more than was set. A matrix takes four slots,
    // one for each column.
    slots = slots.first(std::min<std::size_t>(slots.size(), uniform.type == GL_FLOAT_MAT4 ? 4 : uniform.count));
    const auto send = [&]<class Number>(auto set, int parts, Number) {
        std::vector<Number> numbers;
        for (const Vector4& slot : slots)
            for (int i = 0; i < parts; ++i) {
                // Each value fills a whole slot, but GL wants them packed: for a vec3 the fourth
                // part is left out. A single integer is read from the bits in y instead of from
                // the float in x, as floats cannot hold each large integer: 16777217 would become
                // 16777216.
                const float number = (&slot.x)[i];
                if constexpr (std::is_same_v<Number, float>)
                    numbers.push_back(number);
                else
                    numbers.push_back(parts == 1 ? std::bit_cast<Number>(slot.y) : Number(toInt(number)));
            }
        set(program, uniform.location, GLsizei(slots.size()), numbers.data());
    };
    switch (uniform.type) {
    case GL_FLOAT:
        return send(glProgramUniform1fv, 1, 0.f);
    case GL_FLOAT_VEC2:
        return send(glProgramUniform2fv, 2, 0.f);
    case GL_FLOAT_VEC3:
        return send(glProgramUniform3fv, 3, 0.f);
    case GL_FLOAT_VEC4:
        return send(glProgramUniform4fv, 4, 0.f);
    case GL_INT:
    case GL_BOOL:
        return send(glProgramUniform1iv, 1, 0);
    case GL_INT_VEC2:
        return send(glProgramUniform2iv, 2, 0);
    case GL_INT_VEC3:
        return send(glProgramUniform3iv, 3, 0);
    case GL_INT_VEC4:
        return send(glProgramUniform4iv, 4, 0);
    case GL_UNSIGNED_INT:
        return send(glProgramUniform1uiv, 1, 0u);
    case GL_UNSIGNED_INT_VEC2:
        return send(glProgramUniform2uiv, 2, 0u);
    case GL_UNSIGNED_INT_VEC3:
        return send(glProgramUniform3uiv, 3, 0u);
    case GL_UNSIGNED_INT_VEC4:
        return send(glProgramUniform4uiv, 4, 0u);
    case GL_FLOAT_MAT4:
        // Needs all four columns, because the call reads 16 floats on from the first slot.
        if (slots.size() == 4) glProgramUniformMatrix4fv(program, uniform.location, 1, false, &slots[0].x);
    }
}

} // namespace

void ComputeShader::setNumbers(const Program& program) const {
    for (const Program::Uniform& uniform : program.uniforms) {
        // The shader's own value comes before the global one. With neither, nothing is sent and
        // the uniform keeps what the program last had.
        auto slots = m_numbers.own(uniform.id).slots;
        if (slots.empty()) slots = globalProperties().own(uniform.id).slots;
        if (!slots.empty()) setUniform(program.name, uniform, slots);
    }
}

void ComputeShader::dispatch(int kernel, int groupsX, int groupsY, int groupsZ) {
    needGl();
    Kernel& run = at(kernel);
    if (!run.program) {
        // The define renames this kernel's function to main, so one code text can hold several
        // kernels, each built as a program of its own. The closing #line makes the compiler count
        // lines from the start of the code, not of this head.
        const std::string head = format("#version 450 core\n#define {0} main\n"
                                        "layout(local_size_x = {1}, local_size_y = {2}, local_size_z = {3}) in;\n"
                                        "uniform uvec3 firstThread;\n"
                                        "uvec3 threadId() {{ return firstThread + gl_GlobalInvocationID; }}\n#line 1\n",
                                        run.name, run.size.x, run.size.y, run.size.z);
        run.program = std::make_unique<Program>(
            std::vector{Program::Stage{GL_COMPUTE_SHADER, head + withIncludes(m_code)}}, name + ", " + run.name);
    }
    const DriverTime driver;
    glUseProgram(run.program->name);
    setNumbers(*run.program);
    // Tells the binding which level of an image to use: the one given to setTexture, or 0.
    Drawing::instance().bindNames(*run.program, &run.resources, nullptr, nullptr, [&](PropertyId image) {
        const auto level = run.levels.find(image.number());
        return level == run.levels.end() ? 0 : level->second;
    });

    // GL promises at least this many. With 70000 groups along x, the loops run 65535 and then
    // 4465; a count of 0 runs nothing.
    constexpr int most = 65535; // groups along an axis
    // This is -1 when the code never uses threadId(), and GL then ignores the calls that set it.
    const GLint first = glGetUniformLocation(run.program->name, "firstThread");
    for (int z = 0; z < groupsZ; z += most)
        for (int y = 0; y < groupsY; y += most)
            for (int x = 0; x < groupsX; x += most) {
                // gl_GlobalInvocationID starts from zero again in each part, so threadId() adds
                // where the part begins: with groups 8 wide, the second part along x starts at
                // thread 524280.
                glProgramUniform3ui(run.program->name, first, GLuint(x) * run.size.x, GLuint(y) * run.size.y,
                                    GLuint(z) * run.size.z);
                glDispatchCompute(std::min(groupsX - x, most), std::min(groupsY - y, most),
                                  std::min(groupsZ - z, most));
            }
    // Lets whatever comes next, draws, copies or further dispatches, see what the shader has
    // written.
    glMemoryBarrier(GL_ALL_BARRIER_BITS);
}

} // namespace stage
