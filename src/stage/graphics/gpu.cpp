/*
 * Asks OpenGL for the facts about the graphics device, and recognises software drivers by their
 * names.
 */
#include "stage/graphics/gpu.h"
#include "stage/graphics/head_text.h"
#include "stage/graphics/internal/gl.h"

namespace stage {

DeviceFacts::Graphics describeGpu() {
    // Without a current context glGetString returns null, from which no string can be made.
    needGl();
    const auto text = [](GLenum what) { return std::string(reinterpret_cast<const char*>(glGetString(what))); };
    DeviceFacts::Graphics facts{.name = text(GL_RENDERER), .version = "OpenGL " + text(GL_VERSION), .shaderLevel = 50};
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &facts.maxTextureSize);

    GLint extensions = 0;
    glGetIntegerv(GL_NUM_EXTENSIONS, &extensions);
    for (GLint i = 0; i < extensions; ++i) {
        const std::string_view name = reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, i));
        if (name != "GL_NVX_gpu_memory_info") continue;
        constexpr GLenum dedicatedKilobytes = 0x9047;
        glGetIntegerv(dedicatedKilobytes, &facts.memory);
        // The extension answers in kilobytes: 8,388,608 becomes 8192 megabytes. Where it is
        // absent, memory keeps its initial value.
        facts.memory /= 1024;
    }
    return facts;
}

bool drawsOnProcessor(std::string_view device) {
    // Mesa's software drivers add details after these words, so only the beginning is compared.
    return device.starts_with("llvmpipe") || device.starts_with("softpipe");
}

} // namespace stage
