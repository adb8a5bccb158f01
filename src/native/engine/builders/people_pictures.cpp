// What is painted on people: faces, and the cloth of what they wear.
#include "native/engine/builders/people_body.h"
#include "native/engine/builders/sky.h"

namespace standin {
namespace {

using stage::lerp;

// Turns places from -1 to 1 into 0 to 1, with y upwards; the numbers in the pictures below are
// such shares of the side.
Texture paintedBy(unsigned side, auto colorAt) {
    return drawn(side, [&](float right, float up) { return colorAt(Vector2{right + 1, up + 1} / 2); });
}

// 1 inside, 0 outside, with a soft edge of so many parts of the picture.
float inside(float distance, float soft = 0.003f) { return stage::clamp(0.5f - distance / soft, 0, 1); }
// Roughly the distance to the edge, below 0 inside. Scaling by the shorter half brings it to parts
// of the picture, as inside expects: the middle of an oval 0.04 by 0.056 gives -0.04.
float oval(Vector2 from, Vector2 half) { return (length(from / half) - 1) * std::min(half.x, half.y); }

// Lays one colour on another by share; the alpha of over is not used. Dividing by the new alpha
// keeps soft edges on an empty ground in the full colour instead of darkening them, and where
// nothing is painted it is skipped, as it would be 0 / 0.
Color laid(Color under, Color over, float share) {
    const float alpha = share + under.a * (1 - share);
    const Color mixed = alpha > 0 ? (over * share + under * (under.a * (1 - share))) / alpha : over;
    return {mixed.r, mixed.g, mixed.b, alpha};
}

// The brows use eyeAcross too, but have a height of their own, 0.578: whoever moves the eyes up
// has to move that as well.
constexpr float eyeAcross = 0.125f, eyeHeight = 0.475f;

} // namespace

// Large and dark, with light in them. Below the chin, where nobody looks, they are closed.
Texture eyes(Color iris) {
    return paintedBy(512, [=](Vector2 at) {
        Color color{0, 0, 0, 0};
        const Vector2 half{0.04f, 0.056f};
        // Folds the face in the middle, so both eyes are painted as one; x grows outwards from the
        // eye's centre.
        const Vector2 from{std::abs(at.x - 0.5f) - eyeAcross, at.y - eyeHeight};
        // Undoes the fold for the lights: the larger one sits at x 0.013 in the left eye and
        // -0.013 in the right, which is to the left in both.
        const float left = at.x < 0.5f ? -1 : 1; // the light comes from one side for both
        color = laid(color, rgb(0x2a1c1c), inside(oval(from, half)));
        // 0 from 0.02 above the centre, 1 from 0.04 below it: the iris goes from dark at the top
        // to bright at the bottom.
        const float low = stage::clamp((0.02f - from.y) / 0.06f, 0, 1);
        color =
            laid(color, lerp(iris * 0.45f, iris * 1.25f, low), inside(oval(from - Vector2{0, -0.006f}, half * 0.78f)));
        color = laid(color, rgb(0x140e12), inside(oval(from - Vector2{0, 0.002f}, half * 0.46f)));
        color = laid(color, Color::white, inside(oval(from - Vector2{-0.013f * left, 0.022f}, {0.0125f, 0.0145f})));
        color = laid(color, Color::white * 0.96f,
                     0.75f * inside(oval(from - Vector2{0.014f * left, -0.022f}, {0.006f, 0.007f})));
        // The upper lid.
        const float lid = std::abs(length((from - Vector2{0, -0.012f}) / Vector2{0.05f, 0.074f}) - 1) * 0.05f - 0.0045f;
        // The lid is a ring around the eye, cut off below 0.018 so that just its upper arc
        // remains.
        color = laid(color, rgb(0x2a1c1c), from.y > 0.018f ? inside(lid) : 0);
        // Moves the origin to height 0.09 of the picture, where the closed eye is a line that
        // curves up at both ends.
        const Vector2 closed = from + Vector2{0, eyeHeight - 0.09f};
        const float lash = std::abs(closed.y + 0.012f - closed.x * closed.x * 9) - 0.005f;
        return laid(color, rgb(0x2a1c1c), std::abs(closed.x) < 0.042f ? inside(lash) : 0);
    });
}

Texture brows(bool old) {
    return paintedBy(256, [=](Vector2 at) {
        // The centre line is an arch that falls a little more towards the temple, as x grows
        // outwards.
        const float x = std::abs(at.x - 0.5f) - eyeAcross - 0.004f, y = at.y - 0.578f + x * x * 5 + x * 0.08f;
        // Full thickness at the inner end, half of it at the outer one.
        const float thick = (old ? 0.014f : 0.0095f) * (1 - 0.5f * stage::clamp((x + 0.05f) / 0.1f, 0, 1));
        return Color{1, 1, 1, std::abs(x) < 0.05f ? inside(std::abs(y) - thick, 0.006f) : 0};
    });
}

Texture mouth(bool laughs) {
    return paintedBy(512, [=](Vector2 at) {
        const float x = at.x - 0.5f, y = at.y - 0.345f;
        Color color{0, 0, 0, 0};
        const float smile = x * x * 5.5f;
        if (!laughs) {
            // The larger of two distances is inside where both are: near the curve and within
            // 0.058 of the middle.
            const float line = std::max(std::abs(y - smile + 0.006f) - 0.0048f, std::abs(x) - 0.058f);
            return laid(color, rgb(0x8c4038), inside(line));
        }
        const float wide = std::max(0.f, 1 - x * x / (0.062f * 0.062f));
        // Between an upper edge and a lower one that hangs 0.05 beneath it in the middle and meets
        // it at the corners.
        const float open = std::max(y - 0.012f - smile * 0.6f, -(y - 0.012f + 0.05f * std::sqrt(wide) - smile * 0.6f));
        // Beyond the corners both edges are the same line, and the soft edge would still paint it
        // at half strength; the check stops that.
        const float shape = wide > 0 ? inside(open) : 0;
        color = laid(color, rgb(0x7a2a2c), shape);
        // Multiplied by shape, so that nothing sticks out of the mouth; the same holds for the
        // white strip along its top.
        color = laid(color, rgb(0xe07a74), shape * inside(oval({x, y + 0.036f}, {0.034f, 0.018f})));
        return laid(color, rgb(0xfffaf2), shape * inside(-(y - 0.0f - smile * 0.6f)));
    });
}

Texture cheeks() {
    return paintedBy(128, [](Vector2 at) {
        // 0.07 to the sides but 0.056 up and down. The squared falloff fades to nothing at the rim
        // without a visible edge.
        const float away = length(Vector2{std::abs(at.x - 0.5f) - 0.205f, (at.y - 0.392f) * 1.25f}) / 0.07f;
        return Color{1, 1, 1, away < 1 ? (1 - away * away) * (1 - away * away) : 0};
    });
}

// ---- Clothes

Texture skinMap() {
    // The same rectangle in which clothesOf returns the skin colour; change both together.
    return paintedBy(
        64, [](Vector2 at) { return at.y < 0.25f && at.x >= 0.25f && at.x < 0.5f ? Color::white : Color::black; });
}

Texture clothesOf(const PersonLook& look) {
    const auto knitted = [](Color color, float u, float v) { // stitches in columns
        // stitch stays between -1 and 1, so the wool darkens to 0.93 of its colour at most and
        // never gets brighter.
        const float stitch = std::sin(u * 520) * 0.5f + std::sin(v * 420 + std::abs(std::sin(u * 260)) * 2.5f) * 0.5f;
        return color * (0.965f + 0.035f * stitch);
    };
    const auto patterned = [&](float around, float up) {
        if (look.cloth == Cloth::striped) return std::fmod(up + 2, 0.2f) < 0.1f ? look.trim : look.top;
        if (look.cloth == Cloth::dotted) {
            // Odd rows shift by half a dot. Sixteen dots, a whole number, let the pattern close
            // where the trunk's ends meet.
            const float row = std::floor(up / 0.12f), x = around * 16 + (int(row) % 2 ? 0.5f : 0);
            const Vector2 from{x - std::floor(x) - 0.5f, (up / 0.12f - row - 0.5f) * 0.9f};
            return length(from) < 0.22f ? look.trim : look.top;
        }
        if (look.cloth == Cloth::checked) {
            const auto band = [](float at) { return at - std::floor(at) < 0.42f ? 1.f : 0.f; };
            // Counts the bands that cross here: none, one or two give 0, 0.4 or 0.8 of the trim
            // colour.
            const float both = band(around * 9) + band(up * 5.5f);
            return lerp(look.top, look.trim, both * 0.4f);
        }
        return look.top;
    };
    // The upper half is the trunk; the quarter below it holds sleeves on the left and trousers or
    // skirt on the right; the lowest has shoes, skin and the extra. Each branch counts on those
    // before it having returned.
    return paintedBy(512, [&](Vector2 at) -> Color {
        if (at.y >= 0.5f) { // round the trunk, from behind
            const float u = at.x, v = (at.y - 0.5f) * 2;
            const bool hem = look.cloth != Cloth::checked && (v < 0.2f || v > 0.9f);
            Color color = knitted(hem ? look.top * 0.86f : patterned(u, v), u, v);
            if (hem) color = color * (0.94f + 0.06f * std::sin(u * 260));
            const float middle = std::abs(u - 0.5f);
            if (look.cloth == Cloth::checked) { // a shirt: buttons down a strip
                if (middle < 0.018f) color = color * 1.06f;
                if (std::abs(middle - 0.018f) < 0.002f) color = color * 0.75f;
                // Buttons sit at 0.05, 0.19 and so on, 0.14 apart. The width is doubled below
                // because v spans half as much of the picture as u, which keeps them round.
                const float button = std::fmod(v + 0.02f, 0.14f) - 0.07f;
                if (length(Vector2{middle * 2, button}) < 0.012f) color = rgb(0xf6f0e2);
            }
            return color;
        }
        if (at.y >= 0.25f && at.x < 0.5f) {
            const float u = at.x * 2, v = (at.y - 0.25f) * 4;
            // A checked shirt and short sleeves have no cuff, and their pattern runs to the end.
            const bool cuff = v < 0.22f && !look.shortSleeves && look.cloth != Cloth::checked;
            return cuff ? knitted(look.top * 0.86f, u * 0.4f, v)
                        : knitted(patterned(u * 0.4f, v * 0.9f), u * 0.4f, v * 0.7f);
        }
        if (at.y >= 0.25f) { // seams at both sides, a hem, and the grain of twill
            const float u = (at.x - 0.5f) * 2, v = (at.y - 0.25f) * 4;
            const float grain = std::sin((u * 2 + v) * 380) * 0.03f + noise(u * 60, v * 24) * 0.07f;
            Color color = look.below * (0.95f + grain);
            // A quarter and three quarters round are the two sides; a skirt gets pleats instead.
            const float seam = std::min(std::abs(u - 0.25f), std::abs(u - 0.75f));
            if (look.worn != Worn::skirt && seam < 0.01f) color = color * 0.78f;
            if (std::abs(v - 0.2f) < 0.008f) color = color * 0.8f;
            if (look.worn == Worn::skirt) color = color * (0.9f + 0.1f * std::sin(u * 100)); // pleats
            return color;
        }
        if (at.x < 0.25f) {
            const float u = at.x * 4, v = at.y * 4, front = std::abs(u - 0.5f);
            if (v < 0.3f) return rgb(0xefe8da); // the sole
            // Laces are strips of 0.03 in each 0.08, near the middle of the front and above 0.55.
            const bool lace = front < 0.06f && v > 0.55f && std::fmod(v, 0.08f) < 0.03f;
            return lace ? rgb(0xf6f0e2) : look.shoes * (0.94f + 0.1f * noise(u * 30, v * 30));
        }
        if (at.x < 0.5f) return look.skin;
        const float u = (at.x - 0.5f) * 2, v = at.y * 4;
        const Color color = knitted(look.extraColor, u, v);
        // A scarf has stripes in the trim colour, 0.1 of each 0.25; other extras are plain knit.
        return look.extra == Extra::scarf && std::fmod(v + 0.05f, 0.25f) < 0.1f ? look.trim : color;
    });
}

} // namespace standin
