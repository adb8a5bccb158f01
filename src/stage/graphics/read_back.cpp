// Pixels on their way back from the graphics device.
#include "stage/graphics/read_back.h"
#include "stage/graphics/internal/drawing.h"
#include "stage/graphics/internal/frame_counting.h"
#include "stage/graphics/pipeline.h"
#include <algorithm>

namespace stage {

// Reads from the active target or, without one, from the last finished picture, and writes into
// m_bytes only. Parts that lie outside the source or this texture are cut off, and their pixels
// here keep what they had.
void Texture::readPixels(const Rect& from, int x, int y) {
    requireCopy();
    if (format().compressed()) throw NotSupported("blocks cannot be read back");
    const Asset<RenderTarget> source = RenderTarget::active() ? RenderTarget::active() : screenTarget();
    // OpenGL does not convert between integer formats and the others when it reads pixels.
    if (source->format().wholeNumbers() != format().wholeNumbers())
        throw NotSupported("whole numbers and fractions cannot be read as each other");
    int left = toInt(from.x), bottom = toInt(from.y), width = toInt(from.width), height = toInt(from.height);
    // Trims one axis, moving both starts by the same amount so that pixels keep their partners.
    // From -10 to 0 with size 100, a source of 80 and a target of 64: both move by 10 to 0 and 10,
    // and the size is min(90, 80, 54) = 54.
    const auto cut = [](int& from, int& to, int& size, int source, int target) {
        const int below = std::max({0, -from, -to});
        from += below;
        to += below;
        size = std::min({size - below, source - from, target - to});
    };
    cut(left, x, width, source->width(), this->width());
    cut(bottom, y, height, source->height(), this->height());
    // Has to come before the sizes below, where a negative width would turn into a huge unsigned
    // one.
    if (width <= 0 || height <= 0) return;

    const std::size_t pixel = format()->blockBytes, row = pixel * width;
    Bytes read(row * height);
    {
        const DriverTime driver;
        glGetTextureSubImage(stage::readable(*source), 0, left, bottom, 0, width, height, 1, format()->glOrder,
                             format()->glType, GLsizei(read.size()), read.data());
    }
    // The pixels arrive as a block just as wide as the part read, while rows here are as wide as
    // the texture, so each is copied to its own offset.
    for (int i = 0; i < height; ++i)
        std::copy_n(&read[i * row], row, &m_bytes[((std::size_t(y) + i) * this->width() + x) * pixel]);
}

Bytes bytesOnDevice(Texture& texture) {
    const PixelFormat format = texture.format();
    if (format.compressed()) throw NotSupported("blocks cannot be read back");
    Bytes bytes(format.bytes(texture.width(), texture.height()) * texture.slices());
    const DriverTime driver;
    glGetTextureImage(readable(texture), 0, format->glOrder, format->glType, GLsizei(bytes.size()), bytes.data());
    return bytes;
}

Asset<Texture> copyOf(const Asset<RenderTarget>& target, PixelFormat format) {
    return copyOf(target, format, {0, 0, float(target->width()), float(target->height())});
}

// readPixels takes its source from the active target, so the wanted one is made active for the
// read and the former one, which may be null, is set again after it.
Asset<Texture> copyOf(const Asset<RenderTarget>& target, PixelFormat format, const Rect& part) {
    auto picture = makeAsset<Texture>(TextureDescription{
        .width = toInt(part.width), .height = toInt(part.height), .format = format, .space = target->space()});
    const Asset<RenderTarget> before = RenderTarget::active();
    RenderTarget::setActive(target);
    picture->readPixels(part);
    RenderTarget::setActive(before);
    return picture;
}

Asset<Texture> captureScreen() {
    const auto picture = copyOf(screenTarget());
    // Alpha is changed in a copy of the bytes, which then goes back through setBytes and apply.
    // The steps of four rely on four bytes to a pixel with alpha last.
    Bytes pixels(picture->bytes().begin(), picture->bytes().end());
    for (std::size_t alpha = 3; alpha < pixels.size(); alpha += 4) pixels[alpha] = 255; // nobody sees through a screen
    picture->setBytes(pixels);
    picture->apply();
    return picture;
}

} // namespace stage
