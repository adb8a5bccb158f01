/*
 * Creates textures and targets by way of one helper, which gives each its name, clamped edges and
 * filter; the Create functions only choose a description, a filter and a name. Those names end in
 * the size and the pixel format, so that two pictures of one purpose can be told apart. Texture2D
 * and Texture3D share a second helper, which hands back the source itself or reads its pixels from
 * the device into a new texture.
 */
#include "graphics/path_tracing/texture_extension.h"
#include "stage/core/text.h"
#include "stage/graphics/read_back.h"

namespace PathTracing::TextureExtension {
namespace {

using stage::ColorSpace;
using stage::format;
using stage::TextureKind;

// Clamping makes a sample beyond the edge take the edge's value, where repeating would bring in
// light from the opposite side.
template <class Picture> Asset<Picture> make(const auto& description, Filter filter, std::string name) {
    auto picture = stage::makeAsset<Picture>(description);
    picture->name = std::move(name);
    picture->wrap = stage::Wrap::clamp;
    picture->filter = filter;
    return picture;
}

// The result may be the source itself, so a caller who means to change it has to pass createNew. A
// null source or one of another kind gives null.
Asset<Texture> copied(const Asset<Texture>& source, TextureKind kind, bool createNew, const char* ending) {
    if (!source || source->kind() != kind) return {};
    // A render target is copied even without createNew, because callers are promised a plain
    // texture.
    const bool plain = !source.as<RenderTarget>();
    if (plain && !createNew) return source;
    stage::TextureDescription description = source->description();
    // Size, format and kind carry over from the source, but a source with several levels gives a
    // copy with one.
    description.levels = 1;
    auto copy = make<Texture>(description, Filter::trilinear, source->name + ending);
    copy->setBytes(bytesOnDevice(*source));
    copy->apply();
    return copy;
}

} // namespace

Asset<RenderTarget> CreateRT3D(int w, int h, int d, PixelFormat format, bool randomWrite, const std::string& name) {
    return CreateRT3D(w, h, d, format, Filter::trilinear, randomWrite, name);
}
// The format is called pixels here because a parameter named format would hide the function that
// builds the name.
Asset<RenderTarget> CreateRT3D(int w, int h, int d, PixelFormat pixels, Filter filter, bool randomWrite,
                               const std::string& name) {
    // The name "Fog" with 64, 32 and 16 becomes "Fog_64x32x16_" and then the format's own name.
    // That name is read through pixels, so it must not be null.
    return make<RenderTarget>(stage::RenderTargetDescription{.width = w,
                                                             .height = h,
                                                             .format = pixels,
                                                             .space = ColorSpace::linear,
                                                             .kind = TextureKind::volume,
                                                             .slices = d,
                                                             .randomWrite = randomWrite},
                              filter, format("{0}_{1}x{2}x{3}_{4}", name, w, h, d, pixels->name));
}
Asset<RenderTarget> CreateRT2D(int w, int h, PixelFormat format, bool randomWrite, const std::string& name) {
    // The 1 is the sample count, which means no multisampling.
    return CreateRT2D(w, h, format, 1, randomWrite, name);
}
Asset<RenderTarget> CreateRT2D(int w, int h, PixelFormat pixels, int msaaSamples, bool randomWrite,
                               const std::string& name) {
    return make<RenderTarget>(stage::RenderTargetDescription{.width = w,
                                                             .height = h,
                                                             .format = pixels,
                                                             .space = ColorSpace::linear,
                                                             .samples = msaaSamples,
                                                             .randomWrite = randomWrite},
                              Filter::bilinear, format("{0}_{1}x{2}_{3}", name, w, h, pixels->name));
}
Asset<RenderTarget> CreateRT2DArray(int w, int h, int slices, PixelFormat pixels, const std::string& name) {
    // Colour space and random writing are not set, so the description's defaults hold for both,
    // unlike in the other targets here.
    return make<RenderTarget>(
        stage::RenderTargetDescription{
            .width = w, .height = h, .format = pixels, .kind = TextureKind::array, .slices = slices},
        Filter::bilinear, format("{0}_2DArray_{1}x{2}x{3}_{4}", name, w, h, slices, pixels->name));
}

Asset<Texture> CreateTexture3D(int w, int h, int d, PixelFormat pixels, const std::string& name) {
    // This is no render target, so Texture3D returns it as it is unless a new one is asked for.
    return make<Texture>(stage::TextureDescription{.width = w,
                                                   .height = h,
                                                   .format = pixels,
                                                   .space = ColorSpace::linear,
                                                   .kind = TextureKind::volume,
                                                   .slices = d},
                         Filter::trilinear, format("{0}_{1}x{2}x{3}_{4}", name, w, h, d, pixels->name));
}
Asset<Texture> CreateTexture2D(int w, int h, PixelFormat pixels, const std::string& name) {
    return make<Texture>(
        stage::TextureDescription{.width = w, .height = h, .format = pixels, .space = ColorSpace::linear},
        Filter::trilinear, format("{0}_{1}x{2}_{3}", name, w, h, pixels->name));
}

Asset<Texture> Texture2D(const Asset<Texture>& source, bool createNew) {
    return copied(source, TextureKind::flat, createNew, "");
}
Asset<Texture> Texture3D(const Asset<Texture>& source, bool createNew) {
    // A copy of "Fog" is named "Fog_Clone", while a source that is handed back keeps its name.
    return copied(source, TextureKind::volume, createNew, "_Clone");
}

} // namespace PathTracing::TextureExtension
