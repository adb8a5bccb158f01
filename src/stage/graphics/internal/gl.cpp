/*
 * Finds or makes the OpenGL context, and gets rid of the objects that GlName owns. The first
 * needGl keeps a context that is already current, or else tries one display without a screen after
 * another until one gives it a context. A dying GlName only puts its name on a list under a lock,
 * because its thread may have no context. Later calls of needGl empty that list, so objects go
 * only as long as somebody keeps calling it on the thread of the context.
 */
#include "stage/graphics/internal/gl.h"
#include "stage/core/error.h"
#include "stage/core/log.h"
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <algorithm>
#include <atomic>
#include <mutex>
#include <span>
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
    // Lets needGl see without the lock that there is nothing to free, which is the usual case.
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

// Displays without a screen, where pictures are textures: that of the system, or else those of the graphics devices.
std::vector<EGLDisplay> hiddenDisplays() {
    // Null where EGL knows no extensions without a display; then `has` says no to everything.
    const char* const known = eglQueryString(EGL_NO_DISPLAY, EGL_EXTENSIONS);
    const auto has = [&](std::string_view name) { return known && std::string_view(known).find(name) != name.npos; };
    std::vector<EGLDisplay> displays;
    if (has("EGL_MESA_platform_surfaceless"))
        displays.push_back(eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr));
    const auto findDevices = PFNEGLQUERYDEVICESEXTPROC(eglGetProcAddress("eglQueryDevicesEXT"));
    // The extension is asked for as well, since eglGetProcAddress may return an address for a
    // function that does not work.
    if (!has("EGL_EXT_platform_device") || !findDevices) return displays;
    EGLDeviceEXT devices[16];
    EGLint count = 0;
    if (findDevices(std::size(devices), devices, &count))
        for (const EGLDeviceEXT device : std::span(devices, std::size_t(count)))
            displays.push_back(eglGetPlatformDisplay(EGL_PLATFORM_DEVICE_EXT, device, nullptr));
    return displays;
}

bool makeContext(EGLDisplay display) {
    if (!eglInitialize(display, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_API)) return false;
    // The surface type has to be named: by default EGL looks for configurations that can draw to
    // windows.
    const EGLint configuration[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT, EGL_NONE};
    EGLConfig config;
    EGLint count = 0;
    const EGLint version[] = {
        EGL_CONTEXT_MAJOR_VERSION,           4,       EGL_CONTEXT_MINOR_VERSION, 5, EGL_CONTEXT_OPENGL_PROFILE_MASK,
        EGL_CONTEXT_OPENGL_CORE_PROFILE_BIT, EGL_NONE};
    // eglChooseConfig also succeeds when nothing matches, so the count decides whether `config`
    // was set.
    const EGLContext context = eglChooseConfig(display, configuration, &config, 1, &count) && count
                                   ? eglCreateContext(display, config, EGL_NO_CONTEXT, version)
                                   : EGL_NO_CONTEXT;
    if (context && eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context)) return true;
    eglTerminate(display); // or the next try would get the same driver, whatever the environment says by then
    return false;
}

void prepareContext() {
    // Stops at the first display that works, so the order of hiddenDisplays is the order of
    // preference.
    if (!eglGetCurrentContext() && !std::ranges::any_of(hiddenDisplays(), makeContext))
        throw NotSupported("No graphics: nothing here draws with OpenGL 4.5.");
    glEnable(GL_DEBUG_OUTPUT);
    // Makes the driver call `report` within the call that failed, on its thread, so a breakpoint
    // there shows the culprit.
    glEnable(GL_DEBUG_OUTPUT_SYNCHRONOUS);
    glDebugMessageCallback(report, nullptr);
    // Rows lie without gaps. With the default of 4, a row of 5 RGB pixels would take 16 bytes
    // instead of 15.
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glEnable(GL_FRAMEBUFFER_SRGB);
    glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);
    glEnable(GL_PROGRAM_POINT_SIZE);
}

} // namespace

void needGl() {
    // Runs once. If prepareContext throws, the static stays unset and the next call tries again.
    static const bool made = (prepareContext(), true);
    Graveyard& dead = graveyard();
    if (!made || !dead.any) return;
    const std::lock_guard lock(dead.mutex);
    for (const Dead& each : dead.names) free(each);
    dead.names.clear();
    // Cleared while the lock is held, so a name that another thread adds meanwhile cannot lose its
    // flag.
    dead.any = false;
}

GlName::~GlName() {
    if (!m_name) return;
    Graveyard& dead = graveyard();
    const std::lock_guard lock(dead.mutex);
    dead.names.push_back({m_kind, m_name});
    dead.any = true;
}

// Like the other makers it needs a current context. glCreate, unlike glGen, makes the object at
// once, so the calls that take a name work before it was ever bound.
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
