#include "stage/graphics/compute.h"
#include "stage/graphics/drawing.h"
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/head_text.h"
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
        const auto side = [&] { return line.empty() ? 1 : parse<std::int32_t>(take(line, ' ')); };
        kernel.size.x = side();
        kernel.size.y = side();
        kernel.size.z = side();
    }
    take(text, '\n'); // the title of the code
    m_code = text;
}

ComputeShader::~ComputeShader() = default;

int ComputeShader::kernel(std::string_view name) const {
    for (std::size_t i = 0; i < m_kernels.size(); ++i)
        if (m_kernels[i].name == name) return int(i);
    throw NotFound("'" + this->name + "' has no kernel '" + std::string(name) + "'");
}

const ComputeShader::Kernel& ComputeShader::at(int kernel) const {
    if (kernel < 0 || kernel >= int(m_kernels.size()))
        throw IndexError(format("'{0}' has no kernel {1}", name, kernel));
    return m_kernels[kernel];
}

Int3 ComputeShader::groupSize(int kernel) const { return at(kernel).size; }

void ComputeShader::setTexture(int kernel, PropertyId id, const Asset<Texture>& texture, int level) {
    at(kernel);
    m_kernels[kernel].resources.set(id, texture);
    m_kernels[kernel].levels[id.number()] = level;
}

void ComputeShader::setBuffer(int kernel, PropertyId id, const Asset<GpuBuffer>& buffer) {
    at(kernel);
    m_kernels[kernel].resources.set(id, buffer);
}

// Plain uniforms, each in the type that the code gives it.
void ComputeShader::setNumbers(const Program& program) const {
    for (const Program::Uniform& uniform : program.uniforms) {
        auto slots = m_numbers.own(uniform.id).slots;
        if (slots.empty()) slots = globalProperties().own(uniform.id).slots;
        const auto count = GLsizei(std::min<std::size_t>(slots.size(), uniform.count));
        const GLuint name = program.name;
        const auto send = [&]<class Number>(int parts, auto convert, auto set, Number) {
            std::vector<Number> numbers;
            for (const Vector4& slot : slots.first(count))
                for (int i = 0; i < parts; ++i) numbers.push_back(convert((&slot.x)[i]));
            if (count) set(name, uniform.location, count, numbers.data());
        };
        const auto plain = [](float number) { return number; };
        const auto whole = [](float number) { return toInt(number); };
        switch (uniform.type) {
        case GL_FLOAT:
            send(1, plain, glProgramUniform1fv, 0.f);
            break;
        case GL_FLOAT_VEC2:
            send(2, plain, glProgramUniform2fv, 0.f);
            break;
        case GL_FLOAT_VEC3:
            send(3, plain, glProgramUniform3fv, 0.f);
            break;
        case GL_FLOAT_VEC4:
            send(4, plain, glProgramUniform4fv, 0.f);
            break;
        case GL_INT_VEC2:
            send(2, whole, glProgramUniform2iv, 0);
            break;
        case GL_INT_VEC3:
            send(3, whole, glProgramUniform3iv, 0);
            break;
        case GL_INT_VEC4:
            send(4, whole, glProgramUniform4iv, 0);
            break;
        case GL_FLOAT_MAT4:
            if (slots.size() >= 4) glProgramUniformMatrix4fv(name, uniform.location, 1, false, &slots[0].x);
            break;
        case GL_INT:
        case GL_BOOL:
            if (count) glProgramUniform1i(name, uniform.location, std::bit_cast<GLint>(slots[0].y));
            break;
        case GL_UNSIGNED_INT:
            if (count) glProgramUniform1ui(name, uniform.location, std::bit_cast<GLuint>(slots[0].y));
            break;
        }
    }
}

void ComputeShader::dispatch(int kernel, int groupsX, int groupsY, int groupsZ) {
    needGl();
    at(kernel);
    Kernel& run = m_kernels[kernel];
    if (!run.program) {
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
    Drawing::instance().bindNames(*run.program, &run.resources, nullptr, nullptr, [&](PropertyId image) {
        const auto level = run.levels.find(image.number());
        return level == run.levels.end() ? 0 : level->second;
    });

    constexpr int most = 65535; // groups along an axis
    const GLint first = glGetUniformLocation(run.program->name, "firstThread");
    for (int z = 0; z < groupsZ; z += most)
        for (int y = 0; y < groupsY; y += most)
            for (int x = 0; x < groupsX; x += most) {
                glProgramUniform3ui(run.program->name, first, GLuint(x) * run.size.x, GLuint(y) * run.size.y,
                                    GLuint(z) * run.size.z);
                glDispatchCompute(std::min(groupsX - x, most), std::min(groupsY - y, most),
                                  std::min(groupsZ - z, most));
            }
    glMemoryBarrier(GL_ALL_BARRIER_BITS);
}

} // namespace stage
