// The shapes of people: all are wound round an upright axis, from the top down.
#include "native/engine/builders/people_body.h"
#include <functional>

namespace standin {
namespace {

using stage::lerp;
using stage::pi;

// A smooth step from 0 to 1 that is flat at both ends. `from` may be greater than `to`, and then
// it rises as `at` falls: eased(1.12f, 0.95f, y) is 0 above 1.12 and 1 below 0.95. The two must
// differ, since their difference is divided by.
float eased(float from, float to, float at) {
    const float part = stage::clamp((at - from) / (to - from), 0, 1);
    return part * part * (3 - 2 * part);
}

// Two bones, and the share of the second.
struct Hold {
    // The first bone gets what the second leaves, 1 - share, so the two weights add up to 1.
    Bone first, second;
    float share = 0;
};
// Names the bone twice with a share of 0, so the whole weight falls on the first entry.
Hold on(Bone bone) { return {bone, bone}; }

// `wide` and `deep` are measured from the ring's middle, so they are half of the full size along x
// and z. The middle lies on the upright axis unless x and z are given.
struct Ring {
    float y, wide, deep, x = 0, z = 0;
};

// The parts of the picture of clothes.
constexpr stage::Rect topPart{0, 0.5f, 1, 0.5f}, sleevePart{0, 0.25f, 0.5f, 0.25f}, belowPart{0.5f, 0.25f, 0.5f, 0.25f},
    shoePart{0, 0, 0.25f, 0.25f}, skinPart{0.25f, 0, 0.25f, 0.25f}, extraPart{0.5f, 0, 0.5f, 0.25f};

// Gathers any number of wound pieces in one level. Each piece is appended behind the earlier ones,
// and mesh() then gives the whole away.
class Shape {
public:
    using Place = std::function<Vector3(float round, float down)>; // both from 0 to 1; round begins behind
    using Holding = std::function<Hold(Vector3 place)>;

    // Moves the level out, so it can be called only on a shape that is being given up, as in
    // std::move(shape).mesh(), and after the last piece is wound.
    Mesh mesh() && {
        Mesh made;
        made.levels.push_back(std::move(m_level));
        // The bones go in by rising number because the skin data written in wind() names them by
        // that number. A bone left out or moved here would bend the wrong part.
        for (int i = 0; i < boneCount; ++i) {
            const Vector3 joint = jointOf(Bone(i));
            // The matrix shifts the joint to the origin, so that a bone's turning happens about
            // its own joint.
            made.bones.push_back(
                {"bone" + std::to_string(i), i ? 0 : -1, std::bit_cast<sMatrix4x4>(stage::Matrix4::trs(-joint, {}))});
        }
        made.isAvatar = true;
        return made;
    }

    // Lays a grid over the surface that `at` describes. The last column repeats the place of the
    // first, so that the picture can end at 1 there and begin at 0. A head of 30 by 18 thus has 31
    // * 19 = 589 points and 1080 triangles. Both counts must be at least 1, as they are divided
    // by.
    void wind(int columns, int rows, const stage::Rect& part, const Place& at, const Holding& held) {
        // Taken before anything is added: the indices of this piece start here, behind the points
        // of earlier pieces.
        const int first = int(m_level.positions.size() / 3);
        for (int row = 0; row <= rows; ++row)
            for (int column = 0; column <= columns; ++column) {
                const float round = float(column) / float(columns), down = float(row) / float(rows);
                constexpr float step = 0.004f;
                // At a point all columns meet, so the difference across would be zero and give no
                // direction. The slopes are therefore taken slightly inside, while the place
                // itself still uses the true `down`. With the step of 0.004 the samples stay
                // between 0.008 and 0.992. `round` is not held back, so `at` must bear values a
                // little below 0 and above 1.
                const float safe = stage::clamp(down, 0.012f, 0.988f); // the ends are points
                const Vector3 place = at(round, down);
                const Vector3 right = at(round + step, safe) - at(round - step, safe);
                const Vector3 below = at(round, safe + step) - at(round, safe - step);
                // The differences span only 0.008 of the way and are tiny, so they are enlarged
                // before being normalized, which leaves their direction alone. On the front of an
                // upright shape `right` is towards -x and `below` towards -y, whose cross product
                // is +z, away from the axis.
                const Vector3 way = normalized(below * 100), out = normalized(cross(normalized(right * 100), way));
                const Hold hold = held(place);
                const auto add = [](std::vector<float>& to, std::initializer_list<float> numbers) {
                    to.insert(to.end(), numbers);
                };
                add(m_level.positions, {place.x, place.y, place.z});
                add(m_level.normals, {out.x, out.y, out.z});
                add(m_level.tangents, {way.x, way.y, way.z, 1});
                // The picture's height counts from below, while `down` counts from the top, hence
                // 1 - down.
                add(m_level.uvs[0], {within(part.x, part.width, round), within(part.y, part.height, 1 - down)});
                // Eight numbers for each point: four bones, then their four weights. Only the
                // first two of each are used.
                add(m_level.skin, {float(hold.first), float(hold.second), 0, 0, 1 - hold.share, hold.share, 0, 0});
            }
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column) {
                const int above = first + row * (columns + 1) + column, below = above + columns + 1;
                // Both triangles turn the same way, and their cross product agrees with the one
                // that gave the normals. Swapping two corners would turn the faces against their
                // own light.
                m_level.indices.insert(m_level.indices.end(), {above, above + 1, below, below, above + 1, below + 1});
            }
    }

    // Smoothly from ring to ring. Above 0, `square` makes them less round.
    void stack(const std::vector<Ring>& rings, const stage::Rect& part, const Holding& held, int columns = 18,
               float square = 0) {
        // There must be at least two rings, or there is no stretch between rings to look up.
        const int last = int(rings.size()) - 1;
        const auto ringAt = [&rings, last](float down) {
            // `down` is shared out by the number of rings and not by their height, so rings set
            // close together get more detail. With five rings, down = 0.6 gives at = 2.4: four
            // tenths of the way from ring 2 to ring 3.
            const float at = stage::clamp(down, 0, 1) * float(last);
            // At down = 1 this stays on the last stretch with t = 1, so that ring i + 1 still
            // exists.
            const int i = std::min(int(at), last - 1);
            const float t = at - float(i);
            const auto between = [&](float Ring::* value) {
                // Beyond either end there is no neighbour, so the end ring stands in for it.
                const float a = rings[std::max(i - 1, 0)].*value, b = rings[i].*value, c = rings[i + 1].*value,
                            d = rings[std::min(i + 2, last)].*value;
                // A Catmull-Rom curve: it gives exactly b at t = 0 and c at t = 1, while a and d
                // only shape the slope. Between rings it can swing a little past their values.
                return b + 0.5f * t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
            };
            // The curve may dip below zero beside a ring of no width, which would turn the shape
            // inside out there. The small minimum prevents that and also keeps closed ends from
            // having no width at all.
            return Ring{between(&Ring::y), std::max(between(&Ring::wide), 3e-4f), std::max(between(&Ring::deep), 3e-4f),
                        between(&Ring::x), between(&Ring::z)};
        };
        // `ringAt` refers to `rings` without copying them. That holds because wind() has finished
        // with this function before stack() returns.
        const auto at = [=](float round, float down) {
            const Ring ring = ringAt(down);
            // Round 0 is behind at -z, 0.25 is at +x, 0.5 is in front at +z and 0.75 is at -x.
            const float angle = (2 * round - 0.5f) * pi, x = std::cos(angle), z = std::sin(angle);
            // How far out the outline lies in this direction. With square = 0 it is 1 everywhere,
            // an ellipse. With square = 2 it stays 1 on the axes but is about 1.19 on the
            // diagonals, which fills out the corners.
            const float out =
                1 / std::pow(std::pow(std::abs(x), 2 + square) + std::pow(std::abs(z), 2 + square), 1 / (2 + square));
            return Vector3{ring.x + ring.wide * out * x, ring.y, ring.z + ring.deep * out * z};
        };
        // Two rows for each stretch, so every ring is met exactly and there is one more row
        // midway.
        wind(columns, last * 2, part, at, held);
    }

    // `size` is measured from the middle, like a radius for each axis. The rows follow from the
    // columns: 12 columns make 7 rows.
    void ball(Vector3 middle, Vector3 size, const stage::Rect& part, Bone bone, int columns = 12) {
        const auto at = [=](float round, float down) {
            const float angle = (2 * round - 0.5f) * pi, across = std::sin(down * pi);
            return middle + size * Vector3{std::cos(angle) * across, std::cos(down * pi), std::sin(angle) * across};
        };
        wind(columns, columns / 2 + 1, part, at, [=](Vector3) { return on(bone); });
    }

    MeshLevel m_level;

private:
    // Clear of the next part's colours, which run together where the picture is small.
    static float within(float start, float size, float at) {
        // A part 0.25 wide that starts at 0.25 is used from about 0.266 to 0.484. The whole
        // picture has no neighbour and gets no edge, so there u is exactly `round` and v exactly 1
        // - down. headOf() builds on that.
        const float edge = size < 1 ? 1 / 64.f : 0;
        return start + edge + (size - 2 * edge) * at;
    }
};

// ---- Heads

constexpr Vector3 headMiddle{0, 1.335f, 0}, headSize{0.2f, 0.222f, 0.196f};

// A point of the head, by the way from its middle: round from behind, and from the top down.
Vector3 headPoint(float round, float down, float larger = 1) {
    const float angle = (2 * round - 0.5f) * pi, turn = down * pi;
    // In float, the sine at down = 1 comes out slightly below zero, and a fractional power of a
    // negative number is not a number, hence the max. The power of 0.8 makes the head fuller
    // towards its ends than an ellipsoid.
    const float across = std::pow(std::max(std::sin(turn), 0.f), 0.8f), up = std::cos(turn);
    // Widens the head by up to 5 percent, at up = -0.35 and fading above and below it. It acts on
    // x only, so the front does not bulge.
    const float cheeks = 1 + 0.05f * std::exp(-(up + 0.35f) * (up + 0.35f) * 9);
    // Nothing above up = -0.2, then narrowing to 13 percent less at the very bottom.
    const float chin = 1 - 0.13f * eased(0.2f, 1, -up);
    const Vector3 way{std::cos(angle) * across * cheeks * chin, up, std::sin(angle) * across * chin};
    // `larger` scales about the head's middle, so that hair, lids and hats can follow the same
    // surface from farther out. The push forward of the lower part is added afterwards and is not
    // scaled.
    return headMiddle + headSize * way * larger + Vector3{0, 0, 0.012f * eased(0.5f, 1, -up)};
}

// A face is painted on the front; what lies farther round has the colour of its rim.
float faceAcross(float round) { return 0.5f + stage::clamp((round - 0.5f) * 360 / 200, -0.49f, 0.49f); }

} // namespace

// The rows are looked up by the bone's number, so they must stand in the order of Bone. These
// joints are both what the bones turn about and where bodyOf() and hairOf() place limbs and tail,
// so a change here moves both.
Vector3 jointOf(Bone bone) {
    constexpr float arm = 0.166f, leg = 0.083f;
    constexpr Vector3 joints[boneCount] = {
        {0, 0.7f, 0},     {0, 0.84f, 0},    {0, 1.13f, 0},   {0, 1.335f, 0},  {0, 1.42f, -0.2f},
        {-arm, 1.03f, 0}, {-arm, 0.82f, 0}, {arm, 1.03f, 0}, {arm, 0.82f, 0}, {-leg, 0.66f, 0},
        {-leg, 0.36f, 0}, {-leg, 0.09f, 0}, {leg, 0.66f, 0}, {leg, 0.36f, 0}, {leg, 0.09f, 0},
    };
    return joints[bone];
}

Mesh headOf() {
    Shape shape;
    const stage::Rect whole{0, 0, 1, 1};
    const auto held = [](Vector3) { return on(head); };
    shape.wind(30, 18, whole, [](float round, float down) { return headPoint(round, down); }, held);
    auto& uv = shape.m_level.uvs[0];
    // At this moment only the head itself has been wound, and its u is still `round`. This must
    // come before the pieces below, which set their own places in the picture.
    for (std::size_t i = 0; i < uv.size(); i += 2) uv[i] = faceAcross(uv[i]);

    // Painted as the skin beside them.
    const auto small = [&](Vector3 middle, Vector3 size, Vector2 spot) {
        // Remembers where this piece's numbers begin, so that the head's stay as they are.
        const std::size_t from = uv.size();
        shape.ball(middle, size, whole, head, 10);
        // Every point gets the same spot of the picture, so the piece has a single colour.
        for (std::size_t i = from; i < uv.size(); i += 2) std::tie(uv[i], uv[i + 1]) = std::tie(spot.x, spot.y);
    };
    small(headPoint(0.5f, 0.565f) + Vector3{0, 0, 0.004f}, {0.021f, 0.018f, 0.02f}, {0.3f, 0.39f});
    for (const float side : {-1.f, 1.f})
        small(headMiddle + Vector3{side * 0.2f, -0.02f, -0.005f}, {0.022f, 0.044f, 0.034f}, {0.3f, 0.41f});

    // Lids are a picture of closed eyes, which stands below the chin.
    for (const float side : {-1.f, 1.f}) {
        const std::size_t from = uv.size();
        // Undoes faceAcross(): a lid's middle at 0.125 of the picture lies 0.125 * 200 / 360 =
        // 0.069 round from the front. So the lid covers just the stretch of face that its u names
        // below. The 1.014 keeps it in front of the skin.
        const auto at = [side](float round, float down) {
            return headPoint(0.5f + (side * 0.125f + (round - 0.5f) * 0.14f) * 200 / 360, 0.435f + down * 0.17f,
                             1.014f);
        };
        shape.wind(8, 8, whole, at, [](Vector3) { return on(lids); });
        // u is the same as that of the face behind the lid. v runs over 0.17, as high as the
        // stretch that the lid covers, so closed eyes are painted at the scale of the open ones.
        for (std::size_t i = from; i < uv.size(); i += 2) {
            uv[i] = 0.5f + side * 0.125f + (uv[i] - 0.5f) * 0.14f;
            uv[i + 1] = 0.005f + uv[i + 1] * 0.17f;
        }
    }
    return std::move(shape).mesh();
}

// ---- Hair

Mesh hairOf(const PersonLook& look) {
    Shape shape;
    const stage::Rect whole{0, 0, 1, 1};
    const Hair cut = look.cut;
    const bool hatted = look.extra == Extra::hat || look.extra == Extra::cap;
    // How far down it goes, where 1 is the chin, by the way from the front: 0 there, 1 behind.
    const auto lengthAt = [cut](float behind, float wave) {
        // These lengths are the `down` of headPoint(). Above 1 they go on below the chin, as the
        // back of long hair does with 1.3.
        const float front = 0.315f + 0.018f * wave,
                    side = cut == Hair::bob        ? 0.78f
                           : cut == Hair::longHair ? 0.95f
                                                   : 0.5f,
                    back = cut == Hair::bob        ? 0.84f
                           : cut == Hair::longHair ? 1.3f
                                                   : 0.7f;
        const bool isLong = cut == Hair::bob || cut == Hair::longHair;
        const float beside = isLong ? eased(0.24f, 0.36f, behind) : eased(0.24f, 0.5f, behind);
        // The back is mixed in last and only from 0.5 on. For a bob at behind = 0.3 the side
        // counts half and the back nothing: (0.315 + 0.78) / 2 is about 0.55, before the wave.
        return lerp(lerp(front, side, beside), back, eased(0.5f, 0.85f, behind));
    };
    // Under a hat or cap the hair must stay within the dome's 1.1. Even with curls it reaches at
    // most 1 + 0.03 + 0.012 + 0.035 = 1.077.
    const float thick = hatted ? 1.03f : cut == Hair::curls ? 1.2f : 1.075f;
    const auto at = [=](float round, float down) {
        const float behind = std::abs(round - 0.5f) * 2;
        // The factors of pi in the waves are even, here and below, so whole waves go round the
        // head and the hair meets itself behind without a step.
        const float wave = std::sin(round * pi * 18) * (1 - behind);
        const float length = lengthAt(behind, wave) * down;
        // Full, with locks, and thin at its end.
        float out = 1 + (thick - 1) * std::sqrt(std::max(1 - std::pow(down, 7.f), 0.f));
        out += 0.012f * std::sin(round * pi * 26) * eased(0.1f, 0.5f, down) * (1 - eased(0.9f, 1, down));
        if (cut == Hair::curls)
            out += 0.035f * std::sin(round * pi * 14) * std::sin(down * pi * 5) * (1 - eased(0.9f, 1, down));
        // The head's surface is followed only to 0.56, a little below its middle. Beyond that,
        // where it would curve in to the neck, the hair hangs straight down.
        const float onHead = std::min(length, 0.56f);
        Vector3 place = headPoint(round, onHead, out);
        if (!hatted && cut != Hair::curls) place.y += 0.012f * (1 - eased(0, 0.35f, length)); // fuller above
        const float hanging = length - onHead;
        place.y -= hanging * 0.42f;
        // It swings in a little towards its end.
        const float in = 1 - 0.35f * hanging * hanging;
        return Vector3{place.x * in, place.y, place.z * in};
    };
    // Hair that reaches the shoulders follows the chest in part. The back of long hair ends at a
    // height of about 0.98, where the chest's share is about 0.45. Above 1.12 it follows the head
    // alone.
    const auto held = [](Vector3 place) { return Hold{head, chest, 0.5f * eased(1.12f, 0.95f, place.y)}; };
    // A bald head still gives a mesh with all its bones, but its level has no points.
    if (cut != Hair::bald) shape.wind(40, 12, whole, at, held);

    if (cut == Hair::bun)
        shape.ball(headMiddle + Vector3{0, 0.225f, -0.07f}, {0.085f, 0.075f, 0.085f}, whole, head, 16);
    if (cut == Hair::ponytail) {
        // The knot stays on the head, while the strand below turns with the bone of the tail. The
        // strand begins near that joint, so the two stay together when it swings.
        shape.ball(jointOf(tail) + Vector3{0, 0, 0.01f}, {0.035f, 0.035f, 0.035f}, whole, head, 10);
        const float x = 0, y = jointOf(tail).y, z = jointOf(tail).z;
        shape.stack(
            {{y + 0.02f, 0, 0, x, z},
             {y, 0.045f, 0.04f, x, z - 0.035f},
             {y - 0.08f, 0.062f, 0.05f, x, z - 0.06f},
             {y - 0.18f, 0.058f, 0.045f, x, z - 0.055f},
             {y - 0.28f, 0.035f, 0.03f, x, z - 0.03f},
             {y - 0.34f, 0, 0, x, z - 0.01f}},
            whole, [](Vector3) { return on(tail); }, 14);
    }
    return std::move(shape).mesh();
}

// ---- Bodies

Mesh bodyOf(const PersonLook& look) {
    Shape shape;
    // Below 0.74 all hips, above 0.92 all chest, and half of each at 0.83, so the waist bends
    // softly.
    const auto trunk = [](Vector3 place) { return Hold{hips, chest, eased(0.74f, 0.92f, place.y)}; };

    // The neck ends in the head.
    shape.stack(
        {{1.2f, 0.04f, 0.04f}, {1.14f, 0.046f, 0.046f}, {1.06f, 0.055f, 0.05f}}, skinPart,
        [](Vector3 place) { return Hold{chest, head, eased(1.1f, 1.16f, place.y)}; }, 12);

    // Added to the depth of the middle rings, twice in the two fullest ones: at 0.83 it is 0.112 +
    // 0.024 = 0.136. The rings are symmetrical, so the back grows as well as the belly.
    const float round = look.isOld ? 0.012f : 0;
    // The last ring lies higher than the one before and is narrower, so the hem turns inwards and
    // shows no open edge. Sleeves, trousers, shorts and skirt end in much the same way.
    shape.stack({{1.118f, 0.045f, 0.045f},
                 {1.112f, 0.062f, 0.058f},
                 {1.092f, 0.1f, 0.078f},
                 {1.066f, 0.152f, 0.092f},
                 {0.99f, 0.165f, 0.106f},
                 {0.91f, 0.156f, 0.11f + round},
                 {0.83f, 0.152f, 0.112f + round * 2},
                 {0.75f, 0.156f, 0.118f + round * 2},
                 {0.7f, 0.158f, 0.12f + round},
                 {0.682f, 0.152f, 0.114f + round},
                 {0.69f, 0.1f, 0.08f}},
                topPart, trunk, 24, 0.5f);

    for (const int side : {-1, 1}) {
        const Bone upper = side < 0 ? upperArmLeft : upperArmRight, fore = side < 0 ? foreArmLeft : foreArmRight;
        const float x = jointOf(upper).x;
        // The elbow's blend is centred on its joint: at 0.82 upper arm and forearm count half
        // each. At 0.97, where the two rules meet, both give the upper arm alone, so there is no
        // jump. Towards the shoulder the chest takes up to 0.45.
        const auto arm = [=](Vector3 place) {
            if (place.y > 0.97f) return Hold{upper, chest, 0.45f * eased(1, 1.08f, place.y)};
            return Hold{upper, fore, eased(0.855f, 0.785f, place.y)};
        };
        // Mirrors the offsets along x, so that one table of rings serves both arms.
        const float out = float(side);
        if (look.shortSleeves) {
            shape.stack({{1.074f, 0, 0, x - 0.03f * out},
                         {1.064f, 0.036f, 0.042f, x - 0.018f * out},
                         {1.02f, 0.058f, 0.06f, x},
                         {0.95f, 0.06f, 0.06f, x + 0.006f * out},
                         {0.905f, 0.062f, 0.062f, x + 0.008f * out},
                         {0.9f, 0.05f, 0.05f, x + 0.008f * out}},
                        sleevePart, arm, 14);
            // The bare arm begins at 0.95, inside the sleeve, which ends at 0.9. The overlap hides
            // its upper end.
            shape.stack({{0.95f, 0.03f, 0.03f, x},
                         {0.92f, 0.044f, 0.044f, x},
                         {0.82f, 0.041f, 0.041f, x},
                         {0.7f, 0.035f, 0.035f, x},
                         {0.63f, 0.03f, 0.032f, x}},
                        skinPart, arm, 12);
        } else {
            shape.stack({{1.074f, 0, 0, x - 0.03f * out},
                         {1.064f, 0.036f, 0.042f, x - 0.018f * out},
                         {1.01f, 0.054f, 0.057f, x - 0.002f * out},
                         {0.93f, 0.053f, 0.054f, x + 0.004f * out},
                         {0.82f, 0.048f, 0.05f, x + 0.004f * out},
                         {0.72f, 0.046f, 0.046f, x},
                         {0.655f, 0.046f, 0.046f, x},
                         {0.64f, 0.042f, 0.042f, x},
                         {0.645f, 0.02f, 0.02f, x}},
                        sleevePart, arm, 14);
        }
        // A mitten with a thumb.
        shape.stack(
            {{0.67f, 0.02f, 0.022f, x},
             {0.63f, 0.028f, 0.034f, x},
             {0.59f, 0.03f, 0.043f, x, 0.002f},
             {0.55f, 0.026f, 0.038f, x - 0.004f * out, 0.004f},
             {0.525f, 0, 0, x - 0.008f * out, 0.004f}},
            skinPart, [=](Vector3) { return on(fore); }, 12);
        shape.ball({x - 0.006f * out, 0.6f, 0.042f}, {0.014f, 0.028f, 0.016f}, skinPart, fore, 8);

        const Bone thigh = side < 0 ? thighLeft : thighRight, shin = side < 0 ? shinLeft : shinRight,
                   foot = side < 0 ? footLeft : footRight;
        const float at = jointOf(thigh).x;
        // As with the arm, the rules agree where they meet: the thigh alone at 0.55 and the shin
        // alone at 0.2. The knee's blend is centred on its joint at 0.36, and from 0.72 upwards
        // the leg follows the hips.
        const auto leg = [=](Vector3 place) {
            if (place.y > 0.55f) return Hold{thigh, hips, eased(0.6f, 0.72f, place.y)};
            if (place.y > 0.2f) return Hold{thigh, shin, eased(0.4f, 0.32f, place.y)};
            return on(shin);
        };
        if (look.worn == Worn::trousers)
            shape.stack({{0.74f, 0.03f, 0.06f, at},
                         {0.7f, 0.066f, 0.096f, at},
                         {0.6f, 0.08f, 0.092f, at},
                         {0.48f, 0.074f, 0.08f, at},
                         {0.36f, 0.066f, 0.071f, at},
                         {0.22f, 0.061f, 0.066f, at},
                         {0.1f, 0.062f, 0.067f, at, 0.002f},
                         {0.075f, 0.058f, 0.064f, at, 0.002f},
                         {0.085f, 0.03f, 0.03f, at}},
                        belowPart, leg, 16);
        else {
            const bool shorts = look.worn == Worn::shorts;
            if (shorts)
                shape.stack({{0.74f, 0.03f, 0.06f, at},
                             {0.7f, 0.066f, 0.096f, at},
                             {0.6f, 0.082f, 0.094f, at},
                             {0.48f, 0.081f, 0.088f, at},
                             {0.425f, 0.083f, 0.089f, at},
                             {0.42f, 0.06f, 0.06f, at}},
                            belowPart, leg, 16);
            // Starts at 0.6, which shorts and skirt both cover, as they reach down to about 0.42.
            shape.stack({{0.6f, 0.05f, 0.05f, at},
                         {0.5f, 0.058f, 0.062f, at},
                         {0.36f, 0.048f, 0.052f, at},
                         {0.24f, 0.046f, 0.052f, at, -0.004f},
                         {0.12f, 0.036f, 0.038f, at},
                         {0.07f, 0.034f, 0.036f, at}},
                        skinPart, leg, 14);
        }
        // The rings move forward as they go down, to 0.04, which makes the toes. The last has no
        // width and lies at height 0, closing the sole on the ground.
        shape.stack(
            {{0.125f, 0.036f, 0.04f, at, -0.006f},
             {0.12f, 0.046f, 0.05f, at, -0.004f},
             {0.09f, 0.05f, 0.066f, at, 0.01f},
             {0.06f, 0.054f, 0.096f, at, 0.032f},
             {0.025f, 0.058f, 0.108f, at, 0.04f},
             {0.004f, 0.056f, 0.106f, at, 0.04f},
             {0, 0, 0, at, 0.04f}},
            shoePart, [=](Vector3) { return on(foot); }, 18, 0.4f);
    }

    if (look.worn == Worn::skirt) {
        const auto skirt = [](Vector3 place) {
            // The share of the thigh grows down the skirt to 0.75, but fades to nothing at the
            // middle. It is full from |x| = 1/14, about 0.071, and at 0.05 on the hem it is 0.7 *
            // 0.75 = 0.525. The bone changes from left to right at x = 0, and without this fading
            // the cloth would tear there.
            const float down = eased(0.72f, 0.45f, place.y) * 0.75f * std::min(std::abs(place.x) * 14, 1.f);
            return Hold{hips, place.x < 0 ? thighLeft : thighRight, down};
        };
        shape.stack({{0.78f, 0.12f, 0.09f},
                     {0.72f, 0.138f, 0.102f},
                     {0.66f, 0.168f, 0.136f},
                     {0.54f, 0.2f, 0.178f},
                     {0.42f, 0.225f, 0.205f},
                     {0.412f, 0.215f, 0.195f},
                     {0.45f, 0.17f, 0.15f}},
                    belowPart, skirt, 28);
    }

    if (look.extra == Extra::scarf) {
        const auto ring = [](float round, float down) {
            const float angle = (2 * round - 0.5f) * pi, turn = (down * 2 + 0.5f) * pi;
            const float out = 0.094f + 0.036f * std::cos(turn);
            return Vector3{std::cos(angle) * out * 1.1f, 1.118f + 0.034f * std::sin(turn) - 0.014f * std::sin(angle),
                           std::sin(angle) * out};
        };
        shape.wind(20, 10, extraPart, ring, [](Vector3) { return on(chest); });
        shape.stack(
            {{1.13f, 0.02f, 0.02f, 0.045f, 0.1f},
             {1.08f, 0.036f, 0.016f, 0.05f, 0.122f},
             {0.98f, 0.04f, 0.014f, 0.055f, 0.13f},
             {0.88f, 0.043f, 0.013f, 0.06f, 0.132f},
             {0.87f, 0, 0, 0.06f, 0.13f}},
            extraPart, [](Vector3) { return on(chest); }, 12, 2);
    }
    if (look.extra == Extra::backpack) {
        shape.stack(
            {{1.06f, 0, 0, 0, -0.17f},
             {1.05f, 0.08f, 0.04f, 0, -0.17f},
             {1, 0.115f, 0.062f, 0, -0.175f},
             {0.88f, 0.122f, 0.074f, 0, -0.18f},
             {0.78f, 0.115f, 0.068f, 0, -0.175f},
             {0.75f, 0.09f, 0.05f, 0, -0.17f},
             {0.745f, 0, 0, 0, -0.17f}},
            extraPart, [](Vector3) { return on(chest); }, 20, 1.5f);
        for (const float x : {-0.1f, 0.1f}) {
            // `way` leads from the back over the shoulder to the front. It also tilts the
            // cross-section, so that the strap's thin side faces away from the arc all along.
            const auto strap = [x](float round, float down) {
                const float angle = (2 * round - 0.5f) * pi, way = down * pi; // over the shoulder
                const Vector3 middle{x, 0.92f + 0.178f * std::sin(way), -0.016f - 0.138f * std::cos(way)};
                return middle + Vector3{std::cos(angle) * 0.019f, std::sin(way) * std::sin(angle) * 0.008f,
                                        -std::cos(way) * std::sin(angle) * 0.008f};
            };
            shape.wind(8, 14, extraPart, strap, [](Vector3) { return on(chest); });
        }
    }
    if (look.extra == Extra::hat || look.extra == Extra::cap) {
        const bool isHat = look.extra == Extra::hat;
        // Covers the head down to 0.36, where the brim starts, so the two numbers must change
        // together. A hat's extra height fades to nothing at that rim.
        const auto dome = [=](float round, float down) {
            Vector3 place = headPoint(round, down * 0.36f, 1.1f);
            if (isHat) place.y += 0.03f * (1 - eased(0, 1, down));
            return place;
        };
        shape.wind(28, 10, extraPart, dome, [](Vector3) { return on(head); });
        const auto brim = [=](float round, float down) {
            // Only the front half counts, so a cap's peak reaches 0.012 + 0.12 = 0.132 in front
            // and shrinks to a rim of 0.012 at the sides and behind.
            const float angle = (2 * round - 0.5f) * pi, front = std::max(std::sin(angle), 0.f);
            const float far = isHat ? 0.15f : 0.012f + 0.12f * front * front;
            // Goes from 0 at the head to 1 at the outer rim and back to 0, so one winding makes
            // both the upper and the lower face.
            const float out = down < 0.5f ? down * 2 : 2 - down * 2; // above, then below
            const Vector3 edge = headPoint(round, 0.36f, 1.09f);
            const Vector3 away = normalized(Vector3{edge.x, 0, edge.z});
            // The faces lie 0.012 apart, and both sink with the distance out: a hat's rim by 0.16
            // * 0.15 * 1.4, about 0.034.
            return edge + away * (far * out) +
                   Vector3{0, (down < 0.5f ? 0.006f : -0.006f) - 0.16f * far * out * (isHat ? 1.4f : 2), 0};
        };
        shape.wind(32, 8, extraPart, brim, [](Vector3) { return on(head); });
    }
    return std::move(shape).mesh();
}

} // namespace standin
