/*
 * Builds people as avatars out of a look and works out how their bones stand at each step.
 * People::add makes the Person, joins his parts and gives the avatar a callback that runs
 * Person::step with the time. walks, stands, sits and goes note what he does and where; step then
 * builds a fresh pose in layers, a later layer overwriting an earlier one, and place turns it into
 * bone matrices. People added through the same People share one pointer to whoever goes led last,
 * and walkers read it to step aside for him.
 */
#include "native/engine/builders/people.h"
#include "native/engine/builders/people_body.h"
#include "native/engine/builders/sky.h"
#include <utility>

namespace standin {
namespace {

using stage::clamp;
using stage::lerp;
using stage::Matrix4;
using stage::pi;

// reach bends the knee by these lengths, while place sets the bones apart by jointOf: both must
// agree, or feet miss the spot they are sent to.
constexpr float thighLength = 0.3f, shinLength = 0.27f, ankleHeight = 0.09f;

// Angles in degrees: forward is how far a limb swings to the front, out to its own side.
struct Limbs {
    Vector3 hipsPlace = jointOf(hips);
    Vector3 turns[boneCount]{}; // as of `Thing::turned`

    // Replaces all three angles of the bone, so the last call wins; the layers in step rely on
    // this.
    void swing(Bone bone, float forward, float aside = 0, float about = 0) { turns[bone] = {-forward, about, aside}; }
};

// Puts an ankle where it belongs, in front of its hip and above the ground, and bends the knee for it.
void reach(Limbs& pose, bool right, float forward, float high, float toesUp) {
    // Height of the hip joint above the ankle: the thigh joint moves up and down with the hips,
    // but their tilt is left out.
    const float up = pose.hipsPlace.y - (jointOf(hips).y - jointOf(thighLeft).y) - high;
    // Kept just short of a straight leg, 0.569, and not below 0.2. A spot 0.3 ahead and 0.5 down
    // is 0.583 away, so the foot stops a little before it.
    const float away = clamp(std::hypot(forward, up), 0.2f, (thighLength + shinLength) * 0.999f);
    // The angle between sides a and b of a triangle, by the law of cosines. The clamp keeps
    // rounding from handing acos a value beyond 1, which would give NaN.
    const auto corner = [](float a, float b, float opposite) {
        return std::acos(clamp((a * a + b * b - opposite * opposite) / (2 * a * b), -1, 1)) / stage::degree;
    };
    // The direction to the ankle plus the triangle's angle at the hip, so that the knee points to
    // the front. With the ankle 0.5 straight below, the thigh swings 27 degrees forward and the
    // shin bends 57 back.
    const float thigh = std::atan2(forward, up) / stage::degree + corner(thighLength, away, shinLength);
    const float knee = corner(thighLength, shinLength, away) - 180;
    pose.swing(right ? thighRight : thighLeft, thigh);
    pose.swing(right ? shinRight : shinLeft, knee);
    // Takes back the turns of thigh and shin, which the foot inherits, so that toesUp is measured
    // from the ground and not from the shin.
    pose.swing(right ? footRight : footLeft, toesUp - thigh - knee);
}

// Where a foot is in a step: on the ground it stays behind as the body goes on, then it swings to the front.
constexpr float onGround = 0.6f;
// One phase is a whole cycle of one foot: 0 to 0.6 on the ground, the rest in the air. Both
// branches give the same place and tilt where they meet, at 0.6 and at 1, so change their numbers
// together or the foot jumps.
void stride(Limbs& pose, bool right, float phase, float length) {
    phase -= std::floor(phase);
    if (phase < onGround) {
        const float part = phase / onGround;
        // The toes come down in the first 16% of the time on the ground, the heel lifts in the
        // last 38%.
        const float heelUp = clamp((part - 0.62f) / 0.38f, 0, 1), toesUp = clamp(1 - part / 0.16f, 0, 1);
        const float rise = heelUp * heelUp;
        reach(pose, right, length * (0.5f - part) + 0.03f * rise, ankleHeight + 0.055f * rise + 0.01f * toesUp,
              18 * toesUp - 38 * rise);
    } else {
        const float part = (phase - onGround) / (1 - onGround), eased = part * part * (3 - 2 * part);
        reach(pose, right, length * (eased - 0.5f) + 0.03f * (1 - eased),
              ankleHeight + 0.055f * (1 - part) + 0.07f * std::sin(part * pi) + 0.01f * part,
              lerp(Vector2{-38, 0}, Vector2{18, 0}, eased).x);
    }
}

// The point so far along the way. On (0,0,0), (0,0,20), (8,0,20), 24 uses up the first 20 and ends
// halfway along the second piece, at (4,0,20). Past the end it is the last point, and a piece
// without length gives its start. The way must not be empty.
Vector3 spotOn(const std::vector<Vector3>& way, float at) {
    for (std::size_t i = 0; i + 1 < way.size(); ++i) {
        const float piece = distance(way[i], way[i + 1]);
        if (at <= piece) return lerp(way[i], way[i + 1], piece > 0 ? at / piece : 0);
        at -= piece;
    }
    return way.back();
}

// From the mesh as it was made to the mesh as it stands.
void place(const Limbs& pose, std::vector<Matrix4>& bones, float headSize, float lidsOpen) {
    // The parent of each bone in the order of Bone. A parent has to come before its children,
    // because the loop reads stands[parent] as already done; a new bone needs its entry here too.
    constexpr Bone parents[boneCount] = {hips,      hips,         chest, head,          head,
                                         chest,     upperArmLeft, chest, upperArmRight, hips,
                                         thighLeft, shinLeft,     hips,  thighRight,    shinRight};
    Matrix4 stands[boneCount];
    for (int i = 0; i < boneCount; ++i) {
        const Bone bone = Bone(i), parent = parents[i];
        const Vector3 turn = pose.turns[i];
        const Vector3 offset = i ? jointOf(bone) - jointOf(parent) : pose.hipsPlace;
        // The lids shrink by 3% while open and so sink below the skin. The size of the head passes
        // on to lids and tail, its children.
        const float size = bone == head ? headSize : bone == lids ? 1 - 0.03f * lidsOpen : 1;
        const Matrix4 own = Matrix4::trs(offset, stage::Quaternion::euler(turn), Vector3::one * size);
        stands[i] = i ? stands[parent] * own : own;
        // First brings the bone's joint to the origin, as the mesh is modelled around the standing
        // body, then moves it to where the bone is now.
        bones[i] = stands[i] * Matrix4::trs(-jointOf(bone), {});
    }
}

} // namespace

// Made from the number alone, without chance. Lists of 7, 5, 8, 6 and 3 entries bring the whole
// look back after 840 people. Number 2, for example, has a ponytail, a plain top, a skirt and a
// laugh.
PersonLook somebody(int number) {
    // The lists repeat after different numbers of people: few look alike.
    const auto one = [number](const auto& list) { return list[std::size_t(number) % std::size(list)]; };
    constexpr std::pair<Color, Color> skinsAndHairs[] = {{rgb(0xf0c4a0), rgb(0x6b4226)}, {rgb(0x8d5a3c), rgb(0x261d1b)},
                                                         {rgb(0xf3cfb0), rgb(0xd0a050)}, {rgb(0xd9a074), rgb(0x2a1f1c)},
                                                         {rgb(0xf3cfb0), rgb(0xa8482c)}, {rgb(0x5f3b2a), rgb(0x261d1b)},
                                                         {rgb(0xf0c4a0), rgb(0xcfcbc2)}};
    constexpr Hair cuts[] = {Hair::bob, Hair::shortCut, Hair::ponytail, Hair::curls, Hair::bun};
    constexpr Color tops[] = {rgb(0xd9534a), rgb(0x3f8f86), rgb(0xf0c24a), rgb(0x8a6fb0),
                              rgb(0xe9dfc6), rgb(0x3f7fa8), rgb(0xd98a3c), rgb(0x7a8f5a)};
    constexpr Cloth cloths[] = {Cloth::plain,   Cloth::striped, Cloth::plain,
                                Cloth::checked, Cloth::dotted,  Cloth::plain};
    constexpr Color below[] = {rgb(0x3d4a66), rgb(0x6a5a48), rgb(0x4d4a5a)};
    const auto [skin, hair] = one(skinsAndHairs);
    return {.skin = skin,
            .hair = hair,
            .eyes = number % 3 ? rgb(0x4a3020) : rgb(0x4a6a8a),
            .cut = one(cuts),
            .top = one(tops),
            .cloth = one(cloths),
            .worn = number % 4 == 2 ? Worn::skirt : Worn::trousers,
            .below = one(below),
            .laughs = number % 3 != 1};
}

// Does not move him yet: step works out his place from the time, as from + speed * seconds.
// Calling this again with another speed therefore makes him jump. The way needs points that lie
// apart, since step divides by its length.
Person& Person::walks(std::vector<Vector3> way, float speed, float from) {
    m_does = Does::walk;
    if (way.front() != way.back()) way.insert(way.end(), way.rbegin() + 1, way.rend());
    m_way = std::move(way);
    m_speed = speed;
    m_from = from;
    return *this;
}

Person& Person::stands(Vector3 place, Vector3 lookingAt) {
    m_does = Does::stand;
    // Looks at a point of his own height, so that he stays upright however high the target is.
    m_avatar->at(place).facing({lookingAt.x, place.y, lookingAt.z});
    return *this;
}

Person& Person::sits(Vector3 seat, Vector3 lookingAt) {
    // Lowers him until his hips are 0.1 of his size above the seat. stands also sets what he does,
    // so Does::sit has to come after it.
    stands(seat - Vector3{0, (jointOf(hips).y - 0.1f) * m_size, 0}, lookingAt);
    m_does = Does::sit;
    return *this;
}

Person& Person::goes(Vector3 place, float heading, float speed) {
    // Counts steps by the ground covered since the last call, so it must read the old place before
    // at() changes it. The first call adds none: the jump to where he begins is no walking.
    if (m_does == Does::follow) m_steps += distance(place, m_avatar->pose().place) / (stepLength(speed) * m_size);
    m_does = Does::follow;
    *m_led = m_avatar;
    m_speed = speed;
    m_avatar->at(place).turned({0, heading, 0});
    return *this;
}

// Works in the walker's own directions, with z along his way. Someone over 1.6 ahead or behind, or
// over 0.75 to the side, gives no step aside. Otherwise he keeps 0.75 away: for one at x 0.2 he
// goes to -0.55, but if he is already at 0.4 he goes on to 0.95 and does not change sides halfway.
Vector3 roundOther(const Pose& walks, Vector3 other, Vector3 aside) {
    constexpr float near = 1.6f, room = 0.75f;
    const Quaternion back = walks.turn.inverse();
    const Vector3 met = back * (other - walks.place), now = back * aside;
    if (std::abs(met.z) > near || std::abs(met.x) > room) return {};
    return walks.turn * Vector3{met.x - std::copysign(room, met.x - now.x), 0, 0};
}

void Person::step(float seconds, World::Bones& bones) {
    // Shifts the waves by his own number, so that people do not sway in time with each other.
    const float now = seconds + m_own * 7;
    const auto wave = [now](float often, float start = 0) { return std::sin((now * often + start) * 2 * pi); };
    Limbs pose;
    const auto moveArm = [&](bool right, float forward, float out, float elbow) {
        pose.swing(right ? upperArmRight : upperArmLeft, forward, right ? out : -out);
        pose.swing(right ? foreArmRight : foreArmLeft, elbow);
    };
    float headAbout = 9 * wave(0.11f) + 5 * wave(0.29f, 0.3f), headUp = 3 * wave(0.17f, 0.6f);

    const float length = stepLength(m_speed);
    const auto walk = [&](float phase) {
        const float turn = phase * 2 * pi, front = std::cos(turn), lively = clamp(m_speed / m_size, 0.4f, 1.4f);
        // The hips sink twice in a cycle, when the feet are furthest apart, and rise as one leg
        // passes the other.
        pose.hipsPlace += {0.012f * std::sin(turn - 0.3f), -0.015f - 0.009f * std::cos(2 * turn), 0};
        pose.turns[hips] = {2 * lively, -6 * front, 2.2f * std::sin(turn)};
        pose.turns[chest] = {2 * lively, 11 * front, -3 * std::sin(turn)};
        stride(pose, true, phase, length);
        stride(pose, false, phase + 0.5f, length);
        // Each arm swings against the leg of its side: at phase 0 the right foot is in front and
        // the right arm behind.
        moveArm(true, -26 * lively * front, 7, 20 + 12 * std::max(-front, 0.f));
        moveArm(false, 26 * lively * front, 7, 20 + 12 * std::max(front, 0.f));
        pose.swing(tail, -10 * lively + 7 * std::sin(2 * turn), 7 * std::sin(turn - 0.8f));
        // Hips turn by -6 and chest by 11 times front; these 5 take back the rest, so the face
        // keeps looking ahead.
        headAbout -= 5 * front;
        headUp -= 3 * lively;
    };
    const auto rest = [&] {
        const float lean = wave(0.07f); // from one leg to the other
        pose.hipsPlace += {0.016f * lean, -0.008f - 0.003f * std::abs(lean), 0};
        pose.turns[hips] = {0, 3 * wave(0.05f), -1.5f * lean};
        pose.turns[chest] = {1.2f * wave(0.28f), 3 * wave(0.09f), 2 * lean};
        moveArm(true, 3 * wave(0.13f), 8 + wave(0.28f), 14 + 4 * wave(0.1f));
        moveArm(false, 3 * wave(0.12f, 0.4f), 8 + wave(0.28f), 14 + 4 * wave(0.09f, 0.2f));
        pose.swing(tail, 2 * wave(0.4f), 3 * wave(0.31f));
        // Sitting undoes the sway of the hips and replaces the arms. Legs dangle, one against the
        // other, below size 0.8: a child of 0.7 does it, an old adult of 0.96 does not.
        if (m_does == Does::sit) {
            pose.hipsPlace = jointOf(hips);
            pose.turns[hips] = {};
            for (const bool right : {false, true}) {
                const float dangling = m_size < 0.8f ? 16 * wave(0.7f, right ? 0.5f : 0) : 0;
                pose.swing(right ? thighRight : thighLeft, 82, right ? 5 : -5);
                pose.swing(right ? shinRight : shinLeft, -80 + dangling);
                moveArm(right, 24, 6, 42);
            }
        } else {
            // After the sway is set, since reach reads the height of the hips: so the knees give
            // way and the feet stay on the ground.
            reach(pose, true, 0.015f, ankleHeight, 0);
            reach(pose, false, -0.01f, ankleHeight, 0);
        }
    };

    if (m_does == Does::walk) {
        float whole = 0;
        for (std::size_t i = 0; i + 1 < m_way.size(); ++i) whole += distance(m_way[i], m_way[i + 1]);
        const float gone = m_from + m_speed * seconds;
        // Wraps any distance into the way, also one below 0: with a whole of 56, -0.25 becomes
        // 55.75.
        const auto at = [&](float along) { return spotOn(m_way, along - whole * std::floor(along / whole)); };
        // Faces along the line from 0.35 behind to 0.35 ahead, which rounds the corners. He is set
        // on the way itself first, because roundOther measures from there; his step aside is added
        // after it.
        m_avatar->at(at(gone)).facing(at(gone) + at(gone + 0.35f) - at(gone - 0.35f));
        const Vector3 wanted = *m_led ? roundOther(m_avatar->pose(), (*m_led)->pose().place, m_aside) : Vector3();
        // Eases by the time passed, so the pace does not depend on how often step runs: 0.2
        // seconds cover 63% of what is left.
        m_aside = lerp(m_aside, wanted, 1 - std::exp(-5 * (seconds - std::exchange(m_seconds, seconds))));
        m_avatar->at(at(gone) + m_aside);
        // In the 0.6 of a cycle that a foot is down, the body moves on by just one step length in
        // his size, so feet do not slide.
        walk(gone * onGround / (length * m_size) + m_own);
    } else {
        rest();
    }
    if (const float share = clamp(m_speed / m_size, 0, 1); m_does == Does::follow && share > 0) {
        // walk adds to the hips' place, so it needs a fresh pose; the two are then mixed by speed,
        // and at half his size a second he is half walking.
        const Limbs standing = std::exchange(pose, Limbs());
        walk(m_steps * onGround);
        pose.hipsPlace = lerp(standing.hipsPlace, pose.hipsPlace, share);
        for (int i = 0; i < boneCount; ++i) pose.turns[i] = lerp(standing.turns[i], pose.turns[i], share);
    }
    if (m_talks) { // with his hands
        const float busy = 0.5f + 0.5f * wave(0.13f);
        moveArm(true, 22 + 14 * busy + 8 * wave(0.9f), 12, 62 + 26 * wave(0.7f) * busy);
        // A walker keeps swinging his left arm. Otherwise the hands take turns, one lively while
        // the other is calmer.
        if (m_does != Does::walk) moveArm(false, 14 + 8 * wave(0.6f, 0.2f), 12, 48 + 20 * wave(0.5f) * (1 - busy));
        headUp += 4 * wave(0.8f) * busy;
    }
    // After talking and before holding: each takes over the right arm, so holding wins over
    // waving, and waving over talking.
    if (m_waves) {
        pose.turns[upperArmRight] = {-12, 0, 142};
        pose.turns[foreArmRight] = {0, 0, 22 + 24 * wave(1.5f)};
        headAbout *= 0.3f;
        pose.turns[chest].z -= 4;
    }
    if (m_holds) {
        pose.swing(upperArmRight, 112);
        pose.swing(foreArmRight, 24);
        headUp += 14;
    }
    // Last, as it cancels the chest's final tilt to the side and gathers what the layers added to
    // the head.
    pose.turns[head] = {-headUp, headAbout, -pose.turns[chest].z};

    // The lids close for 0.14 seconds about every three seconds, in a rhythm of his own.
    const float sinceBlink = std::fmod(now, 2.7f + m_own * 0.3f);
    place(pose, bones, m_headSize, sinceBlink > 0.14f);
    // A point 0.23 below the elbow, carried along by the forearm. It is scaled here because hand()
    // adds just place and turn.
    m_hand = bones[foreArmRight].point(jointOf(foreArmRight) - Vector3{0, 0.23f, 0}) * m_size;
}

Person& Person::appears(bool allAtOnce) {
    for (Thing* const part : m_parts)
        part->look(allAtOnce ? "_CHARACTER_BORN_EFFECT_FULL" : "_CHARACTER_BORN_EFFECT", 1);
    return *this;
}

Vector3 Person::hand() const {
    const auto [stands, turn] = m_avatar->pose();
    return stands + turn * m_hand;
}

People::People(World& world)
    : m_world(world)
    , m_head(world.mesh(headOf()))
    , m_skinMap(world.texture(skinMap()))
    , m_cheeks(world.texture(cheeks()))
    , m_smile(world.texture(mouth(false)))
    , m_laugh(world.texture(mouth(true)))
    , m_brows(world.texture(brows(false)))
    , m_oldBrows(world.texture(brows(true))) {}

// One picture for each iris colour, however many people have it. The list holds pointers, so
// references given out earlier stay good when it grows.
const Resource& People::eyesOf(Color color) {
    const auto known = std::ranges::find(m_eyes, color, &std::pair<Color, const Resource*>::first);
    return known != m_eyes.end() ? *known->second : *m_eyes.emplace_back(color, &m_world.texture(eyes(color))).second;
}

Person& People::add(const PersonLook& look) {
    const auto person = std::make_shared<Person>();
    // The callback shares ownership of the person, and People keeps no list of them: the reference
    // returned lives as long as that callback.
    Thing& avatar =
        m_world.avatar("person", [person](float seconds, World::Bones& bones) { person->step(seconds, bones); });
    person->m_avatar = &avatar;
    person->m_led = m_led;
    person->m_size = (look.isChild ? 0.7f : 1) * (look.isOld ? 0.96f : 1);
    person->m_headSize = look.isChild ? 1.14f : 1;
    // Comes from the colours, so the same look moves the same way each time.
    person->m_own = noise(look.top.r * 37 + look.hair.g * 11, look.below.b * 53 + look.skin.r * 7) * 5;
    avatar.size(Vector3::one * person->m_size);

    Material face{.shader = "Morwent/Character/CookFaceBaseColor", .hasTemplate = false};
    const auto color = [&](const char* name, Color value) {
        face.parameters.push_back({name, eMaterialParamType::kColor, record(value)});
    };
    const auto lay = [&](const std::string& name, const Resource& texture, Color value) {
        // Holds the texture by reference and asks for its id later, so the resource must outlive
        // the material.
        face.parameters.push_back(
            {name + "Map", eMaterialParamType::kTexture, [&texture](const Arguments&) { return texture.id; }});
        color((name + "Color").c_str(), value);
    };
    color("_SkinColor", look.skin);
    lay("_Blush", m_cheeks, {look.skin.r, look.skin.g * 0.62f, look.skin.b * 0.6f, 0.55f});
    lay("_Mouth", look.laughs ? m_laugh : m_smile, Color::white);
    lay("_Eye", eyesOf(look.eyes), Color::white);
    // The picture of the brows is white, so this colour alone tints them, a quarter darker than
    // the hair.
    lay("_Brow", look.isOld ? m_oldBrows : m_brows, look.hair * Color{0.75f, 0.75f, 0.75f, 1});

    constexpr stage::Bounds room{{0, 0.7f, 0}, {0.8f, 0.8f, 0.8f}};
    constexpr const char *body = "Vorko/Character/V4_1/Body", *hair = "Vorko/Character/V4_1/Hair";
    const auto part = [&](const Resource& mesh, const char* shader) -> Thing& {
        return *person->m_parts.emplace_back(&m_world.avatarPart(avatar, mesh, room, shader));
    };
    part(m_head, body).look("_BaseMap", m_world.headTexture(std::move(face)));
    part(m_world.mesh(bodyOf(look)), body)
        .look("_BaseMap", m_world.texture(clothesOf(look)))
        .look("_SkinMap", m_skinMap);
    if (look.cut != Hair::bald) part(m_world.mesh(hairOf(look)), hair).look("_BaseColor", look.hair);
    return *person;
}

} // namespace standin
