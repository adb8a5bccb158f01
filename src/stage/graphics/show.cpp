#include "stage/graphics/show.h"
#include "stage/graphics/internal/drawing.h"
#include "stage/graphics/pipeline.h"

namespace stage {

void showIn(const Rect& place) {
    constexpr int anySize = 1 << 14;
    const auto picture = screenTarget();
    const GlName source = GlName::framebuffer();
    const auto copy = [&](Texture& from, const Rect& to) {
        glNamedFramebufferTexture(source, GL_COLOR_ATTACHMENT0, readable(from), 0);
        glBlitNamedFramebuffer(source, 0, 0, 0, from.width(), from.height(), toInt(to.x), toInt(to.y),
                               toInt(to.max().x), toInt(to.max().y), GL_COLOR_BUFFER_BIT, GL_LINEAR);
    };
    GLint former = 0;
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &former);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0); // else some drivers never learn that the window has another size
    glDisable(GL_FRAMEBUFFER_SRGB);            // the window takes colours as they are, and would show them darker
    copy(*picture, place);
    // All of the window at first would be another whole picture to draw.
    const Vector2 end = place.max();
    for (const Rect& beside : {Rect{0, 0, place.x, anySize}, Rect{end.x, 0, anySize, anySize},
                               Rect{0, 0, anySize, place.y}, Rect{0, end.y, anySize, anySize}})
        copy(*Texture::black(), beside);
    glEnable(GL_FRAMEBUFFER_SRGB);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, GLuint(former));
}

} // namespace stage
