// OpenGL.
#pragma once
#define GL_GLEXT_PROTOTYPES
#include <GL/glcorearb.h>
#include <utility>

namespace stage {

// Takes the context of the program's window at the first call, or makes the one context. Whoever uses OpenGL calls it
// first, on the main thread.
void needGl();

enum class GlKind { buffer, texture, vertexArray, framebuffer, program, sampler };

// Owns an object of the context. Any thread may let it go; the main thread frees it later.
class GlName {
public:
    GlName() = default;
    GlName(GlKind kind, GLuint name) : m_kind(kind), m_name(name) {}
    GlName(GlName&& other) noexcept : m_kind(other.m_kind), m_name(std::exchange(other.m_name, 0)) {}
    GlName& operator=(GlName&& other) noexcept {
        std::swap(m_kind, other.m_kind);
        std::swap(m_name, other.m_name);
        return *this;
    }
    ~GlName();

    static GlName buffer();
    static GlName texture(GLenum target);
    static GlName vertexArray();
    static GlName framebuffer();

    operator GLuint() const { return m_name; }

private:
    GlKind m_kind = GlKind::buffer;
    GLuint m_name = 0;
};

} // namespace stage
