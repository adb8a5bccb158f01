#include "stage/graphics/image_codec.h"
#include "stage/core/error.h"
#include "stage/graphics/texture.h"
#include <csetjmp>
#include <cstdio> // jpeglib.h needs it

#include <jerror.h>
#include <jpeglib.h>
#include <png.h>

namespace stage {
namespace {

struct Image {
    int width = 0, height = 0;
    std::vector<ByteColor> pixels;
};

// Asked before any memory is taken for it.
bool sound(std::uint32_t width, std::uint32_t height) {
    return width && height && std::max(width, height) <= longestPicture;
}

bool readPng(BytesView file, Image& image) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&png, file.data(), file.size())) return false;
    png.format = PNG_FORMAT_RGBA;
    png.flags |= PNG_IMAGE_FLAG_16BIT_sRGB; // as light as 8 bits, unless the file says otherwise
    bool read = sound(png.width, png.height);
    if (read) {
        image = {int(png.width), int(png.height), std::vector<ByteColor>(std::size_t(png.width) * png.height)};
        // Rows go upwards in memory: a negative stride turns them.
        read = png_image_finish_read(&png, nullptr, image.pixels.data(), -int(png.width) * 4, nullptr);
    }
    png_image_free(&png);
    return read;
}

// The library's own answer to an error is the program's end. Between the jump and its target lies C alone.
struct JpegErrors : jpeg_error_mgr {
    std::jmp_buf failed;
    bool ended = false;

    JpegErrors() : jpeg_error_mgr() {
        jpeg_std_error(this);
        error_exit = fail;
        // Where a file ends the library goes on as if there were an end mark. That alone may be missing.
        emit_message = [](j_common_ptr jpeg, int) {
            auto& errors = *static_cast<JpegErrors*>(jpeg->err);
            if (errors.msg_code == JWRN_JPEG_EOF) errors.ended = true;
            if (errors.msg_code == JWRN_HIT_MARKER && errors.ended) fail(jpeg);
        };
    }
    // Each scan goes over the whole picture, and may take but a few bytes of the file. Usual are ten.
    static void limitScans(j_common_ptr jpeg) {
        if (reinterpret_cast<j_decompress_ptr>(jpeg)->input_scan_number > 100) fail(jpeg);
    }
    static void fail(j_common_ptr jpeg) { std::longjmp(static_cast<JpegErrors*>(jpeg->err)->failed, 1); }
};

bool readJpeg(BytesView file, Image& image) {
    JpegErrors errors;
    jpeg_decompress_struct jpeg{};
    jpeg.err = &errors;
    jpeg_progress_mgr progress{};
    progress.progress_monitor = JpegErrors::limitScans;
    if (setjmp(errors.failed)) {
        jpeg_destroy_decompress(&jpeg);
        return false;
    }
    jpeg_create_decompress(&jpeg);
    jpeg.progress = &progress;
    jpeg_mem_src(&jpeg, file.data(), file.size());
    jpeg_read_header(&jpeg, true);
    if (!sound(jpeg.image_width, jpeg.image_height)) errors.fail(reinterpret_cast<j_common_ptr>(&jpeg));
    const bool forPrint = jpeg.num_components == 4;
    jpeg.out_color_space = forPrint ? JCS_CMYK : JCS_EXT_RGBA;
    jpeg_start_decompress(&jpeg);
    // Some get finer scan by scan. What the last ones would add is known, so that they are missed, too.
    const int* const missing = errors.ended && jpeg.coef_bits ? jpeg.coef_bits[0] : nullptr;
    if (missing && std::any_of(missing, missing + jpeg.num_components * DCTSIZE2, [](int bits) { return bits > 0; }))
        errors.fail(reinterpret_cast<j_common_ptr>(&jpeg));
    image = {int(jpeg.output_width), int(jpeg.output_height), {}};
    image.pixels.resize(std::size_t(image.width) * image.height);
    while (jpeg.output_scanline < jpeg.output_height) {
        auto* row = reinterpret_cast<JSAMPROW>(&image.pixels[(image.height - 1 - jpeg.output_scanline) * image.width]);
        jpeg_read_scanlines(&jpeg, &row, 1);
    }
    jpeg_destroy_decompress(&jpeg);
    // What is stored of each ink is the light that it leaves.
    if (forPrint)
        for (ByteColor& color : image.pixels) {
            const auto lit = [black = color.a](int ink) { return std::uint8_t(ink * black / 255); };
            color = {lit(color.r), lit(color.g), lit(color.b), 255};
        }
    return true;
}

// Each pixel becomes the mean of those in whose place it stands. The clearer one is, the less its colour counts.
Image scaledDown(const Image& image, int longestSide) {
    const int longest = std::max(image.width, image.height);
    const auto scaled = [=](int side) { return std::max(1, side * longestSide / longest); };
    Image small{scaled(image.width), scaled(image.height), {}};
    for (int y = 0; y < small.height; ++y)
        for (int x = 0; x < small.width; ++x) {
            Color sum = Color::clear;
            float count = 0;
            for (int v = y * image.height / small.height; v < (y + 1) * image.height / small.height; ++v)
                for (int u = x * image.width / small.width; u < (x + 1) * image.width / small.width; ++u, ++count) {
                    const ByteColor& color = image.pixels[std::size_t(v * image.width + u)];
                    const float weight = float(color.a) + 0.001f; // where all are clear, their colours count alike
                    sum += Color{float(color.r), float(color.g), float(color.b), 1} * weight;
                }
            const auto mean = [](float sum, float count) { return std::uint8_t(sum / count + 0.5f); };
            small.pixels.push_back({mean(sum.r, sum.a), mean(sum.g, sum.a), mean(sum.b, sum.a), mean(sum.a, count)});
        }
    return small;
}

} // namespace

bool loadImage(Texture& texture, BytesView file, int longestSide) {
    Image image;
    if (!readPng(file, image) && !readJpeg(file, image)) return false;
    if (std::max(image.width, image.height) > longestSide) image = scaledDown(image, longestSide);
    TextureDescription description = texture.description();
    description.width = image.width;
    description.height = image.height;
    description.format = TextureFormat::RGBA32;
    description.levels = description.levels > 1 ? 0 : 1;
    description.kind = TextureKind::flat;
    texture.reset(description);
    texture.setPixels(image.pixels);
    texture.apply();
    return true;
}

Bytes toPng(const Texture& texture) {
    const void* pixels = texture.bytes(0).data();
    std::vector<ByteColor> converted;
    if (texture.format() != TextureFormat::RGBA32) {
        const auto byte = [](float channel) { return std::uint8_t(clamp(channel, 0, 1) * 255 + 0.5f); };
        for (const Color& color : texture.pixels())
            converted.push_back({byte(color.r), byte(color.g), byte(color.b), byte(color.a)});
        pixels = converted.data();
    }

    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    png.width = texture.width();
    png.height = texture.height();
    png.format = PNG_FORMAT_RGBA;
    const int stride = -texture.width() * 4;
    png_alloc_size_t size = 0;
    if (!png_image_write_to_memory(&png, nullptr, &size, 0, pixels, stride, nullptr))
        throw Error(std::string("no PNG picture: ") + png.message);
    Bytes file(size);
    if (!png_image_write_to_memory(&png, file.data(), &size, 0, pixels, stride, nullptr))
        throw Error(std::string("no PNG picture: ") + png.message);
    file.resize(size);
    return file;
}

} // namespace stage
