// What letters do while they come in, and while they are there. Angles are degrees, times seconds, everything else
// units or parts; wave sizes and offsets are the lead of each letter over the one before it.
#pragma once
#include "stage/core/curve.h"
#include "stage/core/maths.h"
#include <array>
#include <functional>
#include <optional>
#include <string>

namespace stage {

// One that is being drawn.
struct Letter {
    std::array<Vector2, 4> corners; // clockwise from the upper left one
    Color color = Color::white;     // its own is multiplied by it

    Vector2 middle() const { return (corners[0] + corners[2]) / 2; }
    void move(Vector2 by);
    void turn(float degrees, Vector2 about);
    void scale(Vector2 by, Vector2 about);
};

struct LetterMoment {
    int number;      // among the letters
    float time, age; // since the text began, and since the letter came
    float strength;  // of all movements
};

// False when a letter has come in, and the effect is over.
using TextEffect = std::function<bool(Letter& letter, const LetterMoment& at)>;

enum class ExpandFrom : std::int32_t { left, middle, right };

// Each effect is called like its values: "size", "verticalExpand", "wiggle", in any case.
struct AppearanceValues {
    float sizeDuration = 0.3f, sizeAmplitude = 0; // it starts that large, as a part of its size
    float fadeDuration = 0.3f;
    float verticalExpandDuration = 0.3f;
    bool verticalFromBottom = false;
    float horizontalExpandDuration = 0.3f;
    ExpandFrom horizontalExpandStart{};
    float diagonalExpandDuration = 0.3f;
    bool diagonalFromBttmLeft = false;
    Vector2 offsetDir{0, 1};
    float offsetDuration = 0.3f, offsetAmplitude = 10;
    float rotationDuration = 0.3f, rotationStartAngle = 180;
    float randomDirDuration = 0.3f, randomDirAmplitude = 10;
};
struct BehaviorValues {
    float wiggleAmplitude = 2, wiggleFrequency = 7;
    float waveFrequency = 4, waveAmplitude = 7, waveWaveSize = 0.4f;
    float angleSpeed = 180, angleDiffBetweenChars = 10;
    float swingAmplitude = 25, swingFrequency = 3, swingWaveSize = 0;
    float shakeStrength = 1, shakeDelay = 0.04f;
    float behaviorSizeAmplitude = 1.4f, sizeFrequency = 4, sizeWaveSize = 0.2f; // "size"
    float slideAmplitude = 5, slideFrequency = 3, slideWaveSize = 0;
    float bounceAmplitude = 10, bounceFrequency = 1, bounceWaveSize = 0.1f;
    float hueShiftSpeed = 0.8f, hueShiftWaveSize = 0.1f;
    float fadeDelay = 1;
    float dangleAmplitude = 7, dangleFrequency = 3, dangleWaveSize = 0.2f;
    bool dangleAnchorBottom = false;
    float pendAmplitude = 25, pendFrequency = 3, pendWaveSize = 0.2f;
    bool pendInverted = false;
};

// Effects made of curves over time.
struct LetterCurve {
    bool enabled = false;
    Curve curve;
    float charsTimeOffset = 0, amplitude = 1;
};
struct LetterColors {
    bool enabled = false;
    Gradient gradient;
    float duration = 1, charsTimeOffset = 0;
};
// How strong a behaviour is: it sets in, lasts, and ends, if it does.
struct LetterEmission {
    std::int32_t cycles = 1;
    Curve attackCurve, decayCurve;
    float overrideDuration = 0; // above 0: how long it lasts, whatever the cycles
    bool continueForever = true;

    float at(float time, float cycle) const;
};
struct TextPreset {
    std::string effectTag;
    LetterCurve movementX{}, movementY{}, movementZ{}, scaleX{}, scaleY{}, rotX{}, rotY{}, rotZ{};
    LetterColors color{};
    std::optional<LetterEmission> emission; // of a behaviour

    // Of the longest curve.
    float duration() const;
};

// None for an unknown name. The values have to outlive it.
TextEffect appearance(std::string_view name, const AppearanceValues& values);
TextEffect behavior(std::string_view name, const BehaviorValues& values);
TextEffect effectOf(const TextPreset& preset);

} // namespace stage
