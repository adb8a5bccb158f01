/*
 * Computes a portrait pixel by pixel from a number and a hair style, and returns it as a PNG.
 * `drawPortrait` asks `colorAt` for each point, which lays shapes over one another with a `Brush`;
 * `ellipse` tells how far the point is from each shape. The order of painting is the depth, so
 * later shapes cover earlier ones. Nothing is random: the same number and style give the same
 * face.
 */
#include "client/demo/portrait.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/texture.h"

namespace client {

using stage::Color;
using stage::Vector2;

namespace {

constexpr int side = 160; // pixels

constexpr Color skins[] = {{1, 0.84f, 0.7f}, {0.93f, 0.7f, 0.52f}, {0.76f, 0.52f, 0.36f}, {0.5f, 0.32f, 0.22f}};
constexpr Color hairs[] = {{0.13f, 0.1f, 0.1f}, {0.36f, 0.2f, 0.12f}, {0.78f, 0.52f, 0.22f}, {0.62f, 0.24f, 0.14f}};
constexpr Color shirts[] = {{0.95f, 0.35f, 0.33f}, {0.2f, 0.5f, 0.9f},    {0.98f, 0.75f, 0.2f}, {0.25f, 0.7f, 0.5f},
                            {0.55f, 0.4f, 0.85f},  {0.96f, 0.96f, 0.98f}, {0.15f, 0.2f, 0.35f}};
constexpr Color grounds[] = {{0.6f, 0.82f, 0.98f}, {1, 0.8f, 0.62f},     {0.72f, 0.9f, 0.72f},
                             {0.98f, 0.7f, 0.74f}, {0.8f, 0.74f, 0.98f}, {0.99f, 0.88f, 0.52f}};

// The remainder keeps every number inside the table, whatever its size.
template <std::size_t count> const Color& pick(const Color (&colors)[count], int number) {
    return colors[std::size_t(number) % count];
}

// How far a point lies outside, as a part of the picture's side.
float ellipse(Vector2 p, Vector2 center, Vector2 radius) {
    // Negative inside, 0 on the edge. It is exact on a circle and an estimate elsewhere; the
    // centre gives minus the smaller radius.
    return (length((p - center) / radius) - 1) * std::min(radius.x, radius.y);
}

struct Brush {
    Color color;
    void paint(float outside, const Color& with, float strength = 1) {
        // Softens edges over one pixel: full colour from half a pixel inside, half on the edge,
        // none from half a pixel outside.
        color = lerp(color, with, stage::clamp(0.5f - outside * side, 0, 1) * strength);
    }
};

// The middle of the picture is at (0, 0).
Color colorAt(Vector2 p, int number, Hair style) {
    // Different factors keep the colours from changing in step. Number 4 gives 28 / 3 = 9, so skin
    // 1, then hair 10 % 4 = 2 and shirt 4.
    const Color &skin = pick(skins, number * 7 / 3), &hair = pick(hairs, number * 5 / 2), &shirt = pick(shirts, number);
    const Color dark{0.16f, 0.12f, 0.14f};
    // With x folded over, one ellipse paints both the left and the right part.
    const Vector2 mirrored{std::abs(p.x), p.y};
    const bool hangs = style == Hair::flowing || style == Hair::bob;

    Brush brush{lerp(pick(grounds, number + number / 6), Color::white, 0.25f + p.y * 0.5f)};
    // Hanging hair comes before shirt, neck and head, so that it falls behind them.
    if (hangs)
        brush.paint(ellipse(p, {0, style == Hair::bob ? 0.02f : -0.1f}, {0.27f, style == Hair::bob ? 0.25f : 0.36f}),
                    hair);
    if (style == Hair::bun) brush.paint(ellipse(p, {0, 0.31f}, {0.1f, 0.09f}), hair);
    if (style == Hair::curly)
        for (const Vector2 curl : {Vector2{0, 0.25f}, {0.12f, 0.22f}, {0.2f, 0.13f}, {0.23f, 0.02f}, {0.2f, -0.08f}})
            brush.paint(ellipse(mirrored, curl, {0.09f, 0.09f}), hair);
    brush.paint(ellipse(p, {0, -0.52f}, {0.37f, 0.28f}), shirt);
    brush.paint(ellipse(p, {0, -0.25f}, {0.085f, 0.1f}), lerp(skin, dark, 0.15f));
    brush.paint(ellipse(mirrored, {0.19f, 0}, {0.035f, 0.045f}), lerp(skin, dark, 0.08f));

    const float head = ellipse(p, {0, 0.02f}, {0.19f, 0.22f});
    brush.paint(head, skin);
    // The largest distance means the overlap, a negated one the outside: the beard is in the first
    // ellipse, outside the second and below the middle.
    if (style == Hair::beard)
        brush.paint(std::max({ellipse(p, {0, -0.05f}, {0.2f, 0.19f}), -ellipse(p, {0, 0.06f}, {0.17f, 0.14f}), p.y}),
                    hair);
    brush.paint(ellipse(mirrored, {0.11f, -0.05f}, {0.035f, 0.025f}), {0.95f, 0.4f, 0.4f}, 0.3f);
    brush.paint(ellipse(mirrored, {0.072f, 0.015f}, {0.019f, 0.024f}), dark);
    brush.paint(ellipse(mirrored, {0.066f, 0.023f}, {0.006f, 0.006f}), Color::white);
    // The absolute distance turns the ellipse into a ring, and the second term keeps only its part
    // below -0.062, which makes a smile.
    brush.paint(std::max(std::abs(ellipse(p, {0, -0.05f}, {0.06f, 0.05f})) - 0.007f, p.y + 0.062f), dark);
    // The smaller distance joins two shapes, here the rims and the bar between them. Numbers 3, 8
    // and 13 wear them.
    if (number % 5 == 3) // glasses
        brush.paint(std::min(std::abs(ellipse(mirrored, {0.075f, 0.012f}, {0.058f, 0.054f})) - 0.006f,
                             std::max(mirrored.x - 0.02f, std::abs(p.y - 0.02f) - 0.006f)),
                    dark);

    // What grows over the forehead.
    const float parting = number % 2 ? 0.07f : -0.07f;
    const float crown = ellipse(p, {0, 0.05f}, {0.215f, 0.225f});
    // Hair fills the crown except for an ellipse moved to one side, so odd and even numbers are
    // parted differently.
    brush.paint(std::max(crown, -ellipse(p, {parting, -0.06f}, {0.235f, 0.2f})), hair);
    if (style == Hair::cap) {
        // The cap covers the hair from 0.11 upwards; its peak is painted after it and reaches
        // further to one side.
        brush.paint(std::max(ellipse(p, {0, 0.08f}, {0.225f, 0.225f}), 0.11f - p.y), shirt);
        brush.paint(ellipse(p, {0.06f, 0.11f}, {0.25f, 0.028f}), lerp(shirt, dark, 0.25f));
    }
    brush.color.a = 1;
    return brush.color;
}

} // namespace

stage::Bytes drawPortrait(int number, Hair hair) {
    stage::Texture picture(side, side);
    std::vector<Color> pixels;
    // Points are taken at the middle of pixels, so x runs evenly from -0.496875 to 0.496875 and
    // the mirrored halves match.
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x)
            pixels.push_back(
                colorAt(Vector2{float(x) + 0.5f, float(y) + 0.5f} / side - Vector2{0.5f, 0.5f}, number, hair));
    picture.setPixels(pixels);
    return stage::toPng(picture);
}

} // namespace client
