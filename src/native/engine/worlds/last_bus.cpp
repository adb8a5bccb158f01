// A bus leaves the lane with the player, for another game. On the way he sees it drive through the night.
#include "native/engine/builders/sky.h"
#include "native/engine/object.h"
#include "native/engine/worlds/worlds.h"

namespace standin {
namespace {

// Width and height of the picture in pixels. paint() depends on it too: a unit of distance is side
// / 2 = 512 pixels, so edges stay one pixel soft if this changes.
constexpr unsigned side = 1024;

// A picture is painted from back to front, each shape by the distance to its edge. From its middle it reaches one unit
// up, down and to both sides, of which a phone shows about half one way.
struct Spot {
    Vector2 at;
    Color color;

    // A distance is below 0 inside a shape. The share of the new color falls from 1 at half a
    // pixel inside, by 0.5 on the edge itself, to 0 at half a pixel outside, which smooths the
    // edge.
    void paint(float distance, Color over, float opacity = 1) {
        color = lerp(color, over, stage::clamp(0.5f - distance * side / 2, 0, 1) * opacity);
    }
    // Here half is half the size with the rounding included, so corner must not exceed either side
    // of it. The first term counts outside the box, the second inside. With half {0.38, 0.15} and
    // corner 0.05, a point 0.48 right of the middle has out = {0.15, -0.1}, so its distance is
    // 0.15 - 0.05 = 0.1.
    float toBox(Vector2 middle, Vector2 half, float corner) const {
        const Vector2 out{std::abs(at.x - middle.x) - half.x + corner, std::abs(at.y - middle.y) - half.y + corner};
        return std::hypot(std::max(out.x, 0.f), std::max(out.y, 0.f)) + std::min(std::max(out.x, out.y), 0.f) - corner;
    }
    float toDisc(Vector2 middle, float radius) const { return std::hypot(at.x - middle.x, at.y - middle.y) - radius; }
};

void paintLand(Spot& spot) {
    constexpr float road = -0.2f;
    const auto [x, y] = spot.at;
    // The root lets the sky change fastest just above the horizon at -0.2; it is fully dark from
    // about y = 0.56. Without the max, the root of a negative number would spoil the pixels below
    // the horizon.
    spot.color = lerp(rgb(0xd98d86), rgb(0x1d2747), stage::clamp(std::sqrt(std::max(y + 0.2f, 0.f)) * 1.15f, 0, 1));
    // Each cell, 1/18 wide, holds at most one star. The values come from the cell and not from the
    // pixel, so that all pixels of a cell agree about its star.
    const Vector2 cell{std::floor(x * 18), std::floor(y * 18)};
    const auto any = [&](float kind) { return noise(cell.x + kind * 31, cell.y + kind * 17); };
    // While noise() stays from 0 to 1, a star keeps 0.1 / 18 = 0.0056 from the border of its cell.
    // That is more than the largest radius, 0.003, so no star is cut off there.
    const Vector2 star{(cell.x + 0.1f + 0.8f * any(1)) / 18, (cell.y + 0.1f + 0.8f * any(2)) / 18};
    if (any(0) > 0.4f)
        spot.paint(spot.toDisc(star, 0.001f + 0.002f * any(3)), rgb(0xfff3d6), stage::clamp(y * 3, 0, 1));
    // The larger of one distance and the negated other one leaves what is in the first disc but
    // not in the second: a crescent.
    const float moon = std::max(spot.toDisc({0.27f, 0.36f}, 0.075f), -spot.toDisc({0.305f, 0.385f}, 0.068f));
    spot.paint(moon, rgb(0xffeec2));
    spot.paint(y - 0.09f * std::sin(x * 4 + 1) - 0.02f, rgb(0x59527c));
    spot.paint(y + 0.06f - 0.05f * std::sin(x * 6.5f + 3), rgb(0x3a3a60));
    spot.paint(y - road, rgb(0x23253c));
    // Each 0.2 of the road has a dash of 0.1. Adding 2 keeps fmod() away from negative numbers,
    // which would shift the dashes left of the middle.
    const float dash = std::abs(std::fmod(x + 2, 0.2f) - 0.1f) - 0.05f;
    spot.paint(std::max(dash, std::abs(y - road + 0.13f) - 0.006f), rgb(0xcfc6c0));
    spot.paint(y + 0.47f - 0.02f * std::sin(x * 5), rgb(0x2f3f4c));
    spot.paint(y + 0.68f - 0.05f * std::sin(x * 3 + 2), rgb(0x26333f));
}

void paintBus(Spot& spot) {
    constexpr Color red = rgb(0xc4533f), cream = rgb(0xf6e3c0), light = rgb(0xffcf7a), tyre = rgb(0x14151f);
    const auto [x, y] = spot.at;
    const float ahead = x - 0.37f; // the lamps shine there
    // The beam widens and sinks with its way and has faded out at 1 / 1.7 = 0.59 ahead, just
    // before the edge of the picture.
    if (ahead > 0)
        spot.paint(std::abs(y + 0.13f + ahead * 0.12f) - 0.015f - ahead * 0.22f, light,
                   0.5f * stage::clamp(1 - ahead * 1.7f, 0, 1));
    spot.paint(spot.toBox({0, -0.215f}, {0.4f, 0.012f}, 0.01f), tyre, 0.6f);
    spot.paint(spot.toBox({0, -0.03f}, {0.38f, 0.15f}, 0.05f), red);
    spot.paint(spot.toBox({0, -0.085f}, {0.38f, 0.012f}, 0), cream);
    spot.paint(spot.toBox({0, 0.112f}, {0.33f, 0.008f}, 0.008f), cream);
    for (int window = 0; window < 5; ++window)
        spot.paint(spot.toBox({-0.29f + 0.125f * float(window), 0.02f}, {0.052f, 0.058f}, 0.014f), light);
    spot.paint(spot.toBox({0.332f, 0.005f}, {0.034f, 0.073f}, 0.014f), lerp(light, cream, 0.5f));
    // These are the middles of the second and the fourth window: -0.29 + 0.125 and -0.29 + 3 *
    // 0.125.
    for (const float rider : {-0.165f, 0.085f}) { // one has a red hat, and waited in the lane
        const bool hat = rider > 0;
        // The second distance cuts the disc off at y = -0.038, the lower edge of the windows, so
        // that nobody's body shows on the red wall.
        const float shoulders = std::max(spot.toDisc({rider, -0.058f}, 0.036f), -0.038f - y);
        spot.paint(shoulders, hat ? rgb(0x3f6f8a) : rgb(0x5a4450));
        spot.paint(spot.toDisc({rider, 0.002f}, 0.02f), rgb(0xb9805f));
        if (hat) spot.paint(spot.toBox({rider, 0.021f}, {0.021f, 0.007f}, 0.003f), red);
    }
    spot.paint(spot.toDisc({0.365f, -0.13f}, 0.016f), rgb(0xfff6dd));
    for (const float wheel : {-0.23f, 0.24f}) {
        spot.paint(spot.toDisc({wheel, -0.17f}, 0.058f), tyre);
        spot.paint(spot.toDisc({wheel, -0.17f}, 0.024f), rgb(0x8f93a6));
    }
}

Texture ride() {
    std::vector<Color> colors;
    for (unsigned i = 0; i < side * side; ++i) {
        // Takes the middle of a pixel to the range from -1 to 1. As y grows upwards, the first row
        // of colors is the lowest one.
        const auto along = [](unsigned pixel) { return (float(pixel) + 0.5f) / side * 2 - 1; };
        Spot spot{{along(i % side), along(i / side)}, {}};
        paintLand(spot);
        paintBus(spot);
        colors.push_back(spot.color);
    }
    return picture(side, colors);
}

} // namespace

// Paints the picture and hands it over before it asks for the journey. For the game "fair" the
// names become "fair-map", "fair-common" and "ride-to-fair".
void takeBus(World& world, std::string game) {
    Control& engine = world.engine();
    void* const texture = createTexture(engine, ride());
    engine.callbacks().sMirelRenderApi.createTeleportTexture(renderApi(engine), texture);
    // Only after the call above has had the texture; nothing below uses it.
    engine.destroy(texture);
    // From here on ride is this string and hides the function, so ride() has to be called before.
    // The strings are named variables because the call below gets bare pointers into them.
    const std::string map = game + "-map", common = game + "-common", ride = "ride-to-" + game;
    engine.callbacks().ssMirelApi.prepareTeleporting(hostApi(), game.c_str(), map.c_str(), common.c_str(), "",
                                                     ride.c_str());
}

} // namespace standin
