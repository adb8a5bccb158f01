#include "stage/ui/distance_field.h"
#include <algorithm>
#include <cmath>
#include <vector>

namespace stage {
namespace {

constexpr int finer = finerThanField;
constexpr float edge = 127.5f; // of a letter, in grey

// How far some places on a row or column lie from the nearest edge along it.
template <class GreyAt>
void findNearest(int length, GreyAt greyAt, int first, int count, float* distances, int stride) {
    float last = -infinity;
    int i = 0;
    const auto goTo = [&](float next) {
        for (; i < count; ++i) {
            const float place = float(first + i * finer);
            if (place > next) break;
            distances[i * stride] = std::min(place - last, next - place);
        }
        last = next;
    };
    int before = 0;
    for (int at = 0; at <= length; ++at) {
        const int grey = at < length ? greyAt(at) : 0;
        if ((before > edge) != (grey > edge)) goTo(float(at - 1) + (edge - float(before)) / float(grey - before));
        before = grey;
    }
    goTo(infinity);
}

} // namespace

// The nearest edge is first looked for along the rows, and then, from what was found there, among the rows. Where an
// edge lies nearly along them, it is the columns that cross it.
GlyphPicture distanceField(const GlyphPicture& picture, float reach) {
    const int margin = int(std::ceil(reach));
    const auto start = [=](int at) { return int(std::floor(float(at) / finer)) - margin; };
    const auto end = [=](int at) { return int(std::ceil(float(at) / finer)) + margin; };
    const int left = start(picture.left), bottom = start(picture.bottom);
    const int width = end(picture.left + picture.width) - left, height = end(picture.bottom + picture.height) - bottom;
    GlyphPicture field{width, height, left, bottom, Bytes(std::size_t(width) * height)};

    // In the picture: the middle of the field's first pixel.
    const int firstX = left * finer + finer / 2 - picture.left, firstY = bottom * finer + finer / 2 - picture.bottom;
    const auto greyAt = [&](int x, int y) {
        const bool inside = x >= 0 && x < picture.width && y >= 0 && y < picture.height;
        return inside ? picture.pixels[std::size_t(y) * picture.width + x] : 0;
    };
    std::vector<float> alongRow(std::size_t(width) * picture.height), alongColumn(std::size_t(width) * height);
    for (int y = 0; y < picture.height; ++y)
        findNearest(
            picture.width, [&](int x) { return greyAt(x, y); }, firstX, width, &alongRow[std::size_t(y) * width], 1);
    for (int x = 0; x < width; ++x)
        findNearest(
            picture.height, [&](int y) { return greyAt(firstX + x * finer, y); }, firstY, height, &alongColumn[x],
            width);

    for (float& distance : alongRow) distance *= distance;
    std::vector<float> nearest(width); // squared
    for (int row = 0; row < height; ++row) {
        const int y = firstY + row * finer, far = margin * finer;
        for (int x = 0; x < width; ++x) nearest[x] = alongColumn[row * width + x] * alongColumn[row * width + x];
        for (int other = std::max(y - far, 0); other <= std::min(y + far, picture.height - 1); ++other) {
            const float* const found = &alongRow[std::size_t(other) * width];
            const float away = float((other - y) * (other - y));
            for (int x = 0; x < width; ++x) nearest[x] = std::min(nearest[x], found[x] + away);
        }
        for (int x = 0; x < width; ++x) {
            const float distance = std::min(std::sqrt(nearest[x]) / (finer * 2 * reach), 0.5f);
            const bool inside = greyAt(firstX + x * finer, y) > edge;
            field.pixels[row * width + x] = std::uint8_t((inside ? 0.5f + distance : 0.5f - distance) * 255 + 0.5f);
        }
    }
    return field;
}

} // namespace stage
