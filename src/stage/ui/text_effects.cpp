/*
 * Moves, turns, scales and tints the four corners of one letter for a given moment. Two tables
 * hold the built-in effects by name; find joins an entry with the caller's values into a function,
 * and effectOf does the same for a preset made of curves. Appearances and presets without an
 * emission go by the letter's age and return false once it reaches their duration. Built-in
 * behaviours and presets with an emission return true at every call, so whoever runs them keeps
 * drawing.
 */
#include "stage/ui/text_effects.h"
#include "stage/core/text.h"
#include <cmath>

namespace stage {
namespace {

constexpr float turnOfTwoPi = 2 * pi;

// The same for the same numbers.
Vector2 randomDirection(int letter, int round = 0) {
    // Unsigned numbers wrap on overflow, which mixes the bits. The upper 24 bits, as many as a
    // float holds exactly, become a part of a full turn, from 0 to below 1. Letter 0 in round 0
    // gives angle 0, the direction (1, 0).
    const auto mixed = std::uint32_t(letter * 2654435761u ^ round * 40503u) * 2246822519u;
    const float angle = float(mixed >> 8) / float(1 << 24) * turnOfTwoPi;
    return {std::cos(angle), std::sin(angle)};
}

// From -1 to 1. A waveSize of 0 moves all letters together; otherwise each is that many radians
// ahead of the one before it.
float wave(const LetterMoment& at, float frequency, float waveSize) {
    return std::sin(at.time * frequency + float(at.number) * waveSize);
}

Color ofHue(float hue) {
    // Hue 0 is red: the offset 0 gives |0 - 3| - 1 = 2, cut to 1, while 2/3 gives |4 - 3| - 1 = 0
    // and 1/3 gives |2 - 3| - 1 = 0.
    const auto channel = [&](float offset) { return clamp(std::abs(repeat(hue + offset, 1) * 6 - 3) - 1, 0, 1); };
    return {channel(0), channel(2 / 3.f), channel(1 / 3.f), 1};
}

// The effects are plain function pointers, so they capture nothing and are handed the values at
// each call. Without a duration, as in the table of behaviours, an effect has no end.
template <class Values> struct Named {
    std::string_view name;
    void (*change)(Letter& letter, const LetterMoment& at, const Values& values, float part);
    float Values::* duration = nullptr;
};

// `part` goes from 0, where a letter comes, to 1, where it is as it should be.
constexpr Named<AppearanceValues> appearances[] = {
    {"size",
     [](Letter& letter, const LetterMoment&, const AppearanceValues& v, float part) {
         const float size = lerp(v.sizeAmplitude, 1, part);
         letter.scale({size, size}, letter.middle());
     },
     &AppearanceValues::sizeDuration},
    {"fade", [](Letter& letter, const LetterMoment&, const AppearanceValues&, float part) { letter.color.a *= part; },
     &AppearanceValues::fadeDuration},
    {"verticalExpand",
     [](Letter& letter, const LetterMoment&, const AppearanceValues& v, float part) {
         letter.scale({1, part}, letter.corners[v.verticalFromBottom ? 3 : 0]);
     },
     &AppearanceValues::verticalExpandDuration},
    {"horizontalExpand",
     [](Letter& letter, const LetterMoment&, const AppearanceValues& v, float part) {
         const bool left = v.horizontalExpandStart == ExpandFrom::left,
                    right = v.horizontalExpandStart == ExpandFrom::right;
         letter.scale({part, 1}, left ? letter.corners[0] : right ? letter.corners[1] : letter.middle());
     },
     &AppearanceValues::horizontalExpandDuration},
    {"diagonalExpand",
     [](Letter& letter, const LetterMoment&, const AppearanceValues& v, float part) {
         letter.scale({part, part}, letter.corners[v.diagonalFromBttmLeft ? 3 : 1]);
     },
     &AppearanceValues::diagonalExpandDuration},
    {"offset",
     [](Letter& letter, const LetterMoment& at, const AppearanceValues& v, float part) {
         // The letter starts a full offset away and comes home: with a direction of length 1, an
         // amplitude of 10 and a strength of 1, it is 5 away at half time.
         letter.move(v.offsetDir * (v.offsetAmplitude * at.strength * (1 - part)));
     },
     &AppearanceValues::offsetDuration},
    {"rotation",
     [](Letter& letter, const LetterMoment&, const AppearanceValues& v, float part) {
         letter.turn(v.rotationStartAngle * (1 - part), letter.middle());
     },
     &AppearanceValues::rotationDuration},
    {"randomDir",
     [](Letter& letter, const LetterMoment& at, const AppearanceValues& v, float part) {
         letter.move(randomDirection(at.number) * (v.randomDirAmplitude * at.strength * (1 - part)));
     },
     &AppearanceValues::randomDirDuration},
};

constexpr Named<BehaviorValues> behaviors[] = {
    {"wiggle",
     [](Letter& letter, const LetterMoment& at, const BehaviorValues& v, float) {
         letter.move(randomDirection(at.number) * (v.wiggleAmplitude * at.strength * wave(at, v.wiggleFrequency, 1)));
     }},
    {"wave",
     [](Letter& letter, const LetterMoment& at, const BehaviorValues& v, float) {
         letter.move({0, v.waveAmplitude * at.strength * wave(at, v.waveFrequency, v.waveWaveSize)});
     }},
    {"angle",
     [](Letter& letter, const LetterMoment& at, const BehaviorValues& v, float) {
         letter.turn(at.time * v.angleSpeed + float(at.number) * v.angleDiffBetweenChars, letter.middle());
     }},
    {"swing",
     [](Letter& letter, const LetterMoment& at, const BehaviorValues& v, float) {
         letter.turn(v.swingAmplitude * wave(at, v.swingFrequency, v.swingWaveSize), letter.middle());
     }},
    {"shake",
     [](Letter& letter, const LetterMoment& at, const BehaviorValues& v, float) {
         // The round goes into the random number, so the direction jumps from round to round and
         // holds in between. The lower limit keeps a delay of 0 from dividing by zero.
         const int round = toInt(at.time / std::max(v.shakeDelay, 0.001f));
         letter.move(randomDirection(at.number, round) * (v.shakeStrength * at.strength));
     }},
    {"size",
     [](Letter& letter, const LetterMoment& at, const BehaviorValues& v, float) {
         // Halved and raised by 0.5, the wave runs from 0 to 1, so the size stays between 1 and
         // the amplitude: at 1.4 and a wave of 0 it is 1.2.
         const float size = lerp(1, v.behaviorSizeAmplitude, wave(at, v.sizeFrequency, v.sizeWaveSize) / 2 + 0.5f);
         letter.scale({size, size}, letter.middle());
     }},
    {"slide",
     [](Letter& letter, const LetterMoment& at, const BehaviorValues& v, float) {
         letter.move({v.slideAmplitude * at.strength * wave(at, v.slideFrequency, v.slideWaveSize), 0});
     }},
    {"bounce",
     [](Letter& letter, const LetterMoment& at, const BehaviorValues& v, float) {
         letter.move({0, v.bounceAmplitude * at.strength * std::abs(wave(at, v.bounceFrequency, v.bounceWaveSize))});
     }},
    {"hueShift",
     [](Letter& letter, const LetterMoment& at, const BehaviorValues& v, float) {
         letter.color = letter.color * ofHue(at.time * v.hueShiftSpeed + float(at.number) * v.hueShiftWaveSize);
     }},
    {"fade", [](Letter& letter, const LetterMoment& at, const BehaviorValues& v,
                float) { letter.color.a *= clamp(1 - (at.age - v.fadeDelay), 0, 1); }},
    {"dangle",
     [](Letter& letter, const LetterMoment& at, const BehaviorValues& v, float) {
         const float aside = v.dangleAmplitude * at.strength * wave(at, v.dangleFrequency, v.dangleWaveSize);
         // Only one edge moves, which slants the letter: the upper corners 0 and 1 when the lower
         // edge is held, otherwise 2 and 3.
         for (const int corner : {0, 1}) letter.corners[v.dangleAnchorBottom ? corner : corner + 2].x += aside;
     }},
    {"pend",
     [](Letter& letter, const LetterMoment& at, const BehaviorValues& v, float) {
         const Vector2 hook = (letter.corners[v.pendInverted ? 2 : 0] + letter.corners[v.pendInverted ? 3 : 1]) / 2;
         letter.turn(v.pendAmplitude * wave(at, v.pendFrequency, v.pendWaveSize), hook);
     }},
};

// The function holds references to the table's entry, which lasts as long as the program, and to
// the caller's values, so a change to these shows at the next call.
template <class Values>
TextEffect find(std::span<const Named<Values>> effects, std::string_view name, const Values& values) {
    for (const Named<Values>& effect : effects)
        if (sameText(effect.name, name))
            return [&effect, &values](Letter& letter, const LetterMoment& at) {
                const float duration = effect.duration ? values.*effect.duration : 0;
                // From an age of 0 on, a duration of 0 ends the effect here, before the division
                // below.
                if (effect.duration && !(at.age < duration)) return false;
                effect.change(letter, at, values, effect.duration ? at.age / duration : 1);
                return true;
            };
    return {};
}

float lengthOf(const Curve& curve) { return curve.keys().empty() ? 0 : curve.keys().back().time; }

} // namespace

void Letter::move(Vector2 by) {
    for (Vector2& corner : corners) corner += by;
}
void Letter::turn(float degrees, Vector2 about) {
    const float cosine = std::cos(degrees * degree), sine = std::sin(degrees * degree);
    for (Vector2& corner : corners) {
        // Both new coordinates need both old ones, hence the copy. With y going up, positive
        // angles turn against the clock: (1, 0) by 90 degrees becomes (0, 1).
        const Vector2 from = corner - about;
        corner = about + Vector2{from.x * cosine - from.y * sine, from.x * sine + from.y * cosine};
    }
}
void Letter::scale(Vector2 by, Vector2 about) {
    for (Vector2& corner : corners) corner = about + (corner - about) * by;
}

TextEffect appearance(std::string_view name, const AppearanceValues& values) {
    return find<AppearanceValues>(appearances, name, values);
}
TextEffect behavior(std::string_view name, const BehaviorValues& values) {
    return find<BehaviorValues>(behaviors, name, values);
}

float LetterEmission::at(float time, float cycle) const {
    // Attack, full strength, decay: with an attack of 0.5 seconds, 2 cycles of 1 second and no
    // override, the strength is 1 from 0.5 to 2.5, and then the decay curve is read from its own
    // 0.
    const float attack = lengthOf(attackCurve), lasts = overrideDuration > 0 ? overrideDuration : cycle * float(cycles);
    if (time < attack) return attackCurve.at(time);
    if (continueForever || time < attack + lasts) return 1;
    return decayCurve.keys().empty() ? 0 : decayCurve.at(time - attack - lasts);
}

float TextPreset::duration() const {
    float longest = color.enabled ? color.duration : 0;
    for (const LetterCurve* curve : {&movementX, &movementY, &movementZ, &scaleX, &scaleY, &rotX, &rotY, &rotZ})
        if (curve->enabled) longest = std::max(longest, lengthOf(curve->curve));
    return longest;
}

TextEffect effectOf(const TextPreset& preset) {
    // The duration is worked out once, here, while the curves are read at each call; a preset
    // whose curves change in length needs a new effect.
    return [&preset, duration = preset.duration()](Letter& letter, const LetterMoment& at) {
        // Without an emission the preset plays once, by the letter's age. With one it follows the
        // time of the whole text and is never over, even at weight 0.
        if (!preset.emission && at.age >= duration) return false;
        const float time = preset.emission ? at.time : at.age;
        const float weight = preset.emission ? preset.emission->at(at.time, duration) : 1;
        // The weight blends from the untouched value, 1 for a scale and 0 for the others: a scale
        // curve at 3 with amplitude 1 and weight 0.5 gives 2.
        const auto value = [&](const LetterCurve& curve, float without) {
            const float offset = preset.emission ? float(at.number) * curve.charsTimeOffset : 0;
            return curve.enabled ? lerp(without, curve.curve.at(time + offset) * curve.amplitude, weight) : without;
        };
        // Seen from the front, a letter that turns about its own axes becomes narrower or lower.
        const auto seen = [&](const LetterCurve& curve) { return std::cos(value(curve, 0) * degree); };
        // Scaling about the middle leaves it in place, so the turn can use the same point. The
        // move has to come last, or the turn would swing the letter around a point it has left.
        const Vector2 middle = letter.middle();
        letter.scale({value(preset.scaleX, 1) * seen(preset.rotY), value(preset.scaleY, 1) * seen(preset.rotX)},
                     middle);
        letter.turn(value(preset.rotZ, 0), middle);
        letter.move(Vector2{value(preset.movementX, 0), value(preset.movementY, 0)} * at.strength);
        if (preset.color.enabled && preset.color.duration > 0) {
            const float part = (time + float(at.number) * preset.color.charsTimeOffset) / preset.color.duration;
            letter.color = letter.color * lerp(Color::white, preset.color.gradient.at(repeat(part, 1)), weight);
        }
        return true;
    };
}

} // namespace stage
