#include "stage/graphics/internal/gl.h"
#include "stage/core/error.h"
#include "stage/core/log.h"
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <atomic>
#include <mutex>
#include <vector>

namespace stage {
namespace {

struct Dead {
    GlKind kind;
    GLuint name;
};
struct Graveyard {
    std::mutex mutex;
    std::vector<Dead> names;
    std::atomic<bool> any = false;
};
// Never destroyed: assets may go after everything else.
Graveyard& graveyard() {
    static Graveyard& graveyard = *new Graveyard;
    return graveyard;
}

void free(Dead dead) {
    switch (dead.kind) {
    case GlKind::buffer:
        return glDeleteBuffers(1, &dead.name);
    case GlKind::texture:
        return glDeleteTextures(1, &dead.name);
    case GlKind::vertexArray:
        return glDeleteVertexArrays(1, &dead.name);
    case GlKind::framebuffer:
        return glDeleteFramebuffers(1, &dead.name);
    case GlKind::program:
        return glDeleteProgram(dead.name);
    case GlKind::sampler:
        return glDeleteSamplers(1, &dead.name);
    }
}

void report(GLenum source, GLenum type, GLuint, GLenum, GLsizei length, const GLchar* message, const void*) {
    if (source == GL_DEBUG_SOURCE_API && type == GL_DEBUG_TYPE_ERROR)
        logError("graphics: {0}", std::string_view(message, length));
}

void makeContext() {
    const auto require = [](bool well, const char* what) {
        if (!well) throw NotSupported(std::string("no graphics: ") + what + " failed");
    };
    // Without a screen: pictures are textures.
    EGLDisplay display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    require(display != EGL_NO_DISPLAY && eglInitialize(display, nullptr, nullptr), "the display");
    require(eglBindAPI(EGL_OPENGL_API), "OpenGL");
    const EGLint configuration[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT, EGL_NONE};
    EGLConfig config;
    EGLint count = 0;
    require(eglChooseConfig(display, configuration, &config, 1, &count) && count, "the configuration");
    const EGLint version[] = {
        EGL_CONTEXT_MAJOR_VERSION,           4,       EGL_CONTEXT_MINOR_VERSION, 5, EGL_CONTEXT_OPENGL_PROFILE_MASK,
        EGL_CONTEXT_OPENGL_CORE_PROFILE_BIT, EGL_NONE};
    EGLContext context = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
    require(context && eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context), "OpenGL 4.5");

    glEnable(GL_DEBUG_OUTPUT);
    glEnable(GL_DEBUG_OUTPUT_SYNCHRONOUS);
    glDebugMessageCallback(report, nullptr);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glEnable(GL_FRAMEBUFFER_SRGB);
    glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);
    glEnable(GL_PROGRAM_POINT_SIZE);
}

} // namespace

void needGl() {
    static const bool made = (makeContext(), true);
    Graveyard& dead = graveyard();
    if (!made || !dead.any) return;
    const std::lock_guard lock(dead.mutex);
    for (const Dead& each : dead.names) free(each);
    dead.names.clear();
    dead.any = false;
}

GlName::~GlName() {
    if (!m_name) return;
    Graveyard& dead = graveyard();
    const std::lock_guard lock(dead.mutex);
    dead.names.push_back({m_kind, m_name});
    dead.any = true;
}

GlName GlName::buffer() {
    GLuint name;
    glCreateBuffers(1, &name);
    return {GlKind::buffer, name};
}
GlName GlName::texture(GLenum target) {
    GLuint name;
    glCreateTextures(target, 1, &name);
    return {GlKind::texture, name};
}
GlName GlName::vertexArray() {
    GLuint name;
    glCreateVertexArrays(1, &name);
    return {GlKind::vertexArray, name};
}
GlName GlName::framebuffer() {
    GLuint name;
    glCreateFramebuffers(1, &name);
    return {GlKind::framebuffer, name};
}

} // namespace stage
