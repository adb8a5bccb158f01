// Makes the engine's texture resources, for tests and demo worlds.
#pragma once
#include "native/engine/builders/parallel.h"
#include "native/engine/control.h"
#include "stage/core/maths.h"
#include <algorithm>
#include <memory>
#include <zlib.h>

namespace standin {

struct Texture {
    eTextureFormat format;
    unsigned width, height;
    std::vector<Bytes> levels; // the finest first; an image file is the only one
};

// A field of 4 x 4 pixels for each colour, row by row from the bottom. A square has coarser levels, too. Colours that
// can be seen through need a format of their own, and so does what is to go into texture arrays.
inline Texture painted(unsigned width, std::vector<stage::Color> colors, bool forArrays = false) {
    const unsigned height = unsigned(colors.size()) / width;
    const bool opaque =
        std::all_of(colors.begin(), colors.end(), [](const stage::Color& color) { return color.a >= 1; });
    Texture texture{forArrays ? eTextureFormat::kASTC_RGBA_4x4
                    : opaque  ? eTextureFormat::kDXT1
                              : eTextureFormat::kDXT5,
                    4 * width,
                    4 * height,
                    {}};
    const auto add = [&] {
        Bytes& blocks = texture.levels.emplace_back();
        for (const stage::Color& color : colors) {
            if (forArrays) {
                blocks.insert(blocks.end(), {0xFC, 0xFD, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF}); // all of one colour
                for (const float part : {color.r, color.g, color.b, color.a})
                    blocks.insert(blocks.end(), 2, std::uint8_t(part * 255 + 0.5f));
                continue;
            }
            const auto alpha = std::uint8_t(color.a * 255);
            if (!opaque) blocks.insert(blocks.end(), {alpha, alpha, 0, 0, 0, 0, 0, 0});
            const unsigned packed = unsigned(color.r * 31) << 11 | unsigned(color.g * 63) << 5 | unsigned(color.b * 31);
            const auto low = std::uint8_t(packed), high = std::uint8_t(packed >> 8);
            blocks.insert(blocks.end(), {low, high, low, high, 0, 0, 0, 0});
        }
    };
    add();
    if (width != height) return texture;
    for (; width > 1; width /= 2) {
        std::vector<stage::Color> coarser;
        for (unsigned y = 0; y < width; y += 2)
            for (unsigned x = 0; x < width; x += 2) {
                const stage::Color* const at = &colors[y * width + x];
                coarser.push_back((at[0] + at[1] + at[width] + at[width + 1]) * 0.25f);
            }
        colors = std::move(coarser);
        add();
    }
    add(), add(); // 2 x 2 pixels, and the last one
    return texture;
}

// Rows of bricks with joints between them, or tiles when the rows are not shifted.
inline Texture bricks(stage::Color brick, stage::Color joint, int width, int height, int shift,
                      bool forArrays = false) {
    constexpr int side = 32;
    std::vector<stage::Color> colors;
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            const int row = y / height, at = (x + row % 2 * shift) % side;
            const float shade = 0.88f + 0.04f * float((at / width * 5 + row * 3) % 4);
            colors.push_back(y % height && at % width ? brick * shade : joint);
        }
    return painted(side, std::move(colors), forArrays);
}

// From left to right.
inline Texture stripes(int count, stage::Color first, stage::Color second) {
    std::vector<stage::Color> colors;
    for (int i = 0; i < count; ++i) colors.push_back(i % 2 ? second : first);
    return painted(unsigned(count), std::move(colors));
}

// A square picture in full colours, as a PNG file, by what the function says of each pixel: its column, and its row from
// the bottom. It is not packed: that took longer than painting it.
template <class Look> Texture pictureOf(unsigned side, Look look) {
    const auto add = [](Bytes& to, std::uint32_t number) {
        for (const int shift : {24, 16, 8, 0}) to.push_back(std::uint8_t(number >> shift));
    };
    Bytes file{0x89, 'P', 'N', 'G', '\r', '\n', 0x1a, '\n'};
    const auto addChunk = [&](std::string_view name, const Bytes& content) {
        add(file, std::uint32_t(content.size()));
        const std::size_t start = file.size();
        file.insert(file.end(), name.begin(), name.end());
        file.insert(file.end(), content.begin(), content.end());
        add(file, std::uint32_t(crc32(0, &file[start], uInt(file.size() - start))));
    };
    Bytes head;
    add(head, side), add(head, side);
    head.insert(head.end(), {8, 6, 0, 0, 0}); // eight bits of red, green, blue and alpha
    const std::size_t length = 1 + 4 * side;
    Bytes rows(side * length);
    inParallel(side, [&](unsigned y) {
        std::uint8_t* to = &rows[(side - 1 - y) * length];
        *to++ = 0; // not filtered
        for (unsigned x = 0; x < side; ++x) {
            const auto [r, g, b, a] = look(x, y);
            for (const float part : {r, g, b, a}) *to++ = std::uint8_t(stage::clamp(part, 0, 1) * 255 + 0.5f);
        }
    });
    uLongf size = compressBound(uLong(rows.size()));
    Bytes stored(size);
    compress2(stored.data(), &size, rows.data(), uLong(rows.size()), Z_NO_COMPRESSION);
    stored.resize(size);
    addChunk("IHDR", head), addChunk("IDAT", stored), addChunk("IEND", {});
    return {eTextureFormat::kPNG, side, side, {std::move(file)}};
}

// Row by row from the bottom.
inline Texture picture(unsigned side, const std::vector<stage::Color>& colors) {
    return pictureOf(side, [&](unsigned x, unsigned y) { return colors[y * side + x]; });
}

// By what the function says of each place: from -1 to 1, right and up from the middle.
template <class Look> Texture drawn(unsigned side, Look look) {
    const auto from = [side](unsigned pixel) { return (float(pixel) + 0.5f) * 2 / float(side) - 1; };
    return pictureOf(side, [&](unsigned x, unsigned y) { return look(from(x), from(y)); });
}

// Its other members, such as those that say how it is sampled, are set as of any object.
inline void* createTexture(Control& engine, const Texture& content) {
    const bool isFile = content.format <= eTextureFormat::kRGBA || content.format == eTextureFormat::kJPG ||
                        content.format == eTextureFormat::kPNG;
    void* const texture = engine.create(kType_sBaseTextureResource);
    engine.set(texture, "isReady", true);
    engine.set(texture, "platformId", -1);
    engine.set(texture, "isSRGB", true);
    engine.set(texture, "hasData", true);
    engine.set(texture, "hasPreferredData", true);
    engine.set(texture, "hasGPUCompressedData", !isFile);
    engine.set(texture, "preferredFormat", content.format);
    engine.set(texture, "preferredCompressedFormat", content.format);
    engine.set(texture, "textureWidth", content.width);
    engine.set(texture, "textureHeight", content.height);
    engine.set(texture, "mipCount", content.levels.size());

    const auto held = std::make_shared<const std::vector<Bytes>>(content.levels);
    const auto sizeFrom = [held](std::size_t first) {
        std::size_t size = 0;
        for (; first < held->size(); ++first) size += (*held)[first].size();
        return size;
    };
    engine.set(texture, heldBytes, sizeFrom(0));
    engine.set(texture, "getTextureExtractSizeForMirel",
               [sizeFrom](const Arguments& arguments) { return sizeFrom(arguments[0].as<std::size_t>()); });
    engine.set(texture, "extractTextureDataForMirel", [held, sizeFrom](const Arguments& arguments) {
        const auto first = arguments[2].as<std::size_t>(), size = sizeFrom(first);
        if (!size || size != arguments[1].as<std::size_t>()) return false;
        auto* to = static_cast<std::uint8_t*>(arguments[0].as<void*>());
        for (std::size_t level = first; level < held->size(); ++level) to = std::ranges::copy((*held)[level], to).out;
        return true;
    });
    return texture;
}

} // namespace standin
