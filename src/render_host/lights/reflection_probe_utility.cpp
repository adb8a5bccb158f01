/*
 * Makes the cubes of reflection probes, fills their lower levels with softer pictures, and packs
 * them into bytes and back. BlurCubemap works on the GPU in two passes: it builds a chain in which
 * each level is blurred from the one above, then samples that chain anew for each level and reads
 * the pixels back into the cube. It leaves the call of apply to its caller. ConvertToByte and
 * ConvertFromByte walk faces and levels in the same order and share bytesOfFace, so a change to
 * the layout in one needs the same change in the other.
 */
#include "render_host/lights/reflection_probe_utility.h"
#include "stage/core/compress.h"
#include "stage/core/text.h"
#include "stage/graphics/command_list.h"
#include "stage/graphics/cube_faces.h"
#include <algorithm>
#include <bit>

namespace render_host {
namespace {

using stage::Asset;
using stage::Bytes, stage::BytesView;
using stage::RenderTarget;

constexpr int faces = 6;
constexpr std::size_t pixelBytes = 4;

// Counts halvings down to one pixel: a side of 8 has 4 levels (8, 4, 2, 1).
int levelsOf(int side) { return int(std::bit_width(unsigned(side))); }

// The sum over all levels of one face: a side of 4 takes 4 * (16 + 4 + 1) = 84 bytes.
std::size_t bytesOfFace(int side) {
    std::size_t bytes = 0;
    for (int level = 0; level < levelsOf(side); ++level)
        bytes += pixelBytes * std::size_t(side >> level) * (side >> level);
    return bytes;
}

Asset<stage::Material> cubeMaterial(const char* shader) {
    return stage::makeAsset<stage::Material>(stage::Shader::find(shader));
}

// Which level of the blurred chain is as soft as a surface that mirrors this level.
float levelToSample(int level, int side) {
    // The level must be 1 or more, or the shift would be negative. Where the level above has fewer
    // than 4 pixels a side, the answer is fixed.
    if (side >> (level - 1) < 4) return 7;
    const float wide = std::pow(float(level) / 6, 1.9f) * 2 * float(side);
    const int whole = stage::clamp(stage::toInt(std::floor(std::log2(wide))), -8, 8);
    // Between two powers of two the result rises in a straight line. With a side of 128, level 6
    // gives wide = 256, whole = 8 and so 7; level 3 gives wide of about 68.6, whole = 6 and so
    // about 5.07.
    const float low = std::exp2(float(whole));
    return float(whole - 1) + (wide - low) / low;
}

// The face goes through a flat temporary target of the level's own size, which is given back once
// its pixels have been copied out.
Bytes pixelsOf(const Asset<RenderTarget>& cube, int level, int face) {
    const int side = cube->width() >> level;
    const auto flat = RenderTarget::temporary({.width = side, .height = side});
    stage::CommandList list;
    list.copy(cube, {.level = level, .slice = face}, flat);
    list.execute();
    const auto read = stage::copyOf(flat);
    RenderTarget::giveBack(flat);
    const BytesView pixels = read->bytes(0);
    return {pixels.begin(), pixels.end()};
}

} // namespace

ReflectionProbeUtility::Cube ReflectionProbeUtility::makeCube(int side) {
    if (side < 1 || side > largestSide)
        throw stage::ArgumentError(stage::format("no probe has {0} pixels a side", side));
    const auto cube = stage::makeAsset<stage::Texture>(
        stage::TextureDescription{.width = side, .height = side, .levels = 0, .kind = stage::TextureKind::cube});
    cube->filter = stage::Filter::trilinear;
    return cube;
}

void ReflectionProbeUtility::BlurCubemap(const Cube& cube) {
    const int side = cube->width(), levels = levelsOf(side);
    const auto target = [&] {
        const auto made = stage::makeAsset<RenderTarget>(stage::RenderTargetDescription{
            .width = side, .height = side, .levels = levels, .kind = stage::TextureKind::cube});
        made->filter = stage::Filter::trilinear;
        return made;
    };
    const auto chain = target(), drawn = target(); // which cannot be read meanwhile
    const auto copy = cubeMaterial("Hidden/CubeCopy"), blur = cubeMaterial("Hidden/CubeBlur");
    const auto draw = [&](const auto& material, int level) {
        for (int face = 0; face < faces; ++face) stage::drawCubeFace(material, drawn, face, level);
    };
    stage::CommandList list;
    // The blur of the next level reads chain while it draws into drawn, so a finished level has to
    // be copied across first.
    const auto keep = [&](int level) {
        list.clear();
        for (int face = 0; face < faces; ++face)
            list.copy(drawn, {.level = level, .slice = face}, chain, {.level = level, .slice = face});
        list.execute();
    };
    copy->set("_MainTex", cube);
    draw(copy, 0);
    keep(0);

    // Each level softens the one above it.
    blur->set("_MainTex", stage::Asset<stage::Texture>(chain));
    for (int level = 1; level < levels; ++level) {
        blur->set("_Texel", 1 / float(side >> level));
        // The blur reads the level that keep has just filled, which is why the levels must be made
        // in rising order.
        blur->set("_Level", level - 1);
        draw(blur, level);
        keep(level);
    }
    copy->set("_MainTex", stage::Asset<stage::Texture>(chain));
    // The chain is complete and is only read from here on, so drawn can be used again. Level 0 of
    // the cube keeps the pixels it came with.
    for (int level = 1; level < levels; ++level) {
        copy->set("_Level", levelToSample(level, side));
        draw(copy, level);
        for (int face = 0; face < faces; ++face) cube->setBytes(pixelsOf(drawn, level, face), level, face);
    }
}

stage::Bytes ReflectionProbeUtility::ConvertToByte(const stage::Texture& cube) {
    const int side = cube.width();
    Bytes bytes;
    stage::append(bytes, std::int32_t(side));
    for (int face = 0; face < faces; ++face) {
        stage::append(bytes, std::int32_t(bytesOfFace(side)));
        for (int level = 0; level < levelsOf(side); ++level) {
            const BytesView pixels = cube.bytes(level, face);
            // Alpha moves to the front: the bytes 1 2 3 4 of a pixel are stored as 4 1 2 3.
            for (std::size_t i = 0; i < pixels.size(); i += pixelBytes)
                bytes.insert(bytes.end(), {pixels[i + 3], pixels[i], pixels[i + 1], pixels[i + 2]});
        }
    }
    return stage::compress(bytes, stage::Wrapping::none);
}

ReflectionProbeUtility::Cube ReflectionProbeUtility::ConvertFromByte(BytesView bytes) {
    stage::Decompressor packed(bytes, stage::Wrapping::none);
    const auto read = [&](std::span<std::uint8_t> block) {
        if (packed.read(block) < block.size()) throw stage::FormatError("the cube of a probe is cut off");
    };
    const auto readNumber = [&] {
        std::uint8_t number[4];
        read(number);
        return stage::ByteReader(number).read<std::int32_t>();
    };
    // Games bring these bytes: nothing is made before they can fill it.
    constexpr std::size_t mostPacked = 1032; // bytes in a packed one
    const int side = readNumber();
    // The range is tested first, so that bytesOfFace gets a side it can count with. A side of 2048
    // unpacks to 134217720 bytes, so fewer than 130055 packed ones are refused.
    if (side < 1 || side > largestSide || bytesOfFace(side) * faces / mostPacked > bytes.size())
        throw stage::FormatError(stage::format("the cube of a probe cannot have {0} pixels a side", side));
    const Cube cube = makeCube(side);
    Bytes pixels(bytesOfFace(side));
    for (int face = 0; face < faces; ++face) {
        if (readNumber() != std::int32_t(pixels.size()))
            throw stage::FormatError("the cube of a probe has a face of another size");
        read(pixels);
        // Undoes the order of ConvertToByte: 4 1 2 3 turns left by one into 1 2 3 4.
        for (std::size_t i = 0; i < pixels.size(); i += pixelBytes)
            std::rotate(&pixels[i], &pixels[i + 1], &pixels[i] + pixelBytes);
        stage::ByteReader reader(pixels);
        for (int level = 0; level < levelsOf(side); ++level) {
            const std::size_t edge = std::size_t(side >> level);
            cube->setBytes(reader.take(edge * edge * pixelBytes), level, face);
        }
    }
    // The levels are shown as they were stored. Without its copy this cube can't go to
    // ConvertToByte, and a bake replaces it.
    cube->apply(stage::Texture::LowerLevels::leave, stage::CpuCopy::drop);
    return cube;
}

} // namespace render_host
