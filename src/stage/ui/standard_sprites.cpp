/*
 * Computes sprites from distances. A shape tells how far a point lies outside its outline,
 * negative within; min joins shapes, max keeps what they share, and max with a negated shape cuts
 * that one out. covered turns the distance into alpha, and a colour function makes the pixel from
 * it. The table drawings names a path, a size and a colour function for each sprite;
 * addStandardSprites registers the rows, and draw turns one into a texture and its sprite. Points
 * are in pixels, with y growing upwards.
 */
#include "stage/ui/standard_sprites.h"
#include "stage/scene/resources.h"
#include "stage/ui/sprite.h"
#include <algorithm>

namespace stage {
namespace {

// Shapes answer how far a point lies outside of them, in pixels.

float circle(Vector2 point, Vector2 center, float radius) { return distance(point, center) - radius; }

float rectangle(Vector2 point, Vector2 from, Vector2 to, float radius) {
    const Vector2 center = (from + to) / 2, inner = (to - from) / 2;
    const Vector2 out{std::abs(point.x - center.x) - inner.x + radius, std::abs(point.y - center.y) - inner.y + radius};
    const Vector2 beyond{std::max(out.x, 0.0f), std::max(out.y, 0.0f)};
    // The length is 0 within the inner rectangle; there the second term takes over and keeps the
    // distance falling towards the middle.
    return length(beyond) + std::min(std::max(out.x, out.y), 0.0f) - radius;
}
float box(Vector2 point, float side, float inset, float radius) {
    return rectangle(point, {inset, inset}, {side - inset, side - inset}, radius);
}

// The clamp holds the nearest point between the ends, which makes them round. The ends must
// differ, or the division is by zero.
float stroke(Vector2 point, Vector2 from, Vector2 to, float width) {
    const Vector2 way = to - from;
    return distance(point, from + way * clamp(dot(point - from, way) / dot(way, way), 0, 1)) - width / 2;
}

// The corners clockwise.
float triangle(Vector2 point, Vector2 a, Vector2 b, Vector2 c) {
    // The vector is the left side of the way from one corner to the next, which is outside when
    // the corners go clockwise. In the other order the inside would count as outside.
    const auto beyond = [&](Vector2 from, Vector2 to) {
        const Vector2 way = normalized(to - from);
        return dot(point - from, Vector2{-way.y, way.x});
    };
    // Measures to the sides as endless lines, so a triangle grown by subtracting from this keeps
    // its sharp corners.
    return std::max({beyond(a, b), beyond(b, c), beyond(c, a)});
}

// Fades over one pixel across the outline: 1 from half a pixel inside, 0.5 on it, 0 from half a
// pixel outside.
float covered(float distance) { return clamp(0.5f - distance, 0, 1); }
Color white(float alpha) { return {1, 1, 1, alpha}; }
// White with a grey rim.
Color rimmed(float distance, float rim, float grey) {
    // Adding the rim moves the outline inwards by that much, so it is white only deeper than the
    // rim.
    const float light = lerp(grey, 1, covered(distance + rim));
    return {light, light, light, covered(distance)};
}

// Three lines on a dark plate, and a red dot when there is news.
Color menu(Vector2 p, bool hasNews) {
    const float lines = std::min(
        {stroke(p, {38, 84}, {90, 84}, 9), stroke(p, {38, 64}, {90, 64}, 9), stroke(p, {38, 44}, {90, 44}, 9)});
    // The plate comes first, the lines over it and the dot last, so that the dot covers the
    // plate's edge.
    const Color plate{0.1f, 0.12f, 0.16f, 0.6f * covered(circle(p, {64, 64}, 62))};
    const Color drawn = lerp(plate, Color::white, covered(lines));
    return hasNews ? lerp(drawn, {0.93f, 0.27f, 0.25f}, covered(circle(p, {104, 104}, 20))) : drawn;
}

// A triangle with an exclamation mark cut out.
Color warning(Vector2 p) {
    // Moves the three sides outwards by 10 pixels.
    const float sign = triangle(p, {14, 16}, {64, 106}, {114, 16}) - 10;
    const float mark = std::min(stroke(p, {64, 52}, {64, 78}, 11), circle(p, {64, 31}, 7));
    return white(covered(sign) * (1 - covered(mark)));
}

// Bands of metal hold it together, and a lock keeps it shut.
Color chest(Vector2 p, const Color& wood, const Color& metal) {
    const float lid = rectangle(p, {10, 40}, {118, 112}, 30), body = rectangle(p, {10, 16}, {118, 66}, 8);
    // Folding x about 64 and then about 34 gives two upright bands from one formula, 12 pixels
    // wide, around x = 30 and x = 98.
    const float bands = std::abs(std::abs(p.x - 64) - 34) - 6, lock = rectangle(p, {52, 48}, {76, 78}, 6);
    // The dark line between lid and body is 4 pixels high and leaves out the lock, which lies
    // across it.
    const float gap = std::max(std::abs(p.y - 66) - 2, -lock), keyhole = circle(p, {64, 62}, 5);
    Color drawn = p.y > 66 ? lerp(wood, Color::white, 0.15f) : wood;
    drawn = lerp(drawn, metal, covered(std::min(bands, lock)));
    drawn = lerp(drawn, wood * 0.4f, covered(std::min(gap, keyhole)));
    // Set last, over whatever alpha the mixing of colours left.
    drawn.a = covered(std::min(lid, body));
    return drawn;
}

// Pointers of an editor, on 96 pixels: white with a dark rim.
Color pointer(float distance) { return rimmed(distance - 2, 6, 0.1f); }
// Both ways along x.
float arrows(Vector2 p) {
    // Folds the left half onto the right, so that one arrow is enough: x = 20 is looked up at 76.
    const Vector2 right{48 + std::abs(p.x - 48), p.y};
    return std::min(stroke(right, {48, 48}, {74, 48}, 13), triangle(right, {72, 64}, {91, 48}, {72, 32}));
}
// The same along a direction.
float arrows(Vector2 p, Vector2 along) {
    // Turns the point, not the shape. Along (0, 1), the point (48, 80) becomes (80, 48), which
    // lies in the head of the arrow to the right. The direction may have any length but 0.
    const Vector2 way = p - Vector2{48, 48}, unit = normalized(along);
    return arrows(Vector2{48 + dot(way, unit), 48 + dot(way, Vector2{-unit.y, unit.x})});
}
// Round the lower right corner of something.
float turn(Vector2 p) {
    const Vector2 center{26, 70};
    // A ring of radius 40, 10 pixels wide, of which the last two terms keep the quarter right of
    // and below the center. The heads sit where that quarter ends.
    const float arc = std::max({std::abs(distance(p, center) - 40) - 5, center.x - p.x, p.y - center.y});
    return std::min({arc, triangle(p, {50, 68}, {66, 90}, {82, 68}), triangle(p, {28, 14}, {6, 30}, {28, 46})});
}
float hand(Vector2 p, float fingers) {
    float found = rectangle(p, {18, 12}, {62, 50}, 16);
    // The fingers are 10 wide and 11 apart. pointer grows the shape by 2 pixels, so the gaps close
    // and show as dark rim between the fingers.
    for (const float x : {24.f, 35.f, 46.f, 57.f}) found = std::min(found, stroke(p, {x, 40}, {x, 46 + fingers}, 10));
    return std::min(found, stroke(p, {60, 26}, {70 + fingers / 4, 40 + fingers / 4}, 10));
}

// A person from the chest up.
float person(Vector2 p, Vector2 neck, float size) {
    // A circle cut off level at one size below the neck. It begins a tenth of the size below the
    // neck, which leaves a gap under the head.
    const float body = std::max(circle(p, {neck.x, neck.y - size * 0.95f}, size * 0.85f), neck.y - size - p.y);
    return std::min(circle(p, {neck.x, neck.y + size * 0.45f}, size * 0.45f), body);
}
// One before the other, with a gap between them.
Color friends(Vector2 p) {
    // Takes away what is less than 7 pixels from the one in front.
    const float front = person(p, {48, 62}, 46), behind = std::max(person(p, {88, 68}, 38), 7 - front);
    return white(covered(std::min(front, behind)));
}

// Teeth all round, and a hole.
Color gear(Vector2 p) {
    const Vector2 out = p - Vector2{64, 64};
    // The cosine has eight crests in a full turn. Three times as steep and clamped, it gives teeth
    // with flat tops: the rim lies at 56 on a tooth and at 36 between two.
    const float wave = std::cos(8 * std::atan2(out.y, out.x));
    return white(covered(std::max(length(out) - 46 - 10 * clamp(wave * 3, -1, 1), 20 - length(out))));
}

// An arrow through an open door.
Color leave(Vector2 p) {
    // The absolute value makes an outline 10 pixels wide out of the filled shape, and the last
    // term opens it to the right of 66, where the arrow goes out.
    const float frame = std::max(std::abs(rectangle(p, {20, 18}, {84, 110}, 12)) - 5, p.x - 66);
    const float arrow = std::min(
        {stroke(p, {50, 64}, {108, 64}, 11), stroke(p, {88, 84}, {108, 64}, 11), stroke(p, {88, 44}, {108, 64}, 11)});
    return white(covered(std::min(frame, arrow)));
}

Color lock(Vector2 p) {
    const float bow = std::max(std::abs(rectangle(p, {40, 40}, {88, 112}, 24)) - 6, 60 - p.y);
    const float body = rectangle(p, {26, 16}, {102, 70}, 12);
    // A circle of radius 0 gives the plain distance, so this cuts a hole of radius 8.
    return white(covered(std::max(std::min(bow, body), 8 - circle(p, {64, 44}, 0))));
}

// An arrow that goes round.
Color refresh(Vector2 p) {
    const Vector2 out = p - Vector2{64, 64};
    const bool open = out.x > 0 && out.y > 0 && out.y < out.x * 1.2f;
    // Within the opening any distance of at least 0.5 would do, as covered makes 0 of it.
    const float ring = open ? 20 : std::abs(length(out) - 40) - 6;
    return white(covered(std::min(ring, triangle(p, {70, 84}, {98, 118}, {112, 76}))));
}

// Two lines in a bubble.
Color chat(Vector2 p) {
    const float bubble = std::min(rectangle(p, {12, 34}, {116, 114}, 28), triangle(p, {30, 12}, {34, 44}, {62, 40}));
    const float lines = std::min(stroke(p, {38, 84}, {90, 84}, 9), stroke(p, {38, 62}, {72, 62}, 9));
    // The negated lines become holes through which the background shows.
    return white(covered(std::max(bubble, -lines)));
}

// Up, beside its cuff.
Color thumb(Vector2 p) {
    const float cuff = rectangle(p, {12, 18}, {36, 72}, 6), fist = rectangle(p, {44, 18}, {112, 72}, 16);
    const float finger = std::min(stroke(p, {60, 62}, {76, 104}, 20), triangle(p, {44, 40}, {44, 70}, {80, 90}));
    return white(covered(std::min({cuff, fist, finger})));
}

// Of a keyboard.
Color shift(Vector2 p) {
    return white(covered(std::min(triangle(p, {18, 60}, {64, 112}, {110, 60}), rectangle(p, {44, 18}, {84, 70}, 4))));
}
// Points to what it takes away, with a cross cut out.
Color erase(Vector2 p) {
    const float plate = std::min(rectangle(p, {44, 26}, {120, 102}, 8), triangle(p, {8, 64}, {46, 102}, {46, 26}));
    const float cross = std::min(stroke(p, {64, 46}, {100, 82}, 9), stroke(p, {64, 82}, {100, 46}, 9));
    return white(covered(std::max(plate, -cross)));
}
Color newLine(Vector2 p) {
    const float way = std::min(stroke(p, {106, 98}, {106, 52}, 12), stroke(p, {106, 52}, {24, 52}, 12));
    return white(covered(std::min({way, stroke(p, {48, 76}, {24, 52}, 12), stroke(p, {48, 28}, {24, 52}, 12)})));
}

float crossedOut(Vector2 p, float shape, bool off) {
    const float line = stroke(p, {22, 106}, {106, 22}, 10);
    // Clears the shape up to 14 pixels from the middle of the line. The line itself reaches 5,
    // which leaves a gap of 9 on both sides of it.
    return off ? std::min(std::max(shape, 14 - line - 5), line) : shape;
}
Color speaker(Vector2 p, bool off) {
    const float box = std::min(rectangle(p, {18, 46}, {46, 82}, 5), triangle(p, {28, 64}, {66, 106}, {66, 22}));
    // Two arcs of radius 24 and 42, both 9 pixels wide, kept where they lie in a wedge that opens
    // to the right from x = 66.
    const float waves =
        std::max(std::min(std::abs(circle(p, {62, 64}, 24)) - 4.5f, std::abs(circle(p, {62, 64}, 42)) - 4.5f),
                 std::abs(p.y - 64) - (p.x - 66) * 1.1f);
    return white(covered(crossedOut(p, std::min(box, waves), off)));
}
Color microphone(Vector2 p, bool off) {
    const float head = rectangle(p, {46, 50}, {82, 114}, 18);
    // An outline again, open above 72, so that it holds the head like a cup.
    const float bow = std::max(std::abs(rectangle(p, {32, 36}, {96, 130}, 32)) - 4.5f, p.y - 72);
    const float foot = std::min(stroke(p, {64, 36}, {64, 16}, 9), stroke(p, {46, 14}, {82, 14}, 9));
    return white(covered(crossedOut(p, std::min({head, bow, foot}), off)));
}

// One row of the table. Textures are square with side pixels each way, and border holds for all
// four sides. color is a plain function pointer, so a lambda in the table cannot capture anything.
struct Drawing {
    const char* path;
    int side;
    Color (*color)(Vector2 point);
    float pixelsPerUnit = 100;
    float border = 0;
};

// What controls are made of has three pixels for each unit, so that it stays sharp on phones.
constexpr Drawing drawings[] = {
    {"Textures/builtin_images/UISprite", 96, [](Vector2 p) { return rimmed(box(p, 96, 1, 21), 3, 0.76f); }, 300, 30},
    {"Textures/builtin_images/Background", 96, [](Vector2 p) { return white(covered(box(p, 96, 1, 21))); }, 300, 30},
    {"Textures/builtin_images/InputFieldBackground", 96, [](Vector2 p) { return rimmed(box(p, 96, 1, 15), 4, 0.66f); },
     300, 30},
    {"Textures/builtin_images/Knob", 96, [](Vector2 p) { return rimmed(circle(p, {48, 48}, 46), 4, 0.7f); }, 300},
    {"Textures/builtin_images/Checkmark", 96,
     [](Vector2 p) {
         return white(covered(std::min(stroke(p, {18, 48}, {40, 26}, 13), stroke(p, {40, 26}, {80, 72}, 13))));
     },
     300},
    {"Textures/builtin_images/DropdownArrow", 96,
     [](Vector2 p) {
         return white(covered(std::min(stroke(p, {22, 60}, {48, 34}, 11), stroke(p, {48, 34}, {74, 60}, 11))));
     },
     300},
    {"Textures/builtin_images/UIMask", 96, [](Vector2 p) { return white(covered(box(p, 96, 0, 21))); }, 300, 30},

    // These fill their texture.
    {"Textures/Ui/Plate", 96, [](Vector2 p) { return white(covered(box(p, 96, 0, 44))); }, 100, 46},
    {"Textures/Ui/PlateRim", 96,
     [](Vector2 p) { return white(covered(box(p, 96, 0, 44)) * (1 - covered(box(p, 96, 0, 44) + 7))); }, 100, 46},
    {"Textures/Ui/Square", 32, [](Vector2) { return white(1); }},
    {"Textures/Ui/Circle", 256, [](Vector2 p) { return white(covered(circle(p, {128, 128}, 128))); }},
    {"Textures/Ui/EquilateralTriangle", 256,
     [](Vector2 p) { return white(covered(triangle(p, {0, 0}, {128, 256}, {256, 0}))); }},
    {"Textures/Ui/RightTriangle", 256,
     [](Vector2 p) { return white(covered(triangle(p, {0, 0}, {0, 256}, {256, 0}))); }},

    {"Textures/Ui/Warning", 128, warning},

    // Of a progress bar: stripes to be tiled, 40 units wide. And a shade for texts to stand on, dark below.
    {"Textures/Ui/Stripes", 120,
     [](Vector2 p) { return white(covered((std::abs(std::remainder(p.x - p.y, 120.0f)) - 30) * 0.7f)); }, 300},
    {"Textures/Ui/Shade", 64, [](Vector2 p) { return white(std::pow(1 - p.y / 64, 1.6f)); }},

    // Of a joystick: where the handle moves, the handle, and what points upwards beside them.
    {"Textures/Ui/Dir_outline", 256,
     [](Vector2 p) {
         const float out = circle(p, {128, 128}, 126);
         // Alpha is 0.75 in a ring 5 pixels wide and 0.18 within it.
         return white(covered(out) * lerp(0.75f, 0.18f, covered(out + 5)));
     }},
    {"Textures/Ui/Dir_mid", 128,
     [](Vector2 p) {
         const float out = circle(p, {64, 64}, 62);
         return white(covered(out) * lerp(1, 0.8f, covered(out + 4)));
     }},
    {"Textures/Ui/Dir_arrow", 64,
     [](Vector2 p) {
         return white(covered(std::min(stroke(p, {12, 22}, {32, 42}, 9), stroke(p, {32, 42}, {52, 22}, 9))));
     }},

    // Over a running game.
    {"Textures/Ui/Menu", 128, [](Vector2 p) { return menu(p, false); }},
    {"Textures/Ui/MenuAlert", 128, [](Vector2 p) { return menu(p, true); }},

    // Of the editor for layouts: pointers, the frame's corners, and where a widget's pivot and anchors are.
    {"Textures/Ui/cursor_normal", 96,
     [](Vector2 p) {
         return pointer(std::min(triangle(p, {6, 90}, {62, 62}, {34, 34}), stroke(p, {34, 62}, {60, 36}, 11)));
     }},
    {"Textures/Ui/cursor_prepare_drag", 96, [](Vector2 p) { return pointer(hand(p, 32)); }},
    {"Textures/Ui/cursor_drag", 96, [](Vector2 p) { return pointer(hand(p, 10)); }},
    {"Textures/Ui/cursor_move", 96, [](Vector2 p) { return pointer(std::min(arrows(p), arrows(p, {0, 1}))); }},
    {"Textures/Ui/cursor_rotate", 96, [](Vector2 p) { return pointer(turn(p)); }},
    {"Textures/Ui/cursor_ew", 96, [](Vector2 p) { return pointer(arrows(p)); }},
    {"Textures/Ui/cursor_ns", 96, [](Vector2 p) { return pointer(arrows(p, {0, 1})); }},
    {"Textures/Ui/cursor_nesw", 96, [](Vector2 p) { return pointer(arrows(p, {1, 1})); }},
    {"Textures/Ui/cursor_nwse", 96, [](Vector2 p) { return pointer(arrows(p, {1, -1})); }},
    {"Textures/Ui/resizebutton/selectbutton", 64,
     [](Vector2 p) { return lerp(Color{0.03f, 0.4f, 0.62f}, Color::white, covered(box(p, 64, 10, 0))); }},
    {"Textures/Ui/anchor", 64,
     [](Vector2 p) {
         const float out = circle(p, {32, 32}, 31);
         Color drawn = lerp(Color{0.03f, 0.4f, 0.62f}, Color::white, covered(out + 9));
         // Drawn after the white disc, or that would cover the dot.
         drawn = lerp(drawn, {0.03f, 0.4f, 0.62f}, covered(circle(p, {32, 32}, 9)));
         drawn.a = covered(out);
         return drawn;
     }},
    // The lower right one.
    {"Textures/Ui/Img_Anchor", 64,
     [](Vector2 p) {
         const float out = triangle(p, {1, 63}, {63, 34}, {34, 1});
         Color drawn = lerp(Color{0.25f, 0.13f, 0}, {1, 0.7f, 0.1f}, covered(out + 7));
         drawn.a = covered(out);
         return drawn;
     }},
    {"Textures/Ui/Friends", 128, friends},
    {"Textures/Ui/Chat", 128, chat},
    {"Textures/Ui/Unfold", 128,
     [](Vector2 p) {
         return white(covered(std::min(stroke(p, {30, 80}, {64, 46}, 13), stroke(p, {64, 46}, {98, 80}, 13))));
     }},
    {"Textures/Ui/Speaker", 128, [](Vector2 p) { return speaker(p, false); }},
    {"Textures/Ui/SpeakerOff", 128, [](Vector2 p) { return speaker(p, true); }},
    {"Textures/Ui/Microphone", 128, [](Vector2 p) { return microphone(p, false); }},
    {"Textures/Ui/MicrophoneOff", 128, [](Vector2 p) { return microphone(p, true); }},
    {"Textures/Ui/Gear", 128, gear},
    {"Textures/Ui/Leave", 128, leave},
    {"Textures/Ui/Lock", 128, lock},
    {"Textures/Ui/Refresh", 128, refresh},
    {"Textures/Ui/Thumb", 128, thumb},
    {"Textures/Ui/Shift", 128, shift},
    {"Textures/Ui/Erase", 128, erase},
    {"Textures/Ui/NewLine", 128, newLine},
    {"Textures/Ui/Ring", 128, [](Vector2 p) { return white(covered(std::abs(circle(p, {64, 64}, 54)) - 9)); }},

    // Of bars beside figures.
    {"Textures/Ui/progress_fill_green", 4, [](Vector2) { return Color{0.7f, 1, 0.47f}; }},
    {"Textures/Ui/progress_fill_red", 4, [](Vector2) { return Color{1, 0, 0}; }},

    // What rewards come in.
    {"Avatar/Textures/UI/Chest/Avatar_Chest_Icon1", 128,
     [](Vector2 p) { return chest(p, {0.62f, 0.38f, 0.2f}, {1, 0.78f, 0.3f}); }},
    {"Avatar/Textures/UI/Chest/Avatar_Chest_Icon2", 128,
     [](Vector2 p) { return chest(p, {0.36f, 0.42f, 0.86f}, {1, 0.85f, 0.45f}); }},
};

std::shared_ptr<Sprite> draw(const Drawing& drawing) {
    const auto texture =
        makeAsset<Texture>(TextureDescription{.width = drawing.side, .height = drawing.side, .levels = 0});
    // What follows the last slash: "Textures/Ui/Circle" is named "Circle".
    texture->name = std::string_view(drawing.path).substr(std::string_view(drawing.path).rfind('/') + 1);
    // With repeating, filtering at an edge would mix in the opposite one.
    texture->wrap = Wrap::clamp;
    texture->filter = Filter::trilinear;
    std::vector<Color> pixels;
    // Row by row from y = 0. The half puts the point in the middle of its pixel, where covered
    // expects it.
    for (int y = 0; y < drawing.side; ++y)
        for (int x = 0; x < drawing.side; ++x) pixels.push_back(drawing.color({float(x) + 0.5f, float(y) + 0.5f}));
    texture->setPixels(pixels);
    texture->apply();
    const float border = drawing.border;
    const auto sprite = std::make_shared<Sprite>(
        texture, SpriteValues{.pixelsPerUnit = drawing.pixelsPerUnit, .border = {border, border, border, border}});
    sprite->name = texture->name;
    return sprite;
}

} // namespace

void addStandardSprites() {
    // The functions keep references to rows of the table. That holds because the table lives as
    // long as the program.
    for (const Drawing& drawing : drawings)
        addAsset(typeid(Sprite), drawing.path, [&drawing] { return draw(drawing); });
}

} // namespace stage
