/*
 * Holds the table of pixel formats and finds rows in it by either of the two numberings. A
 * PixelFormat is no more than a pointer to its row, so two of them are equal when they share one,
 * whichever number they were made from. Names, block sizes and OpenGL codes all come from that
 * row.
 */
#include "stage/graphics/formats.h"
#include "stage/graphics/internal/gl.h"

namespace stage {
namespace {

using T = TextureFormat;
using G = GraphicsFormat;

// clang-format off
constexpr PixelFormat::Row rows[] = {
    {"None", T::none, G::none, 1, 0, {0, 0}, 0, 0},
    {"RGBA32", T::RGBA32, G::RGBA8, 1, 4, {GL_RGBA8, GL_SRGB8_ALPHA8}, GL_RGBA, GL_UNSIGNED_BYTE},
    {"ARGB32", T::ARGB32, G::none, 1, 4, {GL_RGBA8, GL_SRGB8_ALPHA8}, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8},
    {"RGB24", T::RGB24, G::none, 1, 3, {GL_RGB8, GL_SRGB8}, GL_RGB, GL_UNSIGNED_BYTE},
    {"RGBAHalf", T::RGBAHalf, G::RGBA16Float, 1, 8, {GL_RGBA16F, GL_RGBA16F}, GL_RGBA, GL_HALF_FLOAT},
    {"RGBAFloat", T::RGBAFloat, G::RGBA32Float, 1, 16, {GL_RGBA32F, GL_RGBA32F}, GL_RGBA, GL_FLOAT},
    {"R8", T::none, G::R8, 1, 1, {GL_R8, GL_R8}, GL_RED, GL_UNSIGNED_BYTE},
    {"RGBA8Integer", T::none, G::RGBA8Integer, 1, 4, {GL_RGBA8UI, GL_RGBA8UI}, GL_RGBA_INTEGER, GL_UNSIGNED_BYTE},
    {"R32Integer", T::none, G::R32Integer, 1, 4, {GL_R32UI, GL_R32UI}, GL_RED_INTEGER, GL_UNSIGNED_INT},
    {"RGBA32Integer", T::none, G::RGBA32Integer, 1, 16, {GL_RGBA32UI, GL_RGBA32UI}, GL_RGBA_INTEGER, GL_UNSIGNED_INT},
    {"RG11B10Float", T::none, G::RG11B10Float, 1, 4, {GL_R11F_G11F_B10F, GL_R11F_G11F_B10F}, GL_RGB, GL_UNSIGNED_INT_10F_11F_11F_REV},
    {"DXT1", T::DXT1, G::none, 4, 8, {GL_COMPRESSED_RGBA_S3TC_DXT1_EXT, 0x8C4D}, 0, 0},
    {"DXT5", T::DXT5, G::none, 4, 16, {GL_COMPRESSED_RGBA_S3TC_DXT5_EXT, 0x8C4F}, 0, 0},
    {"BC7", T::BC7, G::none, 4, 16, {GL_COMPRESSED_RGBA_BPTC_UNORM, GL_COMPRESSED_SRGB_ALPHA_BPTC_UNORM}, 0, 0},
    {"ETC2_RGB", T::ETC2_RGB, G::none, 4, 8, {GL_COMPRESSED_RGB8_ETC2, GL_COMPRESSED_SRGB8_ETC2}, 0, 0},
    {"ETC2_RGBA8", T::ETC2_RGBA8, G::none, 4, 16, {GL_COMPRESSED_RGBA8_ETC2_EAC, GL_COMPRESSED_SRGB8_ALPHA8_ETC2_EAC}, 0, 0},
    {"ASTC_4", T::ASTC_4, G::none, 4, 16, {GL_COMPRESSED_RGBA_ASTC_4x4_KHR, GL_COMPRESSED_SRGB8_ALPHA8_ASTC_4x4_KHR}, 0, 0},
    {"ASTC_5", T::ASTC_5, G::none, 5, 16, {GL_COMPRESSED_RGBA_ASTC_5x5_KHR, GL_COMPRESSED_SRGB8_ALPHA8_ASTC_5x5_KHR}, 0, 0},
    {"ASTC_6", T::ASTC_6, G::none, 6, 16, {GL_COMPRESSED_RGBA_ASTC_6x6_KHR, GL_COMPRESSED_SRGB8_ALPHA8_ASTC_6x6_KHR}, 0, 0},
    {"ASTC_8", T::ASTC_8, G::none, 8, 16, {GL_COMPRESSED_RGBA_ASTC_8x8_KHR, GL_COMPRESSED_SRGB8_ALPHA8_ASTC_8x8_KHR}, 0, 0},
    {"ASTC_10", T::ASTC_10, G::none, 10, 16, {GL_COMPRESSED_RGBA_ASTC_10x10_KHR, GL_COMPRESSED_SRGB8_ALPHA8_ASTC_10x10_KHR}, 0, 0},
    {"ASTC_12", T::ASTC_12, G::none, 12, 16, {GL_COMPRESSED_RGBA_ASTC_12x12_KHR, GL_COMPRESSED_SRGB8_ALPHA8_ASTC_12x12_KHR}, 0, 0},
};
// clang-format on

template <class Code> const PixelFormat::Row* rowOf(Code code, Code PixelFormat::Row::* column) {
    // The first match wins. Several rows have none in one of the columns, so the row "None" must
    // stay at the top: a search for none would otherwise end at a real format such as R8.
    for (const PixelFormat::Row& row : rows)
        if (row.*column == code) return &row;
    // An unknown number gets the first row, so the pointer is never null.
    return rows;
}

} // namespace

// RGBA32 here and RGBA8 below lead to the same row. ARGB32 has no graphics number and is found
// only by this one.
PixelFormat::PixelFormat(TextureFormat format) : m_row(rowOf(format, &Row::texture)) {}
PixelFormat::PixelFormat(GraphicsFormat format) : m_row(rowOf(format, &Row::graphics)) {}

// Compressed rows have 0 as their order and so count as fractions.
bool PixelFormat::wholeNumbers() const { return m_row->glOrder == GL_RED_INTEGER || m_row->glOrder == GL_RGBA_INTEGER; }

std::size_t PixelFormat::bytes(int width, int height) const {
    // As std::size_t it also widens the sums and products below: 16,384 x 16,384 pixels of
    // RGBAFloat are 4 GiB, too much for an int.
    const std::size_t side = m_row->blockSide;
    // Both sides are rounded up to whole blocks: 5 x 5 pixels of DXT1 take 2 x 2 blocks of 8
    // bytes, 32 in all. Rows have no padding. The format none gives 0, and its block side of 1
    // keeps the division valid.
    return (width + side - 1) / side * ((height + side - 1) / side) * m_row->blockBytes;
}

} // namespace stage
