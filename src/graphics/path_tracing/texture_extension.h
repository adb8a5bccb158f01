// Textures and targets as baked light needs them: clamped, with one level, named after what they hold.
#pragma once
#include "stage/graphics/render_target.h"

namespace PathTracing::TextureExtension {

using stage::Asset;
using stage::Filter;
using stage::PixelFormat;
using stage::RenderTarget;
using stage::Texture;

// Their values are linear, but for those of arrays, which hold colours.
Asset<RenderTarget> CreateRT3D(int w, int h, int d, PixelFormat format, bool randomWrite, const std::string& name);
Asset<RenderTarget> CreateRT3D(int w, int h, int d, PixelFormat format, Filter filter, bool randomWrite,
                               const std::string& name);
Asset<RenderTarget> CreateRT2D(int w, int h, PixelFormat format, bool randomWrite, const std::string& name);
Asset<RenderTarget> CreateRT2D(int w, int h, PixelFormat format, int msaaSamples, bool randomWrite,
                               const std::string& name);
Asset<RenderTarget> CreateRT2DArray(int w, int h, int slices, PixelFormat format, const std::string& name);
Asset<Texture> CreateTexture3D(int w, int h, int d, PixelFormat format, const std::string& name);
Asset<Texture> CreateTexture2D(int w, int h, PixelFormat format, const std::string& name);

// What a flat or a deep picture shows, as a texture with its pixels on the CPU. One that is such a texture comes back
// itself, unless a new one is asked for. None for other kinds.
Asset<Texture> Texture2D(const Asset<Texture>& source, bool createNew);
Asset<Texture> Texture3D(const Asset<Texture>& source, bool createNew);

} // namespace PathTracing::TextureExtension
